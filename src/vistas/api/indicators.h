#pragma once

#include "engine/base/enum.h"
#include "engine/base/event.h"

namespace Kestrova::Tillwick {

ENGINE_ENUM(IndicatorType, int, None, NewMapSeasonal)

// Knows which lights in the lobby are on.
class IIndicatorsController {
public:
    virtual ~IIndicatorsController() = default;
    virtual engine::Event<>& Changed() = 0;
    // What it stands for is ready.
    virtual bool IsInited(IndicatorType type) const = 0;
    virtual bool IsEnabled(IndicatorType type) const = 0;
};

}  // namespace Kestrova::Tillwick
