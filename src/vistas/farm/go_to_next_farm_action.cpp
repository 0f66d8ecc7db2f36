/*
 * Reacts to progress on a farm in two ways. After the start and after a completed location, an
 * action goes into the UI queue and has the active farm check whether it is complete. After a
 * completed task, PrepareNextFarm runs directly in the listener, outside the queue, and may begin
 * to fetch the next farm.
 */
#include "vistas/farm/go_to_next_farm_action.h"

#include <algorithm>
#include <climits>

#include "engine/base/async.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Vistas {

using Tillwick::AM;

void GoToNextFarmAction::RegisterPlacements(Tillwick::PlacementCollection& placements, engine::Scope& scope) {
    for (const char* id : {"AppLoaded", "LocationCompleted"}) {
        placements[id].AddListener(scope, [](Tillwick::IUiActionQueue& queue, Tillwick::PlacementArgs& args) {
            queue.Add(std::make_shared<GoToNextFarmAction>(*args.Placement(), args.Funnel()), INT_MIN);
        });
    }
    placements["TaskCompleted"].AddListener(
        scope, [](Tillwick::IUiActionQueue&, Tillwick::PlacementArgs&) { PrepareNextFarm(); });
}

engine::Task<void> GoToNextFarmAction::InvokeAsync(engine::CancelToken) {
    FarmController* farm = VistasSwitchController::ActiveFarm();
    const auto* content = AM::Scene<ContentController>();
    const auto* data =
        farm && content && content->Farms() ? content->Farms()->Find(farm->FarmType()) : nullptr;
    if (data && data->IsFarmDeveloped) {
        bool startTutorial = false;
        // Called for its effects: it marks a finished farm and starts the tutorial by itself, so
        // both results can be ignored here.
        farm->TrackProgress(startTutorial);
    }
    return engine::doneTask();
}

void GoToNextFarmAction::PrepareNextFarm() {
    auto* farms = AM::Scene<VistasSwitchController>();
    const auto* content = AM::Scene<ContentController>();
    if (!farms || !content || !farms->OpensNextFarmWithoutWaiting()) return;
    const auto next = farms->GetNextFarmName();
    const auto* data = content->FarmData();
    const auto last = AM::Get<Tillwick::Player>().LastTaskStatusForFarm(
        data ? std::string_view(data->_farmStringType) : std::string_view());
    if (!next || !data || !last) return;
    constexpr std::ptrdiff_t nearTheEnd = 5;
    const auto& locations = data->_locationsDataList;
    // The smaller number keeps the start inside the list: of 12 locations the last 5 are searched,
    // from index 7 on, and of 3 locations all three.
    const auto first = locations.end() - std::min(nearTheEnd, std::ssize(locations));
    const bool isNear = std::any_of(first, locations.end(), [&](const auto& location) {
        return location && location->_locationId == last->group;
    });
    if (isNear) farms->PreloadNextFarmContent(*next);
}

}  // namespace Kestrova::Vistas
