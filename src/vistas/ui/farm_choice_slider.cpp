/*
 * Turns the slider's value into a row of pictures that are either fully opaque or fully
 * transparent, once at the start and again at each change.
 */
#include "vistas/ui/farm_choice_slider.h"

#include <cmath>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(FarmChoiceSlider) {
    FIELD(_slider);
    FIELD(ProgressBlock);
}

void FarmChoiceSlider::started() {
    _slider->onChanged.subscribe(life(), [this](float value) { ValueChangeCheck(value); });
    ValueChangeCheck(_slider->value());
}

void FarmChoiceSlider::ValueChangeCheck(float value) {
    if (ProgressBlock.empty()) return engine::logError("ProgressBlock.Count " + node().name());
    // With 4 blocks, 0.6 gives floor(2.4) = 2, so blocks 0 and 1 show.
    const float reached = std::floor(value * static_cast<float>(ProgressBlock.size()));
    for (std::size_t i = 0; i < ProgressBlock.size(); ++i)
        ProgressBlock[i]->setColor({1, 1, 1, static_cast<float>(i) < reached ? 1.f : 0.f});
}

}  // namespace Kestrova::Tillwick
