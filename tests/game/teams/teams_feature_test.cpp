/*
 * Tests the rules of the teams mostly below the windows: it calls the feature, a team or a
 * request, runs the session until the task is over, and reads the state and the inventory. The
 * service acts while game.pass moves the clock, and the game sees the outcome after a
 * FetchStateAsync, so the two go in that order. The last two tests start the game more than once
 * on the same folder to check what outlasts a restart.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "game/running_game.h"
#include "platform/services.h"
#include "teams/api/teams_feature.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Teams {
namespace {

using engine::Task;
using engine::TimeSpan;
using Tillwick::AM;

// With the service of the local world, over the game's own client.
struct TeamsTest : testing::Test {
    TeamsTest() {
        game.session.clock().setUtcNow(engine::DateTime(2026, 12, 16, 8));
        // An EXPECT, because an ASSERT can't be used in a constructor.
        EXPECT_TRUE(game.visitFarm(levelsUntil("teams")));
        feature = &AM::Get<TeamsFeature>();
    }
    // Runs the game until the task is over, whether it worked or not, and hands it back, so that a
    // caller can read the result or the error in the same line.
    template <class T>
    Task<T> end(Task<T> task) {
        EXPECT_TRUE(game.session.runUntil([&] { return task.isDone(); }));
        return task;
    }
    // Turns a failure into "type: message", so that one comparison checks both. A task that hasn't
    // failed gives "none".
    template <class T>
    std::string refusalOf(Task<T> task) {
        // The returned task can be dropped: copies of a Task share their state, so the one held
        // here is over as well.
        end(task);
        return task.isFailed() ? std::string(task.error().typeName()) + ": " + task.error().message()
                               : "none";
    }
    std::int64_t coins() { return game.player().Coins(); }

    // Declared before the game, so that it is destroyed after it.
    const TemporaryFolder folder;
    RunningGame game{folder};
    TeamsFeature* feature = nullptr;
};

TEST_F(TeamsTest, ATeamIsJoinedChatsAndHelps) {
    const std::vector<TeamPtr> teams = end(feature->SuggestTeamsAsync({})).result();
    ASSERT_GE(teams.size(), 5u);
    // Neither private nor with a minimum level, so that the join below takes effect at once and
    // can't be turned down for his level.
    const auto open = std::ranges::find_if(
        teams, [](const TeamPtr& team) { return !team->IsPrivate() && team->MinLevel() == 0; });
    ASSERT_NE(open, teams.end());
    end((*open)->FetchStateAsync({}));
    EXPECT_GT((*open)->Members().size(), 10u);
    // He isn't a member yet, so the team has no entry for him, though he can see who is in it.
    EXPECT_EQ((*open)->Player(), nullptr);

    end(feature->JoinAsync((*open)->Id(), {}));
    const TeamPtr team = feature->TryGetTeam();
    ASSERT_TRUE(team && team->Player());
    EXPECT_EQ(team->Player()->Level(), levelsUntil("teams"));
    end(team->GetMessagesHistoryAsync("", {}));
    const std::size_t before = team->Messages().size();
    ASSERT_GT(before, 5u);
    end(team->SendMessageAsync("Hello <b>all</b>", {}));
    EXPECT_TRUE(std::ranges::any_of(team->Messages(), [](const auto& message) {
        return message->IsPlayerMessage() && message->Text() == "Hello <b>all</b>";
    }));
    // Blanks alone are no message, and the refusal has a type of its own.
    EXPECT_EQ(refusalOf(team->SendMessageAsync("  ", {})),
              "ChatMessageNotValidException: Chat message not valid");

    // The reward is there when enough have helped, and only once.
    ASSERT_TRUE(team->CanRequestHelp());
    const TeamHelpRequestPtr request = end(team->RequestHelpAsync({})).result();
    EXPECT_FALSE(team->CanRequestHelp());
    EXPECT_EQ(request->Progress().Value, 0);
    game.pass(TimeSpan::fromHours(2));
    end(feature->FetchStateAsync({}));
    // The fetch updates the request that he already holds and doesn't replace it, so request can
    // be read on after each fetch.
    EXPECT_EQ(team->Player()->HelpRequest(), request);
    EXPECT_EQ(request->Progress().Value, request->Progress().MaxValue);
    const std::int64_t hammers = game.player().GetSkuFromInventory(SkuId::Hammer).Amount;
    EXPECT_EQ(end(request->CollectRewardAsync({}, {})).result(), SkuBundle(SkuItem(SkuId::Hammer, 1)));
    EXPECT_EQ(game.player().GetSkuFromInventory(SkuId::Hammer).Amount, hammers + 1);
    EXPECT_FALSE(request->CanCollectReward());

    // Somebody else needs help some time.
    TeamHelpRequestPtr others;
    for (int hour = 0; hour < 48 && !others; ++hour) {
        game.pass(TimeSpan::fromHours(1));
        end(feature->FetchStateAsync({}));
        // Keeps the last request that he can help with. One that he can't help with leaves others
        // as it was.
        for (const auto& each : team->HelpRequests()) others = each->CanHelp() ? each : others;
    }
    ASSERT_TRUE(others);
    const int progress = others->Progress().Value;
    const std::int64_t owned = coins();
    end(others->HelpAsync({}, {}));
    EXPECT_EQ(others->Progress().Value, progress + 1);
    EXPECT_EQ(coins(), owned + others->HelpBonus().First().Amount);
    // He can help with the same request only once, even if it still needs more.
    EXPECT_FALSE(others->CanHelp());

    end(team->Player()->LeaveAsync({}));
    EXPECT_FALSE(feature->HasTeam());
    EXPECT_EQ(refusalOf(team->FetchStateAsync({})), "none") << "a team of others now";
}

// The service has paid, but the player doesn't hear of it: not until the next time that he plays.
TEST_F(TeamsTest, ARewardWhoseAnswerGetsLostIsPaidOnce) {
    const std::int64_t hammers = game.player().GetSkuFromInventory(SkuId::Hammer).Amount;
    end(feature->CreateTeamAsync("Ann's Farm", "", false, 0, {3, "2"}, {}));
    // A new team has nobody but its founder. These hours let others come in, and the two after the
    // request let them help.
    game.pass(TimeSpan::fromHours(3));
    end(feature->FetchStateAsync({}));
    const TeamHelpRequestPtr request = end(feature->TryGetTeam()->RequestHelpAsync({})).result();
    game.pass(TimeSpan::fromHours(2));
    end(feature->FetchStateAsync({}));
    platform::Services::current().world.setFault(platform::WorldFault::Late);
    // A lost answer ends the task as cancelled, and nothing may be added to the inventory on a
    // mere guess that it was paid.
    EXPECT_TRUE(end(request->CollectRewardAsync({}, {})).isCancelled());
    EXPECT_EQ(game.player().GetSkuFromInventory(SkuId::Hammer).Amount, hammers);
    AM::Get<Marrowtap::SaveManager>().SaveNow();

    platform::Services::current().world.setFault(platform::WorldFault::None);
    const auto paid = [&] { return game.player().GetSkuFromInventory(SkuId::Hammer).Amount - hammers; };
    // Nothing is called here: the game has to fetch the outstanding reward by itself once the
    // service answers again.
    EXPECT_TRUE(game.session.runUntil([&] { return paid() > 0; }));
    // Long enough for a second payment to show up, if there were one.
    game.hand.wait(42);
    EXPECT_EQ(paid(), 1);
}

TEST_F(TeamsTest, AFounderLetsPeopleIn) {
    EXPECT_EQ(refusalOf(feature->CreateTeamAsync(" ", "", false, 0, {3, "2"}, {})),
              "TeamNameNotValidException: Team name not valid");
    const TeamPtr team = end(feature->CreateTeamAsync("Ann's Farm", "Hello", true, 0, {3, "2"}, {})).result();
    ASSERT_TRUE(team && team->Player());
    EXPECT_TRUE(team->Player()->IsAdmin());
    EXPECT_EQ(team->Icon(), (TeamIcon{3, "2"}));
    game.pass(TimeSpan::fromHours(3));
    end(feature->FetchStateAsync({}));
    // The team is private, so whoever wants to come in has to wait as a request, and the founder
    // is still alone.
    EXPECT_EQ(team->Members().size(), 1u);
    ASSERT_GE(feature->JoinRequests().size(), 2u);
    // Copies of the pointers and not references into the list, because the list changes with the
    // fetch below while their ids and the name are still needed.
    const TeamJoinRequestPtr first = feature->JoinRequests()[0], second = feature->JoinRequests()[1];
    end(first->AcceptAsync({}));
    end(second->DeclineAsync({}));
    end(feature->FetchStateAsync({}));
    ASSERT_EQ(team->Members().size(), 2u);
    EXPECT_EQ(team->Members()[1]->Name(), first->MemberName);
    // Looks for these two and not for an empty list, since further people may be waiting.
    for (const auto& request : feature->JoinRequests())
        EXPECT_TRUE(request->Id() != first->Id() && request->Id() != second->Id());
    end(team->UpdateMetadataAsync("New words", false, 50, {}));
    EXPECT_EQ(team->Description(), "New words");
    EXPECT_EQ(team->MinLevel(), 50);

    // Nothing changes while the service is out of its mind.
    platform::Services::current().world.setFault(platform::WorldFault::Garbage);
    // Whatever goes wrong while the answer is read reaches the caller as the one exception of the
    // teams, and the team he had stays the same object.
    EXPECT_EQ(refusalOf(feature->FetchStateAsync({})), "TeamsException: FetchStateAsync failed");
    EXPECT_EQ(feature->TryGetTeam(), team);
}

TEST_F(TeamsTest, WhatWasWrittenStaysItsAuthorsWhenOthersJoin) {
    const TeamPtr team = end(feature->CreateTeamAsync("Ann's Farm", "", false, 0, {3, "2"}, {})).result();
    std::map<std::string, std::string> authors;  // by the second in which they wrote
    for (int day = 0; day < 5; ++day) {
        game.pass(TimeSpan::fromHours(24));
        end(team->GetMessagesHistoryAsync("", {}));
        for (const auto& message : team->Messages()) {
            if (message->Type() != TeamMessageType::Message) continue;
            // The part of the id before the underscore: "12_3" gives "12". This stays comparable
            // from day to day.
            const std::string second = message->Id().substr(0, message->Id().find('_'));
            // emplace leaves an entry that exists as it is and returns it, so a message seen
            // before is compared with the author noted then. A new one is compared with itself and
            // passes.
            EXPECT_EQ(authors.emplace(second, message->OwnerName()).first->second, message->OwnerName());
        }
    }
    // Without this the test would also pass if no message had ever been seen.
    EXPECT_GT(authors.size(), 3u);
}

TEST(TeamsAfterARestart, TheNextRequestForHelpIsNoSoonerDue) {
    const TemporaryFolder folder;
    const auto end = [](RunningGame& game, auto task) {
        game.session.runUntil([&] { return task.isDone(); });
        return task;
    };
    {
        // The block ends this game before the next one opens the same folder.
        RunningGame game(folder);
        game.session.clock().setUtcNow(engine::DateTime(2026, 12, 16, 8));
        ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
        auto& feature = AM::Get<TeamsFeature>();
        const TeamPtr team =
            end(game, feature.CreateTeamAsync("Ann's Farm", "", false, 0, {3, "2"}, {})).result();
        game.pass(TimeSpan::fromHours(3));
        const TeamHelpRequestPtr request = end(game, team->RequestHelpAsync({})).result();
        game.pass(TimeSpan::fromHours(2));
        end(game, feature.FetchStateAsync({}));
        // The request is settled with this, yet that alone doesn't allow a new one: the wait still
        // runs after the restart.
        EXPECT_FALSE(end(game, request->CollectRewardAsync({}, {})).result().IsEmpty());
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
    auto& feature = AM::Get<TeamsFeature>();
    end(game, feature.FetchStateAsync({}));
    ASSERT_TRUE(feature.HasTeam());
    EXPECT_FALSE(feature.TryGetTeam()->CanRequestHelp());
    // Another team doesn't help him sooner either.
    end(game, feature.TryGetTeam()->Player()->LeaveAsync({}));
    // The wait belongs to the player and not to the team, or leaving and founding anew would be a
    // way past it.
    end(game, feature.CreateTeamAsync("Ann's Barn", "", false, 0, {3, "2"}, {}));
    EXPECT_FALSE(feature.TryGetTeam()->CanRequestHelp());
    game.pass(TimeSpan::fromHours(5));
    end(game, feature.FetchStateAsync({}));
    ASSERT_TRUE(feature.TryGetTeam()->CanRequestHelp());

    // What the team has collected waits for him, however long.
    end(game, feature.TryGetTeam()->RequestHelpAsync({}));
    game.pass(TimeSpan::fromHours(30));
    end(game, feature.FetchStateAsync({}));
    // After 30 hours the wait is long over. What holds him back now is the reward that he hasn't
    // collected, and it must still be there.
    EXPECT_FALSE(feature.TryGetTeam()->CanRequestHelp());
    EXPECT_FALSE(end(game, feature.TryGetTeam()->Player()->HelpRequest()->CollectRewardAsync({}, {}))
                     .result()
                     .IsEmpty());

    // A clock that is put right stretches no wait.
    game.pass(TimeSpan::fromHours(-10));
    end(game, feature.FetchStateAsync({}));
    EXPECT_FALSE(feature.TryGetTeam()->CanRequestHelp());
    // In hours since the request above: he collected at 30, the clock went back to 20, and at 25
    // he may ask again. A wait that held on to the old time would last until the clock had passed
    // 30 once more.
    game.pass(TimeSpan::fromHours(5));
    end(game, feature.FetchStateAsync({}));
    EXPECT_TRUE(feature.TryGetTeam()->CanRequestHelp());
}

// Whoever starts without a network, or while the servers refuse, has his team when they are back.
TEST(TeamsAfterARestart, TheTeamComesWithTheConnection) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(engine::DateTime(2026, 12, 16, 8));
        ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
        const auto founding =
            AM::Get<TeamsFeature>().CreateTeamAsync("Ann's Farm", "", false, 0, {3, "2"}, {});
        ASSERT_TRUE(game.session.runUntil([&] { return founding.isDone(); }));
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    // Both rounds start from the same saved team. They differ in what keeps it away: no network in
    // the first, a service that refuses in the second.
    for (const bool isOffline : {true, false}) {
        SCOPED_TRACE(isOffline ? "offline" : "refused");
        RunningGame game(folder);
        auto& services = platform::Services::current();
        // Kept in both rounds, so that the lines which bring everything back need not ask which
        // round it is.
        const auto online = services.reachability;
        if (isOffline) {
            services.reachability = [] { return platform::Reachability::None; };
        } else {
            services.world.setFault(platform::WorldFault::Refusing);
        }
        ASSERT_TRUE(game.visitFarm(levelsUntil("teams")));
        game.hand.wait(20);
        // He has a team, but the game can't know it yet and must not claim one.
        EXPECT_FALSE(AM::Get<TeamsFeature>().HasTeam());
        if (isOffline) {
            game.tapFeature("Teams");
            game.hand.wait(1);
            EXPECT_TRUE(AM::Get<Marrowtap::IPopupManager>().HasActivePopup(Marrowtap::PopupID::message));
        }
        services.reachability = online;
        services.world.setFault(platform::WorldFault::None);
        // He mustn't lose it by a tap that comes before it.
        AM::Get<TeamsFeature>().JoinAsync("5", {}).forget();
        // The join of another team is already on its way when the connection returns. The name
        // below tells that his own team has won and wasn't replaced by that one.
        EXPECT_TRUE(game.session.runUntil([] { return AM::Get<TeamsFeature>().HasTeam(); }, 60));
        EXPECT_EQ(AM::Get<TeamsFeature>().TryGetTeam()->Name(), "Ann's Farm");
    }
}

}  // namespace
}  // namespace Kestrova::Teams
