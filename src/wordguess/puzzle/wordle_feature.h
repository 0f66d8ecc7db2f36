#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/scene_data.h"
#include "features/api/product_feature.h"
#include "wordguess/api/wordguess.h"
#include "wordguess/api/wordle_item.h"

namespace Kestrova::Tillwick {

struct WordleLockDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(WordleLockDto, Features::FeatureCampaignDto)
    int lf = 0, lt = 0;  // the first and the last locked level
};

struct WordleConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(WordleConfig, Features::FeatureConfig)
    std::vector<WordleDto> c;
    std::vector<WordleLockDto> lc;
};

// A prize that waits for the player; `r` when the puzzle had ended before.
struct WordleUnclaimedReward {
    ENGINE_RECORD(WordleUnclaimedReward)
    SkuBundle b;
    bool r = false;
};
struct WordleRetryState {
    ENGINE_RECORD(WordleRetryState)
    int id = 0, c = 0;
};

struct WordleFeatureState {
    ENGINE_RECORD(WordleFeatureState)
    // Up to `nom` an earlier form, which knew one puzzle. It is read, and written as empty.
    int lwid = 0;
    std::vector<std::string> lwatt;
    std::int64_t wst = 0;
    std::vector<int> ncrw;
    int lva = 0;
    std::int64_t lit = 0;
    std::vector<int> lkr;
    int lhu = 0, nom = 0;
    std::vector<int> gwids;  // guessed puzzles
    std::vector<WordleUnclaimedReward> rs;
    std::optional<std::vector<WordleItemState>> ws;  // plays
    int ps = 0, low = 0, lsw = 0;                    // streak, last played and last reported puzzle
    std::vector<WordleRetryState> wrs;
};

// Keeps players of certain levels out.
class WordleLockCampaign final : public Features::FeatureCampaign<> {
public:
    WordleLockCampaign(const WordleLockDto& config, const Player2& player,
                       Features::IFeatureCampaignContext& feature)
        : FeatureCampaign(feature, config),
          LockedToLevel(config.lt),
          _lockedFromLevel(config.lf),
          _player(player) {}
    bool IsWordleLocked() const;
    const int LockedToLevel;

private:
    const int _lockedFromLevel;
    const Player2& _player;
};

struct WordleKeyboardData {
    ENGINE_RECORD(WordleKeyboardData)
    std::string language;
    std::vector<std::string> keyLines;  // a letter for each key
};
struct WordleDictionary {
    ENGINE_RECORD(WordleDictionary)
    std::string language, file;
    int wordsLenght = 0;
    std::u16string GetWords() const;
};

// The keyboards and the words that count, for each language.
class WordleLocalizationAssetsSo final : public engine::DataAsset {
    ENGINE_TYPE(WordleLocalizationAssetsSo, engine::DataAsset)

public:
    std::vector<WordleDictionary> dictionaries;
    std::vector<WordleKeyboardData> keyboards;
};

// The words of the day: which one is to be guessed now, what was won with them, and all plays.
class WordleFeature final : public AbstractFeature<WordleConfig, WordleFeatureState>, public IWordleOffer {
public:
    explicit WordleFeature(FeatureContext& context);

    static constexpr int InAppId = 8458;  // the message that explains the game

    // Watched by whoever has read the rules.
    static constexpr const char* RulesLesson = "wordle_rules";

    // What is to be played next. It may not have started yet.
    WordleItemPtr TryGetCurrentItem() const;
    const std::vector<WordleItemPtr>& GetWordlesByDate(engine::DateTime date) const;
    WordleItemPtr TryGetWordleItemById(int id) const;
    bool IsValidSegmentAnd(std::span<const std::int32_t> segments) const;
    bool IsRewardClaimed() const { return _unclaimedRewards.empty(); }
    // The latest prize that waits, and its payment.
    SkuBundle NextReward() const {
        return IsRewardClaimed() ? SkuBundle() : _unclaimedRewards.back().b.Filtered();
    }
    std::optional<SkuBundle> TryGiveReward(const Tracking::FunnelPtr& funnel);
    void CompleteWordleLevel(WordleItem& item, bool isWin, const Tracking::FunnelPtr& funnel,
                             bool cheatComplete, bool startedFromCalendar);
    void SetPlayed(WordleItem& item);
    void SaveWordleItemChanges(const WordleItem& item);
    Tracking::FunnelPtr SendIconClicked(bool isInfoButton);
    // The lock that applies to the player's time and segments, whether it holds at his level or not.
    const WordleLockCampaign* TryGetActiveLockCampaign();
    bool IsLocked();
    bool IsOfferAvailable() override;
    bool IsTodayGuessed() const override;
    bool IsTodayLost() const override;

    void UpdateCurrentKeyboard(const std::string& languageCode);
    const WordleKeyboardData* GetKeyboardData() const { return _currentKeyboard; }
    void UpdateCurrentDictionary(std::size_t wordLength, const std::string& languageCode);
    void ClearCurrentDictionary() { _currentValidationWords.clear(); }
    bool CheckWordleAttemptIsValidWord(const WordleAttemptData& attempt,
                                       const std::u16string& targetWord) const;

    // A play has ended.
    engine::Event<WordleItem&> WordlePlayed;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const WordleConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<WordleFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<WordleFeatureState> GetFeatureState() override;
    void OnUpdate() override;
    void OnChanged() override;

private:
    template <class Call>
    void ForEachItem(Call call) const {
        for (const auto& [date, items] : _wordlesByDate) {
            for (const WordleItemPtr& item : items) call(item);
        }
    }
    void RestorePlays(const WordleFeatureState& state);
    void ConvertEarlierForm(const WordleFeatureState& state);
    void WordleChangedByTimeout();
    void SendWordleEnded(const WordleItem& item, bool isWin, bool played, Tracking::FunnelPtr funnel,
                         bool fromCalendar);
    int CountGuessed(engine::DateTime from, engine::DateTime to) const;
    const WordleLocalizationAssetsSo* Languages() const;

    std::vector<WordleUnclaimedReward> _unclaimedRewards;  // the oldest first
    std::map<engine::DateTime, std::vector<WordleItemPtr>> _wordlesByDate;
    const WordleKeyboardData* _currentKeyboard = nullptr;
    std::u16string _currentValidationWords;
    std::vector<std::unique_ptr<WordleLockCampaign>> _lockCampaigns;
    const WordleLockCampaign* _activeLockCampaign = nullptr;
    int _currentPlayStreak = 0, _lastPlayedWordleId = 0, _lastReportedWordleId = 0, _earlierLastAttempt = 0;
    int _currentActiveWordleId = 0;
    bool _isCurrentStarted = false;
    WordleFeatureState _unnamed;  // what was saved of puzzles that the configuration doesn't name now
};

}  // namespace Kestrova::Tillwick
