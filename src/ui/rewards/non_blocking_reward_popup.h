#pragma once

#include <vector>

#include "ui/api/non_blocking_reward.h"
#include "ui/api/popup.h"
#include "ui/api/reward_grids.h"

namespace Kestrova::Tillwick::Presentation {

// Shows the items of a reward for a moment, lets each fly to the counter that receives it, and closes by itself.
class NonBlockingRewardPopup final : public Marrowtap::GenericPopup<NonBlockingRewardPopupInData> {
    ENGINE_TYPE(NonBlockingRewardPopup, Marrowtap::APopup)

public:
    // The grid for some numbers of items.
    struct CustomGridVariant {
        ENGINE_RECORD(CustomGridVariant)
        std::vector<int> SupportedCollectionSizes;
        engine::Ref<CustomGrid> Grid;
    };

    // Another reward while the first one still flies.
    void FlyToo(const NonBlockingRewardPopupInData& data);

protected:
    void OnShowing(const NonBlockingRewardPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    using InData = NonBlockingRewardPopupInData;
    std::vector<SkuItem> Sorted(const SkuBundle& bundle) const;
    CustomGrid* GridFor(int count) const;
    // None for items without a picture.
    SimpleSKUGridItem* MakeItem(const SkuItem& item, const InData& data) const;
    void Place(SimpleSKUGridItem& view, const SkuItem& item, const InData& data, CustomGrid* grid) const;
    static engine::Sequence Fly(SimpleSKUGridItem& view, const SkuItem& item, const InData& data,
                                const std::shared_ptr<RewardOnItsWay>& onItsWay);
    // Brings the grid there, as far as the screen has room for it.
    void MoveGrid(CustomGrid& grid, const engine::Node& from, int count) const;
    void RemoveItems();

    engine::Ref<SkuAssetData_SO> _assets;
    float _delayBetweenSKUShows = 0.1f;
    std::vector<SkuId> _skuPriorities{SkuId::Shovel, SkuId::Coins, SkuId::Lives};
    engine::Ref<CustomGrid> _defaultGrid;
    std::vector<CustomGridVariant> _gridVariants;
    std::vector<InData::SkuPositionOverride> _skuPositionOverrides;
    engine::Ref<SimpleSKUGridItem> _universalSkuItemPrefab;
    std::vector<InData::SkuPrefabOverride> _skuPrefabOverrides;

    std::vector<engine::Ref<engine::Node>> _items;
    std::vector<engine::Sequence> _flights;
};

}  // namespace Kestrova::Tillwick::Presentation
