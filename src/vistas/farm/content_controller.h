#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/scene/component.h"
#include "vistas/api/farm_assets.h"

namespace Kestrova::Vistas {

class LocationBehaviour;

// Knows the data of all farms, and which locations of the present one are in the scene.
class ContentController final : public engine::Component {
    ENGINE_TYPE(ContentController, engine::Component)

public:
    Tillwick::IFarmDataSet* Farms() const { return _farms.get(); }
    // Those whose record couldn't be read before.
    void ReadMissingFarms();
    // That of the player's current farm.
    Tillwick::FarmData_SO* FarmData() const;

    void SetLocations(const std::vector<LocationBehaviour*>& locations);
    // In their order; those that are gone stand as none.
    const std::vector<engine::Ref<LocationBehaviour>>& LocationsBehavioursList() const { return _locations; }
    LocationBehaviour* LocationAt(int index) const;
    LocationBehaviour* TryGetLocation(const std::string& locationId) const;
    // In any farm; the lighter one on small devices.
    Tillwick::LocationData_SO* GetLocationDataById(const std::string& id) const;
    Tillwick::LocationData_SO* GetFirstLocationOnTheFarm(const std::string& farm) const;
    // The location that the player works on isn't there yet.
    bool IsNeedDownloadingLocation() const;

    void created() override;

private:
    engine::Ref<Tillwick::FarmDataCollection_SO> _farms;
    std::vector<engine::Ref<LocationBehaviour>> _locations;
};

}  // namespace Kestrova::Vistas
