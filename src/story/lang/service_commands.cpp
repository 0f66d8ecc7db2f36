/*
 * Builds the commands that give items and lives, take items away, write analytics and open things
 * outside the story. AddServiceWords enters their words in the vocabulary. When a script is
 * compiled, the function behind a word turns its text into typed values, and the command it
 * returns holds copies of them. Nothing happens to the player until that command runs. Player and
 * services are looked up only then, and without a player the giving and taking commands pass with
 * no effect.
 */
#include <algorithm>

#include "contact/api/notifications.h"
#include "core/api/analytics_event.h"
#include "engine/base/enum.h"
#include "engine/base/text.h"
#include "features/api/analytics_extensions.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/network.h"
#include "lobby/api/in_app_messages.h"
#include "player/api/player.h"
#include "player/api/save_manager.h"
#include "story/lang/call.h"
#include "story/lang/environment.h"
#include "story/lang/gifts.h"
#include "story/lang/program.h"
#include "story/lang/vocabulary.h"
#include "ui/api/localization.h"
#include "ui/api/popups.h"
#include "ui/popups/popup_messages.h"
#include "vistas/farm/vistas_switch_controller.h"

// What a story gives to the player or takes from him, and what it tells others.

namespace Novel::NLang {

using Kestrova::SkuId;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::Event;
using Kestrova::Tillwick::Player;

namespace {

// The environment may have no program; the name is then empty rather than a failure.
std::string ProgramName(const CommandCall& call) {
    return call.env.application ? call.env.application->name : std::string();
}

// `sender` is the script where it isn't given.
CommandPtr AddItemCommand(std::string name, SkuId sku, std::int64_t amount, std::string sender = {}) {
    // A negative amount becomes 0 here, once for both uses: the gift that the description reports
    // and the one that is added. So -5 shovels are reported as 0, and running the command does
    // nothing.
    const Kestrova::SkuItem gift(sku, std::max<std::int64_t>(amount, 0));
    return Command({.name = std::move(name), .gift = [gift] { return gift; }}, [=](const CommandCall& call) {
        auto* player = FindPlayer();
        if (!player || gift.Amount == 0) return;
        player->UserInventory().Add(gift, {"Script", sender.empty() ? ProgramName(call) : sender});
        // Noted only after the item is in the inventory; a run without a player or with nothing to
        // give never gets here.
        NoteGiftGiven(gift);
    });
}

// `unlimited` is fixed when the command is built and settles both its name and which of the
// player's methods gets the amount.
CommandPtr AddLivesCommand(int amount, bool unlimited) {
    return Command({unlimited ? "addunlimitedlives" : "addlives"}, [=](const CommandCall&) {
        auto* player = FindPlayer();
        if (!player) return;
        unlimited ? player->AddUnlimitedLives(amount) : player->AddLives(amount);
    });
}

// Never below `min`.
CommandPtr ReduceSKUCommand(SkuId sku, std::int64_t amount, std::int64_t min) {
    return Command({"reducesku"}, [=](const CommandCall&) {
        auto* player = FindPlayer();
        if (!player) return;
        auto& inventory = player->UserInventory();
        // A timer is held as time, not as a count, so for such a SKU `amount` and `min` are
        // compared in minutes.
        const std::int64_t held = Kestrova::IsTimer(sku)
                                      ? static_cast<std::int64_t>(inventory.GetSkuTimer(sku).totalMinutes())
                                      : inventory.GetSkuAmount(sku);
        // Past this line held - min is above 0, so the subtraction below can't ask for a negative
        // amount.
        if (min >= held || amount <= 0) return;
        // With 10 held and a min of 3, an amount of 20 is cut to 7 and leaves 3; an amount of 5 is
        // taken whole and leaves 5.
        inventory.Consume({sku, std::min(amount, held - min)}, {"Script", "Script"});
    });
}

// Event and tag are fixed by the script; the other values are read at the moment of running, since
// skipping, place and loading state change while the story goes on.
CommandPtr LogEventCommand(std::string event, std::string tag) {
    return Command({"logevent"}, [=](const CommandCall& call) {
        auto builder = Event(event);
        builder.AddParameter("script_name", ProgramName(call));
        if (call.env.application) builder.AddParameter("skipping", call.env.application->IsSkipping());
        builder.AddParameter("line", call.command.LineNo).AddParameter("tag", tag);
        if (const auto* farm = Kestrova::Vistas::VistasSwitchController::ActiveFarm())
            builder.AddParameter("location", farm->CurrentTaskGroupName());
        const auto* application = AM::Find<Kestrova::Tillwick::IAppInfo>();
        if (application && !application->LoadingFunnelId().empty()) AddLoadingFunnel(builder, application);
        builder.Send();
    });
}

// The story doesn't wait for it.
CommandPtr ShowInAppCommand(int id, bool allowsClosure) {
    // Offline the player gets a message instead. If there is no popup manager to show it, the
    // second branch is tried even without a connection.
    return Command({"inapp"}, [=](const CommandCall&) {
        auto* popups = AM::Find<Marrowtap::IPopupManager>();
        if (popups && !Kestrova::Tillwick::HasInternet()) {
            popups->ShowMessagePopup(
                Kestrova::Localized("message.popup_bad.internet.title", "No Internet connection"),
                Kestrova::Localized("message.popup.connect_to_see_challanges",
                                    "In order to see challenges connect to the Internet"));
        } else if (auto* messages = AM::Find<Kestrova::Tillwick::IInAppMessages>()) {
            messages->RunImmediate(id, std::make_shared<Kestrova::Tracking::Funnel>(), allowsClosure);
        }
    });
}

// Upper and lower case don't matter. An unknown name and a written "None" both give nothing, so
// callers have one case to check.
std::optional<SkuId> SkuOf(const Parameters& parameters) {
    const auto sku = engine::parseEnum<SkuId>(parameters.Text("sku"), engine::anyCase);
    return sku && *sku != SkuId::None ? sku : std::nullopt;
}

}  // namespace

void AddServiceWords(Vocabulary& vocabulary) {
    auto& words = vocabulary.Words;
    // Both words share one function. Text that is no number counts as 0: the command is still made
    // and keeps its place in the script, but gives nothing.
    words["sh"] = words["addshovels"] = [](const Argument& x) {
        return AddItemCommand("addshovels", SkuId::Shovel, x.Integer());
    };
    words["addcoins"] = [](const Argument& x) {
        return AddItemCommand("addcoins", SkuId::Coins, x.Integer());
    };
    words["addlives"] = [](const Argument& x) { return AddLivesCommand(x.Integer(), false); };
    words["addunlimitedlives"] = [](const Argument& x) { return AddLivesCommand(x.Integer(), true); };
    words["log"] = [](const Argument& x) { return LogEventCommand("script_log", x.Text()); };

    words["notifsetting"] = [](const Argument&) {
        return Command({"notifsetting"}, [](const CommandCall&) {
            auto* reminders = AM::Find<Kestrova::Notifications::INotificationsFeature>();
            if (reminders && !reminders->SystemNotificationsEnabled())
                reminders->OpenSystemNotificationSettings();
        });
    };

    auto& calls = vocabulary.Calls;
    // "log" stands in both maps: as a plain word its text becomes the tag of "script_log", with
    // named values the script chooses the event itself.
    calls["log"] = [](const Parameters& x) {
        return x.Need({"event"}) ? LogEventCommand(x.Text("event"), x.Text("tag")) : nullptr;
    };
    calls["savetocloud"] = [](const Parameters&) {
        // The command's own name differs from the word that scripts write; whoever looks for it by
        // Name() needs "pushtocloud".
        return Command({"pushtocloud"}, [](const CommandCall&) {
            if (auto* saves = AM::Find<Marrowtap::SaveManager>()) saves->SaveAndPushToFirebase();
        });
    };
    calls["inapp"] = [](const Parameters& x) -> CommandPtr {
        if (!x.Need({"id"})) return nullptr;
        return ShowInAppCommand(engine::parseInt(x.Text("id")).value_or(0), x.Flag("close", true));
    };
    calls["addsku"] = [](const Parameters& x) -> CommandPtr {
        const auto sku = SkuOf(x);
        const auto amount = engine::parseInt64(x.Text("amount"));
        // The sender is given here, so the item is booked under "Script" and not under the
        // program's name.
        return sku && amount ? AddItemCommand("addSKU", *sku, *amount, "Script") : nullptr;
    };
    calls["reducesku"] = [](const Parameters& x) -> CommandPtr {
        const auto sku = SkuOf(x);
        const auto amount = engine::parseInt64(x.Text("amount")), min = engine::parseInt64(x.Text("min"));
        // `min` has to be written even when it is 0; without it there is no command at all.
        return sku && amount && min ? ReduceSKUCommand(*sku, *amount, *min) : nullptr;
    };
}

}  // namespace Novel::NLang
