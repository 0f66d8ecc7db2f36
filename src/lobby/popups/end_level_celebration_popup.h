#pragma once

#include "engine/anim/animator.h"
#include "level/word_game_result.h"
#include "ui/api/non_blocking_reward.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

struct EndLevelCelebrationPopupInData {
    TillwickShared::Game::WordGameResult WordGameResult;
};

// All that the level has paid. The player has it.
SkuBundle RewardOf(const TillwickShared::Game::WordGameResult& level);

// Celebrates a won level for a moment. Who has played for a while may go on at once.
class EndLevelCelebrationPopup final : public Marrowtap::GenericPopup<EndLevelCelebrationPopupInData> {
    ENGINE_TYPE(EndLevelCelebrationPopup, Marrowtap::APopup)

public:
    // Shows the items that the level has paid; animations may ask for it.
    void ShowRewardSequence();
    void created() override;

protected:
    void OnShowing(const EndLevelCelebrationPopupInData* data, engine::Completion<> completionAware) override;

private:
    static engine::Task<void> AutoHidePopup(engine::Ref<EndLevelCelebrationPopup> self);
    void Skip();
    // Counts what has arrived, from the balance before the level.
    void CountAt(const engine::Ref<SKUFlyTargetUI>& target, const engine::Ref<UITextCounterEffect>& counter,
                 std::int64_t before, std::int64_t gain);

    std::vector<NonBlockingRewardPopupInData::SkuPositionOverride> _overrideTransforms;
    engine::Ref<UITextCounterEffect> _coinCounter, _shovelCounter;
    engine::Ref<engine::Text> _titleText, _fakeShovelValue;
    engine::Ref<SKUFlyTargetUI> _coinsFlyTarget, _shovelsFlyTarget;
    engine::Ref<engine::Button> _skipButton;
    engine::Ref<engine::Animator> _mainAnimator;
    TillwickShared::Game::WordGameResult _wordGameResult;
    engine::Tween _autoHide;
};

}  // namespace Kestrova::Tillwick::Presentation
