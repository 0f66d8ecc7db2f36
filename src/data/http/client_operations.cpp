#include <mutex>

#include "data/api/http_client.h"
#include "data/http/stages.h"
#include "engine/files/files.h"

namespace Kestrova::Http {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::ErrorKind;
using engine::HttpClient;
using engine::HttpRequest;
using engine::HttpRequestPtr;
using engine::HttpResponse;
using engine::HttpResponsePtr;
using engine::Task;

// Writes a body into a new file, which goes again unless it is taken.
class FileSink final : public engine::HttpSink {
public:
    explicit FileSink(std::string folder)
        : _folder(std::move(folder)), _path(engine::files::join(_folder, engine::files::randomName())) {}
    ~FileSink() override {
        _file.reset();
        if (_wasMade && !_isTaken)
            engine::guarded("Deleting a download", [&] { engine::files::remove(_path); });
    }

    bool write(std::string_view piece) override {
        std::lock_guard lock(_mutex);
        try {
            Open().write(piece);
        } catch (...) {
            _error = Error::current();
        }
        return !_error;
    }

    // The path of the complete file; throws what went wrong with it.
    std::string Take() {
        std::lock_guard lock(_mutex);
        if (_error) throw *_error;
        Open().close();
        _isTaken = true;
        return _path;
    }

private:
    engine::File& Open() {
        if (!_file) {
            engine::files::makeFolder(_folder);
            _file.emplace(_path, engine::File::Mode::CreateNew);
            _wasMade = true;
        }
        return *_file;
    }

    std::mutex _mutex;
    std::string _folder, _path;
    std::optional<engine::File> _file;
    std::optional<Error> _error;
    bool _wasMade = false, _isTaken = false;
};

int UrgencyOf(HttpRequestPriority priority) {
    switch (priority) {
        case HttpRequestPriority::Background:
            return 6;
        case HttpRequestPriority::Foreground:
            return 2;
        case HttpRequestPriority::Realtime:
            return 0;
        default:
            return 3;
    }
}

HttpRequestPtr MakeGet(const engine::Uri& uri, std::optional<HttpRequestPriority> priority) {
    auto request = std::make_shared<HttpRequest>("GET", uri);
    if (priority) SetPriority(*request, *priority);
    return request;
}

std::optional<std::string> GetETag(const HttpResponse& response) {
    const std::string* header = response.headers.find("ETag");
    if (!header || header->empty()) return std::nullopt;
    std::string_view tag = *header;
    if (tag.starts_with("W/")) tag.remove_prefix(2);
    while (tag.starts_with('"')) tag.remove_prefix(1);
    while (tag.ends_with('"')) tag.remove_suffix(1);
    return std::string(tag);
}

Error UnreadableContent(std::string problem) {
    return Error(ErrorKind::HttpRequest, "An error occurred while deserializing response content.")
        .withInner(Error(ErrorKind::InvalidData, std::move(problem)));
}

Task<std::string> ReadText(Task<HttpResponsePtr> sending, std::string mediaType) {
    const HttpResponsePtr response = co_await sending;
    response->throwIfFailed();
    if (!response->content) throw UnreadableContent("Response has no content.");
    const std::string type = response->content->mediaType();
    if (!mediaType.empty() && !type.empty() && type != mediaType) {
        throw UnreadableContent("Content type of the response '" + type +
                                "' does not match the expected media type '" + mediaType + "'.");
    }
    std::string text = std::move(response->content->data);
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    co_return text;
}

Task<FileDownloadResult> FinishDownload(Task<HttpResponsePtr> sending, HttpRequestPtr request,
                                        std::shared_ptr<FileSink> sink) {
    const HttpResponsePtr response = co_await sending;
    std::optional<std::string> file;
    std::optional<Error> failure;
    if (response->isSuccess()) {
        try {
            file = sink->Take();
        } catch (...) {
            failure = Error::current();
        }
    }
    FileDownloadResult result(*request->uri, response->status, std::move(failure));
    result.ETag = GetETag(*response);
    result.File = std::move(file);
    co_return result;
}

}  // namespace

