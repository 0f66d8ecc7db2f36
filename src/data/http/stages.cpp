/*
 * Implements stages that each wrap an inner handler: one runs the send on an action queue chosen
 * by priority, one logs the exchange, one cancels it after a set time. The logging and timeout
 * stages gather their arguments in send and leave the work to the free coroutines SendLogged and
 * SendWithin, which hold their own copies and so don't touch the handler object while they wait.
 * LoggableUri and HeaderText both ask IsSecret, so query parameters and headers are hidden by the
 * same rule.
 */
#include "data/http/stages.h"

#include <array>
#include <string_view>

#include "engine/base/text.h"

namespace Kestrova::Http {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::ErrorKind;
using engine::HttpHeaders;
using engine::HttpRequest;
using engine::HttpRequestPtr;
using engine::HttpResponse;
using engine::HttpResponsePtr;
using engine::Task;
using Logging::LogEntry;

bool Has(HttpTraceFlags flags, HttpTraceFlags flag) {
    return (static_cast<int>(flags) & static_cast<int>(flag)) != 0;
}

// Accepts "application/json" and "application/problem+json", but not "image/svg+xml": the words
// json and xml count only behind "application/".
bool IsText(std::string_view mediaType) {
    return mediaType.starts_with("text/") ||
           (mediaType.starts_with("application/") && (mediaType.find("json") != std::string_view::npos ||
                                                      mediaType.find("xml") != std::string_view::npos));
}

// What lets somebody sign in stays out of logs: these travel to the support.
bool IsSecret(std::string_view name) {
    // The end of the name decides, in any case: "access_token", "Proxy-Authorization" and
    // "Set-Cookie" are secret, "token_type" is not.
    const std::string lower = engine::toLowerInvariant(name);
    return lower.ends_with("token") || lower.ends_with("authorization") || lower.ends_with("cookie");
}

std::string HeaderText(const HttpHeaders* content, const HttpHeaders& headers) {
    std::string text;
    const auto append = [&](const HttpHeaders& all) {
        for (const auto& [name, value] : all.items())
            text += name + ": " + (IsSecret(name) ? "..." : value) + "; ";
    };
    if (content) append(*content);
    append(headers);
    return text;
}

std::string ContentLength(const engine::HttpContent& content) {
    // Gives an empty string when the header is absent; the size of the body is not used in its
    // place.
    const std::string* length = content.headers.find("Content-Length");
    return length ? *length : std::string();
}

// One exchange's lines. All are written at Debug, and not even put together when nobody reads them.
struct Exchange {
    std::shared_ptr<Logging::ILogger> Logger;
    HttpRequestPtr Request;
    int Id;

    void Write(std::string_view what, std::vector<Logging::LogProperty> properties = {},
               bool infoFirst = true) const {
        std::vector<Logging::LogProperty> info = {
            {"RequestId", Id}, {"Method", Request->method}, {"Version", Request->version}};
        if (Request->uri) {
            info.emplace_back("Uri", LoggableUri(*Request->uri));
            info.emplace_back("Path", Request->uri->path);
        }
        // The chosen list leads and is extended in place, so it must also be the one moved into
        // the entry. With infoFirst false, as in LogRequest, ContentType and ContentLength come
        // before RequestId, Method and Version.
        std::vector<Logging::LogProperty>& first = infoFirst ? info : properties;
        std::vector<Logging::LogProperty>& second = infoFirst ? properties : info;
        first.insert(first.end(), second.begin(), second.end());
        LogEntry entry;
        entry.Level = Logging::LogLevel::Debug;
        entry.Text = Request->method + " (" + std::to_string(Id) + ") " + std::string(what);
        entry.Properties = std::move(first);
        Logger->Write(std::move(entry));
    }
    bool IsOn() const { return Logger->IsEnabled(Logging::LogLevel::Debug); }

