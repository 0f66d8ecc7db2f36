/*
 * Exercises what changes between states in a location: task containers, the location around them,
 * covers and interactables. Each test writes a small scene as JSON, has it instantiated, sets
 * states at once or animated, and lets time pass through the world's hand. The outcome is read
 * from the nodes themselves and, where completions matter, from a string to which each one adds
 * its name, which shows their order and number together.
 */
#include <gtest/gtest.h>

#include "engine/base/json.h"
#include "engine/files/files.h"
#include "vistas/farm_world.h"
#include "vistas/scene/interactables.h"
#include "vistas/scene/location_behaviour.h"

// Things with states, on small scenes of their own.

namespace Kestrova::Vistas {
namespace {

class ThingTest : public testing::Test {
protected:
    engine::Node& build(const std::string& json) {
        // The counter gives each scene a file and template name of its own, so one test can build
        // several.
        const std::string name = "test" + std::to_string(++_count),
                          path = folder / ("shipped/" + name + ".json");
        engine::files::makeFolder(engine::files::folderOf(path));
        engine::files::writeAll(path, json);
        engine::Node& root = engine::instantiate(*engine::findTemplate(name));
        world.session.step(0);
        return root;
    }
    // Three states that show a node of their own.
    engine::Node& buildContainer(const std::string& more = "") {
        // `more` lands inside the container's object, right after `_states`, so it has to begin
        // with a comma.
        return build(
            R"({"name": "Thing", "DefaultTaskContainer": {"_id": "Thing", "_states": ["A", "B", "C"])" +
            more +
            R"(}, "children": [
            {"from": "farm/state", "name": "A"}, {"from": "farm/state", "name": "B"}, {"from": "farm/state", "name": "C"},
            {"name": "SeenBefore"}, {"name": "SeenAfter"}, {"name": "LookB"}, {"name": "LookC"}]})");
    }
    static std::string activeOnes(const engine::Node& root, std::initializer_list<const char*> names) {
        std::string active;
        for (const char* name : names) {
            if (root.find(name)->isActive()) active += std::string(name) + " ";
        }
        return active;
    }
    void wait(double seconds) { world.hand.wait(seconds); }

    TemporaryFolder folder;
    FarmWorld world{folder};

private:
    int _count = 0;
};

TEST_F(ThingTest, ShowsOneStateAndWhatBelongsToIt) {
    const engine::Node& root = buildContainer(
        R"(, "_rechoiceSwitchersList": ["SeenBefore", "SeenAfter"], "_rechoiceStatesList": ["LookB", "LookC"],
             "_scaleContainersList": ["SeenAfter"])");
    auto& thing = *root.get<DefaultTaskContainer>();
    struct Case {
        int asked, shown;
        float scale;
        std::string active;
    };
    // Out of range goes to the nearest end: 7 shows state 2, -1 shows state 0. SeenBefore belongs
    // to state 0 and SeenAfter to the others; LookB and LookC count from state 1, as state 0 has
    // no entry. Only state 1 scales SeenAfter, to 0.8.
    for (const Case& c : {Case{0, 0, 1, "A/Look SeenBefore "}, Case{1, 1, 0.8f, "B/Look SeenAfter LookB "},
                          Case{7, 2, 1, "C/Look SeenAfter LookC "}, Case{-1, 0, 1, "A/Look SeenBefore "}}) {
        thing.SetState(c.asked);
        EXPECT_EQ(thing.CurStateIndex(), c.shown) << c.asked;
        EXPECT_EQ(root.find("SeenAfter")->localScale().x, c.scale) << c.asked;
        EXPECT_EQ(
            activeOnes(root, {"A/Look", "B/Look", "C/Look", "SeenBefore", "SeenAfter", "LookB", "LookC"}),
            c.active)
            << c.asked;
    }
}

