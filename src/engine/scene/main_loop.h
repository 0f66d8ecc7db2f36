#pragma once

#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/scene/frame_hooks.h"
#include "engine/scene/routine_scheduler.h"

namespace engine {

ENGINE_ENUM(MemoryLevel, int, Unknown, Low, Medium, High, Critical)

// Runs the frames of a session, and tells it what happens to its window. One frame:
//
//                    the scene that was asked for is loaded
//   input            the pointer, keys and the back key of this frame
//   started          hooks of new components
//   fixedUpdate      hooks, once for each 0.02 s that have passed
//   beforeUpdates    the application root and its update dispatcher
//   update           hooks
//                    routines whose wait is over
//   tweens           tweens and their delayed calls
//                    the session's timers, then its main queue until it is empty
//   started          hooks of what has appeared since
//   lateUpdate       hooks
//   layout, draw
//                    routines that wait for the frame's end
//                    the memory of destroyed nodes
//
// `Session::step` runs such a frame once the loop exists, which is from the first node on.
class MainLoop {
public:
    static MainLoop& current();
    MainLoop();
    MainLoop(const MainLoop&) = delete;

    static constexpr double fixedStep = 0.02;

    Event<> input, beforeUpdates, tweens, layout, draw;

    // One frame; the clock has been moved.
    void frame();
    // Frames until somebody quits, on the clock's own sources.
    void run();

    // Another window in front means no focus; a minimised one is paused.
    void setFocused(bool focused);
    void setPaused(bool paused);
    // Tells everybody inside the call, and ends `run` after this frame.
    void quit();
    bool isQuitting() const { return isQuitting_; }

    // Raised after the components have heard of it.
    Event<bool> focusChanged, pauseChanged;
    Event<> quitting, memoryIsLow;
    Event<MemoryLevel> memoryLevelChanged;

    FrameHooks& hooks() { return hooks_; }
    RoutineScheduler& routines() { return routines_; }

private:
    FrameHooks hooks_;
    RoutineScheduler routines_;
    double unstepped_ = 0;
    bool isPaused_ = false, isQuitting_ = false;
};

}  // namespace engine
