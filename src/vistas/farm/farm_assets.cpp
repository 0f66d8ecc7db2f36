/*
 * Describes the fields of the farm, location, task and tutorial data to the engine, and answers
 * lookups on them. Farms are searched by their string type, over the regular ones and then the
 * seasonal ones; locations and seasonal views are searched within one farm, and a miss gives null
 * or no value. InitTutorialData sorts tutorial cells into numbered batches and a plain list.
 */
#include "vistas/api/farm_assets.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(VistasTaskOrChoiceIcon) {
    FIELD(atlasRef);
    FIELD(name);
}

}  // namespace Kestrova::Vistas

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(TaskChoiceAssetVariant) {
    FIELD(choiceTintColor);
    FIELD(icon);
    FIELD(StateName);
    FIELD(StateId);
    FIELD(ChoicePrice);
    FIELD(RechoicePrice);
    FIELD(isAdsRewarded);
    FIELD(isOnlyRv);
}
ENGINE_DESCRIBE(TaskChoice) {
    FIELD(assetOptions);
}
ENGINE_DESCRIBE(TaskData_SO) {
    FIELD(ID);
    FIELD(displayName);
    FIELD(orderNumber);
    FIELD(locationID);
    FIELD(batchID);
    FIELD(isStoryTask);
    FIELD(isCollectible);
    FIELD(price);
    FIELD(reward);
    FIELD(coinsPrice);
    FIELD(relatedChoicesTaskName);
    FIELD(choices);
    FIELD(preScript);
    FIELD(postScript);
    FIELD(icon);
    FIELD(vistasAnimation);
}
ENGINE_DESCRIBE(TaskCollection_SO) {
    FIELD(_tasks);
}

ENGINE_DESCRIBE(LocationData_SO) {
    FIELD(_locationId);
    FIELD(_displayName);
    FIELD(_locationAsset);
    FIELD(_locationPreScript);
    FIELD(_locationPostScript);
    FIELD(_locationTasksPreScript);
    FIELD(_locationTasksPostScript);
    FIELD(_backgroundImage);
    FIELD(_wheelImage);
    FIELD(_locationOrderNumber);
    FIELD(_requiresFake);
    FIELD(_farmType);
    FIELD(_isComplex);
    FIELD(_lastTasksIDsOfSubLocation);
    FIELD(_seasonalViewName);
    FIELD(_seasonalViewTasksCount);
}

ENGINE_DESCRIBE(TutorialCellStruct) {
    FIELD(isBatch);
    FIELD(batchId);
    FIELD(batchAsset);
}
ENGINE_DESCRIBE(TutorialData_SO) {
    FIELD(batches);
}

ENGINE_DESCRIBE(SeasonalViewActivationTasks) {
    FIELD(TaskId);
    FIELD(SeasonalViewId);
}
ENGINE_DESCRIBE(FarmData_SO) {
    FIELD(_farmStringType);
    FIELD(_farmAsset);
    FIELD(_locationsDataList);
    FIELD(_degradedLocationsDataList);
    FIELD(_tasksAsset);
    FIELD(_tasksCount);
    FIELD(_tutorialsDataList);
    FIELD(_openStringCondition);
    FIELD(_farmName);
    FIELD(_firstTutorialOfTheFarm);
    FIELD(_openNewFarmTutorial);
    FIELD(_seasonalViews);
    // VistasContentAvailabilityFeature overwrites this at run time for the farms of Farms(), so
    // the value in the data holds only until then.
    FIELD(IsFarmDeveloped);
    FIELD(_vistasMusic);
    FIELD(_levelMusic);
}

std::string FarmData_SO::FirstTutorialOfTheFarm() const {
    // An empty field falls back to a name made from the farm's type: "Orchard" gives
    // "FirstTutorial_Orchard".
    return _firstTutorialOfTheFarm.empty() ? "FirstTutorial_" + _farmStringType : _firstTutorialOfTheFarm;
}

std::string FarmData_SO::OpenNewFarmTutorial() const {
    // Here the type comes first: "Orchard" gives "Orchard_NewFarmTutorial".
    return _openNewFarmTutorial.empty() ? _farmStringType + "_NewFarmTutorial" : _openNewFarmTutorial;
}

std::optional<std::string> FarmData_SO::TryGetSeasonalViewAfterTask(std::string_view task) const {
    // With two entries for one task, the first is used.
    const auto found = std::ranges::find(_seasonalViews, task, &SeasonalViewActivationTasks::TaskId);
    return found == _seasonalViews.end() ? std::nullopt : std::optional(found->SeasonalViewId);
}

const LocationData_SO* FarmData_SO::FindLocation(std::string_view id) const {
    // Looks only in the full list; ContentController::GetLocationDataById is the one that respects
    // the lighter list.
    for (const auto& location : _locationsDataList) {
        if (location && location->_locationId == id) return location.get();
    }
    return nullptr;
}

std::vector<FarmData_SO*> IFarmDataSet::CombinedData() const {
    std::vector<FarmData_SO*> all = Farms();
    const std::vector<FarmData_SO*> seasonals = Seasonals();
    all.insert(all.end(), seasonals.begin(), seasonals.end());
    return all;
}

FarmData_SO* IFarmDataSet::Find(std::string_view farmId) const {
    const std::vector<FarmData_SO*> all = CombinedData();
    // The regular farms stand first, so one of them wins over a seasonal farm of the same type.
    // Each pointer is followed without a check, so the list must not hold null.
    const auto found = std::ranges::find(all, farmId, &FarmData_SO::_farmStringType);
    return found == all.end() ? nullptr : *found;
}

ENGINE_DESCRIBE(FarmDataCollection_SO) {
    FIELD(_farms);
    FIELD(_seasonals);
}

std::vector<FarmData_SO*> FarmDataCollection_SO::Present(const std::vector<engine::Ref<FarmData_SO>>& farms) {
    std::vector<FarmData_SO*> present;
    for (const auto& farm : farms) {
        // Empty references are dropped, as the searches and loops over the farms don't check for
        // null.
        if (farm) present.push_back(farm.get());
    }
    return present;
}

void TutorialDataHolder::InitTutorialData(const std::vector<TutorialCellStruct>& batches) {
    // Adds to what is there: nothing is cleared, so a second call with the same cells repeats the
    // list entries.
    for (const TutorialCellStruct& cell : batches) {
        if (!cell.isBatch) {
            TutorialsList.push_back({cell.batchId, cell.batchAsset});
            continue;
        }
        const auto number = engine::parseInt<std::int32_t>(cell.batchId);
        // The batch id becomes the key: "12" goes in under 12. An id that isn't a number, or a
        // second "12", is logged and left out; the first script stays.
        if (!number || !BatchesDictionary.try_emplace(*number, cell.batchAsset).second) {
            engine::logError("The script of batch \"" + cell.batchId +
                             "\" is left out: no number, or there is one already.");
        }
    }
}

}  // namespace Kestrova::Tillwick
