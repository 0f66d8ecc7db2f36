/*
 * Declares a component that shows a question and reports which of two buttons was pressed; what
 * follows from the answer is left to the subscriber.
 */
#pragma once

#include <string>

#include "engine/draw/text.h"
#include "engine/ui/button.h"

namespace Kestrova::Tillwick::Presentation {

// A question with two answers.
class TeamsConfirmationPopupView final : public engine::Component {
    ENGINE_TYPE(TeamsConfirmationPopupView, engine::Component)

public:
    engine::Event<> YesClick, NoClick;

    void SetText(const std::string& text);
    void created() override;

private:
    engine::Ref<engine::Text> _description;
    engine::Ref<engine::Button> _yesButton, _noButton;
};

}  // namespace Kestrova::Tillwick::Presentation
