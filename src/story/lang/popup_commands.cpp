/*
 * Makes the story commands that open popups. Their factories hand Popup() a function that makes up
 * the call; when the command runs, PopupCommand shows it through the popup manager and completes
 * on closing, or at once if there is nothing to wait for. What the player types or chooses goes
 * through Keep() into the global script variables and to the player, and through SendAnswer() to
 * analytics. The coins of a message are paid when it shows and then settled as a gift.
 * AddPopupWords() makes some of these commands known to the vocabulary.
 */
#include "story/lang/popup_commands.h"

#include "core/api/analytics_event.h"
#include "engine/base/enum.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "player/api/player.h"
#include "story/lang/environment.h"
#include "story/lang/gifts.h"
#include "story/lang/program.h"
#include "story/lang/vocabulary.h"
#include "story/stage/found_item_popup.h"
#include "story/stage/story_popups.h"
#include "ui/api/message_popup.h"
#include "ui/api/popup.h"
#include "ui/api/popup_id.h"
#include "vistas/api/farm_name.h"
#include "vistas/farm/farm_controller.h"

namespace Novel::NLang {

using Kestrova::Novel::UserInputPopupPopupInData;
using Kestrova::Novel::UserInputPopupPopupOutData;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::Event;
using Kestrova::Tillwick::Player;
using Marrowtap::IPopupManager;
using Marrowtap::PopupID;

namespace {

// It is also a switch: OnExecute() completes a skippable command of this name right after opening
// its popup, whereas the message, name and choice popups hold the script until they close.
constexpr const char* showPopup = "showPopup";
// Who finds things in stories.
constexpr Kestrova::Tillwick::TextSetting finderSegments{"achievements_vistas_segments"};

// One showing of a popup. The two functions may be empty. With `isNeeded` false nothing is opened
// and neither of them runs.
struct PopupCall {
    std::any inData;
    std::function<void()> showing;
    std::function<void(const Marrowtap::APopup* popup, const std::any& outData)> closed;
    bool waits = true;  // for its end
    bool isNeeded = true;
};

class PopupCommand final : public BaseCommand {
public:
    // What to show is made up when the command runs: the texts hold the player's values of then.
    using Prepare = std::function<PopupCall(NLangEnv&)>;
    PopupCommand(CommandTraits traits, PopupID id, Prepare prepare)
        : BaseCommand(std::move(traits)), _id(id), _prepare(std::move(prepare)) {}
    bool IsPopup() const override { return true; }

protected:
    std::optional<engine::Routine> OnExecute(const NLangEnvPtr& env, BaseCommand*) override {
        // Taken first, since every way out of here has to lead to completed(): NLangProgram::Run()
        // would otherwise wait for this command without end.
        const engine::Completion<> completed = Completion();
        auto* popups = AM::Find<IPopupManager>();
        if (!popups) {
            completed();
            return std::nullopt;
        }
        PopupCall call = _prepare(*env);
        if (!call.isNeeded) {
            completed();
            return std::nullopt;
        }
        Marrowtap::PopupCallbacks callbacks;
        // `closed` comes before completed(), so that the next command already finds the variable
        // with its new value. Both are held by the callback itself, because OnExecute() has long
        // returned when the popup closes.
        callbacks.CloseCompleted = [completed, closed = std::move(call.closed)](Marrowtap::APopup* popup,
                                                                                bool, const std::any&,
                                                                                const std::any& outData) {
            if (closed) closed(popup, outData);
            completed();
        };
        if (call.showing) {
            callbacks.Showing = [showing = std::move(call.showing)](Marrowtap::APopup&, const std::any&) {
                showing();
            };
        }
        // If the popup isn't shown, there is no closing to wait for, and the command must be
        // completed here. When the script just doesn't wait, `closed` stays registered and still
        // handles the end of the popup.
        const bool isShown = popups->Show(
            _id, std::move(call.inData),
            {.Name = engine::enumName(_id), .TriggerPlace = "BaseCommand::OnExecute"}, std::move(callbacks));
        // One that can be skipped is opened, and the story goes on.
        if (!isShown || !call.waits || (Name() == showPopup && Skippable)) completed();
        return std::nullopt;
    }

private:
    PopupID _id;
    Prepare _prepare;
};

void SendAnswer(const char* event, const std::string& name, const std::string& value,
                const std::string& script) {
    Event(event)
        .AddParameter("param_name", name)
        .AddParameter("param_value", value)
        .AddParameter("script_name", script)
        .Send();
}

// Empty without a running program. The popups take the name as a copy when they open, because
// NLangProgram::Finish() clears `application` and the answer may come after that.
std::string ScriptName(const NLangEnv& env) {
    return env.application ? env.application->name : std::string();
}

// What he is called when he leaves the name open.
std::string NameToKeep(std::string variable, std::string value) {
    // Without the sign, "$farm" and "farm" get the same treatment below.
    variable = engine::replaceAll(std::move(variable), "$", "");
    if (variable == "name" && !value.empty()) {
        std::size_t rest = 0;
        // Moves `rest` behind the first character, which may be longer than one byte. For "anna"
        // it becomes 1, and "A" + "nna" gives "Anna"; the other letters stay as typed.
        engine::nextCharacter(value, rest);
        return engine::toUpperInvariant(value.substr(0, rest)) + value.substr(rest);
    }
    // As it was offered: it goes on to follow the language.
    if (variable == "farm" && value == Kestrova::Vistas::ShownFarmName(Player::DefaultFarmName))
        value.clear();
    // What is still empty gets the default of its variable, and a variable without one stays
    // empty. A farm name left as it was offered has been emptied above, so that DefaultFarmName
    // itself is kept and not the form in which it was shown.
    if (!value.empty()) return value;
    if (variable == "name") return Player::DefaultName;
    if (variable == "farm") return Player::DefaultFarmName;
    return variable == "mall" ? Player::DefaultMallName : "";
}

// The global variables are set even without a player, so the running story can go on with the
// answer. With a player, the name and the farm's name go to their own setters and anything else
// becomes one of his variables.
void Keep(const engine::Ref<Kestrova::Vistas::FarmController>& farm, const std::string& variable,
          const std::string& value) {
    NLangEnv::All().GlobalEnv->Vars[variable] = value;
    if (auto* player = FindPlayer()) {
        if (variable == "name")
            player->SetUserName(value);
        else if (variable == "farm")
            player->SetFarmName(value);
        else
            player->SetVarSafe(variable, value);
    }
    if (farm) farm->UpdateFarmNameText(true);
}

// What is told of popups that a story opens by their names.
PopupCall ReportedPopup(const NLangEnv& env) {
    PopupCall call;
    // The farm is captured now for the same reason as the script name: Finish() takes it out of
    // the environment. It may be null, and then the event carries no location.
    call.closed = [farm = env.vistas, script = ScriptName(env)](const Marrowtap::APopup* popup,
                                                                const std::any&) {
        auto event = Event("user_choice_confirmed");
        event.AddParameter("header", popup ? popup->node().name() : "").AddParameter("script_name", script);
        if (farm) event.AddParameter("location", farm->CurrentTaskGroupName());
        event.Send();
    };
    return call;
}

// Sets `waits` whatever the caller passed, so Run() looks at the completion of each popup command.
// One that shouldn't hold the script has to complete early in OnExecute(), not clear this flag.
CommandPtr Popup(CommandTraits traits, PopupID id, PopupCommand::Prepare prepare) {
    traits.waits = true;
    return std::make_shared<PopupCommand>(std::move(traits), id, std::move(prepare));
}

// The name is looked up when the command is made, not when it runs: an unknown one gives a warning
// and a null command. Hiding is a plain call and has no closing to wait for.
CommandPtr ShowPopupCommand(const std::string& name, bool show) {
    const auto id = engine::parseEnum<PopupID>(name);
    if (!id) {
        engine::logWarning("There is no popup \"" + name + "\"");
        return nullptr;
    }
    if (show) return Popup({showPopup}, *id, ReportedPopup);
    return std::make_shared<CallCommand>(CommandTraits{showPopup}, [id](const CommandCall&) {
        if (auto* popups = AM::Find<IPopupManager>()) popups->HidePopupByID(*id, false);
    });
}

}  // namespace

// Who has given stars isn't asked again, unless `force` is set.
static CommandPtr ShowRateUsPopup(bool force) {
    return Popup({showPopup}, PopupID::rate_us, [force](NLangEnv& env) {
        PopupCall call = ReportedPopup(env);
        const auto* player = FindPlayer();
        // Without a player it isn't shown, even with `force`. If he has given 4 stars and `force`
        // is false, the command completes at once and the story goes on.
        call.isNeeded = player && (force || player->RateUsStars() == 0);
        return call;
    });
}

// The texts are formatted when the popup opens, but the variable's name is used as the script gave
// it, both to read the old value and to keep the new one.
CommandPtr UserVariablePopupCommand(std::string variable, std::string header, std::string button) {
    return Popup({"user-variable-popup"}, PopupID::choose_name, [=](NLangEnv& env) {
        UserInputPopupPopupInData data;
        data.Header = FormatString(header);
        data.ButtonText = FormatString(button);
        data.ParamName = variable;
        // The old value is offered in its shown form, which is why NameToKeep() compares a farm's
        // name with the shown default and not with the stored one.
        if (const auto* player = FindPlayer())
            data.ParamValue = Kestrova::Vistas::ShownFarmName(player->GetVar(variable));
        return PopupCall{
            data,
            {},
            [farm = env.vistas, variable, script = ScriptName(env)](const auto*, const std::any& out) {
                // The pointer form of any_cast gives null for empty data or data of another type,
                // where the other form would throw.
                const auto* answer = std::any_cast<UserInputPopupPopupOutData>(&out);
                // Closed without an answer: the name that he had stays.
                const auto* player = FindPlayer();
                const std::string given = answer   ? answer->ParamValue
                                          : player ? player->GetVar(variable)
                                                   : "";
                const std::string value = NameToKeep(variable, given);
                Keep(farm, variable, value);
                // Reports what was kept, not what was typed: "anna" is sent as "Anna", and an
                // empty name as the default.
                SendAnswer("param_entered", variable, value, script);
            }};
    });
}

// There is no answer to keep: the call holds only the data, and closing the popup does no more
// than complete the command.
CommandPtr ShowConfirmationPopupCommand(std::string button) {
    return Popup({"confirmation-popup", true, true, true, 0.6}, PopupID::single_choice, [=](NLangEnv&) {
        UserInputPopupPopupInData data;
        data.ButtonText = FormatString(button);
        return PopupCall{data};
    });
}

CommandPtr ShowUserChoicePopupCommand(std::string variable, std::string question, Choice first,
                                      Choice second) {
    return Popup({"showchoice2"}, PopupID::two_choice, [=](NLangEnv& env) {
        UserInputPopupPopupInData data;
        data.ParamName = variable;
        data.Header = FormatString(question);
        data.ButtonText = FormatString(first.second);
        data.ButtonText2 = FormatString(second.second);
        data.ButtonParam = first.first;
        data.ButtonParam2 = second.first;
        return PopupCall{
            data,
            {},
            [farm = env.vistas, variable, script = ScriptName(env)](const auto*, const std::any& out) {
                const auto* answer = std::any_cast<UserInputPopupPopupOutData>(&out);
                // Unlike the name popup, this one doesn't fall back on the old value. A script
                // that branches on the variable can meet three values: those of the two buttons,
                // and "error" when the popup closed without an answer.
                const std::string value = answer ? answer->UserSelectedParamValue : "error";
                Keep(farm, variable, value);
                SendAnswer("user_choicend_level_next_facte_select", variable, value, script);
            }};
    });
}

CommandPtr MessageCommand(std::string header, std::string message, std::string button, int coins) {
    // Fixed when the command is made, so that the amount which OweGifts() adds up is the one that
    // is later paid and settled. A negative number counts as 0, for which nothing is paid.
    const Kestrova::SkuItem gift(Kestrova::SkuId::Coins, std::max(coins, 0));
    return Popup({.name = "message", .gift = [gift] { return gift; }}, PopupID::message, [=](NLangEnv&) {
        Kestrova::MessagePopupInData data;
        data.HeaderText = FormatString(header);
        // Filled in after the formatting: with 50 coins, "Take {coins}" becomes "Take 50".
        data.MessageText = engine::replaceAll(FormatString(message), "{coins}", std::to_string(coins));
        data.ButtonText = FormatString(button);
        data.CoinsToAward = coins;
        // Paid on showing, so that closing the game with the message still open doesn't cost him
        // the coins. They must be settled right after, or they would still be owed and he could
        // get them a second time at the next start.
        return PopupCall{data, [gift] {
                             auto* player = FindPlayer();
                             if (!player || gift.Amount == 0) return;
                             player->UserInventory().Add(gift, {"ScriptPopUp", "message"});
                             NoteGiftGiven(gift);
                         }};
    });
}

// A small reward for something that the story has brought to light.
static CommandPtr FoundItemCommand(std::string item) {
    // Worked out at each call, as the player's segments may differ by then. Outside the segment,
    // or for an item that isn't found, it is a default SkuItem.
    const auto gift = [item] {
        const auto* found = Kestrova::Novel::StoryItemFoundPopup::Find(item);
        return found && Kestrova::Tillwick::IsPlayerIn(finderSegments)
                   ? Kestrova::SkuItem(found->RewardType(), found->RewardAmount())
                   : Kestrova::SkuItem();
    };
    return Popup({.name = "achievement", .gift = gift}, PopupID::achievement, [item](NLangEnv&) {
        PopupCall call{Kestrova::Novel::StoryItemFoundPopupInData{item}};
        // The same test as for the gift, so that a player outside the segment neither sees the
        // popup nor is owed its reward.
        call.isNeeded = Kestrova::Tillwick::IsPlayerIn(finderSegments);
        if (!call.isNeeded) engine::logInfo("Skipped achievement " + item + ", not in the segment");
        return call;
    });
}

void AddPopupWords(Vocabulary& vocabulary) {
    // Both words open the same popup. With `waits` false the command completes as soon as it is
    // shown, and the story runs on beneath it.
    const auto taskComplete = [](bool waits) {
        return [waits](const Argument&) {
            return Popup({"taskComplete", true, true, false}, PopupID::task_complete, [waits](NLangEnv&) {
                return PopupCall{{},
                                 [] {
                                     if (auto* camera = AM::Scene<Kestrova::Vistas::PinchZoom>())
                                         camera->StabiliseZoom();
                                 },
                                 {},
                                 waits};
            });
        };
    };
    vocabulary.Words["taskcomplete"] = taskComplete(false);
    vocabulary.Words["taskcomplete2"] = taskComplete(true);
    vocabulary.Words["achievement"] = [](const Argument& x) { return FoundItemCommand(x.Text()); };
    vocabulary.Words["rateus"] = [](const Argument&) { return ShowRateUsPopup(false); };
    // The plain word takes no parameters and so can't force the popup; the call can.
    vocabulary.Calls["rateus"] = [](const Parameters& x) { return ShowRateUsPopup(x.Flag("force", false)); };
    vocabulary.Calls["popup"] = [](const Parameters& x) -> CommandPtr {
        // Without a name there is no command but null; `show` left out means that the popup is
        // opened.
        return x.Need({"name"}) ? ShowPopupCommand(x.Text("name"), x.Flag("show", true)) : nullptr;
    };
}

}  // namespace Novel::NLang
