#pragma once

#include <string>
#include <string_view>

#include "engine/base/task.h"
#include "puzzle/api/level_bank.h"

// What stands in a bank's chunks: for each difficulty group the rules of its levels, and the levels themselves, which are
// packed in an archive of their own and scrambled, so that nobody reads the answers by chance.

namespace Kestrova::Tillwick {
struct WordLevelRulesV2;
}
namespace Kestrova::WordPuzzle {
struct WordPuzzleChunkLevelDto;
}

namespace Kestrova::LevelBank {

// Scrambles a level's text, and makes it readable again.
std::string EncryptDecrypt(std::string_view text);

// The rules come with the number that was asked for, also when the list has begun anew.
engine::Task<Tillwick::WordLevelRulesV2> ReadDiffConfig(ILevelBank& bank, std::string language, int level,
                                                        const ILevelDiffConfig& diffConfig,
                                                        engine::CancelToken token = {});
engine::Task<WordPuzzle::WordPuzzleChunkLevelDto> GetEncryptedLevelDto(ILevelBank& bank, std::string language,
                                                                       int level,
                                                                       const ILevelDiffConfig& diffConfig,
                                                                       engine::CancelToken token = {});

}  // namespace Kestrova::LevelBank
