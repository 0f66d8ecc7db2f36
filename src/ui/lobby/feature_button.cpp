/*
 * Drives the view of one lobby button: its texts, badges, lock and tooltip. Most parts are
 * optional and are passed over when absent. Changes that matter to the surrounding column raise
 * LookChanged, which makes it arrange its buttons again. An open tooltip is tied to _pendingHide,
 * the delayed call that closes it.
 */
#include "ui/api/feature_button.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/scene/links.h"
#include "features/api/app_tools.h"
#include "ui/api/timer_texts.h"
#include "ui/api/tooltips.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(BaseBottomButton) {}

namespace Presentation {

ENGINE_DESCRIBE(FeatureButtonView) {
    OPTIONAL(_view);
    OPTIONAL(_canvas);
    FIELD(_button);
    OPTIONAL(_grayButton);
    OPTIONAL(_tooltipButton);
    OPTIONAL(_image);
    OPTIONAL(_textPlate);
    OPTIONAL(_newBadge);
    OPTIONAL(_notificationBadge);
    OPTIONAL(_tooltip);
    OPTIONAL(_tooltipTail);
    OPTIONAL(_text);
    OPTIONAL(_name);
    OPTIONAL(_notificationCount);
    OPTIONAL(_progress);
    OPTIONAL(_tooltipText);
    OPTIONAL(_localizedTooltip);
    OPTIONAL(_offlineView);
    FIELD(_hideTooltipDelay);
}

void FeatureButtonView::created() {
    _button->onClick.subscribe(life(), [this] { OnClick(); });
    // The gray button is shown while the feature is locked, so a tap on it explains instead of
    // opening.
    if (_grayButton) _grayButton->onClick.subscribe(life(), [this] { SetTooltipActive(true); });
    if (_tooltipButton) _tooltipButton->onClick.subscribe(life(), [this] { HideTooltip(); });
}

void FeatureButtonView::started() {
    // A tooltip opened before the start has a hide pending and must stay.
    if (!_pendingHide.isRunning()) SetTooltipActive(false);
}

void FeatureButtonView::update() {
    if (!_pendingHide.isRunning()) return;
    const auto& touches = engine::Input::current().touches();
    // A new touch anywhere closes the tooltip, not only one on it.
    if (!touches.empty() && touches.front().phase == engine::TouchPhase::Began) HideTooltip();
}

void FeatureButtonView::SetEnabled(bool enabled) {
    // An unchanged state returns before the event, which spares the column an arrangement.
    if (Enabled() == enabled) return;
    View().setActive(enabled);
    LookChanged.raise();
}

void FeatureButtonView::SetSprite(engine::AssetPtr<engine::Sprite> sprite) {
    if (_image) _image->setSprite(std::move(sprite));
}

void FeatureButtonView::SetText(const std::string& text) {
    SetLocalizedText(_text.get(), text);
    UISafeTool::SetSceneNodeActive(_textPlate, !text.empty());
    // Has to follow the switching of the plate, as the name's place depends on it.
    PlaceName();
}

void FeatureButtonView::SetTimer(engine::TimeSpan left) {
    // Time that is up gives an empty text, which hides the plate as well.
    SetText(left > engine::TimeSpan::zero() ? AppTools::GetLocalizedTimerString(left) : "");
}

void FeatureButtonView::SetProgress(float share) {
    // The right anchor is the share: 0.25 fills the left quarter. Values outside 0 to 1 are cut
    // off.
    if (_progress) _progress->setAnchors({0, 0}, {std::clamp(share, 0.f, 1.f), 1});
}

void FeatureButtonView::SetNotificationBadgeActive(bool isShown) {
    if (!_notificationBadge || _notificationBadge->isSelfActive() == isShown) return;
    _notificationBadge->setActive(isShown);
    // Reached only when the badge goes from hidden to shown, so a repeated call doesn't ask for a
    // reaction again.
    if (isShown) OnNeedUserReaction();
    LookChanged.raise();
}

void FeatureButtonView::SetBadge(int count) {
    if (_notificationCount) _notificationCount->setText(std::to_string(count));
    SetNotificationBadgeActive(count > 0);
}

void FeatureButtonView::SetNewBadgeActive(bool isShown) {
    UISafeTool::SetSceneNodeActive(_newBadge, isShown);
}

void FeatureButtonView::SetOffline(bool isOffline) {
    if (_offlineView) _offlineView->SetOffline(isOffline);
}

// Locking also takes away the new badge. Unlocking leaves that badge alone and turns the localized
// tooltip on.
void FeatureButtonView::SetLocked(bool isLocked) {
    _button->setInteractable(!isLocked);
    if (_grayButton) _grayButton->node().setActive(isLocked);
    isLocked ? SetNewBadgeActive(false) : SetTooltipLocalized(true);
}

void FeatureButtonView::SetNameActive(bool isShown) {
    if (_name) _name->node().setActive(isShown);
    PlaceName();
}

void FeatureButtonView::PlaceName() {
    if (!_name || !_textPlate) return;
    engine::RectTransform& name = *_name->node().rectangle();
    // Remembered once, before the name is first moved, because afterwards the original place
    // couldn't be read from it.
    if (!_belowPlate) _belowPlate = name.anchoredPosition();
    // Puts the name's upper edge at that of the hidden plate. With a plate top of 40, a name
    // height of 50 and a pivot of 0.5, y becomes 40 - 25 = 15.
    const float top = _textPlate->rectangle()->offsetMax().y - name.rect().height * (1 - name.pivot().y);
    name.setAnchoredPosition({_belowPlate->x, _textPlate->isSelfActive() ? _belowPlate->y : top});
}

void FeatureButtonView::SetTooltipText(const std::string& text) {
    SetLocalizedText(_tooltipText.get(), text);
}

void FeatureButtonView::SetTooltipLocalized(bool isOn) {
    if (_localizedTooltip) _localizedTooltip->setEnabled(isOn);
}

void FeatureButtonView::SetTooltipActive(bool isOpen) {
    if (isOpen) TooltipShow.raise();
    UISafeTool::SetSceneNodeActive(_tooltip, isOpen);
    if (!isOpen) return;
    // Comes after switching the tooltip on, so the bubble is measured while active.
    if (_tooltip) KeepBubbleOnScreen(*_tooltip, _tooltipTail.get());
    // Opening again restarts the delay; otherwise the earlier call would close the tooltip too
    // soon.
    stopRoutine(_pendingHide);
    _pendingHide = delayedCall(_hideTooltipDelay, [this] { HideTooltip(); });
}

// Stops the pending call first, so update() no longer takes the tooltip for open.
void FeatureButtonView::HideTooltip() {
    stopRoutine(_pendingHide);
    SetTooltipActive(false);
}

void FeatureButtonView::SetTutorialView() {
    if (!_canvas) return;
    // Kept for SetNormalView, which falls back to "Lobby UI" when no name was stored.
    _baseLayerName = _canvas->sortingLayer();
    _canvas->setSortingLayer("OverAll");
    _canvas->setOverridesSorting(true);
}

void FeatureButtonView::SetNormalView() {
    if (!_canvas) return;
    _canvas->setSortingLayer(_baseLayerName.empty() ? "Lobby UI" : _baseLayerName);
    _canvas->setOverridesSorting(false);
}

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
