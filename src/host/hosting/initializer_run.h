#pragma once

#include "core/api/activity.h"
#include "engine/base/async.h"
#include "host/api/hosting.h"
#include "host/hosting/host_events.h"

namespace Kestrova::Hosting {

// What the initializers of one start have in common.
struct InitializerRun {
    const InitializerEvents& Events;
    engine::TimeSpan Timeout;
    // One timer for all: over when the time is, or when the start is cancelled.
    engine::Task<void> TimeoutTask;
    std::shared_ptr<Diagnostics::ActivitySource> ActivitySource;
    Logging::ILogger& Logger;

    // A time-out of zero is over at once; the longest span never is.
    static engine::Task<void> StartTimeout(engine::TimeSpan timeout, engine::CancelToken token);
};

// Starts an initializer, logs and traces its run, and gives what its mode says to wait for. It never fails.
engine::Task<void> Start(const InitializerRun& run, std::shared_ptr<IStartupInitializer> initializer,
                         engine::CancelToken token);
engine::Task<void> Start(const InitializerRun& run, std::shared_ptr<IHostInitializer> initializer,
                         engine::CancelToken token);

}  // namespace Kestrova::Hosting