void SetPriority(HttpRequest& request, HttpRequestPriority priority) {
    request.headers.add("Priority", "u=" + std::to_string(UrgencyOf(priority)));
}

std::optional<HttpRequestPriority> TryGetPriority(const HttpRequest& request) {
    for (const std::string& value : request.headers.all("Priority")) {
        if (value.size() <= 2 || !value.starts_with("u=")) continue;
        const int urgency = value[2] - '0';
        if (urgency == 0) return HttpRequestPriority::Realtime;
        if (urgency == 1 || urgency == 2) return HttpRequestPriority::Foreground;
        if (urgency >= 3 && urgency <= 5) return HttpRequestPriority::Normal;
        if (urgency == 6 || urgency == 7) return HttpRequestPriority::Background;
        return std::nullopt;
    }
    return std::nullopt;
}

HttpRequestPriority GetPriority(const HttpRequest& request) {
    return TryGetPriority(request).value_or(HttpRequestPriority::Normal);
}

void FileDownloadResult::EnsureSuccessStatusCode() const {
    if (IsSuccessStatusCode()) return;
    throw Error(ErrorKind::HttpRequest,
                "Download request failed with status code " + engine::httpStatusName(_statusCode) + ".", {},
                _statusCode);
}

const std::string& FileDownloadResult::EnsureFileAndSuccessStatusCode() const {
    if (File) return *File;
    EnsureSuccessStatusCode();
    if (_error) throw *_error;
    throw Error::invalidOperation("The file is not available.");
}

std::string FileDownloadResult::ToString() const {
    return LoggableUri(_uri) + " (" + engine::httpStatusName(_statusCode) + ")";
}

Task<std::string> GetStringAsync(HttpClient& client, const engine::Uri& uri, CancelToken token) {
    return ReadText(client.send(MakeGet(uri, std::nullopt), std::move(token)), {});
}

Task<std::string> GetStringAsync(HttpClient& client, const engine::Uri& uri, HttpRequestPriority priority,
                                 CancelToken token) {
    return ReadText(client.send(MakeGet(uri, priority), std::move(token)), {});
}

Task<std::string> SendForTextAsync(HttpClient& client, HttpRequestPtr request, CancelToken token,
                                   std::string mediaType) {
    if (!request) throw Error::argumentNull("request");
    if (!mediaType.empty()) request->headers.add("Accept", mediaType);
    return ReadText(client.send(std::move(request), std::move(token)), std::move(mediaType));
}

Task<FileDownloadResult> GetFileAsync(HttpClient& client, const engine::Uri& uri,
                                      std::string downloadDirectory, std::optional<std::string> etag,
                                      std::optional<HttpRequestPriority> priority, CancelToken token) {
    HttpRequestPtr request = MakeGet(uri, priority);
    if (etag && !etag->empty()) request->headers.add("If-None-Match", "\"" + *etag + "\"");
    return DownloadFileAsync(client, std::move(request), std::move(downloadDirectory), std::move(token));
}

Task<FileDownloadResult> DownloadFileAsync(HttpClient& client, HttpRequestPtr request,
                                           std::string downloadDirectory, CancelToken token) {
    if (!request) throw Error::argumentNull("request");
    if (downloadDirectory.empty()) throw Error::argumentNull("downloadDirectory");
    const auto sink = std::make_shared<FileSink>(std::move(downloadDirectory));
    request->sink = sink;
    return FinishDownload(client.send(request, std::move(token)), request, sink);
}

bool IsConnectionError(const Error& error) {
    return error.kind() == ErrorKind::HttpRequest && !error.inner().empty() &&
           error.inner().front().kind() == ErrorKind::Web &&
           error.inner().front().code() == static_cast<int>(engine::WebStatus::ConnectFailure);
}

}  // namespace Kestrova::Http
