/*
 * Lays out a reward's items in rows, lets them pop up one by one, and later shrinks them while the
 * reward is sent off. Show keeps the bundle together with a RewardOnItsWay object, and FlyAway
 * acts only while that object exists, so a second call, or one after disabled(), does nothing.
 */
#include "rewards/screens/reward_items_view.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(RewardItemsView) {
    FIELD(_itemTemplate);
    FIELD(_lines);
    FIELD(_itemsInLine);
    FIELD(_firstDelay);
    FIELD(_nextDelay);
}

void RewardItemsView::Clear() {
    for (const auto& item : std::exchange(_items, {})) {
        if (item) item->destroy();
    }
}

float RewardItemsView::Show(const SkuBundle& reward) {
    constexpr float appears = 0.33f;
    Clear();
    _reward = reward;
    _onItsWay = std::make_unique<RewardOnItsWay>(reward);
    float delay = _firstDelay;
    for (const SkuItem& item : reward) {
        // With four to a row, item 3 lands in row 0 and item 4 in row 1. A row size of 0 counts as
        // 1, which avoids a division by zero. Items beyond the last row get no view, but _reward
        // still holds them.
        const std::size_t line = _items.size() / static_cast<std::size_t>(std::max(_itemsInLine, 1));
        if (line >= _lines.size()) break;
        auto& view = engine::instantiate(*_itemTemplate, _lines[line].get());
        view.SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
        view.node().setLocalScale({0, 0, 1});
        glide::scale(view.node(), 1, appears).delay(delay).ease(engine::Ease::OutBack);
        _items.emplace_back(&view.node());
        delay += _nextDelay;
    }
    return delay + appears;
}

void RewardItemsView::FlyAway(const Tracking::FunnelPtr& funnel) {
    if (!_onItsWay) return;
    _onItsWay.reset();
    FlyReward(_reward, {.From = &node(), .Funnel = funnel});
    float delay = 0;
    for (const auto& item : _items) {
        if (item) glide::scale(*item, 0, 0.24f).delay(delay);
        delay += 0.05f;
    }
}

}  // namespace Kestrova::Tillwick::Presentation
