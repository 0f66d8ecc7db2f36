#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/geometry.h"
#include "engine/scene/component.h"
#include "engine/tween/curve.h"
#include "engine/tween/tween.h"

namespace Kestrova::Tillwick {

ENGINE_ENUM(AnimAction, int, Idle, Transition, Disabled)

// The handlers of an effect's next completion. They run once, in the order of their addition, and are then
// all dropped, also those that a handler has added meanwhile.
class CompleteAction {
public:
    CompleteAction& operator=(std::function<void()> handler);
    // A handler with a name stands in the list once, however often it is added.
    void Add(std::function<void()> handler, std::string name = {});
    void Remove(const std::string& name);
    void Clear() { _handlers.clear(); }
    explicit operator bool() const { return !_handlers.empty(); }
    void Invoke();

private:
    struct Handler {
        std::string name;
        std::function<void()> call;
    };
    std::vector<Handler> _handlers;
};

// An effect that accepts the place to fly to.
class IBaseEffectTarget {
public:
    virtual ~IBaseEffectTarget() = default;
    virtual void SetTarget(engine::Node* target) = 0;
};

// A small piece of animation that scene data puts on a node and code starts with one of the Play forms. Its
// completion action runs `Delay` plus `Duration` seconds after that, whatever the effect's own work takes,
// and also when the component is gone by then. Each effect says which forms it knows; the others show
// nothing and still complete.
class BaseEffect : public engine::Component {
    ENGINE_TYPE(BaseEffect, engine::Component)

public:
    BaseEffect();
    // What runs at the next completion.
    CompleteAction& OnCompleteAction() const { return *_completeAction; }

    void started() override;
    virtual void Play();
    virtual void Play(float value);
    virtual void Play(float delay, float duration);
    // At once with `forced`. Doesn't complete.
    virtual void Play(engine::Vec3 vector3, bool forced);
    virtual void Play(bool forward);
    virtual void Play(AnimAction anim);
    // Puts things back to how they were before the effect.
    virtual void Rewind() {}
    // Logs what is wrong with the effect's data. `sender` names those that hold it.
    virtual bool IsValid(const std::string& sender) { return true; }
    virtual void Complete();
    // Some effects work out their times anew at each call.
    virtual float Duration() { return duration; }
    virtual void SetDuration(float seconds) { duration = seconds; }
    virtual float Delay() { return delay; }
    virtual void SetDelay(float seconds) { delay = seconds; }
    // 0 once, -1 without an end.
    virtual int GetLoops() const;
    // Stops the effect's work; it still completes at its time.
    virtual void Interrupting() {}
    // Calls off the completion that was scheduled last, at once or after a delay.
    virtual void Interrupting(float delay);

protected:
    static constexpr std::string_view ErrorMark = "<color=red><b>[Effect error]</b></color> ";

    void ScheduleCompletion();
    // Does the work inside the call, or after some seconds unless the effect is gone by then. These seconds
    // pass also while the game's time stands still.
    void After(float seconds, engine::Tween& handle, std::function<void()> work);
    // Does the work at the end of `seconds` of the game's time, or of real time if the effect asks for it.
    engine::Tween Timer(float seconds, std::function<void()> work);
    // Logs the problem after the effect's class. False, for `IsValid`.
    bool Reject(std::string_view problem) const;
    static void PlayIfSet(const engine::Ref<BaseEffect>& effect) {
        if (effect) effect->Play();
    }

    bool autostart = false;
    bool ignoreUpdate = false;
    float delay = 0;
    float duration = 0;
    bool isLooped = false;
    int _loops = 0;
    bool isDebug = false;

private:
    // Both may outlive the component. The scheduled call holds the first one.
    std::shared_ptr<CompleteAction> _completeAction;
    std::shared_ptr<engine::Tween> _delayTween;
};

// The base of effects whose work is one tween.
class TweenBaseEffect : public BaseEffect {
    ENGINE_TYPE(TweenBaseEffect, BaseEffect)

public:
    engine::LoopType LoopType() const { return loopType; }

protected:
    // Along the drawn curve, or with the named ease.
    void ApplyEase(engine::Tween& tween, float overshoot = engine::defaultOvershoot) const;

    bool EaseOrCurve = false;  // true: the ease
    engine::LoopType loopType = engine::LoopType::Restart;
    engine::Ease EaseType = engine::Ease::Linear;
    engine::Curve curve;
    float overshot = 0.2f;
};

// Stops a tween that still runs; the caller keeps its handle.
void KillAndClear(engine::Tween& tween, bool complete = false);
// The next step of a sequence: plays the effect and waits for it. Stopping the sequence early interrupts the
// effect.
engine::Sequence& Append(engine::Sequence& sequence, BaseEffect* effect);

}  // namespace Kestrova::Tillwick
