#pragma once

#include <functional>
#include <vector>

#include "engine/scene/node.h"
#include "engine/tween/tween.h"
#include "player/api/sku_bundle.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

// The items of a reward in a row. They fly out of what gives them, one after another.
class RewardRow final : public engine::Component {
    ENGINE_TYPE(RewardRow, engine::Component)

public:
    // They stand there at once.
    void Show(const SkuBundle& bundle);
    // `ended` is called when all have arrived.
    void FlyOut(const SkuBundle& bundle, std::function<void()> ended = {});
    void destroyed() override;

private:
    void FlyOut(engine::Node& item, float delay);

    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _items;
    engine::Ref<engine::Node> _source;
    float _delay = 0.18f, _duration = 0.5f, _height = 160;
    std::vector<engine::Tween> _flights;
};

}  // namespace Kestrova::Tillwick::Presentation
