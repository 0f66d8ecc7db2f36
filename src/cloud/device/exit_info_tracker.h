/*
 * Declares the configuration, saved state, campaign and feature behind the reports on how the app
 * has ended. CreateCampaign turns a configured entry into a campaign, whose two constants decide
 * what the feature's Report sends. The saved state holds the state of one campaign, which
 * TryDeserializeCampaign hands back when the feature is restored.
 */
#pragma once

#include "contact/api/customer_support.h"
#include "core/api/analytics_event.h"
#include "features/api/feature_campaigns.h"
#include "platform/exit_records.h"

namespace Kestrova::Tillwick {

// Both flags are off unless configured. A campaign with neither sends nothing, yet Report still
// moves the last known time forward.
struct AppExitInfoTrackerCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(AppExitInfoTrackerCampaignDto, Features::FeatureCampaignDto)
    bool sanrl = false;  // sends the logs when the game has hung
    bool sa = false;     // reports each end
};
struct AppExitInfoTrackerConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(AppExitInfoTrackerConfig, Features::FeatureConfig)
    std::vector<AppExitInfoTrackerCampaignDto> c;
};
struct AppExitInfoTrackerStateDto {
    ENGINE_RECORD(AppExitInfoTrackerStateDto)
    Features::FeatureCampaignState c;
};

class AppExitInfoTrackerCampaign final
    : public Features::FeatureCampaign<AppExitInfoTrackerCampaignDto, Features::FeatureCampaignState> {
public:
    AppExitInfoTrackerCampaign(Features::IFeatureCampaignContext& feature,
                               const AppExitInfoTrackerCampaignDto& config)
        : FeatureCampaign(feature, config), SendLogsOnAnr(config.sanrl), SendAnalytics(config.sa) {}
    // Copied from the configuration once and fixed from then on, so changed flags take effect only
    // with a new campaign.
    const bool SendLogsOnAnr, SendAnalytics;

protected:
    // Only the end time decides whether a saved campaign is taken up again; the saved state isn't
    // looked at. A campaign that ends exactly now is refused.
    bool TryDeserialize(engine::DateTime now, const Features::FeatureCampaignState&) override {
        return now < EndTime();
    }
};

// Looks once in each run how the earlier ones have ended, and reports what is new.
class AppExitInfoTrackerFeature final
    : public Features::AbstractFeature<AppExitInfoTrackerConfig, AppExitInfoTrackerStateDto,
                                       AppExitInfoTrackerCampaign> {
public:
    // The feature doesn't own the two services, and they must outlive it. The logs service may be
    // null, and then no logs are sent.
    AppExitInfoTrackerFeature(Features::FeatureContext& context, Analytics::IAnalyticsProvider* analytics,
                              Support::Logs::ICustomerSupportLogsService* logs)
        : AbstractFeature(context, {.Tag = "AppExitInfoTracker"}, -1), _analytics(analytics), _logs(logs) {}

protected:
    std::unique_ptr<AppExitInfoTrackerCampaign> CreateCampaign(
        const AppExitInfoTrackerCampaignDto& config) override {
        return std::make_unique<AppExitInfoTrackerCampaign>(*this, config);
    }
    std::optional<AppExitInfoTrackerStateDto> GetSerializableState() override;
    std::optional<Features::FeatureCampaignState> TryDeserializeCampaign(
        const AppExitInfoTrackerStateDto& state) override {
        return state.c;
    }
    void OnEnable() override;

private:
    void Report(const AppExitInfoTrackerCampaign& campaign);

    Analytics::IAnalyticsProvider* _analytics;
    Support::Logs::ICustomerSupportLogsService* _logs;
    // Lives as long as the feature and isn't saved. Across runs it is the time in the preferences
    // that prevents repeated reports.
    bool _hasReported = false;
};

}  // namespace Kestrova::Tillwick
