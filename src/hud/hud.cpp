#include "hud/api/hud.h"

#include "host/api/hosting.h"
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
    services.AddSingleton<LivesManagerLogic>([](IServiceProvider& provider) {
        return std::make_unique<LivesManagerLogic>(provider.Get<Player>().UserInventory());
    });
    const auto lives = [](IServiceProvider& provider) -> LivesManagerLogic& {
        return provider.Get<LivesManagerLogic>();
    };
    services.AddSingleton<Presentation::ILivesManagerLogic>(lives);
    services.AddSingleton<ILivesRefill>(lives);

    services.AddSingleton<Presentation::IWordGameLevelController>(
        [](IServiceProvider&) { return std::make_unique<Crossloom::WordGameLevelController>(); });
    services.AddSingleton<PreGameBoosterController>(
        [](IServiceProvider&) { return std::make_unique<PreGameBoosterController>(); });
    services.AddSingleton<Presentation::IPreGameBoosterController>(
        [](IServiceProvider& provider) -> PreGameBoosterController& {
            return provider.Get<PreGameBoosterController>();
        });
    services.AddSingleton<RunWordGameState>(
        [](IServiceProvider&) { return std::make_unique<RunWordGameState>(); });
    services.AddSingleton<Presentation::IRunWordGameState>(
        [](IServiceProvider& provider) -> RunWordGameState& { return provider.Get<RunWordGameState>(); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
            provider.Get<PreGameBoosterController>().Init();
            return engine::doneTask();
        },
        "PreGameBoosters");
}

}  // namespace Kestrova::Tillwick
