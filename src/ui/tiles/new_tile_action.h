#pragma once

#include <string>
#include <utility>

#include "level/api/new_tile.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

// Shows the popup when its turn has come, unless the player uses the look already.
class NewTileAction final : public Marrowtap::PopupAction {
public:
    NewTileAction(int tileId, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::new_tile, NewTilePopupInData{tileId}, placement, std::move(funnel)),
          _tileId(tileId) {}

    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    std::string Tag() const override { return std::to_string(_tileId); }

private:
    int _tileId;
};

}  // namespace Kestrova::Tillwick::Presentation
