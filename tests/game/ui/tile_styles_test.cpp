/*
 * Buys and uses tile styles in the running game, by pressing the popup's buttons and watching the
 * player's coins and the selected tile. Both tests first give the player coins, since what can be
 * bought depends on them: 700 last for one tile but not for the next, while 9000 leave enough for
 * another.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "game/running_game.h"
#include "level/tile_image_view.h"
#include "player/api/player_inventory.h"
#include "puzzle/api/tiles.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "ui/tiles/tiles_style_popup.h"

using namespace Kestrova;
using Marrowtap::PopupID;
using Tillwick::AM;

namespace {

// In the running game, with its pictures from the content server.
TEST(TileStyles, AreBoughtAndThenUsed) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    game.player().UserInventory().Add(SkuItem(SkuId::Coins, 700), {"Gift", "Test"}, 0);
    const std::int64_t coins = game.player().Coins();
    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    auto& tiles = AM::Get<Tillwick::ITileFeature>();
    popups.Show(PopupID::tiles_style_popup);
    game.hand.wait(1);
    auto* popup = dynamic_cast<TillwickShared::UI::TilesStylePopup*>(popups.ActivePopup());
    ASSERT_TRUE(popup);
    const auto& items = popup->TileItems();
    // A cost below zero marks a tile that isn't for sale, and the popup doesn't list it.
    const auto canBeHad = [](const Tillwick::TileInfo& tile) { return tile.Cost() >= 0; };
    ASSERT_EQ(std::ssize(items), std::ranges::count_if(tiles.Tiles(), canBeHad)) << "the others are won";
    const std::string dearest = "tile_" + std::to_string(tiles.Tiles().back().Id());
    // The pictures arrive some time after the popup opens, so the test waits until the last item
    // shows its own.
    EXPECT_TRUE(game.session.runUntil([&] {
        const auto* tile = items.back()->node().getInChildren<Tillwick::Presentation::TileImageView>();
        return tile->Image()->spriteName().find(dearest) != std::string::npos;
    }));
    game.hand.savePicture("popup_tiles_style");

    const auto press = [&](std::size_t item) {
        items[item]->node().getInChildren<engine::Button>()->press();
        game.hand.wait(0.2);
    };
    press(0);
    EXPECT_EQ(tiles.SelectedTile().Id(), 0) << "it is in use already";
    // The first press only buys: the coins go down by the tile's cost, but tile 0 stays in use.
    // Another press on the same item selects it.
    press(1);
    EXPECT_EQ(game.player().Coins(), coins - tiles.GetTileByID(1).Cost());
    EXPECT_TRUE(tiles.IsTileAvailable(1));
    EXPECT_EQ(tiles.SelectedTile().Id(), 0);
    press(2);
    EXPECT_FALSE(tiles.IsTileAvailable(2)) << "the coins don't last for another one";
    press(1);
    EXPECT_EQ(tiles.SelectedTile().Id(), 1);
    game.hand.wait(0.5);
    game.hand.savePicture("popup_tiles_style_used");
    popups.ForceCloseAllPopups();
    game.hand.wait(1);
    game.hand.savePicture("level_honey_tiles");
}

// A price lies under the button "Later", which closes the window of the new tile.
TEST(TileStyles, WhoTapsLaterTwiceBuysNoOther) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    game.player().UserInventory().Add(SkuItem(SkuId::Coins, 9000), {"Gift", "Test"}, 0);
    AM::Get<Marrowtap::IPopupManager>().Show(PopupID::tiles_style_popup);
    game.hand.wait(1);
    game.hand.press({0, -500});
    game.hand.moveTo({0, -250}, 0.5);
    // Holding still before letting go keeps the list from gliding on, so the price lies where the
    // tap below expects it.
    game.hand.wait(0.3);
    game.hand.release();
    game.hand.wait(0.5);
    const std::int64_t coins = game.player().Coins();
    game.hand.tap({-194, 118});
    game.hand.wait(1);
    game.hand.savePicture("popup_new_tile_over_prices");
    const std::int64_t left = game.player().Coins();
    ASSERT_LT(left, coins);
    // The place is fixed now, so later taps hit the same spot even when the button has gone.
    const Hand::Place later("NewTile/Ok");
    game.hand.tap(later);
    game.hand.wait(0.25);
    // Comes 0.25 s after the first tap and must not reach the price below. Half a second later the
    // same tap does buy.
    game.hand.tap(later);
    game.hand.wait(0.5);
    EXPECT_EQ(game.player().Coins(), left);
    game.hand.tap(later);
    game.hand.wait(0.5);
    EXPECT_LT(game.player().Coins(), left) << "now he means it";
}

}  // namespace
