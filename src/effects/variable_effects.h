#pragma once

#include <string>

#include "effects/activation_effects.h"

namespace Kestrova::Tillwick {

// Shows or hides a node as one of the player's variables says, at the moment when it does so.
class ActivateDeactivateEffectFromGlobalDataLocation final : public SwitchEffect {
    ENGINE_TYPE(ActivateDeactivateEffectFromGlobalDataLocation, SwitchEffect)

public:
    void Rewind() override { Switch(!Value()); }
    bool IsValid(const std::string& sender) override;

protected:
    void Apply() override;

private:
    bool Value() const;

    bool _defaultValue = false;  // while the variable isn't "true" or "false"
    std::string _vakueKey;
};

// Writes one of the player's variables, and once more at the end of its duration.
class SetGlobalValueEffect final : public BaseEffect {
    ENGINE_TYPE(SetGlobalValueEffect, BaseEffect)

public:
    void started() override {}
    using BaseEffect::Play;
    void Play() override;
    void Rewind() override { Write(); }
    // Writes at once.
    using BaseEffect::Interrupting;
    void Interrupting() override;
    bool IsValid(const std::string& sender) override;

private:
    void Write() const;

    std::string _key, _value;
    engine::Tween _tweenDelay, _tweenDo;
};

}  // namespace Kestrova::Tillwick