    void LogRequest() const {
        if (!IsOn()) return;
        std::string text = (Request->uri ? LoggableUri(*Request->uri) : "") + " HTTP/" + Request->version;
        const std::string type = Request->content ? Request->content->mediaType() : "";
        // Missing content and content without a media type end up the same: a short line without
        // the two content properties.
        if (type.empty()) return Write(text);
        const std::string length = std::to_string(Request->content->data.size());
        Write(text + " (" + type + ", " + length + ")",
              {{"ContentType", type},
               {"ContentLength", static_cast<std::int64_t>(Request->content->data.size())}},
              false);
    }
    void LogResponse(const HttpResponse& response) const {
        if (!IsOn()) return;
        std::string text = "completed: HTTP/" + Request->version + " " + std::to_string(response.status) +
                           " " + response.reason;
        std::vector<Logging::LogProperty> properties = {{"StatusCode", response.status},
                                                        {"ReasonPhrase", response.reason}};
        const std::string type = response.content ? response.content->mediaType() : "";
        // Type and length are added for successful responses only. The length is the text of the
        // response's header and may be empty, while LogRequest logs the measured size as a number.
        if (response.isSuccess() && !type.empty()) {
            const std::string length = ContentLength(*response.content);
            text += " (" + type + ", " + length + ")";
            properties.emplace_back("ContentType", type);
            properties.emplace_back("ContentLength", length);
        }
        Write(text, std::move(properties));
    }
};

Task<HttpResponsePtr> SendLogged(Exchange exchange, std::shared_ptr<engine::HttpHandler> inner,
                                 HttpTraceFlags flags, CancelToken token) {
    // Refers into the exchange in the coroutine's own frame, which keeps its pointer while send
    // gets a copy, so the reference holds across the co_await.
    const HttpRequest& request = *exchange.Request;
    exchange.LogRequest();
    if (Has(flags, HttpTraceFlags::TraceRequestHeaders) && exchange.IsOn()) {
        exchange.Write("request headers: " +
                       HeaderText(request.content ? &request.content->headers : nullptr, request.headers));
    }
    // With a Content-Encoding the bytes are encoded, for example compressed, even if the media
    // type says text, so such a body is left out.
    if (Has(flags, HttpTraceFlags::TraceRequestContent) && exchange.IsOn() && request.content &&
        IsText(request.content->mediaType()) && !request.content->headers.has("Content-Encoding")) {
        exchange.Write("request content: " + request.content->data);
    }
    try {
        const HttpResponsePtr response = co_await inner->send(exchange.Request, token);
        exchange.LogResponse(*response);
        if (Has(flags, HttpTraceFlags::TraceResponseHeaders) && exchange.IsOn()) {
            exchange.Write(
                "response headers: " +
                HeaderText(response->content ? &response->content->headers : nullptr, response->headers));
        }
        if (Has(flags, HttpTraceFlags::TraceResponseContent) && exchange.IsOn() && response->isSuccess() &&
            response->content && IsText(response->content->mediaType())) {
            exchange.Write("response content: " + response->content->data);
        }
        co_return response;
    } catch (const Error& error) {
        // Only request failures and cancellations get a closing line. Whatever the kind, the error
        // is thrown on unchanged, so the stages above see what they would see without logging.
        if (error.kind() == ErrorKind::HttpRequest && exchange.IsOn())
            exchange.Write("failed: " + error.message());
        if (error.isCancelled() && exchange.IsOn()) exchange.Write("canceled: " + error.message());
        throw;
    }
}

Task<HttpResponsePtr> SendWithin(std::shared_ptr<engine::HttpHandler> inner, HttpRequestPtr request,
                                 CancelToken token, engine::TimeSpan timeout) {
    // The linked token is cancelled by whichever comes first, the caller's token or the timeout.
    const engine::CancelSource linked = engine::CancelSource::linked({token});
    linked.cancelAfter(timeout);
    // Awaited here instead of returning the inner task, so that the linked source lives until the
    // exchange is over.
    co_return co_await inner->send(std::move(request), linked.token());
}

}  // namespace

