/*
 * Collects nodes whose layout may have changed and works them off once a frame, or at once for
 * rebuild and updateAll. Each marked node is traced up to the outermost group or fitter connected
 * with it, and from there the tree is arranged, widths before heights. Groups read their
 * children's wishes and set places and sizes, while fitters size their own node. Changes made on
 * the way can mark nodes again, so a run repeats until nothing is marked or its rounds are used
 * up.
 */
#include "engine/ui/layout.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas_list.h"

namespace engine {
namespace {

using Axis = LayoutGroup::Axis;

float along(Vec2 size, Axis axis) {
    return axis == Axis::X ? size.x : size.y;
}

// Below this, a difference is only rounding.
constexpr float tolerance = 0.01f;

void setSize(RectTransform& rectangle, Axis axis, float size) {
    // A difference within rounding isn't written, so a settled tree doesn't report a new size and
    // mark itself again.
    if (std::abs(along(rectangle.rect().size(), axis) - size) < tolerance) return;
    if (axis == Axis::X) {
        rectangle.setWidth(size);
    } else {
        rectangle.setHeight(size);
    }
}

struct Wish {
    float preferred = -1, flexible = -1;
};

// Takes the largest wish among the enabled components, but a LayoutElement's values from 0 up win
// even when they are smaller. If a text asks for 120 and the element for 80, the answer is 80;
// with the element at -1 it is 120. Preferred and flexible sizes are decided separately.
Wish wishOf(const Node& node, Axis axis) {
    Wish wish, overruling;
    node.forEachComponent([&](Component& component) {
        if (!component.isEnabled()) return;
        const auto* sized = dynamic_cast<const LayoutSize*>(&component);
        if (!sized) return;
        Wish& told = &component.type() == &LayoutElement::staticType() ? overruling : wish;
        const bool isX = axis == Axis::X;
        told.preferred = std::max(told.preferred, isX ? sized->preferredWidth() : sized->preferredHeight());
        told.flexible = std::max(told.flexible, isX ? sized->flexibleWidth() : sized->flexibleHeight());
    });
    return {overruling.preferred >= 0 ? overruling.preferred : wish.preferred,
            overruling.flexible >= 0 ? overruling.flexible : wish.flexible};
}

bool isLaidOut(const Node& node) {
    bool found = false;
    node.forEachComponent([&](Component& component) {
        // Groups are matched with their derived kinds; SizeFitter is final, so comparing the type
        // itself is enough.
        const TypeInfo& type = component.type();
        found |= component.isActive() &&
                 (type.is(LayoutGroup::staticType()) || &type == &SizeFitter::staticType());
    });
    return found;
}

// The outermost of the groups and fitters whose layout hangs together with the node's; none when nobody lays
// it out.
Node* layoutRoot(Node* node) {
    Node* root = isLaidOut(*node) ? node : nullptr;
    // The climb ends at the first parent that has neither group nor fitter, so a group beyond such
    // a node is not reached. A plain node directly in a group yields that group, which is how a
    // changed child gets its surroundings laid out.
    for (Node* step = node->parent(); step && isLaidOut(*step); step = step->parent()) root = step;
    return root;
}

// marked_ holds the nodes that wait, in order, and places_ finds a node's entry there. busy_ holds
// the roots being arranged at this moment, and postponed_ the nodes that a nested run met under
// such a root.
class LayoutQueue {
public:
    static LayoutQueue& current() { return Session::current().get<LayoutQueue>(); }
    LayoutQueue() {
        frame_ = MainLoop::current().layout.subscribe([this] {
            // Whatever fitAll marks is still worked off by the run behind it, in the same frame.
            CanvasList::current().fitAll();
            run();
        });
    }

    void mark(Node* node) {
        // For a new node this stores the index that its entry gets at the end of this function.
        const auto [place, isNew] = places_.try_emplace(node, marked_.size());
        // A known node whose reference still holds is waiting already, so marking it repeatedly
        // adds no work.
        if (!isNew && marked_[place->second]) return;
        place->second = marked_.size();  // also when a new node has the address of one that is gone
        marked_.emplace_back(node);
    }

