/*
 * Keeps a control's looks in step with its state: pointer events move the face down and up, and
 * the switch swaps the materials of the graphics below it. show brings both up to date, with pale_
 * holding what must be put back.
 */
#include "engine/ui/control.h"

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas_group.h"

namespace engine {

ENGINE_DESCRIBE(Control) {
    FIELD_AS(interactable_, "interactable");
    OPTIONAL_AS(face_, "face");
    FIELD_AS(pressedShift_, "pressedShift");
    FIELD_AS(offMaterial_, "offMaterial");
    OPERATION(setInteractable);
}

void Control::setInteractable(bool on) {
    if (interactable_ == on) return;
    interactable_ = on;
    if (!on) isHeld_ = false;
    if (isActive()) show();
}

bool Control::isInteractable() const {
    return interactable_ && isActive() && CanvasGroup::at(node()).interactable;
}

Image* Control::image() const {
    return node().getInChildren<Image>(true);
}

void Control::enabled() {
    show();
}

void Control::disabled() {
    isHeld_ = false;
    moveFace(false);
    // Jumps to the end of the bounce, so the face isn't left halfway.
    movement_.complete();
}

void Control::show() {
    moveFace(isHeld_);
    // pale_ is empty while the normal materials are on, so equality means that the looks already
    // match the switch.
    if (interactable_ == pale_.empty()) return;
    if (interactable_) {
        for (const auto& [graphic, material] : pale_) {
            // A graphic that was given another material in the meantime keeps it.
            if (graphic && graphic->material() == offMaterial_.get()) graphic->setMaterial(material);
        }
        pale_.clear();
    } else if (offMaterial_) {
        for (Graphic* graphic : node().getAllInChildren<Graphic>(true)) {
            pale_.emplace_back(graphic, graphic->material());
            graphic->setMaterial(offMaterial_);
        }
    }
}

void Control::moveFace(bool down) {
    if (!face_ || down == isFaceDown_) return;
    // Read only at rest, as a press during the bounce would take a passing height for the resting
    // one.
    if (!movement_.isActive() && down) faceHeight_ = face_->anchoredPosition().y;
    isFaceDown_ = down;
    movement_.kill();
    movement_ = down ? glide::moveAnchoredY(*face_, faceHeight_ - pressedShift_, 0.05f)
                     : glide::moveAnchoredY(*face_, faceHeight_, 0.25f).ease(Ease::OutBack, 3);
    movement_.unscaled();
}

void Control::pointerDown(const PointerEvent& event) {
    if (!isInteractable()) return;
    isHeld_ = true;
    moveFace(true);
}

void Control::pointerUp(const PointerEvent& event) {
    isHeld_ = false;
    moveFace(false);
}

void Control::pointerEnter(const PointerEvent& event) {
    // A finger that slid off while holding and comes back presses the face down again.
    if (isHeld_) moveFace(true);
}

void Control::pointerExit(const PointerEvent& event) {
    moveFace(false);
}

}  // namespace engine
