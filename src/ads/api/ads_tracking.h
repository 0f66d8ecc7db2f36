#pragma once

namespace Kestrova::Tillwick {

// Whether the player is led to where his device lets him say how much ads may know of him.
class IAdsTracking {
public:
    virtual ~IAdsTracking() = default;
    virtual bool HasSettings() = 0;
    // He has been asked once more.
    virtual void CountShow() = 0;
};

}  // namespace Kestrova::Tillwick
