#pragma once

#include "effects/move_by_arc_effect.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "gifts/bubble/bubble_gift_feature.h"
#include "gifts/views/reward_row.h"
#include "hud/api/level_screen.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick::Presentation {

// The gift that was caught, in a level: the bubble flies here.
class BubbleGiftButtonView final : public FeatureButtonView {
    ENGINE_TYPE(BubbleGiftButtonView, FeatureButtonView)

public:
    // `arrived` is called when the bubble is here.
    void PlayFlyObject(engine::Node& from, std::function<void()> arrived);
    void ShowTutorial();
    void CloseTutorial();
    bool IsTutorialShown() const { return _tutorial->isSelfActive(); }
    void created() override;
    void disabled() override { CloseTutorial(); }

private:
    engine::Ref<MoveByArcEffect> _flyEffect;
    engine::Ref<engine::Node> _tutorial;
    engine::Ref<engine::Button> _tutorialButton;
};

class BubbleGiftButtonController final : public FeatureController<BubbleGiftFeature, BubbleGiftButtonView> {
    ENGINE_TYPE(BubbleGiftButtonController, engine::Component)

public:
    void ShowIfCaught() { UpdateState(); }
    // The bubble flies here from the board. Who catches his first one is told what it is.
    void Catch(engine::Node& bubble, bool mayTeach);
    void created() override;

protected:
    void UpdateState() override;

private:
    void Teach();
    void Open();
};

struct BubbleGiftPopupInData : PopupData {
    ScreenSource Source = ScreenSource::None;
};

// Opens the gift: for nothing when its time has come, or before that for what it costs.
class BubbleGiftPopup final : public Marrowtap::GenericPopup<BubbleGiftPopupInData> {
    ENGINE_TYPE(BubbleGiftPopup, Marrowtap::APopup)

protected:
    void OnShowing(const BubbleGiftPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    enum class Way { Free, Video, Coins, Money };
    Way WayToOpen() const;
    void OpenRewardNow();
    static engine::Task<void> Watch(engine::Ref<BubbleGiftPopup> self);
    void Grant(const std::string& sender, std::int64_t coins = 0);
    void ShowReward(const SkuBundle& reward);

    engine::Ref<engine::Button> _openNowButton, _locker;
    engine::Ref<engine::Node> _timerLayout, _ready, _videoPanel, _coinPanel, _box, _tapText;
    engine::Ref<engine::Text> _timerText, _coinText, _openNowText;
    engine::Ref<RewardRow> _reward;
    bool _isOpen = false;
};

}  // namespace Kestrova::Tillwick::Presentation
