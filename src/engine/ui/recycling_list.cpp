/*
 * Shows a long list with cell nodes just for the rows in view. generate stores the count and the
 * fill function and gives the node the height of the full list, so that it scrolls as if all cells
 * existed; showCells then gives nodes to the indices in view and keeps the others in free_ for
 * reuse. Scrolling, resizing and enabling lead to showCells as well. cells_ stays sorted by index,
 * and generation_ reveals when a fill function has replaced the list.
 */
#include "engine/ui/recycling_list.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"

namespace engine {

ENGINE_DESCRIBE(RecyclingList) {
    OPTIONAL_AS(template_, "template");
    FIELD_AS(columns_, "columns");
    FIELD_AS(spacing_, "spacing");
    FIELD_AS(top_, "top");
    FIELD_AS(bottom_, "bottom");
}

void RecyclingList::created() {
    // Indices are divided by the column count, so it must not be 0.
    columns_ = std::max(1, columns_);
    scrollView_ = node().getInParents<ScrollView>();
    if (scrollView_) scrollView_->onChanged.subscribe(life(), [this](Vec2) { showCells(); });
    // A template that lies in the list itself isn't a cell.
    if (template_ && template_->isInScene()) template_->setActive(false);
}

void RecyclingList::enabled() {
    showCells();
}

void RecyclingList::destroyed() {
    scrolling_.kill();
}

void RecyclingList::rectangleChanged() {
    showCells();
}

void RecyclingList::generate(const Node* cellTemplate, int count, Fill fill) {
    clear();
    const Node* source = cellTemplate ? cellTemplate : template_.get();
    if (!source || !source->rectangle()) {
        logWarning("A list has no template for its cells: " + node().path());
        return;
    }
    // clear has moved the live cells to free_, so with the same template they serve again, while
    // copies of another template are of no use and go.
    if (!cellsOf_ || cellsOf_ != source) {
        for (const Ref<Node>& cell : free_) {
            if (cell) cell->destroy();
        }
        free_.clear();
        cellsOf_ = const_cast<Node*>(source);
    }
    cellSize_ = source->rectangle()->rect().size();
    count_ = std::max(0, count);
    fill_ = std::move(fill);
    isGenerated_ = true;
    ++generation_;
    // The last row has no spacing below it: three rows with a step of 50 and a spacing of 10 need
    // 140.
    const float height = static_cast<float>(rows()) * rowStep() - (count_ > 0 ? spacing_.y : 0);
    node().rectangle()->setHeight(top_ + bottom_ + height);
    // inView compares positions in the world, so the new height must have gone through the layout
    // first.
    layout::updateAll();
    if (scrollView_ && !scrollView_->isDragged()) scrollView_->settle();
    showCells();
}

void RecyclingList::clear() {
    if (!isGenerated_) return;
    scrolling_.kill();
    // Comes before the height is changed below, so that a showCells called by rectangleChanged
    // returns at once.
    isGenerated_ = false;
    ++generation_;
    count_ = 0;
    fill_ = nullptr;
    for (const Cell& cell : cells_) release(cell);
    cells_.clear();
    node().rectangle()->setHeight(0);
}

void RecyclingList::refresh() {
    // Works on a copy, since filling may change cells_ or clear the list.
    const std::vector<Cell> cells = cells_;
    for (const Cell& cell : cells) {
        if (isGenerated_ && cell.node) fillCell(cell.index, *cell.node);
    }
}

void RecyclingList::fillCell(int index, Node& cell) {
    // A copy: filling may build the list anew.
    if (const Fill fill = fill_) guarded("Filling a cell of " + node().path(), [&] { fill(index, cell); });
}

// Leaves the entry in cells_; the callers remove it.
void RecyclingList::release(const Cell& cell) {
    if (!cell.node) return;
    cell.node->setActive(false);
    free_.push_back(cell.node);
}

void RecyclingList::showCells() {
    if (!isGenerated_ || !isActive()) return;
    if (isUpdating_) {
        // Filling a cell has moved the list.
        isMoved_ = true;
        return;
    }
    isUpdating_ = true;
    do {
        isMoved_ = false;
        const int generation = generation_;
        const auto [first, last] = inView();
        // Cells out of view are released first, so that showCell can use their nodes in the same
        // pass.
        for (const Cell& cell : cells_) {
            if (cell.index < first || cell.index > last) release(cell);
        }
        // Entries whose node has been destroyed go too, and showCell then makes a new cell for
        // them.
        std::erase_if(
            cells_, [=](const Cell& cell) { return !cell.node || cell.index < first || cell.index > last; });
        // Filling may clear or regenerate the list, which makes this range outdated. A generate
        // from there sets isMoved_, so the outer loop starts over with the new range.
        for (int i = first; i <= last && isGenerated_ && generation == generation_; ++i) showCell(i);
    } while (isMoved_ && isGenerated_);
    isUpdating_ = false;
}

// Gives the first and last index, both included; a last below the first means no cells, as {0, -1}
// for an empty list.
std::pair<int, int> RecyclingList::inView() const {
    const RectTransform& content = *node().rectangle();
    // Without a window, all of it.
    if (!scrollView_ || rowStep() <= 0) return {0, count_ - 1};
    Vec3 corners[4];
    scrollView_->viewport().worldCorners(corners);
    const Transform3 toContent = node().toWorld().inverse();
    // Distances count downwards from the top of the first row. With a row step of 50, 3 columns
    // and 20 entries, a window from 120 to 270 covers rows 2 to 5, which are indices 6 to 17.
    const float edge = content.rect().max().y - top_;
    const float above = edge - toContent.apply(corners[1]).y, below = edge - toContent.apply(corners[0]).y;
    // Clamped while still a float, since converting one that doesn't fit an int is undefined. -1
    // stands for above the list and rows() for below it; both lead to an empty range.
    const auto row = [&](float distance) {
        return static_cast<int>(
            std::clamp(std::floor(distance / rowStep()), -1.f, static_cast<float>(rows())));
    };
    // The spacing below a row belongs to it; a row that only touches the window's edge isn't in view.
    return {std::max(0, row(above + 0.01f)) * columns_,
            std::min(count_ - 1, (row(below - 0.01f) + 1) * columns_ - 1)};
}

void RecyclingList::showCell(int index) {
    // Finds the cell of this index or the place where it belongs, which keeps cells_ sorted for
    // the next search.
    const auto place = std::lower_bound(cells_.begin(), cells_.end(), index,
                                        [](const Cell& cell, int wanted) { return cell.index < wanted; });
    if (place != cells_.end() && place->index == index) return;
    // Nodes destroyed while they lay unused are dropped, so the last one left is alive.
    std::erase_if(free_, [](const Ref<Node>& cell) { return !cell; });
    Node* cell = nullptr;
    if (!free_.empty()) {
        cell = free_.back().get();
        free_.pop_back();
    } else if (cellsOf_) {
        const bool wasActive = cellsOf_->isSelfActive();
        // Copied switched off, so that it is filled before its hooks run.
        cellsOf_->setActive(false);
        cell = &instantiate(*cellsOf_, &node());
        cellsOf_->setActive(wasActive);
    }
    if (!cell) return;
    // Entered before filling, so that the fill function can find it through cell and a clear from
    // there releases it.
    cells_.insert(place, {index, cell});
    RectTransform& rectangle = *cell->rectangle();
    // Top middle is the point from which placeOf measures.
    rectangle.setAnchorMin({0.5f, 1});
    rectangle.setAnchorMax({0.5f, 1});
    rectangle.setSizeDelta(cellSize_);
    // placeOf gives the cell's centre, but the position is that of the pivot: for a width of 100
    // and a pivot at 0, x moves by -50.
    rectangle.setAnchoredPosition(placeOf(index) + cellSize_ * (rectangle.pivot() - Vec2{0.5f, 0.5f}));
    const int generation = generation_;
    fillCell(index, *cell);
    // Unless filling has replaced the list.
    if (isGenerated_ && generation == generation_) cell->setActive(true);
}

Node* RecyclingList::cell(int index) const {
    for (const Cell& cell : cells_) {
        if (cell.index == index) return cell.node.get();
    }
    return nullptr;
}

// The columns lie evenly around the middle: three with a step of 110 stand at -110, 0 and 110, two
// at -55 and 55. With 3 columns, height 40, spacing 10 and no top inset, index 4 is in row 1 and
// its centre at y = -50 - 20 = -70.
Vec2 RecyclingList::placeOf(int index) const {
    const Vec2 step = cellSize_ + spacing_;
    const float column = static_cast<float>(index % columns_) - static_cast<float>(columns_ - 1) / 2;
    return {column * step.x, -top_ - static_cast<float>(index / columns_) * step.y - cellSize_.y / 2};
}

float RecyclingList::contentHeight() const {
    return node().rectangle()->height();
}

float RecyclingList::viewportHeight() const {
    return scrollView_ ? scrollView_->viewport().height() : contentHeight();
}

// Gives the scroll position that shows the row, from 1 at the top to 0 at the bottom, or nothing
// when there is no need or no room to scroll. With a content of 1000, a window of 400 at the top
// and a row from 450 to 500, OnScreen needs an offset of 100 out of the hidden 600, which is about
// 0.83.
std::optional<float> RecyclingList::positionOf(int index, ListPlace place) const {
    const float hidden = contentHeight() - viewportHeight();
    if (!scrollView_ || count_ == 0 || hidden <= 0) return std::nullopt;
    const float top = top_ + static_cast<float>(std::clamp(index, 0, count_ - 1) / columns_) * rowStep();
    const float bottom = top + cellSize_.y;
    const float now = (1 - scrollView_->normalizedPosition().y) * hidden;
    float offset = top;
    if (place == ListPlace::Center) offset = (top + bottom - viewportHeight()) / 2;
    if (place == ListPlace::OnScreen) {
        if (top >= now && bottom <= now + viewportHeight()) return std::nullopt;
        // A row below the window comes in at its lower edge; one above keeps the offset that puts
        // it at the upper edge.
        if (top >= now) offset = bottom - viewportHeight();
    }
    return 1 - std::clamp(offset / hidden, 0.f, 1.f);
}

void RecyclingList::jumpTo(int index, ListPlace place) {
    scrolling_.kill();
    const std::optional<float> position = positionOf(index, place);
    if (!position) return;
    scrollView_->stop();
    scrollView_->setVerticalPosition(*position);
}

void RecyclingList::scrollTo(int index, ListPlace place, float seconds) {
    if (seconds <= 0) return jumpTo(index, place);
    // Ended before positionOf reads the present position, and also when the row turns out to be in
    // view already.
    scrolling_.kill();
    const std::optional<float> position = positionOf(index, place);
    if (!position) return;
    scrollView_->stop();
    scrolling_ = glide::value<float>(
                     *this, [this] { return scrollView_ ? scrollView_->normalizedPosition().y : 0; },
                     [this](float at) {
                         if (scrollView_) scrollView_->setVerticalPosition(at);
                     },
                     *position, seconds)
                     .ease(Ease::InOutSine);
}

}  // namespace engine
