/*
 * Lets the player ask for another look of a thing on the farm, by touching it or by tapping its
 * button. Both ways pass through IsBlocked() and end in the subclass's Click(), which raises an
 * event on the shared All() for the controller to pick up. A touch is first handed to the topmost
 * of the overlapping handlers. The colliders follow two flags, enabled and faded, which
 * SetIsEnabled() and SetIsFaded() set on their own.
 */
#include "vistas/scene/change_choice_handler.h"

#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/input/input_module.h"
#include "engine/ui/button.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "story/api/tutorials.h"
#include "ui/api/popup.h"
#include "vistas/ui/change_choice_controller.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::IsStoryTold;

ENGINE_DESCRIBE(RechoiceHandler) {
    FIELD(multilayer);
    FIELD(layerGroup);
    FIELD(layer);
    FIELD(colliders);
}

void RechoiceHandler::created() {
    UpdateColliders();
    auto* button = node().get<engine::Button>();
    if (!button) return;
    button->onClick.subscribe(life(), [this] {
        if (!IsBlocked(engine::Input::current().pointerPosition())) Click(true);
    });
    // Without a display in the scene the button stays visible.
    const auto followDisplay = [this] {
        const auto* display = AM::Scene<UIVistasHUD>();
        node().setActive(!display || display->IsShown());
    };
    life().add(Messaging::Messenger::Default().Register<Tillwick::LobbyUIVisibilityChangedMessage>(
        [followDisplay](const auto&) { followDisplay(); }));
    // The message only tells of changes, so the state at the start has to be read here.
    followDisplay();
}

void RechoiceHandler::SetIsEnabled(bool isEnabled) {
    _isEnabled = isEnabled;
    UpdateColliders();
}

void RechoiceHandler::SetIsFaded(bool isFaded) {
    _isFaded = isFaded;
    UpdateColliders();
}

// Both flags must allow it: something enabled but faded away can't be touched, and unfading alone
// doesn't enable it.
void RechoiceHandler::UpdateColliders() {
    for (const auto& collider : colliders) {
        if (collider) collider->setEnabled(_isEnabled && !_isFaded);
    }
}

void RechoiceHandler::pointerDown(const engine::PointerEvent& event) {
    RechoiceHandler* top = this;
    if (multilayer) {
        for (engine::Collider* collider : engine::collidersAt(event.worldPosition().xy())) {
            // Pairs compare the group first, then the layer: (1, 0) beats (0, 9). On a tie the one
            // found earlier stays, beginning with this one.
            auto* other = collider->node().get<RechoiceHandler>();
            if (other && std::pair(other->layerGroup, other->layer) > std::pair(top->layerGroup, top->layer))
                top = other;
        }
    }
    const auto& touches = engine::Input::current().touches();
    const bool isNewTap = touches.size() == 1 && touches.front().phase == engine::TouchPhase::Began;
    // The topmost one is asked, not this one, because what counts as a harmless popup depends on
    // its class.
    if (isNewTap && !top->IsBlocked(event.position)) top->Click(false);
}

bool RechoiceHandler::IsBlocked(engine::Vec2 screenPoint) const {
    const auto* controller = AM::Scene<ChangeChoiceController>();
    // Comes first, so that it overrides interface hits, stories and popups alike.
    if (controller && controller->ForceEnableRechoice) return false;
    if (!engine::uiHits(screenPoint).empty() || IsStoryTold()) return true;
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const Marrowtap::APopup* top = popups ? popups->ActivePopup() : nullptr;
    // A harmless popup blocks too as soon as a second one is open with it.
    return top && !(popups->ActivePopupsCount() == 1 && IsHarmless(top->ID()));
}

ENGINE_DESCRIBE(ChangeChoiceHandler) {
    FIELD(_rechoiceTaskID);
}

void ChangeChoiceHandler::Click(bool isButton) {
    const std::string id = isButton ? node().name() : _rechoiceTaskID;
    if (!id.empty()) All().OnClick.raise(id, isButton);
}

ENGINE_DESCRIBE(CustomChoiceData) {
    FIELD(changeCoinCost);
    FIELD(changeCoinCostFromConfig);
    FIELD(initialCoinCost);
    FIELD(ordinal);
    FIELD(choiceId);
    FIELD(groupName);
    FIELD(name);
    FIELD(taskName);
    FIELD(isAdsRewarded);
    FIELD(imageColor);
    FIELD(icon);
}
ENGINE_DESCRIBE(ChangeChoiceCustomTaskHandler) {
    FIELD(_customChoices);
    FIELD(_customChoicesCameraSettings);
}

void ChangeChoiceCustomTaskHandler::Click(bool isButton) {
    if (!_customChoices.empty() && !_customChoices.front().taskName.empty())
        All().OnClickCustomTask.raise(*this, isButton);
}

}  // namespace Kestrova::Vistas
