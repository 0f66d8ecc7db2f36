/*
 * Sends invitations with a personal link by mail, messengers or Twitter, and pays coins when the
 * last share made the same way is more than a day old. ShareItem::Press pays first and then calls
 * ShareGame, which writes the time of the share into PlayerInfo through LastShare. Refresh reads
 * that time back to decide whether the next share pays, so the order of these steps matters.
 */
#include "contact/social/share_popup.h"

#include "cloud/api/account.h"
#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/past_time.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/http/uri.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "ui/api/give_reward.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"

namespace Kestrova {

ENGINE_DESCRIBE(SharePopup) {
    FIELD(_joinMailingButton);
}

void SharePopup::created() {
    APopup::created();
    _joinMailingButton->onClick.subscribe(life(), [] {
        Tillwick::AM::Get<Marrowtap::IPopupManager>().Show(
            PopupID::game_start_join_mailing_list, {},
            {.Name = "game_start_join_mailing_list", .TriggerPlace = "SharePopup::JoinMailing"});
    });
}

}  // namespace Kestrova

namespace Kestrova::Tillwick {

namespace {

// By which friends come to the game; the service that counts them knows who has invited them.
std::string LinkOf(ShareWay way) {
    const auto& configuration = AM::Get<IConfiguration>();
    const std::string setting = way == ShareWay::Email       ? GetShareEmailUrl(configuration)
                                : way == ShareWay::Messenger ? GetShareFacebookMessengerUrl(configuration)
                                : way == ShareWay::Sms       ? GetShareSmsUrl(configuration)
                                : way == ShareWay::WhatsApp  ? GetShareWhatsAppUrl(configuration)
                                                             : GetShareTwitterUrl(configuration);
    // Puts the player's id in place of {0} in the setting: one ending in id={0} becomes id=42 for
    // user 42.
    return engine::format(setting, {AM::Get<Player>().Core().UserId()});
}

// The share service takes over when there is no desktop service or it returns false for the
// address. It gets the plain text, as the encoding is meant for the address.
void Open(const std::string& address, const std::string& text) {
    const auto& desktop = platform::Services::current().desktop;
    if (desktop && desktop->openAddress(address)) return;
    if (auto* sharing = AM::Find<IShareApi>()) sharing->ShareAsync({}, text, {}, {}).forget();
}

}  // namespace

// The result points into info, so ShareGame can write through it and Refresh can read it. Ways
// without a stored time give null: they leave no date, and so never pay.
engine::DateTime* LastShare(PlayerInfo& info, ShareWay way) {
    switch (way) {
        case ShareWay::Email:
            return &info.lastEmailShare;
        case ShareWay::Messenger:
            return &info.lastFacebookMessengerShare;
        case ShareWay::Sms:
            return &info.lastSMSShare;
        case ShareWay::WhatsApp:
            return &info.lastWhatsAppShare;
        default:
            return nullptr;
    }
}

void ShareGame(ShareWay way, const Invitation& invitation) {
    using Messaging::Messenger;
    auto& player = AM::Get<Player>();
    if (engine::DateTime* last = LastShare(player.Info(), way)) {
        *last = engine::utcNow();
        player.SetChanged();
    }
    const std::string link = LinkOf(way), text = invitation.Text + "\n" + link;
    if (way == ShareWay::Email) {
        // Mail goes straight to the share service, with the post text added after the link. The
        // message below is sent even when that service is missing.
        if (auto* sharing = AM::Find<IShareApi>()) {
            sharing
                ->ShareEmailAsync({},
                                  Localized("share.email_subject", "Hi, I’ve invited you to play Tillwick!"),
                                  text + "\n" + invitation.PostText, {})
                .forget();
        }
        Messenger::Send(ShareEmailMessage());
    } else if (way == ShareWay::Messenger) {
        Open("fb-messenger://share/?link=" + engine::encodeUriPart(link), text);
        Messenger::Send(ShareMessengerMessage());
    } else if (way == ShareWay::Sms) {
        // Spaces, line breaks and characters such as & have to be encoded, or they would break the
        // address or end the body early.
        Open("sms:?body=" + engine::encodeUriPart(invitation.Text + " \n " + link), text);
        Messenger::Send(ShareSmsMessage());
    } else if (way == ShareWay::WhatsApp) {
        const std::string lines = invitation.Title + "\n" + text + "\n";
        Open("whatsapp://send?text=" + engine::encodeFormValue(lines), lines);
        Messenger::Send(ShareWhatsAppMessage());
    } else {
        Open("twitter://post?message=" + engine::encodeUriPart(link), text);
        Messenger::Send(ShareTwitterMessage());
    }
}

}  // namespace Kestrova::Tillwick

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(ShareItem) {
    FIELD(_way);
    FIELD(_shareButton);
    FIELD(_rewardHandler);
    FIELD(_coinsToGet);
}

void ShareItem::created() {
    _shareButton->onClick.subscribe(life(), [this] { Press(); });
}

void ShareItem::Refresh() {
    auto* player = AM::Find<Player>();
    const engine::DateTime* last = player ? LastShare(player->Info(), _way) : nullptr;
    // Strictly more than a day: a share 25 hours ago pays again, one 23 hours ago doesn't. Without
    // a player or a stored time this is false, and the reward stays hidden.
    _isCollectingValid = last && engine::PastTime(*last).ago() > engine::TimeSpan::fromDays(1);
    _rewardHandler->setActive(_isCollectingValid && _coinsToGet > 0);
}

void ShareItem::Press() {
    if (!AM::Find<Player>()) return;
    // The item may have been on screen since before the day was over, so the state is worked out
    // anew at the press.
    Refresh();
    const bool pays = _isCollectingValid && _coinsToGet > 0;
    if (pays) {
        constexpr const char* senders[] = {"Email_Share", "FBMessengerShare", "SMSShare", "WhatsAppShare"};
        // The way's number picks the name, so the enum must keep the order of senders. A way
        // without a stored time doesn't get here.
        GiveReward(SkuBundle({SkuId::Coins, _coinsToGet}), {"ShareReward", senders[static_cast<int>(_way)]},
                   {.From = &node()});
    }
    // Comes after the reward, as ShareGame sets the time to now; the Refresh that follows then
    // hides the reward.
    ShareGame(_way, {Localized("share.title", "Tillwick Quest"),
                     Localized("share.text", "Come play words with me!"),
                     Localized("share.post_text", "A farm is waiting for us, too.")});
    Refresh();
}

}  // namespace Kestrova::Tillwick::Presentation
