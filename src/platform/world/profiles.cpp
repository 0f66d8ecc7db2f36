/*
 * Writes the public profile of whoever is asked for. An id of a person of the world leads to
 * profileOf(), which computes each figure from the level, the days since the first one and some
 * answers of Person. For a real player the stored profile is kept, and only the marks of his visit
 * are brought up to date.
 */
#include "platform/world/profiles.h"

#include <algorithm>

#include "engine/base/session.h"
#include "platform/world/people.h"
#include "platform/world/teams_service.h"

namespace platform {

using engine::DateTime;
using engine::Json;

namespace {

constexpr double worldPoints = 7.5;

Json profileOf(const Person& person, DateTime now) {
    const int level = person.level(now), days = static_cast<int>((now - person.firstDay(now)).totalDays());
    const int wins = level / 400;
    Json profile = Json::object();
    profile.set("user_name", person.name()).set("level", level).set("user_icon", person.avatar());
    // Counts three of four days as played: 100 days since the first give 1 + 300 / 4 = 76.
    profile.set("install_ts", person.firstDay(now).toUnixSeconds()).set("active_days", 1 + days * 3 / 4);
    // He was here some time today.
    profile.set("last_update", now.toUnixSeconds() - 60 * person.choose("minutes away", 600));
    // The factor is 1, 2 or 3 halves, so level 100 has found 50, 100 or 150 words.
    profile.set("farms_completed", level / 700)
        .set("bonus_words_found", level * (1 + static_cast<int>(person.choose("words", 3))) / 2);
    profile.set("collections_completed", level / 90).set("challenges_completed", level / 12);
    profile.set("avg_genius_points", 4 + person.choose("points", 800) / 100.0)
        .set("world_avg_genius_points", worldPoints);
    profile.set("avg_shovels_collected", 1 + person.choose("shovels", 200) / 100.0);
    // Below level 13 there is no score; from there it runs from 73 up to 460.
    profile.set("best_tournament_score", level < 13 ? 0 : 60 + std::min(level, 400))
        .set("first_place_wins", wins);
    const std::string team = teamNameOf(person);
    if (team.empty()) return profile;
    // He joined after a third of his days, so never before his first one.
    profile.set("team_name", team)
        .set("team_joined_ts", person.firstDay(now).toUnixSeconds() + days * 86400 / 3);
    profile.set("team_helps_made", person.choose("helpful", 400))
        .set("team_helps_received", person.choose("helped", 200));
    return profile.set("team_best_score", 20 * wins).set("team_tournament_first_place_wins", wins / 2);
}

}  // namespace

Json publicProfileOf(const std::string& userId, const Json* known) {
    const DateTime now = engine::utcNow();
    if (const auto person = Person::ofId(userId)) return profileOf(*person, now);
    // They count the days on which the player is seen. All else they would learn from his game.
    Json profile = known && known->isObject() ? *known : Json::object();
    const std::int64_t today = now.toUnixSeconds() / 86400;
    // Days are those of UTC. This must come before last_update is overwritten, or no day would
    // count as new.
    if (profile["last_update"].integer() / 86400 != today)
        profile.set("active_days", profile["active_days"].integer() + 1);
    profile.set("last_update", now.toUnixSeconds()).set("world_avg_genius_points", worldPoints);
    return profile;
}

}  // namespace platform
