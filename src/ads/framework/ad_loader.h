#pragma once

#include <optional>
#include <vector>

#include "ads/framework/ad_bid.h"

namespace Kestrova::Ads {

class AdLoader;

// Networks load one ad after another: first those that were tried the fewest times, in the order of their kinds. Those of
// default units don't wait for the others.
class AdLoadQueue final {
public:
    void Add(AdLoader& loader);
    void Remove(AdLoader& loader);
    // The loader has what it wants, whether it was its turn or not.
    void Done(AdLoader& loader);

private:
    struct Line {
        std::vector<AdLoader*> Waiting;
        AdLoader* Active = nullptr;
    };
    Line& LineOf(const AdLoader& loader);
    static void Next(Line& line);

    Line _default, _others;
};

ENGINE_ENUM(AdLoadStates, std::int32_t, Uninitialized = 0, Auto = 1, Idle = 2, Queued = 5, Loading = 6,
            Loaded = 7, RetryCooldown = 9, RetryLimitReached = 10, Stopped = 11)

// Keeps one ad ready for a unit. What fails is tried again, less and less often.
class AdLoader final {
public:
    AdLoader(const AdUnitDefinition& unit, const AdContext& context, AdLoadQueue& queue);
    ~AdLoader();

    const AdUnitDefinition& AdUnit() const { return _unit; }
    AdLoadStates State() const { return _state; }
    // Does nothing while an ad is there or on its way.
    void Load();
    const AdInfo* Peek() const { return _ad ? &*_ad : nullptr; }
    // The ad belongs to the caller, who asks for the next one when it has been shown. One that has come unasked meanwhile
    // is kept for then.
    AdInfo Pop();
    void OnEvent(const platform::AdEvent& event);

    // Until the next try after so many failures.
    static engine::TimeSpan GetRetryDelay(std::int32_t attempt, std::int32_t segment);

private:
    friend class AdLoadQueue;
    void Start();
    void Take(AdInfo ad);
    void Fail(const AdError& error);
    void SetState(AdLoadStates state);
    AdLoadRequest Request() const { return {_unit, _funnel, _attempt}; }

    const AdUnitDefinition& _unit;
    const AdContext& _context;
    AdLoadQueue& _queue;
    AdLoadStates _state = AdLoadStates::Uninitialized;
    std::optional<AdInfo> _ad;
    std::string _lastAdId;        // networks repeat themselves
    std::int32_t _attempt = 0;    // failures since the last ad
    Tracking::FunnelPtr _funnel;  // of all tries for one ad
    AdTimer _timer;
    AdBid _bid;
};

}  // namespace Kestrova::Ads
