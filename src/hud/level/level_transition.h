#pragma once

#include "engine/base/completion.h"
#include "engine/draw/image.h"
#include "engine/input/pointer.h"
#include "engine/tween/tween.h"
#include "engine/ui/canvas_group.h"
#include "hud/api/level_transition.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// The old background of the levels goes under in a colour, and the new one comes out of it. A tap brings it at once.
class LevelTransitionPopup final : public Marrowtap::GenericPopup<LevelTransitionPopupData>,
                                   public engine::PointerClickHandler {
    ENGINE_TYPE(LevelTransitionPopup, Marrowtap::APopup)

public:
    void pointerClick(const engine::PointerEvent& event) override { _transition.complete(); }

protected:
    void OnShowing(const LevelTransitionPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    engine::Ref<engine::Image> _oldBG, _newBG, _colorImage;
    engine::Sequence _transition;
    engine::Completion<> _seen;
};

}  // namespace Kestrova::Tillwick::Presentation
