/*
 * Declares a bank that keeps level chunks of each language as files, downloads newer ones and can
 * fall back on the chunks that ship with the game. EnsureLevelIsUpToDate brings the files up to
 * date, and ReadChunk runs an operation on their contents. The private download methods share
 * _currentDownload, while _fileCache keeps the index of what has been fetched.
 */
#pragma once

#include "puzzle/bank/chunk_params.h"

namespace Kestrova::LevelBank {

// Works on the main thread; only files are read elsewhere. At most one download runs. Who asks for levels that it brings
// waits for it, anybody else's request replaces it.
class LevelBankImpl final : public ILevelBank, public std::enable_shared_from_this<LevelBankImpl> {
public:
    LevelBankImpl(LevelBankOptions options, Logging::ILoggerFactory& loggerFactory,
                  Http::IHttpClientFactory& httpClientFactory,
                  std::shared_ptr<IFallbackChunkProvider> fallback);

    engine::Task<void> EnsureLevelIsUpToDate(std::string language, int level,
                                             engine::CancelToken token) override;
    bool HasDownloadedLevel(const std::string& language, int level) override;
    bool ChunksDownloadInProgress() const override;

protected:
    engine::Task<void> ReadChunk(std::string language, int level, ReadOperation<void> operation,
                                 engine::CancelToken token) override;

private:
    // An incomplete type is enough here, since the class is held by shared_ptr or passed by
    // reference. The coroutines below take the pointer by value, so a download stays alive for
    // them even after _currentDownload points elsewhere.
    class CurrentDownload;
    // Only `FailedNoInternet` and `Failed` are worth another try.
    enum class UpdateChunkCacheResult { Succeed, Cancelled, FailedNoInternet, Failed, FailedDoNotRetry };

    void CancelCurrentDownload();
    engine::Task<void> UpdateChunks(std::string language, int level);
    engine::Task<void> RetryLoadChunksAsync(std::shared_ptr<CurrentDownload> download);
    engine::Task<UpdateChunkCacheResult> UpdateChunksCache(std::shared_ptr<CurrentDownload> download);
    engine::Task<UpdateChunkCacheResult> LoadChunksAsync(std::shared_ptr<CurrentDownload> download);
    engine::Task<UpdateChunkCacheResult> LoadChunk(std::string language, int chunk,
                                                   Http::HttpRequestPriority priority,
                                                   engine::CancelToken token);
    void DeleteUnusedFiles(const CurrentDownload& download, const std::vector<int>& chunks);

    const std::string& PlayedLanguage(const std::string& language) const;
    bool IsNecessaryChunksLoaded(const std::string& language, int level);
    bool IsChunkDownloadedOrEmbedded(const std::string& language, int chunk) const;
    // Empty when the chunk doesn't ship with the game.
    std::string EmbeddedChunkHash(const std::string& language, int chunk) const;
    // The version is part of the key, so files of another level version are separate entries. With
    // version 7, chunk 3 of "en" gives {"chunk_3.zip", "en", 7}.
    LocalFileCacheKey GetChunkFile(const std::string& language, int chunk) const {
        return {GetChunkFileName(chunk), language, _options.Version};
    }

    const LevelBankOptions _options;
    // Keep this above _fileCache: a LocalFileCache stores a reference to its logger and may log in
    // its constructor, and members are destroyed in reverse order.
    std::unique_ptr<Logging::ILogger> _logger;
    LocalFileCache _fileCache;
    std::shared_ptr<engine::HttpClient> _httpClient;
    ChunkParamsProvider _chunkParamsProvider;
    std::shared_ptr<IFallbackChunkProvider> _fallbackChunkProvider;
    bool _initialized = false;
    std::shared_ptr<CurrentDownload> _currentDownload;
};

}  // namespace Kestrova::LevelBank
