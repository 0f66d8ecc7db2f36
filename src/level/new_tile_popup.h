#pragma once

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "level/api/new_tile.h"
#include "level/tile_image_view.h"
#include "ui/api/popup.h"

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

}  // namespace Kestrova::Tillwick::Presentation
