/*
 * Lays out a long list along one axis and keeps nodes only for the items that meet the window.
 * GenerateItems measures the templates and adds the sizes up to positions; after that, scrolling
 * and changes of the rectangle lead to ShowItems, which takes a range of indexes from InView,
 * gives rows outside it back to their template's pool, and fills the missing ones. Jumps go the
 * other way: PositionFor turns an index into a scroll position from 0 to 1, counted from the
 * list's beginning on both axes. Clear has to come between two lists.
 */
#include "ui/toolkit/pooled_scrollers.h"

#include <algorithm>
#include <utility>

#include "engine/base/error.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/scroll_view.h"

namespace Kestrova::UI {

using engine::Node;

ENGINE_DESCRIBE(PooledScroller) {
    FIELD(scrollRect);
    FIELD(_spacing);
    FIELD(_begin);
    FIELD(_end);
}
ENGINE_DESCRIBE(MultiObjectPooledVerticalScroller) {}
ENGINE_DESCRIBE(PooledHorizontalScroller) {}

void PooledScroller::created() {
    scrollRect->onChanged.subscribe(life(), [this](engine::Vec2) { ShowItems(); });
}

void PooledScroller::GenerateItems(const std::vector<const Node*>& templates, std::vector<int> items,
                                   Fill onGenerate) {
    if (_isGenerated) throw engine::Error::invalidOperation("Already generated.");
    // Pools left from an earlier list have had their copies returned by Clear(), which they need
    // before they may destroy them.
    for (SceneNodesPool& pool : _pools) pool.Clear();
    _pools.clear();
    _sizes.clear();
    // The numbers in `items` index both _sizes and _pools, so each must be at least 0 and below
    // templates.size().
    for (const Node* original : templates) {
        const engine::Rect& rect = original->rectangle()->rect();
        _sizes.push_back(IsVertical() ? rect.height : rect.width);
        _pools.emplace_back(node(), *original);
    }
    _itemTypes = std::move(items);
    _onGenerate = std::move(onGenerate);
    // One entry more than there are items: sizes 100 and 50 with a spacing of 10 give 0, 110 and
    // 170. The length below takes the last spacing off again.
    _positions = {0};
    for (int i = 0; i < ItemsCount(); ++i) _positions.push_back(_positions.back() + SizeOf(i) + _spacing);
    _isGenerated = true;
    const float length = _positions.back() - _spacing + _begin + _end;
    engine::RectTransform& content = *node().rectangle();
    IsVertical() ? content.setHeight(length) : content.setWidth(length);
    ShowItems();
}

void PooledScroller::Clear() {
    if (!_isGenerated) return;
    _scrolling.kill();
    // Comes before the resizing below, so that a ShowItems set off by it finds no list and does
    // nothing.
    _isGenerated = false;
    _items.clear();
    _itemTypes.clear();
    for (SceneNodesPool& pool : _pools) pool.ReturnAll();
    engine::RectTransform& content = *node().rectangle();
    IsVertical() ? content.setHeight(0) : content.setWidth(0);
}

float PooledScroller::ViewportSize() const {
    return IsVertical() ? scrollRect->viewport().height() : scrollRect->viewport().width();
}

float PooledScroller::ContentSize() const {
    return IsVertical() ? node().rectangle()->height() : node().rectangle()->width();
}

float PooledScroller::ScrollPosition() const {
    const engine::Vec2 position = scrollRect->normalizedPosition();
    // The upper end has the position 1.
    return IsVertical() ? 1 - position.y : position.x;
}

void PooledScroller::SetScrollPosition(float position) {
    IsVertical() ? scrollRect->setVerticalPosition(1 - position)
                 : scrollRect->setHorizontalPosition(position);
}

// A content of 1000 in a window of 400 hides 600, so the position 0.5 gives 300. Content that fits
// the window counts as not scrolled.
float PooledScroller::Offset() const {
    const float hidden = ContentSize() - ViewportSize();
    return hidden > 0 ? ScrollPosition() * hidden : 0;
}

// Finds the first item that ends after the window's beginning, its spacing included, and the last
// one that begins before the window's end. With positions 0, 110, 220, 330, no _begin, an offset
// of 110 and a window of 100, both are item 1. An empty list gives {0, -1}, over which the loops
// in ShowItems do nothing.
std::pair<int, int> PooledScroller::InView() const {
    const float from = Offset() - _begin, to = from + ViewportSize();
    const auto ends = _positions.begin() + 1;
    const auto first = std::upper_bound(ends, _positions.end(), from) - ends;
    const auto last = std::lower_bound(_positions.begin(), _positions.end(), to) - _positions.begin() - 1;
    return {static_cast<int>(first), std::min(static_cast<int>(last), ItemsCount() - 1)};
}

void PooledScroller::ShowItems() {
    // Filling an item may move the list.
    if (!_isGenerated || std::exchange(_isShowing, true)) return;
    const auto [first, last] = InView();
    // Rows go back before new ones are fetched, so that the pools can hand the same copies out
    // again. An entry whose node is gone is only dropped, and is made anew below if it is in view.
    for (auto item = _items.begin(); item != _items.end();) {
        const auto [index, row] = *item;
        if (row && index >= first && index <= last) {
            ++item;
            continue;
        }
        if (row) _pools[static_cast<std::size_t>(_itemTypes[index])].Return(*row);
        item = _items.erase(item);
    }
    // _onGenerate may call Clear(), which empties _itemTypes; the check of _isGenerated ends the
    // loop then.
    for (int i = first; i <= last && _isGenerated; ++i) {
        if (_items.contains(i)) continue;
        const int type = _itemTypes[i];
        // The item enters _items only after it was filled, so TryGetDisplayedItem gives null for
        // it during its own fill.
        _items[i] = &_pools[static_cast<std::size_t>(type)].Get([&](Node& item) {
            Place(item, i);
            if (_onGenerate) _onGenerate(type, i, item);
        });
    }
    _isShowing = false;
}

void PooledScroller::Place(Node& item, int index) const {
    engine::RectTransform& rectangle = *item.rectangle();
    const float from = _begin + _positions[index], size = SizeOf(index);
    const engine::Vec2 anchor = IsVertical() ? engine::Vec2{0.5f, 1} : engine::Vec2{0, 0.5f};
    // Read before the anchors change, because the size of a stretched item depends on them. Once
    // both anchors are one point, the size delta is the whole size.
    const engine::Vec2 full = rectangle.rect().size(), pivot = rectangle.pivot();
    rectangle.setAnchors(anchor, anchor);
    rectangle.setSizeDelta(full);
    // Along the list the pivot's share of the size is added: a vertical item from 200 with size
    // 100 and pivot 0.5 goes to -250. Across it, the offset keeps the item centred whatever its
    // pivot is.
    rectangle.setAnchoredPosition(IsVertical()
                                      ? engine::Vec2{full.x * (pivot.x - 0.5f), -from - size * (1 - pivot.y)}
                                      : engine::Vec2{from + size * pivot.x, full.y * (pivot.y - 0.5f)});
}

Node* PooledScroller::TryGetDisplayedItem(int itemIndex) const {
    const auto found = _items.find(itemIndex);
    return found == _items.end() ? nullptr : found->second.get();
}

float PooledScroller::GetItemPosition(int itemIndex) const {
    if (itemIndex < 0 || itemIndex >= static_cast<int>(_positions.size())) {
        throw engine::Error(engine::ErrorKind::IndexOutOfRange, "The list has no such item.");
    }
    return _positions[itemIndex];
}

// Take a window of 400, a content of 1000 and an item from 500 to 600, with nothing scrolled yet.
// Center gives the offset 350, OnScreen 200, which just brings the item's end into view, and any
// other method 500; divided by the hidden 600 they become positions. The clamp holds the first and
// last items at the list's ends.
std::optional<float> PooledScroller::PositionFor(int itemIndex, ScrollingJumpMethod method) const {
    const float view = ViewportSize(), hidden = ContentSize() - view;
    if (!_isGenerated || _itemTypes.empty() || hidden <= 0) return std::nullopt;
    const int index = std::clamp(itemIndex, 0, ItemsCount() - 1);
    const float from = _begin + _positions[index], to = from + SizeOf(index), now = Offset();
    float offset = from;
    if (method == ScrollingJumpMethod::Center) offset = (from + to - view) / 2;
    if (method == ScrollingJumpMethod::OnScreen) {
        if (from >= now && to <= now + view) return std::nullopt;
        if (from >= now) offset = to - view;
    }
    return std::clamp(offset / hidden, 0.0f, 1.0f);
}

void PooledScroller::JumpTo(int itemIndex, ScrollingJumpMethod method) {
    JumpToAnimated(itemIndex, method, 0);
}

void PooledScroller::JumpToAnimated(int itemIndex, ScrollingJumpMethod method, float duration) {
    // A new jump ends the running one even if it needs no movement itself; otherwise the old one
    // would carry the list away from the item.
    _scrolling.kill();
    const std::optional<float> position = PositionFor(itemIndex, method);
    if (!position) return;
    if (duration <= 0) return SetScrollPosition(*position);
    _scrolling = engine::glide::value<float>(
        *this, [this] { return ScrollPosition(); }, [this](float now) { SetScrollPosition(now); }, *position,
        duration);
    _scrolling.ease(engine::Ease::Linear);
}

void PooledHorizontalScroller::Generate(const Node& newCell, int newTotalCount,
                                        std::function<void(int index, Node& item)> onGenerate) {
    if (Generated()) return;
    // The vector is filled with zeros, so each item has type 0, the only template. A negative
    // count makes an empty list.
    GenerateItems({&newCell}, std::vector<int>(static_cast<std::size_t>(std::max(newTotalCount, 0))),
                  [onGenerate = std::move(onGenerate)](int, int index, Node& item) {
                      if (onGenerate) onGenerate(index, item);
                  });
}

}  // namespace Kestrova::UI
