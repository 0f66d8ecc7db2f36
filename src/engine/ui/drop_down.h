#pragma once

#include <string>
#include <vector>

#include "engine/scene/control_event.h"
#include "engine/ui/control.h"

namespace engine {

class TextGraphic;

// Shows the chosen option, and the list of all while it is open. A tap elsewhere closes the list.
class DropDown final : public Control, public PointerClickHandler {
    ENGINE_TYPE(DropDown, Control)

public:
    // Also when code selects another one.
    ControlEvent<int> onChanged;

    const std::vector<std::string>& options() const { return options_; }
    // Keeps the selected place where that still exists.
    void setOptions(std::vector<std::string> options);
    int value() const { return value_; }
    void select(int index);
    void selectSilently(int index);
    void refreshCaption();

    bool isOpen() const { return static_cast<bool>(list_); }
    void open();
    void close();

    void enabled() override;
    void disabled() override;
    void pointerClick(const PointerEvent& event) override { submitted(); }
    void submitted() override;

private:
    std::vector<std::string> options_;
    int value_ = 0;
    Ref<TextGraphic> caption_;
    // Switched off. A recycling list in it shows the options: in cells with a button, a text, and a node
    // "Check" for the chosen one. A button "Blocker" takes the taps elsewhere.
    Ref<Node> listTemplate_;
    Ref<Node> list_;
};

}  // namespace engine
