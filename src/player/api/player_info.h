#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/json.h"
#include "engine/base/maps.h"
#include "player/api/task_status.h"

namespace Kestrova::Tillwick {

using TaskStatusList = std::vector<TaskStatusPtr>;

// What the save keeps beside the core player record: farms, tasks, and what older screens remember. Fields that only
// early saves have are read and never written again.
struct PlayerInfo {
    std::string currentFarm;
    std::string farmToSave;                 // where the next start begins; never a seasonal farm
    std::vector<std::string> farms;         // completed
    std::vector<std::string> visitedFarms;  // in the order of the visits
    engine::OrderedMap<engine::DateTime> lastFarmVisitDates;
    engine::OrderedMap<TaskStatusList> taskStatusesByFarm;
    engine::OrderedMap<StateData> vistas;  // by object
    std::string lastTask;
    std::string currentTaskGroup;  // the location that is worked on
    std::int32_t lastCompletedBatchIndex = 0;

    std::vector<std::string> tutorials;  // as they were read
    std::int32_t seenCharacters = 0;
    std::int32_t levelsPassedInARow = 0, lastLevelsPassedInARow = 0;
    engine::Json currentSeasonalQuest;    // as the feature writes it; null for none
    engine::Json multiPromotionSaveData;  // early saves
    std::vector<std::int32_t> usedSeasonalQuests;
    std::vector<std::int32_t> availableTiles{0};    // early saves
    std::int32_t currentTileID = 0;                 // early saves
    std::int32_t lastSeenTilesCount = 1;            // early saves
    std::int32_t piggyBanksBought = 0;              // early saves
    std::vector<std::string> wordsInPiggyBankList;  // early saves

    std::string fbToken;  // early saves; kept for whoever signs in with it
    bool subscribedToMailing = false, showedSubscribeToMailingPopup = false;
    bool hasNextLevelButton = false;
    engine::DateTime lastWhatsAppShare, lastFacebookMessengerShare, lastSMSShare, lastEmailShare;
    engine::DateTime firstDayLaunch;
    bool isPendingRemoveAccount = false, isRemoveAccountConfirmed = false;
    engine::DateTime removeAccountRequestTime;
    bool openedConsole = false;
};

}  // namespace Kestrova::Tillwick
