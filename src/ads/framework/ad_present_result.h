#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "ads/framework/ad_context.h"
#include "ads/framework/ad_timer.h"
#include "engine/base/task.h"

namespace Kestrova::Ads {

// The ad that another one was shown in place of.
struct AdOverrideInfo {
    const AdUnitDefinition* OriginalAdUnit = nullptr;
    double OriginalAdValue = 0;
};

// How a showing ended.
struct AdOutcome {
    bool ShouldReward = false;
    const AdUnitType* Shown = nullptr;
};

// One showing of an ad, from the request to the moment when it has gone. Networks forget answers, or give them twice or in
// another order. So a watchdog ends what waits too long for a full-screen ad, and the first end counts: the task ends exactly
// once, with whether the player has earned his reward. Other ads go when they are dismissed.
class AdPresentResult final {
public:
    struct WatchdogOptions {
        engine::TimeSpan Start = engine::TimeSpan::fromSeconds(10);  // until the ad is on the screen
        engine::TimeSpan Dismiss =
            engine::TimeSpan::fromSeconds(5);  // for other answers, when the ad has gone
        engine::TimeSpan Reward = engine::TimeSpan::fromSeconds(1);  // for the reward alone
    };
    // A video that was paid for and ran that long was earned, even when the network forgets to say so.
    static constexpr double MinimumAdDuration = 20;

    struct Request {
        std::string Placement;
        Tracking::FunnelPtr Funnel;
        AdOverrideInfo Override = {};
        // The player has earned his reward, and may still look at the ad.
        std::function<void()> Earned = {};
        // The game stands still behind it, whatever its size.
        bool CoversGame = true;
    };
    AdPresentResult(const AdUnitDefinition& unit, Request request, AdInfo ad, const AdContext& context,
                    std::function<void()> released);

    const AdUnitDefinition& AdUnit() const { return _unit; }
    const std::string& Placement() const { return _request.Placement; }
    const Tracking::FunnelPtr& Funnel() const { return _request.Funnel; }
    const AdOverrideInfo& Override() const { return _request.Override; }
    bool CoversGame() const { return _request.CoversGame; }
    const AdInfo& Ad() const { return _ad; }
    // Since the ad has come, or the network has put another one into its place.
    engine::TimeSpan TimeSinceRefresh() const;
    bool IsCompleted() const { return _completion.task().isDone(); }
    // Fails when the ad couldn't be shown.
    engine::Task<AdOutcome> Completion() const { return _completion.task(); }
    const std::optional<AdError>& Error() const { return _error; }
    // Why it had to go; empty when the player or the network has ended it.
    const std::string& DismissReason() const { return _dismissReason; }
    // How long it was on the screen.
    engine::TimeSpan Duration() const { return engine::TimeSpan::fromSeconds(_shownSeconds); }
    bool IsRewarded() const { return !_error && ShouldReward(); }
    // What has happened to it, each with the milliseconds since the request: "Present,0,OnAdPresented,412".
    std::string EventLog() const;

    // The unit's ad before this one. Networks may still tell of it.
    void SetFormerAd(const AdInfo& ad) { _formerAdId = ad.AdId; }
    void Present(const std::function<void()>& show);
    void OnEvent(const platform::AdEvent& event);
    // Networks don't tell of ads that the game has put in their place.
    void OnShown();
    // The network has replaced the ad that is seen.
    void Refresh(AdInfo ad);
    // Another unit takes its place.
    void OnRotate(const AdUnitDefinition& next, const std::string& reason);
    // For those that the network doesn't take away itself.
    void Dismiss(std::string reason = {});
    void OnPause();
    void OnResume();
    // The game is closing. A reward that was earned by now is paid at once.
    void OnQuit();

private:
    enum Flags { Presented = 1, Paid = 2, Rewarded = 4, Dismissed = 8 };

    // `event` names the line, and `text` goes on after the unit and the placement.
    void Log(Logging::LogLevel level, std::string_view event, const std::string& text,
             bool withEvents = false, const std::optional<AdError>& error = {}) const;
    void Record(std::string_view event);
    // It comes when all is over, or for another ad.
    void OnUnmatched(const platform::AdEvent& event, const AdInfo& ad);
    void OnPaid();
    bool IsOtherAd(const AdInfo& ad);
    void CheckCompleted();
    // As far as the network knows.
    bool IsOnScreen() const;
    // The longest that the answers which are missing now may take.
    void WaitFor(engine::TimeSpan span, const char* reason);
    void OnDismissed();
    void Complete();
    bool ShouldReward() const;

    const AdUnitDefinition& _unit;
    const Request _request;
    AdInfo _ad;
    const AdContext& _context;
    std::function<void()> _released;
    engine::CompletionSource<AdOutcome> _completion;
    std::optional<AdError> _error;
    AdTimer _watchdog;
    int _flags = 0;
    bool _isPaused = false, _hasAdopted = false;
    double _startedAt = 0, _presentedAt = 0, _refreshedAt = 0, _completedAt = 0, _shownSeconds = 0;
    std::string _dismissReason;
    std::string _formerAdId;
    std::string _paidAd;                                           // networks report one twice
    std::deque<std::pair<std::string, engine::TimeSpan>> _events;  // the latest, with their times
};

}  // namespace Kestrova::Ads
