/*
 * Builds one farm in the scene and gathers what belongs to it: controller, nearest locations,
 * tutorials and tasks. The constructor picks the variants of the locations and takes over what an
 * earlier result had; Run then goes through farm, locations, prices and tasks. That order counts,
 * since locations are put under a node that the farm's controller supplies. The coroutines that
 * work on the operation take it as a shared_ptr, so it lives until they end.
 */
#include "vistas/loading/farm_load_operation.h"

#include <algorithm>

#include "data/api/assets.h"
#include "data/api/data_provider.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/scene/scene_data.h"
#include "features/api/game_manager.h"
#include "features/api/product_records.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/tasks/task_conversion.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::LocationData_SO;
using Tillwick::Player;

// FarmLoader::Load looks for this type name, to tell an error that is already worded from one that
// it has to wrap. An empty reason gives "Failed to load X.", another one "Failed to load X because
// ...".
engine::Error LoadFarmError(const std::string& farmId, const std::string& reason) {
    return engine::Error(engine::ErrorKind::InvalidOperation,
                         "Failed to load " + farmId + (reason.empty() ? "." : " because " + reason))
        .withTypeName("LoadFarmException");
}

FarmLoadOperation::FarmLoadOperation(Tillwick::FarmData_SO* farm, const Tillwick::FarmLoadResultPtr& previous,
                                     engine::Ref<engine::Node> parent)
    : _farmData(farm), _parent(std::move(parent)) {
    ChooseVariants();
    // Without an earlier farm _isFresh stays true, which narrows the window in WindowEnd and puts
    // the time budget in Run into force.
    if (!previous || !previous->Farm()) return;
    _isFresh = false;
    _farmGo = previous->FarmGo();
    _farm = previous->Farm();
    _taskCollection = previous->TaskData();
    _tasks = previous->Tasks();
    _tutorials = previous->Tutorials();
    for (LocationBehaviour* location : previous->Locations()) _locations.emplace_back(location);
}

std::vector<LocationBehaviour*> FarmLoadOperation::Locations() const {
    std::vector<LocationBehaviour*> present;
    for (const auto& location : _locations) {
        if (location) present.push_back(location.get());
    }
    return present;
}

void FarmLoadOperation::ChooseVariants() {
    // The lists are matched by index, so lighter[i] has to stand for the same location as full[i].
    // Say both hold five, the current one is at 2, the device isn't small and the farm isn't
    // completed: 0 and 1 come lighter with the full one as fallback, 2 to 4 come in full.
    const auto& full = _farmData->_locationsDataList;
    const auto& lighter = _farmData->_degradedLocationsDataList;
    const auto* session = AM::Find<Tillwick::IGameSession>();
    const auto& player = AM::Get<Player>();
    const bool isSmall = session && session->IsDegraded();
    const bool takesLighter = (isSmall || player.DidFarmMarkedCompleted(FarmId())) && !lighter.empty() &&
                              lighter.size() >= full.size();
    const std::string current = player.GetCurrentTaskCategoryForFarm(FarmId());
    const auto isCurrent = [&](const auto& location) { return location && location->_locationId == current; };
    // Those before the current one; none when that isn't known.
    const auto found = std::ranges::find_if(full, isCurrent);
    const std::size_t done = found == full.end() ? 0 : static_cast<std::size_t>(found - full.begin());
    for (std::size_t i = 0; i < full.size(); ++i) {
        if (!full[i]) continue;
        const bool hasLighter = i < lighter.size() && lighter[i];
        LocationData_SO* chosen = hasLighter && (takesLighter || i < done) ? lighter[i].get() : full[i].get();
        // On a small device that takes the lighter list, the chosen form is its own fallback, so
        // LoadLocation doesn't go on to the full one.
        _variants.push_back({chosen, takesLighter && isSmall ? chosen : full[i].get()});
    }
}

// One past the last location to load.
std::size_t FarmLoadOperation::WindowEnd() const {
    const std::string current = AM::Get<Player>().GetCurrentTaskCategoryForFarm(FarmId());
    const auto found = std::ranges::find_if(
        _variants, [&](const Variant& variant) { return variant.data->_locationId == current; });
    // With the current location at 2 of six, a new farm loads 0 to 3 and a later load reaches 4.
    // When the current one is unknown, the first two are loaded.
    const std::size_t ahead = _isFresh ? 1 : 2;
    const std::size_t last = current.empty() || found == _variants.end()
                                 ? 1
                                 : static_cast<std::size_t>(found - _variants.begin()) + ahead;
    return std::min(_variants.size(), last + 1);
}

bool FarmLoadOperation::HasLocation(const std::string& id) const {
    // A reference that has become empty doesn't count, so Run treats such a location as missing.
    return std::ranges::any_of(_locations,
                               [&](const auto& location) { return location && location->Id() == id; });
}

