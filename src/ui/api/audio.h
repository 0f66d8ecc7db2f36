#pragma once

#include "engine/assets/assets.h"
#include "engine/base/enum.h"
#include "engine/base/task.h"

namespace Sound {

// Every clip of the game, sounds and music.
ENGINE_ENUM(AudioIndex, int, appearing_egg = 0, booster_dynamite = 1, booster_fireworks = 2,
            booster_hammer = 3, common_button = 5, cracking_egg = 6, daily_bonus_appearing = 7,
            daily_bonus_choose = 8, daily_bonus_remaining = 9, duck_sound = 10, fifth_letter = 11,
            first_letter = 12, fourth_letter = 13, game_end_level_v2 = 14, game_letter_appear = 15,
            game_shuffle = 16, gwo_appear = 17, gwo_backround = 18, gwo_cheer = 19, gwo_click = 20,
            gwo_spining = 21, music_background = 22, music_background_level = 23, level_loading = 24,
            negative_sound = 25, piggy_bank_crash = 26, pile_of_coins = 27, popup_opening = 28,
            prebooster_ants = 29, prebooster_woodpecker = 30, purchase = 31, reward = 32, second_letter = 33,
            seventh_letter = 34, sixth_letter = 35, tab_switch = 36, task_complition = 37, text_printing = 38,
            third_letter = 39, wof_appear = 40, wof_backround = 41, wof_cheer = 42, wof_click = 43,
            wof_spining = 44, word_already_found = 45, word_correct = 46, word_extra = 47, word_invalid = 48,
            seasonal_lobby_music = 49, seasonal_wordgame_music = 50, farmEntrance_FixEngine_broken = 51,
            farmEntrance_FixEngine_fixing = 52, farmEntrance_FixEngine_fixed = 53,
            farmEntrance_FixEntrance = 54, farmEntrance_FixSign = 55, farmEntrance_ClearRoad = 56,
            farmEntrance_ReplaceMailbox = 57, decor_flowers = 58, farmEntrance_PushCar = 59,
            stable_FixWalls = 60, stable_PaintWalls = 61, stableFixRoof = 62, stableFixTrough = 63,
            stableFixQuarterGates = 64, stablePaintQuarterGates = 65, stableFixRidingArena = 66,
            stableReplaceDoor = 67, stablePaintDoor = 68, stableFixFence = 69, stableReplaceGates = 70,
            stableFixObstacleCourse = 71, decor_flowers_short = 72, piggybank_shake = 73, single_coin = 74,
            polaroid = 75)

// For the farm, a seasonal room, or a level.
AudioIndex MusicOfThisPlace();

class IAudioController {
public:
    virtual ~IAudioController() = default;
    // Dropped in silence when as many are playing already as may; `maxSoundsOverride` limits those of the same clip.
    virtual void PlaySound(AudioIndex id, bool loop = false, float volume = 1,
                           int maxSoundsOverride = -1) = 0;
    virtual void StopSound(AudioIndex id) = 0;
    virtual void StopAllSounds() = 0;
    // With `restart` off, a track that plays already goes on.
    virtual void PlayMusic(AudioIndex id, bool loop = true, bool restart = false, float volume = 1) = 0;
    virtual void StopMusic() = 0;
    // A track that a season brings with it stands under this name until all such tracks are released. Nothing changes
    // when it can't be had.
    virtual engine::Task<void> LoadMusicFromAssetAsync(engine::AssetReference clip, AudioIndex id,
                                                       engine::CancelToken token = {}) = 0;
    virtual void ReleaseSeasonalMusic() = 0;

    virtual bool IsSoundEnabled() const = 0;
    virtual bool IsMusicEnabled() const = 0;
    virtual void EnableSound() = 0;
    virtual void DisableSound() = 0;
    virtual void EnableMusic() = 0;
    virtual void DisableMusic() = 0;
    // Around an ad: the levels of before come back as far as the switches allow.
    virtual void Mute() = 0;
    virtual void Unmute() = 0;
};

// A sound of the game, if it has any. No more than `atMost` of the same sound at once.
void Play(AudioIndex sound, int atMost = -1);

}  // namespace Sound
