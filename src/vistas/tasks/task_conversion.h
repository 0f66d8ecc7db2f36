#pragma once

#include <memory>
#include <vector>

#include "vistas/api/farm_assets.h"
#include "vistas/api/task_catalogue.h"

namespace Kestrova::Vistas {

// Makes the catalogue of a farm from its data. Mistakes in the data are reported, and stop nothing. Tasks without a
// location are left out.
std::shared_ptr<TasksInfoData> ConvertToTaskGroupCollection(
    const Tillwick::TutorialDataHolder* tutorials, const std::vector<Tillwick::LocationData_SO*>& locations,
    const std::vector<Tillwick::TaskData_SO>& tasks);

}  // namespace Kestrova::Vistas
