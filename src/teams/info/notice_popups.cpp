/*
 * Holds two small popups: one asks a yes-or-no question, the other only shows a text. AskAsync
 * turns the popup's closing into an awaitable bool: the buttons hide it as cancelled or not, and
 * the Closed callback completes the task with the opposite of that flag.
 */
#include "teams/info/notice_popups.h"

#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamsConfirmationPopupView) {
    FIELD(_description);
    FIELD(_yesButton);
    FIELD(_noButton);
}
ENGINE_DESCRIBE(TeamsConfirmationPopup) {
    FIELD(_view);
}
ENGINE_DESCRIBE(TeamsNotificationPopup) {
    FIELD(_text);
}

void TeamsConfirmationPopupView::created() {
    _yesButton->onClick.subscribe(life(), [this] { YesClick.raise(); });
    _noButton->onClick.subscribe(life(), [this] { NoClick.raise(); });
}

void TeamsConfirmationPopupView::SetText(const std::string& text) {
    SetLocalizedText(_description.get(), text);
}

engine::Task<bool> TeamsConfirmationPopup::AskAsync(std::string question, engine::CancelToken token) {
    // The callback takes its own copy of this, since AskAsync returns long before the player
    // answers.
    engine::CompletionSource<bool> answer;
    const bool isShown = AM::Get<Marrowtap::IPopupManager>().Show(
        Marrowtap::PopupID::teams_confirmation_popup, TeamsConfirmationPopupInData{std::move(question)},
        {.Name = "teams_confirmation_popup"},
        {.Closed = [answer](bool cancelled, const std::any&) { answer.trySetResult(!cancelled); }});
    // A popup that was not shown gets no answer from the player, so this counts as a no and the
    // caller doesn't wait for nothing.
    if (!isShown) answer.trySetResult(false);
    return engine::withCancellation(answer.task(), std::move(token));
}

void TeamsConfirmationPopup::OnShowing(const TeamsConfirmationPopupInData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _view->SetText(data ? data->Text : "");
    // False means not cancelled, which AskAsync hands on as true.
    _view->YesClick.subscribe(whileShowing(), [this] { Hide(false); });
    _view->NoClick.subscribe(whileShowing(), [this] { Hide(true); });
}

void TeamsNotificationPopup::OnShowing(const TeamsNotificationPopupInData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Without data the label keeps the text it has.
    if (data) SetLocalizedText(_text.get(), data->Text);
}

}  // namespace Kestrova::Tillwick::Presentation
