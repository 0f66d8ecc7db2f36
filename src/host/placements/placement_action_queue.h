#pragma once

#include <list>

#include "core/api/update.h"
#include "host/api/placements.h"

namespace Kestrova::Tillwick {

// Runs actions one after another, the highest priority first. It does nothing by itself: each `Update` looks whether
// the running action has ended and then starts the next. Actions that end at once run back to back in one step.
//
// `Start` gives the queue a token and somebody to tell when it has run out of actions or was cancelled. A queue that is
// stepped without it runs its actions all the same.
class PlacementActionQueue final : public IUiActionQueue,
                                   public Actions::IAsyncAction,
                                   public PlayerLoop::IUpdatable,
                                   public ITaggable,
                                   public std::enable_shared_from_this<PlacementActionQueue> {
public:
    // `isPatient` lets windows wait while there is a `WindowPause`.
    PlacementActionQueue(std::string tag, PlacementCollection* placements, bool isPatient)
        : _tag(std::move(tag)), _placements(placements), _isPatient(isPatient) {}

    bool IsStarted() const { return _started; }
    // Nothing waits, and nobody waits for it. The running action of a queue that wasn't started doesn't count.
    bool IsEmpty() const { return _actions.empty() && !_started; }
    // A queue that is started already takes the new token and tells both.
    void Start(engine::CancelToken token, PlacementCompleted completed);
    // Drops all actions; a started queue ends as cancelled.
    void Stop() { Complete(true); }

    using IUiActionQueue::Add;
    using IUiActionQueue::Contains;
    using IUiActionQueue::Remove;
    void Add(ActionPtr action, int priority) override;
    void AddFirst(ActionPtr action) override;
    bool Remove(const Actions::IAsyncAction* action) override;
    bool Contains(const Actions::IAsyncAction* action) const override;
    bool Contains(std::type_index type) const override;
    void RemoveIf(const std::function<bool(const Actions::IAsyncAction&)>& test) override;
    void Clear() override;
    std::size_t Count() const override { return _actions.size(); }
    std::vector<ActionPtr> Actions() const override;

    // Runs the queue as an action of its own, which somebody has to step. An error when it is started.
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    void Update() override;
    std::string Tag() const override { return _tag; }

private:
    struct ActionItem {
        int Priority;
        ActionPtr Action;
        bool IsFollowUp = false;  // of another action, which the player has answered
    };

    void Link(const ActionPtr& action);
    static void Unlink(const ActionPtr& action);
    // The next action is a window that has to wait.
    bool IsPaused() const;
    // False while the last action runs.
    bool CanGoOn();
    void Complete(bool cancelled);

    std::string _tag;
    PlacementCollection* _placements;
    bool _isPatient;
    std::list<ActionItem> _actions;
    engine::CancelToken _cancellationToken;
    std::vector<PlacementCompleted> _completionCallbacks;
    engine::Task<void> _activeActionTask;
    ActionPtr _activeAction;
    bool _started = false, _hasOpenedWindow = false;
};

}  // namespace Kestrova::Tillwick
