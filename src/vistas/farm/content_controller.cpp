/*
 * Links the data of the farms with the locations that stand in the scene, and finds either by id.
 * created registers the controller with AM; SetLocations replaces the list that the lookups by
 * index or id go through. The list holds references that can become empty, so a lookup can give
 * null even for a known place.
 */
#include "vistas/farm/content_controller.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "engine/scene/reread.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "vistas/scene/location_behaviour.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::LocationData_SO;

ENGINE_DESCRIBE(ContentController) {
    FIELD(_farms);
}

void ContentController::created() {
    AM::Register<ContentController>(*this);
}

void ContentController::ReadMissingFarms() {
    if (!_farms->IsWhole()) engine::reread(*_farms);
}

Tillwick::FarmData_SO* ContentController::FarmData() const {
    return _farms->Find(AM::Get<Tillwick::Player>().CurrentFarm());
}

void ContentController::SetLocations(const std::vector<LocationBehaviour*>& locations) {
    _locations.assign(locations.begin(), locations.end());
}

LocationBehaviour* ContentController::LocationAt(int index) const {
    // Takes any index: -1, with which FarmController starts its search, or one past the end gives
    // null.
    return index >= 0 && index < static_cast<int>(_locations.size())
               ? _locations[static_cast<std::size_t>(index)].get()
               : nullptr;
}

LocationBehaviour* ContentController::TryGetLocation(const std::string& locationId) const {
    for (const auto& location : _locations) {
        if (location && location->Id() == locationId) return location.get();
    }
    return nullptr;
}

namespace {

const std::vector<engine::Ref<LocationData_SO>>& LocationsOf(const Tillwick::FarmData_SO& farm) {
    const auto* session = AM::Find<Tillwick::IGameSession>();
    // The lighter list is taken whole or not at all: if it is empty, a degraded session gets the
    // full one.
    const bool takesLighter = session && session->IsDegraded() && !farm._degradedLocationsDataList.empty();
    return takesLighter ? farm._degradedLocationsDataList : farm._locationsDataList;
}

}  // namespace

LocationData_SO* ContentController::GetLocationDataById(const std::string& id) const {
    // If two farms share a location id, the first in CombinedData wins, regular farms before
    // seasonal ones.
    for (const auto* farm : _farms->CombinedData()) {
        for (const auto& location : LocationsOf(*farm)) {
            if (location && location->_locationId == id) return location.get();
        }
    }
    return nullptr;
}

LocationData_SO* ContentController::GetFirstLocationOnTheFarm(const std::string& farm) const {
    const auto* data = _farms->Find(farm);
    return data && !LocationsOf(*data).empty() ? LocationsOf(*data).front().get() : nullptr;
}

bool ContentController::IsNeedDownloadingLocation() const {
    if (_locations.empty()) return true;
    const auto& player = AM::Get<Tillwick::Player>();
    std::string current;
    // A player without a task status on this farm starts at its first location.
    if (const auto status = player.LastTaskStatusForFarm(player.CurrentFarm())) {
        current = status->group;
    } else if (const auto* first = GetFirstLocationOnTheFarm(player.CurrentFarm())) {
        current = first->_locationId;
    }
    // "Decorations" and an empty id name no location to wait for, so they give false.
    return !current.empty() && current != "Decorations" && !TryGetLocation(current);
}

}  // namespace Kestrova::Vistas
