/*
 * Builds typed reading and writing on two virtual methods that exchange plain texts, and
 * implements them once over a map in memory. Numbers and flags are parsed anew at each read, and a
 * text that doesn't parse gives none, just like a missing key.
 */
#include "core/api/key_value.h"

#include "engine/base/error.h"
#include "engine/base/text.h"

namespace Kestrova::KeyValue {
namespace {

// A missing key never reaches the parser, but an empty text does. `parse` must return an optional,
// which sets the return type here.
template <class Parse>
auto Parsed(const IReadOnlyKeyValueStorage& storage, std::string_view key, Parse parse)
    -> decltype(parse(std::string_view())) {
    const std::optional<std::string> text = storage.TryGetValue(key);
    return text ? parse(*text) : std::nullopt;
}

}  // namespace

std::string IReadOnlyKeyValueStorage::GetString(std::string_view key, std::string_view defaultValue) const {
    // Only a missing key gives the default; a stored empty text is returned as it is.
    return TryGetValue(key).value_or(std::string(defaultValue));
}

std::string IReadOnlyKeyValueStorage::GetRequiredString(std::string_view key) const {
    if (std::optional<std::string> text = TryGetValue(key)) return *std::move(text);
    const std::string name(key);
    throw engine::Error(engine::ErrorKind::KeyNotFound,
                        "The key '" + name + "' was not found in the storage.", name);
}

std::optional<std::int32_t> IReadOnlyKeyValueStorage::TryGetInt(std::string_view key) const {
    return Parsed(*this, key, engine::parseInt<std::int32_t>);
}
std::optional<std::int64_t> IReadOnlyKeyValueStorage::TryGetLong(std::string_view key) const {
    return Parsed(*this, key, engine::parseInt64);
}
std::optional<float> IReadOnlyKeyValueStorage::TryGetFloat(std::string_view key) const {
    // Narrowed from a double, so it takes the same texts as TryGetDouble and loses the digits that
    // a float can't hold.
    const std::optional<double> value = TryGetDouble(key);
    return value ? std::optional(static_cast<float>(*value)) : std::nullopt;
}
std::optional<double> IReadOnlyKeyValueStorage::TryGetDouble(std::string_view key) const {
    return Parsed(*this, key, engine::parseDouble);
}
std::optional<bool> IReadOnlyKeyValueStorage::TryGetBool(std::string_view key) const {
    return Parsed(*this, key, engine::parseBool);
}

void IKeyValueStorage::SetLong(std::string_view key, std::int64_t value) {
    SetValue(key, std::to_string(value));
}

std::optional<std::string> DictionaryKeyValueStorage::TryGetValue(std::string_view key) const {
    const std::string* value = _values.find(key);
    return value ? std::optional(*value) : std::nullopt;
}

void DictionaryKeyValueStorage::SetValue(std::string_view key, std::optional<std::string_view> value) {
    // An empty text is a value and is stored; only none removes the key.
    if (value) {
        _values[key] = *value;
    } else {
        _values.remove(key);
    }
}

void DictionaryKeyValueStorage::AddKeyValueRange(const std::vector<std::string>& pairs) {
    // A last name without a value is dropped. An empty name moves on by one entry, not by a pair:
    // {"", "a", "1"} adds a = 1.
    for (std::size_t i = 0; i + 1 < pairs.size();) {
        if (pairs[i].empty()) {
            ++i;
        } else {
            _values.add(pairs[i], pairs[i + 1]);
            i += 2;
        }
    }
}

}  // namespace Kestrova::KeyValue
