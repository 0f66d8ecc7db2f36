#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "features/api/feature_campaigns.h"
#include "player/api/sku_bundle.h"

namespace Kestrova {
class Player2;
}

namespace Kestrova::Tillwick {

class WordleFeature;

// What is known of a letter. Keys of the keyboard only ever go up.
ENGINE_ENUM(WordleCharState, int, InitialState, OnProcessState, NonExist, ExistNotInThisPlace,
            ExistInThisPlace)
ENGINE_ENUM(WordlePlayState, int, InitialState, GuessedState, LostState)

struct WordleCharData {
    static constexpr char16_t Blank = u' ';
    char16_t Symbol = Blank;
    WordleCharState State = WordleCharState::InitialState;
    bool IsLocked = false;  // the hammer has revealed it
    bool IsEmpty() const { return Symbol == Blank; }
};

// One row of the board.
struct WordleAttemptData {
    WordleAttemptData(int attemptIndex, std::size_t cells) : WordleChars(cells), AttemptIndex(attemptIndex) {}

    bool CheckWordleAttemptComplete() const;
    bool TryAddKey(char16_t symbol);
    // The last letter that the player has typed.
    bool TryRemoveKey();
    std::u16string GetWord() const;

    std::vector<WordleCharData> WordleChars;
    int AttemptIndex;
    bool IsWord = false, IsWordComplete = false, IsWordCorrect = false;
    bool IsValidated = false;  // submitted and scored
};
using WordleAttemptPtr = std::shared_ptr<WordleAttemptData>;

struct WordleLevelData {
    std::u16string word;
    int attemptsCount = 0;
    SkuBundle reward;
};

struct WordleDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(WordleDto, Features::FeatureCampaignDto)
    std::int64_t idur = 0, idel = 0;  // seconds between two interstitials, and of the countdown before one
    std::vector<std::string> set;     // languages and words in turn
    int a = 0;                        // rows
    int mh = 0;                       // letters that the hammer may reveal
    int tomp = 0;                     // coins for one more row
    SkuBundle r;
};

struct WordleItemState {
    ENGINE_RECORD(WordleItemState)
    int id = 0;
    std::string lc;
    std::vector<std::string> lwatt;
    std::int64_t wst = 0;
    int lva = 0;
    std::int64_t lit = 0;
    std::vector<int> lkr;
    int lhu = 0;
    bool nom = false;
    int s = 0;
    std::string c;
};

// A hidden word that the player guesses row by row. All of his play is in here, and is saved after each step. Letters are
// UTF-16 units; each language has its own word.
class WordleItem final : public Features::FeatureCampaign<> {
public:
    WordleItem(const WordleDto& config, Player2& player, WordleFeature& feature);

    bool IsStarted() const;
    bool IsEnded() const;
    bool IsActive() const { return IsStarted() && !IsEnded(); }
    engine::TimeSpan TimeBeforeStart() const;

    WordlePlayState PlayState() const { return _playState; }
    bool IsGuessed() const { return _playState == WordlePlayState::GuessedState; }
    bool IsLost() const { return _playState == WordlePlayState::LostState; }
    bool CanUseHammer() const;
    bool CanUseOnceMore() const { return !_extraAttemptUsed; }
    // The player has got one more row for this play and hasn't finished it.
    bool HasExtraRowOpen() const { return _extraAttemptUsed && _playState == WordlePlayState::InitialState; }

    // The language of the play: that of the player until he types the first letters.
    std::string GetLangCode() const;
    std::string LanguageCode() const;
    bool IsRightToLeft() const;
    std::u16string Word() const;
    WordleLevelData GetLevelData() const { return {Word(), Attempts, Reward.Filtered()}; }

    // Starts a play, unless one goes on.
    void InitCurrentLevel();
    // The row to type in.
    WordleAttemptPtr GetAttemptData();
    // Empties it, but for what the hammer has revealed.
    WordleAttemptPtr ResetCurrentAttempt();
    void SetRevealedChars(WordleAttemptData& attempt) const;
    // Scores a row: a letter counts as often as the word has it, first where it is right.
    void CheckWordleAttempt(WordleAttemptData& attempt) const;
    bool CheckWordCorrect(const WordleAttemptData& attempt);
    // What is known of a row that isn't scored.
    void UpdateAttempt(WordleAttemptData& attempt);
    // Pays with a hammer; the cell is counted from the left.
    bool TryRevealChar(WordleAttemptData& attempt, int cellIndex);
    bool PurchaseTryOnceMore(const Tracking::FunnelPtr& funnel);
    // Drops the first row, which frees the last one, and the play goes on.
    void TryOnceMore();
    void SetAttemptValid(WordleAttemptData& attempt);
    void SetInterstitialShown();
    void SetWordleFinished(bool isWin);
    void SetCompleteRetryCount(int count) { _completeTriesCount = count; }
    void SetWordleCost(std::string text) { _wordleCost = std::move(text); }
    int GetLastAttemptStates(WordleCharState state) const;
    void ClearState();

    // None when there is nothing to remember.
    std::optional<WordleItemState> GetState() const;
    void RestoreState(const WordleItemState& state);

    const std::vector<WordleAttemptPtr>& CurrentAttempts() const { return _currentAttempts; }
    int UsedHammersCount() const { return _usedHammersCount; }
    int LastValidatedAttempt() const { return _lastValidatedAttempt; }
    engine::DateTime PlayStartTime() const { return _playStartTime; }
    engine::DateTime LastInterShowTime() const { return _lastInterShowTime; }
    int CompleteTriesCount() const { return _completeTriesCount; }
    const std::string& WordleCost() const { return _wordleCost; }

    const engine::TimeSpan InterstitialDuration, InterstitialDelay;
    const int Attempts, MaxHammers, TryOnceMorePrice;
    const SkuBundle Reward;

    // A row has another place on the board.
    engine::Event<const WordleAttemptPtr&> AttemptChanged;

private:
    void Save();

    Player2& _player;
    WordleFeature& _feature;
    std::map<std::string, std::u16string> _words;

    WordlePlayState _playState = WordlePlayState::InitialState;
    std::vector<WordleAttemptPtr> _currentAttempts;
    std::vector<int> _lastKeysRevealed;
    int _usedHammersCount = 0, _lastValidatedAttempt = -1, _completeTriesCount = 0;
    engine::DateTime _playStartTime, _lastInterShowTime;
    bool _extraAttemptUsed = false;
    std::string _languageCode, _wordleCost;
};
using WordleItemPtr = std::shared_ptr<WordleItem>;

bool WritesRightToLeft(const std::string& languageCode);

}  // namespace Kestrova::Tillwick
