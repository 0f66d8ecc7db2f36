/*
 * Decides, for each kind of ad, whether the player may see it now, shows it, and keeps the counts
 * that limit the next one. InitializeAsync takes the configuration and subscribes to the game's
 * messages, and FetchAsync then builds caps, filters and bidding multipliers from the saved state
 * and the player's segments. The methods that show an ad first ask for a reason to refuse, and an
 * empty text means yes. Videos and interstitials count an ad before it plays and start its pause
 * afterwards, and both push forward the same _nextInterstitialTime. Banners follow OnUpdate
 * instead of being asked for.
 */
#include "ads/policy/ads_feature_impl.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <tuple>
#include <utility>

#include "ads/api/video_substitute.h"
#include "ads/policy/ad_network.h"
#include "analytics/api/milestone_events.h"
#include "core/api/application_messages.h"
#include "core/api/messenger.h"
#include "data/api/configuration.h"
#include "data/api/http_factory.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/files/paths.h"
#include "engine/prefs/preferences.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_info.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "player/api/owed_rewards.h"
#include "player/api/player2.h"
#include "player/api/save_manager.h"
#include "ui/api/localization.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(AdsDto) {
    FIELD(tp);
    FIELD(fr);
    FIELD(s);
    FIELD(at);
}
ENGINE_DESCRIBE(AdCapsDto) {
    FIELD(ap);
    FIELD(s);
    FIELD(c);
    FIELD(at);
}
ENGINE_DESCRIBE(AdsCampaignDto) {
    FIELD(rvcap);
    FIELD(iscap);
    FIELD(cd1);
    FIELD(rvcap2);
    FIELD(iscap2);
    FIELD(cd2);
    FIELD(rvcap3);
    FIELD(iscap3);
    FIELD(cd3);
}
ENGINE_DESCRIBE(AdsCooldownDto) {
    FIELD(s);
    FIELD(cldn);
}
ENGINE_DESCRIBE(MrecCampaignDto) {
    FIELD(id);
    FIELD(sg);
    FIELD(s);
    FIELD(f);
    FIELD(iss);
}
ENGINE_DESCRIBE(AdsVideoDto) {
    FIELD(id);
    FIELD(sg);
    FIELD(vp);
    FIELD(s);
    FIELD(st);
    FIELD(rvt);
    FIELD(img);
    FIELD(surl_android);
}
ENGINE_DESCRIBE(AdsConfig) {
    FIELD(ads);
    FIELD(adCaps);
    FIELD(generalCaps);
    FIELD(iscldn);
    FIELD(rvcldn);
    FIELD(s);
    FIELD(rvs);
    FIELD(rves);
    FIELD(its);
    FIELD(ites);
    FIELD(bns);
    FIELD(bnes);
    FIELD(mrs);
    FIELD(mres);
    FIELD(aos);
    FIELD(aoes);
    FIELD(mrc);
    FIELD(videos);
    MARK("tag", "advertisement");
}
// ic and rvc run on from one session to the next, while FetchAsync takes icd and rvcd back only if
// the last session began on the current day. GetFeatureState fills all six.
ENGINE_DESCRIBE(AdsFeatureState) {
    FIELD(RvCaps);
    FIELD(IsCaps);
    FIELD(ic);
    FIELD(icd);
    FIELD(rvc);
    FIELD(rvcd);
}

namespace {

// Ties a moment from the configuration to its two placement names. The video's name becomes the
// key in _adsData, and TryGetAdsData finds the entry by either name.
struct Moment {
    AdsTriggerTypes type;
    const char *video, *interstitial;
};
// Searched by type, so the order of the rows doesn't matter. RevealLevel and WordleTimer have no
// row, and InitializeAsync passes over entries for them.
constexpr Moment moments[] = {
    {AdsTriggerTypes::DailyBonusClose, "DailyBonus", "DailyBonusClose"},
    {AdsTriggerTypes::HourlyBonus, "HourlyBonus", "HourlyBonus"},
    {AdsTriggerTypes::StoreClose, "StoreClose", "StoreClose"},
    {AdsTriggerTypes::POClose, "PersonalOffer", "PersonalOfferClose"},
    {AdsTriggerTypes::ThreePOClose, "ThreePartedPromotion", "ThreePartedPromotionClose"},
    {AdsTriggerTypes::RewardClose, "WelcomeBackGift", "WelcomeBackGiftClose"},
    {AdsTriggerTypes::PiggyBankClose, "PiggyBank", "PiggyBankClose"},
    {AdsTriggerTypes::OutOfBoostersClose, "OutOfBoosters", "OutOfBoostersClose"},
    {AdsTriggerTypes::WordleClose, "WordleClose", "WordleClose"},
    {AdsTriggerTypes::PreLevelStarted, "PreLevelStarted", "PreLevelStarted"},
    {AdsTriggerTypes::TaskCompleted, "TaskCompleted", "TaskCompleted"},
    {AdsTriggerTypes::LevelCompleted, "LevelCompleted", "LevelCompleted"},
    {AdsTriggerTypes::GameUnpaused, "GameUnpaused", "GameUnpaused"},
    {AdsTriggerTypes::PreDailyChaseStarted, "PreDailyChaseStarted", "PreDailyChaseStarted"},
    {AdsTriggerTypes::QuitLevel, "LevelQuit", "LevelQuit"},
    {AdsTriggerTypes::RetryLevel, "LevelRetry", "LevelRetry"},
};

// Ads to listen to: for whom (everybody when it is empty), on every how many-th occasion, and how long after another.
constexpr TextSetting AudioAdSegments{"odeeo_audio_icon_ad_segments"};
// With 0 or less ShowAudioAd doesn't count occasions at all, and only the cooldown holds ads
// apart.
constexpr IntSetting AudioAdFrequency{"odeeo_audio_icon_ad_frequency"};
constexpr IntSetting AudioAdCooldown{"odeeo_audio_ad_cooldown_seconds"};

// The support screen leaves it: who comes back from there isn't greeted by an ad.
constexpr const char* fromSupportKey = "dont_show_ads_on_return_from_support";

// Reports an ad that was worth more than the pause after the last one.
constexpr const char *AfterTime = "ads_inter_cd_ecpm", *AtOnce = "ads_rv_inter_cd_ecpm";

// Owe files the promised reward under this key and ShowRewardedVideoAsync forgets it by the same
// key, so both have to use this constant.
constexpr const char* OwedForVideo = "ads.late_reward";

// The tail of a refusal in the log: how long the filter still waits, and how much of its cap is
// used. It starts with a space because it is joined directly to the reason.
std::string StateOf(const AdImpressionCounter& counter) {
    return engine::format(" (Cooldown: {0}, Caps: {1}/{2})",
                          {counter.CooldownLeft(), counter.Impressions(), counter.Cap()});
}

}  // namespace

