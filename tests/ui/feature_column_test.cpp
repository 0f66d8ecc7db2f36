/*
 * Checks how lobby feature buttons share a narrow column and how a locked one explains itself.
 * Both tests start the screens, put the same template of eight buttons on an overlay canvas and
 * set the button state directly. They then act through the hand, which taps, waits and tells what
 * can be seen. The waits between steps matter, since folding and tooltips take time to settle.
 */
#include <gtest/gtest.h>

#include "engine/scene/node.h"
#include "engine/scene/scene.h"
#include "engine/ui/canvas.h"
#include "support.h"
#include "ui/api/feature_button.h"
#include "ui/api/lobby_icons.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using namespace Kestrova::Tillwick;
using Presentation::FeatureButtonView;

namespace {

// The screen stays calm with many features: what has no place folds away, and is there by one touch.
TEST(FeatureButtonColumn, FoldsAwayWhatHasNoPlace) {
    Screens screens;
    screens.Begin();
    auto& canvas = engine::Node::create("Canvas").add<engine::Canvas>();
    canvas.setMode(engine::CanvasMode::Overlay);
    engine::Node& root = engine::instantiate(*engine::findTemplate("many_features"), &canvas.node());
    // The flag includes inactive nodes, which is needed because the buttons are hidden until they
    // are enabled.
    const auto buttons = root.getAllInChildren<FeatureButtonView>(true);
    ASSERT_EQ(buttons.size(), 8u);
    EXPECT_FALSE(Hand::sees("Feature1/Button")) << "features show their buttons when there is something";
    for (auto* button : buttons) button->SetEnabled(true);
    buttons[0]->SetTimer(engine::TimeSpan::fromMinutes(90));
    buttons[0]->SetProgress(0.4f);
    buttons[1]->SetBadge(3);
    Hand& hand = screens.hand;
    hand.wait(1);
    Hand::savePicture("features_folded");
    // Eight enabled buttons do not fit: three stay and More takes the next place. The badge on the
    // second button is visible itself, so More does not repeat it.
    EXPECT_TRUE(Hand::sees("Feature3/Button"));
    EXPECT_FALSE(Hand::sees("Feature4/Button"));
    EXPECT_FALSE(Hand::sees("More/Badge"));
    // Index 6 is Feature7, which is folded away, so More has to carry its badge.
    buttons[6]->SetBadge(1);
    hand.wait(0.1);
    EXPECT_TRUE(Hand::sees("More/Badge")) << "one of the hidden ones asks for a look";

    hand.tap("More");
    hand.wait(0.5);
    Hand::savePicture("features_unfolded");
    int taps = 0;
    // Tied to the button's life, so the subscription cannot outlast the button.
    buttons[7]->Pressed().subscribe(buttons[7]->life(), [&] { ++taps; });
    hand.tap("Feature8/Button");
    EXPECT_EQ(taps, 1);
    hand.wait(0.5);
    EXPECT_FALSE(Hand::sees("Feature8/Button")) << "it folds when one of them is pressed";
    hand.tap("More");
    hand.wait(0.5);
    hand.tap({200, -700});
    hand.wait(0.5);
    EXPECT_FALSE(Hand::sees("Feature8/Button")) << "a touch beside them folds them again";

    // Four buttons remain, and they fit without More.
    for (int gone : {0, 1, 2, 3}) buttons[static_cast<std::size_t>(gone)]->SetEnabled(false);
    hand.wait(0.5);
    EXPECT_TRUE(Hand::sees("Feature8/Button")) << "now there is room for all";
    EXPECT_FALSE(Hand::sees("More"));
    EXPECT_EQ(LobbyIconsContainer::TryGetIconSceneNode("Feature5"), &buttons[4]->node());
    EXPECT_EQ(LobbyIconsContainer::TryGetIconSceneNode("Feature9"), nullptr);
}

TEST(FeatureButton, ALockedOneExplainsItself) {
    Screens screens;
    screens.Begin();
    auto& canvas = engine::Node::create("Canvas").add<engine::Canvas>();
    canvas.setMode(engine::CanvasMode::Overlay);
    engine::Node& root = engine::instantiate(*engine::findTemplate("many_features"), &canvas.node());
    auto& button = *root.getInChildren<FeatureButtonView>(true);
    button.SetEnabled(true);
    // Set before the lock, which must hide the mark for new features all the same.
    button.SetNewBadgeActive(true);
    button.SetLocked(true);
    button.SetTooltipText("Unlocks after level 20");
    Hand& hand = screens.hand;
    hand.wait(0.5);
    EXPECT_FALSE(Hand::sees("Feature1/New"));
    // The first round waits 2.2 seconds for the tooltip to go by itself. The second presses
    // elsewhere and expects it gone within 0.5 seconds, before the finger is lifted.
    for (const double rests : {2.2, 0.5}) {
        hand.tap("Feature1/Locked");
        hand.wait(0.3);
        Hand::savePicture("feature_locked");
        ASSERT_TRUE(Hand::sees("Feature1/Tooltip"));
        if (rests < 1) hand.press({300, 0});
        hand.wait(rests);
        EXPECT_FALSE(Hand::sees("Feature1/Tooltip")) << "by itself, or with the next touch";
        if (rests < 1) hand.release();
    }
}

}  // namespace
