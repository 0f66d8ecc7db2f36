/*
 * Walks through the windows of the teams with taps, drags and typing, and checks both what is on
 * screen and what the feature, the inventory and the profile say. The fixture starts a game on a
 * folder of its own and sets the clock; a test then visits the farm at the level that unlocks its
 * feature before it opens a window. Hours and days are skipped with game.pass, and a wait
 * afterwards lets the open window catch up. Faults of the service are switched on just before the
 * step that has to cope with them and off again when the test needs answers.
 */
#include <gtest/gtest.h>

#include "cloud/api/profile_actions.h"
#include "cloud/profiles/user_profile_feature.h"
#include "core/api/messenger.h"
#include "engine/draw/text.h"
#include "game/running_game.h"
#include "host/api/player_deeds.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "teams/api/team_screens.h"
#include "teams/api/teams_feature.h"
#include "ui/api/popup_id.h"
#include "ui/api/written_text.h"

namespace Kestrova::Tillwick {
namespace {

using engine::TimeSpan;
using Marrowtap::PopupID;

bool IsOpen(PopupID popup) {
    return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(popup);
}

// A phone: its keyboard covers the lower part of the screen.
struct PhoneDesktop final : platform::IDesktop {
    static constexpr float keyboard = 700;
    void moveToBackground() override {}
    void quit() override {}
    void keepAwake(bool) override {}
    bool openAddress(const std::string&) override { return false; }
    void setClipboard(const std::string&) override {}
    bool isAppInstalled(const std::string&) const override { return false; }
    float keyboardHeight() const override { return keyboard; }
};

// A player with a finger, who opens the teams from his farm.
struct TeamScreens : testing::Test {
    // The game is a member and already runs when this body is entered. A fixed moment keeps the
    // tests independent of the day on which they are run.
    TeamScreens() { game.session.clock().setUtcNow(engine::DateTime(2026, 12, 16, 8)); }

    // He has a name and a picture, and knows the profiles of others.
    void openTeams() {
        AM::Get<Player2>().Vars().SetValue("tournaments_avatar_selection_shown", "1");
        for (const char* tutorial : {UserProfileTutorial::Step1, UserProfileTutorial::Step2})
            game.player().SetUserWatchedTutorial(tutorial);
        game.tapFeature("Teams");
        game.hand.wait(1.5);
        // A failed ASSERT leaves only this helper. The test that called it goes on, with the
        // failure noted.
        ASSERT_TRUE(IsOpen(PopupID::teams_main_popup));
    }
    void tap(const char* node, double thenWaits = 1) {
        game.hand.tap(node);
        game.hand.wait(thenWaits);
    }
    // The tap comes first, so that the typing goes to this field. What is typed is added to what
    // the field holds.
    void write(const char* field, const char* text) {
        game.hand.tap(field);
        game.hand.type(text);
        game.hand.wait(0.2);
    }
    // Hours go by until the chat shows it.
    bool waitFor(const char* node) {
        // Looks before it lets time pass, so nothing happens when the node is there already.
        // Otherwise it goes on by one hour at a time, 60 at most, and gives the open window eleven
        // seconds after each. The last look covers both ways out of the loop.
        for (int hour = 0; hour < 60 && !Hand::sees(node); ++hour) {
            game.pass(TimeSpan::fromHours(1));
            game.hand.wait(11);
        }
        return Hand::sees(node);
    }
    // Asks the feature anew at each call and is empty when he has no team, hence the
    // ASSERT_TRUE(team()) before a test looks into it.
    Teams::TeamPtr team() { return AM::Get<Teams::TeamsFeature>().TryGetTeam(); }
    std::int64_t owned(SkuId sku) { return AM::Get<Player2>().Inventory()[sku]; }