// Lets through every fr-th occasion and starts over. With fr = 3 the counter goes 0, 1, 2 with two
// refusals, then 2 + 1 isn't below 3, so the third call returns true and resets it. With fr at 0
// or 1 each call returns true. Every call counts, so ask once per occasion.
bool AdsData::TryTrigger() {
    if (_shownCounter + 1 < _config.fr) {
        ++_shownCounter;
        return false;
    }
    _shownCounter = 0;
    return true;
}

AdsFeature::AdsFeature(FeatureContext& context, Ads::AdCompositionRoot& ads, Surroundings surroundings)
    : AbstractFeature(context, ProductFeatureAttribute("AdsFeature"), 1),
      _ads(ads),
      _surroundings(std::move(surroundings)) {}

// Without a configuration _hasConfig stays false, and IsInitializedAndEnabled keeps everything off
// however the segments stand. The subscriptions below are made all the same.
engine::Task<void> AdsFeature::InitializeAsync(std::shared_ptr<const AdsConfig> config, engine::CancelToken) {
    _hasConfig = config != nullptr;
    if (config) _config = *config;
    for (const AdsDto& ad : _config.ads) {
        const auto moment = std::ranges::find(moments, ad.tp, &Moment::type);
        if (moment == std::end(moments)) continue;
        // The first entry for a moment wins. A later one for the same moment, even with another
        // segment or frequency, leaves only the warning.
        if (!_adsData.try_emplace(moment->video, ad, moment->video, moment->interstitial).second)
            Logging::Warning(Logger(), std::string("[Ads] Ads configuration for placement ") + moment->video +
                                           " is already registered");
    }
    _paused = Messaging::Messenger::Default().Register<Messaging::OnApplicationPauseMessage>(
        [this](const Messaging::OnApplicationPauseMessage& message) {
            // The ad side hears of both pausing and returning. Everything after the next line is
            // for the return only.
            _ads.OnPause(message.Pause);
            if (message.Pause) return;
            engine::Preferences& preferences = engine::Preferences::current();
            if (preferences.has(fromSupportKey)) {
                // The mark is good for one return, so it is removed and flushed as soon as it is
                // seen. If it stayed, the next return would go without an ad too.
                preferences.remove(fromSupportKey);
                preferences.flush();
            } else if (!_ads.IsPresenting() && HasAdsData("GameUnpaused")) {
                // A message handler can't wait for the ad, so the task is let go. Refusals are
                // logged inside, and what presenting throws is caught there.
                ShowInterstitialAsync("GameUnpaused", false).forget();
            }
        });
    // Levels bring the player among those who see cards.
    _levelCompleted =
        Messaging::Messenger::Default().Register<LevelCompletedMessage>([this](const LevelCompletedMessage&) {
            // Once there is a filter it stays, because choosing again would replace it together
            // with what it has counted.
            if (!_mrecFilter) ChooseCardRule();
        });
    // Whoever has paid for it is free from ads at once.
    _inventory = Inventory().Changed.subscribe([this] { UpdateBanner(); });
    // Without a banner controller there is nothing to listen to, and OnUpdate still calls
    // UpdateBanner.
    if (Ads::BannerController* banner = _ads.FindController(Ads::AdUnitTypes::Banner))
        _bannerLoaded = banner->Loaded.subscribe([this] { UpdateBanner(); });
    return engine::doneTask();
}

// Builds everything that depends on the player: caps, daily filters, card rule, own videos and
// bidding. A player without saved state starts from default counts. RefuseVideo and
// CheckInterstitial use the placement caps without asking whether they exist, so both must be set
// here before any ad is requested.
engine::Task<void> AdsFeature::FetchAsync(std::optional<AdsFeatureState> state, engine::CancelToken) {
    const AdsFeatureState saved = state.value_or(AdsFeatureState());
    std::vector<AdCapsDto> videos, interstitials;
    // One list in the configuration holds the caps for both kinds. Whatever isn't marked as a
    // video is an interstitial.
    for (const AdCapsDto& cap : _config.adCaps)
        (cap.at == AdvertisementTypes::RewardVideoAds ? videos : interstitials).push_back(cap);
    Segments::ISegmentQueryable& segments = Context().SegmentQueryable;
    _rewardedAdCaps.emplace(std::move(videos), segments, saved.RvCaps.value_or(AdCapsState()));
    _interstitialAdCaps.emplace(std::move(interstitials), segments, saved.IsCaps.value_or(AdCapsState()));
    _interCounter = saved.ic;
    _rvCounter = saved.rvc;

    const Segments::SegmentQueryPtr query = segments.Query();
    // This only writes to the log. The refusal itself comes from IsInitializedAndEnabled, which
    // asks the same segments.
    if (!query->ContainsAny(_config.s)) Logging::Info(Logger(), "Ads are disabled");
    // Picks the daily limits for one kind of ad. Entries whose first cap for that kind is 0 or
    // less are dropped before the choice, so an entry with rvcap = 5 and iscap = 0 can be picked
    // for videos but never hides another entry from interstitials. The two filters may therefore
    // come from different entries.
    const auto pick = [&](std::int32_t AdsCampaignDto::*cap) {
        std::vector<AdsCampaignDto> limited = _config.generalCaps;
        std::erase_if(limited, [cap](const AdsCampaignDto& entry) { return entry.*cap <= 0; });
        const AdsCampaignDto* best = PickForPlayer(limited, *query);
        // The winner points into the local list, so it is copied out before that list goes away.
        return best ? std::optional(*best) : std::nullopt;
    };
    // With no entry for the player the filter stays empty, which the checks read as no overall
    // limit. Clearing first keeps the filter of an earlier fetch from living on.
    _rvFilter.reset();
    _interFilter.reset();
    if (const auto caps = pick(&AdsCampaignDto::rvcap)) _rvFilter.emplace(*caps, true);
    if (const auto caps = pick(&AdsCampaignDto::iscap)) _interFilter.emplace(*caps, false);
    // The day's counts are carried over only within one UTC day. If 4 videos were saved and the
    // last session began yesterday, the new filter isn't given the 4.
    if (Player().LastSessionStartTime().date() == engine::utcNow().date()) {
        if (_rvFilter) _rvFilter->SetImpressions(saved.rvcd);
        if (_interFilter) _interFilter->SetImpressions(saved.icd);
    }

    const Configuration::IConfiguration& settings = Context().Config;
    // The first of the three segment settings that fits decides, so a player in both X and Y gets
    // X's period. Anyone in none of them sees an interstitial after 3 tasks at the earliest.
    _taskCompletedInterstitialFrequency =
        IsPlayerIn(GetInterstitialShowXTaskPeriodSegments)   ? GetInterstitialShowXTaskPeriod(settings)
        : IsPlayerIn(GetInterstitialShowYTaskPeriodSegments) ? GetInterstitialShowYTaskPeriod(settings)
        : IsPlayerIn(GetInterstitialShowZTaskPeriodSegments) ? GetInterstitialShowZTaskPeriod(settings)
                                                             : 3;
    // ChooseCardRule returns early where no rule fits and leaves these fields alone, so the old
    // rule has to be cleared before it runs.
    _mrecFilter.reset();
    _mrecInterCounter = _mrecInterCounterMax = 0;
    ChooseCardRule();
    std::vector<AdsVideoDto> ownVideos;
    std::ranges::copy_if(_config.videos, std::back_inserter(ownVideos),
                         [&](const AdsVideoDto& video) { return IsForPlayer(video, *query); });
    // Has to be worked out before the list is moved into the service below. The film store is only
    // built if at least one of the player's videos has an address.
    const bool hasFilms =
        std::ranges::any_of(ownVideos, [](const AdsVideoDto& video) { return !video.vp.empty(); });
    _videoService.emplace(std::move(ownVideos), _surroundings.ShowVideo, hasFilms ? MakeFilmStore() : nullptr,
                          Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), Logger());
    // Starts at the full frequency so that the first request isn't held back. With a frequency of
    // 4 the counter goes from 4 to 5, which isn't below 4. After an ad it restarts at 0.
    _audioIconCounter = AudioAdFrequency(settings);
    SetUpBidding();
    return engine::doneTask();
}

