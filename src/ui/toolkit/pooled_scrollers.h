#pragma once

#include <functional>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "engine/scene/component.h"
#include "engine/tween/tween.h"
#include "engine/ui/recycling_list.h"
#include "ui/toolkit/object_pools.h"

namespace Kestrova::UI {

using ScrollingJumpMethod = engine::ListPlace;

// Long lists on the content of a scroll view for what `engine::RecyclingList`, the usual one, doesn't do:
// items of several sizes, and rows that run to the right. Only the items that meet the window exist.
class PooledScroller : public engine::Component {
    ENGINE_TYPE(PooledScroller, engine::Component)

public:
    // Gives all items back; the list can be generated anew.
    void Clear();
    bool Generated() const { return _isGenerated; }
    int ItemsCount() const { return static_cast<int>(_itemTypes.size()); }
    float ViewportSize() const;
    float ContentSize() const;

    // None while the item isn't in view.
    engine::Node* TryGetDisplayedItem(int itemIndex) const;
    // From the first item's beginning to that of another one; the item after the last one is the list's end.
    float GetItemPosition(int itemIndex) const;
    // An index out of range means the first or last item.
    void JumpTo(int itemIndex, ScrollingJumpMethod method);
    void JumpToAnimated(int itemIndex, ScrollingJumpMethod method, float duration);

    void created() override;
    void rectangleChanged() override { ShowItems(); }

protected:
    enum class Axis { Horizontal, Vertical };
    using Fill = std::function<void(int type, int index, engine::Node& item)>;
    // An error while there is a list already.
    void GenerateItems(const std::vector<const engine::Node*>& templates, std::vector<int> items,
                       Fill onGenerate);
    virtual Axis GetAxis() const = 0;

private:
    bool IsVertical() const { return GetAxis() == Axis::Vertical; }
    float SizeOf(int itemIndex) const { return _sizes[static_cast<std::size_t>(_itemTypes[itemIndex])]; }
    // How far the list has been scrolled.
    float Offset() const;
    std::pair<int, int> InView() const;
    void ShowItems();
    void Place(engine::Node& item, int index) const;
    // The scroll view's position for a jump; none when nothing needs to move.
    std::optional<float> PositionFor(int itemIndex, ScrollingJumpMethod method) const;
    float ScrollPosition() const;
    void SetScrollPosition(float position);

    engine::Ref<engine::ScrollView> scrollRect;
    float _spacing = 0, _begin = 0, _end = 0;  // between the items, and around them
    bool _isGenerated = false, _isShowing = false;
    std::vector<int> _itemTypes;
    std::vector<float> _positions, _sizes;  // of the items, and of the templates
    std::vector<SceneNodesPool> _pools;     // one for each template
    std::map<int, engine::Ref<engine::Node>> _items;
    Fill _onGenerate;
    engine::Tween _scrolling;
};

class MultiObjectPooledVerticalScroller final : public PooledScroller {
    ENGINE_TYPE(MultiObjectPooledVerticalScroller, PooledScroller)

public:
    // `items` tells for each item which of the templates it has.
    void Generate(const std::vector<const engine::Node*>& templates, std::vector<int> items,
                  std::function<void(int type, int index, engine::Node& item)> onGenerate) {
        GenerateItems(templates, std::move(items), std::move(onGenerate));
    }

protected:
    Axis GetAxis() const override { return Axis::Vertical; }
};

class PooledHorizontalScroller final : public PooledScroller {
    ENGINE_TYPE(PooledHorizontalScroller, PooledScroller)

public:
    // Nothing while there is a list already.
    void Generate(const engine::Node& newCell, int newTotalCount,
                  std::function<void(int index, engine::Node& item)> onGenerate);

protected:
    Axis GetAxis() const override { return Axis::Horizontal; }
};

}  // namespace Kestrova::UI
