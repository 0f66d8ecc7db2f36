/*
 * Small looping or progress-driven animations, each a component that works on its own. Some hand
 * the motion to a tween that repeats, some step in update(), and the sprite sheet runs a routine
 * that waits between frames. The two sliders share one update() in their base and differ in the
 * view that they supply to it.
 */
#include "ui/toolkit/idle_animations.h"

#include "effects/base_effect.h"
#include "engine/anim/ossa_view.h"
#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(FlickeringGlow) {
    FIELD(_minGlow);
    FIELD(_flickerDuration);
}

void FlickeringGlow::enabled() {
    engine::Image* image = node().get<engine::Image>();
    if (!image) return;
    // Minus one loop means without end, and Yoyo runs each second pass backwards, so a full cycle
    // takes twice _flickerDuration. The tween is kept because disabled() has to kill it.
    _tween = glide::fade(*image, _minGlow, _flickerDuration)
                 .loops(-1, engine::LoopType::Yoyo)
                 .ease(engine::Ease::InOutSine);
}

ENGINE_DESCRIBE(IndicatorAnimator) {
    FIELD(_indicator);
    FIELD(_animationCurve);
    FIELD(_duration);
    FIELD(_distance);
    FIELD(_playOnAwake);
    OPERATION(PlayAnimation);
}

void IndicatorAnimator::created() {
    // Must be stored before the first PlayAnimation, which takes both of its targets from it.
    _initialPosition = _indicator->anchoredPosition();
    if (_playOnAwake) PlayAnimation();
}

// Plays one cycle and calls itself at the end. As each cycle is built anew, a changed duration or
// distance takes effect with the next one.
void IndicatorAnimator::PlayAnimation() {
    const auto move = [this](float to) {
        engine::Tween tween = glide::moveAnchoredY(*_indicator, to, _duration / 2);
        return _animationCurve.isEmpty() ? tween : tween.ease(_animationCurve);
    };
    engine::Sequence cycle = glide::sequence();
    // Both targets are absolute, so repeated cycles don't drift: from y = 100 with distance 30 it
    // goes to 70 and back to 100, each in half of _duration.
    cycle.append(move(_initialPosition.y - _distance)).append(move(_initialPosition.y));
    cycle.boundTo(*this).onComplete([this] { PlayAnimation(); });
}

ENGINE_DESCRIBE(Rotator) {
    FIELD(_speed);
}

void Rotator::update() {
    // Scaled by the frame's time, the turn doesn't depend on the frame rate: speed 10 and a frame
    // of 0.02 seconds give 0.2 degrees.
    node().rotate({0, 0, _speed * engine::Session::current().clock().deltaTime()});
}

ENGINE_DESCRIBE(SpriteSheetAnimator) {
    FIELD(_spriteSheet);
    FIELD(_rowCount);
    FIELD(_columnCount);
    FIELD(_framesPerSecond);
}

void SpriteSheetAnimator::created() {
    if (!_spriteSheet || _rowCount < 1 || _columnCount < 1) return;
    // Whole-number division drops a remainder: 130 pixels in 4 columns give frames of 32, and the
    // last 2 pixels go unused.
    const int width = _spriteSheet->width() / _columnCount, height = _spriteSheet->height() / _rowCount;
    for (int row = 0; row < _rowCount; ++row) {
        for (int column = 0; column < _columnCount; ++column) {
            const engine::Rect part{static_cast<float>(column * width), static_cast<float>(row * height),
                                    static_cast<float>(width), static_cast<float>(height)};
            _sprites.push_back(engine::Sprite::create(_spriteSheet, part, {}, _spriteSheet->name()));
        }
    }
}

void SpriteSheetAnimator::enabled() {
    // ShowFrames takes a remainder by the number of sprites, so it must not start with none.
    if (!_sprites.empty() && node().get<engine::Image>()) startRoutine(ShowFrames());
}

engine::Routine SpriteSheetAnimator::ShowFrames() {
    for (;;) {
        // Wraps from the last frame to 0. The index is a member, so a routine started later goes
        // on from where the former one stood.
        _currentFrame = (_currentFrame + 1) % _sprites.size();
        if (auto* image = node().get<engine::Image>()) image->setSprite(_sprites[_currentFrame]);
        co_await engine::waitSeconds(1 / _framesPerSecond);
    }
}

ENGINE_DESCRIBE(OssaSliderBase) {
    FIELD(fillAnimationName);
    FIELD(_progress);
}

// Sets the pose from the progress in each frame. The named animation gives just the length; the
// time is written to the current entry, whichever animation that one plays.
void OssaSliderBase::update() {
    engine::OssaView* view = View();
    if (!view || !view->state()) return;
    const engine::AnimationClip* animation = view->data()->findAnimation(fillAnimationName);
    engine::OssaEntry* entry = view->state()->current();
    if (!animation || !entry) return;
    // It moves by the progress alone.
    view->state()->timeScale = 0;
    // Progress 0.25 of an animation of 2 seconds gives the pose at 0.5 seconds. The advance by 0
    // then applies it without moving the time on.
    entry->time = _progress * animation->length;
    view->advance(0);
}

ENGINE_DESCRIBE(OssaSlider) {
    FIELD(skeletonGraphic);
    OPERATION(SetProgress);
}
ENGINE_DESCRIBE(SpriteOssaSlider) {
    FIELD(skeletonGraphic);
}

engine::OssaView* OssaSlider::View() const {
    return skeletonGraphic.get();
}
engine::OssaView* SpriteOssaSlider::View() const {
    return skeletonGraphic.get();
}

ENGINE_DESCRIBE(BaseEffectAutoStart) {
    FIELD(_mainFX);
}

void BaseEffectAutoStart::enabled() {
    // Used without a test, so _mainFX has to be assigned before the component is enabled.
    _mainFX->Play();
}

}  // namespace Kestrova::Tillwick::Presentation
