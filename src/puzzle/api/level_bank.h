#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/task.h"
#include "engine/base/type_info.h"

namespace engine {
class ZipArchive;
}
namespace Kestrova {
class IPlayer;
namespace Configuration {
class IConfiguration;
}
namespace Http {
class IHttpClientFactory;
}
namespace Logging {
class ILoggerFactory;
}
}  // namespace Kestrova

// A level bank keeps the levels of one collection, for each language, in numbered archives ("chunks") on a content
// server. It downloads the chunks around the player's level ahead of time. Some ship with the game, so that it can be
// played before anything was downloaded. Levels and chunks are numbered from 1.

namespace Kestrova::LevelBank {

// How the levels of a language are spread over its chunks.
struct LevelChunkParams {
    ENGINE_RECORD(LevelChunkParams)
    int LevelsPerChunk = 0;
    int LevelCount = 0;
    int LoopStartLevel = 0;  // after the last level the list goes on from here; 0 or less: it ends
};

// The level of the list that is played as number `levelNumber`. Numbers outside the list are errors.
int GetInnerLevelNumber(const LevelChunkParams& params, int levelNumber);
int GetChunkNumFromLevel(const LevelChunkParams& params, int level);
// None after the last chunk of a list that ends.
std::optional<int> GetNextChunkNum(const LevelChunkParams& params, int currentChunk);
// The level's chunk and those to have ready after it, in the order in which they are needed.
std::vector<int> GetNecessaryChunks(const LevelChunkParams& params, int level,
                                    int chunksPreloadInAdvanceCount);

class ILevelBank {
public:
    // Reads from an opened chunk, on a worker thread.
    template <class T>
    using ReadOperation = std::function<T(const engine::ZipArchive& chunk, const LevelChunkParams& params)>;

    virtual ~ILevelBank() = default;
    // Ends when the level can be read; an error when it can't. The chunks after it may still be on their way.
    virtual engine::Task<void> EnsureLevelIsUpToDate(std::string language, int level,
                                                     engine::CancelToken token) = 0;
    virtual bool HasDownloadedLevel(const std::string& language, int level) = 0;
    virtual bool ChunksDownloadInProgress() const = 0;
    // Runs the operation on the level's chunk. Nothing is downloaded for it. A damaged chunk is an error, and is
    // dropped, so that the next reader gets the one that ships with the game or a new download.
    template <class T>
    engine::Task<T> ReadChunkOperation(std::string language, int level, ReadOperation<T> operation,
                                       engine::CancelToken token = {}) {
        auto result = std::make_shared<std::optional<T>>();
        return Result(ReadChunk(
                          std::move(language), level,
                          [result, operation = std::move(operation)](const auto& chunk, const auto& params) {
                              result->emplace(operation(chunk, params));
                          },
                          std::move(token)),
                      result);
    }

protected:
    virtual engine::Task<void> ReadChunk(std::string language, int level, ReadOperation<void> operation,
                                         engine::CancelToken token) = 0;

private:
    template <class T>
    static engine::Task<T> Result(engine::Task<void> reading, std::shared_ptr<std::optional<T>> result) {
        co_await reading;
        co_return std::move(**result);
    }
};

// What a bank is made from.
struct LevelBankOptions {
    std::string Tag;  // names it in logs
    std::string BanksUrl;
    int Version = 0;  // of the content
    std::string RootCacheDirectory;
    // No two banks may share it: each removes from it what it doesn't need itself.
    std::string CacheDirectoryName;
    int ChunksPreloadInAdvanceCount = 0;
    bool AutoCleanUnusedChunks = false;
    // Whose levels are played in languages that ship without any; empty: each language has its own.
    std::string DefaultLanguage = {};
    // Of what ships with the game, by language. The hashes are the entity tags of the same files on the server.
    std::map<std::string, std::map<int, std::string>, std::less<>> EmbeddedChunksHashes;
    std::map<std::string, std::string, std::less<>> EmbeddedParamsHashes;
    std::map<std::string, LevelChunkParams, std::less<>> EmbeddedParamsObjects;
};

// The settings of a bank as they ship with the game, beside its chunks. The packer of the levels writes them.
struct LevelBankOptionsEditorAsset {
    struct ChunkHash {
        ENGINE_RECORD(ChunkHash)
        int Number = 0;
        std::string Hash;
    };
    struct ChunkParams : LevelChunkParams {
        ENGINE_RECORD_OF(ChunkParams, LevelChunkParams)
        std::string Hash;
    };
    struct LanguageCache {
        ENGINE_RECORD(LanguageCache)
        std::string Language;
        std::vector<ChunkHash> Chunks;
        ChunkParams Params;
    };

