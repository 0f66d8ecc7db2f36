#pragma once

#include "engine/base/enum.h"
#include "engine/base/geometry.h"
#include "engine/scene/component.h"
#include "engine/ui/layout_size.h"

namespace engine {

class RectTransform;

// Layout happens once a frame, before drawing, for what has changed since the last one. These do it earlier.
// They may be called from anywhere, also by code that the layout itself has called: a group that is being
// laid out is then done once more afterwards.
namespace layout {

// For the next layout. Groups, fitters and texts do it by themselves when something changes that they know
// of.
void mark(const Node& node);
// Inside the call: the rectangle, with the groups around it and in it that depend on its size, and all that
// is marked.
void rebuild(RectTransform& rectangle);
// Everything that is marked, on all canvases, inside the call.
void updateAll();
// Lets the main loop do it each frame. Canvases call it.
void start();

}  // namespace layout

// Insets of a group's children from its edges, in units.
struct Padding {
    ENGINE_RECORD(Padding)
    int left = 0, right = 0, top = 0, bottom = 0;
};

ENGINE_ENUM(Alignment, int, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight,
            LowerLeft, LowerCenter, LowerRight)

// Overrules what a rectangle asks of the group around it; values below 0 say nothing.
class LayoutElement final : public Component, public LayoutSize {
    ENGINE_TYPE(LayoutElement, Component)

public:
    // The group passes over it.
    bool ignoresLayout() const { return ignoresLayout_; }
    void setPreferredWidth(float width);
    void setPreferredHeight(float height);

    float preferredWidth() const override { return preferredWidth_; }
    float preferredHeight() const override { return preferredHeight_; }
    float flexibleWidth() const override { return flexibleWidth_; }
    float flexibleHeight() const override { return flexibleHeight_; }
    void enabled() override;
    void disabled() override;

private:
    bool ignoresLayout_ = false;
    float preferredWidth_ = -1, preferredHeight_ = -1, flexibleWidth_ = -1, flexibleHeight_ = -1;
};

// Places the active rectangles right below its node, in their order. Derive from one of its kinds to make a
// list that adds and removes rows.
class LayoutGroup : public Component, public LayoutSize {
    ENGINE_TYPE(LayoutGroup, Component)

public:
    const Padding& padding() const { return padding_; }
    void setPadding(const Padding& padding);
    Alignment childAlignment() const { return childAlignment_; }
    void setChildAlignment(Alignment alignment);

    enum class Axis { X, Y };
    // Sets place, and size where the group decides on it, along one axis. First all widths of a tree are set,
    // then all heights.
    virtual void arrange(Axis axis) = 0;

    void enabled() override;
    void disabled() override;
    void rectangleChanged() override;
    void childrenChanged() override;

protected:
    // The children that take part.
    std::vector<RectTransform*> cells() const;
    // Puts a child's near edge (left or top) at a distance from that of the group.
    void place(RectTransform& child, Axis axis, float distance) const;
    // Where a run of children begins that needs `length`.
    float start(Axis axis, float length) const;
    float innerSize(Axis axis) const;
    float insets(Axis axis) const;
    void changed();

private:
    Padding padding_;
    Alignment childAlignment_ = Alignment::UpperLeft;
};

// One after the other. The spacing may be negative. Children keep their own size on an axis unless the group
// sizes them: then they get the size that they prefer, and share the room that is left by their flexible
// sizes. Across the line they never get more than the group's own room.
class LineGroup : public LayoutGroup {
    ENGINE_TYPE(LineGroup, LayoutGroup)

public:
    float spacing() const { return spacing_; }
    void setSpacing(float spacing);
    bool sizesChildWidth() const { return sizesChildWidth_; }
    void setSizesChildWidth(bool on);
    bool sizesChildHeight() const { return sizesChildHeight_; }
    void setSizesChildHeight(bool on);

    void arrange(Axis axis) override;
    float preferredWidth() const override;
    float preferredHeight() const override;

protected:
    virtual Axis direction() const = 0;

private:
    float wish(Axis axis) const;

    float spacing_ = 0;
    bool sizesChildWidth_ = false, sizesChildHeight_ = false;
};

class HorizontalGroup : public LineGroup {
    ENGINE_TYPE(HorizontalGroup, LineGroup)

protected:
    Axis direction() const override { return Axis::X; }
};

class VerticalGroup : public LineGroup {
    ENGINE_TYPE(VerticalGroup, LineGroup)

protected:
    Axis direction() const override { return Axis::Y; }
};

// Rows of equal cells, filled from the upper left. Without a column count, as many columns as fit.
class GridGroup : public LayoutGroup {
    ENGINE_TYPE(GridGroup, LayoutGroup)

public:
    Vec2 cellSize() const { return cellSize_; }
    void setCellSize(Vec2 size);
    Vec2 spacing() const { return spacing_; }
    void setSpacing(Vec2 spacing);
    int columns() const;
    void setColumns(int count);  // 0: as many as fit

    void arrange(Axis axis) override;
    float preferredWidth() const override;
    float preferredHeight() const override;

private:
    Vec2 cellSize_{100, 100}, spacing_;
    int columns_ = 0;
};

// Gives its rectangle the size that its contents prefer.
class SizeFitter final : public Component {
    ENGINE_TYPE(SizeFitter, Component)

public:
    bool fitsWidth() const { return fitsWidth_; }
    bool fitsHeight() const { return fitsHeight_; }
    void setFitsHeight(bool on);
    void fit(LayoutGroup::Axis axis);

    void enabled() override;
    void childrenChanged() override;

private:
    bool fitsWidth_ = false, fitsHeight_ = false;
};

}  // namespace engine
