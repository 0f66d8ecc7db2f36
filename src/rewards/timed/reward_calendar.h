#pragma once

#include <cstdint>
#include <set>
#include <span>
#include <vector>

#include "rewards/timed/timed_reward_feature.h"

namespace Kestrova::Tillwick {

// A calendar with a reward for each of a few days in a row. Days are days of UTC. A day's reward can be taken from its
// midnight to the next one.
class RewardCalendar {
public:
    // Records of the configuration, each with the reward `r` of a day.
    template <class TDay>
    explicit RewardCalendar(const std::vector<TDay>& days) {
        for (const TDay& day : days) _rewards.push_back(day.r);
    }

    int DayIndex = 0;             // the next one to take, from 0; their number when all are taken
    std::set<int> CompletedDays;  // as the owner numbers them
    RewardWindow Window;

    bool CanCollect(engine::DateTime now) const;
    // Past the ends the nearest one; nothing when there are no rewards.
    const SkuBundle& GetReward(int day) const;
    // The first day can be taken at once. False when it has begun before.
    bool Begin(engine::DateTime now);
    // The next one opens at midnight.
    void Take(engine::DateTime now);
    // Goes on with what was saved, `gap` days after the last reward was taken. False when the times make no sense.
    bool Restore(engine::DateTime now, int day, int gap, engine::DateTime last,
                 std::span<const std::int32_t> completed);
    void Clear();
    // As if the day's reward had just become due.
    void Open(engine::DateTime now, int day);
    // As if the next reward were due in so much time.
    void SetCountdown(engine::DateTime now, engine::TimeSpan countdown);

private:
    std::vector<SkuBundle> _rewards;
};

// Whole days of the calendar from one to the other.
int DaysBetween(engine::DateTime from, engine::DateTime to);

}  // namespace Kestrova::Tillwick
