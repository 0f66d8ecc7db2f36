#pragma once

#include <functional>
#include <map>
#include <vector>

#include "features/api/feature_campaigns.h"
#include "promotions/api/rolling_banners.h"

namespace Kestrova::Tillwick {

// What a banner leads to.
ENGINE_ENUM(RollingBannersCTAType, std::int32_t, None = 0, Mp, Po, ThreePo, Inapp, Promotion, LevelReward,
            Gae, SeasonalQuest, PiggyBank, Store, Wordle, Tournament, TeamsTournament)

struct RollingBannersOfferDto {
    ENGINE_RECORD(RollingBannersOfferDto)
    RollingBannersCTAType ctat = RollingBannersCTAType::None;
    std::int32_t ctaid = 0;  // of the target, where there are several
    std::string ctatxt;      // the key of its button's text; without one it has no button
    std::string bgi;         // the picture's name in the folder of banners
};
struct RollingBannersOffersGroupDto {
    ENGINE_RECORD(RollingBannersOffersGroupDto)
    std::int32_t cap = 0;  // how often it shows, before the next one has its turn
    std::int32_t imp = 0;  // after each so-manieth level
    std::int32_t asw = 0;  // seconds for each banner
    bool atl = false;
    std::vector<RollingBannersOfferDto> o;
};
struct RollingBannersCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(RollingBannersCampaignDto, Features::FeatureCampaignDto)
    bool dc = false;  // shows when the others have nothing
    std::vector<RollingBannersOffersGroupDto> og;
};
struct RollingBannersConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(RollingBannersConfig, Features::FeatureConfig)
    std::vector<RollingBannersCampaignDto> c;
};
std::vector<std::string> FaultsOf(const RollingBannersConfig& config);

// Field names are keys of the player's save.
struct RollingBannersOffersGroupState {
    ENGINE_RECORD(RollingBannersOffersGroupState)
    std::int32_t cap = 0;  // times that are left
    std::int32_t il = 0;   // the level at which its turn came
};
struct RollingBannersCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(RollingBannersCampaignState, Features::FeatureCampaignState)
    std::vector<RollingBannersOffersGroupState> og;
};
struct RollingBannersFeatureState {
    ENGINE_RECORD(RollingBannersFeatureState)
    std::optional<RollingBannersCampaignState> c;
};

// Groups of banners that take turns. When all of them have shown as often as they may, they begin anew; so they do each day.
class RollingBannersCampaign final
    : public Features::FeatureCampaign<RollingBannersCampaignDto, RollingBannersCampaignState> {
public:
    RollingBannersCampaign(Features::IFeatureCampaignContext& feature,
                           const RollingBannersCampaignDto& config, const IPlayer& player)
        : FeatureCampaign(feature, config), _config(config), _player(player) {
        BeginAnew();
    }

    bool IsDefaultCampaign() const { return _config.dc; }
    // That of this level, if any. `consumes`: it's shown.
    const RollingBannersOffersGroupDto* TryGetCurrentOffersGroup(bool consumes);

protected:
    void Serialize(RollingBannersCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const RollingBannersCampaignState& state) override;
    void OnReset() override { BeginAnew(); }

private:
    void BeginAnew();

    const RollingBannersCampaignDto _config;
    const IPlayer& _player;
    std::vector<RollingBannersOffersGroupState> _groups;
};

// Pictures after a level that lead to what goes on: offers, events, the piggy bank.
class RollingBannersFeature final
    : public Features::AbstractFeature<RollingBannersConfig, RollingBannersFeatureState,
                                       RollingBannersCampaign>,
      public IRollingBanners {
public:
    using IsAvailable = std::function<bool(std::int32_t id)>;

    RollingBannersFeature(Features::FeatureContext& context, std::string bannersFolder)
        : AbstractFeature(context, {.Tag = "RollingBanners", .ContentKey = "RollingBanners"}, -1),
          _bannersFolder(std::move(bannersFolder)) {}

    // The first one of a type counts. Banners of other types are never shown.
    void RegisterCtaOffer(RollingBannersCTAType type, IsAvailable isAvailable) {
        _targets.try_emplace(type, std::move(isAvailable));
    }
    // The banners of the level that was just won, without those that lead nowhere at the moment.
    struct Banners {
        RollingBannersCampaign* Campaign = nullptr;
        const RollingBannersOffersGroupDto* Group = nullptr;
        std::int32_t SecondsForEach = 0;
        std::vector<RollingBannersOfferDto> Offers;
    };
    Banners TakeBanners(const char* trigger);
    bool HasBanners() override { return !FindBanners().Offers.empty(); }
    std::string PictureOf(const RollingBannersOfferDto& banner) const { return _bannersFolder + banner.bgi; }
    void SendOfferCtaTypeClicked(const RollingBannersCampaign& campaign, const RollingBannersOfferDto& banner,
                                 const Tracking::FunnelPtr& funnel);

protected:
    std::optional<RollingBannersFeatureState> GetSerializableState() override;
    std::optional<RollingBannersCampaignState> TryDeserializeCampaign(
        const RollingBannersFeatureState& state) override {
        return state.c;
    }
    std::vector<RollingBannersCampaign*> FilterCampaigns(engine::DateTime now) override;
    std::unique_ptr<RollingBannersCampaign> CreateCampaign(const RollingBannersCampaignDto& config) override {
        return std::make_unique<RollingBannersCampaign>(*this, config, Player());
    }

private:
    Banners FindBanners();

    const std::string _bannersFolder;
    std::map<RollingBannersCTAType, IsAvailable> _targets;
};

}  // namespace Kestrova::Tillwick
