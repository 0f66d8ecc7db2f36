#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/session.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "host/api/messages.h"
#include "player/api/sku_catalog.h"
#include "rewards/api/level_features.h"

namespace Kestrova::Tillwick {

struct WeeklyBonusLetterItemDto {
    ENGINE_RECORD(WeeklyBonusLetterItemDto)
    int id = 0;      // the amount of the item in bundles
    std::string p;   // the letter
    std::string li;  // address of its picture
};
struct WeeklyBonusCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(WeeklyBonusCampaignDto, Features::FeatureCampaignDto)
    int alp = 0;                   // levels that a player is expected to play in a day
    std::vector<int> ldp;          // percent of the letters that he can have by each day
    int minlaf = 0, maxlaf = 0;    // levels between two letters
    std::vector<std::string> set;  // languages and sentences in turn
    std::string iimg, mbi, lbi,
        wgb;  // addresses: of the button, the window, its cells, and of letters without a picture
    SkuBundle r;
    std::string lpt, ltt, lpd, lci;  // files of texts as pictures: titles and descriptions
};
struct WeeklyBonusConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(WeeklyBonusConfig, Features::FeatureConfig)
    std::vector<WeeklyBonusCampaignDto> c;
    std::vector<WeeklyBonusLetterItemDto> letters;
};
struct WeeklyBonusFeatureState {
    ENGINE_RECORD(WeeklyBonusFeatureState)
    int cid = 0;
    bool rc = false;      // the reward was collected
    std::vector<int> li;  // letters that the player has
    std::string lc;       // the sentence's language, once he has one
    SkuBundle ow;         // for a complete sentence that wasn't claimed
};

class WeeklyBonusFeature;

// A sentence whose letters are found one by one.
class WeeklyBonusCampaign final : public Features::FeatureCampaign<> {
public:
    WeeklyBonusCampaign(WeeklyBonusFeature& feature, const WeeklyBonusCampaignDto& config);

    const WeeklyBonusCampaignDto& Config() const { return _config; }
    const std::string& Sentence() const { return _sentence; }
    const std::string& LangCode() const { return _langCode; }
    const std::vector<int>& LettersToCollect() const { return _lettersToCollect; }
    bool IsRunning() const { return IsItsTime(engine::utcNow()); }
    engine::TimeSpan TimeLeft() const;  // zero once it is over
    int CurrentDay() const;             // 0 is the first one
    // In the language; in English where there is no sentence for it.
    void InitLetters(const std::string& languageCode);

    bool IsRewardCollected = false;

private:
    WeeklyBonusFeature& _feature;
    const WeeklyBonusCampaignDto _config;
    std::string _langCode, _sentence;
    std::vector<int> _lettersToCollect;
};

// Each week hides a sentence. Its letters lie in levels and come with other rewards; who has all of them is paid.
class WeeklyBonusFeature final : public AbstractFeature<WeeklyBonusConfig, WeeklyBonusFeatureState>,
                                 public IWeeklyBonusFeature {
public:
    explicit WeeklyBonusFeature(FeatureContext& context);
    ~WeeklyBonusFeature() override;

    // Also past its end, until the game starts anew.
    const WeeklyBonusCampaign* CurrentCampaign() const {
        return IsInitializedAndEnabled() ? _current : nullptr;
    }
    const std::vector<int>& AvailableLetters() const { return _letters; }
    bool IsLetterItemAvailable(int id) const;
    // None for an unknown one.
    const WeeklyBonusLetterItemDto* TryGetLetterItemById(int id) const;
    const std::vector<WeeklyBonusLetterItemDto>& AllLetters() const { return _catalogue; }
    // How many of the sentence's letters he has.
    int CollectedCount() const;
    bool IsCompleted() const;
    // Those since the last call.
    std::vector<int> TakeLastReceived() { return std::exchange(_lastReceived, {}); }
    // Pays the reward of a complete sentence, once.
    std::optional<SkuBundle> ClaimReward(const Tracking::FunnelPtr& funnel);
    Tracking::FunnelPtr SendIconClicked() const;
    std::optional<LetterPlan> TryGetLetterPlan() const override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const WeeklyBonusConfig> config,
                                       engine::CancelToken) override;
    engine::Task<void> FetchAsync(std::optional<WeeklyBonusFeatureState> state, engine::CancelToken) override;
    std::optional<WeeklyBonusFeatureState> GetFeatureState() override;
    Features::SavedCampaign CampaignIn(const std::string& state) override;
    void SetReachedTaken() override { _current->IsRewardCollected |= IsCompleted(); }

private:
    struct LetterFilter;
    void SelectNewCampaign();
    void AddAvailableLetterItem(int id, const Tracking::FunnelPtr& funnel);
    void TurnIntoLetter(SkuBundle& bundle) const;

    std::vector<WeeklyBonusLetterItemDto> _catalogue;
    std::vector<std::unique_ptr<WeeklyBonusCampaign>> _campaigns;
    WeeklyBonusCampaign* _current = nullptr;
    std::vector<int> _letters, _lastReceived;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick
