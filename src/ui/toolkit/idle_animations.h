#pragma once

#include <string>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/draw/sprite.h"
#include "engine/draw/texture.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"
#include "engine/tween/curve.h"
#include "engine/tween/tween.h"

namespace engine {
class Image;
class OssaGraphic;
class OssaRenderer;
class OssaView;
class RectTransform;
}  // namespace engine

namespace Kestrova::Tillwick {
class BaseEffect;
}

// Components that move by themselves as long as they are shown.
namespace Kestrova::Tillwick::Presentation {

// Lets the image on its node fade down and up.
class FlickeringGlow final : public engine::Component {
    ENGINE_TYPE(FlickeringGlow, engine::Component)

public:
    void enabled() override;
    void disabled() override { _tween.kill(); }

private:
    float _minGlow = 0.5f, _flickerDuration = 1;
    engine::Tween _tween;
};

// Lets a hand or an arrow bob down and up.
class IndicatorAnimator final : public engine::Component {
    ENGINE_TYPE(IndicatorAnimator, engine::Component)

public:
    void created() override;
    void PlayAnimation();
    float Duration() const { return _duration; }
    void SetDuration(float seconds) { _duration = seconds; }
    float Distance() const { return _distance; }
    void SetDistance(float distance) { _distance = distance; }

private:
    engine::Ref<engine::RectTransform> _indicator;
    engine::Curve _animationCurve;
    float _duration = 1;  // down and up
    float _distance = 30;
    bool _playOnAwake = true;
    engine::Vec2 _initialPosition;
};

class Rotator final : public engine::Component {
    ENGINE_TYPE(Rotator, engine::Component)

public:
    void update() override;

private:
    float _speed = 10;  // degrees in a second
};

// Shows the frames of one picture in turn, row by row from the lower left one, on the image of its node.
class SpriteSheetAnimator final : public engine::Component {
    ENGINE_TYPE(SpriteSheetAnimator, engine::Component)

public:
    void created() override;
    void enabled() override;

private:
    engine::Routine ShowFrames();

    engine::AssetPtr<engine::Texture> _spriteSheet;
    int _rowCount = 0, _columnCount = 0;
    float _framesPerSecond = 0;
    std::vector<engine::AssetPtr<engine::Sprite>> _sprites;
    std::size_t _currentFrame = 0;
};

// Shows an animation of a figure at a moment of its own: a bar that fills, a plant that grows.
class OssaSliderBase : public engine::Component {
    ENGINE_TYPE(OssaSliderBase, engine::Component)

public:
    // From 0 to 1.
    void SetProgress(float progress) { _progress = progress; }
    void update() override;

protected:
    virtual engine::OssaView* View() const = 0;

private:
    std::string fillAnimationName;
    float _progress = 0;
};

class OssaSlider final : public OssaSliderBase {
    ENGINE_TYPE(OssaSlider, OssaSliderBase)

protected:
    engine::OssaView* View() const override;

private:
    engine::Ref<engine::OssaGraphic> skeletonGraphic;
};

class SpriteOssaSlider final : public OssaSliderBase {
    ENGINE_TYPE(SpriteOssaSlider, OssaSliderBase)

protected:
    engine::OssaView* View() const override;

private:
    engine::Ref<engine::OssaRenderer> skeletonGraphic;
};

// Plays an effect each time it is shown.
class BaseEffectAutoStart final : public engine::Component {
    ENGINE_TYPE(BaseEffectAutoStart, engine::Component)

public:
    void enabled() override;

private:
    engine::Ref<BaseEffect> _mainFX;
};

}  // namespace Kestrova::Tillwick::Presentation
