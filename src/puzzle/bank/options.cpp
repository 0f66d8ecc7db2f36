/*
 * Turns the shipped settings asset into options for a level bank, builds the addresses and names
 * of chunks, and settles which difficulty group a player gets. CreateShippedLevelBank ties the
 * first parts together: it parses the asset, converts it with ToOptions and adds a provider that
 * reads chunks from the game's own files. The same path builder serves the server and the shipped
 * folder, so both need the same layout below their root. The group helpers stand apart and connect
 * a group to the name of its rules file.
 */
#include "data/api/configuration.h"
#include "engine/base/async.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "player/api/player_interfaces.h"
#include "puzzle/api/level_bank.h"

namespace Kestrova::LevelBank {

using engine::Error;
using engine::ErrorKind;

ENGINE_DESCRIBE(LevelBankOptionsEditorAsset::ChunkHash) {
    FIELD(Number);
    FIELD(Hash);
}
ENGINE_DESCRIBE(LevelBankOptionsEditorAsset::ChunkParams) {
    FIELD(Hash);
}
ENGINE_DESCRIBE(LevelBankOptionsEditorAsset::LanguageCache) {
    FIELD(Language);
    FIELD(Chunks);
    FIELD(Params);
}
ENGINE_DESCRIBE(LevelBankOptionsEditorAsset) {
    FIELD(_tag);
    FIELD(_cdnFolder);
    FIELD(_levelVersion);
    FIELD(_cacheDirectoryName);
    FIELD(_chunksPreloadInAdvance);
    FIELD(_autoCleanUnusedChunks);
    FIELD(_defaultLanguage);
    FIELD(_streamingAssetsFolderName);
    FIELD(_cache);
}

// The values are matched to the fields of LevelBankOptions by position, so a change of order there
// must be repeated here; several neighbours are strings and would swap without a compile error.
// The three empty maps at the end are filled from _cache below.
LevelBankOptions LevelBankOptionsEditorAsset::ToOptions(const std::string& contentAddress) const {
    if (contentAddress.empty()) throw Error::argument("assetUrl", "Value cannot be null or empty.");
    LevelBankOptions options{_tag,
                             GetBanksBaseUrl(contentAddress, _cdnFolder),
                             _levelVersion,
                             engine::Paths::current().persistent,
                             _cacheDirectoryName,
                             _chunksPreloadInAdvance,
                             _autoCleanUnusedChunks,
                             _defaultLanguage,
                             {},
                             {},
                             {}};
    // emplace leaves the first value in place when the key exists, so a language or chunk number
    // listed twice would otherwise go unnoticed.
    const auto add = [](auto& map, const auto& key, auto value) {
        if (!map.emplace(key, std::move(value)).second) throw Error(ErrorKind::DuplicateKey);
    };
    for (const LanguageCache& language : _cache) {
        std::map<int, std::string> hashes;
        for (const ChunkHash& chunk : language.Chunks) add(hashes, chunk.Number, chunk.Hash);
        add(options.EmbeddedChunksHashes, language.Language, std::move(hashes));
        // The hash is stored in its own map because the cast below copies just the
        // LevelChunkParams part of the object.
        add(options.EmbeddedParamsHashes, language.Language, language.Params.Hash);
        add(options.EmbeddedParamsObjects, language.Language,
            static_cast<const LevelChunkParams&>(language.Params));
    }
    return options;
}

// An empty address stays empty, so what is appended to it remains a relative path and doesn't
// start with a slash. "a/b" becomes "a/b/", and "a/b/" is left as it is.
std::string FormatServerUrl(std::string_view address) {
    std::string url(address);
    if (!url.empty() && !url.ends_with('/')) url += '/';
    return url;
}

std::string GetBanksBaseUrl(std::string_view serverUrl, std::string_view folderName) {
    return FormatServerUrl(serverUrl).append(folderName);
}

// "banks" with version 7 gives "banks/v7/", with or without a slash after "banks".
std::string GetVersionedBanksUrl(std::string_view banksUrl, int version) {
    return FormatServerUrl(banksUrl) + "v" + std::to_string(version) + "/";
}

// The name is also part of the key under which the bank looks up a cached file, so changing it
// makes the files already downloaded unreachable.
std::string GetChunkFileName(int chunk) {
    return "chunk_" + std::to_string(chunk) + ".zip";
}

// "banks/v7/", "en" and 3 give "banks/v7/en/chunk_3.zip". ShippedChunkProvider passes a folder
// name in place of the address.
std::string GetChunkFileUrl(std::string_view versionedBanksUrl, std::string_view language, int chunk) {
    return FormatServerUrl(versionedBanksUrl).append(language) + "/" + GetChunkFileName(chunk);
}

namespace {

class ShippedChunkProvider final : public IFallbackChunkProvider {
public:
    ShippedChunkProvider(std::string tag, std::string folderName)
        : _tag(std::move(tag)), _folderName(std::move(folderName)) {}

