#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "data/api/configuration.h"
#include "data/api/data_provider.h"
#include "data/config/configuration_map.h"

namespace Kestrova::Data {

// The section "gc": the remote list of settings, names and values in turn.
struct GameClientConfig : StructuredData {
    ENGINE_RECORD_OF(GameClientConfig, StructuredData)
    std::vector<std::optional<std::string>> values;
};

// Pairs without a name or without a value are left out; the first value of a name stays.
Configuration::ConfigurationMap ToMap(const GameClientConfig& config);

}  // namespace Kestrova::Data

namespace Kestrova::Configuration {

// The remote list as a part of the configuration. Each load replaces all values at once; when it fails, the
// last ones stay.
class GameClientConfigurationSource final
    : public engine::Object,
      public IConfigurationSource,
      public IConfigurationProvider,
      public std::enable_shared_from_this<GameClientConfigurationSource> {
public:
    using Replacements = std::vector<std::pair<std::string, std::string>>;
    GameClientConfigurationSource(std::shared_ptr<Data::IDataProvider> dataProvider,
                                  Replacements replacements)
        : _dataProvider(std::move(dataProvider)), _replacements(std::move(replacements)) {}

    engine::Task<std::shared_ptr<IConfigurationProvider>> BuildAsync(IConfigurationBuilder& builder,
                                                                     engine::CancelToken token) override;
    engine::Task<void> ReloadAsync(engine::CancelToken token) override;
    std::vector<std::string> GetKeys() const override;
    std::optional<std::string> TryGetValue(std::string_view key) const override;

    // Puts the table's values in place of "{name}", in one pass. A name that ends with "_url" takes the slash
    // behind it along when its value ends with one. Unknown names stay as they are.
    static std::string ReplaceValue(const std::string& value, const ConfigurationMap& replacements);

private:
    using Self = std::shared_ptr<GameClientConfigurationSource>;
    static engine::Task<void> Load(Self self, engine::CancelToken token);

    std::shared_ptr<Data::IDataProvider> _dataProvider;
    Replacements _replacements;
    std::atomic<std::shared_ptr<const ConfigurationMap>> _configMap;  // none before the first load
};

}  // namespace Kestrova::Configuration
