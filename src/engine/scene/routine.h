#pragma once

#include <coroutine>
#include <functional>
#include <memory>
#include <utility>

#include "engine/base/error.h"
#include "engine/base/task.h"

namespace engine {

class Component;
class RoutineScheduler;

// What a routine waits for.
struct RoutineWait {
    enum class Kind { Frames, Seconds, RealSeconds, Condition, EndOfFrame };
    Kind kind = Kind::Frames;
    double amount = 1;                // frames or seconds
    std::function<bool()> condition;  // asked once a frame
};
inline RoutineWait waitFrame() { return {}; }
inline RoutineWait waitFrames(int count) { return {RoutineWait::Kind::Frames, static_cast<double>(count), {}}; }
// At least one frame, also for 0.
inline RoutineWait waitSeconds(double seconds) { return {RoutineWait::Kind::Seconds, seconds, {}}; }
inline RoutineWait waitRealSeconds(double seconds) { return {RoutineWait::Kind::RealSeconds, seconds, {}}; }
inline RoutineWait waitUntil(std::function<bool()> condition) {
    return {RoutineWait::Kind::Condition, 0, std::move(condition)};
}
// After the frame has been drawn.
inline RoutineWait waitEndOfFrame() { return {RoutineWait::Kind::EndOfFrame, 0, {}}; }

// A step-by-step operation of a component over several frames: a coroutine that is started with
// `Component::startRoutine`, waits with co_await for the waits above or for another Routine, and is dropped where it
// stands when its component's node becomes inactive or is destroyed. Use a Task instead where the work must reach
// its end or has a result.
class Routine {
public:
    struct promise_type;

    Routine() = default;
    Routine(Routine&& other) noexcept : frame_(std::exchange(other.frame_, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(frame_, other.frame_);
        return *this;
    }
    ~Routine() {
        if (frame_) frame_.destroy();
    }

private:
    friend class RoutineScheduler;
    explicit Routine(std::coroutine_handle<promise_type> frame) : frame_(frame) {}
    std::coroutine_handle<promise_type> frame_;
};

// Names a started routine; it stays a valid, harmless value after the routine's end.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit operator bool() const { return state_ != nullptr; }
    bool isRunning() const { return state_ && *state_; }

private:
    friend class RoutineScheduler;
    explicit RoutineHandle(std::shared_ptr<bool> running) : state_(std::move(running)) {}
    std::shared_ptr<bool> state_;
};

}  // namespace engine
