#pragma once

namespace Kestrova::Tillwick {

class IPipkinsPassFeature {
public:
    virtual ~IPipkinsPassFeature() = default;
    // The player has the pass of the running season.
    virtual bool IsPass() const = 0;
};

}  // namespace Kestrova::Tillwick
