#pragma once

#include "host/api/placements.h"

namespace Kestrova::Tillwick {

// Leads to the standings from elsewhere: from a challenge, a message or a banner.
class ITournamentLinks {
public:
    virtual ~ITournamentLinks() = default;
    // These are none when there is nothing to see now.
    virtual ActionPtr OpenTournament(const Placement* placement, Tracking::FunnelPtr funnel) = 0;
    virtual ActionPtr OpenTeamTournament(const Placement* placement, Tracking::FunnelPtr funnel) = 0;
};

}  // namespace Kestrova::Tillwick
