/*
 * Tests small helpers that have little to do with each other: Unix time conversion,
 * comma-separated texts, shuffling, the player's default id, language codes and a collection that
 * is searched by id but walked in sort order. Most checks sit at the borders of the accepted
 * input, where a helper has to choose between a result, a fallback and nothing.
 */
#include "core/api/utilities.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>

#include "core/api/device_utilities.h"
#include "core/api/object_collection.h"
#include "engine/prefs/preferences.h"
#include "platform/services.h"
#include "support/temporary_folder.h"

namespace Kestrova {
namespace {

using engine::DateTime;
using testing::ElementsAre;

TEST(Utilities, UnixTimesOfZeroMeanNone) {
    using namespace DateTimeUtility;
    const DateTime last(9999, 12, 31, 23, 59, 59), none(2000, 1, 1);
    const std::int64_t lastSecond = 253402300799;
    EXPECT_EQ(FromUnixTimestamp(1, none), DateTime(1970, 1, 1, 0, 0, 1));
    EXPECT_EQ(FromUnixTimestamp(lastSecond), last);
    // Zero and seconds beyond the year 9999 give the fallback, or nothing without one. The two
    // extremes make sure that range checks come before any arithmetic that could overflow.
    for (const std::int64_t seconds : {lastSecond + 1, std::int64_t{0}, INT64_MIN, INT64_MAX}) {
        EXPECT_EQ(FromUnixTimestamp(seconds), std::nullopt) << seconds;
        EXPECT_EQ(FromUnixTimestamp(seconds, none), none) << seconds;
    }
    // The last valid millisecond is 999 past the last second; one more is out of range.
    EXPECT_EQ(FromUnixTimestampMs(lastSecond * 1000 + 999), last + engine::TimeSpan::fromMilliseconds(999));
    EXPECT_EQ(FromUnixTimestampMs(lastSecond * 1000 + 1000), std::nullopt);
    EXPECT_EQ(ToUnixTimestamp(last), lastSecond);
    // A date before 1970 becomes 0, the number that reads back as no date.
    EXPECT_EQ(ToUnixTimestamp(DateTime(1969, 12, 31)), 0);
    EXPECT_EQ(ToUnixTimestampMs(DateTime(1970, 1, 1, 0, 0, 1)), 1000);
}

TEST(Utilities, TextsAreListsWithCommas) {
    using namespace StringUtility;
    // Items keep their blanks, and a comma at the end adds an empty item. With the flag set empty
    // items are dropped, and an empty text has no items at all, rather than one empty item.
    EXPECT_THAT(SplitCsv(" a ,,b,"), ElementsAre(" a ", "", "b", ""));
    EXPECT_THAT(SplitCsv("a,,b", true), ElementsAre("a", "b"));
    EXPECT_THAT(SplitCsv(""), ElementsAre());
    // Blanks around a number are accepted. Items that aren't numbers, are empty or exceed an int,
    // such as 2147483648, are skipped without an error.
    EXPECT_THAT(SplitCsvInt("1, 2,x,,-3,2147483648"), ElementsAre(1, 2, -3));
}

TEST(Utilities, ShufflingKeepsEverything) {
    std::vector<int> cards(100);
    std::iota(cards.begin(), cards.end(), 0);
    const std::vector<int> sorted = cards;
    Collections::Shuffle(cards);
    // With 100 cards, a shuffle that leaves the order unchanged is practically impossible, so this
    // doesn't fail by chance.
    EXPECT_NE(cards, sorted);
    EXPECT_THAT(cards, testing::UnorderedElementsAreArray(sorted));
}

TEST(Utilities, ThePlayerKeepsTheFirstDeviceId) {
    TemporaryFolder folder;
    engine::Session session;
    folder.useForSession();
    // A reference into the current services, so the later assignment changes what the next call
    // sees.
    platform::DeviceFacts& device = platform::Services::current().device;
    device.deviceId = "first";
    EXPECT_EQ(AppUtility::GetDefaultUserId(), "first");
    device.deviceId = "second";
    // The first answer is remembered, and a new device id no longer changes the player's id.
    EXPECT_EQ(AppUtility::GetDefaultUserId(), "first");
    // Some languages map to another code, such as nb to no. Languages without a code of their own
    // here, and malformed texts, fall back to en.
    for (const auto& [language, code] : std::vector<std::pair<const char*, const char*>>{{"hu", "hu"},
                                                                                         {"id", "in"},
                                                                                         {"he", "he"},
                                                                                         {"nb", "no"},
                                                                                         {"sr", "sh"},
                                                                                         {"hi", "en"},
                                                                                         {"f ", "en"},
                                                                                         {"", "en"}}) {
        EXPECT_EQ(LanguageUtility::GetIsoCode(language), code) << language;
    }
}

// Id and seat are separate on purpose: the collection finds by the first and sorts by the second,
// so mixing them up would be noticed.
struct Guest {
    int id, seat;
    int Id() const { return id; }
    bool operator<(const Guest& other) const { return seat < other.seat; }
};

TEST(ObjectCollection, FindsByIdAndWalksInOrder) {
    Collections::SortedObjectCollection<Guest> guests;
    for (const auto& [id, seat] : {std::pair(3, 20), {1, 30}, {2, 10}})
        EXPECT_TRUE(guests.TryAdd(std::make_unique<Guest>(id, seat)));
    // Refused because id 2 is taken, although seat 5 is free.
    EXPECT_FALSE(guests.TryAdd(std::make_unique<Guest>(2, 5)));
    const auto ids = [&] {
        std::vector<int> found;
        for (const Guest* guest : guests) found.push_back(guest->id);
        return found;
    };
    // Sorted by seats 10, 20 and 30, not by id or by the order of adding.
    EXPECT_THAT(ids(), ElementsAre(2, 3, 1));
    EXPECT_TRUE(guests.Remove(3));
    EXPECT_FALSE(guests.Remove(3));
    EXPECT_THAT(ids(), ElementsAre(2, 1));
    EXPECT_EQ(guests.Find(1)->seat, 30);
    EXPECT_EQ(guests.Find(3), nullptr);
}

}  // namespace
}  // namespace Kestrova
