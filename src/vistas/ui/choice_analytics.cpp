/*
 * Turns one paid choice of a look into a single choice_selected event. It reads the mode from the
 * active farm, works out how the look was paid, adds the parameters that apply only in some cases,
 * and sends the event once all of them are in.
 */
#include "vistas/ui/choice_analytics.h"

#include "core/api/analytics_event.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Event;

void SendChoice(const ChoiceInfo& choice, const ChoiceInfo* previous, int coinCost, bool isPaidByVideo) {
    const auto* farm = VistasSwitchController::ActiveFarm();
    const auto mode = farm ? farm->CurrentChoiceSelectionMode : ChoiceSelectionMode::None;
    // The install flag wins over the way of paying: a look paid by video that carries it is
    // reported as LowCpmRvInstall, and its video parameter is 0 instead of 1.
    const char* type = choice.isLowEcmpRVInstall ? "LowCpmRvInstall" : isPaidByVideo ? "RV" : "Coins";
    auto event = Event("choice_selected");
    event.AddParameter("choice_id", choice.choiceID)
        .AddParameter("choice_name", choice.name)
        .AddParameter("video", isPaidByVideo && !choice.isLowEcmpRVInstall ? 1 : 0)
        .AddParameter("choice_type", type)
        .AddParameter("task", choice.taskName)
        .AddParameter("location", choice.groupName)
        .AddParameter("coins_cost", coinCost)
        .AddParameter("choice_mode", std::string(engine::enumName(mode)));
    const auto* game = AM::Find<Tillwick::IGameManager>();
    const auto* farms = AM::Scene<VistasSwitchController>();
    if (farms && game && game->CurrentGameMode() == Tillwick::GameMode::SeasonRoom) {
        event.AddParameter("seasonal_name", farms->SeasonalRoomFarmType());
    }
    // Left out when there is no previous look, so that a missing old cost can be told from a cost
    // of 0.
    if (previous) event.AddParameter("old_coins_cost", previous->changeCoinCostFromConfig);
    if (choice.designPoints > 0) event.AddParameter("design_pts_awarded", choice.designPoints);
    event.Send();
}

}  // namespace Kestrova::Vistas
