/*
 * Maps placement ids to listeners and runs the actions that these listeners put into a queue. An
 * invocation looks the placement up, picks the default queue or a new immediate one, lets the
 * listeners fill it and starts it with a callback that reports the end. Nothing moves until the
 * first registered placement is invoked, which sets _initialized; from then on Update has to be
 * called repeatedly to step the queues. _activePlacements keeps a placement from being run twice
 * at once, and the shared cancel source behind Token lets Cancel reach the runs that were started
 * with it.
 */
#include "host/api/placement_collection.h"

#include <strings.h>

#include <algorithm>
#include <limits>

#include "engine/base/log.h"
#include "host/placements/placement_action_queue.h"

namespace Kestrova::Tillwick {

using engine::CancelToken;
using engine::logInfo;
using engine::logWarning;

// PlacementArgs

void PlacementArgs::SetFunnel(Tracking::FunnelPtr funnel) {
    if (!funnel) throw engine::Error::argumentNull("funnel");
    _funnel = std::move(funnel);
}

const Tracking::FunnelPtr& PlacementArgs::Funnel() {
    // Created on first use. GetFunnelString doesn't create one and gives "NULL" until then.
    if (!_funnel) _funnel = std::make_shared<Tracking::Funnel>();
    return _funnel;
}

std::string PlacementArgs::GetFunnelString() const {
    return _funnel ? _funnel->Id() : "NULL";
}

std::string PlacementArgs::ToString() const {
    // The placement is set in Run; before that the tag is empty.
    const std::string tag = _placement ? _placement->Tag() : std::string();
    return HasParam() ? tag + "(" + GetParamString() + ")" : tag;
}

// Placement

void Placement::AddListener(PlacementListener listener) {
    // The subscription is stored with the placement, whereas the overload below ties it to the
    // caller's scope.
    if (listener) _subscriptions.push_back(_placementDelegates.subscribe(std::move(listener)));
}

void Placement::AddListener(engine::Scope& scope, PlacementListener listener) {
    if (listener) _placementDelegates.subscribe(scope, std::move(listener));
}

// PlacementAction

void PlacementAction::InvokePlacement(std::string_view placementId, PlacementArgs args,
                                      PlacementCompleted completed) {
    // Without a collection, as in an action that was never linked to a queue, nothing happens and
    // the callback isn't called.
    if (_placements) _placements->Invoke(placementId, std::move(args), std::move(completed));
}

void PlacementAction::ScheduleAction(ActionPtr action, int priority) {
    if (const auto queue = _actionQueue.lock()) queue->Add(std::move(action), priority);
}

void PlacementAction::ScheduleNextAction(ActionPtr action) {
    if (const auto queue = _actionQueue.lock()) queue->AddFirst(std::move(action));
}

void PlacementAction::ScheduleNextActions(ActionPtr first, ActionPtr second) {
    // In reverse, since each call puts its action at the very front: the second goes in first and
    // the first then lands before it.
    ScheduleNextAction(std::move(second));
    ScheduleNextAction(std::move(first));
}

void PlacementAction::StopActionQueue() {
    // Drops what waits in the queue; the action that calls this runs on.
    if (const auto queue = _actionQueue.lock()) queue->Clear();
}

// PlacementCollection

bool PlacementCollection::IgnoringCase::operator()(std::string_view a, std::string_view b) const {
    // Compares the common length without regard to case, as a string_view need not end in a zero.
    // On a tie the shorter one comes first: "shop" equals "SHOP" and sorts before "shopping".
    const int order = strncasecmp(a.data(), b.data(), std::min(a.size(), b.size()));
    return order != 0 ? order < 0 : a.size() < b.size();
}

PlacementCollection::PlacementCollection()
    : _defaultActionQueue(std::make_shared<PlacementActionQueue>("DefaultQueue", this, true)) {}

PlacementCollection::~PlacementCollection() = default;

Placement& PlacementCollection::operator[](std::string_view id) {
    Placement* placement = TryGetPlacement(id);
    // An unknown id is registered on the spot, with the id as its tag.
    return placement ? *placement : AddPlacement(std::string(id), std::string(id));
}

Placement& PlacementCollection::AddPlacement(std::string id, std::string tag) {
    // The id is copied here and below, because the error text still needs it.
    auto placement = std::make_unique<Placement>(id, std::move(tag));
    const auto [entry, added] = _placements.try_emplace(id, std::move(placement));
    if (!added)
        throw engine::Error(engine::ErrorKind::DuplicateKey,
                            "The placement " + id + " is registered already.");
    return *entry->second;
}

Placement* PlacementCollection::TryGetPlacement(std::string_view id) {
    const auto found = _placements.find(id);
    return found == _placements.end() ? nullptr : found->second.get();
}

std::vector<Placement*> PlacementCollection::Placements() {
    std::vector<Placement*> placements;
    for (const auto& [id, placement] : _placements) placements.push_back(placement.get());
    return placements;
}

std::shared_ptr<IUiActionQueue> PlacementCollection::Invoke(std::string_view placementId, PlacementArgs args,
                                                            PlacementCompleted completed) {
    return InvokePlacement(placementId, std::move(args), std::move(completed), false);
}

std::shared_ptr<IUiActionQueue> PlacementCollection::InvokeImmediate(std::string_view placementId,
                                                                     PlacementArgs args,
                                                                     PlacementCompleted completed) {
    return InvokePlacement(placementId, std::move(args), std::move(completed), true);
}

std::shared_ptr<IUiActionQueue> PlacementCollection::InvokeIfNotBusy(std::string_view placementId,
                                                                     PlacementArgs args,
                                                                     PlacementCompleted completed) {
    // A started default queue doesn't count as empty even if no action waits, and immediate queues
    // count until Update removes them.
    if (_defaultActionQueue->IsEmpty() && _immediateActionQueues.empty()) {
        return Invoke(placementId, std::move(args), std::move(completed));
    }
    logInfo("[Placements] Placement " + std::string(placementId) + " is ignored because queue is not empty");
    // The caller hears of an ignored placement as cancelled, yet gets the default queue back and
    // not null.
    if (completed) engine::guarded("Completion of a placement", [&] { completed(true); });
    return _defaultActionQueue;
}

std::shared_ptr<IUiActionQueue> PlacementCollection::InvokePlacement(std::string_view id, PlacementArgs args,
                                                                     PlacementCompleted completed,
                                                                     bool immediate) {
    Placement* placement = TryGetPlacement(id);
    // Set even if the placement turns out to be disabled, so actions queued earlier can now run.
    if (placement) _initialized = true;
    if (!placement || !_enabled || !placement->Enabled()) {
        logWarning(placement ? "[Placements] " + placement->Tag() + " is disabled"
                             : "[Placements] Placemend " + std::string(id) + " is not registered");
        if (completed) engine::guarded("Completion of a placement", [&] { completed(true); });
        return nullptr;
    }
    // An immediate placement needs its own queue just when the default one is started; otherwise
    // it uses the default queue.
    const auto queue =
        immediate && _defaultActionQueue->IsStarted() ? CreateImmediateQueue() : _defaultActionQueue;
    Run(*placement, queue, std::move(args), std::move(completed));
    return queue;
}

std::shared_ptr<PlacementActionQueue> PlacementCollection::CreateImmediateQueue() {
    // Counts up before use, so the first tag is ImmediateQueue1. These queues aren't patient:
    // their windows don't wait for a WindowPause.
    return _immediateActionQueues.emplace_back(std::make_shared<PlacementActionQueue>(
        "ImmediateQueue" + std::to_string(++_immediateCounter), this, false));
}

void PlacementCollection::Run(Placement& placement, const std::shared_ptr<PlacementActionQueue>& queue,
                              PlacementArgs args, PlacementCompleted completed) {
    // The insertion fails while the placement is still active. The second call then ends as
    // cancelled without reaching the listeners, and the entry of the first stays.
    if (!_activePlacements.insert(&placement).second) {
        logWarning("[Placements] " + placement.Tag() + " invoked more than once");
        return Complete(placement, completed, true);
    }
    args._placement = &placement;
    logInfo("[Placements] " + args.ToString() + " started, queue=" + queue->Tag() +
            ", funnel=" + args.GetFunnelString());
    // Taken before the listeners run: one that cancels everything means this placement too.
    const CancelToken token = Token();
    // The listeners add their actions to the queue during this call, so what follows can tell
    // whether there is anything to wait for.
    placement.Invoke(*queue, args);

    const auto end = [this, &placement, completed = std::move(completed)](bool cancelled) {
        // Removed before the callback is told, so that the callback can invoke the same placement
        // again.
        _activePlacements.erase(&placement);
        Complete(placement, completed, cancelled);
    };
    // Nothing was added and nothing else runs, so the placement ends at once as not cancelled. In
    // a queue that is already started it ends together with the whole queue, even if its listeners
    // added nothing.
    if (queue->IsEmpty()) {
        end(false);
    } else {
        queue->Start(token, end);
    }
}

void PlacementCollection::Complete(const Placement& placement, const PlacementCompleted& completed,
                                   bool cancelled) {
    if (cancelled) {
        logWarning("[Placements] " + placement.Tag() + " cancelled");
    } else {
        logInfo("[Placements] " + placement.Tag() + " ended");
    }
    if (completed) engine::guarded("Completion of a placement", [&] { completed(cancelled); });
}

std::shared_ptr<IUiActionQueue> PlacementCollection::Invoke(ActionPtr action, int priority) {
    if (!action) return nullptr;
    _defaultActionQueue->Add(std::move(action), priority);
    // Before the first placement the action just waits in the queue. A queue that is started
    // already picks it up without another Start.
    if (_initialized && !_defaultActionQueue->IsStarted()) _defaultActionQueue->Start(Token(), nullptr);
    return _defaultActionQueue;
}

std::shared_ptr<IUiActionQueue> PlacementCollection::InvokeImmediate(ActionPtr action,
                                                                     PlacementCompleted completed) {
    if (!action) return nullptr;
    const auto queue = CreateImmediateQueue();
    queue->Add(std::move(action), 0);
    // Started with an empty token, so Cancel doesn't reach this queue, but Reset stops it.
    queue->Start({}, std::move(completed));
    return queue;
}

void PlacementCollection::InvokeNext(ActionPtr action) {
    // Add puts equal priorities behind each other, so several actions given this way run in the
    // order of the calls.
    constexpr int first = std::numeric_limits<int>::max();
    // While immediate queues exist beside a started default queue, the action goes to the newest
    // of them.
    if (_defaultActionQueue->IsStarted() && !_immediateActionQueues.empty()) {
        _immediateActionQueues.back()->Add(std::move(action), first);
    } else {
        Invoke(std::move(action), first);
    }
}

CancelToken PlacementCollection::Token() {
    // Made on demand: the first request after a Cancel gets a fresh source that isn't cancelled.
    if (!_cts) _cts.emplace();
    return _cts->token();
}

std::vector<std::shared_ptr<IUiActionQueue>> PlacementCollection::Queues() const {
    std::vector<std::shared_ptr<IUiActionQueue>> queues{_defaultActionQueue};
    queues.insert(queues.end(), _immediateActionQueues.begin(), _immediateActionQueues.end());
    return queues;
}

void PlacementCollection::Cancel() {
    // The source is taken out before it is cancelled, so code that reacts by asking for a token
    // gets a new one.
    if (const auto source = std::exchange(_cts, std::nullopt)) source->cancel();
}

void PlacementCollection::Reset() {
    // Cancels the shared token first, so that work in progress hears of it before the queues drop
    // their actions.
    Cancel();
    // Those who hear of the end may add new queues, which stay.
    for (const auto& queue : std::exchange(_immediateActionQueues, {})) queue->Stop();
    _defaultActionQueue->Stop();
}

bool PlacementCollection::IsBusy() const {
    // Counts as busy until the first registered placement has been invoked.
    return !_initialized || !_defaultActionQueue->IsEmpty() || !_immediateActionQueues.empty();
}

void PlacementCollection::Update() {
    if (!_initialized) return;
    _defaultActionQueue->Update();
    if (_immediateActionQueues.empty()) return;
    // Steps a copy, because an action or callback may add an immediate queue, which could
    // invalidate the iterators of the original.
    for (const auto& queue : std::vector(_immediateActionQueues)) queue->Update();
    // Runs after the updates, so a queue that a callback has filled or started again is kept.
    std::erase_if(_immediateActionQueues, [](const auto& queue) { return queue->IsEmpty(); });
}

}  // namespace Kestrova::Tillwick
