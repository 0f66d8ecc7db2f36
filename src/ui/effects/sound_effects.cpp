/*
 * Sound effects that wait for the delay of their base effect and then play a clip; the second kind
 * can also ask for other clips to be stopped.
 */
#include "ui/effects/sound_effects.h"

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(SoundPlayEffect) {
    FIELD(_clipName);
}

void SoundPlayEffect::Play() {
    BaseEffect::Play();
    _tweenDelay = engine::glide::call(*this, Delay(), [this] { Sound::Play(_clipName); });
}

ENGINE_DESCRIBE(SoundPlayEffectLocation) {
    FIELD(_volume);
    FIELD(_clipNameToPlay);
    FIELD(_maxSoundOverride);
    FIELD(_stopSounds);
    FIELD(_clipsToStop);
}

void SoundPlayEffectLocation::Play() {
    BaseEffect::Play();
    _tweenDelay = engine::glide::call(*this, Delay(), [this] {
        auto* audio = AM::Find<Sound::IAudioController>();
        if (!audio) return;
        audio->PlaySound(_clipNameToPlay, isLooped, _volume, _maxSoundOverride);
        if (!_stopSounds) return;
        // Stopping follows starting, so if _clipNameToPlay is also in _clipsToStop, it is asked to
        // stop at once.
        for (const Sound::AudioIndex clip : _clipsToStop) audio->StopSound(clip);
    });
}

}  // namespace Kestrova::Tillwick
