#pragma once

#include <vector>

#include "engine/draw/image.h"
#include "engine/ui/slider.h"

namespace Kestrova::Tillwick {

// A row of pictures along a bar: each comes out when the bar has reached it.
class FarmChoiceSlider final : public engine::Component {
    ENGINE_TYPE(FarmChoiceSlider, engine::Component)

public:
    void started() override;
    // From 0 to 1.
    void ValueChangeCheck(float value);

private:
    engine::Ref<engine::Slider> _slider;
    std::vector<engine::Ref<engine::Image>> ProgressBlock;
};

}  // namespace Kestrova::Tillwick
