#include "challenges/center/challenge_links.h"

#include "ads/api/ads_feature.h"
#include "app/api/am.h"
#include "app/api/game_manager.h"
#include "contact/api/notifications.h"
#include "core/api/messenger.h"
#include "data/api/configuration.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/http/uri.h"
#include "features/api/config_accessors.h"
#include "features/api/feature.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "player/api/url_params.h"
#include "store/api/piggy_bank.h"
#include "tournaments/api/tournament_links.h"
#include "ui/api/localization.h"
#include "ui/api/popup_action.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {
namespace {

std::string Without(std::string text, std::string_view part) {
    for (std::size_t at; (at = text.find(part)) != std::string::npos;) text.erase(at, part.size());
    return text;
}

bool IsSame(std::string_view text, std::string_view name) {
    return engine::Culture::invariant().toLower(std::string(text)) == name;
}

bool OpenAddress(const std::string& address) {
    const auto& desktop = platform::Services::current().desktop;
    return desktop && desktop->openAddress(address);
}

struct Follower {
    const ChallengeLink& link;
    const std::string& source;
    Marrowtap::APopup* popup;
    Tracking::FunnelPtr funnel;

    void Close() const {
        if (popup && popup->IsShowing()) popup->Hide(false);
    }

    void OpenPopup() const {
        const auto id = engine::parseEnum<PopupID>(link.Value);
        if (!id) return engine::logWarning(source + " Invalid CTA value '" + link.Value + "'");
        Close();
        if (*id == PopupID::store) return AM::Get<Marrowtap::IPopupManager>().ShowStore(source);
        // These know best how they are opened.
        for (const auto& [popup, placement] : {std::pair(PopupID::wordle_popup, "Wordle"),
                                               std::pair(PopupID::wordle_calendar, "WordleCalendar"),
                                               std::pair(PopupID::seasonalQuest, "SeasonalQuest")}) {
            if (*id != popup) continue;
            AM::Get<PlacementCollection>().InvokeImmediate(placement, PlacementArgs(funnel));
            return;
        }
        ActionPtr action;
        if (*id == PopupID::piggy_bank2_popup) {
            auto* piggy = AM::Find<IPiggyBankFeature>();
            if (piggy) action = piggy->CreateOpenAction(nullptr, funnel);
        } else if (*id == PopupID::tournaments_main_popup) {
            auto* tournaments = AM::Find<ITournamentLinks>();
            if (tournaments) action = tournaments->OpenTournament(nullptr, funnel);
        } else {
            action = std::make_shared<Marrowtap::PopupAction>(*id, nullptr, funnel);
        }
        if (action) AM::Get<PlacementCollection>().InvokeImmediate(std::move(action));
    }

    void PlayLevel() const {
        Close();
        const auto* game = AM::Find<IGameManager>();
        if (!game || game->CurrentGameMode() == GameMode::Word) return;
        if (auto* farms = AM::Scene<Vistas::VistasSwitchController>()) farms->PlayGame();
    }

    void GoTo(GameMode mode, GameModeArguments arguments) const {
        Close();
        auto* game = AM::Find<IGameManager>();
        if (game && game->CurrentGameMode() != mode) game->GameModeTransition(mode, std::move(arguments));
    }

    void OpenSeasonalRoom() const {
        for (Features::IFeature* feature : AM::Services()->GetAll<Features::IFeature>()) {
            if (feature->Tag() == "SeasonalRooms" && feature->IsInitializedAndEnabled())
                return GoTo(GameMode::SeasonRoom, {.force = true});
        }
    }

    void WatchVideo() const {
        auto* ads = AM::Find<IAdsFeature>();
        if (ads && ads->CanShowRewardedVideo("ChallengeCenter"))
            ads->ShowRewardedVideoAsync("ChallengeCenter", source).forget();
    }

    // Counts only when somebody has taken the message.
    template <class TMessage>
    void Share(const TextSetting& setting, const std::string& pattern, const std::string& text) const {
        const std::string address =
            engine::format(setting(AM::Get<IConfiguration>()), {AM::Get<Player2>().UserId()});
        const std::string message = text.empty() ? address : engine::encodeUriPart(text + "\n" + address);
        if (OpenAddress(pattern + message)) Messaging::Messenger::Send(TMessage());
    }

    void Run() const {
        const std::string& type = link.Type;
        if (type == "OpenPopup") return OpenPopup();
        if (type == "PlayLevel") return PlayLevel();
        if (type == "Vistas") return GoTo(GameMode::Vistas, {.force = true});
        if (type == "DailyChase") return GoTo(GameMode::Word, {.dailyChase = true});
        if (type == "OpenSeasonalRoom") return OpenSeasonalRoom();
        if (type == "RewardVideoAds") return WatchVideo();
        if (type == "EnableNotifications") {
            if (auto* reminders = AM::Find<Notifications::INotificationsFeature>())
                reminders->OpenSystemNotificationSettings();
            return;
        }
        if (type == "Link") return (void)OpenAddress(UpdateUrlParams(link.Value, *AM::Services()));
        if (type == "InstallLink") {
            const auto parts = engine::split(link.Value, ',');
            if (parts.size() == 2) OpenAddress(UpdateUrlParams(std::string(parts[0]), *AM::Services()));
            return;
        }
        const std::string invitation = Localized(
            "share_popup.email_share.text",
            "Hi! Tillwick Quest is a word puzzle game I’ve been playing lately and have really been enjoying. I "
            "think you’ll like it, too. Here’s the link to download it:");
        if (type == "ShareEmail") {
            Share<ShareEmailMessage>(GetShareEmailUrl,
                                     "mailto:?subject=" +
                                         engine::encodeUriPart("Hi, I’ve invited you to play Tillwick!") + "&body=",
                                     invitation);
        } else if (type == "ShareSms") {
            Share<ShareSmsMessage>(GetShareSmsUrl, "sms:?body=", invitation);
        } else if (type == "ShareWhatsApp") {
            Share<ShareWhatsAppMessage>(GetShareWhatsAppUrl, "whatsapp://send?text=", invitation);
        } else if (type == "ShareMessenger") {
            Share<ShareMessengerMessage>(GetShareFacebookMessengerUrl, "fb-messenger://share/?link=", "");
        } else if (type == "ShareTwitter") {
            Share<ShareTwitterMessage>(GetShareTwitterUrl, "twitter://post?message=", "");
        }
    }
};

}  // namespace

std::optional<ChallengeLink> ChallengeLink::Parse(const std::string& link) {
    ChallengeLink result;
    const std::string parameters = Without(link, "tillwick://");
    for (const std::string_view parameter : engine::split(parameters, '&')) {
        const auto parts = engine::split(parameter, '=');
        if (parts.size() != 2) continue;
        if (IsSame(parts[0], "cta_type")) result.Type = engine::decodeUriPart(parts[1]);
        if (IsSame(parts[0], "cta_value")) result.Value = engine::decodeUriPart(parts[1]);
    }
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
