#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/api/funnel.h"
#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "engine/base/error.h"
#include "platform/ads.h"

// The words of the ad framework: kinds of ads, units of the network that serve them, loaded ads and errors.

namespace Kestrova::Ads {

// All ads come through one mediation, which counts in one currency.
inline constexpr const char *ProviderId = "Mediation", *Currency = "USD";

// One kind of ad. Full-screen kinds are shown one at a time and are watched over until they have gone. The others stay in a
// place of the screen until the game takes them away.
struct AdUnitType {
    std::string_view Id;
    std::int32_t Ordinal;
    platform::AdFormat Format;
    bool IsFullscreen, IsRewarded;
};
namespace AdUnitTypes {
inline constexpr AdUnitType AppOpen{"AppOpen", 1000, platform::AdFormat::AppOpen, true, false};
inline constexpr AdUnitType Banner{"Banner", 2000, platform::AdFormat::Banner, false, false};
inline constexpr AdUnitType AudioIcon{"AudioIcon", 3000, platform::AdFormat::AudioIcon, false, false};
inline constexpr AdUnitType Interstitial{"Interstitial", 4000, platform::AdFormat::Interstitial, true, false};
inline constexpr AdUnitType RewardedVideo{"RewardedVideo", 5000, platform::AdFormat::Rewarded, true, true};
inline constexpr AdUnitType RewardedInterstitial{"RewardedInterstitial", 6000,
                                                 platform::AdFormat::RewardedInterstitial, true, true};
inline constexpr AdUnitType MRec{"MRec", 100000, platform::AdFormat::Mrec, false, false};
inline constexpr AdUnitType Native{"Native", 101000, platform::AdFormat::Native, false, false};
inline constexpr AdUnitType Offerwall{"Offerwall", 200000, platform::AdFormat::Offerwall, true, false};
}  // namespace AdUnitTypes

// A unit of the network. Several may serve one kind: the first is in segment 0, the next ones follow.
struct AdUnitDefinition {
    const AdUnitType* Type = nullptr;
    std::string AdUnitId;
    std::int32_t Segment = 0;
    std::string BidSlotId = {};  // by which a market knows its place; empty where nobody bids

    static constexpr std::int32_t LastSegment = 26;  // "Z"
    std::string_view AdUnitName() const { return Type->Id; }
    // "Default", "A", "B", ...
    std::string SegmentName() const {
        return Segment == 0 ? "Default" : std::string(1, static_cast<char>('A' + Segment - 1));
    }
    // 0 for no limit.
    std::int32_t MaxLoadAttempts() const { return Segment == 0 ? 0 : 3; }
};

ENGINE_ENUM(AdErrorCategories, std::int32_t, Unknown = 0, NoFill, NetworkError, TimeoutError, InternalError,
            AdProviderBusy, AdNotReady, AdExpired, SetupError, Cancelled, UnhandledException)

struct AdError {
    std::int32_t ErrorCode = -1;
    std::string ErrorMessage;
    AdErrorCategories ErrorCategory = AdErrorCategories::Unknown;

    static AdError From(const platform::AdFailure& failure);
    static AdErrorCategories CategoryOf(const platform::AdFailure& failure);
    // "No fill (204 NoFill)"
    std::string ToString() const;
    engine::Error Exception() const;
};

// An ad that the network has loaded.
struct AdInfo {
    // The source is the network behind the mediation, with the id that the unit has there.
    std::string AdId, AdFormat, AdSource, AdSourceInstanceId, CreativeId, RevenuePrecision;
    std::string AdReviewId, DspName, WaterfallName;
    std::vector<platform::AdAnswer> Answers;  // of the networks in the waterfall
    double Revenue = 0;                       // in dollars
    engine::TimeSpan Latency;                 // what loading it took
    engine::DateTime LoadTime = engine::DateTime::min();
    Tracking::FunnelPtr LoadFunnel;  // of the request that it answers

    static AdInfo From(const platform::AdRecord& record);
    // Its name, and a line for each network that was asked.
    std::string WaterfallText() const;
    // What else the network tells of it, by name.
    std::array<std::pair<std::string_view, std::string_view>, 3> ExtraData() const {
        return {{{"AdReviewId", AdReviewId}, {"DspName", DspName}, {"WaterfallName", WaterfallName}}};
    }
};

}  // namespace Kestrova::Ads
