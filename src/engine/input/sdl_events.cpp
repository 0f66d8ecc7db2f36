/*
 * Turns SDL events into calls on `Input`: press, move, release, wheel, keys and typed text.
 * `Input::handle` takes one event at a time; mouse and fingers share the same calls, a finger
 * adding its number. Positions are converted on the way to screen pixels counted from the lower
 * left corner. The on-screen keyboard is opened and closed here too, since it goes with SDL's text
 * input.
 */
#include <SDL2/SDL.h>

#include <optional>

#include "engine/draw/screen.h"
#include "engine/input/input.h"
#include "engine/input/keyboard.h"

namespace engine {
namespace {

// With Ctrl held only Ctrl+A gives a key. Every other combination gives none, which is how Ctrl+V
// gets to the paste branch in `handle`.
std::optional<Key> keyOf(const SDL_Keysym& key) {
    if ((key.mod & KMOD_CTRL) != 0) {
        if (key.sym == SDLK_a) return Key::SelectAll;
        return std::nullopt;
    }
    switch (key.sym) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
            return Key::Back;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::Submit;
        case SDLK_TAB:
            return Key::Next;
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_UP:
            return Key::Up;
        case SDLK_DOWN:
            return Key::Down;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
        case SDLK_DELETE:
            return Key::Delete;
        case SDLK_BACKSPACE:
            return Key::Backspace;
        case SDLK_F1:
            return Key::Console;
        default:
            return std::nullopt;
    }
}

// The window counts from its upper left corner, in units that may be larger than pixels.
Vec2 pixelOf(std::uint32_t windowId, int x, int y) {
    int width = 0, height = 0;
    if (SDL_Window* window = SDL_GetWindowFromID(windowId)) SDL_GetWindowSize(window, &width, &height);
    const Vec2 size = Screen::current().size();
    // An unknown window leaves both at 0, and the division below needs them above 0.
    if (width <= 0 || height <= 0) return {};
    // The half aims at the middle of a unit. With a 400 x 300 window on an 800 x 600 screen, (10,
    // 0) becomes (10.5 * 2, 600 - 0.5 * 2) = (21, 599).
    return {(static_cast<float>(x) + 0.5f) * size.x / static_cast<float>(width),
            size.y - (static_cast<float>(y) + 0.5f) * size.y / static_cast<float>(height)};
}

}  // namespace

void Input::handle(const SDL_Event& event) {
    const Vec2 size = Screen::current().size();
    // SDL gives fingers as fractions of the window from the top: y = 0.25 on a height of 1000
    // becomes 750.
    const auto fingerAt = [&] { return Vec2{event.tfinger.x * size.x, (1 - event.tfinger.y) * size.y}; };
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
            // SDL can report a touch as a mouse event as well; without this check one tap would
            // press twice.
            if (event.button.which == SDL_TOUCH_MOUSEID || event.button.button != SDL_BUTTON_LEFT) break;
            // Keeps motion and the release coming while the button is held outside the window.
            SDL_CaptureMouse(SDL_TRUE);
            press(pixelOf(event.button.windowID, event.button.x, event.button.y));
            break;
        case SDL_MOUSEBUTTONUP:
            if (event.button.which == SDL_TOUCH_MOUSEID || event.button.button != SDL_BUTTON_LEFT) break;
            SDL_CaptureMouse(SDL_FALSE);
            // `release` gets no position, so the pointer is first moved to where the button came
            // up.
            move(pixelOf(event.button.windowID, event.button.x, event.button.y));
            release();
            break;
        case SDL_MOUSEMOTION:
            if (event.motion.which == SDL_TOUCH_MOUSEID) break;
            move(pixelOf(event.motion.windowID, event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEWHEEL:
            turnWheel(event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -event.wheel.preciseY
                                                                      : event.wheel.preciseY);
            break;
        case SDL_FINGERDOWN:
            press(fingerAt(), event.tfinger.fingerId);
            break;
        case SDL_FINGERMOTION:
            move(fingerAt(), event.tfinger.fingerId);
            break;
        case SDL_FINGERUP:
            release(event.tfinger.fingerId);
            break;
        case SDL_KEYDOWN:
            if (const std::optional<Key> key = keyOf(event.key.keysym)) {
                // A held key repeats in texts, not as "back".
                if (*key != Key::Back || event.key.repeat == 0) pressKey(*key);
            } else if ((event.key.keysym.mod & KMOD_CTRL) != 0 && event.key.keysym.sym == SDLK_v) {
                // SDL hands over the memory of this text, so it is freed after `type`.
                if (char* text = SDL_GetClipboardText()) {
                    type(text);
                    SDL_free(text);
                }
            }
            break;
        case SDL_TEXTINPUT:
            type(event.text.text);
            break;
        default:
            break;
    }
}

void openKeyboard() {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StartTextInput();
}

void closeKeyboard() {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StopTextInput();
}

}  // namespace engine
