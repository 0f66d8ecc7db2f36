#pragma once

#include "core/api/activity.h"
#include "core/api/sem_version.h"
#include "host/hosting/host.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/startup_service_provider.h"

namespace Kestrova::Hosting {

class HostEnvironment final : public engine::Object, public IHostEnvironment {
public:
    struct Values {
        std::string ApplicationName;
        Versioning::SemVersion ApplicationVersion;
        std::string EnvironmentName, PlatformName, DataDir, TempDir;
    };
    explicit HostEnvironment(Values values) : _values(std::move(values)) {}

    const std::string& ApplicationName() const override { return _values.ApplicationName; }
    const Versioning::SemVersion& ApplicationVersion() const override { return _values.ApplicationVersion; }
    const std::string& EnvironmentName() const override { return _values.EnvironmentName; }
    const std::string& PlatformName() const override { return _values.PlatformName; }
    const std::string& DataDir() const override { return _values.DataDir; }
    const std::string& TempDir() const override { return _values.TempDir; }
    std::string ToString() const;

private:
    Values _values;
};

// Leads the application from an empty list of services to a host: packages register start-up initializers, these run,
// the game registers its services, `Build` makes container and host. It stays alive as long as the host: start-up
// jobs that nobody waited for may still use it.
class HostBuilder : public IHostBuilder {
public:
    explicit HostBuilder(std::shared_ptr<HostEnvironment> environment);
    virtual ~HostBuilder() = default;

    const IHostEnvironment& Environment() const override { return *_environment; }
    IServiceCollection& Services() override { return _services; }
    void SetActivitySources(std::shared_ptr<Diagnostics::ActivitySource> startup,
                            std::shared_ptr<Diagnostics::ActivitySource> host);
    // Of the host; without end unless set.
    void SetStartTimeout(engine::TimeSpan timeout) { _startTimeout = timeout; }

    // Starts all start-up initializers in their order. The task ends when those have that start-up waits for; it never
    // fails. Errors in the registrations are raised by the call.
    engine::Task<void> InvokeStartupInitializersAsync(engine::TimeSpan timeout, engine::CancelToken token);
    // Once.
    std::unique_ptr<Host> Build();

protected:
    virtual std::unique_ptr<IServiceProvider> BuildServiceProvider(const IServiceCollection& services);
    virtual std::unique_ptr<Host> CreateHost(std::unique_ptr<IServiceProvider> services);

private:
    std::vector<std::shared_ptr<IStartupInitializer>> GetStartupInitializers();
    std::vector<DependencyInjection::ServiceDescriptorPtr> TakeInitializers();

    std::shared_ptr<HostEnvironment> _environment;
    SynchronizedServiceCollection _services;
    std::shared_ptr<StartupServiceProvider> _startupServiceProvider;
    std::shared_ptr<HostLifetime> _lifetime;
    std::shared_ptr<Diagnostics::ActivitySource> _startupActivitySource, _hostActivitySource;
    engine::TimeSpan _startTimeout = engine::TimeSpan::max();
    bool _buildCalled = false;
};

}  // namespace Kestrova::Hosting
