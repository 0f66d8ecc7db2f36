/*
 * Keeps waiting actions in a list sorted by falling priority and runs them one at a time. Update
 * is the motor: CanGoOn collects the result of the last action, then the front action is taken off
 * the list and invoked, until one is still running, a window has to wait or the list is empty.
 * Complete resets the queue and tells the callbacks that Start has gathered. While an action waits
 * or runs it is linked to the queue, so that it can schedule further actions there.
 */
#include "host/placements/placement_action_queue.h"

#include <algorithm>
#include <limits>

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "host/api/window_action.h"
#include "host/api/window_pause.h"

namespace Kestrova::Tillwick {

using engine::CancelToken;
using engine::Error;
using engine::Task;

void PlacementActionQueue::Link(const ActionPtr& action) {
    if (auto* linked = dynamic_cast<PlacementAction*>(action.get())) {
        // The action holds the queue weakly, as the queue owns the action and a strong pointer
        // back would form a cycle. weak_from_this yields an empty pointer unless a shared_ptr owns
        // the queue.
        linked->_placements = _placements;
        linked->_actionQueue = weak_from_this();
    }
}

void PlacementActionQueue::Unlink(const ActionPtr& action) {
    // After this the schedule calls of the action find no queue and do nothing.
    if (auto* linked = dynamic_cast<PlacementAction*>(action.get())) linked->_actionQueue.reset();
}

void PlacementActionQueue::Add(ActionPtr action, int priority) {
    if (!action) return;
    Link(action);
    // Searches from the back for the last item that is at least as urgent and inserts behind it,
    // so equal priorities keep their order of arrival. Adding 3 to 5, 3, 1 gives 5, 3, 3, 1 with
    // the new one third. If no item qualifies, base() is begin() and the action goes to the front.
    const auto before = std::find_if(_actions.rbegin(), _actions.rend(),
                                     [&](const ActionItem& item) { return item.Priority >= priority; });
    _actions.insert(before.base(), {priority, std::move(action)});
}

void PlacementActionQueue::AddFirst(ActionPtr action) {
    if (!action) return;
    Link(action);
    // The highest priority keeps the list sorted for later calls of Add. Of two actions added this
    // way the later one runs first.
    _actions.push_front({std::numeric_limits<int>::max(), std::move(action), true});
}

bool PlacementActionQueue::Remove(const Actions::IAsyncAction* action) {
    const auto found = std::find_if(_actions.begin(), _actions.end(),
                                    [&](const ActionItem& item) { return item.Action.get() == action; });
    if (found == _actions.end()) return false;
    Unlink(found->Action);
    _actions.erase(found);
    return true;
}

void PlacementActionQueue::RemoveIf(const std::function<bool(const Actions::IAsyncAction&)>& test) {
    _actions.remove_if([&](const ActionItem& item) { return test(*item.Action); });
}

bool PlacementActionQueue::Contains(const Actions::IAsyncAction* action) const {
    return std::any_of(_actions.begin(), _actions.end(),
                       [&](const ActionItem& item) { return item.Action.get() == action; });
}

bool PlacementActionQueue::Contains(std::type_index type) const {
    return std::any_of(_actions.begin(), _actions.end(), [&](const ActionItem& item) {
        const Actions::IAsyncAction& action = *item.Action;
        // Compares the dynamic type exactly, so an action of a derived class doesn't match its
        // base.
        return type == typeid(action);
    });
}

// Touches just the waiting actions. The running one goes on, and a started queue reports its end
// in a later Update.
void PlacementActionQueue::Clear() {
    for (const ActionItem& item : _actions) Unlink(item.Action);
    _actions.clear();
}

std::vector<ActionPtr> PlacementActionQueue::Actions() const {
    std::vector<ActionPtr> actions;
    for (const ActionItem& item : _actions) actions.push_back(item.Action);
    return actions;
}

void PlacementActionQueue::Start(CancelToken token, PlacementCompleted completed) {
    // Replaces the token but adds to the callbacks, so everybody who joined a running queue hears
    // of the same end. An empty callback is allowed.
    _cancellationToken = std::move(token);
    _started = true;
    if (completed) _completionCallbacks.push_back(std::move(completed));
}

void PlacementActionQueue::Complete(bool cancelled) {
    // The queue is idle again before anybody hears of its end: they may fill and start it anew.
    const auto keep = shared_from_this();
    const auto dropped = std::exchange(_actions, {});
    const auto callbacks = std::exchange(_completionCallbacks, {});
    _started = _hasOpenedWindow = false;
    _activeActionTask = {};
    _activeAction.reset();
    _cancellationToken = {};
    for (const PlacementCompleted& completed : callbacks) {
        engine::guarded("Completion of a placement queue", [&] { completed(cancelled); });
    }
}

bool PlacementActionQueue::IsPaused() const {
    // Reads the front without a check, so the list must not be empty; Update tests that first.
    return _isPatient && dynamic_cast<const IWindowAction*>(_actions.front().Action.get()) &&
           WindowPause::Current().IsOn();
}

bool PlacementActionQueue::CanGoOn() {
    // An empty task has to count as done here, or the first action could never start.
    if (!_activeActionTask.isDone()) return false;
    const Task<void> task = std::exchange(_activeActionTask, {});
    const ActionPtr action = std::exchange(_activeAction, nullptr);
    const auto* window = dynamic_cast<const IWindowAction*>(action.get());
    // Stays set until Complete once a window has opened. Before the first action the pointer is
    // null, the cast gives null and nothing changes.
    _hasOpenedWindow |= window && window->HasOpened();
    if (!task.isFailed()) return true;
    // A failed action is logged, an aggregate error by its parts, and the queue goes on with the
    // next one.
    if (const Error& error = task.error(); error.kind() != engine::ErrorKind::Aggregate) {
        engine::logException(error);
    } else {
        for (const Error& inner : error.inner()) engine::logException(inner);
    }
    return true;
}

void PlacementActionQueue::Update() {
    while (CanGoOn()) {
        // In this order: a queue that is cancelled during its last action has done all its work.
        if (_actions.empty()) return Complete(false);
        if (_cancellationToken.isCancelled()) return Complete(true);
        // Leaves the action at the front, so the next Update asks again.
        if (IsPaused()) return;
        try {
            // Taken off the list before it is invoked, because the action may add to the list or
            // clear it while it starts. It isn't unlinked, so it can still schedule follow-ups.
            const auto [priority, action, isFollowUp] = std::move(_actions.front());
            _actions.pop_front();
            const auto* taggable = dynamic_cast<const ITaggable*>(action.get());
            const auto* window = dynamic_cast<const IWindowAction*>(action.get());
            // Once a window has opened in this run, later invitations are passed over unless they
            // came through AddFirst.
            const bool isOneTooMany = _hasOpenedWindow && !isFollowUp && window && window->IsInvitation();
            engine::logInfo((isOneTooMany ? "[Placements] Pass over " : "[Placements] Invoke ") +
                            engine::classNameOf(*action) + (taggable ? "(" + taggable->Tag() + ")" : ""));
            // No task was set, so CanGoOn lets the loop move straight to the next action.
            if (isOneTooMany) continue;
            _activeAction = action;
            _activeActionTask = action->InvokeAsync(_cancellationToken);
            engine::keepUntilDone(action, _activeActionTask).forget();
        } catch (...) {
            // Reached when starting an action throws at once. A cancellation ends the whole queue;
            // another error is logged, and the next Update continues with the rest.
            const Error error = Error::current();
            if (error.isCancelled()) return Complete(true);
            engine::logError("[Placements] " + error.message());
            return;
        }
    }
}

Task<void> PlacementActionQueue::InvokeAsync(CancelToken token) {
    // Starting again would replace the token of the run in progress.
    if (_started) throw Error(engine::ErrorKind::InvalidOperation);
    engine::CompletionSource<void> done;
    // The callback holds a copy of the completion source, so the source outlives this call and
    // Complete can finish the returned task.
    Start(token, [done, token](bool cancelled) {
        if (cancelled) {
            done.trySetCancelled(token);
        } else {
            done.trySetResult();
        }
    });
    return done.task();
}

}  // namespace Kestrova::Tillwick
