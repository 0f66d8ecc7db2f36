/*
 * Keeps the level archives around a player's level at hand and gives them to readers. A request
 * joins a running download that covers its level, or cancels it and starts another. A pass gets
 * the parameters, then the chunks, missing ones first; transient failures are retried in the
 * background. The current download is shared state with its own cancel token, and stays referenced
 * after it has ended. A request succeeds when the level's chunk is downloaded or embedded,
 * whatever the pass returned. Reading prefers the downloaded archive and turns to the embedded one
 * if that is missing or fails.
 */
#include "puzzle/bank/level_bank.h"

#include <algorithm>

#include "data/images/download_errors.h"
#include "engine/base/async.h"
#include "engine/files/files.h"
#include "engine/files/zip.h"

namespace Kestrova::LevelBank {

using Assets::DownloadFileException;
using engine::CancelToken;
using engine::Error;
using engine::Stopwatch;
using engine::Task;
using Http::HttpRequestPriority;
using Logging::LogLevel;

namespace {

// The first pass isn't counted, so a download makes up to 11 passes, with 10 waits of 10 seconds
// between them.
constexpr int RetryCount = 10;
constexpr int RetryDelaySeconds = 10;

// A function, so that the check can run inside the constructor's initializer list. It returns a
// reference into the options, which must outlive its use.
const std::string& RequireTag(const LevelBankOptions& options) {
    if (options.Tag.empty()) throw Error::argumentNull("Tag");
    return options.Tag;
}

std::shared_ptr<engine::HttpClient> MakeClient(const LevelBankOptions& options,
                                               Http::IHttpClientFactory& factory) {
    std::shared_ptr<engine::HttpClient> client = factory.CreateClient(options.Tag);
    // The version is part of the base address, so the relative paths of parameters and chunks
    // needn't name it. Both go through this client and share its timeout.
    client->baseAddress = engine::Uri::parse(GetVersionedBanksUrl(options.BanksUrl, options.Version));
    client->timeout = engine::TimeSpan::fromMinutes(20);
    return client;
}

// Judges a fetched archive before it counts as a chunk: one of the two entries is enough, and an
// archive with neither is refused by throwing.
void CheckChunk(const std::string& path) {
    const auto archive = engine::ZipArchive::open(path);
    if (!archive->find("difficulties_a.json") && !archive->find("meta.json")) {
        throw Error::invalidOperation("Invalid zip archive.");
    }
}

}  // namespace

// One update of the chunks around a level, until its last retry.
class LevelBankImpl::CurrentDownload {
public:
    CurrentDownload(ChunkParamsProvider& chunkParamsProvider, std::string language, int level,
                    int preloadCount)
        : _chunkParamsProvider(chunkParamsProvider),
          _language(std::move(language)),
          _level(level),
          _preloadCount(preloadCount) {}

    const std::string& Language() const { return _language; }
    CancelToken Token() const { return _cancel.token(); }
    bool IsValid() const { return !_isDisposed; }
    // Ends with the download.
    Task<void> Completion() const { return _completion.task(); }

    // Asks the server for the parameters once; retries keep to the same list.
    Task<std::vector<int>> GetChunkIds() {
        // The task is kept, not just its result, so a second caller that comes while the
        // parameters are loading waits for the same request.
        if (!_chunkIds) _chunkIds = LoadChunkIds();
        return _chunkIds;
    }
    // Whether it brings all that the level needs. Call it after the chunks are known.
    bool IsSameChunks(int level) const {
        // Reads the finished task and the parameters that it stored, hence the need to await
        // GetChunkIds first. A subset is enough: a download of chunks 3, 4 and 5 also serves a
        // level that needs 4 and 5.
        const std::vector<int>& own = _chunkIds.result();
        return std::ranges::all_of(GetNecessaryChunks(*_params, level, _preloadCount),
                                   [&](int chunk) { return std::ranges::find(own, chunk) != own.end(); });
    }
    HttpRequestPriority GetChunkPriority(int chunk) const {
        // Relies on the stored parameters, so GetChunkIds must have ended well before.
        const int current = GetChunkNumFromLevel(*_params, _level);
        if (chunk == current) return HttpRequestPriority::Foreground;
        // Without a following chunk the optional is empty and equals no number, so the remaining
        // chunks get Background.
        return chunk == GetNextChunkNum(*_params, current) ? HttpRequestPriority::Normal
                                                           : HttpRequestPriority::Background;
    }