TEST_F(ThingTest, AChangeEndsOnceAlsoWhenItIsCutShort) {
    auto& thing = *buildContainer().get<DefaultTaskContainer>();
    std::string ended;
    const auto end = [&](const char* name) {
        return engine::Completion<>([&ended, name] { ended += name; });
    };
    // Game time stands still, yet the change's 0.5 seconds pass: it is open after 0.4 and ended
    // after 0.6.
    world.session.clock().setTimeScale(0);
    thing.AnimateToState(1, end("1"), 0.5f);
    wait(0.4);
    EXPECT_EQ(ended, "");
    wait(0.2);
    EXPECT_EQ(ended, "1") << "also while the game's time stands still";
    thing.AnimateToState(2, end("2"), 1);
    // 2 ends the moment this begins, while 3 is still open.
    thing.AnimateToState(1, end("3"), 1);
    EXPECT_EQ(ended, "12") << "the next change ends the one before";
    // Unlike SetState, this doesn't go to the nearest state: the index stays at 1. Its completion
    // is still owed.
    thing.AnimateToState(9, end("4"), 1);
    EXPECT_EQ(thing.CurStateIndex(), 1) << "there is no such state";
    // Whatever is still open ends here at the latest, once and in order. `thing` is gone
    // afterwards, so only the string is read.
    thing.node().destroy();
    EXPECT_EQ(ended, "1234");
}

TEST_F(ThingTest, ATapEndsTheWaitForAChangeThatCanBeSeen) {
    const engine::Node& root = build(
        R"({"name": "Yard", "LocationBehaviour": {"_id": "Yard", "_taskContainers": ["Pump"], "_fakeTasks": ["Far"]},
        "children": [
            {"name": "Pump", "DefaultTaskContainer": {"_id": "Pump", "_states": ["A", "B"], "_interactables": ["Handle"]},
             "children": [{"from": "farm/state", "name": "A"}, {"from": "farm/state", "name": "B"}, {
                 "name": "Handle", "InteractableScale": {"_variants": [{"stateObject": [1, 1, 1]}, {"stateObject": [2, 2, 1]}]}}]},
            {"name": "Far", "DefaultTaskContainer": {"_id": "Mill", "_states": ["A", "B"]},
             "children": [{"from": "farm/state", "name": "A"}, {"from": "farm/state", "name": "B"}]}]})");
    auto& yard = *root.get<LocationBehaviour>();
    std::string ended;
    const auto end = [&](const char* name) {
        return engine::Completion<>([&ended, name] { ended += name; });
    };
    yard.SetState({"Nobody", 1}, true, end("1"));
    EXPECT_EQ(ended, "1") << "nothing to wait for";
    // States go by the container's `_id`, not by its node: the Mill is on the node Far.
    yard.SetState({"Mill", 1}, true, end("2"), 5);
    yard.SetState({"Pump", 1}, true, end("3"), 5);
    wait(0.3);
    EXPECT_EQ(ended, "1");
    EXPECT_FALSE(root.find("Pump/B/Look")->isActive());
    // After 0.3 seconds the new look isn't visible yet, and the tap changes nothing.
    world.hand.tap({0, 0});
    EXPECT_EQ(ended, "1") << "whoever taps on doesn't spoil the work";
    EXPECT_FALSE(root.find("Pump/B/Look")->isActive());
    wait(2.4);
    EXPECT_TRUE(root.find("Pump/B/Look")->isActive());
    // After 2.7 seconds the Pump's new look is there, so a tap ends its wait of 5. The Mill is
    // listed under `_fakeTasks` and isn't cut short; it ends by itself during the next wait.
    world.hand.tap({0, 0});
    wait(0.1);
    EXPECT_EQ(ended, "13") << "the mill was asked for before, and takes its time";
    wait(5);
    EXPECT_EQ(ended, "132");
    EXPECT_EQ(root.find("Pump")->get<DefaultTaskContainer>()->CurStateIndex(), 1);
    // The container takes its interactables along: Handle went to variant 1.
    EXPECT_EQ(root.find("Pump/Handle")->localScale().x, 2);
}

