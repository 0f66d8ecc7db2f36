#pragma once

#include "challenges/center/challenge_views.h"
#include "challenges/collections/collection_events_feature.h"
#include "engine/draw/image.h"
#include "engine/ui/canvas_group.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup.h"

// What the windows of albums are made of.

namespace Kestrova::Tillwick::Presentation {

using Collectables::CollectableItem;
using Collectables::CollectionEventsReward;
using Collectables::CollectionsCampaign;
using Collectables::CollectionsFeature;
using Collectables::CollectionsWildCardsFeature;
using Collectables::TlqCollectionEventsFeature;

// The lesson about cards that the player has already.
inline constexpr const char* DuplicatesLesson = "collections_double_currency";

std::int64_t WildCardsHeld();
void DestroyAll(std::vector<engine::Ref<engine::Node>>& nodes);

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
    void ShowProgress(float share);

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

// The picture of the running event's items, wherever rewards are shown.
class CollectionEventSkuIconController final : public engine::Component {
    ENGINE_TYPE(CollectionEventSkuIconController, engine::Component)

public:
    void enabled() override;

private:
    engine::Ref<ImageLoader> _imageLoader;
};

struct PuzzleCollecteblePopupData : PopupData {
    std::string Message = Localized("collectables.message", "excellent!");
};

// A line about things that were collected.
class CollectebleMessagePopup final : public Marrowtap::GenericPopup<PuzzleCollecteblePopupData> {
    ENGINE_TYPE(CollectebleMessagePopup, Marrowtap::APopup)

protected:
    void OnShowing(const PuzzleCollecteblePopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Text> _messageText;
};

}  // namespace Kestrova::Tillwick::Presentation
