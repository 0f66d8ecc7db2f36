#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/api/disposable.h"
#include "core/api/key_value.h"
#include "engine/base/event.h"
#include "engine/base/object.h"
#include "engine/base/task.h"
#include "engine/http/uri.h"

namespace Kestrova::Data {
class IDataProvider;
struct DataType;
}  // namespace Kestrova::Data

namespace Kestrova::Configuration {

// The remote configuration: texts by name, letter case ignored. See the typed readers of its base.
class IConfiguration : public KeyValue::IReadOnlyKeyValueStorage {};

class IConfigurationRoot : public IConfiguration {
public:
    // After a reload that brought new data.
    virtual engine::Event<>& Changed() = 0;
};

// The texts that this installation keeps for itself, letter case of names ignored.
class ISettings : public KeyValue::IKeyValueStorage {};

class IConfigurationProvider : public KeyValue::IReadOnlyKeyValueStorage {
public:
    virtual std::vector<std::string> GetKeys() const = 0;
    virtual engine::Task<void> ReloadAsync(engine::CancelToken token) = 0;
};

class IConfigurationBuilder;

// A provider that may need time to come up.
class IConfigurationSource {
public:
    virtual ~IConfigurationSource() = default;
    virtual engine::Task<std::shared_ptr<IConfigurationProvider>> BuildAsync(IConfigurationBuilder& builder,
                                                                             engine::CancelToken token) = 0;
};

class IConfigurationBuilder {
public:
    virtual ~IConfigurationBuilder() = default;
    // Where two have the same name, the later source wins.
    virtual std::vector<std::shared_ptr<IConfigurationSource>>& Sources() = 0;
};

// The application's one configuration. Reloading goes on when a provider fails, and reports all failures at
// the end.
class ConfigurationRoot final : public engine::Object,
                                public IConfigurationRoot,
                                public IDisposable,
                                public std::enable_shared_from_this<ConfigurationRoot> {
public:
    explicit ConfigurationRoot(std::vector<std::shared_ptr<IConfigurationProvider>> providers);

    // An empty name is an error. Nothing is found any more after disposal.
    std::optional<std::string> TryGetValue(std::string_view key) const override;
    engine::Event<>& Changed() override { return _changed; }
    engine::Task<void> ReloadAsync(engine::CancelToken token = {});
    void Dispose() override;

private:
    static engine::Task<void> Reload(std::shared_ptr<ConfigurationRoot> self, engine::CancelToken token);

    std::vector<std::shared_ptr<IConfigurationProvider>> _providers;
    engine::Event<> _changed;
    bool _disposed = false;
};

class ConfigurationBuilder final : public IConfigurationBuilder {
public:
    std::vector<std::shared_ptr<IConfigurationSource>>& Sources() override { return _sources; }
    // All sources load side by side; when one fails, so does the build.
    engine::Task<std::shared_ptr<ConfigurationRoot>> BuildAsync(engine::CancelToken token = {});

private:
    std::vector<std::shared_ptr<IConfigurationSource>> _sources;
};

// Adds the list of the section "gc". "{name}" in its values stands for another value of the list, or for one
// of `valueReplacements`.
IConfigurationBuilder& AddGameClientConfig(
    IConfigurationBuilder& builder, std::shared_ptr<Data::IDataProvider> dataProvider,
    std::vector<std::pair<std::string, std::string>> valueReplacements);
// What that section must be readable as.
Data::DataType GameClientConfigType();

// The settings in the file, which is made when something is first kept.
engine::Task<std::shared_ptr<ISettings>> BuildFileSettingsAsync(std::string path,
                                                                engine::CancelToken token = {});

// Values that must be there: an error of the kind KeyNotFound otherwise.
std::string GetSupportEmail(const IConfiguration& configuration);
std::string GetAssetsUrl(const IConfiguration& configuration);
std::string GetServicesUrl(const IConfiguration& configuration);
engine::Uri GetServicesUri(const IConfiguration& configuration);

}  // namespace Kestrova::Configuration

namespace Kestrova {
using Configuration::IConfiguration;
using Configuration::ISettings;
}  // namespace Kestrova
