/*
 * Plays the tournaments of single players and of teams in a running game, from the entry to the
 * prize. Each test has a folder of its own, and a second game started in it goes on from what
 * SaveManager wrote, so the earlier game saves before its block ends. The clock starts at fixed
 * dates and is moved on to pass an end, while faults of the platform's world make answers late,
 * slow or refused. Coins are read before a claim and compared afterwards, which shows both that a
 * prize arrives and that it does so once.
 */
#include <gtest/gtest.h>

#include "challenges/center/challenge_center_feature.h"
#include "challenges/center/challenge_links.h"
#include "cloud/api/profile_actions.h"
#include "engine/draw/text.h"
#include "engine/scene/main_loop.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "player/api/save_manager.h"
#include "tournaments/screens/teams_actions.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::TimeSpan;
using Tournaments::TournamentPtr;
using Tournaments::TournamentsFeature;

// Asks the feature anew on each call. The result can be null before the player has entered, and
// after a claim it can be the next tournament, so a test that needs the old one has to keep its
// pointer.
TournamentPtr Current() {
    return AM::Get<TournamentsFeature>().TryGetTournament();
}
std::string ShownOn(const char* node) {
    return Hand::find(node).get<engine::Text>()->text();
}

// Find instead of Get, because WaitFor may ask while the game is still starting. Without a popup
// manager the window counts as closed.
bool IsWindowOpen(Marrowtap::PopupID popup) {
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    return popups && popups->HasActivePopup(popup);
}
// Leaves other windows alone, unlike WaitFor, so it suits a window that opens on top of another or
// right after a tap.
bool WaitForWindow(RunningGame& game, Marrowtap::PopupID popup) {
    // Up to 20 steps of half a second, ten seconds in all. The second after them lets the window
    // settle, and the last look makes sure that it has stayed.
    for (int i = 0; i < 20 && !IsWindowOpen(popup); ++i) game.hand.wait(0.5);
    game.hand.wait(1);
    return IsWindowOpen(popup);
}
// On the farm, however long the way there takes. Closes other windows until this one is there.
bool WaitFor(RunningGame& game, Marrowtap::PopupID popup) {
    // Waits for an active farm first, so that no Back is pressed on the way there.
    game.session.runUntil([] {
        const auto* farm = Vistas::VistasSwitchController::ActiveFarm();
        return farm && farm->node().isActive();
    });
    // Up to 60 rounds, at least half a minute of waiting when the window doesn't come. A test that
    // expects false sits through the whole of it.
    for (int i = 0; i < 60 && !IsWindowOpen(popup); ++i) {
        game.hand.wait(0.5);
        game.passStory();
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        // Looks for the window once more, since it may have opened during the wait or the story
        // just before, and Back would then close the very one that is awaited.
        if (!IsWindowOpen(popup) && popups && popups->HasActivePopups()) game.hand.pressBack();
    }
    game.hand.wait(1);
    return IsWindowOpen(popup);
}

// Who has chosen his picture, and knows that those of others lead to their cards.
void IntroduceProfiles(RunningGame& game) {
    game.player().SetVarSafe("tournaments_avatar_selection_shown", "1");
    game.player().SetUserWatchedTutorial(UserProfileTutorial::Step1);
    game.player().SetUserWatchedTutorial(UserProfileTutorial::Step2);
}
void CloseAll(RunningGame& game) {
    // Wants a calm stretch, because a closed window may be followed by another. Undisturbed, that
    // is six waits of a second. After a Back the counter is set to 0 and the loop raises it to 1,
    // so five more calm seconds are needed.
    for (int quiet = 0; quiet < 6; ++quiet) {
        game.hand.wait(1);
        if (game.isOnFarm()) continue;
        game.hand.pressBack();
        quiet = 0;
    }
}

