/*
 * Plays the story and the farm together: paying for a task starts a talk, the restoration happens
 * in the middle of it, and the task counts as done by its end. The first task is read tap by tap,
 * the second is skipped, and both must end with state 1.
 */
#include <gtest/gtest.h>

#include "story/stage/novel_controller.h"
#include "story/tutorials/tutorial_controller.h"
#include "ui/api/popup_id.h"
#include "vistas/farm_world.h"

using namespace Kestrova;
using namespace Kestrova::Vistas;

TEST(FarmStory, ATaskIsToldWhileItsThingIsRestored) {
    const TemporaryFolder folder;
    FarmWorld world(folder);
    engine::Node& scene = engine::instantiate(*engine::findTemplate("story/story"));
    auto& story = *scene.get<Kestrova::Novel::NovelController>();
    // The controllers are offered before the farm is opened, so that it can find them.
    world.offer<Tillwick::INovelController>(story);
    world.offer<Tillwick::ITutorialController>(*scene.get<TutorialController>());
    world.game.player.SetLastLevelWon(1);
    world.give(SkuId::Shovel, 3);
    FarmController& farm = *world.open();
    // Taps through the story, at most 60 times or 36 seconds, so that a story without end fails
    // the test and doesn't hang it.
    const auto readOn = [&] {
        for (int tap = 0; tap < 60 && story.IsRunning(); ++tap) {
            world.hand.tap({0, 300});
            world.hand.wait(0.6);
        }
        world.hand.wait(1);
    };
    // The task list may already be open. Then its Pay button is tapped, otherwise the button that
    // opens the list.
    const auto pay = [&] {
        auto& popups = *Tillwick::AM::Find<Marrowtap::IPopupManager>();
        world.hand.tap(popups.HasActivePopup(Marrowtap::PopupID::choose_tasks_popup) ? "Pay" : "Tasks");
    };
    readOn();
    world.hand.wait(3);

    pay();
    world.hand.wait(4);
    Hand::savePicture("story_farm_task");
    EXPECT_TRUE(story.IsRunning());
    EXPECT_EQ(world.stateOf("FixEngine"), 0) << "first they talk about it";
    const engine::Node& before = *engine::Scene::current().find(
        "Vistas/Farms/TheFarm/Locations/FarmEntrance/FixEngine/Mended/Before/Truck");
    // Reads on just until the old truck is shown, the moment at which the work begins.
    while (!before.isActive()) {
        world.hand.tap({0, 300});
        world.hand.wait(0.6);
    }
    world.hand.tap({0, 300});
    world.hand.wait(0.2);
    EXPECT_TRUE(before.isActive()) << "a tap more doesn't spoil the work";
    readOn();
    EXPECT_FALSE(story.IsRunning());
    EXPECT_EQ(world.stateOf("FixEngine"), 1);
    EXPECT_FALSE(farm.IsScriptRunning());
    world.hand.wait(3);
    Hand::savePicture("story_farm_done");

    // In a hurry.
    pay();
    world.hand.wait(2);
    // Skipping the talk must not skip the work told in it.
    world.hand.tap("Story/Skip");
    world.session.runUntil([&] { return !story.IsRunning(); });
    EXPECT_EQ(world.stateOf("ClearRoad"), 1);
}
