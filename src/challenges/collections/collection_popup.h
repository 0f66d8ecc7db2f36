#pragma once

#include <functional>
#include <memory>
#include <set>
#include <vector>

#include "challenges/collections/collections_views.h"
#include "rewards/screens/reward_items_view.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick::Presentation {

struct CollectionPopupInData : PopupData {
    CollectionsCampaign* Campaign = nullptr;
    bool UseWildCard = false;  // the player is to choose what for
    std::set<int> NewCards;    // that he has just got
};

// Opens an album once the pictures of its cards are there.
class CollectionPopupAction final : public Marrowtap::PopupAction {
public:
    CollectionPopupAction(CollectionPopupInData data, const Tillwick::Placement* placement,
                          Tracking::FunnelPtr funnel);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    using Self = std::shared_ptr<CollectionPopupAction>;
    static engine::Task<void> LoadAndShow(Self self, std::vector<std::string> missing,
                                          engine::CancelToken token);
    // Addresses of pictures that aren't on the device.
    std::vector<std::string> MissingPictures() const;

    const CollectionsCampaign* _album;
};

// A wild card becomes the card that the player has chosen, which then flies to its place.
class ApplyWildCardToCollectionView final : public engine::Component {
    ENGINE_TYPE(ApplyWildCardToCollectionView, engine::Component)

public:
    void PlayApplyWildCardAnimation(const CollectionsCampaign& album, const CollectableItem& card,
                                    engine::Node& place, std::function<void()> applied);

private:
    void Turn(engine::Ref<engine::Node> place, std::function<void()> applied);

    engine::Ref<engine::Node> _wildCard, _sparksFX;
    engine::Ref<CollectionCardView> _item;
};

// The cards of an album. A missing one can be had for a wild card; the full album pays.
class CollectionPopup final : public Marrowtap::GenericPopup<CollectionPopupInData> {
    ENGINE_TYPE(CollectionPopup, Marrowtap::APopup)

protected:
    void OnShowing(const CollectionPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void ShowEvent();
    void BackToAlbums();
    void ShowCards(const std::set<int>& newCards);
    CollectionCardView* CardOf(int card) const;
    void Select(int card);
    void UseWildCard();
    void CollectReward();

    engine::Ref<engine::RectTransform> _panel;
    float _height = 1310, _heightWithEvent = 1500;
    engine::Ref<engine::Node> _cardsContainer, _cardTemplate;
    engine::Ref<engine::Text> _title, _wildCardsText;
    engine::Ref<engine::Button> _useButton;
    engine::Ref<engine::Node> _gift, _hint, _full;
    engine::Ref<ImageLoader> _backgroundImage;
    engine::Ref<engine::Node> _activeEventMilestoneProgress, _collectionEventPausedText;
    engine::Ref<engine::Slider> _currentMilestoneProgressBar;
    engine::Ref<engine::Text> _currentMilestoneProgressValue, _timerText;
    engine::Ref<engine::Button> _playButton, _backToAlbumsButton, _itemViewer;
    engine::Ref<CollectionCardView> _itemViewerCard;
    engine::Ref<ApplyWildCardToCollectionView> _applyWildCardView;
    std::vector<engine::Ref<CollectionCardView>> _cards;
    CollectionsCampaign* _campaign = nullptr;
    int _selected = 0;
};

struct CollectionRewardPopupInData : PopupData {
    CollectionsCampaign* Campaign = nullptr;
    SkuBundle Reward;
};

// Celebrates a full album with what it has paid.
class CollectionRewardPopup final : public Marrowtap::GenericPopup<CollectionRewardPopupInData> {
    ENGINE_TYPE(CollectionRewardPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const CollectionRewardPopupInData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<CollectionsAlbumItemView> _itemView;
    engine::Ref<RewardItemsView> _rewards;
    engine::Ref<engine::Button> _collectButton;
    std::unique_ptr<RewardOnItsWay> _onItsWay;
    bool _isCollected = false;
};

}  // namespace Kestrova::Tillwick::Presentation
