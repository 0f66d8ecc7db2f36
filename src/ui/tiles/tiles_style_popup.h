#pragma once

#include <vector>

#include "engine/draw/text.h"
#include "puzzle/api/tiles.h"
#include "ui/api/item_looks.h"
#include "ui/api/popup.h"

namespace Kestrova::TillwickShared::UI {

// One look of the letter tiles, with a button that buys or chooses it.
class UITileItem final : public engine::Component {
    ENGINE_TYPE(UITileItem, engine::Component)

public:
    engine::Event<> UITileButtonClicked;

    const Tillwick::TileInfo& Tile() const { return _tile; }
    void SetupItem(const Tillwick::TileInfo& tile);
    void UpdateTile();
    void created() override;

private:
    void OnButton();
    void Buy();

    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Text> _buttonText, _nameText;
    engine::Ref<engine::Node> _empty_image, _coinIcon;
    engine::Ref<Tillwick::Presentation::ITileImage> _tileImage;
    Tillwick::TileInfo _tile;
};

// Lets the player choose how the letter tiles look. The default look comes first, then the chosen one, then the others
// that he has, then those for sale.
class TilesStylePopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(TilesStylePopup, Marrowtap::APopup)

public:
    const std::vector<engine::Ref<UITileItem>>& TileItems() const { return _tileItems; }

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    void FillGrid(const Tillwick::ITileFeature& tiles);
    UITileItem* FindItem(int id) const;
    void RefreshAll();
    static void ShowInfo();

    engine::Ref<UITileItem> _uiTileItemPrefab;
    engine::Ref<engine::Node> _tileGridTransform;
    engine::Ref<engine::Button> _infoButton;
    std::vector<engine::Ref<UITileItem>> _tileItems;
};

}  // namespace Kestrova::TillwickShared::UI
