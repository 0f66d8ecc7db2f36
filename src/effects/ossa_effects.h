#pragma once

#include <string>

#include "effects/base_effect.h"

namespace engine {
class OssaGraphic;
class OssaRenderer;
}  // namespace engine

namespace Kestrova::Tillwick {

// Figures of the world that stand still aren't drawn anew: a large mesh interval freezes their pose.
namespace FigureRedraw {
constexpr int INTERVAL_FOR_LATE_UPDATE = 1000;
// Shows the present pose once more before it freezes.
void Freeze(engine::OssaRenderer& figure);
// Each frame, or each second one on small devices. Before the game has started, it stays as it is.
void Resume(engine::OssaRenderer& figure);
}  // namespace FigureRedraw

// Shows a figure on a canvas, plays one of its animations and hides it again.
class OssaPlayEffect final : public BaseEffect {
    ENGINE_TYPE(OssaPlayEffect, BaseEffect)

public:
    // Prepares and hides the figure; nothing plays by itself.
    void started() override;
    using BaseEffect::Play;
    void Play() override;
    // The animation's length; that of the last time while the figure is hidden.
    float Duration() override;
    using BaseEffect::Interrupting;
    void Interrupting() override;
    bool IsValid(const std::string& sender) override;
    // At once and one time, on any track.
    void PlayClip(const std::string& animation, int id);

private:
    bool IsReady() const;
    void Start();
    void Hide();
    void Completed();

    engine::Ref<engine::OssaGraphic> Effect;
    std::string animation_name = "null";
    float _delayDissable = 1;  // from the animation's end; 0: it stays
    bool _startCheck = true;   // a new figure each time it is shown
    engine::Ref<BaseEffect> onCompleteEffect;
    engine::Tween _completionTween;
};

// Plays an animation of a figure on a canvas that is shown already. Tells its end by another effect only.
class OssaUIPlayEffect final : public BaseEffect {
    ENGINE_TYPE(OssaUIPlayEffect, BaseEffect)

public:
    void created() override;
    using BaseEffect::Play;
    void Play() override;
    using BaseEffect::Interrupting;
    void Interrupting() override { PlayIfSet(onComplete); }
    bool IsCorrect() const;
    const std::string& CurAnim() const { return animation_name; }
    void SetAnimName(std::string anim) { animation_name = std::move(anim); }

private:
    void Start();

    engine::Ref<engine::OssaGraphic> Effect;
    std::string animation_name = "null";
    bool useSkin = false;
    std::string skin_name = "default";
    engine::Ref<BaseEffect> onComplete;  // at each end of the animation
};

// Changes how fast a figure on a canvas moves.
class OssaUISpeedEffect final : public BaseEffect {
    ENGINE_TYPE(OssaUISpeedEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    void Play(float value) override;
    bool IsCorrect() const;

private:
    void SetSpeed();

    engine::Ref<engine::OssaGraphic> Effect;
    float animation_speed = 1;
};

// Tints a figure on a canvas.
class UIOssaColorEffect final : public BaseEffect {
    ENGINE_TYPE(UIOssaColorEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    using BaseEffect::Interrupting;
    void Interrupting() override;

private:
    void Tint();

    engine::Ref<engine::OssaGraphic> _skeletonGraphics;
    engine::Color FromColor, ToColor;
    engine::Ref<BaseEffect> onCompleteAction;
    engine::Tween _tweenColor, _tweenDelay;
};

// Fades a figure of the world.
class OssaColorEffect final : public BaseEffect {
    ENGINE_TYPE(OssaColorEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    bool IsValid(const std::string& sender) override;
    bool IsRootPresent() const { return static_cast<bool>(animationScript); }

private:
    engine::Ref<engine::OssaRenderer> animationScript;
    float _fromAlpha = 1, _toAlpha = 0;
    engine::Ref<BaseEffect> onCompleteAction;
    engine::Tween _tweenColor;
};

// Lets a figure of the world appear for a while.
class OssaPlayFadeEffect final : public BaseEffect {
    ENGINE_TYPE(OssaPlayFadeEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    // Freezes the present pose unless the animation goes on without an end.
    void SetIntervalCallForLateUpdate(bool isLooped);
    void ResetIntervalCallForLateUpdate();

private:
    engine::Ref<engine::OssaRenderer> animationScript;
    float fadeInTime = 0.3f;   // at the end, from visible to nothing
    float fadeOutTime = 0.3f;  // at the start, from nothing to visible
    bool _deactivateOnComplete = false;
    engine::Ref<BaseEffect> onCompleteAction;
    engine::Sequence _seq;
};

}  // namespace Kestrova::Tillwick
