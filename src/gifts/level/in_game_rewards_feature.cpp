/*
 * Decides which reward items a level gets and keeps count of how often each may still come.
 * Configured campaigns are built in InitializeAsync and get their saved counts in FetchAsync,
 * which therefore has to run second; custom ones are added by CreateCustomCampaign and look up
 * their counts in the same loaded _state. GetInGameRewardsCampaignsItems hands out shared items,
 * so a caller that lowers a capacity changes the campaign's own item and has to call
 * UpdateSaveState. GetFeatureState writes the live campaigns, not _state.
 */
#include "gifts/level/in_game_rewards_feature.h"

#include <algorithm>

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(InGameRewardItemDto) {
    FIELD(uj);
    FIELD(sc);
    FIELD(jgrid);
    FIELD(ch);
    FIELD(fial);
    FIELD(c);
    FIELD(imp);
    FIELD(rw);
    FIELD(m);
    FIELD(ptiw);
    FIELD(ii);
    FIELD(wlmin);
    FIELD(wlmax);
}
ENGINE_DESCRIBE(InGameRewardCampaignDto) {
    FIELD(i);
}
ENGINE_DESCRIBE(ItemSpawnRule) {
    FIELD(id);
    FIELD(level_words);
    FIELD(change_pos_count);
}
ENGINE_DESCRIBE(InGameRewardConfig) {
    FIELD(c);
    FIELD(rules);
    MARK("tag", "inGameReward");
}
ENGINE_DESCRIBE(InGameRewardItemStateDto) {
    FIELD(icap);
    FIELD(il);
}
ENGINE_DESCRIBE(InGameRewardFeatureStateDto) {
    FIELD(cid);
    FIELD(sd);
    FIELD(ed);
    FIELD(sid);
    FIELD(lcl);
    FIELD(it);
}
ENGINE_DESCRIBE(InGameRewardsFeatureState) {
    FIELD(ircs);
}

InGameRewardsCampaign::InGameRewardsCampaign(Features::IFeatureCampaignContext& feature,
                                             const InGameRewardCampaignDto& config)
    : FeatureCampaign(feature, config) {
    // The order matters: the first item with capacity left is chosen, and saves are matched by
    // position.
    for (const InGameRewardItemDto& item : config.i)
        Items.push_back(std::make_shared<InGameRewardItem>(item, Id()));
}

InGameRewardsCampaign::InGameRewardsCampaign(Features::IFeatureCampaignContext& feature, std::int32_t id,
                                             InGameRewardItemPtr item)
    : FeatureCampaign(feature, id), Items{std::move(item)} {
    SetStartTime(engine::utcNow());
    // The next midnight UTC: a campaign created at 18:00 lasts six hours.
    SetEndTime(engine::utcNow().date().addDays(1));
    // GetFeatureState reads Segments().front(), so the list must not be empty. ActivateItems
    // doesn't test the segment of a custom campaign.
    SetSegments({0}, Segments::SegmentLogicGate::Or);
}

InGameRewardsFeature::InGameRewardsFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("InGameRewardsFeature")) {}

engine::Task<void> InGameRewardsFeature::InitializeAsync(std::shared_ptr<const InGameRewardConfig> config,
                                                         engine::CancelToken) {
    _campaigns.clear();
    _rules.clear();
    if (!config) co_return;
    _rules = config->rules;
    for (const InGameRewardCampaignDto& campaign : config->c) {
        // Of two campaigns with one id the first stays, since saves are found by id alone.
        const bool isKnown =
            std::ranges::any_of(_campaigns, [&](const auto& other) { return other->Id() == campaign.id; });
        // It is for the players of its first segment.
        if (!isKnown && !campaign.s.empty()) {
            _campaigns.push_back(std::make_shared<InGameRewardsCampaign>(*this, campaign));
        }
    }
}

void InGameRewardsFeature::Restore(InGameRewardsCampaign& campaign,
                                   const InGameRewardFeatureStateDto& saved) {
    // Items have no id in the save, so reordering them in the configuration would swap their
    // counts. Those beyond the shorter list keep their configured values.
    for (std::size_t i = 0; i < std::min(campaign.Items.size(), saved.it.size()); ++i) {
        // The lower number wins: 5 configured and 3 saved gives 3, and a configuration cut to 2
        // gives 2. Raising it to 8 still leaves 3.
        campaign.Items[i]->SetCapacityFromSave(saved.it[i].icap);
        campaign.Items[i]->SetFirstTimeShowLevel(saved.it[i].il);
    }
}

engine::Task<void> InGameRewardsFeature::FetchAsync(std::optional<InGameRewardsFeatureState> state,
                                                    engine::CancelToken) {
    _state = state.value_or(InGameRewardsFeatureState());
    // GetFeatureState writes the same lcl into every record, so the first one is enough.
    _lastCollectedLevel = _state.ircs.empty() ? 0 : _state.ircs.front().lcl;
    for (const CampaignPtr& campaign : _campaigns) {
        const auto saved = std::ranges::find(_state.ircs, campaign->Id(), &InGameRewardFeatureStateDto::cid);
        if (saved != _state.ircs.end()) Restore(*campaign, *saved);
    }
    co_return;
}

