#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "cloud/api/account.h"
#include "cloud/api/cloud.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/main_loop.h"
#include "game/running_game.h"
#include "puzzle/api/tiles.h"
#include "teams/api/teams_feature.h"
#include "tournaments/solo/tournaments_feature.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;

namespace {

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
        AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
        game.hand.wait(1);
        const auto signIn = AM::Get<ISignInApi>().SignInGoogleAsync({});
        ASSERT_TRUE(game.session.runUntil([&] { return signIn.isDone(); }));
        account = AM::Get<ISignInApi>().UserId();
        game.hand.wait(1);
        ASSERT_NE(device, account);
        ASSERT_TRUE(cloud.Knows(device) && cloud.Knows(account));

        const auto wish = AM::Get<IUserAccountApi>().DeleteAsync(false, {});
        ASSERT_TRUE(game.session.runUntil([&] { return wish.isDone(); }));
        EXPECT_EQ(wish.result(), "ok");
        ASSERT_TRUE(cloud.Knows(device) && cloud.Knows(account)) << "he may think better of it";
        const auto deletion = AM::Get<IUserAccountApi>().DeleteAsync(true, {});
        ASSERT_TRUE(game.session.runUntil([&] { return deletion.isDone(); }));
        EXPECT_EQ(deletion.result(), "ok");
        AM::Get<IUserAccountApi>().BeginAnew();
        ASSERT_TRUE(game.session.runUntil([] { return engine::MainLoop::current().isQuitting(); }));
    }
    EXPECT_FALSE(cloud.Knows(device));
    EXPECT_FALSE(cloud.Knows(account));
    RunningGame game(folder);
    for (const auto& entry : engine::files::list(engine::Paths::current().persistent))
        ADD_FAILURE() << entry.name << " is left";
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(WaitForSignIn(game));
    EXPECT_NE(AM::Get<ISignInApi>().UserId(), device);
}

// What the services know of a guest is his account's from the first sign-in on.
TEST(Account, AGuestTakesHisTeamAndHisTrophiesAlong) {
    const TemporaryFolder folder;
    std::string team;
    int trophies = 0;
    const int levels = std::max(levelsUntil("teams"), levelsUntil("tournaments"));
    const auto check = [&](RunningGame& game) {
        auto& teams = AM::Get<Teams::TeamsFeature>();
        auto& tournaments = AM::Get<Tournaments::TournamentsFeature>();
        EXPECT_TRUE(game.session.runUntil(
            [&] { return teams.HasTeam() && tournaments.TryGetTournament() != nullptr; }));
        game.hand.wait(5);
        ASSERT_TRUE(teams.HasTeam() && teams.TryGetTeam()->Player() && tournaments.TryGetTournament());
        EXPECT_EQ(teams.TryGetTeam()->Id(), team);
        EXPECT_TRUE(teams.TryGetTeam()->Player()->IsAdmin());
        EXPECT_EQ(tournaments.TryGetTournament()->Score(), trophies);
    };
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(engine::DateTime(2026, 12, 22, 10));
        ASSERT_TRUE(game.visitFarm(levels));
        const auto founding =
            AM::Get<Teams::TeamsFeature>().CreateTeamAsync("Ann's Farm", "", false, 0, {3, "2"}, {});
        ASSERT_TRUE(game.session.runUntil([&] { return founding.isDone(); }));
        team = founding.result()->Id();
        auto& tournaments = AM::Get<Tournaments::TournamentsFeature>();
        ASSERT_TRUE(game.session.runUntil([&] { return tournaments.TryGetTournament() != nullptr; }));
        tournaments.Give(77, {});
        ASSERT_TRUE(
            game.session.runUntil([&] { return tournaments.TryGetTournament()->UnsentScore() == 0; }));
        trophies = tournaments.TryGetTournament()->Score();
        ASSERT_EQ(trophies, 77);
        const auto signIn = AM::Get<ISignInApi>().SignInGoogleAsync({});
        ASSERT_TRUE(game.session.runUntil([&] { return signIn.isDone(); }));
        ASSERT_TRUE(AM::Get<ISignInApi>().IsGoogleUser());
        check(game);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levels));
    check(game);
}

TEST(Account, AnEarlySaveKeepsTheLooksOfItsLetters) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    game.player().Info().availableTiles = {0, 3, 5};
    game.player().Info().currentTileID = 3;
    auto& tiles = AM::Get<ITileFeature>();
    const auto reading = dynamic_cast<Features::IFeature&>(tiles).RefetchAsync({});
    ASSERT_TRUE(game.session.runUntil([&] { return reading.isDone(); }));
    EXPECT_EQ(tiles.AvailableTiles(), (std::set{0, 3, 5}));
    EXPECT_EQ(tiles.SelectedTile().Id(), 3);
}

TEST(Account, ProgressOfANewerGameIsLeftAlone) {
    const SharedCloud cloud;
    const TemporaryFolder folder;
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
    std::string newer = engine::replaceAll(engine::files::readAll(recordOf()), "\"vf\":100", "\"vf\":101");
    engine::files::replace(recordOf(), newer);
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("Message/Ok"); }));
    game.hand.wait(0.5);
    Hand::savePicture("account_update_now");
    game.hand.tap("Message/Ok");
    game.hand.wait(0.5);
    AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
    game.hand.wait(1);
    EXPECT_EQ(engine::files::readAll(recordOf()), newer);
}

}  // namespace
