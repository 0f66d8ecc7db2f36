#include "effects/bool_effect_variants.h"

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(BoolEffectVariants) {
    FIELD(_debugBool);
    FIELD(_trueEffect);
    FIELD(_falseEffect);
    FIELD(_interruptingStart);
}

void BoolEffectVariants::Play(bool forward) {
    BaseEffect::Play(forward);
    const engine::Ref<BaseEffect>& other = forward ? _falseEffect : _trueEffect;
    if (_interruptingStart && other) other->Interrupting();
    _start.kill();
    _start =
        engine::glide::call(0.01f, [chosen = forward ? _trueEffect : _falseEffect] { PlayIfSet(chosen); });
}

bool BoolEffectVariants::IsValid(const std::string&) {
    const bool hasTrue = _trueEffect || Reject(" _trueEffect is NULL");
    const bool hasFalse = _falseEffect || Reject(" _falseEffect is NULL");
    return hasTrue && hasFalse;
}

}  // namespace Kestrova::Tillwick
