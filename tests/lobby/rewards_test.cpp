#include <gtest/gtest.h>

#include <algorithm>

#include "level/word_game_result.h"
#include "lobby/lobby_world.h"
#include "lobby/popups/end_level_celebration_popup.h"
#include "lobby/popups/gift_cards.h"
#include "rewards/api/level_features.h"
#include "rewards/api/location_reward.h"
#include "store/api/vip_benefits.h"
#include "ui/api/actions.h"
#include "ui/api/popup_id.h"
#include "vistas/ui/vistas_hud.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;

namespace {

struct LocationRewards final : engine::Object, ILocationRewardFeature {
    std::optional<SkuBundle> TryGetRewardBundle(const std::string&) override { return reward; }
    void Owe(const std::string& locationId) override { owed.push_back(locationId); }
    std::vector<std::string> OwedLocations() const override { return owed; }
    std::optional<SkuBundle> OwedReward(const std::string& locationId) const override {
        // A location has a reward only while it is in the list, so one that was never owed gives
        // nothing.
        return std::ranges::count(owed, locationId) ? std::optional(reward) : std::nullopt;
    }
    std::optional<SkuBundle> Pay(const std::string& locationId, const Tracking::FunnelPtr&) override {
        // std::erase removes every entry with this id and returns how many there were. A second
        // Pay for the same location finds none and adds nothing to the inventory.
        if (!std::erase(owed, locationId)) return std::nullopt;
        AM::Get<Player>().UserInventory().Add(reward, {"test", "test"});
        return reward;
    }
    const SkuBundle reward{{SkuId::Coins, 50}, {SkuId::Hammer, 1}, {SkuId::Fireworks, 2}};
    std::vector<std::string> owed;
};

TEST(LobbyRewards, ARestoredLocationPaysOnceItsRewardIsCollected) {
    const TemporaryFolder folder;
    // Declared before the world, so it is destroyed after it and outlives whatever still refers to
    // it.
    LocationRewards rewards;
    LobbyWorld world(folder);
    world.offer<ILocationRewardFeature>(rewards);
    world.game.player.SetLastLevelWon(3);
    world.open();
    const std::int64_t coins = world.game.player.Coins();

    // This location isn't owed, so no popup opens, but the placement still has to come to an end.
    world.placements.Invoke("LocationCompleted", PlacementArgs(std::string("Nowhere")));
    world.hand.wait(1);
    EXPECT_FALSE(world.isOpen(PopupID::location_restored_popup));
    world.settle();

    rewards.Owe("FarmEntrance");
    world.placements.Invoke("LocationCompleted", PlacementArgs(std::string("FarmEntrance")));
    world.hand.wait(1);
    ASSERT_TRUE(world.isOpen(PopupID::location_restored_popup));
    Hand::savePicture("lobby_location_restored");
    // Showing the reward doesn't pay it; the 50 coins arrive with the tap on Collect.
    EXPECT_EQ(world.game.player.Coins(), coins);
    world.hand.tap("LocationRestored/Collect");
    world.hand.wait(1);
    EXPECT_EQ(world.game.player.Coins(), coins + 50);
    ASSERT_TRUE(world.isOpen(PopupID::location_reward_popup));
    Hand::savePicture("lobby_location_reward_1");
    world.hand.wait(3.9);
    Hand::savePicture("lobby_location_reward_2");
    world.hand.wait(1.6);
    Hand::savePicture("lobby_location_reward_3");
    world.settle();
    EXPECT_FALSE(world.popups().HasActivePopups()) << "it closes by itself";

    // What wasn't collected before the game was closed is offered again.
    rewards.Owe("FarmEntrance");
    // No location is named here, so the popup can only come from the list of owed ones. Collecting
    // pays another 50, which makes 100 in all.
    world.placements.Invoke("AppLoaded");
    world.hand.wait(1);
    EXPECT_TRUE(world.isOpen(PopupID::location_restored_popup));
    world.hand.tap("LocationRestored/Collect");
    world.hand.wait(1);
    EXPECT_EQ(world.game.player.Coins(), coins + 100);
}

TEST(LobbyRewards, AGiftIsClaimedAndWhatFollowsComesAfterwards) {
    const TemporaryFolder folder;
    LobbyWorld world(folder);
    world.open();
    int closed = 0;
    // Counts how often the placement that follows the gift runs.
    world.placements["WelcomeBackGiftClosed"].AddListener([&](IUiActionQueue&, PlacementArgs&) { ++closed; });
    const SkuBundle gift{
        {SkuId::Coins, 100}, {SkuId::Shovel, 5}, {SkuId::Hammer, 2}, {SkuId::MagicWand, 1}, {SkuId::Bomb, 3}};
    // The gift is put into the inventory by the test; the action below is invoked for the same
    // bundle.
    world.game.player.UserInventory().Add(gift, {"test", "test"});

    // With an empty bundle no window opens, so the placement for closing it must not run either.
    world.placements.Invoke(std::make_shared<SkuBundleRewardAction>(SkuBundle(), nullptr, nullptr));
    world.settle();
    EXPECT_EQ(closed, 0) << "nothing to show";

    world.placements.Invoke(std::make_shared<SkuBundleRewardAction>(gift, nullptr, nullptr));
    world.hand.wait(1.2);
    ASSERT_TRUE(world.isOpen(PopupID::welcome_back_gift));
    Hand::savePicture("lobby_gift");
    world.hand.tap("Gift/Collect");
    world.hand.wait(0.45);
    Hand::savePicture("lobby_gift_claimed");
    // Once Collect is tapped, the window closes and the following placement runs without another
    // tap.
    world.settle();
    EXPECT_FALSE(world.popups().HasActivePopups());
    EXPECT_EQ(closed, 1);
}

// The first levels lead back to the farm; later the player decides where to go.
TEST(LobbyRewards, AWonLevelLeadsOn) {
    const TemporaryFolder folder;
    LobbyWorld world(folder);
    world.open();
    // These match the result built below: 7 coins and 1 shovel won.
    world.give(SkuId::Coins, 7);
    world.give(SkuId::Shovel, 1);
    // One level on each side of the limit: 3 leads back to the farm by itself, 7 stays in the word
    // game and opens level_complete.
    for (const int level : {3, 7}) {
        // Set anew for each round, because the first one ends in GameMode::Vistas.
        world.manager.mode = GameMode::Word;
        world.game.player.SetLastLevelWon(level);
        TillwickShared::Game::WordGameResult result;
        result.levelConfigId = level;
        // The amount before the level, so the difference to the present amount is the 7 coins won.
        result.orininalCoinsAmount = world.game.player.Coins() - 7;
        result.shovelsReward = 1;
        world.placements.Invoke("LevelCompleted", PlacementArgs(result));
        world.hand.wait(0.6);
        EXPECT_EQ(world.manager.mode, level < 5 ? GameMode::Vistas : GameMode::Word);
        EXPECT_EQ(world.isOpen(PopupID::non_blocking_reward_popup), level < 5);
        if (level < 5) Hand::savePicture("lobby_back_to_farm");
        world.hand.wait(1.2);
        EXPECT_EQ(world.isOpen(PopupID::level_complete), level >= 5);
        // For level 7 the level_complete popup is still open and waits for the player, so only the
        // lower level is left to finish.
        if (level < 5) world.settle();
    }
}

struct Subscription final : engine::Object, IVipBenefitsFeature {
    // Both multipliers double what a level earns.
    float WordGameRewardMultiplier() override { return 2; }
    float BrilliancePointsMultiplier() override { return 2; }
    std::optional<SkuBundle> TryCollectWordGameExtraReward(const SkuBundle&,
                                                           const Tracking::FunnelPtr&) override {
        return {};
    }
};

struct EarnedPoints final : engine::Object, IBrilliancePointsFeature {
    Unseen TakeUnseen() override {
        // Hands over the 5 points and leaves 0, so they are shown once and a second call returns
        // an amount of 0.
        return {SkuBundle{SkuItem(SkuId::Brilliance, std::exchange(unseen, 0))}, nullptr};
    }
    IBrilliancePointsCampaign* CurrentCampaign() override { return nullptr; }
    void DisableLobbyUpdates() override {}
    int unseen = 5;
};

TEST(LobbyRewards, ASubscriberSeesAllThatHasGrownTogether) {
    const TemporaryFolder folder;
    Subscription vip;
    EarnedPoints points;
    LobbyWorld world(folder);
    world.offer<IVipBenefitsFeature>(vip);
    world.offer<IBrilliancePointsFeature>(points);
    world.open();
    world.manager.mode = GameMode::Word;
    world.game.player.SetLastLevelWon(3);
    TillwickShared::Game::WordGameResult result;
    result.levelConfigId = 3;
    // No coins were won in this level; the shovel and the unseen points are what there is to show.
    result.orininalCoinsAmount = world.game.player.Coins();
    result.shovelsReward = 1;
    world.placements.Invoke("LevelCompleted", PlacementArgs(result));
    world.hand.wait(0.6);
    EXPECT_EQ(world.manager.mode, GameMode::Vistas);
    // Zero proves that the lobby asked for the points on its way back to the farm.
    EXPECT_EQ(points.unseen, 0);
}

TEST(LobbyRewards, AClaimedGiftIsCountedBeforeTheNextWindowTellsOfIt) {
    const TemporaryFolder folder;
    LobbyWorld world(folder);
    world.open();
    world.give(SkuId::Coins, 80);
    // Counts the runs of Completion, which tells the caller of Show that the popup is done.
    int ends = 0;
    const auto open = [&] {
        EXPECT_TRUE(world.popups().Show(PopupID::daily, {}, {}, {.Completion = [&] { ++ends; }}));
        world.hand.wait(1);
    };
    open();
    Hand::savePicture("lobby_generic_gift");
    world.hand.tap("GenericGift/Claim");
    world.hand.wait(0.6);
    Hand::savePicture("lobby_generic_gift_claimed");
    // At 0.6 seconds the claimed gift is still being shown; the next window must not come that
    // early.
    EXPECT_FALSE(world.isOpen(PopupID::gift_popup));
    world.hand.wait(1.5);
    ASSERT_TRUE(world.isOpen(PopupID::gift_popup));
    EXPECT_FALSE(world.isOpen(PopupID::daily));
    // The daily popup is gone, but its Completion waits until the window that tells of the gift is
    // closed as well.
    EXPECT_EQ(ends, 0);
    Hand::savePicture("lobby_gift_received");
    world.hand.tap("GiftReceived/Ok");
    world.hand.wait(1);
    EXPECT_EQ(ends, 1);

    open();
    // Closing without a claim brings no second window, so Completion runs right away and ends
    // becomes 2.
    world.hand.tap("GenericGift/CloseButton");
    world.hand.wait(1);
    EXPECT_FALSE(world.popups().HasActivePopups());
    EXPECT_EQ(ends, 2) << "nobody waits for a gift that wasn't opened";
}

TEST(LobbyRewards, ACardShowsWhatItIsTold) {
    const TemporaryFolder folder;
    LobbyWorld world(folder);
    world.open();
    // Showing gets the popup as its base class and fills it in. The cast is to a reference, so a
    // popup of another type would throw instead of being skipped.
    world.popups().Show(PopupID::puzzle, {}, {}, {.Showing = [](Marrowtap::APopup& popup, const std::any&) {
                            dynamic_cast<Presentation::StoryItemPopup&>(popup).SetState(
                                50, engine::Assets::current().find<engine::Sprite>("story/found_bell"),
                                "An old bell, and it still rings.");
                        }});
    world.hand.wait(1);
    Hand::savePicture("lobby_story_item");
    EXPECT_EQ(Hand::find("StoryItem/Amount").get<engine::Text>()->text(), "50");
    // The HUD is hidden while the card is open and has to come back once it is closed.
    EXPECT_FALSE(AM::Scene<Vistas::UIVistasHUD>()->IsShown());
    world.hand.tap("StoryItem/Claim");
    world.hand.wait(1);
    EXPECT_FALSE(world.popups().HasActivePopups());
    EXPECT_TRUE(AM::Scene<Vistas::UIVistasHUD>()->IsShown());
}

TEST(LobbyRewards, ALevelIsCelebrated) {
    const TemporaryFolder folder;
    LobbyWorld world(folder);
    world.open();
    TillwickShared::Game::WordGameResult result;
    result.levelConfigId = 4;
    result.shovelsReward = 2;
    EXPECT_TRUE(world.popups().Show(PopupID::end_level_celebration_popup,
                                    Presentation::EndLevelCelebrationPopupInData{result}));
    world.hand.wait(0.9);
    Hand::savePicture("lobby_celebration");
    // Nothing is tapped: within 3.4 seconds in all the celebration has to close by itself.
    world.hand.wait(2.5);
    EXPECT_FALSE(world.popups().HasActivePopups());
}

}  // namespace
