/*
 * Turns each logged event into a line of text at once, with the player and the user properties as
 * they are then, and hands it to the batch delivery. The constructor reads the settings, prepares
 * the HTTP client and starts the delivery, which calls back with the result of its scan and for
 * the address to send to. Those callbacks hold a bare `this`, so the delivery has to be stopped
 * before the object goes.
 */
#include "analytics/clogger/clogger_analytics.h"

#include "analytics/api/analytics_app_info.h"
#include "analytics/clogger/batch_delivery.h"
#include "data/api/http_client.h"
#include "engine/base/session.h"
#include "player/api/player2.h"

namespace Kestrova::Analytics::CLogger {

using engine::TimeSpan;

CLoggerAnalytics::CLoggerAnalytics(const Player2& player, const AnalyticsAppInfo& appInfo,
                                   const IConfiguration& configuration,
                                   Logging::ILoggerFactory& loggerFactory,
                                   Http::IHttpClientFactory& httpClientFactory,
                                   CLoggerAnalyticsOptions options)
    : AnalyticsProvider(loggerFactory.CreateLogger("Clogger"), options),
      _player(player),
      _appInfo(appInfo),
      _statsEventEnabled(configuration.GetBool("cl_stats_event", true)) {
    // Thrown before the delivery exists, so nothing is left to stop: the destructor doesn't run
    // for a constructor that throws.
    if (options.ContentDirectory.empty()) throw engine::Error::argumentNull("ContentDirectory");
    const auto seconds = [&](const char* key, int usual) {
        return TimeSpan::fromSeconds(configuration.GetInt(key, usual));
    };
    const std::shared_ptr<engine::HttpClient> httpClient = httpClientFactory.CreateClient("Clogger");
    httpClient->timeout = seconds("cl_http_client_timeout", 60);
    // GetUrl gives a relative address, which needs this base.
    httpClient->baseAddress = options.ServiceUrl;
    _delivery = std::make_shared<BatchDelivery>(
        loggerFactory.CreateLogger("Clogger"), httpClient,
        BatchDelivery::Settings{
            .Folder = engine::files::join(options.ContentDirectory, "AnalyticsV2"),
            .OldFolder = engine::files::join(options.ContentDirectory, "Analytics"),
            .MaxEventsPerBatch = configuration.GetInt("cl_max_events_per_batch", 16),
            .SendCooldown = seconds("analytics_send_cooldown", 10),
            .SendInterval = seconds("analytics_send_interval", 60),
        },
        [this] { return GetUrl(); });
    // Comes last, because LogStats can send an event through this provider, and OnLogEvent needs
    // `_delivery` to be set.
    _delivery->Start([this](const BatchScan& scan) { LogStats(scan); });
}

CLoggerAnalytics::~CLoggerAnalytics() {
    // Called here and not left to the base class, whose destructor could no longer reach the
    // OnDispose of this class.
    Dispose();
}

void CLoggerAnalytics::OnDispose() {
    if (_delivery) _delivery->Stop();
}

void CLoggerAnalytics::OnLogEvent(const AnalyticsEvent& event, bool isConversion) {
    // The user id goes along separately because the batch file's name is made from that of its
    // first line.
    _delivery->Add(
        {WriteEntry(event, _appInfo, _player, _userProperties), _player.OriginalUserId(), isConversion});
}

void CLoggerAnalytics::OnSetUserProperty(const std::string& name,
                                         const AnalyticsEventParameter::Value& value) {
    // Reserved names are dropped without an error.
    if (!IsReservedUserProperty(name)) _userProperties[name] = value;
}

void CLoggerAnalytics::OnResetUserProperty(const std::string& name) {
    _userProperties.remove(name);
}

void CLoggerAnalytics::LogStats(const BatchScan& scan) {
    const auto queued = static_cast<int>(scan.Batches.size());
    if (_statsEventEnabled) {
        AnalyticsEventBuilder event = GetEventBuilder(this, "cl_batch_stat")
                                          .AddParameter("removed", scan.OldBatchesRemoved)
                                          .AddParameter("queued", queued);
        // The sizes are sent only where they say something: with no batch, minimum and maximum are
        // still -1, and with one they equal the total. Two batches of 300 and 120 bytes send 420,
        // 120 and 300.
        if (queued > 0) event.AddParameter("size_total", scan.TotalSize);
        if (queued > 1) event.AddParameter("min_size", scan.MinSize).AddParameter("max_size", scan.MaxSize);
        event.Send();
    }
    if (queued == 0) {
        Log(Logger(), Logging::LogLevel::Information, {},
            "Stats: OldBatchesRemoved={OldBatchesRemoved}, BatchesQueued={BatchesQueued}",
            scan.OldBatchesRemoved, queued);
    } else {
        Log(Logger(), Logging::LogLevel::Information, {},
            "Stats: OldBatchesRemoved={OldBatchesRemoved}, BatchesQueued={BatchesQueued}, "
            "TotalBatchSizeOnDisk={TotalBatchSizeOnDisk}, MinBatchSizeOnDisk={MinBatchSizeOnDisk}, "
            "MaxBatchSizeOnDisk={MaxBatchSizeOnDisk}",
            scan.OldBatchesRemoved, queued, scan.TotalSize, scan.MinSize, scan.MaxSize);
    }
}

engine::Uri CLoggerAnalytics::GetUrl() const {
    // The address is put together anew on each call, so the time, the user id and the language are
    // current even for a batch from an earlier run.
    const engine::DateTime now = engine::utcNow();
    return engine::Uri::parse("clogger/log_jsonl/?uid=" + engine::encodeUriPart(_player.UserId()) +
                              "&ts=" + std::to_string(now.toUnixMilliseconds()) + "&v=" + _appInfo.Version() +
                              "&p=" + engine::encodeUriPart(_appInfo.PlatformName()) +
                              "&l=" + engine::encodeUriPart(_player.Language()));
}

}  // namespace Kestrova::Analytics::CLogger