    // Must stand before the game: members are destroyed in reverse order, so the game is gone
    // before its folder is.
    const TemporaryFolder folder;
    RunningGame game{folder};
};

TEST_F(TeamScreens, TheFirstVisitLeadsIntoATeamThatHelps) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    // Without this record the visit counts as his first: the window offers JoinAny and hides the
    // tab for founding a team.
    AM::Get<Player2>().Tutorials().Remove("teams_lobby_button_tutorial");
    game.tapFeature("Teams");
    game.hand.wait(1.5);
    write("ProfileCreator/Name", "Ann");
    game.hand.tap(RunningGame::placeOf(*Hand::find("ProfileCreator/Pictures").children()[7]));
    tap("ProfileCreator/Create", 3);
    EXPECT_FALSE(Hand::sees("Tabs/Create"));
    EXPECT_TRUE(Hand::sees("TeamsWindow/CloseButton"));
    Hand::savePicture("teams_first_visit");
    tap("JoinAny", 2);
    ASSERT_TRUE(team());
    Hand::savePicture("teams_ask");
    tap("Bottom/Ask");
    // Counted after the request and before anything can be collected, so the reward below is
    // exactly one more.
    const std::int64_t hammers = owned(SkuId::Hammer);
    tap("Bottom/Write");
    // The place without a keyboard. The bar has to come back to exactly this height when the
    // keyboard is gone.
    const float place = Hand::placeOf("Bottom/Input").y;
    auto& desktop = platform::Services::current().desktop;
    // Puts the phone in and keeps the old desktop alive in own until it is moved back below.
    // Between the two stand EXPECTs, not ASSERTs, so a failed check doesn't skip the way back.
    auto own = std::exchange(desktop, std::make_unique<PhoneDesktop>());
    game.hand.wait(0.1);
    Hand::savePicture("teams_keyboard");
    // The keyboard reaches up to 700 - 960 = -260 in these coordinates, and the button has to lie
    // above that.
    EXPECT_GT(Hand::placeOf("Input/Send").y, PhoneDesktop::keyboard - 960);
    desktop = std::move(own);
    game.hand.wait(0.1);
    EXPECT_EQ(Hand::placeOf("Bottom/Input").y, place);
    // Tags, a long sentence and a row of emoji in one message. How they look is judged by the
    // pictures, not by a check.
    write("Input/Field",
          "Hello <b>all</b> of you! I have just bought a farm, and I am glad to be here 😀👍🎉🥰");
    Hand::savePicture("teams_write");
    tap("Input/Send");
    game.pass(TimeSpan::fromDays(2));
    game.hand.wait(11);
    Hand::savePicture("teams_chat");
    tap("Chat/Collect", 3);
    EXPECT_EQ(owned(SkuId::Hammer), hammers + 1);
    EXPECT_FALSE(Hand::sees("Chat/Collect"));

    tap("Tabs/MyTeam", 3);
    Hand::savePicture("teams_members");
    // The pictures explain themselves: first the own one, then somebody else's.
    tap("Own/Tap", 2);
    EXPECT_TRUE(IsOpen(PopupID::user_profile_popup));
    // The profile has to be closed first, or the next tap wouldn't reach the list of members.
    game.hand.pressBack();
    game.hand.wait(2.5);
    tap("Avatar/Tap", 1.5);
    tap("Avatar/VisitProfile", 2);
    Hand::savePicture("teams_teammate");
    EXPECT_TRUE(IsOpen(PopupID::user_profile_popup));
    game.hand.pressBack();
    game.hand.wait(1);
    tap("MyTeamHeader/Info");
    Hand::savePicture("teams_own");
    tap("MyTeamInfo/Leave", 2);
    EXPECT_FALSE(team());
    EXPECT_TRUE(Hand::sees("Tabs/Create")) << "it isn't the first visit any more";
}

TEST_F(TeamScreens, AFoundTeamIsHelpedAndSharesItsGifts) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    game.player().SetUserWatchedTutorial("teams_request_help_tutorial");
    // A service that is away for a while is asked again.
    platform::Services::current().world.setFault(platform::WorldFault::Refusing);
    openTeams();
    EXPECT_TRUE(IsOpen(PopupID::message));
    game.hand.pressBack();
    platform::Services::current().world.setFault(platform::WorldFault::None);
    // Nothing is tapped here: the window has to ask again by itself within these eleven seconds.
    // The search further down is repeated with a tap on Retry instead.
    game.hand.wait(11);
    EXPECT_TRUE(Hand::sees("JoinPage/TeamRow"));
    tap("Tabs/Search");
    write("SearchHeader/Words", "He");
    tap("SearchHeader/Find");
    EXPECT_FALSE(Hand::sees("SearchPage/TeamRow")) << "too short";
    // The field still holds "He", which was too short, so these two letters make it "Hens". The
    // name of the joined team is checked for that word below.
    write("SearchHeader/Words", "ns");
    platform::Services::current().world.setFault(platform::WorldFault::Refusing);
    tap("SearchHeader/Find");
    EXPECT_TRUE(IsOpen(PopupID::message));
    game.hand.pressBack();
    game.hand.wait(0.5);
    Hand::savePicture("teams_not_loaded");
    platform::Services::current().world.setFault(platform::WorldFault::None);
    tap("SearchPage/Retry");
    Hand::savePicture("teams_search");
    tap("SearchPage/TeamRow/Join", 1.5);
    Hand::savePicture("teams_info");
    tap("TeamInfo/Join", 2);
    ASSERT_TRUE(team());
    EXPECT_NE(team()->Name().find("Hens"), std::string::npos);
    // He can't join his own team: that would cost him what it has collected for him.
    tap("Tabs/Search");
    // The pointer from team() lives until the end of this whole statement, and the text behind
    // c_str with it.
    write("SearchHeader/Words", team()->Name().c_str());
    tap("SearchHeader/Find");
    EXPECT_TRUE(Hand::sees("SearchPage/TeamRow"));
    Hand::savePicture("teams_search_own");
    EXPECT_FALSE(Hand::sees("SearchPage/TeamRow/Join"));
    tap("Tabs/Chat");

