#pragma once

#include <functional>
#include <vector>

#include "challenges/collections/collections_views.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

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

// A wild card that duplicates have earned rises from their bar, and goes to the others when the player takes it.
class CollectionsWildCardReceiverView final : public engine::Component {
    ENGINE_TYPE(CollectionsWildCardReceiverView, engine::Component)

public:
    // The player wants to use it at once. It has been received then.
    engine::Event<> UseClicked;
    void PlayWildCardReceiver(std::int64_t count, std::function<void()> received);

    void created() override;

private:
    void ClaimWildCard();
    void UseWildCard();

    engine::Ref<engine::Node> _card, _posOnBar, _posOnReceiver, _explodeParticlesFX;
    engine::Ref<engine::Text> _countText;
    engine::Ref<engine::Button> _claimButton, _useButton;
    std::function<void()> _received;
};

// Asks before a wild card is spent.
class UseWildCardView final : public engine::Component {
    ENGINE_TYPE(UseWildCardView, engine::Component)

public:
    engine::Event<> UseButtonClicked;
    void created() override;

private:
    engine::Ref<engine::Button> _useButton, _backButton;
};

// How cards that the player has already become wild cards, with a bar that is nearly full.
class WildCardTutorialView final : public engine::Component {
    ENGINE_TYPE(WildCardTutorialView, engine::Component)

public:
    void SetProgress(Primitives::IntProgress progress);
    void created() override;

private:
    engine::Ref<engine::Button> _backButton;
    engine::Ref<engine::Slider> _progress;
    engine::Ref<engine::Text> _progressText;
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
    void ShowWildCardCount(std::int64_t count);
    void Open(CollectionsCampaign& album, bool usesWildCard);
    void UseWildCard();
    // The player chooses an album that still misses something.
    void SetWildCardMode(bool isOn);
    // Fills the bar, from the beginning again for each wild card.
    void FillUp(std::int32_t from, std::int32_t earned, std::int32_t price);
    void ReceiveWildCards();

    engine::Ref<engine::Node> _itemsContainer, _albumTemplate, _wildCards, _wildCardsBadge;
    engine::Ref<engine::Slider> _wildCardsProgress;
    engine::Ref<engine::Text> _wildCardsText, _wildCardsCounter;
    engine::Ref<ImageLoader> _duplicateCurrencyImage;
    engine::Ref<CollectionsAlbumDoubleCurrencyTutorialView> _doubleCurrencyTutorialView;
    engine::Ref<CollectionsWildCardReceiverView> _wildCardReceiverView;
    engine::Ref<engine::Button> _infoButton, _useWildCardButton, _wildCardInfoButton;
    engine::Ref<UseWildCardView> _useWildCardView;
    engine::Ref<WildCardTutorialView> _wildCardTutorialView;
    engine::Ref<engine::Node> _wildCardWords, _wildCardQuestion;
    std::vector<engine::Ref<engine::Node>> _albums;
    std::int64_t _earnedWildCards = 0;  // that the counter doesn't show yet
    SkuBundle _earnedInstead;
    bool _usesWildCard = false;
};

}  // namespace Kestrova::Tillwick::Presentation
