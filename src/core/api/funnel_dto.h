#pragma once

#include <optional>
#include <string>

#include "core/api/funnel.h"
#include "engine/base/type_info.h"

namespace Kestrova::Tracking::Serialization {

// A funnel inside of saved records.
struct FunnelDto {
    ENGINE_RECORD(FunnelDto)
    std::string id;
    std::optional<std::string> s, t, f;  // source, trigger, type
};

FunnelDto ToDto(const Funnel& funnel);
// An argument error when there is no id.
FunnelPtr FromDto(const FunnelDto& dto);

}  // namespace Kestrova::Tracking::Serialization