// From the invitation to the prize, by touch.
TEST(TournamentGame, APlayerIsInvitedClimbsAndCollectsHisPrize) {
    using Marrowtap::PopupID;
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));  // a Tuesday
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
    game.hand.wait(20);
    EXPECT_TRUE(game.isOnFarm()) << "nothing opens when he has long been there";
    // It comes on a way home on which nothing else greets him.
    for (int times = 0; times < 4 && !IsWindowOpen(PopupID::tournaments_tutorial_popup); ++times) {
        // Other windows are closed first, so that the invitation has a free farm to open on. The
        // loop ends with the first way home that brings it, and gives up after four.
        game.closeWindows();
        // Calls the placement directly, which stands for a way home without a level being played
        // in between.
        AM::Get<PlacementCollection>().Invoke("BackToLobby");
        game.hand.wait(1.5);
    }
    ASSERT_TRUE(IsWindowOpen(PopupID::tournaments_tutorial_popup));
    game.hand.tap("TournamentTutorial/Go");
    ASSERT_TRUE(WaitFor(game, PopupID::tournaments_main_popup));
    game.hand.wait(2);
    Hand::savePicture("tournament_new");
    // He learns that pictures lead to cards, at his own first.
    game.hand.tap("Mine/Avatar");
    ASSERT_TRUE(WaitForWindow(game, PopupID::user_profile_popup));
    Hand::savePicture("tournament_own_card");
    game.hand.tap("Profile/Avatar");
    ASSERT_TRUE(WaitForWindow(game, PopupID::profile_create_popup));
    // The first Back closes the window for creating a profile, the second the card beneath it. The
    // lesson goes on in the tournament window.
    game.hand.pressBack();
    game.hand.wait(1);
    game.hand.pressBack();
    game.hand.wait(2);
    Hand::savePicture("tournament_visit");
    game.hand.tap("Tutorial/Tap");
    game.hand.wait(1.5);
    game.hand.tap("Visit/VisitProfile");
    ASSERT_TRUE(WaitForWindow(game, PopupID::user_profile_popup));
    Hand::savePicture("tournament_rival_card");
    game.hand.pressBack();
    game.hand.wait(1);
    game.hand.tap("Tournament/CloseButton");
    game.hand.wait(1);

    // In the level words earn trophies, which count when it is won.
    ASSERT_TRUE(game.waitForLevel(levelsUntil("tournaments") + 1));
    EXPECT_EQ(ShownOn("Trophies/Count"), "0");
    // Taken before a word is played, so its size counts the whole level. With one trophy for a
    // word, it is also the score expected after the win, the word played by hand included.
    const auto words = game.level()->Game()->Words().GetUnrevealedWords();
    game.playWord(words.front()->WordStr());
    game.hand.wait(0.7);
    Hand::savePicture("tournament_word");
    game.hand.wait(1.5);
    EXPECT_EQ(ShownOn("Trophies/Count"), "1");
    EXPECT_EQ(Current()->Score(), 0);
    game.finishLevel();
    EXPECT_EQ(Current()->Score(), static_cast<int>(words.size()));

    // Many more lift him to the top: he sees that on the farm.
    ASSERT_TRUE(game.waitForLevel(levelsUntil("tournaments") + 2));
    // Adds to the score directly, which spares the test many levels. The level that is open isn't
    // won, so its own words add nothing.
    Current()->AddScore({}, 50, {});
    game.hand.tap("TopPanel/Back");
    ASSERT_TRUE(WaitFor(game, PopupID::tournaments_in_level_reward_popup));
    Hand::savePicture("tournament_climb");
    game.hand.wait(2.5);
    Hand::savePicture("tournament_climb_rank");
    // One more than at the start, for the level that has been won. The one after it was left
    // unfinished.
    ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments") + 1));
    CloseAll(game);
    game.tapFeature("TlqTournaments");
    game.hand.wait(2.5);
    Hand::savePicture("tournament_climb_list");
    game.hand.wait(3.5);
    Hand::savePicture("tournament_first");
    EXPECT_EQ(Current()->Rank(), 1);
    game.hand.tap("Mine/Gift");
    game.hand.wait(0.5);
    Hand::savePicture("tournament_prize");
    game.hand.wait(2.5);
    game.hand.tap("Tournament/CloseButton");
    game.hand.wait(1);

    // The end comes while he is on the farm.
    game.pass(Current()->TimeLeft() - TimeSpan::fromMinutes(1));
    Current()->AddScore({}, 500, {});
    game.hand.wait(1);
    game.closeWindows();
    // An open settings window keeps him busy while the two minutes carry the clock past the end.
    // The result may come only after he has closed it.
    game.hand.tap("TopEdge/Settings");
    game.pass(TimeSpan::fromMinutes(2));
    game.hand.wait(6);
    EXPECT_FALSE(IsWindowOpen(PopupID::tournaments_main_popup)) << "he is doing something else";
    game.hand.pressBack();
    ASSERT_TRUE(WaitFor(game, PopupID::tournaments_main_popup));
    Hand::savePicture("tournament_over");
    // Read before the claim. The sum must already be right when the reward window opens, and
    // collecting there must add nothing more.
    const std::int64_t coins = game.player().Coins();
    // Two taps in a row must make one claim: 200 coins, not 400.
    game.hand.tap("Tournament/Continue");
    game.hand.tap("Tournament/Continue");
    ASSERT_TRUE(WaitFor(game, PopupID::tournaments_reward_popup));
    EXPECT_EQ(game.player().Coins(), coins + 200);
    Hand::savePicture("tournament_gift");
    game.hand.wait(1.8);
    Hand::savePicture("tournament_gift_open");
    game.hand.tap("TournamentReward/Collect");
    game.hand.wait(0.5);
    Hand::savePicture("tournament_reward_flies");
    game.hand.wait(4);
    EXPECT_EQ(game.player().Coins(), coins + 200) << "once";
    // The next one has begun already.
    ASSERT_TRUE(Current());
    EXPECT_TRUE(Current()->IsActive());
    Hand::savePicture("tournament_next");
}

