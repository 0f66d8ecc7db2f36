/*
 * Checks that event templates become dated events, that simulated people win levels at a steady
 * rate, and that the world serves a configuration archive that changes with the day. The first two
 * tests call Recurring and Person directly with fixed dates. The others go through WorldTest,
 * whose constructor writes the shipped files and then connects the world to a local transport.
 * Requests sent there finish only while the session is being run, which ask() takes care of.
 */
#include "platform/world/world.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/base/json.h"
#include "engine/base/session.h"
#include "engine/files/zip.h"
#include "platform/world/people.h"
#include "platform/world/recurring.h"
#include "support/temporary_folder.h"

namespace platform {
namespace {

using engine::DateTime;
using engine::Json;

TEST(World, GivesRecurringEventsTheDatesOfTheDay) {
    struct Case {
        const char* event;
        DateTime now;
        const char* expected;
    };
    // Months and years are numbered from 1 at the start of 2020: December 2026 is 6 * 12 + 12 =
    // 84, and December 2019 is 0. A name that isn't known, such as {0}, stays in the text. Values
    // under $with go round by number: 1 takes the second prize, 2 comes back to the first. In the
    // yearly case 334 days after January 1 is December 1, and 37 more reach January 7, so the
    // event keeps number 7 of the year it began in.
    const Case cases[] = {
        {R"({"$every": "month", "$past": 0, "$ahead": 1, "id": "$number", "from": "$start:date", "n": "{number} of {0}"})",
         DateTime(2026, 12, 31, 23, 59),
         R"([{"id":84,"from":"2026-12-01","n":"84 of {0}"},{"id":85,"from":"2027-01-01","n":"85 of {0}"}])"},
        // From Tuesday to Friday: on Monday the last one is over, and still in the list.
        {R"({"$every": "week", "$from": "1d 8h", "$lasts": "3d", "$past": 0, "$ahead": 0, "st": "$start:date", "et": "$end-1d:date"})",
         DateTime(2026, 12, 28, 12), R"([{"st":"2026-12-22","et":"2026-12-24"}])"},
        {R"({"$every": 2, "$past": 1, "$ahead": 0, "$with": {"prize": [5, {"coins": 7}]}, "p": "$prize", "id": "$number+100"})",
         DateTime(2020, 1, 8), R"([{"p":{"coins":7},"id":101},{"p":5,"id":102}])"},
        // Over the turn of the year.
        {R"({"$every": "year", "$from": "334d", "$lasts": "37d", "$past": 0, "$ahead": 0, "id": "$number", "st": "$start:date", "et": "$end:date"})",
         DateTime(2027, 1, 3), R"([{"id":7,"st":"2026-12-01","et":"2027-01-07"}])"},
        // An event within an event, before the first of all.
        {R"({"$every": "month", "$past": 0, "$ahead": 0, "id": "$number",
             "days": [{"$every": "day", "$past": 0, "$ahead": 0, "t": "$start"}]})",
         DateTime(2019, 12, 31, 5), R"([{"id":0,"days":[{"t":1577750400}]}])"},
    };
    for (const Case& each : cases) {
        // The template has to stand in a list, since its occurrences take its place there: one
        // template may give two entries, as in the first case.
        const Json section = Json::parse(std::string("{\"c\": [") + each.event + "]}");
        EXPECT_TRUE(Recurring::isIn(section));
        EXPECT_EQ(Recurring::dated(section, each.now)["c"].write(), each.expected);
        EXPECT_EQ(Recurring::without(section).write(), R"({"c":[]})");
    }
    // An unknown period, an unknown name and a time that can't be parsed must each throw instead
    // of yielding an event with wrong dates.
    for (const char* wrong : {R"([{"$every": "century"}])", R"([{"$every": "day", "id": "$nobody"}])",
                              R"([{"$every": "day", "$from": "8 o'clock"}])"}) {
        EXPECT_THROW(Recurring::dated(Json::parse(wrong), DateTime(2026, 1, 1)), engine::Error) << wrong;
    }
}

TEST(World, PeoplePlayOnByThemselvesDayByDay) {
    const DateTime morning(2031, 3, 5);
    int won = 0, keen = 0;
    std::set<std::string> names;
    for (std::uint64_t number = 0; number < 300; ++number) {
        const Person person{number};
        names.insert(person.name());
        int inHours = 0;
        for (int hour = 0; hour < 24; ++hour) {
            const DateTime from = morning + engine::TimeSpan::fromHours(hour);
            inHours += person.levelsWon(from, from + engine::TimeSpan::fromHours(1));
        }
        // Twenty-four hours must add up to the whole day. If a level on the border of two hours
        // were counted twice or not at all, the sums would differ.
        EXPECT_EQ(inHours, person.levelsWon(morning, morning.addDays(1)));
        // A person is made from the number alone, so a second one with the same number must be at
        // the same level.
        EXPECT_EQ(Person{number}.level(morning), person.level(morning));
        won += inHours;
        keen += inHours >= 10;
    }
    EXPECT_GT(names.size(), 150u);
    EXPECT_NEAR(won / 300.0, 3.5, 1) << "levels a day";
    // Of 300 people between 6 and 49 may win ten levels or more that day; the average alone
    // wouldn't show that people differ.
    EXPECT_TRUE(keen > 5 && keen < 50) << keen;
}

// The shipped season.json has an empty list, and world/events.json holds the template meant for
// it, so whatever a test finds in "c" was put there by the world.
struct WorldTest : testing::Test {
    WorldTest() {
        folder.useForSession();
        engine::ZipWriter shipped;
        shipped.add("gc.json", "{}");
        shipped.add("season.json", R"({"c":[]})");
        engine::files::makeFolder(folder / "shipped/world");
        engine::files::writeAll(folder / "shipped/Configuration.zip", shipped.pack());
        engine::files::writeAll(folder / "shipped/world/events.json",
                                R"({"season.json": {"c": [{"$every": "day", "id": "$number"}]}})");
        world.addConfiguration(transport, "https://configs.test/");
    }
    // Without a tag the request is unconditional. With one it carries If-None-Match, and the
    // server may answer 304 in place of the archive.
    engine::HttpResponsePtr ask(const std::string& tag = {}) {
        auto request =
            std::make_shared<engine::HttpRequest>("GET", "https://configs.test/Configs/v1.0/content.zip");
        if (!tag.empty()) request->headers.add("If-None-Match", tag);
        auto task = transport.send(request, {});
        session.runUntil([&] { return task.isDone(); });
        return task.result();
    }

