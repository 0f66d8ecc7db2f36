/*
 * Reports how earlier runs of the app have ended. OnEnable calls Report at most once in a run, and
 * only with an active campaign. Report goes through the platform's exit records, sends an event
 * for each new one if the campaign wants it, and sends the support logs if the game hung in the
 * foreground. The time of the latest record is kept in the preferences, so the next run passes
 * over what was handled.
 */
#include "cloud/device/exit_info_tracker.h"

#include <ranges>

#include "core/api/analytics_event.h"
#include "engine/base/guid.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "platform/services.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(AppExitInfoTrackerCampaignDto) {
    FIELD(sanrl);
    FIELD(sa);
}
ENGINE_DESCRIBE(AppExitInfoTrackerConfig) {
    MARK("tag", "appExitInfoTracker");
    FIELD(c);
}
ENGINE_DESCRIBE(AppExitInfoTrackerStateDto) {
    FIELD(c);
}

std::optional<AppExitInfoTrackerStateDto> AppExitInfoTrackerFeature::GetSerializableState() {
    if (!ActiveCampaign()) return {};
    return AppExitInfoTrackerStateDto{ActiveCampaign()->GetSerializableState()};
}

void AppExitInfoTrackerFeature::OnEnable() {
    AbstractFeature::OnEnable();
    // The flag is set only after the test for a campaign, so being enabled without one doesn't use
    // up the run's single report. A report that fails isn't tried again in the same run.
    if (!ActiveCampaign() || std::exchange(_hasReported, true)) return;
    engine::guarded("[AppExitInfoTracker]", [this] { Report(*ActiveCampaign()); });
}

void AppExitInfoTrackerFeature::Report(const AppExitInfoTrackerCampaign& campaign) {
    constexpr const char* lastTime = "LastTrackedExitInfoTime";
    auto& preferences = engine::Preferences::current();
    // Missing or unreadable text counts as 0, so on the first run each record with a positive time
    // is new.
    const std::int64_t known = engine::parseInt64(preferences.getText(lastTime)).value_or(0);
    std::string hang;
    std::int64_t latest = known;
    // The oldest first.
    for (const platform::ExitRecord& record :
         std::views::reverse(platform::Services::current().exits->latest())) {
        // With 1000 known, records of 900 and 1000 are passed over and one of 1200 is reported.
        if (record.timestamp <= known) continue;
        // The same id goes into the event, the log line and the support report, so that they can
        // be matched.
        const std::string id = engine::Guid::random().text();
        if (campaign.SendAnalytics) {
            GetEventBuilder(_analytics, "app_exit_info")
                .AddParameter("reason_id", record.reason)
                .AddParameter("occurrence_id", id)
                .AddParameter("exit_status", record.status)
                .AddParameter("process_importance_id", record.importance)
                .AddParameter("process_pss_kb", record.pssKb)
                .AddParameter("process_rss_kb", record.rssKb)
                .AddParameter("exit_timestamp", record.timestamp)
                .Send();
        }
        engine::logInfo("Received app exit info: reason " + std::to_string(record.reason) + ", status " +
                        std::to_string(record.status) + ", importance " + std::to_string(record.importance) +
                        ", " + id);
        const bool isHang = record.reason == platform::ExitRecord::notResponding &&
                            record.importance == platform::ExitRecord::foreground;
        // The walk ends with the newest record, so of several hangs the latest one gives its id to
        // the logs.
        if (isHang) hang = id;
        latest = std::max(latest, record.timestamp);
    }
    // Kept even when the campaign sends no analytics, so switching them on later doesn't bring up
    // old records. It is written after the loop: if a record fails, the next run goes through the
    // same ones again.
    if (latest != known) preferences.setText(lastTime, std::to_string(latest));
    if (hang.empty() || !campaign.SendLogsOnAnr || !_logs) return;
    engine::logInfo("Last exit info is ANR. Sending logs. ExitInfo=" + hang);
    _logs->SendReportAsync(Support::CustomerSupportCategory::AnrInLastSession, hang, {}).forget();
}

}  // namespace Kestrova::Tillwick
