/*
 * Runs asynchronous actions in the order they were added, a limited number at once. InvokeAsync
 * wraps an action in a Proxy and puts it into _queue; ScheduleUpdate posts an Update, which moves
 * proxies to _pendingActions and starts Run for each; Run settles the caller's task, frees the
 * place and calls Update again. The state has no lock, so the queue relies on being used from one
 * thread.
 */
#include "core/actions/async_action_queue.h"

#include <algorithm>

#include "engine/base/async.h"

namespace Kestrova::Actions {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using Logging::LogLevel;

namespace {

constexpr Logging::EventId ActionQueued{436395414, "ActionQueued"},
    ActionInvoked{2085503729, "ActionInvoked"}, ActionCompleted{1112981640, "ActionCompleted"},
    ActionCancelled{2066829810, "ActionCancelled"}, ActionFailed{27885398, "ActionFailed"},
    Overflow{1022372747, "Overflow"};

// The text of an action is made only when somebody reads it.
void Trace(Logging::ILogger& logger, Logging::EventId event, const char* text, const IAsyncAction& action,
           const std::optional<Error>& error = {}) {
    if (logger.IsEnabled(LogLevel::Trace))
        Logging::Log(logger, LogLevel::Trace, event, error, text, action.ToString());
}

}  // namespace

// An action on its way, and the task that its caller got.
struct AsyncActionQueue::Proxy {
    std::shared_ptr<IAsyncAction> action;
    CancelToken token;
    engine::CompletionSource<void> task;
    engine::CancelRegistration registration;
    // Cleared by the start or by a cancellation, whichever comes first, so the other one then
    // leaves the action alone.
    bool waits = true;

