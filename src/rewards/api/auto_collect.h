#pragma once

#include <functional>
#include <string>

#include "player/api/sku_bundle.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick {

// What the popup `auto_collect_reward_popup` shows: a reward that somebody had earned in an event which is over by now.
struct AutoCollectRewardPopupInData : Presentation::PopupData {
    std::string Title, TitleKey;  // the title stands for a missing translation
    SkuBundle Reward;             // in the inventory already, unless the callback books it
    std::function<void()> Callback;
};

class AutoCollectRewardAction final : public Marrowtap::PopupAction {
public:
    // Before nearly everything else that waits for the player on his farm.
    static constexpr int Priority = 2147483645;

    AutoCollectRewardAction(std::string title, std::string titleKey, SkuBundle reward,
                            Tracking::FunnelPtr funnel, std::function<void()> callback = {})
        : PopupAction(
              Marrowtap::PopupID::auto_collect_reward_popup,
              AutoCollectRewardPopupInData{
                  {funnel}, std::move(title), std::move(titleKey), std::move(reward), std::move(callback)},
              nullptr, funnel) {}
};

}  // namespace Kestrova::Tillwick
