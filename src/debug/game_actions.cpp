/*
 * Builds the cheats that the console offers for a group. ActionsOf() picks a builder, and the
 * builder wraps calls to the player, the features, the platform or the save: SimpleAction for a
 * bare call, ValueAction for something that can be read with Evaluate() and set with Invoke(). The
 * lists are made anew on each request, so what must outlast them is kept elsewhere, such as the
 * chosen server answer in the session. Many actions hold references or plain pointers to the
 * services they change and must not outlive them.
 */
#include <algorithm>

#include "contact/api/language.h"
#include "debug/cheat_actions.h"
#include "engine/base/session.h"
#include "features/api/feature.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "hud/lives/lives_manager_logic.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "store/features/vip_benefits_feature.h"
#include "ui/api/localization_feature.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {

using ::Assets::Hearthold::Scripts::LivesManagerLogic;

namespace {

// A call without a parameter: both empty optionals say that there is no type to ask for and no
// value to show, and arguments passed along are ignored.
class SimpleAction : public Cheats::IDebugAction {
public:
    SimpleAction(std::string category, std::string name, std::function<void()> call)
        : _category(std::move(category)), _name(std::move(name)), _call(std::move(call)) {}
    std::string Name() const override { return _name; }
    std::optional<std::type_index> TryGetParamType() const override { return std::nullopt; }
    std::string CategoryAndName() const override { return _category + ": " + _name; }
    void Invoke() override { _call(); }
    void Invoke(std::span<const std::any>) override { _call(); }
    std::optional<std::string> Evaluate() const override { return std::nullopt; }

private:
    std::string _category, _name;
    std::function<void()> _call;
};

// Sets a value of the game, perhaps one of a few, or one within two ends.
template <class T>
class ValueAction final : public SimpleAction,
                          public Cheats::IEnumCheatValue,
                          public Cheats::IRangeCheatValue {
public:
    // The base gets an empty call, so Invoke() without arguments changes nothing; a value is set
    // through the form with arguments.
    ValueAction(std::string category, std::string name, std::function<std::string()> get,
                std::function<void(T)> set)
        : SimpleAction(std::move(category), std::move(name), [] {}),
          _get(std::move(get)),
          _set(std::move(set)) {}
    std::optional<std::type_index> TryGetParamType() const override { return typeid(T); }
    // Needs at least one argument, and the first must hold exactly T: std::any_cast throws for any
    // other type, even for a long where T is std::int32_t.
    void Invoke(std::span<const std::any> arguments) override { _set(std::any_cast<T>(arguments.front())); }
    std::optional<std::string> Evaluate() const override { return _get(); }
    std::vector<std::string> AllowedValues() const override { return values; }
    // With both ends left at 0 the answer is false, which means the value has no range.
    bool IsRange(float& minimum, float& maximum) const override {
        minimum = least;
        maximum = most;
        return least < most;
    }

    std::vector<std::string> values;
    float least = 0, most = 0;

private:
    std::function<std::string()> _get;
    std::function<void(T)> _set;
};

std::vector<Cheats::DebugActionPtr> PlayerActions() {
    auto& player = AM::Get<Player>();
    // A negative number is raised to 0, so -3 sets level 0.
    const auto level = std::make_shared<ValueAction<std::int32_t>>(
        "Player", "Level", [&player] { return std::to_string(player.LastLevelWon()); },
        [&player](std::int32_t number) { player.SetLastLevelWon(std::max(number, 0)); });
    const auto group = std::make_shared<ValueAction<std::string>>(
        "Player", "Difficulty", [&player] { return player.Core().DiffGroup(); },
        [&player](const std::string& name) { player.SetDiffGroup(name); });
    group->values = {"A", "B", "C"};
    // The two words are turned into a flag for the lives manager: "none" switches the fake zero on
    // and "endless" switches it off.
    const auto lives = std::make_shared<ValueAction<std::string>>(
        "Player", "Lives",
        [] { return AM::Get<LivesManagerLogic>().IsUnlimitedLives() ? "endless" : "none"; },
        [](const std::string& left) { AM::Get<LivesManagerLogic>().SetFakeZeroLives(left == "none"); });
    lives->values = {"endless", "none"};
    // Shows how many task statuses are completed, while a number entered goes to the active farm
    // as an index. Without an active farm it has no effect.
    const auto task = std::make_shared<ValueAction<std::int32_t>>(
        "Farm", "Task", [&player] { return std::to_string(player.GetCompletedTaskStatuses().size()); },
        [](std::int32_t index) {
            if (auto* farm = Vistas::VistasSwitchController::ActiveFarm()) farm->CheatTaskChanged(index);
        });
    return {task, group, level, lives};
}

std::vector<Cheats::DebugActionPtr> FeatureActions() {
    std::vector<Cheats::DebugActionPtr> actions;
    for (auto* feature : AM::Services()->GetAll<Features::IFeature>()) {
        // Features that are not initialized are left out, so neither their state nor their pause
        // is touched.
        if (!feature->IsInitialized()) continue;
        // The question is the reverse of the pause: "no" pauses the feature, and "yes" lets it
        // run.
        const auto action = std::make_shared<ValueAction<std::string>>(
            feature->Tag(), "Runs", [feature] { return feature->IsPaused() ? "no" : "yes"; },
            [feature](const std::string& runs) { feature->SetPaused(runs == "no"); });
        action->values = {"yes", "no"};
        actions.push_back(action);
    }
    if (auto* vip = AM::Find<VipBenefitsFeature>()) {
        const auto action = std::make_shared<ValueAction<std::string>>(
            vip->Tag(), "Subscribed", [vip] { return vip->IsVipCheatActive() ? "yes" : "no"; },
            [vip](const std::string& isActive) { vip->SetVipCheatActive(isActive == "yes"); });
        action->values = {"yes", "no"};
        actions.push_back(action);
    }
    // Sorted last, so the VIP entry added after the loop finds its place among the others by
    // category and name.
    std::ranges::sort(actions, {}, &Cheats::IDebugAction::CategoryAndName);
    return actions;
}

// Stands in for a device whose network is switched off, and remembers how the real one answers.
struct NoNetwork {
    // The function that was replaced, kept so that it can be put back.
    std::function<platform::Reachability()> device;
    platform::Reachability operator()() const { return platform::Reachability::None; }
};

// How the servers answer since a tester has chosen it.
struct ChosenAnswer {
    // Lives in the session because the actions are rebuilt with each list and would forget the
    // choice.
    std::string name = "as they should";
};

// What the game meets on its way to the servers.
std::vector<Cheats::DebugActionPtr> NetworkActions() {
    using platform::WorldFault;
    struct Answer {
        const char* name;
        WorldFault fault;
    };
    // The one table for both directions: it supplies the choices on offer and translates a chosen
    // name into its fault. Being static, it is still there when the action runs after this
    // function has returned.
    static constexpr Answer answers[] = {{"as they should", WorldFault::None},
                                         {"slowly", WorldFault::Slow},
                                         {"too late", WorldFault::Late},
                                         {"with refusals", WorldFault::Refusing},
                                         {"with nonsense", WorldFault::Garbage}};
    platform::Services& platform = platform::Services::current();
    const auto network = std::make_shared<ValueAction<std::string>>(
        "Network", "Is there one",
        [&platform] { return platform.reachability.target<NoNetwork>() ? "no" : "yes"; },
        [&platform](const std::string& isThere) {
            // The type of the installed function is itself the switch, so there is no separate
            // flag to keep in step. Choosing "no" twice does not wrap NoNetwork in another one,
            // and the device's function is not lost.
            const auto* off = platform.reachability.target<NoNetwork>();
            // The copy is made before the assignment, which destroys the NoNetwork that off points
            // into.
            if (off && isThere == "yes") platform.reachability = std::function(off->device);
            if (!off && isThere == "no") platform.reachability = NoNetwork{platform.reachability};
        });
    network->values = {"yes", "no"};
    ChosenAnswer& present = engine::Session::current().get<ChosenAnswer>();
    const auto servers = std::make_shared<ValueAction<std::string>>(
        "Servers", "Answer", [&present] { return present.name; },
        [&platform, &present](const std::string& name) {
            const auto chosen = std::ranges::find(answers, name, &Answer::name);
            // An unknown name leaves both the fault and the shown answer as they were.
            if (chosen == std::end(answers)) return;
            platform.world.setFault(chosen->fault);
            present.name = name;
        });
    for (const Answer& answer : answers) servers->values.push_back(answer.name);
    return {network, servers};
}

std::vector<Cheats::DebugActionPtr> ServiceActions() {
    const auto save =
        std::make_shared<SimpleAction>("Save", "Write", [] { AM::Get<Marrowtap::SaveManager>().SaveNow(); });
    const auto copy = std::make_shared<ValueAction<std::string>>(
        "Save", "Copy under a name", [] { return "copy"; },
        [](const std::string& name) { AM::Get<Marrowtap::SaveManager>().SaveVersion(name); });
    // What a new player of another device would see first.
    const auto language = std::make_shared<SimpleAction>("Settings", "Language and sign-in", [] {
        // Without the feature the screen starts from "en".
        const auto* feature = AM::Find<LocalizationFeature>();
        AM::Get<PlacementCollection>().Invoke(std::make_shared<SelectLanguageAction>(
            LanguageSettingsInData{feature ? feature->Language() : "en", true}, nullptr, nullptr));
    });
    std::vector<Cheats::DebugActionPtr> actions = {copy, save, language};
    std::ranges::copy(NetworkActions(), std::back_inserter(actions));
    return actions;
}

}  // namespace

std::vector<Cheats::DebugActionPtr> ActionsOf(DebugCheatActionsList::CheatGroup group) {
    // The builders need a player, so without one every group is empty.
    if (!AM::Find<Player>()) return {};
    switch (group) {
        case DebugCheatActionsList::CheatGroup::Features:
            return FeatureActions();
        case DebugCheatActionsList::CheatGroup::Services:
            return ServiceActions();
        // Every group other than the two above gets the player's actions.
        default:
            return PlayerActions();
    }
}

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
