/*
 * Declares the components that give a scene object a different look, place or effect in each
 * state, with the records that hold their variants. A state is addressed by index, not by the
 * readable stateId. SetState takes the index alone, AnimateState also takes a duration, and
 * SetStatePreview, where overridden, hands the variants to Select. In each class the type of
 * stateObject is also the template argument of the base.
 */
#pragma once

#include <string>
#include <vector>

#include "effects/base_effect.h"
#include "engine/anim/ossa_view.h"
#include "engine/audio/audio.h"
#include "engine/draw/image.h"
#include "engine/draw/renderer.h"
#include "vistas/scene/fadable.h"
#include "vistas/scene/interactable.h"

namespace Kestrova::Vistas {

// What the object is like in each state. `stateId` is a name for people.

struct InteractableColorSetting {
    ENGINE_RECORD(InteractableColorSetting)
    std::string stateId;
    // Same type as the template argument of InteractableColor's base, so keep the two alike.
    engine::Color stateObject;
};
struct InteractableFadeSetting {
    ENGINE_RECORD(InteractableFadeSetting)
    std::string stateId;
    // With false for state 0 and true for state 1, going from 0 to 1 makes the object vanish and
    // going back returns it.
    bool stateObject = false;  // faded away
};
struct InteractableNodeSetting {
    ENGINE_RECORD(InteractableNodeSetting)
    std::string stateId;
    // Used in two ways: InteractableScenenodes shows the node itself, while InteractablePosition
    // and InteractableTransform treat it as a marker.
    engine::Ref<engine::Node> stateObject;
};
struct InteractableVectorSetting {
    ENGINE_RECORD(InteractableVectorSetting)
    std::string stateId;
    // Degrees for InteractableRotation, factors for InteractableScale. The record doesn't say
    // which, so variants can't be carried over from one to the other.
    engine::Vec3 stateObject;
};
struct InteractableAnimationSetting {
    ENGINE_RECORD(InteractableAnimationSetting)
    std::string stateId;
    // One effect serves both ways into the state; the action given to Play tells them apart.
    engine::Ref<Tillwick::BaseEffect> stateObject;
};
struct InteractibleEffectSettings {
    ENGINE_RECORD(InteractibleEffectSettings)
    std::string stateId;
    engine::Ref<Tillwick::BaseEffect> stateObject, animatedObject;  // at rest, and on the way there
    bool autoreset = false;
};
// One of these.
struct InteractableAsset {
    // Nothing here marks which member is meant, and a plain struct lets several be filled at once,
    // so the filled one has to suit the components on the node.
    ENGINE_RECORD(InteractableAsset)
    engine::AssetPtr<engine::Sprite> sprite;
    engine::Ref<engine::OssaData> skeleton;
    // Typed as a component, like the _meshFilter of InteractableAssetObject, and not as an asset
    // like sprite, clip and material.
    engine::Ref<engine::MeshFilter> mesh;
    engine::AssetPtr<engine::AudioClip> clip;
    engine::AssetPtr<engine::Material> material;
};
struct InteractableAssetObjectSetting {
    ENGINE_RECORD(InteractableAssetObjectSetting)
    std::string stateId;
    InteractableAsset stateObject;
};

// The colour of a sprite, or of a mesh by its material.
class InteractableColor final : public AInteractableVistasObject<engine::Color> {
    // The parent named here is AInteractable, not the template the class derives from directly;
    // the other components below do the same.
    ENGINE_TYPE(InteractableColor, AInteractable)

public:
    void SetState(int stateIndex) override;
    void AnimateState(int stateIndex, float duration) override;
    void SetStatePreview(int stateIndex) override { Select(_variants, stateIndex); }

private:
    // Both arguments are taken by value, since a coroutine goes on after its caller has returned.
    engine::Routine CrossFadeEffect(int stateIndex, float duration);
    // Null when _renderer is empty or is some other kind of renderer, which leaves the material as
    // the carrier of the colour.
    engine::SpriteRenderer* Sprite() const { return dynamic_cast<engine::SpriteRenderer*>(_renderer.get()); }

    std::vector<InteractableColorSetting> _variants;
    float startDelay = 0.5f;
    std::string _materialColorProp;
    engine::Ref<engine::Renderer> _renderer;
    engine::AssetPtr<engine::Material> _material;
};

// Fades the object away in some states.
class InteractableFade final : public AInteractableVistasObject<bool> {
    ENGINE_TYPE(InteractableFade, AInteractable)

public:
    void SetState(int stateIndex) override;
    void AnimateState(int stateIndex, float duration) override;
    void SetStatePreview(int stateIndex) override { Select(_variants, stateIndex); }

private:
    // Takes no state index, so whether to fade has to be settled by the caller before this runs.
    void FadeAll(bool animated, engine::Ease ease);

