/*
 * Passes the presses of two buttons on as events and puts the question into its label.
 */
#include "teams/info/confirmation_view.h"

#include "engine/base/type_builder.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamsConfirmationPopupView) {
    FIELD(_description);
    FIELD(_yesButton);
    FIELD(_noButton);
}

void TeamsConfirmationPopupView::created() {
    // Either button may be unset; its event is then not raised from here.
    if (_yesButton) _yesButton->onClick.subscribe(life(), [this] { YesClick.raise(); });
    if (_noButton) _noButton->onClick.subscribe(life(), [this] { NoClick.raise(); });
}

void TeamsConfirmationPopupView::SetText(const std::string& text) {
    SetLocalizedText(_description.get(), text);
}

}  // namespace Kestrova::Tillwick::Presentation
