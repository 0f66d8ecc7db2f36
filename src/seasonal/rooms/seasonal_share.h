#pragma once

#include <memory>

#include "engine/draw/bitmap.h"
#include "engine/draw/image.h"
#include "engine/draw/texture.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "ui/api/base_lobby_button_controller.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

struct ShareSeasonalPopupData {
    engine::AssetPtr<engine::Texture> Screenshot;  // of the room
};

// In a seasonal room: takes a picture of it.
class SeasonalShareButtonController final : public TillwickShared::Modules::UI::BaseLobbyButtonController {
    ENGINE_TYPE(SeasonalShareButtonController, TillwickShared::Modules::UI::BaseLobbyButtonController)

public:
    void created() override;

private:
    static void OnClickShareButton();

    engine::Ref<engine::Button> _seasonRoomShareButton;
};

// The picture appears as on paper, and can then be sent to others together with its frame.
class ShareSeasonalPopup final : public Marrowtap::GenericPopup<ShareSeasonalPopupData> {
    ENGINE_TYPE(ShareSeasonalPopup, Marrowtap::APopup)

protected:
    void OnShowing(const ShareSeasonalPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    static engine::Task<void> OnShare(engine::Ref<ShareSeasonalPopup> self);

    engine::Ref<engine::Image> _screenshotImage;
    engine::Ref<engine::CanvasGroup> _photo;
    engine::Ref<engine::Button> _shareButton;
    engine::Ref<engine::Node> _buttonsHandler;
    float _delayPhotoAppears = 1, _durationPhotoAppears = 1;
    std::shared_ptr<const engine::Bitmap> _shareTexture;
    engine::Tween _photoProcessTween;
};

}  // namespace Kestrova::Tillwick::Presentation
