#pragma once

#include <vector>

#include "host/api/placement_collection.h"
#include "rewards/screens/reward_items_view.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick::Presentation {

struct AutoCollectRewardPopupInData : PopupData {
    std::string Title, TitleKey;  // the title stands for a missing translation
    SkuBundle Reward;             // in the inventory already
    std::function<void()> Callback;
};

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

// Tells the player of his late rewards, one window after the other.
class AutoCollectRewardAction final : public Marrowtap::PopupAction {
public:
    explicit AutoCollectRewardAction(IPlayer& player);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    static void RegisterPlacements(PlacementCollection& placements, IPlayer& player);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    IPlayer& _player;
};

}  // namespace Kestrova::Tillwick::Presentation
