#pragma once

#include <string>

#include "data/api/images.h"
#include "engine/anim/animator.h"
#include "engine/base/event.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "puzzle/api/tiles.h"
#include "ui/api/item_looks.h"

namespace Kestrova::Tillwick::Presentation {

// One letter tile: a picture with a letter on it. What a look doesn't say stays as the view has it.
class TileImageView final : public engine::Component {
    ENGINE_TYPE(TileImageView, engine::Component)

public:
    std::string Text() const { return _text->text(); }
    void SetText(const std::string& text);
    engine::Image* Image() const { return _image.get(); }
    void SetActive(bool active) { node().setActive(active); }
    void SetTextColor(const engine::Color& color);
    void SetOutlineColor(const engine::Color& color);
    void SetOutlineWidth(int width);
    void SetShadowWidth(int width);
    void SetTextScale(float scale);
    void SetTextSpacing(float top, float bottom);
    void SetFontStyle(engine::FontStyle style);
    // Another material than the view's own copy.
    void SetupMaterial(engine::AssetPtr<engine::Material> material);
    // The tile's arrival, or its plain look.
    void SetAnimationActive(bool active);

    void created() override;

private:
    void ApplyOutlineParams();
    engine::Material* OwnMaterial();

    engine::Ref<engine::Image> _image;
    engine::Ref<engine::Text> _text;
    engine::Ref<engine::Animator> _animator;
    engine::AssetPtr<engine::Material> _originalMaterial;
    engine::Color _defaultColor;

    int _outlineWidth = 0;
    engine::Color _outlineColor;
    engine::AssetPtr<engine::Material> _clonedMaterial;
};

// Shows a tile in one of the looks, and follows the player's choice when that is the one to show.
class TileImageController final : public engine::Component, public ITileImage {
    ENGINE_TYPE(TileImageController, engine::Component)

public:
    static constexpr int SelectedStyle = -1, NoStyle = -2;

    int TileId() const { return _tileId; }
    void SetTileId(int id) override;
    // It may have been drawn anew, with its letter in full view: whoever hides letters does so now.
    engine::Event<> Drawn;

    const TileInfo& Tile() const { return _tile; }
    std::string Text() const { return _view->Text(); }
    void SetText(const std::string& text);
    bool IsSelected() const { return _selected; }
    void SetSelected(bool selected);
    void SetTextColor(const engine::Color& color);
    void SetBackgroundActive(bool active, bool animate);
    void SetMaterialForTile(engine::AssetPtr<engine::Material> material);
    void UpdateState();

    void enabled() override;

private:
    void SetTile(const TileInfo& tile);
    void Draw();
    static engine::Task<void> ShowPicture(engine::Ref<TileImageController> self, int tileId,
                                          engine::Task<Assets::SpriteReferencePtr> loading);

    engine::Ref<TileImageView> _view;
    int _tileId = SelectedStyle;
    bool _selected = false;
    engine::AssetPtr<engine::Sprite> _defaultTile;

    TileInfo _tile;
    engine::AssetPtr<engine::Material> _tileMaterial;
    Assets::SpriteReferencePtr _picture;
};

}  // namespace Kestrova::Tillwick::Presentation
