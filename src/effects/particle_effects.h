#pragma once

#include <vector>

#include "effects/base_effect.h"
#include "engine/base/type_info.h"

namespace engine {
class ParticleSystem;
}

namespace Kestrova::Tillwick {

// Starts particle systems one after another, from the first to the last or back, and again and again if it is
// looped.
class ParticleArrayEffect final : public BaseEffect {
    ENGINE_TYPE(ParticleArrayEffect, BaseEffect)

public:
    ENGINE_MEMBER_ENUM(Directions, int, Forward, Backward)

    using BaseEffect::Play;
    void Play() override;
    // Up to the start of the last one.
    float Duration() override;
    using BaseEffect::Interrupting;
    // A looped one goes on with its next round.
    void Interrupting() override;

private:
    void PlayAll();

    Directions Direction = Directions::Forward;
    std::vector<engine::Ref<engine::ParticleSystem>> Effects;
    float rowDelay = 0.1f;
    std::vector<engine::Tween> _starts;
    engine::Tween _tweenDelay, _tweenDuration;
};

struct ParticleSettings {
    ENGINE_RECORD(ParticleSettings)
    engine::Color _startColor{0, 0, 0, 0};
    float _emissionCount = 0;  // in a second
    float _startLifetime = 0;
    float _duration = 0;  // above 0: the lifetime
};

// Changes what a particle system sends out from now on.
class ParticleStateEffect final : public BaseEffect {
    ENGINE_TYPE(ParticleStateEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    // Takes the present settings of the particle system.
    void GetParticleSettings();

private:
    engine::Ref<engine::ParticleSystem> _particleSystem;
    ParticleSettings _particleSystemSettings;
    engine::Tween _tweenDelay;
};

// Starts one particle system. Doesn't complete.
class PlayParticleEffect final : public BaseEffect {
    ENGINE_TYPE(PlayParticleEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;

private:
    engine::Ref<engine::ParticleSystem> _particleSystem;
    engine::Tween _tweenDelay;
};

}  // namespace Kestrova::Tillwick
