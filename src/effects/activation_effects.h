#pragma once

#include <string>

#include "effects/base_effect.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick {

// Base of the effects that switch a node on or off once their delay is over.
class SwitchEffect : public BaseEffect {
    ENGINE_TYPE(SwitchEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    bool IsValid(const std::string& sender) override;
    engine::Node* Obj() const { return _transform.get(); }
    void SetObj(engine::Node* target) { _transform = target; }

protected:
    // After the delay.
    virtual void Apply() = 0;
    void Switch(bool on) const;
    // For good when there is no duration.
    void ShowForDuration();
    // Does the work when the duration is over; inside the call when there is none.
    void AfterDuration(std::function<void()> work);
    void StopWaiting();

    engine::Ref<engine::Node> _transform;
    engine::Tween _tweenDelay, _tweenDo;
};

// Shows a node, for its duration if it has one.
class ActivateEffect : public SwitchEffect {
    ENGINE_TYPE(ActivateEffect, SwitchEffect)

public:
    void started() override {}
    void Rewind() override { Switch(false); }
    using SwitchEffect::Interrupting;
    void Interrupting() override;

protected:
    void Apply() override { ShowForDuration(); }
};

// The one on objects of the farm: stays as it is when it is interrupted.
class ActivateEffectLocation final : public ActivateEffect {
    ENGINE_TYPE(ActivateEffectLocation, ActivateEffect)

public:
    using ActivateEffect::Interrupting;
    void Interrupting() override {}
};

// Shows a node for its duration and some seconds more; without a duration for good.
class ActivateDeactivateEffectLocation final : public SwitchEffect {
    ENGINE_TYPE(ActivateDeactivateEffectLocation, SwitchEffect)

public:
    void started() override {}
    void Rewind() override { Switch(false); }
    float DeactivateDelay() const { return _deactivateDelay; }
    void SetDeactivateDelay(float seconds) { _deactivateDelay = seconds; }

protected:
    void Apply() override;

private:
    float _deactivateDelay = 0;
};

// Hides a node at the end of its duration.
class DeactivateEffect : public SwitchEffect {
    ENGINE_TYPE(DeactivateEffect, SwitchEffect)

public:
    void disabled() override { StopWaiting(); }
    void Rewind() override { Switch(true); }
    using SwitchEffect::Interrupting;
    void Interrupting() override;

protected:
    void Apply() override;
};

class DeactivateEffectLocation final : public DeactivateEffect {
    ENGINE_TYPE(DeactivateEffectLocation, DeactivateEffect)
};

// Shows a node after a while that differs each time.
class RandomActivateEffect final : public SwitchEffect {
    ENGINE_TYPE(RandomActivateEffect, SwitchEffect)

public:
    // Draws it anew at each call.
    float Delay() override;
    using SwitchEffect::Play;
    void Play() override;
    void Rewind() override { Switch(false); }

protected:
    void Apply() override { ShowForDuration(); }

private:
    float _lowDelay = 0, _highDelay = 2;
};

// Removes a node from the scene at the end of its duration, whatever has become of the effect by then.
class DestroyEffect final : public BaseEffect {
    ENGINE_TYPE(DestroyEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    bool IsValid(const std::string& sender) override;

private:
    engine::Ref<engine::Node> _rootGo;
};

// Mirrors a node from left to right and back.
class FlippEffect final : public BaseEffect {
    ENGINE_TYPE(FlippEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    void Play(bool forward) override;
    void Flipp() { Play(true); }
    void disabled() override { Play(false); }
    bool IsValid(const std::string& sender) override;

private:
    engine::Ref<engine::Node> _transfrom;
    bool _flipp = false;
};

}  // namespace Kestrova::Tillwick
