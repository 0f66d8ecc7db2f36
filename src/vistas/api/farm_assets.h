#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/scene_data.h"
#include "vistas/api/farm_records.h"

// What farms are made of, as it is written by hand in content/farm.

namespace Kestrova::Tillwick {

// One look that the player can choose.
struct TaskChoiceAssetVariant {
    ENGINE_RECORD(TaskChoiceAssetVariant)
    engine::Color choiceTintColor;
    Vistas::VistasTaskOrChoiceIcon icon;
    std::string StateName;
    std::int32_t StateId = 0;
    std::int32_t ChoicePrice = 0, RechoicePrice = 0;
    bool isAdsRewarded = false, isOnlyRv = false;
};
struct TaskChoice {
    ENGINE_RECORD(TaskChoice)
    std::vector<TaskChoiceAssetVariant> assetOptions;
};

struct TaskData_SO {
    ENGINE_RECORD(TaskData_SO)
    std::string ID, displayName;
    std::int32_t orderNumber = 0;
    std::string locationID;  // letter case doesn't count
    std::int32_t batchID = 0;
    bool isStoryTask = true, isCollectible = false;
    std::int32_t price = 0, reward = 0, coinsPrice = 0;
    std::string relatedChoicesTaskName;
    std::vector<TaskChoice> choices;
    engine::AssetPtr<engine::TextAsset> preScript, postScript;
    Vistas::VistasTaskOrChoiceIcon icon;
    Vistas::VistasAnimation vistasAnimation = Vistas::VistasAnimation::None;
};

class TaskCollection_SO final : public engine::DataAsset {
    ENGINE_TYPE(TaskCollection_SO, engine::DataAsset)

public:
    int Count() const { return static_cast<int>(_tasks.size()); }
    std::vector<TaskData_SO> _tasks;
};

class LocationData_SO final : public engine::DataAsset {
    ENGINE_TYPE(LocationData_SO, engine::DataAsset)

public:
    // Such a location tells no story.
    static constexpr std::int32_t OrderWithoutScripts = 999;

    std::string _locationId, _displayName;
    engine::AssetReference _locationAsset;
    engine::AssetPtr<engine::TextAsset> _locationPreScript, _locationPostScript;
    engine::AssetPtr<engine::TextAsset> _locationTasksPreScript, _locationTasksPostScript;
    engine::AssetReference _backgroundImage, _wheelImage;
    std::int32_t _locationOrderNumber = 0;
    bool _requiresFake = true;  // something stands in for it until it is loaded
    std::string _farmType;
    bool _isComplex = false;  // made of parts, which end with these tasks
    std::vector<std::string> _lastTasksIDsOfSubLocation;
    std::string _seasonalViewName;
    std::int32_t _seasonalViewTasksCount = 0;
};

// A script that runs when a batch of tasks opens, or a tutorial with a name.
struct TutorialCellStruct {
    ENGINE_RECORD(TutorialCellStruct)
    bool isBatch = false;
    std::string batchId;  // the batch's number, or the tutorial's name
    engine::AssetPtr<engine::TextAsset> batchAsset;
};
class TutorialData_SO final : public engine::DataAsset {
    ENGINE_TYPE(TutorialData_SO, engine::DataAsset)

public:
    std::vector<TutorialCellStruct> batches;
};

struct SeasonalViewActivationTasks {
    ENGINE_RECORD(SeasonalViewActivationTasks)
    std::string TaskId, SeasonalViewId;
};

class FarmData_SO final : public engine::DataAsset {
    ENGINE_TYPE(FarmData_SO, engine::DataAsset)

public:
    std::string FirstTutorialOfTheFarm() const;
    std::string OpenNewFarmTutorial() const;
    std::optional<std::string> TryGetSeasonalViewAfterTask(std::string_view task) const;
    const LocationData_SO* FindLocation(std::string_view id) const;

    std::string _farmStringType;  // its id
    engine::AssetReference _farmAsset;
    std::vector<engine::Ref<LocationData_SO>> _locationsDataList;
    std::vector<engine::Ref<LocationData_SO>> _degradedLocationsDataList;  // lighter ones, by the same index
    engine::AssetReference _tasksAsset;
    std::int32_t _tasksCount = 0;
    std::vector<engine::Ref<TutorialData_SO>> _tutorialsDataList;
    std::string _openStringCondition;  // the farm that must be completed before
    std::string _farmName;
    std::string _firstTutorialOfTheFarm, _openNewFarmTutorial;
    std::vector<SeasonalViewActivationTasks> _seasonalViews;
    bool IsFarmDeveloped = true;
    engine::AssetReference _vistasMusic,
        _levelMusic;  // of a seasonal room, and of the levels played from there
};

class IFarmDataSet {
public:
    virtual ~IFarmDataSet() = default;
    // In their order.
    virtual std::vector<FarmData_SO*> Farms() const = 0;
    virtual std::vector<FarmData_SO*> Seasonals() const = 0;
    // False when the record of a farm couldn't be read.
    virtual bool IsWhole() const { return true; }
    std::vector<FarmData_SO*> CombinedData() const;
    FarmData_SO* Find(std::string_view farmId) const;
};

class FarmDataCollection_SO final : public engine::DataAsset, public IFarmDataSet {
    ENGINE_TYPE(FarmDataCollection_SO, engine::DataAsset)

public:
    std::vector<FarmData_SO*> Farms() const override { return Present(_farms); }
    std::vector<FarmData_SO*> Seasonals() const override { return Present(_seasonals); }
    bool IsWhole() const override { return Farms().size() == _farms.size(); }

private:
    static std::vector<FarmData_SO*> Present(const std::vector<engine::Ref<FarmData_SO>>& farms);

    std::vector<engine::Ref<FarmData_SO>> _farms, _seasonals;
};

struct TutorialInfo {
    std::string name;
    engine::AssetPtr<engine::TextAsset> script;
};
// The tutorials of a loaded farm, and the scripts of its batches.
class TutorialDataHolder {
public:
    // Adds those of one asset. A batch that is there already, or that has no number, is logged and left out.
    void InitTutorialData(const std::vector<TutorialCellStruct>& batches);

    std::vector<TutorialInfo> TutorialsList;
    std::map<int, engine::AssetPtr<engine::TextAsset>> BatchesDictionary;
};

}  // namespace Kestrova::Tillwick
