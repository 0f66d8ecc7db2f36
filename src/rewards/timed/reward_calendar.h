#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "engine/base/session.h"
#include "rewards/timed/timed_reward_feature.h"

namespace Kestrova::Tillwick {

// How calendars differ.
struct CalendarRules {
    int Days = 0;
    int MayMiss = 0;      // so many missed days in a row are passed over; after more the calendar is over
    int FirstNumber = 0;  // of the completed days, as screens and saves count them
};

// A calendar with a reward for each of a few days in a row. Days are days of UTC. A day's reward can be taken from its
// midnight to the next one.
class RewardCalendar {
public:
    // Records of the configuration, each with the reward `r` of a day.
    template <class TDay>
    RewardCalendar(const std::vector<TDay>& days, CalendarRules rules) : _rules(rules) {
        for (const TDay& day : days) _rewards.push_back(day.r);
    }

    int DayIndex() const { return _dayIndex; }
    const std::set<int>& CompletedDays() const { return _completedDays; }
    // The day before this one was missed.
    bool IsDaySkipped() const;
    bool CanCollect(engine::DateTime now) const;
    // Past the ends the nearest one; nothing when there are no rewards.
    const SkuBundle& GetReward(int day) const;

    // The first day can be taken at once. False when it has begun before.
    bool Begin(engine::DateTime now);
    // Passes over the days that were missed until now. False when the calendar is over.
    bool GoOn(engine::DateTime now);
    // The day is taken: first it closes until midnight, then, when the reward has been paid, the next day follows.
    void Close(engine::DateTime now);
    void Advance();
    void Clear();

    // What is saved is how things stood when the last reward was taken: the next day, that time in Unix seconds, and the
    // completed days. What was missed since then follows from the clock, which may be wrong today.
    void Save(std::int32_t& day, std::int64_t& lastTaken, std::vector<std::int32_t>& completed) const;
    // False, and cleared, when the calendar is over.
    bool Restore(engine::DateTime now, int day, std::int64_t lastTaken,
                 std::span<const std::int32_t> completed);

    // As if the day's reward had just become due.
    void Open(engine::DateTime now, int day);
    // As if the next reward were due in so much time.
    void SetCountdown(engine::DateTime now, engine::TimeSpan countdown);

    RewardWindow Window;

private:
    // Otherwise all days may be missed.
    bool IsLimited() const { return _rules.MayMiss < _rules.Days; }
    void Keep();

    const CalendarRules _rules;
    std::vector<SkuBundle> _rewards;
    int _dayIndex = 0;  // the next one to take, from 0; their number when all are taken
    std::set<int> _completedDays;
    int _savedDay = 0;
    engine::DateTime _savedTime;
};

// A campaign that pays by such a calendar. Its feature is told by `OnReady`, `OnCountdownStarted` and `OnCollected`. The
// derived class, `TSelf`, says where its state keeps the calendar.
template <class TSelf, class TFeature, class TConfig, class TState>
class CalendarCampaign : public Features::FeatureCampaign<TConfig, TState> {
    using Base = Features::FeatureCampaign<TConfig, TState>;

public:
    CalendarCampaign(TFeature& feature, const TConfig& config, CalendarRules rules)
        : Base(feature, config), _feature(feature), _calendar(config.r, rules) {}

    bool CanCollectReward() const { return _calendar.CanCollect(engine::utcNow()); }
    engine::TimeSpan CountdownTimer() const { return _calendar.Window.Countdown(engine::utcNow()); }
    engine::DateTime NextCollectTime() const { return _calendar.Window.Next; }
    int DayIndex() const { return _calendar.DayIndex(); }
    const std::set<int>& CompletedDays() const { return _calendar.CompletedDays(); }
    const SkuBundle& GetReward(int day) const { return _calendar.GetReward(day); }

    // Pays the reward of the day; none when it can't be had.
    std::optional<SkuBundle> TryCollectReward(const Tracking::FunnelPtr& funnel) {
        if (!CanCollectReward() || !_feature.CheckEnabled(Self(), "TryCollectReward")) return std::nullopt;
        const int day = DayIndex();
        const RewardWindow open = _calendar.Window;
        _calendar.Close(engine::utcNow());
        const SkuBundle reward = _feature.ApplyRewardModifiers(GetReward(day), funnel);
        if (!_feature.CollectReward(_feature.Tag(), reward, funnel,
                                    [&] { _feature.OnCollected(Self(), reward, day, funnel); })) {
            _calendar.Window = open;
            return std::nullopt;
        }
        _calendar.Advance();
        TellReadyOrCountdown();
        return reward;
    }

    void Check(engine::DateTime now) {
        if (!_calendar.GoOn(now)) _feature.StartNewCampaign();
        // Another campaign that has taken its place tells of itself, and a calendar may have no successor.
        if (!this->IsActive() || _calendar.Window.IsReady || !_calendar.CanCollect(now)) return;
        _calendar.Window.IsReady = true;
        TellReadyOrCountdown();
    }

protected:
    void OnActivate(engine::DateTime now) override {
        Base::OnActivate(now);
        _calendar.Begin(now);
        TellReadyOrCountdown();
    }
    void OnDeactivate(engine::DateTime now) override {
        Base::OnDeactivate(now);
        _calendar.Clear();
    }
    void OnReset() override { _calendar.Clear(); }

    void TellReadyOrCountdown() {
        if (_calendar.Window.IsReady) {
            _feature.Tell("OnReady", [this] { _feature.OnReady(Self()); });
        } else {
            _feature.Tell("OnCountdownStarted", [this] { _feature.OnCountdownStarted(Self()); });
        }
    }

    TFeature& _feature;
    RewardCalendar _calendar;

private:
    TSelf& Self() { return static_cast<TSelf&>(*this); }
};

// Whole days of the calendar from one to the other.
int DaysBetween(engine::DateTime from, engine::DateTime to);

}  // namespace Kestrova::Tillwick
