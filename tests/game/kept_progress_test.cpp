/*
 * Checks that a start with a wrong clock, or with a new version and no network, takes away nothing
 * that the player has collected in the running events. A first part brings him to level 60, lets
 * collect make progress in many features and keeps their saved states as text. Then every kind of
 * wrong start is followed by a right one on the same folder, and the states must still be the
 * same, letter for letter.
 */
#include <gtest/gtest.h>

#include "challenges/collections/collection_events_feature.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "player/api/save_manager.h"
#include "rewards/timed/daily_bonus_feature.h"
#include "seasonal/level_rush/level_rush_feature.h"
#include "seasonal/quest/seasonal_quest_feature.h"
#include "wordguess/puzzle/wordle_feature.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;
using engine::DateTime;
using engine::TimeSpan;

namespace {

// The keys under which the features keep their states. A feature that is added here must also get
// some progress in collect, or the check for "nothing" fails.
constexpr const char* Tags[] = {"SeasonalQuest", "PipkinsPass",      "CollectionEvents", "WeeklyBonus",
                                "DesignPoints",  "LevelRush",        "Wordle",           "SevenDaysBonus",
                                "ThreePO",       "MultiplePromotion"};

std::map<std::string, std::string> savedStates() {
    std::map<std::string, std::string> states;
    // A missing state becomes a word of its own, so that a lost one shows up as a difference and
    // can be read in the message.
    for (const char* tag : Tags)
        states[tag] = AM::Get<Player2>().Features().TryGetValue(tag).value_or("nothing");
    return states;
}

// On the way in everything that runs this week, and nothing reached that waits.
void collect(RunningGame& game) {
    const SkuTransactionContext why{"test", "test"};
    PlayerInventory& items = game.player().UserInventory();
    items.Add(SkuItem(SkuId::PipkinPass, 1), why);
    items.Add(SkuItem(SkuId::SeasonalQuest, 1), why);
    items.Add(SkuItem(SkuId::CollectionMilestoneItem, 3), why);
    items.Add(SkuItem(SkuId::DesignPoint, 20), why);
    const SkuBundle letter{SkuItem(SkuId::WeeklyBonusLetter, SkuItem::UndefinedAmount)};
    items.Add(letter.Filtered(), why);
    EXPECT_TRUE(AM::Get<DailyBonusFeature>().TryGetCampaign()->TryCollectReward(nullptr));
    auto& rush = AM::Get<LevelRushFeature>();
    rush.TryStartCampaign();
    // If no campaign could be started, nothing is added here, and the check for "nothing" reports
    // it later.
    if (rush.ActiveCampaign()) rush.ActiveCampaign()->AddProgress(2, nullptr);
    auto& words = AM::Get<WordleFeature>();
    // Puzzles of past days, from yesterday back to three days ago.
    for (int day = 1; day <= 3; ++day) {
        for (const WordleItemPtr& word : words.GetWordlesByDate(engine::utcNow().addDays(-day)))
            words.CompleteWordleLevel(*word, true, nullptr, true, false);
    }
}

}  // namespace

// One start at which nobody knows what runs, or which day it is, takes nothing that the player has collected.
TEST(KeptProgress, AWrongStartTakesNothing) {
    const TemporaryFolder folder;
    // The events in Tags must have a state at this date, so another date may need another list.
    DateTime now(2026, 12, 11, 18);
    std::map<std::string, std::string> before;
    for (const char* start : {"first", "second"}) {
        SCOPED_TRACE(start);
        RunningGame game(folder);
        game.session.clock().setUtcNow(now);
        ASSERT_TRUE(game.visitFarm(60));
        game.closeWindows();
        // The first start only reaches the level and closes; collecting is left to the second.
        if (start[0] == 'f') continue;
        collect(game);
        game.hand.wait(1);
        ASSERT_TRUE(AM::Get<Marrowtap::SaveManager>().SaveNow());
        before = savedStates();
    }
    // Without this, a feature that never had a state would pass every comparison below.
    for (const auto& [tag, state] : before) EXPECT_NE(state, "nothing") << tag;

    // What else happens in the wrong start, apart from the shifted clock.
    enum Then { None, IsOffline, IsPutRight };
    struct WrongStart {
        const char* name;
        double days;
        Then then;
    };
    // All cases run one after another on the same folder and are measured against the same states,
    // so whatever one of them spoils stays visible in those after it.
    for (const WrongStart& wrong : {WrongStart{"new version without a network", 0, IsOffline},
                                    {"a day ahead", 1, None},
                                    {"a week ahead", 8, None},
                                    {"a week ahead, until he notices", 8, IsPutRight},
                                    {"a month ahead", 35, None},
                                    {"a year ahead", 400, None},
                                    {"a day behind", -1, None},
                                    {"a month behind", -40, None},
                                    {"a year behind", -400, None}}) {
        SCOPED_TRACE(wrong.name);
        {
            RunningGame game(folder);
            game.session.clock().setUtcNow(now + TimeSpan::fromDays(wrong.days));
            // The game can't ask anyone what is running, and its new version gives it a reason to
            // doubt what it knew.
            if (wrong.then == IsOffline) {
                platform::Services::current().device.version = "1.2.0";
                platform::Services::current().reachability = [] { return platform::Reachability::None; };
            }
            ASSERT_TRUE(game.visitFarm(60));
            game.closeWindows();
            if (wrong.then == IsPutRight) {
                // The clock jumps back while the game is running, which then has ten seconds to
                // react.
                game.session.clock().setUtcNow(now);
                game.hand.wait(10);
            }
        }
        RunningGame game(folder);
        // Right starts move on by five minutes each, so nine of them go from 18:00 to 18:45 and no
        // event changes its day meanwhile.
        now = now + TimeSpan::fromMinutes(5);
        game.session.clock().setUtcNow(now);
        // The same version as in the offline case, so that the right start after it isn't one more
        // change of version.
        platform::Services::current().device.version = "1.2.0";
        ASSERT_TRUE(game.visitFarm(60));
        const auto after = savedStates();
        for (const char* tag : Tags) EXPECT_EQ(after.at(tag), before.at(tag)) << tag;
    }
}
