#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// A reward that lies on the board's letters, in the configuration and in a saved level.
struct InGameRewardItemDto {
    ENGINE_RECORD(InGameRewardItemDto)
    bool uj = false;  // jumps to another cell after each word, instead of staying
    int sc = 0;       // how often one that stays is laid out in a level
    int jgrid = 0;    // the rules that say how often it jumps
    bool ch = false;  // shown as a chest
    int fial = 0;     // levels to wait before it comes for the first time
    int c = 0;        // in how many levels it may still come
    int imp = 0;      // comes every so many levels; 0 for never
    SkuBundle rw;
    bool m = false;            // fills all cells of a word
    bool ptiw = false;         // of one that touches no other, if there is one
    bool ii = false;           // only in levels with such a word, and only there
    int wlmin = 0, wlmax = 0;  // the length of that word
};

struct InGameRewardCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(InGameRewardCampaignDto, Features::FeatureCampaignDto)
    std::vector<InGameRewardItemDto> i;  // the first that isn't used up comes
};

// How often an item may change its cell in a level of so many words.
struct ItemSpawnRule {
    ENGINE_RECORD(ItemSpawnRule)
    int id = 0, level_words = 0, change_pos_count = 0;
};

struct InGameRewardConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(InGameRewardConfig, Features::FeatureConfig)
    std::vector<InGameRewardCampaignDto> c;
    std::vector<ItemSpawnRule> rules;
};

struct InGameRewardItemStateDto {
    ENGINE_RECORD(InGameRewardItemStateDto)
    int icap = 0, il = -1;
};
struct InGameRewardFeatureStateDto {
    ENGINE_RECORD(InGameRewardFeatureStateDto)
    int cid = 0;
    std::int64_t sd = 0, ed = 0;
    int sid = 0, lcl = 0;
    std::vector<InGameRewardItemStateDto> it;
};
struct InGameRewardsFeatureState {
    ENGINE_RECORD(InGameRewardsFeatureState)
    std::vector<InGameRewardFeatureStateDto> ircs;
};

// One item with what is left of it. All cells that it lies on share it.
class InGameRewardItem {
public:
    InGameRewardItem(const InGameRewardItemDto& config, int campaignId)
        : CampaignId(campaignId), _config(config), _maxStickyCap(config.sc) {}

    bool UseJump() const { return _config.uj; }
    int StickyCap() const { return _config.sc; }
    int JumpsRulesGroupId() const { return _config.jgrid; }
    int Capacity() const { return _config.c; }
    int ImpressionsPeriod() const { return _config.imp; }
    int FirstImpressionAfterLevels() const { return _config.fial; }
    const SkuBundle& Reward() const { return _config.rw; }
    bool IsMultiple() const { return _config.m; }
    bool PushToIslandWord() const { return _config.ptiw; }
    bool IslandImpression() const { return _config.ii; }
    int MinRewardCount() const { return _config.wlmin; }
    int MaxRewardCount() const { return _config.wlmax; }
    bool IsCompleted() const { return Capacity() < 1; }

    // The level from which its period counts; -1 until it is set, which happens once.
    int FirstTimeShowLevel() const { return _firstTimeShowLevel; }
    void SetFirstTimeShowLevel(int level) {
        if (_firstTimeShowLevel < 0) _firstTimeShowLevel = level;
    }
    int JumpsLeft() const { return _jumpsLeft; }
    void SetJumpsLeft(int count) { _jumpsLeft = count; }
    void SetCapacityFromSave(int saved) { _config.c = std::min(_config.c, saved); }
    void DecreaseCapacity() { --_config.c; }
    void DecreaseStickyCapacity() { --_config.sc; }
    void DecreaseJumps() { --_jumpsLeft; }
    void ResetStickyCap() { _config.sc = _maxStickyCap; }
    const InGameRewardItemDto& GetSerializedState() const { return _config; }

    const int CampaignId;
    int ItemsCount = 1;  // cells, for one that doesn't fill a word
    std::string IconUrl;
    bool CacheRewards = true;  // paid when the level is won

private:
    InGameRewardItemDto _config;
    int _maxStickyCap, _jumpsLeft = 0, _firstTimeShowLevel = -1;
};
using InGameRewardItemPtr = std::shared_ptr<InGameRewardItem>;

class InGameRewardsCampaign final : public Features::FeatureCampaign<> {
public:
    InGameRewardsCampaign(Features::IFeatureCampaignContext& feature, const InGameRewardCampaignDto& config);
    // With one item, until the end of the day.
    InGameRewardsCampaign(Features::IFeatureCampaignContext& feature, std::int32_t id,
                          InGameRewardItemPtr item);

    std::vector<InGameRewardItemPtr> Items;
};

// Chooses the rewards that lie on the board of the next level, by campaigns, and remembers how many are left.
class InGameRewardsFeature final : public AbstractFeature<InGameRewardConfig, InGameRewardsFeatureState> {
public:
    explicit InGameRewardsFeature(FeatureContext& context);

    // Those of the level that is being set up; empty for none.
    std::vector<InGameRewardItemPtr> GetInGameRewardsCampaignsItems(bool hasIslandWords);
    // How often an item may change its cell.
    int GetMaxMoves(int rulesGroupId, int wordCount) const;
    // What was collected in a level that is now won.
    void Award(int levelId, const SkuBundle& rewards, const Tracking::FunnelPtr& funnel);
    // After the capacity of an item has changed.
    void UpdateSaveState() { SaveFeatureState(); }
    // An item of another feature, for today. Does nothing when there is one with this id.
    void CreateCustomCampaign(int campaignId, InGameRewardItemDto item);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const InGameRewardConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<InGameRewardsFeatureState> state,
                                  engine::CancelToken) override;
    std::optional<InGameRewardsFeatureState> GetFeatureState() override;

private:
    using CampaignPtr = std::shared_ptr<InGameRewardsCampaign>;
    struct ActiveItem {
        InGameRewardItemPtr item;
        bool isIsland;
    };

    std::vector<ActiveItem> ActivateItems(bool hasIslandWords) const;
    bool IsDue(InGameRewardItem& item) const;
    static void Restore(InGameRewardsCampaign& campaign, const InGameRewardFeatureStateDto& saved);

    std::vector<CampaignPtr> _campaigns, _customCampaigns;
    std::vector<ItemSpawnRule> _rules;
    InGameRewardsFeatureState _state;
    int _lastCollectedLevel = 0;
};

}  // namespace Kestrova::Tillwick
