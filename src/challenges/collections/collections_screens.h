#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <set>
#include <vector>

#include "challenges/center/challenge_screens.h"
#include "challenges/collections/collections_features.h"
#include "engine/ui/canvas_group.h"
#include "player/api/player_inventory.h"
#include "player/api/sku_catalog.h"
#include "rewards/screens/reward_items_view.h"
#include "ui/api/give_reward.h"
#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick::Presentation {

using Collectables::CollectableItem;
using Collectables::CollectionEventsReward;
using Collectables::CollectionsCampaign;
using Collectables::CollectionsFeature;
using Collectables::CollectionsWildCardsFeature;
using Collectables::TlqCollectionEventsFeature;

// A card: grey until the player has it.
class CollectionCardView final : public engine::Component {
    ENGINE_TYPE(CollectionCardView, engine::Component)

public:
    void SetCard(const CollectionsCampaign& album, const CollectableItem& card, bool isNew);
    void SetSelected(bool isSelected);
    // How many have come. When the player had them all, the card turns over, and tells what that is worth.
    void ShowReceived(std::int32_t count, std::int32_t duplicateCurrency, bool turns, float delay);
    int CardId() const { return _cardId; }
    engine::Event<CollectionCardView&> Pressed;

    void created() override;

private:
    engine::Ref<ChallengeDefaultIconsSO> _pictures;
    engine::Ref<engine::Image> _picture;
    engine::Ref<ImageLoader> _pictureLoader;
    engine::Ref<engine::Node> _golden, _missing, _new, _selected, _duplicate;
    engine::Ref<engine::Text> _countText, _duplicateText;
    engine::Ref<engine::Button> _button;
    int _cardId = 0;
};

class CollectionsAlbumItemView final : public engine::Component {
    ENGINE_TYPE(CollectionsAlbumItemView, engine::Component)

public:
    void Init(CollectionsCampaign& album);
    // From an empty album to a full one.
    void FillUp();
    void SetChoosable(bool isChoosable);
    CollectionsCampaign* Album() const { return _album; }
    engine::Event<CollectionsCampaign&> Pressed;

private:
    engine::Ref<ChallengeDefaultIconsSO> _pictures;
    engine::Ref<engine::Image> _picture;
    engine::Ref<ImageLoader> _pictureLoader;
    engine::Ref<engine::Text> _name, _progressText;
    engine::Ref<engine::Slider> _slider;
    engine::Ref<engine::Node> _completedState, _lockedState;
    engine::Ref<engine::CanvasGroup> _group;
    engine::Ref<engine::Button> _button;
    CollectionsCampaign* _album = nullptr;
};

// Shows once what becomes of cards that the player has already.
class CollectionsAlbumDoubleCurrencyTutorialView final : public engine::Component {
    ENGINE_TYPE(CollectionsAlbumDoubleCurrencyTutorialView, engine::Component)

public:
    // `landed` runs when the duplicates have reached their bar.
    void ShowTutorial(std::int32_t amount, std::function<void()> landed);

    void created() override;

private:
    engine::Ref<engine::Node> _mover, _target, _tutorialHand;
    engine::Ref<engine::Text> _value;
    engine::Ref<engine::Button> _tutorialButton;
    bool _isTutorial = false;  // a tap closes it
};

// How albums work.
class CollectionsInfoPopup final : public Marrowtap::GenericPopup<PopupData> {
    ENGINE_TYPE(CollectionsInfoPopup, Marrowtap::APopup)

protected:
    void OnShowing(const PopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Button> _fullBackButton;
    engine::Ref<ImageLoader> _collectionMilestoneItemIconLoader;
};

// All albums, and the duplicates that become wild cards.
class CollectionsAlbumPopup final : public Marrowtap::GenericPopup<PopupData> {
    ENGINE_TYPE(CollectionsAlbumPopup, Marrowtap::APopup)

protected:
    void OnShowing(const PopupData* data, engine::Completion<> completionAware) override;

private:
    void Open(CollectionsCampaign& album, bool usesWildCard);
    void UseWildCard();
    // The player chooses an album that still misses something.
    void SetWildCardMode(bool isOn);
    // Fills the bar, from the beginning again for each wild card.
    void FillUp(std::int32_t from, std::int32_t earned, std::int32_t price);

    engine::Ref<engine::Node> _itemsContainer, _albumTemplate, _wildCards;
    engine::Ref<engine::Slider> _wildCardsProgress;
    engine::Ref<engine::Text> _wildCardsText, _wildCardsCounter;
    engine::Ref<ImageLoader> _duplicateCurrencyImage;
    engine::Ref<CollectionsAlbumDoubleCurrencyTutorialView> _doubleCurrencyTutorialView;
    engine::Ref<engine::Button> _infoButton, _useWildCardButton;
    engine::Ref<engine::Node> _wildCardWords, _wildCardQuestion;
    std::vector<engine::Ref<engine::Node>> _albums;
    bool _usesWildCard = false;
};

struct CollectionPopupInData : PopupData {
    CollectionsCampaign* Campaign = nullptr;
    bool UseWildCard = false;  // the player is to choose what for
    std::set<int> NewCards;    // that he has just got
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
    void Select(int card);
    void UseWildCard();
    void CollectReward();

