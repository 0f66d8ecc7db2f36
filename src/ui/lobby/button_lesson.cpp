/*
 * A popup that points at a lobby button, following it every frame, and keeps the button's column
 * open meanwhile.
 */
#include "ui/api/button_lesson.h"

#include "ui/lobby/feature_button_column.h"

namespace Kestrova::Tillwick::Presentation {

void ButtonLesson::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Open, unlike Unfold, sends no click event. It comes before Follow, as the button may be
    // folded away.
    if (auto* column = ColumnOfButton()) column->Open();
    Follow();
}

void ButtonLesson::OnHiding() {
    if (auto* column = ColumnOfButton()) column->Fold();
    GenericPopup::OnHiding();
}

void ButtonLesson::update() {
    GenericPopup::update();
    Follow();
}

void ButtonLesson::Follow() {
    if (const engine::Node* button = TaughtButton()) PointAt(button->position());
}

// Null without a button, or for one outside a column.
FeatureButtonColumn* ButtonLesson::ColumnOfButton() {
    const engine::Node* button = TaughtButton();
    return button ? button->getInParents<FeatureButtonColumn>() : nullptr;
}

}  // namespace Kestrova::Tillwick::Presentation
