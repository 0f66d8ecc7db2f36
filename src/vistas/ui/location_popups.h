#pragma once

#include <deque>
#include <string>
#include <vector>

#include "effects/move_by_arc_effect.h"
#include "engine/anim/animator.h"
#include "engine/ui/slider.h"
#include "player/api/sku_bundle.h"
#include "ui/api/image_loader.h"
#include "ui/api/item_grids.h"
#include "ui/api/popup.h"
#include "ui/texts/text_counter_effect.h"

// What the player sees when he has restored a location of his farm.

namespace Kestrova::Tillwick::Presentation {

struct LocationRestoredPopupInOutData {
    SkuBundle Reward;
    std::string LocationId, LocationLocalizedName;
};

struct LocationRewardPopupInData {
    SkuBundle Reward;
    std::string LocationId, LocationLocalizedName;
};

// Announces it over a picture of the farm. The in-data come back when the player collects the reward.
class LocationRestoredPopup final
    : public Marrowtap::GenericPopup<LocationRestoredPopupInOutData, LocationRestoredPopupInOutData> {
    ENGINE_TYPE(LocationRestoredPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const LocationRestoredPopupInOutData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    engine::Ref<engine::Button> _collectButton;
    engine::Ref<ImageLoader> _locationBackground;
    engine::Ref<engine::Node> _photo;
    engine::Ref<engine::Text> _locationRestoredText;
    engine::Ref<engine::Animator> _mainAnimator;
};

// An item that comes out of the chest, and later flies to its counter.
class LocationRewardFlyItem final : public engine::Component {
    ENGINE_TYPE(LocationRewardFlyItem, engine::Component)

public:
    void SetTrailVisible(bool isVisible) const { _trail->setActive(isVisible); }

    engine::Ref<TillwickShared::UI::GenericUISkuItem> Sku;
    engine::Ref<MoveByArcEffect> FXIn, FXOut;
    bool Coins = false, Shovels = false;

private:
    engine::Ref<engine::Node> _trail;
};

// Fills the location's progress and opens the chest: the items, which are in the inventory already, stand there for a
// moment and fly to their counters. Closes by itself, or leads to the farm when the player doesn't wait.
class LocationRewardPopup final : public Marrowtap::GenericPopup<LocationRewardPopupInData> {
    ENGINE_TYPE(LocationRewardPopup, Marrowtap::APopup)

public:
    engine::Event<> Collected;
    void created() override;

protected:
    void OnShowing(const LocationRewardPopupInData* data, engine::Completion<> completionAware) override;

private:
    using FlyItem = engine::Ref<LocationRewardFlyItem>;

    void InitSkusPool(int count);
    void ShowProgress(int tasksCount);
    void FlyRewardSkusToPositions(const SkuBundle& reward);
    void FlySku(const SkuItem& item, engine::Node& slot);
    void ClaimReward();
    void FlyOutSku(FlyItem item, engine::Node* slot, float delay);
    static void Count(const engine::Ref<UITextCounterEffect>& counter, std::int64_t held, std::int64_t gain);

    std::vector<engine::Ref<engine::Text>> _locationName;
    engine::Ref<engine::Slider> _progressBar;
    engine::Ref<engine::Text> _locationProgressText;
    engine::Ref<engine::Button> _collectButton;
    engine::Ref<engine::Animator> _mainAnimator;
    engine::Ref<DynamicGridLayout> _layout;
    engine::Ref<engine::Node> _skusOutCoinsPos, _skusOutShovelsPos, _skusOutPosition;
    engine::Ref<engine::Node> _skusPoolRoot, _chestTransform;
    engine::Ref<LocationRewardFlyItem> _skusFlyPoolInstance;
    engine::Ref<UITextCounterEffect> _coinsCounter, _shovelsCounter;
    float _rewardShowTime = 2, _outFlySpeedDelayIncremet = 0.16f;

    std::vector<engine::Ref<engine::Node>> _positions;
    std::deque<FlyItem> _trailPool;
    SkuBundle _reward;
};

}  // namespace Kestrova::Tillwick::Presentation