// Sets how many interstitials must lie between two cards, and the impression filter if the rule
// has one. A rule without a filter still sets the count, and leaves _mrecFilter empty, so the next
// completed level chooses again.
void AdsFeature::ChooseCardRule() {
    const MrecCampaignDto* rule = PickForPlayer(_config.mrc, *Context().SegmentQueryable.Query());
    if (!rule) return;
    _mrecInterCounterMax = rule->iss;
    if (!rule->f) return;
    _mrecFilter = rule->f->ToFilter();
    Logging::Log(Logger(), Logging::LogLevel::Debug, {}, "MREC filter={Filter}", _mrecFilter->ToString());
}

std::shared_ptr<Data::Remote::RemoteFileDataProvider> AdsFeature::MakeFilmStore() const {
    Data::Remote::RemoteFileDataProviderBuilder builder(
        Context().LoggerFactory.CreateLogger("AdsVideo"),
        Context().ServiceProvider.Get<Http::IHttpClientFactory>(), "AdsVideo");
    return builder.WithRequestPriority(Http::HttpRequestPriority::Background)
        .WithFileCache(engine::Paths::current().persistent)
        .WithTempDirectory(engine::Paths::current().cache)
        .Build();
}

// A kind that isn't switched on for the player gets the multiplier 0, which keeps it out.
void AdsFeature::SetUpBidding() {
    const Configuration::IConfiguration& settings = Context().Config;
    // Gives 0 to players outside the segments. For the others a positive value for their segment
    // beats the plain setting, and a missing, unreadable, zero or negative one falls back to it.
    // With 1.5 for the segment and 1.2 plain the result is 1.5, and with 0 for the segment it is
    // 1.2.
    const auto multiplier = [&](const OptionalSetting& segments, const FloatSetting& plain,
                                const OptionalSetting& segmented) {
        if (!IsPlayerIn(segments)) return 0.0f;
        const double forPlayer = SegmentedNumber(segmented(settings)).value_or(0);
        return forPlayer > 0 ? static_cast<float>(forPlayer) : plain(settings);
    };
    Ads::HighestValueBiddingProvider& bidding = _ads.Bidding();
    const float rewarded =
        multiplier(GetRvOverrideSegments, GetRvOverrideMultiplier, GetRvOverrideMultiplierSegmented);
    // The first name is the kind that is asked for, the second the kind that may stand in for it.
    bidding.SetOverrideMultiplier("RewardedVideo", "Interstitial", rewarded);
    const float appOpen = multiplier(GetAppOpenOverrideSegments, GetAppOpenOverrideMultiplier,
                                     GetAppOpenOverrideMultiplierSegmented);
    const float card =
        multiplier(GetMrecOverrideSegments, GetMrecOverrideMultiplier, GetMrecOverrideMultiplierSegmented);
    const float native = multiplier(GetNativeAdOverrideSegments, GetNativeAdOverrideMultiplier,
                                    GetNativeAdOverrideMultiplierSegmented);
    for (const char* asked : {"RewardedVideo", "Interstitial"}) {
        bidding.SetOverrideMultiplier(asked, "AppOpen", appOpen);
        bidding.SetOverrideMultiplier(asked, "MRec", card);
        bidding.SetOverrideMultiplier(asked, "Native", native);
    }
    bidding.SetOverrideMultiplier("AppOpen", "Native", native);
    _isCardStandIn = card > 0;
    _isNativeStandIn = native > 0;
    const auto log = [this](const char* text, auto... values) {
        Logging::Log(Logger(), Logging::LogLevel::Debug, {}, text, values...);
    };
    log("RV override enabled: {Value}", rewarded > 0);
    log("RV override multiplier: {Value}", rewarded);
    log("MREC override enabled: {Value}", card > 0);
    log("MREC override multiplier: {Value}", card);
    log("AppOpen override enabled: {Value}", appOpen > 0);
    log("AppOpen override multiplier: {Value}", appOpen);
    log("NativeAd override enabled: {Value}", native > 0);
    log("NativeAd override multiplier: {Value}", native);

    // 0 means that no price breaks the cooldown at once, and a missing or negative setting ends up
    // there too. CheckInterstitial tests for it before comparing, since otherwise every ad would
    // be worth at least 0.
    _rvInterResetEcpm = std::max(0.0, SegmentedNumber(GetRvInterEcpmSegmented(settings)).value_or(0));
    // The price comes first, then the seconds. Both fall back to 0 together, and a price of 0
    // switches this exception off in CheckInterstitial.
    std::tie(_interResetEcpm, _interResetCdSeconds) =
        SegmentedPair(GetInterEcpmCdSegmented(settings)).value_or(std::pair(0.0, 0.0));
    log("RV/Inter reset ECPM: {Value}", _rvInterResetEcpm);
    log("Inter reset ECPM/CD: {Value}/{Cd}", _interResetEcpm, _interResetCdSeconds);

    // Cleared before the early return, so that a player who has left the segments doesn't keep the
    // filter of an earlier set-up.
    _interRvOverrideFilter.reset();
    if (!IsPlayerIn(GetInterRvOverrideSegments)) {
        return bidding.SetOverrideMultiplier("Interstitial", "RewardedVideo", 0.0f);
    }
    // The first value is the multiplier, the second the pause in seconds between two such videos.
    // With 0 seconds there is no filter, and the multiplier holds at any time.
    const auto [times, seconds] =
        SegmentedPair(GetInterRvOverrideMultiplierSegmented(settings)).value_or(std::pair(0.0, 0.0));
    if (seconds > 0) {
        _interRvOverrideFilter.emplace();
        _interRvOverrideFilter->SetFrequency(1);
        _interRvOverrideFilter->SetCooldown(engine::TimeSpan::fromSeconds(seconds));
    }
    log("Inter/RV override multiplier: {Value}, {Filter}", times,
        _interRvOverrideFilter ? _interRvOverrideFilter->ToString() : std::string());
    // A function instead of a fixed number, because the answer changes with time: the multiplier
    // while the filter agrees, 0 while it doesn't. It only peeks. The filter moves on in
    // ShowInterstitialAsync, after a rewarded ad has really been shown in place of an
    // interstitial.
    bidding.SetOverrideMultiplier(
        "Interstitial", "RewardedVideo", [this, times = times](const auto&, const auto&) {
            return !_interRvOverrideFilter || _interRvOverrideFilter->Peek() ? static_cast<float>(times)
                                                                             : 0.0f;
        });
}

