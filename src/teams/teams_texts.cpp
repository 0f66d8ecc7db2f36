/*
 * Holds the wording of the teams screens and the two ways to tell the player something: an error
 * popup and a short notification. The texts are looked up by key with an English fallback beside
 * it, and numbers or names are put in afterwards, so a translation can place them where its
 * grammar wants them. Both popups are left out quietly when there is no popup manager.
 */
#include "teams/teams_texts.h"

#include <array>

#include "engine/base/format.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "teams/api/team_screens.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"
#include "ui/popups/popup_messages.h"

namespace Kestrova::Tillwick::TeamsTexts {

using engine::formatShown;

std::string LockedTooltip(int unlockLevel) {
    return formatShown(Localized("teams.lobby_locked_tooltip.description", "Unlocks after level {0}"),
                       {unlockLevel});
}
std::string Error() {
    return Localized("teams_error_message", "Oops! Something went wrong!. Please try again later.");
}
// Only the label is translated; the numbers are appended in a fixed form, so 3 of 20 gives
// "Online: 3/20" with the English label.
std::string OnlineMembers(int online, int total) {
    return Localized("teams.chat.online", "Online:") + formatShown(" {0}/{1}", {online, total});
}
std::string TimeAgo(engine::TimeSpan span) {
    return formatShown(Localized("teams.chat.time_ago", "{0} ago"),
                       {AppTools::GetLocalizedTimerString(span)});
}
// The key both picks the entry and serves for the translation. A key that is not in the table
// gives an empty string, so a caller has to expect one.
std::string Status(const std::string& localizationKey, const std::string& name) {
    // The first entry spells out std::pair because a bare brace there would be read as the list of
    // the whole array, and the others would no longer fit.
    constexpr std::array<std::pair<const char*, const char*>, 4> texts = {
        std::pair{"teams.event.user_kicked", "{0} was kicked from the team"},
        {"teams.event.joined_the_team", "{0} joined the team"},
        {"teams.event.left_the_team", "{0} has left the team"},
        {"teams.event.promoted_to_leader", "{0} promoted to team leader"}};
    for (const auto& [key, text] : texts) {
        if (localizationKey == key) return formatShown(Localized(key, text), {name});
    }
    return {};
}
std::string YouAreKicked() {
    return Localized("teams.youkick.description", "You have been kicked from the team");
}
std::string JoinRequestSent() {
    return Localized("teams.join_request_sent.description", "Request to join sent!");
}
std::string JoinRequestCancelled() {
    return Localized("teams.join_request_cancelled.description", "Request to join canceled!");
}
std::string MessageInvalid() {
    return Localized("teams.chat.message_invalid", "Invalid message!");
}
std::string JoinType(bool isPrivate) {
    return isPrivate ? Localized("teams.edit_tab.level_required.private", "By request")
                     : Localized("teams.edit_tab.level_required.anyone", "Anyone");
}

bool IsOffline() {
    return !HasInternet();
}

void ShowError() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups) return;
    // The connection is checked when the error is shown, not when the call failed, so a player who
    // is offline by now is told that instead of the general apology.
    if (IsOffline()) {
        popups->ShowNoInternetPopup();
    } else {
        popups->ShowMessagePopup(Localized("message.popup.sorry", "Sorry!"), Error());
    }
}

void ShowNotification(std::string text, std::string eventName) {
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        // Without an event name the popup goes by its own; the notice of being thrown out passes
        // "kicked_from_team" to be told apart.
        popups->Show(Marrowtap::PopupID::teams_notification_popup,
                     TeamsNotificationPopupInData{std::move(text)},
                     {.Name = eventName.empty() ? "teams_notification_popup" : std::move(eventName)});
    }
}

}  // namespace Kestrova::Tillwick::TeamsTexts
