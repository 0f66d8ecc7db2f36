/*
 * Runs the life of a component: its hooks, its two scopes and its routines. `setEnabled` and
 * `destroy` both lead to `refreshActive`, which compares what the flags and the node ask for with
 * `active_` and runs the hooks that are due. `finish` then closes the life of a component being
 * destroyed. Delayed and repeated calls are small coroutines given to `startRoutine`.
 */
#include "engine/scene/component.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/base/type_name.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/node.h"
#include "engine/scene/routine_scheduler.h"

namespace engine {

ENGINE_DESCRIBE(Component) {
    FIELD_AS(enabled_, "enabled");
    OPERATION(setEnabled);
}

Component::~Component() = default;

void Component::run(std::string_view name, void (Component::*hook)()) {
    try {
        (this->*hook)();
    } catch (...) {
        logException(Error::current(), classNameOf(*this) + "." + std::string(name) + " on " + node_->path());
    }
}

void Component::setEnabled(bool on) {
    if (enabled_ == on) return;
    enabled_ = on;
    if (node_) refreshActive();
}

void Component::refreshActive() {
    if (node_->isActive() && !wasCreated_ && !ending_) {
        // Set before the hook, as is `active_` below, so that a hook that switches something and
        // comes back here doesn't run itself again.
        wasCreated_ = true;
        run("created", &Component::created);
    }
    // A hook may have switched things meanwhile; then that call has run the hooks that were due.
    const bool active = enabled_ && node_->isActive() && !ending_;
    if (active != active_) {
        active_ = active;
        if (active) {
            MainLoop::current().hooks().add(*this);
            run("enabled", &Component::enabled);
        } else {
            whileEnabled_.end();
            run("disabled", &Component::disabled);
        }
    }
    if (!node_->isActive()) stopAllRoutines();
}

void Component::finish() {
    stopAllRoutines();
    if (wasCreated_) run("destroyed", &Component::destroyed);
    life_.end();
}

void Component::destroy() {
    if (!node_ || ending_) return;
    // Makes `refreshActive` see the component as inactive, so `disabled` runs before `destroyed`,
    // and a second `destroy` from a hook returns at once. The node is released last, since `run`
    // needs its path for the log.
    ending_ = true;
    refreshActive();
    finish();
    endReferences();
    node_->release(*this);
}

RoutineHandle Component::startRoutine(Routine routine) {
    if (!node_ || !node_->isActive()) {
        throw Error::invalidOperation("A routine can't start on an inactive node.");
    }
    return RoutineScheduler::current().start(*this, std::move(routine));
}

void Component::stopRoutine(const RoutineHandle& routine) {
    RoutineScheduler::current().stop(routine);
}

void Component::stopAllRoutines() {
    if (hasRoutines_) RoutineScheduler::current().stopAll(*this);
}

RoutineHandle Component::delayedCall(double seconds, std::function<void()> call) {
    // The values are parameters, not captures: a coroutine keeps its parameters in its own frame,
    // while captures would vanish with this temporary lambda at its first wait.
    return startRoutine([](double wait, std::function<void()> then) -> Routine {
        co_await waitSeconds(wait);
        if (then) then();
    }(seconds, std::move(call)));
}

RoutineHandle Component::delayedCall(double seconds, std::string_view operation) {
    const OperationInfo* found = type().findOperation(operation);
    if (!found)
        throw Error(ErrorKind::KeyNotFound, "The component has no such operation.", std::string(operation));
    return delayedCall(seconds, [this, found] { found->call(DescribedObject::of(*this), 0, {}); });
}

RoutineHandle Component::repeatedCall(double first, double interval, std::function<void()> call) {
    return startRoutine([](double wait, double pause, std::function<void()> each) -> Routine {
        if (wait > 0) co_await waitSeconds(wait);
        for (;;) {
            // An error ends this one call, not the loop. With `first` 0 and `interval` 2 the calls
            // come at about 0, 2 and 4 seconds.
            guarded("Repeated call", each);
            co_await waitSeconds(pause);
        }
    }(first, interval, std::move(call)));
}

}  // namespace engine