    ASSERT_TRUE(waitFor("Chat/Help"));
    tap("Tabs/MyTeam");
    tap("Tabs/Chat", 2);
    EXPECT_TRUE(Hand::sees("HelpPointer/Text")) << "the first time explains itself";
    Hand::savePicture("teams_help");
    // The base for both sums that follow: 2 coins for the help, then 15 more from the gift. With
    // 100 coins here he has 102 after helping and 117 after claiming.
    const std::int64_t coins = owned(SkuId::Coins);
    tap("Chat/Help", 0.6);
    Hand::savePicture("teams_helping");
    game.hand.wait(3);
    EXPECT_EQ(owned(SkuId::Coins), coins + 2);

    ASSERT_TRUE(waitFor("Chat/Claim"));
    tap("Chat/Claim");
    // Set only after the claim has had its second with a working service. From here on no refresh
    // can tell the window that the gift is taken, so the game has to remember it by itself.
    platform::Services::current().world.setFault(platform::WorldFault::Refusing);
    game.hand.wait(5);
    Hand::savePicture("teams_gift");
    EXPECT_EQ(owned(SkuId::Coins), coins + 2 + 15);
    EXPECT_FALSE(Hand::sees("Chat/Claim"));
    // Nor does the button come back before the service tells that he has it: with the row, or with the window.
    ASSERT_TRUE(Hand::sees("Chat/Claimed"));
    // The first drag moves the row out of sight, and the second is its exact reverse and brings it
    // back. A row that is shown afresh must not offer the gift again.
    game.hand.drag({0, 300}, {0, -500}, 0.25);
    game.hand.wait(0.7);
    EXPECT_FALSE(Hand::sees("Chat/Claimed"));
    game.hand.drag({0, -500}, {0, 300}, 0.25);
    game.hand.wait(0.7);
    EXPECT_FALSE(Hand::sees("Chat/Claim"));
    // The service still refuses while the window is closed and opened again, so the claimed state
    // has to outlive the window too.
    game.closeWindows();
    openTeams();
    EXPECT_TRUE(Hand::sees("Chat/Claimed"));
    platform::Services::current().world.setFault(platform::WorldFault::None);

    // Older messages come when the list is pulled past its top.
    const std::size_t read = team()->Messages().size();
    // Eight pulls, since one may just move the list without reaching its top. It is enough if
    // older messages have arrived by the end.
    for (int pull = 0; pull < 8; ++pull) {
        game.hand.drag({0, 300}, {0, -500}, 0.25);
        game.hand.wait(0.7);
    }
    EXPECT_GT(team()->Messages().size(), read);
}

