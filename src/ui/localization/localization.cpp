/*
 * Keeps one localization provider for the session and reads texts through it. The provider can be
 * set only once, which also makes its culture the current one; until then lookups give the default
 * text. Tables arrive as flat lists in which keys and texts alternate, and ToDictionary turns such
 * a list into a provider for one culture.
 */
#include "ui/api/localization.h"
#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Localization {
namespace {

struct SharedProvider {
    std::shared_ptr<ILocalizationProvider> provider;
};

SharedProvider& State() {
    return engine::Session::current().get<SharedProvider>();
}

}  // namespace

std::optional<std::string> DictionaryLocalizationProvider::TryGetString(std::string_view key) const {
    const auto text = _texts.find(key);
    return text == _texts.end() ? std::nullopt : std::optional(text->second);
}

// An empty string in a key's place is skipped, so the list gets back in step: "a", "1", "", "b",
// "2" gives a=1 and b=2. A last key without a text is dropped. emplace keeps the first text of a
// repeated key.
void DictionaryLocalizationProvider::AddKeyValueRange(const std::vector<std::string>& pairs) {
    const std::string* key = nullptr;
    for (const std::string& text : pairs) {
        if (key) {
            _texts.emplace(*key, text);
            key = nullptr;
        } else if (!text.empty()) {
            key = &text;
        }
    }
}

ENGINE_DESCRIBE(LocalizationDto) {
    FIELD(l);
    FIELD(lt);
}

ENGINE_DESCRIBE(LocalizedTextDto) {
    FIELD(s);
    FIELD(sl);
}

std::string LocalizedTextDto::Text() const {
    return Localized(sl, s);
}

// With an expected culture, a table of another language throws before anything is built. Without
// one, the table's own code l decides the culture.
std::shared_ptr<DictionaryLocalizationProvider> LocalizationDto::ToDictionary(
    const engine::Culture* expectedCulture) const {
    if (expectedCulture && !engine::equalsIgnoreCase(l, expectedCulture->twoLetterCode())) {
        throw engine::Error::invalidOperation("Invalid language '" + l + "' ('" +
                                              expectedCulture->twoLetterCode() + "' expected).");
    }
    const engine::Culture& culture = expectedCulture ? *expectedCulture : engine::Culture::get(l);
    auto provider = std::make_shared<DictionaryLocalizationProvider>(culture);
    provider->AddKeyValueRange(lt);
    return provider;
}

ILocalizationProvider* LocalizationProvider::Shared() {
    return State().provider.get();
}

void LocalizationProvider::SetShared(std::shared_ptr<ILocalizationProvider> provider) {
    if (!provider) throw engine::Error::argumentNull("Shared");
    if (State().provider) throw engine::Error::invalidOperation("Localization provider is already set.");
    // The culture has to be read before the move below empties the pointer.
    engine::Culture::setCurrent(provider->Culture());
    State().provider = std::move(provider);
}

const engine::Culture* LocalizationProvider::Culture() {
    return Shared() ? &Shared()->Culture() : nullptr;
}

std::string Localized(std::string_view key, std::string_view defaultValue) {
    const ILocalizationProvider* provider = LocalizationProvider::Shared();
    if (!provider || key.empty()) return std::string(defaultValue);
    // Only an absent text gives the default; one that is found but empty is returned as it is.
    return provider->TryGetString(key).value_or(std::string(defaultValue));
}

bool IsRightToLeft() {
    const engine::Culture* culture = LocalizationProvider::Culture();
    return culture && culture->isRightToLeft();
}

}  // namespace Kestrova::Localization
