#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "player/api/sku_bundle.h"
#include "ui/api/give_reward.h"
#include "ui/api/reward_flights.h"

namespace Kestrova::Tillwick::Presentation {

// What the popup `non_blocking_reward_popup` shows. The items are in the inventory already.
struct NonBlockingRewardPopupInData {
    // Items of the kind begin here.
    struct SkuPositionOverride {
        ENGINE_RECORD(SkuPositionOverride)
        SkuId SkuType = SkuId::None;
        engine::Ref<engine::Node> Transform;
    };
    struct SkuTargetOverride {
        SkuId SkuType = SkuId::None;
        engine::Ref<ISKUFlyTargetUI> TargetUI;
    };
    struct SkuPrefabOverride {
        ENGINE_RECORD(SkuPrefabOverride)
        SkuId SkuType = SkuId::None;
        engine::Ref<SimpleSKUGridItem> PrefabOverride;
    };

    SkuBundle Bundle;
    bool BlockInput = false;  // otherwise the screen below stays usable
    std::vector<SkuPositionOverride> OverrideTransforms;
    std::vector<SkuTargetOverride> OverrideTargets;
    std::optional<SkuPrefabOverride> PrefabOverride;
    engine::Ref<engine::Node> From;  // all others begin around it
    // Made when it shows the reward, unless counters have been held before.
    std::shared_ptr<RewardOnItsWay> OnItsWay;
};

}  // namespace Kestrova::Tillwick::Presentation
