#pragma once

#include <string>
#include <vector>

#include "effects/base_effect.h"

namespace engine {
class CanvasGroup;
class Image;
class MeshRenderer;
class SpriteRenderer;
}  // namespace engine

namespace Kestrova::Tillwick {

// Fades a part of a screen from one opacity to another.
class CanvasGroupOpacityTweenEffect final : public TweenBaseEffect {
    ENGINE_TYPE(CanvasGroupOpacityTweenEffect, TweenBaseEffect)

public:
    // Only takes the first opacity, and only if it starts by itself.
    void started() override;
    using TweenBaseEffect::Interrupting;
    using TweenBaseEffect::Play;
    void Play() override;
    void Interrupting() override { _fadeTween.kill(); }
    bool IsValid(const std::string& sender) override;

private:
    engine::Ref<engine::CanvasGroup> _canvasGroup;
    float _targetAlpha = 0, _startAlpha = 0;  // below 0 it begins with what is there
    engine::Ref<BaseEffect> _onCompleteEffect;
    engine::Tween _fadeTween;
};

// Puts a part of a screen into a state: how visible it is, and whether it takes touches.
class CanvasGroupParams final : public BaseEffect {
    ENGINE_TYPE(CanvasGroupParams, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    // Takes the opposite state.
    using BaseEffect::Interrupting;
    void Interrupting() override;

private:
    void SetFlags(bool opposite) const;

    engine::Ref<engine::CanvasGroup> _canvasGroup;
    float _alpha = 1;
    bool _interactable = true, _blockRaycast = true, _ignoreParentGroups = false;
    engine::Ref<BaseEffect> _completeEffect;
    bool _useAlpha = true;
    engine::Tween _alphaTween;
};

// Lets an image fade up and down again, once. Its delay counts twice.
class ImageBlinkEffect final : public BaseEffect {
    ENGINE_TYPE(ImageBlinkEffect, BaseEffect)

public:
    void started() override;
    using BaseEffect::Play;
    void Play() override;
    void Rewind() override;

private:
    void Hide() const;
    void FadeOut();

    engine::Ref<engine::Image> _image;
    engine::Ease _outEase = engine::Ease::Linear, _inEase = engine::Ease::Linear;
    engine::Tween _fadeTween, _delayTween;
};

class ImageOpacityTweenEffect final : public TweenBaseEffect {
    ENGINE_TYPE(ImageOpacityTweenEffect, TweenBaseEffect)

public:
    // Only takes the first opacity.
    void started() override;
    using TweenBaseEffect::Play;
    void Play() override;

private:
    engine::Ref<engine::Image> m_Image;
    float End = 0, From = 0;
};

// Fades a mesh in the colour of its material, which stays as it is for others.
class MeshOpacityTweenEffect final : public BaseEffect {
    ENGINE_TYPE(MeshOpacityTweenEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    bool IsValid(const std::string& sender) override;

private:
    void Do();
    void Draw(float alpha);

    engine::Ref<engine::MeshRenderer> _meshRenderer;
    float _startValue = 0, _endValue = 0;
    float _progress = 0;
    engine::Tween _tweenDo, _tweenDelay;
    engine::Color _originalColor;
};

class SpriteOpacityTweenEffect final : public BaseEffect {
    ENGINE_TYPE(SpriteOpacityTweenEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    bool IsValid(const std::string& sender) override;

private:
    engine::Ref<engine::SpriteRenderer> _renderer;
    float _startValue = 0;
    bool _useOriginalOpacity = true;  // begins where the sprite is
    float _endValue = 0;
    engine::Tween _fadeTween;
};

// Fades many sprites together.
class SpriteOpacityTweenGroupEffect final : public BaseEffect {
    ENGINE_TYPE(SpriteOpacityTweenGroupEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    bool IsValid(const std::string& sender) override;
    bool IsRootPresent() const { return static_cast<bool>(Root); }
    // Takes all sprites below the root, and its own.
    void GetRenderersList();

private:
    void Fading();

    engine::Ref<engine::Node> Root;
    std::vector<engine::Ref<engine::SpriteRenderer>> _renderers;
    bool _useOriginalValue = true;
    float StartValue = 0, End = 0;
    engine::Tween _tweenDelay;
};

}  // namespace Kestrova::Tillwick
