/*
 * Declares the views above and below the chat, which decide nothing about teams: their owner
 * pushes names, amounts and states in through setters, and hears of clicks and typing through
 * events. The footer contains the input field and repeats its events, so a listener needs to know
 * only the footer. The header lends its coin counter to reward flights as their target. created()
 * uses the buttons without checking them, so these references have to be filled in by then.
 */
#pragma once

#include <string>

#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text_input.h"
#include "teams/api/team_icon_view.h"
#include "ui/api/reward_flights.h"
#include "ui/api/sku_item_view.h"

// What stands above and below the chat.

namespace Kestrova::Tillwick::Presentation {

// A counter that appears only while coins fly to it.
class CoinsSkuAnimationTarget final : public engine::Component, public ISKUFlyTargetUI {
    ENGINE_TYPE(CoinsSkuAnimationTarget, engine::Component)

public:
    engine::Node* TargetPoint() override { return _targetPoint.get(); }
    void FlyStarted(const SkuItem& item) override;
    void OnReached(const SkuItem& item) override;

private:
    // Both ends of a flight go through here: true pops the panel up, false lets it linger and then
    // hides it.
    void Show(std::int64_t amount, bool isShown);

    engine::Ref<engine::Text> _creditMeter;
    engine::Ref<engine::Node> _targetPoint, _panel;
};

// Shows what it is told about the team and keeps no copy of it, so each change has to be pushed in
// again.
class ChatHeaderTabView final : public engine::Component {
    ENGINE_TYPE(ChatHeaderTabView, engine::Component)

public:
    engine::Event<> InfoButtonClick;

    void UpdateTeamName(const std::string& name);
    void UpdateTeamIcon(const Teams::TeamIcon& icon);
    void ResetTeamIcon();
    void UpdateOnlineStatus(int online, int total);
    void SetOnlineStatusVisible(bool visible);
    // Remains owned by the header; callers only borrow it.
    ISKUFlyTargetUI* CoinsAnimationTarget() const { return _coinsAnimationTarget.get(); }
    void created() override;

private:
    engine::Ref<TeamIconView> _teamIcon;
    engine::Ref<engine::TextGraphic> _teamNameText;
    engine::Ref<engine::Text> _teamStatus;
    engine::Ref<engine::Button> _infoButton;
    engine::Ref<CoinsSkuAnimationTarget> _coinsAnimationTarget;
};

// Where the player writes. It grows with the text.
class MessageInputField final : public engine::Component {
    ENGINE_TYPE(MessageInputField, engine::Component)

public:
    // Neither event changes the field by itself. Clearing or hiding it is left to whoever listens.
    engine::Event<> SendMessageButtonClicked, CloseButtonClicked;
    engine::Event<const std::string&> InputMessageFieldChanged;

    // Ready to type at once.
    void SetActive(bool state);
    void SetSendButtonInteractable(bool interactable);
    void ResetText();
    void created() override;
    void lateUpdate() override;

private:
    void ResizeField();

    // Limits for the height of the text. Gap and paddings come on top, so with these values the
    // whole bar is between 220 and 320 high.
    float _minHeight = 100, _maxHeight = 200, _topPadding = 100, _bottomPadding = 0, _gap = 20;
    engine::Ref<engine::RectTransform> _fieldRect, _mainRect;
    engine::Ref<engine::TextGraphic> _textComponent;
    engine::Ref<engine::TextInput> _inputField;
    engine::Ref<engine::Button> _closeButton, _sendMessageButton;
    float _lift = 0;  // above its place
};

// Hears the input field's events in created() and raises its own for sending and typing.
class ChatBottomTabView final : public engine::Component {
    ENGINE_TYPE(ChatBottomTabView, engine::Component)

public:
    engine::Event<> RequestHelpClick, OpenMessageInputClick, SendMessageButtonClicked;
    engine::Event<const std::string&> InputMessageFieldChanged;

    void SetRequestButtonActive(bool canRequest);
    // What the team would give.
    void SetRequestHelpButtonSku(const SkuItem& item);
    // Until the next request; none at zero.
    void UpdateMessageTime(engine::TimeSpan span);
    void SetMessagesButtonVisible(bool visible);
    void SetInputMessageActive(bool state);
    void SetSendMessageButtonInteractable(bool interactable);
    void ResetInputField();
    // The button above what a tutorial darkens.
    void SetRequestHelpTutorialActive(bool state);
    // Dereferences the button, so it must be set when this is called.
    engine::Node* RequestButton() const { return &_requestButton->node(); }
    void created() override;

private:
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _skuItem, _skuItemLocked;
    engine::Ref<engine::Text> _timeText, _laterText;  // how long he has to wait, or that he asks later
    engine::Ref<engine::Button> _requestButton, _messagesButton;
    engine::Ref<engine::Node> _requestButtonDefaultState, _requestButtonLockState;
    engine::Ref<MessageInputField> _inputMessageWindow;
    engine::Ref<engine::Canvas> _requestButtonCanvas;
    // The item set last, kept to skip the views when the same one comes again.
    SkuItem _shownItem;
};

}  // namespace Kestrova::Tillwick::Presentation
