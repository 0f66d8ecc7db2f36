/*
 * Draws a tile's background and letter from the data of the tile feature. The controller picks a
 * TileInfo by id, skips work when the tile hasn't changed, and passes text, colours and measures
 * to the view, which writes them to the text and to its own copy of the material. Pictures load in
 * the background and replace the default sprite when they arrive. Selection only changes colours
 * and needs no full redraw.
 */
#include "level/tile_image_view.h"

#include <cmath>

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TileImageView) {
    FIELD(_image);
    FIELD(_text);
    OPTIONAL(_animator);
    FIELD(_originalMaterial);
    FIELD(_defaultColor);
}

void TileImageView::created() {
    _text->setColor(_defaultColor);
}

engine::Material* TileImageView::OwnMaterial() {
    // Copied on first use, so that changes for one tile don't reach others that share the
    // original. Without an original this stays null, and callers have to check.
    if (!_clonedMaterial && _originalMaterial) _clonedMaterial = _originalMaterial->copy();
    return _clonedMaterial.get();
}

void TileImageView::SetText(const std::string& text) {
    _text->setText(text);
}

void TileImageView::SetTextColor(const engine::Color& color) {
    _text->setColor(color);
    // With a white face colour in the material, the letter's colour comes from the text alone.
    if (engine::Material* material = OwnMaterial()) material->setColor("_FaceColor", engine::Color::white());
}

void TileImageView::SetOutlineColor(const engine::Color& color) {
    _outlineColor = color;
    ApplyOutlineParams();
}

void TileImageView::SetOutlineWidth(int width) {
    _outlineWidth = width;
    ApplyOutlineParams();
}

// Width and colour are both kept in fields and applied together, so they can be set in either
// order. A width of 5 becomes 0.1; at 0 or below the outline vanishes and its colour is not
// written until a positive width comes.
void TileImageView::ApplyOutlineParams() {
    engine::Material* material = OwnMaterial();
    if (!material) return;
    material->setNumber("_OutlineWidth", _outlineWidth > 0 ? static_cast<float>(_outlineWidth) * 0.02f : 0);
    if (_outlineWidth > 0) material->setColor("_OutlineColor", _outlineColor);
}

void TileImageView::SetShadowWidth(int width) {
    engine::Material* material = OwnMaterial();
    if (!material) return;
    const float w = static_cast<float>(width);
    // The shadow falls to the right and down in proportion to the width: 2 gives offsets of 0.05
    // and -0.1.
    material->setNumber("_UnderlayOffsetX", w * 0.025f);
    material->setNumber("_UnderlayOffsetY", w * -0.05f);
    material->setNumber("_UnderlayDilate", width < 1 ? 0 : 0.12f);
    material->setColor("_UnderlayColor", {0.2f, 0.1f, 0, 0.28f});
    material->enableKeyword(width > 0 ? "UNDERLAY_ON" : "UNDERLAY_OFF");
}

void TileImageView::SetTextScale(float scale) {
    _text->node().setLocalScale({scale, scale, 0});
}

void TileImageView::SetTextSpacing(float top, float bottom) {
    engine::RectTransform* rectangle = _text->node().rectangle();
    if (!rectangle) return;
    // Zero stands for "not given", compared with a small tolerance. A top of 0 leaves the upper
    // edge as it is, while a bottom of 0 becomes 15.
    constexpr float nothing = 1e-5f, usualBottom = 15;
    if (std::abs(top) > nothing) rectangle->setOffsetMax({rectangle->offsetMax().x, top});
    rectangle->setOffsetMin({rectangle->offsetMin().x, std::abs(bottom) > nothing ? bottom : usualBottom});
}

void TileImageView::SetFontStyle(engine::FontStyle style) {
    // The combined style is shown as normal text; the other styles pass unchanged.
    if (style == engine::FontStyle::BoldAndItalic) style = engine::FontStyle::Normal;
    _text->setFontStyle(style);
}

void TileImageView::SetupMaterial(engine::AssetPtr<engine::Material> material) {
    // A material passed in is used as it is: the colour, outline and shadow setters write to the
    // view's own copy, not to this one.
    if (!material) material = OwnMaterial();
    if (material) _text->setMaterial(material);
}

void TileImageView::SetAnimationActive(bool active) {
    if (_animator) _animator->play(active ? "RightWord" : "none");
}

ENGINE_DESCRIBE(TileImageController) {
    FIELD(_view);
    FIELD(_tileId);
    FIELD(_selected);
    FIELD(_defaultTile);
}

