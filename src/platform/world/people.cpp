/*
 * Derives a whole player from a single number. Person::choose() mixes the number with the text of
 * a question, and name, keenness, time zone and first day are answers of this kind. The passing of
 * time enters through daysPlayed(), from which levelsWon() and then level() follow, so the same
 * number and moment give the same result and nothing is stored. Two helpers at the end read a
 * parameter and the user from a request.
 */
#include "platform/world/people.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/base/text.h"

namespace platform {
namespace {

using engine::DateTime;
using engine::TimeSpan;

constexpr std::string_view idPrefix = "PAL_";

constexpr std::array firstNames = {
    "Emma",    "Olivia", "Sophie", "Mia",    "Lena",   "Clara",  "Anna",    "Marie",  "Julia",  "Laura",
    "Nina",    "Paula",  "Rosa",   "Carmen", "Lucía",  "Sofía",  "Elena",   "Marta",  "Inés",   "Pilar",
    "Alba",    "Nora",   "Ida",    "Greta",  "Hanna",  "Frida",  "Astrid",  "Ingrid", "Maeve",  "Fiona",
    "Bridget", "Molly",  "Grace",  "Ruth",   "Joan",   "Betty",  "Dorothy", "Helen",  "Martha", "Alice",
    "Rose",    "Violet", "Ivy",    "Hazel",  "Daisy",  "Poppy",  "Lily",    "Iris",   "Ben",    "Jonas",
    "Paul",    "Emil",   "Anton",  "Oskar",  "Karl",   "Otto",   "Hugo",    "Felix",  "Max",    "Leon",
    "Pablo",   "Diego",  "Mateo",  "Javier", "Andrés", "Luis",   "Tomás",   "Marco",  "Luca",   "Pietro",
    "Henri",   "Louis",  "Jack",   "Harry",  "Arthur", "George", "Walter",  "Frank",  "Henry",  "Sam",
    "Tom",     "Will",   "Joe",    "Pete",   "Yuki",   "Hana",   "Kenji",   "Mei",    "Lin",    "Priya",
    "Anjali",  "Ravi",   "Amara",  "Zola",   "Kofi",   "Imani",  "Leila",   "Omar",   "Yasmin", "Noor",
    "Olga",    "Irina",  "Pavel",  "Milan",  "Zuzana", "Marek",  "Agata",   "Piotr"};
// They suit every first name.
constexpr std::array titles = {"Lucky", "Happy", "Captain", "Doctor", "Farmer"};
constexpr std::array endings = {"Words", "Farm", "Plays", "Garden", "Letters", "Barn", "Meadow", "Puzzles"};

template <std::size_t Count>
std::string_view pick(const Person& person, std::string_view question,
                      const std::array<const char*, Count>& from) {
    return from[person.choose(question, Count)];
}

}  // namespace

// The wording of a question and its bound are part of the answer: changing either gives people
// other names, levels or habits. A bound of 0 gives 0, since the remainder would divide by zero.
std::uint32_t Person::choose(std::string_view question, std::uint32_t bound) const {
    // Neighbouring numbers must not give neighbouring answers.
    std::uint64_t mixed = number * 0x9E3779B97F4A7C15ull + engine::stableHash(question);
    // The shifts and products bring the high bits down. The remainder for a bound such as 8 sees
    // only the lowest three bits.
    mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9ull;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBull;
    return bound == 0 ? 0 : static_cast<std::uint32_t>((mixed ^ (mixed >> 31)) % bound);
}

std::string Person::id() const {
    return std::string(idPrefix) + std::to_string(number);
}

// Reverses id(): "PAL_7" gives the person 7. Another prefix, a negative number or none gives
// nullopt, by which callers tell real players from people of the world.
std::optional<Person> Person::ofId(std::string_view id) {
    if (!id.starts_with(idPrefix)) return std::nullopt;
    const auto number = engine::parseInt64(id.substr(idPrefix.size()));
    return number && *number >= 0 ? std::optional(Person{static_cast<std::uint64_t>(*number)}) : std::nullopt;
}

std::string Person::name() const {
    const std::string first(pick(*this, "name", firstNames));
    // Of ten people one has a title, one an ending, one a number from 1 to 99, two an initial, and
    // five just the first name.
    switch (choose("kind of name", 10)) {
        case 0:
            return std::string(pick(*this, "title", titles)) + " " + first;
        case 1:
            return first + std::string(pick(*this, "ending", endings));
        case 2:
            return first + std::to_string(1 + choose("digits", 99));
        case 3:
        case 4:
            return first + " " + static_cast<char>('A' + choose("letter", 26)) + ".";
        default:
            return first;
    }
}

double Person::keenness() const {
    const double share = choose("keenness", 100000) / 100000.0;
    // The cube pushes most people down: a share of 0.5 becomes 0.125, which makes 0.3 + 13 * 0.125
    // = 1.925 levels a day.
    return share * share * share;
}

double Person::daysPlayed(DateTime now) const {
    constexpr double hoursAwake = 14;
    // He lives anywhere in the world.
    const double days = (now - DateTime::min()).totalDays() + choose("time zone", 24) / 24.0;
    const double day = std::floor(days), hour = (days - day) * 24;
    // Rises from 0 at 8 o'clock his time to 1 at 22, so 15 o'clock gives 0.5. Midnight then begins
    // the next day with the same value, and the sum never falls.
    return day + std::clamp((hour - 8) / hoursAwake, 0.0, 1.0);
}

int Person::levelsWon(DateTime from, DateTime to) const {
    const double pace = levelsPerDay();
    // Both ends are rounded down before the subtraction, so that the levels of adjoining spans add
    // up to those of the whole span. A reversed span gives 0.
    return std::max(
        0, static_cast<int>(std::floor(daysPlayed(to) * pace) - std::floor(daysPlayed(from) * pace)));
}

DateTime Person::firstDay(DateTime now) const {
    const std::int64_t career = 60 + choose("days of play", 1400);
    const std::int64_t day =
        static_cast<std::int64_t>((now - DateTime::min()).totalDays()) + choose("first day", 1400);
    // With a career of 100 days and a sum of 250 he began 50 days ago. At 300 the remainder is 0,
    // and he starts anew at a low level.
    return now - TimeSpan::fromDays(static_cast<double>(day % career));
}

int Person::level(DateTime now) const {
    return 1 + levelsWon(firstDay(now), now);
}

std::string parameterOf(const engine::HttpRequest& request, std::string_view name) {
    for (const std::string_view part : engine::split(request.uri->query, '&')) {
        // The "=" must follow at once, or "name" would also find "nameless=1". The first match
        // wins.
        if (part.starts_with(name) && part.substr(name.size()).starts_with('='))
            return engine::decodeUriPart(part.substr(name.size() + 1));
    }
    return {};
}

std::string userOf(const engine::HttpRequest& request) {
    constexpr std::string_view prefix = "desktop.";
    const std::string* header = request.headers.find("token");
    // A header goes before the address, even if its token then lacks the prefix and the user stays
    // empty.
    const std::string token = header ? *header : parameterOf(request, "token");
    return token.starts_with(prefix) ? token.substr(prefix.size()) : std::string();
}

}  // namespace platform
