/*
 * Sets the clock to chosen dates, grants exclusive items and checks what the player then sees and
 * is paid. The date decides the collection: in December its items stand on the farm, in March they
 * are dolls in a separate room. Where a test starts another game on the same folder, it checks
 * what the earlier one left there. The last test runs no game and goes through the config for
 * twelve months.
 */
#include "seasonal/exclusive/exclusive_items_feature.h"

#include <gtest/gtest.h>

#include "game/seasonal/support.h"
#include "platform/world/recurring.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;

// The bundle names just the default id, yet the same call brings the Snowman in December and
// DollRosa in March. Which item it becomes is not up to the caller.
void Give(RunningGame& game) {
    const SkuBundle reward =
        SkuBundle(SkuItem(SkuId::ExclusiveItem, ExclusiveItemsFeature::DEFAULT_EXCLUSIVE_ITEM_ID));
    game.player().UserInventory().Add(reward.Filtered(), {"test", "test"});
}

TEST(ExclusiveItems, StandOnTheFarmAndFullSetsPay) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 10, 8));
        ASSERT_TRUE(game.visitFarm(levelsUntil("exclusiveItems")));
        const auto& feature = AM::Get<ExclusiveItemsFeature>();
        // This has to hold before the next line, which dereferences the collection without a check
        // of its own.
        ASSERT_EQ(feature.GetValidExclusiveItems(), std::vector<std::string>{"ExclusiveItemChristmas"});
        const ExclusiveItemCollection& collection = *feature.GetExclusiveCollection("ExclusiveItemChristmas");
        // Taken before the first gift, so that the payments below can be checked as differences,
        // whatever the player owned at the start.
        const std::int64_t coins = game.player().Coins();

        Give(game);
        game.hand.wait(1);
        Hand::savePicture("exclusive_rolls");
        game.hand.wait(5);
        Hand::savePicture("exclusive_first");
        EXPECT_TRUE(Hand::sees("Snowman/There/Look"));
        EXPECT_FALSE(Hand::sees("FirTree/There/Look"));
        // With these two there are three items, which fill the first set.
        Give(game);
        Give(game);
        EXPECT_EQ(collection.ProgressInt(), 3);
        game.hand.wait(10);
        Hand::savePicture("exclusive_set");
        EXPECT_TRUE(Hand::sees("Lantern/There/Look"));
        EXPECT_EQ(game.player().Coins(), coins + 50) << "a full set";
        CloseGreetings(game);

        game.hand.tap("Board");
        game.hand.wait(0.7);
        Hand::savePicture("exclusive_panel");
        game.hand.tap("ExclusivePanel/MainReward");
        game.hand.wait(0.5);
        Hand::savePicture("exclusive_prize");
        game.hand.tap({0, 0});
        game.hand.wait(0.5);
        game.hand.tap("Board");  // the panel lies over it
        game.hand.pressBack();
        game.hand.wait(1);
        EXPECT_FALSE(Hand::sees("ExclusivePanel/CloseButton"));
        EXPECT_TRUE(game.isOnFarm()) << "and nobody asks whether he wants to leave";

        // Items four to six fill the second set and with it the collection. Two sets at 50 and 200
        // for the whole make 300 coins above the start.
        for (int i = 0; i < 3; ++i) Give(game);
        EXPECT_TRUE(collection.IsCompleted());
        const std::int64_t full = game.player().Coins();
        EXPECT_EQ(full, coins + 50 + 50 + 200);
        // A seventh gift finds nothing left to add and turns into 300 coins.
        Give(game);
        EXPECT_EQ(game.player().Coins(), full + 300) << "there is none left";
    }
    // The first game has ended with its block, so an item seen here comes from what was kept in
    // the folder.
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm() && Hand::sees("Sleigh/There/Look"); }));
    // The Sleigh was seen just before this, so its absence afterwards comes from the days that
    // passed and not from a failed load.
    game.pass(engine::TimeSpan::fromDays(40));
    game.hand.wait(6);
    EXPECT_FALSE(Hand::sees("Sleigh/There/Look")) << "the time is over";
}

// They lie apart from where he works, so the camera leads there, but not again and again.
TEST(ExclusiveItems, AreShownAtTheFirstStartOfADay) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        game.session.clock().setUtcNow(DateTime(2026, 12, 10, 8));
        ASSERT_TRUE(game.visitFarm(levelsUntil("exclusiveItems")));
        // Both starts below build on this save, in which the player has come far enough for the
        // items.
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    // The order matters: the first start has to lead the camera there and leave a record of it, so
    // that the second one stays away.
    for (const bool isFirst : {true, false}) {
        RunningGame game(folder);
        game.arriveOnFarm();
        game.hand.wait(4);
        Hand::savePicture(isFirst ? "exclusive_first_start" : "exclusive_next_start");
        // Only x and y count, since a camera keeps its distance in depth from what it shows. Less
        // than half a unit away is taken as being there.
        const engine::Vec3 way =
            engine::Camera::main()->node().position() - Hand::find("ChristmasView").position();
        EXPECT_EQ(way.xy().length() < 0.5f, isFirst);
    }
}

// Dolls have a room of their own: a new one is seen there, and the way back leads to the farm.
TEST(ExclusiveItems, DollsLiveInTheirOwnRoom) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2027, 3, 5, 8));
    ASSERT_TRUE(game.visitFarm(levelsUntil("exclusiveItems")));
    Give(game);
    // The mode alone would not do: the room can be open before the new doll stands in it.
    ASSERT_TRUE(game.session.runUntil([] {
        return AM::Get<IGameManager>().CurrentGameMode() == GameMode::SeasonRoom &&
               Hand::sees("DollRosa/There/Look");
    }));
    game.hand.wait(3);
    Hand::savePicture("dolls_first");
    EXPECT_FALSE(Hand::sees("DollHazel/There/Look"));
    for (int i = 0; i < 2; ++i) Give(game);
    ASSERT_TRUE(game.session.runUntil([&] { return Hand::sees("DollIvy/There/Look"); }));
    game.hand.wait(3);
    Hand::savePicture("dolls_set");
    game.hand.tap("LeaveRoom/Leave");
    game.hand.wait(6);
    CloseGreetings(game);
    Hand::savePicture("dolls_farm");
    EXPECT_TRUE(game.isOnFarm());
}

// Each month has a collection of which something can be won.
TEST(ExclusiveItems, CanBeWonAllYear) {
    const engine::Json section = engine::Json::parseWithComments(
        engine::files::readAll(engine::inSource("content/config/exclusiveItems.json")));
    for (int month = 1; month <= 12; ++month) {
        // The tenth at eight in the morning stands for the whole month.
        const DateTime now(2027, month, 10, 8);
        const std::int64_t seconds = now.toUnixSeconds();
        const engine::Json dated = platform::Recurring::dated(section, now);
        // The start belongs to the time of a collection and the end does not, so one may begin in
        // the very second in which another ends.
        EXPECT_TRUE(std::ranges::any_of(dated["c"].elements(), [&](const engine::Json& collection) {
            return collection["st"].integer() <= seconds && seconds < collection["edp"].integer();
        })) << month;
    }
}

}  // namespace
}  // namespace Kestrova::Tillwick
