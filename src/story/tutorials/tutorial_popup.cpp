/*
 * Shows the shade, the text box and the pointing hand of a tutorial, each switched by its own
 * methods. ShowArrow keeps a function that tells the place, and update asks it again each time, so
 * the hand follows its target. HideArrow empties that function, which ends the following. Hiding
 * the popup takes away the arrow, the action blocker and the trigger button before the base class
 * does its part.
 */
#include "story/tutorials/tutorial_popup.h"

#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(TutorialPopup) {
    FIELD(FadeFullGO);
    FIELD(ActionBlockerGO);
    FIELD(TriggerButton);
    FIELD(textObject);
    FIELD(TutorialWindowTransfrom);
    FIELD(TutorialDescriptionText);
    FIELD(ArrowGO);
    FIELD(_hand);
}

void TutorialPopup::ShowArrow(std::function<engine::Vec3()> place, Direction direction, float offset) {
    if (direction == Direction::None) {
        const engine::Vec3 position = place();
        const engine::Vec2 screen = engine::Screen::current().size();
        const engine::Vec2 share{position.x / screen.x, position.y / screen.y};
        // The upper half of the screen gives Up; below it the larger share decides. On a screen of
        // 1000 by 2000, the place (800, 600) has shares 0.8 and 0.3 and gives Right, while (800,
        // 1500) gives Up. The offset passed in is dropped in this case.
        direction = share.y > 0.5f ? Direction::Up : share.x > share.y ? Direction::Right : Direction::Left;
        offset = 0;
    }
    float turn = 0;
    // These values stay as they are for Down: no turn, and the offset goes up from the place. The
    // others turn the arrow and move it against their direction, so Right with an offset of 50
    // puts it 50 to the left.
    engine::Vec3 away{0, 1, 0};
    if (direction == Direction::Up) turn = 180, away = {0, -1, 0};
    if (direction == Direction::Right) turn = 90, away = {-1, 0, 0};
    if (direction == Direction::Left) turn = -90, away = {1, 0, 0};
    ArrowGO->setActive(true);
    // The offset is kept together with the place, so that update adds it again each time.
    _arrowPlace = [place = std::move(place), away = away * offset] { return place() + away; };
    ArrowGO->setPosition(_arrowPlace());
    ArrowGO->setLocalEuler({0, 0, turn});

    constexpr float step = 46, seconds = 0.45f;
    _beckon.kill();
    // The old swing may have stopped halfway; without this the new one would start from there and
    // swing around the wrong point.
    _hand->setLocalPosition({});
    _beckon = glide::moveLocal(*_hand, {0, step, 0}, seconds).ease(engine::Ease::InOutSine);
    // Goes 46 units out in 0.45 seconds and back again without end, on unscaled time, so that it
    // doesn't depend on the speed of the game.
    _beckon.loops(-1, engine::LoopType::Yoyo).unscaled();
}

void TutorialPopup::update() {
    GenericPopup::update();
    if (_arrowPlace) ArrowGO->setPosition(_arrowPlace());
}

void TutorialPopup::HideArrow() {
    _beckon.kill();
    _arrowPlace = nullptr;
    ArrowGO->setActive(false);
}

void TutorialPopup::SetShaded(bool isShaded) {
    FadeFullGO->setActive(isShaded);
}

void TutorialPopup::SetTutorialTextInfo(const std::string& tutorialText, float tutorialBoxY) {
    textObject->setActive(true);
    SetLocalizedText(TutorialDescriptionText.get(), tutorialText);
    // Only the height changes; the box keeps its place from left to right.
    TutorialWindowTransfrom->setAnchoredPosition(
        {TutorialWindowTransfrom->anchoredPosition().x, tutorialBoxY});
    // Stopped before the scale is set, or an earlier tween that still runs would overwrite it.
    _textTween.kill();
    engine::Node& box = TutorialWindowTransfrom->node();
    box.setLocalScale({0.8f, 0.8f, 1});
    _textTween = glide::scale(box, 1, 0.25f).ease(engine::Ease::OutBack);
}

void TutorialPopup::ChangeTextBlockStatus(bool isOn) {
    textObject->setActive(isOn);
}

void TutorialPopup::TurnOnActionBlocker(bool isOn) {
    ActionBlockerGO->setActive(isOn);
}

void TutorialPopup::TurnOnScreenTriggerButton(bool isOn) {
    TriggerButton->node().setActive(isOn);
}

void TutorialPopup::OnHiding() {
    HideArrow();
    TurnOnActionBlocker(false);
    TurnOnScreenTriggerButton(false);
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Tillwick
