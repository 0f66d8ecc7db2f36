#pragma once

#include <cstdint>

#include "engine/draw/renderer.h"
#include "engine/draw/text_block.h"
#include "engine/draw/text_scale.h"

namespace engine {

// A text that stands in the world. Its size is in hundredths of a unit, as sprites have 100 pixels in one.
class WorldText final : public Renderer, public TextBlock {
    ENGINE_TYPE(WorldText, Renderer)

public:
    // The room for its lines, around the node's place.
    Vec2 size() const { return size_; }
    void setSize(Vec2 size);

    void enabled() override;
    void draw(DrawList& list) override;

protected:
    const Mesh& mesh() const override;
    Transform3 place() const override;
    Rect textArea() const override { return {-size_.x / 2, -size_.y / 2, size_.x, size_.y}; }
    Material* textMaterial() const override;
    void layoutChanged() override { isBuilt_ = false; }
    void textLooksChanged() override { isBuilt_ = false; }

private:
    Vec2 size_{1000, 200};
    mutable Mesh mesh_;
    mutable bool isBuilt_ = false;
    std::uint32_t materialVersion_ = 0;
    TextScale scale_;
};

}  // namespace engine
