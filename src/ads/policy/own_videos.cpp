/*
 * Plays our own ads in turn and fetches their films in the background. The constructor picks a
 * random place to start and sets off the first fetch. After that a request that can be met takes
 * the ad at `_videoIndex`, moves the index on, starts another fetch and hands the ad to
 * `_videoDelegate`. A film that hasn't arrived holds nothing up: the ad then goes out without a
 * file.
 */
#include "ads/policy/own_videos.h"

#include <algorithm>
#include <utility>

#include "core/api/analytics_event.h"
#include "engine/base/random.h"

namespace Kestrova::Tillwick {

AdsVideoService::AdsVideoService(std::vector<AdsVideoDto> videos, AdsVideoDelegate show, Files files,
                                 Analytics::IAnalyticsProvider* analytics, Logging::ILogger& logger)
    : _videos(std::move(videos)),
      _videoDelegate(std::move(show)),
      _fileDataProvider(std::move(files)),
      _analyticsProvider(analytics),
      _logger(logger) {
    // With no ads the index stays 0 and points at nothing. Play turns down both kinds of request
    // then, so it never divides by a size of zero.
    if (_videos.empty()) {
        Logging::Warning(logger, "No videos to play");
        return;
    }
    _videoIndex =
        static_cast<std::size_t>(engine::Random::common().range(0, static_cast<int>(_videos.size())));
    LoadVideos();
}

void AdsVideoService::LoadVideos() {
    // One run at a time: while the shared flag is set, further calls do nothing.
    if (!std::exchange(*_loadVideosInProgress, true))
        Load(_fileDataProvider, _videos, _loadVideosInProgress, _logger).forget();
}

// Nobody waits for this coroutine, so it holds its own copies of the list and the pointers and may
// outlast the service. The logger is a reference and has to live longer than the run.
engine::Task<void> AdsVideoService::Load(Files files, std::vector<AdsVideoDto> videos,
                                         std::shared_ptr<bool> isRunning, Logging::ILogger& logger) {
    for (const AdsVideoDto& video : videos) {
        if (video.vp.empty()) continue;
        try {
            co_await files->FetchDataAsync(video.vp);
        } catch (...) {
            // A failed download doesn't end the run. The others get their turn, the flag is reset,
            // and the next Play tries again.
            Logging::Error(logger, "Video download error: " + engine::Error::current().message());
        }
    }
    *isRunning = false;
}

bool AdsVideoService::CanPlayInterstitial() const {
    return std::ranges::any_of(_videos, [](const AdsVideoDto& video) { return video.st > 0; });
}

engine::Task<bool> AdsVideoService::Play(bool isRewarded, std::function<void()> earned) {
    // This check also lets the loop below end, as an interstitial needs some ad with `st` above 0.
    // With 0, 0, 5 and the index at 0 it stops at 2, and the next turn starts from 0.
    if (isRewarded ? !CanPlay() : !CanPlayInterstitial()) return engine::taskOf(false);
    while (!isRewarded && _videos[_videoIndex].st <= 0) _videoIndex = (_videoIndex + 1) % _videos.size();
    const AdsVideoDto& video = _videos[_videoIndex];
    _videoIndex = (_videoIndex + 1) % _videos.size();
    const std::optional<std::string> file =
        video.vp.empty() ? std::nullopt : _fileDataProvider->TryGetFile(video.vp);
    LoadVideos();
    Logging::Log(_logger, Logging::LogLevel::Information, {}, "Playing video {VideoUrl} ({VideoPath})",
                 video.vp, file);
    if (file) {
        GetEventBuilder(_analyticsProvider, "ad_video_show")
            .AddParameter("type", isRewarded ? "rv" : "inter")
            .AddParameter("url", video.vp)
            .Send();
    } else {
        GetEventBuilder(_analyticsProvider, "ad_inapp_show")
            .AddParameter("type", isRewarded ? "rv" : "interv")
            .AddParameter("id", video.img)
            .Send();
    }
    return _videoDelegate(video, file, isRewarded, std::move(earned));
}

}  // namespace Kestrova::Tillwick
