#pragma once

#include "host/api/placements.h"

namespace Kestrova::Tillwick {

class IPiggyBankFeature {
public:
    virtual ~IPiggyBankFeature() = default;
    // Times that the player has bought what it held.
    virtual int NumberOfPurchases() const = 0;
    // Opens it; none when there is no piggy.
    virtual ActionPtr CreateOpenAction(const Placement* placement, Tracking::FunnelPtr funnel) = 0;
};

}  // namespace Kestrova::Tillwick
