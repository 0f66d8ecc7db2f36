/*
 * Starts the game in the next word level instead of the farm when the "AppLoaded" placement fires.
 * RegisterPlacements queues the action, and InvokeAsync tests the player, cancels the running
 * placements and changes the game mode. RunWordGameState carries two flags to the level that
 * follows, while the day of the last start is kept in the preferences.
 */
#include "hud/level/run_word_game_action.h"

#include <limits>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/prefs/preferences.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick {

namespace {

constexpr const char* lastDay = "start_from_word_game_daily";

// The start of the present day. Days since 1970 in seconds fit a float exactly.
float Today() {
    // Integer division drops the time of day: 90000 becomes 86400. As 86400 is 675 times 128, the
    // float's 24 bits need to hold just 675 times the day number.
    constexpr std::int64_t day = 24 * 60 * 60;
    return static_cast<float>(engine::utcNow().toUnixSeconds() / day * day);
}

}  // namespace

void RunWordGameState::StoreStartFromLevel() {
    engine::Preferences::current().setFloat(lastDay, Today());
}

void RunWordGameAction::RegisterPlacements(PlacementCollection& placements) {
    constexpr int beforeAllOthers = std::numeric_limits<std::int32_t>::max() - 2;
    placements["AppLoaded"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        queue.Add(std::make_shared<RunWordGameAction>(args.Placement(), args.Funnel()), beforeAllOthers);
    });
}

engine::Task<void> RunWordGameAction::InvokeAsync(engine::CancelToken) {
    if (AM::Get<Player>().LastLevelWon() <= 0) return engine::doneTask();
    // The segment test stands first because CanRunWordGameImmediately has effects: it may show an
    // error popup, store the day or set SkipPreLevelAds.
    if (!IsPlayerIn(FtueStartFromLevelSegments) || !CanRunWordGameImmediately()) return engine::doneTask();
    AM::Get<PlacementCollection>().Cancel();
    if (auto* boosters = AM::Find<Presentation::IPreGameBoosterController>())
        boosters->ActivateUnlimitedPregameBoosters();
    auto& state = AM::Get<RunWordGameState>();
    // Set before the transition, so that a level begun by it already finds the flag.
    state.StartedSessionFromLevel = true;
    AM::Get<IGameManager>().GameModeTransition(GameMode::Word);
    state.StoreStartFromLevel();
    return engine::doneTask();
}

bool RunWordGameAction::CanRunWordGameImmediately() {
    const auto* manager = AM::Find<IGameManager>();
    if (!manager || manager->CurrentGameMode() == GameMode::Word) return false;
    auto* levels = AM::Find<Presentation::IWordGameLevelController>();
    if (levels && !levels->CheckNextLevel()) {
        // A level that isn't loaded uses up the day's start as well; players who start from a
        // level every session return before the date is read.
        AM::Get<RunWordGameState>().StoreStartFromLevel();
        return false;
    }
    if (IsPlayerIn(StartFromLevelEverySessionSegments)) {
        AM::Get<RunWordGameState>().SkipPreLevelAds = true;
        return true;
    }
    return engine::Preferences::current().getFloat(lastDay) < Today();
}

}  // namespace Kestrova::Tillwick
