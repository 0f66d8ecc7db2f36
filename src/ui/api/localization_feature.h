#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "data/api/local_data.h"
#include "data/api/remote_archive.h"
#include "features/api/product_feature.h"
#include "features/api/product_records.h"
#include "host/api/service_collection.h"
#include "ui/api/localization_manager.h"

namespace Kestrova::Tillwick {

class IFontManager;

struct LocalizationFeatureState {
    ENGINE_RECORD(LocalizationFeatureState)
    std::int32_t c = 0;  // how often the player has chosen a language
};

// Decides which language the game speaks: that of the device, until the player has chosen one. Only languages that the
// configuration offers count, and English. Chinese is offered in Latin letters, with levels of its own.
class LocalizationFeature final : public AbstractFeature<LocalizationConfig, LocalizationFeatureState> {
public:
    // The fonts may be missing.
    explicit LocalizationFeature(FeatureContext& context, IFontManager* fonts = nullptr);

    // Two letters, or LocalizationManager::Pinyin.
    std::string Language() const;
    // What the player has chosen, also before anything is loaded; empty while it is the device's.
    static std::string ChosenLanguage();
    const std::set<std::string>& SupportedLanguages() const;
    bool IsLanguageSupported(std::string_view code) const;
    // On the player's request. A language that isn't offered is an error; what else goes wrong is logged, and the
    // language stays.
    engine::Task<void> SetLanguageAsync(std::string languageCode, engine::CancelToken token = {});

    // Inside the call the game knows the farm's texts as they ship with it. The task ends when it has asked the content
    // server for newer ones. Problems are logged, and the earlier ones stay.
    engine::Task<void> UpdateVistasLocalizationProviderAsync(std::string farmId,
                                                             engine::CancelToken token = {});

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const LocalizationConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<LocalizationFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<LocalizationFeatureState> GetFeatureState() override {
        return LocalizationFeatureState{_languageSwitchCount};
    }

private:
    void OnCultureChanged();
    void RememberChoice() const;
    // They may still be on their way when the feature ends.
    using Archive = std::shared_ptr<Data::Remote::RemoteZipArchiveDataProvider>;
    struct FarmTexts {
        std::shared_ptr<LocalizationManager> manager;
        std::string farm;
        std::vector<std::string> shipped;  // keys and texts, in the present language
        Archive archive;                   // what the server gave for this farm
        int orders = 0;
    };
    static void ShowShippedFarmTexts(FarmTexts& texts);
    static engine::Task<void> OpenFarmTexts(std::shared_ptr<FarmTexts> texts, engine::Task<Archive> opening,
                                            int order, engine::CancelToken token);
    static engine::Task<void> ReadFarmTexts(std::shared_ptr<FarmTexts> texts, engine::CancelToken token);
    static engine::Task<void> ShowFarmTexts(std::shared_ptr<FarmTexts> texts, Archive archive,
                                            engine::CancelToken token);

    IFontManager* _fonts;
    std::string _fontLanguage;
    Data::ResourcesDataProvider _texts;
    std::shared_ptr<LocalizationManager> _localizationManager;
    std::shared_ptr<FarmTexts> _farmTexts;
    const std::set<std::string> _englishOnly{"en"};
    std::set<std::string> _supportedLanguages{"en"};
    std::int32_t _languageSwitchCount = 0;
    bool IsPinyinLevels = false;
    engine::Subscription _changedSubscription;
};

void AddLocalization(IServiceCollection& services);

}  // namespace Kestrova::Tillwick
