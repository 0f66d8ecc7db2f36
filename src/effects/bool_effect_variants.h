#pragma once

#include <string>

#include "effects/base_effect.h"

namespace Kestrova::Tillwick {

// Plays one of two effects, such as a glow that goes on and off.
class BoolEffectVariants final : public BaseEffect {
    ENGINE_TYPE(BoolEffectVariants, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override { Play(_debugBool); }
    void Play(bool forward) override;
    bool IsValid(const std::string& sender) override;

private:
    bool _debugBool = true;
    engine::Ref<BaseEffect> _trueEffect, _falseEffect;
    bool _interruptingStart = true;  // the other one is interrupted first
    engine::Tween _start;            // of the chosen one; the next choice takes its place
};

}  // namespace Kestrova::Tillwick
