/*
 * Checks how far the farm's camera zooms and where it may go, first through two calculations alone
 * and then in an opened farm. The fixture opens the farm and holds its camera; the tests move it
 * by code, wheel or fingers, let time pass and compare place, zoom and visible area. A smaller
 * zoom value shows less of the farm.
 */
#include <gtest/gtest.h>

#include "engine/draw/screen.h"
#include "engine/input/input.h"
#include "ui/api/popup_id.h"
#include "vistas/farm_world.h"

namespace Kestrova::Vistas {
namespace {

using Tillwick::AM;

TEST(FarmCamera, ABoxIsShownWhole) {
    struct Case {
        engine::Vec2 box;
        float aspect, zoom;
    };
    for (const Case& c : {Case{{4, 2}, 0.75f, 3.4f}, Case{{1, 10}, 0.43f, 4}, Case{{0.5f, 0.5f}, 0.75f, 0.8f},
                          Case{{1, 0}, 0.75f, 0.8f}}) {
        EXPECT_FLOAT_EQ(CameraLocationWithBounds::CalculateCameraZoom(c.box, c.aspect), c.zoom) << c.box.x;
    }
}

TEST(FarmCamera, EachScreenHasAZoomOfItsOwn) {
    engine::Session session;
    struct Case {
        engine::Vec2 screen;
        float zoom;
    };
    // The zoom follows width by height: 0.59 lies halfway between 0.43 and 0.75, so it gets 1.5,
    // halfway between 1 and 2. A screen wider than 0.75 stays at 2.
    for (const Case& c :
         {Case{{900, 2100}, 1}, Case{{1500, 2000}, 2}, Case{{2000, 1000}, 2}, Case{{590, 1000}, 1.5f}}) {
        engine::Screen::current().setSize(c.screen);
        EXPECT_NEAR(AspectRatioMapper::MapZoom(2, 1), c.zoom, 0.001f) << c.screen.x;
    }
}

class FarmCameraTest : public testing::Test {
protected:
    FarmCameraTest() {
        // The level is set before the farm opens, and the camera is looked up afterwards, when its
        // scene is there.
        world.game.player.SetLastLevelWon(3);
        world.open();
        camera = AM::Scene<PinchZoom>();
    }
    TemporaryFolder folder;
    FarmWorld world{folder};
    PinchZoom* camera;
};

TEST_F(FarmCameraTest, RollsToAPlaceAndTellsItOnce) {
    int arrived = 0;
    camera->RollCamera({1, -1}, 1.5f, [&] { ++arrived; });
    world.hand.wait(0.4);
    EXPECT_EQ(arrived, 0);
    world.hand.wait(1.5);
    EXPECT_EQ(arrived, 1);
    EXPECT_NEAR(camera->node().position().x, 1, 0.001f);
    EXPECT_NEAR(camera->CurrentZoom(), 1.5f, 0.001f);

    camera->RollCamera({-50, 0}, 1.5f, [&] { ++arrived; });
    const auto& view = *camera->node().get<engine::Camera>();
    // The target lies far outside, so the roll is watched second by second; the borders are
    // checked with 0.001 to spare for rounding.
    for (int second = 0; second < 30; ++second) {
        world.hand.wait(1);
        EXPECT_GE(view.view().y, -4.881f) << "it rises on the way, but sees nothing below the farm";
    }
    EXPECT_GE(view.view().x, -3.001f) << "it never leaves the farm";
}

TEST_F(FarmCameraTest, ZoomsWithinTheFarmsBounds) {
    for (int i = 0; i < 40; ++i) {
        engine::Input::current().turnWheel(1);
        world.hand.wait(0.02);
    }
    EXPECT_FLOAT_EQ(camera->CurrentZoom(), 1.2f);

    // Two fingers that come together show more.
    auto& input = engine::Input::current();
    input.press({300, 1200}, 1), input.press({800, 1200}, 2);
    world.hand.wait(0.05);
    input.move({450, 1200}, 1), input.move({650, 1200}, 2);
    world.hand.wait(0.05);
    // The fingers were 500 apart and are now 200, and the 300 between count 0.005 each: 1.2 + 1.5
    // = 2.7.
    EXPECT_NEAR(camera->CurrentZoom(), 1.2f + 300 * 0.005f, 0.01f);
    input.release(1), input.release(2);
    world.hand.wait(0.1);

    const float zoom = camera->CurrentZoom();
    camera->SetIsPinchOn(false);
    input.turnWheel(1);
    world.hand.wait(0.1);
    EXPECT_EQ(camera->CurrentZoom(), zoom) << "the game moves it now";
}

TEST_F(FarmCameraTest, AWideWindowShowsNothingBesideTheFarm) {
    const float zoom = camera->CurrentZoom();
    const engine::Vec2 size = engine::Screen::current().size();
    engine::Screen::current().setSize({1920, 1080});
    world.hand.wait(0.1);
    const engine::Rect view = camera->node().get<engine::Camera>()->view();
    EXPECT_NEAR(view.min().x, -3, 0.001f);
    EXPECT_NEAR(view.max().x, 3, 0.001f);
    engine::Screen::current().setSize(size);
    world.hand.wait(0.1);
    // The wide window narrows the view only while it lasts; the zoom the player had must come back
    // with the old size.
    EXPECT_EQ(camera->CurrentZoom(), zoom);
}

TEST_F(FarmCameraTest, StandsStillUnderAPopup) {
    AM::Find<Marrowtap::IPopupManager>()->Show(PopupID::out_of_shovels);
    world.hand.wait(0.5);
    const engine::Vec3 place = camera->node().position();
    world.hand.drag({0, 700}, {-300, 700}, 0.2);
    EXPECT_EQ(camera->node().position(), place);
}

}  // namespace
}  // namespace Kestrova::Vistas