// Answers get lost, and the game is killed: trophies and prizes count once all the same.
TEST(TournamentGame, NothingIsLostOrPaidTwiceWhenAnswersAreLost) {
    using Marrowtap::PopupID;
    using platform::WorldFault;
    const TemporaryFolder folder;
    // Asks for the current services at each call, so the same helper serves both games below and
    // holds on to nothing from the first.
    const auto setFault = [](WorldFault fault) { platform::Services::current().world.setFault(fault); };
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));
        ASSERT_TRUE(game.waitForLevel(1));
        IntroduceProfiles(game);
        ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
        game.hand.wait(1);
        ASSERT_TRUE(Current());
        const int trophies = 40;
        // With late answers the sync counts as failed after 40 seconds, yet the player keeps
        // seeing his 40 trophies. Once answers come again the score goes out anew and must still
        // be 40, not 80, with nothing left unsent.
        setFault(WorldFault::Late);
        Current()->AddScore({}, trophies, {});
        game.hand.wait(40);
        EXPECT_TRUE(AM::Get<TournamentsFeature>().SyncFailed());
        EXPECT_EQ(Current()->Score(), trophies) << "what the player sees";
        setFault(WorldFault::None);
        game.hand.wait(40);
        EXPECT_FALSE(AM::Get<TournamentsFeature>().SyncFailed());
        EXPECT_EQ(Current()->Score(), trophies);
        EXPECT_EQ(Current()->UnsentScore(), 0);

        // Some more, and the game ends before it hears of them.
        setFault(WorldFault::Late);
        Current()->AddScore({}, 5, {});
        game.hand.wait(3);
        // The next game knows only what is in the folder, so the five trophies have to be written
        // before this one ends.
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
        game.hand.wait(2);
        // 40 from before and the 5 whose answer was lost. A second count of those 5 would make it
        // 50.
        EXPECT_EQ(Current()->Score(), 45);
        EXPECT_EQ(Current()->UnsentScore(), 0);
        Current()->AddScore({}, 500, {});
        game.hand.wait(1);

        // The service hands the prize out, but the game doesn't hear of that.
        game.pass(Current()->TimeLeft() + TimeSpan::fromMinutes(1));
        ASSERT_TRUE(WaitFor(game, PopupID::tournaments_main_popup));
        const std::int64_t coins = game.player().Coins();  // with the gift of the new day
        // Set after the window has opened, so that the fault meets the claim and not the result
        // before it.
        setFault(WorldFault::Late);
        game.hand.tap("Tournament/Continue");
        game.hand.wait(1);
        Hand::savePicture("tournament_waits");
        // After 17 seconds without an answer the wait ends in a message. No coins may be added on
        // the mere hope that the claim got through.
        game.hand.wait(16);
        EXPECT_TRUE(IsWindowOpen(PopupID::message));
        Hand::savePicture("tournament_claim_failed");
        EXPECT_EQ(game.player().Coins(), coins);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
        // He comes back after a month.
        game.session.clock().setUtcNow(game.session.clock().utcNow() + TimeSpan::fromDays(31));
    }
    RunningGame game(folder);
    ASSERT_TRUE(WaitFor(game, PopupID::tournaments_main_popup));
    const std::int64_t coins = game.player().Coins();
    // The same prize is claimed a second time, in a new game. It has to arrive although the
    // service has handed it out before, and the last check makes sure that it isn't added again.
    game.hand.tap("Tournament/Continue");
    ASSERT_TRUE(WaitFor(game, PopupID::tournaments_reward_popup));
    EXPECT_EQ(game.player().Coins(), coins + 200);
    game.hand.wait(8);
    ASSERT_TRUE(Current());
    EXPECT_TRUE(Current()->IsActive()) << "the next one";
    EXPECT_EQ(game.player().Coins(), coins + 200);
}

// On a slow network, behind other requests that take their time.
TEST(TournamentGame, APrizeThatTakesLongIsWaitedForAndTakesItsErrorMessageBack) {
    using Marrowtap::PopupID;
    // Two runs, each with a fresh folder: in one the player waits at the window, in the other he
    // leaves it while the claim is under way. The prize must reach him in both.
    for (const bool stays : {true, false}) {
        SCOPED_TRACE(stays ? "stays" : "leaves meanwhile");
        const TemporaryFolder folder;
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));
        ASSERT_TRUE(game.waitForLevel(1));
        IntroduceProfiles(game);
        ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
        // He enters on the farm by a request to the service, so Current is null until its answer
        // arrives.
        ASSERT_TRUE(game.session.runUntil([] { return Current() != nullptr; }));
        Current()->AddScore({}, 500, {});
        game.hand.wait(1);
        game.pass(Current()->TimeLeft() + TimeSpan::fromMinutes(1));
        ASSERT_TRUE(WaitFor(game, PopupID::tournaments_main_popup));
        const std::int64_t coins = game.player().Coins();
        platform::Services::current().world.setFault(platform::WorldFault::Slow);
        // Three requests go ahead of the claim on the slow network, so its answer takes longer
        // than the game waits before it shows a message.
        for (int i = 0; i < 3; ++i) AM::Get<TournamentsFeature>().GetTournamentAsync().forget();
        game.hand.tap("Tournament/Continue");
        // The message is expected between 13 and 17 seconds after the tap, and only if he is still
        // at the window. Who has left it isn't bothered with an error.
        game.hand.wait(13);
        EXPECT_FALSE(IsWindowOpen(PopupID::message));
        if (!stays) game.hand.pressBack();
        game.hand.wait(4);
        EXPECT_EQ(IsWindowOpen(PopupID::message), stays);
        EXPECT_EQ(game.player().Coins(), coins);
        // The answer comes after all. The reward window then replaces both the error message and
        // the tournament's window, and the 200 coins are there in either run.
        ASSERT_TRUE(WaitForWindow(game, PopupID::tournaments_reward_popup));
        EXPECT_FALSE(IsWindowOpen(PopupID::message));
        EXPECT_FALSE(IsWindowOpen(PopupID::tournaments_main_popup));
        EXPECT_EQ(game.player().Coins(), coins + 200);
    }
}

