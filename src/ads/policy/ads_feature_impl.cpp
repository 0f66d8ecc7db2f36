#include "ads/policy/ads_feature_impl.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/api/application_messages.h"
#include "core/api/messenger.h"
#include "data/api/configuration.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_info.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "player/api/player2.h"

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
    MARK("tag", "advertisement");
}
ENGINE_DESCRIBE(AdsFeatureState) {
    FIELD(RvCaps);
    FIELD(IsCaps);
    FIELD(ic);
    FIELD(icd);
    FIELD(rvc);
    FIELD(rvcd);
}

namespace {

struct Moment {
    AdsTriggerTypes type;
    const char *video, *interstitial;
};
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

// The support screen leaves it: who comes back from there isn't greeted by an ad.
constexpr const char* fromSupportKey = "dont_show_ads_on_return_from_support";

engine::DateTime UtcNow() {
    return engine::Session::current().clock().utcNow();
}

}  // namespace

bool AdsData::TryTrigger() {
    if (_shownCounter + 1 < _config.fr) {
        ++_shownCounter;
        return false;
    }
    _shownCounter = 0;
    return true;
}

AdsFeature::AdsFeature(FeatureContext& context, Ads::AdCompositionRoot& ads, PlacementCollection& placements,
                       std::function<bool()> hasVipNoAds)
    : AbstractFeature(context, ProductFeatureAttribute("AdsFeature"), 1),
      _ads(ads),
      _placements(placements),
      _hasVipNoAds(std::move(hasVipNoAds)) {}

engine::Task<void> AdsFeature::InitializeAsync(std::shared_ptr<const AdsConfig> config, engine::CancelToken) {
    _hasConfig = config != nullptr;
    if (config) _config = *config;
    for (const AdsDto& ad : _config.ads) {
        const auto moment = std::ranges::find(moments, ad.tp, &Moment::type);
        if (moment == std::end(moments)) continue;
        if (!_adsData.try_emplace(moment->video, ad, moment->video, moment->interstitial).second)
            Logging::Warning(Logger(), std::string("[Ads] Ads configuration for placement ") + moment->video +
                                           " is already registered");
    }
    _paused = Messaging::Messenger::Default().Register<Messaging::OnApplicationPauseMessage>(
        [this](const Messaging::OnApplicationPauseMessage& message) {
            _ads.OnPause(message.Pause);
            if (message.Pause) return;
            engine::Preferences& preferences = engine::Preferences::current();
            if (preferences.has(fromSupportKey)) {
                preferences.remove(fromSupportKey);
                preferences.flush();
            } else if (!_ads.IsPresenting() && HasAdsData("GameUnpaused")) {
                ShowInterstitialAsync("GameUnpaused", false).forget();
            }
        });
    // Whoever has paid for it is free from ads at once.
    _inventory = Inventory().Changed.subscribe([this] { UpdateBanner(); });
    if (Ads::BannerController* banner = _ads.TryGetBannerController())
        _bannerLoaded = banner->Loaded.subscribe([this] { UpdateBanner(); });
    return engine::doneTask();
}

engine::Task<void> AdsFeature::FetchAsync(std::optional<AdsFeatureState> state, engine::CancelToken) {
    const AdsFeatureState saved = state.value_or(AdsFeatureState());
    std::vector<AdCapsDto> videos, interstitials;
    for (const AdCapsDto& cap : _config.adCaps)
        (cap.at == AdvertisementTypes::RewardVideoAds ? videos : interstitials).push_back(cap);
    Segments::ISegmentQueryable& segments = Context().SegmentQueryable;
    _rewardedAdCaps.emplace(std::move(videos), segments, saved.RvCaps.value_or(AdCapsState()));
    _interstitialAdCaps.emplace(std::move(interstitials), segments, saved.IsCaps.value_or(AdCapsState()));
    _interCounter = saved.ic;
    _rvCounter = saved.rvc;

    const Segments::SegmentQueryPtr query = segments.Query();
    const auto pick = [&](std::int32_t AdsCampaignDto::* cap) {
        std::vector<AdsCampaignDto> limited = _config.generalCaps;
        std::erase_if(limited, [cap](const AdsCampaignDto& entry) { return entry.*cap <= 0; });
        const AdsCampaignDto* best = PickForPlayer(limited, *query);
        return best ? std::optional(*best) : std::nullopt;
    };
    _rvFilter.reset();
    _interFilter.reset();
    if (const auto caps = pick(&AdsCampaignDto::rvcap)) _rvFilter.emplace(*caps, true);
    if (const auto caps = pick(&AdsCampaignDto::iscap)) _interFilter.emplace(*caps, false);
    if (Player().LastSessionStartTime().date() == UtcNow().date()) {
        if (_rvFilter) _rvFilter->SetImpressions(saved.rvcd);
        if (_interFilter) _interFilter->SetImpressions(saved.icd);
    }

    const Configuration::IConfiguration& settings = Context().Config;
    _taskCompletedInterstitialFrequency =
        IsPlayerIn(GetInterstitialShowXTaskPeriodSegments)   ? GetInterstitialShowXTaskPeriod(settings)
        : IsPlayerIn(GetInterstitialShowYTaskPeriodSegments) ? GetInterstitialShowYTaskPeriod(settings)
        : IsPlayerIn(GetInterstitialShowZTaskPeriodSegments) ? GetInterstitialShowZTaskPeriod(settings)
                                                             : 3;
    return engine::doneTask();
}

