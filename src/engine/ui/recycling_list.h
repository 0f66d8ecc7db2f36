#pragma once

#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/geometry.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"

namespace engine {

class ScrollView;

ENGINE_ENUM(ListPlace, int,
            OnScreen,     // just into view, if it isn't
            Center,       // in the middle
            FirstInView)  // at the top

// A long vertical list, or a grid when it has several columns, on the content of a scroll view. Only the
// cells that meet the window exist; those that leave it are filled anew for the items that come in. All cells
// have the size of the template.
class RecyclingList final : public Component {
    ENGINE_TYPE(RecyclingList, Component)

public:
    // Fills a cell for an item, before the cell is shown.
    using Fill = std::function<void(int index, Node& cell)>;
    struct Cell {
        int index;
        Ref<Node> node;
    };

    // Replaces what was there. Without a template, the one of the scene data.
    void generate(const Node* cellTemplate, int count, Fill fill);
    void generate(int count, Fill fill) { generate(nullptr, count, std::move(fill)); }
    void clear();
    // Fills the present cells again.
    void refresh();
    bool isGenerated() const { return isGenerated_; }
    int count() const { return count_; }

    // An index out of range means the first or last item.
    void jumpTo(int index, ListPlace place = ListPlace::Center);
    void scrollTo(int index, ListPlace place, float seconds);

    // In the items' order.
    const std::vector<Cell>& cells() const { return cells_; }
    Node* cell(int index) const;
    int firstIndex() const { return cells_.empty() ? -1 : cells_.front().index; }
    int lastIndex() const { return cells_.empty() ? -1 : cells_.back().index; }
    // The middle of an item's cell, from the middle of the content's upper edge, whether the cell exists or not.
    Vec2 placeOf(int index) const;
    float contentHeight() const;
    float viewportHeight() const;
    ScrollView* scrollView() const { return scrollView_.get(); }

    void created() override;
    void enabled() override;
    void destroyed() override;
    void rectangleChanged() override;

private:
    int rows() const { return (count_ + columns_ - 1) / columns_; }
    float rowStep() const { return cellSize_.y + spacing_.y; }
    // Shows the cells that meet the window, and only them.
    void showCells();
    std::pair<int, int> inView() const;
    void showCell(int index);
    void fillCell(int index, Node& cell);
    void release(const Cell& cell);
    // Normalised, for the scroll view; none when nothing needs to move.
    std::optional<float> positionOf(int index, ListPlace place) const;

    Ref<ScrollView> scrollView_;
    Ref<Node> template_;
    int columns_ = 1;
    Vec2 spacing_;
    float top_ = 0, bottom_ = 0;

    Vec2 cellSize_;
    int count_ = 0;
    bool isGenerated_ = false, isUpdating_ = false, isMoved_ = false;
    int generation_ = 0;  // grows with each new content
    Fill fill_;
    Ref<Node> cellsOf_;  // the template that the cells were made from
    std::vector<Cell> cells_;
    std::vector<Ref<Node>> free_;
    Tween scrolling_;
};

}  // namespace engine
