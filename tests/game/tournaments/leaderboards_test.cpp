/*
 * Plays the leaderboard window and the win rate of a level in a running game. The tests set the
 * number of won levels with visitFarm, reach the window by touch or through the popup manager, and
 * read the texts of named nodes. The session's clock is fixed in the first two, and faults set on
 * the platform's world stand in for a slow, silent or garbled service. A fault stays in force
 * until the next setFault, so its place among the taps decides which requests it meets.
 */
#include <gtest/gtest.h>

#include "cloud/api/profile_actions.h"
#include "engine/draw/text.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "teams/api/teams_feature.h"
#include "tournaments/api/leaderboard.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using Leaderboard::BoardPeriod;
using Leaderboard::LeaderboardFeature;

bool IsOpen(Marrowtap::PopupID popup) {
    return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(popup);
}
// For nodes that carry a TextBlock. Its result is used without a check, so callers first make sure
// that the node is there.
std::string TextOf(const char* node) {
    return Hand::find(node).get<engine::TextBlock>()->text();
}

// Only the first two hundred have a star for it.
std::string OwnRank() {
    return TextOf(Hand::sees("Own/Number") ? "Own/Number" : "Own/Plain");
}

TEST(Leaderboards, ShowThePlayerAmongTheWorldAndHisCountry) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 16, 8));
    ASSERT_TRUE(game.visitFarm(levelsUntil("leaderboards")));
    game.hand.wait(2);
    game.player().SetUserName("<b>Ann</b>");
    game.player().SetVarSafe("tournaments_avatar_selection_shown", "1");
    game.player().SetUserWatchedTutorial(UserProfileTutorial::Step1);
    game.player().SetUserWatchedTutorial(UserProfileTutorial::Step2);
    platform::World& world = platform::Services::current().world;
    // The fault is set before the tap, so the window has to open while its answers are still on
    // the way.
    world.setFault(platform::WorldFault::Slow);
    game.tapFeature("Leaderboard");
    game.hand.wait(2);
    ASSERT_TRUE(IsOpen(Marrowtap::PopupID::leaderboard_popup)) << "it opens at once, and fills later";
    world.setFault(platform::WorldFault::None);
    game.hand.wait(8);
    game.hand.tap("Own/Avatar");
    game.hand.wait(2);
    EXPECT_TRUE(IsOpen(Marrowtap::PopupID::user_profile_popup));
    game.hand.pressBack();
    game.hand.wait(1);
    Hand::savePicture("leaderboard_world");
    ASSERT_TRUE(Hand::sees("Own/Name"));
    EXPECT_EQ(TextOf("Own/Name"), "<b>Ann</b>") << "names are shown as they are written";
    // Text that is no number becomes 0 and fails the range check below.
    const int worldRank = engine::parseInt(OwnRank()).value_or(0);
    EXPECT_TRUE(worldRank > 900 && worldRank <= 1001) << worldRank;

    // An answer that never comes doesn't take the place of what he looks at since.
    world.setFault(platform::WorldFault::Late);
    game.hand.tap("Scopes/Region");
    game.hand.wait(1);
    game.hand.tap("Scopes/World");
    game.hand.wait(32);
    EXPECT_FALSE(IsOpen(Marrowtap::PopupID::message));
    EXPECT_TRUE(Hand::sees("Own/Name"));

    // A service that answers nonsense leaves the window usable.
    world.setFault(platform::WorldFault::Garbage);
    game.hand.tap("Scopes/Region");
    game.hand.wait(1);
    EXPECT_TRUE(IsOpen(Marrowtap::PopupID::message));
    // The window isn't opened anew: once the message is closed and the fault lifted, the same one
    // has to fill with the next board.
    game.hand.tap("Message/Ok");
    game.hand.wait(1);
    world.setFault(platform::WorldFault::None);
    game.hand.tap("Times/Recent");
    game.hand.wait(2);
    Hand::savePicture("leaderboard_month");
    ASSERT_TRUE(Hand::sees("Own/Name"));
    // The same board as on the screen, taken from the feature itself, to compare its rank with the
    // text that is shown.
    const auto board =
        AM::Get<LeaderboardFeature>()
            .GetLeaderboardStateAsync(Leaderboard::BoardType::Brilliance, BoardPeriod::RegionMonth, {})
            .result();
    EXPECT_EQ(std::to_string(board->Player()->Rank), OwnRank());
    EXPECT_EQ(board->Player()->Level, levelsUntil("leaderboards")) << "all were won this month";
    // Looks at neighbours, hence the start at 1. Equal values may follow each other, but ranks go
    // on counting from one: the member at index 1 has rank 2.
    for (std::size_t i = 1; i < board->Members.size(); ++i) {
        EXPECT_GE(board->Members[i - 1].Brilliance, board->Members[i].Brilliance);
        EXPECT_EQ(board->Members[i].Rank, static_cast<int>(i) + 1);
    }
    game.hand.tap("Scopes/Teams");
    game.hand.wait(1);
    Hand::savePicture("leaderboard_teams");
    // This player has joined no team, so there is no row of his own here. The next test has one.
    EXPECT_FALSE(Hand::sees("Own/Name"));
}

// Messages lead there.
TEST(Leaderboards, ShowThePlayerInHisTeam) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 16, 8));
    ASSERT_TRUE(game.visitFarm(levelsUntil("leaderboards")));
    auto& teams = AM::Get<Teams::TeamsFeature>();
    const auto suggested = teams.SuggestTeamsAsync({});
    ASSERT_TRUE(game.session.runUntil([&] { return suggested.isDone(); }));
    for (const Teams::TeamPtr& team : suggested.result()) {
        // Joins are tried one after the other. A team that refuses leaves HasTeam false, and the
        // next one gets its turn; after a success the rest are passed over.
        if (team->IsPrivate() || teams.HasTeam()) continue;
        const auto joining = teams.JoinAsync(team->Id(), {});
        game.session.runUntil([&] { return joining.isDone(); });
    }
    ASSERT_TRUE(teams.HasTeam());
    game.player().SetUserWatchedTutorial(UserProfileTutorial::Step1);
    game.player().SetUserWatchedTutorial(UserProfileTutorial::Step2);
    AM::Get<Marrowtap::IPopupManager>().Show(Marrowtap::PopupID::leaderboard_popup_teams, {}, {});
    game.hand.wait(3);
    Hand::savePicture("leaderboard_own_team");
    ASSERT_TRUE(Hand::sees("Own/Name"));
    const int rank = engine::parseInt(OwnRank()).value_or(0);
    // A text that is no number counts as 0 and fails here, too.
    EXPECT_TRUE(rank >= 1 && rank <= static_cast<int>(teams.TryGetTeam()->Members().size())) << rank;
}

// The text is there two seconds after the level begins and has gone five seconds later.
TEST(Leaderboards, ALevelTellsHowManyHaveSolvedIt) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(14));
    ASSERT_TRUE(game.enterLevel(15));
    game.hand.wait(2);
    Hand::savePicture("level_win_rate");
    ASSERT_TRUE(Hand::sees("WinRate/Text"));
    EXPECT_TRUE(TextOf("WinRate/Text").starts_with("Solved by ")) << TextOf("WinRate/Text");
    game.hand.wait(5);
    EXPECT_FALSE(Hand::sees("WinRate/Text"));
}

}  // namespace
}  // namespace Kestrova::Tillwick
