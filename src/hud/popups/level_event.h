#pragma once

#include "core/api/analytics_event.h"

namespace Kestrova::TillwickShared::UI {

// Says in which level something has happened; adds nothing outside of levels.
void AddLevelParameters(Analytics::AnalyticsEventBuilder& event);
// "Word", "Vistas" ...
std::string CurrentGameModeName();

}  // namespace Kestrova::TillwickShared::UI
