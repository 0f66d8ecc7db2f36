/*
 * Adds the state of the running level to analytics events and gives the current game mode as text.
 */
#include "hud/popups/level_event.h"

#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "puzzle/api/level_plugins.h"

namespace Kestrova::TillwickShared::UI {

using Tillwick::AM;
using Tillwick::CurrentLevel;
using Tillwick::IsInLevel;

void AddLevelParameters(Analytics::AnalyticsEventBuilder& event) {
    const auto* level = IsInLevel() ? CurrentLevel() : nullptr;
    // A level may be there without a game. That ends the call too, so an event gets either all
    // four parameters or none of them.
    const auto game = level ? level->Game() : nullptr;
    if (!game) return;
    event.AddParameter("level_config_id", Tillwick::GetConfigId(*game))
        .AddParameter("level_id", game->Level().LevelId())
        .AddParameter("remaining_moves", game->TurnsLeft())
        .AddParameter("game_funnel_id", game->Id());
}

std::string CurrentGameModeName() {
    const auto* manager = AM::Find<Tillwick::IGameManager>();
    // Without a manager the name is empty, so callers need no check of their own.
    return manager ? std::string(engine::enumName(manager->CurrentGameMode())) : std::string();
}

}  // namespace Kestrova::TillwickShared::UI
