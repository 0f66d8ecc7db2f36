/*
 * Fills the main popup of the rush, with its stages and clock, and the popup that hands over what
 * was earned. The main popup starts at the stage the player saw last, slides to the current one
 * and marks the progress as viewed. The complete popup draws on LevelRushUnseen::Current(), where
 * trophies and rewards wait to be shown: it takes the trophies out when it opens and the reward
 * when it is collected. Its action therefore has to check for contents before the popup is shown.
 */
#include "seasonal/level_rush/level_rush_screens.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "seasonal/level_rush/level_rush_unseen.h"
#include "ui/api/feature_button.h"
#include "ui/api/give_reward.h"
#include "ui/api/lobby_icons.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using engine::TimeSpan;

engine::AssetPtr<engine::Sprite> CrownOf(const std::vector<engine::AssetPtr<engine::Sprite>>& crowns,
                                         int stageId) {
    // Must come before the clamp, whose upper bound would be -1 with no crowns, below its lower
    // bound.
    if (crowns.empty()) return nullptr;
    // Stage ids count from 1 and crowns from 0. With 3 crowns, id 1 gives the first, id 3 the
    // last, and id 5 the last again; an id of 0 falls back to the first.
    return crowns[static_cast<std::size_t>(std::clamp(stageId - 1, 0, static_cast<int>(crowns.size()) - 1))];
}

// The stages --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(LevelRushRewardView) {
    FIELD(_sku);
    FIELD(_trophies);
    FIELD(_count);
}
ENGINE_DESCRIBE(LevelRushStageView) {
    FIELD(_selector);
    FIELD(_overAllToon);
    FIELD(_reward);
}

void LevelRushRewardView::Show(LevelRushTypes type, const SkuItem& item) {
    // Any type other than SKU is shown as trophies. An item brings its amount along with its
    // picture, while trophies need the separate text, such as "+20".
    const bool isItem = type == LevelRushTypes::SKU;
    _sku->node().setActive(isItem);
    _trophies->setActive(!isItem);
    if (isItem) {
        _sku->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    } else {
        _count->setText("+" + std::to_string(item.Amount));
    }
}

void LevelRushStageView::SetupReward(LevelRushTypes type, const SkuItem& item) {
    _reward->Show(type, item);
}

void LevelRushStageView::SetSelected(bool isSelected) {
    _selector->setActive(isSelected);
    glide::scale(node(), isSelected ? 1.08f : 1.f, 0.25f);
}

void LevelRushStageView::SetPassed(bool isPassed) {
    _overAllToon->setActive(isPassed);
}

ENGINE_DESCRIBE(LevelRushMainPopup) {
    FIELD(_timerText);
    FIELD(_infoText);
    FIELD(_playButton);
    FIELD(_mainSlider);
    FIELD(_stageViews);
    FIELD(_progressSpeed);
}

