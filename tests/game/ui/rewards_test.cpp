/*
 * Checks how won items travel from the reward popup to the place that counts them, along with the
 * targets, the grid and the burst of icons. The fixture starts the screens and sets up a canvas,
 * on which Make hangs copies of templates. Purse receives flights and writes down their starts and
 * landings. The last test runs the whole game, where the number on show has to agree with the
 * coins the player really holds.
 */
#include <gtest/gtest.h>

#include "app/types.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "game/running_game.h"
#include "player/api/player_inventory.h"
#include "ui/api/non_blocking_reward.h"
#include "ui/api/popup_id.h"
#include "ui/api/reward_grids.h"
#include "ui/support.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using namespace Kestrova::Tillwick;
using namespace Kestrova::Tillwick::Presentation;
using engine::Node;
using Marrowtap::PopupID;

namespace {

using Lines = std::vector<std::string>;

class Rewards : public testing::Test, protected Screens {
protected:
    // The canvas member is initialised before this body, so its node exists already when Begin
    // runs.
    Rewards() : Screens(registerGameTypes) {
        Begin();
        canvas.add<engine::Canvas>().setMode(engine::CanvasMode::Overlay);
    }
    // The template must exist, as the result of the search is used without a check.
    Node& Make(const std::string& name) { return engine::instantiate(*engine::findTemplate(name), &canvas); }

