/*
 * Connects the window with the main loop. The input step takes the window's events and follows its
 * size; the draw step updates visibility, composes the scene into the list and shows it. Without a
 * window there is still a size, and pictures can still be taken. The count of shown pictures tells
 * the waiting tasks whether a frame has been drawn since they began.
 */
#include "engine/draw/screen.h"

#include <algorithm>

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/painter.h"
#include "engine/draw/scene_view.h"
#include "engine/draw/window.h"
#include "engine/files/files.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/node.h"

namespace engine {

Screen& Screen::current() {
    return Session::current().get<Screen>();
}

Screen::Screen() {
    resized(size_);
    MainLoop& loop = MainLoop::current();
    input_ = loop.input.subscribe([this] {
        if (window_ && window_->takeEvents()) resized(window_->size());
    });
    draw_ = loop.draw.subscribe([this] {
        // Stands before the checks below, so that visibility and its events also go on in frames
        // that aren't drawn.
        SceneView::current().updateVisibility();
        // What has been taken apart for the end isn't shown any more: the next session may go on in this window.
        if (!window_ || !window_->isDue() || MainLoop::current().isQuitting()) return;
        SceneView::current().compose(*list_, size_, awaited_);
        window_->show(*list_);
        ++shownPictures_;
    });
}

Screen::~Screen() = default;

bool Screen::openWindow(const std::string& title, std::shared_ptr<DesktopWindow>& desktop) {
    if (!window_) window_ = Window::open(title, desktop);
    if (!window_) return false;
    list_ = std::make_unique<DrawList>();
    resized(window_->size());
    return true;
}

void Screen::waitForNextFrame() {
    // True when keepMoving() was called in this frame or the one before. The starting value -2
    // keeps it false at first: in frame 0 the difference is 2.
    if (window_) return window_->waitForNextFrame(Session::current().clock().frame() - watchedFrame_ <= 1);
    constexpr int milliseconds = 8;
    Session::current().queue().waitForWork(milliseconds);
}

void Screen::keepMoving() {
    watchedFrame_ = Session::current().clock().frame();
}

void Screen::setSize(Vec2 pixels) {
    if (window_) window_->setSize(pixels);
    // The window may settle on another size than the one asked for, so its own is taken.
    resized(window_ ? window_->size() : pixels);
}

void Screen::setDetail(float share) {
    if (!window_) return;
    window_->setDetail(share);
    resized(window_->size());
}

void Screen::resized(Vec2 pixels) {
    size_ = pixels;
    safeArea_ = {0, 0, pixels.x, pixels.y};
    sizeChanged.raise();
}

void Screen::setSafeArea(const Rect& area) {
    safeArea_ = area;
    sizeChanged.raise();
}

Task<void> Screen::untilHiddenIsReady() const {
    if (!window_) co_return;
    constexpr double longest = 1;
    const double end = Session::current().clock().realtime() + longest;
    // What has just been loaded is hidden in the next picture.
    const std::int64_t before = shownPictures_;
    // At least one picture must have been shown since the start, as the window can't know of
    // pictures that no frame has asked for yet. The time limit ends the wait in any case.
    while ((shownPictures_ == before || !window_->isHiddenReady()) &&
           Session::current().clock().realtime() < end) {
        co_await nextFrame();
    }
}

Task<void> Screen::untilReady(Ref<Node> branch) {
    if (!window_) co_return;
    awaited_.push_back(branch);
    co_await untilHiddenIsReady();
    // Takes out a single entry, so another wait for the same branch keeps its own.
    awaited_.erase(std::find(awaited_.begin(), awaited_.end(), branch));
}

Bitmap Screen::picture() const {
    // A list of its own leaves the window's list alone. Visibility isn't updated here and is that
    // of the last draw step.
    DrawList list;
    list.setStill(true);
    SceneView::current().compose(list, size_);
    return paint(list);
}

void Screen::savePicture(const std::string& path) const {
    files::makeFolder(files::folderOf(path));
    files::writeAll(path, picture().toPng());
}

}  // namespace engine
