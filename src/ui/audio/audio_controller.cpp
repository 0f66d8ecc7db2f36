/*
 * Plays sound effects and one piece of music at a time through two mixer groups, whose levels
 * follow the player's saved switches. Both tables load asynchronously from Init: until its table
 * is there, a sound request is dropped, while a music request is remembered and started once
 * loading ends. Sounds share a pool of sources that grows on demand up to a limit. Seasonal clips
 * are written into the loaded music table and have to be taken out again before their assets are
 * released. Init must run first, since it creates the groups that the volume methods use without a
 * check.
 */
#include "ui/audio/audio_controller.h"

#include <algorithm>

#include "data/api/assets.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/links.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "platform/services.h"

namespace Sound {
namespace {

// Both keys hold 0 for on and -1 for off, as ResetVolume writes them, and a missing key reads as
// on.
constexpr const char* soundKey = "isSoundEnabled";
constexpr const char* musicKey = "isMusicEnabled";

}  // namespace

// Does nothing while no controller is registered. A negative limit falls back to the controller's
// general one.
void Play(AudioIndex sound, int atMost) {
    if (auto* audio = Kestrova::Tillwick::AM::Find<IAudioController>())
        audio->PlaySound(sound, false, 1, atMost);
}

// Without a manager the mode counts as Vistas, which returns before the manager is used further
// down. A word game keeps the seasonal music only if it was entered from the season room.
AudioIndex MusicOfThisPlace() {
    using Kestrova::Tillwick::GameMode;
    const auto* manager = Kestrova::Tillwick::AM::Find<Kestrova::Tillwick::IGameManager>();
    const GameMode mode = manager ? manager->CurrentGameMode() : GameMode::Vistas;
    if (mode == GameMode::Vistas) return AudioIndex::music_background;
    if (mode == GameMode::SeasonRoom) return AudioIndex::seasonal_lobby_music;
    const bool isSeasonal = mode == GameMode::Word && manager->PreviousGameMode() == GameMode::SeasonRoom;
    return isSeasonal ? AudioIndex::seasonal_wordgame_music : AudioIndex::music_background_level;
}

ENGINE_DESCRIBE(AudioItem) {
    FIELD(clip);
    FIELD(audioIndex);
    FIELD(volume);
}

ENGINE_DESCRIBE(AudioItemCollectionSO) {
    FIELD(audioItems);
}

ENGINE_DESCRIBE(AudioController) {
    FIELD(_musicSoRef);
    FIELD(_soundSoRef);
    FIELD(_soundsGO);
    FIELD(_musicGO);
    FIELD(_generalMaxSounds);
    FIELD(_generalMaxSameSounds);
    FIELD(_minVolume);
    FIELD(_maxVolume);
}

void AudioController::Init() {
    _musicMixer = engine::AudioGroup::create("Music");
    _soundMixer = engine::AudioGroup::create("Sound");
    _musicSource = _musicGO->get<engine::AudioSource>();
    for (engine::AudioSource* source : _soundsGO->getAll<engine::AudioSource>())
        _soundsSources.push_back(source);
    // Both switches must be read before ResetVolume, which writes them back and would otherwise
    // overwrite what the player has saved.
    const engine::Preferences& preferences = engine::Preferences::current();
    _isSoundEnabled = preferences.getInt(soundKey, 0) >= 0;
    _isMusicEnabled = preferences.getInt(musicKey, 0) >= 0;
    platform::Services::current().ads->setMuted(!_isSoundEnabled);
    ResetVolume();

    const auto sounds = _soundSoRef.load<AudioItemCollectionSO>();
    // The controller may be gone by the time loading ends, so the callback holds a reference that
    // it can test.
    sounds.whenDone([self = engine::Ref(this), sounds] {
        if (!self) return;
        const AudioItemCollectionSO* table = sounds.result();
        if (!table) return engine::logError("The table of sounds can't be loaded.");
        // Of two items with the same identifier the first counts.
        for (const AudioItem& item : table->audioItems)
            self->_soundItemCollection.emplace(item.audioIndex, item);
    });
    const auto music = _musicSoRef.load<AudioItemCollectionSO>();
    music.whenDone([self = engine::Ref(this), music] {
        if (!self) return;
        self->_musicItemCollection = music.result();
        if (!self->_musicItemCollection) return engine::logError("The table of music can't be loaded.");
        // Catches up on a PlayMusic call that came before the table and could only leave its
        // identifier behind.
        if (self->_isMusicEnabled) self->PlayMusic(self->_wantedMusic, true, false, 1);
    });
}

// An item without a clip counts as not found, so callers can use the clip unchecked.
const AudioItem* AudioController::FindSound(AudioIndex id) const {
    const auto item = _soundItemCollection.find(id);
    return item != _soundItemCollection.end() && item->second.clip ? &item->second : nullptr;
}

void AudioController::PlaySound(AudioIndex id, bool loop, float volume, int maxSoundsOverride) {
    if (maxSoundsOverride < 0) maxSoundsOverride = _generalMaxSameSounds;
    if (!_isSoundEnabled || _soundItemCollection.empty()) return;
    const AudioItem* item = FindSound(id);
    if (!item) {
        engine::logWarning("Sound clip with ID == [" + engine::enumName(id) +
                           "] not found; Sound wasn't started");
        return;
    }
    engine::AudioSource* source = FindFreeSource(item->clip->name(), maxSoundsOverride);
    if (!source) return;
    source->stop();
    source->setGroup(_soundMixer);
    source->setLooping(loop);
    source->setClip(item->clip);
    // The caller's volume is a share of the item's own: 0.5 for an item at 0.8 plays at 0.4.
    source->setVolume(std::clamp(volume, 0.0f, 1.0f) * item->volume);
    source->play();
}

// Clips are compared by name. Sources that have finished count for neither number, even if they
// still hold a clip.
AudioController::SoundStats AudioController::GetSoundStats(const std::string& clip) const {
    SoundStats stats;
    for (const auto& source : _soundsSources) {
        if (!source || !source->isPlaying()) continue;
        ++stats.all;
        if (source->clip() && source->clip()->name() == clip) ++stats.same;
    }
    return stats;
}

engine::AudioSource* AudioController::FindFreeSource(const std::string& clip, int maxSameSounds) {
    const SoundStats stats = GetSoundStats(clip);
    // With a limit of 2 and two of the same clip playing, a third is dropped, not queued; a limit
    // of 0 lets none through.
    if (stats.same >= maxSameSounds || stats.all >= _generalMaxSounds) return nullptr;
    for (const auto& source : _soundsSources) {
        if (source && !source->isPlaying() && !source->isMuted()) return source.get();
    }
    // A new source goes onto the node of the first one, so an empty pool has no place to grow
    // from.
    if (_soundsSources.empty()) {
        throw engine::Error::invalidOperation(
            "The sound sources list is empty. Cannot create a copy of the first.");
    }
    auto& added = _soundsSources.front()->node().add<engine::AudioSource>();
    added.setGroup(_soundMixer);
    _soundsSources.push_back(&added);
    return &added;
}

void AudioController::Silence(engine::AudioSource& source) {
    source.stop();
    source.setLooping(false);
    // Clearing the clip also lets PlayMusic start the same tune again, as it would otherwise take
    // it for the one already running.
    source.setClip(nullptr);
}

void AudioController::StopSound(AudioIndex id) {
    const AudioItem* item = FindSound(id);
    if (!item) return;
    for (const auto& source : _soundsSources) {
        if (source && source->clip() && source->clip()->name() == item->clip->name()) return Silence(*source);
    }
}

void AudioController::StopAllSounds() {
    for (const auto& source : _soundsSources) {
        if (source) Silence(*source);
    }
}

void AudioController::PlayMusic(AudioIndex id, bool loop, bool restart, float volume) {
    // Remembered before anything can refuse the call, because Init's callback reads it when the
    // table arrives.
    _wantedMusic = id;
    if (!_isMusicEnabled || !_musicItemCollection) return engine::logWarning("Music is Diasbled");
    const AudioItem* item = FindMusic(id);
    if (!item || !item->clip) {
        engine::logWarning("Music clip witd ID == [" + engine::enumName(id) +
                           "] not found; Music wasn't started");
        return;
    }
    if (!_musicSource) return;
    volume = std::clamp(volume, 0.0f, 1.0f) * item->volume;
    // The tune that is already set goes on from where it is and takes only the new volume; the
    // loop argument has no effect then.
    if (_musicSource->clip() && _musicSource->clip()->name() == item->clip->name() && !restart) {
        _musicSource->setVolume(volume);
        return;
    }
    _musicSource->setGroup(_musicMixer);
    _musicSource->setLooping(loop);
    _musicSource->setClip(item->clip);
    _musicSource->setVolume(volume);
    _musicSource->setTime(0);
    _musicSource->play();
}

// Points into the loaded table itself, so that seasonal clips can be put there. Unlike FindSound
// it also returns items without a clip, which PlayMusic has to check for.
AudioItem* AudioController::FindMusic(AudioIndex id) const {
    if (!_musicItemCollection) return nullptr;
    auto& items = _musicItemCollection->audioItems;
    const auto found = std::ranges::find(items, id, &AudioItem::audioIndex);
    return found == items.end() ? nullptr : &*found;
}

// A reference without a valid key gives a task that is already done, and the table stays as it
// was.
engine::Task<void> AudioController::LoadMusicFromAssetAsync(engine::AssetReference clip, AudioIndex id,
                                                            engine::CancelToken token) {
    return clip.isKeyValid() ? LoadMusic(this, std::move(clip), id, std::move(token)) : engine::doneTask();
}

// Takes its arguments by value, since they must outlive the wait. The reference to the controller
// shows afterwards whether it still exists.
engine::Task<void> AudioController::LoadMusic(engine::Ref<AudioController> self, engine::AssetReference clip,
                                              AudioIndex id, engine::CancelToken token) {
    auto* loaded = co_await Kestrova::Assets::LoadAssetAsync<engine::AudioClip>(clip);
    if (!self || token.isCancelled()) {
        // Nobody else would release the asset here, as it hasn't been added to the seasonal list
        // yet.
        clip.release();
        co_return;
    }
    if (AudioItem* item = self->FindMusic(id)) item->clip = loaded;
    self->_seasonalMusic.emplace_back(id, std::move(clip));
}

void AudioController::ReleaseSeasonalMusic() {
    // The list is emptied first, so a second call finds nothing to release twice. Each table entry
    // loses its clip before the asset goes, so that FindMusic can't hand out a released one.
    for (auto& [id, clip] : std::exchange(_seasonalMusic, {})) {
        if (AudioItem* item = FindMusic(id)) item->clip = nullptr;
        clip.release();
    }
}

void AudioController::StopMusic() {
    if (_musicSource) Silence(*_musicSource);
}

void AudioController::EnableSound() {
    _isSoundEnabled = true;
    platform::Services::current().ads->setMuted(false);
    ResetVolume();
}

void AudioController::DisableSound() {
    // The flag has to change before ResetVolume, which derives both the level and the saved value
    // from it.
    _isSoundEnabled = false;
    platform::Services::current().ads->setMuted(true);
    ResetVolume();
    StopAllSounds();
}

// Starts no tune itself. PlayMusic refuses while music is off, so a caller who wants music must
// call it after this.
void AudioController::EnableMusic() {
    _isMusicEnabled = true;
    ResetVolume();
}

void AudioController::DisableMusic() {
    _isMusicEnabled = false;
    ResetVolume();
    StopMusic();
}

// Sets both groups to full or lowest level by their switches and saves the switches at once. A
// level given through SetVolume lasts only until the next call of this.
void AudioController::ResetVolume() {
    _musicMixer->setVolume(_isMusicEnabled ? _maxVolume : _minVolume);
    _soundMixer->setVolume(_isSoundEnabled ? _maxVolume : _minVolume);
    engine::Preferences& preferences = engine::Preferences::current();
    preferences.setInt(musicKey, _isMusicEnabled ? 0 : -1);
    preferences.setInt(soundKey, _isSoundEnabled ? 0 : -1);
    preferences.flush();
}

void AudioController::SetVolume(float volume, AudioMixerType mixer) {
    // The share runs between the two limits: with limits of -80 and 0, 0.5 gives -40. A mixer type
    // that is neither sound nor music sets both groups.
    const float level = _minVolume + std::clamp(volume, 0.0f, 1.0f) * (_maxVolume - _minVolume);
    if (mixer != AudioMixerType::sound) _musicMixer->setVolume(level);
    if (mixer != AudioMixerType::music) _soundMixer->setVolume(level);
}

// Sources go on running unheard, and neither the switches nor the preferences change.
void AudioController::Mute() {
    _bufferMusicMixerVolume = _musicMixer->volume();
    _bufferSoundMixerVolume = _soundMixer->volume();
    _musicMixer->setVolume(_minVolume);
    _soundMixer->setVolume(_minVolume);
}

void AudioController::Unmute() {
    _musicMixer->setVolume(_bufferMusicMixerVolume);
    _soundMixer->setVolume(_bufferSoundMixerVolume);
    ResetVolume();
}

// Acts on the source and not on its group, so ResetVolume and SetVolume don't undo it.
void AudioController::MuteMusicAudioSource(bool mute) {
    if (_musicSource) _musicSource->setMuted(mute);
}

void AudioController::applicationPause(bool paused) {
    engine::Audio::current().setPaused(paused);
}

}  // namespace Sound
