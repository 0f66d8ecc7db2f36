#pragma once

#include "engine/scene/scene_data.h"
#include "player/api/player.h"
#include "vistas/api/farm_assets.h"

namespace Kestrova::Vistas {

// Everything on the first farm is done, so that all its locations stand there.
inline void restoreTheFarm(Tillwick::Player& player) {
    for (const auto& task : engine::findDataAsset<Tillwick::TaskCollection_SO>("farm/tasks")->_tasks) {
        player.SetTaskDone(task.locationID, task.ID, Tillwick::FirstFarm);
        player.AddVistasSafe({task.ID, 1});
    }
}

}  // namespace Kestrova::Vistas
