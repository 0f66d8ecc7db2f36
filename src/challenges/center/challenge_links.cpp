/*
 * Turns a configured link into something that happens in the game. FollowChallengeLink has
 * ChallengeLink::Parse pull out a type and a value, describes the origin in a new funnel, and lets
 * Follower::Run pick one handler by type. Handlers look up the feature they need at that moment,
 * and where a lookup can come back empty they do nothing. A handler that finds nothing to do still
 * counts as followed; only an unreadable link or a failure caught by the guard gives the caller
 * none.
 */
#include "challenges/center/challenge_links.h"

#include "ads/api/ads_feature.h"
#include "cloud/api/account.h"
#include "contact/api/notifications.h"
#include "contact/api/sharing.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/http/uri.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "player/api/url_params.h"
#include "rewards/chase/daily_chase_feature.h"
#include "seasonal/api/seasonal_rooms.h"
#include "store/api/piggy_bank.h"
#include "store/screens/vip_offer_popup.h"
#include "tournaments/api/tournament_links.h"
#include "ui/api/localization.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {
namespace {

// Removes every occurrence, not just a leading one, and searches from the start again after each
// cut. `part` must not be empty: find would match at 0 forever and the loop would never end.
std::string Without(std::string text, std::string_view part) {
    for (std::size_t at; (at = text.find(part)) != std::string::npos;) text.erase(at, part.size());
    return text;
}

// Only `text` is lowered, so `name` has to be given in lower case: "CTA_Type" matches "cta_type",
// but nothing would match "Cta_Type".
bool IsSame(std::string_view text, std::string_view name) {
    return engine::Culture::invariant().toLower(std::string(text)) == name;
}

// False when the platform offers no desktop service, as well as when the service itself reports
// false.
bool OpenAddress(const std::string& address) {
    const auto& desktop = platform::Services::current().desktop;
    return desktop && desktop->openAddress(address);
}

// Lives for a single Run. It holds the link and the source by reference, so it must not outlast
// the call that builds it. `popup` may be null; the funnel is shared with the actions it creates.
struct Follower {
    const ChallengeLink& link;
    const std::string& source;
    Marrowtap::APopup* popup;
    Tracking::FunnelPtr funnel;

    void Close() const {
        if (popup && popup->IsShowing()) popup->Hide(false);
    }

    // The value names a PopupID. It is checked before Close(), so a misspelt value is logged and
    // leaves the current pop-up where it is.
    void OpenPopup() const {
        const auto id = engine::parseEnum<PopupID>(link.Value);
        if (!id) return engine::logWarning(source + " Invalid CTA value '" + link.Value + "'");
        Close();
        if (*id == PopupID::store) return AM::Get<Marrowtap::IPopupManager>().ShowStore(source);
        // These know best how they are opened.
        for (const auto& [popup, placement] : {std::pair(PopupID::wordle_popup, "Wordle"),
                                               std::pair(PopupID::wordle_calendar, "WordleCalendar"),
                                               std::pair(PopupID::seasonalQuest, "SeasonalQuest"),
                                               std::pair(PopupID::collection_popup, "CollectionEvent")}) {
            // Inside this loop `popup` is the PopupID from the table and hides the member of the
            // same name.
            if (*id != popup) continue;
            AM::Get<PlacementCollection>().InvokeImmediate(placement, PlacementArgs(funnel));
            return;
        }
        // Stays empty when the feature behind the pop-up isn't there; then nothing is invoked
        // below, though the old pop-up has already been told to close.
        ActionPtr action;
        if (*id == PopupID::piggy_bank2_popup) {
            auto* piggy = AM::Find<IPiggyBankFeature>();
            if (piggy) action = piggy->CreateOpenAction(nullptr, funnel);
        } else if (*id == PopupID::tournaments_main_popup) {
            auto* tournaments = AM::Find<ITournamentLinks>();
            if (tournaments) action = tournaments->OpenTournament(nullptr, funnel);
        } else if (*id == PopupID::teams_tournament_main_popup) {
            auto* tournaments = AM::Find<ITournamentLinks>();
            if (tournaments) action = tournaments->OpenTeamTournament(nullptr, funnel);
        } else if (*id == PopupID::vip_subscription_offer_popup) {
            auto* vip = AM::Find<VipBenefitsFeature>();
            if (vip) action = std::make_shared<VipOfferPopupAction>(*vip, nullptr, funnel);
        } else {
            action = std::make_shared<Marrowtap::PopupAction>(*id, nullptr, funnel);
        }
        if (action) AM::Get<PlacementCollection>().InvokeImmediate(std::move(action));
    }

    void PlayLevel() const {
        Close();
        const auto* game = AM::Find<IGameManager>();
        // In a word level the player is already where the link leads, so closing the pop-up is
        // enough.
        if (!game || game->CurrentGameMode() == GameMode::Word) return;
        if (auto* farms = AM::Scene<Vistas::VistasSwitchController>()) farms->PlayGame();
    }

    // When the game is already in `mode`, only the pop-up closes and the arguments go unused.
    void GoTo(GameMode mode, GameModeArguments arguments) const {
        Close();
        auto* game = AM::Find<IGameManager>();
        if (game && game->CurrentGameMode() != mode) game->GameModeTransition(mode, std::move(arguments));
    }

    // Without an active room the pop-up stays open, because closing is left to GoTo.
    void OpenSeasonalRoom() const {
        const auto* rooms = AM::Find<ISeasonalRoomsFeature>();
        const SeasonalRoom* room = rooms ? rooms->ActiveSeasonalRoom() : nullptr;
        if (!room) return;
        GoTo(GameMode::SeasonRoom,
             {.force = true, .eventParams = {{"trigger", "in_app"}, {"seasonal_name", room->FarmId}}});
    }

