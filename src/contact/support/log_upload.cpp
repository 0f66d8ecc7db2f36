/*
 * Sends a support report: a gzipped form with the ticket, the device, the player and the masked
 * current and previous logs. SendReportAsync fetches an auth token, gathers the values, has
 * MakeForm read the logs and build the form on a worker thread, then posts it. A missing token,
 * segment list or log doesn't stop the report. Errors of sending are logged and end there, while
 * those of gathering the values reach the caller.
 */
#include "contact/api/customer_support.h"

#include <algorithm>
#include <array>
#include <cctype>

#include "core/api/disposable.h"
#include "core/api/log_files.h"
#include "core/api/logging.h"
#include "data/api/configuration.h"
#include "data/api/http_client.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/http/form.h"
#include "features/api/segments.h"
#include "platform/services.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Support::Logs {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using Logging::LogLevel;

namespace {

// Where the value begins that a word such as `token` gives, at or behind `end`; none when it names nothing.
std::optional<std::size_t> ValueBehind(std::string_view text, std::size_t end) {
    // The backslash is here for escaped JSON: in \"token\":\"abc\" the blanks are skipped from the
    // word to the colon and from there to abc. Line breaks are no blanks, so a value is only
    // looked for on the same line.
    constexpr std::string_view blanks = " \t\"'\\";
    std::size_t at = std::min(text.find_first_not_of(blanks, end), text.size());
    // A word without = or : behind it, as in "token expired", names no value.
    if (at == text.size() || (text[at] != '=' && text[at] != ':')) return {};
    at = text.find_first_not_of(blanks, at + 1);
    if (at == text.npos) return {};
    // The blank behind "Bearer" would otherwise end the value, and what follows it would stay in
    // the log.
    for (const std::string_view scheme : {"Bearer ", "Basic "}) {
        if (text.substr(at).starts_with(scheme)) at += scheme.size();
    }
    return at;
}

// Logs may name what is nobody's business: the values of web addresses, e-mail addresses, tokens and passwords.
std::string WithoutSecrets(std::string_view log) {
    constexpr std::string_view hidden = "[...]", ends = " \t\r\n\"'<>\\,;)]}";
    // Found inside longer words too, and in either case, so accessToken=abc is caught as well.
    constexpr std::array<std::string_view, 6> secrets = {"token",         "secret",    "password",
                                                         "authorization", "signature", "cookie"};
    // The cast is needed because std::isalnum is undefined for negative values, which bytes of
    // UTF-8 text are where char is signed.
    const auto isInAddress = [](char c) {
        return std::isalnum(static_cast<unsigned char>(c)) ||
               std::string_view("._%+-").find(c) != std::string_view::npos;
    };
    std::string result;
    result.reserve(log.size());
    // Writes the marker and gives the position where reading goes on. A value that runs to the end
    // of the log gives npos, hence the min.
    const auto hideTo = [&](std::size_t end) {
        result += hidden;
        return std::min(end, log.size());
    };
    bool isWebAddress = false;
    for (std::size_t at = 0; at < log.size();) {
        const char c = log[at];
        // An address lasts from its :// to the first of the ends, and only there does a question
        // mark begin a query. "Ready? Yes" stays, while "://host/path?x=1 ok" becomes
        // "://host/path?[...] ok".
        if (ends.find(c) != ends.npos) isWebAddress = false;
        if (c == ':' && log.substr(at).starts_with("://")) isWebAddress = true;
        if (c == '?' && isWebAddress) {
            result += c;
            at = hideTo(log.find_first_of(ends, at));
            continue;
        }
        // The part before the @ is already copied, so it is taken back out of the result before
        // the marker goes in: "to a@b, ok" becomes "to [...], ok".
        if (c == '@' && at > 0 && isInAddress(log[at - 1]) && at + 1 < log.size() &&
            isInAddress(log[at + 1])) {
            while (!result.empty() && isInAddress(result.back())) result.pop_back();
            std::size_t end = at + 1;
            while (end < log.size() && isInAddress(log[end])) ++end;
            at = hideTo(end);
            continue;
        }
        const auto secret = std::ranges::find_if(secrets, [&](std::string_view word) {
            return engine::equalsIgnoreCase(log.substr(at, word.size()), word);
        });
        if (secret != secrets.end()) {
            // The word and all up to its value are copied unchanged: "token = abc&x=1" becomes
            // "token = [...]&x=1". Without a value, reading goes on right behind the word.
            const std::size_t end = at + secret->size();
            const auto value = ValueBehind(log, end);
            result += log.substr(at, value.value_or(end) - at);
            at = value ? hideTo(log.find_first_of(" \t\r\n\"'&,;}", *value)) : end;
            continue;
        }
        result += c;
        ++at;
    }
    return result;
}

constexpr int DefaultLogsSizeLimit = 0x80000;

int SizeLimit(IServiceProvider& services, std::string_view key) {
    const auto* configuration = services.Find<IConfiguration>();
    return configuration ? configuration->GetInt(key, DefaultLogsSizeLimit) : DefaultLogsSizeLimit;
}

struct CustomerSupportLogsExtraData {
    ENGINE_RECORD(CustomerSupportLogsExtraData)
    std::string DeviceModel;
    // None when there was no segment service to ask; an empty list when the player is in no
    // segment.
    std::optional<std::vector<std::int32_t>> Segments;
};
ENGINE_DESCRIBE(CustomerSupportLogsExtraData) {
    FIELD(DeviceModel);
    FIELD(Segments);
}

struct CustomerSupportRequestData {
    std::string Token, TicketType, TicketId, DeviceType, AppVersion, UserId;
    CustomerSupportLogsExtraData ExtraData;
    int CurrentLogsSizeLimit = 0, PreviousLogsSizeLimit = 0;
};

class CustomerSupportLogsService final : public engine::Object,
                                         public ICustomerSupportLogsService,
                                         public IDisposable {
public:
    CustomerSupportLogsService(IServiceProvider& services,
                               std::unique_ptr<CustomerSupportLogServiceValues> values)
        : _services(services),
          _values(std::move(values)),
          _logger(services.Get<Logging::ILoggerFactory>().CreateLogger("ContactSupport")),
          _httpClient(services.Get<Http::IHttpClientFactory>().CreateClient("ContactSupport")) {}

    Task<void> SendReportAsync(CustomerSupportCategory category, std::string ticketId,
                               CancelToken token) override;
    void Dispose() override { _httpClient->dispose(); }

private:
    Task<std::string> GetTokenAsync();
    // On a worker thread.
    engine::HttpContent MakeForm(const CustomerSupportRequestData& data,
                                 const Logging::ILoggerDataAccess* logs) const;
    std::string ReadLog(const Logging::ILoggerDataAccess* logs, int logIndex, int limit) const;
    Task<void> PostAsync(CustomerSupportRequestData data, std::string address, engine::HttpContent content,
                         CancelToken token);

    IServiceProvider& _services;
    const std::unique_ptr<CustomerSupportLogServiceValues> _values;
    const std::shared_ptr<Logging::ILogger> _logger;
    const std::shared_ptr<engine::HttpClient> _httpClient;
};

Task<void> CustomerSupportLogsService::SendReportAsync(CustomerSupportCategory category, std::string ticketId,
                                                       CancelToken token) {
    Logging::Log(*_logger, LogLevel::Trace, {},
                 "SendLogsServiceReport category: {category}, ticketId {ticketId}",
                 engine::enumName(category), ticketId);
    CustomerSupportRequestData data;
    data.Token = co_await GetTokenAsync();
    data.TicketType = engine::enumName(category);
    data.TicketId = std::move(ticketId);
    data.DeviceType = _values->PlatformName();
    // Version throws for a malformed version. No try stands around it, so the report then ends
    // before anything is sent.
    data.AppVersion = _values->Version();
    data.UserId = _values->UserId();
    data.ExtraData = {_values->DeviceModel(), _values->UserSegments()};
    data.CurrentLogsSizeLimit = _values->CurrentLogsSizeLimit();
    data.PreviousLogsSizeLimit = _values->PreviousLogsSizeLimit();
    const auto* logs = _services.Find<Logging::ILoggerDataAccess>();
    // Joined without a separator, so ServicesUrl has to end with a slash.
    const std::string address = _values->ServicesUrl() + "clogger/log/debugger/";

    // The lambda holds its own copy of the data, as the original is moved into PostAsync
    // afterwards. The service itself must live until the worker is done.
    engine::HttpContent content =
        co_await engine::runOnPool([this, data, logs] { return MakeForm(data, logs); }, token);
    co_await PostAsync(std::move(data), address, std::move(content), token);
}

// Any failure that arrives as an Error gives an empty string, for which MakeForm leaves the header
// out.
Task<std::string> CustomerSupportLogsService::GetTokenAsync() {
    auto* provider = _services.Find<Http::IAuthTokenProvider>();
    if (!provider) {
        Logging::Warning(*_logger, "Token provider is null. Sending without token.");
        co_return "";
    }
    try {
        const engine::CancelSource timeout;
        timeout.cancelAfter(engine::TimeSpan::fromSeconds(5));
        std::string token = co_await engine::withCancellation(provider->GetTokenAsync(false, timeout.token()),
                                                              timeout.token());
        Logging::Debug(*_logger, "Token received.");
        co_return token;
    } catch (const Error& error) {
        // The timeout is the only cancellation handed to the provider, so a cancelled error is
        // logged as one.
        if (error.isCancelled()) {
            Logging::Warning(*_logger, "Token obtaining is timed out. Sending without token.");
        } else {
            Logging::Write(*_logger, LogLevel::Warning, "Token is absent. Sending without token.", error);
        }
    }
    co_return "";
}

engine::HttpContent CustomerSupportLogsService::MakeForm(const CustomerSupportRequestData& data,
                                                         const Logging::ILoggerDataAccess* logs) const {
    engine::HttpForm form;
    form.add("ticketType", data.TicketType);
    form.add("ticketId", data.TicketId);
    form.add("deviceType", data.DeviceType);
    form.add("appVersion", data.AppVersion);
    if (!data.UserId.empty()) form.add("uid", data.UserId);
    form.add("extras", engine::toJson(data.ExtraData), "extras");
    form.add("currentLog", ReadLog(logs, 0, data.CurrentLogsSizeLimit), "currentLog");
    form.add("prevLog", ReadLog(logs, 1, data.PreviousLogsSizeLimit), "prevLog");
    engine::HttpContent content = form.content();
    // The token is a header of the content, not a form field, and has to be added before the
    // content is moved into gzipped.
    if (!data.Token.empty()) content.headers.add("token", data.Token);
    return engine::gzipped(std::move(content));
}

// Having no log gives a text in its place, so that the form has both log fields and shows why one
// is missing: "n/a" without the log service, "disabled" for a limit of zero or less, otherwise the
// error's text.
std::string CustomerSupportLogsService::ReadLog(const Logging::ILoggerDataAccess* logs, int logIndex,
                                                int limit) const {
    if (!logs) return "n/a";
    if (limit <= 0) return "disabled";
    try {
        // The limit counts for the raw log. Masking comes after it and can change the length:
        // "token=abcdefgh" goes from 14 characters to 11.
        return WithoutSecrets(logs->GetData(logIndex, limit));
    } catch (const Error& error) {
        Logging::Error(*_logger, "An exception occurred during log creating", error);
        return "An exception occurred during log creating " + error.text();
    }
}

// The parameters are taken by value because they must live across the wait. An Error from sending,
// even a cancelled one, becomes a warning, and the task ends normally.
Task<void> CustomerSupportLogsService::PostAsync(CustomerSupportRequestData data, std::string address,
                                                 engine::HttpContent content, CancelToken token) {
    try {
        Logging::Log(*_logger, LogLevel::Information, {}, "Sending request {category} with id {ticketId}",
                     data.TicketType, data.TicketId);
        const auto request = std::make_shared<engine::HttpRequest>("POST", address);
        Http::SetPriority(*request, Http::HttpRequestPriority::Realtime);
        request->content = std::move(content);
        const engine::HttpResponsePtr response = co_await _httpClient->send(request, token);
        // Whatever the answer is: the report has arrived.
        Logging::Log(*_logger, LogLevel::Information, {},
                     "Support request {category} with id {ticketId} is sent. Response code: {responseCode}, "
                     "{responseContent}",
                     data.TicketType, data.TicketId, response->status,
                     response->content ? response->content->data : std::string());
    } catch (const Error& error) {
        Logging::Log(*_logger, LogLevel::Warning, error, "CS request failed {category} with id {ticketId}",
                     data.TicketType, data.TicketId);
    }
}

}  // namespace

