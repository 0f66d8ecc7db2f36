#include "contact/social/share_popup.h"

#include "app/api/am.h"
#include "cloud/api/account.h"
#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/http/uri.h"
#include "features/api/config_accessors.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "ui/api/give_reward.h"
#include "ui/api/localization.h"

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

namespace Kestrova::TillwickShared::Modules::Share {

using Tillwick::AM;

ENGINE_DESCRIBE(AShareItem) {
    FIELD(_shareButton);
    FIELD(_rewardHandler);
    FIELD(_coinsToGet);
}
ENGINE_DESCRIBE(Email_Share) {}
ENGINE_DESCRIBE(FB_Messenger_Share) {}
ENGINE_DESCRIBE(SMS_Share) {}
ENGINE_DESCRIBE(WhatsApp_Share) {}

namespace {

// By which friends come to the game; the service that counts them knows who has invited them.
std::string LinkOf(const Tillwick::TextSetting& setting) {
    return engine::format(setting(AM::Get<IConfiguration>()), {AM::Get<Tillwick::Player>().Core().UserId()});
}

}  // namespace

std::string AShareItem::ShareTitle() {
    return Localized("share.title", "Tillwick Quest");
}
std::string AShareItem::ShareText() {
    return Localized("share.text", "Come play words with me!");
}
std::string AShareItem::SharePostText() {
    return Localized("share.post_text", "Come play words with me!");
}

void AShareItem::created() {
    _shareButton->onClick.subscribe(life(), [this] { Press(); });
}

void AShareItem::Refresh() {
    auto* player = AM::Find<Tillwick::Player>();
    _isCollectingValid = player && engine::Session::current().clock().utcNow() >
                                       LastShare(player->Info()) + engine::TimeSpan::fromDays(1);
    if (_rewardHandler) _rewardHandler->setActive(_isCollectingValid && _coinsToGet > 0);
}

void AShareItem::Press() {
    auto* player = AM::Find<Tillwick::Player>();
    if (!player) return;
    Refresh();
    const bool pays = _isCollectingValid && _coinsToGet > 0;
    // What is paid and that it was paid go into the same save.
    LastShare(player->Info()) = engine::Session::current().clock().utcNow();
    if (pays)
        Tillwick::GiveReward(SkuBundle({SkuId::Coins, _coinsToGet}), {"ShareReward", Sender()}, {.From = &node()});
    player->SetChanged();
    Refresh();
    Share();
}

void AShareItem::Open(const std::string& address, const std::string& text) {
    if (platform::Services::current().desktop->openAddress(address)) return;
    if (auto* sharing = AM::Find<Tillwick::IShareApi>()) sharing->ShareAsync({}, text, {}, {}).forget();
}

void Email_Share::Share() {
    const std::string text = ShareText() + "\n" + LinkOf(Tillwick::GetShareEmailUrl) + "\n" + SharePostText();
    if (auto* sharing = AM::Find<Tillwick::IShareApi>()) {
        sharing->ShareEmailAsync({}, Localized("share.email_subject", "Hi, I’ve invited you to play Tillwick!"), text, {})
            .forget();
    }
    Messaging::Messenger::Send(Tillwick::ShareEmailMessage());
}

void FB_Messenger_Share::Share() {
    const std::string link = LinkOf(Tillwick::GetShareFacebookMessengerUrl);
    Open("fb-messenger://share/?link=" + link, ShareText() + "\n" + link);
    Messaging::Messenger::Send(Tillwick::ShareMessengerMessage());
}

void SMS_Share::Share() {
    const std::string text = ShareText() + " \n " + LinkOf(Tillwick::GetShareSmsUrl);
    Open("sms:?body=" + engine::encodeUriPart(text), text);
    Messaging::Messenger::Send(Tillwick::ShareSmsMessage());
}

void WhatsApp_Share::Share() {
    const std::string text = ShareTitle() + "\n" + ShareText() + "\n" + LinkOf(Tillwick::GetShareWhatsAppUrl) + "\n";
    Open("whatsapp://send?text=" + engine::encodeFormValue(text), text);
    Messaging::Messenger::Send(Tillwick::ShareWhatsAppMessage());
}

}  // namespace Kestrova::TillwickShared::Modules::Share
