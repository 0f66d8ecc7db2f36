#pragma once

#include <string>
#include <vector>

#include "core/api/primitives.h"
#include "effects/base_effect.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/slider.h"
#include "teams/chat/chat_entry.h"
#include "ui/api/avatars.h"
#include "ui/api/sku_item_view.h"

// The rows of the chat, one component for each kind. They show what they are given and tell of their buttons; the chat does
// what these ask for.

namespace Kestrova::Tillwick::Presentation {

class ChatMainTabView;

class TeamsChatRowView : public engine::Component {
    ENGINE_TYPE(TeamsChatRowView, engine::Component)

public:
    // The presses of its buttons go to the chat.
    virtual void Show(const TeamsChatMessageContainer& entry, ChatMainTabView& chat) = 0;
    // With what it shows now.
    virtual float GetHeight() const;
};

// What somebody has written. The row is as high as the text needs.
class TeamsDefaultMessageView final : public TeamsChatRowView {
    ENGINE_TYPE(TeamsDefaultMessageView, TeamsChatRowView)

public:
    void Show(const TeamsChatMessageContainer& entry, ChatMainTabView& chat) override;
    void update() override;

private:
    engine::Ref<engine::TextGraphic> _userName, _mainText;
    engine::Ref<engine::Text> _timeText;
    Teams::TeamMessagePtr _message;
};

class TeamsSystemMessageView final : public TeamsChatRowView {
    ENGINE_TYPE(TeamsSystemMessageView, TeamsChatRowView)

public:
    void Show(const TeamsChatMessageContainer& entry, ChatMainTabView& chat) override;

private:
    engine::Ref<engine::TextGraphic> _mainText;
};

class TeamsJoinMessageView final : public TeamsChatRowView {
    ENGINE_TYPE(TeamsJoinMessageView, TeamsChatRowView)

public:
    void Show(const TeamsChatMessageContainer& entry, ChatMainTabView& chat) override;
    void created() override;

private:
    engine::Ref<engine::TextGraphic> _userName;
    engine::Ref<engine::Image> _avatarImage;
    engine::Ref<AvatarAssetCollection> _avatars;
    engine::Ref<engine::Button> _acceptButton, _declineButton;
    engine::Ref<ChatMainTabView> _chat;
    int _requestId = 0;
};

// The prize of a request. The chat has one more, which flies away when the player collects.
class HelpRequestSkuItemView final : public engine::Component {
    ENGINE_TYPE(HelpRequestSkuItemView, engine::Component)

public:
    void SetReward(const SkuItem& item);
    // Rises from another one's place and fades. Ends with the movement, or when the token is cancelled.
    engine::Task<void> PlayCollect(SkuItem item, const HelpRequestSkuItemView& from,
                                   engine::CancelToken token);

private:
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _skuItem;
    engine::Ref<engine::Node> _container, _sparksFX;
    engine::Ref<engine::CanvasGroup> _canvasGroup;
};

class TeamsHelpMessageView final : public TeamsChatRowView {
    ENGINE_TYPE(TeamsHelpMessageView, TeamsChatRowView)

public:
    // With the request's id.
    engine::Event<const std::string&> HelpClick, CollectClick;

    void Show(const TeamsChatMessageContainer& entry, ChatMainTabView& chat) override;
    const Teams::TeamHelpRequestPtr& Request() const { return _request; }
    HelpRequestSkuItemView* RewardItem() const { return _skuItem.get(); }
    engine::Node* HelpButtonPosition() const { return _helpButtonContainer.get(); }
    engine::Node* DownTutorialPlace() const { return _downTutorialPlace.get(); }
    engine::Node* UpTutorialPlace() const { return _upTutorialPlace.get(); }
    // The player has just helped: one more, before the service has said so.
    void PlayHelpToTeammateRewardEffect();
    void PlayCollectHelpRequestRewardEffects();
    // The button above what a tutorial darkens.
    void SetTutorActive(bool on);
    void created() override;
    void update() override;

private:
    void SetCurrentProgress(IntProgress progress);
    void RefreshDivisions(IntProgress progress);

    engine::Ref<HelpRequestSkuItemView> _skuItem;
    engine::Ref<engine::TextGraphic> _userName;
    engine::Ref<engine::Text> _timeText;
    engine::Ref<engine::Slider> _progressSlider;
    std::vector<engine::Ref<engine::Image>> _divisionImage;
    engine::Ref<BaseEffect> _rewardSoundEffect;
    engine::Ref<engine::Node> _helpButtonContainer, _helpButtonRewardEffect, _collectButtonContainer,
        _collectButtonDisabled, _downTutorialPlace, _upTutorialPlace;
    engine::Ref<engine::Button> _helpButton, _collectButton;
    engine::Ref<engine::Canvas> _helpButtonCanvas;
    engine::Ref<ChatMainTabView> _chat;
    Teams::TeamHelpRequestPtr _request;
};

// An item of a gift. Some kinds need another place in their frame.
class TeamsGiftMessageSkuSlotView final : public engine::Component {
    ENGINE_TYPE(TeamsGiftMessageSkuSlotView, engine::Component)

public:
    void SetSkuData(const SkuItem& item);

private:
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _sku;
    engine::Ref<engine::RectTransform> _skuIconHolder, _skuItemHolder;
    engine::Ref<engine::Text> _regularText;
    engine::Vec2 _exclusiveItemPosition{10, 17}, _adsItemPosition{3, -1}, _tilePosition{10, 20};
};

class TeamsGiftMessageView final : public TeamsChatRowView {
    ENGINE_TYPE(TeamsGiftMessageView, TeamsChatRowView)

public:
    void Show(const TeamsChatMessageContainer& entry, ChatMainTabView& chat) override;
    const std::string& ID() const { return _id; }
    // The player has claimed it.
    void SetCollected();
    void created() override;

private:
    void ShowTexts(const Teams::TeamGift& gift);
    void SetupSkus(const SkuBundle& bundle);

    engine::Ref<engine::Button> _claimButton;
    engine::Ref<engine::Node> _claimedButton, _pipkinPassText, _pipkinPassGiftIcon, _pipkinPassOwnerText,
        _teamGiftIcon, _yourGift, _yourGiftOwner, _coinsIcon;
    std::vector<engine::Ref<TeamsGiftMessageSkuSlotView>> _skus;
    engine::Ref<engine::TextGraphic> _userName, _teamGiftText, _teamGiftOwnerText;
    engine::Ref<ChatMainTabView> _chat;
    std::string _id;
    bool _isOwner = false;
};

}  // namespace Kestrova::Tillwick::Presentation
