/*
 * Brings the player into a seasonal room by way of queued actions. Two placements share one check
 * that marks the room as watched and queues the opening action, which looks the room up again when
 * it runs. The other action carries its own room and hands back the task of the switch, so that
 * its caller can wait for the arrival.
 */
#include "seasonal/rooms/seasonal_room_actions.h"

#include <limits>

#include "engine/base/async.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "rewards/api/location_reward.h"

namespace Kestrova::Tillwick {

void OpenSeasonalViewAction::RegisterPlacements(PlacementCollection& placements) {
    const auto open = [](IUiActionQueue& queue, PlacementArgs& args) {
        auto& player = AM::Get<Player>();
        const std::string room = player.Core().ActiveSeasonalInVistasId();
        if (room.empty() || player.DidUserWatchTutorial(room) || player.HasAnyTasks(room) ||
            player.DidFarmMarkedCompleted(room))
            return;
        // Marked when queued, not when run, so the other placement can't queue the same room again
        // in between.
        player.SetTutorialWatched(room, true);
        queue.Add(std::make_shared<OpenSeasonalViewAction>(args.Placement(), args.Funnel()),
                  std::numeric_limits<int>::min());
    };
    placements["TaskCompleted"].AddListener([open](IUiActionQueue& queue, PlacementArgs& args) {
        // A restored location is celebrated first, where it lies.
        const auto* rewards = AM::Find<ILocationRewardFeature>();
        if (!rewards || rewards->OwedLocations().empty()) open(queue, args);
    });
    placements["LocationCompleted"].AddListener(open);
}

engine::Task<void> OpenSeasonalViewAction::InvokeAsync(engine::CancelToken) {
    const std::string room = AM::Get<Player>().Core().ActiveSeasonalInVistasId();
    // The room may have changed or ended since the action was queued; with an empty id nothing
    // happens.
    if (!room.empty()) AM::Get<IGameManager>().MoveToSeasonalRoom(room, false, {});
    return engine::doneTask();
}

engine::Task<void> SwitchToSeasonalRoomAction::InvokeAsync(engine::CancelToken) {
    auto* game = AM::Find<IGameManager>();
    if (!game || game->CurrentGameMode() == GameMode::SeasonRoom) return engine::doneTask();
    return game->SwitchToSeasonalRoomAsync(_room, true);
}

}  // namespace Kestrova::Tillwick