    // Can be entered again from inside arrange, when code called by the layout asks for updateAll.
    // That is why busy_ and postponed_ are members, shared by the nested runs, while the nodes of
    // a round and those done in it are local.
    void run() {
        // Sizes may change the groups around them, which then come again. Two that never agree must not hang.
        constexpr int mostRounds = 20;
        for (int round = 0; !marked_.empty(); ++round) {
            if (round == mostRounds) {
                logWarning("The layout doesn't settle at " +
                           (marked_[0] ? marked_[0]->path() : "a lost node"));
                // Both are emptied together, because places_ holds indices into marked_.
                marked_.clear();
                places_.clear();
                return;
            }
            // The round takes the marked nodes away, so marks made while it arranges land in an
            // empty queue and come in the next round.
            places_.clear();
            std::vector<Ref<Node>> marked = std::exchange(marked_, {}), done;
            for (const Ref<Node>& node : marked) {
                // Nodes destroyed or switched off since they were marked are dropped.
                if (!node || !node->isActive()) continue;
                Node* const root = layoutRoot(node.get());
                // Several marked children of one group lead to the same root, which is arranged
                // once per round.
                if (!root || std::find(done.begin(), done.end(), root) != done.end()) continue;
                done.emplace_back(root);
                if (std::find(busy_.begin(), busy_.end(), root) != busy_.end()) {
                    // We were called by its own layout, which looks again when it is through.
                    postponed_.push_back(node);
                    continue;
                }
                busy_.push_back(root);
                // The whole tree gets its widths first, since a preferred height is asked at the
                // present width: a text that became narrower may need more lines.
                arrange(*root, Axis::X);
                arrange(*root, Axis::Y);
                std::erase(busy_, root);
            }
            // In a nested run the outer roots are still busy. Marking the postponed nodes here
            // would meet the same busy root round after round until the limit, so they are left to
            // the outermost run.
            if (!busy_.empty()) continue;
            // Nothing is being arranged any more, so the postponed nodes get another round of this
            // loop.
            for (const Ref<Node>& node : std::exchange(postponed_, {})) {
                if (node) mark(node.get());
            }
        }
    }

private:
    // Goes from the outside in. Fitters set the node's own size, its groups then divide that room
    // among the children, and afterwards the children arrange within the size they were given. The
    // descent ends at a child without group or fitter, matching where layoutRoot ends its climb.
    void arrange(Node& node, Axis axis) {
        for (SizeFitter* fitter : node.getAll<SizeFitter>()) {
            if (fitter->isActive()) fitter->fit(axis);
        }
        for (LayoutGroup* group : node.getAll<LayoutGroup>()) {
            if (group->isActive()) guarded("Layout of " + node.path(), [&] { group->arrange(axis); });
        }
        for (Node* child : node.children()) {
            if (child->isActive() && isLaidOut(*child)) arrange(*child, axis);
        }
    }

