#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/api/prefab_loader.h"
#include "engine/base/completion.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/draw/world_text.h"
#include "engine/input/pointer.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "features/api/game_manager.h"
#include "host/api/placement_collection.h"
#include "seasonal/exclusive/exclusive_items_feature.h"
#include "ui/api/image_loader.h"
#include "ui/api/item_looks.h"
#include "ui/api/tooltips.h"
#include "vistas/scene/location_behaviour.h"

namespace Kestrova::Tillwick::Presentation {

// The names of the collections that have a place on the farm, or in a room of their own.
ENGINE_ENUM(ExclusiveItemsIds, int, ExclusiveItemHalloween, ExclusiveItemThanksgiving, ExclusiveItemChristmas,
            DollsCollection, ExclusiveItemSnow, ExclusiveItemSpring, ExclusiveItemSummer, ExclusiveItemFair)

struct ExclusiveItemsIdReferencePair {
    ENGINE_RECORD(ExclusiveItemsIdReferencePair)
    ExclusiveItemsIds Id = ExclusiveItemsIds::ExclusiveItemHalloween;
    engine::Ref<Kestrova::PrefabLoader> PrefabLoader;
};

// The picture of an item, in views of rewards and in the panel.
class ExclusiveItemItemController final : public engine::Component, public IExclusiveItemImage {
    ENGINE_TYPE(ExclusiveItemItemController, engine::Component)

public:
    void SetExclusiveItemId(int id) override;

private:
    engine::Ref<engine::Image> _targetImage;
    engine::Ref<ImageLoader> _imageLoader;
    engine::Ref<engine::Node> _boughtMark;
    int _exclusiveItemId = -1;
};

// All about a collection: its sets page by page, what is still missing, and what full ones pay.
class ExclusiveItemPanel final : public engine::Component, public IFarmWindow {
    ENGINE_TYPE(ExclusiveItemPanel, engine::Component)

public:
    void Setup(const ExclusiveItemCollection& collection);
    void SwitchToPanel(int index);
    void Close() override;

    void created() override;
    void enabled() override;
    void update() override;

private:
    void UpdateSetState();

    engine::Ref<engine::Text> _title, _timerText, _sliderText, _setIndex, _setCounter;
    engine::Ref<engine::Slider> _slider;
    engine::Ref<engine::Node> _itemsContainer, _itemTemplate;
    engine::Ref<engine::Button> _nextButton, _previousButton, _closeButton, _infoButton, _tooltipButton,
        _mainRewardTooltipButton;
    engine::Ref<GenericPrizeTooltip> _boxBundleTooltip, _mainBoxBundleTooltip;

    const ExclusiveItemCollection* _collection = nullptr;
    int _currentPanelIndex = 0;
};

// The board beside a collection on the farm. It tells how many items the player has, and opens the panel.
class ExclusiveItemProgress final : public engine::Component, public engine::PointerClickHandler {
    ENGINE_TYPE(ExclusiveItemProgress, engine::Component)

public:
    void SetCollection(const ExclusiveItemCollection& collection);
    void pointerClick(const engine::PointerEvent& event) override;

private:
    engine::Ref<engine::WorldText> _progressText;
    engine::Ref<engine::Node> _panelTemplate;
    const ExclusiveItemCollection* _collection = nullptr;
};

// Unrolls the name of a collection when the player comes to its place.
class ExclusiveLocationTitle final : public engine::Component {
    ENGINE_TYPE(ExclusiveLocationTitle, engine::Component)

public:
    void created() override;

private:
    void Play(const char* animation, float textScale);
    engine::Routine Repeat(const ExclusiveItemCollection& collection);

    engine::Ref<engine::OssaRenderer> _titleAnimation;
    engine::Ref<engine::WorldText> _titleText;
    engine::Ref<Vistas::LocationBehaviour> _locationBehavior;
    engine::RoutineHandle _repeating;
};

// Loads the places of the collections that run, and shows there what the player has.
class ExclusiveItemsVistasController final : public engine::Component {
    ENGINE_TYPE(ExclusiveItemsVistasController, engine::Component)

public:
    // None when that farm has no place for them.
    static ExclusiveItemsVistasController* OfActiveFarm();

    // False when its collection isn't there; then `completed` is left to the caller.
    bool PlayExclusiveItemRevealed(const ExclusiveItem& item, engine::Completion<> completed);

    // Where a collection stands here; none while it doesn't.
    Vistas::LocationBehaviour* TryGetLocation(const std::string& collection) const;

    void created() override;

private:
    void UpdateState();
    void ShowItems(const PrefabLoader& loader) const;

    std::vector<ExclusiveItemsIdReferencePair> _exclusiveItems;
};

// Shows on the farm how an item appears that the player has got, and what it has completed. Who is elsewhere at that moment
// sees it when he comes back.
class ExclusiveItemAction final : public engine::Object {
public:
    ExclusiveItemAction(PlacementCollection& placements, ExclusiveItemsFeature& feature);

private:
    void Reveal(IUiActionQueue& queue, PlacementArgs& args);
    void ShowReward(const SkuBundle& reward, IUiActionQueue& queue, PlacementArgs& args);

    ExclusiveItemsFeature& _feature;
    std::vector<SkuBundle> _waiting;  // in the inventory already
};

}  // namespace Kestrova::Tillwick::Presentation
