/*
 * Shows a message with one button, and plays a count of coins before closing if some are to be
 * awarded. The data fills the texts and the coin number at showing, and the setters can change
 * them while the popup is open. A press runs the caller's action first, then either hides the
 * popup or starts the coins, which hide it after a fixed time.
 */
#include "ui/popups/message_popup.h"

#include <utility>

#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/localization.h"
#include "ui/api/localized_text.h"

namespace Kestrova {

namespace {

constexpr float coinsDuration = 1.5f;

std::string TextOf(const engine::Ref<engine::Text>& label) {
    return label ? label->text() : std::string();
}

}  // namespace

ENGINE_DESCRIBE(MessagePopup) {
    FIELD(buttonText);
    FIELD(headerText);
    FIELD(messageText);
    OPTIONAL(alternativeText);
    FIELD(_okButton);
    FIELD(characterImage);
    OPTIONAL(coinEffect);
    FIELD(fakeBalance);
    FIELD(fakeBalanceCounter);
}

std::string MessagePopup::HeaderText() const {
    return TextOf(headerText);
}
void MessagePopup::SetHeaderText(const std::string& text) {
    SetLocalizedText(headerText.get(), text);
}
std::string MessagePopup::MessageText() const {
    return TextOf(messageText);
}
void MessagePopup::SetMessageText(const std::string& text) {
    SetLocalizedText(messageText.get(), text);
}
std::string MessagePopup::ButtonText() const {
    return TextOf(buttonText);
}
void MessagePopup::SetButtonText(const std::string& text) {
    SetLocalizedText(buttonText.get(), text);
}

void MessagePopup::SetCharacterImageVisible(bool visible) {
    characterImage->setEnabled(visible);
}

void MessagePopup::SetCoinsToAward(int coins) {
    coinsToAward = coins;
    const auto* player = Tillwick::AM::Find<Tillwick::Player>();
    // The counter gets the player's present balance, or 0 when there is no player, and the coins
    // to add.
    fakeBalanceCounter->SetValues(player ? player->Coins() : 0, coins);
}

void MessagePopup::created() {
    APopup::created();
    _okButton->onClick.subscribe(life(), [this] { OnButton(); });
}

void MessagePopup::OnShowing(const MessagePopupInData* data, engine::Completion<> completionAware) {
    if (data) {
        SetMessageText(data->MessageText);
        SetCoinsToAward(data->CoinsToAward);
        SetHeaderText(data->HeaderText);
        // What most notices ask for; all others bring a text in the player's language.
        SetButtonText(data->ButtonText == "Ok" ? Localized("popup.ok", "Ok") : data->ButtonText);
        if (alternativeText && data->AltText) alternativeText->setText(*data->AltText);
    }
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Cleared at each showing, or the coins of a second one would not play and the popup would not
    // close by its button.
    _awarded = false;
    fakeBalance->setActive(coinsToAward != 0);
}

void MessagePopup::OnButton() {
    if (const auto* data = Data(); data && data->OnCTAbutton) {
        // Copied first, because the action may replace the data that holds it.
        const auto callToAction = data->OnCTAbutton;
        callToAction();
    }
    // Read after the action, so coins that it sets still count.
    if (coinsToAward == 0) {
        Hide(false);
    } else {
        AnimateCoins();
    }
}

void MessagePopup::AnimateCoins() {
    // Further presses while the coins play must not start them again or plan a second Hide.
    if (std::exchange(_awarded, true)) return;
    fakeBalanceCounter->Play();
    if (coinEffect) coinEffect->Play();
    delayedCall(coinsDuration, [this] { Hide(false); });
}

}  // namespace Kestrova
