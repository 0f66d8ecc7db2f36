/*
 * Puts advertising together for the host. AddAdvertisements registers factories that run later,
 * when a provider asks for the service. At the centre is the AdCompositionRoot: it receives the
 * platform's ads, the units that UnitsOf reads from the configuration, and the plugins for
 * analytics, ad blocking and the game's own reaction to an ad. AdsFeature is built on that root,
 * and host initializers start the root and connect the features with the placements. The
 * configuration records and the screen types are registered by two functions of their own.
 */
#include "ads/api/ads.h"

#include <string_view>

#include "ads/house/house_ads.h"
#include "ads/plugins/ad_analytics.h"
#include "ads/plugins/ad_block_tracker.h"
#include "ads/policy/ads_actions.h"
#include "ads/policy/ads_feature_impl.h"
#include "ads/policy/ads_tracking_feature.h"
#include "ads/policy/tasks_rv_cost_feature.h"
#include "ads/screens/ad_cover.h"
#include "ads/screens/ads_offers_popup.h"
#include "ads/screens/default_banner.h"
#include "ads/screens/no_ads_controls.h"
#include "ads/screens/rv_progress.h"
#include "analytics/api/singular.h"
#include "data/api/record_catalog.h"
#include "engine/base/text.h"
#include "engine/base/type_info.h"
#include "features/api/app_info.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/am.h"
#include "host/api/application.h"
#include "host/api/hosting.h"
#include "host/api/placement_collection.h"
#include "host/api/service_alias.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "store/api/vip_benefits.h"
#include "ui/api/audio.h"
#include "ui/api/give_reward.h"

namespace Kestrova::Tillwick {
namespace {

// While an ad covers the game, the game is silent and dark, and no item runs out.
class GameAdEvents final : public engine::Object, public Ads::IAdPlugin {
public:
    // Keeps the provider and looks services up when an ad event comes, so that building this
    // plugin doesn't build the player or the audio.
    explicit GameAdEvents(IServiceProvider& services) : _services(services) {}

    void OnAdPresentStarted(const Ads::AdPresentResult& present) override { SetCovered(present, true); }
    void OnAdDismissed(const Ads::AdPresentResult& present) override { SetCovered(present, false); }
    // Completion and dismissal both uncover the game. Whichever comes first does the work, and
    // SetCovered ignores the other.
    void OnAdPresentCompleted(const Ads::AdPresentResult& present) override { SetCovered(present, false); }
    void OnAdPaid(const Ads::AdPresentResult& present) override {
        const Ads::AdInfo& ad = present.Ad();
        auto* attribution = _services.Find<Analytics::Singular::SingularAnalyticsProvider>();
        // Attribution is optional: without its provider the payment isn't passed on from here.
        if (!attribution) return;
        attribution->LogAdRevenueEvent({.platform = Ads::ProviderId,
                                        .currency = Ads::Currency,
                                        .unitId = present.AdUnit().AdUnitId,
                                        .adType = std::string(present.AdUnit().AdUnitName()),
                                        .networkName = ad.AdSource,
                                        .placementName = present.Placement(),
                                        .precision = ad.RevenuePrecision,
                                        .impressionId = ad.AdId,
                                        .revenue = ad.Revenue});
    }

private:
    void SetCovered(const Ads::AdPresentResult& present, bool covered) {
        // The exchange stores the new state and yields the old one, so a call that changes nothing
        // ends here. Started, completed, dismissed thus gives one Mute and one Unmute, one freeze
        // and one unfreeze. Ads that don't cover the game return before the exchange and leave the
        // state alone.
        if (!present.CoversGame() || std::exchange(_isCovered, covered) == covered) return;
        // The scene may have no cover; sound and timers are still handled then. Show is told true
        // for units that don't fill the screen themselves.
        if (auto* cover = AM::Scene<Presentation::AdCover>())
            covered ? cover->Show(!present.AdUnit().Type->IsFullscreen) : cover->Hide();
        auto* audio = _services.Find<Sound::IAudioController>();
        PlayerInventory& inventory = _services.Get<Player2>().Inventory();
        if (audio) covered ? audio->Mute() : audio->Unmute();
        covered ? inventory.FreezeTimers() : inventory.UnfreezeTimers();
    }

