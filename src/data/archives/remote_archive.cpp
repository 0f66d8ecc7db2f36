/*
 * Serves data from a ZIP archive that is kept on disk and replaced by newer ones from a server.
 * Initializing opens the archive that the index file names by its ETag, or else the fallback;
 * until that is done, reading, fetching and syncing throw. A fetch downloads, checks and stores an
 * archive but leaves it waiting in _fetched. Sync then makes it the served one, in _reader and
 * _dataInfo, and raises Changed; with AutoSync a fetch does this itself. Disposing cancels what is
 * under way.
 */
#include "data/api/remote_archive.h"

#include "core/api/logging.h"
#include "data/api/file_cache.h"
#include "data/api/http_client.h"
#include "data/api/local_data.h"
#include "engine/base/async.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/zip.h"

namespace Kestrova::Data::Remote {
namespace {

using engine::Error;
using engine::ErrorKind;
using engine::Task;
using Logging::EventId;
using Logging::LogLevel;
namespace files = engine::files;

constexpr EventId InitializeCancelledDisposed{1159341789, "InitializeCancelledDisposed"},
    InitializeFailed{1156278618, "InitializeFailed"}, InitializedNoData{675308094, "InitializedNoData"},
    Initialized{985518237, "Initialized"}, FetchRequest{572108316, "FetchRequest"},
    FetchCompleted{1334619788, "FetchCompleted"}, SyncCompleted{981760465, "SyncCompleted"},
    MissingCacheFile{421207147, "MissingCacheFile"}, CacheRequest{787570414, "CacheRequest"},
    FallbackRequest{1660665060, "FallbackRequest"}, CacheReadError{531098607, "CacheReadError"},
    CacheWriteError{1328269354, "CacheWriteError"}, NoETag{739689525, "NoETag"},
    ZipCorrupted{287319368, "ZipCorrupted"};

constexpr char indexSignature = 0x5A, indexVersion = 0;

std::int32_t Now() {
    return engine::Session::current().clock().tick();
}

// The unsigned difference stays right when the tick wraps, for spans of up to 2^32 ms, about 49
// days.
engine::TimeSpan Since(std::int32_t start) {
    const std::uint32_t milliseconds = static_cast<std::uint32_t>(Now()) - static_cast<std::uint32_t>(start);
    return engine::TimeSpan::fromMilliseconds(milliseconds);
}

// The template must have three places, filled in this order: the method, the message and the
// error's type. Troubles with the disk are expected and give a warning; other errors are reported
// as unhandled.
void LogFileError(Logging::ILogger& logger, EventId event, const char* messageTemplate, const Error& error,
                  std::string_view method) {
    if (files::isInputOutput(error)) {
        Log(logger, LogLevel::Warning, event, {}, messageTemplate, method, error.message(), error.typeName());
    } else {
        UnhandledException(logger, error, method);
    }
}

void LogReadError(Logging::ILogger& logger, const Error& error, std::string_view method) {
    LogFileError(logger, CacheReadError, "Cache read error at {MethodName}: {Error} ({ExceptionType})", error,
                 method);
}

}  // namespace

std::string DataRequestResult::ToString() const {
    return "ETag=" + ETag.value_or("") + ", DataSource=" + engine::enumName(DataSource) +
           " StatusCode=" + (StatusCode ? engine::httpStatusName(*StatusCode) : "");
}

std::string FetchRequestResult::ToString() const {
    return "ETag=" + ETag.value_or("") + ", StatusCode=" + engine::httpStatusName(StatusCode) +
           ", File=" + File;
}

RemoteZipArchiveDataProvider::RemoteZipArchiveDataProvider(Options options) : _options(std::move(options)) {}
RemoteZipArchiveDataProvider::~RemoteZipArchiveDataProvider() = default;

// The tag names a file, so what could lead out of the folder is written in another way.
std::string RemoteZipArchiveDataProvider::GetKeyForEtag(const std::string& etag) const {
    std::string name;
    for (const char c : etag) {
        // The '%' is encoded too, so that two tags can't meet in one name: "a/b" becomes "a%2Fb",
        // while a tag that already reads "a%2Fb" becomes "a%252Fb". Bytes beyond ASCII stay as
        // they are, whether char is signed or not.
        const bool isUnsafe = c == '/' || c == '\\' || c == '%' || (c >= 0 && c < ' ');
        name += isUnsafe ? engine::encodeUriPart({&c, 1}) : std::string(1, c);
    }
    return name + _options.VersionTag + ".zip";
}

Task<void> RemoteZipArchiveDataProvider::InitializeAsync() {
    return InitializeCore(shared_from_this());
}

// Holds the provider through `self`, as it may otherwise be gone when the fallback arrives. An
// index that is missing, unreadable or names an archive that can't be opened isn't fatal: each of
// these leads on to the fallback.
Task<void> RemoteZipArchiveDataProvider::InitializeCore(Self self) {
    const std::int32_t start = Now();
    std::string etag;
    try {
        etag = self->ReadIndex();
    } catch (const Error& error) {
        // At the first start there is none yet.
        if (error.kind() != ErrorKind::FileNotFound)
            LogReadError(*self->_options.Logger, error, "InitializeAsync");
    }
    if (Reader cached = etag.empty() ? nullptr : self->OpenCached(etag)) {
        self->Serve(std::move(cached), {etag, DataSourceTypes::Cache, {}, Since(start), {}});
        // Set before Changed is raised, since a handler that reads at once would otherwise be told
        // that the provider is not initialized.
        self->_initialized = true;
        Log(*self->_options.Logger, LogLevel::Information, Initialized, {},
            "Initialize completed: DataSource={DataSource} ETag={ETag}", "Cache", etag);
        self->Changed.raise(*self->_dataInfo);
        co_return;
    }
    co_await OpenDefault(self, start);
    // Without _initialized the provider was disposed during the wait; without _dataInfo there is
    // nothing to serve. Neither is a change to tell of.
    if (!self->_initialized || !self->_dataInfo) co_return;
    Log(*self->_options.Logger, LogLevel::Information, Initialized, {},
        "Initialize completed: DataSource={DataSource} ETag={ETag}", "Default", std::optional<std::string>());
    self->Changed.raise(*self->_dataInfo);
}

Task<void> RemoteZipArchiveDataProvider::OpenDefault(Self self, std::int32_t start) {
    Logging::ILogger& logger = *self->_options.Logger;
    if (!self->_options.FallbackSource) {
        Log(logger, LogLevel::Information, InitializedNoData, {},
            "Initialize completed. There is no cached data and fallback is not set.");
        // Having no data still counts as initialized: reads fail with "No data is loaded.", but a
        // fetch is allowed and can bring the first archive.
        self->_initialized = true;
        co_return;
    }
    Log(logger, LogLevel::Trace, FallbackRequest, {}, "Fetching default data");
    try {
        // The wait ends with the disposal even if the source itself takes no notice of it.
        std::string bytes = co_await engine::withCancellation(
            self->_options.FallbackSource(self->_options.FallbackPath), self->_disposal.token());
        auto archive = engine::ZipArchive::fromBytes(std::move(bytes));
        // The fallback has no ETag, so a fetch that goes by the served tag asks for the whole
        // archive.
        self->Serve(self->MakeReader(std::move(archive)),
                    {{}, DataSourceTypes::Default, {}, Since(start), {}});
    } catch (const Error& error) {
        // The disposal is asked and not the kind of the error, so whatever fails after a dispose
        // is treated as cancelled. _initialized then stays false.
        if (self->_disposal.isCancelled()) {
            Log(logger, LogLevel::Warning, InitializeCancelledDisposed, {},
                "Initialize cancelled because the provider has been disposed.");
            co_return;
        }
        Log(logger, LogLevel::Error, InitializeFailed, error, "Initialize failed");
    }
    // Reached after a failure as well, so that a later fetch can still make up for the fallback.
    self->_initialized = true;
}

RemoteZipArchiveDataProvider::Reader RemoteZipArchiveDataProvider::MakeReader(
    std::shared_ptr<engine::ZipArchive> archive) {
    auto reader =
        std::make_shared<ZipArchiveDataProvider>(std::move(archive), _options.Logger, _options.Deserializer);
    // Both are set before the reader is handed out, as its workers read them without a lock.
    reader->Router = _options.Router;
    reader->CacheEntries = _options.CacheEntries;
    return reader;
}

// None, and a line in the log, for what can't be used.
RemoteZipArchiveDataProvider::Reader RemoteZipArchiveDataProvider::OpenArchive(const std::string& file) {
    try {
        // An empty file is refused without a line in the log.
        if (files::size(file) == 0) return nullptr;
        Reader reader = MakeReader(engine::ZipArchive::open(file));
        // Reading one required entry shows that the archive opens, holds that entry and can be
        // parsed before it replaces anything. An entry whose JSON is null gives no value and is
        // refused too.
        if (!_options.RequiredTag.empty() && !reader->Read(_options.RequiredTag, _options.RequiredType)) {
            throw Error(ErrorKind::InvalidData, "The archive's " + _options.RequiredTag + " is empty.");
        }
        return reader;
    } catch (const Error& error) {
        // FileNotFound belongs here because the reader reports a missing entry that way, the
        // required one included.
        const bool isCorrupt = error.kind() == ErrorKind::InvalidData || error.kind() == ErrorKind::Format ||
                               error.kind() == ErrorKind::FileNotFound;
        if (isCorrupt) {
            Log(*_options.Logger, LogLevel::Warning, ZipCorrupted, error, "ZIP archive is corrupted");
        } else {
            LogReadError(*_options.Logger, error, "TryGetCachedZipArchive");
        }
        return nullptr;
    }
}

RemoteZipArchiveDataProvider::Reader RemoteZipArchiveDataProvider::OpenCached(const std::string& etag) {
    Log(*_options.Logger, LogLevel::Trace, CacheRequest, {}, "Fetching cached data for ETag {ETag}", etag);
    const std::string key = GetKeyForEtag(etag);
    const std::optional<std::string> file = _options.FileCache->TryGetFile(key);
    if (!file) return nullptr;
    Reader reader = OpenArchive(*file);
    // With the bad copy gone, the next fetch finds no file for this tag, sends no tag and gets the
    // whole archive instead of a 304.
    if (!reader) _options.FileCache->Remove(key);
    return reader;
}

// The reader and its description change together, so _dataInfo tells of the archive that is being
// served. Reads that began on the old reader keep it alive until they end. The caller leaves the
// timestamp empty, as it is set here.
void RemoteZipArchiveDataProvider::Serve(Reader archive, DataRequestResult info) {
    info.Timestamp = engine::utcNow();
    _reader = std::move(archive);
    _dataInfo = std::move(info);
}

// The file holds a signature byte, a version byte, the length in groups of 7 bits with the lowest
// first, and the tag. A wrong start or a length beyond the end gives an empty tag, which counts as
// no cached archive; a file that can't be read throws.
std::string RemoteZipArchiveDataProvider::ReadIndex() const {
    const std::string data = files::readAll(_options.IndexFile);
    if (data.size() < 3 || data[0] != indexSignature || data[1] != indexVersion) return {};
    std::size_t length = 0, position = 2;
    // The high bit says that another byte follows: 0x85 0x01 is 5 + (1 << 7) = 133. Five bytes at
    // most are taken, so damaged data can't drive the shift further.
    for (int shift = 0; shift < 35 && position < data.size(); shift += 7) {
        const auto byte = static_cast<unsigned char>(data[position++]);
        length |= static_cast<std::size_t>(byte & 0x7F) << shift;
        if ((byte & 0x80) == 0) break;
    }
    // The position never passes the end, so the subtraction can't wrap, and a length that is too
    // large is caught before the cut.
    return length <= data.size() - position ? data.substr(position, length) : std::string();
}

void RemoteZipArchiveDataProvider::WriteIndex(const std::string& etag) const {
    std::string text;
    for (std::size_t i = 0; i < etag.size();) {
        const char32_t character = engine::nextCharacter(etag, i);
        // One byte for each character, with '?' for those outside ASCII, so the length written
        // below is that of this text and not of the tag.
        text += character < 128 ? static_cast<char>(character) : '?';
    }
    std::string data = {indexSignature, indexVersion};
    std::size_t length = text.size();
    // The counterpart of the loop in ReadIndex: a length of 133 is written as 0x85 0x01, and one
    // up to 127 as a single byte.
    for (; length > 0x7F; length >>= 7) data += static_cast<char>((length & 0x7F) | 0x80);
    data += static_cast<char>(length);
    data += text;

    files::makeFolder(_options.TempDirectory);
    const std::string fresh = files::join(_options.TempDirectory, files::randomName());
    // Written under another name first, so a write that fails halfway leaves the old index
    // untouched.
    files::writeAll(fresh, data);
    files::move(fresh, _options.IndexFile);
    // The cache deletes old files, but none that are protected.
    files::setReadOnly(_options.IndexFile, true);
}

// The disposal is asked first, so a provider disposed during its start is reported as disposed and
// not as uninitialized.
void RemoteZipArchiveDataProvider::ThrowIfNotReady() const {
    if (_disposal.isCancelled()) throw Error::disposed("RemoteZipArchiveDataProvider");
    if (!_initialized) throw Error::invalidOperation("The data provider is not initialized.");
}

Task<std::shared_ptr<void>> RemoteZipArchiveDataProvider::ReadAsync(std::string tag, DataType type,
                                                                    engine::CancelToken) {
    ThrowIfNotReady();
    if (!_reader) throw Error::invalidOperation("No data is loaded.");
    // The reader gets the provider's own token, not the caller's.
    return _reader->ReadAsync(std::move(tag), type, _disposal.token());
}

Task<FetchRequestResult> RemoteZipArchiveDataProvider::FetchAsync(engine::CancelToken token) {
    return FetchAsync(_options.DataUri, std::move(token));
}

Task<FetchRequestResult> RemoteZipArchiveDataProvider::FetchAsync(engine::Uri uri,
                                                                  engine::CancelToken token) {
    // The served tag goes along, so that the server can answer 304 when nothing has changed.
    return FetchAsync(std::move(uri), _dataInfo ? _dataInfo->ETag : std::nullopt, std::move(token));
}

Task<FetchRequestResult> RemoteZipArchiveDataProvider::FetchAsync(engine::Uri uri,
                                                                  std::optional<std::string> etag,
                                                                  engine::CancelToken token) {
    // Checked outside the coroutine, so these errors reach the caller at the call and not through
    // the task.
    ThrowIfNotReady();
    return FetchCore(shared_from_this(), std::move(uri), std::move(etag), std::move(token));
}

Task<FetchRequestResult> RemoteZipArchiveDataProvider::FetchCore(Self self, engine::Uri uri,
                                                                 std::optional<std::string> etag,
                                                                 engine::CancelToken token) {
    Options& options = self->_options;
    Logging::ILogger& logger = *options.Logger;
    const std::int32_t start = Now();
    // Either the caller or a dispose of the provider ends the download.
    const engine::CancelSource either = engine::CancelSource::linked({token, self->_disposal.token()});

    std::optional<std::string> cached;
    if (etag && !etag->empty()) {
        try {
            cached = options.FileCache->TryGetFile(self->GetKeyForEtag(*etag));
            if (!cached) {
                Log(logger, LogLevel::Trace, MissingCacheFile, {}, "Cache file is missing for ETag {ETag}",
                    etag);
            }
        } catch (const Error& error) {
            UnhandledException(logger, error);
        }
    }
    // The tag is sent just when its file is still there. Otherwise a 304 would leave nothing to
    // hand out.
    if (!cached) etag = std::nullopt;
    Log(logger, LogLevel::Information, FetchRequest, {}, "Fetching remote data for ETag {ETag}", etag);
    const Http::FileDownloadResult download = co_await Http::GetFileAsync(
        *options.HttpClient, uri, options.TempDirectory, etag, std::nullopt, either.token());

    Fetched fetched;
    FetchRequestResult& result = fetched.Result;
    result.StatusCode = download.StatusCode();
    if (download.IsSuccessStatusCode()) {
        result.File = download.EnsureFileAndSuccessStatusCode();
        // The pointer is null, but its deleter still runs when the last owner goes, that is, when
        // this fetch fails or its result is replaced or dropped. It has its own copy of the path,
        // so the later change of result.File to the cached copy can't make it delete that one. The
        // guard keeps errors inside, because a deleter must not throw.
        fetched.Leftover = std::shared_ptr<void>(nullptr, [file = result.File](void*) {
            engine::guarded("Deleting a download", [&] { files::remove(file); });
        });
        result.ETag = download.ETag;
        // An empty tag can't name a cached file, so it is taken as none.
        if (!result.ETag || result.ETag->empty()) {
            result.ETag = std::nullopt;
            Log(logger, LogLevel::Warning, NoETag, {}, "ETag header is not present in the response");
        }
        // Only what can be served takes the place of the copy that the next start opens.
        fetched.Archive = self->OpenArchive(result.File);
        if (fetched.Archive && result.ETag) {
            try {
                // Moved into the cache first and named in the index after that, so a failed store
                // leaves the index as it was. Such a failure is just logged: the archive is
                // already open, and Sync can serve it all the same.
                result.File = options.FileCache->Set(self->GetKeyForEtag(*result.ETag), result.File, true);
                self->WriteIndex(*result.ETag);
            } catch (const Error& error) {
                LogFileError(logger, CacheWriteError,
                             "Cache write error at {MethodName}: {Error} ({ExceptionType})", error,
                             "FetchAsync");
            }
        }
    } else if (download.StatusCode() == 304) {
        // No file means that no tag was sent, so a 304 has nothing to refer to.
        if (!cached) {
            throw Error::invalidOperation(
                "Server returned NotModified when there is no cached data for the ETag " + etag.value_or("") +
                ".");
        }
        result.File = *cached;
        result.ETag = etag;
    } else {
        // Throws for the remaining statuses, so the result of an earlier fetch stays in _fetched.
        download.EnsureSuccessStatusCode();
    }
    result.Duration = Since(start);
    result.Timestamp = engine::utcNow();
    Log(logger, LogLevel::Information, FetchCompleted, {}, "Fetch completed: ETag={ETag}, File={File}",
        result.ETag, result.File);
    // A copy, because `result` refers into `fetched`, which the next line moves away.
    const FetchRequestResult answer = result;
    // Stored before the event, so that a handler may call Sync itself.
    self->_fetched = std::move(fetched);
    self->FetchResultChanged.raise(answer);
    // A handler may have disposed the provider, and Sync would then throw.
    if (options.AutoSync && !self->_disposal.isCancelled()) self->Sync();
    co_return answer;
}

// True when the served archive has changed. The fetched result stays in place afterwards, so a
// second call finds the same tag and returns false.
bool RemoteZipArchiveDataProvider::Sync() {
    ThrowIfNotReady();
    if (!_fetched) return false;
    const FetchRequestResult& fetch = _fetched->Result;
    const std::optional<std::string> served = _dataInfo ? _dataInfo->ETag : std::nullopt;
    if (fetch.ETag == served) return false;
    Reader archive = _fetched->Archive;
    // A 304 brings no archive. Its tag can differ from the served one when the caller named it,
    // and then the cached file is opened now. The tag is set in this case, as a 304 is accepted
    // just for a tag that was sent.
    if (!archive && fetch.StatusCode == 304) archive = OpenCached(*fetch.ETag);
    if (!archive) return false;

    // An archive without a tag isn't kept, so the older copy stays for the next start.
    if (served && fetch.ETag) {
        // The tags differ here, so this can't remove the new copy. A failed removal doesn't stop
        // the change.
        engine::guarded("Removing the replaced archive",
                        [&] { _options.FileCache->Remove(GetKeyForEtag(*served)); });
    }
    Log(*_options.Logger, LogLevel::Information, SyncCompleted, {}, "Sync completed: ETag={ETag}",
        fetch.ETag);
    Serve(std::move(archive), {fetch.ETag, DataSourceTypes::Remote, fetch.StatusCode, fetch.Duration, {}});
    // Raised after Serve, so that handlers already read the new data.
    Changed.raise(*_dataInfo);
    return true;
}

void RemoteZipArchiveDataProvider::Dispose() {
    if (_disposal.isCancelled()) return;
    // Cancelled before the rest is taken apart, so that waits under way end and later calls are
    // refused. This also makes a second Dispose do nothing.
    _disposal.cancel();
    if (const Reader reader = std::exchange(_reader, nullptr)) reader->Dispose();
    // Dropping the result also releases the download's file, which its deleter removes.
    _fetched = std::nullopt;
    // The client ends with the provider, so it must not be shared with others who still need it.
    _options.HttpClient->dispose();
}

}  // namespace Kestrova::Data::Remote
