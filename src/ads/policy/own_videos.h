#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ads/policy/ads_config.h"
#include "core/api/logging.h"
#include "engine/base/task.h"

namespace Kestrova::Analytics {
class IAnalyticsProvider;
}

namespace Kestrova::Tillwick {

// Shows one ad of our own; the answer is whether the player has seen enough of it for a reward.
using AdsVideoDelegate = std::function<engine::Task<bool>(AdsVideoDto video, bool isRewarded)>;

// The ads of our own, one after another from a random one on.
class AdsVideoService final {
public:
    AdsVideoService(std::vector<AdsVideoDto> videos, AdsVideoDelegate show, Analytics::IAnalyticsProvider* analytics,
                    Logging::ILogger& logger);

    bool CanPlay() const { return !_videos.empty(); }
    // Not all of them come by themselves.
    bool CanPlayInterstitial() const;
    engine::Task<bool> PlayInterstitialAsync() { return Play(false); }
    engine::Task<bool> PlayRewardedVideoAsync() { return Play(true); }

private:
    engine::Task<bool> Play(bool isRewarded);

    const std::vector<AdsVideoDto> _videos;
    const AdsVideoDelegate _videoDelegate;
    Analytics::IAnalyticsProvider* _analyticsProvider;
    std::size_t _videoIndex = 0;
};

}  // namespace Kestrova::Tillwick
