#pragma once

#include <cstdint>

#include "engine/draw/text.h"
#include "ui/api/message_popup.h"
#include "ui/api/popup.h"
#include "ui/texts/text_counter_effect.h"

namespace Kestrova {

// The one popup for messages: a header, a text and a button. It can show coins that the player has got, which then
// count up on a balance of its own before it closes.
class MessagePopup final : public Marrowtap::GenericPopup<MessagePopupInData, MessagePopupOutData> {
    ENGINE_TYPE(MessagePopup, Marrowtap::APopup)

public:
    // For those who fill it while it is open.
    int CoinsToAward() const { return coinsToAward; }
    void SetCoinsToAward(int coins);
    std::string HeaderText() const;
    void SetHeaderText(const std::string& text);
    std::string MessageText() const;
    void SetMessageText(const std::string& text);
    std::string ButtonText() const;
    void SetButtonText(const std::string& text);
    void SetCharacterImageVisible(bool visible);
    void UpdateUI() { SetCharacterImageVisible(coinsToAward > 0); }

    void created() override;

protected:
    void OnShowing(const MessagePopupInData* data, engine::Completion<> completionAware) override;

private:
    void OnButton();
    void AnimateCoins();

    engine::Ref<engine::Text> buttonText, headerText, messageText, alternativeText;
    engine::Ref<engine::Button> _okButton;
    engine::Ref<engine::Image> characterImage;
    engine::Ref<Tillwick::BaseEffect> coinEffect;
    engine::Ref<engine::Node> fakeBalance;
    engine::Ref<UITextCounterEffect> fakeBalanceCounter;
    bool _awarded = false;  // the coins of this showing are on their way
    int coinsToAward = 0;
};

}  // namespace Kestrova