    ENGINE_RECORD(LevelBankOptionsEditorAsset)
    std::string _tag = "MainLevelBank";
    std::string _cdnFolder = "Banks";
    int _levelVersion = 1;
    std::string _cacheDirectoryName = "Banks";
    int _chunksPreloadInAdvance = 3;
    bool _autoCleanUnusedChunks = true;
    std::string _defaultLanguage;
    std::string _streamingAssetsFolderName = "banks";
    std::vector<LanguageCache> _cache;

    // An error when the address is empty, or a language or chunk stands twice.
    LevelBankOptions ToOptions(const std::string& contentAddress) const;
};

// Addresses and names of what a bank is made of.
std::string FormatServerUrl(std::string_view address);  // with a slash at the end, unless it is empty
std::string GetBanksBaseUrl(std::string_view serverUrl, std::string_view folderName);
std::string GetVersionedBanksUrl(std::string_view banksUrl, int version);
std::string GetChunkFileName(int chunk);
std::string GetChunkFileUrl(std::string_view versionedBanksUrl, std::string_view language, int chunk);

// Gives the chunks that ship with the game.
class IFallbackChunkProvider {
public:
    virtual ~IFallbackChunkProvider() = default;
    virtual engine::Task<std::string> GetFallbackArchive(std::string language, int chunk,
                                                         engine::CancelToken token) = 0;
};

// `folderName` is that of the shipped files.
std::shared_ptr<IFallbackChunkProvider> MakeShippedChunkProvider(std::string tag, std::string folderName);
// The options must have a tag, which becomes the name of the bank's HTTP client.
std::shared_ptr<ILevelBank> CreateLevelBank(LevelBankOptions options, Logging::ILoggerFactory& loggerFactory,
                                            Http::IHttpClientFactory& httpClientFactory,
                                            std::shared_ptr<IFallbackChunkProvider> fallback);
// A bank by the settings that ship as `assetName`, such as "banks/main.json", with its chunks.
std::shared_ptr<ILevelBank> CreateShippedLevelBank(const std::string& assetName,
                                                   const std::string& contentAddress,
                                                   Logging::ILoggerFactory& loggerFactory,
                                                   Http::IHttpClientFactory& httpClientFactory);

// Each player belongs to one of three groups, for whom the same levels are of different difficulty.
ENGINE_ENUM(LevelDiffGroup, int, A, B, C)

// "difficulties_a"
std::string GetConfigName(LevelDiffGroup group);

class ILevelDiffConfig {
public:
    virtual ~ILevelDiffConfig() = default;
    virtual LevelDiffGroup GetDiffGroup() const = 0;
};

// The player's own group, unless the configuration sends all of it to another one: by the prefix and the group's letter,
// such as "level_difficulties_a".
class LevelDiffConfig final : public ILevelDiffConfig {
public:
    LevelDiffConfig(const IPlayer& player, const Configuration::IConfiguration& config,
                    std::string configKeyPrefix)
        : _player(player), _config(config), _configKeyPrefix(std::move(configKeyPrefix)) {}
    LevelDiffGroup GetDiffGroup() const override;

private:
    const IPlayer& _player;
    const Configuration::IConfiguration& _config;
    std::string _configKeyPrefix;
};

}  // namespace Kestrova::LevelBank
