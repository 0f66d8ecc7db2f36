#pragma once

namespace Kestrova::Tillwick {

// What others ask of the level rush, a race through levels against the clock. The feature implements it.
class ILevelRushStatus {
public:
    virtual ~ILevelRushStatus() = default;
    // Its present race counts for the tournaments.
    virtual bool HasTrophyCampaign() const = 0;
};

}  // namespace Kestrova::Tillwick