std::optional<AdsFeatureState> AdsFeature::GetFeatureState() {
    AdsFeatureState state;
    if (_rewardedAdCaps) state.RvCaps = _rewardedAdCaps->GetSerializableState();
    if (_interstitialAdCaps) state.IsCaps = _interstitialAdCaps->GetSerializableState();
    state.ic = _interCounter;
    state.icd = _interFilter ? _interFilter->Impressions() : 0;
    state.rvc = _rvCounter;
    state.rvcd = _rvFilter ? _rvFilter->Impressions() : 0;
    return state;
}

bool AdsFeature::IsInitializedAndEnabled() const {
    return _hasConfig && AbstractFeature::IsInitializedAndEnabled() && IsIn(_config.s, {});
}

bool AdsFeature::IsIn(const std::vector<std::int32_t>& segments, const std::vector<std::int32_t>& excluded) const {
    const Segments::SegmentQueryPtr query = Context().SegmentQueryable.Query();
    return query->ContainsAny(segments) && !query->ContainsAny(excluded);
}

bool AdsFeature::IsFreeFromAds() const {
    return Inventory().Contains(SkuId::NoAds) || _hasVipNoAds();
}

void AdsFeature::Skip(const char* kind, const std::string& placement, const std::string& reason) {
    Logging::Debug(Logger(), std::string("[Ads] ") + kind + " for placement " + placement + reason);
}

AdsData* AdsFeature::TryGetAdsData(const std::string& placement) const {
    if (!IsInitializedAndEnabled()) return nullptr;
    for (auto& [name, data] : _adsData) {
        if (name != placement && data.InterstitialPlacement() != placement) continue;
        return Context().SegmentQueryable.Query()->Contains(data.Segment()) ? &data : nullptr;
    }
    return nullptr;
}

// Videos for a reward -----------------------------------------------------------------------------------------------

std::string AdsFeature::RefuseVideo(const std::string& placement) const {
    if (!IsInitializedAndEnabled()) return " skipped because feature is disabled";
    if (!IsIn(_config.rvs, _config.rves)) return " skipped because of RV segment check";
    if (_rvFilter && !_rvFilter->Next()) return " skipped because of global RV cap/cooldown";
    if (!_rewardedAdCaps->IsAllow(placement)) return " skipped because of RV placement caps";
    if (!_ads.CanPresent("RewardedVideo")) return " skipped because of provider caps or video availability";
    return {};
}

bool AdsFeature::CanShowRewardedVideo(const std::string& placement) const {
    return RefuseVideo(placement).empty();
}

std::int32_t AdsFeature::GetAdsLeftUntilCap(const std::string& placement) const {
    if (!IsIn(_config.rvs, _config.rves)) return 0;
    const std::int32_t left = _rvFilter ? _rvFilter->ImpressionsLeft() : std::numeric_limits<std::int32_t>::max();
    return _rewardedAdCaps ? std::min(left, _rewardedAdCaps->GetAdsLeftUntilCap(placement)) : left;
}

engine::Task<bool> AdsFeature::ShowRewardedVideoAsync(std::string placement, std::string sender) {
    if (const std::string reason = RefuseVideo(placement); !reason.empty()) {
        Skip("Rewarded video", placement, reason);
        co_return false;
    }
    if (_rvFilter) _rvFilter->MoveNext();
    _rewardedAdCaps->AddWatched(placement);
    SaveFeatureState();
    bool shouldReward = false;
    try {
        shouldReward = co_await _ads.Present("RewardedVideo", placement);
        if (shouldReward) {
            ApplyCooldown(_config.rvcldn, GetRvInterstitialCooldownSegment(Context().Config));
            ++_rvCounter;
            GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "ads_rewarded")
                .AddParameter("placement", placement)
                .AddParameter("sender", sender)
                .Send();
            SaveFeatureState();
        }
        Messaging::Messenger::Send(RewardedVideoCompletedMessage(placement, shouldReward, _rvCounter));
    } catch (...) {
        LogException(engine::Error::current());
    }
    if (_rvFilter) _rvFilter->SetImpressionTime(UtcNow());
    engine::guarded("RewardedAdsCompleted",
                    [&] { _placements.Invoke("RewardedAdsCompleted", PlacementArgs(shouldReward)); });
    co_return shouldReward;
}

