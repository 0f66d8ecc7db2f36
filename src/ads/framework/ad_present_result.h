#pragma once

#include <functional>
#include <optional>
#include <string>

#include "ads/framework/ad_plugin.h"
#include "ads/framework/ad_timer.h"
#include "core/api/logging.h"
#include "engine/base/task.h"

namespace Kestrova::Ads {

// One showing of a full-screen ad, from the request to the moment when the player has the game back. Networks forget
// answers, or give them twice or in another order. So a watchdog ends what waits too long, and the first end counts: the
// task ends exactly once, with whether the player has earned his reward.
class AdPresentResult final {
public:
    struct WatchdogOptions {
        engine::TimeSpan Start = engine::TimeSpan::fromSeconds(10);      // until the ad is on the screen
        engine::TimeSpan Dismiss = engine::TimeSpan::fromSeconds(5);     // for other answers, when the ad has gone
        engine::TimeSpan Reward = engine::TimeSpan::fromSeconds(1);      // for the reward alone
    };
    // A video that was paid for and ran that long was earned, even when the network forgets to say so.
    static constexpr double MinimumAdDuration = 20;

    AdPresentResult(const AdUnitDefinition& unit, std::string placement, AdInfo ad, IAdPlugin& plugins,
                    Logging::ILogger& logger, std::function<void()> released);

    const AdUnitDefinition& AdUnit() const { return _unit; }
    const std::string& Placement() const { return _placement; }
    const AdInfo& Ad() const { return _ad; }
    bool IsCompleted() const { return _completion.task().isDone(); }
    // Fails when the ad couldn't be shown.
    engine::Task<bool> Completion() const { return _completion.task(); }

    void Present(const std::function<void()>& show);
    void OnEvent(const platform::AdEvent& event);
    void OnPause();
    void OnResume();

private:
    enum Flags { Presented = 1, Paid = 2, Rewarded = 4, Dismissed = 8 };

    bool IsOtherAd(const AdInfo& ad);
    void CheckCompleted();
    // The longest that the answers which are missing now may take.
    void WaitFor(engine::TimeSpan span, const char* reason);
    void Complete();
    bool ShouldReward() const;

    const AdUnitDefinition& _unit;
    const std::string _placement;
    AdInfo _ad;
    IAdPlugin& _plugins;
    Logging::ILogger& _logger;
    std::function<void()> _released;
    engine::CompletionSource<bool> _completion;
    std::optional<AdError> _error;
    AdTimer _watchdog;
    int _flags = 0;
    bool _isPaused = false, _hasAdopted = false;
    double _presentedAt = 0, _shownSeconds = 0;
};

}  // namespace Kestrova::Ads
