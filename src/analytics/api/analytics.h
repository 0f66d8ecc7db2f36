#pragma once

#include <string>

#include "engine/http/transports.h"
#include "host/api/service_collection.h"

namespace Kestrova::Tillwick {

// Registers the game's analytics: KSEventManager as the one IAnalyticsProvider and IAnalyticsEventLogger,
// with all that it stands on. With the host's start it tells of the new session. `lastSessionTime` is that of
// the one before, in seconds.
void AddAnalytics(IServiceCollection& services, int lastSessionTime);

// Stands in for the game's own analytics back end, below "clogger/" of the services' address: takes
// everything, and keeps what it got in this run as lines of JSON in the file.
engine::LocalTransport::Service MakeLocalAnalyticsBackEnd(std::string file);

// Stands in for the server that learns a player's habits from these lines. It knows how long the last run took:
// "session_time", in seconds.
engine::LocalTransport::Service MakeLocalHabits(std::string file);

}  // namespace Kestrova::Tillwick
