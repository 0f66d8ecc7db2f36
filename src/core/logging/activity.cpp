/*
 * Starts and ends traced activities, remembers the current one in the ambient context of a flow of
 * calls, and tells the session's listener about both moments. Each start wraps the context it
 * found in a new one, Current walks outward through them, and Dispose puts the outer one back.
 */
#include "core/api/activity.h"

#include "engine/base/random.h"
#include "engine/base/session.h"

namespace Kestrova::Diagnostics {
namespace {

// The activity that a flow of calls has entered, and the ones around it. Each may end before the flow does.
struct ActivityContext final : engine::AmbientContext {
    ActivityContext(const std::shared_ptr<Activity>& activity,
                    std::shared_ptr<const engine::AmbientContext> outer)
        : activity(activity.get()), alive(activity), outer(std::move(outer)) {}
    // Only compared with, never followed: the activity may be gone by then.
    const Activity* activity;
    // Weak, so a context that stays in a flow doesn't keep its activity alive.
    std::weak_ptr<Activity> alive;
    std::shared_ptr<const engine::AmbientContext> outer;
};

struct Tracing {
    ActivityListener listener;
    static Tracing& current() { return engine::Session::current().get<Tracing>(); }
};

}  // namespace

void SetActivityListener(ActivityListener listener) {
    Tracing::current().listener = std::move(listener);
}

std::shared_ptr<Activity> ActivitySource::StartActivity(std::string operation,
                                                        std::optional<engine::DateTime> start) const {
    const auto& listener = Tracing::current().listener;
    // Callers get null when nobody listens to this source.
    if (!listener.ShouldListenTo || !listener.ShouldListenTo(_name)) return nullptr;
    const std::shared_ptr<Activity> activity(
        new Activity(_name, std::move(operation), start ? *start : engine::utcNow()));
    // The constructor must have run by now: it reads the outer context and the parent from here.
    // Started comes later, so the listener already finds the new activity as the current one.
    engine::ambientContext() = std::make_shared<ActivityContext>(activity, activity->_outer);
    if (listener.Started) listener.Started(*activity);
    return activity;
}

Activity::Activity(std::string source, std::string operation, engine::DateTime start)
    : _source(std::move(source)),
      _operation(std::move(operation)),
      _start(start),
      _outer(engine::ambientContext()) {
    const auto parent = Current();
    if (parent) _parentSpanId = parent->_spanId;
    // A child shares its parent's trace id; without a parent a new trace begins.
    _traceId = parent ? parent->_traceId : engine::newId32();
    _spanId = engine::newId32().substr(16);
}

std::shared_ptr<Activity> Activity::Current() {
    auto context = std::dynamic_pointer_cast<const ActivityContext>(engine::ambientContext());
    while (context) {
        const auto activity = context->alive.lock();
        // Ended activities are skipped, so one that ended out of order doesn't hide a live one
        // around it.
        if (activity && !activity->_disposed) return activity;
        context = std::dynamic_pointer_cast<const ActivityContext>(context->outer);
    }
    return nullptr;
}

void Activity::SetStatus(ActivityStatus status, std::string description) {
    _status = status;
    _description = std::move(description);
}

void Activity::Dispose() {
    if (std::exchange(_disposed, true) || !engine::Session::exists()) return;
    const auto context = std::dynamic_pointer_cast<const ActivityContext>(engine::ambientContext());
    // Steps back only when this activity is the innermost of the flow. Otherwise the context
    // stays, and Current passes over this one because it is disposed.
    if (context && context->activity == this) engine::ambientContext() = _outer;
    // An end that was set wins over the clock.
    _duration = (_end ? *_end : engine::utcNow()) - _start;
    if (const auto& stopped = Tracing::current().listener.Stopped) stopped(*this);
}

}  // namespace Kestrova::Diagnostics
