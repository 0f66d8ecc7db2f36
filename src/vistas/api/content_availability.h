#pragma once

#include <cstdint>
#include <string>

namespace Kestrova::Vistas {

// How far the farms are open: a farm, a location in it by its order, and a part of that.
struct VistasContentAvailabilityInfo {
    std::string FarmId = "Villa";
    std::int32_t LocationIndex = 17, SubLocationOrdinal = 3;
    std::int32_t ConfigId = -1;

    std::string ToString() const;
    bool operator==(const VistasContentAvailabilityInfo&) const = default;
};

// Without such a service, all content is open.
class IVistasContentAvailability {
public:
    virtual ~IVistasContentAvailability() = default;
    virtual const VistasContentAvailabilityInfo& ContentState() const = 0;
    // The player has done everything that is open.
    virtual bool IsOutOfContent() const = 0;
};

}  // namespace Kestrova::Vistas
