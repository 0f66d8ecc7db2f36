#pragma once

#include "ui/api/popup.h"
#include "vistas/api/farm_records.h"

namespace Kestrova::Vistas {

// What the player chooses a look for.
struct ChoicesPopupInData : Tillwick::Presentation::PopupData {
    TaskInfoPtr TaskInfo;
    Vistas::ChoiceSelectionMode ChoiceSelectionMode = Vistas::ChoiceSelectionMode::None;
    int RelatedChoiceId = 0;              // which row of looks
    bool IgnoreNonExistentTasks = false;  // the thing belongs to no task of the catalogue
};

}  // namespace Kestrova::Vistas