// A finished tournament whose prize can't be fetched must not open its window, or it would greet
// him on the farm again and again to no avail.
TEST(TournamentGame, WithoutANetworkAPrizeDoesntCallOnEachWayHome) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));
    ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
    ASSERT_TRUE(game.session.runUntil([] { return Current() != nullptr; }));
    Current()->AddScore({}, 500, {});
    game.hand.wait(1);
    auto& reachability = platform::Services::current().reachability;
    // exchange puts in a function that reports no connection and hands back the old one, which the
    // second round needs to go online again.
    const auto online = std::exchange(reachability, [] { return platform::Reachability::None; });
    game.pass(Current()->TimeLeft() + TimeSpan::fromMinutes(1));
    // The same way home twice. Offline, WaitFor has to run through its rounds and find nothing;
    // online, the window has to come.
    for (const bool isOnline : {false, true}) {
        game.closeWindows();
        if (isOnline) reachability = online;
        game.hand.wait(1.5);
        AM::Get<PlacementCollection>().Invoke("BackToLobby");
        EXPECT_EQ(WaitFor(game, Marrowtap::PopupID::tournaments_main_popup), isOnline);
    }
}

TEST(TournamentGame, WhatWasWonWhileTheServersRefusedCountsAtTheEnd) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));
        ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
        ASSERT_TRUE(game.session.runUntil([] { return Current() != nullptr; }));
        // Refused from the start, so after two seconds the 900 are still unsent to the last one.
        // That is the state which goes into the save.
        platform::Services::current().world.setFault(platform::WorldFault::Refusing);
        Current()->AddScore({}, 900, {});
        game.hand.wait(2);
        EXPECT_EQ(Current()->UnsentScore(), 900);
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    RunningGame game(folder);
    // The end was on the 24th at noon, so this game starts 22 hours too late to play on. The saved
    // trophies still have to reach the service and lift him to the first place.
    game.session.clock().setUtcNow(DateTime(2026, 12, 25, 10));
    ASSERT_TRUE(WaitFor(game, Marrowtap::PopupID::tournaments_main_popup));
    Hand::savePicture("tournament_unsent");
    EXPECT_EQ(Current()->Status(), Tournaments::TournamentStatus::Finished);
    EXPECT_EQ(Current()->Rank(), 1);
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("Tournament/Continue");
    ASSERT_TRUE(WaitFor(game, Marrowtap::PopupID::tournaments_reward_popup));
    EXPECT_EQ(game.player().Coins(), coins + 200);
}

TEST(TournamentGame, AGameThatHasSleptLearnsHowTheOthersHavePlayed) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));  // a Tuesday
    ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
    // The score of the member at the head of the list, or 0 as long as there is no tournament.
    const auto trophiesOfTheFirst = [] { return Current() ? Current()->Members().front().Score : 0; };
    const int before = trophiesOfTheFirst();
    // Without focus the game must not learn anything new, however much time goes by. From Tuesday
    // at ten, 30 hours lead to Wednesday at 16:00, so the same tournament is still running when
    // the focus returns.
    engine::MainLoop::current().setFocused(false);
    game.pass(TimeSpan::fromHours(30));
    EXPECT_EQ(trophiesOfTheFirst(), before);
    engine::MainLoop::current().setFocused(true);
    // The focus alone has to bring the new scores. No window is opened and no trophies are added
    // here.
    EXPECT_TRUE(game.session.runUntil([&] { return trophiesOfTheFirst() > before; }));
}