void LevelRushMainPopup::OnShowing(const LevelRushPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data || !data->Campaign || !data->Campaign->CurrentStage()) return;
    const LevelRushCampaign& campaign = *data->Campaign;
    // Fills in the clock at once, so no old text stands there until the first second has passed.
    UpdateEverySecond();
    // The number of views is fixed by the popup, the number of stages by the campaign. With 5
    // views and 3 stages the last two are hidden; stages beyond the last view aren't drawn.
    for (std::size_t i = 0; i < _stageViews.size(); ++i) {
        const bool isThere = i < campaign.Stages().size();
        _stageViews[i]->node().setActive(isThere);
        if (isThere) _stageViews[i]->SetupReward(campaign.Type(), campaign.Stages()[i].Reward);
    }
    // The cast drops a part of a minute, so a stage of 150 seconds is announced as 2 minutes.
    _infoText->setText(engine::formatShown(
        campaign.Type() == LevelRushTypes::TROPHY
            ? Localized("level_rush.trophy_info",
                        "Solve levels in {0} minutes to get more tournament trophies!")
            : Localized("level_rush.sku_info", "Solve levels in {0} minutes to get more rewards!"),
        {static_cast<int>(campaign.CurrentStage()->TimeForLevel.totalMinutes())}));
    _playButton->onClick.subscribe(whileShowing(), [this] {
        Hide(false);
        // Away from the farm the button just closes the popup.
        if (!IsOnFarm()) return;
        if (auto* farms = AM::Scene<Vistas::VistasSwitchController>()) farms->PlayGame();
    });

    // First what the player saw last, then how far he has come since.
    const auto placeOf = [](int stage) { return static_cast<float>(stage) + 0.5f; };
    const int now = campaign.CurrentStageIndex();
    // Less progress than was last seen means that the streak was lost in between, so the slide
    // starts from the first stage. Otherwise it starts where the player left it, but never beyond
    // the current stage, so the slider doesn't run backwards.
    const int before =
        campaign.Progress() < campaign.LastSeenProgress() ? 0 : std::min(campaign.LastSeenStageIndex(), now);
    MarkStageSelected(before);
    // Each stage is one unit wide and placeOf gives its middle: with 5 stages, index 2 lies at
    // 2.5, halfway along. The lower bound of 1 keeps the range from being empty.
    _mainSlider->setRange(0, static_cast<float>(std::max<std::size_t>(campaign.Stages().size(), 1)));
    _mainSlider->setValue(placeOf(before));
    // Despite its name, _progressSpeed is the time for one stage: at 0.4, moving on by two stages
    // takes 0.8 seconds.
    const float seconds = _progressSpeed * static_cast<float>(now - before);
    if (now != before) {
        glide::value<float>(
            *this, [this] { return _mainSlider->value(); },
            [this](float value) {
                _mainSlider->setValue(value);
                // Cutting off the fraction moves the mark when the slider crosses a stage's edge.
                // On the way from 0.5 to 2.5, stage 1 is marked at 1.0 and stage 2 at 2.0.
                MarkStageSelected(static_cast<int>(value));
            },
            placeOf(now), seconds)
            .delay(0.5f);
    }
    // Has to stay behind the reads of the last seen progress and stage above, or there would be
    // nothing left to slide. It doesn't wait for the slide, so closing early doesn't bring it
    // back. The popup data holds the campaign as const, hence the cast.
    const_cast<LevelRushCampaign&>(campaign).SetProgressViewed();
}

void LevelRushMainPopup::UpdateEverySecond() {
    const LevelRushPopupInData* data = Data();
    if (!data || !data->Campaign) return;
    const TimeSpan left = data->Campaign->TimeLeft();
    _timerText->setText(left > TimeSpan::zero() ? AppTools::GetLocalizedTimerString(left)
                                                : Localized("level_rush.finished", "Finished"));
}

// With index 2 of 5, stages 0 and 1 are passed, 2 is selected, and 3 and 4 are neither.
void LevelRushMainPopup::MarkStageSelected(int index) {
    for (std::size_t i = 0; i < _stageViews.size(); ++i) {
        _stageViews[i]->SetSelected(static_cast<int>(i) == index);
        _stageViews[i]->SetPassed(static_cast<int>(i) < index);
    }
}

// Only the address of the campaign is kept, so the campaign has to outlive the action and its
// popup.
LevelRushMainPopupAction::LevelRushMainPopupAction(const LevelRushCampaign& campaign,
                                                   const Tillwick::Placement* placement,
                                                   Tracking::FunnelPtr funnel)
    : PopupAction(Marrowtap::PopupID::level_rush_main_popup, LevelRushPopupInData{{}, &campaign}, placement,
                  std::move(funnel)) {}

void LevelRushMainPopupAction::OnPopupClosed(bool, const std::any&) {
    // The mark is cleared on closing, however the popup was closed: both arguments are ignored.
    LevelRushUnseen::Current().StageUnlocked = false;
}

// What it has paid --------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(LevelRushCompletePopup) {
    FIELD(_reward);
    FIELD(_collect);
    FIELD(_cups);
}