// Interstitials -----------------------------------------------------------------------------------------------------

std::string AdsFeature::RefuseInterstitial(const std::string& placement, bool ignoreCooldown) const {
    if (!IsInitializedAndEnabled()) return " skipped because feature is disabled";
    if (!IsIn(_config.its, _config.ites)) return " skipped because of interstitial segment check";
    if (!ignoreCooldown) {
        if (!_interstitialAdCaps->IsAllow(placement)) return " skipped because of placement interstitial caps";
        if (UtcNow() < _nextInterstitialTime) return " skipped because of interstitial cooldown";
        if (_interFilter && !_interFilter->Next()) return " skipped because of global interstitial cap/cooldown";
    }
    if (IsFreeFromAds() || Inventory().Contains(SkuId::NoInterstitials))
        return " skipped because the player plays without ads";
    if (GetAdsDisableInterstitialsUntilLevelPassed(Context().Config) && Context().AppInfo.IsInLevel() &&
        Player().LevelsPassedToday() == 0)
        return " skipped because no levels were passed yet";
    if (placement == "TaskCompleted" && _taskCompletedCounter < _taskCompletedInterstitialFrequency)
        return " skipped because of frequency settings";
    if (!_ads.CanPresent("Interstitial")) return " skipped because of the provider caps or video availability";
    return {};
}

bool AdsFeature::CanShowInterstitial(const std::string& placement, bool ignoreCooldown) const {
    return RefuseInterstitial(placement, ignoreCooldown).empty();
}

engine::Task<void> AdsFeature::ShowInterstitialAsync(std::string placement, bool ignoreCooldown) {
    if (const std::string reason = RefuseInterstitial(placement, ignoreCooldown); !reason.empty()) {
        Skip("Interstitial", placement, reason);
        co_return;
    }
    if (_interFilter && !_interFilter->MoveNext(ignoreCooldown)) co_return;
    AdsData* moment = TryGetAdsData(placement);
    const bool isDue = !moment || moment->TryTrigger();
    if (isDue) _interstitialAdCaps->AddWatched(placement);
    SaveFeatureState();
    if (!isDue) co_return;
    try {
        co_await _ads.Present("Interstitial", placement);
    } catch (...) {
        LogException(engine::Error::current());
    }
    ++_interCounter;
    if (_taskCompletedCounter >= _taskCompletedInterstitialFrequency) _taskCompletedCounter = 0;
    ApplyCooldown(_config.iscldn, GetInterstitialCooldownSegment(Context().Config));
    if (_interFilter) _interFilter->SetImpressionTime(UtcNow());
    SaveFeatureState();
    Messaging::Messenger::Send(InterstitialCompletedMessage(placement, nullptr, _interCounter));
    engine::guarded("InterstitialAdsClosed", [&] { _placements.Invoke("InterstitialAdsClosed"); });
}

void AdsFeature::ApplyCooldown(const std::vector<AdsCooldownDto>& cooldowns, std::int32_t segment) {
    const Segments::SegmentQueryPtr query = Context().SegmentQueryable.Query();
    const AdsCooldownDto* cooldown = PickForPlayer(cooldowns, *query);
    if (!cooldown || !query->Contains(segment)) return;
    _nextInterstitialTime =
        std::max(_nextInterstitialTime, UtcNow() + engine::TimeSpan::fromSeconds(cooldown->cldn));
}

// The banner --------------------------------------------------------------------------------------------------------

bool AdsFeature::CanShowBanner() const {
    return IsInitializedAndEnabled() && IsIn(_config.bns, _config.bnes) && !IsFreeFromAds();
}

void AdsFeature::UpdateBanner() {
    Ads::BannerController* banner = _ads.TryGetBannerController();
    if (!banner) return;
    const bool isWanted = CanShowBanner();
    banner->SetEnabled(isWanted);
    // Nobody gives up room for a banner that doesn't exist.
    const bool hasRoom = isWanted && banner->IsLoaded();
    if (std::exchange(_hasBannerRoom, hasRoom) != hasRoom) Messaging::Messenger::Send(BannerRoomChangedMessage());
}

void AdsFeature::OnUpdate(double elapsed) {
    AbstractFeature::OnUpdate(elapsed);
    UpdateBanner();
}

}  // namespace Kestrova::Tillwick
