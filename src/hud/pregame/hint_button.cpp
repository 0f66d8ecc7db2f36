/*
 * Draws a booster button before a level and the tooltip that points at it. SetAmount is the
 * centre: it takes the amount, the end of unlimited use and the highlight, and sets the images,
 * texts and signs from them. While unlimited use lasts, a routine renews the remaining time, and
 * at the end it drops the pick in the booster controller and calls SetAmount again without a time.
 * The tooltip places itself by SKU and animates when its visibility changes.
 */
#include "hud/pregame/hint_button.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "hud/pregame/pre_game_booster_controller.h"
#include "ui/api/localization.h"
#include "ui/api/timer_texts.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova {

using Tillwick::Presentation::UISafeTool::SetSceneNodeActive;

ENGINE_DESCRIBE(HintButton) {
    FIELD(Sku);
    FIELD(SkuUnlimited);
    FIELD(_frameImage);
    FIELD(amountImage);
    FIELD(_blueFrame);
    FIELD(_greenFrame);
    FIELD(_greenSprite);
    FIELD(_blueSprite);
    FIELD(mainButton);
    FIELD(_infinityTimeSign);
    FIELD(_plusSign);
    OPTIONAL(blockImage);
    FIELD(_timeFrame);
    FIELD(v_checkmark);
    FIELD(amountText);
    FIELD(_timeText);
    FIELD(_onPurchasedEffect);
}

namespace {

void SetSprite(const engine::Ref<engine::Image>& image, const engine::AssetPtr<engine::Sprite>& sprite) {
    // A missing sprite leaves the former one in place.
    if (image && sprite) image->setSprite(sprite);
}

}  // namespace

void HintButton::SetLocked(bool locked) {
    SetSceneNodeActive(blockImage, locked);
    mainButton->setInteractable(!locked);
    amountImage->setEnabled(!locked);
    // Hidden in both cases: unlocking does not bring the check mark back, the next SetAmount does.
    SetSceneNodeActive(v_checkmark, false);
}

void HintButton::SetAmount(std::int64_t amount, engine::DateTime unlimitedUntil, bool highlighted) {
    // Joins amount and time into one value to notice a change. It uses the amount before the cap,
    // so going from 120 to 100 sets Updated although both count as 99. A new highlight alone does
    // not.
    const std::int64_t state = amount ^ unlimitedUntil.ticks();
    if (std::exchange(_stateHash, state) != state) Updated = true;
    _amount = std::min<std::int64_t>(amount, 99);
    const bool isUnlimited = engine::utcNow() < unlimitedUntil;
    const bool hasAny = _amount > 0;
    // Stops the former countdown before another may start, so that two routines do not write the
    // same text.
    stopRoutine(_countdown);
    if (isUnlimited) {
        _timer = unlimitedUntil;
        // On an inactive node no countdown starts; the time is then written after a later
        // SetAmount on an active one.
        if (isActive()) _countdown = startRoutine(CountDown());
    } else {
        // Without unlimited use this makes the button tappable again, so SetLocked(true) has to
        // come after SetAmount to last.
        mainButton->setInteractable(true);
    }
    // An amount of 3 without a time shows "3" on blue sprites. Highlighted, the check mark
    // replaces the number and both sprites turn green. An amount of 0 shows the plus sign on a
    // green badge in a blue frame, highlighted or not.
    SetSceneNodeActive(_infinityTimeSign, isUnlimited && !highlighted);
    SetSceneNodeActive(_timeFrame, isUnlimited);
    SetSceneNodeActive(_plusSign, !isUnlimited && !hasAny);
    SetSceneNodeActive(v_checkmark, highlighted && (isUnlimited || hasAny));
    amountText->setText(!isUnlimited && hasAny ? std::to_string(_amount) : "");
    amountText->node().setActive(!isUnlimited && hasAny && !highlighted);
    const bool isChosen = highlighted && (isUnlimited || hasAny);
    SetSprite(_frameImage, isChosen ? _greenFrame : _blueFrame);
    SetSprite(amountImage, isChosen || (!isUnlimited && !hasAny) ? _greenSprite : _blueSprite);
}

