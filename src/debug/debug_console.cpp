#include "debug/debug_console.h"

#include "debug/ad_debug_view.h"
#include "debug/cheat_actions.h"
#include "debug/console_view.h"
#include "debug/debug_scene_controller.h"
#include "debug/farm_tools.h"
#include "debug/inventory_tools.h"
#include "debug/popup_tools.h"
#include "debug/stamp_card_debug.h"
#include "debug/teams_debug_helper.h"
#include "debug/weekly_letters_switcher.h"
#include "debug/wheel_tuner.h"
#include "engine/base/session.h"
#include "engine/base/type_info.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_data.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "story/lang/vocabulary.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {
namespace {

struct WaitingConsole {
    engine::Subscription beforeUpdates;
};

}  // namespace

void AddDebugConsole() {
    auto& types = engine::Session::current().get<engine::TypeRegistry>();
    types.add<LevelDebugInfo>();
    types.add<MovesCounterDebug>();
    types.add<FPSCounter>();
    types.add<ChangeSpeedHelper>();
    types.add<MovableObject>();
    types.add<ContentToggle>();
    types.add<ColorTintedToggle>();
    types.add<DebugConsoleView>();
    types.add<DebugSceneController>();
    types.add<GoToTaskCheat>();
    types.add<CompleteFarmCheat>();
    types.add<FakesQaToolDebug>();
    types.add<VistasCollidersToggle>();
    types.add<DebugSwitchToNextFarmHelper>();
    types.add<DebugOpenSeasonalViewButton>();
    types.add<Marrowtap::PopupInvokeDebug>();
    types.add<Marrowtap::PopupInvokeDebugBuilder>();
    types.add<ChoiceInfoHelper>();
    types.add<ChoiceSwitcher>();
    types.add<SkuStat>();
    types.add<WeeklyGameSwitcherView>();
    types.add<WeeklyBonusGameSwitcherController>();
    types.add<LivesSkuStat>();
    types.add<AddItemCheat>();
    types.add<SavesLoaderDebug>();
    types.add<RestartAppCheat>();
    types.add<DisableAllFeaturesDebugHelper>();
    types.add<TeamsDebugHelper>();
    types.add<DebugValueRangeDelta>();
    types.add<LetterWheelDebugTuner>();
    types.add<StartLevelWithLetters>();
    types.add<DebugActionButton>();
    types.add<DebugCheatActionKeyboardScroller>();
    types.add<DebugCheatActionsList>();
    types.add<StampCardDebug>();
    types.add<Ads::AdDebugRow>();
    types.add<Ads::AdDebugView>();
    ::Novel::NLang::Vocabulary::AddTesterWords();
    // As soon as there is a game to work on. It stays when the scenes take each other's place.
    auto& waiting = engine::Session::current().get<WaitingConsole>().beforeUpdates;
    waiting = engine::MainLoop::current().beforeUpdates.subscribe([&waiting] {
        if (!AM::Find<IGameManager>()) return;
        if (const auto* console = engine::findTemplate("debug/console"))
            engine::Scene::current().keep(engine::instantiate(*console));
        waiting = {};
    });
}

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
