#pragma once

#include <memory>
#include <vector>

#include "engine/scene/node.h"
#include "player/api/sku_bundle.h"
#include "ui/api/give_reward.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

// A reward that the player has got already, laid out on a popup: its items appear one after another, and stay until the
// player takes them. The counters wait for them.
class RewardItemsView final : public engine::Component {
    ENGINE_TYPE(RewardItemsView, engine::Component)

public:
    // Answers how many seconds it takes until all are there.
    float Show(const SkuBundle& reward);
    // To the counters. Nothing happens a second time.
    void FlyAway(const Tracking::FunnelPtr& funnel);

    void disabled() override { _onItsWay.reset(); }

private:
    void Clear();

    engine::Ref<TillwickShared::UI::GenericUISkuItem> _itemTemplate;
    std::vector<engine::Ref<engine::Node>> _lines;  // filled one after another
    int _itemsInLine = 4;
    float _firstDelay = 0.3f, _nextDelay = 0.15f;

    std::vector<engine::Ref<engine::Node>> _items;
    std::unique_ptr<RewardOnItsWay> _onItsWay;
    SkuBundle _reward;
};

}  // namespace Kestrova::Tillwick::Presentation