engine::Routine HintButton::CountDown() {
    for (;;) {
        // Measured against the clock in each round, so late wake-ups do not add up to an error.
        const engine::TimeSpan left = _timer - engine::utcNow();
        if (left <= engine::TimeSpan()) break;
        _timeText->setText(AppTools::GetLocalizedTimerString(left));
        co_await engine::waitSeconds(1);
    }
    using TillwickShared::Controllers::PreGameBoosters::PreGameBoosterController;
    // The time has run out, so the choice is withdrawn even if the player still has single pieces;
    // he has to tap again to use one.
    if (auto* boosters = Tillwick::AM::Find<PreGameBoosterController>())
        boosters->PreGameBoostersPick(Sku, false);
    Picked = false;
    // Cleared before SetAmount, which stops the routine in _countdown: that would be this one,
    // still running.
    _countdown = {};
    SetAmount(_amount, engine::DateTime::min(), false);
    const engine::Node* row = node().parent();
    auto* tooltip = row ? row->getInChildren<Tillwick::Presentation::PreGameHintsTooltipView>(true) : nullptr;
    // With pieces left the tooltip stays, as there is still something to choose.
    if (_amount == 0 && tooltip) tooltip->HideTooltip();
}

void HintButton::PurchaseAnimationPlay() {
    _onPurchasedEffect->Play();
}

}  // namespace Kestrova

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(PreGameHintsTooltipView) {
    FIELD(_tooltipRect);
    FIELD(_tooltipTextR);
    FIELD(_tooltipTextL);
}

void PreGameHintsTooltipView::ShowTooltip(SkuId sku, const std::string& defaultText, const std::string& key) {
    constexpr std::pair<SkuId, float> places[] = {{SkuId::Ant, -94},
                                                  {SkuId::Pecker, -280},
                                                  {SkuId::PreGameMagicWand, 278},
                                                  {SkuId::PreGameFireworks, 92}};
    const auto place = std::ranges::find(places, sku, &std::pair<SkuId, float>::first);
    // An SKU without a place changes nothing, and a tooltip that is already visible stays as it
    // is.
    if (place == std::end(places)) return;
    if (auto* rectangle = _tooltipRect->rectangle()) {
        rectangle->setAnchoredPosition({place->second, rectangle->anchoredPosition().y});
    }
    // Pecker at -280 uses _tooltipTextR and PreGameMagicWand at 278 uses _tooltipTextL. The parent
    // of the other text is switched off.
    const bool pointsRight = place->second < 0;
    for (const auto& [text, isShown] :
         {std::pair(_tooltipTextR, pointsRight), std::pair(_tooltipTextL, !pointsRight)}) {
        if (!text) continue;
        if (text->node().parent()) text->node().parent()->setActive(isShown);
        if (isShown) text->setText(Localized(key, defaultText));
    }
    Show(true);
}

void PreGameHintsTooltipView::Show(bool visible) {
    // Without a change nothing is animated: a visible tooltip just moves to another booster, and
    // hiding a hidden one does nothing.
    if (std::exchange(_visible, visible) == visible) return;
    constexpr float grow = 0.24f, settle = 0.16f;
    // An animation still running would work against the new one on the same scale.
    _scaling.kill();
    engine::Sequence scaling = engine::glide::sequence();
    // Showing grows to 1.1 in 0.24 seconds and settles at 1 in 0.16. Hiding swells to 1.1 in 0.16
    // and shrinks to 0 in 0.24, so both take 0.4 seconds.
    scaling.append(engine::glide::scale(*_tooltipRect, 1.1f, visible ? grow : settle));
    scaling.append(engine::glide::scale(*_tooltipRect, visible ? 1.0f : 0.0f, visible ? settle : grow));
    _scaling = scaling;
}

}  // namespace Kestrova::Tillwick::Presentation
