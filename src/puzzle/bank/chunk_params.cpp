/*
 * Turns level numbers into chunk numbers and finds the parameters this takes for a language. The
 * arithmetic maps a level past the end of the list back into its loop and counts chunks from 1.
 * The provider reads the downloaded params.json, else the embedded parameters, and remembers the
 * last answer in a single slot. A download empties that slot and then goes through the same
 * reading path, so a failed one ends with the values known before.
 */
#include "puzzle/bank/chunk_params.h"

#include <algorithm>

#include "data/images/download_errors.h"
#include "engine/base/clock.h"
#include "engine/base/record.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"

namespace Kestrova::LevelBank {

using engine::Error;
using engine::ErrorKind;
using Logging::LogLevel;

ENGINE_DESCRIBE(LevelChunkParams) {
    FIELD(LevelsPerChunk);
    FIELD(LevelCount);
    FIELD(LoopStartLevel);
}
ENGINE_DESCRIBE(LevelsChunksParamsDto) {
    FIELD(lang);
    FIELD(lpc);
    FIELD(count);
    FIELD(lf);
}

// Maps a level that may lie past the end onto one that exists. The checks come first because the
// callers divide by these values too; a loop start of zero or less is allowed and means that the
// list doesn't loop.
int GetInnerLevelNumber(const LevelChunkParams& params, int levelNumber) {
    const int count = params.LevelCount, loopStart = params.LoopStartLevel;
    if (levelNumber <= 0) throw Error::outOfRange("levelNumber");
    if (count <= 0) throw Error::outOfRange("chunkParams.LevelCount");
    if (loopStart >= count) throw Error::outOfRange("chunkParams.LoopStartLevel");
    if (params.LevelsPerChunk <= 0) throw Error::outOfRange("chunkParams.LevelsPerChunk");
    if (levelNumber <= count) return levelNumber;
    // The loop runs from loopStart to count, both included, hence the + 1. With 100 levels and a
    // loop start of 41 the period is 60: level 101 gives 41 + 60 % 60 = 41, and level 160 gives 41
    // + 119 % 60 = 100.
    if (loopStart > 0) return loopStart + (levelNumber - loopStart) % (count - loopStart + 1);
    throw Error::invalidOperation("Unable to calculate inner level for a non-looping list: " +
                                  std::to_string(levelNumber));
}

int GetChunkNumFromLevel(const LevelChunkParams& params, int level) {
    // Levels and chunks both count from 1, so the level is shifted down before the division and
    // the chunk up after it. With 20 levels per chunk, level 20 is in chunk 1 and level 21 in
    // chunk 2.
    return (GetInnerLevelNumber(params, level) - 1) / params.LevelsPerChunk + 1;
}

// The division rounds down: 50 levels in chunks of 20 give 2, so chunk 2 is followed by the loop's
// first chunk, or by none without a loop. LevelsPerChunk must have been checked before, as it is
// not here.
std::optional<int> GetNextChunkNum(const LevelChunkParams& params, int currentChunk) {
    // A last chunk that isn't full is fetched only with its own levels.
    if (currentChunk + 1 <= params.LevelCount / params.LevelsPerChunk) return currentChunk + 1;
    if (params.LoopStartLevel <= 0) return std::nullopt;
    return GetChunkNumFromLevel(params, params.LoopStartLevel);
}

// The level's own chunk comes first, then as many steps forward as asked for.
std::vector<int> GetNecessaryChunks(const LevelChunkParams& params, int level,
                                    int chunksPreloadInAdvanceCount) {
    std::vector<int> chunks;
    std::optional<int> chunk = GetChunkNumFromLevel(params, level);
    for (int i = 0; chunk && i <= chunksPreloadInAdvanceCount; ++i) {
        // A short loop comes back to chunks already listed. They are left out but still use up a
        // step: two full chunks that loop from level 1, with 3 steps ahead, walk 1, 2, 1, 2 and
        // give 1, 2.
        if (std::ranges::find(chunks, *chunk) == chunks.end()) chunks.push_back(*chunk);
        chunk = GetNextChunkNum(params, *chunk);
    }
    return chunks;
}

LevelChunkParams DeserializeChunkParams(std::string_view language, std::string_view json) {
    // Builds the error without throwing it, so that each call site shows its own throw. The cause
    // is attached where there is one.
    const auto refuse = [&](const char* message, const std::optional<Error>& error = {}) {
        const std::string name(language);
        return error ? Assets::ContentException(name, message, *error)
                     : Assets::ContentException(name, message);
    };
    if (json.empty()) throw refuse("Chunk result is null or empty.");

    std::vector<LevelsChunksParamsDto> entries;
    if (json.front() == '[') {
        try {
            entries = engine::fromJson<std::vector<LevelsChunksParamsDto>>(json);
        } catch (const Error& error) {
            throw refuse("Unable to deserialize params.json with array.", error);
        }
        if (entries.empty()) throw refuse("Chunk params array is null or empty after serialization.");
    } else {
        try {
            entries.push_back(engine::fromJson<LevelsChunksParamsDto>(json));
        } catch (const Error& error) {
            throw refuse("Unable to deserialize params.json with single entry.", error);
        }
        // Whatever language a single entry names is overwritten, so the search below accepts it
        // for the language asked for.
        entries[0].lang = "default";
    }
    // List order decides: the first entry that names the language or "default" is taken.
    const auto entry = std::ranges::find_if(entries, [&](const LevelsChunksParamsDto& candidate) {
        return candidate.lang == language || candidate.lang == "default";
    });
    if (entry == entries.end()) throw refuse("Chunk params array misses specified language.");

    const LevelChunkParams params{entry->lpc, entry->count, entry->lf};
    try {
        // Called for its range checks alone; level 1 is valid in any list that passes them. A
        // field left at 0 is caught here for lpc and count, while lf = 0 passes as no loop.
        GetInnerLevelNumber(params, 1);
    } catch (const Error& error) {
        throw refuse("Chunk params are out of range.", error);
    }
    return params;
}

LevelChunkParams ChunkParamsProvider::GetCachedChunkParams(const std::string& language) {
    // The slot holds one language, so a change of language reads again. This saves parsing the
    // file on repeated calls.
    if (_cachedParams && _cachedLanguage == language) return *_cachedParams;

    std::optional<LevelChunkParams> params;
    if (const LocalFileEntry* file = _fileCache.TryGet(GetChunkParamsFile(language))) {
        try {
            params = DeserializeChunkParams(language, engine::files::readAll(file->FilePath));
        } catch (...) {
            const Error error = Error::current();
            // A file that can't be read or parsed is dropped, so later calls don't fail on it
            // again, and this one goes on to the embedded parameters.
            _fileCache.Delete(GetChunkParamsFile(language));
            Log(_logger, LogLevel::Error, error,
                "Exception occurred during serialization of chunk params for {lang}.", language);
        }
    }
    if (!params) {
        const auto embedded = _options.EmbeddedParamsObjects.find(language);
        if (embedded == _options.EmbeddedParamsObjects.end())
            throw Error(ErrorKind::KeyNotFound, {}, language);
        params = embedded->second;
    }
    // Reached only with usable parameters; when the lookup throws, the slot keeps its former
    // language and values.
    _cachedParams = params;
    _cachedLanguage = language;
    return *params;
}

engine::Task<LevelChunkParams> ChunkParamsProvider::DownloadChunkParams(std::string language,
                                                                        engine::CancelToken token) {
    const engine::Stopwatch watch = engine::Stopwatch::started();
    std::optional<std::string> embeddedHash;
    if (const auto hash = _options.EmbeddedParamsHashes.find(language);
        hash != _options.EmbeddedParamsHashes.end()) {
        embeddedHash = hash->second;
    }
    try {
        const auto result = co_await _fileCache.DownloadFileAsync(
            GetChunkParamsFile(language), std::move(embeddedHash), _client, language + "/params.json",
            Http::HttpRequestPriority::Foreground,
            [language](const std::string& path) {
                DeserializeChunkParams(language, engine::files::readAll(path));
            },
            token);
        Log(_logger, LogLevel::Information, {},
            "Updated chunk params for {lang}. Result = {result}. Elapsed = {elapsedTime}.", language,
            engine::enumName(result), watch.elapsed());
        // Without this the call at the end would return the parameters remembered from before the
        // download.
        _cachedParams.reset();
    } catch (const Error& error) {
        // Cancelling is the caller's wish, not a failed download, so it goes up instead of ending
        // in the previous values.
        if (error.isCancelled()) throw;
        const auto download = Assets::DownloadFileException::From(error);
        if (download && download->IsNoInternetException()) {
            Log(_logger, LogLevel::Information, {},
                "Unable to load chunk params. No internet. Previous values will be used. Elapsed = "
                "{elapsedTime}.",
                watch.elapsed());
        } else if (download && download->IsForbidden()) {
            Log(_logger, LogLevel::Information, {},
                "Unable to load chunk params. Forbidden. Previous values will be used. Elapsed = "
                "{elapsedTime}.",
                watch.elapsed());
        } else if (download && download->IsNotFound()) {
            Log(_logger, LogLevel::Error, {},
                "Unable to load chunk params. Not found. Previous values will be used. Elapsed = "
                "{elapsedTime}.",
                watch.elapsed());
        } else {
            Log(_logger, LogLevel::Error, error,
                "Unable to load chunk params. Unknown exception. Elapsed = {elapsedTime}.", watch.elapsed());
        }
    }
    // Success and logged failure meet here. After a failure this can still throw KeyNotFound, when
    // the language has neither a file nor embedded parameters.
    co_return GetCachedChunkParams(language);
}

}  // namespace Kestrova::LevelBank
