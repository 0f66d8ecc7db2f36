#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/base/geometry.h"

union SDL_Event;

namespace engine {

ENGINE_ENUM(TouchPhase, int, Began, Moved, Stationary, Ended, Cancelled)

// Positions are in pixels from the screen's lower left corner.
struct Touch {
    int finger = 0;  // 0 is the first that is down
    Vec2 position, delta;
    TouchPhase phase = TouchPhase::Began;
    bool isMouse = false;
};

// The keys that the game itself looks at.
ENGINE_ENUM(Key, int, Back, Submit, Next, Left, Right, Up, Down, Home, End, Delete, Backspace, SelectAll,
            Console)

// What fingers, mouse and keyboard do in this frame. The window's events and a test's scripted touches feed
// it the same way; they take effect at the next frame's start, so that a press and a release that come
// together are seen in two frames. The held mouse button counts as one touch.
class Input {
public:
    static Input& current();
    Input();

    // False on a desktop, where the wheel zooms.
    bool isTouchSupported() const { return false; }
    const std::vector<Touch>& touches() const { return touches_; }
    Vec2 pointerPosition() const { return position_; }
    bool isButtonHeld() const { return held_; }
    bool wasButtonPressed() const { return pressed_; }
    bool wasButtonReleased() const { return released_; }
    // Up is above 0.
    float wheel() const { return wheel_; }

    // Asked by several screens in one frame: it doesn't wear off when one has acted.
    bool wasBackPressed() const { return wasPressed(Key::Back); }
    bool wasPressed(Key key) const;
    // Nobody else sees it in this frame.
    void take(Key key) { std::erase(keys_, key); }
    // Characters typed in this frame.
    const std::string& typed() const { return typed_; }
    // There is no on-screen keyboard here.
    bool isKeyboardVisible() const { return false; }

    // What happens outside. Fingers have numbers of the caller's own; `mouse` is the mouse.
    static constexpr std::int64_t mouse = -1;
    void press(Vec2 position, std::int64_t finger = mouse);
    void move(Vec2 position, std::int64_t finger = mouse);
    void release(std::int64_t finger = mouse);
    void turnWheel(float by);
    void pressKey(Key key);
    void type(std::string_view text);
    void handle(const SDL_Event& event);
    // Ends all touches, as when the application loses the focus.
    void cancelAll();

    // At the frame's start: takes what has happened since the last one. The main loop calls it.
    void beginFrame();

private:
    struct Change {
        enum class Kind { Press, Move, Release, Cancel } kind;
        std::int64_t finger;
        Vec2 position;
    };
    struct Finger {
        std::int64_t id;
        Touch touch;
        bool isNew;  // in this frame
    };
    // False when it has to wait for the next frame.
    bool apply(const Change& change);
    Finger* find(std::int64_t id);
    static bool hasEnded(const Finger& finger);

    std::vector<Change> changes_;
    std::vector<Finger> fingers_;
    std::vector<Touch> touches_;
    Vec2 position_;
    bool held_ = false, pressed_ = false, released_ = false;
    float wheel_ = 0, nextWheel_ = 0;
    std::vector<Key> keys_, nextKeys_;
    std::string typed_, nextTyped_;
    Subscription frame_, focus_;
};

}  // namespace engine
