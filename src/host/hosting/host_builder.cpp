/*
 * Collects service registrations, runs the start-up initializers among them and turns the rest
 * into a container and a host. Start-up initializers are made through `_startupServiceProvider`,
 * since no container exists yet; host initializers are only taken out of the list by `Build` and
 * made later by the host. `InvokeStartupInitializersAsync` has to come before `Build`, which
 * removes their registrations and makes the list read-only. The functions at the end wrap plain
 * callbacks as initializers of either kind.
 */
#include "host/hosting/host_builder.h"

#include "engine/base/async.h"
#include "host/hosting/initializer_run.h"
#include "host/hosting/service_provider.h"

namespace Kestrova::Hosting {

using DependencyInjection::ServiceDescriptorPtr;
using DependencyInjection::ServiceLifetime;
using engine::Error;
using engine::Task;

std::string GetApplicationVersionTag(const IHostEnvironment& environment) {
    return "v" + environment.ApplicationVersion().ToString("MM");
}

std::string HostEnvironment::ToString() const {
    return "ApplicationName = " + _values.ApplicationName + " v" + _values.ApplicationVersion.ToString() +
           ", EnvironmentName = " + _values.EnvironmentName + ", PlatformName = " + _values.PlatformName;
}

// The lifetime is registered as a service and later also given to the host, so whoever resolves
// `IHostLifetime` waits on the same object that the host reports to.
HostBuilder::HostBuilder(std::shared_ptr<HostEnvironment> environment)
    : _environment(std::move(environment)),
      _startupServiceProvider(std::make_shared<StartupServiceProvider>(_services)),
      _lifetime(std::make_shared<HostLifetime>()) {
    if (!_environment) throw Error::argumentNull("environment");
    _services.AddSingleton<IHostEnvironment>(_environment);
    _services.AddSingleton<IHostLifetime>(_lifetime);
}

void HostBuilder::SetActivitySources(std::shared_ptr<Diagnostics::ActivitySource> startup,
                                     std::shared_ptr<Diagnostics::ActivitySource> host) {
    _startupActivitySource = std::move(startup);
    _hostActivitySource = std::move(host);
}

std::vector<std::shared_ptr<IStartupInitializer>> HostBuilder::GetStartupInitializers() {
    std::vector<std::shared_ptr<IStartupInitializer>> initializers;
    // The loop takes no count beforehand and ends when `At` gives null, so a registration appended
    // by a factory during the loop is reached as well.
    for (std::size_t i = 0; const ServiceDescriptorPtr descriptor = _services.At(i); ++i) {
        if (descriptor->Identifier.ServiceType != typeid(IStartupInitializer)) continue;
        if (descriptor->Lifetime != ServiceLifetime::Singleton) {
            throw Error::invalidOperation("Startup initializers must be registered as singletons: " +
                                          descriptor->ToString());
        }
        const std::shared_ptr<engine::Object> instance =
            descriptor->Instance  ? descriptor->Instance
            : descriptor->Factory ? descriptor->Factory(*_startupServiceProvider, std::string())
                                  : nullptr;
        auto initializer = std::dynamic_pointer_cast<IStartupInitializer>(instance);
        if (!initializer) {
            throw Error::invalidOperation("No implementation factory provided for the startup initializer: " +
                                          descriptor->ToString());
        }
        initializers.push_back(std::move(initializer));
    }
    return initializers;
}

Task<void> HostBuilder::InvokeStartupInitializersAsync(engine::TimeSpan timeout, engine::CancelToken token) {
    // All initializers are made before the first one starts, so a wrong registration throws before
    // any of them has run.
    const auto initializers = GetStartupInitializers();
    const InitializerRun run{StartupInitializerEvents, timeout, InitializerRun::StartTimeout(timeout, token),
                             _startupActivitySource, _startupServiceProvider->Get<Logging::ILogger>()};
    _services.SetStartupCompleted();
    std::vector<Task<void>> tasks;
    for (const auto& initializer : initializers) {
        // This function isn't a coroutine, so a cancelled token throws out of the call itself and
        // not through the returned task.
        token.throwIfCancelled();
        tasks.push_back(Start(run, initializer, token));
    }
    return engine::whenAll(std::move(tasks));
}

std::vector<ServiceDescriptorPtr> HostBuilder::TakeInitializers() {
    std::vector<ServiceDescriptorPtr> hostInitializers;
    for (std::size_t i = 0; const ServiceDescriptorPtr descriptor = _services.At(i);) {
        const std::type_index type = descriptor->Identifier.ServiceType;
        if (type == typeid(IHostInitializer)) hostInitializers.push_back(descriptor);
        if (type == typeid(IHostInitializer) || type == typeid(IStartupInitializer)) {
            // The next entry moves into the freed place, so the index stays. With A, a start-up
            // initializer, a host initializer and B, index 1 is read three times: both
            // initializers go, the host's is kept in the result, and A and B remain.
            _services.RemoveAt(i);
        } else {
            ++i;
        }
    }
    return hostInitializers;
}

std::unique_ptr<Host> HostBuilder::Build() {
    // The flag is set before the work, so a `Build` that failed can't be repeated either; by then
    // the list may already have lost its initializers.
    if (std::exchange(_buildCalled, true)) throw Error::invalidOperation("Build can only be called once.");
    // The initializers must leave the list before the container is built from it, so that it
    // doesn't hold them too.
    HostParts parts{_lifetime, TakeInitializers(), _hostActivitySource};
    _services.MakeReadOnly();
    std::unique_ptr<IServiceProvider> services = BuildServiceProvider(_services);
    _startupServiceProvider->Reset(*services);
    // Callback initializers keep a plain reference to this provider, and some may still be
    // running. The host's share keeps it alive for them.
    parts.StartupServices = _startupServiceProvider;
    parts.StartupInstances = _startupServiceProvider->TakeCreated();
    std::unique_ptr<Host> host = CreateHost(std::move(services));
    // The parts arrive after construction, so an override of `CreateHost` needs to pass on only
    // the container, but a derived host can't count on them in its constructor.
    host->SetParts(std::move(parts));
    host->SetStartTimeout(_startTimeout);
    return host;
}

std::unique_ptr<IServiceProvider> HostBuilder::BuildServiceProvider(const IServiceCollection& services) {
    // Without the qualifier the member function would call itself.
    return DependencyInjection::BuildServiceProvider(services);
}

std::unique_ptr<Host> HostBuilder::CreateHost(std::unique_ptr<IServiceProvider> services) {
    return std::make_unique<Host>(std::move(services));
}

// Initializers made of a callback.

namespace {

template <class Base>
struct CallbackInitializer final : Base {
    CallbackInitializer(IServiceProvider& services, InitializeCallback callback, std::string name,
                        Hosting::AwaitMode mode)
        : Base(std::move(name), mode), services(services), callback(std::move(callback)) {}
    Task<void> InitializeAsync(InitializerContext, engine::CancelToken token) override {
        // A callback that throws before it returns a task throws right here, inside the `try` of
        // the run that called it, and is logged like any other failure.
        return callback(services, token);
    }
    // Not owned: the provider must outlive the callback's work, even when nobody waits for it.
    IServiceProvider& services;
    InitializeCallback callback;
};

}  // namespace

void AddStartupInitializer(IServiceCollection& services, InitializeCallback initializer, std::string name,
                           AwaitMode mode) {
    // An empty callback is refused at registration, where the caller is still known, and not when
    // the initializer runs.
    if (!initializer) throw Error::argumentNull("initializer");
    // Captures by value, because the factory runs long after this call has returned.
    services.AddSingleton<IStartupInitializer>([=](IServiceProvider& provider) {
        return std::make_unique<CallbackInitializer<StartupInitializer>>(provider, initializer, name, mode);
    });
}

void AddHostInitializer(IServiceCollection& services, InitializeCallback initializer, std::string name,
                        AwaitMode mode) {
    if (!initializer) throw Error::argumentNull("initializer");
    services.AddSingleton<IHostInitializer>([=](IServiceProvider& provider) {
        return std::make_unique<CallbackInitializer<HostInitializer>>(provider, initializer, name, mode);
    });
}

void AddHostInitializer(IServiceCollection& services,
                        std::function<void(IServiceProvider& services)> initializer, std::string name,
                        AwaitMode mode) {
    if (!initializer) throw Error::argumentNull("initializer");
    AddHostInitializer(services,
                       InitializeCallback([initializer = std::move(initializer)](IServiceProvider& provider,
                                                                                 engine::CancelToken) {
                           // The callback does all its work within the call, so it is over before
                           // any waiting begins, whatever the mode, and it counts in full towards
                           // the host's time slice.
                           initializer(provider);
                           return engine::doneTask();
                       }),
                       std::move(name), mode);
}

}  // namespace Kestrova::Hosting
