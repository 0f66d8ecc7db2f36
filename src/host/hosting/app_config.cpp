/*
 * Lists the fields of the build and configuration types for the engine, looks up configured values
 * and puts together download addresses. Lookups go through a map that is made from the serialized
 * pairs on first use. The address functions for configs and content take a required base address
 * from the configuration, check the version tag and hand over to the one GetContentUrl that joins
 * the parts. The chosen AppConfig is kept in the current session.
 */
#include "host/api/app_config.h"

#include "engine/base/session.h"
#include "engine/base/type_builder.h"

namespace Kestrova::App {

using engine::Error;

ENGINE_DESCRIBE(BuildInfo) {
    FIELD(_major);
    FIELD(_minor);
    FIELD(_patch);
    FIELD(_majorMinorPatch);
    FIELD(_semVer);
    FIELD(_branch);
    FIELD(_sha);
    FIELD(_scriptingDefines);
    FIELD(_platform);
    FIELD(_tag);
    FIELD(_versionCode);
}

// _keyValueMap isn't listed: KeyValues derives it from _keyValues.
ENGINE_DESCRIBE(SerializableAppConfig) {
    FIELD(_configName);
    FIELD(_environmentName);
    FIELD(_userName);
    FIELD(_keyValues);
}

ENGINE_DESCRIBE(SerializableAppConfig::KeyValue) {
    FIELD(Key);
    FIELD(Value);
}

std::string BuildInfo::ToString() const {
    return "SemVer: " + _semVer + "\nBranch: " + _branch + "\nCommit: " + _sha +
           "\nScriptingDefines: " + _scriptingDefines + "\nTag: " + _tag + "\nPlatform: " + _platform +
           "\nVersionCode: " + std::to_string(_versionCode) + "\n";
}

// Built only while _keyValueMap is unset, so a change to _keyValues after the first call goes
// unseen until the map is reset.
const SerializableAppConfig::Map& SerializableAppConfig::KeyValues() const {
    if (!_keyValueMap) {
        _keyValueMap.emplace();
        for (const KeyValue& entry : _keyValues) {
            // Entries without a key or a value are skipped. Of two entries with the same key the
            // later wins: ("a", "1") and then ("a", "2") give "2".
            if (!entry.Key.empty() && entry.Value) (*_keyValueMap)[entry.Key] = *entry.Value;
        }
    }
    return *_keyValueMap;
}

std::optional<std::string> SerializableAppConfig::TryGetValue(std::string_view key) const {
    const std::string* value = KeyValues().find(key);
    return value ? std::optional(*value) : std::nullopt;
}

std::vector<std::string> SerializableAppConfig::GetKeys() const {
    std::vector<std::string> keys;
    for (const auto& [key, value] : KeyValues()) keys.push_back(key);
    return keys;
}

// The configuration is its own provider, so neither the builder nor the token is used.
// shared_from_this needs the object to be owned by a shared_ptr already.
engine::Task<std::shared_ptr<Configuration::IConfigurationProvider>> SerializableAppConfig::BuildAsync(
    Configuration::IConfigurationBuilder&, engine::CancelToken) {
    return engine::taskOf(std::shared_ptr<Configuration::IConfigurationProvider>(shared_from_this()));
}

std::string SerializableAppConfig::GetConfigsUrl(std::string_view fileName,
                                                 std::string_view versionTag) const {
    // An empty file name passes here and gives the folder's address, whereas the free
    // GetConfigsUrl throws for it.
    if (versionTag.empty()) throw Error::argument("versionTag");
    // The App:: is needed, because inside the class the member GetContentUrl hides the free
    // functions of that name.
    return App::GetContentUrl(GetRequiredString(ConfigsUrlKey), ConfigsPath, fileName, versionTag, {},
                              _userName);
}

std::string SerializableAppConfig::GetContentUrl(std::string_view fileName, std::string_view versionTag,
                                                 std::string_view platformName) const {
    if (versionTag.empty()) throw Error::argument("versionTag");
    if (platformName.empty()) throw Error::argument("platformName");
    return App::GetContentUrl(GetRequiredString(AssetsUrlKey), ContentPath, fileName, versionTag,
                              platformName, _userName);
}

std::string GetConfigsUrl(const Kestrova::KeyValue::IReadOnlyKeyValueStorage& configuration,
                          std::string_view fileName, std::string_view versionTag, std::string_view userName) {
    if (fileName.empty()) throw Error::argument("fileName");
    if (versionTag.empty()) throw Error::argument("versionTag");
    return GetContentUrl(configuration.GetRequiredString(SerializableAppConfig::ConfigsUrlKey),
                         SerializableAppConfig::ConfigsPath, fileName, versionTag, {}, userName);
}

// Gives the folder of one version and platform, ending in '/', since no file name is passed on.
std::string GetContentUrl(const Kestrova::KeyValue::IReadOnlyKeyValueStorage& configuration,
                          std::string_view versionTag, std::string_view platformTag,
                          std::string_view userName) {
    if (versionTag.empty()) throw Error::argument("versionTag");
    if (platformTag.empty()) throw Error::argument("platformTag");
    return GetContentUrl(configuration.GetRequiredString(SerializableAppConfig::AssetsUrlKey),
                         SerializableAppConfig::ContentPath, {}, versionTag, platformTag, userName);
}

std::string GetCredentialsUrl(const Kestrova::KeyValue::IReadOnlyKeyValueStorage& configuration) {
    return configuration.GetRequiredString(SerializableAppConfig::CredentialsUrlKey);
}

// Joins base, path, version and platform with single slashes, then adds the file name: "base",
// "/x/", "f.json", "12", "android" and "dev" give "base/x/12-dev/android/f.json". Empty parts are
// left out, and the user name counts only together with a version tag.
std::string GetContentUrl(std::string_view baseUrl, std::string_view path, std::string_view fileName,
                          std::string_view versionTag, std::string_view platformName,
                          std::string_view userName) {
    if (baseUrl.empty()) throw Error::argument("baseUrl");
    std::string url(baseUrl);
    // Leaves the address ending in '/' whatever it is given, but drops just one leading slash from
    // the segment.
    const auto append = [&url](std::string_view segment) {
        if (!url.ends_with('/')) url += '/';
        url += segment.substr(segment.starts_with('/') ? 1 : 0);
        if (!url.ends_with('/')) url += '/';
    };
    // An empty segment only closes the base with '/', so the file name is set apart even when
    // every other part is empty.
    append({});
    if (!path.empty()) append(path);
    if (!versionTag.empty()) {
        // Both branches make a std::string, which lives until append returns, so the view of it
        // stays valid.
        append(userName.empty() ? std::string(versionTag)
                                : std::string(versionTag) + "-" + std::string(userName));
    }
    if (!platformName.empty()) append(platformName);
    // Added unchanged, so the file name must come without a leading slash.
    return url + std::string(fileName);
}

}  // namespace Kestrova::App

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(AppConfig) {
    FIELD(_overrideVersionTag);
    FIELD(_versionTag);
    FIELD(_overridePlatformTag);
    FIELD(_platformTag);
    FIELD(_overrideSheet);
    FIELD(_sheetId);
    FIELD(_overrideVistasSheet);
    FIELD(_vistasSheetId);
    FIELD(GuestUsers);
}

namespace {
// The session finds its objects by type; this wrapper gives the chosen configuration a type of its
// own.
struct ChosenConfig {
    std::shared_ptr<AppConfig> config;
};
}  // namespace

// Returns a reference, so callers can replace the configuration for the current session. The
// pointer is null until one has been assigned.
std::shared_ptr<AppConfig>& AppConfig::Default() {
    return engine::Session::current().get<ChosenConfig>().config;
}

}  // namespace Kestrova::Tillwick
