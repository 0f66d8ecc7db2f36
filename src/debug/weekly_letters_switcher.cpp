/*
 * Shows how many letters of a weekly campaign are collected, on a view that a click folds and
 * unfolds. The controller hides the view while there is no campaign, and asks for a fresh count
 * when it is created and when the feature changes.
 */
#include "debug/weekly_letters_switcher.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(WeeklyGameSwitcherView) {
    FIELD(_buttonSwitcher);
    FIELD(_buttonIconLoader);
    FIELD(_stateEffect);
    FIELD(_counterText);
}

void WeeklyGameSwitcherView::created() {
    _buttonSwitcher->onClick.subscribe(life(), [this] { Switcher(); });
}

void WeeklyGameSwitcherView::SetState(bool isUnfolded) {
    _state = isUnfolded;
    _stateEffect->Play(isUnfolded);
}

ENGINE_DESCRIBE(WeeklyBonusGameSwitcherController) {
    FIELD(_view);
    FIELD(_weeklyItemTransform);
}

void WeeklyBonusGameSwitcherController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    LoadLetterBackground();
    UpdateCounter({}, 0, 0);
}

void WeeklyBonusGameSwitcherController::UpdateState() {
    View()->node().setActive(Campaign() != nullptr);
}

void WeeklyBonusGameSwitcherController::OnFeatureChanged() {
    UpdateState();
    UpdateCounter({}, 0, 0);
}

void WeeklyBonusGameSwitcherController::UpdateCounter(const SkuItem& item, float delay, int amount) {
    // Comes before the checks, so the view unfolds even when the counter's text is left as it is.
    View()->SetState(true);
    // Campaign() is null without a feature, so this check covers Feature() too.
    if (!Campaign() || Feature()->IsLetterItemAvailable(static_cast<int>(item.Amount))) return;
    delayedCall(delay, [this, amount] {
        // The campaign may have ended during the delay. With 4 collected, an amount of 1 and 7 to
        // collect, the text is 5/7.
        if (!Campaign()) return;
        View()->SetCounter(std::to_string(Feature()->CollectedCount() + amount) + "/" +
                           std::to_string(Campaign()->LettersToCollect().size()));
    });
}

void WeeklyBonusGameSwitcherController::LoadLetterBackground() {
    constexpr int first = 1;
    const auto* letter = Campaign() ? Feature()->TryGetLetterItemById(first) : nullptr;
    if (letter && !letter->li.empty()) View()->SetIcon(letter->li);
}

}  // namespace Kestrova::Tillwick::Presentation