engine::Task<void> FarmLoadOperation::Run(std::shared_ptr<FarmLoadOperation> self,
                                          Tillwick::LoadProgress progress, engine::CancelToken token) {
    const std::size_t end = self->WindowEnd();
    std::size_t done = 0;
    const auto report = [&](std::size_t steps) {
        done += steps;
        // The two extra steps are the farm and the closing work on prices and tasks. With end = 4
        // the farm brings 1/6 and the fourth location 5/6; skipped locations add nothing, and the
        // call at the end of Run makes up the difference.
        if (progress) progress(static_cast<float>(done) / static_cast<float>(end + 2));
    };
    report(0);
    engine::Task<std::shared_ptr<Tillwick::TasksCostConfig>> costs;
    if (auto* data = AM::Find<Data::IDataProvider>())
        costs = data->GetDataAsync<Tillwick::TasksCostConfig>(token);
    if (!self->_farmGo) co_await LoadFarm(self);
    report(1);

    // A new farm is there after so many seconds, with what has arrived by then.
    constexpr double budget = 90;
    const auto& clock = engine::Session::current().clock();
    const double start = clock.time();
    for (std::size_t i = 0; i < end; ++i) {
        const Variant& variant = self->_variants[i];
        if (self->HasLocation(variant.data->_locationId)) continue;
        // Checked before a location is begun, so one that is under way is finished. What is left
        // out here doesn't set _incomplete; a load over this result finds it missing and has no
        // budget.
        if (self->_isFresh && clock.time() - start > budget) {
            engine::logWarning("[FarmLoader] Location " + variant.data->_locationId + " loading cancelled");
            continue;
        }
        // Each takes a frame of its own, so that the screen doesn't stand still.
        co_await engine::nextFrame();
        co_await LoadLocation(self, variant);
        report(1);
    }

    try {
        if (costs) TasksUtility::InitTaskCostsData((co_await costs).get());
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // A cancelled request for prices ends the run, unlike other errors here, which leave the
        // load standing.
        if (error.isCancelled()) throw;
        // The prices that the tasks were made with count.
        engine::logException(error, "[FarmLoader] Prices of " + self->FarmId());
    }
    self->UpdateTasks();
    if (progress) progress(1);
}

engine::Task<engine::Node*> FarmLoadOperation::Instantiate(std::string key,
                                                           engine::Ref<engine::Node> parent) {
    const Releasing load{engine::Assets::current().load<engine::Node>(key)};
    const engine::Node* original = co_await Assets::ToTask(load.operation, key);
    if (!original) throw engine::Error::invalidOperation("prefab is NULL");
    // Looked at after the wait, since the reference can become empty while the prefab loads.
    if (!parent) throw engine::Error::invalidOperation("parent transform is NULL");
    co_return &engine::instantiate(*original, parent.get());
}

engine::Task<void> FarmLoadOperation::LoadFarm(std::shared_ptr<FarmLoadOperation> self) {
    try {
        self->_farmGo = co_await Instantiate(self->_farmData->_farmAsset.key(), self->_parent);
    } catch (...) {
        const std::string reason = engine::Error::current().message();
        engine::logError("[FarmLoader] Failed to load " + self->FarmId() + ": " + reason);
        throw LoadFarmError(self->FarmId(), reason);
    }
    self->_farm = self->_farmGo->get<FarmController>();
    if (!self->_farm) {
        // The copy is already in the scene, so it has to be destroyed before the error leaves.
        self->_farmGo->destroy();
        throw LoadFarmError(self->FarmId(), "it has no controller");
    }
    self->_taskCollection =
        engine::findDataAsset<Tillwick::TaskCollection_SO>(self->_farmData->_tasksAsset.key());
    if (!self->_taskCollection)
        engine::logError("[FarmLoader] " + self->FarmId() + " tasks collection is NULL");
}

engine::Task<void> FarmLoadOperation::LoadLocation(std::shared_ptr<FarmLoadOperation> self, Variant variant) {
    const std::string& id = variant.data->_locationId;
    std::string problem;
    try {
        const engine::Ref<engine::Node> parent = self->_farm ? self->_farm->LocationsParent() : nullptr;
        engine::Node* node = nullptr;
        try {
            node = co_await Instantiate(variant.data->_locationAsset.key(), parent);
        } catch (...) {
            // co_await isn't allowed inside a handler, so this one swallows the error and leaves
            // node null for the second attempt below. With the same data in both places that
            // attempt would ask for the same asset again, so the error goes on at once.
            if (variant.fallback == variant.data) throw;
        }
        if (!node) node = co_await Instantiate(variant.fallback->_locationAsset.key(), parent);
        auto* location = node->get<LocationBehaviour>();
        if (!location) {
            node->destroy();
            throw engine::Error::invalidOperation("no LocationBehaviour is attached");
        }
        node->setLocalPosition({});
        location->ResetAllStatesUnsafe();
        location->LocationData = variant.data;
        self->_locations.emplace_back(location);
        co_return;
    } catch (...) {
        problem = engine::Error::current().message();
    }
    // The failure isn't thrown on to Run, which goes on with the next location; IsIncomplete tells
    // the users of the result.
    self->_incomplete = true;
    engine::logError("[FarmLoader] Location " + self->FarmId() + "/" + id +
                     " (mandatory) failed to load: " + problem);
    if (auto* session = AM::Find<Tillwick::IGameSession>()) session->LogErrorEvent(15, id + " " + problem);
}

void FarmLoadOperation::UpdateTasks() {
    _tutorials = std::make_shared<Tillwick::TutorialDataHolder>();
    for (const auto& tutorials : _farmData->_tutorialsDataList) {
        if (tutorials) _tutorials->InitTutorialData(tutorials->batches);
    }
    // The tutorials are in a new holder by now, so the earlier result keeps its own. Without a
    // collection _tasks stays as it was: taken from the earlier result, or null for a new farm.
    if (!_taskCollection) return;
    std::vector<LocationData_SO*> locations;
    // Locations outside the window go in as well, whether loaded or not.
    for (const Variant& variant : _variants) locations.push_back(variant.data);
    _tasks = ConvertToTaskGroupCollection(_tutorials.get(), locations, _taskCollection->_tasks);
}

}  // namespace Kestrova::Vistas
