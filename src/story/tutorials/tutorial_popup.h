#pragma once

#include <functional>
#include <string>

#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick {

// What tutorials are shown with over the farm: a shade, a box with a text, and a hand that points at something. What the
// player shall touch is lifted above it. Tutorials open it, fill it step by step and close it.
class TutorialPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(TutorialPopup, Marrowtap::APopup)

public:
    ENGINE_MEMBER_ENUM(Direction, int, None, Up, Down, Right, Left)

    // The hand points there from the other side, `offset` away, and goes along: the place moves when a phone is turned.
    // Without a direction it comes from the middle of the screen.
    void ShowArrow(std::function<engine::Vec3()> place, Direction direction, float offset = 0);
    void HideArrow();
    void SetShaded(bool isShaded);
    // Already in the player's language; `tutorialBoxY` is the lower edge of the box, from the middle of the screen.
    void SetTutorialTextInfo(const std::string& tutorialText, float tutorialBoxY);
    void ChangeTextBlockStatus(bool isOn);
    // Stops the finger everywhere but on what is lifted.
    void TurnOnActionBlocker(bool isOn);
    // Covers the screen: a tap anywhere ends the step.
    void TurnOnScreenTriggerButton(bool isOn);
    engine::Button& ScreenTriggerButton() const { return *TriggerButton; }
    void update() override;

protected:
    void OnHiding() override;

private:
    engine::Ref<engine::Node> FadeFullGO, ActionBlockerGO, textObject;
    engine::Ref<engine::Button> TriggerButton;
    engine::Ref<engine::RectTransform> TutorialWindowTransfrom;
    engine::Ref<engine::Text> TutorialDescriptionText;
    engine::Ref<engine::Node> ArrowGO, _hand;
    std::function<engine::Vec3()> _arrowPlace;  // while there is an arrow
    engine::Tween _beckon, _textTween;
};

}  // namespace Kestrova::Tillwick
