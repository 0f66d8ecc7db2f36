#pragma once

#include "engine/draw/image.h"
#include "engine/tween/tween.h"
#include "engine/ui/canvas_group.h"
#include "hud/api/level_transition.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// The old background of the levels goes under in a colour, and the new one comes out of it.
class LevelTransitionPopup final : public Marrowtap::GenericPopup<LevelTransitionPopupData> {
    ENGINE_TYPE(LevelTransitionPopup, Marrowtap::APopup)

protected:
    void OnShowing(const LevelTransitionPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    engine::Ref<engine::Image> _oldBG, _newBG, _colorImage;
    engine::Sequence _transition;
};

}  // namespace Kestrova::Tillwick::Presentation
