// What only testers write into a script: jumps over tasks, over the beginning, and past the end of what is open.

#include <algorithm>

#include "cloud/account/restart_game.h"
#include "debug/story_words.h"
#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/prefs/preferences.h"
#include "host/api/am.h"
#include "player/api/packing.h"
#include "player/api/save_manager.h"
#include "story/lang/call.h"
#include "story/lang/environment.h"
#include "story/lang/vocabulary.h"
#include "vistas/farm/content_availability_feature.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {
namespace {

// How far the farms are open, kept over restarts: the farm by its place in their order, its location, and the part of it.
constexpr const char *farmKey = "QAF", *locationKey = "QAL", *partKey = "QASL";

}  // namespace

// Works on a copy of the feature's state and replaces only what the preferences hold, so a key
// that was not set leaves its value as it is. It returns quietly when the feature, the content
// controller or its farms are not there.
void OpenContentAsAsked() {
    const auto& settings = engine::Preferences::current();
    auto* feature = AM::Find<Vistas::VistasContentAvailabilityFeature>();
    const auto* content = AM::Scene<Vistas::ContentController>();
    if (!feature || !content || !content->Farms()) return;
    auto state = feature->ContentState();
    const auto farms = content->Farms()->Farms();
    // The default -1 stands for a farm that was not chosen. A place past the end, such as 5 when
    // there are 4 farms, is passed over as well, and FarmId stays.
    if (const int farm = settings.getInt(farmKey, -1); farm >= 0 && farm < std::ssize(farms))
        state.FarmId = farms[static_cast<std::size_t>(farm)]->_farmStringType;
    state.LocationIndex = settings.getInt(locationKey, state.LocationIndex);
    state.SubLocationOrdinal = settings.getInt(partKey, state.SubLocationOrdinal);
    if (state != feature->ContentState()) feature->SetContentState(std::move(state));
}

namespace {

// The value is stored before OpenContentAsAsked() runs, because that reads it back from the
// preferences. The active farm, if there is one, is then told to open its content too.
void OpenContent(const char* key, int value, const char* what) {
    engine::Preferences::current().setInt(key, value);
    engine::logWarning(engine::format("hacked vistas availability {0} to {1}", {what, value}));
    OpenContentAsAsked();
    if (auto* farm = Vistas::VistasSwitchController::ActiveFarm()) farm->DebugOnlyOpenContent();
}

void SkipTheBeginning() {
    const auto save = engine::Assets::current().find<engine::TextAsset>("debug/skip_tutorial_save");
    auto* saves = AM::Find<Marrowtap::SaveManager>();
    if (!save || !saves)
        return engine::logError(save ? "There is no save file" : "There is no resource save file");
    // The restart depends on the unpacked save being taken; if SaveDataBlob() refuses it, the game
    // is not restarted.
    if (saves->SaveDataBlob(AppTools::ZipToStr(save->text()))) RestartGame();
}

}  // namespace
}  // namespace Kestrova::Tillwick::Presentation::DebugConsole

namespace Novel::NLang {

using Kestrova::Vistas::FarmController;

namespace {

// Wraps work on a farm as a command. completed() is called with or without a farm, so a script
// does not get stuck where there is none.
template <class Call>
CallCommand::Call WithFarm(Call call) {
    return [call](const CommandCall& command) {
        if (auto* farm = command.env.vistas.get()) call(*farm);
        command.completed();
    };
}

// Tasks are numbered through all groups, so the first task of a group is the sum of the sizes
// before it. With groups of 3, 4 and 2 tasks, index 2 gives 3 + 4 = 7. Then each task of that
// group is added by name.
void MoveToTaskGroup(FarmController& farm, int index) {
    const auto& groups = farm.TaskGroupsC().groups;
    if (index < 0 || index >= std::ssize(groups))
        return engine::logError("Chapter does not exists: " + std::to_string(index));
    int before = 0;
    for (int i = 0; i < index; ++i) before += static_cast<int>(groups[i]->tasks.size());
    farm.CheatTaskChanged(before);
    for (const auto& task : groups[index]->tasks) farm.AddTask(task->groupName, task->name, true);
}

}  // namespace

void Vocabulary::AddTesterWords() {
    auto& words = All().Words;
    // The number is read when the command is built and captured by value, so the command does not
    // need its Argument when it runs.
    words["mt"] = words["movetotask"] = [](const Argument& x) {
        return Command({"movetotask"},
                       WithFarm([task = x.Integer()](FarmController& farm) { farm.CheatTaskChanged(task); }));
    };
    words["mtg"] = words["movetotaskgroup"] = [](const Argument& x) {
        return Command({"movetotaskgroup"}, WithFarm([index = x.Integer()](FarmController& farm) {
                           MoveToTaskGroup(farm, index);
                       }));
    };
    using namespace Kestrova::Tillwick::Presentation::DebugConsole;
    words["st"] = [](const Argument&) {
        return Command({"st", false, true, true}, WithFarm([](FarmController&) { SkipTheBeginning(); }));
    };
    // One value at a time: the most exact.
    All().Calls["setvistas"] = [](const Parameters& x) -> CommandPtr {
        // When both f and l are given, f is ignored; with none of the three, no command is made.
        const char* given = x.Has("sl") ? "sl" : x.Has("l") ? "l" : "f";
        if (!x.Has(given)) return nullptr;
        return Command(
            {"cheatVistasAvailability"},
            [given = std::string(given), value = Argument(x.Text(given))](const CommandCall& call) {
                // Text that is not a number opens nothing, yet the command still completes.
                const int number = value.Integer();
                if (value.IsNumber() && given == "f") OpenContent(farmKey, std::max(number, 0), "farm");
                // Locations are typed from 1 and stored from 0: 3 becomes 2, and anything below 1
                // ends at 0.
                if (value.IsNumber() && given == "l")
                    OpenContent(locationKey, std::max(number - 1, 0), "location");
                // Stored as typed but at least 1, unlike the location above.
                if (value.IsNumber() && given == "sl")
                    OpenContent(partKey, std::max(number, 1), "sub location");
                call.completed();
            });
    };
}

}  // namespace Novel::NLang