// Empty if the setting is missing, holds nothing for the player's segments, or isn't a number. The
// callers decide what that means: 0 for bidding, and a no in IsWorthAnInterstitial.
std::optional<double> AdsFeature::SegmentedNumber(const std::optional<std::string>& setting) const {
    const auto value = setting ? AppTools::TryGetSegmentedValue(*setting, *Context().SegmentQueryable.Query())
                               : std::nullopt;
    return value ? engine::parseDouble(*value) : std::nullopt;
}

// Both halves must be numbers. If one can't be read the other is dropped too, so a price never
// comes without its seconds.
std::optional<std::pair<double, double>> AdsFeature::SegmentedPair(
    const std::optional<std::string>& setting) const {
    const auto values = setting
                            ? AppTools::TryGetSegmentedValues(*setting, *Context().SegmentQueryable.Query())
                            : std::nullopt;
    const auto first = values ? engine::parseDouble(values->first) : std::nullopt;
    const auto second = values ? engine::parseDouble(values->second) : std::nullopt;
    return first && second ? std::optional(std::pair(*first, *second)) : std::nullopt;
}

// The counterpart of FetchAsync, which reads these fields back. Placement caps that haven't been
// built yet are left out of the state, and FetchAsync replaces them with empty ones.
std::optional<AdsFeatureState> AdsFeature::GetFeatureState() {
    AdsFeatureState state;
    if (_rewardedAdCaps) state.RvCaps = _rewardedAdCaps->GetSerializableState();
    if (_interstitialAdCaps) state.IsCaps = _interstitialAdCaps->GetSerializableState();
    state.ic = _interCounter;
    // Without a filter nobody has counted the day's ads, so 0 is saved.
    state.icd = _interFilter ? _interFilter->Impressions() : 0;
    state.rvc = _rvCounter;
    state.rvcd = _rvFilter ? _rvFilter->Impressions() : 0;
    return state;
}

// Beyond what the base class asks, there must be a configuration and the player must be in one of
// the segments that get ads at all. The refusals for videos, interstitials, banners and cards
// begin with this.
bool AdsFeature::IsInitializedAndEnabled() const {
    return _hasConfig && AbstractFeature::IsInitializedAndEnabled() && IsIn(_config.s, {});
}

// Being left out beats being in. With segments 10 and 20 and 20 excluded, a player in both gets
// false, and a player in 10 alone gets true.
bool AdsFeature::IsIn(const std::vector<std::int32_t>& segments,
                      const std::vector<std::int32_t>& excluded) const {
    const Segments::SegmentQueryPtr query = Context().SegmentQueryable.Query();
    return query->ContainsAny(segments) && !query->ContainsAny(excluded);
}

// A missing ad network counts as being free too. RefuseVideo doesn't ask this, so a player who has
// bought NoAds can still watch videos for a reward.
bool AdsFeature::IsFreeFromAds() const {
    return !HasAdNetwork() || Inventory().Contains(SkuId::NoAds) || _surroundings.HasVipNoAds();
}

// Asks what IsFreeFromAds asks, but returns the reason for the log, empty if ads are allowed.
// CheckInterstitial passes NoInterstitials, so that this purchase stops interstitials as well.
// Purchases come first, so the log names them and their time left even where other reasons also
// hold.
std::string AdsFeature::RefuseFree(SkuId alsoFreeBy) const {
    for (const SkuId sku : {SkuId::NoAds, alsoFreeBy}) {
        if (Inventory().Contains(sku))
            return engine::format(" skipped because NoAds SKU is present (time left is {0})",
                                  {Inventory().GetSkuTimer(sku)});
    }
    if (!HasAdNetwork()) return " skipped because there is no ad network";
    return _surroundings.HasVipNoAds() ? " skipped because player is VIP Subscriber)" : "";
}

// The reason is joined straight to the placement, so each one brings its own leading space.
// ReportBrokenCooldown uses the same form for an ad that does go ahead.
void AdsFeature::Skip(const char* kind, const std::string& placement, const std::string& reason) {
    Logging::Debug(Logger(), std::string("[Ads] ") + kind + " for placement " + placement + reason);
}

// Finds the moment by either of its names, so "DailyBonusClose" leads to the entry stored under
// "DailyBonus". That is why the map is walked instead of looked up by key. The first match
// decides: if its segment isn't the player's, the result is null and no other entry is tried. The
// caller gets the live entry, whose counter TryTrigger changes.
AdsData* AdsFeature::TryGetAdsData(const std::string& placement) const {
    if (!IsInitializedAndEnabled()) return nullptr;
    for (auto& [name, data] : _adsData) {
        if (name != placement && data.InterstitialPlacement() != placement) continue;
        return Context().SegmentQueryable.Query()->Contains(data.Segment()) ? &data : nullptr;
    }
    return nullptr;
}

