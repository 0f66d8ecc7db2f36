#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/type_info.h"
#include "tools/levels/level_list.h"

namespace Kestrova::Levels {

struct BankSettings {
    ENGINE_RECORD(BankSettings)
    int levelsPerChunk = 0;
    int loopStartLevel = 0;
    std::vector<int> coins, shovels;  // what a level pays, by its difficulty
};

// As the game reads it, in capitals. An error when the game would refuse it.
WordPuzzle::WordPuzzleChunkLevelDto ToCheckedRecord(const ListedLevel& level, const std::string& language);

// The files of one language, by their names on the content server. Levels that the game would refuse are errors.
std::map<std::string, std::string> PackLevels(const std::vector<ListedLevel>& levels,
                                              const std::string& language, const BankSettings& settings);

// Packs a folder with "bank.json" and a list for each language, such as "en.txt". The chunks and `bankName`, by which the
// game finds them, go into `shippedFolder`; the same chunks into `serverFolder`, if there is one.
void PackBank(const std::string& listsFolder, const std::string& bankName, const std::string& shippedFolder,
              const std::string& serverFolder = {});

}  // namespace Kestrova::Levels
