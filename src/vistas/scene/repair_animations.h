#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "effects/base_effect.h"
#include "engine/assets/assets.h"
#include "engine/draw/renderer.h"
#include "engine/scene/component.h"
#include "vistas/api/farm_records.h"

namespace Kestrova::Tillwick {
class TransformMoveEffect;
}

namespace Kestrova::Vistas {

// What plays over a thing while it is repaired, such as a sponge that wipes over it. It is gone once it has stopped.
class BaseAnimation : public engine::Component {
    ENGINE_TYPE(BaseAnimation, engine::Component)

public:
    virtual void Play() {}
    virtual void Play(bool isFlipped) { Play(); }
    virtual void Stop() {}
    // In the world.
    virtual void SetPoints(engine::Vec3 start, engine::Vec3 end) {}
    virtual void SetDuration(float seconds) {}
    void disabled() override;
};

struct AnimationData {
    ENGINE_RECORD(AnimationData)
    VistasAnimation AnimationType = VistasAnimation::None;
    engine::AssetReference AnimationAssetReference;
};

// All repair animations. Each is loaded when it is needed; one is there at a time.
class VistasAnimationsListHolder final : public engine::Component {
    ENGINE_TYPE(VistasAnimationsListHolder, engine::Component)

public:
    using Loaded = std::function<void(BaseAnimation* animation)>;

    void created() override;
    void destroyed() override { ReleaseAnimation(); }
    // `loaded` isn't called when there is no such animation.
    void LoadAndPlayAnimation(VistasAnimation kind, Loaded loaded);
    void ReleaseAnimation();

private:
    engine::AssetReference* Find(VistasAnimation kind);

    std::vector<AnimationData> animationsList;  // the first one of a kind counts
    engine::Ref<engine::Node> animationParent;
    engine::AssetHandle<engine::Node> _asyncOperationHandle;
    engine::Ref<engine::Node> animationObject;
};

// Moves something over the thing and lets it fade, with effects whose times follow the repair's.
class ClearEffectAnimationBehaviour final : public BaseAnimation {
    ENGINE_TYPE(ClearEffectAnimationBehaviour, BaseAnimation)

public:
    void Play() override;
    void Play(bool isFlipped) override;
    void PlayDelayed(float delay);
    void Stop() override;
    void SetPoints(engine::Vec3 start, engine::Vec3 end) override;
    void SetDuration(float seconds) override;
    void destroyed() override { _tweenDelay.kill(); }

private:
    engine::Ref<Tillwick::BaseEffect> _flowEffect, _flippEffect, _moveEffect, _fadeEffect, _stopEffect;
    engine::Ref<Tillwick::TransformMoveEffect> _movePoints;
    engine::Tween _tweenDelay;
};

// Pictures that fade in over the thing and out again.
class FixAnimationBehaviour final : public BaseAnimation {
    ENGINE_TYPE(FixAnimationBehaviour, BaseAnimation)

public:
    void created() override;
    using BaseAnimation::Play;
    void Play() override;
    void PlayDelayed(float delay);
    void FadeOut() { FadeSprites(0); }
    void Stop() override;
    void SetDuration(float seconds) override;
    void destroyed() override { CleanupTweens(); }

private:
    void FadeSprites(float alpha);
    void CollectSprites();
    void CleanupTweens();

    float fadeOutTime = 0.3f, _tweenDuration = 1;
    std::vector<engine::Ref<engine::SpriteRenderer>> _sprites;
    std::vector<engine::Tween> Tweens;
    engine::Tween _tweenDelay;
};

}  // namespace Kestrova::Vistas
