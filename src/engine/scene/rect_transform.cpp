/*
 * Works out a node's rectangle and local position from anchors, pivot, anchored position and size
 * delta, measured against the parent's rectangle, which must be up to date. The setters write
 * fields and end in `refresh`, which stores the result and passes changes on to child rectangles
 * and hooks. `nodeMoved` goes the other way, from the node's position to the anchored one.
 */
#include "engine/scene/rect_transform.h"

#include <utility>

#include "engine/base/type_builder.h"
#include "engine/scene/node.h"

namespace engine {
namespace {

Rect parentRect(const Node& node) {
    const RectTransform* parent = node.parent() ? node.parent()->rectangle() : nullptr;
    return parent ? parent->rect() : Rect{};
}

}  // namespace

ENGINE_DESCRIBE(RectTransform) {
    FIELD_AS(anchorMin_, "anchorMin");
    FIELD_AS(anchorMax_, "anchorMax");
    FIELD_AS(pivot_, "pivot");
    FIELD_AS(anchoredPosition_, "anchoredPosition");
    FIELD_AS(sizeDelta_, "sizeDelta");
}

// The pivot's share of the way between the anchors: in a parent from x -100 to 100, anchors 0 and
// 1 with pivot 0.25 give -50.
Vec2 RectTransform::anchorPoint() const {
    const Rect parent = parentRect(node());
    return parent.min() + parent.size() * (anchorMin_ + (anchorMax_ - anchorMin_) * pivot_);
}

void RectTransform::attached() {
    // Takes over the position that the node already has; otherwise `refresh` would move it to the
    // default anchored position.
    nodeMoved();
    refresh();
}

void RectTransform::nodeMoved() {
    anchoredPosition_ = node().localPosition().xy() - anchorPoint();
}

void RectTransform::refresh() {
    // A parent 200 wide, anchors 0 and 1 and a size delta of -20 give a width of 180.
    const Vec2 size = parentRect(node()).size() * (anchorMax_ - anchorMin_) + sizeDelta_;
    const Vec2 place = anchorPoint() + anchoredPosition_;
    if (place != node().localPosition_.xy()) {
        node().localPosition_ = {place, node().localPosition_.z};
        node().forgetPlace();
    }
    const Rect before = std::exchange(rect_, Rect{-size.x * pivot_.x, -size.y * pivot_.y, size.x, size.y});
    // A mere move ends here: children are measured against this rectangle, which has its pivot at
    // 0 wherever the node is.
    if (rect_ == before) return;
    // Over copies: the hooks may change the tree.
    for (Node* child : node().children()) {
        // A hook run for an earlier child may have moved this one to another parent.
        if (child->parent_ == &node() && child->rectangle_) child->rectangle_->refresh();
    }
    // A new pivot shifts the rectangle at the same size: children need that, the size hooks don't.
    if (size == before.size()) return;
    for (Component* component : node().components()) {
        if (component->isActive()) component->run("rectangleChanged", &Component::rectangleChanged);
    }
    if (node().isActive() && node().parent()) node().parent()->tellChildrenChanged();
}

void RectTransform::setAnchorMin(Vec2 anchor) {
    anchorMin_ = anchor;
    refresh();
}

void RectTransform::setAnchorMax(Vec2 anchor) {
    anchorMax_ = anchor;
    refresh();
}

void RectTransform::setAnchors(Vec2 min, Vec2 max) {
    // Not refreshed yet, so that no hook sees one new anchor with one old.
    anchorMin_ = min;
    setAnchorMax(max);
}

void RectTransform::setPivot(Vec2 pivot) {
    pivot_ = pivot;
    refresh();
}

void RectTransform::setAnchoredPosition(Vec2 position) {
    anchoredPosition_ = position;
    refresh();
}

void RectTransform::setSizeDelta(Vec2 size) {
    sizeDelta_ = size;
    refresh();
}

void RectTransform::setOffsetMin(Vec2 offset) {
    // Read first, since it depends on `sizeDelta_`. From offsets -50 and 50 with pivot 0.5, a new
    // minimum of -30 gives size delta 80 and position 10, and the maximum stays 50.
    const Vec2 max = offsetMax();
    sizeDelta_ = max - offset;
    setAnchoredPosition(offset + sizeDelta_ * pivot_);
}

void RectTransform::setOffsetMax(Vec2 offset) {
    const Vec2 min = offsetMin();
    sizeDelta_ = offset - min;
    setAnchoredPosition(min + sizeDelta_ * pivot_);
}

void RectTransform::setWidth(float width) {
    // Adding the difference leaves the anchors' share alone: size delta -20 at width 180 becomes
    // -50 for width 150.
    setSizeDelta({sizeDelta_.x + width - rect_.width, sizeDelta_.y});
}

void RectTransform::setHeight(float height) {
    setSizeDelta({sizeDelta_.x, sizeDelta_.y + height - rect_.height});
}

void RectTransform::worldCorners(Vec3 (&corners)[4]) const {
    const Vec2 min = rect_.min(), max = rect_.max();
    const Vec2 local[] = {min, {min.x, max.y}, max, {max.x, min.y}};
    for (int i = 0; i < 4; ++i) corners[i] = node().localToWorld(local[i]);
}

}  // namespace engine
