#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/audio/audio.h"
#include "engine/scene/scene_data.h"
#include "ui/api/audio.h"

namespace Sound {

struct AudioItem {
    ENGINE_RECORD(AudioItem)
    engine::AssetPtr<engine::AudioClip> clip;
    AudioIndex audioIndex = AudioIndex::appearing_egg;
    float volume = 1;  // times the volume of each playback
};

// A table of clips by their identifier.
class AudioItemCollectionSO final : public engine::DataAsset {
    ENGINE_TYPE(AudioItemCollectionSO, engine::DataAsset)

public:
    std::vector<AudioItem> audioItems;
};

// Plays all sounds and the music. Sounds share a pool of sources that grows up to the number ever needed at once; of
// the music there is one track at a time. The player's two switches are kept in the preferences.
class AudioController final : public engine::Component, public IAudioController {
    ENGINE_TYPE(AudioController, engine::Component)

public:
    ENGINE_MEMBER_ENUM(AudioMixerType, int, all, sound, music)

    void Init();

    void PlaySound(AudioIndex id, bool loop, float volume, int maxSoundsOverride) override;
    void StopSound(AudioIndex id) override;
    void StopAllSounds() override;
    void PlayMusic(AudioIndex id, bool loop, bool restart, float volume) override;
    void StopMusic() override;
    engine::Task<void> LoadMusicFromAssetAsync(engine::AssetReference clip, AudioIndex id,
                                               engine::CancelToken token) override;
    void ReleaseSeasonalMusic() override;
    bool IsSoundEnabled() const override { return _isSoundEnabled; }
    bool IsMusicEnabled() const override { return _isMusicEnabled; }
    void EnableSound() override;
    void DisableSound() override;
    void EnableMusic() override;
    void DisableMusic() override;
    void Mute() override;
    void Unmute() override;
    // From 0 to 1.
    void SetVolume(float volume, AudioMixerType mixer);
    void MuteMusicAudioSource(bool mute);

    struct SoundStats {
        int same = 0, all = 0;
    };
    // How many sources play this clip, and how many play at all.
    SoundStats GetSoundStats(const std::string& clip) const;

    void applicationPause(bool paused) override;

private:
    void ResetVolume();
    engine::AudioSource* FindFreeSource(const std::string& clip, int maxSameSounds);
    const AudioItem* FindSound(AudioIndex id) const;
    AudioItem* FindMusic(AudioIndex id) const;
    static engine::Task<void> LoadMusic(engine::Ref<AudioController> self, engine::AssetReference clip,
                                        AudioIndex id, engine::CancelToken token);
    static void Silence(engine::AudioSource& source);

    engine::AssetReference _musicSoRef, _soundSoRef;
    engine::Ref<engine::Node> _soundsGO, _musicGO;
    int _generalMaxSounds = 10, _generalMaxSameSounds = 10;
    float _minVolume = -80, _maxVolume = 0;

    engine::AssetPtr<engine::AudioGroup> _musicMixer, _soundMixer;
    engine::Ref<AudioItemCollectionSO> _musicItemCollection;
    std::map<AudioIndex, AudioItem> _soundItemCollection;
    std::vector<engine::Ref<engine::AudioSource>> _soundsSources;
    engine::Ref<engine::AudioSource> _musicSource;
    float _bufferSoundMixerVolume = 0, _bufferMusicMixerVolume = 0;
    bool _isSoundEnabled = true, _isMusicEnabled = true;
    std::vector<std::pair<AudioIndex, engine::AssetReference>> _seasonalMusic;
    AudioIndex _wantedMusic = AudioIndex::music_background_level;
};

}  // namespace Sound
