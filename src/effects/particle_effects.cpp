/*
 * Starts particle systems or changes their settings after a delay. A row of systems gets one
 * delayed call for each entry, and a looped row plans its next round at the start of the present
 * one. The tween handles are kept as fields, so that a row's waiting starts can be dropped before
 * they fire.
 */
#include "effects/particle_effects.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/particles.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(ParticleArrayEffect) {
    FIELD(Direction);
    FIELD(Effects);
    FIELD(rowDelay);
}

// With a delay of 0.5, a `rowDelay` of 0.1 and 4 systems this gives 0.5 + 0.1 * 3 = 0.8. The size
// becomes a float before 1 is taken off, so an empty list doesn't wrap round to a huge number.
float ParticleArrayEffect::Duration() {
    return duration = Delay() + rowDelay * (static_cast<float>(Effects.size()) - 1);
}

void ParticleArrayEffect::Play() {
    BaseEffect::Play();
    // Starts still waiting from an earlier call are dropped, so two rows don't overlap.
    Interrupting();
    _tweenDelay = glide::call(*this, Delay(), [this] { PlayAll(); });
}

void ParticleArrayEffect::PlayAll() {
    if (isDebug) engine::logError(node().name());
    // `Interrupting` leaves the next round waiting. Without this line, playing a looped row again
    // would keep two loops going.
    _tweenDuration.kill();
    _starts.clear();
    for (std::size_t i = 0; i < Effects.size(); ++i) {
        // Backward with 4 systems, the first gets step 3 and the last gets step 0, so the last one
        // begins at once.
        const std::size_t step = Direction == Directions::Forward ? i : Effects.size() - 1 - i;
        _starts.push_back(glide::call(*this, rowDelay * static_cast<float>(step), [system = Effects[i]] {
            if (system) system->play();
        }));
    }
    // `Duration` contains the delay, so it passes again before each further round.
    if (isLooped) _tweenDuration = glide::call(*this, Duration(), [this] { PlayAll(); });
}

void ParticleArrayEffect::Interrupting() {
    _tweenDelay.kill();
    for (engine::Tween& start : _starts) start.kill();
    for (const engine::Ref<engine::ParticleSystem>& system : Effects) {
        if (system) system->stopEmitting();
    }
}

ENGINE_DESCRIBE(ParticleSettings) {
    FIELD(_startColor);
    FIELD(_emissionCount);
    FIELD(_startLifetime);
    FIELD(_duration);
}

ENGINE_DESCRIBE(ParticleStateEffect) {
    FIELD(_particleSystem);
    FIELD(_particleSystemSettings);
    OPERATION(GetParticleSettings);
}

void ParticleStateEffect::Play() {
    BaseEffect::Play();
    _tweenDelay = glide::call(*this, Delay(), [this] {
        if (!_particleSystem) return;
        // The settings are read when the delay is over, so changes made while waiting still count.
        const ParticleSettings& settings = _particleSystemSettings;
        _particleSystem->setStartColor(settings._startColor);
        _particleSystem->setEmissionRate(settings._emissionCount);
        _particleSystem->setStartLifetime(settings._duration > 0 ? settings._duration
                                                                 : settings._startLifetime);
    });
}

// `_duration` isn't touched. If it is above 0, it still wins over the lifetime read here.
void ParticleStateEffect::GetParticleSettings() {
    if (!_particleSystem) return;
    _particleSystemSettings._startColor = _particleSystem->startColor();
    _particleSystemSettings._emissionCount = _particleSystem->emissionRate();
    _particleSystemSettings._startLifetime = _particleSystem->startLifetime().y;
}

ENGINE_DESCRIBE(PlayParticleEffect) {
    FIELD(_particleSystem);
}

void PlayParticleEffect::Play() {
    _tweenDelay = glide::call(*this, Delay(), [this] {
        // Checked only now, as the system can be gone after the delay.
        if (!_particleSystem) return;
        glide::restartAll(*_particleSystem);
        _particleSystem->play();
    });
}

}  // namespace Kestrova::Tillwick
