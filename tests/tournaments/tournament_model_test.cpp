/*
 * Checks how a tournament counts trophies on the device and reconciles them with the service's
 * records. The fixture is itself the tournament's owner: it refuses no score and notes progress
 * and ends as they are reported. Time moves only when a test sets the session's clock, which
 * begins at 1000, between the start at 500 and the end at 2000 of each record.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/session.h"
#include "support/log_recorder.h"
#include "tournaments/api/tournament.h"

namespace Kestrova::Tournaments {
namespace {

using ::testing::ElementsAre;

struct TournamentModel : ::testing::Test, ITournamentOwner {
    TournamentModel() { session.clock().setUtcNow(engine::DateTime::fromUnixSeconds(1000)); }
    Logging::ILogger& TournamentLogger() override { return *logger; }
    bool RefusesScore() const override { return false; }
    void InvokeTournamentProgressChanged(TrophyTournament&, int scoreAdded, int pendingAdded,
                                         const Tracking::FunnelPtr&) override {
        // First what the score gained, then how the points still waiting for their level changed.
        changes.emplace_back(scoreAdded, pendingAdded);
    }
    void InvokeTournamentExpired(TrophyTournament&) override { ++ends; }

    // As the service tells it: the first place pays 30 coins, the second 20, the third 10.
    static TournamentDto recordOf(int own, int status = 1) {
        TournamentDto record;
        record.tid = "7.a";
        record.st = 500;
        record.et = 2000;
        record.s = static_cast<TournamentStatus>(status);
        record.uid = "me";
        for (const auto& [id, score] : {std::pair("ann", 50), std::pair("bob", 42), std::pair("me", own)}) {
            TournamentMemberDto& member = record.users.emplace_back();
            member.uid = id;
            member.s = score;
            // The rank follows the order of the list, not the score, so the own row always arrives
            // third. Its prize is 40 - 30 = 10 coins until the model ranks anew.
            member.r = static_cast<int>(record.users.size());
            member.rb = {{SkuId::Coins, 40 - 10 * member.r}};
        }
        return record;
    }
    static std::vector<std::string> ladderOf(const Tournament& tournament) {
        std::vector<std::string> ladder;
        for (const TournamentMember& member : tournament.Members())
            ladder.push_back(std::to_string(member.Rank) + " " + member.Id + " " +
                             std::to_string(member.Score) + " for " +
                             std::to_string(member.Reward.GetSkuAmount(SkuId::Coins)));
        return ladder;
    }

    engine::Session session;
    Testing::LogRecorder log;
    // Must stand after the recorder, which has to exist when the logger is made.
    std::unique_ptr<Logging::ILogger> logger = log.CreateLogger("Tournaments");
    std::vector<std::pair<int, int>> changes;
    int ends = 0;
};

TEST_F(TournamentModel, PrizesBelongToPlaces) {
    Tournament tournament(*this, recordOf(40), nullptr);
    // With no transaction named the points count at once: 40 + 5 = 45 passes bob's 42. The prizes
    // stay with the places, so bob drops to 10 coins.
    tournament.AddScore("", 5, {});
    EXPECT_THAT(ladderOf(tournament), ElementsAre("1 ann 50 for 30", "2 me 45 for 20", "3 bob 42 for 10"));
    EXPECT_EQ(tournament.Reward().GetSkuAmount(SkuId::Coins), 20);
    EXPECT_THAT(changes, ElementsAre(std::pair(5, 0)));
}

TEST_F(TournamentModel, TrophiesOfALevelWaitForItsEnd) {
    Tournament tournament(*this, recordOf(40), nullptr);
    // Points for a transaction that isn't open are dropped, not kept for a later one.
    tournament.AddScore("Level", 9, {});
    EXPECT_TRUE(changes.empty()) << "no level is open";
    const auto funnel = std::make_shared<Tracking::Funnel>();
    const auto lost = tournament.Transactions().BeginTransaction("Level", funnel);
    tournament.AddScore("Level", 2, {});
    lost->Rollback();
    const auto won = tournament.Transactions().BeginTransaction("Level", funnel);
    tournament.AddScore("Level", 7, {});
    EXPECT_EQ(tournament.Score(), 40);
    won->Commit();
    EXPECT_EQ(tournament.Score(), 47);
    // The lost level adds 2 waiting points and takes them back. The won one adds 7, and its commit
    // moves them into the score in a single call.
    EXPECT_THAT(changes, ElementsAre(std::pair(0, 2), std::pair(0, -2), std::pair(0, 7), std::pair(7, -7)));

    // After the end nothing counts, and the end is told once.
    session.clock().setUtcNow(engine::DateTime::fromUnixSeconds(2000));
    // At 2000 the tournament is already over, as the end time itself no longer belongs to it.
    tournament.AddScore("", 5, {});
    tournament.Update();
    tournament.Update();
    EXPECT_EQ(tournament.Score(), 47);
    EXPECT_EQ(ends, 1);
}

// The service knows when it is over, and the device's clock may be ahead.
TEST_F(TournamentModel, LastsUntilTheServiceSaysSo) {
    Tournament tournament(*this, recordOf(40), nullptr);
    const auto at = [&](std::int64_t time) {
        session.clock().setUtcNow(engine::DateTime::fromUnixSeconds(time));
        tournament.Update();
    };
    at(2000);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(tournament.CanCollectReward());
    // A record that still says running, though its end has passed, reopens the tournament: the
    // reward is withheld and points count again.
    tournament.FromDto(recordOf(40));
    at(2030);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(tournament.CanCollectReward());
    tournament.AddScore("", 5, {});
    EXPECT_EQ(tournament.Score(), 45);
    // The reopened tournament has to end by itself once more, later than 2030 and by 2060, so that
    // the service is asked again.
    at(2060);
    EXPECT_EQ(ends, 2) << "asked again";
    // With status 2 the service itself confirms the end, so the reward can be collected.
    tournament.FromDto(recordOf(45, 2));
    EXPECT_TRUE(tournament.CanCollectReward());
}

// What the service has taken without the game hearing of it isn't sent again; all else is.
TEST_F(TournamentModel, LostAnswersCostAndDoubleNothing) {
    const struct {
        const char* what;
        int known;  // to the service, afterwards
        int shown, unsent;
    } cases[] = {{"it never arrived", 40, 52, 12}, {"it arrived", 50, 52, 2}};
    // 10 points are being sent and 2 come later. If the service still knows 40, all 12 are unsent;
    // if it knows 50, the 10 have arrived and only 2 are left. Either way the player sees 52.
    for (const auto& [what, known, shown, unsent] : cases) {
        Tournament tournament(*this, recordOf(40), nullptr);
        tournament.AddScore("", 10, {});
        tournament.BeginSending();
        tournament.AddScore("", 2, {});
        // Sending has begun and no answer has come, so the model can't tell yet whether the 10
        // points were taken.
        EXPECT_TRUE(tournament.IsUncertain());
        // The game may have been closed meanwhile.
        Tournament restored(*this, tournament.ToState(), nullptr);
        // The saved state has to carry the unfinished sending along, or the restored tournament
        // would settle the same record differently.
        for (Tournament* each : {&tournament, &restored}) {
            each->FromDto(recordOf(known));
            EXPECT_EQ(each->Score(), shown) << what;
            EXPECT_EQ(each->UnsentScore(), unsent) << what;
        }
    }
}

}  // namespace
}  // namespace Kestrova::Tournaments