std::string LoggableUri(const engine::Uri& uri) {
    engine::Uri shown = uri;
    // The query is built anew, parameter by parameter. "a=1&token=xyz" first gives "a=1" (end 3, 4
    // characters removed), then "token=..." (no further '&', so end is 9, the rest's length),
    // together "a=1&token=...".
    shown.query.clear();
    std::string_view query = uri.query;
    while (!query.empty()) {
        const std::size_t end = std::min(query.find('&'), query.size());
        const std::string_view parameter = query.substr(0, end);
        // Without a '=' the whole parameter is the name, so a bare "token" is written as
        // "token=..." too.
        const std::string_view name = parameter.substr(0, parameter.find('='));
        if (!shown.query.empty()) shown.query += '&';
        shown.query += IsSecret(name) ? std::string(name) + "=..." : std::string(parameter);
        query.remove_prefix(std::min(end + 1, query.size()));
    }
    return shown.text();
}

Task<HttpResponsePtr> HttpRequestQueueHandler::send(HttpRequestPtr request, CancelToken token) {
    // A request of the metadata type brings its own priority; for others GetPriority is asked.
    const auto* withMetadata = dynamic_cast<const HttpRequestMessageWithMetadata*>(request.get());
    const HttpRequestPriority priority = withMetadata ? withMetadata->Priority : GetPriority(*request);
    const Actions::AsyncActionQueues& queues = Actions::AsyncActionQueues::Current();
    // The names don't line up: the priority Background goes to the LargeContent queue, and the
    // Background queue takes what is left, such as Normal. Realtime has no queue and is sent
    // directly.
    Actions::IAsyncActionQueue* queue = priority == HttpRequestPriority::Realtime     ? nullptr
                                        : priority == HttpRequestPriority::Foreground ? queues.Foreground
                                        : priority == HttpRequestPriority::Background ? queues.LargeContent
                                                                                      : queues.Background;
    if (!queue) return DelegatingHandler::send(std::move(request), std::move(token));
    const std::string name = request->method + " " + (request->uri ? LoggableUri(*request->uri) : "");
    try {
        return Actions::InvokeAsync<HttpResponsePtr>(
            *queue, name,
            [inner = inner(), request](CancelToken running) {
                return inner->send(request, std::move(running));
            },
            std::move(token));
    } catch (const Error& error) {
        // Catches only what InvokeAsync throws before it returns a task; errors of the running
        // request reach whoever awaits that task. A refusal by the queue becomes an HttpRequest
        // error, so callers can treat it like other failed requests, with the cause kept inside.
        if (error.kind() != ErrorKind::InvalidOperation && error.kind() != ErrorKind::ObjectDisposed) throw;
        throw Error(ErrorKind::HttpRequest, "Request queue overflow.").withInner(error);
    }
}

HttpRequestPriority ToHttpRequestPriority(Actions::AsyncActionPriority priority) {
    // Pairs with the choice of queue in HttpRequestQueueHandler::send: BackgroundLf becomes
    // Background and so ends in LargeContent, while Background becomes Normal and ends in the
    // Background queue. A number outside the enum leaves the switch and throws.
    switch (priority) {
        case Actions::AsyncActionPriority::Background:
            return HttpRequestPriority::Normal;
        case Actions::AsyncActionPriority::Foreground:
            return HttpRequestPriority::Foreground;
        case Actions::AsyncActionPriority::BackgroundLf:
            return HttpRequestPriority::Background;
    }
    throw Error::outOfRange("priority", "Not a priority: " + std::to_string(static_cast<int>(priority)));
}

Task<HttpResponsePtr> HttpLoggerHandler::send(HttpRequestPtr request, CancelToken token) {
    // Raised before use, so the first request has Id 1. Each handler counts for itself, so two
    // loggers can write the same Id.
    return SendLogged({_logger, std::move(request), ++_requestCounter}, inner(), _traceFlags,
                      std::move(token));
}

Task<HttpResponsePtr> HttpTimeoutHandler::send(HttpRequestPtr request, CancelToken token) {
    return SendWithin(inner(), std::move(request), std::move(token), _timeout);
}

}  // namespace Kestrova::Http
