#pragma once

#include <string>

#include "engine/base/datetime.h"

namespace Kestrova::AppTools {

// What is left of a time: "3d 0h", "2h 5m", "1m 30s"; "NA" for the longest span.
std::string GetTimerString(engine::TimeSpan span);
// The same for the player's eyes: in his language, and without a second part that is 0.
std::string GetLocalizedTimerString(engine::TimeSpan span);

}  // namespace Kestrova::AppTools
