#include "ads/policy/own_videos.h"

#include <algorithm>
#include <utility>

#include "analytics/api/analytics_event.h"
#include "engine/base/random.h"

namespace Kestrova::Tillwick {

AdsVideoService::AdsVideoService(std::vector<AdsVideoDto> videos, AdsVideoDelegate show,
                                 Analytics::IAnalyticsProvider* analytics, Logging::ILogger& logger)
    : _videos(std::move(videos)), _videoDelegate(std::move(show)), _analyticsProvider(analytics) {
    if (_videos.empty()) {
        Logging::Warning(logger, "No videos to play");
    } else {
        _videoIndex = static_cast<std::size_t>(engine::Random::common().range(0, static_cast<int>(_videos.size())));
    }
}

bool AdsVideoService::CanPlayInterstitial() const {
    return std::ranges::any_of(_videos, [](const AdsVideoDto& video) { return video.st > 0; });
}

engine::Task<bool> AdsVideoService::Play(bool isRewarded) {
    if (isRewarded ? !CanPlay() : !CanPlayInterstitial()) return engine::taskOf(false);
    while (!isRewarded && _videos[_videoIndex].st <= 0) _videoIndex = (_videoIndex + 1) % _videos.size();
    const AdsVideoDto& video = _videos[_videoIndex];
    _videoIndex = (_videoIndex + 1) % _videos.size();
    GetEventBuilder(_analyticsProvider, "ad_inapp_show")
        .AddParameter("type", isRewarded ? "rv" : "interv")
        .AddParameter("id", video.img)
        .Send();
    return _videoDelegate(video, isRewarded);
}

}  // namespace Kestrova::Tillwick
