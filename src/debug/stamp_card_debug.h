#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "gifts/views/stamp_item.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {

// A stamp card to try: the game has none at the moment.
class StampCardDebug final : public engine::Component {
    ENGINE_TYPE(StampCardDebug, engine::Component)

public:
    void NewCard();
    void NextStamp();
    // Whether half is added to all coins.
    void ToggleBonus();
    void FoldCard();
    void started() override { NewCard(); }

private:
    engine::Ref<PanelTransitionsView> _card;
    std::vector<engine::Ref<StampItem>> _stamps;
    std::size_t _next = 0;
    bool _hasBonus = false, _isFolded = false;
};

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
