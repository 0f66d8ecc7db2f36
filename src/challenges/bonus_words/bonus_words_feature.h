/*
 * Declares the bonus words feature with its configuration, its saved state and the messages it
 * sends. The feature holds what outlives a bar or a campaign, namely the running total and the
 * first-word flag. The campaign holds the current bar and the words of the level. The bars store
 * no progress and derive it from these two. Callers go through the campaign, which checks and then
 * uses the feature's private Count and Pay.
 */
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/api/message.h"
#include "core/api/primitives.h"
#include "features/api/feature_campaigns.h"
#include "player/api/sku_bundle.h"

// Words that are valid in a level without standing on its board fill a bar after the other, and each full bar pays.

namespace Kestrova::BonusWord {

class BonusWordsFeature;
class BonusWordsCampaign;

// The size counts from the bar's own start, not from that of the campaign: bars of 5 and 10 take
// 15 words together.
struct BonusWordProgressBar {
    ENGINE_RECORD(BonusWordProgressBar)
    std::int32_t mp = 0;  // words that fill it
    SkuBundle r;          // its reward
};
// The bars are filled in the order of this list. A campaign with an empty list is never activated.
struct BonusWordsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(BonusWordsCampaignDto, Features::FeatureCampaignDto)
    std::vector<BonusWordProgressBar> p;
};
struct BonusWordsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(BonusWordsConfig, Features::FeatureConfig)
    std::vector<BonusWordsCampaignDto> c;
};
// The index is clamped on loading, as the list of bars may have become shorter since.
struct BonusWordsCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(BonusWordsCampaignState, Features::FeatureCampaignState)
    std::int32_t i = 0;  // the current bar
};
struct BonusWordsState {
    ENGINE_RECORD(BonusWordsState)
    bool fwf = false;  // a bonus word was ever found
    // Words not yet paid for. It may exceed the current bar's size while a full bar waits to be
    // collected.
    std::int32_t bwc = 0;
    // Empty when no campaign was active at the time of saving.
    std::optional<BonusWordsCampaignState> c;
};

// Works out its answers on each call, so it needs no update when a word is found or a bar is paid.
// Its configuration is a copy, but the feature and the campaign are references and must outlive
// it.
class BonusWordsProgressBar {
public:
    BonusWordsProgressBar(const BonusWordsFeature& feature, const BonusWordsCampaign& campaign, int index,
                          const BonusWordProgressBar& config)
        : _feature(feature), _campaign(campaign), _index(index), _config(config) {}

    int Index() const { return _index; }
    int MaxProgress() const { return _config.mp; }
    const SkuBundle& Reward() const { return _config.r; }
    Primitives::IntProgress Progress() const;
    bool IsCompleted() const;
    bool CanCollectReward() const;

private:
    const BonusWordsFeature& _feature;
    const BonusWordsCampaign& _campaign;
    int _index;
    BonusWordProgressBar _config;
};

// Keeps two spans of time apart: the found words belong to a level, the bar index to the whole
// campaign. The words are reset when a board is set up, grow with each new find and are cleared
// when the level ends.
class BonusWordsCampaign final
    : public Features::FeatureCampaign<BonusWordsCampaignDto, BonusWordsCampaignState> {
public:
    BonusWordsCampaign(BonusWordsFeature& feature, const BonusWordsCampaignDto& config);

    // Of the level that is being played.
    const std::set<std::string>& CollectedWords() const { return _collectedWords; }
    int CurrentProgressBarIndex() const { return _currentProgressBarIndex; }
    const BonusWordsProgressBar& CurrentProgressBar() const;

    // Throws without a funnel. Empty words, words already found and words after the campaign's end
    // are dropped silently.
    void AddBonusWord(const std::string& word, const Tracking::FunnelPtr& funnel);
    void BonusWordFailed(const std::string& word, const Tracking::FunnelPtr& funnel);
    // These were found in the level before; they don't count again.
    void ResetBonusWords(const std::vector<std::string>& words);
    // The feature's total stays, since a bar is filled over several levels. Unlike ResetBonusWords
    // it announces no change.
    void ClearFoundBonusWords() { _collectedWords.clear(); }
    // Of the current bar, when it is full; the next one begins.
    std::optional<SkuBundle> TryCollectReward(const Tracking::FunnelPtr& funnel);

    // CurrentProgressBar relies on this: it throws if there is no bar.
    bool CanActivate(engine::DateTime now) const override {
        return !_progressBars.empty() && FeatureCampaign::CanActivate(now);
    }
    bool CanDeactivate(engine::DateTime now) const override;

protected:
    void OnActivate(engine::DateTime now) override;
    // The total isn't cleared here; the feature does that in OnCampaignStarted.
    void OnReset() override {
        _collectedWords.clear();
        _currentProgressBarIndex = 0;
    }
    void Serialize(BonusWordsCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const BonusWordsCampaignState& state) override;

private:
    BonusWordsFeature& _feature;
    // A set, so a second find of the same word is noticed on insertion, and the words come out
    // sorted for the popup.
    std::set<std::string> _collectedWords;
    // Filled in the constructor and not changed afterwards, so a bar's place here equals its
    // Index().
    std::vector<BonusWordsProgressBar> _progressBars;
    int _currentProgressBarIndex = 0;
};

