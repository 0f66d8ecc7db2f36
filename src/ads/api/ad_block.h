#pragma once

namespace Kestrova::Tillwick {

// Notices when the player's device keeps advertising away.
class IAdBlockTracker {
public:
    virtual ~IAdBlockTracker() = default;
    virtual bool IsAdBlockDetected() const = 0;
};

}  // namespace Kestrova::Tillwick
