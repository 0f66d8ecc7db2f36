/*
 * Folds a panel of buttons up and down from a toggle, where on means folded. started() sets the
 * first state and then listens to the toggle and the buttons. After that a change of the toggle
 * runs Play(bool), while Play() without a direction refits the panel to the entries now shown.
 * _isFolded carries the state between the two.
 */
#include "ui/effects/toggle_dropdown_effect.h"

#include "core/api/analytics_event.h"
#include "effects/bool_effect_variants.h"
#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/toggle.h"
#include "host/api/event.h"
#include "ui/api/base_lobby_button_controller.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(ToggleDropdownEffect) {
    FIELD(_currentInitState);
    FIELD(_toggle);
    FIELD(_OnSprite);
    FIELD(_OffSprite);
    OPTIONAL(_targetImage);
    FIELD(_glowEffect);
    FIELD(_hideUpEffect);
    FIELD(_dropDownEffect);
    FIELD(_panelRect);
    FIELD(ButtonsHandler);
}

void ToggleDropdownEffect::started() {
    // The state is set before the toggle is listened to, so setOn cannot run Play(bool) from here
    // and report a click.
    TakeInitialState();
    _toggle->onChanged.subscribe(life(), [this](bool isOn) { Play(isOn); });
    FindButtons();
    ListenToButtons();
}

void ToggleDropdownEffect::TakeInitialState() {
    _isFolded = _currentInitState == InitStates::closed;
    _toggle->setOn(_isFolded);
    ShowSprite(_isFolded ? _OnSprite : _OffSprite);
    const float height = _isFolded ? _panelRect->height() : 0;
    _dropDownEffect->Play(engine::Vec3{0, height, 0}, true);
    if (!_isFolded) Glow(false);
}

void ToggleDropdownEffect::FindButtons() {
    ButtonsInGrid.clear();
    for (Button* button : ButtonsHandler->getAllInChildren<Button>()) ButtonsInGrid.emplace_back(button);
    activatedObjectList = static_cast<int>(ButtonsInGrid.size());
}

void ToggleDropdownEffect::enabled() {
    Glow(false);
    ListenToButtons();
}

// The subscriptions last while the effect is enabled, so enabled() makes them again; started()
// calls this too, as the list is empty before FindButtons.
void ToggleDropdownEffect::ListenToButtons() {
    for (const engine::Ref<Button>& button : ButtonsInGrid) {
        if (!button) continue;
        button->onNeedUserReaction.subscribe(whileEnabled(), [this] {
            if (activatedObjectList >= 2) Glow(true);
        });
    }
}

void ToggleDropdownEffect::Glow(bool on) const {
    _glowEffect->Play(on);
}

void ToggleDropdownEffect::ShowSprite(const engine::AssetPtr<engine::Sprite>& sprite) const {
    if (_targetImage) _targetImage->setSprite(sprite);
}

// A panel 500 high with a sprite 80 high moves by 420, which leaves 80 in view. Without a sprite
// the whole height is used.
void ToggleDropdownEffect::FoldUp(bool atOnce) const {
    const float toggleHeight = _OnSprite ? _OnSprite->part().height : 0;
    _hideUpEffect->Play(engine::Vec3{0, _panelRect->height() - toggleHeight, 0}, atOnce);
}

void ToggleDropdownEffect::Play() {
    BaseEffect::Play();
    if (_isFolded) FoldUp(true);
    int shown = 0;
    for (const engine::Node* entry : _panelRect->node().children()) shown += entry->isActive();
    // The toggle works from two shown entries on and is locked with one. With none it stays as it
    // was.
    if (shown > 0 && _toggle->interactable() != (shown > 1)) _toggle->setInteractable(shown > 1);
}

void ToggleDropdownEffect::Play(bool forward) {
    Glow(forward);
    _isFolded = forward;
    ShowSprite(forward ? _OnSprite : _OffSprite);
    if (forward) return FoldUp(false);
    PlayIfSet(_dropDownEffect);
    Event("drop_down_button_clicked").Send();
}

}  // namespace Kestrova::Tillwick
