/*
 * Keeps the looks of the tiles, which of them the player has, the one he has chosen and the images
 * that go with it. InitializeAsync fills the looks from the config, and FetchAsync applies the
 * player's record to them, so the looks must be there first. A change of choice goes through
 * SetSelectedTile, which drops the old images and starts loading new ones. Listeners hear of it
 * only when LoadImagesAsync is through.
 */
#include "puzzle/features/tile_feature.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/color_text.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "host/api/messages.h"
#include "player/api/player_inventory.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(TileDto) {
    FIELD(id);
    FIELD(n);
    FIELD(c);
    FIELD(sp);
    FIELD(s);
    FIELD(sw);
    FIELD(bg);
    FIELD(bge);
    FIELD(fs);
    FIELD(fc);
    FIELD(fcs);
    FIELD(ow);
    FIELD(oc);
    FIELD(ocs);
    FIELD(spt);
    FIELD(spb);
}
ENGINE_DESCRIBE(TileConfig) {
    FIELD(tiles);
    MARK("tag", "tiles");
}
ENGINE_DESCRIBE(TileFeatureState) {
    FIELD(s);
    FIELD(ls);
    FIELD(t);
}

// A null tile and a style name that can't be read both give Normal, so this can be asked of any
// TileInfo.
engine::FontStyle TileInfo::TextStyle() const {
    return _tile ? engine::parseEnum<engine::FontStyle>(_tile->fs).value_or(engine::FontStyle::Normal)
                 : engine::FontStyle::Normal;
}

// The fallback is a dark brown, used when no colour can be parsed.
engine::Color TileInfo::TextColor() const {
    return engine::parseColor(_tile ? _tile->fc : "").value_or(engine::Color::fromBytes(99, 41, 0));
}
engine::Color TileInfo::SelectedTextColor() const {
    return engine::parseColor(_tile ? _tile->fcs : "").value_or(engine::Color::white());
}
engine::Color TileInfo::OutlineColor() const {
    return engine::parseColor(_tile ? _tile->oc : "").value_or(engine::Color::white());
}
engine::Color TileInfo::SelectedOutlineColor() const {
    return engine::parseColor(_tile ? _tile->ocs : "").value_or(engine::Color::black());
}
std::string TileInfo::ToString() const {
    return _tile ? _tile->n + " (" + std::to_string(_tile->id) + ")" : "Null";
}

TileFeature::TileFeature(FeatureContext& context, Assets::IImageLoader& imageLoader, LegacyState legacyState)
    : AbstractFeature(context, ProductFeatureAttribute("TileFeature")),
      _imageLoader(imageLoader),
      _legacyStateAction(std::move(legacyState)) {
    // A second award of the same look changes nothing, as AddAvailableTile ignores an id it
    // already has.
    _itemAwarded = Inventory().ItemAwarded.subscribe([this](const SkuItemAwardedEventArgs& award) {
        // The amount names the look.
        if (award.Sku == SkuId::Tile) AddAvailableTile(static_cast<int>(award.SkuAmount));
    });
}

engine::Task<void> TileFeature::InitializeAsync(std::shared_ptr<const TileConfig> config,
                                                engine::CancelToken) {
    // Leaves before the clearing, so without a config the looks read earlier stay.
    if (!config) co_return;
    _tilesMap.clear();
    _tiles.clear();
    for (const TileDto& tile : config->tiles) {
        // Holds its own copy of the record, shared by the list and the map, so neither depends on
        // the config afterwards.
        const TileInfo info(std::make_shared<const TileDto>(tile));
        _tiles.push_back(info);
        // With two looks of the same id, the map keeps the first, while the list holds both.
        _tilesMap.emplace(info.Id(), info);
    }
    // Cheapest first. Looks with a negative cost, which GetCounter doesn't count as for sale, come
    // before the free ones. Equal costs have no set order.
    std::ranges::sort(_tiles, {}, &TileInfo::Cost);
}

// Before the first initialization the set isn't cleared, so a look awarded by then stays
// available.
engine::Task<void> TileFeature::FetchAsync(std::optional<TileFeatureState> state, engine::CancelToken) {
    // Noted before state is filled from the legacy record, so that a choice taken from there is
    // saved in the new form, while one read from the current record isn't written back.
    const bool isLegacy = !state;
    if (isLegacy && _legacyStateAction) state = _legacyStateAction();
    // Another player's looks aren't his.
    if (IsInitialized()) _availableTiles.clear();
    if (state) {
        _availableTiles.insert(state->t.begin(), state->t.end());
        _lastSeenTiles = state->ls;
        // Comes after the two lines above because it may save, and the save takes in the available
        // looks and the seen count.
        SetSelectedTile(state->s, isLegacy);
    } else if (IsInitialized()) {
        _lastSeenTiles = 0;
        SetSelectedTile(0, false);
    }
    // Look 0 is available to everyone, whatever the record says.
    _availableTiles.insert(0);
    co_return;
}

