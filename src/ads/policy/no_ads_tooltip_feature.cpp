/*
 * Runs campaigns that wait for a named trigger, and counts how often each was shown. The
 * configuration gives the campaigns, and FetchAsync resets them before it restores their saved
 * progress. TryUpdateTrigger first activates the campaigns that fit the player's segments and the
 * trigger, then asks one active campaign whether the trigger fires. It doesn't count a show
 * itself: that is done by ShowCampaign, which also marks the state as changed.
 */
#include "ads/policy/no_ads_tooltip_feature.h"

#include <algorithm>

#include "ads/policy/ad_network.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(NoAdsTooltipConfig) {
    FIELD(c);
    MARK("tag", "noads_tooltip");
}
ENGINE_DESCRIBE(NoAdsTooltipCampaignState) {
    FIELD(sc);
}
ENGINE_DESCRIBE(NoAdsTooltipFeatureState) {
    FIELD(sc);
    FIELD(fc);
}

namespace {

// From a level on, once.
class LargerLevelTrigger final : public Features::FeatureTrigger {
public:
    LargerLevelTrigger(const Features::FeatureTriggerDto& config, const IPlayer& player)
        : FeatureTrigger(config), _player(player), _level(config.xi) {
        SetTakeCount(1);
    }
    // The level is compared first, so below it the base class isn't asked at all. With xi at 10, a
    // player at level 9 gets false here and in TryUpdate, and the base decides from level 10 on.
    bool WillUpdate() const override { return _player.Level() >= _level && FeatureTrigger::WillUpdate(); }
    bool TryUpdate() override { return _player.Level() >= _level && FeatureTrigger::TryUpdate(); }

private:
    // Held by reference so that each check sees the current level; the player must outlive the
    // trigger.
    const IPlayer& _player;
    const std::int32_t _level;
};

}  // namespace

// Gives the campaigns of this feature one more kind of trigger. The id is matched without regard
// to case, and any other id gets the plain trigger.
class NoAdsTooltipFeature::TriggerFactory final : public Features::IFeatureTriggerFactory {
public:
    explicit TriggerFactory(const IPlayer& player) : _player(player) {}
    std::unique_ptr<Features::FeatureTrigger> CreateTrigger(
        const Features::FeatureTriggerDto& config) override {
        if (engine::equalsIgnoreCase(config.id, "AFTER_X_LEVEL"))
            return std::make_unique<LargerLevelTrigger>(config, _player);
        return std::make_unique<Features::FeatureTrigger>(config);
    }

private:
    const IPlayer& _player;
};

NoAdsTooltipCampaign::NoAdsTooltipCampaign(Features::IFeatureCampaignContext& feature,
                                           const Features::FeatureCampaignDto& config)
    : FeatureCampaign(feature, config) {
    // Only the first trigger record supplies the name and the show limit. The list has to be
    // checked before, because front() on an empty one is undefined.
    if (config.t.empty()) return;
    _triggerName = config.t.front().id;
    _maxShowCount = config.t.front().yi;
}

void NoAdsTooltipCampaign::Serialize(NoAdsTooltipCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    state.sc = _showCount;
}

bool NoAdsTooltipCampaign::TryDeserialize(engine::DateTime, const NoAdsTooltipCampaignState& state) {
    _showCount = state.sc;
    return true;
}

NoAdsTooltipFeature::NoAdsTooltipFeature(Features::FeatureContext& context)
    : AbstractFeature(context, {.Tag = "NoAdsTooltip", .AnalyticsTag = "NoAdsTooltip"}, -1),
      _triggers(std::make_shared<TriggerFactory>(context.Player)) {
    // A plain pointer is passed on, so the member _triggers has to keep the factory alive.
    SetTriggerFactory(_triggers.get());
}

engine::Task<void> NoAdsTooltipFeature::InitializeAsync(std::shared_ptr<const NoAdsTooltipConfig> config,
                                                        engine::CancelToken) {
    for (const auto& record : config->c)
        _campaigns.push_back(std::make_unique<NoAdsTooltipCampaign>(*this, record));
    return engine::doneTask();
}

