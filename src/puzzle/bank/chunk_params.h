#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "puzzle/api/level_bank.h"
#include "puzzle/bank/local_file_cache.h"

namespace Kestrova::LevelBank {

// One language's entry in the server's "params.json".
struct LevelsChunksParamsDto {
    ENGINE_RECORD(LevelsChunksParamsDto)
    std::string lang;  // "default" serves every language
    int lpc = 0, count = 0, lf = 0;
};

// The text is one entry, which serves every language, or a list of them. What can't be used is an error.
LevelChunkParams DeserializeChunkParams(std::string_view language, std::string_view json);

// Knows the parameters of one language at a time: the downloaded ones, else those that ship with the game.
class ChunkParamsProvider {
public:
    ChunkParamsProvider(Logging::ILogger& logger, std::shared_ptr<engine::HttpClient> client,
                        LocalFileCache& fileCache, const LevelBankOptions& options)
        : _logger(logger), _client(std::move(client)), _fileCache(fileCache), _options(options) {}

    // Without the network. An error of the kind KeyNotFound when the language has none.
    LevelChunkParams GetCachedChunkParams(const std::string& language);
    // Asks the server first. Its failure is only logged.
    engine::Task<LevelChunkParams> DownloadChunkParams(std::string language, engine::CancelToken token);

private:
    LocalFileCacheKey GetChunkParamsFile(const std::string& language) const {
        return {"params.json", language, _options.Version};
    }

    Logging::ILogger& _logger;
    std::shared_ptr<engine::HttpClient> _client;
    LocalFileCache& _fileCache;
    const LevelBankOptions& _options;
    std::optional<LevelChunkParams> _cachedParams;
    std::string _cachedLanguage;
};

}  // namespace Kestrova::LevelBank
