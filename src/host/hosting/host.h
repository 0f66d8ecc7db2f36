#pragma once

#include <memory>
#include <vector>

#include "core/api/activity.h"
#include "core/api/disposable.h"
#include "core/api/logging.h"
#include "host/api/hosting.h"

namespace Kestrova::Hosting {

class StartupServiceProvider;

// Tells whoever waits how the host's start ended, and when its stop begins.
class IHostLifetime {
public:
    virtual ~IHostLifetime() = default;
};
class HostLifetime final : public engine::Object, public IHostLifetime {
public:
    void InvokeStarted() { _start.trySetResult(true); }
    void InvokeStartCancelled(const engine::CancelToken& token) { _start.trySetCancelled(token); }
    void InvokeStartFailed(engine::Error error) {
        // Looking at the error here says that it was seen: the host has logged it.
        if (_start.trySetError(std::move(error))) static_cast<void>(_start.task().error());
    }
    void InvokeStopping() { _stop.cancel(); }

    engine::Task<bool> Started() const { return _start.task(); }
    engine::CancelToken Stopping() const { return _stop.token(); }

private:
    engine::CompletionSource<bool> _start;
    engine::CancelSource _stop;
};

// What the builder hands to the host beside the container.
struct HostParts {
    std::shared_ptr<HostLifetime> Lifetime;
    std::vector<DependencyInjection::ServiceDescriptorPtr> Initializers;
    std::shared_ptr<Diagnostics::ActivitySource> ActivitySource;
    int InitializerTimeSliceMs = 10;
    // Start-up jobs may still look services up through it.
    std::shared_ptr<StartupServiceProvider> StartupServices;
    // The services that it made before the container existed, in their order of creation.
    std::vector<std::shared_ptr<engine::Object>> StartupInstances;
};

// Owns the container and starts what needs it: the host initializers in their order, then the hosted services. Long
// lists don't freeze the screen: after each time slice of synchronous work the rest waits for the next frame. `Dispose`
// ends the use of all services; their memory goes with the host, which must outlive every operation that uses them.
class Host : public IDisposable {
public:
    explicit Host(std::unique_ptr<IServiceProvider> services);
    ~Host() override;

    IServiceProvider& Services() const { return *_services; }
    void SetParts(HostParts parts) { _parts = std::move(parts); }
    // For initializers that are awaited until the time-out; without end unless set.
    void SetStartTimeout(engine::TimeSpan timeout) { _startTimeout = timeout; }

    // Once. Failures of initializers and hosted services are logged and don't count.
    engine::Task<void> StartAsync(engine::CancelToken token);
    void Dispose() override;

private:
    enum class State { Created, Starting, Started, StartFailed, Disposed };

    engine::Task<void> Start(engine::CancelToken token);
    engine::Task<void> InvokeHostInitializersAsync(
        std::vector<DependencyInjection::ServiceDescriptorPtr> descriptors, engine::CancelToken token);
    engine::Task<void> StartHostedServicesAsync(engine::CancelToken token);
    // False when the host has been disposed meanwhile.
    bool LeaveStarting(State state);

    // The container's services may use what was made before it, so they go first.
    HostParts _parts;
    std::unique_ptr<IServiceProvider> _services;
    Logging::ILogger& _logger;
    engine::TimeSpan _startTimeout = engine::TimeSpan::max();
    State _state = State::Created;
};

}  // namespace Kestrova::Hosting
