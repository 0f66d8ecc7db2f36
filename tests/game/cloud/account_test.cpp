/*
 * Checks what becomes of a player's farm, team, trophies and friends when he signs in, changes
 * devices or deletes his account. A RunningGame on a TemporaryFolder is one installation, and a
 * second one on the same folder is a restart that finds what was saved there. SharedCloud lets two
 * folders meet in one cloud, so it has to be there before their games. Most of the longer tests
 * play as a guest, sign in through the settings, answer the question about merging if it comes,
 * and then compare what the account has.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "cloud/account/login_buttons.h"
#include "cloud/api/account.h"
#include "cloud/api/cloud.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/main_loop.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "puzzle/api/tiles.h"
#include "teams/api/teams_feature.h"
#include "tournaments/solo/tournaments_feature.h"
#include "tournaments/teams/teams_tournaments_feature.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;

namespace {

// Uses Find, because the sign-in service may not be there yet while the game is still loading. The
// result is false if the wait ends without a sign-in.
bool WaitForSignIn(RunningGame& game) {
    return game.session.runUntil([] {
        const auto* api = AM::Find<ISignInApi>();
        return api && api->IsSignedIn();
    });
}

// A cloud that several installations share, as long as the object lives.
struct SharedCloud {
    SharedCloud() { ::setenv("TILLWICK_CLOUD", folder.path().c_str(), 1); }
    ~SharedCloud() { ::unsetenv("TILLWICK_CLOUD"); }
    // An id counts as known if it appears in the name of an entry or in the content of a file.
    // Folders directly below are judged by their name alone. An empty id would match any entry, so
    // it needs a real one.
    bool Knows(const std::string& id) const {
        for (const auto& file : engine::files::list(folder.path())) {
            if (file.name.find(id) != std::string::npos) return true;
            if (!file.isFolder && engine::files::readAll(file.path).find(id) != std::string::npos)
                return true;
        }
        return false;
    }
    const TemporaryFolder folder;
};

TEST(Account, NothingIsLeftOfWhoeverDeletesHis) {
    const SharedCloud cloud;
    const TemporaryFolder folder;
    std::string device, account;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(12));
        ASSERT_TRUE(WaitForSignIn(game));
        device = AM::Get<ISignInApi>().UserId();
        // Puts the guest's own record into the cloud before he signs in, so that there is one
        // under each of the two ids to delete.
        AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
        game.hand.wait(1);
        const auto signIn = AM::Get<ISignInApi>().SignInGoogleAsync({});
        ASSERT_TRUE(game.session.runUntil([&] { return signIn.isDone(); }));
        account = AM::Get<ISignInApi>().UserId();
        game.hand.wait(1);
        ASSERT_NE(device, account);
        // Both ids must be found now, or the checks after the deletion would pass without proving
        // anything.
        ASSERT_TRUE(cloud.Knows(device) && cloud.Knows(account));

        // With false the call answers ok but deletes nothing yet. Only the second call, with true,
        // removes the records.
        const auto wish = AM::Get<IUserAccountApi>().DeleteAsync(false, {});
        ASSERT_TRUE(game.session.runUntil([&] { return wish.isDone(); }));
        EXPECT_EQ(wish.result(), "ok");
        ASSERT_TRUE(cloud.Knows(device) && cloud.Knows(account)) << "he may think better of it";
        const auto deletion = AM::Get<IUserAccountApi>().DeleteAsync(true, {});
        ASSERT_TRUE(game.session.runUntil([&] { return deletion.isDone(); }));
        EXPECT_EQ(deletion.result(), "ok");
        // Ends in the main loop quitting, so the game has to be started again, as a player would
        // do it.
        AM::Get<IUserAccountApi>().BeginAnew();
        ASSERT_TRUE(game.session.runUntil([] { return engine::MainLoop::current().isQuitting(); }));
    }
    // Looked up between the two games, because the next one signs in again and may write to the
    // cloud.
    EXPECT_FALSE(cloud.Knows(device));
    EXPECT_FALSE(cloud.Knows(account));
    RunningGame game(folder);
    // This has to come before waitForLevel, which lets the new game run and save files of its own.
    for (const auto& entry : engine::files::list(engine::Paths::current().persistent))
        ADD_FAILURE() << entry.name << " is left";
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(WaitForSignIn(game));
    EXPECT_NE(AM::Get<ISignInApi>().UserId(), device);
}

// The later of the two levels, so that a guest can found a team and take part in tournaments.
int levelWithAll() {
    return std::max(levelsUntil("teams"), levelsUntil("tournaments"));
}

// A guest in a team of his own and in both cups, with as many trophies in each.
void PlayAsGuest(RunningGame& game, int trophies) {
    ASSERT_TRUE(game.visitFarm(levelWithAll()));
    const auto founding =
        AM::Get<Teams::TeamsFeature>().CreateTeamAsync("Ann's Farm", "", false, 0, {3, "2"}, {});
    ASSERT_TRUE(game.session.runUntil([&] { return founding.isDone(); }));
    for (auto* cup : AM::Services()->GetAll<Tournaments::ITrophyTournaments>()) {
        ASSERT_TRUE(game.session.runUntil([&] { return cup->Current() != nullptr; })) << cup->Name();
        constexpr int mostAtOnce = 900;
        // Hands out the trophies in portions and waits until each has been sent before the next.
        // 4500 are five portions of 900, while 300 or 77 go at once. The last step takes left to
        // zero or below, which ends the loop, and no trophies at all means no portion.
        for (int left = trophies; left > 0; left -= mostAtOnce) {
            cup->Give(std::min(left, mostAtOnce), {});
            ASSERT_TRUE(game.session.runUntil([&] { return cup->Current()->UnsentScore() == 0; }));
        }
    }
}

// Closes windows first, since the settings are reached from the farm. It returns as soon as the
// account is a Google one, which can be before the question about merging appears, so callers wait
// for that themselves.
void SignInByTouch(RunningGame& game) {
    game.closeWindows();
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(1);
    game.hand.tap("Settings/SignIn");
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<ISignInApi>().IsGoogleUser(); }));
}

// Answers the merge question in favour of the farm on this device. The choice has to be tapped
// before it is confirmed.
void GoOnWithThisDevice(RunningGame& game) {
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("MergeAccounts/Confirm"); }));
    game.hand.wait(1);
    game.hand.tap("MergeAccounts/Device");
    game.hand.tap("MergeAccounts/Confirm");
    game.hand.wait(5);
}

// What the services know of a guest is his account's from the first sign-in on, also when they don't answer then, or when
// the game is killed in that moment.
TEST(Account, AGuestTakesHisTeamAndHisTrophiesAlong) {
    const TemporaryFolder folder, killed;
    const engine::DateTime start(2026, 12, 22, 10);
    constexpr int trophies = 77;
    std::int64_t coins = 0;
    const auto check = [&](RunningGame& game) {
        const auto& teams = AM::Get<Teams::TeamsFeature>();
        const auto& tournaments = AM::Get<Tournaments::TournamentsFeature>();
        EXPECT_TRUE(game.session.runUntil(
            [&] { return teams.HasTeam() && tournaments.TryGetTournament() != nullptr; }));
        // Team and tournament must still be there some seconds later, in case an answer that
        // arrives afterwards would take them away.
        game.hand.wait(5);
        EXPECT_TRUE(AM::Get<ISignInApi>().IsGoogleUser());
        // Asserted before the pointers below are used.
        ASSERT_TRUE(teams.HasTeam() && teams.TryGetTeam()->Player() && tournaments.TryGetTournament());
        EXPECT_EQ(teams.TryGetTeam()->Name(), "Ann's Farm");
        EXPECT_TRUE(teams.TryGetTeam()->Player()->IsAdmin());
        EXPECT_EQ(tournaments.TryGetTournament()->Score(), trophies);
        EXPECT_EQ(game.player().Coins(), coins);
        // The reward for the first sign-in is used up, and the coins above contain it exactly
        // once, also after a restart.
        EXPECT_EQ(UiLoginCommon::RewardForFirstLogin(), 0);
    };
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(start);
        PlayAsGuest(game, trophies);
        // Set only now, because founding the team and sending the trophies need services that
        // answer.
        platform::Services::current().world.setFault(platform::WorldFault::Late);
        // The reward has to be read before the sign-in, since it is 0 afterwards.
        coins = game.player().Coins() + UiLoginCommon::RewardForFirstLogin();
        SignInByTouch(game);
        // The copy is what a killed game would leave on disk: taken right after the sign-in,
        // without a save, and while the services are still late. It must come before the wait,
        // during which the first game catches up.
        std::filesystem::copy(folder.path(), killed.path(), std::filesystem::copy_options::recursive);
        game.hand.wait(60);
        platform::Services::current().world.setFault(platform::WorldFault::None);
        check(game);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    // One folder comes from a game that was saved and ended, the other from the copy. Both have to
    // arrive at the same team, trophies and coins.
    for (const TemporaryFolder* next : {&folder, &killed}) {
        SCOPED_TRACE(next == &killed ? "killed" : "ended");
        RunningGame game(*next);
        game.session.clock().setUtcNow(start + engine::TimeSpan::fromMinutes(10));
        ASSERT_TRUE(game.visitFarm(levelWithAll()));
        check(game);
    }
}

// Below the level for teams, too, where nobody else asks the servers in the name of his account.
TEST(Account, AFriendWhomAGuestHasInvitedComesToHisAccount) {
    const TemporaryFolder folder;
    const engine::DateTime start(2026, 12, 22, 10);
    const int level = levelsUntil(1115);
    // If the teams were open at this level, the test would no longer cover the case it is meant
    // for.
    ASSERT_LT(level, levelsUntil("teams"));
    const auto openFriends = [](RunningGame& game) {
        game.closeWindows();
        game.hand.tap("FarmHud/Settings");
        game.hand.wait(1);
        game.hand.tap("Settings/Friends");
        game.hand.wait(1);
    };
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(start);
        ASSERT_TRUE(game.visitFarm(level));
        ASSERT_TRUE(WaitForSignIn(game));
        openFriends(game);
        game.hand.tap("FriendGifts/More");
        game.hand.wait(1);
        game.hand.tap("InviteFriends/Invite");
        game.hand.wait(1);
        // The invitation is sent while he is still a guest, and the sign-in follows a second
        // later. If it stayed with the guest's id, there would be nothing to collect the next day.
        SignInByTouch(game);
        game.hand.wait(1);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    game.session.clock().setUtcNow(start + engine::TimeSpan::fromHours(25));
    ASSERT_TRUE(game.visitFarm(level));
    EXPECT_TRUE(AM::Get<ISignInApi>().IsGoogleUser());
    openFriends(game);
    Hand::savePicture("account_friend_of_a_guest");
    EXPECT_TRUE(Hand::sees("FriendGifts/Collect"));
}

// A name, or a question about teams, is nothing for which a guest's team and trophies would have to stay behind.
TEST(Account, OnlyATeamAndTrophiesOfItsOwnKeepOthersOut) {
    for (const bool knowsTournaments : {false, true}) {
        SCOPED_TRACE(knowsTournaments);
        const SharedCloud cloud;
        const TemporaryFolder phone, tablet;
        const engine::DateTime start(2026, 12, 22, 10);
        {
            RunningGame game(phone);
            game.session.clock().setUtcNow(start);
            // The level decides whether the account comes to have a tournament of its own. If it
            // does, the guest's 300 trophies can't replace it and the score stays 0. From level 8
            // it has none, and the 300 go along.
            ASSERT_TRUE(game.visitFarm(knowsTournaments ? levelsUntil("teams") : 8));
            SignInByTouch(game);
            // Leaves a trace of the account in the cloud that is neither a team nor a trophy and
            // must not keep the guest's out.
            game.player().SetUserName("Ann");
            game.hand.wait(5);
        }
        RunningGame game(tablet);
        game.session.clock().setUtcNow(start + engine::TimeSpan::fromHours(1));
        PlayAsGuest(game, 300);
        SignInByTouch(game);
        GoOnWithThisDevice(game);
        const auto& teams = AM::Get<Teams::TeamsFeature>();
        ASSERT_TRUE(teams.HasTeam());
        EXPECT_EQ(teams.TryGetTeam()->Name(), "Ann's Farm");
        const auto cup = AM::Get<TeamsTournaments::TeamsTournamentsFeature>().TryGetTournament();
        ASSERT_TRUE(cup && cup->Player());
        // The account has no team in either case, so the guest's team and its 300 trophies in the
        // team cup go along both times.
        EXPECT_EQ(cup->Player()->Score, 300);
        const auto& tournaments = AM::Get<Tournaments::TournamentsFeature>();
        ASSERT_TRUE(game.session.runUntil([&] { return tournaments.TryGetTournament() != nullptr; }));
        EXPECT_EQ(tournaments.TryGetTournament()->Score(), knowsTournaments ? 0 : 300);
    }
}

// He is told when he comes home the next time, as soon as nothing else greets him.
void ExpectToHearOfPrizes(RunningGame& game) {
    game.session.runUntil([&] { return game.isOnFarm() || game.windowOnTop() != Marrowtap::PopupID::none; });
    AM::Get<PlacementCollection>().Invoke("BackToLobby");
    const auto isTold = [&] { return game.windowOnTop() == Marrowtap::PopupID::auto_collect_reward_popup; };
    // Closes up to ten windows one after the other. The condition is tested before each, so the
    // window with the prizes isn't closed itself.
    for (int windows = 0; windows < 10 && !isTold(); ++windows) {
        if (!game.isOnFarm()) game.closeWindow();
        game.hand.wait(2);
    }
    EXPECT_TRUE(isTold());
    Hand::savePicture("account_late_prizes");
}

// He has won both cups as a guest. The account that he signs in with is in a team, and in tournaments, of its own.
TEST(Account, PrizesThatAreDueArePaidWhoeverSignsIn) {
    for (const bool takesSavedFarm : {false, true}) {
        SCOPED_TRACE(takesSavedFarm);
        const SharedCloud cloud;
        const TemporaryFolder phone, tablet;
        // The cups are played on Friday and are over on Monday, when their prizes are due.
        const engine::DateTime friday(2026, 12, 25, 10), monday(2026, 12, 28, 10);
        std::int64_t saved = 0, prizes = 0;
        {
            RunningGame game(phone);
            game.session.clock().setUtcNow(friday);
            PlayAsGuest(game, 1);
            SignInByTouch(game);
            game.hand.wait(5);
            AM::Get<Marrowtap::SaveManager>().SaveAndLeave();
            game.hand.wait(2);
            // Taken after the sign-in, so it includes whatever that has paid. It is the amount
            // expected later if he chooses the saved farm.
            saved = game.player().Coins();
        }
        {
            RunningGame game(tablet);
            game.session.clock().setUtcNow(friday);
            PlayAsGuest(game, 4500);
            AM::Get<Marrowtap::SaveManager>().SaveNow();
        }
        {
            RunningGame game(tablet);
            game.session.clock().setUtcNow(monday);
            auto& services = platform::Services::current();
            // Offline and with services that refuse, the prizes stay uncollected long enough to be
            // counted. The loop below asserts that each is still due, and both settings are put
            // back before the sign-in.
            const auto online =
                std::exchange(services.reachability, [] { return platform::Reachability::None; });
            services.world.setFault(platform::WorldFault::Refusing);
            ASSERT_TRUE(game.visitFarm(levelWithAll()));
            game.closeWindows();
            for (const auto* cup : AM::Services()->GetAll<Tournaments::ITrophyTournaments>()) {
                ASSERT_TRUE(cup->Current() && cup->Current()->CanCollectReward()) << cup->Name();
                prizes += cup->Current()->Reward().GetSkuAmount(SkuId::Coins);
            }
            ASSERT_GT(prizes, 0);
            services.world.setFault(platform::WorldFault::None);
            services.reachability = online;
            // Read before the game runs on with the services back, so no prize can be in it yet.
            const std::int64_t coins = game.player().Coins();
            game.hand.wait(2);
            SignInByTouch(game);
            if (!takesSavedFarm) {
                GoOnWithThisDevice(game);
                // He keeps the farm of this device, and the prizes come on top of its coins.
                EXPECT_EQ(game.player().Coins(), coins + prizes);
                game.hand.tap("Settings/CloseButton");
                game.hand.wait(1);
                ExpectToHearOfPrizes(game);
                continue;
            }
            ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("MergeAccounts/Confirm"); }));
            game.hand.wait(3);
            // Saved with the question still open. The next game on this folder has to ask it
            // again.
            AM::Get<Marrowtap::SaveManager>().SaveNow();
        }
        if (takesSavedFarm) {
            // He has closed the game instead of answering, and is told of his prizes first.
            RunningGame game(tablet);
            game.session.clock().setUtcNow(monday);
            // Closes the windows that come before the question, one a second, and stops as soon as
            // the question itself can be seen so as not to close it.
            ASSERT_TRUE(game.session.runUntil([&] {
                if (Hand::sees("MergeAccounts/Confirm")) return true;
                if (game.windowOnTop() != Marrowtap::PopupID::none) game.closeWindow();
                game.hand.wait(1);
                return false;
            }));
            game.hand.wait(1);
            game.hand.tap("MergeAccounts/Cloud");
            game.hand.tap("MergeAccounts/Confirm");
            // Choosing the saved farm ends the game, and the farm is there at the next start.
            ASSERT_TRUE(game.session.runUntil([] { return engine::MainLoop::current().isQuitting(); }));
        }
        RunningGame game(tablet);
        game.session.clock().setUtcNow(monday);
        ASSERT_TRUE(WaitForSignIn(game));
        // The coins of the tablet's own farm are gone with it, but the prizes won there are added
        // to those of the saved farm.
        EXPECT_EQ(game.player().Coins(), saved + prizes);
        ExpectToHearOfPrizes(game);
    }
}

TEST(Account, AnEarlySaveKeepsTheLooksOfItsLetters) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    // Writes the looks straight into the player's data, past the tile feature, as they would stand
    // in an early save. The feature has to take them over when it reads again.
    game.player().Info().availableTiles = {0, 3, 5};
    game.player().Info().currentTileID = 3;
    auto& tiles = AM::Get<ITileFeature>();
    // RefetchAsync belongs to IFeature, so the tile interface is cast across to it. The cast to a
    // reference throws if the object isn't one.
    const auto reading = dynamic_cast<Features::IFeature&>(tiles).RefetchAsync({});
    ASSERT_TRUE(game.session.runUntil([&] { return reading.isDone(); }));
    EXPECT_EQ(tiles.AvailableTiles(), (std::set{0, 3, 5}));
    EXPECT_EQ(tiles.SelectedTile().Id(), 3);
}

TEST(Account, ProgressOfANewerGameIsLeftAlone) {
    const SharedCloud cloud;
    const TemporaryFolder folder;
    // Finds the user's record by the start of its file name and gives an empty path as long as
    // there is none. It looks anew on each call, because the file only appears after the first
    // push.
    const auto recordOf = [&] {
        for (const auto& file : engine::files::list(cloud.folder.path()))
            if (file.name.starts_with("https___users")) return file.path;
        return std::string();
    };
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(8));
        ASSERT_TRUE(WaitForSignIn(game));
        AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
        ASSERT_TRUE(game.session.runUntil([&] { return !recordOf().empty(); }));
    }
    // Raises the number that the record carries from 100 to 101, so that it looks like one that a
    // newer game has written.
    std::string newer = engine::replaceAll(engine::files::readAll(recordOf()), "\"vf\":100", "\"vf\":101");
    engine::files::replace(recordOf(), newer);
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("Message/Ok"); }));
    game.hand.wait(0.5);
    Hand::savePicture("account_update_now");
    game.hand.tap("Message/Ok");
    game.hand.wait(0.5);
    // Even an explicit push after the message must leave the record as it is, so the file is
    // compared with the changed text as a whole.
    AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
    game.hand.wait(1);
    EXPECT_EQ(engine::files::readAll(recordOf()), newer);
}

}  // namespace
