/*
 * Plays a player's requests for support and for the deletion of his account, and checks the files
 * they leave and what the next start finds. Deletion takes two starts on one folder: the first
 * request merely marks the account, and the following start asks again. AskForDeletion does the
 * first half, and the three deletion tests go on from there by keeping the account, letting a week
 * pass or confirming. Games on the same folder follow one another, each ended before the next
 * begins.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/prefs/preferences.h"
#include "engine/scene/main_loop.h"
#include "game/contact/contact_game.h"
#include "platform/cloud_accounts.h"
#include "platform/support_requests.h"
#include "player/api/save_manager.h"
#include "ui/api/loading_screen.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Testing {
namespace {

using Marrowtap::PopupID;
using testing::HasSubstr;
using testing::Not;
using Tillwick::AM;

TEST(Support, HearsFromThePlayerWhatItNeedsToKnow) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    QuietDesktop& desktop = QuietDesktop::begin();
    ASSERT_TRUE(game.visitFarm(8));
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(0.5);
    game.hand.tap("Settings/Support");
    ASSERT_TRUE(WaitFor(game, PopupID::support));
    EXPECT_FALSE(IsOpen(PopupID::settings));
    game.hand.tap("Support/UserId");
    game.hand.wait(0.4);
    Hand::savePicture("support");
    EXPECT_EQ(desktop.clipboard, game.player().Core().UserId());
    game.hand.tap("Support/Privacy");
    EXPECT_THAT(desktop.addresses, testing::ElementsAre(HasSubstr("/privacy-policy/")));

    // One log line with three things that must not be sent: a token in an address, an e-mail
    // address and an authorization header. Both secrets are the same word, so a single search
    // below covers them.
    engine::logWarning(
        "asked https://x.example/a?token=sesame, mia@example.org, \"Authorization\": \"Bearer sesame\"");
    // The second tap comes without a wait, before the thanks appear, to show that one request is
    // made of both.
    game.hand.tap("Support/Bug");
    game.hand.tap("Support/Bug");
    ASSERT_TRUE(WaitFor(game, PopupID::message));
    Hand::savePicture("support_thanks");
    EXPECT_FALSE(IsOpen(PopupID::support));
    const auto requests = engine::files::list(platform::supportFolder());
    ASSERT_EQ(requests.size(), 1u) << "although the button was tapped twice";
    // Reads from the first request, which is there because the size has been asserted just before.
    const auto read = [&](const char* name) {
        return engine::files::readAll(engine::files::join(requests.front().path, name));
    };
    EXPECT_THAT(read("message.txt"), HasSubstr("Subject: Tillwick - Report a Bug"));
    EXPECT_THAT(read("message.txt"), HasSubstr("uid:" + game.player().Core().UserId()));
    EXPECT_THAT(read("facts.txt"), HasSubstr("ticketType: Bug"));
    // The address keeps its path and loses what follows the question mark; the e-mail address is
    // replaced as a whole.
    EXPECT_THAT(read("currentLog.txt"), HasSubstr("asked https://x.example/a?[...], [...], "));
    EXPECT_THAT(read("currentLog.txt"), Not(HasSubstr("sesame")));
}

TEST(Support, IsOfferedWhenAStartTakesLong) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.waitForLevel(1));
    }
    RunningGame game(folder);
    // After just two steps the start hasn't taken long yet, so no help is offered.
    game.session.step();
    game.session.step();
    EXPECT_FALSE(Hand::sees("LoadingScreen/Help"));
    // The game still loads, as far as the loading screen knows.
    auto* cover = Tillwick::AM::Scene<Tillwick::ILoadingScreen>();
    ASSERT_TRUE(cover);
    ASSERT_TRUE(game.waitForLevel(1));
    // Shown by hand, the loading screen counts as still loading although level 1 is there, so no
    // truly slow start is needed. After 13 seconds the help button must be there to tap.
    cover->Show();
    game.hand.wait(13);
    Hand::savePicture("support_while_loading");
    game.hand.tap("LoadingScreen/Help");
    // Polls the folder, since the request need not be written by the time the tap returns.
    EXPECT_TRUE(
        game.session.runUntil([&] { return !engine::files::list(platform::supportFolder()).empty(); }));
}

// The player has won eight levels and asks for it; the next start asks him once more.
void AskForDeletion(const TemporaryFolder& folder) {
    // The game ends with this function, so the caller can start the next one on the same folder. A
    // failed ASSERT leaves just this function, not the calling test, and needs it to return void.
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(8));
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(0.5);
    game.hand.tap("Settings/Support");
    ASSERT_TRUE(WaitFor(game, PopupID::support));
    game.hand.tap("Support/Delete");
    ASSERT_TRUE(WaitFor(game, PopupID::account_deletion_confirmation_popup));
    Hand::savePicture("delete_account_1_ask");
    game.hand.tap("DeleteAccount/Delete");
    ASSERT_TRUE(WaitFor(game, PopupID::message));
    Hand::savePicture("delete_account_2_begun");
    // The first confirmation only sets this mark; the player's progress is still there at the next
    // start.
    EXPECT_TRUE(game.player().Info().isPendingRemoveAccount);
    game.hand.wait(2);
}

TEST(AccountDeletion, WhoThinksBetterOfItKeepsHisFarm) {
    const TemporaryFolder folder;
    AskForDeletion(folder);
    // Lives outside the block so that the id from the start where he keeps the account can be
    // compared with the one after it.
    std::string userId;
    {
        RunningGame game(folder);
        ASSERT_TRUE(WaitFor(game, PopupID::account_deletion_confirmation_popup));
        userId = game.player().Core().UserId();
        game.hand.tap("DeleteAccount/Keep");
        game.hand.wait(2);
        EXPECT_FALSE(game.player().Info().isPendingRemoveAccount);
    }
    RunningGame game(folder);
    // Waits just until the player is loaded. visitFarm(8) could itself bring a new player to level
    // eight, so the saved level has to be read before it.
    ASSERT_TRUE(game.session.runUntil([] { return AM::Services() && AM::Find<Tillwick::Player>(); }));
    EXPECT_EQ(game.player().LastLevelWon(), 8);
    ASSERT_TRUE(game.visitFarm(8));
    EXPECT_EQ(game.player().Core().UserId(), userId);
    // The cloud knows him again, too.
    AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
    // Looks for the cloud's user id in the stored files whose names contain "users". An empty id
    // would be found in any text, so it is ruled out first; folders are passed over before
    // anything is read.
    const auto isKnown = [&] {
        const std::string id = platform::Services::current().cloud->userId();
        return !id.empty() && std::ranges::any_of(
                                  engine::files::list(platform::cloudFolder(folder / "data/Services")),
                                  [&](const auto& file) {
                                      return !file.isFolder && file.name.find("users") != std::string::npos &&
                                             engine::files::readAll(file.path).find(id) != std::string::npos;
                                  });
    };
    EXPECT_TRUE(game.session.runUntil(isKnown));
}

TEST(AccountDeletion, HasToBeAskedForAgainAfterAWeek) {
    const TemporaryFolder folder;
    AskForDeletion(folder);
    RunningGame game(folder);
    // Eight days is one more than the week allowed. The clock is moved before the farm is visited,
    // so the old request has run out by the time the popup could open.
    game.session.clock().setUtcNow(game.session.clock().utcNow() + engine::TimeSpan::fromDays(8));
    ASSERT_TRUE(game.visitFarm(8));
    EXPECT_FALSE(IsOpen(PopupID::account_deletion_confirmation_popup));
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(0.5);
    game.hand.tap("Settings/Support");
    ASSERT_TRUE(WaitFor(game, PopupID::support));
    // Asking anew brings the first confirmation again, so the expired request doesn't stand in the
    // way.
    game.hand.tap("Support/Delete");
    EXPECT_TRUE(WaitFor(game, PopupID::account_deletion_confirmation_popup));
}

TEST(AccountDeletion, LeavesNothingOfThePlayer) {
    const TemporaryFolder folder;
    AskForDeletion(folder);
    {
        RunningGame game(folder);
        ASSERT_TRUE(WaitFor(game, PopupID::account_deletion_confirmation_popup));
        // Up to the second confirmation nothing is lost, and he could still change his mind.
        EXPECT_EQ(game.player().LastLevelWon(), 8);
        Hand::savePicture("delete_account_3_confirm");
        game.hand.tap("DeleteAccount/Delete");
        game.hand.wait(1);
        Hand::savePicture("delete_account_4_done");
        // After deleting, the game shuts itself down; the planned notifications are checked while
        // it still exists.
        ASSERT_TRUE(game.session.runUntil([] { return engine::MainLoop::current().isQuitting(); }));
        EXPECT_TRUE(platform::DesktopNotifications::current()->planned().empty()) << "nobody calls him back";
    }
    // The same folder now has to behave like an empty one: the player is led to level 1 and has
    // neither progress nor the deletion mark.
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    EXPECT_EQ(game.player().LastLevelWon(), 0);
    EXPECT_FALSE(game.player().Info().isPendingRemoveAccount);
}

}  // namespace
}  // namespace Kestrova::Testing
