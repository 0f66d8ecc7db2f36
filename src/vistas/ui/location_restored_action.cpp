/*
 * Takes a restored location from the placement that reports it to the payment of its reward. The
 * listeners turn owed rewards into queued actions, and each action checks again on its turn that
 * the reward is still owed before it shows its popup. When the player collects, OnPopupClosed pays
 * first and then schedules a second popup that presents what was paid. Setting up the next farm
 * runs alongside, either after a short delay behind the popup or at once when no popup is due.
 */
#include "vistas/ui/location_restored_action.h"

#include "engine/base/async.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "rewards/api/location_reward.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/tasks/tasks_utility.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Tillwick {

using Presentation::LocationRestoredPopupInOutData;
using Presentation::LocationRewardPopupInData;
using Tracking::FunnelPtr;
using Vistas::VistasSwitchController;

namespace {

// False when nothing is owed for this location.
bool AddRestored(IUiActionQueue& queue, PlacementArgs& args, const std::string& location, bool isLast) {
    auto* feature = AM::Find<ILocationRewardFeature>();
    std::optional<SkuBundle> reward = feature ? feature->OwedReward(location) : std::nullopt;
    if (!reward) return false;
    queue.Add(std::make_shared<LocationRestoredAction>(std::move(*reward), location, isLast, args.Placement(),
                                                       args.Funnel()));
    return true;
}

// Answers false while the scene has no content or its farms aren't there yet, so such a location
// is treated as an ordinary one.
bool IsLastInFarm(const std::string& location) {
    const auto* content = AM::Scene<Vistas::ContentController>();
    return content && content->Farms() &&
           Vistas::TasksUtility::IsLocationLastInFarm(location, *content->Farms());
}

void PreInstantiateNextFarm() {
    auto* farms = AM::Scene<VistasSwitchController>();
    const auto next = farms ? farms->GetNextFarmName() : std::nullopt;
    if (next && !next->empty()) farms->PreInstantiateFarm(*next);
}

// Takes no arguments and holds nothing of the action, so it can run on after the action that
// started it is gone.
engine::Task<void> PreInstantiateNextFarmLater() {
    // The popup arrives first.
    co_await engine::delay(engine::TimeSpan::fromMilliseconds(300));
    PreInstantiateNextFarm();
}

// Falls back to the id itself when the location has no record or its display name is empty.
std::string NameOf(const std::string& location) {
    const auto* content = AM::Scene<Vistas::ContentController>();
    const auto* data = content ? content->GetLocationDataById(location) : nullptr;
    return Localized(location, data && !data->_displayName.empty() ? data->_displayName : location);
}

}  // namespace

// The base is initialised before the members, so the id is copied into the popup data and used for
// the name before it is moved into _locationId.
LocationRestoredAction::LocationRestoredAction(SkuBundle reward, std::string locationId,
                                               bool isLastFarmLocation, const Tillwick::Placement* placement,
                                               FunnelPtr funnel)
    : PopupAction(PopupID::location_restored_popup,
                  LocationRestoredPopupInOutData{std::move(reward), locationId, NameOf(locationId)},
                  placement, std::move(funnel)),
      _locationId(std::move(locationId)),
      _isLastFarmLocation(isLastFarmLocation) {}

void LocationRestoredAction::RegisterPlacements(PlacementCollection& placements) {
    placements["LocationCompleted"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        const std::string* location = args.StringParam();
        // With nothing owed there is no action that would set up the next farm later, so it starts
        // here.
        if (location && !AddRestored(queue, args, *location, IsLastInFarm(*location))) {
            PreInstantiateNextFarm();
        }
    });
    placements["SubLocationCompleted"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->SetTaskTabLobbyIconsState(true);
        // The last argument is a plain false, so this path leaves the next farm alone.
        if (const std::string* location = args.StringParam()) AddRestored(queue, args, *location, false);
    });
    // The game ended, or something else came, before the player had collected it.
    for (const char* id : {"AppLoaded", "BackToLobby"}) {
        placements[id].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
            const auto* feature = AM::Find<ILocationRewardFeature>();
            const auto* farm = VistasSwitchController::ActiveFarm();
            // The place's last repair comes first, and leads to it.
            if (!feature || (farm && farm->IsRepairDue())) return;
            // Queues one action for each owed location. One that is already waiting in the queue
            // may be added again here, which is why InvokeAsync asks for the debt once more.
            for (const std::string& location : feature->OwedLocations()) {
                AddRestored(queue, args, location, IsLastInFarm(location));
            }
        });
    }
}

engine::Task<void> LocationRestoredAction::InvokeAsync(engine::CancelToken token) {
    // It may have been collected while this waited for its turn.
    const auto* feature = AM::Find<ILocationRewardFeature>();
    if (!feature || !feature->OwedReward(_locationId)) return engine::doneTask();
    // The exchange clears the flag, so a second call of this action doesn't set up the farm again.
    // The task is not awaited, and the popup opens meanwhile.
    if (std::exchange(_isLastFarmLocation, false)) PreInstantiateNextFarmLater().forget();
    return PopupAction::InvokeAsync(std::move(token));
}

void LocationRestoredAction::OnPopupClosed(bool, const std::any& outData) {
    // The cast gives null when the popup closed without its out-data, and then nothing is paid.
    const auto* collected = std::any_cast<LocationRestoredPopupInOutData>(&outData);
    if (!collected) return;
    // Payment comes before the second popup is scheduled, so the reward doesn't depend on that
    // popup being shown. An empty result ends the chain here.
    const std::optional<SkuBundle> reward =
        AM::Get<ILocationRewardFeature>().Pay(_locationId, std::make_shared<Tracking::Funnel>());
    if (!reward) return;
    ScheduleNextAction(std::make_shared<PopupAction>(
        PopupID::location_reward_popup,
        LocationRewardPopupInData{*reward, _locationId, collected->LocationLocalizedName}, Placement(),
        Funnel()));
}

}  // namespace Kestrova::Tillwick
