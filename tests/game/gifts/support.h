#pragma once

#include <string>

#include "ads/house/house_ads.h"
#include "engine/base/json.h"
#include "game/running_game.h"

// As if the configuration had other sections today. Before the game begins.
inline void shipSection(const TemporaryFolder& folder, const std::string& name, const engine::Json& section) {
    engine::Session session;
    folder.useForSession();
    engine::Json sections = engine::Json::parse(engine::Paths::current().readShipped("world/events.json"));
    sections.set(name, section);
    engine::files::makeFolder(folder / "shipped/world");
    engine::files::writeAll(folder / "shipped/world/events.json", sections.write());
}

inline engine::Json shippedSection(const std::string& name) {
    return engine::Json::parseWithComments(
        engine::files::readAll(engine::inSource("content/config/" + name)));
}

// The same for one of the plain settings.
inline void shipSetting(const TemporaryFolder& folder, const std::string& name, const std::string& value) {
    engine::Json values = engine::Json::array();
    for (const auto& [shipped, itsValue] : shippedSection("gc.json")["values"].members()) {
        if (shipped == name) continue;
        values.add(shipped);
        values.add(itsValue);
    }
    values.add(name);
    values.add(value);
    shipSection(folder, "gc.json", engine::Json(engine::Json::Members{{"values", values}}));
}

// From the farm into a level in which everything is known.
inline bool beginLevel(RunningGame& game, int level) {
    using namespace Kestrova;
    if (!game.visitFarm(level - 1)) return false;
    for (const char* lesson :
         {"Hammer", "Fireworks", "InGamePecker", "Bomb", "MagicWand", "IslandWord", "Dictionary"}) {
        game.player().SetUserWatchedTutorial(lesson);
    }
    return game.enterLevel(level);
}

// The ad that has opened, to its end.
inline void watchAd(RunningGame& game) {
    game.hand.wait(Kestrova::Tillwick::Presentation::HouseAds::RewardSeconds + 1.5);
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(1.5);
}
