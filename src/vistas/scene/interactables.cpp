/*
 * Switches colours, fades, effects, assets, nodes and transforms by the number of a state, which
 * is the position of its entry in _variants. SetState() shows a state at once, while
 * AnimateState() chooses a way by _changeStateAnimationType. Delayed and tweened changes mostly
 * end in SetState(), so that the exact final value is set and _currentVariant is brought up to
 * date there. Select() leaves _currentVariant alone when the number is out of range, so several
 * classes then show the former value again.
 */
#include "vistas/scene/interactables.h"

#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"

namespace Kestrova::Vistas {

using engine::Ease;
using Tillwick::AnimAction;
using Change = ChangeStateAnimationEnum;

ENGINE_DESCRIBE(InteractableColorSetting) {
    FIELD(stateId);
    FIELD(stateObject);
}
ENGINE_DESCRIBE(InteractableFadeSetting) {
    FIELD(stateId);
    FIELD(stateObject);
}
ENGINE_DESCRIBE(InteractableNodeSetting) {
    FIELD(stateId);
    FIELD(stateObject);
}
ENGINE_DESCRIBE(InteractableVectorSetting) {
    FIELD(stateId);
    FIELD(stateObject);
}
ENGINE_DESCRIBE(InteractableAnimationSetting) {
    FIELD(stateId);
    FIELD(stateObject);
}
// SetState() plays stateObject, and AnimateState() plays animatedObject. With autoreset on,
// AnimateState() leaves the resting effects of the states as they are.
ENGINE_DESCRIBE(InteractibleEffectSettings) {
    FIELD(stateId);
    FIELD(stateObject);
    FIELD(animatedObject);
    FIELD(autoreset);
}
// An entry needn't fill all of these. What is empty leaves that side of the object unchanged.
ENGINE_DESCRIBE(InteractableAsset) {
    FIELD(sprite);
    FIELD(skeleton);
    FIELD(mesh);
    FIELD(clip);
    FIELD(material);
}
ENGINE_DESCRIBE(InteractableAssetObjectSetting) {
    FIELD(stateId);
    FIELD(stateObject);
}

// Colour

ENGINE_DESCRIBE(InteractableColor) {
    FIELD(_variants);
    FIELD(startDelay);
    FIELD(_materialColorProp);
    FIELD(_renderer);
    FIELD(_material);
}

// A sprite takes the colour directly, a mesh through _material and only if a property is named. A
// line renderer is passed over in silence; anything else, also no renderer at all, gives the
// warning.
void InteractableColor::SetState(int stateIndex) {
    Select(_variants, stateIndex);
    if (engine::SpriteRenderer* sprite = Sprite()) {
        sprite->setColor(_currentVariant);
    } else if (dynamic_cast<engine::MeshRenderer*>(_renderer.get())) {
        if (_material && !_materialColorProp.empty())
            _material->setColor(_materialColorProp, _currentVariant);
    } else if (!dynamic_cast<engine::LineRenderer*>(_renderer.get())) {
        engine::logWarning("No rendereres present in: " + node().name());
    }
}

void InteractableColor::AnimateState(int stateIndex, float duration) {
    switch (_changeStateAnimationType) {
        case Change::None:
            // Without an animation the switch still waits for half of the time: with a duration of
            // 1 it comes at 0.5.
            return SetStateAfter(duration / 2, stateIndex);
        case Change::ScaleDownScaleUp:
            return ScaleDownUpAnim(stateIndex, duration);
        case Change::Tween:
            if (engine::SpriteRenderer* sprite = Sprite())
                engine::glide::tint(*sprite, _currentVariant, duration);
            return;
        case Change::Curve: {
            // The renderer's own material is preferred, so that the tween doesn't touch others
            // that share one. _material serves only when there is no renderer.
            const engine::AssetPtr<engine::Material> material =
                _renderer ? engine::AssetPtr<engine::Material>(&_renderer->ownMaterial()) : _material;
            if (!material) return;
            const std::string property = _materialColorProp.empty() ? "_Color" : _materialColorProp;
            _animTween = engine::glide::value<engine::Color>(
                             *this, [=] { return material ? material->color(property) : engine::Color(); },
                             [=](engine::Color color) {
                                 if (material) material->setColor(property, color);
                             },
                             _currentVariant, duration)
                             .ease(_customCurve)
                             .onComplete([this, stateIndex] { SetState(stateIndex); });
            return;
        }
        case Change::CrossFade:
            // A routine, because startDelay has to pass before the tint begins.
            startRoutine(CrossFadeEffect(stateIndex, duration));
            return;
    }
}

engine::Routine InteractableColor::CrossFadeEffect(int stateIndex, float duration) {
    co_await engine::waitSeconds(startDelay);
    engine::SpriteRenderer* sprite = Sprite();
    // Checked after the delay. Without a sprite or an entry for the state, the colour stays as it
    // is.
    if (!sprite || !Has(_variants, stateIndex)) co_return;
    _animTween =
        engine::glide::tint(*sprite, _variants[static_cast<std::size_t>(stateIndex)].stateObject, duration)
            .boundTo(*this)
            .onComplete([this, stateIndex] { SetState(stateIndex); });
}

// Fading

ENGINE_DESCRIBE(InteractableFade) {
    FIELD(_variants);
    FIELD(_fadeOutEasing);
    FIELD(_fadables);
}

// A selected value of true fades out, false brings back, as in Fadable::Fade(). Empty slots in the
// list are skipped.
void InteractableFade::FadeAll(bool animated, Ease ease) {
    for (const auto& fadable : _fadables) {
        if (fadable) fadable->Fade(_currentVariant, animated, ease);
    }
}

void InteractableFade::SetState(int stateIndex) {
    // Without variants there is nothing to select, and FadeAll() would force the initial value on
    // every fadable.
    if (_variants.empty()) return;
    Select(_variants, stateIndex);
    FadeAll(false, Ease::Linear);
}

void InteractableFade::AnimateState(int stateIndex, float duration) {
    // Everything but Tween, Curve included, switches at once after half of the time.
    if (_changeStateAnimationType != Change::Tween) return DefaultAnimState(stateIndex, duration);
    if (_variants.empty()) return;
    // Read before Select(), so it goes by the state being left: coming back from faded uses
    // _easing, leaving a visible one uses _fadeOutEasing.
    const Ease ease = _currentVariant ? _easing : _fadeOutEasing;
    Select(_variants, stateIndex);
    FadeAll(true, ease);
}

// Effects

ENGINE_DESCRIBE(InteractableAnimation) {
    FIELD(_variants);
}

// Disables the effects of all states first, so that at most the chosen one runs. A number out of
// range therefore just stops them, and _currentVariant keeps the last effect that was played.
void InteractableAnimation::Play(int stateIndex, AnimAction action) {
    for (const auto& variant : _variants) {
        if (variant.stateObject) variant.stateObject->Play(AnimAction::Disabled);
    }
    if (!Has(_variants, stateIndex)) return;
    const auto& effect = _variants[static_cast<std::size_t>(stateIndex)].stateObject;
    if (!effect) return;
    effect->Play(action);
    _currentVariant = effect;
}

ENGINE_DESCRIBE(InteractableAnimationEffect) {
    FIELD(_variants);
}

void InteractableAnimationEffect::PlayRestingBackward() const {
    for (const auto& variant : _variants) {
        if (variant.stateObject) variant.stateObject->Play(false);
    }
}

// A number out of range changes nothing here, unlike in InteractableAnimation::Play(), which stops
// the effects first.
void InteractableAnimationEffect::SetState(int stateIndex) {
    if (!Has(_variants, stateIndex)) return;
    const auto& state = _variants[static_cast<std::size_t>(stateIndex)];
    for (const auto& variant : _variants) {
        if (variant.stateObject) variant.stateObject->Play(false);
        // The animated effects are only reset when the new state has one itself.
        if (state.animatedObject && variant.animatedObject) variant.animatedObject->Play(false);
    }
    // Comes after the loop, which has also played this state's effect with false.
    if (state.stateObject) state.stateObject->Play(true);
}

void InteractableAnimationEffect::AnimateState(int stateIndex, float) {
    if (!Has(_variants, stateIndex)) return;
    const auto& state = _variants[static_cast<std::size_t>(stateIndex)];
    // A state without an animated effect leaves the resting ones untouched too.
    if (!state.animatedObject) return;
    if (!state.autoreset) PlayRestingBackward();
    state.animatedObject->Play(true);
}

// Assets

ENGINE_DESCRIBE(InteractableAssetObject) {
    FIELD(_variants);
    OPTIONAL(_spriteRenderer);
    OPTIONAL(_renderer);
    OPTIONAL(_audioSource);
    OPTIONAL(_meshFilter);
    OPTIONAL(_skeletonRenderer);
    OPTIONAL(_image);
}

// Applies each part of the asset for which the object has a matching component. Parts that are
// missing on either side are skipped, so one entry may change only the sprite and another only the
// sound.
void InteractableAssetObject::SetState(int stateIndex) {
    Select(_variants, stateIndex);
    const InteractableAsset& asset = _currentVariant;
    if (asset.sprite && _spriteRenderer) _spriteRenderer->setSprite(asset.sprite);
    if (asset.sprite && _image) _image->setSprite(asset.sprite);
    if (asset.skeleton && _skeletonRenderer) {
        _skeletonRenderer->setData(asset.skeleton.get());
        // The new data is set first, so that the figure is set up from it.
        _skeletonRenderer->initialize(true);
    }
    if (asset.mesh && _meshFilter) _meshFilter->mesh = asset.mesh->mesh;
    if (asset.clip && _audioSource) _audioSource->setClip(asset.clip);
    // The material is the last part; nothing after it would be skipped by this return.
    if (!asset.material) return;
    if (_renderer) {
        // A renderer takes precedence. Only without one is a Graphic on the same node looked for.
        _renderer->setMaterial(asset.material);
    } else if (auto* graphic = node().get<engine::Graphic>()) {
        graphic->setMaterial(asset.material);
    }
}

void InteractableAssetObject::AnimateState(int stateIndex, float duration) {
    // Assets can't be blended, so every type but scaling switches them halfway through the time.
    if (_changeStateAnimationType == Change::ScaleDownScaleUp) return ScaleDownUpAnim(stateIndex, duration);
    DefaultAnimState(stateIndex, duration);
}

// Nodes

ENGINE_DESCRIBE(InteractableScenenodes) {
    FIELD(_variants);
    FIELD(startDelay);
}

void InteractableScenenodes::SetState(int stateIndex) {
    Select(_variants, stateIndex);
    // All are hidden before one is shown. The other way round, a node that serves two states could
    // be switched off again.
    for (const auto& variant : _variants) {
        if (variant.stateObject) variant.stateObject->setActive(false);
    }
    if (!Has(_variants, stateIndex)) return;
    if (const auto& shown = _variants[static_cast<std::size_t>(stateIndex)].stateObject)
        shown->setActive(true);
    SetAlpha(stateIndex, 1);  // an earlier cross-fade may have left it transparent
}

void InteractableScenenodes::AnimateState(int stateIndex, float duration) {
    if (_changeStateAnimationType == Change::CrossFade) {
        startRoutine(Crossfade(stateIndex, duration));
    } else if (_changeStateAnimationType == Change::ScaleDownScaleUp) {
        ScaleDownUpAnim(stateIndex, duration);
    } else {
        DefaultAnimState(stateIndex, duration);
    }
}

// The sprites below the node of a state; empty for a number out of range or an entry without a
// node.
std::vector<engine::SpriteRenderer*> InteractableScenenodes::Sprites(int stateIndex) const {
    if (!Has(_variants, stateIndex)) return {};
    const auto& shown = _variants[static_cast<std::size_t>(stateIndex)].stateObject;
    return shown ? shown->getAllInChildren<engine::SpriteRenderer>(true)
                 : std::vector<engine::SpriteRenderer*>();
}

void InteractableScenenodes::SetAlpha(int stateIndex, float alpha) const {
    for (engine::SpriteRenderer* sprite : Sprites(stateIndex)) {
        // A fade still running would overwrite the alpha set below.
        engine::glide::killAll(*sprite);
        sprite->setAlpha(alpha);
    }
}

// Fades the old nodes out in half the time while the new one comes in over all of it. With a
// startDelay of 0.2 and a duration of 1, the old ones are transparent at 0.7 and the new one is
// opaque at 1.2.
engine::Routine InteractableScenenodes::Crossfade(int stateIndex, float duration) {
    co_await engine::waitSeconds(startDelay);
    for (int i = 0; i < static_cast<int>(_variants.size()); ++i) {
        // This includes the sprites of the new state, whose fade SetAlpha() ends again below.
        for (engine::SpriteRenderer* sprite : Sprites(i)) engine::glide::fade(*sprite, 0, duration / 2);
    }
    if (!Has(_variants, stateIndex)) co_return;
    const auto& shown = _variants[static_cast<std::size_t>(stateIndex)].stateObject;
    // Made active while the old nodes are still visible, so that both can be seen during the
    // change.
    if (shown) shown->setActive(true);
    SetAlpha(stateIndex, 0);
    for (engine::SpriteRenderer* sprite : Sprites(stateIndex)) engine::glide::fade(*sprite, 1, duration);
    // By now the old nodes have faded out and can be switched off without a visible jump.
    co_await engine::waitSeconds(duration / 2);
    Select(_variants, stateIndex);
    for (const auto& variant : _variants) {
        // The comparison keeps a node that another state shares with the new one.
        if (variant.stateObject && variant.stateObject != shown) variant.stateObject->setActive(false);
    }
}

// Places

ENGINE_DESCRIBE(InteractablePosition) {
    FIELD(_variants);
}

void InteractablePosition::SetState(int stateIndex) {
    Select(_variants, stateIndex);
    // The place is read from the marker at the time of the switch, so a marker that has moved
    // counts with its new position.
    if (_currentVariant) node().setPosition(_currentVariant->position());
}

void InteractablePosition::AnimateState(int stateIndex, float duration) {
    if (_changeStateAnimationType == Change::None) return SetStateAfter(duration / 2, stateIndex);
    if (_changeStateAnimationType == Change::ScaleDownScaleUp) return ScaleDownUpAnim(stateIndex, duration);
    // Only Tween and Curve go on from here, and only for a state that has an entry.
    if (!IsTweened() || !Has(_variants, stateIndex)) return;
    const auto& marker = _variants[static_cast<std::size_t>(stateIndex)].stateObject;
    if (!marker) return;
    // Only x and y are tweened. SetState() at the end takes over the whole position, z included.
    Eased(engine::glide::moveX(node(), marker->position().x, duration));
    _animTween = Eased(engine::glide::moveY(node(), marker->position().y, duration))
                     .boundTo(*this)
                     .onComplete([this, stateIndex] { SetState(stateIndex); });
}

ENGINE_DESCRIBE(InteractableRotation) {
    FIELD(_variants);
}

void InteractableRotation::SetState(int stateIndex) {
    Select(_variants, stateIndex);
    // The variants hold Euler angles, which are turned into a quaternion here.
    node().setRotation(engine::Quaternion::fromEuler(_currentVariant));
}

void InteractableRotation::AnimateState(int stateIndex, float duration) {
    if (_changeStateAnimationType == Change::None) return SetStateAfter(duration / 2, stateIndex);
    if (_changeStateAnimationType == Change::ScaleDownScaleUp) return ScaleDownUpAnim(stateIndex, duration);
    if (!IsTweened() || !Has(_variants, stateIndex)) return;
    // The tween takes the angles as they are, and SetState() sets the same ones at the end.
    const engine::Vec3 degrees = _variants[static_cast<std::size_t>(stateIndex)].stateObject;
    _animTween =
        Eased(engine::glide::rotate(node(), degrees, duration)).boundTo(*this).onComplete([this, stateIndex] {
            SetState(stateIndex);
        });
}

ENGINE_DESCRIBE(InteractableScale) {
    FIELD(_variants);
}

void InteractableScale::SetState(int stateIndex) {
    Select(_variants, stateIndex);
    node().setLocalScale(_currentVariant);
}

void InteractableScale::AnimateState(int stateIndex, float duration) {
    if (_changeStateAnimationType == Change::None) return SetStateAfter(duration / 2, stateIndex);
    if (_changeStateAnimationType == Change::ScaleDownScaleUp) return ScaleDownUpAnim(stateIndex, duration);
    // A type without a tween, or a number out of range, goes straight to SetState(), which for the
    // latter sets the last selected scale again.
    if (!IsTweened() || !Has(_variants, stateIndex)) return SetState(stateIndex);
    const engine::Vec3 scale = _variants[static_cast<std::size_t>(stateIndex)].stateObject;
    _animTween =
        Eased(engine::glide::scale(node(), scale, duration)).boundTo(*this).onComplete([this, stateIndex] {
            SetState(stateIndex);
        });
}

ENGINE_DESCRIBE(InteractableTransform) {
    FIELD(_variants);
}

void InteractableTransform::SetState(int stateIndex) {
    Select(_variants, stateIndex);
    // Nothing is moved until a state with a marker has been selected.
    if (!_currentVariant) return;
    // Position and rotation are taken from the marker as position() and rotation(), but the scale
    // as localScale(), to match setLocalScale().
    node().setPosition(_currentVariant->position());
    node().setRotation(_currentVariant->rotation());
    node().setLocalScale(_currentVariant->localScale());
}

void InteractableTransform::AnimateState(int stateIndex, float duration) {
    if (_changeStateAnimationType == Change::None) return SetStateAfter(duration / 2, stateIndex);
    if (_changeStateAnimationType == Change::ScaleDownScaleUp) return ScaleDownUpAnim(stateIndex, duration);
    if (!IsTweened() || !Has(_variants, stateIndex)) return;
    const auto& marker = _variants[static_cast<std::size_t>(stateIndex)].stateObject;
    if (!marker) return;
    Eased(engine::glide::moveX(node(), marker->position().x, duration));
    Eased(engine::glide::moveY(node(), marker->position().y, duration));
    // The rotate tween takes Euler angles, so the marker's quaternion is converted first.
    Eased(engine::glide::rotate(node(), marker->rotation().toEuler(), duration));
    // All four tweens last equally long. The scale alone carries the callback, so SetState() runs
    // once and settles position, rotation and scale together.
    _animTween = Eased(engine::glide::scale(node(), marker->localScale(), duration))
                     .boundTo(*this)
                     .onComplete([this, stateIndex] { SetState(stateIndex); });
}

}  // namespace Kestrova::Vistas
