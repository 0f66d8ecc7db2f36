#pragma once

#include <string>

#include "engine/base/enum.h"
#include "engine/draw/graphic.h"
#include "engine/draw/sprite.h"
#include "engine/ui/layout_size.h"

namespace engine {

ENGINE_ENUM(ImageKind, int,
            Simple,  // stretched to the rectangle
            Sliced,  // the sprite's borders keep their size
            Tiled,   // repeated, inside the borders
            Filled)  // only a part of it, as for progress

ENGINE_ENUM(FillKind, int, FromLeft, FromRight, FromBottom, FromTop,
            Clockwise,  // around the middle, from the top
            Counterclockwise)

// Shows a sprite in its rectangle; without one it is a plain area of its colour.
class Image : public Graphic, public LayoutSize {
    ENGINE_TYPE(Image, Graphic)

public:
    Sprite* sprite() const { return sprite_.get(); }
    void setSprite(AssetPtr<Sprite> sprite);
    // Empty without a sprite.
    std::string spriteName() const { return sprite() ? sprite()->name() : std::string(); }

    ImageKind kind() const { return kind_; }
    void setKind(ImageKind kind);
    // Fits the picture into the rectangle without distorting it.
    bool keepsAspect() const { return keepsAspect_; }
    // Above 1 the borders get thinner.
    float pixelsPerUnitMultiplier() const { return pixelsPerUnitMultiplier_; }
    void setPixelsPerUnitMultiplier(float multiplier);
    // From 0 to 1, for the kind Filled.
    float fillAmount() const { return fillAmount_; }
    void setFillAmount(float amount);
    FillKind fillKind() const { return fillKind_; }
    void setFillKind(FillKind kind);

    // Gives the rectangle the size of the picture.
    virtual void setNativeSize();
    float preferredWidth() const override;
    float preferredHeight() const override;

protected:
    void build(Mesh& mesh) override;

private:
    void fill(Mesh& mesh, const Rect& rect, const Rect& uv) const;

    AssetPtr<Sprite> sprite_;
    ImageKind kind_ = ImageKind::Simple;
    FillKind fillKind_ = FillKind::FromLeft;
    float fillAmount_ = 1, pixelsPerUnitMultiplier_ = 1;
    bool keepsAspect_ = false;
};

// Shows a texture as it is, such as a photo.
class RawImage final : public Graphic {
    ENGINE_TYPE(RawImage, Graphic)

public:
    Texture* texture() const { return texture_.get(); }
    void setTexture(AssetPtr<Texture> texture);
    // The part that is shown, from 0 to 1, from the lower left corner.
    const Rect& part() const { return part_; }

protected:
    void build(Mesh& mesh) override;

private:
    AssetPtr<Texture> texture_;
    Rect part_{0, 0, 1, 1};
};

}  // namespace engine