// Videos for a reward -----------------------------------------------------------------------------------------------

std::string AdsFeature::RefuseVideo(const std::string& placement, double* value) const {
    // Zeroed before the first refusal, so a caller never reads an old price. CanPresent is the one
    // that may fill it, at the very end.
    if (value) *value = 0;
    if (!IsInitializedAndEnabled()) return " skipped because feature is disabled";
    if (!IsIn(_config.rvs, _config.rves)) return " skipped because of RV segment check";
    // Only asks. The impression is counted by MoveNext in ShowRewardedVideoAsync, so buttons can
    // check as often as they like.
    if (_rvFilter && !_rvFilter->Next())
        return " skipped because of global RV cap/cooldown" + StateOf(*_rvFilter);
    if (!_rewardedAdCaps->IsAllow(placement)) return " skipped because of RV placement caps";
    // Either source is enough: a network's ad or one of our own videos. ShowRewardedVideoAsync
    // asks the networks again to learn which it is.
    if (!_ads.CanPresent("RewardedVideo", placement, nullptr, value) && !CanPlayOwnVideo())
        return " skipped because of provider caps or video availability";
    return {};
}

// An own video mustn't start over a network's ad that is still on the screen. Before FetchAsync
// there is no service and the answer is no.
bool AdsFeature::CanPlayOwnVideo() const {
    return _videoService && _videoService->CanPlay() && !_ads.IsPresenting();
}

// Tells whether the player gets videos at all. Caps, cooldowns and loaded ads don't matter here,
// unlike in CanShowRewardedVideo.
bool AdsFeature::IsRvEnabled() const {
    return IsInitializedAndEnabled() && IsIn(_config.rvs, _config.rves);
}

bool AdsFeature::CanShowRewardedVideo(const std::string& placement) const {
    return RefuseVideo(placement).empty();
}

bool AdsFeature::CanShowRewardedVideo(const std::string& placement, double& value) const {
    return RefuseVideo(placement, &value).empty();
}

// The smaller of what the day and the placement still allow: 5 left overall and 2 at the placement
// give 2. Without a daily filter the first number is the largest integer, so the placement decides
// alone. It may be called before FetchAsync, hence the check for the caps.
std::int32_t AdsFeature::GetAdsLeftUntilCap(const std::string& placement) const {
    if (!IsIn(_config.rvs, _config.rves)) return 0;
    const std::int32_t left =
        _rvFilter ? _rvFilter->ImpressionsLeft() : std::numeric_limits<std::int32_t>::max();
    return _rewardedAdCaps ? std::min(left, _rewardedAdCaps->GetAdsLeftUntilCap(placement)) : left;
}

// Returns true if the player has earned the reward, and the caller then pays it out. The promised
// bundle isn't paid here. It is only noted as a debt by Owe while the ad is up, and the note is
// removed at the end.
engine::Task<bool> AdsFeature::ShowRewardedVideoAsync(std::string placement, std::string sender,
                                                      SkuBundle promised) {
    double value = 0;
    if (const std::string reason = RefuseVideo(placement, &value); !reason.empty()) {
        Skip("Rewarded video", placement, reason);
        co_return false;
    }
    // A substitute may take over and offer something else for the same reward. It is told what the
    // video would be worth. If it does, this call ends with its answer, and no video is counted,
    // no cooldown starts and no completion message is sent.
    if (auto* substitute = Context().ServiceProvider.Find<IVideoSubstitute>()) {
        if (const auto earned = substitute->TryOffer(placement, sender, value)) {
            _isLastRewardForInstall = co_await *earned;
            co_return _isLastRewardForInstall;
        }
    }
    _isLastRewardForInstall = false;
    // Counted and saved before the ad plays, so an ad that fails or is broken off by the end of
    // the game still uses up its place in the caps.
    if (_rvFilter) _rvFilter->MoveNext();
    _rewardedAdCaps->AddWatched(placement);
    SaveFeatureState();
    bool shouldReward = false;
    // Handed to whichever side plays the video, to be called when the reward is earned. The bundle
    // is moved into it, so promised is empty from here on.
    const auto earned = [this, promised = std::move(promised)] { Owe(promised); };
    try {
        if (_ads.CanPresent("RewardedVideo", placement)) {
            shouldReward = (co_await _ads.Present("RewardedVideo", placement, {}, earned)).ShouldReward;
        } else {
            shouldReward = co_await _videoService->PlayRewardedVideoAsync(earned);
        }
        if (shouldReward) {
            // A watched video also puts off the next interstitial, by the pause in rvcldn. A video
            // left without a reward doesn't.
            ApplyCooldown(_config.rvcldn, GetRvInterstitialCooldownSegment(Context().Config));
            ++_rvCounter;
            if (auto* analytics = Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>())
                Analytics::Events::AdsRewardedEvent::SendAdsRewarded(*analytics);
            SaveFeatureState();
        }
        // Sent for videos closed too early as well, with shouldReward false. Listeners hear
        // nothing if presenting throws.
        Messaging::Messenger::Send(RewardedVideoCompletedMessage(placement, shouldReward, _rvCounter));
    } catch (...) {
        const engine::Error error = engine::Error::current();
        LogException(error);
        // A cancelled ad isn't a failure the player should read about, so it is logged but brings
        // no popup.
        auto* popups =
            error.isCancelled() ? nullptr : Context().ServiceProvider.Find<Marrowtap::IPopupManager>();
        if (popups) {
            popups->ShowMessagePopup(
                Localized("ads.failed.title", "Oops!"),
                Localized(
                    "ads.failed.text",
                    "Something went wrong\n\nI suspect sabotage from those snobby jerks at Zividoru Farms!"));
        }
    }
    // Moves the time of the impression to the end of the ad, so the length of the video isn't
    // taken off the pause before the next one.
    if (_rvFilter) _rvFilter->SetImpressionTime(engine::utcNow());
    engine::guarded("RewardedAdsCompleted", [&] {
        _surroundings.Placements.Invoke("RewardedAdsCompleted", PlacementArgs(shouldReward));
    });
    // Whoever has asked for the video pays in this call.
    ForgetOwedReward(Player(), OwedForVideo);
    co_return shouldReward;
}