void LevelRushCompletePopup::OnShowing(const LevelRushPopupInData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The popup can be shown more than once, and a flag left from the last time would block
    // Collect.
    _isCollected = false;
    // Takes the trophies out of the store at once, so they aren't shown a second time. The member
    // keeps the number for FlyTrophies.
    _trophies = std::exchange(LevelRushUnseen::Current().Trophies, 0);
    // Trophies go first when both are waiting. The other branch shows just the first item of the
    // reward, though Collect sends off all that Take returns.
    if (_trophies > 0) {
        _reward->Show(LevelRushTypes::TROPHY, {SkuId::None, _trophies});
    } else {
        _reward->Show(LevelRushTypes::SKU, LevelRushUnseen::Current().Reward().FirstOrDefault());
    }
    _collect->onClick.subscribe(whileShowing(), [this] { Collect(); });
    constexpr double untilItGoes = 3;
    // Collects by itself if the player doesn't tap.
    delayedCall(untilItGoes, [this] { Collect(); });
}

void LevelRushCompletePopup::Collect() {
    // The tap and the delayed call both end up here. The first one through sets the flag, and a
    // call that comes after closing is turned away.
    if (!IsShowing() || _isCollected) return;
    _isCollected = true;
    FlyReward(LevelRushUnseen::Current().Take(), {.From = &_reward->node()});
    const float seconds = FlyTrophies();
    // The popup stays until the last cup has landed, since the cups belong to it. With nothing to
    // fly the time is 0 and it closes right away.
    seconds > 0 ? void(delayedCall(seconds, [this] { Hide(false); })) : void(Hide(false));
}

// To the button of the tournament that counts them: the player's own, or else his team's. Answers how long it takes.
float LevelRushCompletePopup::FlyTrophies() {
    const engine::Node* target = nullptr;
    for (const char* tournament : {"TlqTournaments", "TeamsTournaments"}) {
        const auto* button = LobbyIconsContainer::TryGetIconComponent<FeatureButtonView>(tournament);
        // The first button that is enabled wins, so the order of the names is the order of
        // preference.
        if (!target && button && button->Enabled()) target = &button->node();
    }
    if (!target) return 0;
    constexpr float flight = 0.7f, between = 0.12f;
    // A negative number is raised to 0 before the cast, which would otherwise make it huge. With 5
    // cups, 12 trophies send 5 and 3 trophies send 3.
    const std::size_t count = std::min(_cups.size(), static_cast<std::size_t>(std::max(_trophies, 0)));
    for (std::size_t i = 0; i < count; ++i) {
        engine::Node& cup = *_cups[i];
        const float delay = between * static_cast<float>(i);
        // An earlier flight leaves a cup shrunken and hidden at the target, so position, scale and
        // visibility are all set again.
        cup.setPosition(_reward->node().position());
        cup.setLocalScale({1, 1, 1});
        cup.setActive(true);
        glide::move(cup, target->position(), flight).ease(engine::Ease::InOutQuad).delay(delay);
        // The cup may be gone when its flight ends, so it is held by a reference that is tested.
        glide::scale(cup, {0.45f, 0.45f, 1}, flight).delay(delay).onComplete([cup = engine::Ref(&cup)] {
            if (cup) cup->setActive(false);
        });
    }
    // The last cup starts last: 5 cups take 0.7 + 4 * 0.12 = 1.18 seconds. Zero is handled apart,
    // because count - 1 would wrap around.
    return count == 0 ? 0 : flight + between * static_cast<float>(count - 1);
}

LevelRushCompletePopupAction::LevelRushCompletePopupAction(const LevelRushCampaign& campaign,
                                                           const Tillwick::Placement* placement,
                                                           Tracking::FunnelPtr funnel)
    : PopupAction(Marrowtap::PopupID::level_rush_complete_popup, LevelRushPopupInData{{}, &campaign},
                  placement, std::move(funnel)) {}

engine::Task<void> LevelRushCompletePopupAction::InvokeAsync(engine::CancelToken token) {
    const LevelRushUnseen& unseen = LevelRushUnseen::Current();
    // With neither a reward nor trophies waiting, the action is done at once and no empty popup
    // appears.
    if (unseen.Reward().IsEmpty() && unseen.Trophies == 0) return engine::doneTask();
    return PopupAction::InvokeAsync(std::move(token));
}

}  // namespace Kestrova::Tillwick::Presentation