    std::vector<InteractableFadeSetting> _variants;
    engine::Ease _fadeOutEasing = engine::Ease::Linear;
    std::vector<engine::Ref<Fadable>> _fadables;
};

// Plays one effect in each state.
class InteractableAnimation final : public AInteractableVistasObject<engine::Ref<Tillwick::BaseEffect>> {
    // Has no SetStatePreview of its own, unlike the colour and the fade, so a preview gets
    // whatever the base does.
    ENGINE_TYPE(InteractableAnimation, AInteractable)

public:
    void SetState(int stateIndex) override { Play(stateIndex, Tillwick::AnimAction::Idle); }
    // The duration is unnamed and unused, so a caller can't stretch or shorten the effect from
    // here.
    void AnimateState(int stateIndex, float) override { Play(stateIndex, Tillwick::AnimAction::Transition); }

private:
    void Play(int stateIndex, Tillwick::AnimAction action);

    std::vector<InteractableAnimationSetting> _variants;
};

// The same with one effect for the state and one for the way there, played forwards and backwards.
class InteractableAnimationEffect final
    : public AInteractableVistasObject<engine::Ref<Tillwick::BaseEffect>> {
    ENGINE_TYPE(InteractableAnimationEffect, AInteractable)

public:
    void SetState(int stateIndex) override;
    void AnimateState(int stateIndex, float duration) override;

private:
    // Takes no index, so it depends on what the component holds at the time of the call; its place
    // in the order of a state change matters.
    void PlayRestingBackward() const;

    std::vector<InteractibleEffectSettings> _variants;
};

// What the components of its node show or play.
class InteractableAssetObject final : public AInteractableVistasObject<InteractableAsset> {
    ENGINE_TYPE(InteractableAssetObject, AInteractable)

public:
    void SetState(int stateIndex) override;
    void AnimateState(int stateIndex, float duration) override;
    void SetStatePreview(int stateIndex) override { Select(_variants, stateIndex); }

private:
    std::vector<InteractableAssetObjectSetting> _variants;
    engine::Ref<engine::SpriteRenderer> _spriteRenderer;
    // May refer to the same component as _spriteRenderer, since a SpriteRenderer is itself a
    // Renderer.
    engine::Ref<engine::Renderer> _renderer;
    engine::Ref<engine::AudioSource> _audioSource;
    engine::Ref<engine::MeshFilter> _meshFilter;
    engine::Ref<engine::OssaRenderer> _skeletonRenderer;
    engine::Ref<engine::Image> _image;
};

// Shows one node in each state.
class InteractableScenenodes final : public AInteractableVistasObject<engine::Ref<engine::Node>> {
    ENGINE_TYPE(InteractableScenenodes, AInteractable)

public:
    void SetState(int stateIndex) override;
    void AnimateState(int stateIndex, float duration) override;
    void SetStatePreview(int stateIndex) override { Select(_variants, stateIndex); }

private:
    engine::Routine Crossfade(int stateIndex, float duration);
    // The pointers don't own the sprites and are gathered for each call; don't keep them beyond
    // the life of the nodes.
    std::vector<engine::SpriteRenderer*> Sprites(int stateIndex) const;
    void SetAlpha(int stateIndex, float alpha) const;

    std::vector<InteractableNodeSetting> _variants;
    float startDelay = 0.5f;
};

// The place of a marker in the world.
class InteractablePosition final : public AInteractableVistasObject<engine::Ref<engine::Node>> {
    ENGINE_TYPE(InteractablePosition, AInteractable)

public:
    void SetState(int stateIndex) override;
    void AnimateState(int stateIndex, float duration) override;
    void SetStatePreview(int stateIndex) override { Select(_variants, stateIndex); }

private:
    // Holds markers, not coordinates: a state's place is set by where its marker stands.
    std::vector<InteractableNodeSetting> _variants;
};

// Degrees in the world.
class InteractableRotation final : public AInteractableVistasObject<engine::Vec3> {
    ENGINE_TYPE(InteractableRotation, AInteractable)

public:
    void SetState(int stateIndex) override;
    void AnimateState(int stateIndex, float duration) override;
    void SetStatePreview(int stateIndex) override { Select(_variants, stateIndex); }

private:
    std::vector<InteractableVectorSetting> _variants;
};

// Size in each state, one factor per axis. The numbers are entered directly, unlike in
// InteractableTransform, where a marker supplies them.
class InteractableScale final : public AInteractableVistasObject<engine::Vec3> {
    ENGINE_TYPE(InteractableScale, AInteractable)

public:
    void SetState(int stateIndex) override;
    void AnimateState(int stateIndex, float duration) override;
    void SetStatePreview(int stateIndex) override { Select(_variants, stateIndex); }

private:
    std::vector<InteractableVectorSetting> _variants;
};

// Place, rotation and scale of a marker.
class InteractableTransform final : public AInteractableVistasObject<engine::Ref<engine::Node>> {
    ENGINE_TYPE(InteractableTransform, AInteractable)

public:
    void SetState(int stateIndex) override;
    void AnimateState(int stateIndex, float duration) override;
    void SetStatePreview(int stateIndex) override { Select(_variants, stateIndex); }

private:
    // Markers made for InteractablePosition fit here by type, but their rotation and scale then
    // count too.
    std::vector<InteractableNodeSetting> _variants;
};

}  // namespace Kestrova::Vistas
