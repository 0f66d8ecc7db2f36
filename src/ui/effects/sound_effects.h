#pragma once

#include <vector>

#include "effects/base_effect.h"
#include "ui/api/audio.h"

namespace Kestrova::Tillwick {

// Plays a sound once.
class SoundPlayEffect final : public BaseEffect {
    ENGINE_TYPE(SoundPlayEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;

private:
    Sound::AudioIndex _clipName = Sound::AudioIndex::appearing_egg;
    engine::Tween _tweenDelay;
};

// Plays a sound, without an end if it is looped, and may stop others.
class SoundPlayEffectLocation final : public BaseEffect {
    ENGINE_TYPE(SoundPlayEffectLocation, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;

private:
    float _volume = 1;
    Sound::AudioIndex _clipNameToPlay = Sound::AudioIndex::appearing_egg;
    int _maxSoundOverride = 1;  // how many of it may play at once
    bool _stopSounds = false;
    std::vector<Sound::AudioIndex> _clipsToStop;
    engine::Tween _tweenDelay;
};

}  // namespace Kestrova::Tillwick
