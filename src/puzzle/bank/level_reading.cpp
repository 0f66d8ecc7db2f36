/*
 * Reads the rules and the contents of one level out of a chunk archive. Both public readers hand a
 * callback to the bank, which supplies the open archive and the chunk's parameters. The rules come
 * from the JSON list of the difficulty group; the contents need these rules first, because they
 * name the level's file in a second archive nested in the chunk. That file is decrypted before it
 * is parsed. Missing entries and levels outside the list end in an exception, not in an empty
 * result.
 */
#include "puzzle/api/level_reading.h"

#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/files/zip.h"
#include "puzzle/api/level_record.h"
#include "puzzle/api/level_rules.h"

namespace Kestrova::LevelBank {

using engine::Error;
using engine::ZipArchive;
using Tillwick::WordLevelRulesV2;
using WordPuzzle::WordPuzzleChunkLevelDto;

struct LevelNameMappingDtoT {
    ENGINE_RECORD(LevelNameMappingDtoT)
    std::vector<WordLevelRulesV2> levelConfigs;
};
ENGINE_DESCRIBE(LevelNameMappingDtoT) {
    FIELD(levelConfigs);
}

namespace {

// Below 0x40, so that characters stay characters in UTF-16 too.
constexpr char32_t LevelKey = 0x35;

std::string_view WithoutByteOrderMark(std::string_view text) {
    return text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text;
}

// The list is indexed by the distance from its first id, so it must be sorted and without gaps.
// With ids 1 to 50, inner level 7 is found at index 6. The range check on ids also keeps the
// subtraction from going below zero.
WordLevelRulesV2 GetDiffConfig(const ZipArchive& chunk, const LevelChunkParams& params, LevelDiffGroup group,
                               int level) {
    const std::string name = GetConfigName(group);
    if (!chunk.find(name + ".json")) {
        throw Error::invalidOperation("Unable to read difficulty config. Group entry is " + name + " null.");
    }
    const std::string text = chunk.read(name + ".json");
    const auto configs = engine::fromJson<LevelNameMappingDtoT>(WithoutByteOrderMark(text)).levelConfigs;

    const int inner = GetInnerLevelNumber(params, level);
    if (configs.empty() || inner < configs.front().id || inner > configs.back().id) {
        throw Error::invalidOperation("GetEntryData: rules config from bank cache is invalid for level " +
                                      std::to_string(level));
    }
    const auto index = static_cast<std::size_t>(inner - configs.front().id);
    // Ids with gaps can pass the range check and still point past the end: with ids 1, 2 and 9,
    // inner level 5 gives index 4 in a list of three.
    if (index >= configs.size()) throw Error(engine::ErrorKind::IndexOutOfRange);
    WordLevelRulesV2 rules = configs[index];
    // The file numbers levels within the chunk, while callers work with the number they asked for.
    rules.id = level;
    return rules;
}

WordPuzzleChunkLevelDto ReadLevel(const ZipArchive& chunk, const LevelChunkParams& params,
                                  LevelDiffGroup group, int level) {
    const std::string name = GetDiffConfig(chunk, params, group, level).custom;
    if (name.empty()) throw Error::invalidOperation("The level file name is null.");
    if (!chunk.find("custom.bytes")) {
        throw Error::invalidOperation("GetEntryData: custom.bytes is absent for level " +
                                      std::to_string(level));
    }
    const auto levels = ZipArchive::fromBytes(chunk.read("custom.bytes"));
    if (!levels->find(name)) {
        throw Error::invalidOperation("GetEntryData: Entry for path is null : custom.bytes / " + name);
    }
    const std::string text = EncryptDecrypt(WithoutByteOrderMark(levels->read(name)));
    std::string_view json = text;
    // This has to come before front(), which is undefined on an empty view.
    if (json.empty()) throw Error(engine::ErrorKind::IndexOutOfRange, "The level is empty.");
    // A byte order mark that was encrypted along with the text shows up only after decryption, so
    // the earlier strip can't catch it. One whole character is dropped, which may be several bytes
    // of UTF-8.
    if (json.front() != '{') {
        std::size_t firstCharacter = 0;
        engine::nextCharacter(json, firstCharacter);
        json.remove_prefix(firstCharacter);
    }
    return engine::fromJson<WordPuzzleChunkLevelDto>(json);
}

}  // namespace

// XOR with the same key undoes itself, so one function serves both directions: 'N' (0x4E) becomes
// '{' (0x7B) and the other way round. The changed bits never move a character into another UTF-8
// length, so the result is as long as valid input.
std::string EncryptDecrypt(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    // There is no increment because nextCharacter moves i past the character it reads.
    for (std::size_t i = 0; i < text.size();) {
        const char32_t character = engine::nextCharacter(text, i);
        // Above 0xFFFF both halves of the pair change: the upper one stands ten bits higher.
        engine::appendCharacter(result, character ^ LevelKey ^ (character > 0xFFFF ? LevelKey << 10 : 0));
    }
    return result;
}

engine::Task<WordLevelRulesV2> ReadDiffConfig(ILevelBank& bank, std::string language, int level,
                                              const ILevelDiffConfig& diffConfig, engine::CancelToken token) {
    return bank.ReadChunkOperation<WordLevelRulesV2>(
        std::move(language), level,
        [group = diffConfig.GetDiffGroup(), level](const ZipArchive& chunk, const LevelChunkParams& params) {
            return GetDiffConfig(chunk, params, group, level);
        },
        std::move(token));
}

engine::Task<WordPuzzleChunkLevelDto> GetEncryptedLevelDto(ILevelBank& bank, std::string language, int level,
                                                           const ILevelDiffConfig& diffConfig,
                                                           engine::CancelToken token) {
    return bank.ReadChunkOperation<WordPuzzleChunkLevelDto>(
        std::move(language), level,
        [group = diffConfig.GetDiffGroup(), level](const ZipArchive& chunk, const LevelChunkParams& params) {
            return ReadLevel(chunk, params, group, level);
        },
        std::move(token));
}

}  // namespace Kestrova::LevelBank
