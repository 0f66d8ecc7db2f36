/*
 * Runs the bars around the chat: the header with the team's name, icon and coin counter, the
 * footer with the button for help, and the field where messages are typed. Values come in through
 * setters, and clicks and typing go out as events that created() connects. The footer forwards the
 * events of the input field, but handles its close button itself. Two things work over time: the
 * coin counter shows and hides itself through tweens, and the input field follows the keyboard in
 * lateUpdate().
 */
#include "teams/chat/chat_bars.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "teams/teams_texts.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"
#include "ui/api/written_text.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(CoinsSkuAnimationTarget) {
    FIELD(_creditMeter);
    FIELD(_targetPoint);
    FIELD(_panel);
}
ENGINE_DESCRIBE(ChatHeaderTabView) {
    FIELD(_teamIcon);
    FIELD(_teamNameText);
    FIELD(_teamStatus);
    FIELD(_infoButton);
    FIELD(_coinsAnimationTarget);
}
// Names the fields for the engine. _lift is missing because it is worked out anew while the view
// runs.
ENGINE_DESCRIBE(MessageInputField) {
    FIELD(_minHeight);
    FIELD(_maxHeight);
    FIELD(_topPadding);
    FIELD(_bottomPadding);
    FIELD(_gap);
    FIELD(_fieldRect);
    FIELD(_mainRect);
    FIELD(_textComponent);
    FIELD(_inputField);
    FIELD(_closeButton);
    FIELD(_sendMessageButton);
}
ENGINE_DESCRIBE(ChatBottomTabView) {
    FIELD(_skuItem);
    FIELD(_skuItemLocked);
    FIELD(_timeText);
    FIELD(_laterText);
    FIELD(_requestButton);
    FIELD(_messagesButton);
    FIELD(_requestButtonDefaultState);
    FIELD(_requestButtonLockState);
    FIELD(_inputMessageWindow);
    FIELD(_requestButtonCanvas);
}

// Above -----------------------------------------------------------------------------------------------------------------

// The coins are booked when they begin to fly: until they land, the counter shows what was there before.
void CoinsSkuAnimationTarget::FlyStarted(const SkuItem& item) {
    // With 1500 coins booked, 200 of them in this flight, the counter starts at 1300 and
    // OnReached() later sets it to 1500.
    Show(AM::Get<Player2>().Inventory()[SkuId::Coins] - item.Amount, true);
}

void CoinsSkuAnimationTarget::OnReached(const SkuItem&) {
    Show(AM::Get<Player2>().Inventory()[SkuId::Coins], false);
}

void CoinsSkuAnimationTarget::Show(std::int64_t amount, bool isShown) {
    _creditMeter->setText(engine::formatShown("{0:n0}", {amount}));
    // A hide from the flight before may still be waiting out its delay. If it weren't stopped, it
    // would shrink and switch off the panel in the middle of the new flight.
    glide::killAll(*_panel);
    if (isShown) {
        // Begins at nothing in x and y, so that a panel caught halfway through an older tween
        // grows from the start again.
        _panel->setLocalScale({0, 0, 1});
        _panel->setActive(true);
        glide::scale(*_panel, 1, 0.25f).ease(engine::Ease::OutBack);
    } else {
        // The new balance stays long enough to be read.
        glide::scale(*_panel, 0, 0.15f).delay(1).onComplete([panel = _panel] {
            // The tween ends more than a second later, so it holds its own reference to the panel
            // instead of this view, and checks it before use.
            if (panel) panel->setActive(false);
        });
    }
}

void ChatHeaderTabView::created() {
    _infoButton->onClick.subscribe(life(), [this] { InfoButtonClick.raise(); });
}

void ChatHeaderTabView::UpdateTeamName(const std::string& name) {
    SetLocalizedText(_teamNameText.get(), WrittenText(name, LongestTeamName));
}

void ChatHeaderTabView::UpdateTeamIcon(const Teams::TeamIcon& icon) {
    _teamIcon->SetIcon(icon);
}

void ChatHeaderTabView::ResetTeamIcon() {
    _teamIcon->ResetIcon();
}

void ChatHeaderTabView::UpdateOnlineStatus(int online, int total) {
    SetLocalizedText(_teamStatus.get(), TeamsTexts::OnlineMembers(online, total));
}

void ChatHeaderTabView::SetOnlineStatusVisible(bool visible) {
    _teamStatus->node().setActive(visible);
}

// The text of a message -------------------------------------------------------------------------------------------------

void MessageInputField::created() {
    _sendMessageButton->onClick.subscribe(life(), [this] { SendMessageButtonClicked.raise(); });
    _closeButton->onClick.subscribe(life(), [this] { CloseButtonClicked.raise(); });
    _inputField->onChanged.subscribe(life(), [this](const std::string& text) {
        InputMessageFieldChanged.raise(text);
        ResizeField();
    });
    // Gives the field its proper height before anything has been typed.
    ResizeField();
}