// Nothing opens over a level. Its trophies come too late, and the farm tells how it has ended.
TEST(TournamentGame, TheEndWaitsUntilTheLevelIsOver) {
    using Marrowtap::PopupID;
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 24, 11));  // an hour before the end
    ASSERT_TRUE(game.waitForLevel(1));
    IntroduceProfiles(game);
    game.player().SetUserWatchedTutorial("tournaments_lobby_tutorial");
    ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
    // Kept for the whole test: its score is read after the end, and the last check compares it
    // with the one that follows.
    const TournamentPtr tournament = Current();
    ASSERT_TRUE(tournament);
    // A challenge to win it leads here, too.
    Presentation::FollowChallengeLink("tillwick://cta_type=OpenPopup&cta_value=tournaments_main_popup",
                                      "Test", nullptr);
    ASSERT_TRUE(WaitForWindow(game, PopupID::tournaments_main_popup));
    EXPECT_TRUE(Hand::sees("Standings/Row"));
    game.hand.tap("Tournament/CloseButton");
    game.hand.wait(1);
    ASSERT_TRUE(game.waitForLevel(levelsUntil("tournaments") + 1));
    game.playWord(game.level()->Game()->Words().GetUnrevealedWords().front()->WordStr());
    game.hand.wait(2);
    EXPECT_EQ(ShownOn("Trophies/Count"), "1");
    // From 11:00 to 13:00, an hour past the end, with the level still open.
    game.pass(TimeSpan::fromHours(2));
    game.hand.wait(6);
    EXPECT_FALSE(IsWindowOpen(PopupID::tournaments_main_popup));
    // The trophy was earned in time, but it would count with the win, and that comes after the
    // end. So the score stays 0.
    game.finishLevel();
    EXPECT_EQ(tournament->Score(), 0);
    ASSERT_TRUE(game.waitForLevel(levelsUntil("tournaments") + 2));
    game.hand.tap("TopPanel/Back");
    ASSERT_TRUE(WaitFor(game, PopupID::tournaments_main_popup));
    EXPECT_EQ(ShownOn("Tournament/Continue/Face/Label"), "Finish") << "who has won nothing has no prize";
    game.hand.tap("Tournament/Continue");
    // Instead of the reward window. Closing the message has to close the tournament's window with
    // it and make room for the next one.
    ASSERT_TRUE(WaitForWindow(game, PopupID::message));
    Hand::savePicture("tournament_no_prize");
    game.hand.tap("Message/Ok");
    game.hand.wait(1);
    EXPECT_FALSE(IsWindowOpen(PopupID::tournaments_main_popup));
    game.hand.wait(5);
    ASSERT_TRUE(Current());
    EXPECT_NE(Current(), tournament) << "the next one";
}

// The service answers only when the player has gone on to a level. What his team has reached waits for him on the farm.
TEST(TournamentGame, ALateResultWaitsUntilHeIsHome) {
    using Marrowtap::PopupID;
    const TemporaryFolder folder;
    RunningGame game(folder);
    // The teams' tournament ends at another time than that of single players, here on a Sunday at
    // 20:00.
    game.session.clock().setUtcNow(DateTime(2026, 12, 27, 19));  // an hour before the end
    ASSERT_TRUE(game.waitForLevel(1));
    IntroduceProfiles(game);
    game.player().SetUserWatchedTutorial("tournaments_lobby_tutorial");
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    // The task is let go, and the two seconds give the answer time to arrive. The check of the
    // tournament below shows whether he got in.
    AM::Get<Teams::TeamsFeature>().JoinAsync("5", {}).forget();
    game.hand.wait(2);
    auto& feature = AM::Get<TeamsTournaments::TeamsTournamentsFeature>();
    ASSERT_TRUE(feature.TryGetTournament());
    ASSERT_TRUE(game.waitForLevel(levelsUntil("teams") + 1));
    game.pass(TimeSpan::fromHours(2));
    // Claimed from within the level, which stands for an answer that comes late. The feature lets
    // go of the tournament at once, but the window about its result is held back until he is on
    // the farm.
    feature.CollectRewardAsync(nullptr).forget();
    game.hand.wait(2);
    EXPECT_FALSE(feature.TryGetTournament());
    EXPECT_FALSE(IsWindowOpen(PopupID::teams_tournament_lose_popup));
    game.hand.tap("TopPanel/Back");
    ASSERT_TRUE(WaitFor(game, PopupID::teams_tournament_lose_popup));
    game.hand.tap("TeamLose/Ok");
    game.hand.wait(1);
    EXPECT_FALSE(IsWindowOpen(PopupID::teams_tournament_lose_popup));
}

// A challenge asks for a first place. It is met when the prize is taken, and not before.
TEST(TournamentGame, AFirstPlaceMeetsItsChallenge) {
    using Marrowtap::PopupID;
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 21, 14));
        ASSERT_TRUE(game.waitForLevel(1));
        IntroduceProfiles(game);
        game.player().SetUserWatchedTutorial("tournaments_lobby_tutorial");
        ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
        // 1.2 days are 28 hours and 48 minutes, so Monday at 14:00 becomes Tuesday at 18:48.
        game.pass(TimeSpan::fromDays(1.2));
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
    game.hand.wait(1);
    ASSERT_TRUE(Current() && Current()->IsActive());
    auto& campaign = *AM::Get<ChallengeCenter::ChallengeCenterFeature>().TryGetCampaign();
    // Searches anew at each call, because skipping a challenge changes the list and an iterator
    // from before can't be relied on. Gives the list's end if the challenge isn't there.
    const auto find = [&] {
        return std::ranges::find(campaign.GeneralChallenges(), "FirstPlaceTournament",
                                 [](const auto* each) { return each->Id(); });
    };
    // Those that he doesn't want won't come back today.
    for (int i = 0; i < 40 && find() == campaign.GeneralChallenges().end(); ++i) {
        // General challenges are partly drawn at random, so the wanted one may be missing. One of
        // the drawn is skipped in each round until it turns up, 40 times at most; the others are
        // left alone.
        const auto drawn = std::ranges::find_if(campaign.GeneralChallenges(),
                                                &ChallengeCenter::ChallengeCenterChallenge::IsGeneralRandom);
        ASSERT_NE(drawn, campaign.GeneralChallenges().end());
        campaign.SkipChallenge(**drawn, nullptr);
    }
    ASSERT_NE(find(), campaign.GeneralChallenges().end());
    // A reference to the campaign's own object. It is looked up by its address later, so a new
    // challenge with the same id wouldn't pass for it.
    const auto& challenge = **find();
    Current()->AddScore({}, 900, {});
    game.hand.wait(1);
    game.pass(Current()->TimeLeft() + TimeSpan::fromMinutes(1));
    ASSERT_TRUE(WaitFor(game, PopupID::tournaments_main_popup));
    // The tournament is over by now, and a refresh could drop a challenge that can no longer be
    // won. This one has to stay, still unmet, while its prize waits.
    campaign.RefreshGeneralChallenges();
    EXPECT_EQ(std::ranges::count(campaign.GeneralChallenges(), &challenge), 1)
        << "its prize is still to be taken";
    EXPECT_FALSE(challenge.IsCompleted());
    game.hand.tap("Tournament/Continue");
    ASSERT_TRUE(WaitFor(game, PopupID::tournaments_reward_popup));
    // Taking the prize is what meets the challenge. Nothing is refreshed in between.
    EXPECT_TRUE(challenge.CanCollectReward());
}

