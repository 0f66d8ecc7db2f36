#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "engine/base/ref.h"
#include "engine/base/task.h"
#include "engine/draw/bitmap.h"

namespace engine {

struct DesktopWindow;
class DrawList;
class Node;
class Window;

// What the player sees: a window, or just a size when there is no display. Either way it can be had as a
// picture, and the same scene gives the same pixels.
class Screen {
public:
    static Screen& current();
    Screen();
    Screen(const Screen&) = delete;
    ~Screen();

    // As large as the display lets it be, in the given shape; it can be resized. False when SDL was told
    // to do without a display: the screen then goes on as it was. An error when no window can be opened. The
    // window of an earlier session that stands in `desktop` stays as it is.
    bool openWindow(const std::string& title, std::shared_ptr<DesktopWindow>& desktop);
    // Holds the program between two frames; less long when something was posted to the main queue.
    void waitForNextFrame();
    // For what is watched without a touch, such as a film, in each of its frames: it is drawn as often as ever.
    void keepMoving();

    // In pixels. 1080 x 1920 unless there is a window.
    Vec2 size() const { return size_; }
    // Resizes the window, if there is one.
    void setSize(Vec2 pixels);
    // Weak devices draw fewer pixels in each direction than their display has. Without a window there is only the size.
    void setDetail(float share);
    Event<> sizeChanged;
    // The part that no notch or round corner covers, in pixels from the lower left corner.
    const Rect& safeArea() const { return safeArea_; }
    void setSafeArea(const Rect& area);

    // Ends when what lies behind a plain rectangle over the whole screen, such as a closed curtain, can be shown without
    // reading its pictures first; after a second at the latest.
    Task<void> untilHiddenIsReady() const;
    // The same for the pictures below a node that isn't seen yet: for what covers the screen from one frame to the next.
    Task<void> untilReady(Ref<Node> branch);

    // The scene as it stands now.
    Bitmap picture() const;
    // As PNG; folders are made.
    void savePicture(const std::string& path) const;

private:
    void resized(Vec2 pixels);

    Vec2 size_{1080, 1920};
    Rect safeArea_;
    std::unique_ptr<Window> window_;
    std::unique_ptr<DrawList> list_;
    std::int64_t shownPictures_ = 0, watchedFrame_ = -2;
    std::vector<Ref<Node>> awaited_;
    Subscription input_, draw_;
};

}  // namespace engine