// The player may be led away by the ad, and the game killed behind it.
void AdsFeature::Owe(const SkuBundle& reward) {
    // A call without a promised bundle leaves no debt and causes no save.
    if (reward.IsEmpty()) return;
    OweReward(Player(), {OwedForVideo, "Thanks for watching!", reward, {}});
    // Saved right away, since a debt that waited for a later save would be lost if the game were
    // killed behind the ad.
    if (auto* saves = Context().ServiceProvider.Find<Marrowtap::SaveManager>()) saves->SaveNow();
}

// Interstitials -----------------------------------------------------------------------------------------------------

AdsFeature::InterstitialCheck AdsFeature::CheckInterstitial(const std::string& placement,
                                                            bool ignoreCooldown) const {
    // Answers not only whether the ad may come, but also its price, the seconds since the last
    // one, and whether it gets past a cooldown and by which rule. It changes no counters, so
    // CanShowInterstitial and IsWorthAnInterstitial may call it freely.
    InterstitialCheck check{.IgnoresCooldown = ignoreCooldown};
    const auto refuse = [&](std::string reason) {
        check.Refusal = std::move(reason);
        return check;
    };
    if (!IsInitializedAndEnabled()) return refuse(" skipped because feature is disabled");
    // Asked this early because the price is needed for the cooldown rules below. A missing ad is
    // refused only at the end, where an own video may fill in.
    const bool isReady = _ads.CanPresent("Interstitial", placement, nullptr, &check.Ecpm);
    if (!IsIn(_config.its, _config.ites)) return refuse(" skipped because of interstitial segment check");
    // A caller who ignores the cooldown gets past the placement caps, the pause and the daily
    // filter, but not past what follows: purchases, the first level of the day, the task frequency
    // and availability.
    if (!ignoreCooldown) {
        if (!_interstitialAdCaps->IsAllow(placement))
            return refuse(" skipped because of placement interstitial caps");
        // Two separate limits: the pause that ApplyCooldown sets after videos and interstitials,
        // and the daily filter with its own cap and cooldown.
        const bool isCoolingDown = engine::utcNow() < _nextInterstitialTime,
                   isCapped = _interFilter && !_interFilter->Next();
        if (_lastInterstitialTime != engine::DateTime::min())
            check.Seconds = (engine::utcNow() - _lastInterstitialTime).totalSeconds();
        // An ad worth enough, long enough after the last one, gets past both limits. With a price
        // of 20 and 30 seconds, an ad worth 25 passes 40 seconds after the last one, but after 20
        // seconds it goes on to the branches below. BrokenBy is set only if a limit really stood
        // in the way, so ordinary ads aren't reported.
        if (_interResetEcpm > 0 && check.Ecpm >= _interResetEcpm && check.Seconds > _interResetCdSeconds) {
            check.IgnoresCooldown = true;
            if (isCoolingDown || isCapped) check.BrokenBy = AfterTime;
        } else if (isCoolingDown) {
            // During the pause a second, separate price can still let the ad through, however
            // short the time since the last one. With that price at 0 the pause holds.
            if (_rvInterResetEcpm <= 0 || check.Ecpm < _rvInterResetEcpm)
                return refuse(" skipped because of interstitial cooldown");
            check.IgnoresCooldown = true;
            check.BrokenBy = AtOnce;
        } else if (isCapped) {
            return refuse(" skipped because of global interstitial cap/cooldown" + StateOf(*_interFilter));
        }
    }
    if (std::string reason = RefuseFree(SkuId::NoInterstitials); !reason.empty())
        return refuse(std::move(reason));
    // Holds only inside a level. Between levels an interstitial may come even if none has been
    // passed today.
    if (GetAdsDisableInterstitialsUntilLevelPassed(Context().Config) && Context().AppInfo.IsInLevel() &&
        Player().LevelsPassedToday() == 0)
        return refuse(" skipped because no levels were passed yet");
    // With a frequency of 3 and one task done, the ad is refused with 2 tasks left.
    // ShowInterstitialAsync sets the counter back.
    if (placement == "TaskCompleted" && _taskCompletedCounter < _taskCompletedInterstitialFrequency)
        return refuse(engine::format(" skipped because of frequency settings ({0} task(s) left)",
                                     {_taskCompletedInterstitialFrequency - _taskCompletedCounter}));
    // An own video fills in only if it can play now and one of them is also meant to come by
    // itself.
    if (!isReady && !(CanPlayOwnVideo() && _videoService->CanPlayInterstitial()))
        return refuse(" skipped because of the provider caps or video availability");
    return check;
}

bool AdsFeature::CanShowInterstitial(const std::string& placement, bool ignoreCooldown) const {
    return CheckInterstitial(placement, ignoreCooldown).Refusal.empty();
}

// The price must be strictly above the one set for the player's segment. Without such a setting
// the answer is no, even if an interstitial could be shown.
bool AdsFeature::IsWorthAnInterstitial(const std::string& placement) const {
    const InterstitialCheck check = CheckInterstitial(placement, false);
    const auto price = SegmentedNumber(GetTaskCompletedValuesSegmeted(Context().Config));
    return check.Refusal.empty() && price && check.Ecpm > *price;
}

// Checks, counts, shows and then starts the pauses. It reports nothing back to the caller: a
// refusal only reaches the log, and the completion message is sent only after an attempt to show
// an ad.
engine::Task<void> AdsFeature::ShowInterstitialAsync(std::string placement, bool ignoreCooldown) {
    const InterstitialCheck check = CheckInterstitial(placement, ignoreCooldown);
    if (!check.Refusal.empty()) {
        Skip("Interstitial", placement, check.Refusal);
        co_return;
    }
    if (check.BrokenBy) ReportBrokenCooldown(placement, check);
    if (_interFilter && !_interFilter->MoveNext(check.IgnoresCooldown)) co_return;
    AdsData* moment = TryGetAdsData(placement);
    // A placement without an entry for this player is due each time. With an entry, TryTrigger
    // lets only every so many-th occasion through.
    const bool isDue = !moment || moment->TryTrigger();
    if (isDue) _interstitialAdCaps->AddWatched(placement);
    // Saved even if no ad is due, because the daily filter has already moved on.
    SaveFeatureState();
    if (!isDue) co_return;
    try {
        if (_ads.CanPresent("Interstitial", placement)) {
            const Ads::AdOutcome outcome = co_await _ads.Present("Interstitial", placement);
            // A rewarded video may have won the place of the interstitial. The player then gets a
            // reward without having asked for one, and the filter starts the pause before the next
            // such video.
            if (outcome.Shown && outcome.Shown->IsRewarded) {
                if (_interRvOverrideFilter) _interRvOverrideFilter->MoveNext();
                co_await _surroundings.RewardForInterstitial();
            }
        } else {
            co_await _videoService->PlayInterstitialAsync();
        }
    } catch (...) {
        LogException(engine::Error::current());
    }
    // From here on a failed ad is treated like a shown one: it counts, and it starts the pauses,
    // so a failure doesn't lead to another try straight away.
    ++_interCounter;
    // RefuseMRec compares this with the rule's number, and ShowMRec sets it back to 0.
    ++_mrecInterCounter;
    _lastInterstitialTime = engine::utcNow();
    // An interstitial at any placement uses up a full task counter. With a frequency of 3, a
    // counter of 3 goes back to 0, while a counter of 2 stays and the next task completes it.
    if (_taskCompletedCounter >= _taskCompletedInterstitialFrequency) _taskCompletedCounter = 0;
    ApplyCooldown(_config.iscldn, GetInterstitialCooldownSegment(Context().Config));
    if (_interFilter) _interFilter->SetImpressionTime(engine::utcNow());
    SaveFeatureState();
    Messaging::Messenger::Send(InterstitialCompletedMessage(placement, nullptr, _interCounter));
    engine::guarded("InterstitialAdsClosed",
                    [&] { _surroundings.Placements.Invoke("InterstitialAdsClosed"); });
}

