#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/base/async.h"
#include "engine/base/enum.h"
#include "engine/base/task.h"
#include "player/api/skus.h"

// What the level asks of the screen around its board: counters, boosters and the flow when the moves run out. Each is a
// component of the level's view.

namespace Kestrova::WordPuzzle {
struct WordPuzzleChunkLevelDto;
}
namespace Kestrova::Tillwick {
class IBeetleHint;
struct WordLevelRulesV2;
}  // namespace Kestrova::Tillwick

namespace Crossloom {

class IMovesController {
public:
    virtual ~IMovesController() = default;
    virtual void SetMovesText(int moves) = 0;
    virtual void DisableMoves() = 0;
    virtual void CompleteLevelSkip() = 0;
    virtual void AnimateConvertExtraMovesToCoins() = 0;
};

class IExtraWords {
public:
    virtual ~IExtraWords() = default;
    virtual void SetNumExtraWordsFound(int count) = 0;
};

class IUIController {
public:
    virtual ~IUIController() = default;
    virtual void SetWordGameBackground() = 0;
    virtual void SetSagaBackground() = 0;
    virtual void OnNewLevelStarted() = 0;
    // Starts the next level, or that of the daily chase. False without a life for it: the player is told.
    virtual bool OnMainScreenPlayClicked() = 0;
    // Asks whether to leave a level that costs a life.
    virtual void BackWithConfirmation() = 0;
};

}  // namespace Crossloom

namespace Kestrova::Tillwick::Presentation {

// The counters of live features in a level.
class IFeatureDropdown {
public:
    virtual ~IFeatureDropdown() = default;
    virtual void EnableDropdown(bool enable) = 0;
};

class IUIGameplayHUD {
public:
    virtual ~IUIGameplayHUD() = default;
    virtual void ShowHUD() = 0;
    virtual void HideHUD() = 0;
    virtual void SkipMoves() = 0;
};

// The bar with the boosters.
class IUIHintLayout {
public:
    virtual ~IUIHintLayout() = default;
    virtual void Init() = 0;
    virtual bool IsTutorialActive() const = 0;
};

// Where the lives popup was asked for.
enum class ScreenSource { None, Lobby, Game };
struct OutOfLivesPopupInData {
    ScreenSource Source = ScreenSource::None;
};

class IWordGameCoinsCounter {
public:
    virtual ~IWordGameCoinsCounter() = default;
    virtual void PauseUpdate(bool pause) = 0;
    virtual void UpdateCoinsText(bool animate) = 0;
};

class IPreGameBoosterController {
public:
    virtual ~IPreGameBoosterController() = default;
    virtual void GameStartedHandler() = 0;
    // Lets the player choose, if he has anything to choose from: the popup then begins the next main level. False for
    // others. `closed` is called when it leaves.
    virtual bool OfferChoice(ScreenSource source, bool canBeClosed, std::function<void()> closed = {}) = 0;
    // Chooses all that the player has, for a while or to use up, and nothing else.
    virtual void ActivateUnlimitedPregameBoosters() = 0;
    virtual bool IsPreGameBoosterActivated(SkuId sku) const = 0;
    // None when they can't be loaded.
    virtual IBeetleHint* Beetle() const = 0;
    // Some of those chosen before the level are still at work.
    virtual bool HasActivePregameBoosters() const = 0;
};

class ILivesManagerLogic {
public:
    virtual ~ILivesManagerLogic() = default;
    virtual bool canPlay() const = 0;
    virtual void looseOneLife() = 0;
    virtual bool IsUnlimitedLives() const = 0;
    virtual bool CanAddLives() const = 0;
    virtual void refillOneLife(int add, bool resetTimer) = 0;
};

// A level's record and the rules that it is played by.
struct WordGameLevelData {
    std::shared_ptr<const WordPuzzle::WordPuzzleChunkLevelDto> LevelData;
    std::shared_ptr<const WordLevelRulesV2> LevelConfig;
};

ENGINE_ENUM(WordGameLevelDifficultyStates, int, Normal, Hard, Extreme)

// Finds the levels of each kind.
class IWordGameLevelController {
public:
    virtual ~IWordGameLevelController() = default;
    virtual engine::Task<std::optional<WordGameLevelData>> PickLevelAsync(int level) = 0;
    virtual engine::Task<std::optional<WordGameLevelData>> GetSagaLevelAsync(int level) = 0;
    virtual std::optional<WordGameLevelData> TryGetDailyChaseLevel(const std::string& levelFileName) = 0;
    // Of a main level. Normal when it can't be learned.
    virtual engine::Task<WordGameLevelDifficultyStates> GetLevelDifficultyAsync(int level) {
        return engine::taskOf(WordGameLevelDifficultyStates::Normal);
    }
    virtual engine::Task<WordGameLevelDifficultyStates> GetSagaLevelDifficultyAsync(int level) {
        return engine::taskOf(WordGameLevelDifficultyStates::Normal);
    }
    // Whether the next main level is on the device, and asking for it once more.
    virtual bool IsNextLevelLoaded() const { return true; }
    virtual void RetryNextLevelDownloading() {}
    // To ask before the next main level begins. Says so and tries again when it isn't there.
    virtual bool CheckNextLevel() { return true; }
};

// How the run of the application came to its first level.
class IRunWordGameState {
public:
    virtual ~IRunWordGameState() = default;
    // True once, when it started straight into a level.
    virtual bool TakeStartedWithSession() = 0;
    // True once, when the ad before the level is to be left out.
    virtual bool TakeSkipPreLevelAds() = 0;
    // The game has begun with a level today, which is enough for players who do so once a day.
    virtual void StoreStartFromLevel() = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
