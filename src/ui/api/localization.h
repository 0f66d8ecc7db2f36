#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/culture.h"
#include "engine/base/event.h"
#include "engine/base/type_info.h"

namespace Kestrova::Localization {

class ILocalizationProvider {
public:
    virtual ~ILocalizationProvider() = default;
    virtual const engine::Culture& Culture() const = 0;
    virtual std::optional<std::string> TryGetString(std::string_view key) const = 0;
    // Called with the new culture whenever it changes.
    virtual engine::Subscription SubscribeChanged(std::function<void(const engine::Culture&)> action) = 0;
};

// The texts of one language.
class DictionaryLocalizationProvider final : public ILocalizationProvider {
public:
    explicit DictionaryLocalizationProvider(const engine::Culture& culture) : _culture(culture) {}

    const engine::Culture& Culture() const override { return _culture; }
    std::optional<std::string> TryGetString(std::string_view key) const override;
    engine::Subscription SubscribeChanged(std::function<void(const engine::Culture&)>) override { return {}; }
    // Keys and values in turn. An empty key is skipped alone; the first value of a key stays.
    void AddKeyValueRange(const std::vector<std::string>& pairs);

private:
    const engine::Culture& _culture;
    std::map<std::string, std::string, std::less<>> _texts;
};

// One language's texts as they are stored.
struct LocalizationDto {
    ENGINE_RECORD(LocalizationDto)
    std::string l;
    std::vector<std::string> lt;

    // An error when the table is for another language than the expected one.
    std::shared_ptr<DictionaryLocalizationProvider> ToDictionary(
        const engine::Culture* expectedCulture) const;
};

// A text in a record that the configuration may also have in the player's language.
struct LocalizedTextDto {
    ENGINE_RECORD(LocalizedTextDto)
    std::string s, sl;  // the text, and its key

    std::string Text() const;  // in the player's language, where there is one
};

// The provider that all screens ask. It is set once in a session.
class LocalizationProvider {
public:
    static ILocalizationProvider* Shared();
    static void SetShared(std::shared_ptr<ILocalizationProvider> provider);
    // The shared provider's, or none.
    static const engine::Culture* Culture();
};

// The text for a key in the player's language, or the given one. The caller fills the holes.
std::string Localized(std::string_view key, std::string_view defaultValue);
inline std::string Localized(std::string_view key) {
    return Localized(key, key);
}
bool IsRightToLeft();

}  // namespace Kestrova::Localization

namespace Kestrova {
using Localization::IsRightToLeft;
using Localization::Localized;
}  // namespace Kestrova