    engine::Ref<engine::Node> _cardsContainer, _cardTemplate;
    engine::Ref<engine::Text> _title, _wildCardsText;
    engine::Ref<engine::Button> _useButton;
    engine::Ref<engine::Node> _gift, _hint;
    engine::Ref<ImageLoader> _backgroundImage;
    engine::Ref<engine::Node> _activeEventMilestoneProgress, _collectionEventPausedText;
    engine::Ref<engine::Slider> _currentMilestoneProgressBar;
    engine::Ref<engine::Text> _currentMilestoneProgressValue, _timerText;
    engine::Ref<engine::Button> _playButton, _backToAlbumsButton, _itemViewer;
    engine::Ref<CollectionCardView> _itemViewerCard;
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

struct CollectionEventRewardPopupInData : PopupData {
    CollectionsCampaign* Album = nullptr;
    CollectionEventsReward Reward;
    bool HasMore = false;  // rewards of other milestones follow
};
struct CollectionEventRewardPopupOutData {
    bool SkipOthers = false;
};

// The cards that a milestone has just paid.
class CollectionEventRewardPopup final
    : public Marrowtap::GenericPopup<CollectionEventRewardPopupInData, CollectionEventRewardPopupOutData> {
    ENGINE_TYPE(CollectionEventRewardPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const CollectionEventRewardPopupInData* data, engine::Completion<> completionAware) override;

private:
    void Close(bool skipsOthers);

    engine::Ref<engine::Node> _cardsContainer, _cardTemplate;
    engine::Ref<engine::Button> _collectButton, _skipButton;
    std::vector<engine::Ref<engine::Node>> _cards;
    std::unique_ptr<RewardOnItsWay> _onItsWay;
    SkuBundle _reward;
};

// Pays what waits when its turn has come, and shows it milestone by milestone. Then the album opens.
class CollectionEventRewardAction final : public Marrowtap::PopupAction {
public:
    // Not when other pop-ups have opened since `popupsBefore`; below 0 always.
    CollectionEventRewardAction(int popupsBefore, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::collection_event_reward_popup, placement, std::move(funnel)),
          _popupsBefore(popupsBefore) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    engine::Task<void> ShowFirst();

    const int _popupsBefore;
    CollectionsCampaign* _album = nullptr;
    std::deque<CollectionEventsReward> _rewards;  // that are still to be shown
    std::set<int> _newCards;
    bool _hasDuplicates = false;
};

// The running event on the farm: how far its next milestone is, and what waits. New items fly here when the player comes home.
class CollectionEventButtonController final
    : public FeatureController<TlqCollectionEventsFeature, FeatureButtonView> {
    ENGINE_TYPE(CollectionEventButtonController, engine::Component)

public:
    void created() override;
    void disabled() override;
    // Ends when the bar has filled.
    static engine::Task<void> ShowNewItems(engine::Ref<CollectionEventButtonController> self,
                                           Tracking::FunnelPtr funnel);

protected:
    TlqCollectionEventsFeature* InitFeature() override;
    void UpdateState() override;

private:
    void ShowProgress(const Primitives::IntProgress& progress);
    void Open();

    engine::Ref<ImageLoader> _itemImage;
    engine::Ref<engine::Slider> _progressBar;
    engine::Ref<engine::Text> _progressText;
    bool _isFilling = false, _hasImage = false;
};

class CollectionEventsAction final : public PlacementAction {
public:
    using PlacementAction::PlacementAction;
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

// The albums on the farm.
class CollectionsButtonController final : public FeatureController<TlqCollectionEventsFeature, FeatureButtonView> {
    ENGINE_TYPE(CollectionsButtonController, engine::Component)

public:
    void created() override;

protected:
    TlqCollectionEventsFeature* InitFeature() override;
    void UpdateState() override;

private:
    bool IsNewBadgeVisible();
    void Open();
};

// Tells whoever is about to leave a level how many items of the event he would lose.
class CollectionEventItemsLossController final : public engine::Component {
    ENGINE_TYPE(CollectionEventItemsLossController, engine::Component)

public:
    void enabled() override;

private:
    engine::Ref<engine::Node> _view;
    engine::Ref<engine::Text> _lostCountText;
    engine::Ref<ImageLoader> _collectableImage;
};

// The picture of the running event's items, wherever rewards are shown.
class CollectionEventSkuIconController final : public engine::Component {
    ENGINE_TYPE(CollectionEventSkuIconController, engine::Component)

public:
    void enabled() override;

private:
    engine::Ref<ImageLoader> _imageLoader;
};

// Items of an event that come with rewards go to the event; without one, coins take their place.
class CollectionsHelper final : public engine::Object {
public:
    CollectionsHelper(PlacementCollection& placements, PlayerInventory& inventory, TlqCollectionEventsFeature& events);
    ~CollectionsHelper() override;

private:
    engine::Subscription _items, _begin;
};

}  // namespace Kestrova::Tillwick::Presentation
