/*
 * Declares the button that opens the help popup and the popup that shares the picture, with the
 * data that carries the bitmap from one to the other.
 */
#pragma once

#include <memory>

#include "engine/draw/bitmap.h"
#include "engine/draw/image.h"
#include "engine/ui/button.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick {

struct GetHelpPopupData {
    // Shared, so that a background task can keep the bitmap while it encodes it.
    std::shared_ptr<const engine::Bitmap> Screenshot;
};

// Takes a picture of the level and offers to show it to a friend.
class GetHelpButtonUI final : public engine::Component {
    ENGINE_TYPE(GetHelpButtonUI, engine::Component)

public:
    void created() override;

private:
    engine::Ref<engine::Button> button;
};

class GetHelpPopup final : public Marrowtap::GenericPopup<GetHelpPopupData> {
    ENGINE_TYPE(GetHelpPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const GetHelpPopupData* data, engine::Completion<> completionAware) override;

private:
    // Static with a reference passed in, so the coroutine can test whether the popup is still
    // there after a wait.
    static engine::Task<void> OnShare(engine::Ref<GetHelpPopup> self);

    engine::Ref<engine::Image> screenshotImage;
    engine::Ref<engine::Button> helpButton;
};

}  // namespace Kestrova::Tillwick
