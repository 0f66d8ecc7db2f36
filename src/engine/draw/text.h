#pragma once

#include "engine/draw/graphic.h"
#include "engine/draw/text_block.h"
#include "engine/draw/text_scale.h"
#include "engine/ui/layout_size.h"

namespace engine {

// A text in a rectangle of a canvas.
class TextGraphic : public Graphic, public TextBlock, public LayoutSize {
    ENGINE_TYPE(TextGraphic, Graphic)

public:
    float preferredWidth() const override;
    // At the rectangle's present width.
    float preferredHeight() const override;

    void enabled() override;
    void rectangleChanged() override;
    void draw(DrawList& list, float alpha, const Rect* clip) override;

protected:
    void build(Mesh& mesh) override;
    Material* sharedMaterial() const override;
    Rect textArea() const override { return rect(); }
    Material* textMaterial() const override { return sharedMaterial(); }
    void layoutChanged() override;
    void textLooksChanged() override { markChanged(); }

private:
    TextScale scale_;
    bool isWhole_ = true;
};

// The rich-text label that nearly all texts of the game are.
class Text final : public TextGraphic {
    ENGINE_TYPE(Text, TextGraphic)
};

// Shows its text as written, without tags.
class PlainText final : public TextGraphic {
    ENGINE_TYPE(PlainText, TextGraphic)

public:
    PlainText() { isRich_ = false; }
};

}  // namespace engine
