#pragma once

#include <string>

#include "core/api/key_value.h"
#include "features/api/segment_properties.h"

namespace Kestrova {
class IPlayer;
}

namespace Kestrova::Segments::PropertyExpressions {

// What segments can ask of the device. It doesn't change while the program runs.
struct DeviceFacts {
    std::string platformName;   // "Android"
    std::string systemVersion;  // "13.1"
    std::string model;
};

// The properties that every game has. The player and the settings are read at each evaluation.
void AddCommonAppProperties(SegmentPropertyExpressionFactory& factory, IPlayer& player,
                            const KeyValue::IReadOnlyKeyValueStorage& settings, const DeviceFacts& device);

}  // namespace Kestrova::Segments::PropertyExpressions
