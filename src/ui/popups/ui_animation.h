#pragma once

#include <functional>
#include <string>

#include "engine/base/enum.h"
#include "engine/base/geometry.h"
#include "engine/scene/component.h"
#include "engine/tween/curve.h"

namespace engine {
class CanvasGroup;
}

namespace Marrowtap {

// Moves one value of a UI element over time. The component stands on the element itself, advances every frame, and
// removes itself when it is done. One element has at most one for each kind of value: asking for it again retargets the
// one that runs.
class UIAnimation final : public engine::Component {
    ENGINE_TYPE(UIAnimation, engine::Component)

public:
    ENGINE_MEMBER_ENUM(Type, int, PositionX, PositionY, ScaleX, ScaleY, RotationZ, Width, Height, Color,
                       Alpha)
    ENGINE_MEMBER_ENUM(LoopType, int, None, Repeat, Reverse)
    ENGINE_MEMBER_ENUM(Style, int, Linear, EaseIn, EaseOut, Custom)

    // From the present value; they don't play yet.
    static UIAnimation& To(engine::Node& target, Type type, float toValue, float duration);
    static UIAnimation& To(engine::Node& target, engine::Color toColor, float duration);
    static UIAnimation& FromTo(engine::Node& target, Type type, float fromValue, float toValue,
                               float duration);
    static UIAnimation& FromTo(engine::Node& target, engine::Color fromColor, engine::Color toColor,
                               float duration);

    static void PlayAllById(engine::Node& target, const std::string& id);
    static void StopAllById(engine::Node& target, const std::string& id);
    static UIAnimation* GetAnimation(engine::Node& target, Type type);
    static std::vector<UIAnimation*> GetAnimationsById(engine::Node& target, const std::string& id);
    static void DestroyAllAnimations(engine::Node& target);

    void Play();
    void Stop() { isPlaying = false; }
    bool IsPlaying() const { return isPlaying; }

    Style style = Style::Linear;
    float startDelay = 0;
    // Takes the start value inside the call of `Play`.
    bool startOnFirstFrame = false;
    engine::Curve animationCurve;
    std::function<void(engine::Node&)> OnAnimationFinished;

    void started() override;
    void update() override;
    void destroyed() override;

private:
    static UIAnimation& Reuse(engine::Node& target, Type type);
    bool Prepare();
    void Begin();
    void Finish();
    void Apply(float elapsed);
    float ReadValue() const;
    void WriteValue(float value);

    std::string id;
    Type kind = Type::PositionX;
    LoopType loopType = LoopType::None;
    float duration = 0;
    bool useCurrentFrom = false;
    bool playOnStart = false;
    float fromValue = 0, toValue = 0;
    engine::Color fromColor, toColor;
    bool destroyOnFinish = false;

    bool isPlaying = false;
    float elapsedTime = 0;
    engine::Ref<engine::CanvasGroup> canvasGroup;
    bool canvasGroupAdded = false;
};

}  // namespace Marrowtap

namespace Crossloom {
using Marrowtap::UIAnimation;
}