std::optional<TileFeatureState> TileFeature::GetFeatureState() {
    return TileFeatureState{
        _selectedTile.Id(), _lastSeenTiles, {_availableTiles.begin(), _availableTiles.end()}};
}

// An unknown id gives a null TileInfo, not an error, so callers must be ready for one.
TileInfo TileFeature::GetTileByID(int id) const {
    const auto found = _tilesMap.find(id);
    return found == _tilesMap.end() ? TileInfo() : found->second;
}

engine::Sprite* TileFeature::SelectedTileEmptyImage() const {
    return _selectedTileBackgroundEmpty ? _selectedTileBackgroundEmpty->Sprite() : nullptr;
}

bool TileFeature::AddAvailableTile(int id) {
    if (!_availableTiles.insert(id).second) return false;
    SaveFeatureState();
    return true;
}

// With 12 looks for sale and 9 seen it gives 3. When looks are withdrawn the difference can fall
// below zero, hence the floor of 0.
int TileFeature::GetCounter() const {
    const auto forSale = std::ranges::count_if(_tiles, [](const TileInfo& tile) { return tile.Cost() >= 0; });
    return std::max(static_cast<int>(forSale) - _lastSeenTiles, 0);
}

void TileFeature::ResetCounter() {
    const int count = static_cast<int>(_tilesMap.size());
    // exchange hands back the old count, so the state is saved only when the count changes.
    if (std::exchange(_lastSeenTiles, count) != count) SaveFeatureState();
}

void TileFeature::ReleaseImages() {
    for (Assets::SpriteReferencePtr* image : {&_selectedTileBackground, &_selectedTileBackgroundEmpty}) {
        if (*image) (*image)->Dispose();
        image->reset();
    }
}

void TileFeature::SetSelectedTile(int id, bool save) {
    // A null selection never counts as the same, so an id that wasn't found before is looked up
    // again.
    if (!_selectedTile.IsNull() && _selectedTile.Id() == id) return;
    ReleaseImages();
    _selectedTile = GetTileByID(id);
    if (save) SaveFeatureState();
    // Nobody waits for the images; SelectedTileEmptyImage gives null until they arrive.
    if (!_selectedTile.IsNull()) LoadImagesAsync(_selectedTile).forget();
}

engine::Task<Assets::SpriteReferencePtr> TileFeature::LoadImageAsync(std::string id, std::string url) {
    if (url.empty()) co_return nullptr;
    try {
        co_return co_await _imageLoader.Get({std::move(id), std::move(url)},
                                            Actions::AsyncActionPriority::Background);
    } catch (const engine::Error&) {
        // The views show their own picture instead.
        co_return nullptr;
    }
}

// Takes the tile by value, since the selection can change while it waits.
engine::Task<void> TileFeature::LoadImagesAsync(TileInfo tile) {
    const std::string id = std::to_string(tile.Id());
    const engine::Task<Assets::SpriteReferencePtr> filled =
        LoadImageAsync("tile_" + id, tile.IsDefault() ? std::string() : tile.ImageUrl());
    const engine::Task<Assets::SpriteReferencePtr> empty =
        LoadImageAsync("tile_empty_" + id, tile.EmptyImageUrl());
    const Assets::SpriteReferencePtr images[] = {co_await filled, co_await empty};
    // If look 3 is chosen and then look 5, the images of 3 may arrive after the change. They are
    // disposed of here and no change is announced for them.
    if (tile != _selectedTile) {
        for (const Assets::SpriteReferencePtr& image : images) {
            if (image) image->Dispose();
        }
        co_return;
    }
    // Going from 3 to 5 and back to 3 can leave two loads of 3 that both pass the check above. The
    // later one releases the images of the earlier.
    ReleaseImages();
    _selectedTileBackground = images[0];
    _selectedTileBackgroundEmpty = images[1];
    // Sent even when an image is null after a failed load, so that the views still learn of the
    // new look.
    Messenger().Send(TileChangedMessage(tile.Id()));
    RaiseChanged();
}

}  // namespace Kestrova::Tillwick
