/*
 * Serves single remote files through a local cache. A tag serves both as the download address and
 * as the source of the cache key. Fetching makes sure that the file is cached, while reading also
 * loads and decodes it, downloading first on a miss. Both go through a table of running downloads
 * by tag, so simultaneous requests for one tag share a transfer. Downloaded data reaches the
 * reader by way of the cache, not directly.
 */
#include "data/api/remote_file.h"

#include "core/api/logging.h"
#include "data/api/file_cache.h"
#include "engine/base/async.h"
#include "engine/files/files.h"

namespace Kestrova::Data::Remote {
namespace {

using engine::Error;
using engine::Task;
using Logging::LogLevel;
using Value = std::shared_ptr<void>;

// None, and a line in the log, when the cache can't be read.
template <class Look>
auto LookInCache(Logging::ILogger& logger, const char* method, Look look) -> decltype(look()) {
    // An input or output error counts as a miss, so the caller can go on to download the file.
    // Other errors pass through, as they don't mean that the cache is unreadable.
    try {
        return look();
    } catch (const Error& error) {
        if (!engine::files::isInputOutput(error)) throw;
        Log(logger, LogLevel::Warning, {531098607, "CacheReadError"}, {},
            "Cache read error at {MethodName}: {Error} ({ExceptionType})", method, error.message(),
            error.typeName());
        return {};
    }
}

}  // namespace

Task<void> RemoteFileDataProvider::FetchDataAsync(std::string tag) {
    if (tag.empty()) throw Error::argument("tag");
    const std::optional<std::string> key = Caching::TryGetKeyForString(tag);
    if (!key) throw Error::invalidOperation("Invalid data key.");
    const bool isCached = LookInCache(*_options.Logger, "FetchDataAsync", [&] {
                              return _options.FileCache->TryGetFile(*key);
                          }).has_value();
    // The configured priority applies to fetches; ReadCore asks for Normal. If a download of the
    // tag is already running, it keeps the priority it began with.
    return isCached ? engine::doneTask() : JoinDownload(tag, *key, _options.Priority);
}

std::optional<std::string> RemoteFileDataProvider::TryGetFile(const std::string& tag) {
    if (tag.empty()) throw Error::argument("tag");
    const std::optional<std::string> key = Caching::TryGetKeyForString(tag);
    if (!key) return std::nullopt;
    return LookInCache(*_options.Logger, "TryGetFile", [&] { return _options.FileCache->TryGetFile(*key); });
}

// Not a coroutine itself: an invalid key throws at the call. The work is passed on with a shared
// pointer to this provider, which keeps it alive until the read ends.
Task<Value> RemoteFileDataProvider::ReadAsync(std::string tag, DataType type, engine::CancelToken token) {
    const std::optional<std::string> key = Caching::TryGetKeyForString(tag);
    if (!key) throw Error::argument("tag", "Invalid data key '" + tag + "' (" + tag + ").");
    return ReadCore(shared_from_this(), std::move(tag), *key, type, std::move(token));
}

Task<Value> RemoteFileDataProvider::ReadCore(Self self, std::string tag, std::string key, DataType type,
                                             engine::CancelToken token) {
    std::optional<Value> value = self->TryGetCachedData(tag, key, type);
    if (!value) {
        // The token ends this reader's wait but isn't handed to the download, which other readers
        // of the tag may share.
        co_await engine::withCancellation(self->JoinDownload(tag, key, Http::HttpRequestPriority::Normal),
                                          token);
        value = self->TryGetCachedData(tag, key, type);
    }
    // Reached when the download succeeded but the cache still gave nothing, for instance because
    // reading it failed with an input or output error.
    if (!value) throw Error(engine::ErrorKind::InvalidData, "No data in cache at " + key + " (" + tag + ").");
    co_return *value;
}

std::optional<Value> RemoteFileDataProvider::TryGetCachedData(const std::string& tag, const std::string& key,
                                                              const DataType& type) {
    // The lookup and the reading of the file share one guard, so a file that is found but can't be
    // read is a miss too. Decoding happens outside it, and its errors reach the caller.
    const auto bytes =
        LookInCache(*_options.Logger, "TryGetCachedDataForPath", [&]() -> std::optional<std::string> {
            const std::optional<std::string> file = _options.FileCache->TryGetFile(key);
            if (!file) return std::nullopt;
            Log(*_options.Logger, LogLevel::Trace, {2050142829, "ReadEntry"}, {},
                "Reading data at '{DataPath}' ({DataTag})", key, tag);
            return engine::files::readAll(*file);
        });
    if (!bytes) return std::nullopt;
    // Raw bytes skip the deserializer, so this form works even where none was configured.
    if (type.Form == DataType::Form::Bytes) return std::make_shared<RawData>(RawData{*bytes});
    return _options.Deserializer(*bytes, type);
}

Task<void> RemoteFileDataProvider::JoinDownload(const std::string& tag, const std::string& key,
                                                Http::HttpRequestPriority priority) {
    if (const auto running = _downloads.find(tag); running != _downloads.end()) return running->second;
    const Task<void> download = Download(shared_from_this(), tag, key, priority);
    // A download may finish before the call returns, and its erase has then already run. Adding it
    // now would leave a finished task in the table that later requests would join instead of
    // downloading again.
    if (!download.isDone()) _downloads.emplace(tag, download);
    return download;
}

Task<void> RemoteFileDataProvider::Download(Self self, std::string tag, std::string key,
                                            Http::HttpRequestPriority priority) {
    const Options& options = self->_options;
    std::optional<Error> failure;
    try {
        const Http::FileDownloadResult result = co_await Http::GetFileAsync(
            *options.HttpClient, engine::Uri::parse(tag), options.TempDirectory, std::nullopt, priority);
        options.FileCache->Set(key, result.EnsureFileAndSuccessStatusCode(), true);
    } catch (...) {
        // The error is kept and thrown after the erase, so the table entry goes on success and
        // failure alike. After a failure the next request therefore starts a new download.
        failure = Error::current();
    }
    // Comes after the file was stored: a request arriving earlier joins this task, and a later one
    // can find the file in the cache.
    self->_downloads.erase(tag);
    if (failure) throw *failure;
}

void RemoteFileDataProvider::Dispose() {
    _options.HttpClient->dispose();
}

}  // namespace Kestrova::Data::Remote
