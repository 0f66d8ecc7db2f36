/*
 * Counts bonus words towards the bars of a campaign and pays for full ones. AddBonusWord drops
 * words already found and hands new ones to the feature's Count, which raises the total and sends
 * the messages. TryCollectReward lets Pay book the reward and take the bar's size off the total,
 * and then moves to the next bar. The total lives in the feature and the bar index in the
 * campaign, while the bars compute their progress from both. An expired campaign with a full bar
 * stays until that bar is taken.
 */
#include "challenges/bonus_words/bonus_words_feature.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "host/api/event.h"
#include "host/api/player_deeds.h"

namespace Kestrova::BonusWord {

ENGINE_DESCRIBE(BonusWordProgressBar) {
    FIELD(mp);
    FIELD(r);
}
ENGINE_DESCRIBE(BonusWordsCampaignDto) {
    FIELD(p);
}
ENGINE_DESCRIBE(BonusWordsConfig) {
    FIELD(c);
    MARK("tag", "bonus_words");
}
ENGINE_DESCRIBE(BonusWordsCampaignState) {
    FIELD(i);
}
ENGINE_DESCRIBE(BonusWordsState) {
    FIELD(fwf);
    FIELD(bwc);
    FIELD(c);
}

Primitives::IntProgress BonusWordsProgressBar::Progress() const {
    // Capped for display: 7 words on a bar of 5 read as 5 of 5. The other 2 are not lost, as Pay
    // subtracts the size instead of clearing the total.
    return {std::min(_feature.CollectedBonusWordCount(), _config.mp), _config.mp};
}

bool BonusWordsProgressBar::IsCompleted() const {
    // Compares the uncapped total, which the bars share, so this says nothing about whether the
    // bar's turn has come.
    return _feature.CollectedBonusWordCount() >= _config.mp;
}

bool BonusWordsProgressBar::CanCollectReward() const {
    // The index test refuses bars that were already paid. For the current bar it holds by itself,
    // and the total decides.
    return IsCompleted() && _index >= _campaign.CurrentProgressBarIndex();
}

// The campaign ------------------------------------------------------------------------------------------------------

BonusWordsCampaign::BonusWordsCampaign(BonusWordsFeature& feature, const BonusWordsCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature) {
    // The size before each insertion is the new bar's index: 0, 1, 2. The bars keep a reference to
    // this campaign, so it must stay where it was built.
    for (const BonusWordProgressBar& bar : config.p) {
        _progressBars.emplace_back(feature, *this, static_cast<int>(_progressBars.size()), bar);
    }
}

const BonusWordsProgressBar& BonusWordsCampaign::CurrentProgressBar() const {
    // Throws when there are no bars. CanActivate refuses such a campaign, so an active one has a
    // current bar.
    return _progressBars.at(static_cast<std::size_t>(_currentProgressBarIndex));
}

void BonusWordsCampaign::AddBonusWord(const std::string& word, const Tracking::FunnelPtr& funnel) {
    if (!funnel) throw engine::Error::argument("funnel");
    // The insertion comes last because it changes the set: a word refused by an earlier test must
    // not be remembered as found. It yields false for a word already there.
    if (IsExpired() || !_feature.CheckEnabled(*this, "AddBonusWord") || word.empty() ||
        !_collectedWords.insert(word).second)
        return;
    _feature.Count(*this, word, funnel);
}

// Replaces the set without touching the total. The state written by Serialize holds no words, so
// there is a change to announce but nothing to save.
void BonusWordsCampaign::ResetBonusWords(const std::vector<std::string>& words) {
    _collectedWords = {words.begin(), words.end()};
    _feature.SetChanged();
}

void BonusWordsCampaign::BonusWordFailed(const std::string& word, const Tracking::FunnelPtr& funnel) {
    Messaging::Messenger::Send(BonusWordFailedMessage(*this, word, funnel));
}

std::optional<SkuBundle> BonusWordsCampaign::TryCollectReward(const Tracking::FunnelPtr& funnel) {
    if (!funnel) throw engine::Error::argument("funnel");
    // The bar is tested here because Pay subtracts its size without asking.
    if (!_feature.CheckEnabled(*this, "TryCollectReward") || !CurrentProgressBar().CanCollectReward())
        return std::nullopt;
    // Pay works on the current bar, so the index may move only afterwards. When it returns
    // nothing, index and total are as before and the reward can be tried again.
    std::optional<SkuBundle> reward = _feature.Pay(*this, funnel);
    if (!reward) return std::nullopt;
    // The last bar stays current and can be filled again: with three bars the index runs 0, 1, 2,
    // 2. Left-over words may fill the next bar at once, and then even an expired campaign goes on.
    if (_currentProgressBarIndex + 1 < static_cast<int>(_progressBars.size())) ++_currentProgressBarIndex;
    // It had only waited for that.
    if (IsExpired() && !CurrentProgressBar().CanCollectReward()) _feature.StartNewCampaign();
    // The reward is a copy, so it doesn't depend on this campaign, which may just have been
    // replaced.
    return reward;
}

bool BonusWordsCampaign::CanDeactivate(engine::DateTime now) const {
    // A full bar keeps the campaign active past its end, so that the earned reward can still be
    // taken.
    return IsActive() && now >= EndTime() && !CurrentProgressBar().CanCollectReward();
}

void BonusWordsCampaign::OnActivate(engine::DateTime now) {
    FeatureCampaign::OnActivate(now);
    // Keeps the index within the bars. Without bars this would give -1, which CanActivate rules
    // out.
    _currentProgressBarIndex = std::min(_currentProgressBarIndex, static_cast<int>(_progressBars.size()) - 1);
}

void BonusWordsCampaign::Serialize(BonusWordsCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    state.i = _currentProgressBarIndex;
}

// With three bars, a saved 5 becomes 2 and a saved -1 becomes 0. The inner max keeps the upper
// bound from falling below the lower one when there are no bars, which std::clamp doesn't allow;
// such a campaign is then refused by the result.
bool BonusWordsCampaign::TryDeserialize(engine::DateTime, const BonusWordsCampaignState& state) {
    // Saved by a version with other bars: the last one there is.
    _currentProgressBarIndex =
        std::clamp(state.i, 0, std::max(0, static_cast<int>(_progressBars.size()) - 1));
    return !_progressBars.empty();
}

// The feature -------------------------------------------------------------------------------------------------------

BonusWordsFeature::BonusWordsFeature(Features::FeatureContext& context)
    : AbstractFeature(context, {.Tag = "BonusWords"}, -1) {}

std::unique_ptr<BonusWordsCampaign> BonusWordsFeature::CreateCampaign(const BonusWordsCampaignDto& config) {
    return std::make_unique<BonusWordsCampaign>(*this, config);
}

void BonusWordsFeature::OnInitialized() {
    AbstractFeature::OnInitialized();
    const BonusWordsCampaign* campaign = ActiveCampaign();
    // A full bar can still be taken.
    if (campaign && campaign->IsExpired() && !campaign->CurrentProgressBar().CanCollectReward())
        StartNewCampaign();
}

void BonusWordsFeature::OnCampaignStarted(BonusWordsCampaign& campaign) {
    // Words left over from the old campaign don't carry into the new one. Cleared before the
    // message, so receivers already read zero.
    _collectedBonusWordCount = 0;
    SetChangedAndDirty();
    Messaging::Messenger::Send(BonusWordsCampaignStartedMessage(campaign));
}

void BonusWordsFeature::Count(BonusWordsCampaign& campaign, const std::string& word,
                              const Tracking::FunnelPtr& funnel) {
    // Keeps the total from before this word, to tell below whether this very word filled the bar.
    const int before = _collectedBonusWordCount++;
    const int size = campaign.CurrentProgressBar().MaxProgress();
    // True once per player: exchange returns the old flag, which is saved and not reset by a new
    // campaign.
    const bool isFirst = !std::exchange(_isFirstBonusWordFound, true);
    SetChangedAndDirty();
    Messaging::Messenger::Send(BonusWordFoundMessage(campaign, word, isFirst, funnel));
    Messaging::Messenger::Send(Tillwick::PlayerDeedMessage(Tillwick::PlayerDeed::BonusWordFound, funnel));
    // Goes on just for the word that crosses the line. On a bar of 5, going from 4 to 5 reports
    // it, and going from 5 to 6 doesn't.
    if (before >= size || _collectedBonusWordCount < size) return;
    Messaging::Messenger::Send(BonusWordsProgressBarCompletedMessage(campaign, funnel));
    Report("bonus_word_bar_complete", campaign, funnel, [&](Analytics::AnalyticsEventBuilder& event) {
        const BonusWordsProgressBar& bar = campaign.CurrentProgressBar();
        event.AddParameter("bar_size", bar.MaxProgress())
            .AddParameter("bar_current", bar.Progress().Value)
            .AddParameter("is_completed", bar.IsCompleted());
    });
}

std::optional<SkuBundle> BonusWordsFeature::Pay(BonusWordsCampaign& campaign,
                                                const Tracking::FunnelPtr& funnel) {
    const BonusWordsProgressBar& bar = campaign.CurrentProgressBar();
    SkuBundle reward = bar.Reward();
    // The assignment happens after Filtered has returned, so a failure in it leaves the unfiltered
    // reward in place.
    engine::guarded("[BonusWords] Filtering a reward", [&] { reward = reward.Filtered(); });
    SetChangedAndDirty();
    // A reward that is empty after filtering has nothing to book and still counts as paid. A
    // refused booking leaves before the total is touched, so the bar stays full.
    if (!reward.IsEmpty() && !Inventory().Add(reward, {"bonus_word", Tag(), funnel})) return std::nullopt;
    // Subtracted, not cleared: 7 words on a bar of 5 leave 2 for the next bar.
    _collectedBonusWordCount -= bar.MaxProgress();
    // The campaign's index still points at the paid bar here, for receivers as well as for the
    // report below.
    Messaging::Messenger::Send(BonusWordsRewardCollectedMessage(campaign, reward, funnel));
    Report("bonus_word_reward_collected", campaign, funnel, [&](Analytics::AnalyticsEventBuilder& event) {
        event.AddParameter("coins_award", reward.GetSkuAmount(SkuId::Coins))
            .AddParameter("bar_size", bar.MaxProgress());
    });
    return reward;
}

// Whoever counts can't disturb the bar.
template <class Fill>
void BonusWordsFeature::Report(const char* name, const BonusWordsCampaign& campaign,
                               const Tracking::FunnelPtr& funnel, Fill fill) {
    engine::guarded("[BonusWords] Reporting a bar", [&] {
        auto event = Tillwick::Event(name);
        // The ordinal starts at one: index 0 is reported as 1.
        event.AddFunnel(funnel)
            .AddParameter("campaign_id", campaign.Id())
            .AddParameter("progress_bar_ordinal", campaign.CurrentProgressBar().Index() + 1);
        fill(event);
        event.Send();
    });
}

std::optional<BonusWordsState> BonusWordsFeature::GetSerializableState() {
    BonusWordsState state;
    state.fwf = _isFirstBonusWordFound;
    state.bwc = _collectedBonusWordCount;
    // Without an active campaign the total and the flag are still saved.
    if (ActiveCampaign()) state.c = ActiveCampaign()->GetSerializableState();
    return state;
}

engine::Task<void> BonusWordsFeature::FetchAsync(std::optional<BonusWordsState> state,
                                                 engine::CancelToken token) {
    // Read before the base call, which moves the state away. A missing state means a fresh start,
    // and a negative total becomes 0.
    _isFirstBonusWordFound = state && state->fwf;
    _collectedBonusWordCount = state ? std::max(0, state->bwc) : 0;
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

}  // namespace Kestrova::BonusWord
