#pragma once

#include "effects/move_by_arc_effect.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

// The item that lies on a cell of the board: it flies to its counter when it is found, and shrinks when it is lost.
class UICellSkuItemView final : public engine::Component {
    ENGINE_TYPE(UICellSkuItemView, engine::Component)

public:
    // With another picture than the item's own, when an address is given.
    void SetupSkuItem(const SkuItem& item, const std::string& customIconUrl = {});
    void CollectAnimation(engine::Node* endAnchor);
    void Restart();
    void PlayLoseItemAnimation();
    // For two seconds.
    void SetupJumpsText(int jumps);

private:
    void ResetScale();

    engine::Ref<TillwickShared::UI::GenericUISkuItem> _skuItem;
    engine::Ref<engine::Text> _jumpsText;
    engine::Ref<GenericSkuItemParamsSO> _skuParams;
    engine::Ref<engine::Node> _handlerGO, _trailGO;
    engine::Ref<MoveByArcEffect> _moveEffect;
};

}  // namespace Kestrova::Tillwick::Presentation
