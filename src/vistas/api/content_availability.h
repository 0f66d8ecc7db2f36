#pragma once

#include <string>

namespace Kestrova::Vistas {

// How far the farms are open for everybody: a farm, a location in it by its order, and a part of that.
struct VistasContentAvailabilityInfo {
    std::string FarmId;
    int LocationIndex = 0, SubLocationOrdinal = 0;
};

// Without such a service, all content is open.
class IVistasContentAvailability {
public:
    virtual ~IVistasContentAvailability() = default;
    virtual VistasContentAvailabilityInfo ContentState() const = 0;
    // The player has done everything that is open.
    virtual bool IsOutOfContent() const = 0;
};

}  // namespace Kestrova::Vistas