    engine::Session session;
    TemporaryFolder folder;
    engine::LocalTransport transport;
    World world;
};

TEST_F(WorldTest, GivesOutTheConfigurationOfTheDay) {
    const auto first = ask();
    const auto archive = engine::ZipArchive::fromBytes(first->content->data);
    EXPECT_EQ(archive->read("gc.json"), "{}");
    // The template names neither $past nor $ahead, and the defaults make three entries of it.
    EXPECT_EQ(Json::parse(archive->read("season.json"))["c"].size(), 3u);
    const std::string tag = first->headers.joined("ETag");
    EXPECT_EQ(ask(tag)->status, 304);
    // The tag must hold within a day and change with the next one, or a client would go on with
    // yesterday's events.
    session.clock().setUtcNow(session.clock().utcNow().addDays(1));
    EXPECT_EQ(ask(tag)->status, 200) << "a new day, new events";
}

TEST_F(WorldTest, MisbehavesOnRequest) {
    world.setFault(WorldFault::Refusing);
    EXPECT_EQ(ask()->status, 503);
    world.setFault(WorldFault::Garbage);
    // The answer still has a body under this fault, but one that can't be opened as an archive.
    EXPECT_THROW(engine::ZipArchive::fromBytes(ask()->content->data), engine::Error);
    world.setFault(WorldFault::None);
    EXPECT_EQ(ask()->status, 200);
}

}  // namespace
}  // namespace platform
