/*
 * Drives the mailbox's look chooser through a running game and checks that looks paid with coins
 * raise the design points, that a gift arrives along the way, and that the look already in place
 * is marked differently. A first game only prepares the save, and a second one in the same folder
 * goes on from it. ChooseLook does the buying, and it returns only when nothing is open above the
 * farm, so calls can follow each other.
 */
#include <gtest/gtest.h>

#include "game/gifts/support.h"
#include "rewards/points/design_points_feature.h"

namespace Kestrova::Tillwick {
namespace {

// Puts another mailbox there, and pays for it with coins.
void ChooseLook(RunningGame& game, std::size_t place, const std::string& picture) {
    auto* farm = Vistas::VistasSwitchController::ActiveFarm();
    farm->ShowChoices(
        farm->TaskGroupsC().Share(farm->TaskGroupsC().GetTask("FarmEntrance", "ReplaceMailbox")),
        Vistas::ChoiceSelectionMode::Change);
    game.hand.wait(2);
    Hand::find("Cards").getAllInChildren<engine::Button>()[place]->press();
    game.hand.wait(0.5);
    Hand::savePicture(picture);
    game.hand.tap("Choices/Ok");
    game.hand.wait(0.7);
    // The pay window is optional here, so a look that asks for nothing passes as well.
    if (Hand::sees("CoinsOrVideo/Pay")) game.hand.tap("CoinsOrVideo/Pay");
    game.hand.wait(0.7);
    Hand::savePicture(picture + "_paid");
    game.session.runUntil([&] { return game.isOnFarm(); });
}

TEST(DesignPoints, LooksThatCostCoinsFillTheBar) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(20));
        Vistas::VistasSwitchController::ActiveFarm()->CheatTaskBatchedChanged(111, true);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(20));
    game.player().UserInventory().Add({SkuId::Coins, 1000}, {"Test", "Test"});
    const auto points = [] { return AM::Get<DesignPointsFeature>().DesignPointsCount(); };
    const auto fireworks = [&] { return game.player().UserInventory().GetSkuAmount(SkuId::Fireworks); };
    const std::int64_t before = fireworks();
    ChooseLook(game, 1, "design_first");
    EXPECT_EQ(points(), 15);
    ChooseLook(game, 2, "design_second");
    // The second look adds 20 to the first 15; the count isn't lowered when the gift is handed
    // out.
    EXPECT_EQ(points(), 35);
    EXPECT_EQ(fireworks(), before + 1) << "the first gift of the bar";
    // Holds only if both looks together cost more than he owned before the 1000 were added.
    EXPECT_LT(game.player().Coins(), 1000);

    // The look that the thing has already brings nothing, and the bar says so.
    auto* farm = Vistas::VistasSwitchController::ActiveFarm();
    Vistas::TaskInfo& mailbox = *farm->TaskGroupsC().GetTask("FarmEntrance", "ReplaceMailbox");
    mailbox.choicesList[0][2].changeCoinCost = 0;
    farm->ShowChoices(farm->TaskGroupsC().Share(&mailbox), Vistas::ChoiceSelectionMode::Change);
    game.hand.wait(2);
    for (const std::size_t place : {2u, 0u}) {
        Hand::find("Cards").getAllInChildren<engine::Button>()[place]->press();
        game.hand.wait(0.5);
        Hand::savePicture("design_free_" + std::to_string(place));
        // Place 2 is the look bought last, so its sign carries a material; at place 0 it has none.
        EXPECT_EQ(Hand::find("DesignPoints/Sign").get<engine::Image>()->material() != nullptr, place == 2);
    }
}

}  // namespace
}  // namespace Kestrova::Tillwick