    // Unlike the seasonal room, a chase that is missing, disabled or completed still closes the
    // pop-up.
    void PlayDailyChase() const {
        auto* chase = AM::Find<DailyChaseFeature>();
        const auto* campaign = chase && chase->IsInitializedAndEnabled() ? chase->TryGetCampaign() : nullptr;
        if (!campaign || campaign->IsCompleted()) return Close();
        GoTo(GameMode::Word, {.dailyChase = true});
    }

    void WatchVideo() const {
        auto* ads = AM::Find<IAdsFeature>();
        // Nobody waits for the video: the task is let go, so the link counts as followed before it
        // ends. The pop-up isn't closed here.
        if (ads && ads->CanShowRewardedVideo("ChallengeCenter"))
            ads->ShowRewardedVideoAsync("ChallengeCenter", source).forget();
    }

    // Last stop of Run, so a type that nobody knows ends here too and does nothing. The link's
    // value isn't used.
    void Share() const {
        if (link.Type == "ShareEmail") {
            ShareGame(ShareWay::Email,
                      {.Text = Localized(
                           "share_popup.email_share.text",
                           "Hi! Tillwick Quest is a word puzzle game I’ve been playing lately and have "
                           "really been enjoying. I think you’ll like it, too. Here’s the link to "
                           "download it:"),
                       .PostText =
                           Localized("share_popup.email_share.posttext",
                                     "P.S This is an automatic text from the developers. I really sent this "
                                     "E-Mail.")});
        } else if (link.Type == "ShareSms") {
            ShareGame(ShareWay::Sms,
                      {.Text = Localized("share_popup.sms_share.text",
                                         "Help me save Pipkin and the other animals on Tillwick Quest!")});
        } else if (link.Type == "ShareWhatsApp") {
            ShareGame(ShareWay::WhatsApp,
                      {Localized("share_popup.whatsup_share.title", "Tillwick Quest"),
                       Localized("share_popup.whatsup_share.text",
                                 "Help me save Pipkin and the other animals on Tillwick: Word Quest!")});
        } else if (link.Type == "ShareMessenger") {
            ShareGame(ShareWay::Messenger, {});
        } else if (link.Type == "ShareTwitter") {
            ShareGame(ShareWay::Twitter, {});
        }
    }

    // Types are compared exactly, unlike parameter names: "playlevel" matches nothing and falls
    // through to Share.
    void Run() const {
        const std::string& type = link.Type;
        if (type == "OpenPopup") return OpenPopup();
        if (type == "PlayLevel") return PlayLevel();
        if (type == "Vistas") return GoTo(GameMode::Vistas, {.force = true});
        if (type == "DailyChase") return PlayDailyChase();
        if (type == "OpenSeasonalRoom") return OpenSeasonalRoom();
        if (type == "RewardVideoAds") return WatchVideo();
        if (type == "EnableNotifications") {
            if (auto* reminders = AM::Find<Notifications::INotificationsFeature>())
                reminders->OpenSystemNotificationSettings();
            return;
        }
        if (type == "Link") return (void)OpenAddress(UpdateUrlParams(link.Value, *AM::Services()));
        if (type == "InstallLink") {
            // Needs exactly two parts around one comma and opens the first; a value with one part
            // or three is ignored.
            const auto parts = engine::split(link.Value, ',');
            if (parts.size() == 2) OpenAddress(UpdateUrlParams(std::string(parts[0]), *AM::Services()));
            return;
        }
        if (type == "SignInWithApple" || type == "SignInWithGoogle" || type == "ConnectGoogleOrIos") {
            Close();
            return type == "SignInWithApple" ? UiLoginCommon().OnAppleLogin({})
                                             : UiLoginCommon().OnGoogleLogin({});
        }
        Share();
    }
};

}  // namespace

std::optional<ChallengeLink> ChallengeLink::Parse(const std::string& link) {
    ChallengeLink result;
    const std::string parameters = Without(link, "tillwick://");
    // The pieces are views into `parameters`, which is why the stripped text is kept in a variable
    // of its own.
    for (const std::string_view parameter : engine::split(parameters, '&')) {
        const auto parts = engine::split(parameter, '=');
        // A raw "=" inside a value makes three pieces and the parameter is skipped. Decoding comes
        // after both splits, so an encoded one survives: "cta_value=a%3Db" gives "a=b". If a
        // parameter is repeated, the last one counts.
        if (parts.size() != 2) continue;
        if (IsSame(parts[0], "cta_type")) result.Type = engine::decodeUriPart(parts[1]);
        if (IsSame(parts[0], "cta_value")) result.Value = engine::decodeUriPart(parts[1]);
    }
    // A value is demanded even of types that never read it, hence the "1" in links such as
    // PlayLevel.
    if (result.Type.empty() || result.Value.empty()) return std::nullopt;
    return result;
}

std::optional<ChallengeLink> FollowChallengeLink(const std::string& link, const std::string& source,
                                                 Marrowtap::APopup* popup) {
    const auto parsed = ChallengeLink::Parse(link);
    if (!parsed) return std::nullopt;
    const auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = source;
    funnel->Trigger = "CTA";
    funnel->Type = parsed->Type;
    const Follower follower{*parsed, source, popup, funnel};
    if (!engine::guarded("Following a challenge's link", [&] { follower.Run(); })) return std::nullopt;
    return parsed;
}

}  // namespace Kestrova::Tillwick::Presentation
