#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/api/logging.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "gifts/api/level_features.h"
#include "hud/api/level_screen.h"
#include "level/a_game.h"
#include "level/api/running_level.h"
#include "level/letter_wheel.h"
#include "level/selected_letters.h"
#include "level/word_board.h"
#include "level/word_game_result.h"
#include "puzzle/api/level_rules.h"
#include "puzzle/api/word_puzzle_game.h"
#include "rewards/api/level_features.h"
#include "story/api/tutorials.h"

namespace Kestrova::TillwickShared::Game {

// How a level is settled.
struct LevelEnding {
    bool IsGivenUp = false;   // lost, whatever the board says
    float PopupDelay = 0;     // seconds until the window of a won level
    bool IsCheatWin = false;  // won, whatever the board says
};

// Runs word levels, one at a time, on the level's view: gets or restores the game, plays the words of the letter wheel,
// gives each outcome its feedback, and settles the level at its end. The same driver plays any number of levels in a row.
//
// What it doesn't use itself of the level's view, others find there by its type: `Find<IHintController>()`.
class WordGame final : public AGame, public IRunningLevel {
    ENGINE_TYPE(WordGame, AGame)

public:
    using WordPuzzleGame = WordPuzzle::WordPuzzleGame;
    using WordPuzzleGamePtr = WordPuzzle::WordPuzzleGamePtr;
    using LevelType = Tillwick::LevelType;

    engine::Event<int> LevelStarted;  // the board stands; with the number of the level
    engine::Event<> BoardSetupStarted;

    // Times that the player ran out of moves in this level.
    int OutOfMovesCounter = 0;

    // Daily-chase levels are chosen by their campaign, all others by their number. Ends well in any case: when the level
    // can't be had, the game goes back to the farm and says so.
    engine::Task<void> StartLevelAsync(LevelType levelType, int levelIndex, bool doesCostLife, bool showHud);
    // The next main level, from the end of another one.
    engine::Task<void> PlayLevel();
    // Before the level's view is loaded.
    static engine::Task<void> ShowPreLevelInterstitialsAsync(LevelType levelType);
    void ShowHud();
    bool CanUserPlayLevel() const;

    const WordPuzzleGamePtr& Game() const { return _game; }
    bool IsLevelInProgress() const;
    bool IsLevelStarted() const;
    bool IsOutOfMoves() const override { return IsGameActive() && !levelCompleted && IsLevelFailed(); }
    bool IsGameActive() const { return node().isActive(); }
    bool HasMoreLives() const { return CanUserPlayLevel(); }
    int NextLevelIndex() const;
    bool HasRemainingWords() const;
    bool IsFirstLevel() const;
    Crossloom::WordBoardGrid& Board() const { return *wordBoardGrid; }
    Tillwick::Presentation::LetterWheel& Wheel() const { return *letterWheel; }
    Tillwick::Presentation::SelectedLetters& Strip() const { return *selectedLetters; }
    // Where collected items fly to, and where the icon of audio ads stands; none when the view hasn't got them.
    engine::Node* SkuItemTarget() const { return _skuItemTarget.get(); }
    // Where those fly to that features look for.
    engine::Node* CollectableItemsTransform() const { return _collectableItemsTarget.get(); }
    engine::Node* AudioIconTransform() const { return _audioAdsRoot.get(); }
    template <class T>
    T* Find() const {
        return node().getInChildren<T>(true);
    }

    // Playing
    void PlayWord(const std::string& word);
    // Makes a move on the puzzle. It counts also when one of the game's plug-ins fails after it.
    WordPuzzle::WordPuzzleMoveResult PlayMove(const std::function<WordPuzzle::WordPuzzleMoveResult()>& move);
    // Takes a used booster from the player, or its price; whether he can pay was asked before.
    void ChargePlayerUnsafe(SkuId sku);
    std::int64_t CalcHintCost(SkuId sku) const;
    void AddMoves(int amount);
    void UpdateRemainingMovesUI();
    // The moves are used up and words are left.
    bool IsLevelFailed() const;
    void CheckLevelFailed();
    void OnExtraWordFound();
    void HighlightLastWordOnBoard();
    // The first word that hasn't been found; none when all have.
    std::optional<std::string> GetNextWord() const;
    void GetWordDefinitions(std::function<void()> completed = {});

    // The end of a level
    void CompleteLevel(const LevelEnding& ending = {});
    void FailLevel();
    void QuitLevel(bool seasonalTransition) override;
    void LeaveLevel() override { BackButtonDailyChase(); }
    void BackButtonDailyChase();
    void ShowLevelSettings();
    const WordGameResult& Result() const { return _wordGameResult; }
    // Of the level that was settled last; nothing when it was lost.
    struct Earnings {
        int coins = 0, shovels = 0;
    };
    const Earnings& LevelEarnings() const { return _earned; }

    // For the level's view to call by name
    void CompleteLevelSkip();
    void CoinCounterAnimate();

    // Only the testers' console has these (src/debug).
    void WinGameCheat();
    void CheatNextWord();
    // Levels one after the other until the wheel has `x` letters.
    engine::Task<void> StartLevelWithXLetters(int x);

