#pragma once

#include "data/api/configuration.h"
#include "data/api/remote_archive.h"
#include "host/api/hosting.h"

namespace Kestrova::App {

// Asks the configuration server for the current archive. A fresh one takes the place of the cached or shipped one.
engine::Task<Data::Remote::FetchRequestResult> FetchConfigurationAsync(
    IConfiguration& configuration, Data::Remote::RemoteZipArchiveDataProvider& dataProvider,
    const Hosting::IHostEnvironment& environment, engine::CancelToken token);

// Does so at the start, which doesn't wait long for it, and goes on without.
class ConfigurationInitializer final : public Hosting::StartupInitializer {
public:
    static constexpr std::string_view ConfigurationFileName = "content.zip";

    ConfigurationInitializer(IConfiguration& configuration,
                             Data::Remote::RemoteZipArchiveDataProvider& dataProvider,
                             const Hosting::IHostEnvironment& environment,
                             engine::CompletionSource<void> fetched)
        : StartupInitializer("RequestConfiguration", Hosting::AwaitMode::AwaitUntilTimeout),
          _configuration(configuration),
          _dataProvider(dataProvider),
          _environment(environment),
          _fetched(std::move(fetched)) {}
    engine::Task<void> InitializeAsync(Hosting::StartupContext context, engine::CancelToken token) override;

private:
    IConfiguration& _configuration;
    Data::Remote::RemoteZipArchiveDataProvider& _dataProvider;
    const Hosting::IHostEnvironment& _environment;
    engine::CompletionSource<void> _fetched;  // set when the request is over, however it ended
};

// Collects the identifiers of device and install once the player has answered about consent, and registers them.
class AppIdentifiersInitializer final : public Hosting::StartupInitializer {
public:
    AppIdentifiersInitializer(Hosting::IHostBuilder& hostBuilder, IServiceProvider& serviceProvider)
        : StartupInitializer("RequestAppIdentifiers"),
          _hostBuilder(hostBuilder),
          _serviceProvider(serviceProvider) {}
    engine::Task<void> InitializeAsync(Hosting::StartupContext context, engine::CancelToken token) override;

private:
    Hosting::IHostBuilder& _hostBuilder;
    IServiceProvider& _serviceProvider;
};

}  // namespace Kestrova::App
