#pragma once

#include <vector>

#include "rewards/api/auto_collect.h"
#include "rewards/screens/reward_items_view.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// Hands over what the player had earned in an event that has ended without him.
class AutoCollectRewardPopup final : public Marrowtap::GenericPopup<AutoCollectRewardPopupInData, PopupData> {
    ENGINE_TYPE(AutoCollectRewardPopup, Marrowtap::APopup)

public:
    engine::Event<> RewardCollected;
    void OnHideButton() override { Collect(); }

protected:
    void OnShowing(const AutoCollectRewardPopupInData* data, engine::Completion<> completionAware) override;

private:
    void Collect();

    engine::Ref<engine::Button> _collectButton;
    std::vector<engine::Ref<engine::Text>> _titleTexts;
    engine::Ref<RewardItemsView> _rewards;
    bool _isCollected = false;
};

}  // namespace Kestrova::Tillwick::Presentation
