#pragma once

#include "engine/scene/control_event.h"
#include "engine/ui/control.h"

namespace engine {

class Button final : public Control, public PointerClickHandler {
    ENGINE_TYPE(Button, Control)

public:
    ControlEvent<> onClick;

    // As a finger would: nothing when it isn't interactable.
    void press();
    void pointerClick(const PointerEvent& event) override { press(); }
    void submitted() override { press(); }
};

}  // namespace engine
