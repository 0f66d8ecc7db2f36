/*
 * Serves texts in the current culture, then in the default one, and changes the culture
 * asynchronously. The base class fetches a provider, installs it together with its culture only
 * when the fetch has succeeded, and then announces the change. The derived class reads the tables
 * from a data provider and adds farm texts as a further source. Changes can't overlap: a second
 * one started during a fetch throws.
 */
#include "ui/api/localization_manager.h"

#include <utility>

#include "data/api/data_provider.h"
#include "engine/base/error.h"

namespace Kestrova::Localization {

// Marks that a change of language runs, also when it ends with an error.
class LocalizationManager::Busy {
public:
    explicit Busy(bool& flag) : _flag(flag) {
        // A constructor that throws has no destructor run, so a refused second change leaves the
        // flag set for the one still running.
        if (std::exchange(flag, true)) throw engine::Error::invalidOperation("The service is busy.");
    }
    // A copy would clear the flag while the original is still at work.
    Busy(const Busy&) = delete;
    ~Busy() { _flag = false; }

private:
    bool& _flag;
};

LocalizationManager::LocalizationManager(const engine::Culture& defaultCulture)
    : _defaultCulture(defaultCulture) {}

std::optional<std::string> LocalizationManager::TryGetString(std::string_view key) const {
    if (key.empty()) return std::nullopt;
    if (auto text = TryGetString(*_culture, key)) return text;
    return TryGetString(_defaultCulture, key);
}

std::optional<std::string> LocalizationManager::TryGetString(const engine::Culture& culture,
                                                             std::string_view key) const {
    for (const auto& provider : {_selectedLanguageProvider, _defaultLanguageProvider}) {
        // The first provider of this culture decides, even when it lacks the key.
        if (provider && provider->Culture() == culture) return provider->TryGetString(key);
    }
    return std::nullopt;
}

engine::Subscription LocalizationManager::SubscribeChanged(
    std::function<void(const engine::Culture&)> action) {
    return Changed.subscribe(std::move(action));
}

engine::Task<void> LocalizationManager::InitializeAsync(engine::CancelToken token) {
    const engine::Culture& previous = *_culture;
    {
        // The block ends the busy state before the change is announced, so a listener may start
        // another change at once.
        const Busy busy(_busy);
        _defaultLanguageProvider = co_await FetchDataAsync(_defaultCulture, token);
        _culture = &_defaultCulture;
        _initialized = true;
    }
    OnCultureChanged(previous, _defaultCulture);
}

engine::Task<bool> LocalizationManager::SetCultureAsync(std::string name, engine::CancelToken token) {
    const engine::Culture& culture = GetCultureForName(name);
    const engine::Culture& previous = *_culture;
    // No fetch and no announcement in this case. It also covers a change between Pinyin and zh,
    // which share one culture.
    if (culture == previous) co_return false;
    {
        const Busy busy(_busy);
        std::shared_ptr<ILocalizationProvider> texts;
        // The default culture's texts were loaded by InitializeAsync and stay in their own
        // provider, so the selected one is simply emptied.
        if (!(culture == _defaultCulture)) texts = co_await FetchDataAsync(culture, token);
        // Provider and culture change together, with no wait between them. If the fetch throws,
        // neither is touched and the old language stays in use.
        _selectedLanguageProvider = std::move(texts);
        _culture = &culture;
    }
    OnCultureChanged(previous, culture);
    co_return true;
}

}  // namespace Kestrova::Localization

namespace Kestrova::Tillwick {

using Localization::ILocalizationProvider;
using Localization::LocalizationDto;

namespace {

// A missing table is an error here, so the change of culture fails. So does a table whose own
// language code differs from the culture's, as ToDictionary throws.
engine::Task<std::shared_ptr<ILocalizationProvider>> Read(Data::IDataProvider& provider,
                                                          const engine::Culture& culture,
                                                          engine::CancelToken token) {
    const auto table =
        co_await provider.GetDataAsync<LocalizationDto>("localization." + culture.twoLetterCode(), token);
    if (!table) throw engine::Error::invalidOperation("There are no texts for " + culture.name() + ".");
    co_return std::shared_ptr<ILocalizationProvider>(table->ToDictionary(&culture));
}

}  // namespace

LocalizationManager::LocalizationManager(Data::IDataProvider& dataProvider)
    : Localization::LocalizationManager(engine::Culture::get("en")), _dataProvider(dataProvider) {}

std::shared_ptr<LocalizationManager> LocalizationManager::Create(Data::IDataProvider& dataProvider) {
    const std::shared_ptr<LocalizationManager> manager(new LocalizationManager(dataProvider));
    // Shared before any text is loaded, so lookups give their default texts until InitializeAsync
    // is done.
    Localization::LocalizationProvider::SetShared(manager);
    return manager;
}

void LocalizationManager::SetVistasFarmLocalization(const LocalizationDto& texts) {
    // An empty table leaves the earlier farm texts in place. Any other must be in the current
    // language, or ToDictionary throws.
    if (!texts.lt.empty()) _farmLocalizationMap = texts.ToDictionary(&Culture());
}

engine::Task<std::shared_ptr<ILocalizationProvider>> LocalizationManager::FetchDataAsync(
    const engine::Culture& culture, engine::CancelToken token) {
    return Read(_dataProvider, culture, std::move(token));
}

// The main texts win over a farm text with the same key. Farm texts answer only for their own
// culture, so those left from the last language aren't mixed into a new one.
std::optional<std::string> LocalizationManager::TryGetString(const engine::Culture& culture,
                                                             std::string_view key) const {
    if (auto text = Localization::LocalizationManager::TryGetString(culture, key)) return text;
    const bool isFarmsLanguage = _farmLocalizationMap && _farmLocalizationMap->Culture() == culture;
    return isFarmsLanguage ? _farmLocalizationMap->TryGetString(key) : std::nullopt;
}

const engine::Culture& LocalizationManager::GetCultureForName(const std::string& name) {
    return engine::Culture::get(name == Pinyin ? "zh" : name);
}

void LocalizationManager::OnCultureChanged(const engine::Culture& previous, const engine::Culture& culture) {
    // Set before the base call, so whatever that call sets off already finds the new culture.
    engine::Culture::setCurrent(culture);
    Localization::LocalizationManager::OnCultureChanged(previous, culture);
}

}  // namespace Kestrova::Tillwick
