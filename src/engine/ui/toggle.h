#pragma once

#include <vector>

#include "engine/scene/control_event.h"
#include "engine/ui/control.h"

namespace engine {

class RectTransform;
class ToggleGroup;

// A switch, a check box or a tab: one part is shown while it is on, another while it is off, and a knob may
// slide between the two ends.
class Toggle final : public Control, public PointerClickHandler {
    ENGINE_TYPE(Toggle, Control)

public:
    // Also when code sets the value.
    ControlEvent<bool> onChanged;

    bool isOn() const { return isOn_; }
    void setOn(bool on);
    void setSilently(bool on);
    ToggleGroup* group() const { return group_.get(); }
    void setGroup(ToggleGroup* group);

    void enabled() override;
    void disabled() override;
    void pointerClick(const PointerEvent& event) override { submitted(); }
    void submitted() override;

private:
    friend class ToggleGroup;
    void change(bool on, bool raises);
    void show(bool atOnce);

    bool isOn_ = false;
    Ref<ToggleGroup> group_;
    Ref<Node> onPart_, offPart_;
    Ref<RectTransform> knob_;
    float knobTravel_ = 30;  // to each side of the middle
    Tween sliding_;
};

// Of its toggles, one at most is on.
class ToggleGroup final : public Component {
    ENGINE_TYPE(ToggleGroup, Component)

public:
    // Whether a tap may switch off the one that is on.
    bool allowsNone() const { return allowsNone_; }
    void setAllowsNone(bool on) { allowsNone_ = on; }
    bool isAnyOn() const { return on() != nullptr; }
    Toggle* on() const;
    void setAllOff();

private:
    friend class Toggle;
    bool allowsNone_ = false;
    std::vector<Ref<Toggle>> toggles_;
};

}  // namespace engine