engine::Task<void> NoAdsTooltipFeature::FetchAsync(std::optional<NoAdsTooltipFeatureState> state,
                                                   engine::CancelToken) {
    const engine::DateTime now = engine::utcNow();
    // The reset must come before the restoring below, or it would wipe out what was just read.
    for (const auto& campaign : _campaigns) campaign->Reset();
    // Without a saved state an empty record stands in and the loop does nothing. The loop's
    // reference to a member keeps the whole temporary record alive.
    for (const NoAdsTooltipCampaignState& saved : state.value_or(NoAdsTooltipFeatureState()).sc) {
        const auto found = std::ranges::find(_campaigns, saved.cid, &NoAdsTooltipCampaign::Id);
        // A saved campaign that is no longer in the configuration is passed over.
        if (found != _campaigns.end()) (*found)->TryActivate(now, saved);
    }
    for (const std::int32_t id : state.value_or(NoAdsTooltipFeatureState()).fc)
        std::erase_if(_campaigns, [id](const auto& campaign) { return campaign->Id() == id; });
    return engine::doneTask();
}

std::optional<NoAdsTooltipFeatureState> NoAdsTooltipFeature::GetSerializableState() {
    NoAdsTooltipFeatureState state;
    for (const auto& campaign : _campaigns) {
        // Being finished is tested first, so a campaign that is both finished and active is saved
        // by its id alone. One that is neither isn't written.
        if (campaign->IsFinished()) {
            state.fc.push_back(campaign->Id());
        } else if (campaign->IsActive()) {
            state.sc.push_back(campaign->FeatureCampaign::GetSerializableState());
        }
    }
    return state;
}

// Works in two passes, and their order matters: TryGetCampaignByTrigger finds only active
// campaigns, so activation has to come first. Several campaigns may be activated by one call, but
// only one of them is asked about the trigger.
bool NoAdsTooltipFeature::TryUpdateTrigger(const std::string& trigger) {
    if (!IsInitializedAndEnabled() || trigger.empty()) {
        Logging::Debug(Logger(), Tag() + " Can't get campaign -> " +
                                     (trigger.empty() ? "trigger is null or empty"
                                                      : "feature is not initialized or disabled"));
        return false;
    }
    if (!HasAdNetwork()) return false;
    const engine::DateTime now = engine::utcNow();
    for (NoAdsTooltipCampaign* campaign : Segments::FilterMany(_campaigns, *SegmentQueryable().Query())) {
        // Names are compared without regard to case. Finished campaigns are left out, so the
        // trigger can't start them again.
        if (campaign->IsFinished() || !engine::equalsIgnoreCase(campaign->TriggerName(), trigger)) continue;
        // Only a successful activation marks the state as changed.
        if (campaign->TryActivate(now)) SetChangedAndDirty();
    }
    const NoAdsTooltipCampaign* campaign = TryGetCampaignByTrigger(trigger);
    return campaign && campaign->Triggers().TryUpdateTrigger(trigger);
}

// Campaigns stand in the order of the configuration, so the earliest active one with this trigger
// wins. Segments aren't looked at here, only in the activation pass of TryUpdateTrigger.
NoAdsTooltipCampaign* NoAdsTooltipFeature::TryGetCampaignByTrigger(const std::string& trigger) const {
    for (const auto& campaign : _campaigns) {
        if (campaign->IsActive() && !campaign->IsFinished() && campaign->Triggers().TryGetTrigger(trigger))
            return campaign.get();
    }
    return nullptr;
}

void NoAdsTooltipFeature::ShowCampaign(NoAdsTooltipCampaign* campaign) {
    // Null is accepted, so the result of TryGetCampaignByTrigger can be passed in unchecked.
    if (!campaign) return;
    campaign->CountShow();
    SetChangedAndDirty();
}

}  // namespace Kestrova::Tillwick
