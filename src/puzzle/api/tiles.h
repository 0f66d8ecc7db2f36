#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "engine/base/type_info.h"
#include "engine/draw/text_block.h"

namespace Kestrova::Tillwick {

// A look of the letter tiles, as the configuration gives it.
struct TileDto {
    ENGINE_RECORD(TileDto)
    int id = 0;  // 0 is the default look
    std::string n;
    int c = 0;
    float sp = 0, s = 0;
    int sw = 0;
    std::string bg, bge;
    std::string fs, fc, fcs;
    int ow = 0;
    std::string oc, ocs;
    float spt = 0, spb = 0;
};

// The same, ready for use; without a record it has the plainest values. Two are equal when they stand for one record.
class TileInfo {
public:
    TileInfo() = default;
    explicit TileInfo(std::shared_ptr<const TileDto> tile) : _tile(std::move(tile)) {}

    bool IsNull() const { return !_tile; }
    bool IsDefault() const { return _tile && _tile->id == 0; }
    bool IsNullOrDefault() const { return Id() == 0; }
    int Id() const { return _tile ? _tile->id : 0; }
    std::string Name() const { return _tile ? _tile->n : std::string(); }
    // Of its name in the player's language.
    std::string TextId() const { return "tile_tab.look_" + std::to_string(Id()); }
    int Cost() const { return _tile && _tile->c >= 0 ? _tile->c : -1; }  // -1: has no price
    std::string ImageUrl() const { return _tile ? _tile->bg : std::string(); }
    std::string EmptyImageUrl() const { return _tile ? _tile->bge : std::string(); }
    float GridSpacing() const { return _tile ? _tile->sp : 0; }
    float TextScale() const { return _tile && _tile->s > 0 ? _tile->s : 1; }
    int TextShadowWidth() const { return _tile ? std::max(_tile->sw, 0) : 0; }
    int OutlineWidth() const { return _tile ? std::max(_tile->ow, 0) : 0; }
    float SpacingTop() const { return _tile ? _tile->spt : 0; }
    float SpacingBottom() const { return _tile ? _tile->spb : 0; }
    engine::FontStyle TextStyle() const;
    engine::Color TextColor() const;
    engine::Color SelectedTextColor() const;
    engine::Color OutlineColor() const;
    engine::Color SelectedOutlineColor() const;
    std::string ToString() const;
    bool operator==(const TileInfo&) const = default;

private:
    std::shared_ptr<const TileDto> _tile;
};

// Which looks there are, which ones the player has, and which one is chosen. `Changed` (of its feature) tells when the
// pictures of a newly chosen one have arrived.
class ITileFeature {
public:
    virtual ~ITileFeature() = default;
    virtual bool IsReady() const = 0;  // initialized and enabled
    virtual engine::Event<>& TilesChanged() = 0;
    virtual const std::vector<TileInfo>& Tiles() const = 0;  // the cheapest first
    virtual TileInfo GetTileByID(int id) const = 0;
    TileInfo DefaultTile() const { return GetTileByID(0); }
    virtual TileInfo SelectedTile() const = 0;
    virtual void SetSelectedTile(int id) = 0;
    // None while it isn't loaded.
    virtual engine::Sprite* SelectedTileEmptyImage() const = 0;
    virtual bool IsTileAvailable(int id) const = 0;
    virtual const std::set<int>& AvailableTiles() const = 0;
    // False when the player had it already.
    virtual bool AddAvailableTile(int id) = 0;
    // How many there are that the player hasn't seen yet, and that he has seen them now.
    virtual int GetCounter() const = 0;
    virtual void ResetCounter() = 0;
};

}  // namespace Kestrova::Tillwick