    Node& canvas = Node::create("Canvas");
};

// Writes down what a flight tells.
struct Purse final : engine::Referable, ISKUFlyTargetUI {
    // Keeps a reference to the node, which therefore has to outlive the purse.
    explicit Purse(Node& node) : node(node) {}
    Node* TargetPoint() override { return &node; }
    void FlyStarted(const SkuItem& item) override { steps.push_back("comes " + engine::enumName(item.Sku)); }
    void OnReached(const SkuItem& item) override { steps.push_back("has " + engine::enumName(item.Sku)); }
    Node& node;
    Lines steps;
};

TEST_F(Rewards, FlyToWhoeverReceivesThemAndClose) {
    Node& corner = Node::create("Corner", &canvas);
    corner.add<engine::RectTransform>().setAnchoredPosition({-400, 850});
    Purse purse(corner);
    NonBlockingRewardPopupInData data;
    data.Bundle = {SkuItem(SkuId::Coins, 50), SkuItem(SkuId::Hammer, 1), SkuItem(SkuId::Shovel, 3)};
    for (const SkuId sku : {SkuId::Coins, SkuId::Hammer, SkuId::Shovel})
        data.OverrideTargets.push_back({sku, &purse});
    popups->Show(PopupID::non_blocking_reward_popup, data);
    hand.wait(0.6);
    hand.savePicture("reward_shown");
    // The flights don't start in the order of the bundle, which names Coins, Hammer and Shovel.
    EXPECT_EQ(purse.steps, (Lines{"comes Shovel", "comes Coins", "comes Hammer"}));
    hand.wait(0.45);
    hand.savePicture("reward_flying");
    hand.wait(0.7);
    // Three starts and three landings make six lines. Hammer started last and lands last.
    EXPECT_EQ(purse.steps.size(), 6u);
    EXPECT_EQ(purse.steps.back(), "has Hammer");
    hand.wait(0.8);
    EXPECT_FALSE(popups->HasActivePopups());
    // With an empty bundle the popup has to go away by itself, and without a complaint.
    popups->Show(PopupID::non_blocking_reward_popup, NonBlockingRewardPopupInData());
    hand.wait(1);
    EXPECT_FALSE(popups->HasActivePopups()) << "nothing was to be shown";
    EXPECT_EQ(complaints, Lines());
}

// As when the player closes a window while its coins are still on their way, or before they start.
TEST_F(Rewards, DoWithoutAWindowThatHasClosed) {
    Node& corner = Node::create("Corner", &canvas);
    // With 0.0 the target is gone before the popup is shown; with 0.6 it goes while the coins are
    // flying, as "comes Coins" without a "has Coins" proves.
    for (const double closesAfter : {0.0, 0.6}) {
        SCOPED_TRACE(closesAfter);
        auto purse = std::make_unique<Purse>(corner);
        NonBlockingRewardPopupInData data;
        data.Bundle = SkuItem(SkuId::Coins, 50);
        data.OverrideTargets.push_back({SkuId::Coins, purse.get()});
        // From here on the entry in data names a target that no longer exists, and the popup still
        // has to come to its end.
        if (closesAfter == 0) purse.reset();
        popups->Show(PopupID::non_blocking_reward_popup, data);
        hand.wait(closesAfter);
        EXPECT_TRUE(!purse || purse->steps == Lines{"comes Coins"});
        purse.reset();
        hand.wait(2.5);
        EXPECT_FALSE(popups->HasActivePopups());
    }
    EXPECT_EQ(complaints, Lines());
}

TEST_F(Rewards, HaveOneTargetOfAKind) {
    Node& first = Make("coin_target");
    Node& second = Make("coin_target");
    // A second active target for the same kind draws a complaint and doesn't take the place of the
    // first.
    EXPECT_EQ(TakeComplaints().size(), 1u);
    EXPECT_EQ(SKUFlyTargetUI::TryGetTarget(SkuId::Coins), first.get<SKUFlyTargetUI>());
    second.setActive(false);
    EXPECT_EQ(SKUFlyTargetUI::TryGetTarget(SkuId::Coins), first.get<SKUFlyTargetUI>());
    // Nobody steps in for the destroyed target, because the second one is inactive. It becomes the
    // target when it is switched on again.
    first.destroy();
    EXPECT_EQ(SKUFlyTargetUI::TryGetTarget(SkuId::Coins), nullptr);
    second.setActive(true);
    EXPECT_EQ(SKUFlyTargetUI::TryGetTarget(SkuId::Coins), second.get<SKUFlyTargetUI>());
}

TEST_F(Rewards, FillTheirGridInOrder) {
    auto& grid = *Make("reward_cells").get<CustomGrid>();
    // The grid has two cells, "A" and "B", filled in that order. A third item is refused until
    // Clear has made room.
    for (int i = 0; i < 2; ++i) {
        Node& item = Node::create("Item");
        EXPECT_TRUE(grid.Add(&item));
        EXPECT_EQ(item.parent()->name(), i == 0 ? "A" : "B");
    }
    EXPECT_FALSE(grid.Add(&Node::create("Item")));
    EXPECT_FALSE(grid.Add(nullptr));
    grid.Clear();
    EXPECT_TRUE(grid.Add(&Node::create("Item")));
    // Two lines in all: the items that fit, and the one added after Clear, cause no complaint.
    EXPECT_EQ(TakeComplaints(),
              (Lines{"CustomGrid: cannot add more than 2 items!", "CustomGrid: cannot add null item!"}));
}

TEST_F(Rewards, BurstIntoIconsThatFlyOneByOne) {
    Node& node = Make("burst");
    auto& burst = *node.get<DefaultFlySystem>();
    Node& icons = *node.find("Icons");
    burst.Setup(10);
    // Setup sets the number of icons anew and doesn't add to it: 4 gives four icons, and 10 gives
    // five, not ten.
    burst.Setup(4);
    EXPECT_EQ(icons.childCount(), 4);
    burst.Setup(10);
    ASSERT_EQ(icons.childCount(), 5);
    burst.Play();
    hand.wait(0.35);
    const float first = icons.find("ItemToMove_0")->position().y,
                last = icons.find("ItemToMove_4")->position().y;
    // The icons set out one after another, so on the way the first is more than 20 higher than the
    // last. In the end the last one reaches "End" too.
    EXPECT_GT(first, last + 20);
    hand.wait(1);
    EXPECT_NEAR(icons.find("ItemToMove_4")->position().y, node.find("End")->position().y, 1);
}

// The balance begins without the reward, which the player has already.
TEST(RewardsInTheGame, CountUpWhereTheyLand) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    // The template of the counter lies in the tests' content, so that folder has to be among the
    // paths before it is looked for.
    engine::Paths::current().shipped.push_back(engine::inSource("tests/ui/content"));
    game.player().UserInventory().Add(SkuItem(SkuId::Coins, 150), {"Gift", "Test"}, 0);
    Node& counter = engine::instantiate(*engine::findTemplate("coin_target"));
    auto& target = *counter.get<SKUFlyTargetUI>();
    const SkuItem reward(SkuId::Coins, 50), together(SkuId::Coins, 20);
    const std::int64_t held = game.player().Coins();
    target.FlyStarted(reward);
    target.FlyStarted(together);
    target.OnReached(reward);
    // While 50 and 20 are on their way, the counter stands 70 below what the player holds. A
    // landing doesn't make the number jump: right after the first it is unchanged, and 1.2 s after
    // the second it has reached the full amount.
    EXPECT_EQ(counter.get<engine::Text>()->text(), std::to_string(held - 70));
    target.OnReached(together);
    game.hand.wait(1.2);
    EXPECT_EQ(counter.get<engine::Text>()->text(), std::to_string(held));

    // Another one is won while the first is being made ready, and a third when both have just landed.
    const auto& popups = AM::Get<Marrowtap::IPopupManager>();
    // Looks the popup up anew at each call, as it isn't loaded at first and the result is null
    // until then.
    const auto popup = [&] { return popups.GetPopupByIdIfLoaded(PopupID::non_blocking_reward_popup); };
    FlyReward(reward);
    FlyReward(reward);
    EXPECT_TRUE(game.session.runUntil([&] { return popup() && popup()->IsInProcessOfHiding(); }));
    // Both rewards of 50 have landed, so nothing is left on its way although the popup is still
    // leaving.
    EXPECT_EQ(RewardOnItsWay::Amount(SkuId::Coins), 0);
    // Comes while the popup is leaving. It must be shown again for this reward, and the 50 on
    // their way are those of the third alone.
    FlyReward(reward);
    game.hand.wait(0.5);
    EXPECT_TRUE(popups.HasActivePopup(PopupID::non_blocking_reward_popup));
    EXPECT_EQ(RewardOnItsWay::Amount(SkuId::Coins), 50);
}

}  // namespace