// This message and those below refer to the campaign without owning it, so a receiver must not
// keep the reference beyond the campaign's life.
struct BonusWordsCampaignStartedMessage final : Messaging::Message {
    explicit BonusWordsCampaignStartedMessage(BonusWordsCampaign& campaign) : Campaign(campaign) {}
    BonusWordsCampaign& Campaign;
};
struct BonusWordFoundMessage final : Messaging::Message {
    BonusWordFoundMessage(BonusWordsCampaign& campaign, std::string word, bool first,
                          Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Campaign(campaign), WordAdded(std::move(word)), FirstWordFound(first) {}
    BonusWordsCampaign& Campaign;
    const std::string WordAdded;
    const bool FirstWordFound;  // the very first one of the player
};
struct BonusWordFailedMessage final : Messaging::Message {
    BonusWordFailedMessage(BonusWordsCampaign& campaign, std::string word, Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Campaign(campaign), Word(std::move(word)) {}
    BonusWordsCampaign& Campaign;
    const std::string Word;
};
// Sent for the word that fills the bar, not for further words on a full one.
struct BonusWordsProgressBarCompletedMessage final : Messaging::Message {
    BonusWordsProgressBarCompletedMessage(BonusWordsCampaign& campaign, Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Campaign(campaign) {}
    BonusWordsCampaign& Campaign;
};
struct BonusWordsRewardCollectedMessage final : Messaging::Message {
    BonusWordsRewardCollectedMessage(BonusWordsCampaign& campaign, SkuBundle reward,
                                     Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Campaign(campaign), Reward(std::move(reward)) {}
    BonusWordsCampaign& Campaign;
    // What was really paid, after filtering; it may be empty.
    const SkuBundle Reward;
};

class BonusWordsFeature final
    : public Features::AbstractFeature<BonusWordsConfig, BonusWordsState, BonusWordsCampaign> {
public:
    explicit BonusWordsFeature(Features::FeatureContext& context);
    int CollectedBonusWordCount() const { return _collectedBonusWordCount; }

protected:
    void OnInitialized() override;
    std::unique_ptr<BonusWordsCampaign> CreateCampaign(const BonusWordsCampaignDto& config) override;
    void OnCampaignStarted(BonusWordsCampaign& campaign) override;
    std::optional<BonusWordsState> GetSerializableState() override;
    // An empty result means that the save held no campaign.
    std::optional<BonusWordsCampaignState> TryDeserializeCampaign(const BonusWordsState& state) override {
        return state.c;
    }
    engine::Task<void> FetchAsync(std::optional<BonusWordsState> state, engine::CancelToken token) override;

private:
    // Count and Pay trust the campaign's checks, so they are open to it alone.
    friend class BonusWordsCampaign;
    // Adds one without testing the word; AddBonusWord has already sorted out the repeated ones.
    void Count(BonusWordsCampaign& campaign, const std::string& word, const Tracking::FunnelPtr& funnel);
    // None when it couldn't be booked: the bar stays full.
    std::optional<SkuBundle> Pay(BonusWordsCampaign& campaign, const Tracking::FunnelPtr& funnel);
    // Defined in the source file, so it can be used only there.
    template <class Fill>
    void Report(const char* name, const BonusWordsCampaign& campaign, const Tracking::FunnelPtr& funnel,
                Fill fill);

    // Not reset when a campaign starts, so it holds for the player's whole time in the game.
    bool _isFirstBonusWordFound = false;
    int _collectedBonusWordCount = 0;
};

}  // namespace Kestrova::BonusWord
