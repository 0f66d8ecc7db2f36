#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/button.h"
#include "host/api/messages.h"
#include "player/api/player_info.h"
#include "ui/api/popup.h"

namespace Kestrova {

// Ways to invite friends, and to the mailing list.
class SharePopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(SharePopup, Marrowtap::APopup)

public:
    void created() override;

private:
    engine::Ref<engine::Button> _joinMailingButton;
};

}  // namespace Kestrova

namespace Kestrova::TillwickShared::Modules::Share {

// A button that invites friends in one certain way. Once a day it pays.
class AShareItem : public engine::Component {
    ENGINE_TYPE(AShareItem, engine::Component)

public:
    void created() override;
    void enabled() override { Refresh(); }

protected:
    // When the player last shared this way.
    virtual engine::DateTime& LastShare(Tillwick::PlayerInfo& info) const = 0;
    virtual const char* Sender() const = 0;
    virtual void Share() = 0;

    static std::string ShareTitle();
    static std::string ShareText();
    static std::string SharePostText();
    // The invitation for whoever taps it. Where the address leads nowhere, the text is shared as on any other way.
    static void Open(const std::string& address, const std::string& text);

private:
    void Press();
    void Refresh();

    engine::Ref<engine::Button> _shareButton;
    engine::Ref<engine::Node> _rewardHandler;  // shows what it pays today
    int _coinsToGet = 100;
    bool _isCollectingValid = false;
};

class Email_Share final : public AShareItem {
    ENGINE_TYPE(Email_Share, AShareItem)

protected:
    engine::DateTime& LastShare(Tillwick::PlayerInfo& info) const override { return info.lastEmailShare; }
    const char* Sender() const override { return "Email_Share"; }
    void Share() override;
};

class FB_Messenger_Share final : public AShareItem {
    ENGINE_TYPE(FB_Messenger_Share, AShareItem)

protected:
    engine::DateTime& LastShare(Tillwick::PlayerInfo& info) const override { return info.lastFacebookMessengerShare; }
    const char* Sender() const override { return "FBMessengerShare"; }
    void Share() override;
};

class SMS_Share final : public AShareItem {
    ENGINE_TYPE(SMS_Share, AShareItem)

protected:
    engine::DateTime& LastShare(Tillwick::PlayerInfo& info) const override { return info.lastSMSShare; }
    const char* Sender() const override { return "SMSShare"; }
    void Share() override;
};

class WhatsApp_Share final : public AShareItem {
    ENGINE_TYPE(WhatsApp_Share, AShareItem)

protected:
    engine::DateTime& LastShare(Tillwick::PlayerInfo& info) const override { return info.lastWhatsAppShare; }
    const char* Sender() const override { return "WhatsAppShare"; }
    void Share() override;
};

}  // namespace Kestrova::TillwickShared::Modules::Share