    IServiceProvider& _services;
    // A flag and not a count: a second start while covered changes nothing, and the first end
    // uncovers the game.
    bool _isCovered = false;
};

// Weak devices get interstitials and audio ads only, whatever is switched off for others.
bool GetAdsLowEnd(const IAppInfo* app, const IConfiguration& configuration) {
    // Degraded mode decides alone, without a look at the list of devices. The app's information
    // may be null, and then only the list counts.
    if (app && app->IsDegradedMode()) return true;
    const std::string model = engine::toLowerInvariant(platform::Services::current().device.model);
    const std::string known = engine::toLowerInvariant(GetAdsLowEndDevices(configuration));
    // Both sides are in lower case, and an entry matches anywhere in the model: "tab 10" in the
    // list catches the model "Tab 10 Lite".
    for (const std::string_view entry : engine::split(known, ',')) {
        const std::string_view name = engine::trim(entry);
        // An empty entry, as after a trailing comma, has to be skipped. It would be found in any
        // model and make every device a weak one.
        if (!name.empty() && model.find(name) != model.npos) return true;
    }
    return false;
}

// Lists the units in a fixed order: first the kinds that can have several ids, then those with a
// single one. A weak device ends up with interstitials and the audio icon at most.
std::vector<Ads::AdUnitDefinition> UnitsOf(const IConfiguration& configuration, bool isLowEnd) {
    const std::string disabled = engine::toLowerInvariant(GetDisabledAdUnits(configuration));
    std::vector<Ads::AdUnitDefinition> units;
    const auto add = [&](const Ads::AdUnitType& type, AdUnitKind kind, const char* bidSlot) {
        // The list of disabled kinds isn't asked on weak devices, which would otherwise lose one
        // of the few kinds they have.
        if (!isLowEnd && disabled.find(engine::toLowerInvariant(type.Id)) != disabled.npos) return;
        std::int32_t segment = 0;
        // The place of an id in the configuration becomes its segment, counted from 0. Three ids
        // get 0, 1 and 2, and only the one with 0 can carry a bid slot. Ids beyond LastSegment are
        // left out.
        for (const std::string& id : GetAndroidAdUnits(configuration, kind)) {
            if (segment > Ads::AdUnitDefinition::LastSegment) break;
            // Markets bid for the first unit of each kind only.
            const bool isBidFor = segment == 0 && bidSlot && !isLowEnd;
            // The unit keeps the address of its type, so the type has to outlive the list. The
            // segment rises only here, after isBidFor has looked at it.
            units.push_back(
                {&type, id, segment++, isBidFor ? configuration.GetString(bidSlot) : std::string()});
        }
    };
    if (!isLowEnd) add(Ads::AdUnitTypes::RewardedVideo, AdUnitKind::Rv, "ad_bidder_rv_slot");
    add(Ads::AdUnitTypes::Interstitial, AdUnitKind::Inter, "ad_bidder_inter_slot");
    if (!isLowEnd) {
        add(Ads::AdUnitTypes::AppOpen, AdUnitKind::AppOpen, nullptr);
        add(Ads::AdUnitTypes::MRec, AdUnitKind::Mrec, "ad_bidder_mrec_slot");
        add(Ads::AdUnitTypes::Banner, AdUnitKind::Banner, "ad_bidder_banner_slot");
    }
    // For kinds with one id under one key: segment 0 and no bid slot. A key without a value adds
    // no unit.
    const auto addOne = [&](const Ads::AdUnitType& type, const char* key) {
        if (const std::string id = configuration.GetString(key); !id.empty()) units.push_back({&type, id, 0});
    };
    addOne(Ads::AdUnitTypes::AudioIcon, "audio_icon_ad_unit");
    if (isLowEnd) return units;
    addOne(Ads::AdUnitTypes::Native, "native_ad_unit");
    addOne(Ads::AdUnitTypes::RewardedInterstitial, "rewarded_interstitial_ad_unit");
    addOne(Ads::AdUnitTypes::Offerwall, "offerwall_ad_unit");
    return units;
}

// Collects facts about the player, the build and the device once, when the analytics plugin is
// made. Later changes, such as another diff group, don't reach this list.
Ads::Analytics::AdAnalyticsPlugin::Properties AnalyticsPropertiesOf(IServiceProvider& services) {
    const auto& player = services.Get<IPlayer>();
    const auto& build = services.Get<App::IApplicationBuildInfo>();
    const platform::DeviceFacts& device = platform::Services::current().device;
    Ads::Analytics::AdAnalyticsPlugin::Properties properties;
    // The minimum stands for an unknown install time. The property is then left out, so no
    // meaningless timestamp is sent.
    if (player.InstallTime() > engine::DateTime::min())
        properties.emplace_back("install_ts", std::to_string(player.InstallTime().toUnixSeconds()));
    properties.emplace_back("app_version", build.MajorMinorPatch());
    properties.emplace_back("dgroup", player.DiffGroup());
    if (const auto* session = services.Find<App::SessionInfo::IApplicationSessionInfo>())
        properties.emplace_back("session_id", session->SessionId());
    properties.emplace_back("DeviceID", device.deviceId);
    properties.emplace_back("os", device.systemName);
    properties.emplace_back("device_model", device.model);
    // The whole division drops the last digit: 12345 is sent as 1234.
    properties.emplace_back("VersionCode", std::to_string(build.VersionCode() / 10));
    return properties;
}

// The game is silent while it shows an ad of its own.
engine::Task<bool> ShowOwnVideo(AdsVideoDto video, std::optional<std::string> file, bool isRewarded,
                                std::function<void()> earned) {
    // Without the screen the answer is false, and it comes before the sound is muted, so nothing
    // has to be undone. The arguments are taken by value because they must live on in the
    // coroutine while it waits.
    auto* screen = AM::Scene<Presentation::HouseAds>();
    if (!screen) co_return false;
    if (auto* audio = AM::Find<Sound::IAudioController>()) audio->Mute();
    const bool isSeen =
        co_await screen->PresentVideoAsync(std::move(video), std::move(file), isRewarded, std::move(earned));
    // The audio is looked up anew, so no pointer from before the wait is used after it.
    if (auto* audio = AM::Find<Sound::IAudioController>()) audio->Unmute();
    co_return isSeen;
}

// Gives the coins at once and returns a task that is already done, as the caller expects a task.
// An amount of 0 or less gives nothing.
engine::Task<void> RewardForInterstitial() {
    const int coins = AM::Get<IConfiguration>().GetInt("inter_rv_override_reward_coins");
    if (coins > 0) GiveReward(SkuBundle({SkuId::Coins, coins}), {"RewardedVideo", "InternRvOverride"});
    return engine::doneTask();
}

}  // namespace

void AddAdvertisements(IServiceCollection& services) {
    services.AddSingleton<Ads::Analytics::AdAnalyticsPlugin>([](IServiceProvider& provider) {
        return std::make_unique<Ads::Analytics::AdAnalyticsPlugin>(
            provider.Find<Analytics::IAnalyticsProvider>(), AnalyticsPropertiesOf(provider));
    });
    AddAlias<IAdValues, Ads::Analytics::AdAnalyticsPlugin>(services);
    services.AddSingleton<Ads::AdBlock::AdBlockTrackerPlugin>([](IServiceProvider& provider) {
        // The callback holds the provider by reference, so the provider has to outlive the
        // tracker. The logger is created once, here, and shared, which lets the callback be
        // copied.
        return std::make_unique<Ads::AdBlock::AdBlockTrackerPlugin>(
            provider.Get<Http::IHttpConnectionStatusProvider>(), provider.Get<IConfiguration>(),
            provider.Find<Configuration::ISettings>(),
            [&provider,
             logger = std::shared_ptr(provider.Get<Logging::ILoggerFactory>().CreateLogger("AdBlock"))](
                Ads::AdBlock::AdBlockDetectionStatus before, Ads::AdBlock::AdBlockDetectionStatus status) {
                Logging::Debug(*logger,
                               "Ad block detection status changed: " + std::string(engine::enumName(before)) +
                                   " => " + std::string(engine::enumName(status)));
                GetEventBuilder(provider.Find<Analytics::IAnalyticsProvider>(), "ad_block_status_changed")
                    .AddParameter("status", std::string(engine::enumName(status)))
                    .Send();
            });
    });
    AddAlias<IAdBlockTracker, Ads::AdBlock::AdBlockTrackerPlugin>(services);
    services.AddSingleton<GameAdEvents>(
        [](IServiceProvider& provider) { return std::make_unique<GameAdEvents>(provider); });
    // Asking for the plugins here builds them before the root. The root gets plain pointers while
    // the container keeps the ownership, so the plugins must live as long as the root uses them.
    // The units and the weak device check are settled at this moment too: a later change of the
    // configuration doesn't alter the list that was handed over.
    services.AddSingleton<Ads::AdCompositionRoot>([](IServiceProvider& provider) {
        return std::make_unique<Ads::AdCompositionRoot>(
            *platform::Services::current().ads,
            Ads::AdCompositionRoot::Identity{
                .UserId = provider.Get<IPlayer>().OriginalUserId(),
                .Segments = {{"DiffGroup", provider.Get<IPlayer>().DiffGroup()},
                             {"AppVersion", provider.Get<App::IApplicationBuildInfo>().MajorMinorPatch()}},
                .BidderAppId = provider.Get<IConfiguration>().GetString("ad_bidder_app")},
            UnitsOf(provider.Get<IConfiguration>(),
                    GetAdsLowEnd(provider.Find<IAppInfo>(), provider.Get<IConfiguration>())),
            std::vector<Ads::IAdPlugin*>{&provider.Get<Ads::Analytics::AdAnalyticsPlugin>(),
                                         &provider.Get<Ads::AdBlock::AdBlockTrackerPlugin>(),
                                         &provider.Get<GameAdEvents>()},
            provider.Get<Logging::ILoggerFactory>().CreateLogger("Ads"));
    });
    // The host doesn't wait for this task, so a slow start of the ads doesn't hold up the game.
    // Other code can therefore run before the ads are ready.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
            return provider.Get<Ads::AdCompositionRoot>().InitializeAsync();
        },
        "InitializeAds", Hosting::AwaitMode::DoNotAwait);
    Features::AddFeature<AdsFeature>(services, [](IServiceProvider& provider) {
        // A function and not a value: VIP status is asked anew at each call, so a change during
        // the session counts. Without the VIP feature the answer is false.
        const auto hasVipNoAds = [&provider] {
            auto* vip = provider.Find<IVipBenefitsFeature>();
            return vip && vip->HasNoAds();
        };
        // The feature receives the placements, the house video and the coin reward from outside,
        // and doesn't have to look up the screen or the audio itself.
        return std::make_unique<AdsFeature>(
            provider.Get<FeatureContext>(), provider.Get<Ads::AdCompositionRoot>(),
            AdsFeature::Surroundings{provider.Get<PlacementCollection>(), hasVipNoAds, ShowOwnVideo,
                                     RewardForInterstitial});
    });
    AddAlias<IAdsFeature, AdsFeature>(services);
    // Uses features that are registered only further down. That works because the body runs with a
    // finished provider, after all registrations.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& placements = provider.Get<PlacementCollection>();
            AdsInterstitialAction::RegisterPlacements(placements, provider.Get<AdsFeature>());
            NoAdsTooltipAction::RegisterPlacements(placements, provider.Get<NoAdsTooltipFeature>());
            // Progress made at any placement other than "RvProgressBar" invokes a new action with
            // a funnel of its own. The callback keeps a reference to the placements, which
            // therefore have to outlive the feature's use of it.
            provider.Get<RvProgressBarFeature>().Progressed = [&placements](const std::string& placement) {
                // Who watches from the bar itself sees it there.
                if (placement != "RvProgressBar")
                    placements.Invoke(
                        std::make_shared<RvProgressBarAction>(std::make_shared<Tracking::Funnel>()));
            };
        },
        "AdsPlacements");
    Features::AddFeature<NoAdsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<NoAdsFeature>(provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(),
                                              provider.Get<IPaymentPages>());
    });
    AddAlias<INoAdsStatus, NoAdsFeature>(services);
    Features::AddFeature<NoAdsTooltipFeature>(services);
    Features::AddFeature<AdsTrackingFeature>(services);
    AddAlias<IAdsTracking, AdsTrackingFeature>(services);
    Features::AddFeature<RvProgressBarFeature>(services);
    // Has a factory of its own because it needs AdsFeature besides the context. The features added
    // without a factory leave their construction to AddFeature.
    Features::AddFeature<TasksRvCostFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<TasksRvCostFeature>(provider.Get<FeatureContext>(),
                                                    provider.Get<AdsFeature>());
    });
    AddAlias<ITasksRvCostFeature, TasksRvCostFeature>(services);
}

// The configuration records of the features above. A feature that gets a new record type needs a
// line here as well.
void AddAdsRecords(Data::RecordCatalog& catalog) {
    catalog.Add<AdsConfig>();
    catalog.Add<AdsTrackingConfig>();
    catalog.Add<NoAdsConfig>();
    catalog.Add<NoAdsTooltipConfig>();
    catalog.Add<RvProgressBarConfig>();
    catalog.Add<TasksRvCostConfig>();
}

// Screens, popups and controllers that the engine has to know by type. HouseAds and AdCover are
// looked up in the scene above, and both places cope with their absence.
void registerAdsTypes(engine::TypeRegistry& types) {
    types.add<Presentation::HouseAds>();
    types.add<Presentation::AdCover>();
    types.add<Presentation::DefaultBannerController>();
    types.add<Presentation::AdsOffersPopup>();
    types.add<NoAdsDirectPurchaseController>();
    types.add<NoAdsCloseButtonController>();
    types.add<NoAdsTimerController>();
    types.add<StoreNoAdsTutorialPopup>();
    types.add<RvProgressBarView>();
    types.add<RvProgressBarController>();
    types.add<RvProgressNotificationView>();
}

}  // namespace Kestrova::Tillwick
