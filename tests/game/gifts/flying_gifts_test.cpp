/*
 * Checks the gifts that fly by in levels or open on the farm, and what they pay for watching a
 * video or installing an app. The tests change or ship config sections before the game starts,
 * then tap through the offer and compare the player's coins before and after. Where an app or an
 * address matters, the platform's desktop is replaced by one that the test steers, so that an
 * installation is just a flag. Payment is also checked for what must not happen: twice for one
 * app, or for an offer that was closed.
 */
#include <gtest/gtest.h>

#include "ads/api/ads_feature.h"
#include "core/api/application_messages.h"
#include "features/api/config_accessors.h"
#include "game/gifts/support.h"
#include "gifts/flying/gift_popups.h"
#include "platform/services.h"

namespace Kestrova::Tillwick {
namespace {

using engine::Json;
using engine::TimeSpan;

// Keeps the game running until a rewarded video can be shown, and gives false if that doesn't
// happen. The tests wait for it first, as the gifts depend on a video being available.
bool HasVideo(RunningGame& game) {
    return game.session.runUntil([] { return AM::Get<IAdsFeature>().CanShowRewardedVideo("Test"); });
}

TEST(FlyingGifts, ABalloonPaysForAVideoAndTheThirdGiftIsALargerOne) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    for (int balloon = 1; balloon <= 2; ++balloon) {
        // The two balloons are looked for in two neighbouring levels, the second and the third
        // after levelsUntil.
        ASSERT_TRUE(beginLevel(game, levelsUntil("inGameRVGift") + 1 + balloon));
        ASSERT_TRUE(HasVideo(game));
        game.hand.wait(20);
        ASSERT_TRUE(Hand::sees("FlyingGift/Balloon")) << balloon;
        Hand::savePicture("balloon_" + std::to_string(balloon));
        const std::int64_t coins = game.player().Coins();
        game.hand.tap("FlyingGift/Balloon");
        game.hand.wait(0.2);
        Hand::savePicture("balloon_bursts");
        watchAd(game);
        EXPECT_EQ(game.player().Coins(), coins + 15);
        Hand::savePicture("balloon_paid");
        EXPECT_FALSE(Hand::sees("FlyingGift/Balloon"));
        // Lets the pause between two gifts go by. After the second balloon no new level is begun,
        // so the larger gift has to come in this one.
        game.pass(TimeSpan::fromMinutes(11));
    }
    // It comes in the same level, in a window, when the player pauses, and can't be closed at once.
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("DoubleGift/Watch"); }));
    EXPECT_FALSE(Hand::sees("DoubleGift/CloseButton"));
    game.hand.wait(3.5);
    EXPECT_TRUE(Hand::sees("DoubleGift/CloseButton"));
    Hand::savePicture("double_gift");
    const std::int64_t coins = game.player().Coins(), hammers = game.player().UserInventory()[SkuId::Hammer];
    game.hand.tap("DoubleGift/Watch");
    watchAd(game);
    EXPECT_EQ(game.player().Coins(), coins + 25);
    EXPECT_EQ(game.player().UserInventory()[SkuId::Hammer], hammers + 1);
    // Once the larger gift is paid, the item with id 1 is active again: the row starts over with
    // the small one.
    EXPECT_EQ(AM::Get<InGameRVGiftFeature>().ActiveCampaign()->ActiveItem->Id, 1);
}

TEST(FlyingGifts, TheLargerOneComesOnTheFarmToo) {
    const TemporaryFolder folder;
    std::string section = engine::files::readAll(engine::inSource("content/config/inGameRVGift.json"));
    // Without the item that pays 15, the larger one is the first in the row and no balloons have
    // to be played before it. The text has to match the file exactly, including the comma that
    // would otherwise be left behind.
    section = engine::replaceAll(std::move(section),
                                 R"({"id": 1, "c": 2, "r": [{"ecpm": 0, "rw": {"skus": [1, 15]}}]},)", "");
    shipSection(folder, "inGameRVGift.json", engine::Json::parseWithComments(section));
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(14));
    ASSERT_TRUE(HasVideo(game));
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("DoubleGift/Watch"); }));
    game.hand.wait(3.5);
    Hand::savePicture("double_gift_farm");
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("DoubleGift/Watch");
    watchAd(game);
    EXPECT_EQ(game.player().Coins(), coins + 25);
    game.hand.wait(25);
    EXPECT_TRUE(game.isOnFarm()) << "the next one comes much later";
    Hand::savePicture("double_gift_farm_after");
}

// A device on which the player installs what the game shows him.
struct InstallingDesktop final : platform::IDesktop {
    void moveToBackground() override {}
    void quit() override {}
    void keepAwake(bool) override {}
    // The comma stores the address first and then returns true, so opening succeeds each time.
    bool openAddress(const std::string& address) override { return opened = address, true; }
    void setClipboard(const std::string&) override {}
    bool isAppInstalled(const std::string&) const override { return isInstalled; }
    std::string opened;
    bool isInstalled = false;
};