// A team's tournament from the farm's button to its end. The mates win trophies, too.
TEST(TournamentGame, ATeamPlaysAgainstOthersAndWhoHelpsGetsItsPrize) {
    using Marrowtap::PopupID;
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));  // a Tuesday
    ASSERT_TRUE(game.waitForLevel(1));
    IntroduceProfiles(game);
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    game.hand.wait(2);
    const auto& feature = AM::Get<TeamsTournaments::TeamsTournamentsFeature>();
    EXPECT_FALSE(feature.TryGetTournament()) << "without a team";
    AM::Get<Teams::TeamsFeature>().JoinAsync("5", {}).forget();
    game.hand.wait(2);
    ASSERT_TRUE(feature.TryGetTournament());
    // Held to the end of the test, because the feature lets go of it once the prize is taken.
    const auto tournament = feature.TryGetTournament();
    EXPECT_EQ(tournament->MyTeam()->Id, "5");
    // The mates need time to win something. The tap on Refresh then fetches their trophies, so the
    // score is read after it.
    game.pass(TimeSpan::fromHours(20));
    CloseAll(game);
    game.tapFeature("TeamsTournaments");
    game.hand.wait(2);
    game.hand.tap("TeamTournament/Refresh");
    game.hand.wait(3);
    Hand::savePicture("team_tournament");
    const int before = tournament->Score();
    EXPECT_GT(before, 0) << "the mates have played";
    game.hand.tap("TeamTournament/Mates");
    game.hand.wait(2);
    Hand::savePicture("team_tournament_mates");
    game.hand.tap("TeamTournament/InfoButton");
    game.hand.wait(0.5);
    Hand::savePicture("team_tournament_info");
    game.hand.tap("TeamTournament/Info/Exit");
    game.hand.tap("TeamTournament/CloseButton");
    game.hand.wait(1);

    // The words of a level count for both tournaments.
    ASSERT_TRUE(game.waitForLevel(levelsUntil("teams") + 1));
    // Taken before the level is won, as the unrevealed words are gone afterwards.
    const auto words = game.level()->Game()->Words().GetUnrevealedWords();
    game.finishLevel();
    game.hand.wait(1);
    // The team's sum grows by his words on top of what the mates had. His own share equals the
    // words alone, since he had won nothing for the team before.
    EXPECT_EQ(tournament->Score(), before + static_cast<int>(words.size()));
    EXPECT_EQ(tournament->Player()->Score, static_cast<int>(words.size())) << "as the service knows it";

    // Without a connection the team can't hear of his words; his own tournament counts them later.
    ASSERT_TRUE(game.waitForLevel(levelsUntil("teams") + 2));
    auto& services = platform::Services::current();
    // The connection is cut twice: the platform reports none, and the world refuses what is sent
    // regardless. The old function is kept to be put back below.
    const auto reachability =
        std::exchange(services.reachability, [] { return platform::Reachability::None; });
    services.world.setFault(platform::WorldFault::Refusing);
    // Both scores are noted before the level is won, because the two tournaments must now part:
    // the team's stands still, while his own grows and keeps the words as unsent.
    const int teamScore = tournament->Score(), ownScore = Current()->Score();
    const auto offlineWords = static_cast<int>(game.level()->Game()->Words().GetUnrevealedWords().size());
    game.finishLevel();
    EXPECT_EQ(tournament->Score(), teamScore);
    EXPECT_EQ(Current()->Score(), ownScore + offlineWords);
    EXPECT_EQ(Current()->UnsentScore(), offlineWords);
    services.reachability = reachability;
    services.world.setFault(platform::WorldFault::None);
    // Eight seconds to send what was left over. The unsent part falls to 0 and the score stays as
    // it was, so the words moved from one to the other without being counted again.
    game.hand.wait(8);
    EXPECT_EQ(Current()->UnsentScore(), 0);
    EXPECT_EQ(Current()->Score(), ownScore + offlineWords);

    // His help makes the difference. What the place pays arrives once.
    ASSERT_TRUE(game.waitForLevel(levelsUntil("teams") + 3));
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams") + 2));
    CloseAll(game);
    // Five times 900, a second apart, make 4500 trophies, enough for the first place whatever the
    // mates add.
    for (int i = 0; i < 5; ++i) {
        tournament->AddScore({}, 900, {});
        game.hand.wait(1);
    }
    game.pass(tournament->TimeLeft() + TimeSpan::fromMinutes(1));
    ASSERT_TRUE(WaitFor(game, PopupID::teams_tournament_main_popup));
    EXPECT_EQ(tournament->Rank(), 1);
    Hand::savePicture("team_tournament_over");
    const std::int64_t coins = game.player().Coins();
    // Two taps here as well, for one payment of 300.
    game.hand.tap("TeamTournament/Continue");
    game.hand.tap("TeamTournament/Continue");
    ASSERT_TRUE(WaitFor(game, PopupID::teams_tournament_win_popup));
    EXPECT_EQ(game.player().Coins(), coins + 300);
    Hand::savePicture("team_tournament_won");
    game.hand.tap("TeamWin/Collect");
    game.hand.wait(1.5);
    Hand::savePicture("team_tournament_prize");
    game.hand.wait(6);
    // The coins were there when the window opened. Collecting and six seconds of flight must not
    // add to them.
    EXPECT_EQ(game.player().Coins(), coins + 300) << "once";
    EXPECT_FALSE(feature.TryGetTournament());
    // The next one begins on Tuesday at eight. A game that is open enters it then.
    const auto waitUntil = [&](DateTime time) { game.pass(time - game.session.clock().utcNow()); };
    // Ten minutes before the start there must be nothing to enter; two minutes after it the open
    // game has to be in without a touch.
    waitUntil(DateTime(2026, 12, 29, 7, 50));
    game.hand.wait(10);
    EXPECT_FALSE(feature.TryGetTournament());
    waitUntil(DateTime(2026, 12, 29, 8, 2));
    game.hand.wait(10);
    EXPECT_TRUE(feature.TryGetTournament());
}

