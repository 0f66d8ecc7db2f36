#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/api/update.h"
#include "engine/base/cancel.h"
#include "engine/base/object.h"
#include "host/api/placements.h"

namespace Kestrova::Tillwick {

class PlacementActionQueue;

// All placements and the queues that run their actions. One default queue serves everybody in turn; what must not wait
// gets an immediate queue of its own. `Update` moves them on, once a frame.
//
// Until the first invocation of a registered placement nothing runs, and the collection counts as busy.
class PlacementCollection final : public engine::Object, public PlayerLoop::IUpdatable {
public:
    PlacementCollection();
    ~PlacementCollection() override;

    // Letter case doesn't count in ids. A missing placement is made.
    Placement& operator[](std::string_view id);
    // An error when the id is taken.
    Placement& AddPlacement(std::string id, std::string tag);
    Placement* TryGetPlacement(std::string_view id);
    std::vector<Placement*> Placements();
    std::size_t Count() const { return _placements.size(); }

    // Lets the listeners add their actions and runs these. `completed` is called exactly once, perhaps inside the call.
    // The queue that they went to is returned, so that more can be added; none when the invocation was refused. A
    // placement whose actions still run refuses a second invocation.
    std::shared_ptr<IUiActionQueue> Invoke(std::string_view placementId, PlacementArgs args = {},
                                           PlacementCompleted completed = {});
    // On a queue of its own when the default queue is at work.
    std::shared_ptr<IUiActionQueue> InvokeImmediate(std::string_view placementId, PlacementArgs args = {},
                                                    PlacementCompleted completed = {});
    // Only when no queue has anything to do; otherwise it counts as cancelled.
    std::shared_ptr<IUiActionQueue> InvokeIfNotBusy(std::string_view placementId, PlacementArgs args = {},
                                                    PlacementCompleted completed = {});
    // Single actions: on the default queue, or at once beside it.
    std::shared_ptr<IUiActionQueue> Invoke(ActionPtr action, int priority = 0);
    std::shared_ptr<IUiActionQueue> InvokeImmediate(ActionPtr action, PlacementCompleted completed = {});
    // What follows from the window on top, such as the thanks for what was bought there: it comes when that has closed,
    // before all else that waits, and doesn't wait for the windows below.
    void InvokeNext(ActionPtr action);

    // Drops the waiting actions of the type, and of types derived from it, from all queues.
    template <class T>
    void Cancel() {
        for (const auto& queue : Queues()) queue->Remove<T>();
    }
    // Running actions see their token cancelled; queues with waiting actions end as cancelled at their next step.
    void Cancel();
    // Cancels, and ends all queues at once. Placements and listeners stay.
    void Reset();

    bool IsBusy() const;
    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled) { _enabled = enabled; }
    void Update() override;

private:
    struct IgnoringCase {
        using is_transparent = void;
        bool operator()(std::string_view a, std::string_view b) const;
    };

    std::shared_ptr<IUiActionQueue> InvokePlacement(std::string_view id, PlacementArgs args,
                                                    PlacementCompleted completed, bool immediate);
    void Run(Placement& placement, const std::shared_ptr<PlacementActionQueue>& queue, PlacementArgs args,
             PlacementCompleted completed);
    void Complete(const Placement& placement, const PlacementCompleted& completed, bool cancelled);
    std::shared_ptr<PlacementActionQueue> CreateImmediateQueue();
    // The default one first.
    std::vector<std::shared_ptr<IUiActionQueue>> Queues() const;
    engine::CancelToken Token();

    std::map<std::string, std::unique_ptr<Placement>, IgnoringCase> _placements;
    std::vector<std::shared_ptr<PlacementActionQueue>> _immediateActionQueues;
    std::set<const Placement*> _activePlacements;
    std::shared_ptr<PlacementActionQueue> _defaultActionQueue;
    int _immediateCounter = 0;
    std::optional<engine::CancelSource> _cts;
    bool _initialized = false;
    bool _enabled = true;
};

}  // namespace Kestrova::Tillwick
