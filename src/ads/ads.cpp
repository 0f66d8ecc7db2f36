#include "ads/api/ads.h"

#include <string_view>

#include "ads/house/house_ads.h"
#include "ads/policy/ads_actions.h"
#include "ads/policy/ads_feature_impl.h"
#include "ads/policy/no_ads_feature.h"
#include "data/api/record_catalog.h"
#include "engine/base/text.h"
#include "engine/base/type_info.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "store/api/vip_benefits.h"
#include "ui/api/audio.h"

namespace Kestrova::Tillwick {
namespace {

// While an ad covers the game, the game is silent and no item runs out.
class GameAdEvents final : public engine::Object, public Ads::IAdPlugin {
public:
    explicit GameAdEvents(IServiceProvider& services) : _services(services) {}

    void OnAdPresentStarted(const Ads::AdPresentResult&) override { SetCovered(true); }
    void OnAdDismissed(const Ads::AdPresentResult&) override { SetCovered(false); }
    void OnAdPresentCompleted(const Ads::AdPresentResult&) override { SetCovered(false); }
    void OnAdPaid(const Ads::AdPresentResult& present) override {
        const Ads::AdInfo& ad = present.Ad();
        platform::Services::current().attribution->sendAdRevenue(
            {.platform = "Mediation",
             .currency = "USD",
             .unitId = present.AdUnit().AdUnitId,
             .adType = std::string(present.AdUnit().AdUnitName()),
             .networkName = ad.AdSource,
             .placementName = present.Placement(),
             .precision = ad.RevenuePrecision,
             .impressionId = ad.AdId,
             .revenue = ad.Revenue});
    }

private:
    void SetCovered(bool covered) {
        if (std::exchange(_isCovered, covered) == covered) return;
        auto* audio = _services.Find<Sound::IAudioController>();
        PlayerInventory& inventory = _services.Get<Player2>().Inventory();
        if (audio) covered ? audio->Mute() : audio->Unmute();
        covered ? inventory.FreezeTimers() : inventory.UnfreezeTimers();
    }

    IServiceProvider& _services;
    bool _isCovered = false;
};

std::vector<Ads::AdUnitDefinition> UnitsOf(const IConfiguration& configuration) {
    const std::string disabled = engine::toLowerInvariant(configuration.GetString("disabled_ad_units"));
    std::vector<Ads::AdUnitDefinition> units;
    const auto add = [&](const Ads::AdUnitType& type, AdUnitKind kind) {
        if (disabled.find(engine::toLowerInvariant(type.Id)) != disabled.npos) return;
        std::int32_t segment = 0;
        for (const std::string& id : GetAndroidAdUnits(configuration, kind)) units.push_back({&type, id, segment++});
    };
    add(Ads::AdUnitTypes::RewardedVideo, AdUnitKind::Rv);
    add(Ads::AdUnitTypes::Interstitial, AdUnitKind::Inter);
    add(Ads::AdUnitTypes::Banner, AdUnitKind::Banner);
    return units;
}

}  // namespace

void AddAdvertisements(IServiceCollection& services) {
    services.AddSingleton<GameAdEvents>(
        [](IServiceProvider& provider) { return std::make_unique<GameAdEvents>(provider); });
    services.AddSingleton<Ads::AdCompositionRoot>([](IServiceProvider& provider) {
        return std::make_unique<Ads::AdCompositionRoot>(
            *platform::Services::current().ads, provider.Get<IPlayer>().OriginalUserId(),
            UnitsOf(provider.Get<IConfiguration>()), std::vector<Ads::IAdPlugin*>{&provider.Get<GameAdEvents>()},
            provider.Get<Logging::ILoggerFactory>().CreateLogger("Ads"));
    });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
            return provider.Get<Ads::AdCompositionRoot>().InitializeAsync();
        },
        "InitializeAds", Hosting::AwaitMode::DoNotAwait);
    Features::AddFeature<AdsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<AdsFeature>(provider.Get<FeatureContext>(), provider.Get<Ads::AdCompositionRoot>(),
                                            provider.Get<PlacementCollection>(), [&provider] {
                                                auto* vip = provider.Find<IVipBenefitsFeature>();
                                                return vip && vip->HasNoAds();
                                            });
    });
    services.AddSingleton<IAdsFeature>(
        [](IServiceProvider& provider) -> AdsFeature& { return provider.Get<AdsFeature>(); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            AdsInterstitialAction::RegisterPlacements(provider.Get<PlacementCollection>(), provider.Get<AdsFeature>());
        },
        "AdsPlacements");
    Features::AddFeature<NoAdsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<NoAdsFeature>(provider.Get<FeatureContext>());
    });
    services.AddSingleton<INoAdsStatus>(
        [](IServiceProvider& provider) -> NoAdsFeature& { return provider.Get<NoAdsFeature>(); });
}

void AddAdsRecords(Data::RecordCatalog& catalog) {
    catalog.Add<AdsConfig>();
}

void registerAdsTypes(engine::TypeRegistry& types) {
    types.add<Presentation::HouseAds>();
}

}  // namespace Kestrova::Tillwick
