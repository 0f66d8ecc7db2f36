#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/datetime.h"
#include "engine/http/http.h"

namespace platform {

// Somebody else who plays: a rival, a team mate, one of the many in a ranking. He is a number, and everything about him
// follows from it: ten thousand people need no storage, are the same after each start, and have played on meanwhile.
//
//     const Person rival{7};
//     const int trophies = static_cast<int>(rival.daysPlayed(end) * pace) - static_cast<int>(rival.daysPlayed(start) * pace);
struct Person {
    std::uint64_t number = 0;

    std::string id() const;
    static std::optional<Person> ofId(std::string_view id);
    static bool isId(std::string_view id) { return ofId(id).has_value(); }
    std::string name() const;
    // One of the game's pictures of players.
    int avatar() const { return static_cast<int>(choose("avatar", 24)); }
    // From 0 to 1: how much he plays. Few are near 1.
    double keenness() const;

    // Grows by one each day, during the hours in which he's awake. Only differences mean something.
    double daysPlayed(engine::DateTime now) const;
    int levelsWon(engine::DateTime from, engine::DateTime to) const;
    // All that he has won so far. People begin, play for months or years, and make room for others.
    int level(engine::DateTime now) const;
    engine::DateTime firstDay(engine::DateTime now) const;

    // From 0 up to, without, the bound: his own answer to any question, always the same.
    std::uint32_t choose(std::string_view question, std::uint32_t bound) const;

private:
    double levelsPerDay() const { return 0.3 + 13 * keenness(); }
};

// What so many won levels bring in brilliance points, for their words. The first levels have none.
constexpr int brillianceOf(int levelsWon) {
    constexpr int withoutPoints = 20, usualPoints = 25;
    return levelsWon > withoutPoints ? (levelsWon - withoutPoints) * usualPoints : 0;
}

// What services read of a request: a parameter of its address, decoded, and the user whose token it carries, there or in a
// header. Empty without one.
std::string parameterOf(const engine::HttpRequest& request, std::string_view name);
std::string userOf(const engine::HttpRequest& request);

}  // namespace platform
