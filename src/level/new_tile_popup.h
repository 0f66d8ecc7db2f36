#pragma once

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "level/api/new_tile.h"
#include "level/tile_image_view.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick::Presentation {

// Tells the player that he has got a new look of the letter tiles, and offers to use it at once.
class NewTilePopup final : public Marrowtap::GenericPopup<NewTilePopupInData> {
    ENGINE_TYPE(NewTilePopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const NewTilePopupInData* data, engine::Completion<> completionAware) override;

private:
    void UseTile();

    engine::Ref<engine::Button> _useButton, _okButton, _backButton;
    engine::Ref<engine::Text> _descriptionText;
    engine::Ref<TileImageController> _tileController;
    int _tileID = -1;
};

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