void TileImageController::enabled() {
    if (auto* tiles = AM::Find<ITileFeature>()) {
        tiles->TilesChanged().subscribe(whileEnabled(), [this] { UpdateState(); });
    }
    // Drawn at once as well, since tiles may have changed while this component was disabled and
    // not subscribed.
    UpdateState();
}

void TileImageController::SetTileId(int id) {
    if (_tileId == id) return;
    _tileId = id;
    UpdateState();
}

void TileImageController::SetText(const std::string& text) {
    _view->SetText(text);
}

// An id of NoStyle or below leaves the tile null, which hides the view. While the feature isn't
// ready, or when the id is unknown to it, the default tile stands in; TilesChanged leads back here
// later.
void TileImageController::UpdateState() {
    const ITileFeature* tiles = AM::Find<ITileFeature>();
    TileInfo tile;
    if (tiles && _tileId > NoStyle) {
        if (tiles->IsReady())
            tile = _tileId == SelectedStyle ? tiles->SelectedTile() : tiles->GetTileByID(_tileId);
        if (tile.IsNull()) tile = tiles->DefaultTile();
    }
    SetTile(tile);
    Drawn.raise();
}

void TileImageController::SetTile(const TileInfo& tile) {
    // An unchanged tile returns before SetActive, so a background hidden by SetBackgroundActive
    // stays hidden. A null tile passes on, to make sure that the view is off.
    if (!tile.IsNull() && tile == _tile) return;
    _tile = tile;
    // Drawn before it is shown, so the old tile's look doesn't appear first.
    if (!tile.IsNull()) Draw();
    _view->SetActive(!tile.IsNull());
}

void TileImageController::Draw() {
    TileImageView& view = *_view;
    // Set before loading starts, so it serves as a placeholder and can't overwrite the loaded
    // picture. Default tiles and tiles without an image address keep it.
    if (_defaultTile) view.Image()->setSprite(_defaultTile);
    auto* loader = AM::Find<Assets::IImageLoader>();
    if (loader && !_tile.IsDefault() && !_tile.ImageUrl().empty()) {
        const std::string name = "tile_" + std::to_string(_tile.Id());
        const auto picture = Assets::GetSpriteOrDefault(
            *loader, {name, _tile.ImageUrl()}, AM::Get<Logging::ILoggerFactory>().CreateLogger("Tiles"),
            Actions::AsyncActionPriority::Foreground);
        ShowPicture(engine::Ref(this), _tile.Id(), picture).forget();
    }
    view.SetupMaterial(_tileMaterial);
    view.SetOutlineWidth(_tile.OutlineWidth());
    view.SetShadowWidth(_tile.TextShadowWidth());
    view.SetTextScale(_tile.TextScale());
    view.SetTextSpacing(_tile.SpacingTop(), _tile.SpacingBottom());
    view.SetFontStyle(_tile.TextStyle());
    view.SetTextColor(_selected ? _tile.SelectedTextColor() : _tile.TextColor());
    view.SetOutlineColor(_selected ? _tile.SelectedOutlineColor() : _tile.OutlineColor());
}

engine::Task<void> TileImageController::ShowPicture(engine::Ref<TileImageController> self, int tileId,
                                                    engine::Task<Assets::SpriteReferencePtr> loading) {
    const Assets::SpriteReferencePtr picture = co_await loading;
    // By the time the picture arrives, the controller may be gone or show another tile; a late
    // picture must not replace the newer one.
    if (!picture || !self || self->_tile.Id() != tileId) co_return;
    self->_picture = picture;
    self->_view->Image()->setSprite(picture->Sprite());
}

void TileImageController::SetSelected(bool selected) {
    // The flag is stored even without a tile, and Draw uses it to choose the colours once a tile
    // comes.
    if (std::exchange(_selected, selected) == selected || _tile.IsNull()) return;
    _view->SetTextColor(selected ? _tile.SelectedTextColor() : _tile.TextColor());
    _view->SetOutlineColor(selected ? _tile.SelectedOutlineColor() : _tile.OutlineColor());
}

void TileImageController::SetTextColor(const engine::Color& color) {
    // Holds only until the next Draw or change of selection sets the tile's own colour again.
    _view->SetTextColor(color);
}

void TileImageController::SetBackgroundActive(bool active, bool animate) {
    _view->SetActive(active);
    if (active) _view->SetAnimationActive(animate);
}

void TileImageController::SetMaterialForTile(engine::AssetPtr<engine::Material> material) {
    _tileMaterial = std::move(material);
    if (_tile.IsNull()) return;
    // Calls Draw directly because SetTile would skip a tile that hasn't changed. Without a tile
    // the material just waits for the next Draw.
    Draw();
    Drawn.raise();
}

}  // namespace Kestrova::Tillwick::Presentation
