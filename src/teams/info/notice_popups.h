/*
 * Declares a popup that asks the player something and one that only tells him something. Callers
 * use the static AskAsync for the first and need not deal with the popup manager or its callbacks.
 */
#pragma once

#include <string>

#include "teams/api/team_screens.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// A question with two answers.
class TeamsConfirmationPopupView final : public engine::Component {
    ENGINE_TYPE(TeamsConfirmationPopupView, engine::Component)

public:
    engine::Event<> YesClick, NoClick;

    void SetText(const std::string& text);
    void created() override;

private:
    engine::Ref<engine::TextGraphic> _description;
    engine::Ref<engine::Button> _yesButton, _noButton;
};

// The answer travels in the way the popup closes: not cancelled is a yes, cancelled is a no.
// Anything else that closes it as cancelled therefore counts as a no, too.
class TeamsConfirmationPopup final : public Marrowtap::GenericPopup<TeamsConfirmationPopupInData> {
    ENGINE_TYPE(TeamsConfirmationPopup, Marrowtap::APopup)

public:
    // Whether the player has said yes. Cancelled with the token, which leaves the question standing.
    static engine::Task<bool> AskAsync(std::string question, engine::CancelToken token);

protected:
    void OnShowing(const TeamsConfirmationPopupInData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<TeamsConfirmationPopupView> _view;
};

// Has no answer to give; its text comes with the data of each showing.
class TeamsNotificationPopup final : public Marrowtap::GenericPopup<TeamsNotificationPopupInData> {
    ENGINE_TYPE(TeamsNotificationPopup, Marrowtap::APopup)

protected:
    void OnShowing(const TeamsNotificationPopupInData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::TextGraphic> _text;
};

}  // namespace Kestrova::Tillwick::Presentation
