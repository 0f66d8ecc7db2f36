#pragma once

#include "engine/base/datetime.h"
#include "engine/base/object.h"

namespace Kestrova::App {

// How long the parts of start-up took: since the start of the application, except for the two that say "init" or
// "initialize" by themselves.
struct StartupMetrics final : engine::Object {
    engine::TimeSpan TimeToAwake, TimeToStart, TimeToInitialize;
    engine::TimeSpan InitializeTime;  // until the host has started
    engine::TimeSpan TimeToInitialized;
    engine::TimeSpan ConsentTime;  // nobody measures it
    engine::TimeSpan ConfigurationInitTime;
};

}  // namespace Kestrova::App
