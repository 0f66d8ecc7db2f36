#include "data/config/game_client_configuration.h"

#include "engine/base/type_builder.h"

namespace Kestrova::Data {

ENGINE_DESCRIBE(GameClientConfig) {
    MARK("tag", "gc");
    FIELD(values);
}

Configuration::ConfigurationMap ToMap(const GameClientConfig& config) {
    Configuration::ConfigurationMap map;
    for (std::size_t i = 0; i + 1 < config.values.size(); i += 2) {
        const auto& key = config.values[i];
        const auto& value = config.values[i + 1];
        if (key && !engine::trim(*key).empty() && value && !value->empty()) map.Add(*key, *value);
    }
    return map;
}

}  // namespace Kestrova::Data

namespace Kestrova::Configuration {
namespace {

using engine::CancelToken;
using engine::Task;
using Provider = std::shared_ptr<IConfigurationProvider>;

constexpr std::string_view urlEnding = "_url";

Task<Provider> BuiltAfter(Task<void> loading, Provider provider) {
    co_await loading;
    co_return provider;
}

}  // namespace

Task<Provider> GameClientConfigurationSource::BuildAsync(IConfigurationBuilder&, CancelToken token) {
    return BuiltAfter(ReloadAsync(std::move(token)), shared_from_this());
}

Task<void> GameClientConfigurationSource::ReloadAsync(CancelToken token) {
    return Load(shared_from_this(), std::move(token));
}

Task<void> GameClientConfigurationSource::Load(Self self, CancelToken token) {
    const auto config = co_await self->_dataProvider->GetDataAsync<Data::GameClientConfig>(token);
    const ConfigurationMap list = config ? ToMap(*config) : ConfigurationMap();
    ConfigurationMap replacements = list;
    for (const auto& [name, value] : self->_replacements) {
        if (!value.empty()) replacements.Add(name, value);
    }
    if (const std::string* assets = replacements.Find("assets_url"))
        replacements.Add("base_url", std::string(*assets));

    auto map = std::make_shared<ConfigurationMap>();
    for (const auto& [name, value] : list.Items()) map->Add(name, ReplaceValue(value, replacements));
    self->_configMap = std::move(map);
}

std::string GameClientConfigurationSource::ReplaceValue(const std::string& value,
                                                        const ConfigurationMap& replacements) {
    std::string result;
    std::size_t copied = 0;
    for (std::size_t open = value.find('{'); open != value.npos;) {
        const std::size_t close = value.find('}', open);
        if (close == value.npos) break;
        const std::string_view name = std::string_view(value).substr(open + 1, close - open - 1);
        const std::string* replacement = replacements.Find(name);
        if (!replacement) {
            open = value.find('{', open + 1);
            continue;
        }
        result.append(value, copied, open - copied);
        result += *replacement;
        copied = close + 1;
        const bool isUrl = name.size() >= urlEnding.size() &&
                           engine::equalsIgnoreCase(name.substr(name.size() - urlEnding.size()), urlEnding);
        if (isUrl && replacement->ends_with('/') && copied < value.size() && value[copied] == '/') ++copied;
        open = value.find('{', close + 1);
    }
    return result.append(value, copied);
}

std::vector<std::string> GameClientConfigurationSource::GetKeys() const {
    std::vector<std::string> keys;
    if (const auto map = _configMap.load()) {
        for (const auto& [name, value] : map->Items()) keys.push_back(name);
    }
    return keys;
}

std::optional<std::string> GameClientConfigurationSource::TryGetValue(std::string_view key) const {
    const auto map = _configMap.load();
    const std::string* value = map ? map->Find(key) : nullptr;
    return value ? std::optional(*value) : std::nullopt;
}

Data::DataType GameClientConfigType() {
    return Data::DataType::Of<Data::GameClientConfig>();
}

IConfigurationBuilder& AddGameClientConfig(IConfigurationBuilder& builder,
                                           std::shared_ptr<Data::IDataProvider> dataProvider,
                                           GameClientConfigurationSource::Replacements valueReplacements) {
    if (!dataProvider) throw engine::Error::argumentNull("dataProvider");
    builder.Sources().push_back(std::make_shared<GameClientConfigurationSource>(
        std::move(dataProvider), std::move(valueReplacements)));
    return builder;
}

}  // namespace Kestrova::Configuration