TEST_F(TeamScreens, AFounderRunsTheTeam) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    game.player().SetUserWatchedTutorial("teams_request_help_tutorial");
    openTeams();
    tap("Tabs/Create");
    tap("CreateMain/Found");
    EXPECT_TRUE(IsOpen(PopupID::message)) << "it has no name";
    game.hand.pressBack();
    game.hand.wait(0.5);
    write("Form/Name", "Ann's Farm");
    write("Form/Description",
          "Everybody is welcome, as long as he likes words and doesn't mind a little mud.");
    // One step on each of the two settings: the checks below find a minimum level of 50 and a
    // private team. The edit form later starts from these 50, and one more step makes it 100.
    tap("Level/More");
    tap("Who/More");
    tap("Form/IconButton");
    Hand::savePicture("team_icon");
    // Four drags of 600 to the right bring the strip back to its beginning, wherever it stood. The
    // wait lets it come to rest, because the place of the item is read only then and would be
    // wrong on a moving strip.
    const auto choose = [&](const std::string& strip, int number) {
        const engine::Vec2 middle = Hand::placeOf(strip);
        for (int i = 0; i < 4; ++i)
            game.hand.drag(middle - engine::Vec2{300, 0}, middle + engine::Vec2{300, 0});
        game.hand.wait(2);
        game.hand.tap(RunningGame::placeOf(*Hand::find(strip + "/Items").child(number)));
    };
    choose("Colors", 2);
    choose("Logos", 1);
    tap("TeamIconChoice/Confirm");
    Hand::savePicture("teams_create");
    tap("CreateMain/Found", 2);
    ASSERT_TRUE(team());
    EXPECT_TRUE(team()->IsPrivate());
    EXPECT_EQ(team()->MinLevel(), 50);
    // The logo stands first and the colour second, as text: the 1 comes from choose("Logos", 1),
    // the "2" from choose("Colors", 2).
    EXPECT_EQ(team()->Icon(), (Teams::TeamIcon{1, "2"}));

    ASSERT_TRUE(waitFor("Chat/Accept"));
    Hand::savePicture("teams_requests");
    tap("Chat/Accept", 2);
    ASSERT_EQ(team()->Members().size(), 2u);
    // Who has won more levels stands first, and that may be either.
    const auto& members = team()->Members();
    // Takes the one of the two who isn't the player: if he stands at 0, the other is at 1. The
    // name is copied, because it is still needed when the member has left the list.
    const std::string name = members[members[0] == team()->Player() ? 1 : 0]->Name();

    tap("Tabs/MyTeam");
    // The row is found by the name written in it, since its place depends on who has won more
    // levels. After the first match the loop ends, as the tap may change the very texts it runs
    // over.
    for (const engine::PlainText* text : Hand::find("MyTeamMembers").getAllInChildren<engine::PlainText>()) {
        if (text->text() != name) continue;
        game.hand.tap(RunningGame::placeOf(text->node()));
        break;
    }
    game.hand.wait(1);
    Hand::savePicture("teams_admin");
    tap("Panel/Kick");
    Hand::savePicture("teams_kick");
    tap("TeamQuestion/Yes", 2);
    EXPECT_EQ(team()->Members().size(), 1u) << name;

    tap("MyTeamHeader/Info");
    tap("MyTeamInfo/Edit");
    tap("EditTeam/Level/More");
    Hand::savePicture("teams_edit");
    tap("EditTeam/Save", 2);
    EXPECT_EQ(team()->MinLevel(), 100);
}

