#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/api/url_resolver.h"
#include "features/api/feature_campaigns.h"

namespace Kestrova::Tournaments {

// What the places up to `rmax` get: the reward, which the service hands out, its picture, and a message after it.
struct TournamentRewardDto {
    ENGINE_RECORD(TournamentRewardDto)
    std::int32_t rmax = 0;
    std::string bimg;
    std::int32_t inapp = 0;
    SkuBundle rb;
};

struct TournamentsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(TournamentsCampaignDto, Features::FeatureCampaignDto)
    std::string hdr, liu, dt,
        tihi;  // header, icon on the farm, design, background of the panel about the top
    std::vector<TournamentRewardDto> r;
};

struct TournamentsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(TournamentsConfig, Features::FeatureConfig)
    std::vector<TournamentsCampaignDto> c;
};
struct TeamsTournamentsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(TeamsTournamentsConfig, Features::FeatureConfig)
    std::vector<TournamentsCampaignDto> c;
};

// How a tournament looks, and what goes with its places. Which one the player is in, and until when, the service says.
class TournamentsCampaign final
    : public Features::FeatureCampaign<TournamentsCampaignDto, Features::FeatureCampaignState> {
public:
    TournamentsCampaign(Features::IFeatureCampaignContext& feature, const TournamentsCampaignDto& config);

    // Addresses; empty for none.
    std::string HeaderImageUrl() const { return UrlResolver().Resolve(_header); }
    std::string LobbyIconImageUrl() const { return UrlResolver().Resolve(_lobbyIcon); }
    std::string TopInfoBackgroundUrl() const { return UrlResolver().Resolve(_topInfoBackground); }
    const std::string& DesignType() const { return _designType; }
    int TrophiesPerWord() const { return _trophiesPerWord; }
    // None for places that no tier covers.
    std::optional<int> TryGetInapp(int rank) const;
    std::string BundleImageUrl(int rank) const;

private:
    const TournamentRewardDto* TierOf(int rank) const;
    bool TryDeserialize(engine::DateTime, const Features::FeatureCampaignState&) override { return true; }

    std::string _header, _lobbyIcon, _topInfoBackground, _designType;
    std::vector<TournamentRewardDto> _tiers;
    int _trophiesPerWord = 1;
};

}  // namespace Kestrova::Tournaments
