#pragma once

#include <functional>
#include <optional>

#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "host/api/service_collection.h"

// The platform's watcher for an application that doesn't answer. The game only tells it how to behave, when it starts
// and whenever the remote configuration changes.

namespace Kestrova::Support::Anr {

ENGINE_ENUM(AnrAction, std::int32_t, Nothing, Restart, Kill)

struct AnrSupervisorOptions {
    bool Enabled = true;
    engine::TimeSpan TimeoutDuration = engine::TimeSpan(4500 * engine::TimeSpan::ticksPerMillisecond);
    engine::TimeSpan CheckInterval = engine::TimeSpan(500 * engine::TimeSpan::ticksPerMillisecond);
    AnrAction Action = AnrAction::Restart;
    bool SendFirebaseEvent = true;
};

// Gives the present options; none leaves them as they are.
using AnrSupervisorOptionsFactory =
    std::function<std::optional<AnrSupervisorOptions>(IServiceProvider& services)>;

// From the configuration's values "anr_supervisor_...", each for the segments that the player is in.
AnrSupervisorOptions BuildOptionsFromConfiguration(IServiceProvider& services);

void AddAnrSupervisor(IServiceCollection& services,
                      AnrSupervisorOptionsFactory optionsFactory = BuildOptionsFromConfiguration);

}  // namespace Kestrova::Support::Anr
