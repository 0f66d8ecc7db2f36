#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/base/enum.h"
#include "engine/base/record.h"
#include "engine/http/http.h"

namespace Kestrova::Http {

// Which of the application's queues a request waits in; real-time requests are sent at once.
ENGINE_ENUM(HttpRequestPriority, std::int32_t, Normal = 0, Background = 1, Foreground = 2, Realtime = 3)

// Hands out clients by name. A service keeps the one that it gets, and sets its base address and time-out.
//
// The container holds the application's one factory, whose requests wait in its queues by their priority.
class IHttpClientFactory {
public:
    virtual ~IHttpClientFactory() = default;
    virtual std::shared_ptr<engine::HttpClient> CreateClient(const std::string& name) = 0;
};

// Gives the token of the user who is signed in; an error when nobody is.
class IAuthTokenProvider {
public:
    virtual ~IAuthTokenProvider() = default;
    virtual engine::Task<std::string> GetTokenAsync(bool forceRefresh, engine::CancelToken token) = 0;
};

// A request that carries its priority itself, and not in a header.
struct HttpRequestMessageWithMetadata : engine::HttpRequest {
    using HttpRequest::HttpRequest;
    HttpRequestPriority Priority = HttpRequestPriority::Normal;
};

// The priority travels in the header "Priority", as "u=" and a digit. `Normal` when there is none.
void SetPriority(engine::HttpRequest& request, HttpRequestPriority priority);
HttpRequestPriority GetPriority(const engine::HttpRequest& request);
std::optional<HttpRequestPriority> TryGetPriority(const engine::HttpRequest& request);

// What a download ended with. A status that isn't a success, 304 too, and a file that couldn't be written are
// results, not errors; `EnsureFileAndSuccessStatusCode` makes errors of them.
class FileDownloadResult {
public:
    FileDownloadResult(engine::Uri uri, int statusCode, std::optional<engine::Error> error = {})
        : _uri(std::move(uri)), _statusCode(statusCode), _error(std::move(error)) {}

    // Without "W/" and quotes; none when the answer had none.
    std::optional<std::string> ETag;
    // The path of the complete download; whoever asked for it owns the file.
    std::optional<std::string> File;

    const engine::Uri& Uri() const { return _uri; }
    int StatusCode() const { return _statusCode; }
    bool IsSuccessStatusCode() const { return _statusCode >= 200 && _statusCode <= 299; }
    void EnsureSuccessStatusCode() const;
    const std::string& EnsureFileAndSuccessStatusCode() const;
    std::string ToString() const;

private:
    engine::Uri _uri;
    int _statusCode;
    std::optional<engine::Error> _error;
};

// The body as text; a status that isn't a success is an error of the kind HttpRequest.
engine::Task<std::string> GetStringAsync(engine::HttpClient& client, const engine::Uri& uri,
                                         engine::CancelToken token = {});
engine::Task<std::string> GetStringAsync(engine::HttpClient& client, const engine::Uri& uri,
                                         HttpRequestPriority priority, engine::CancelToken token = {});
// The same for a request of one's own. With a media type, the answer is asked for in it and must have it.
engine::Task<std::string> SendForTextAsync(engine::HttpClient& client, engine::HttpRequestPtr request,
                                           engine::CancelToken token = {}, std::string mediaType = {});

namespace detail {

template <class T>
engine::Task<T> parsed(engine::Task<std::string> text) {
    co_return engine::fromJson<T>(co_await text);
}

}  // namespace detail

// A record, or a vector of them, from a JSON answer.
template <class T>
engine::Task<T> SendAsync(engine::HttpClient& client, engine::HttpRequestPtr request,
                          engine::CancelToken token = {}, std::string mediaType = {}) {
    return detail::parsed<T>(
        SendForTextAsync(client, std::move(request), std::move(token), std::move(mediaType)));
}
template <class T>
engine::Task<T> GetAsync(engine::HttpClient& client, const engine::Uri& uri, HttpRequestPriority priority,
                         engine::CancelToken token = {}) {
    return detail::parsed<T>(GetStringAsync(client, uri, priority, std::move(token)));
}

// Fetches into a new file of the folder. With an entity tag the answer is 304, without a file, while nothing
// has changed. Without a priority the request waits in the queue of `Normal`.
engine::Task<FileDownloadResult> GetFileAsync(engine::HttpClient& client, const engine::Uri& uri,
                                              std::string downloadDirectory, std::optional<std::string> etag,
                                              std::optional<HttpRequestPriority> priority,
                                              engine::CancelToken token = {});
engine::Task<FileDownloadResult> DownloadFileAsync(engine::HttpClient& client, engine::HttpRequestPtr request,
                                                   std::string downloadDirectory,
                                                   engine::CancelToken token = {});

// The server couldn't be reached.
bool IsConnectionError(const engine::Error& error);

}  // namespace Kestrova::Http
