#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/cancel.h"
#include "engine/base/object.h"
#include "engine/base/task.h"
#include "ui/api/localization.h"

namespace Kestrova::Localization {

// Holds the texts of the player's language and, for what they lack, those of the default language. Until it is
// initialized it knows no text, and screens show their defaults. Derived classes fetch the tables.
class LocalizationManager : public engine::Object, public ILocalizationProvider {
public:
    explicit LocalizationManager(const engine::Culture& defaultCulture = engine::Culture::invariant());

    const engine::Culture& Culture() const override { return *_culture; }
    std::optional<std::string> TryGetString(std::string_view key) const override;
    engine::Subscription SubscribeChanged(std::function<void(const engine::Culture&)> action) override;

    bool IsInitialized() const { return _initialized; }
    // Fetches the default language and makes it the current one. One change runs at a time; another one meanwhile is an
    // error. Whatever fails leaves language and texts as they were.
    engine::Task<void> InitializeAsync(engine::CancelToken token = {});
    // False when it was the current one already.
    engine::Task<bool> SetCultureAsync(std::string name, engine::CancelToken token = {});

protected:
    virtual engine::Task<std::shared_ptr<ILocalizationProvider>> FetchDataAsync(
        const engine::Culture& culture, engine::CancelToken token) = 0;
    virtual std::optional<std::string> TryGetString(const engine::Culture& culture,
                                                    std::string_view key) const;
    virtual const engine::Culture& GetCultureForName(const std::string& name) {
        return engine::Culture::get(name);
    }
    // Tells everybody; overrides call it last.
    virtual void OnCultureChanged(const engine::Culture& previous, const engine::Culture& culture) {
        Changed.raise(culture);
    }

private:
    class Busy;

    engine::Event<const engine::Culture&> Changed;
    const engine::Culture& _defaultCulture;
    const engine::Culture* _culture = &engine::Culture::invariant();
    std::shared_ptr<ILocalizationProvider> _selectedLanguageProvider, _defaultLanguageProvider;
    bool _busy = false, _initialized = false;
};

}  // namespace Kestrova::Localization

namespace Kestrova::Data {
class IDataProvider;
}

namespace Kestrova::Tillwick {

// The game's own: its tables are the records "localization.en", "localization.de" and so on, and the loaded farm brings
// texts of its own. It becomes the session's provider when it is made.
class LocalizationManager final : public Localization::LocalizationManager {
public:
    static constexpr std::string_view Pinyin = "zh-Latn-pinyin";

    static std::shared_ptr<LocalizationManager> Create(Data::IDataProvider& dataProvider);
    // Replaces the farm's texts; a record without any leaves them.
    void SetVistasFarmLocalization(const Localization::LocalizationDto& texts);

protected:
    engine::Task<std::shared_ptr<Localization::ILocalizationProvider>> FetchDataAsync(
        const engine::Culture& culture, engine::CancelToken token) override;
    std::optional<std::string> TryGetString(const engine::Culture& culture,
                                            std::string_view key) const override;
    const engine::Culture& GetCultureForName(const std::string& name) override;
    void OnCultureChanged(const engine::Culture& previous, const engine::Culture& culture) override;

private:
    explicit LocalizationManager(Data::IDataProvider& dataProvider);

    Data::IDataProvider& _dataProvider;
    std::shared_ptr<Localization::ILocalizationProvider> _farmLocalizationMap;
};

}  // namespace Kestrova::Tillwick
