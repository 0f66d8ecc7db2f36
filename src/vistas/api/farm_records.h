#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/base/enum.h"
#include "engine/base/geometry.h"
#include "engine/base/type_info.h"

// The tasks of a farm as the running game knows them.

namespace Kestrova::Vistas {

struct TaskGroup;

// How a thing is repaired before the player's eyes.
ENGINE_ENUM(VistasAnimation, int, None, Axe, Clean, Collect, Custom, Fix, Paint, CarRepair, Finding, Remove,
            Dig, DigBack, Spray, Irrigation, Bulldozer, Lawn_Mower, Polishing)

// Why the player chooses a look: for the first time, in place of the present one, or of a thing without a task.
ENGINE_ENUM(ChoiceSelectionMode, int, None, Initial, Change, CustomChange)

// A picture of an atlas. Without a name there is none.
struct VistasTaskOrChoiceIcon {
    ENGINE_RECORD(VistasTaskOrChoiceIcon)
    engine::AssetReference atlasRef;
    std::string name;
};

// One look of a thing. The numbers name states of the thing, and are saved.
struct ChoiceInfo {
    std::string name, groupName, taskName;
    std::int32_t ordinal = 0;     // its place in the row, from 1
    std::int32_t oldOrdinal = 0;  // the state that was saved when the player began to choose
    VistasTaskOrChoiceIcon icon;
    engine::Color imageColor{0, 0, 0, 0};
    std::int32_t initialCoinCost = 0;
    std::int32_t changeCoinCost = 0;  // 0 for the present look while the player chooses another one
    std::int32_t changeCoinCostFromConfig = 0;
    bool isAdsRewarded = false, isOnlyRv = false;
    std::int32_t choiceID = 0;
    bool isLowEcmpRVInstall = false;
    std::int32_t designPoints = 0;  // that it pays now
};

// Something that the player can restore. Its name is also that of the thing in the scene.
struct TaskInfo {
    std::string name, farm, groupName, tagName;
    std::int32_t batch = 0;  // tasks of one batch are open at the same time
    std::string description = "New task";
    VistasTaskOrChoiceIcon icon;
    std::int32_t shovels = 1, coins = 0, coinsReward = 0;
    std::string relatedTask;  // whose look this one follows
    std::vector<std::vector<ChoiceInfo>> choicesList;
    engine::AssetPtr<engine::TextAsset> preScript, postScript;
    bool isCollectible = false;
    VistasAnimation animation = VistasAnimation::None;
    std::int32_t orderNumber = 0;
    bool isStoryTask = false;
    bool isLowEcpmRVInstall = false;  // it is being paid for by installing something
    TaskGroup* taskGroup = nullptr;

    std::string FullName() const { return farm + "." + groupName + "." + name; }
};
// Keeps the whole catalogue alive that the task belongs to.
using TaskInfoPtr = std::shared_ptr<TaskInfo>;

// A location with its tasks, in the order of their batches.
struct TaskGroup {
    std::string name, farm = "TheFarm", displayName;
    std::int32_t ordinal = 0;
    engine::AssetPtr<engine::TextAsset> preScript, postScript, taskPreScript, taskPostScript;
    std::vector<std::unique_ptr<TaskInfo>> tasks;
    engine::AssetReference gameBGImage, gameWheelBGImage;
};

}  // namespace Kestrova::Vistas
