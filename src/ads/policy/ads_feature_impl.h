#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "ads/api/ads_feature.h"
#include "ads/framework/ad_composition_root.h"
#include "ads/policy/ad_caps.h"
#include "ads/policy/own_videos.h"
#include "features/api/product_feature.h"
#include "player/api/skus.h"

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
        : _config(config),
          _rvPlacement(std::move(rvPlacement)),
          _interstitialPlacement(std::move(interstitialPlacement)) {}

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
    // What the game around it does for the ads.
    struct Surroundings {
        PlacementCollection& Placements;
        std::function<bool()> HasVipNoAds;
        AdsVideoDelegate ShowVideo;
        // A video came in place of an interstitial: the player gets something for his patience.
        std::function<engine::Task<void>()> RewardForInterstitial;
    };
    AdsFeature(FeatureContext& context, Ads::AdCompositionRoot& ads, Surroundings surroundings);

    bool IsInitializedAndEnabled() const override;
    bool HasAdsData(const std::string& placement) const override {
        return TryGetAdsData(placement) != nullptr;
    }
    // None when it isn't for the player. By either name.
    AdsData* TryGetAdsData(const std::string& placement) const;

    bool IsRvEnabled() const override;
    bool CanShowRewardedVideo(const std::string& placement) const override;
    bool CanShowRewardedVideo(const std::string& placement, double& value) const override;
    engine::Task<bool> ShowRewardedVideoAsync(std::string placement, std::string sender,
                                              SkuBundle promised = {}) override;
    std::int32_t GetAdsLeftUntilCap(const std::string& placement) const override;

    bool CanShowInterstitial(const std::string& placement, bool ignoreCooldown) const override;
    engine::Task<void> ShowInterstitialAsync(std::string placement, bool ignoreCooldown) override;
    // For a task that no occasion of the configuration covers: only an ad that brings in enough.
    bool IsWorthAnInterstitial(const std::string& placement) const;
    bool IsLastRewardForInstall() const override { return _isLastRewardForInstall; }
    std::int32_t NumberOfInterstitialsShown() const override { return _interCounter; }
    void UpdateTaskCompleted() { ++_taskCompletedCounter; }

    // `isForever`: he won't see one in this run.
    bool CanShowAppOpen(bool& isForever) const;
    engine::Task<void> ShowAppOpenAsync();

    bool CanShowBanner() const;
    bool BannerUiEnabled() const override { return _hasBannerRoom; }
    bool IsBannerVisible() const override;
    // For players who see the game's own banner while there is no other.
    bool IsDefaultBannerWanted() const;

    bool ShowMRec(const std::string& placement) override;
    void HideMRec() override;
    bool HideMRecIfVisible() override;
    void ShowMRecUnsafe() override;
    engine::Rect GetMRecRect() const override;
    void ShowAudioAd() override;
    void HideAudioAd() override;
    void OnQuit() override { _ads.OnQuit(); }

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const AdsConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<AdsFeatureState> state, engine::CancelToken token) override;
    std::optional<AdsFeatureState> GetFeatureState() override;
    void OnUpdate() override;

private:
    struct InterstitialCheck {
        std::string Refusal;  // why there is no ad; empty when there may be one
        bool IgnoresCooldown = false;
        const char* BrokenBy = nullptr;  // the event of an ad that was worth more than the pause
        double Ecpm = 0, Seconds = 0;    // its price, and the time since the last one
    };
    void Owe(const SkuBundle& reward);
    std::string RefuseVideo(const std::string& placement, double* value = nullptr) const;
    InterstitialCheck CheckInterstitial(const std::string& placement, bool ignoreCooldown) const;
    std::string RefuseMRec();
    std::string RefuseBanner() const;
    // What the player has instead of ads; empty when he sees them. Some ads go for another item, too.
    std::string RefuseFree(SkuId alsoFreeBy = SkuId::NoAds) const;
    void ReportBrokenCooldown(const std::string& placement, const InterstitialCheck& check);
    // Why no ad will ever greet the player; empty when one may.
    std::string RefuseAppOpen() const;
    bool CanPlayOwnVideo() const;
    bool IsForAudioAds() const;
    std::shared_ptr<Data::Remote::RemoteFileDataProvider> MakeFilmStore() const;
    void SetUpBidding();
    // How often the player sees a card.
    void ChooseCardRule();
    std::optional<double> SegmentedNumber(const std::optional<std::string>& setting) const;
    std::optional<std::pair<double, double>> SegmentedPair(const std::optional<std::string>& setting) const;
    bool IsIn(const std::vector<std::int32_t>& segments, const std::vector<std::int32_t>& excluded) const;
    bool IsFreeFromAds() const;
    void Skip(const char* kind, const std::string& placement, const std::string& reason);
    void ApplyCooldown(const std::vector<AdsCooldownDto>& cooldowns, std::int32_t segment);
    void UpdateBanner();

    Ads::AdCompositionRoot& _ads;
    const Surroundings _surroundings;
    std::optional<AdsVideoService> _videoService;
    AdsConfig _config;
    mutable std::map<std::string, AdsData> _adsData;  // by the placement of their videos
    std::optional<AdCaps> _rewardedAdCaps, _interstitialAdCaps;
    std::optional<AdImpressionCounter> _rvFilter, _interFilter;
    std::int32_t _rvCounter = 0, _interCounter = 0;
    bool _isLastRewardForInstall = false;
    std::int32_t _taskCompletedCounter = 0, _taskCompletedInterstitialFrequency = 3;
    engine::DateTime _nextInterstitialTime = engine::DateTime::min(),
                     _lastInterstitialTime = engine::DateTime::min();
    // From these prices on an interstitial doesn't wait; the second one only after so many seconds. 0 for none.
    double _rvInterResetEcpm = 0, _interResetEcpm = 0, _interResetCdSeconds = 0;
    std::optional<Filters::ImpressionFilter> _mrecFilter, _interRvOverrideFilter;
    std::int32_t _mrecInterCounter = 0, _mrecInterCounterMax = 0;
    std::int32_t _audioIconCounter = 0;
    std::optional<double> _audioAdLastShown;  // seconds of the session
    Ads::AdTimer _audioAdEnd;
    bool _hasConfig = false, _hasBannerRoom = false, _wasBannerWanted = false;
    // They may be shown in place of full-screen ads.
    bool _isCardStandIn = false, _isNativeStandIn = false;
    engine::Subscription _paused, _levelCompleted, _inventory, _bannerLoaded;
};

}  // namespace Kestrova::Tillwick
