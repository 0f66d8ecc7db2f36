#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "features/api/feature_config.h"
#include "features/api/segments.h"
#include "wordguess/api/wordle_item.h"

namespace Kestrova::Tillwick {

struct WordleCalendarWeekDto {
    ENGINE_RECORD(WordleCalendarWeekDto)
    int id = 0;
    SkuBundle r;
};
// A month with the weeks that begin in it.
struct WordleCalendarMonthDto {
    ENGINE_RECORD(WordleCalendarMonthDto)
    int id = 0;
    SkuBundle r;
    std::int64_t d = 0;  // its first day
    std::vector<WordleCalendarWeekDto> w;
    int s = 0;  // segment
};
struct WordleCalendarConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(WordleCalendarConfig, Features::FeatureConfig)
    std::vector<WordleCalendarMonthDto> items;
};

// Days that pay when all their words have been guessed.
class WordleCalendarRewardedPeriod {
public:
    WordleCalendarRewardedPeriod(int id, SkuBundle reward) : Id(id), Reward(std::move(reward)) {}
    virtual ~WordleCalendarRewardedPeriod() = default;
    virtual int GetProgress() const { return 0; }  // in days
    virtual bool RewardAchieved() const { return false; }

    const int Id;  // 0 without a reward
    const SkuBundle Reward;
    bool RewardClaimed = false;
};

class WordleCalendarDay {
public:
    int GetCompleteWordlesCount() const;
    bool IsDayComplete() const;
    // Takes the two that the player has bought or guessed, or that are meant for him most.
    void SetWordles(const std::vector<WordleItemPtr>& wordles, const Segments::ISegmentCollection* segments,
                    const std::vector<int>& boughtWordles);
    const std::vector<WordleItemPtr>& Wordles() const { return _wordles; }

    engine::DateTime DayDate;

private:
    static constexpr std::size_t _wordlesPerDay = 2;
    std::vector<WordleItemPtr> _wordles;
};

class WordleCalendarWeekRow final : public WordleCalendarRewardedPeriod {
public:
    WordleCalendarWeekRow(const WordleCalendarWeekDto& config, engine::DateTime start);
    explicit WordleCalendarWeekRow(engine::DateTime start) : WordleCalendarWeekRow({}, start) {}
    int GetProgress() const override;
    bool RewardAchieved() const override { return GetProgress() == static_cast<int>(Days.size()); }
    int GetProgressForMonth(engine::DateTime month) const;

    const engine::DateTime WeekStart, WeekEnd;
    std::array<WordleCalendarDay, 7> Days;
};
using WordleCalendarWeekPtr = std::shared_ptr<WordleCalendarWeekRow>;

// The weeks of a month. One that reaches into the next month is shown there, too, and is the same object.
class WordleCalendarMonthPage final : public WordleCalendarRewardedPeriod {
public:
    explicit WordleCalendarMonthPage(const WordleCalendarMonthDto& config);
    // Of a month that has no rewards yet.
    explicit WordleCalendarMonthPage(engine::DateTime month);
    int GetProgress() const override;
    bool RewardAchieved() const override;
    const std::vector<WordleItemPtr>* GetWordlesByCalendarDate(engine::DateTime date) const;

    const engine::DateTime MonthDate;
    const int Segment = 0;
    std::vector<WordleCalendarWeekPtr> Weeks;

private:
    engine::DateTime GetFirstMonday() const;
};
using WordleCalendarMonthPtr = std::shared_ptr<WordleCalendarMonthPage>;

}  // namespace Kestrova::Tillwick