    void created() override;
    void enabled() override;
    void destroyed() override;

private:
    struct LoadedLevel {
        Tillwick::Presentation::WordGameLevelData Data;
        LevelType Type = LevelType::Main;
    };
    using FunnelPtr = Tracking::FunnelPtr;
    using MoveResult = WordPuzzle::WordPuzzleMoveResult;

    // Start
    static engine::Task<void> StartLevelCore(engine::Ref<WordGame> self, LevelType type, int index,
                                             bool costsLife, bool showHud);
    static engine::Task<WordPuzzleGamePtr> GetLevelData(engine::Ref<WordGame> self, LevelType type,
                                                        int index);
    static engine::Task<LoadedLevel> LoadLevel(LevelType type, int index);
    WordPuzzleGamePtr TryRestore(LevelType type, int index, const LoadedLevel* loaded);
    WordPuzzleGamePtr CreatePuzzleGame(const LoadedLevel& level);
    static std::string CreateGameId();
    void Initialize();
    void StartLevel(WordPuzzleGamePtr game, bool doesCostLife);
    void SetUpLevel(WordPuzzleGamePtr game, bool doesCostLife);
    void StartGame();
    void GiveUpStart(LevelType type, int index, const engine::Error& error);
    engine::Routine DelayedStart();
    void OnBoardSetupFinished();

    // Playing
    void OnWordSelectedEvent(const std::string& word);
    void OnCellsRevealed(const MoveResult& result);
    void ShowCorrectWord(const WordPuzzle::WordPuzzleWord& word);
    void OnWrongWord(const std::string& word, const MoveResult& result);
    void ShowAlreadyFound();
    void ShowWordHint();
    void Praise(const WordPuzzle::WordPuzzleWord& word);
    void RunLevelFailed();
    bool IsWordTutorialPassed(const std::string& word) const;

    // The end
    void CompleteDailyChaseLevel(const FunnelPtr& funnel);
    void CompleteSagaLevel(const FunnelPtr& funnel, bool isFailed, float hideHudDelay);
    void CompleteMainLevel(const FunnelPtr& funnel, bool isFailed, float delayPopup);
    // Credits what the level pays, and keeps the result.
    void SettleRewards(bool isFailed, const FunnelPtr& funnel);
    void Credit(SkuItem item, const FunnelPtr& funnel);
    void CompletedLevelWon(float delayPopup);
    void CompletedLevelFailed();
    void CommitWordGameRelatedFeaturesTransactions(const FunnelPtr& funnel);
    void InvokeLevelComplete(const FunnelPtr& funnel);
    void SendLevelCompletedMessage(const FunnelPtr& funnel);
    void BookMainLevelEnd(const FunnelPtr& funnel);
    void ShowLevelCompletePopup();
    void ShowSagaMap(bool isNewestLevel, const SkuBundle& extraReward, const FunnelPtr& funnel);
    void UpdateQuitAdsBadge();
    void GoTo(bool seasonRoom);

    // Tutorials
    void CheckTutorials();
    bool IsLessonShown() const;
    void RunIngameTutorialsIfRequired();
    void RunSagaTutorials();
    void RunIntroduction();
    void StartDictionaryTutorial();

    Logging::ILogger& Logger();
    FunnelPtr MakeFunnel(const std::string& trigger) const;
    // Runs the call unless another level has begun by then.
    void InThisLevel(float seconds, std::function<void()> call);

    engine::Ref<Crossloom::WordBoardGrid> wordBoardGrid;
    engine::Ref<Tillwick::Presentation::LetterWheel> letterWheel;
    engine::Ref<Tillwick::Presentation::SelectedLetters> selectedLetters;
    engine::Ref<Crossloom::IExtraWords> extraWords;
    bool setExtraWordsText = false;
    int defaultScreenShovels = 1, defaultScreenCoins = 5;
    engine::Ref<Tillwick::Presentation::IUIGameplayHUD> uIGameplayHUD;
    engine::Ref<Tillwick::Presentation::IUIHintLayout> uIHintLayout;
    engine::Ref<engine::Button> settingsButton, backButton;
    engine::Ref<engine::Node> _skuItemTarget, _collectableItemsTarget, _audioAdsRoot, _quitAdsBadge;
    float delayToFailScreen = 0.5f;
    engine::Ref<Crossloom::IMovesController> _movesController;
    engine::Ref<Crossloom::IUIController> _UIController;
    engine::Ref<Tillwick::Presentation::IExcellentWordView> _excellentWordView;
    engine::Ref<Tillwick::Presentation::IInGameFlyingGiftController> _flyingGiftController;
    engine::Ref<Tillwick::Presentation::IWordGameCoinsCounter> _coinsCounter;
    engine::Ref<Tillwick::Presentation::IDailyChaseController> _dailyChaseController;

    WordPuzzleGamePtr _game;
    WordGameResult _wordGameResult;
    bool levelCompleted = false, _hasQuit = false, isInited = false, _startLevelInProgress = false;
    Earnings _earned;
    int _wrongWordCounter = 0;
    std::unique_ptr<Logging::ILogger> _logger;
};

}  // namespace Kestrova::TillwickShared::Game
