/*
 * Runs the animations that play over a repair. The list holder finds an asset by its kind, loads
 * it, puts an instance under its parent node and hands that to the caller, who sets times and
 * points and starts it. One class of animation drives separate effects, the other fades the
 * sprites beneath its node with tweens. Stopping either hides its node; once the component is
 * disabled, the holder destroys the instance and lets go of the loaded asset.
 */
#include "vistas/scene/repair_animations.h"

#include <algorithm>

#include "effects/move_effects.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(BaseAnimation) {}

// Stop in the classes below only hides the node, so the instance and its asset are given back from
// here.
void BaseAnimation::disabled() {
    if (auto* holder = Tillwick::AM::Scene<VistasAnimationsListHolder>()) holder->ReleaseAnimation();
}

ENGINE_DESCRIBE(AnimationData) {
    FIELD(AnimationType);
    FIELD(AnimationAssetReference);
}

ENGINE_DESCRIBE(VistasAnimationsListHolder) {
    FIELD(animationsList);
    FIELD(animationParent);
}

void VistasAnimationsListHolder::created() {
    Tillwick::AM::Register<VistasAnimationsListHolder>(*this);
}

engine::AssetReference* VistasAnimationsListHolder::Find(VistasAnimation kind) {
    const auto found = std::ranges::find(animationsList, kind, &AnimationData::AnimationType);
    return found == animationsList.end() ? nullptr : &found->AnimationAssetReference;
}

void VistasAnimationsListHolder::LoadAndPlayAnimation(VistasAnimation kind, Loaded loaded) {
    const std::string name(engine::enumName(kind));
    engine::AssetReference* asset = Find(kind);
    if (!asset) {
        engine::logWarning(name + " Fix animation is not implemented or not present in the dictinary!");
        return;
    }
    const auto handle = engine::Assets::current().load<engine::Node>(asset->key());
    // Kept before the callback is added, so that ReleaseAnimation can already release a load that
    // still runs.
    _asyncOperationHandle = handle;
    handle.whenDone([self = engine::Ref(this), handle, name, loaded = std::move(loaded)] {
        // The holder may be gone by the time the load ends.
        if (!self) return;
        if (!handle.result()) {
            engine::logError(name + " failed Loading. animation is null!");
            return;
        }
        engine::Node& instance = engine::instantiate(*handle.result(), self->animationParent.get());
        self->animationObject = &instance;
        if (loaded) loaded(instance.get<BaseAnimation>());
    });
}

void VistasAnimationsListHolder::ReleaseAnimation() {
    if (_asyncOperationHandle.isValid()) _asyncOperationHandle.release();
    // The reference is emptied before destroy, so a second call that comes through disabled()
    // meanwhile finds nothing to destroy.
    if (const auto object = std::exchange(animationObject, nullptr)) object->destroy();
}

ENGINE_DESCRIBE(ClearEffectAnimationBehaviour) {
    FIELD(_flowEffect);
    OPTIONAL(_flippEffect);
    FIELD(_moveEffect);
    OPTIONAL(_fadeEffect);
    FIELD(_stopEffect);
    FIELD(_movePoints);
}

void ClearEffectAnimationBehaviour::Play() {
    _flowEffect->Play();
}

void ClearEffectAnimationBehaviour::Play(bool isFlipped) {
    if (_flippEffect) _flippEffect->Play(isFlipped);
    Play();
}

void ClearEffectAnimationBehaviour::PlayDelayed(float delay) {
    _tweenDelay = engine::glide::call(*this, delay, [this] { Play(); });
}

void ClearEffectAnimationBehaviour::Stop() {
    node().setActive(false);
}

void ClearEffectAnimationBehaviour::SetPoints(engine::Vec3 start, engine::Vec3 end) {
    _movePoints->SetMoveFromPosition(start);
    _movePoints->SetMoveToPosition(end);
}

// With 2 seconds and a move delay of 0.5, the move lasts 1.5, the fade the full 2, and the stop
// effect's delay becomes 1.5.
void ClearEffectAnimationBehaviour::SetDuration(float seconds) {
    const float delay = _moveEffect->Delay();
    _moveEffect->SetDuration(seconds - delay);
    if (_fadeEffect) _fadeEffect->SetDuration(seconds);
    _stopEffect->SetDelay(seconds - delay);
}

ENGINE_DESCRIBE(FixAnimationBehaviour) {
    FIELD(fadeOutTime);
    FIELD(_tweenDuration);
}

void FixAnimationBehaviour::created() {
    CollectSprites();
}

void FixAnimationBehaviour::CollectSprites() {
    _sprites.clear();
    for (auto* sprite : node().getAllInChildren<engine::SpriteRenderer>()) _sprites.emplace_back(sprite);
}

void FixAnimationBehaviour::Play() {
    // Sprites added after created() are picked up here, but only if none had been found before.
    if (_sprites.empty()) CollectSprites();
    if (_sprites.empty()) {
        engine::logWarning("There is no Sprites in prefab " + node().name() + ". Check the prefab.");
        return;
    }
    for (const auto& sprite : _sprites) {
        if (!sprite) continue;
        engine::Color color = sprite->color();
        color.a = 0;
        sprite->setColor(color);
    }
    FadeSprites(1);
}

void FixAnimationBehaviour::FadeSprites(float alpha) {
    for (const auto& sprite : _sprites) {
        if (sprite) Tweens.push_back(engine::glide::fade(*sprite, alpha, _tweenDuration));
    }
}

void FixAnimationBehaviour::PlayDelayed(float delay) {
    _tweenDelay = engine::glide::call(*this, delay, [this] { Play(); });
}

// Both timers start now, not with Play. With 2 seconds and the default fadeOutTime of 0.3 the
// fade-out begins at 1.7 and Stop comes at 2; with 0.2 seconds the fade-out begins at 0 and not at
// a negative time.
void FixAnimationBehaviour::SetDuration(float seconds) {
    Tweens.push_back(
        engine::glide::call(*this, std::max(0.0f, seconds - fadeOutTime), [this] { FadeOut(); }));
    Tweens.push_back(engine::glide::call(*this, seconds, [this] { Stop(); }));
}

void FixAnimationBehaviour::Stop() {
    node().setActive(false);
    CleanupTweens();
}

void FixAnimationBehaviour::CleanupTweens() {
    _tweenDelay.kill();
    // The list is emptied first, so a nested call, or the later one from destroyed(), doesn't go
    // over the same tweens again.
    for (engine::Tween& tween : std::exchange(Tweens, {})) tween.kill();
}

}  // namespace Kestrova::Vistas
