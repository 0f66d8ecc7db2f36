/*
 * Hands the effect types to the engine's type registry, so that scene data can name them. Its one
 * function calls add once for each type and keeps no state of its own. Nothing is found
 * automatically: a new effect needs its header among the includes and its own line in the list.
 */
#include "effects/types.h"

#include "effects/activation_effects.h"
#include "effects/animator_effects.h"
#include "effects/bool_effect_variants.h"
#include "effects/color_effects.h"
#include "effects/compositor_effects.h"
#include "effects/event_effects.h"
#include "effects/move_by_arc_effect.h"
#include "effects/move_by_curve_effect.h"
#include "effects/move_effects.h"
#include "effects/opacity_effects.h"
#include "effects/ossa_effects.h"
#include "effects/particle_effects.h"
#include "effects/rectangle_effects.h"
#include "effects/rotate_effects.h"
#include "effects/scale_effects.h"
#include "effects/sorting_effects.h"
#include "effects/variable_effects.h"
#include "engine/anim/ossa_view.h"
#include "engine/base/type_info.h"

namespace Kestrova::Tillwick {

// A class that is left out of this list still compiles, so the gap shows only when scene data
// names it. The shared bases BaseEffect, TweenBaseEffect and SwitchEffect aren't listed, only the
// classes built on them.
void registerEffectTypes(engine::TypeRegistry& types) {
    types.add<CompositorEffect>();
    types.add<CompositorEffectLocation>();
    types.add<CompositorDelayEffect>();
    types.add<BoolEffectVariants>();
    types.add<InvokeEventEffect>();
    types.add<PlayOnEnableEffect>();
    types.add<CanvasUpdateEffect>();
    types.add<PopupEffectPlayEffect>();

    types.add<ActivateEffect>();
    types.add<ActivateEffectLocation>();
    types.add<ActivateDeactivateEffectLocation>();
    // This one comes from variable_effects.h, not activation_effects.h: it is a SwitchEffect that
    // takes its state from a player's variable.
    types.add<ActivateDeactivateEffectFromGlobalDataLocation>();
    types.add<DeactivateEffect>();
    types.add<DeactivateEffectLocation>();
    types.add<RandomActivateEffect>();
    types.add<DestroyEffect>();
    types.add<FlippEffect>();
    // The writing counterpart, also from variable_effects.h; it derives from BaseEffect directly
    // and switches no node.
    types.add<SetGlobalValueEffect>();

    types.add<ActivateAnimatorEffect>();
    types.add<AnimatorBoolEffect>();
    types.add<AnimatorSetStateEffect>();

    types.add<CanvasGroupOpacityTweenEffect>();
    types.add<CanvasGroupParams>();
    types.add<ImageBlinkEffect>();
    types.add<ImageOpacityTweenEffect>();
    types.add<MeshOpacityTweenEffect>();
    types.add<SpriteOpacityTweenEffect>();
    types.add<SpriteOpacityTweenGroupEffect>();
    types.add<HSBColorShaderEffect>();
    types.add<ImageColorTweenEffect>();
    types.add<ShaderFloatEffect>();
    types.add<InklineStoreColor>();
    types.add<Set2ColorImage>();

    types.add<MoveByArcEffect>();
    types.add<MoveByArcSetupListEffect>();
    types.add<MoveByCurveEffect>();
    types.add<TransformMoveEffect>();
    types.add<RectTransitionMove>();
    types.add<PunchRectTransitionMove>();
    types.add<TranslateCurved>();
    types.add<PunchTweenRotate>();
    types.add<RotateCurved>();
    types.add<RotateEffect>();
    // Both scale effects are separate classes on TweenBaseEffect, so neither entry stands in for
    // the other.
    types.add<ScaleTweenEffect>();
    types.add<ScaleCurveEffect>();
    types.add<RectParamsTween>();
    types.add<RectOnChangeDimantionsEffect>();
    types.add<PixelDensityFromSizeEffect>();

    types.add<ParticleArrayEffect>();
    types.add<ParticleStateEffect>();
    types.add<PlayParticleEffect>();

    // Here a parent is listed too: SetOrderEffect is usable by itself, SetOrderEffectAndTurn
    // derives from it, and SetLayerEffectAndTurn derives from that.
    types.add<SetOrderEffect>();
    types.add<SetOrderEffectAndTurn>();
    types.add<SetLayerEffectAndTurn>();

    types.add<OssaPlayEffect>();
    types.add<OssaUIPlayEffect>();
    types.add<OssaUISpeedEffect>();
    types.add<UIOssaColorEffect>();
    types.add<OssaColorEffect>();
    types.add<OssaPlayFadeEffect>();
}

}  // namespace Kestrova::Tillwick
