/*
 * Drives the frames and passes on changes of focus, pause and quitting. The constructor hands
 * `frame` to the session, so a frame can come from there or from `run`; the clock must have moved
 * before, since `frame` just reads its delta. State is changed before anybody is told, so a hook
 * that repeats the request returns at once.
 */
#include "engine/scene/main_loop.h"

#include "engine/base/session.h"
#include "engine/scene/scene.h"

namespace engine {
namespace {

template <class Call>
void tellComponents(std::string_view what, Call call) {
    for (Component* component : Scene::current().findAll<Component>()) {
        // Asked right before the call, as an earlier hook may have switched the component off.
        if (component->isActive()) guarded(what, [&] { call(*component); });
    }
}

}  // namespace

MainLoop& MainLoop::current() {
    return Session::current().get<MainLoop>();
}

MainLoop::MainLoop() {
    Session::current().setFrame([this] { frame(); });
}

void MainLoop::frame() {
    Session& session = Session::current();
    Scene::current().finishLoading();
    input.raise();
    hooks_.start();
    // The clock has limited the length of a frame, and so the number of steps after a stall.
    unstepped_ += session.clock().deltaTime();
    // With 0.05 s gone there are two steps, and 0.01 s stays for the next frame.
    for (; unstepped_ >= fixedStep; unstepped_ -= fixedStep) hooks_.fixedUpdate();
    beforeUpdates.raise();
    hooks_.update();
    routines_.update();
    tweens.raise();
    session.pump();
    // `pass` leaves out components that aren't started, so those activated since the first `start`
    // would miss this frame's `lateUpdate`.
    hooks_.start();
    hooks_.lateUpdate();
    layout.raise();
    draw.raise();
    routines_.endOfFrame();
    Scene::current().freeDestroyed();
}

void MainLoop::run() {
    while (!isQuitting_) {
        Session::current().clock().advance();
        frame();
    }
}

void MainLoop::setFocused(bool focused) {
    Clock& clock = Session::current().clock();
    if (clock.isFocused() == focused) return;
    clock.setFocused(focused);
    tellComponents("applicationFocus", [=](Component& component) { component.applicationFocus(focused); });
    focusChanged.raise(focused);
}

void MainLoop::setPaused(bool paused) {
    if (isPaused_ == paused) return;
    isPaused_ = paused;
    tellComponents("applicationPause", [=](Component& component) { component.applicationPause(paused); });
    pauseChanged.raise(paused);
}

void MainLoop::quit() {
    if (isQuitting_) return;
    isQuitting_ = true;
    tellComponents("applicationQuit", [](Component& component) { component.applicationQuit(); });
    quitting.raise();
}

}  // namespace engine
