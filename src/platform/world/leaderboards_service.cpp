/*
 * Serves leaderboards and win rates computed from numbered made-up people, whose levels depend on
 * the time of the request. boardOf picks the people by the kind of board, makes a row for each who
 * has won something, and adds the player last; the rows aren't sorted here. For weekly and monthly
 * boards the player's level at the start is kept in leaderboards.json, because requests only tell
 * his present level.
 */
#include "platform/world/leaderboards_service.h"

#include <algorithm>

#include "engine/base/async.h"
#include "engine/base/json.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "platform/world/people.h"
#include "platform/world/teams_service.h"

namespace platform {
namespace {

using engine::DateTime;
using engine::Json;

// Requests send these as numbers, from WorldWeek = 0 to TeamAllTime = 8, so the order must not
// change.
enum Period {
    WorldWeek,
    WorldAllTime,
    RegionWeek,
    RegionAllTime,
    RegionMonth,
    WorldMonth,
    TeamWeek,
    TeamMonth,
    TeamAllTime
};

constexpr int peopleOfTheWorld = 1000, peopleOfARegion = 150;
// Whoever is first seen with fewer levels has just begun to play.
constexpr int levelsOfABeginner = 60;

bool isWeekly(int period) {
    return period == WorldWeek || period == RegionWeek || period == TeamWeek;
}
bool isMonthly(int period) {
    return period == WorldMonth || period == RegionMonth || period == TeamMonth;
}

DateTime startOf(int period, DateTime now) {
    // Days count from Sunday as 0: a Monday goes back (1 + 6) % 7 = 0 days, a Sunday (0 + 6) % 7 =
    // 6.
    if (isWeekly(period)) return now.date().addDays(-((now.dayOfWeek() + 6) % 7));  // since Monday
    // All-time boards get this date too, but boardOf doesn't use it for them.
    return DateTime(now.year(), now.month(), 1);
}

// What the player has won since then. Never nothing: he's here to see his name.
int levelsWonSince(const std::string& folder, const std::string& user, int period, DateTime start,
                   int level) {
    const std::string file = engine::files::join(folder, "leaderboards.json");
    Json journal = Json::object();
    // A journal that is missing or damaged counts as empty, and the next write replaces it.
    if (const auto text = engine::files::tryReadAll(file)) {
        if (auto known = Json::tryParse(*text); known && known->isObject()) journal = std::move(*known);
    }
    // One entry for the week and one for the month serve the world, region and team boards alike,
    // so the player has the same count on each.
    Json& entry = journal.member(user).member(isWeekly(period) ? "week" : "month");
    // A different start means that a new period has begun, or that the player is new. Within a
    // period the stored level stays as it is.
    if (entry["start"].integer() != start.toUnixSeconds()) {
        // Has to be asked before the entry is replaced, as only a player without an earlier entry
        // is new. First seen at level 12, he has won 12; first seen at 200, he starts from 200 and
        // shows 1, then 15 at level 215.
        const bool isBeginner = entry.isNull() && level < levelsOfABeginner;
        entry = Json::object();
        entry.set("start", start.toUnixSeconds());
        entry.set("level", isBeginner ? 0 : level);
        engine::files::makeFolder(folder);
        engine::files::replace(file, journal.write());
    }
    return std::max(1, level - static_cast<int>(entry["level"].integer()));
}

// `won`: of all levels those that count on this board.
Json rowOf(const std::string& id, const std::string& name, int avatar, int level, int won) {
    Json row = Json::object();
    row.set("uid", id).set("n", name).set("i", avatar).set("l", won);
    // What the counted levels alone brought: 15 won at level 215 give the brilliance of 215 less
    // that of 200.
    row.set("gp", brillianceOf(level) - brillianceOf(level - won));
    return row;
}

Json boardOf(const std::string& folder, const engine::HttpRequest& request) {
    // Without a readable type the board is the world's of all time.
    const int period = engine::parseInt(parameterOf(request, "leaderboardType")).value_or(WorldAllTime);
    const int level = engine::parseInt(parameterOf(request, "level")).value_or(0);
    const std::string user = userOf(request);
    const DateTime now = engine::utcNow(), start = startOf(period, now);
    const bool isRecent = isWeekly(period) || isMonthly(period);

    Json rows = Json::array();
    const auto add = [&](const Person& person) {
        const int all = person.level(now), won = isRecent ? person.levelsWon(start, now) : all;
        // People who have won nothing in the period are left off, unlike the player.
        if (won > 0) rows.add(rowOf(person.id(), person.name(), person.avatar(), all, won));
    };
    const auto addPeople = [&](std::uint64_t first, int count) {
        for (int i = 0; i < count; ++i) add({first + static_cast<std::uint64_t>(i)});
    };
    if (period == RegionWeek || period == RegionMonth || period == RegionAllTime) {
        // The hash gives the first of 150 consecutive numbers, so a country code leads to the same
        // people each time.
        addPeople(engine::stableHash(parameterOf(request, "countryCode")), peopleOfARegion);
    } else if (period == WorldWeek || period == WorldMonth || period == WorldAllTime) {
        addPeople(0, peopleOfTheWorld);
    } else {
        std::ranges::for_each(teammatesOf(folder, user, now), add);
    }
    // The player's row carries no name and -1 as avatar. Without a user id there is no such row,
    // and the journal isn't touched.
    if (!user.empty())
        rows.add(rowOf(user, "", -1, level,
                       isRecent ? levelsWonSince(folder, user, period, start, level) : level));

    Json answer = Json::object();
    answer.set("result", 1)
        .set("leaderboard_updated_ts", now.toUnixSeconds())
        .set("leaderboard", std::move(rows));
    return answer;
}

// Between two thirds and nearly all, the same for each level at all times.
Json winRateOf(const engine::HttpRequest& request) {
    // The level's number is used as a person's, which ties the choice to the level. A choice of
    // 125 makes 66 + 12.5 = 78.5.
    const Person level{static_cast<std::uint64_t>(engine::parseInt64(parameterOf(request, "l")).value_or(0))};
    Json answer = Json::object();
    answer.set("result", 1).set("winRate", 66 + level.choose("solved", 330) / 10.0);
    return answer;
}

}  // namespace

engine::LocalTransport::Service makeLeaderboardsService(std::string folder) {
    return [folder = std::move(folder)](engine::HttpRequestPtr request,
                                        engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
        const std::string& path = request->uri->path;
        if (path.ends_with("/leaderboard/list/"))
            return engine::taskOf(engine::makeResponse(request, 200, boardOf(folder, *request).write()));
        if (path.ends_with("/leaderboard/level-winrate"))
            return engine::taskOf(engine::makeResponse(request, 200, winRateOf(*request).write()));
        // Paths are compared by their endings, so any prefix will do; others aren't found.
        return engine::taskOf(engine::makeResponse(request, 404));
    };
}

}  // namespace platform
