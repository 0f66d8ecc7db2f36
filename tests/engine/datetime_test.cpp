/*
 * Checks calendar arithmetic in ticks of 100 nanoseconds, and that results beyond the range stop
 * at its ends.
 */
#include "engine/base/datetime.h"

#include <gtest/gtest.h>

#include "engine/base/error.h"

namespace engine {
namespace {

TEST(DateTime, KnowsTheCalendar) {
    const DateTime leapDay(2024, 2, 29, 13, 5, 7, 250);
    EXPECT_EQ(leapDay.ticks(), 638'448'087'072'500'000);
    EXPECT_EQ(leapDay.toUnixSeconds(), 1'709'211'907);
    EXPECT_EQ(leapDay.dayOfWeek(), 4);
    // 2025 has no 29 February, so the day falls back to the 28th.
    EXPECT_EQ(leapDay.addMonths(12), DateTime(2025, 2, 28, 13, 5, 7, 250));
    EXPECT_EQ(leapDay.addMonths(-3).month(), 11);
    EXPECT_EQ(DateTime::max().year(), 9999);
    EXPECT_THROW(DateTime(2023, 2, 29), Error);
}

TEST(DateTime, StopsAtTheEndsOfItsRange) {
    EXPECT_EQ(DateTime::max() + TimeSpan::max(), DateTime::max());
    EXPECT_EQ(DateTime::min() - TimeSpan::fromDays(1), DateTime::min());
    // This is one second after the end of the year 9999.
    EXPECT_EQ(DateTime::fromUnixSeconds(253'402'300'800), DateTime::max());
    EXPECT_EQ(TimeSpan::fromMinutes(9.3e18), TimeSpan::max());
    EXPECT_EQ(TimeSpan::min() - TimeSpan(1), TimeSpan::min());
}

}  // namespace
}  // namespace engine