// Whoever leaves the first visit without a team gets one when he is back.
TEST_F(TeamScreens, TheFarmPointsAtTeamsAndFindsOne) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    AM::Get<Player2>().Vars().SetValue("tournaments_avatar_selection_shown", "1");
    AM::Get<Player2>().Tutorials().Remove("teams_lobby_button_tutorial");
    // Takes him from the level to a farm with nothing in front of it. It runs twice: after the
    // first time he opens the teams and leaves without one, after the second he must have one.
    const auto comeBack = [&] {
        ASSERT_TRUE(game.waitForLevel(levelsUntil("teams") + 1));
        AM::Get<IGameManager>().GameModeTransition(GameMode::Vistas);
        // Either sight ends the wait, because the daily bonus may cover the farm and isOnFarm
        // alone might not come true.
        ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm() || Hand::sees("DailyBonus"); }));
        game.passDailyBonus();
        game.hand.wait(3);
        // One thing after the other wants his attention.
        while (!game.isOnFarm()) {
            game.hand.pressBack();
            game.hand.wait(3);
        }
    };
    comeBack();
    Hand::savePicture("teams_farm_tutorial");
    EXPECT_TRUE(Hand::sees("Teams/Tooltip"));
    // Other windows may still come between.
    for (int i = 0; i < 6 && !IsOpen(PopupID::teams_main_popup); ++i) {
        // Each round does one thing: it taps the button if the farm is free, and otherwise closes
        // what lies over it. After six rounds the ASSERT below decides.
        game.isOnFarm() ? game.tapFeature("Teams") : game.hand.pressBack();
        game.hand.wait(2);
    }
    ASSERT_TRUE(IsOpen(PopupID::teams_main_popup));
    game.hand.pressBack();
    game.hand.wait(1);
    // Shows that the visit itself gave him no team, so the one found below comes from his return.
    EXPECT_FALSE(team());
    comeBack();
    EXPECT_TRUE(team());
}

TEST_F(TeamScreens, AClosedTeamIsAskedFirst) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    openTeams();
    auto& feature = AM::Get<Teams::TeamsFeature>();
    // Asked of the feature and not through the window, which finds even "He" too short.
    const auto search = feature.SearchTeamsAsync("e", {});
    game.session.runUntil([&] { return search.isDone(); });
    // A private team, so that joining needs consent, and one without a minimum level, so that
    // nothing else stands in the way. The result is an iterator into what search holds, so search
    // has to live as long as closed is used.
    const auto closed = std::ranges::find_if(
        search.result(), [](const auto& each) { return each->IsPrivate() && each->MinLevel() == 0; });
    ASSERT_NE(closed, search.result().end());
    // Opens the window of the closed team directly and taps Join, which has to end in a notice and
    // not in a membership. It is used twice: the first wish is cancelled, the second is the one
    // that gets accepted.
    const auto ask = [&] {
        AM::Get<Marrowtap::IPopupManager>().Show(PopupID::teams_info_popup, TeamInfoPopupInData(*closed), {});
        game.hand.wait(1.5);
        tap("TeamInfo/Join", 1.5);
        EXPECT_TRUE(IsOpen(PopupID::teams_notification_popup));
        Hand::savePicture("teams_asked");
        game.hand.pressBack();
        game.hand.wait(0.5);
    };
    ask();
    ASSERT_FALSE(team());
    tap("Tabs/Search");
    write("SearchHeader/Words", (*closed)->Name().c_str());
    tap("SearchHeader/Find", 1.5);
    Hand::savePicture("teams_wish");
    tap("SearchPage/TeamRow/Cancel", 1.5);
    // The cancel must take the wish back completely, otherwise the second ask wouldn't start from
    // nothing.
    EXPECT_TRUE(feature.JoinRequests().empty());
    game.hand.pressBack();
    game.hand.wait(0.5);
    ask();
    // Somebody there has time some minutes later. He is on his farm by then.
    game.closeWindows();
    int joined = 0;
    // Registered before time goes on, so that the joining can't be missed. The comparison adds 1
    // for TeamJoined and 0 for other deeds, so a second report would show as 2.
    const auto deeds = Messaging::Messenger::Default().Register<PlayerDeedMessage>(
        [&](const PlayerDeedMessage& message) { joined += message.Deed == PlayerDeed::TeamJoined; });
    game.pass(TimeSpan::fromMinutes(5));
    // No window is open now: the feature has to learn of the consent by itself.
    EXPECT_TRUE(game.session.runUntil([&] { return team() != nullptr; }));
    ASSERT_TRUE(team());
    EXPECT_EQ(team()->Id(), (*closed)->Id());
    EXPECT_EQ(joined, 1) << "for the challenge to join one";
    openTeams();
    EXPECT_TRUE(Hand::sees("Tabs/Chat"));
}