    void CancelAndDispose() {
        // The first of CancelAndDispose and Dispose wins, and later calls do nothing. The flag is
        // set before the token is cancelled, so code that wakes up from the cancelling already
        // finds the download invalid.
        if (std::exchange(_isDisposed, true)) return;
        _cancel.cancel();
        _completion.trySetCancelled(Token());
    }
    void Dispose() {
        // Completes without an error even when the chunks couldn't be fetched. Those who wait on
        // Completion must look for the level themselves.
        if (!std::exchange(_isDisposed, true)) _completion.trySetResult();
    }

private:
    Task<std::vector<int>> LoadChunkIds() {
        // The parameters are stored before the task ends, so whoever has awaited the list may use
        // them.
        _params = co_await _chunkParamsProvider.DownloadChunkParams(_language, Token());
        co_return GetNecessaryChunks(*_params, _level, _preloadCount);
    }

    ChunkParamsProvider& _chunkParamsProvider;
    const std::string _language;
    const int _level, _preloadCount;
    engine::CancelSource _cancel;
    engine::CompletionSource<void> _completion;
    Task<std::vector<int>> _chunkIds;
    std::optional<LevelChunkParams> _params;
    bool _isDisposed = false;
};

// C++ initializes members in the order of their declaration, not of this list. The later ones use
// the options, logger, cache and client, so the declarations must keep to this order. An empty tag
// throws while the logger is being made.
LevelBankImpl::LevelBankImpl(LevelBankOptions options, Logging::ILoggerFactory& loggerFactory,
                             Http::IHttpClientFactory& httpClientFactory,
                             std::shared_ptr<IFallbackChunkProvider> fallback)
    : _options(std::move(options)),
      _logger(loggerFactory.CreateLogger(RequireTag(_options))),
      _fileCache(*_logger, _options.RootCacheDirectory, _options.CacheDirectoryName),
      _httpClient(MakeClient(_options, httpClientFactory)),
      _chunkParamsProvider(*_logger, _httpClient, _fileCache, _options),
      _fallbackChunkProvider(std::move(fallback)) {}

bool LevelBankImpl::ChunksDownloadInProgress() const {
    // An ended download stays in the member, so a pointer that isn't null doesn't yet mean that
    // one is running. Waiting for a retry counts as running.
    return _currentDownload && _currentDownload->IsValid();
}

// Swaps in the default language when there are no embedded parameters for the one asked for: with
// en and de embedded and en as default, fr plays en. Without a default the language stays as it
// is. The result refers to the argument or to the options, so the argument must outlive it.
const std::string& LevelBankImpl::PlayedLanguage(const std::string& language) const {
    const bool hasLevels =
        _options.DefaultLanguage.empty() || _options.EmbeddedParamsObjects.contains(language);
    return hasLevels ? language : _options.DefaultLanguage;
}

Task<void> LevelBankImpl::EnsureLevelIsUpToDate(std::string language, int level, CancelToken token) {
    // Holds the bank across the waits below, during which the caller may let go of it.
    const auto self = shared_from_this();
    language = PlayedLanguage(language);
    const auto log = [&](LogLevel logLevel, const char* text) {
        Log(*_logger, logLevel, {}, "{method}: language={language}, level={level}. {text}",
            "EnsureLevelIsUpToDate", language, level, text);
    };
    // The local copy keeps this download alive while another call may replace the member during a
    // wait.
    if (const std::shared_ptr<CurrentDownload> download = _currentDownload; download && download->IsValid()) {
        if (download->Language() == language) {
            bool isSame = false;
            try {
                co_await download->GetChunkIds();
                isSame = download->IsSameChunks(level);
            } catch (...) {
                // A failed list leaves isSame false, so a download that is still valid is replaced
                // by a new one below.
                Log(*_logger, LogLevel::Error, Error::current(), "Unable to get chunks");
            }
            // Asked again after the wait, because the download may have ended or been cancelled by
            // another call meanwhile. In that case this call starts nothing and judges by what is
            // there.
            const bool isEnded = !download->IsValid();
            if (isEnded) {
                log(LogLevel::Warning, "Current downloading became invalid while checking. Exiting.");
            } else if (isSame) {
                log(LogLevel::Information, "Current downloading is for same config. Exiting.");
                // Completion comes after the last retry, so a call that joins can wait longer than
                // the one that began the download, which returns after the first pass. The
                // caller's token applies to this wait; the download has its own.
                co_await engine::withCancellation(download->Completion(), token);
            }
            if (isEnded || isSame) {
                if (!HasDownloadedLevel(language, level))
                    throw Error::invalidOperation("The UpdateChunk failed.");
                co_return;
            }
            log(LogLevel::Trace, "Current downloading is for different chunks. Will start new.");
        } else {
            log(LogLevel::Trace, "Current downloading is for different language. Will start new.");
        }
        // Still the same download here, since replacing it would have made it invalid. It is
        // stopped even if the check below then finds the chunks present and starts nothing.
        CancelCurrentDownload();
    }
    // The first call always asks the server whether the chunks are still the same.
    if (std::exchange(_initialized, true)) {
        if (IsNecessaryChunksLoaded(language, level)) {
            log(LogLevel::Information, "Already up-to-date. Exiting.");
            co_return;
        }
        log(LogLevel::Trace, "Missed some chunks. Will start new download.");
    }
    // The token ends the caller's wait. It isn't handed to UpdateChunks, whose download is stopped
    // through CancelCurrentDownload.
    co_await engine::withCancellation(UpdateChunks(language, level), token);
    token.throwIfCancelled();
    // Judges by the level's own chunk: a failed preload doesn't matter, nor does a failed update
    // when the chunk was there before or is embedded.
    if (!HasDownloadedLevel(language, level)) throw Error::invalidOperation("The UpdateChunk failed.");
}

void LevelBankImpl::CancelCurrentDownload() {
    // The member is emptied first, so code that runs during the cancelling finds no current
    // download.
    if (const auto download = std::exchange(_currentDownload, nullptr)) download->CancelAndDispose();
}

// Ends after the first pass; retries go on behind it.
Task<void> LevelBankImpl::UpdateChunks(std::string language, int level) {
    const auto self = shared_from_this();
    Log(*_logger, LogLevel::Information, {}, "UpdateChunks level={level}, language={language}", level,
        language);
    CancelCurrentDownload();
    const auto download = std::make_shared<CurrentDownload>(_chunkParamsProvider, language, level,
                                                            _options.ChunksPreloadInAdvanceCount);
    // Set before the first wait, so that calls coming in meanwhile can find this download and join
    // it.
    _currentDownload = download;
    const UpdateChunkCacheResult result = co_await UpdateChunksCache(download);
    const bool isTransient =
        result == UpdateChunkCacheResult::FailedNoInternet || result == UpdateChunkCacheResult::Failed;
    // While retries go on the download stays valid and can be joined. A cancelled one must not
    // start them; it has been disposed already, so Dispose then does nothing.
    if (isTransient && !download->Token().isCancelled()) {
        RetryLoadChunksAsync(download).forget();
    } else {
        download->Dispose();
    }
}

// Nobody awaits this task, so errors are dealt with here instead of going up.
Task<void> LevelBankImpl::RetryLoadChunksAsync(std::shared_ptr<CurrentDownload> download) {
    const auto self = shared_from_this();
    try {
        for (int i = 0; i < RetryCount; ++i) {
            // Waits first, as the pass before has just failed. Cancelling the download's token
            // ends the wait with an error, which the handler below passes over in silence.
            co_await engine::delay(engine::TimeSpan::fromSeconds(RetryDelaySeconds), download->Token());
            const UpdateChunkCacheResult result = co_await UpdateChunksCache(download);
            // Success, cancelling and answers that a retry won't mend all end the loop.
            if (result != UpdateChunkCacheResult::FailedNoInternet &&
                result != UpdateChunkCacheResult::Failed)
                break;
        }
    } catch (const Error& error) {
        if (!error.isCancelled()) Log(*_logger, LogLevel::Error, error, "Unhandled exception.");
    }
    // Runs after success, failure and cancelling alike; without it those who joined would wait on
    // Completion without end.
    download->Dispose();
}

// One pass, with its errors turned into results, so that the callers can decide on a retry by the
// value alone.
Task<LevelBankImpl::UpdateChunkCacheResult> LevelBankImpl::UpdateChunksCache(
    std::shared_ptr<CurrentDownload> download) {
    const Stopwatch watch = Stopwatch::started();
    UpdateChunkCacheResult result = UpdateChunkCacheResult::Failed;
    try {
        result = co_await LoadChunksAsync(download);
    } catch (const Error& error) {
        if (error.isCancelled()) co_return UpdateChunkCacheResult::Cancelled;
        Log(*_logger, LogLevel::Error, error, "Unhandled exception.");
        co_return UpdateChunkCacheResult::Failed;
    }
    if (result == UpdateChunkCacheResult::Succeed) {
        Log(*_logger, LogLevel::Information, {}, "Updating succeed in {executionTime}", watch.elapsed());
    } else {
        Log(*_logger, LogLevel::Warning, {}, "Updating failed {result} in {executionTime}",
            static_cast<int>(result), watch.elapsed());
    }
    co_return result;
}

Task<LevelBankImpl::UpdateChunkCacheResult> LevelBankImpl::LoadChunksAsync(
    std::shared_ptr<CurrentDownload> download) {
    // The first pass loads the parameters here; retries get the list that is already known.
    const std::vector<int> chunks = co_await download->GetChunkIds();
    const std::string& language = download->Language();
    std::vector<int> missingFirst;
    // Goes over the list twice, first for chunks that can't be played yet, then for those that may
    // just be outdated. With 3, 4 and 5 needed and 3 present the order is 4, 5, 3. Within each
    // group the list's order stays.
    for (const bool isPresent : {false, true}) {
        for (const int chunk : chunks) {
            if (IsChunkDownloadedOrEmbedded(language, chunk) == isPresent) missingFirst.push_back(chunk);
        }
    }
    for (const int chunk : missingFirst) {
        const UpdateChunkCacheResult result =
            co_await LoadChunk(language, chunk, download->GetChunkPriority(chunk), download->Token());
        // The first failure ends the pass and leaves the remaining chunks untried. A retry sorts
        // anew, so chunks fetched by then move behind the missing ones.
        if (result != UpdateChunkCacheResult::Succeed) co_return result;
    }
    // Comes after the last chunk has succeeded, so a failed pass removes no older files that may
    // still be needed.
    if (_options.AutoCleanUnusedChunks) DeleteUnusedFiles(*download, chunks);
    co_return UpdateChunkCacheResult::Succeed;
}

void LevelBankImpl::DeleteUnusedFiles(const CurrentDownload& download, const std::vector<int>& chunks) {
    _fileCache.DeleteWhen([&](const LocalFileEntry& file) {
        // Files of another version or language go first, their params.json included; what remains
        // is compared by name alone.
        if (file.Key.Version != _options.Version || file.Key.Lang != download.Language()) return true;
        // The parameters of the current language must stay, because GetCachedChunkParams reads
        // them without the network. Other names stay only if they belong to a chunk on the list.
        return file.Key.Name != "params.json" && std::ranges::none_of(chunks, [&](int chunk) {
                   return file.Key.Name == GetChunkFileName(chunk);
               });
    });
}

Task<LevelBankImpl::UpdateChunkCacheResult> LevelBankImpl::LoadChunk(std::string language, int chunk,
                                                                     HttpRequestPriority priority,
                                                                     CancelToken token) {
    const LocalFileCacheKey key = GetChunkFile(language, chunk);
    const Stopwatch watch = Stopwatch::started();
    // Empty means that no such chunk is embedded, and is passed on as no hash at all.
    const std::string hash = EmbeddedChunkHash(language, chunk);
    try {
        const auto result = co_await _fileCache.DownloadFileAsync(
            key, hash.empty() ? std::nullopt : std::optional(hash), _httpClient,
            GetChunkFileUrl("", language, chunk), priority, CheckChunk, token);
        Log(*_logger, LogLevel::Information, {},
            "Chunk {chunkFileKey} was fetched successfully with result {result}. Time elapsed = "
            "{elapsedTime}.",
            key.ToString(), engine::enumName(result), watch.elapsed());
        co_return UpdateChunkCacheResult::Succeed;
    } catch (const Error& error) {
        const auto download = DownloadFileException::From(error);
        // Tested before the kinds of download error, so a cancelled request is reported as such
        // and isn't retried.
        if (error.isCancelled()) {
            Log(*_logger, LogLevel::Information, {},
                "Cancelled {chunkFileKey}. Time elapsed = {elapsedTime}. Message: {message}", key.ToString(),
                watch.elapsed(), error.message());
            co_return UpdateChunkCacheResult::Cancelled;
        }
        if (download && download->IsNoInternetException()) {
            Log(*_logger, LogLevel::Information, {},
                "No internet {chunkFileKey}. Time elapsed = {elapsedTime}. Message: {message}",
                key.ToString(), watch.elapsed(), error.message());
            // Counts as transient: the same request may succeed once the connection is back.
            co_return UpdateChunkCacheResult::FailedNoInternet;
        }
        if (download && download->IsForbidden()) {
            Log(*_logger, LogLevel::Information, {},
                "Forbidden. {chunkFileKey}. Time elapsed = {elapsedTime}. Message: {message}", key.ToString(),
                watch.elapsed(), error.message());
            // Asking again in 10 seconds would hardly change a refusal, so this result and that of
            // a missing file stop the retries.
            co_return UpdateChunkCacheResult::FailedDoNotRetry;
        }
        if (download && download->IsNotFound()) {
            Log(*_logger, LogLevel::Error, error, "Not found. {chunkFileKey}. Time elapsed = {elapsedTime}.",
                key.ToString(), watch.elapsed());
            co_return UpdateChunkCacheResult::FailedDoNotRetry;
        }
        Log(*_logger, LogLevel::Error, error,
            "Unable to download {chunkFileKey}. Time elapsed = {elapsedTime}.", key.ToString(),
            watch.elapsed());
        // An unknown cause, such as an archive that CheckChunk refuses, is retried like a lost
        // connection.
        co_return UpdateChunkCacheResult::Failed;
    }
}

// Works without the network and covers the preloaded chunks too, which makes it stricter than
// HasDownloadedLevel. Throws when the language has no parameters.
bool LevelBankImpl::IsNecessaryChunksLoaded(const std::string& language, int level) {
    return std::ranges::all_of(GetNecessaryChunks(_chunkParamsProvider.GetCachedChunkParams(language), level,
                                                  _options.ChunksPreloadInAdvanceCount),
                               [&](int chunk) { return IsChunkDownloadedOrEmbedded(language, chunk); });
}

// Also true for an embedded chunk, despite the name. It maps the language as ReadChunk does, so
// both look at the same chunk.
bool LevelBankImpl::HasDownloadedLevel(const std::string& playersLanguage, int level) {
    const std::string& language = PlayedLanguage(playersLanguage);
    return IsChunkDownloadedOrEmbedded(
        language, GetChunkNumFromLevel(_chunkParamsProvider.GetCachedChunkParams(language), level));
}

bool LevelBankImpl::IsChunkDownloadedOrEmbedded(const std::string& language, int chunk) const {
    // An embedded chunk is known by its hash; its archive isn't opened here.
    return _fileCache.TryGet(GetChunkFile(language, chunk)) || !EmbeddedChunkHash(language, chunk).empty();
}

// An unknown language and an unknown chunk both give an empty text, which the callers take as not
// embedded.
std::string LevelBankImpl::EmbeddedChunkHash(const std::string& language, int chunk) const {
    const auto chunks = _options.EmbeddedChunksHashes.find(language);
    if (chunks == _options.EmbeddedChunksHashes.end()) return {};
    const auto hash = chunks->second.find(chunk);
    return hash == chunks->second.end() ? std::string() : hash->second;
}

// The operation runs on the pool, and it may run twice: once on the downloaded archive and, if
// that fails, again on the embedded one. It must therefore cope with starting over after a partial
// run.
Task<void> LevelBankImpl::ReadChunk(std::string language, int level, ReadOperation<void> operation,
                                    CancelToken token) {
    const auto self = shared_from_this();
    language = PlayedLanguage(language);
    // Read once, so the chunk number and the parameters given to the operation belong together
    // even if a download brings new ones meanwhile.
    const LevelChunkParams params = _chunkParamsProvider.GetCachedChunkParams(language);
    const int chunk = GetChunkNumFromLevel(params, level);
    const LocalFileCacheKey key = GetChunkFile(language, chunk);

    if (const LocalFileEntry* file = _fileCache.TryGet(key)) {
        // Copied because the cache's entry may be gone after the wait, and needed below to tell
        // whether the file is still the same.
        const std::string path = file->FilePath;
        std::optional<Error> failure;
        try {
            co_await engine::runOnPool(
                [operation, params, path] { operation(*engine::ZipArchive::open(path), params); }, token);
            co_return;
        } catch (...) {
            // An error of the operation itself counts as a bad file too. It is kept for later
            // because C++ allows no co_await inside a handler, and the embedded archive has to be
            // awaited.
            failure = Error::current();
        }
        // Cancelling says nothing about the file, so it stays in the cache.
        if (failure->isCancelled()) throw *failure;
        // Another reader may have dropped it, or a download replaced it.
        const LocalFileEntry* current = _fileCache.TryGet(key);
        // Deletes only the file that failed. Without comparing the paths, a newer download under
        // the same key would be lost.
        if (current && current->FilePath == path) _fileCache.Delete(key);
        // With nothing embedded to turn to, the caller gets the original error.
        if (EmbeddedChunkHash(language, chunk).empty()) throw *failure;
        Log(*_logger, LogLevel::Error, *failure, "{chunkFileKey} can't be read. The shipped one is.",
            key.ToString());
    }
    // Throws when no file was cached. After a failed read the hash is known to be there, so that
    // path goes through.
    if (EmbeddedChunkHash(language, chunk).empty()) {
        throw Error::invalidOperation(_options.Tag +
                                      ". There is neither downloaded level nor fallback for a level " +
                                      std::to_string(level));
    }
    // Reached only for a chunk with an embedded hash, so the provider isn't asked for others.
    std::string bytes = co_await _fallbackChunkProvider->GetFallbackArchive(language, chunk, token);
    // The bytes are moved into the lambda and from there into the archive, which spares copies.
    // That is why the lambda is mutable and can be run just once.
    co_await engine::runOnPool(
        [operation, params, bytes = std::move(bytes)]() mutable {
            operation(*engine::ZipArchive::fromBytes(std::move(bytes)), params);
        },
        token);
}

std::shared_ptr<ILevelBank> CreateLevelBank(LevelBankOptions options, Logging::ILoggerFactory& loggerFactory,
                                            Http::IHttpClientFactory& httpClientFactory,
                                            std::shared_ptr<IFallbackChunkProvider> fallback) {
    // The bank must be owned by a shared_ptr, since its asynchronous methods call
    // shared_from_this, which throws otherwise.
    return std::make_shared<LevelBankImpl>(std::move(options), loggerFactory, httpClientFactory,
                                           std::move(fallback));
}

}  // namespace Kestrova::LevelBank
