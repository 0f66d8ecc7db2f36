/*
 * Puts the services of the level HUD into the host's service collection. Factories create the
 * concrete classes, and aliases offer some of them under the interfaces that other code asks for.
 * The booster controller also takes part in the host's start, through an initializer that calls
 * its Init.
 */
#include "hud/api/hud.h"

#include "host/api/hosting.h"
#include "host/api/service_alias.h"
#include "host/api/service_collection.h"
#include "hud/level/run_word_game_action.h"
#include "hud/level/word_game_level_controller.h"
#include "hud/lives/lives_manager_logic.h"
#include "hud/pregame/pre_game_booster_controller.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick {

using Assets::Hearthold::Scripts::LivesManagerLogic;
using TillwickShared::Controllers::PreGameBoosters::PreGameBoosterController;

void AddLevelHud(IServiceCollection& services) {
    // The factory reads the player's inventory, so a Player must be obtainable from the provider
    // when this service is first created.
    services.AddSingleton<LivesManagerLogic>([](IServiceProvider& provider) {
        return std::make_unique<LivesManagerLogic>(provider.Get<Player>().UserInventory());
    });
    AddAlias<Presentation::ILivesManagerLogic, LivesManagerLogic>(services);
    AddAlias<ILivesRefill, LivesManagerLogic>(services);

    services.AddSingleton<Presentation::IWordGameLevelController>(
        [](IServiceProvider&) { return std::make_unique<Crossloom::WordGameLevelController>(); });
    services.AddSingleton<PreGameBoosterController>(
        [](IServiceProvider&) { return std::make_unique<PreGameBoosterController>(); });
    AddAlias<Presentation::IPreGameBoosterController, PreGameBoosterController>(services);
    services.AddSingleton<RunWordGameState>(
        [](IServiceProvider&) { return std::make_unique<RunWordGameState>(); });
    AddAlias<Presentation::IRunWordGameState, RunWordGameState>(services);
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
            // Init is called synchronously, so a finished task goes back and the cancel token
            // isn't needed.
            provider.Get<PreGameBoosterController>().Init();
            return engine::doneTask();
        },
        "PreGameBoosters");
}

}  // namespace Kestrova::Tillwick
