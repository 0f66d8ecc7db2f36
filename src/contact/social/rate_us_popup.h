#pragma once

#include <vector>

#include "engine/ui/button.h"
#include "engine/ui/text_input.h"
#include "ui/api/popup.h"
#include "ui/lobby/lobby_buttons.h"

namespace Kestrova::TillwickShared::UI {

// How the player likes the game. Who likes it is asked to tell the store; who doesn't can tell us why.
class RateUsPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(RateUsPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    using WindowState = Tillwick::WindowState;
    enum class PopupStates { RateUs, Review, Feedback };

    void SetGeneralState(PopupStates state);
    void SetLoading(bool isLoading) { _loadingView->setActive(isLoading); }
    void Choose(int stars);
    void Submit();
    void OpenStorePage();
    static engine::Task<void> AskForReview(engine::Ref<RateUsPopup> self);
    // Whether the store's own form has been shown.
    static engine::Task<bool> RequestReview(engine::CancelToken token);
    static engine::Task<void> SendFeedback(engine::Ref<RateUsPopup> self, std::string text);

    WindowState RateUsWindowState, ReviewWindowState, FeedbackWindowState;
    std::vector<engine::Ref<engine::Node>>
        _rateUsPresets;  // what is shown for no star, one star ... five stars
    engine::Ref<engine::TextInput> _feedbackInputField;
    engine::Ref<engine::Button> _rateUsSubmitButton, _feedbackSendButton, _reviewPostButton, _laterButton;
    std::vector<engine::Ref<engine::Button>> _starButtons;
    std::vector<engine::Ref<engine::Node>> _starToggles;
    engine::Ref<engine::Text> descriptionText;
    engine::Ref<engine::Node> _loadingView;
    int _givestars = 0;
};

}  // namespace Kestrova::TillwickShared::UI