// The configuration has forgotten the cup by then.
TEST(TournamentGame, WhoComesBackAfterTenWeeksHasHisPrizeOnce) {
    const TemporaryFolder folder;
    // Lives outside the block, as the sum worked out in the first game is what both later starts
    // are measured by.
    std::int64_t coins = 0;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));
        ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
        ASSERT_TRUE(game.session.runUntil([] { return Current() != nullptr; }));
        for (int i = 0; i < 3; ++i) {
            Current()->AddScore({}, 900, {});
            game.hand.wait(1);
        }
        // He sees the end but doesn't claim. The save holds a finished tournament with the first
        // place and an untouched prize.
        game.pass(Current()->TimeLeft() + TimeSpan::fromMinutes(1));
        ASSERT_TRUE(game.session.runUntil(
            [] { return Current()->Status() == Tournaments::TournamentStatus::Finished; }));
        ASSERT_EQ(Current()->Rank(), 1);
        // What he has and what the prize holds, taken from the reward itself, so the test doesn't
        // depend on a fixed amount.
        coins = game.player().Coins() + Current()->Reward().GetSkuAmount(SkuId::Coins);
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    // The first start has to pay without a tap, the second must find the same sum. Paying again
    // from the same save would show up there.
    for (const char* start : {"first", "second"}) {
        SCOPED_TRACE(start);
        RunningGame game(folder);
        // Ten weeks to the hour after the first game began.
        game.session.clock().setUtcNow(DateTime(2027, 3, 2, 10));
        // Find comes first, because the feature may not exist yet in the first moments of a start,
        // and Current would ask for it with Get.
        ASSERT_TRUE(
            game.session.runUntil([] { return AM::Find<TournamentsFeature>() && Current() != nullptr; }));
        EXPECT_EQ(game.player().Coins(), coins);
        // Tries until the save succeeds. The second start would otherwise begin with the old state
        // and prove nothing about a double payment.
        ASSERT_TRUE(game.session.runUntil([] { return AM::Get<Marrowtap::SaveManager>().SaveNow(); }));
    }
}

// On the first morning a few levels are enough for the first place. The others play on.
TEST(TournamentGame, WhoStaysAwayIsPaidForHisPlaceAtTheEnd) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 21, 3));
        ASSERT_TRUE(game.visitFarm(levelsUntil("tournaments")));
        ASSERT_TRUE(game.session.runUntil([] { return Current() != nullptr; }));
        // 40 trophies are enough to lead at this early hour. The save thus holds a first place
        // that isn't final.
        Current()->AddScore({}, 40, {});
        game.hand.wait(1);
        ASSERT_EQ(Current()->Rank(), 1);
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2027, 6, 22, 10));
    ASSERT_TRUE(WaitFor(game, Marrowtap::PopupID::tournaments_main_popup));
    Hand::savePicture("tournament_after_half_a_year");
    // The place has to be the one at the end, after the others have played on, and not the first
    // from the save. Beyond the tenth there is nothing to win here, so Continue leads to a message
    // and the coins stay as they are.
    EXPECT_GT(Current()->Rank(), 10);
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("Tournament/Continue");
    ASSERT_TRUE(WaitForWindow(game, Marrowtap::PopupID::message)) << "there is no prize";
    game.hand.tap("Message/Ok");
    EXPECT_TRUE(game.session.runUntil([] { return Current() && Current()->IsActive(); })) << "the next one";
    EXPECT_EQ(game.player().Coins(), coins);
}

