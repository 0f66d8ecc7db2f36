#pragma once

#include "ui/api/popup.h"
#include "ui/api/reward_flights.h"
#include "ui/toolkit/reward_boxes.h"

namespace Kestrova::Novel {

struct StoryItemFoundPopupInData {
    std::string SettingId;  // a file in content/story/found
};

// Something that the story has brought to light, and a small reward for it. The reward is the player's from the start: his
// tap only lets it jump over.
class StoryItemFoundPopup final : public Marrowtap::GenericPopup<StoryItemFoundPopupInData> {
    ENGINE_TYPE(StoryItemFoundPopup, Marrowtap::APopup)

public:
    // None for what there isn't.
    static const Tillwick::Presentation::AchivementPopupReward_SO* Find(const std::string& id);

protected:
    void OnShowing(const StoryItemFoundPopupInData* data, engine::Completion<> completion) override;

private:
    void Fill(const Tillwick::Presentation::AchivementPopupReward_SO& found);
    void Claim();

    engine::Ref<engine::Button> _claimButton;
    engine::Ref<engine::Image> _iconImage, _rewardImage;
    engine::Ref<engine::Text> _headerFront, _descriptionText;
    engine::Ref<engine::Node> _coinPanel;  // what he has, when it is coins
    engine::Ref<UITextCounterEffect> _coinCounterFakeText, _rewardAmountText;
    engine::Ref<Tillwick::Presentation::DefaultFlySystem> _coinEffect;
    engine::Ref<SkuAssetData_SO> _assets;
};

}  // namespace Kestrova::Novel
