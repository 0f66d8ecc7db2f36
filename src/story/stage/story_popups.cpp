/*
 * Fills a pop-up with what a story asks and turns the player's reaction into an answer. Opening it
 * writes the question into the texts and, if there is one, the input field. The buttons and the
 * submit key lead to the same method, which packs the answer and closes the pop-up with it.
 */
#include "story/stage/story_popups.h"

#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/scene/links.h"

namespace Kestrova::Novel {

ENGINE_DESCRIBE(UserInputPopup) {
    OPTIONAL(input);
    OPTIONAL(header);
    FIELD(submitButtonText);
    // The optional parts are tested before use; submitButtonText is not, so it must be linked.
    OPTIONAL(submitButtonText2);
    OPERATION(Button1Clicked);
    OPERATION(Button2Clicked);
}

void UserInputPopup::OnShowing(const UserInputPopupPopupInData* data, engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    const UserInputPopupPopupInData empty;
    const auto& shown = data ? *data : empty;
    if (header) header->setText(shown.Header);
    submitButtonText->setText(shown.ButtonText);
    if (submitButtonText2) submitButtonText2->setText(shown.ButtonText2);
    if (!input) return;
    input->setText(shown.ParamValue);
    if (!shown.PlaceHolder.empty()) input->setPlaceholder(shown.PlaceHolder);
    input->focus();
    input->selectAll();
    // Editing can end without the submit key, too, and that must not count as button 1.
    input->onEndEdit.subscribe(whileShowing(), [this](const std::string&) {
        if (engine::Input::current().wasPressed(engine::Key::Submit)) Choose(1);
    });
}

void UserInputPopup::Choose(int button) {
    const UserInputPopupPopupInData empty;
    const auto& asked = Data() ? *Data() : empty;
    UserInputPopupPopupOutData answer;
    answer.ParamName = asked.ParamName;
    // Spaces around the text go: " Ann " becomes "Ann".
    answer.ParamValue = input ? std::string(engine::trim(input->text())) : "(null)";
    answer.UserSelectedParamValue = button == 1 ? asked.ButtonParam : asked.ButtonParam2;
    answer.ButtonClicked = button;
    Hide(false, std::move(answer));
}

}  // namespace Kestrova::Novel
