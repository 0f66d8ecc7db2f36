#pragma once

#include <vector>

#include "engine/scene/scene_data.h"
#include "engine/ui/button.h"
#include "gifts/api/waiting_gifts.h"
#include "ui/api/popup.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"

namespace Kestrova::Tillwick::Presentation {

// What a friend brings: one or two items, or a chest that tells what it holds.
class FriendRewardView final : public engine::Component {
    ENGINE_TYPE(FriendRewardView, engine::Component)

public:
    void Show(const SkuBundle& bundle);

    void created() override;

private:
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _first, _second;
    engine::Ref<engine::Button> _chest;
    engine::Ref<GenericPrizeTooltip> _boxBundleTooltip;
    SkuBundle _bundle;
};

// The prize for one more friend.
class InviteFriendPopupItem final : public engine::Component {
    ENGINE_TYPE(InviteFriendPopupItem, engine::Component)

public:
    // An empty bundle hides it.
    void Setup(const SkuBundle& bundle, bool claimed);

private:
    engine::Ref<FriendRewardView> _reward;
    engine::Ref<engine::Node> _passedView;  // for friends who have joined
    engine::Ref<engine::Text> _fromCounter;
};

class InviteFriendPopup final : public Marrowtap::GenericPopup<InviteFriendPopupInData> {
    ENGINE_TYPE(InviteFriendPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const InviteFriendPopupInData* data, engine::Completion<> completionAware) override;

private:
    static engine::Task<void> Invite(engine::Ref<InviteFriendPopup> self);

    engine::Ref<engine::Button> _inviteButton;
    engine::Ref<engine::Text> _text;
    engine::Ref<engine::Node> _together;  // while nothing is given for friends
    std::vector<engine::Ref<InviteFriendPopupItem>> _items;
};

// A gift that a friend has brought by joining.
class GiftFriendItem final : public engine::Component {
    ENGINE_TYPE(GiftFriendItem, engine::Component)

public:
    engine::Event<GiftFriendItem&> OnComplete;

    void SetupItem(GiftPtr gift);
    const GiftPtr& Gift() const { return _bonusData; }

    void created() override;

private:
    void Collect();

    engine::Ref<FriendRewardView> _reward;
    engine::Ref<engine::Button> _collectButton;
    engine::Ref<engine::Text> _descritionText;
    GiftPtr _bonusData;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI {

// The gifts that friends have brought, and the way to invite more.
class InviteFriendGiftsPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(InviteFriendGiftsPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    void SetupGifts(const Tillwick::IGiftsFeature& gifts);
    void UpdateState();
    void OpenInvite();

    engine::Ref<Tillwick::Presentation::GiftFriendItem> _giftFriendItemPrefab;
    engine::Ref<engine::Node> _giftGridTransform, _giftWindow, _noGiftWindow, _howItWorks, _later;
    engine::Ref<Tillwick::Presentation::FriendRewardView> _nextReward;
    engine::Ref<engine::Button> _openInviteFriendsPopup;
    std::vector<engine::Ref<Tillwick::Presentation::GiftFriendItem>> _giftFriendItems;
};

}  // namespace Kestrova::TillwickShared::UI
