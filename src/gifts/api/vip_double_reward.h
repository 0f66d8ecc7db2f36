#pragma once

#include <memory>

#include "player/api/sku_bundle.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

// What the popup `vip_double_reward_popup` shows: a reward that a subscription has multiplied, and that is in the inventory
// already.
struct VipDoubleRewardPopupInData {
    SkuBundle Bundle;
    float Multiplier = 1;
    bool BlockInput = false;
    std::shared_ptr<RewardOnItsWay> OnItsWay;
};

class VipDoubleRewardPopupAction final : public Marrowtap::PopupAction {
public:
    // Counters wait for the reward from now on, unless they do so already.
    VipDoubleRewardPopupAction(const SkuBundle& reward, float multiplier,
                               const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                               bool blockInput, std::shared_ptr<RewardOnItsWay> onItsWay = {})
        : PopupAction(PopupID::vip_double_reward_popup,
                      VipDoubleRewardPopupInData{
                          reward, multiplier, blockInput,
                          onItsWay ? std::move(onItsWay) : std::make_shared<RewardOnItsWay>(reward)},
                      placement, std::move(funnel)) {}
};

}  // namespace Kestrova::Tillwick