TEST_F(ThingTest, CoversFadeWithTheZoomOnceTheyMay) {
    world.game.player.SetLastLevelWon(3);
    world.open();
    const engine::Node& root = build(
        R"({"name": "Barn", "LocationBehaviour": {"_id": "Barn", "_hasLevels": true, "_fadeZoomLevelMin": 1, "_fadeZoomLevelMax": 2, "_fadables": ["Roof"]},
        "children": [{"name": "Roof", "SpriteRenderer": {}, "Fadable": {"_spriteRenderer": "Roof"}}]})");
    auto& barn = *root.get<LocationBehaviour>();
    const auto alphaAt = [&](float zoom) {
        Tillwick::AM::Scene<PinchZoom>()->SetCameraZoom(zoom);
        wait(0.6);
        return root.find("Roof")->get<engine::SpriteRenderer>()->alpha();
    };
    // 2.5 lies outside the band from 1 to 2, yet the cover stays until fading is switched on. From
    // then on it is opaque within the band and gone on either side.
    EXPECT_EQ(alphaAt(2.5f), 1) << "the player hasn't come so far";
    barn.SetAutoFadeEnabled(true);
    EXPECT_EQ(alphaAt(2.6f), 0);
    EXPECT_EQ(alphaAt(2), 1) << "the band's end belongs to it";
    EXPECT_EQ(alphaAt(0.9f), 0);
}

TEST_F(ThingTest, InteractablesSwitchOneThingEach) {
    const engine::Node& root = build(R"({"name": "Cart",
        "InteractableScale": {"_variants": [{"stateObject": [1, 1, 1]}, {"stateObject": [2, 2, 1]}], "_changeStateAnimationType": "Tween"},
        "InteractablePosition": {"_variants": [{"stateObject": "Here"}, {"stateObject": "There"}]},
        "InteractableScenenodes": {"_variants": [{"stateObject": "Old"}, {"stateObject": "New"}], "_changeStateAnimationType": "CrossFade"},
        "children": [{"name": "Old", "SpriteRenderer": {}}, {"name": "New", "active": false, "SpriteRenderer": {}},
                     {"name": "Here"}, {"name": "There", "at": [3, 1]}]})");
    auto& scale = *root.get<InteractableScale>();
    // A preview notes variant 1 without applying it. SetState(9) finds no such variant and applies
    // the noted one, hence scale 2.
    scale.SetStatePreview(1);
    EXPECT_EQ(root.localScale().x, 1) << "only chosen";
    scale.SetState(9);
    EXPECT_EQ(root.localScale().x, 2) << "what was chosen last stays";
    scale.AnimateState(0, 1);
    wait(0.5);
    EXPECT_NEAR(root.localScale().x, 1.5f, 0.05f);
    wait(0.6);
    EXPECT_EQ(root.localScale().x, 1);

    // Copied before the move: There is a child of the cart and travels with it.
    const engine::Vec3 there = root.find("There")->position();
    root.get<InteractablePosition>()->SetState(1);
    EXPECT_EQ(root.position(), there);

    root.get<InteractableScenenodes>()->AnimateState(1, 2);
    const auto alpha = [&](const char* name) {
        return root.find(name)->get<engine::SpriteRenderer>()->alpha();
    };
    // Halfway through the two seconds both are active and New is still below half; after 2.7
    // seconds Old is switched off.
    wait(1);
    EXPECT_TRUE(root.find("Old")->isActive() && root.find("New")->isActive()) << "one fades into the other";
    EXPECT_LT(alpha("New"), 0.5f);
    wait(1.7);
    EXPECT_FALSE(root.find("Old")->isActive());
    EXPECT_EQ(alpha("New"), 1);
}

}  // namespace
}  // namespace Kestrova::Vistas