    std::vector<Ref<Node>> marked_, postponed_;
    std::unordered_map<const Node*, std::size_t> places_;  // in `marked_`
    std::vector<Node*> busy_;
    Subscription frame_;
};

}  // namespace

namespace layout {

void mark(const Node& node) {
    if (node.isActive()) LayoutQueue::current().mark(const_cast<Node*>(&node));
}

// An inactive rectangle isn't marked, but whatever else waits in the queue is still laid out.
void rebuild(RectTransform& rectangle) {
    mark(rectangle.node());
    updateAll();
}

void updateAll() {
    CanvasList::current().fitAll();
    LayoutQueue::current().run();
}

void start() {
    // Asking for the queue is enough: its constructor subscribes to the main loop's layout event.
    LayoutQueue::current();
}

}  // namespace layout

ENGINE_DESCRIBE(Padding) {
    FIELD(left);
    FIELD(right);
    FIELD(top);
    FIELD(bottom);
}

// Wishes

ENGINE_DESCRIBE(LayoutElement) {
    FIELD_AS(ignoresLayout_, "ignoresLayout");
    FIELD_AS(preferredWidth_, "preferredWidth");
    FIELD_AS(preferredHeight_, "preferredHeight");
    FIELD_AS(flexibleWidth_, "flexibleWidth");
    FIELD_AS(flexibleHeight_, "flexibleHeight");
}

void LayoutElement::setPreferredWidth(float width) {
    preferredWidth_ = width;
    // Called for its mark alone.
    enabled();
}

void LayoutElement::setPreferredHeight(float height) {
    preferredHeight_ = height;
    enabled();
}

void LayoutElement::enabled() {
    // Marking the own node is enough to reach the group around it, as layoutRoot climbs from here.
    layout::mark(node());
}

void LayoutElement::disabled() {
    // mark passes over inactive nodes, so the parent is marked instead and can close the gap.
    if (node().parent()) layout::mark(*node().parent());
}

// Groups

ENGINE_DESCRIBE(LayoutGroup) {
    FIELD_AS(padding_, "padding");
    FIELD_AS(childAlignment_, "childAlignment");
}

void LayoutGroup::setPadding(const Padding& padding) {
    padding_ = padding;
    changed();
}

void LayoutGroup::setChildAlignment(Alignment alignment) {
    childAlignment_ = alignment;
    changed();
}

void LayoutGroup::enabled() {
    changed();
}

void LayoutGroup::disabled() {
    // wishOf skips disabled components, so the parent may come to another result without this
    // group.
    if (node().parent()) layout::mark(*node().parent());
}

void LayoutGroup::rectangleChanged() {
    changed();
}

void LayoutGroup::childrenChanged() {
    changed();
}

void LayoutGroup::changed() {
    // Also reached when the layout itself resizes the rectangle. The extra round this causes finds
    // sizes and positions as they should be and changes nothing, which ends the run.
    if (isActive()) layout::mark(node());
}

std::vector<RectTransform*> LayoutGroup::cells() const {
    std::vector<RectTransform*> cells;
    for (int i = 0; i < node().childCount(); ++i) {
        const Node& child = *node().child(i);
        // Asks for the child's own switch, not for that of its parents, so the wish of a group in
        // a hidden tree still counts its children.
        if (!child.isSelfActive() || !child.rectangle()) continue;
        const LayoutElement* element = child.get<LayoutElement>();
        // A disabled LayoutElement can't take its child out of the layout.
        if (element && element->isEnabled() && element->ignoresLayout()) continue;
        cells.push_back(child.rectangle());
    }
    return cells;
}

float LayoutGroup::insets(Axis axis) const {
    return static_cast<float>(axis == Axis::X ? padding_.left + padding_.right
                                              : padding_.top + padding_.bottom);
}

float LayoutGroup::innerSize(Axis axis) const {
    const RectTransform* rectangle = node().rectangle();
    // Insets larger than the rectangle leave a room of 0, not a negative one: a width of 50 with
    // insets of 60 gives 0.
    return rectangle ? std::max(0.f, along(rectangle->rect().size(), axis) - insets(axis)) : 0;
}

// The alignments are numbered row by row in threes, so the remainder gives the column and the
// quotient the row; halved, they become shares of 0, 0.5 or 1. MiddleRight is 5: share 1 on X and
// 0.5 on Y. With a left padding of 10, an inner width of 200 and a length of 80 it begins at 10 +
// 120 = 130. A run longer than the room begins before the padding unless the share is 0.
float LayoutGroup::start(Axis axis, float length) const {
    const int place = static_cast<int>(childAlignment_);
    const float share = static_cast<float>(axis == Axis::X ? place % 3 : place / 3) / 2;
    return static_cast<float>(axis == Axis::X ? padding_.left : padding_.top) +
           (innerSize(axis) - length) * share;
}

void LayoutGroup::place(RectTransform& child, Axis axis, float distance) const {
    Vec2 min = child.anchorMin(), max = child.anchorMax();
    // Read before the anchors move, because a stretched child's size depends on them; the size is
    // put back after the change.
    const Vec2 size = child.rect().size();
    (axis == Axis::X ? min.x : min.y) = (axis == Axis::X ? max.x : max.y) = axis == Axis::X ? 0.f : 1.f;
    if (min != child.anchorMin() || max != child.anchorMax()) {
        child.setAnchors(min, max);
        setSize(child, axis, along(size, axis));
    }
    Vec2 position = child.anchoredPosition();
    const Vec2 before = position;
    if (axis == Axis::X) {
        // The position is that of the pivot: at distance 10, a child 80 wide with its pivot at 0.5
        // gets x = 50.
        position.x = distance + child.pivot().x * size.x;
    } else {
        // Y points up while distances count downwards from the top edge. At distance 10, a child
        // 40 high with its pivot at 0.5 gets y = -10 - 20 = -30.
        position.y = -distance - (1 - child.pivot().y) * size.y;
    }
    if (position != before) child.setAnchoredPosition(position);
}

ENGINE_DESCRIBE(LineGroup) {
    FIELD_AS(spacing_, "spacing");
    FIELD_AS(sizesChildWidth_, "sizesChildWidth");
    FIELD_AS(sizesChildHeight_, "sizesChildHeight");
}
ENGINE_DESCRIBE(HorizontalGroup) {}
ENGINE_DESCRIBE(VerticalGroup) {}

void LineGroup::setSpacing(float spacing) {
    spacing_ = spacing;
    changed();
}

void LineGroup::setSizesChildWidth(bool on) {
    sizesChildWidth_ = on;
    changed();
}

void LineGroup::setSizesChildHeight(bool on) {
    sizesChildHeight_ = on;
    changed();
}

void LineGroup::arrange(Axis axis) {
    const std::vector<RectTransform*> cells = this->cells();
    if (cells.empty()) return;
    const bool isAlong = axis == direction(), sizes = axis == Axis::X ? sizesChildWidth_ : sizesChildHeight_;
    const float room = innerSize(axis), gaps = spacing_ * static_cast<float>(cells.size() - 1);
    // Across the line each child is placed for itself. When the group sizes it, a child without a
    // wish or with a flexible size fills the room; others get their wish up to the room. In a room
    // of 100, wishes of 60 and 140 become 60 and 100.
    if (!isAlong) {
        for (RectTransform* cell : cells) {
            if (sizes) {
                const Wish wish = wishOf(cell->node(), axis);
                const bool fills = wish.preferred < 0 || wish.flexible > 0;
                setSize(*cell, axis, fills ? room : std::min(wish.preferred, room));
            }
            place(*cell, axis, start(axis, along(cell->rect().size(), axis)));
        }
        return;
    }
    float length = gaps;
    if (sizes) {
        std::vector<Wish> wishes;
        float flexible = 0;
        for (const RectTransform* cell : cells) {
            wishes.push_back(wishOf(cell->node(), axis));
            length += std::max(0.f, wishes.back().preferred);
            flexible += std::max(0.f, wishes.back().flexible);
        }
        // What the wishes and gaps leave is divided by the flexible sizes. With a room of 300,
        // spacing 10, wishes of 50 and 100 and flexible sizes of 1 and 3, 140 is left and a share
        // is 35, so the children get 85 and 205. When the wishes exceed the room nothing is
        // shrunk, and the run is longer than the group.
        const float share = flexible > 0 ? std::max(0.f, room - length) / flexible : 0;
        for (std::size_t i = 0; i < cells.size(); ++i) {
            setSize(*cells[i], axis,
                    std::max(0.f, wishes[i].preferred) + std::max(0.f, wishes[i].flexible) * share);
        }
        // The length is counted anew from the sizes the children really have, as for a group that
        // doesn't size them.
        length = gaps;
    }
    for (const RectTransform* cell : cells) length += along(cell->rect().size(), axis);
    float distance = start(axis, length);
    for (RectTransform* cell : cells) {
        place(*cell, axis, distance);
        distance += along(cell->rect().size(), axis) + spacing_;
    }
}

// Along the line the sizes and gaps add up; across it the largest child decides. Heights of 20, 30
// and 40 with spacing 5 and insets of 10 make a vertical group ask for 110. Children that the
// group doesn't size count with their present size, and an empty group asks for its insets.
float LineGroup::wish(Axis axis) const {
    const std::vector<RectTransform*> cells = this->cells();
    const bool sizes = axis == Axis::X ? sizesChildWidth_ : sizesChildHeight_;
    float sum = 0, largest = 0;
    for (const RectTransform* cell : cells) {
        const float size =
            sizes ? std::max(0.f, wishOf(cell->node(), axis).preferred) : along(cell->rect().size(), axis);
        sum += size;
        largest = std::max(largest, size);
    }
    if (!cells.empty()) sum += spacing_ * static_cast<float>(cells.size() - 1);
    return insets(axis) + (axis == direction() ? sum : largest);
}

float LineGroup::preferredWidth() const {
    return wish(Axis::X);
}

float LineGroup::preferredHeight() const {
    return wish(Axis::Y);
}

ENGINE_DESCRIBE(GridGroup) {
    FIELD_AS(cellSize_, "cellSize");
    FIELD_AS(spacing_, "spacing");
    FIELD_AS(columns_, "columns");
}

void GridGroup::setCellSize(Vec2 size) {
    cellSize_ = size;
    changed();
}

void GridGroup::setSpacing(Vec2 spacing) {
    spacing_ = spacing;
    changed();
}

void GridGroup::setColumns(int count) {
    columns_ = count;
    changed();
}

int GridGroup::columns() const {
    if (columns_ > 0) return columns_;
    const float step = cellSize_.x + spacing_.x;
    // One spacing is added to the room because the last column has none behind it. An inner width
    // of 320 with cells of 100 and spacing 10 gives 330 / 110 = 3 columns; the tolerance keeps an
    // exact fit from losing one to rounding. The result is at least 1, as the callers divide by
    // it.
    return step > 0 ? std::max(1, static_cast<int>((innerSize(Axis::X) + spacing_.x + tolerance) / step)) : 1;
}

void GridGroup::arrange(Axis axis) {
    const std::vector<RectTransform*> cells = this->cells();
    const int columns = this->columns(), count = static_cast<int>(cells.size());
    // On X a single unfilled row counts with the columns it really has, so it is aligned by its
    // own width. On Y the division rounds up: 7 cells in 3 columns make 3 rows.
    const int lines = axis == Axis::X ? std::min(columns, count) : (count + columns - 1) / columns;
    const float step = along(cellSize_ + spacing_, axis);
    const float begin = start(axis, step * static_cast<float>(lines) - along(spacing_, axis));
    for (int i = 0; i < count; ++i) {
        setSize(*cells[static_cast<std::size_t>(i)], axis, along(cellSize_, axis));
        // With 3 columns, cell 4 lands in column 1 and row 1, both counted from 0.
        const int line = axis == Axis::X ? i % columns : i / columns;
        place(*cells[static_cast<std::size_t>(i)], axis, begin + step * static_cast<float>(line));
    }
}

float GridGroup::preferredWidth() const {
    // Without a fixed count, this takes the columns that fit at present, so the wish follows the
    // current width.
    const int count = std::min(columns_ > 0 ? columns_ : columns(), static_cast<int>(cells().size()));
    return insets(Axis::X) +
           std::max(0.f, static_cast<float>(count) * (cellSize_.x + spacing_.x) - spacing_.x);
}

float GridGroup::preferredHeight() const {
    // Rounds up to whole rows: 7 cells in 3 columns make 3 rows, which at a height of 100 and
    // spacing 10 need 320 plus the insets.
    const int rows = (static_cast<int>(cells().size()) + columns() - 1) / columns();
    return insets(Axis::Y) +
           std::max(0.f, static_cast<float>(rows) * (cellSize_.y + spacing_.y) - spacing_.y);
}

// Fitters

ENGINE_DESCRIBE(SizeFitter) {
    FIELD_AS(fitsWidth_, "fitsWidth");
    FIELD_AS(fitsHeight_, "fitsHeight");
}

void SizeFitter::setFitsHeight(bool on) {
    fitsHeight_ = on;
    enabled();
}

void SizeFitter::enabled() {
    layout::mark(node());
}

void SizeFitter::childrenChanged() {
    layout::mark(node());
}

void SizeFitter::fit(LayoutGroup::Axis axis) {
    RectTransform* rectangle = node().rectangle();
    if (!rectangle || !(axis == Axis::X ? fitsWidth_ : fitsHeight_)) return;
    const float preferred = wishOf(node(), axis).preferred;
    // The wish comes from the components on the same node, such as a group or a text. Without one
    // the rectangle keeps its size.
    if (preferred >= 0) setSize(*rectangle, axis, preferred);
}

}  // namespace engine
