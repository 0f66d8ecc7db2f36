#pragma once

#include "effects/base_effect.h"
#include "engine/scene/component.h"

namespace Kestrova::TillwickShared::UI::Vistas {

struct HandAnimations {
    ENGINE_RECORD(HandAnimations)
    void Show();
    void Hide();

    engine::Ref<Tillwick::BaseEffect> ShowEffect, HideEffect;

private:
    bool _enabled = false;
};

// A hand that helps early players who hesitate on the farm: it points at the button with the hammer when something can be
// paid, otherwise at the next level, until they touch anything.
class InVistasHint final : public engine::Component {
    ENGINE_TYPE(InVistasHint, engine::Component)

public:
    void enabled() override;
    void disabled() override;

private:
    static bool IsForPlayer();
    static bool IsTutorialRelevant();
    engine::Routine WaitAndShow();

    float timerToShowHint = 10;  // seconds without a touch
    HandAnimations PlayHand, TaskHand;
};

}  // namespace Kestrova::TillwickShared::UI::Vistas
