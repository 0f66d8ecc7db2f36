#include "effects/base_effect.h"

#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

CompleteAction& CompleteAction::operator=(std::function<void()> handler) {
    _handlers.clear();
    if (handler) _handlers.push_back({{}, std::move(handler)});
    return *this;
}

void CompleteAction::Add(std::function<void()> handler, std::string name) {
    if (!name.empty()) Remove(name);
    _handlers.push_back({std::move(name), std::move(handler)});
}

void CompleteAction::Remove(const std::string& name) {
    std::erase_if(_handlers, [&](const Handler& handler) { return handler.name == name; });
}

void CompleteAction::Invoke() {
    const std::vector<Handler> due = _handlers;
    for (const Handler& handler : due) engine::guarded("Effect completion", handler.call);
    _handlers.clear();
}

ENGINE_DESCRIBE(BaseEffect) {
    FIELD(autostart);
    FIELD(ignoreUpdate);
    FIELD(delay);
    FIELD(duration);
    FIELD(isLooped);
    FIELD(_loops);
    FIELD(isDebug);
    description.operation<Self, static_cast<void (BaseEffect::*)()>(&BaseEffect::Play)>("Play");
    description.operation<Self, static_cast<void (BaseEffect::*)(bool)>(&BaseEffect::Play)>("PlayForward");
    description.operation<Self, static_cast<void (BaseEffect::*)()>(&BaseEffect::Interrupting)>(
        "Interrupting");
    OPERATION(Rewind);
}

BaseEffect::BaseEffect()
    : _completeAction(std::make_shared<CompleteAction>()), _delayTween(std::make_shared<engine::Tween>()) {}

void BaseEffect::started() {
    if (autostart) Play();
}

void BaseEffect::Play() {
    ScheduleCompletion();
}
void BaseEffect::Play(float) {
    ScheduleCompletion();
}
void BaseEffect::Play(bool) {
    ScheduleCompletion();
}
void BaseEffect::Play(AnimAction) {
    ScheduleCompletion();
}
void BaseEffect::Play(engine::Vec3, bool) {}

void BaseEffect::Play(float newDelay, float newDuration) {
    delay = newDelay;
    duration = newDuration;
    ScheduleCompletion();
}

void BaseEffect::ScheduleCompletion() {
    const float seconds = Duration() + Delay();
    *_delayTween =
        engine::glide::call(seconds, [self = engine::Ref<BaseEffect>(this), action = _completeAction] {
            if (self) {
                self->Complete();
            } else {
                action->Invoke();
            }
        });
}

void BaseEffect::Complete() {
    const auto action = _completeAction;
    action->Invoke();
}

int BaseEffect::GetLoops() const {
    if (!isLooped || _loops < 0) return 0;
    return _loops == 0 ? -1 : _loops;
}

void BaseEffect::After(float seconds, engine::Tween& handle, std::function<void()> work) {
    if (seconds > 0) {
        handle = engine::glide::call(*this, seconds, std::move(work));
    } else {
        work();
    }
}

engine::Tween BaseEffect::Timer(float seconds, std::function<void()> work) {
    return engine::glide::call(*this, seconds, std::move(work)).unscaled(ignoreUpdate);
}

bool BaseEffect::Reject(std::string_view problem) const {
    engine::logWarning(std::string(ErrorMark).append(type().name()).append(problem));
    return false;
}

void BaseEffect::Interrupting(float wait) {
    if (wait > 0) {
        engine::glide::call(wait, [scheduled = _delayTween] { scheduled->kill(); });
    } else {
        _delayTween->kill();
    }
}

ENGINE_DESCRIBE(TweenBaseEffect) {
    FIELD(EaseOrCurve);
    FIELD(loopType);
    FIELD(EaseType);
    FIELD(curve);
    FIELD(overshot);
}

void TweenBaseEffect::ApplyEase(engine::Tween& tween, float overshoot) const {
    if (EaseOrCurve || curve.isEmpty()) {
        tween.ease(EaseType, overshoot);
    } else {
        tween.ease(curve);
    }
}

void KillAndClear(engine::Tween& tween, bool complete) {
    if (tween.isActive()) tween.kill(complete);
}

engine::Sequence& Append(engine::Sequence& sequence, BaseEffect* effect) {
    if (!effect) {
        engine::logWarning("Not set an instance of an Effect to append to the Glide sequence! Skipping...");
        return sequence;
    }
    const engine::Ref<BaseEffect> reference(effect);
    sequence.append([reference] {
        if (reference) reference->Play();
    });
    sequence.appendWait(effect->Delay() + effect->Duration());
    sequence.onInterrupt([reference] {
        if (reference) reference->Interrupting();
    });
    return sequence;
}

}  // namespace Kestrova::Tillwick
