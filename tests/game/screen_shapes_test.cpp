/*
 * Runs the whole game at several screen sizes and checks where its controls end up. One test goes
 * from the farm to the question about leaving, a level and its completion window, and hands the
 * node paths of each to a helper that tries every shape. The other brings up two tutorial pointers
 * and checks that they keep their offset to their targets when the screen grows taller. All of
 * this works on the one current screen, so both set it to 1080 by 1920 again before they go on.
 */
#include <gtest/gtest.h>

#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "game/running_game.h"

namespace {

struct Shape {
    const char* name;
    engine::Vec2 size;
    float notch;    // at its upper edge, in pixels
    float bar = 0;  // of the system, at its lower edge
};

constexpr Shape Shapes[] = {{"phone", {1080, 1920}, 0},
                            {"tall_phone", {1080, 2400}, 130, 90},
                            {"tablet", {1536, 2048}, 0},
                            {"square", {1200, 1200}, 60},
                            {"desktop", {1920, 1080}, 0}};

// What the player needs stays in view, and out of the notch, also when a window or a folding phone changes its shape.
void LookAt(RunningGame& game, const std::string& screen, std::initializer_list<const char*> controls) {
    for (const Shape& shape : Shapes) {
        SCOPED_TRACE(screen + " on " + shape.name);
        auto& display = engine::Screen::current();
        display.setSize(shape.size);
        // The rectangle starts at the lower left and y goes up. For tall_phone it is {0, 90, 1080,
        // 2180}, so a control may lie between y 90 and y 2270.
        display.setSafeArea({0, shape.bar, shape.size.x, shape.size.y - shape.notch - shape.bar});
        // Positions are read only after some play, so that the layout can follow the new size.
        game.hand.wait(0.5);
        Hand::savePicture("shape_" + screen + "_" + shape.name);
        for (const char* control : controls) {
            const engine::Node& node = Hand::find(control);
            const engine::Rect& rect = node.rectangle()->rect();
            // For a rectangle that is not turned, these two corners bound the other two.
            for (const engine::Vec2 corner : {rect.min(), rect.max()}) {
                const engine::Vec2 place = engine::Canvas::toScreen(node, corner);
                EXPECT_TRUE(place.x >= 0 && place.x <= shape.size.x && place.y >= shape.bar &&
                            place.y <= shape.size.y - shape.notch)
                    << control << " at " << place.x << ", " << place.y;
            }
        }
    }
    // The table ends with the desktop, and the taps that follow are meant for the portrait screen.
    engine::Screen::current().setSize({1080, 1920});
    game.hand.wait(0.5);
}

}  // namespace

TEST(ScreenShapes, LeaveAllControlsInView) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 22, 10));
    ASSERT_TRUE(game.waitForLevel(1));
    game.finishLevel();
    ASSERT_TRUE(game.visitFarm(33));
    game.hand.wait(2);
    // A window left open could take the back press further down, which is to bring up the question
    // about leaving.
    game.closeWindows();
    LookAt(game, "farm", {"FarmHud/Coins", "FarmHud/Sound", "FarmHud/Play", "FarmHud/Tasks"});
    game.hand.pressBack();
    game.hand.wait(0.5);
    LookAt(game, "question", {"ExitGame/Leave", "ExitGame/Stay", "ExitGame/CloseButton"});
    game.hand.tap("ExitGame/Stay");
    game.hand.wait(0.5);
    // With all that has grown around the board by then.
    ASSERT_TRUE(game.waitForLevel(34));
    LookAt(game, "level",
           {"LevelView/Back", "LevelView/Coins", "LevelView/Wheel", "LevelView/Board",
            "Boosters/HammerButton", "Boosters/BombButton"});
    game.findAllWords();
    LookAt(game, "level_complete", {"LevelComplete/Home", "LevelComplete/Next"});
}

TEST(ScreenShapes, LessonsGoWithWhatTheyPointAt) {
    using namespace Kestrova::Tillwick;
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(2));
    // The target is a function, not a place, because it has to be looked up again after the
    // resize. Going from 1920 to 2400 in height may change the offset by no more than 1 on each
    // axis.
    const auto turnAndCompare = [&](const char* pointer, const std::function<Hand::Place()>& target) {
        const engine::Vec2 away = Hand::placeOf(pointer) - target().point;
        engine::Screen::current().setSize({1080, 2400});
        game.hand.wait(0.5);
        const engine::Vec2 after = Hand::placeOf(pointer) - target().point;
        EXPECT_NEAR(after.x, away.x, 1) << pointer;
        EXPECT_NEAR(after.y, away.y, 1) << pointer;
        engine::Screen::current().setSize({1080, 1920});
        game.hand.wait(0.5);
    };
    game.hand.wait(1);
    auto* guide = AM::Scene<IInGameTutorialController>();
    ASSERT_TRUE(guide->TutorialStartCommand(TutorialNamesEnum::Rechoices));
    game.hand.wait(3);
    game.hand.tap({0, 300});
    game.hand.wait(1);
    turnAndCompare("GameTutorial/Arrow", [] {
        // A point in the mailbox's own space becomes a world position first and then a place for
        // the hand.
        return RunningGame::placeInWorld(Hand::find("ReplaceMailbox").localToWorld({0.1f, 0.85f, 0}));
    });
    guide->EndTutorial(TutorialNamesEnum::Rechoices);

    ASSERT_TRUE(game.enterLevel(3));
    game.hand.wait(1.5);
    turnAndCompare("Tutorial/Tip", [] { return "HammerButton"; });
}