// Logs and sends an event for an ad that got past a cooldown. BrokenBy serves both as the name of
// the event and as the mark of the rule, and comparing it as a pointer works because
// CheckInterstitial assigns only these two constants.
void AdsFeature::ReportBrokenCooldown(const std::string& placement, const InterstitialCheck& check) {
    const bool isByTime = check.BrokenBy == AfterTime;
    Skip("Interstitial", placement,
         " has broken the cooldown because of high eCPM" +
             (isByTime ? engine::format("/CD {0}/{1:N2}s", {check.Ecpm, check.Seconds})
                       : engine::format(" {0}", {check.Ecpm})));
    auto event =
        GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), check.BrokenBy);
    event.AddParameter("ecpm", check.Ecpm);
    // The time since the last ad played no part in the other rule, so it is left out there.
    if (isByTime) event.AddParameter("cd", check.Seconds);
    event.Send();
}

// Sets the earliest time for the next interstitial. It needs both an entry that fits the player
// and the player's membership in the given segment, otherwise nothing changes.
void AdsFeature::ApplyCooldown(const std::vector<AdsCooldownDto>& cooldowns, std::int32_t segment) {
    const Segments::SegmentQueryPtr query = Context().SegmentQueryable.Query();
    const AdsCooldownDto* cooldown = PickForPlayer(cooldowns, *query);
    if (!cooldown || !query->Contains(segment)) return;
    const engine::DateTime end = engine::utcNow() + engine::TimeSpan::fromSeconds(cooldown->cldn);
    // The pause is only ever lengthened. If it runs until 12:05, a new one of 60 seconds set at
    // 12:01 would end at 12:02 and is ignored.
    if (end <= _nextInterstitialTime) return;
    _nextInterstitialTime = end;
    // The log shows local time, while the field itself stays in UTC.
    Logging::Debug(Logger(), engine::format("[{0}] Interstitial cooldown is updated: {1}",
                                            {Tag(), end + engine::Session::current().clock().localOffset()}));
}

// The banner --------------------------------------------------------------------------------------------------------

std::string AdsFeature::RefuseBanner() const {
    if (!IsInitializedAndEnabled()) return " skipped because feature is disabled";
    if (!IsIn(_config.bns, _config.bnes)) return " skipped because of banner segments check";
    return RefuseFree();
}

bool AdsFeature::CanShowBanner() const {
    return RefuseBanner().empty();
}

bool AdsFeature::IsBannerVisible() const {
    const Ads::BannerController* banner = _ads.FindController(Ads::AdUnitTypes::Banner);
    return banner && banner->IsVisible();
}

// The default banner is for when no network banner is visible, so the two don't claim the same
// place.
bool AdsFeature::IsDefaultBannerWanted() const {
    return CanShowBanner() && !IsBannerVisible() && IsPlayerIn(GetDefaultBannerSegments);
}

// Runs on every update as well as after purchases and loads, so it must be cheap to repeat. The
// exchanges keep the previous answer, and the log line and the message go out only when it
// changes.
void AdsFeature::UpdateBanner() {
    const bool isWanted = CanShowBanner();
    if (std::exchange(_wasBannerWanted, isWanted) != isWanted) {
        if (!isWanted) Skip("Banner", "BannerBottom", RefuseBanner());
        Logging::Log(Logger(), Logging::LogLevel::Debug, {}, "Banners enabled: {Value}", isWanted);
    }
    Ads::BannerController* banner = _ads.FindController(Ads::AdUnitTypes::Banner);
    if (banner) banner->SetEnabled(isWanted);
    // Nobody gives up room for a banner that doesn't exist.
    const bool hasRoom = isWanted && ((banner && banner->IsLoaded()) || IsDefaultBannerWanted());
    if (std::exchange(_hasBannerRoom, hasRoom) != hasRoom)
        Messaging::Messenger::Send(BannerRoomChangedMessage());
}

void AdsFeature::OnUpdate() {
    // Comes before the early return, so that the banner also goes away once the feature is off or
    // the player is free from ads.
    UpdateBanner();
    // What may be shown at any moment is loaded before.
    if (!IsInitializedAndEnabled() || IsFreeFromAds()) return;
    const auto prepare = [this](const Ads::AdUnitType& type, bool isWanted) {
        Ads::BannerController* place = isWanted ? _ads.FindController(type) : nullptr;
        if (place) place->Prepare();
    };
    // Cards are loaded for those who see them in their own right and also where they may stand in
    // for another kind.
    prepare(Ads::AdUnitTypes::MRec, _isCardStandIn || IsIn(_config.mrs, _config.mres));
    prepare(Ads::AdUnitTypes::Native, _isNativeStandIn);
    prepare(Ads::AdUnitTypes::AudioIcon, IsForAudioAds());
}

// Ads that greet, cards, and ads to listen to -----------------------------------------------------------------------

std::string AdsFeature::RefuseAppOpen() const {
    // The same grounds as elsewhere, but as bare words without a leading space, since
    // ShowAppOpenAsync puts them into a sentence of its own.
    const Segments::SegmentQueryPtr query = Context().SegmentQueryable.Query();
    return !HasAdNetwork()                      ? "no network"
           : !query->ContainsAny(_config.aos)   ? "not in segments"
           : query->ContainsAny(_config.aoes)   ? "in excluded segments"
           : Inventory().Contains(SkuId::NoAds) ? "NoAds"
           : _surroundings.HasVipNoAds()        ? "VipNoAds"
                                                : "";
}

