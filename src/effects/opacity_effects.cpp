/*
 * Fades canvas groups, images, meshes and sprites to a set alpha, mostly with a tween that Play()
 * starts and that can begin from a fixed alpha or, in some classes, from the present one.
 * CanvasGroupParams also switches a group's flags when its fade is over, and ImageBlinkEffect goes
 * up and down again. A mesh has no alpha of its own to fade here, so its tween runs on a stored
 * progress that Draw() turns into a colour.
 */
#include "effects/opacity_effects.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/draw/material.h"
#include "engine/draw/renderer.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas_group.h"

namespace Kestrova::Tillwick {

using engine::glide::fade;

ENGINE_DESCRIBE(CanvasGroupOpacityTweenEffect) {
    FIELD(_canvasGroup);
    FIELD(_targetAlpha);
    FIELD(_startAlpha);
    OPTIONAL(_onCompleteEffect);
}

void CanvasGroupOpacityTweenEffect::started() {
    if (autostart && _canvasGroup) _canvasGroup->setAlpha(_startAlpha);
}

void CanvasGroupOpacityTweenEffect::Play() {
    BaseEffect::Play();
    if (!_canvasGroup) return;
    // A negative start value means fading from whatever alpha the group has. Otherwise the start
    // shows at once, before the delay.
    if (_startAlpha >= 0) _canvasGroup->setAlpha(_startAlpha);
    _fadeTween = fade(*_canvasGroup, _targetAlpha, Duration())
                     .ease(EaseType)
                     .loops(GetLoops(), loopType)
                     .delay(Delay())
                     .boundTo(*this)
                     .onComplete([this] {
                         PlayIfSet(_onCompleteEffect);
                         // Set once more, since loops or the effect just played may have left
                         // another alpha.
                         if (_canvasGroup) _canvasGroup->setAlpha(_targetAlpha);
                     });
}

bool CanvasGroupOpacityTweenEffect::IsValid(const std::string&) {
    return _canvasGroup || Reject(" GetGrpup is NULL");
}

ENGINE_DESCRIBE(CanvasGroupParams) {
    FIELD(_canvasGroup);
    FIELD(_alpha);
    FIELD(_interactable);
    FIELD(_blockRaycast);
    FIELD(_ignoreParentGroups);
    OPTIONAL(_completeEffect);
    FIELD(_useAlpha);
}

// The flags change only at the end, with or without a fade. If neither a delay nor a duration is
// set, everything happens within this call.
void CanvasGroupParams::Play() {
    BaseEffect::Play();
    if (!_canvasGroup) return;
    const auto finish = [this] {
        SetFlags(false);
        PlayIfSet(_completeEffect);
    };
    if (duration <= 0 && delay <= 0) {
        if (_useAlpha) _canvasGroup->setAlpha(_alpha);
        return finish();
    }
    // Without alpha, an empty timer takes the place of the fade, so the flags still wait for the
    // delay and the duration.
    _alphaTween = _useAlpha ? fade(*_canvasGroup, _alpha, duration).boundTo(*this)
                            : engine::glide::call(*this, duration, {}).unscaled(false);
    _alphaTween.delay(delay).onComplete(finish);
}

void CanvasGroupParams::Interrupting() {
    _alphaTween.kill();
    if (!_canvasGroup) return;
    if (_useAlpha) _canvasGroup->setAlpha(1 - _alpha);
    SetFlags(true);
}

void CanvasGroupParams::SetFlags(bool opposite) const {
    if (!_canvasGroup) return;
    _canvasGroup->setInteractable(_interactable != opposite);
    _canvasGroup->setBlocksTouches(_blockRaycast != opposite);
    _canvasGroup->setIgnoresParents(_ignoreParentGroups != opposite);
}

ENGINE_DESCRIBE(ImageBlinkEffect) {
    FIELD(_image);
    FIELD(_outEase);
    FIELD(_inEase);
}

void ImageBlinkEffect::started() {
    if (autostart) Play();
    // Also without autostart, so that the image is unseen until its first blink.
    Hide();
}

void ImageBlinkEffect::Hide() const {
    if (_image) _image->setAlpha(0);
}

void ImageBlinkEffect::Play() {
    BaseEffect::Play();
    Hide();
    _delayTween = engine::glide::call(*this, Delay(), [this] { FadeOut(); });
}

void ImageBlinkEffect::FadeOut() {
    if (!_image) return;
    _fadeTween = fade(*_image, 1, Duration() / 2).ease(_outEase).delay(Delay()).boundTo(*this);
    _fadeTween.onComplete([this] {
        if (_image) _fadeTween = fade(*_image, 0, Duration() / 2).ease(_inEase).boundTo(*this);
    });
}

void ImageBlinkEffect::Rewind() {
    _delayTween.kill();
    _fadeTween.kill();
    Hide();
}

ENGINE_DESCRIBE(ImageOpacityTweenEffect) {
    FIELD(m_Image);
    FIELD(End);
    FIELD(From);
}

void ImageOpacityTweenEffect::started() {
    if (m_Image) m_Image->setAlpha(From);
}

void ImageOpacityTweenEffect::Play() {
    BaseEffect::Play();
    if (!m_Image) return;
    // A replay would otherwise begin at the alpha that the last one left.
    m_Image->setAlpha(From);
    fade(*m_Image, End, Duration())
        .ease(EaseType)
        .loops(GetLoops(), loopType)
        .delay(Delay())
        .unscaled(ignoreUpdate);
}

ENGINE_DESCRIBE(MeshOpacityTweenEffect) {
    FIELD(_meshRenderer);
    FIELD(_startValue);
    FIELD(_endValue);
}

void MeshOpacityTweenEffect::Play() {
    _tweenDo.kill();
    BaseEffect::Play();
    if (!_meshRenderer) return engine::logWarning("GetRenderer is Empty");
    // Draw() gives the colour to the renderer's property block and leaves the material alone, so
    // reading the material at each Play() doesn't pick up an alpha that is already faded.
    const engine::Material* material = _meshRenderer->material();
    _originalColor = material ? material->tint() : engine::Color();
    if (duration <= 0) return Draw(_endValue);
    After(Delay(), _tweenDelay, [this] { Do(); });
}

void MeshOpacityTweenEffect::Do() {
    // Must come before the tween: Draw() also sets _progress, which is where the tween starts.
    Draw(_startValue);
    _tweenDo = engine::glide::value<float>(
        *this, [this] { return _progress; }, [this](float alpha) { Draw(alpha); }, _endValue, Duration());
    _tweenDo.unscaled(ignoreUpdate);
}

void MeshOpacityTweenEffect::Draw(float alpha) {
    _progress = alpha;
    if (!_meshRenderer) return;
    _meshRenderer->setPropertyBlock(engine::PropertyBlock{_originalColor.withAlpha(alpha)});
}

bool MeshOpacityTweenEffect::IsValid(const std::string&) {
    return _meshRenderer || Reject(" GetRenderer is NULL");
}

ENGINE_DESCRIBE(SpriteOpacityTweenEffect) {
    FIELD(_renderer);
    FIELD(_startValue);
    FIELD(_useOriginalOpacity);
    FIELD(_endValue);
}

void SpriteOpacityTweenEffect::Play() {
    BaseEffect::Play();
    // Comes before the early returns below, or an older fade would overwrite an alpha set at once.
    _fadeTween.kill();
    if (!_renderer) return engine::logWarning("GetRenderer is Empty");
    if (!_useOriginalOpacity) _renderer->setAlpha(_startValue);
    if (Duration() <= 0) return _renderer->setAlpha(_endValue);
    _fadeTween = fade(*_renderer, _endValue, Duration()).delay(Delay()).unscaled(ignoreUpdate).boundTo(*this);
}

bool SpriteOpacityTweenEffect::IsValid(const std::string&) {
    return _renderer || Reject(" GetRenderer is NULL");
}

ENGINE_DESCRIBE(SpriteOpacityTweenGroupEffect) {
    OPTIONAL(Root);
    FIELD(_renderers);
    FIELD(_useOriginalValue);
    FIELD(StartValue);
    FIELD(End);
    OPERATION(GetRenderersList);
}

void SpriteOpacityTweenGroupEffect::Play() {
    BaseEffect::Play();
    After(Delay(), _tweenDelay, [this] { Fading(); });
}

void SpriteOpacityTweenGroupEffect::Fading() {
    for (const engine::Ref<engine::SpriteRenderer>& renderer : _renderers) {
        if (!renderer) continue;
        if (Duration() <= 0) {
            renderer->setAlpha(End);
            continue;
        }
        // Happens after the delay, so until then the sprites keep their alpha. With
        // _useOriginalValue each one starts from its own.
        if (!_useOriginalValue) renderer->setAlpha(StartValue);
        fade(*renderer, End, Duration()).unscaled(ignoreUpdate).boundTo(*this);
    }
}

bool SpriteOpacityTweenGroupEffect::IsValid(const std::string&) {
    const std::string name = " " + node().name();
    // The checks don't stop at the first failure, so one call can report several problems.
    bool isValid = Root || Reject(name + " Root is null");
    if (_renderers.empty()) isValid = Reject(name + " GetRenderers container is empty");
    const auto isMissing = [](const auto& renderer) { return !renderer; };
    if (std::ranges::any_of(_renderers, isMissing)) isValid = Reject(name + " has NULL renderers");
    return isValid;
}

// Rebuilds the list from nothing, so entries set by hand are lost. Without a Root that has
// children, only the node's own renderer is taken, if there is one.
void SpriteOpacityTweenGroupEffect::GetRenderersList() {
    _renderers.clear();
    if (Root && Root->childCount() > 0) {
        for (auto* renderer : Root->getAllInChildren<engine::SpriteRenderer>(true)) {
            _renderers.emplace_back(renderer);
        }
    }
    if (auto* own = node().get<engine::SpriteRenderer>()) _renderers.emplace_back(own);
}

}  // namespace Kestrova::Tillwick
