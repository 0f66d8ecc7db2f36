#pragma once

#include <string>

#include "engine/base/enum.h"
#include "engine/base/type_info.h"

namespace Kestrova::LevelBank {

// A level's number and the name of its file in the archive.
struct LevelNumberToFileNameDto {
    ENGINE_RECORD(LevelNumberToFileNameDto)
    int id = 0;
    std::string custom;
};

}  // namespace Kestrova::LevelBank

namespace Kestrova::Tillwick {

ENGINE_ENUM(LevelType, int, Main, DailyChase, Saga)

// What a level of the bank pays and how hard it is.
struct WordLevelRulesV2 : LevelBank::LevelNumberToFileNameDto {
    ENGINE_RECORD_OF(WordLevelRulesV2, LevelBank::LevelNumberToFileNameDto)
    int d = 0;       // difficulty
    int c = 0;       // coins
    int s = 0;       // shovels
    int cmlpmt = 0;  // a poorer player is paid up to this balance
};

}  // namespace Kestrova::Tillwick
