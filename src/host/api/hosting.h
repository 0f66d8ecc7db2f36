#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

#include "engine/base/cancel.h"
#include "engine/base/datetime.h"
#include "engine/base/object.h"
#include "engine/base/task.h"
#include "host/api/service_collection.h"

namespace Kestrova::Diagnostics {
class Activity;
}
namespace Kestrova::Versioning {
class SemVersion;
}

namespace Kestrova::Hosting {

// What the running application is, and where it may write.
class IHostEnvironment {
public:
    virtual ~IHostEnvironment() = default;
    virtual const std::string& ApplicationName() const = 0;
    virtual const Versioning::SemVersion& ApplicationVersion() const = 0;
    virtual const std::string& EnvironmentName() const = 0;
    // The platform that addresses, archives and content paths are filed under; a desktop run keeps "Android".
    virtual const std::string& PlatformName() const = 0;
    virtual const std::string& DataDir() const = 0;
    virtual const std::string& TempDir() const = 0;
};

// "v" and the major and minor version, such as "v2.0": what content on the servers is filed under.
std::string GetApplicationVersionTag(const IHostEnvironment& environment);

// Everything that is registered while the application starts goes through the builder's services.
class IHostBuilder {
public:
    virtual ~IHostBuilder() = default;
    virtual const IHostEnvironment& Environment() const = 0;
    virtual IServiceCollection& Services() = 0;
};

// How long start-up waits for an initializer. In every mode it is started in its turn, its end is logged, and
// its failure stops nobody.
enum class AwaitMode {
    Await = 0,              // until it ends, however long that takes
    DoNotAwait = 1,         // not at all
    AwaitUntilTimeout = 2,  // until it ends or the shared time-out is over; it then goes on in the background
};
using StartupInitializerAwaitMode = AwaitMode;
using HostInitializerAwaitMode = AwaitMode;

struct InitializerContext {
    // The traced run of this initializer; none when nothing listens.
    std::shared_ptr<Diagnostics::Activity> Activity;
    engine::TimeSpan Timeout;
};
using StartupContext = InitializerContext;
using HostInitializerContext = InitializerContext;

// A short job at the very start, before the game registers its services: consent, remote configuration,
// segments. It finds the services registered so far through the provider that its factory gets.
class IStartupInitializer {
public:
    virtual ~IStartupInitializer() = default;
    // The class name stands in for an empty one.
    virtual std::string Name() const = 0;
    virtual StartupInitializerAwaitMode AwaitMode() const = 0;
    virtual engine::Task<void> InitializeAsync(StartupContext context, engine::CancelToken token) = 0;
};

// A set-up job that needs the finished container. Initializers start in the order of their registration, on
// the main thread; after each 10 ms of their synchronous work the next ones wait for a later frame.
class IHostInitializer {
public:
    virtual ~IHostInitializer() = default;
    // The class name stands in for an empty one.
    virtual std::string Name() const = 0;
    virtual HostInitializerAwaitMode AwaitMode() const = 0;
    virtual engine::Task<void> InitializeAsync(HostInitializerContext context, engine::CancelToken token) = 0;
};

// A long-running service, started once after all host initializers.
class IHostedService {
public:
    virtual ~IHostedService() = default;
    virtual engine::Task<void> StartAsync(engine::CancelToken token) = 0;
};

// Bases of initializer classes.
class StartupInitializer : public engine::Object, public IStartupInitializer {
public:
    explicit StartupInitializer(std::string name = {}, Hosting::AwaitMode mode = Hosting::AwaitMode::Await)
        : _name(std::move(name)), _awaitMode(mode) {}
    std::string Name() const override { return _name; }
    Hosting::AwaitMode AwaitMode() const override { return _awaitMode; }

private:
    std::string _name;
    Hosting::AwaitMode _awaitMode;
};
class HostInitializer : public engine::Object, public IHostInitializer {
public:
    explicit HostInitializer(std::string name = {}, Hosting::AwaitMode mode = Hosting::AwaitMode::Await)
        : _name(std::move(name)), _awaitMode(mode) {}
    std::string Name() const override { return _name; }
    Hosting::AwaitMode AwaitMode() const override { return _awaitMode; }

private:
    std::string _name;
    Hosting::AwaitMode _awaitMode;
};

using InitializeCallback =
    std::function<engine::Task<void>(IServiceProvider& services, engine::CancelToken token)>;

// Start-up initializers can be registered in the root's start-up hook only.
void AddStartupInitializer(IServiceCollection& services, InitializeCallback initializer, std::string name,
                           AwaitMode mode = AwaitMode::Await);
void AddHostInitializer(IServiceCollection& services, InitializeCallback initializer, std::string name,
                        AwaitMode mode = AwaitMode::Await);
void AddHostInitializer(IServiceCollection& services,
                        std::function<void(IServiceProvider& services)> initializer, std::string name,
                        AwaitMode mode = AwaitMode::Await);

// For initializer classes: the factory makes one.
template <class Factory>
requires std::is_convertible_v<
    typename DependencyInjection::detail::Pointee<std::invoke_result_t<Factory&, IServiceProvider&>>::Type*,
    IStartupInitializer*> void
AddStartupInitializer(IServiceCollection& services, Factory factory) {
    services.AddSingleton<IStartupInitializer>(std::move(factory));
}
template <class Factory>
requires std::is_convertible_v<
    typename DependencyInjection::detail::Pointee<std::invoke_result_t<Factory&, IServiceProvider&>>::Type*,
    IHostInitializer*> void
AddHostInitializer(IServiceCollection& services, Factory factory) {
    services.AddSingleton<IHostInitializer>(std::move(factory));
}

}  // namespace Kestrova::Hosting