TEST(FlyingGifts, InstallingAnAppPaysOnceAlsoAfterARestart) {
    Json campaign = Json::parse(
        R"({"id": 5, "sg": "Or", "s": [0], "aLink": "https://store.example/puzzle", "pn": "example.puzzle",
        "adls": 1, "adrs": 10, "sc": 5, "dc": 5, "an": "Puzzle Pond", "r": {"skus": [1, 60]}})");
    // The same campaign is played in two ways: the player comes back to the running game, or the
    // game ends after the tap and the app is there at the next start.
    for (const bool comesBack : {true, false}) {
        SCOPED_TRACE(comesBack);
        const TemporaryFolder folder;
        shipSection(folder, "inGameInstallGift.json",
                    Json(Json::Members{{"sg", 1}, {"c", Json::Array{campaign}}}));
        // Declared outside the block, so that the sum from before the restart can be compared with
        // the one after it.
        std::int64_t coins = 0;
        {
            RunningGame game(folder);
            auto* desktop = new InstallingDesktop;
            // The services own the desktop from here on. The raw pointer is kept only to steer it,
            // and is good as long as this desktop isn't replaced.
            platform::Services::current().desktop.reset(desktop);
            ASSERT_TRUE(game.waitForLevel(1));
            ASSERT_TRUE(beginLevel(game, 5));
            game.hand.wait(4);
            ASSERT_TRUE(Hand::sees("FlyingGift/Balloon"));
            game.hand.tap("FlyingGift/Balloon");
            game.hand.wait(1.5);
            Hand::savePicture("install_gift");
            coins = game.player().Coins();
            game.hand.tap("InstallGift/Install");
            EXPECT_EQ(desktop->opened, "https://store.example/puzzle");
            if (comesBack) {
                // The focus message makes the game look whether the app is there. Without it
                // nothing may be paid; once it is installed, two messages in a row may pay 60 only
                // once.
                Messaging::Messenger::Send(Messaging::OnApplicationFocusMessage(true));
                game.hand.wait(1.5);
                EXPECT_EQ(game.player().Coins(), coins) << "nothing was installed";
                desktop->isInstalled = true;
                for (int i = 0; i < 2; ++i)
                    Messaging::Messenger::Send(Messaging::OnApplicationFocusMessage(true));
                game.hand.wait(2.5);
                EXPECT_EQ(game.player().Coins(), coins + 60);
                EXPECT_FALSE(Hand::sees("InstallGift/Install"));
                // Leaves the game and its folder behind, as the restart below belongs to the other
                // case.
                continue;
            }
        }
        RunningGame game(folder);
        auto* desktop = new InstallingDesktop;
        // Set before the services get the desktop, so the game never sees it without the app.
        // Neither a tap nor a focus message follows: the payment has to come from what the first
        // run saved.
        desktop->isInstalled = true;
        platform::Services::current().desktop.reset(desktop);
        // The new start may lead into a level or to the farm, and either will do.
        ASSERT_TRUE(game.session.runUntil([&] { return game.level() || game.isOnFarm(); }));
        game.hand.wait(5);
        EXPECT_EQ(game.player().Coins(), coins + 60);
    }
}

TEST(InsteadOfVideos, AnAppPaysWhatTheVideoWouldHaveAndMore) {
    const TemporaryFolder folder;
    // The iid 7 here is the id of the message in the section shipped next; the two have to agree
    // for the offer to find its window. The reward of 50 is what the sum below expects.
    shipSection(folder, "lowEcpmRV.json", Json::parse(R"({"sg": 1, "c": [{"id": 1, "sg": "Or", "s": [0],
        "ecpm": 1000, "lcap": 2, "iawi": [{"iid": 7, "ugla": true, "r": {"skus": [1, 50]}}]}]})"));
    shipSection(folder, "inapps.json", Json::parse(R"({"sg": 1, "c": [{"id": 7, "sg": "Or", "s": [0], "a": 13,
        "img": "https://assets.tillwick.invalid/messages/gift_of_the_month.png",
        "a_android": "https://store.example/pond?level={level}"}]})"));
    RunningGame game(folder);
    auto* desktop = new InstallingDesktop;
    platform::Services::current().desktop.reset(desktop);
    ASSERT_TRUE(game.visitFarm(20));
    ASSERT_TRUE(HasVideo(game));
    game.hand.tap("Coins/More");
    game.hand.wait(1.5);
    std::int64_t coins = game.player().Coins();
    for (const bool isFollowed : {true, false}) {
        SCOPED_TRACE(isFollowed);
        game.hand.tap("VideoBundle/Watch");
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("InAppMessage/Go"); }));
        game.hand.wait(0.5);
        game.hand.tap(isFollowed ? "InAppMessage/Go" : "InAppMessage/CloseButton");
        game.hand.wait(1);
        EXPECT_EQ(Hand::sees("Gift/Skip"), isFollowed);
        game.hand.wait(6);
        // The sum runs on through both turns. Following the offer adds 50 and the amount a store
        // video pays, which is read from the config so that a change there doesn't break the test;
        // closing it must leave the sum as it was.
        if (isFollowed) coins += 50 + GetAmountOfCoinsForStoreAds(AM::Get<IConfiguration>());
        EXPECT_EQ(game.player().Coins(), coins);
    }
    // The placeholder in the address has been filled with 20, the level at which the farm was
    // visited. The second turn closes the message, so the address from the first is still the last
    // one opened.
    EXPECT_EQ(desktop->opened, "https://store.example/pond?level=20");
}

}  // namespace
}  // namespace Kestrova::Tillwick
