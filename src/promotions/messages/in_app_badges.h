#pragma once

#include <set>
#include <vector>

#include "features/api/feature_campaigns.h"
#include "promotions/messages/in_app_messages_feature.h"

namespace Kestrova::Tillwick {

// Bits.
ENGINE_ENUM(InAppBadgePlacement, std::int32_t, None = 0, Lobby = 1, Level = 2, LobbyAndLevel = 3)
ENGINE_ENUM(InAppBadgeHideCondition, std::int32_t, None = 0, OnClick = 1)

struct InAppBadgeDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(InAppBadgeDto, Features::FeatureCampaignDto)
    InAppBadgePlacement p = InAppBadgePlacement::None;
    InAppBadgeHideCondition hc = InAppBadgeHideCondition::None;
    std::string u;       // address of its picture
    std::int32_t i = 0;  // the message that it opens
    std::string tt, tl;  // the text below it, and the key of its translation
    bool htbg = false;   // without a plate behind the text
};
struct InAppBadgeConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(InAppBadgeConfig, Features::FeatureConfig)
    std::vector<InAppBadgeDto> c;
};
std::vector<std::string> FaultsOf(const InAppBadgeConfig& config);

// Field names are keys of the player's save.
struct InAppBadgeState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(InAppBadgeState, Features::FeatureCampaignState)
};
struct InAppBadgesFeatureState {
    ENGINE_RECORD(InAppBadgesFeatureState)
    std::vector<std::int32_t> ub;  // used up
};

class InAppBadgeCampaign final : public Features::FeatureCampaign<InAppBadgeDto, InAppBadgeState> {
public:
    InAppBadgeCampaign(Features::IFeatureCampaignContext& feature, const InAppBadgeDto& config)
        : FeatureCampaign(feature, config), _config(config) {}
    const InAppBadgeDto& Config() const { return _config; }
    Assets::ImageId ImageId() const { return {"in_app_badge_" + std::to_string(Id()), _config.u}; }
    bool IsAt(InAppBadgePlacement place) const {
        return (static_cast<int>(_config.p) & static_cast<int>(place)) != 0;
    }

protected:
    bool TryDeserialize(engine::DateTime now, const InAppBadgeState&) override { return now < EndTime(); }

private:
    const InAppBadgeDto _config;
};

// Small pictures that lead to messages: at most one on the farm, and one in levels.
class InAppBadgesFeature final
    : public Features::MultiCampaignFeature<InAppBadgeConfig, InAppBadgesFeatureState, InAppBadgeCampaign> {
public:
    InAppBadgesFeature(Features::FeatureContext& context, InAppMessagesFeature& messages);

    InAppBadgeCampaign* TryGetCampaign(InAppBadgePlacement place);
    void OnIconClick(const InAppBadgeCampaign& campaign, const Tracking::FunnelPtr& funnel);

protected:
    engine::Task<void> FetchAsync(std::optional<InAppBadgesFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<InAppBadgesFeatureState> GetSerializableState() override;
    std::vector<InAppBadgeCampaign*> FilterCampaigns(engine::DateTime now) override;
    void OnChanged() override;
    std::unique_ptr<InAppBadgeCampaign> CreateCampaign(const InAppBadgeDto& config) override {
        return config.u.empty() ? nullptr : std::make_unique<InAppBadgeCampaign>(*this, config);
    }

private:
    bool ShouldBeActive(const InAppBadgeCampaign& campaign) const {
        return _messages.HasActiveInApp(campaign.Config().i) && !_used.contains(campaign.Id());
    }

    InAppMessagesFeature& _messages;
    std::set<std::int32_t> _used;
    // The last ones that were found, for the log.
    std::pair<const InAppBadgeCampaign*, const InAppBadgeCampaign*> _inLevelAndLobby;
};

}  // namespace Kestrova::Tillwick
