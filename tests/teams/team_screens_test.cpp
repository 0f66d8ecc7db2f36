/*
 * Opens the popup for a team's icon in a running game and checks what it hands back: nothing after
 * the back key, the touched colour after confirming.
 */
#include <gtest/gtest.h>

#include "game/running_game.h"
#include "teams/api/team_screens.h"

namespace Kestrova::Tillwick {
namespace {

using Marrowtap::PopupID;

bool IsOpen(PopupID popup) {
    return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(popup);
}

TEST(TeamScreens, AnIconIsChosenByTouch) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(14));
    std::optional<Teams::TeamIcon> chosen;
    // The callback fills the outer variable only when the popup wasn't cancelled. The second of
    // waiting gives the popup 60 frames to appear.
    const auto open = [&](Teams::TeamIcon icon) {
        AM::Get<Marrowtap::IPopupManager>().Show(
            PopupID::teams_choose_icon_popup, TeamsChooseIconPopupData{icon}, {},
            {.Closed = [&](bool cancelled, const std::any& outData) {
                if (!cancelled) chosen = std::any_cast<TeamsChooseIconPopupData>(outData).Icon;
            }});
        game.hand.wait(1);
        return IsOpen(PopupID::teams_choose_icon_popup);
    };
    // Icons of newer games may have numbers that this one doesn't know.
    ASSERT_TRUE(open({4711, "mauve"}));
    Hand::savePicture("team_icon_unknown");
    game.hand.pressBack();
    game.hand.wait(0.5);
    EXPECT_FALSE(chosen);

    ASSERT_TRUE(open({12, "1"}));
    Hand::savePicture("team_icon");
    // The tap below needs a third child.
    ASSERT_GT(Hand::find("Colors/Items").childCount(), 2);
    game.hand.tap(RunningGame::placeOf(*Hand::find("Colors/Items").child(2)));
    game.hand.tap("TeamIconChoice/Confirm");
    game.hand.wait(0.5);
    // Children count from 0, so the third one stands for colour "2"; the icon's number stays 12.
    EXPECT_EQ(chosen, (Teams::TeamIcon{12, "2"}));
}

}  // namespace
}  // namespace Kestrova::Tillwick
