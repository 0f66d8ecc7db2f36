#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/maps.h"

namespace Kestrova::KeyValue {

// Texts by name. The typed readers parse with invariant rules, white space around allowed; what is missing or doesn't
// parse gives the default.
class IReadOnlyKeyValueStorage {
public:
    virtual ~IReadOnlyKeyValueStorage() = default;
    virtual std::optional<std::string> TryGetValue(std::string_view key) const = 0;

    bool HasValue(std::string_view key) const { return TryGetValue(key).has_value(); }
    std::string GetString(std::string_view key, std::string_view defaultValue = {}) const;
    std::string GetRequiredString(
        std::string_view key) const;  // an error of the kind KeyNotFound when missing
    std::optional<std::int32_t> TryGetInt(std::string_view key) const;
    std::optional<std::int64_t> TryGetLong(std::string_view key) const;
    std::optional<float> TryGetFloat(std::string_view key) const;
    std::optional<double> TryGetDouble(std::string_view key) const;
    std::optional<bool> TryGetBool(std::string_view key) const;  // "True" or "False" in any letter case
    std::int32_t GetInt(std::string_view key, std::int32_t defaultValue = 0) const {
        return TryGetInt(key).value_or(defaultValue);
    }
    std::int64_t GetLong(std::string_view key, std::int64_t defaultValue = 0) const {
        return TryGetLong(key).value_or(defaultValue);
    }
    float GetFloat(std::string_view key, float defaultValue = 0) const {
        return TryGetFloat(key).value_or(defaultValue);
    }
    double GetDouble(std::string_view key, double defaultValue = 0) const {
        return TryGetDouble(key).value_or(defaultValue);
    }
    bool GetBool(std::string_view key, bool defaultValue = false) const {
        return TryGetBool(key).value_or(defaultValue);
    }
};

class IKeyValueStorage : public IReadOnlyKeyValueStorage {
public:
    // Without a value the key is removed.
    virtual void SetValue(std::string_view key, std::optional<std::string_view> value) = 0;

    void SetInt(std::string_view key, std::int32_t value) { SetLong(key, value); }
    void SetLong(std::string_view key, std::int64_t value);
    void SetBool(std::string_view key, bool value) { SetValue(key, value ? "True" : "False"); }
};

// Texts in memory; names in exact case.
class DictionaryKeyValueStorage final : public IKeyValueStorage {
public:
    std::optional<std::string> TryGetValue(std::string_view key) const override;
    void SetValue(std::string_view key, std::optional<std::string_view> value) override;
    // Names and values in turn. The first value of a name stays; what follows an empty name is the next name.
    void AddKeyValueRange(const std::vector<std::string>& pairs);
    bool IsEmpty() const { return _values.empty(); }

private:
    engine::OrderedMap<std::string> _values;
};

}  // namespace Kestrova::KeyValue