// isForever tells a waiting caller whether waiting is of any use. Before the feature is ready,
// both answers are false. If it is ready but switched off, or the player is refused, isForever is
// true. If only the ad isn't loaded yet, both are false again and asking later may help.
bool AdsFeature::CanShowAppOpen(bool& isForever) const {
    // As long as the feature comes up, it may still change its mind.
    isForever = IsInitialized();
    if (!IsInitializedAndEnabled()) return false;
    isForever = !RefuseAppOpen().empty();
    return !isForever && _ads.CanPresent("AppOpen", "AppOpen");
}

engine::Task<void> AdsFeature::ShowAppOpenAsync() {
    const auto skip = [this](const std::string& reason) {
        Logging::Info(Logger(), "The AppOpen is skipped for placement AppOpen. Reason " + reason + ".");
    };
    if (!IsInitializedAndEnabled()) co_return;
    if (const std::string reason = RefuseAppOpen(); !reason.empty()) co_return skip(reason);
    if (!_ads.CanPresent("AppOpen", "AppOpen")) co_return;
    try {
        co_await _ads.Present("AppOpen", "AppOpen");
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // An ad that is late or has expired is an ordinary outcome and gets the short skip line.
        // Anything else is logged as an error.
        const std::string type(error.typeName());
        // The player has waited for longer than the ad has.
        type == "AdNotReadyException" || type == "AdExpiredException" ? skip(type) : LogException(error);
    }
}

// Not a mere question: it moves the impression filter on, so call it once for each occasion on
// which a card is really meant to appear.
std::string AdsFeature::RefuseMRec() {
    if (!IsInitializedAndEnabled()) return " skipped because feature is disabled";
    if (!IsIn(_config.mrs, _config.mres)) return " skipped because of segments check";
    if (std::string reason = RefuseFree(); !reason.empty()) return reason;
    // With iss = 2 a card is refused at 0/2 and 1/2 and may come after the second interstitial.
    // Without a rule the maximum is 0 and this never refuses.
    if (_mrecInterCounter < _mrecInterCounterMax)
        return engine::format(" skipped because of intersitital counter ({0}/{1})",
                              {_mrecInterCounter, _mrecInterCounterMax});
    // Only occasions on which nothing else is in the way count.
    if (_mrecFilter && !_mrecFilter->MoveNext())
        return " skipped because of the impression filter (" + _mrecFilter->ToString() + ")";
    const Ads::BannerController* card = _ads.FindController(Ads::AdUnitTypes::MRec);
    return card && card->IsLoaded() ? "" : " skipped because it is not loadede yet";
}

bool AdsFeature::ShowMRec(const std::string& placement) {
    if (const std::string reason = RefuseMRec(); !reason.empty()) {
        Skip("MREC", placement, reason);
        return false;
    }
    // The count of interstitials starts over only when a card is really shown, so refused
    // occasions lose nothing.
    _mrecInterCounter = 0;
    // The controller can't be null here, because RefuseMRec gives a reason where there is none.
    _ads.FindController(Ads::AdUnitTypes::MRec)->SetEnabled(true);
    return true;
}

void AdsFeature::HideMRec() {
    if (Ads::BannerController* card = _ads.FindController(Ads::AdUnitTypes::MRec)) card->SetEnabled(false);
}

bool AdsFeature::HideMRecIfVisible() {
    const Ads::BannerController* card = _ads.FindController(Ads::AdUnitTypes::MRec);
    // Read before hiding, since afterwards the card would no longer count as visible.
    const bool wasVisible = card && card->IsVisible();
    HideMRec();
    return wasVisible;
}

// Shows the card with none of RefuseMRec's checks, and leaves the interstitial count and the
// impression filter as they are. The caller has to know that a card is allowed.
void AdsFeature::ShowMRecUnsafe() {
    if (Ads::BannerController* card = _ads.FindController(Ads::AdUnitTypes::MRec)) card->SetEnabled(true);
}

engine::Rect AdsFeature::GetMRecRect() const {
    const Ads::BannerController* card = _ads.FindController(Ads::AdUnitTypes::MRec);
    return card ? card->Place() : engine::Rect();
}

bool AdsFeature::IsForAudioAds() const {
    return AudioAdSegments(Context().Config).empty() || IsPlayerIn(AudioAdSegments);
}

void AdsFeature::ShowAudioAd() {
    constexpr double seconds = 15;
    const Configuration::IConfiguration& settings = Context().Config;
    const double now = engine::Session::current().clock().realtime();
    Ads::BannerController* icon = _ads.FindController(Ads::AdUnitTypes::AudioIcon);
    const auto skip = [this](const std::string& reason) {
        Logging::Debug(Logger(), "[Odeeo] Audio icon ad not shown because " + reason);
    };
    if (!icon || !IsInitializedAndEnabled()) return;
    if (IsFreeFromAds()) return skip("of player NoAds SKU");
    if (!IsForAudioAds()) return skip("of player segments");
    // The counter goes up on each occasion that reaches this line and goes back only when an ad is
    // shown. With a frequency of 3 the third occasion passes. If the cooldown then refuses it, the
    // counter stays at 3 or more, and the next occasion gets through this test again.
    if (const int frequency = AudioAdFrequency(settings); frequency > 0 && ++_audioIconCounter < frequency)
        return skip(engine::format("of frequency {0}/{1}", {_audioIconCounter, frequency}));
    const double cooldown = AudioAdCooldown(settings);
    if (_audioAdLastShown && now - *_audioAdLastShown < cooldown)
        return skip(engine::format("of cooldown {0}/{1}s", {now - *_audioAdLastShown, cooldown}));
    if (!icon->IsLoaded())
        return Logging::Info(Logger(), "[Odeeo] Audio icon ad not shown because ad is not available");
    _audioIconCounter = 0;
    _audioAdLastShown = now;
    icon->SetEnabled(true);
    // The icon is taken away after 15 seconds unless HideAudioAd is called sooner.
    _audioAdEnd.Start(engine::TimeSpan::fromSeconds(seconds), [this] { HideAudioAd(); });
}

void AdsFeature::HideAudioAd() {
    // Stopped first, so that after an early hide the old timer can't cut short an icon shown
    // later.
    _audioAdEnd.Stop();
    if (Ads::BannerController* icon = _ads.FindController(Ads::AdUnitTypes::AudioIcon))
        icon->SetEnabled(false);
}

}  // namespace Kestrova::Tillwick
