#pragma once

#include <coroutine>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

#include "engine/base/error.h"
#include "engine/base/task.h"

namespace engine {

class Component;
class RoutineScheduler;
struct RoutineRun;

// What a routine waits for.
struct RoutineWait {
    enum class Kind { Frames, Seconds, RealSeconds, Condition, EndOfFrame };
    Kind kind = Kind::Frames;
    double amount = 1;                // frames or seconds
    std::function<bool()> condition;  // asked once a frame
};
inline RoutineWait waitFrame() {
    return {};
}
inline RoutineWait waitFrames(int count) {
    return {RoutineWait::Kind::Frames, static_cast<double>(count), {}};
}
// At least one frame, also for 0.
inline RoutineWait waitSeconds(double seconds) {
    return {RoutineWait::Kind::Seconds, seconds, {}};
}
inline RoutineWait waitRealSeconds(double seconds) {
    return {RoutineWait::Kind::RealSeconds, seconds, {}};
}
inline RoutineWait waitUntil(std::function<bool()> condition) {
    return {RoutineWait::Kind::Condition, 0, std::move(condition)};
}
// After the frame has been drawn.
inline RoutineWait waitEndOfFrame() {
    return {RoutineWait::Kind::EndOfFrame, 0, {}};
}

// Names a started routine; it stays a valid, harmless value after the routine's end.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit operator bool() const { return state_ != nullptr; }
    bool isRunning() const { return state_ && !state_->ended.task().isDone(); }
    // Ends with the routine, whose error is logged; cancelled when the routine was stopped.
    Task<void> ended() const { return state_ ? state_->ended.task() : Task<void>(); }

private:
    friend class RoutineScheduler;
    friend struct RoutineRun;
    struct State {
        RoutineRun* run = nullptr;
        CompletionSource<void> ended;
    };
    explicit RoutineHandle(std::shared_ptr<State> state) : state_(std::move(state)) {}
    std::shared_ptr<State> state_;
};

// A step-by-step operation of a component over several frames: a coroutine that is started with
// `Component::startRoutine` and is dropped where it stands when its component's node becomes inactive or is
// destroyed. It can co_await the waits above, another Routine, the handle of a started one, and a Task. Use
// a Task instead where the work must reach its end or has a result. Write it as a member function or as a
// lambda without captures: a coroutine keeps its parameters, not what its lambda has captured.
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

struct Routine::promise_type {
    // Goes back to the routine that waits for this one.
    struct End {
        bool await_ready() const noexcept { return false; }
        std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> frame) const noexcept;
        void await_resume() const noexcept {}
    };
    struct Wait {
        bool await_ready() const noexcept { return false; }
        void await_suspend(std::coroutine_handle<promise_type> frame);
        void await_resume() const noexcept {}
        RoutineWait wait;
    };
    struct Child {
        bool await_ready() const noexcept { return !routine.frame_; }
        std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> frame);
        void await_resume() const;
        Routine routine;
    };
    template <class T>
    struct Operation : Wait {
        explicit Operation(Task<T> awaited)
            : Wait{waitUntil([awaited] { return awaited.isDone(); })}, task(std::move(awaited)) {}
        bool await_ready() const { return task.isDone(); }
        T await_resume() const {
            if constexpr (std::is_void_v<T>) {
                if (task) task.result();
            } else {
                return task.result();
            }
        }
        Task<T> task;
    };

    Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    End final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() { failure = Error::current(); }

    Wait await_transform(RoutineWait wait) const { return {std::move(wait)}; }
    Child await_transform(Routine routine) const { return {std::move(routine)}; }
    Operation<void> await_transform(const RoutineHandle& routine) const {
        return Operation<void>(routine.ended());
    }
    template <class T>
    Operation<T> await_transform(Task<T> task) const {
        return Operation<T>(std::move(task));
    }

    RoutineRun* run = nullptr;
    std::coroutine_handle<promise_type> parent;
    std::optional<Error> failure;
};

}  // namespace engine
