/*
 * Shows one tile look by its id and can make it the selected one. OnShowing stores the id that
 * UseTile later hands to the tile feature.
 */
#include "level/new_tile_popup.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(NewTilePopup) {
    FIELD(_useButton);
    FIELD(_okButton);
    FIELD(_backButton);
    FIELD(_descriptionText);
    FIELD(_tileController);
}

void NewTilePopup::created() {
    APopup::created();
    // These two buttons may be left unlinked; the use button must be there.
    for (const auto& button : {_okButton, _backButton}) {
        if (button) button->onClick.subscribe(life(), [this] { Hide(false); });
    }
    _useButton->onClick.subscribe(life(), [this] { UseTile(); });
}

void NewTilePopup::OnShowing(const NewTilePopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Without data or with a negative id there is nothing to show, so the popup closes before any
    // field is filled.
    if (!data || data->TileID < 0) {
        Hide(true);
        return;
    }
    _tileID = data->TileID;
    _tileController->SetTileId(_tileID);
    const auto* tiles = AM::Find<ITileFeature>();
    // Without the tile feature, the text comes from a default TileInfo.
    const TileInfo tile = tiles ? tiles->GetTileByID(_tileID) : TileInfo();
    SetLocalizedTextId(_descriptionText.get(), tile.TextId(), tile.Name());
}

void NewTilePopup::UseTile() {
    if (auto* tiles = AM::Find<ITileFeature>()) tiles->SetSelectedTile(_tileID);
    Hide(false);
}

}  // namespace Kestrova::Tillwick::Presentation
