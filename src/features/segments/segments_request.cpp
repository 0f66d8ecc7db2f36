/*
 * Fetches the player's segments and BI properties over HTTP and hands them to whoever awaits
 * RequestTask(). InitializeAsync() wraps RequestAsync() so that success, refusal and error each
 * complete that task, the last two with no value. A good answer is parsed by Deserialize() and its
 * raw text kept in the settings, from where GetCachedServerSegments() reads it through the same
 * parser.
 */
#include "features/segments/segments_request.h"

#include "core/api/activity.h"
#include "core/api/sem_version.h"
#include "data/api/http_client.h"
#include "engine/base/record.h"
#include "engine/base/type_builder.h"
#include "features/segments/segment_records.h"
#include "host/api/service_provider.h"
#include "player/api/player_collections.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Segments::Infrastructure {
namespace {

constexpr const char* CacheKey = "Segments:RequestResult";

// The smallest time stands for "never".
engine::DateTime ExpiryOf(std::int64_t unixSeconds) {
    if (unixSeconds == 0) return engine::DateTime::min();
    // Checked before the conversion, and thrown for the callers' handlers, so that one bad expiry
    // costs one entry and not the whole answer. In range, 86400 becomes 2 January 1970.
    if (unixSeconds < engine::DateTime::min().toUnixSeconds() ||
        unixSeconds > engine::DateTime::max().toUnixSeconds())
        throw engine::Error::argument("ex", "The time of expiry is out of range.");
    return engine::DateTime::fromUnixSeconds(unixSeconds);
}

void SetStatus(const Hosting::StartupContext& context, bool isOk, const std::string& description) {
    if (!context.Activity) return;
    context.Activity->SetStatus(isOk ? Diagnostics::ActivityStatus::Ok : Diagnostics::ActivityStatus::Error,
                                description);
}

}  // namespace

ENGINE_DESCRIBE(SegmentDto) {
    FIELD(id);
    FIELD(n);
    FIELD(p);
    FIELD(vmin);
    FIELD(vmax);
    FIELD(e);
}
ENGINE_DESCRIBE(SegmentConfigDto) {
    MARK("tag", "segments");
    FIELD(segments);
}
ENGINE_DESCRIBE(PredefinedSegmentDto) {
    FIELD(id);
    FIELD(p);
    FIELD(ex);
}
ENGINE_DESCRIBE(BiPropertyDto) {
    FIELD(n);
    FIELD(v);
    FIELD(ex);
    FIELD(bp);
}
ENGINE_DESCRIBE(SegmentRequestResultDto) {
    FIELD(segments);
    FIELD(properties);
    FIELD(aq_source);
}

SegmentsRequestInitializer::SegmentsRequestInitializer(IServiceProvider& services)
    : StartupInitializer("RequestSegments", Hosting::AwaitMode::DoNotAwait),
      _logger(services.Get<Logging::ILoggerFactory>().CreateLogger("Segments")),
      _configuration(services.Get<IConfiguration>()),
      _settings(services.Get<ISettings>()),
      _environment(services.Get<Hosting::IHostEnvironment>()),
      _clients(services.Get<Http::IHttpClientFactory>()),
      _player(services.Get<IPlayer>()) {}

// The values are encoded because a character such as & in a user id would otherwise start a new
// parameter. The configured path must not bring a query of its own, as ?uid= is appended to it.
std::string SegmentsRequestInitializer::GetSegmentsRequestUrl() const {
    return _configuration.GetString("segments_url", "cfgs/api/segments/v1/") +
           "?uid=" + engine::encodeUriPart(_player.UserId()) +
           "&v=" + engine::encodeUriPart(_environment.ApplicationVersion().ToString()) +
           "&p=" + engine::encodeUriPart(_environment.PlatformName()) +
           "&l=" + engine::encodeUriPart(_player.Language());
}

engine::Task<void> SegmentsRequestInitializer::InitializeAsync(Hosting::StartupContext context,
                                                               engine::CancelToken token) {
    try {
        co_await RequestAsync(context, std::move(token));
    } catch (...) {
        const engine::Error error = engine::Error::current();
        SetStatus(context, false, error.message());
        // The task is completed before the error goes on, or a waiter would sit out its timeout
        // and the late task in SegmentsInitializer would go on waiting.
        _result.trySetResult(std::nullopt);
        // Being offline is nothing to report.
        if (error.kind() != engine::ErrorKind::HttpRequest) throw;
    }
}

engine::Task<void> SegmentsRequestInitializer::RequestAsync(Hosting::StartupContext context,
                                                            engine::CancelToken token) {
    const std::shared_ptr<engine::HttpClient> client = _clients.CreateClient("Segments");
    client->baseAddress = Configuration::GetServicesUri(_configuration);
    const auto request = std::make_shared<engine::HttpRequest>("GET", GetSegmentsRequestUrl());
    Http::SetPriority(*request, Http::HttpRequestPriority::Realtime);
    const engine::HttpResponsePtr response = co_await client->send(request, std::move(token));
    if (response->isSuccess()) {
        // Parsing comes first: if it throws, neither the Ok status nor a result has been set, and
        // InitializeAsync() records the failure instead.
        SegmentsRequestResult result = Deserialize(response->content ? response->content->data : "", true);
        SetStatus(context, true, response->reason);
        _result.trySetResult(std::optional(std::move(result)));
    } else {
        // A refusal by the server isn't an exception here. The cached answer stays as it was, and
        // SegmentsInitializer falls back on it.
        SetStatus(context, false, response->reason);
        _result.trySetResult(std::nullopt);
    }
}

// Reads with save off, so that an old answer neither rewrites itself nor sets the acquisition
// source again. With nothing cached the result is empty.
SegmentsRequestResult SegmentsRequestInitializer::GetCachedServerSegments() {
    const std::optional<std::string> text = _settings.TryGetValue(CacheKey);
    return text ? Deserialize(*text, false) : SegmentsRequestResult();
}

void SegmentsRequestInitializer::LogSkipped(const std::string& what, const engine::Error& error) {
    Logging::Write(*_logger, Logging::LogLevel::Warning,
                   "Failed to parse/add " + what + ": " + error.message(), error);
}

SegmentsRequestResult SegmentsRequestInitializer::Deserialize(const std::string& text, bool save) {
    const auto answer = engine::fromJson<SegmentRequestResultDto>(text);
    if (save) {
        // The text is stored after fromJson() has returned, so one that makes it throw doesn't
        // replace the last good answer.
        _settings.SetValue(CacheKey, text);
        // An empty source leaves the value that an earlier answer has set.
        if (!answer.aq_source.empty()) _player.Vars().SetValue("acquisition_source", answer.aq_source);
    }
    SegmentsRequestResult result;
    for (const PredefinedSegmentDto& segment : answer.segments) {
        // Ids below 1 are dropped without a log entry, as are properties without a name further
        // down; the log is for entries that throw.
        if (segment.id < 1) continue;
        try {
            result.Segments.push_back(
                Segment::FromExpirationTime(segment.id, {}, segment.p, ExpiryOf(segment.ex)));
        } catch (...) {
            LogSkipped("server segment " + std::to_string(segment.id), engine::Error::current());
        }
    }
    for (const BiPropertyDto& property : answer.properties) {
        if (property.n.empty()) continue;
        try {
            result.BiProperties.push_back(std::make_shared<BiProperties::BiProperty>(
                property.n, property.v, ExpiryOf(property.ex), property.bp));
        } catch (...) {
            LogSkipped("BI property " + property.n, engine::Error::current());
        }
    }
    return result;
}

}  // namespace Kestrova::Segments::Infrastructure
