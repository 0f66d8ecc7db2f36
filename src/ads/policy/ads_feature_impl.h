#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "ads/api/ads_feature.h"
#include "ads/framework/ad_composition_root.h"
#include "ads/policy/ad_caps.h"
#include "features/api/product_feature.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

struct AdsFeatureState {
    ENGINE_RECORD(AdsFeatureState)
    std::optional<AdCapsState> RvCaps, IsCaps;
    // Interstitials ever shown and today, videos with a reward ever and today.
    std::int32_t ic = 0, icd = 0, rvc = 0, rvcd = 0;
};

// A moment at which an ad may come by itself.
class AdsData final {
public:
    AdsData(const AdsDto& config, std::string rvPlacement, std::string interstitialPlacement)
        : _config(config), _rvPlacement(std::move(rvPlacement)), _interstitialPlacement(std::move(interstitialPlacement)) {}

    AdvertisementTypes AdsType() const { return _config.at; }
    std::int32_t Segment() const { return _config.s; }
    const std::string& RewardedVideoPlacement() const { return _rvPlacement; }
    const std::string& InterstitialPlacement() const { return _interstitialPlacement; }
    // Whether this occasion is one for an ad.
    bool TryTrigger();

private:
    AdsDto _config;
    std::string _rvPlacement, _interstitialPlacement;
    std::int32_t _shownCounter = 0;  // occasions without an ad since the last one
};

// Decides who sees which ads, where and how often.
class AdsFeature final : public AbstractFeature<AdsConfig, AdsFeatureState>, public IAdsFeature {
public:
    AdsFeature(FeatureContext& context, Ads::AdCompositionRoot& ads, PlacementCollection& placements,
               std::function<bool()> hasVipNoAds);

    bool IsInitializedAndEnabled() const override;
    bool HasAdsData(const std::string& placement) const override { return TryGetAdsData(placement) != nullptr; }
    // None when it isn't for the player. By either name.
    AdsData* TryGetAdsData(const std::string& placement) const;

    bool CanShowRewardedVideo(const std::string& placement) const override;
    engine::Task<bool> ShowRewardedVideoAsync(std::string placement, std::string sender) override;
    std::int32_t GetAdsLeftUntilCap(const std::string& placement) const;

    bool CanShowInterstitial(const std::string& placement, bool ignoreCooldown) const override;
    engine::Task<void> ShowInterstitialAsync(std::string placement, bool ignoreCooldown) override;
    std::int32_t NumberOfInterstitialsShown() const { return _interCounter; }
    void UpdateTaskCompleted() { ++_taskCompletedCounter; }

    bool CanShowBanner() const;
    bool BannerUiEnabled() const override { return _hasBannerRoom; }

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const AdsConfig> config, engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<AdsFeatureState> state, engine::CancelToken token) override;
    std::optional<AdsFeatureState> GetFeatureState() override;
    void OnUpdate(double elapsed) override;

private:
    // Why there is no ad; empty when there may be one.
    std::string RefuseVideo(const std::string& placement) const;
    std::string RefuseInterstitial(const std::string& placement, bool ignoreCooldown) const;
    bool IsIn(const std::vector<std::int32_t>& segments, const std::vector<std::int32_t>& excluded) const;
    bool IsFreeFromAds() const;
    void Skip(const char* kind, const std::string& placement, const std::string& reason);
    void ApplyCooldown(const std::vector<AdsCooldownDto>& cooldowns, std::int32_t segment);
    void UpdateBanner();

    Ads::AdCompositionRoot& _ads;
    PlacementCollection& _placements;
    const std::function<bool()> _hasVipNoAds;
    AdsConfig _config;
    mutable std::map<std::string, AdsData> _adsData;  // by the placement of their videos
    std::optional<AdCaps> _rewardedAdCaps, _interstitialAdCaps;
    std::optional<AdImpressionCounter> _rvFilter, _interFilter;
    std::int32_t _rvCounter = 0, _interCounter = 0;
    std::int32_t _taskCompletedCounter = 0, _taskCompletedInterstitialFrequency = 3;
    engine::DateTime _nextInterstitialTime = engine::DateTime::min();
    bool _hasConfig = false, _hasBannerRoom = false;
    engine::Subscription _paused, _inventory, _bannerLoaded;
};

}  // namespace Kestrova::Tillwick
