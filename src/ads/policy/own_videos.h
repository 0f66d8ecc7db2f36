#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "ads/policy/ads_config.h"
#include "core/api/logging.h"
#include "data/api/remote_file.h"
#include "engine/base/task.h"

namespace Kestrova::Analytics {
class IAnalyticsProvider;
}

namespace Kestrova::Tillwick {

// Shows one ad of our own; the answer is whether the player has seen enough of it for a reward, which is told at once by
// `earned`. Without a film there is its picture.
using AdsVideoDelegate = std::function<engine::Task<bool>(AdsVideoDto video, std::optional<std::string> file,
                                                          bool isRewarded, std::function<void()> earned)>;

// The ads of our own, one after another from a random one on. Their films are fetched in the background.
class AdsVideoService final {
public:
    AdsVideoService(std::vector<AdsVideoDto> videos, AdsVideoDelegate show,
                    std::shared_ptr<Data::Remote::RemoteFileDataProvider> files,
                    Analytics::IAnalyticsProvider* analytics, Logging::ILogger& logger);

    bool CanPlay() const { return !_videos.empty(); }
    // Not all of them come by themselves.
    bool CanPlayInterstitial() const;
    engine::Task<bool> PlayInterstitialAsync() { return Play(false, {}); }
    engine::Task<bool> PlayRewardedVideoAsync(std::function<void()> earned) {
        return Play(true, std::move(earned));
    }

private:
    using Files = std::shared_ptr<Data::Remote::RemoteFileDataProvider>;
    // Those that aren't there yet, one after another.
    void LoadVideos();
    static engine::Task<void> Load(Files files, std::vector<AdsVideoDto> videos,
                                   std::shared_ptr<bool> isRunning, Logging::ILogger& logger);
    engine::Task<bool> Play(bool isRewarded, std::function<void()> earned);

    const std::vector<AdsVideoDto> _videos;
    const AdsVideoDelegate _videoDelegate;
    const Files _fileDataProvider;
    Analytics::IAnalyticsProvider* _analyticsProvider;
    Logging::ILogger& _logger;
    std::size_t _videoIndex = 0;
    const std::shared_ptr<bool> _loadVideosInProgress = std::make_shared<bool>(false);
};

}  // namespace Kestrova::Tillwick
