#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "data/api/configuration.h"
#include "engine/base/field_types.h"
#include "engine/base/maps.h"
#include "host/api/application.h"

// What ships inside the application and tells it what it is and where its servers are.

namespace Kestrova::App {

// Filled by the build.
class BuildInfo final : public engine::Object, public IApplicationBuildInfo {
    ENGINE_RECORD(BuildInfo)

public:
    int Major() const override { return _major; }
    int Minor() const override { return _minor; }
    int Patch() const override { return _patch; }
    const std::string& MajorMinorPatch() const override { return _majorMinorPatch; }
    int VersionCode() const override { return _versionCode; }
    bool IsRelease() const override { return true; }
    const std::string& SemVer() const { return _semVer; }
    const std::string& Branch() const { return _branch; }
    const std::string& Sha() const { return _sha; }
    const std::string& ScriptingDefines() const { return _scriptingDefines; }
    const std::string& Platform() const { return _platform; }
    const std::string& Tag() const { return _tag; }
    std::string ToString() const;

private:
    int _major = 0, _minor = 0, _patch = 0;
    std::string _majorMinorPatch, _semVer, _branch, _sha, _scriptingDefines, _platform, _tag;
    int _versionCode = 0;
};

// The built-in configuration: names, and above all the base addresses of the servers. It is the first source of the
// configuration, so that the remote one can replace any of its values. It is loaded with the scene and doesn't change.
class SerializableAppConfig : public engine::Object,
                              public Configuration::IConfigurationSource,
                              public Configuration::IConfigurationProvider,
                              public std::enable_shared_from_this<SerializableAppConfig> {
    ENGINE_RECORD(SerializableAppConfig)

public:
    static constexpr std::string_view ConfigsPath = "Configs", ContentPath = "Content";
    static constexpr std::string_view ConfigsUrlKey = "configs_url", AssetsUrlKey = "assets_url",
                                      ServicesUrlKey = "services_url", CredentialsUrlKey = "credential_url";

    std::string ConfigName() const { return _configName.empty() ? "Default" : _configName; }
    std::string EnvironmentName() const {
        return _environmentName.empty() ? "Development" : _environmentName;
    }
    std::string UserName() const { return _userName; }

    // Of this installation's archives of configuration and content. An error when the base address is missing.
    std::string GetConfigsUrl(std::string_view fileName, std::string_view versionTag) const;
    std::string GetContentUrl(std::string_view fileName, std::string_view versionTag,
                              std::string_view platformName) const;

    std::optional<std::string> TryGetValue(std::string_view key) const override;
    std::vector<std::string> GetKeys() const override;
    engine::Task<void> ReloadAsync(engine::CancelToken) override { return engine::doneTask(); }
    engine::Task<std::shared_ptr<Configuration::IConfigurationProvider>> BuildAsync(
        Configuration::IConfigurationBuilder& builder, engine::CancelToken token) override;

private:
    struct KeyValue {
        ENGINE_RECORD(KeyValue)
        std::string Key;
        std::optional<std::string> Value;
    };
    using Map = engine::OrderedMap<std::string, engine::NamesIgnoringCase>;
    // Entries without a name or value don't count; of equal names the last does.
    const Map& KeyValues() const;

    std::string _configName, _environmentName, _userName;
    std::vector<KeyValue> _keyValues;
    mutable std::optional<Map> _keyValueMap;
};

// Addresses on the servers from the configuration's values. Missing values are errors of the kind KeyNotFound, empty
// arguments argument errors.
std::string GetConfigsUrl(const Kestrova::KeyValue::IReadOnlyKeyValueStorage& configuration,
                          std::string_view fileName, std::string_view versionTag,
                          std::string_view userName = {});
std::string GetContentUrl(const Kestrova::KeyValue::IReadOnlyKeyValueStorage& configuration,
                          std::string_view versionTag, std::string_view platformTag,
                          std::string_view userName = {});
std::string GetCredentialsUrl(const Kestrova::KeyValue::IReadOnlyKeyValueStorage& configuration);

// "base/path/version-user/platform/file", without the parts that are empty.
std::string GetContentUrl(std::string_view baseUrl, std::string_view path, std::string_view fileName,
                          std::string_view versionTag, std::string_view platformName,
                          std::string_view userName);

}  // namespace Kestrova::App

namespace Kestrova::Tillwick {

class AppConfig final : public App::SerializableAppConfig, public IAppConfig {
    ENGINE_RECORD_OF(AppConfig, App::SerializableAppConfig)

public:
    std::string UserName() const override { return SerializableAppConfig::UserName(); }
    std::string VersionTag() const override { return _overrideVersionTag ? _versionTag : std::string(); }
    std::string PlatformTag() const override { return _overridePlatformTag ? _platformTag : std::string(); }

    // Takes the place of the application's own in this session. Testers choose it before the start.
    static std::shared_ptr<AppConfig>& Default();

    // Saves that testers can load.
    std::vector<std::string> GuestUsers;

private:
    bool _overrideVersionTag = false, _overridePlatformTag = false, _overrideSheet = false,
         _overrideVistasSheet = false;
    std::string _versionTag, _platformTag, _sheetId, _vistasSheetId;
};

}  // namespace Kestrova::Tillwick
