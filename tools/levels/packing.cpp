/*
 * Turns the level lists of a folder into the zipped chunks and parameters that the game loads, and
 * into a bank that lists them with their hashes. `PackBank` drives the work: it reads the
 * settings, then hands each list to `PackLevels`, which sends each level through `ToCheckedRecord`
 * before it is packed. A language's files are written only after all its levels have passed. The
 * bank comes last, since it gathers the hashes of every language.
 */
#include "tools/levels/packing.h"

#include <algorithm>

#include "engine/base/digest.h"
#include "engine/base/record.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"
#include "engine/files/zip.h"
#include "puzzle/api/level_bank.h"
#include "puzzle/api/level_reading.h"
#include "puzzle/api/level_rules.h"

namespace Kestrova::Levels {

namespace files = engine::files;
using engine::Error;
using engine::ErrorKind;
using LevelBank::LevelBankOptionsEditorAsset;
using WordPuzzle::WordPuzzleChunkLevelDto;

ENGINE_DESCRIBE(BankSettings) {
    FIELD(levelsPerChunk);
    FIELD(loopStartLevel);
    FIELD(coins);
    FIELD(shovels);
}

namespace {

// Tiles show capitals; lists are easier to read without.
WordPuzzleChunkLevelDto InCapitals(WordPuzzleChunkLevelDto record, const engine::Culture& culture) {
    // The culture picks the capitals, because they differ between languages: Turkish, for one,
    // turns "i" into "İ".
    record.letters = culture.toUpper(record.letters);
    record.pletters = culture.toUpper(record.pletters);
    for (auto& word : *record.ws) word.w = culture.toUpper(*word.w);
    // `dws` may be absent and then stays absent; `ws` must have been filled by `ToRecord`.
    if (record.dws) {
        for (std::string& word : *record.dws) word = culture.toUpper(word);
    }
    return record;
}

}  // namespace

// The result of `BuildLevel` is dropped: it is called for the error it throws on a bad level. It
// gets the record already in capitals, so what is checked is exactly what is packed.
WordPuzzleChunkLevelDto ToCheckedRecord(const ListedLevel& level, const std::string& language) {
    const engine::Culture& culture = engine::Culture::get(language);
    const WordPuzzleChunkLevelDto record = InCapitals(ToRecord(level), culture);
    WordPuzzle::BuildLevel(record, culture);
    return record;
}

// Cuts the levels into runs of `levelsPerChunk`, which must be above zero because the loop
// advances by it. Five levels with two per chunk start at 0, 2 and 4 and give chunks 1, 2 and 3,
// the last with a single level. An empty list gives only "params.json".
std::map<std::string, std::string> PackLevels(const std::vector<ListedLevel>& levels,
                                              const std::string& language, const BankSettings& settings) {
    const std::size_t perChunk = static_cast<std::size_t>(settings.levelsPerChunk);
    std::map<std::string, std::string> files;
    for (std::size_t first = 0; first < levels.size(); first += perChunk) {
        engine::ZipWriter records;
        std::vector<Tillwick::WordLevelRulesV2> rules;
        for (std::size_t i = first; i < std::min(first + perChunk, levels.size()); ++i) {
            const ListedLevel& level = levels[i];
            // Difficulties count from 0: with two amounts, difficulty 1 gets the second one and 2
            // is an error.
            const auto reward = [&](const std::vector<int>& byDifficulty) {
                if (level.difficulty < 0 ||
                    static_cast<std::size_t>(level.difficulty) >= byDifficulty.size()) {
                    throw Error(ErrorKind::Format,
                                "Level " + std::to_string(level.number) + ": unknown difficulty.");
                }
                return byDifficulty[static_cast<std::size_t>(level.difficulty)];
            };
            const WordPuzzleChunkLevelDto record = ToCheckedRecord(level, language);

            Tillwick::WordLevelRulesV2 rule;
            rule.id = level.number;
            // The same name goes into the rule and the inner archive, so a rule leads to its
            // record: level 7 is "7.bytes" in both.
            rule.custom = std::to_string(level.number) + ".bytes";
            rule.d = level.difficulty;
            rule.c = reward(settings.coins);
            rule.s = reward(settings.shovels);
            records.add(rule.custom, LevelBank::EncryptDecrypt(engine::toJson(record)));
            rules.push_back(std::move(rule));
        }
        engine::ZipWriter chunk;
        // The three groups get identical rules, each under its own file name.
        const std::string configs = "{\"levelConfigs\":" + engine::toJson(rules) + "}";
        for (const auto group :
             {LevelBank::LevelDiffGroup::A, LevelBank::LevelDiffGroup::B, LevelBank::LevelDiffGroup::C}) {
            chunk.add(LevelBank::GetConfigName(group) + ".json", configs);
        }
        // This is an archive inside the archive: the records are packed on their own and added as
        // one entry.
        chunk.add("custom.bytes", records.pack());
        // With 20 levels per chunk, the run that starts at 40 becomes 40 / 20 + 1 = chunk 3.
        // `PackBank` relies on numbers that start at 1 and have no gaps.
        files[LevelBank::GetChunkFileName(static_cast<int>(first / perChunk) + 1)] = chunk.pack();
    }
    files["params.json"] = "{\"lang\":\"" + language +
                           "\",\"lpc\":" + std::to_string(settings.levelsPerChunk) +
                           ",\"count\":" + std::to_string(levels.size()) +
                           ",\"lf\":" + std::to_string(settings.loopStartLevel) + "}";
    return files;
}

void PackBank(const std::string& listsFolder, const std::string& bankName, const std::string& shippedFolder,
              const std::string& serverFolder) {
    const engine::Json description =
        engine::Json::parseWithComments(files::readAll(files::join(listsFolder, "bank.json")));
    const auto settings = engine::fromJson<BankSettings>(description["levels"]);
    auto bank = engine::fromJson<LevelBankOptionsEditorAsset>(description["options"]);

    for (const files::Entry& list : files::list(listsFolder)) {
        // This also passes over "bank.json", which lies in the same folder.
        if (!list.name.ends_with(".txt")) continue;
        const std::string language = list.name.substr(0, list.name.size() - 4);
        LevelBankOptionsEditorAsset::LanguageCache cache;
        cache.Language = language;
        try {
            const std::vector<ListedLevel> levels = ReadLevelList(files::readAll(list.path));
            const std::map<std::string, std::string> packed = PackLevels(levels, language, settings);
            for (const std::string& folder : {shippedFolder, serverFolder}) {
                if (folder.empty()) continue;
                files::makeFolder(files::join(folder, language));
                for (const auto& [name, data] : packed) {
                    files::replace(files::join(files::join(folder, language), name), data);
                }
            }
            // Counting up keeps the chunks in numeric order, however their names sort in the map,
            // and ends at the first number without a file.
            for (int chunk = 1; packed.contains(LevelBank::GetChunkFileName(chunk)); ++chunk) {
                // The hash is taken from the very bytes written above, so the bank and the files
                // agree.
                cache.Chunks.push_back(
                    {chunk, engine::md5Hex(packed.at(LevelBank::GetChunkFileName(chunk)))});
            }
            cache.Params.LevelsPerChunk = settings.levelsPerChunk;
            cache.Params.LevelCount = static_cast<int>(levels.size());
            cache.Params.LoopStartLevel = settings.loopStartLevel;
            cache.Params.Hash = engine::md5Hex(packed.at("params.json"));
        } catch (const Error& error) {
            // Names the list at fault, since the inner message knows at most the number of the
            // level.
            throw Error(ErrorKind::Format, list.path + ": " + error.message());
        }
        bank._cache.push_back(std::move(cache));
    }
    // An error in any list leaves before this line, so the old bank stays, though files of
    // languages packed earlier may already be replaced.
    files::replace(files::join(shippedFolder, bankName), engine::toJson(bank));
}

}  // namespace Kestrova::Levels
