/*
 * Fills a popup with one item for each tile look and lets the player choose a look or buy it with
 * coins. OnShowing throws the former items away and has FillGrid make new ones from the tile
 * feature. A click on an item changes the selection or tries a trade, then raises
 * UITileButtonClicked. The popup answers this event, and the feature's TilesChanged, by refreshing
 * all items, since a new choice also changes the item chosen before.
 */
#include "ui/tiles/tiles_style_popup.h"

#include <utility>

#include "data/api/configuration.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "level/api/new_tile.h"
#include "lobby/api/in_app_messages.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::TillwickShared::UI {

using Tillwick::AM;
using Tillwick::ITileFeature;
using Tillwick::TileInfo;

namespace {

// None unless it is switched on.
ITileFeature* Tiles() {
    auto* tiles = AM::Find<ITileFeature>();
    return tiles && tiles->IsReady() ? tiles : nullptr;
}

}  // namespace

ENGINE_DESCRIBE(UITileItem) {
    FIELD(_button);
    FIELD(_buttonText);
    FIELD(_nameText);
    FIELD(_empty_image);
    FIELD(_coinIcon);
    FIELD(_tileImage);
}

void UITileItem::created() {
    _button->onClick.subscribe(life(), [this] { OnButton(); });
}

void UITileItem::SetupItem(const TileInfo& tile) {
    // UpdateTile reads _tile, so it has to be stored first.
    _tile = tile;
    UpdateTile();
    _tileImage->SetTileId(tile.Id());
}

void UITileItem::UpdateTile() {
    const ITileFeature* tiles = Tiles();
    if (!tiles) return;
    const bool isSelected = tiles->SelectedTile().Id() == _tile.Id();
    // A cost of 0 counts as owned even if the feature doesn't list the tile as available.
    const bool isOwned = tiles->IsTileAvailable(_tile.Id()) || _tile.Cost() == 0;
    const bool isForSale = !isOwned && _tile.Cost() > 0;
    std::string text;
    // The order matters, as a selected tile is usually owned too. Of the tiles not owned, one that
    // costs 200 shows 200 beside the coin, and one with a negative cost shows that it isn't
    // available and has a dead button.
    if (isSelected) {
        text = Localized("tile_tab.current_button", "Current");
    } else if (isOwned) {
        text = Localized("tile_tab.use_button", "Use");
    } else if (isForSale) {
        text = engine::formatShown("{0:n0}", {_tile.Cost()});
    } else {
        text = Localized("tile_tab.not_available_button", "Not available");
    }
    _button->setInteractable(!isSelected && (isOwned || isForSale));
    _empty_image->setActive(!isSelected && !isOwned && !isForSale);
    _coinIcon->setActive(!isSelected && isForSale);
    SetLocalizedText(_buttonText.get(), text);
    SetLocalizedTextId(_nameText.get(), _tile.TextId(), _tile.Name());
}

void UITileItem::OnButton() {
    ITileFeature* tiles = Tiles();
    if (!tiles) return;
    if (tiles->IsTileAvailable(_tile.Id()) || _tile.Cost() == 0) {
        // A free tile may not be among the available ones yet, so it is added before it is
        // selected.
        tiles->AddAvailableTile(_tile.Id());
        tiles->SetSelectedTile(_tile.Id());
    } else {
        Buy();
    }
    // Raised after a purchase that failed as well; the refresh then just shows the same state
    // again.
    UITileButtonClicked.raise();
}

void UITileItem::Buy() {
    // A click that comes before the popup has been seen must not spend coins. An item outside a
    // popup has no such check.
    if (const auto* window = node().getInParents<Marrowtap::APopup>(); window && !window->HasBeenSeen())
        return;
    // Tile 7 at 200 coins trades Coins 200 for Tile 7, where 7 is the id and not a number of
    // tiles.
    auto* player = AM::Find<Tillwick::Player>();
    // The amount of a tile names its look.
    const bool isBought = player && player->UserInventory().Trade(
                                        SkuItem(SkuId::Coins, _tile.Cost()), SkuItem(SkuId::Tile, _tile.Id()),
                                        {"UsageInLobby", "BuyTileWithCoins__Tile"}, 0);
    if (!isBought) return;
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        popups->Show(PopupID::new_tile, Tillwick::Presentation::NewTilePopupInData{_tile.Id()},
                     {"new_tile", false, "Player::AddAvailableTileID"});
    }
}

ENGINE_DESCRIBE(TilesStylePopup) {
    FIELD(_uiTileItemPrefab);
    FIELD(_tileGridTransform);
    FIELD(_infoButton);
}

void TilesStylePopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // ShowInfo needs the in-app messages, so without them the button would do nothing.
    _infoButton->node().setActive(AM::Find<Tillwick::IInAppMessages>() != nullptr);
    _infoButton->onClick.subscribe(whileShowing(), ShowInfo);
    // The popup can be shown again, so the old items go first. The list is emptied before they are
    // destroyed, and FindItem can't return one of them afterwards.
    for (const auto& item : std::exchange(_tileItems, {})) {
        if (item) item->node().destroy();
    }
    ITileFeature* tiles = Tiles();
    if (!tiles) return;
    FillGrid(*tiles);
    tiles->ResetCounter();
    tiles->TilesChanged().subscribe(whileShowing(), [this] { RefreshAll(); });
}

void TilesStylePopup::FillGrid(const ITileFeature& tiles) {
    if (tiles.Tiles().empty()) return;
    const auto add = [this](const TileInfo& tile) {
        // An owned tile that is still offered is in both lists below; the first one to add it
        // wins.
        if (FindItem(tile.Id())) return;
        UITileItem& item = engine::instantiate(*_uiTileItemPrefab, _tileGridTransform.get());
        item.SetupItem(tile);
        item.UITileButtonClicked.subscribe(item.life(), [this] { RefreshAll(); });
        _tileItems.emplace_back(&item);
    };
    for (const int id : tiles.AvailableTiles()) {
        // One that is no longer offered has no look.
        const TileInfo tile = tiles.GetTileByID(id);
        if (!tile.IsNull()) add(tile);
    }
    for (const TileInfo& tile : tiles.Tiles()) {
        // Tiles with a negative cost can't be bought, so they appear only if the player has them.
        if (tile.Cost() >= 0) add(tile);
    }
    // Each move goes to the very front, so the last one, id 0, ends up first. With 3 and 5 owned,
    // 5 selected, and 0 and 8 on offer, the order becomes 0, 5, 3, 8.
    for (const int id : {tiles.SelectedTile().Id(), 0}) {
        if (UITileItem* item = FindItem(id)) item->node().setAsFirstSibling();
    }
}

UITileItem* TilesStylePopup::FindItem(int id) const {
    for (const auto& item : _tileItems) {
        if (item && item->Tile().Id() == id) return item.get();
    }
    return nullptr;
}

void TilesStylePopup::RefreshAll() {
    for (const auto& item : _tileItems) {
        if (item) item->UpdateTile();
    }
}

void TilesStylePopup::ShowInfo() {
    constexpr int usualMessage = 1451;
    const auto* configuration = AM::Find<IConfiguration>();
    // The same message id serves without a configuration and as the default for a missing setting.
    const int id = configuration ? configuration->GetInt("tiles_info_inapp", usualMessage) : usualMessage;
    if (auto* messages = AM::Find<Tillwick::IInAppMessages>()) {
        messages->RunImmediate(id, AppTools::CreateIconClicked({}, {}), true);
    }
}

}  // namespace Kestrova::TillwickShared::UI