    void Cancel(const CancelToken& by, Logging::ILogger& logger) {
        if (!std::exchange(waits, false)) return;
        Trace(logger, ActionCancelled, "Action cancelled: {Action}", *action);
        task.trySetCancelled(by);
    }
};

AsyncActionQueue::AsyncActionQueue(Logging::ILoggerFactory& loggerFactory, std::string tag)
    : _logger(loggerFactory.CreateLogger(std::move(tag))) {}

AsyncActionQueue::~AsyncActionQueue() = default;

void AsyncActionQueue::SetConcurrencyLevel(int level) {
    // With a level of 0 Update would never start anything. A lowered level stops no running
    // action: with three running and a level of 2, the next one starts when only one is left.
    if (level < 1) throw Error::outOfRange("ConcurrencyLevel");
    _concurrencyLevel = level;
}

void AsyncActionQueue::Start() {
    ThrowIfDisposed();
    if (std::exchange(_started, true)) return;
    Logging::Debug(*_logger, "Start");
    ScheduleUpdate();
}

Task<void> AsyncActionQueue::InvokeAsync(std::shared_ptr<IAsyncAction> action, CancelToken token) {
    // This is no coroutine, so a null action, a disposed queue or a full one throws right at the
    // call and not through the task.
    if (!action) throw Error::argumentNull("action");
    ThrowIfDisposed();
    const auto proxy = std::make_shared<Proxy>();
    proxy->action = std::move(action);
    proxy->token = std::move(token);
    // Never enters the queue, so it gets its cancelled task even when the queue is full.
    if (proxy->token.isCancelled()) {
        proxy->Cancel(proxy->token, *_logger);
        return proxy->task.task();
    }
    if (_queue.size() >= Capacity) {
        Logging::Log(*_logger, LogLevel::Error, Overflow, {},
                     "Maximum queue length reached ({Length}/{MaxLength})", _queue.size(), Capacity);
        const auto cancelled = std::count_if(_queue.begin(), _queue.end(),
                                             [](const ProxyPtr& waiting) { return !waiting->waits; });
        throw Error::invalidOperation("The action queue is at maximum capacity. Queue length is " +
                                      std::to_string(_queue.size()) + ", " + std::to_string(cancelled) +
                                      " items cancelled.")
            .withTypeName("AsyncActionQueueOverflowException");
    }
    // The proxy owns the registration, so a strong pointer in the callback would make the two keep
    // each other alive.
    proxy->registration = proxy->token.onCancel([weak = std::weak_ptr(proxy), logger = _logger] {
        if (const ProxyPtr cancelled = weak.lock()) cancelled->Cancel(cancelled->token, *logger);
    });
    _queue.push_back(proxy);
    if (_logger->IsEnabled(LogLevel::Trace)) {
        Logging::Log(*_logger, LogLevel::Trace, ActionQueued, {},
                     "Action queued: {Action}, queue length is {QueueLength}", proxy->action->ToString(),
                     _queue.size());
    }
    ScheduleUpdate();
    return proxy->task.task();
}

void AsyncActionQueue::ScheduleUpdate() {
    // The order counts: the flag is only set when there is work to post, and a second call before
    // the Update posts nothing.
    if (!_started || _queue.empty() || std::exchange(_updateScheduled, true)) return;
    engine::postToMain([weak = std::weak_ptr(_self)] {
        if (const auto self = weak.lock()) (*self)->Update();
    });
}

void AsyncActionQueue::Update() {
    _updateScheduled = false;
    // Actions that end at once come back here; the loop that started them goes on.
    if (std::exchange(_updating, true)) return;
    while (_started && !_queue.empty() && static_cast<int>(_pendingActions.size()) < _concurrencyLevel) {
        const ProxyPtr proxy = std::move(_queue.front());
        _queue.pop_front();
        // Cancelled while it waited: its task has ended already, and it takes no running place.
        if (!std::exchange(proxy->waits, false)) continue;
        proxy->registration.release();
        // Must come before Run, which may finish within the call and remove the proxy. Added
        // afterwards, it would hold its place for good.
        _pendingActions.push_back(proxy);
        Run(_self, _logger, proxy, _stopCts.token()).forget();
    }
    _updating = false;
}

// Static, with its own hold on logger and proxy, because the queue may be gone before the action
// ends.
Task<void> AsyncActionQueue::Run(std::weak_ptr<AsyncActionQueue*> queue,
                                 std::shared_ptr<Logging::ILogger> logger, ProxyPtr proxy, CancelToken stop) {
    const IAsyncAction& action = *proxy->action;
    Trace(*logger, ActionInvoked, "{Action}", action);
    try {
        // The action sees one token for both the caller's cancellation and CancelAll.
        const engine::CancelSource source = engine::CancelSource::linked({proxy->token, stop});
        co_await proxy->action->InvokeAsync(source.token());
        Trace(*logger, ActionCompleted, "Action completed: {Action}", action);
        proxy->task.trySetResult();
    } catch (...) {
        const Error error = Error::current();
        if (error.isCancelled()) {
            Trace(*logger, ActionCancelled, "Action cancelled: {Action}", action);
        } else {
            Trace(*logger, ActionFailed, "Action failed: {Action}", action, error);
        }
        proxy->task.trySetError(error);
    }
    if (const auto self = queue.lock()) {
        // The place has to be free before Update counts. After CancelAll the proxy is no longer in
        // the list, and nothing is erased.
        std::erase((*self)->_pendingActions, proxy);
        (*self)->Update();
    }
}

std::shared_ptr<IAsyncAction> AsyncActionQueue::Find(
    const std::function<bool(const IAsyncAction&)>& predicate) const {
    ThrowIfDisposed();
    for (const ProxyPtr& proxy : _queue) {
        if (predicate(*proxy->action)) return proxy->action;
    }
    for (const ProxyPtr& proxy : _pendingActions) {
        if (predicate(*proxy->action)) return proxy->action;
    }
    return nullptr;
}

void AsyncActionQueue::CancelAll() {
    // Source and queue are replaced before any task is cancelled, so what callers add in response
    // goes into the new queue and isn't hit by this stop.
    const engine::CancelSource stop = std::exchange(_stopCts, engine::CancelSource());
    const auto waiting = std::exchange(_queue, {});
    // Running actions are forgotten: those to come don't wait until they have wound down.
    _pendingActions.clear();
    for (const ProxyPtr& proxy : waiting) proxy->Cancel(stop.token(), *_logger);
    stop.cancel();
}

void AsyncActionQueue::Reset() {
    ThrowIfDisposed();
    Logging::Debug(*_logger, "Reset");
    CancelAll();
}

void AsyncActionQueue::OnDispose() {
    // Comes first, so that no later Update starts an action. Reset leaves the flag alone, and new
    // actions run without another Start.
    _started = false;
    CancelAll();
}

}  // namespace Kestrova::Actions
