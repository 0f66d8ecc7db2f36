#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/past_time.h"
#include "features/api/feature_campaigns.h"
#include "player/api/payout.h"

namespace Kestrova::Tillwick {

struct InGameInstallGiftCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(InGameInstallGiftCampaignDto, Features::FeatureCampaignDto)
    std::string aLink, iLink;  // of the store
    std::string pn, sch;       // how the device knows the app
    int adls = 0, adrs = 0;    // seconds until the gift comes, and that it flies each way
    int dbn = 0, dbs = 0;      // minutes between two, and of play before the first
    int sc = 0, dc = 0;        // in one run of the game, and in a day
    std::string an, ai, bi;    // the app's name and icon, and the reward's picture
    SkuBundle r;
};
struct InGameInstallGiftConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(InGameInstallGiftConfig, Features::FeatureConfig)
    std::vector<InGameInstallGiftCampaignDto> c;
};
struct InGameInstallGiftCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(InGameInstallGiftCampaignState, Features::FeatureCampaignState)
    std::int64_t fiid = 0, lts = 0;  // the day's first one and the last one, in Unix seconds
    int sc = 0;                      // of the day
    bool wc = false;
};

class InGameInstallGiftFeature;

// Another app, and what the player gets for installing it.
class InGameInstallGiftCampaign final
    : public Features::FeatureCampaign<InGameInstallGiftCampaignDto, InGameInstallGiftCampaignState> {
public:
    InGameInstallGiftCampaign(InGameInstallGiftFeature& feature, const InGameInstallGiftCampaignDto& config);

    const InGameInstallGiftCampaignDto& Config() const { return _config; }
    SkuBundle Reward() const { return _config.r.Filtered(); }
    bool IsAppInstalled() const;
    // The player was in the store for it: the reward is still owed.
    bool WasClicked() const { return _wasClicked; }
    // Whether a gift may come, after so many seconds of play.
    bool IsAble(double sessionSeconds) const;
    void Show();
    void SetClicked();
    bool CanActivate(engine::DateTime now) const override;

protected:
    void OnReset() override;
    void Serialize(InGameInstallGiftCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const InGameInstallGiftCampaignState& state) override;

private:
    friend class InGameInstallGiftFeature;
    bool Refuse(const char* reason) const;

    InGameInstallGiftFeature& _feature;
    const InGameInstallGiftCampaignDto _config;
    int _sessionImpressions = 0, _dayImpressions = 0;
    engine::PastTime _firstImpressionInDay, _lastTimeSeen;
    bool _wasClicked = false;
};

class InGameInstallGiftFeature final
    : public Features::AbstractFeature<InGameInstallGiftConfig, InGameInstallGiftCampaignState,
                                       InGameInstallGiftCampaign> {
public:
    explicit InGameInstallGiftFeature(Features::FeatureContext& context)
        : AbstractFeature(context, Features::FeatureOptions{.Tag = "InGameInstallGift"}, -1) {}

    void SaveState() { SetChangedAndDirty(); }
    // Ends the campaign and pays it, once. Nothing when it has ended before.
    Payout SetCampaignDone(InGameInstallGiftCampaign& campaign, const Tracking::FunnelPtr& funnel);

protected:
    std::unique_ptr<InGameInstallGiftCampaign> CreateCampaign(
        const InGameInstallGiftCampaignDto& config) override {
        return std::make_unique<InGameInstallGiftCampaign>(*this, config);
    }
    std::optional<InGameInstallGiftCampaignState> TryDeserializeCampaign(
        const InGameInstallGiftCampaignState& state) override {
        return state;
    }
    std::optional<InGameInstallGiftCampaignState> GetSerializableState() override {
        return ActiveCampaign() ? std::optional(ActiveCampaign()->GetSerializableState()) : std::nullopt;
    }
};

}  // namespace Kestrova::Tillwick
