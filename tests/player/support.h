/*
 * Builds one run of the game on a save folder and can fill it with a large, awkward state for save
 * tests. The game object joins a stub world, the player's core, the save manager and the player on
 * top of them, and starts them in its constructor. Starting a second one on the same folder acts
 * as the next launch. The log collector can be placed around any of this to look at what was
 * logged.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "player/api/player.h"
#include "player/api/player_world.h"
#include "support/temporary_folder.h"

namespace Kestrova::Tillwick {

// Keeps the log's lines while it lives.
class LogLines {
public:
    LogLines() {
        // The handler captures this object's address, and the previous handler is kept but gets no
        // lines meanwhile. Collectors that overlap must end in reverse order, or an older handler
        // comes back too early.
        _outer = engine::setLogHandler([this](engine::LogKind, std::string_view message,
                                              const engine::Error*) { lines.emplace_back(message); });
    }
    ~LogLines() { engine::setLogHandler(std::move(_outer)); }
    bool Has(std::string_view part) const {
        for (const std::string& line : lines) {
            if (line.find(part) != line.npos) return true;
        }
        return false;
    }

    std::vector<std::string> lines;

private:
    engine::LogHandler _outer;
};

// Only TheFarm has locations, Orchard has none, and the seasonal Winter is not among the listed
// farms. The one season room answers for both the visited and the active one.
struct TestWorld final : IPlayerWorld {
    std::vector<std::string> Farms() const override { return {"TheFarm", "Orchard"}; }
    bool IsSeasonalFarm(std::string_view farm) const override { return farm == "Winter"; }
    std::vector<Location> Locations(std::string_view farm) const override {
        return farm == "TheFarm" ? std::vector<Location>{{"Barn", 2}, {"Yard", 7}, {"Pond", 3}}
                                 : std::vector<Location>();
    }
    bool IsElsewhere(std::string_view, std::string_view) const override { return false; }
    std::optional<std::string> VisitedSeasonRoom() const override { return seasonRoom; }
    std::optional<std::string> ActiveSeasonRoom() const override { return seasonRoom; }
    ILivesRefill* Lives() override { return nullptr; }
    void LogEvent(std::string_view name, std::string_view parameter,
                  const std::optional<std::string>& value) override {
        // An event without a value is written with a dash, as in "name parameter=-".
        events.push_back(std::string(name) + " " + std::string(parameter) + "=" + value.value_or("-"));
    }

    std::optional<std::string> seasonRoom;
    std::vector<std::string> events;
};

// One start of the game on the save in a folder.
struct Game {
    explicit Game(const TemporaryFolder& folder, const std::string& legacyFolder = {})
        : core("device-1", "2.3.4"),
          saves({folder.path(), legacyFolder.empty() ? folder.path() : legacyFolder, "2.3.4", 203}, core),
          player(core, saves, world) {
        // The folder must be in use before the player initializes, and the saves' init flag is
        // cleared once that is done.
        folder.useForSession();
        player.Initialize();
        saves.UnsetInitFlag();
    }

    // Members are built in this order, whatever the initializer list says: the saves need the
    // core, and the player needs all three before it.
    TestWorld world;
    Player2 core;
    Marrowtap::SaveManager saves;
    Player player;
};

inline engine::DateTime Noon() {
    return engine::DateTime(2026, 5, 10, 12);
}

// A player who has come far: hundreds of tasks, states full of quotes, every kind of item.
inline void PlayForLong(Game& game) {
    Player& player = game.player;
    player.SetLastLevelWon(843);
    player.SetUserName("O'Neil \"Rob\" \\ über 🐐");
    for (int i = 0; i < 300; ++i) {
        // Twenty tasks share a location: tasks 0 to 199 fill location0 to location9 on TheFarm,
        // and the other hundred fill location10 to location14 on Orchard.
        const std::string task = "task" + std::to_string(i), farm = i < 200 ? "TheFarm" : "Orchard";
        player.AddTaskStatus("location" + std::to_string(i / 20), task, i / 5, farm);
        player.SetTaskDone("location" + std::to_string(i / 20), task, farm);
        player.AddVistasSafe({task, i % 4});
    }
    for (int i = 0; i < 60; ++i) {
        // The text mixes escaped quotes with a backslash right before a closing quote, which
        // breaks careless escaping when this JSON is stored as a string inside another.
        game.core.Features().SetState("Feature" + std::to_string(i),
                                      R"({"text":"it's \"quoted\" \\","path":"C:\\","list":[1,2,3],"n":)" +
                                          std::to_string(i) + R"(,"end":"\\'\"'"})");
    }
    SkuBundle items;
    for (const int id : {1, 6, 12, 14, 23, 30, 34, 37, 41, 49}) items.Add(static_cast<SkuId>(id), id * 100);
    items.Add(SkuId::Goose, -1);
    player.UserInventory().Add(items, {"gift", "Test"});
    for (int i = 0; i < 5; ++i) {
        // Prices are multiples of 4.99, from 0 for the first payment to 19.96 for the fifth.
        game.core.Payments().Add({Noon() + engine::TimeSpan(i), "gold" + std::to_string(i),
                                  "T-" + std::to_string(i), engine::Decimal::fromDouble(4.99 * i).value(),
                                  12});
    }
    for (const char* name : {"Intro", "PostLevel3", "PostLevel12", "PostLevelX", "Batch_2"}) {
        player.SetUserWatchedTutorial(name);
    }
    player.MarkFarmVisited("TheFarm");
    player.SetFarmCompleted("TheFarm");
    player.SetLastFarmVisitDate("Orchard");
    player.Info().currentSeasonalQuest = engine::Json::parse("{\"id\":7,\"steps\":[1,2]}");
}

}  // namespace Kestrova::Tillwick