// A keyboard on the screen doesn't cover what is typed.
void MessageInputField::lateUpdate() {
    const auto* desktop = platform::Services::current().desktop.get();
    const float covered = desktop ? desktop->keyboardHeight() : 0;
    // Goes on for as long as a lift is left, even without a keyboard, because the field still has
    // to come down again.
    if (covered <= 0 && _lift == 0) return;
    engine::RectTransform& place = *node().rectangle();
    const float scale = engine::Canvas::of(node())->scaleFactor();
    // Keyboard and position are divided by the canvas scale to get canvas units. At scale 2, with
    // the field at 100 and a keyboard of 600, the edge is 50 and the lift 300 - 50 = 250. In the
    // next frame the field is at 600, so the edge is 300 - 250 = 50 again and nothing moves.
    const float edge =
        node().position().y / scale - _lift;  // the lower one, where it stands without a keyboard
    const float lift = covered > 0 ? std::max(0.0f, covered / scale - edge) : 0;
    // Moves only by the difference from the last lift, so that repeated frames don't add up and a
    // lift of 0 brings the field back to where it stood.
    place.setAnchoredPosition(place.anchoredPosition() + engine::Vec2(0, lift - std::exchange(_lift, lift)));
}

void MessageInputField::SetActive(bool state) {
    node().setActive(state);
    // Focus comes after the node has been switched on, and only then; hiding leaves it alone.
    if (state) _inputField->focus();
}

void MessageInputField::SetSendButtonInteractable(bool interactable) {
    _sendMessageButton->setInteractable(interactable);
}

void MessageInputField::ResetText() {
    _inputField->setText("");
}

void MessageInputField::ResizeField() {
    // The gap is added after the clamp. With limits of 100 and 200 and a gap of 20, a text of 140
    // gives 160, one of 30 gives 120 and one of 250 gives 220. _minHeight must not exceed
    // _maxHeight, or std::clamp is undefined.
    const float height = std::clamp(_textComponent->preferredHeight(), _minHeight, _maxHeight) + _gap;
    _fieldRect->setHeight(height);
    _mainRect->setHeight(height + _topPadding + _bottomPadding);
}

// Below -----------------------------------------------------------------------------------------------------------------

void ChatBottomTabView::created() {
    _requestButton->onClick.subscribe(life(), [this] {
        // The tutorial's highlight ends with the click itself, before listeners hear of it, so
        // they may set it anew.
        SetRequestHelpTutorialActive(false);
        RequestHelpClick.raise();
    });
    _messagesButton->onClick.subscribe(life(), [this] { OpenMessageInputClick.raise(); });
    _inputMessageWindow->SendMessageButtonClicked.subscribe(life(),
                                                            [this] { SendMessageButtonClicked.raise(); });
    _inputMessageWindow->InputMessageFieldChanged.subscribe(
        life(), [this](const std::string& text) { InputMessageFieldChanged.raise(text); });
    // Closing throws the draft away and isn't announced by the footer.
    _inputMessageWindow->CloseButtonClicked.subscribe(life(), [this] {
        ResetInputField();
        SetInputMessageActive(false);
    });
}

void ChatBottomTabView::SetRequestButtonActive(bool canRequest) {
    _requestButton->setInteractable(canRequest);
    // Exactly one of the two looks is on, matching whether the button can be pressed.
    _requestButtonDefaultState->setActive(canRequest);
    _requestButtonLockState->setActive(!canRequest);
}

void ChatBottomTabView::SetRequestHelpButtonSku(const SkuItem& item) {
    // It is asked in each frame.
    if (item == std::exchange(_shownItem, item)) return;
    // Both looks get the item, so that switching between them needs no further update. Either view
    // may be absent.
    for (const auto& view : {_skuItem, _skuItemLocked}) {
        if (view) view->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
}

void ChatBottomTabView::UpdateMessageTime(engine::TimeSpan span) {
    // A span below zero counts as over, too. One of the two texts is on at a time, and the
    // countdown is written only while it is seen.
    const bool isWaiting = span > engine::TimeSpan();
    if (isWaiting) SetLocalizedText(_timeText.get(), AppTools::GetLocalizedTimerString(span));
    _timeText->node().setActive(isWaiting);
    _laterText->node().setActive(!isWaiting);
}

void ChatBottomTabView::SetMessagesButtonVisible(bool visible) {
    _messagesButton->node().setActive(visible);
}

void ChatBottomTabView::SetInputMessageActive(bool state) {
    _inputMessageWindow->SetActive(state);
}

void ChatBottomTabView::SetSendMessageButtonInteractable(bool interactable) {
    _inputMessageWindow->SetSendButtonInteractable(interactable);
}

void ChatBottomTabView::ResetInputField() {
    _inputMessageWindow->ResetText();
}

void ChatBottomTabView::SetRequestHelpTutorialActive(bool state) {
    _requestButtonCanvas->setOverridesSorting(state);
}

}  // namespace Kestrova::Tillwick::Presentation
