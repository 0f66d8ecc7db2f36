/*
 * Loads characters by name through a cast list and follows the loader's events. Small data files
 * are written to a temporary folder before the world starts, most loads are driven by running the
 * session until they are done, and both kinds of events are gathered in one string that is
 * compared at the end.
 */
#include <gtest/gtest.h>

#include "vistas/farm_world.h"
#include "vistas/loading/character_loader.h"

namespace Kestrova::Tillwick::Infrastructure {
namespace {

TEST(CharacterLoader, BringsThoseWhoAreKnown) {
    const TemporaryFolder folder;
    const auto ship = [&](const std::string& name, const std::string& json) {
        const std::string path = folder / ("shipped/" + name + ".json");
        engine::files::makeFolder(engine::files::folderOf(path));
        engine::files::writeAll(path, json);
    };
    // Rex stands here twice and the first entry must win, as the second leads to a file that
    // doesn't exist. Ghost is known but leads there as well.
    ship("cast", R"({"type": "CharacterSetData_SO", "_characters": [
        {"CharacterName": "Rex", "CharacterAsset": "rex"}, {"CharacterName": "Rex", "CharacterAsset": "nobody"},
        {"CharacterName": " ", "CharacterAsset": "rex"}, {"CharacterName": "Ghost", "CharacterAsset": "nobody"}]})");
    ship(
        "rex",
        R"({"type": "CharacterData_SO", "characterData": {"name": "Rex", "leftX": 120, "inGameCharacterType": "Rex",
        "impressions": [{"imageName": "calm"}, {"imageName": "glad"}]}})");
    Vistas::FarmWorld world(folder);
    CharacterLoader loader(engine::findDataAsset<CharacterSetData_SO>("cast")->GetCharacters());
    std::string events;
    const auto started = loader.LoadCharacterInitiated.subscribe(
        [&](const auto& load) { events += std::to_string(load.OperationId) + load.Tag + " "; });
    const auto ended = loader.LoadCharacterCompleted.subscribe([&](const auto& load) {
        events += std::to_string(load.OperationId) + (load.Cancelled() ? "cancelled "
                                                      : load.Error     ? "failed "
                                                                       : "loaded ");
    });
    const auto load = [&](const char* name, engine::CancelToken token = {}) {
        auto loading = loader.LoadCharacterAsync(name, std::move(token));
        world.session.runUntil([&] { return loading.isDone(); });
        return loading;
    };

    const CharacterData_SO* rex = load("Rex").result();
    ASSERT_TRUE(rex);
    EXPECT_EQ(rex->characterData.leftX, 120);
    EXPECT_EQ(rex->characterData.inGameCharacterType, CharactersEnum::Rex);
    EXPECT_EQ(rex->characterData.GetImageInfo("glad")->imageName, "glad");
    // An image that isn't known falls back to the first one.
    EXPECT_EQ(rex->characterData.GetImageInfo("angry")->imageName, "calm");
    EXPECT_FALSE(load("Nobody").result());
    EXPECT_TRUE(load("Ghost").isFailed());

    const engine::CancelSource source;
    const auto givenUp = loader.LoadCharacterAsync("Rex", source.token());
    source.cancel();
    // Cancelling ends the load at once, without a step of the session.
    EXPECT_TRUE(givenUp.isDone());
    EXPECT_FALSE(givenUp.result());
    EXPECT_FALSE(load("Rex", source.token()).result());
    world.session.step(0.1);
    // Only loads that began have a number: neither the unknown Nobody nor the Rex whose token was
    // cancelled beforehand appears.
    EXPECT_EQ(events, "1Rex 1loaded 2Ghost 2failed 3Rex 3cancelled ");
}

}  // namespace
}  // namespace Kestrova::Tillwick::Infrastructure