TEST_F(TeamScreens, HelpThatIsAskedForTwiceIsNoError) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    game.player().SetUserWatchedTutorial("teams_request_help_tutorial");
    // Founded through the feature, which spares the test the form. The team has to exist before
    // openTeams, so that the window opens with its chat.
    const auto founding =
        AM::Get<Teams::TeamsFeature>().CreateTeamAsync("Ann's Farm", "", false, 0, {3, "2"}, {});
    game.session.runUntil([&] { return founding.isDone(); });
    openTeams();
    // The answer gets lost, and he tries again.
    auto& world = platform::Services::current().world;
    world.setFault(platform::WorldFault::Late);
    // These 32 seconds outlast the patience of the game with a service that doesn't answer, so the
    // message is up at the end of them.
    tap("Bottom/Ask", 32);
    ASSERT_TRUE(IsOpen(PopupID::message));
    world.setFault(platform::WorldFault::None);
    tap("Message/Ok", 0.5);
    tap("Bottom/Ask", 1.5);
    EXPECT_FALSE(IsOpen(PopupID::message));
    // The first request has reached the service although its answer was lost. The second tap must
    // end in that same state, with a request running, and not in an error.
    EXPECT_FALSE(team()->CanRequestHelp());
}

TEST_F(TeamScreens, AChatThatLoadsShowsSo) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    game.player().SetUserWatchedTutorial("teams_request_help_tutorial");
    const auto founding =
        AM::Get<Teams::TeamsFeature>().CreateTeamAsync("Ann's Farm", "", false, 0, {3, "2"}, {});
    game.session.runUntil([&] { return founding.isDone(); });
    auto& world = platform::Services::current().world;
    world.setFault(platform::WorldFault::Refusing);
    openTeams();
    EXPECT_FALSE(Hand::sees("Chat/Loading")) << "it has failed";
    game.closeWindows();
    // Answers come now, but late: the 1.5 seconds that openTeams waits fall into the loading, and
    // ten more seconds lie beyond it.
    world.setFault(platform::WorldFault::Slow);
    openTeams();
    Hand::savePicture("teams_chat_loads");
    EXPECT_TRUE(Hand::sees("Chat/Loading"));
    game.hand.wait(10);
    EXPECT_FALSE(Hand::sees("Chat/Loading"));
}

TEST_F(TeamScreens, WhoIsRefusedElsewhereKeepsHisTeam) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    auto& feature = AM::Get<Teams::TeamsFeature>();
    const auto founding = feature.CreateTeamAsync("Ann's Farm", "", false, 0, {3, "2"}, {});
    game.session.runUntil([&] { return founding.isDone(); });
    ASSERT_TRUE(team());
    const std::string own = team()->Id();
    // One that has gone since he found it.
    const auto gone = std::make_shared<Teams::Team>(feature, "gone");
    AM::Get<Marrowtap::IPopupManager>().Show(PopupID::teams_info_popup, TeamInfoPopupInData(gone), {});
    game.hand.wait(1.5);
    // Two messages are met here. This one has to be closed before Join can be tapped; the one
    // after Yes is the refusal. His own team may be given up only when the new one has taken him,
    // or he would end up with none.
    tap("Message/Ok");
    tap("TeamInfo/Join");
    tap("TeamQuestion/Yes", 2);
    EXPECT_TRUE(Hand::sees("Message/Ok"));
    ASSERT_TRUE(team());
    EXPECT_EQ(team()->Id(), own);
}

TEST_F(TeamScreens, WhoStaysAwayForLongIsThrownOutAndToldOnce) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    AM::Get<Player2>().Tutorials().Remove("teams_lobby_button_tutorial");
    openTeams();
    tap("JoinAny", 2);
    ASSERT_TRUE(team());
    // A reference and not a copy: the last check reads the same card again and must find the name
    // of the team gone from it.
    const auto& ownCard = AM::Get<UserProfileFeature>().GetMyProfile()->Personal;
    EXPECT_EQ(ownCard.TeamName, team()->Name());
    game.hand.pressBack();
    // The clock jumps while he is in no window of the teams, so he learns of it only when he opens
    // them again.
    game.pass(TimeSpan::fromDays(31));
    game.closeWindows();
    openTeams();
    game.hand.wait(2);
    Hand::savePicture("teams_thrown_out");
    EXPECT_TRUE(IsOpen(PopupID::teams_notification_popup));
    EXPECT_FALSE(team());
    EXPECT_FALSE(AM::Get<Teams::TeamsFeature>().WasPlayerKickedFromTeam()) << "told once";
    EXPECT_FALSE(Hand::sees("AskPointer")) << "the lessons of the chat go with it";
    EXPECT_EQ(ownCard.TeamName, "");
}