// A team throws out whoever is away for a month. What he has won with it before is his.
TEST(TournamentGame, WhoIsThrownOutOfHisTeamHasThePrizeOfItsLastCup) {
    const TemporaryFolder folder;
    // Gives a reference and asks for the feature at each call, since the two games below each have
    // their own.
    const auto feature = []() -> auto& {
        return AM::Get<TeamsTournaments::TeamsTournamentsFeature>();
    };
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));
        ASSERT_TRUE(game.waitForLevel(1));
        IntroduceProfiles(game);
        ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
        AM::Get<Teams::TeamsFeature>().JoinAsync("5", {}).forget();
        game.hand.wait(2);
        ASSERT_TRUE(feature().TryGetTournament());
        // 4500 trophies in five portions, so that the team wins and there is a prize to lose.
        for (int i = 0; i < 5; ++i) {
            feature().TryGetTournament()->AddScore({}, 900, {});
            game.hand.wait(1);
        }
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
    }
    RunningGame game(folder);
    // 34 days after the last visit, long enough for the team to have put him out.
    game.session.clock().setUtcNow(DateTime(2027, 1, 25, 10));
    // The window of the old cup has to open although he has no team any more, and its prize is
    // paid in full.
    ASSERT_TRUE(WaitFor(game, Marrowtap::PopupID::teams_tournament_main_popup));
    EXPECT_FALSE(AM::Get<Teams::TeamsFeature>().HasTeam());
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("TeamTournament/Continue");
    ASSERT_TRUE(WaitForWindow(game, Marrowtap::PopupID::teams_tournament_win_popup));
    EXPECT_EQ(game.player().Coins(), coins + 300);
    game.hand.wait(10);
    // With the prize taken and no team to play for, there is no next one for him.
    EXPECT_FALSE(feature().TryGetTournament());
}

TEST(TournamentGame, WhoChangesHisTeamPlaysForTheNewOne) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 22, 10));
        ASSERT_TRUE(game.waitForLevel(1));
        IntroduceProfiles(game);
        game.player().SetUserWatchedTutorial("tournaments_lobby_tutorial");
        // Counts the lessons about teams as watched, so that they don't step in while he goes
        // through the team's windows.
        for (const char* lesson :
             {"teams_lobby_button_tutorial", "teams_request_help_tutorial", "teams_provide_help_tutorial"})
            game.player().SetUserWatchedTutorial(lesson);
        ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
        CloseAll(game);
        const auto& feature = AM::Get<TeamsTournaments::TeamsTournamentsFeature>();
        auto& teams = AM::Get<Teams::TeamsFeature>();
        teams.JoinAsync("5", {}).forget();
        game.hand.wait(2);
        ASSERT_TRUE(feature.TryGetTournament());
        // Ten trophies for the first team. They make it possible to tell later whether anything
        // was carried over to the second.
        feature.TryGetTournament()->AddScore({}, 10, {});
        game.hand.wait(1);

        // He leaves by touch, through the team's own window. With the team its tournament has to
        // go, too, until he joins another.
        game.tapFeature("Teams");
        game.hand.wait(2);
        game.hand.tap("Tabs/MyTeam");
        game.hand.wait(1);
        game.hand.tap("MyTeamHeader/Info");
        game.hand.wait(1);
        game.hand.tap("MyTeamInfo/Leave");
        game.hand.wait(2);
        EXPECT_FALSE(teams.HasTeam());
        EXPECT_FALSE(feature.TryGetTournament());

        teams.JoinAsync("8", {}).forget();
        game.hand.wait(2);
        // Joining the new team enters him in its tournament at once, without waiting for the next
        // start of the cup.
        ASSERT_TRUE(feature.TryGetTournament());
        EXPECT_EQ(feature.TryGetTournament()->MyTeam()->Id, "8");
        EXPECT_EQ(feature.TryGetTournament()->Player()->Score, 0) << "what he has won stays with the others";
        feature.TryGetTournament()->AddScore({}, 3, {});
        game.hand.wait(1);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    game.hand.wait(2);
    const auto tournament = AM::Get<TeamsTournaments::TeamsTournamentsFeature>().TryGetTournament();
    ASSERT_TRUE(tournament);
    EXPECT_EQ(tournament->MyTeam()->Id, "8");
    // Three for the new team, also after a restart. 13 would mean that the ten from the old one
    // had come along.
    EXPECT_EQ(tournament->Player()->Score, 3);
}

}  // namespace
}  // namespace Kestrova::Tillwick
