/*
 * Declares the feature behind ITileFeature, with the records it reads from the config and keeps
 * for the player. The looks are held twice, as a list sorted by cost and as a map for lookup by
 * id, both filled together. What the player has and has chosen comes in as a TileFeatureState and
 * goes out again through GetFeatureState.
 */
#pragma once

#include "data/api/data_provider.h"
#include "data/api/images.h"
#include "features/api/product_feature.h"
#include "puzzle/api/tiles.h"

namespace Kestrova::Tillwick {

struct TileConfig : Data::StructuredData {
    ENGINE_RECORD_OF(TileConfig, Data::StructuredData)
    std::vector<TileDto> tiles;
};

// Holds the chosen look's id in s, the number of looks already seen in ls and the ids of the
// available looks in t. GetFeatureState fills it by position, so the order of the fields matters.
struct TileFeatureState {
    ENGINE_RECORD(TileFeatureState)
    int s = 0, ls = 0;
    std::vector<int> t;
};

class TileFeature final : public AbstractFeature<TileConfig, TileFeatureState>, public ITileFeature {
public:
    // Reads what an earlier form of the player's record has kept; none when there is nothing.
    using LegacyState = std::function<std::optional<TileFeatureState>()>;

    // legacyState may be left empty; it is asked only when the player has no record.
    TileFeature(FeatureContext& context, Assets::IImageLoader& imageLoader, LegacyState legacyState = {});

    bool IsReady() const override { return IsInitializedAndEnabled(); }
    engine::Event<>& TilesChanged() override { return Changed; }
    const std::vector<TileInfo>& Tiles() const override { return _tiles; }
    const std::set<int>& AvailableTiles() const override { return _availableTiles; }
    TileInfo GetTileByID(int id) const override;
    TileInfo SelectedTile() const override { return _selectedTile; }
    // Saves a new choice. The private form lets FetchAsync take over a stored one without writing
    // it back.
    void SetSelectedTile(int id) override { SetSelectedTile(id, true); }
    engine::Sprite* SelectedTileEmptyImage() const override;
    bool IsTileAvailable(int id) const override { return _availableTiles.contains(id); }
    bool AddAvailableTile(int id) override;
    // How many looks for sale the player hasn't seen yet.
    int GetCounter() const override;
    void ResetCounter() override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const TileConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<TileFeatureState> state, engine::CancelToken token) override;
    std::optional<TileFeatureState> GetFeatureState() override;

private:
    void SetSelectedTile(int id, bool save);
    void ReleaseImages();
    engine::Task<void> LoadImagesAsync(TileInfo tile);
    engine::Task<Assets::SpriteReferencePtr> LoadImageAsync(std::string id, std::string url);

    Assets::IImageLoader& _imageLoader;
    std::map<int, TileInfo> _tilesMap;
    // Contains 0 once FetchAsync has run.
    std::set<int> _availableTiles;
    LegacyState _legacyStateAction;
    std::vector<TileInfo> _tiles;
    TileInfo _selectedTile;
    // Either is null while loading, after a failed load or when the look has no such image.
    // ReleaseImages disposes of them before they are replaced.
    Assets::SpriteReferencePtr _selectedTileBackground, _selectedTileBackgroundEmpty;
    int _lastSeenTiles = 0;
    // Declared last, so it is destroyed first, before the members its handler works on.
    engine::Subscription _itemAwarded;
};

}  // namespace Kestrova::Tillwick
