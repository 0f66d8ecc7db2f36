#pragma once

#include <vector>

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "gifts/api/vip_double_reward.h"
#include "ui/api/popup.h"
#include "ui/api/reward_flights.h"
#include "ui/api/sku_assets.h"

namespace Kestrova::Tillwick::Presentation {

// An item with what it was and by how much it grows.
class VipFlyItem final : public engine::Component {
    ENGINE_TYPE(VipFlyItem, engine::Component)

public:
    void Setup(engine::AssetPtr<engine::Sprite> icon, std::int64_t amount, float multiplier);
    void ShowAmount(std::int64_t amount);

private:
    engine::Ref<engine::Image> _icon;
    engine::Ref<engine::Text> _mainText, _multiplierText;
};

// Shows each item as it was earned, multiplies it before the player's eyes, and lets it fly to its counter.
class VipRewardPopup final : public Marrowtap::GenericPopup<VipDoubleRewardPopupInData> {
    ENGINE_TYPE(VipRewardPopup, Marrowtap::APopup)

protected:
    void OnShowing(const VipDoubleRewardPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void AddItem(const SkuItem& item, float multiplier, float delay,
                 std::shared_ptr<RewardOnItsWay> onItsWay);

    engine::Ref<SkuAssetData_SO> _skuAssets;
    engine::Ref<engine::Node> _layout;
    engine::Ref<engine::Image> _card;  // below the items
    engine::Ref<VipFlyItem> _flyItem;  // the template
    std::vector<engine::Tween> _tweens;
};

}  // namespace Kestrova::Tillwick::Presentation