    engine::Task<std::string> GetFallbackArchive(std::string language, int chunk,
                                                 engine::CancelToken token) override {
        return Read(_tag, GetChunkFileUrl(_folderName, language, chunk), std::move(language),
                    std::move(token));
    }

private:
    // Being static and taking its strings by value, the coroutine doesn't touch the provider,
    // which may be destroyed while the read is still running. The file is read on the pool to keep
    // the calling thread free.
    static engine::Task<std::string> Read(std::string tag, std::string name, std::string language,
                                          engine::CancelToken token) {
        try {
            co_return co_await engine::runOnPool(
                [paths = engine::Paths::current(), name] { return paths.readShipped(name); }, token);
        } catch (const Error& error) {
            // Cancellation is passed on unwrapped so that callers can tell it from a missing or
            // unreadable archive.
            if (error.isCancelled()) throw;
            throw Error::invalidOperation(
                "[" + tag + "] Unable to get fallback archive for lang=" + language + ". " + error.message())
                .withInner(error);
        }
    }

    std::string _tag, _folderName;
};

}  // namespace

std::shared_ptr<IFallbackChunkProvider> MakeShippedChunkProvider(std::string tag, std::string folderName) {
    return std::make_shared<ShippedChunkProvider>(std::move(tag), std::move(folderName));
}

// The asset is read on the calling thread, before the bank exists, and an unreadable asset or an
// empty contentAddress ends in an exception.
std::shared_ptr<ILevelBank> CreateShippedLevelBank(const std::string& assetName,
                                                   const std::string& contentAddress,
                                                   Logging::ILoggerFactory& loggerFactory,
                                                   Http::IHttpClientFactory& httpClientFactory) {
    const auto asset =
        engine::fromJson<LevelBankOptionsEditorAsset>(engine::Paths::current().readShipped(assetName));
    return CreateLevelBank(asset.ToOptions(contentAddress), loggerFactory, httpClientFactory,
                           MakeShippedChunkProvider(asset._tag, asset._streamingAssetsFolderName));
}

// The names come without an extension: GetDiffConfig adds ".json", and GetDiffGroup compares them
// with configured values. Values other than B and C share the file of group A.
std::string GetConfigName(LevelDiffGroup group) {
    switch (group) {
        case LevelDiffGroup::B:
            return "difficulties_b";
        case LevelDiffGroup::C:
            return "difficulties_c";
        default:
            return "difficulties_a";
    }
}

// The player's letter selects a configuration key, and the value found there may send the group
// elsewhere. For a player in B the key ends in "b"; a value of "C" or "difficulties_c", in either
// case of letters, gives C, while an empty or unknown value leaves B.
LevelDiffGroup LevelDiffConfig::GetDiffGroup() const {
    const std::optional<LevelDiffGroup> own = [&]() -> std::optional<LevelDiffGroup> {
        const std::string& letter = _player.DiffGroup();
        if (letter == "A") return LevelDiffGroup::A;
        if (letter == "B") return LevelDiffGroup::B;
        if (letter == "C") return LevelDiffGroup::C;
        return std::nullopt;
    }();
    // Without a letter A, B or C, matched in upper case, the player gets A and the configuration
    // isn't consulted.
    if (!own) return LevelDiffGroup::A;
    const std::string chosen =
        _config.GetString(_configKeyPrefix + engine::toLowerInvariant(engine::enumName(*own)));
    for (const LevelDiffGroup group : {LevelDiffGroup::A, LevelDiffGroup::B, LevelDiffGroup::C}) {
        if (engine::equalsIgnoreCase(chosen, GetConfigName(group)) ||
            engine::equalsIgnoreCase(chosen, engine::enumName(group))) {
            return group;
        }
    }
    return *own;
}

}  // namespace Kestrova::LevelBank