std::optional<InGameRewardsFeatureState> InGameRewardsFeature::GetFeatureState() {
    InGameRewardsFeatureState state;
    for (const auto* campaigns : {&_campaigns, &_customCampaigns}) {
        for (const CampaignPtr& campaign : *campaigns) {
            InGameRewardFeatureStateDto& saved = state.ircs.emplace_back();
            saved.cid = campaign->Id();
            saved.sd = campaign->StartTime().toUnixSeconds();
            saved.ed = campaign->EndTime().toUnixSeconds();
            saved.sid = campaign->Segments().front();
            saved.lcl = _lastCollectedLevel;
            for (const InGameRewardItemPtr& item : campaign->Items) {
                saved.it.push_back({});
                saved.it.back().icap = item->Capacity();
                saved.it.back().il = item->FirstTimeShowLevel();
            }
        }
    }
    if (state.ircs.empty()) return std::nullopt;
    return state;
}

// At most one item of the configured campaigns, and one of each other feature; beside them those that lie on words which
// touch no other.
std::vector<InGameRewardsFeature::ActiveItem> InGameRewardsFeature::ActivateItems(bool hasIslandWords) const {
    std::vector<ActiveItem> active;
    const auto add = [&](const InGameRewardsCampaign& campaign, bool isIsland) {
        const auto found = std::ranges::find_if(campaign.Items, [&](const InGameRewardItemPtr& item) {
            return !item->IsCompleted() && item->IslandImpression() == isIsland;
        });
        if (found != campaign.Items.end()) active.push_back({*found, isIsland});
    };
    const engine::DateTime now = engine::utcNow();
    const Segments::SegmentQueryPtr query = Context().SegmentQueryable.Query();
    for (const CampaignPtr& campaign : _campaigns) {
        if (now < campaign->StartTime() || now >= campaign->EndTime()) continue;
        if (!query->Contains(campaign->Segments().front())) continue;
        if (hasIslandWords) add(*campaign, true);
        // Tested after the island item was added, so one that is already chosen keeps ordinary
        // items of this and later campaigns out. Island items are still added for each campaign
        // that matches.
        if (active.empty()) add(*campaign, false);
    }
    // Neither dates nor segments are tested here; CreateCustomCampaign removes the expired ones.
    for (const CampaignPtr& campaign : _customCampaigns) add(*campaign, false);
    return active;
}

bool InGameRewardsFeature::IsDue(InGameRewardItem& item) const {
    const int level = Player().Level();
    // Has an effect only at the first call, as the setter ignores later values. At level 10 with
    // fial 2 it stores 13.
    item.SetFirstTimeShowLevel(level + item.FirstImpressionAfterLevels() + 1);
    // With 13 stored and imp 3, since is -2 at level 10, 0 at level 12 and 3 at level 15, so the
    // item comes at 12 and 15. Negative values need their own test, as -3 % 3 is 0 too.
    const int since = level - item.FirstTimeShowLevel() + 1;
    return item.ImpressionsPeriod() > 0 && since >= 0 && since % item.ImpressionsPeriod() == 0;
}

std::vector<InGameRewardItemPtr> InGameRewardsFeature::GetInGameRewardsCampaignsItems(bool hasIslandWords) {
    std::vector<InGameRewardItemPtr> items;
    if (!IsInitializedAndEnabled()) return items;
    for (const ActiveItem& active : ActivateItems(hasIslandWords)) {
        // Island items skip IsDue, so fial and imp don't apply to them. An ordinary item that
        // isn't due is not replaced by one of another configured campaign.
        if (active.isIsland || IsDue(*active.item)) items.push_back(active.item);
    }
    return items;
}

int InGameRewardsFeature::GetMaxMoves(int rulesGroupId, int wordCount) const {
    const auto rule = std::ranges::find_if(
        _rules, [&](const ItemSpawnRule& r) { return r.id == rulesGroupId && r.level_words == wordCount; });
    return rule == _rules.end() ? 0 : rule->change_pos_count;
}

void InGameRewardsFeature::Award(int levelId, const SkuBundle& found, const Tracking::FunnelPtr& funnel) {
    // A letter of the board becomes one that the player still needs.
    const SkuBundle rewards = found.Filtered();
    // When nothing is left, neither the last level nor the save changes.
    if (rewards.IsEmpty()) return;
    Player().Inventory().Add(rewards, {"InGameReward", Tag(), funnel});
    _lastCollectedLevel = levelId;
    SaveFeatureState();
}

void InGameRewardsFeature::CreateCustomCampaign(int campaignId, InGameRewardItemDto item) {
    const auto isIt = [campaignId](const CampaignPtr& campaign) { return campaign->Id() == campaignId; };
    // Yesterday's gives way.
    std::erase_if(_customCampaigns, [](const CampaignPtr& c) { return engine::utcNow() >= c->EndTime(); });
    // The running campaign keeps its item, even if the new one has other numbers.
    if (std::ranges::any_of(_customCampaigns, isIt)) return;
    const auto campaign = std::make_shared<InGameRewardsCampaign>(
        *this, campaignId, std::make_shared<InGameRewardItem>(item, campaignId));
    const auto saved = std::ranges::find(_state.ircs, campaignId, &InGameRewardFeatureStateDto::cid);
    if (saved != _state.ircs.end()) {
        Logging::Info(Logger(), "A save was found for the custom campaign " + std::to_string(campaignId));
        const std::int64_t now = engine::utcNow().toUnixSeconds();
        // The same id may come back on another day. Only a record whose window holds the present
        // time is restored, so yesterday's used-up capacity doesn't reach today's item.
        if (saved->sd <= now && now < saved->ed) Restore(*campaign, *saved);
    }
    _customCampaigns.push_back(campaign);
}

}  // namespace Kestrova::Tillwick