std::string CustomerSupportLogServiceValues::PlatformName() const {
    return platform::Services::current().device.platformName;
}
std::string CustomerSupportLogServiceValues::DeviceModel() const {
    return platform::Services::current().device.model;
}

// Joins the version anew from its parsed numbers. "2.5.1" passes with three; "7" has too few,
// "1.2.3.4.5" too many, and "2.-1" fails at its second piece.
std::string CustomerSupportLogServiceValues::Version() const {
    const std::string& text = platform::Services::current().device.version;
    std::vector<std::string> numbers;
    for (const std::string_view piece : engine::split(text, '.')) {
        const std::optional<int> number = engine::parseInt(piece);
        if (!number || *number < 0) throw Error(engine::ErrorKind::Format, "\"" + text + "\" is no version.");
        numbers.push_back(std::to_string(*number));
    }
    if (numbers.size() < 2 || numbers.size() > 4) {
        throw Error::argument("version", "A version has two to four numbers, not \"" + text + "\".");
    }
    return engine::join(numbers, ".");
}

// Each log has its own key, so a 0 in the configuration can switch one off while the other is
// still sent.
int CustomerSupportLogServiceValues::CurrentLogsSizeLimit() const {
    return SizeLimit(_serviceProvider, "logs_debugger_service_curr_logs_size");
}
int CustomerSupportLogServiceValues::PreviousLogsSizeLimit() const {
    return SizeLimit(_serviceProvider, "logs_debugger_service_prev_logs_size");
}

std::string CustomerSupportLogServiceValues::UserId() const {
    return _serviceProvider.Get<IPlayer>().UserId();
}

std::optional<std::vector<std::int32_t>> CustomerSupportLogServiceValues::UserSegments() const {
    auto* segments = _serviceProvider.Find<Segments::ISegmentQueryable>();
    if (!segments) return {};
    std::vector<std::int32_t> ids;
    for (const Segments::SegmentPtr& segment : segments->Query()->Members()) ids.push_back(segment->Id());
    // The same segments give the same list, whatever order Members has.
    std::ranges::sort(ids);
    return ids;
}

// The values must not be null, since they are used unchecked, and the provider has to outlive the
// service, which keeps a reference to it.
std::unique_ptr<ICustomerSupportLogsService> MakeCustomerSupportLogsService(
    IServiceProvider& services, std::unique_ptr<CustomerSupportLogServiceValues> values) {
    return std::make_unique<CustomerSupportLogsService>(services, std::move(values));
}

}  // namespace Kestrova::Support::Logs
