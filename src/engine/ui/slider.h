#pragma once

#include "engine/scene/control_event.h"
#include "engine/ui/control.h"

namespace engine {

class RectTransform;

// A value between two ends, shown by a filled part and a handle. A slider that isn't interactable serves as a
// progress bar.
class Slider final : public Control, public DragHandler {
    ENGINE_TYPE(Slider, Control)

public:
    // Also when code sets another value.
    ControlEvent<float> onChanged;

    float min() const { return min_; }
    float max() const { return max_; }
    void setRange(float min, float max);
    bool wholeNumbers() const { return wholeNumbers_; }
    void setWholeNumbers(bool on);
    float value() const { return value_; }
    void setValue(float value);
    void setSilently(float value);
    // From 0 to 1; 0 when both ends are the same.
    float normalizedValue() const;
    void setNormalizedValue(float share);

    void enabled() override;
    void rectangleChanged() override { show(); }
    void pointerDown(const PointerEvent& event) override;
    void dragged(const PointerEvent& event) override { follow(event); }
    bool dragsAtOnce() const override { return true; }

private:
    float fitted(float value) const;
    void follow(const PointerEvent& event);
    void show();

    float min_ = 0, max_ = 1, value_ = 0;
    bool wholeNumbers_ = false;
    Ref<RectTransform> fill_, handle_;
    float minFill_ = 0;  // so that round ends stay round
};

}  // namespace engine
