/*
 * Takes a host through its life: start, report, dispose. `StartAsync` lets one start through, and
 * `Start` runs the host initializers, waits as their modes ask, and then starts the hosted
 * services. The outcome goes to the log, the activity and the `HostLifetime`, but only if `_state`
 * is still `Starting`, since `Dispose` may come in during any wait. `Dispose` announces the stop
 * first, then disposes the container and, after it, the services made before the container.
 */
#include "host/hosting/host.h"

#include "engine/base/async.h"
#include "engine/base/type_name.h"
#include "host/hosting/initializer_run.h"
#include "host/hosting/startup_service_provider.h"

namespace Kestrova::Hosting {

using DependencyInjection::ServiceDescriptorPtr;
using DependencyInjection::ServiceLifetime;
using Diagnostics::ActivityStatus;
using engine::CancelToken;
using engine::Error;
using engine::Task;

namespace {

Task<void> StartHostedService(IHostedService* service, std::shared_ptr<Diagnostics::ActivitySource> source,
                              Logging::ILogger& logger, CancelToken token) {
    const std::string name = engine::classNameOf(*service);
    const auto activity = source ? source->StartActivity(name) : nullptr;
    Write(logger, HostEvents::HostedServiceStarted, {}, name);
    std::optional<Error> failure;
    try {
        // The service gets an empty token, so cancelling the host's start doesn't reach it.
        co_await service->StartAsync({});
    } catch (...) {
        failure = Error::current();
    }
    if (activity) {
        activity->SetStatus(failure ? ActivityStatus::Error : ActivityStatus::Ok,
                            failure ? failure->message() : "");
        activity->Dispose();
    }
    // A cancellation error is passed over in silence only when the start itself was cancelled. If
    // the service gave up for a reason of its own, it is logged as a failure. Nothing is rethrown,
    // so one service can't fail the start of the others.
    if (failure && !(failure->isCancelled() && token.isCancelled())) {
        Write(logger, HostEvents::HostedServiceFailed, failure, name, failure->message());
    }
}

}  // namespace

// Members are initialised in the order of their declaration, so `_services` is already set when
// `_logger` is taken from it. A null container throws before it is used.
Host::Host(std::unique_ptr<IServiceProvider> services)
    : _services(std::move(services)),
      _logger(_services ? _services->Get<Logging::ILogger>() : throw Error::argumentNull("services")) {}

// A vector doesn't promise in which order it destroys its elements, so they are popped one by one:
// instances made as A, B, C go as C, B, A, and none outlives an earlier one that it may use.
Host::~Host() {
    _services = nullptr;
    while (!_parts.StartupInstances.empty()) _parts.StartupInstances.pop_back();
}

Task<void> Host::StartAsync(CancelToken token) {
    if (_state == State::Disposed) throw Error::disposed(engine::classNameOf(*this));
    if (_state != State::Created) throw Error::invalidOperation("Host has already started.");
    // Set before the work begins, so a second call throws even while the first is still waiting.
    _state = State::Starting;
    return Start(token);
}

// `Dispose` may have run during a wait in `Start`. The state then stays `Disposed`, and the
// start's outcome is neither logged nor told to the lifetime.
bool Host::LeaveStarting(State state) {
    if (_state != State::Starting) return false;
    _state = state;
    return true;
}

Task<void> Host::Start(CancelToken token) {
    token.throwIfCancelled();
    // An own reference, because `Dispose` takes the one in `_parts` away.
    const auto lifetime = _parts.Lifetime;
    const auto activity =
        _parts.ActivitySource ? _parts.ActivitySource->StartActivity("HostInitialize") : nullptr;
    const auto end = [activity](ActivityStatus status, const std::string& text) {
        if (activity) activity->SetStatus(status, text);
    };
    Write(_logger, HostEvents::HostInitializeStarted, {});
    std::optional<Error> failure;
    try {
        const auto initializers = std::exchange(_parts.Initializers, {});
        if (!initializers.empty()) co_await InvokeHostInitializersAsync(initializers, token);
        // Reached only when the initializers raised nothing. A wrong descriptor or a cancelled
        // token skips the hosted services altogether.
        co_await StartHostedServicesAsync(token);
    } catch (...) {
        failure = Error::current();
    }
    if (LeaveStarting(failure ? State::StartFailed : State::Started)) {
        end(failure ? ActivityStatus::Error : ActivityStatus::Ok, failure ? failure->message() : "");
        if (!failure) {
            Write(_logger, HostEvents::HostInitializeCompleted, {});
            if (lifetime) lifetime->InvokeStarted();
        } else if (failure->isCancelled() && token.isCancelled()) {
            Write(_logger, HostEvents::HostInitializeCancelled, {});
            if (lifetime) lifetime->InvokeStartCancelled(token);
        } else {
            Write(_logger, HostEvents::HostInitializeFailed, failure, failure->message());
            if (lifetime) lifetime->InvokeStartFailed(*failure);
        }
    }
    // Outside the condition, so the activity is closed even if the host was disposed meanwhile.
    if (activity) activity->Dispose();
    if (failure) throw *failure;
}

Task<void> Host::InvokeHostInitializersAsync(std::vector<ServiceDescriptorPtr> descriptors,
                                             CancelToken token) {
    const InitializerRun run{HostInitializerEvents, _startTimeout,
                             InitializerRun::StartTimeout(_startTimeout, token), _parts.ActivitySource,
                             _logger};
    const engine::Clock& clock = engine::Session::current().clock();
    const int slice = _parts.InitializerTimeSliceMs;
    std::int32_t sliceStart = clock.tick();
    std::vector<Task<void>> tasks;
    for (const ServiceDescriptorPtr& descriptor : descriptors) {
        token.throwIfCancelled();
        if (descriptor->Lifetime != ServiceLifetime::Singleton) {
            throw Error::invalidOperation("Host initializers must be registered as singletons: " +
                                          descriptor->ToString());
        }
        // A ready instance wins over the factory. With neither, the pointer stays null and ends in
        // the same error as an instance of the wrong type.
        const std::shared_ptr<engine::Object> instance = descriptor->Instance ? descriptor->Instance
                                                         : descriptor->Factory
                                                             ? descriptor->Factory(*_services, std::string())
                                                             : nullptr;
        auto initializer = std::dynamic_pointer_cast<IHostInitializer>(instance);
        if (!initializer) {
            throw Error::invalidOperation("Invalid service descriptor for host initializer: " +
                                          descriptor->ToString());
        }
        // The qualifier is needed: inside `Host`, plain `Start` would find the member function.
        tasks.push_back(Hosting::Start(run, std::move(initializer), token));
        // The subtraction is unsigned so that a counter that wraps still gives the right span:
        // from 2147483645 to -2147483646 it yields 5.
        const auto spent = static_cast<std::int32_t>(static_cast<std::uint32_t>(clock.tick()) -
                                                     static_cast<std::uint32_t>(sliceStart));
        // With a slice of 10 ms, initializers that take 4, 4 and 3 ms of synchronous work add up
        // to 4, 8 and 11, so the wait for the next frame comes after the third. The count then
        // begins anew.
        if (spent >= slice) {
            co_await engine::nextFrame();
            sliceStart = clock.tick();
        }
    }
    co_await engine::whenAll(std::move(tasks));
}

Task<void> Host::StartHostedServicesAsync(CancelToken token) {
    std::vector<Task<void>> tasks;
    for (IHostedService* service : _services->GetAll<IHostedService>()) {
        // All services are started before the first is waited for, so a slow one doesn't hold up
        // the rest.
        tasks.push_back(StartHostedService(service, _parts.ActivitySource, _logger, token));
    }
    co_await engine::whenAll(std::move(tasks));
}

void Host::Dispose() {
    if (std::exchange(_state, State::Disposed) == State::Disposed) return;
    if (const auto lifetime = std::exchange(_parts.Lifetime, nullptr)) lifetime->InvokeStopping();
    std::vector<Error> errors;
    // Errors are collected instead of thrown, so that one failing service doesn't keep the others
    // from being disposed. Objects that aren't `IDisposable`, and null, are passed over.
    const auto dispose = [&errors](engine::Object* object) {
        try {
            if (auto* disposable = dynamic_cast<IDisposable*>(object)) disposable->Dispose();
        } catch (...) {
            errors.push_back(Error::current());
        }
    };
    dispose(dynamic_cast<engine::Object*>(_services.get()));
    for (auto instance = _parts.StartupInstances.rbegin(); instance != _parts.StartupInstances.rend();
         ++instance) {
        dispose(instance->get());
    }
    if (!errors.empty()) throw Error::aggregate(std::move(errors));
}

}  // namespace Kestrova::Hosting
