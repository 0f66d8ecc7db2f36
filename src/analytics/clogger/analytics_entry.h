#pragma once

#include <string>

#include "core/api/analytics_event.h"
#include "engine/base/maps.h"

namespace Kestrova {
class Player2;
}

namespace Kestrova::Analytics::CLogger {

class AnalyticsAppInfo;

using UserProperties = engine::OrderedMapIgnoringCase<AnalyticsEventParameter::Value>;

// These names belong to the player's own data. In any letter case.
bool IsReservedUserProperty(std::string_view name);

// One event as a line of JSON, the way the back end reads it: with the device, the player, his properties and
// what he owns at this moment. Members that have one name are all written.
std::string WriteEntry(const AnalyticsEvent& event, const AnalyticsAppInfo& appInfo, const Player2& player,
                       const UserProperties& userProperties);

}  // namespace Kestrova::Analytics::CLogger
