#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kestrova::Tillwick {

// The lives of the word levels.
class ILivesRefill {
public:
    virtual ~ILivesRefill() = default;
    virtual int CurrentLives() const = 0;
    virtual void refillXLives(int count) = 0;  // a negative count takes them
    virtual void SetUnlimitedLivesForUser(std::int64_t minutes, bool autoRefill) = 0;
};

// What the player facade asks of the game around it. The application root answers.
class IPlayerWorld {
public:
    struct Location {
        std::string Id;
        int OrderNumber = 0;
    };

    virtual ~IPlayerWorld() = default;
    // Ids of the ordinary farms, in their order.
    virtual std::vector<std::string> Farms() const = 0;
    virtual bool IsSeasonalFarm(std::string_view farm) const = 0;
    virtual std::vector<Location> Locations(std::string_view farm) const = 0;
    // Whether the location is one of another farm or seasonal room, and not of this one.
    virtual bool IsElsewhere(std::string_view location, std::string_view farm) const = 0;
    // The seasonal room that the player is in, and the one that runs now, by the ids of their farms.
    virtual std::optional<std::string> VisitedSeasonRoom() const = 0;
    virtual std::optional<std::string> ActiveSeasonRoom() const = 0;
    // None before the levels can be played.
    virtual ILivesRefill* Lives() = 0;
    // Reports an event with one text parameter; without a value the parameter is left out.
    virtual void LogEvent(std::string_view name, std::string_view parameter,
                          const std::optional<std::string>& value) = 0;
};

}  // namespace Kestrova::Tillwick
