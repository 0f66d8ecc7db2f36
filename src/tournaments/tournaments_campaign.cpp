/*
 * Turns the configured look and prizes of a tournament into answers for a rank. TryGetInapp and
 * BundleImageUrl both rely on TierOf, so they agree on which places are covered.
 */
#include "tournaments/tournaments_campaign.h"

#include "engine/base/type_builder.h"

namespace Kestrova::Tournaments {

ENGINE_DESCRIBE(TournamentRewardDto) {
    FIELD(rmax);
    FIELD(bimg);
    FIELD(inapp);
    FIELD(rb);
}
ENGINE_DESCRIBE(TournamentsCampaignDto) {
    FIELD(hdr);
    FIELD(liu);
    FIELD(dt);
    FIELD(tihi);
    FIELD(r);
}
ENGINE_DESCRIBE(TournamentsConfig) {
    FIELD(c);
    MARK("tag", "tournaments");
}
ENGINE_DESCRIBE(TeamsTournamentsConfig) {
    FIELD(c);
    MARK("tag", "teams_tournaments");
}

// A missing, zero or negative "spw" counts as one trophy per word.
TournamentsCampaign::TournamentsCampaign(Features::IFeatureCampaignContext& feature,
                                         const TournamentsCampaignDto& config)
    : FeatureCampaign(feature, config),
      _header(config.hdr),
      _lobbyIcon(config.liu),
      _topInfoBackground(config.tihi),
      _designType(config.dt),
      _tiers(config.r),
      _trophiesPerWord(std::max(Data().GetInt("spw", 1), 1)) {}

// Ranks start at 1. With rmax 1, 3 and 10, rank 2 gets the second tier, rank 10 the third, and
// rank 11 none. The pointer leads into _tiers.
const TournamentRewardDto* TournamentsCampaign::TierOf(int rank) const {
    if (rank < 1) return nullptr;
    // The first that reaches so far down; a tier behind a larger one covers nothing.
    for (const TournamentRewardDto& tier : _tiers) {
        if (rank <= tier.rmax) return &tier;
    }
    return nullptr;
}

// A covered place whose inapp is 0 gives 0, not an empty result.
std::optional<int> TournamentsCampaign::TryGetInapp(int rank) const {
    const TournamentRewardDto* tier = TierOf(rank);
    return tier ? std::optional(tier->inapp) : std::nullopt;
}

std::string TournamentsCampaign::BundleImageUrl(int rank) const {
    const TournamentRewardDto* tier = TierOf(rank);
    return tier ? UrlResolver().Resolve(tier->bimg) : std::string();
}

}  // namespace Kestrova::Tournaments