// Whoever buys it without a team is led into one, which gets it then, and once.
TEST_F(TeamScreens, APurchaseBringsTheWholeTeamAGift) {
    // Replaces the day that the fixture has set, and does so before the farm is visited.
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 28, 9));
    ASSERT_TRUE(game.visitFarm(levelsUntil("three_po")));
    const std::int64_t coins = owned(SkuId::Coins);
    game.tapFeature("ThreePO");
    game.hand.wait(1);
    Hand::savePicture("team_gifts");
    tap("TeamGifts/Offer2/ForTeam", 0.6);
    Hand::savePicture("team_gifts_hint");
    game.hand.wait(2.5);
    tap("TeamGifts/Offer1/Buy", 6);
    // His own coins come with the purchase, while he still has no team. The gift to the others has
    // to wait until he has joined one.
    EXPECT_EQ(owned(SkuId::Coins), coins + soldFor(607)[1]);
    ASSERT_TRUE(IsOpen(PopupID::teams_main_popup));
    EXPECT_FALSE(Hand::sees("Tabs/Search")) << "he is here to join";
    tap("JoinAny", 3);
    ASSERT_TRUE(team());
    tap("Bottom/Ask", 11);
    Hand::savePicture("team_gifts_given");
    const auto gifts = team()->Gifts();
    EXPECT_TRUE(Hand::sees("Chat/MessageGift"));
    // Counted and not just found, so that a gift that is handed out twice fails here.
    EXPECT_EQ(
        std::ranges::count_if(gifts, [](const auto& gift) { return gift->GiftName == "Picnic Basket"; }), 1);
}

TEST(TeamTexts, WhatPlayersWriteFitsTheScreen) {
    // Each case holds the text, the lines allowed and what is shown at a width of 20. In the
    // second, empty lines vanish, "a" takes the first line, and on the second the remaining breaks
    // turn into spaces: "b c ". In the third, control characters go and the tab becomes a space;
    // its literal is split before the c, which would otherwise be read as one more hex digit. Of
    // 30 letters 20 stay, followed by an ellipsis. Tags, accents and emoji pass unchanged.
    const std::tuple<std::string, int, std::string> cases[] = {
        {"Hello <b>you</b>", 2, "Hello <b>you</b>"},
        {"\n\na\n\n\nb\nc\n", 2, "a\nb c "},
        {"a\x01\tb\xE2\x80\xAE"
         "c",
         1, "a bc"},
        {std::string(30, 'x'), 1, std::string(20, 'x') + "…"},
        {"Zo\xC3\xAB \xF0\x9F\x98\x80", 1, "Zo\xC3\xAB \xF0\x9F\x98\x80"},
    };
    for (const auto& [text, lines, shown] : cases) EXPECT_EQ(WrittenText(text, 20, lines), shown);
}

TEST_F(TeamScreens, WhoHasNoConnectionIsToldSo) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    auto& services = platform::Services::current();
    // Swaps in an answer of no network and keeps the real one in online, which is given back
    // below.
    const auto online = std::exchange(services.reachability, [] { return platform::Reachability::None; });
    game.tapFeature("Teams");
    game.hand.wait(1.5);
    Hand::savePicture("teams_offline");
    EXPECT_TRUE(IsOpen(PopupID::message)) << "and isn't sold anything";
    game.hand.pressBack();
    game.hand.wait(1);
    services.reachability = online;
    // Has a check of its own: with the connection back, the same button must lead to the teams
    // again.
    openTeams();
}

// Icons of newer games may have numbers that this one doesn't know.
TEST_F(TeamScreens, AnUnknownIconCanBeChanged) {
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    AM::Get<Marrowtap::IPopupManager>().Show(PopupID::teams_choose_icon_popup,
                                             TeamsChooseIconPopupData{Teams::TeamIcon{4711, "mauve"}}, {});
    game.hand.wait(1);
    EXPECT_TRUE(IsOpen(PopupID::teams_choose_icon_popup));
    Hand::savePicture("team_icon_unknown");
}

}  // namespace
}  // namespace Kestrova::Tillwick
