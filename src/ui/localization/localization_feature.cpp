/*
 * Picks the player's language, switches it and supplies the texts of the current farm. FetchAsync
 * settles the language and then subscribes to the manager, so that later changes run
 * OnCultureChanged, which swaps the font, informs the player and listeners and reloads farm texts.
 * Farm texts come in two stages: shipped ones at once, then those of a downloaded archive, which
 * take precedence. The coroutines share one FarmTexts object and check that the farm and language
 * are still wanted before they show anything.
 */
#include "ui/api/localization_feature.h"

#include <algorithm>
#include <utility>

#include "core/api/messenger.h"
#include "data/api/http_factory.h"
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/files/paths.h"
#include "engine/files/zip.h"
#include "engine/prefs/preferences.h"
#include "features/api/app_info.h"
#include "features/api/feature_collection.h"
#include "host/api/app_config.h"
#include "host/api/messages.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "ui/api/font_manager.h"

namespace Kestrova::Tillwick {

using Localization::LocalizationDto;

static constexpr const char* ChosenLanguageKey = "chosen_language";

ENGINE_DESCRIBE(LocalizationFeatureState) {
    FIELD(c);
}

// The texts, the manager and the farm texts are each built from the one before, so the class must
// declare them in this order. Create also makes the manager the session's shared provider, which
// throws if there is one already.
LocalizationFeature::LocalizationFeature(FeatureContext& context, IFontManager* fonts)
    : AbstractFeature(context, ProductFeatureAttribute("LocalizationFeature")),
      _fonts(fonts),
      _texts(context.LoggerFactory.CreateLogger("Localization"),
             [](const std::string& tag) { return "Localization/" + tag; }),
      _localizationManager(LocalizationManager::Create(_texts)),
      _farmTexts(std::make_shared<FarmTexts>(FarmTexts{.manager = _localizationManager})) {}

// The manager's culture is zh for Pinyin as well, so only the flag can tell the two apart.
std::string LocalizationFeature::Language() const {
    return IsPinyinLevels ? std::string(LocalizationManager::Pinyin)
                          : _localizationManager->Culture().twoLetterCode();
}

std::string LocalizationFeature::ChosenLanguage() {
    return engine::Preferences::current().getText(ChosenLanguageKey);
}
void LocalizationFeature::RememberChoice() const {
    // Until a switch has been counted, an empty text is stored, so a language taken from the
    // device doesn't pass for a choice.
    engine::Preferences::current().setText(ChosenLanguageKey, _languageSwitchCount > 0 ? Language() : "");
}

const std::set<std::string>& LocalizationFeature::SupportedLanguages() const {
    return IsInitializedAndEnabled() ? _supportedLanguages : _englishOnly;
}

// Tests the feature segment alone, while SupportedLanguages asks for IsInitializedAndEnabled, so
// the two can differ.
bool LocalizationFeature::IsLanguageSupported(std::string_view code) const {
    const auto& languages = IsFeatureSegmentEnabled() ? _supportedLanguages : _englishOnly;
    return std::ranges::any_of(
        languages, [code](const std::string& known) { return engine::equalsIgnoreCase(known, code); });
}

engine::Task<void> LocalizationFeature::InitializeAsync(std::shared_ptr<const LocalizationConfig> config,
                                                        engine::CancelToken token) {
    for (const std::string& language : config ? config->languages : std::vector<std::string>()) {
        if (!language.empty() && language != "zh") _supportedLanguages.insert(language);
    }
    // Initialising again would put the manager back to its default culture.
    if (!_localizationManager->IsInitialized()) co_await _localizationManager->InitializeAsync(token);
}

engine::Task<void> LocalizationFeature::FetchAsync(std::optional<LocalizationFeatureState> state,
                                                   engine::CancelToken token) {
    _languageSwitchCount = state ? state->c : 0;
    // Dropped before the culture is set, so that the explicit OnCultureChanged below is the only
    // one. That call can't be left to the event, since SetCultureAsync announces nothing if the
    // culture stays the same.
    _changedSubscription.reset();
    std::string language = Player().Language();
    // The saved language counts only after a switch. With count 0, "fr" saved and a device on
    // "de", the result is "de", or "en" if "de" isn't supported.
    if (language.empty() || _languageSwitchCount == 0)
        language = platform::Services::current().device.languageCode;
    if (!IsLanguageSupported(language)) language = "en";
    IsPinyinLevels = language == LocalizationManager::Pinyin;
    co_await _localizationManager->SetCultureAsync(language, token);
    RememberChoice();
    OnCultureChanged();
    _changedSubscription =
        _localizationManager->SubscribeChanged([this](const engine::Culture&) { OnCultureChanged(); });
}

// The order matters: shipped farm texts are in place before the message and RaiseChanged, so
// listeners that read texts again find them. The archive is read last and not waited for.
void LocalizationFeature::OnCultureChanged() {
    ShowShippedFarmTexts(*_farmTexts);
    // exchange stores the new font language and hands over the old one to unlock.
    if (_fonts) _fonts->ReplaceFontAsync(Language(), std::exchange(_fontLanguage, Language())).forget();
    Player().SetLanguageCode(Language());
    Messenger().Send(LanguageChangedMessage(Language()));
    RaiseChanged();
    ReadFarmTexts(_farmTexts, {}).forget();
}

engine::Task<void> LocalizationFeature::SetLanguageAsync(std::string languageCode,
                                                         engine::CancelToken token) {
    if (!IsLanguageSupported(languageCode))
        throw engine::Error::argument("languageCode", "Unsupported language");
    // Set before the switch because OnCultureChanged runs within it and asks Language(). The old
    // value is kept for the error case.
    const bool wasPinyin = std::exchange(IsPinyinLevels, languageCode == LocalizationManager::Pinyin);
    try {
        co_await _localizationManager->SetCultureAsync(languageCode, token);
        ++_languageSwitchCount;
        RememberChoice();
        SaveFeatureState();
    } catch (const engine::Error& error) {
        IsPinyinLevels = wasPinyin;
        LogException(error);
    }
}

engine::Task<void> LocalizationFeature::UpdateVistasLocalizationProviderAsync(std::string farmId,
                                                                              engine::CancelToken token) {
    // Clearing the shared archive first makes reads still running for the last farm fail their
    // comparison and stop.
    if (const auto earlier = std::exchange(_farmTexts->archive, nullptr)) earlier->Dispose();
    _farmTexts->farm = farmId;
    ShowShippedFarmTexts(*_farmTexts);
    try {
        const std::string file = "localization." + farmId + ".zip", version = Context().AppInfo.VersionTag();
        Data::Remote::RemoteZipArchiveDataProviderBuilder archive(
            Context().LoggerFactory, Context().ServiceProvider.Get<Http::IHttpClientFactory>(),
            Tag() + "." + farmId);
        archive.WithDataUri(App::GetConfigsUrl(Context().Config, file, version))
            .WithFileCache(engine::Paths::current().persistent)
            .WithTempDirectory(engine::Paths::current().cache)
            .WithJsonDataDeserializer(true)
            .WithVersionTag(version)
            .WithAutoSync();
        // Each request gets its own number, by which OpenFarmTexts knows whether a newer one has
        // come.
        return OpenFarmTexts(_farmTexts, archive.BuildAsync(), ++_farmTexts->orders, std::move(token));
    } catch (const engine::Error& error) {
        LogException(error);
        return engine::doneTask();
    }
}

void LocalizationFeature::ShowShippedFarmTexts(FarmTexts& texts) {
    // Cleared before any early return, so texts of another farm or language can't be merged into a
    // later download.
    texts.shipped.clear();
    const std::string language = texts.manager->Culture().twoLetterCode();
    const auto file =
        engine::Paths::current().findShipped("VistasLocalizationZip/localization." + texts.farm + ".bytes");
    if (!file) return;
    engine::guarded("A farm's shipped texts", [&] {
        const auto archive = engine::ZipArchive::open(*file);
        const std::string entry = "localization." + language + ".json";
        if (!archive->find(entry)) return;
        const auto table = engine::fromJson<LocalizationDto>(archive->read(entry));
        texts.manager->SetVistasFarmLocalization(table);
        // Kept only once the manager has taken the table. It throws for a table in the wrong
        // language, and then this list stays empty.
        texts.shipped = table.lt;
    });
}

engine::Task<void> LocalizationFeature::OpenFarmTexts(std::shared_ptr<FarmTexts> texts,
                                                      engine::Task<Archive> opening, int order,
                                                      engine::CancelToken token) {
    const Archive archive = co_await opening;
    // If farm A was ordered as 1 and farm B as 2, A's archive opening late finds 1 against 2 and
    // is dropped.
    if (order != texts->orders) co_return;
    texts->archive = archive;
    co_await ReadFarmTexts(texts, std::move(token));
}

// The shared pointer is taken by value, so the state lives through the waits even if the feature
// is gone by then.
engine::Task<void> LocalizationFeature::ReadFarmTexts(std::shared_ptr<FarmTexts> texts,
                                                      engine::CancelToken token) {
    const Archive archive = texts->archive;
    if (!archive || texts->manager->Culture() == engine::Culture::invariant()) co_return;
    // Those of the last time count until newer ones are there.
    co_await ShowFarmTexts(texts, archive, token);
    try {
        constexpr int notModified = 304;
        // Unchanged data means that the texts shown above are already current, so they aren't read
        // again.
        if ((co_await archive->FetchAsync(token)).StatusCode == notModified) co_return;
    } catch (const engine::Error& error) {
        // Not every farm has texts of its own.
        if (archive == texts->archive && !error.isCancelled() && error.code() != 404)
            engine::logWarning("A farm's texts can't be fetched: " + error.message());
        co_return;
    }
    co_await ShowFarmTexts(texts, archive, token);
}

engine::Task<void> LocalizationFeature::ShowFarmTexts(std::shared_ptr<FarmTexts> texts, Archive archive,
                                                      engine::CancelToken token) {
    // The player may have gone on to another farm.
    if (archive != texts->archive || token.isCancelled() || !archive->DataInfo()) co_return;
    try {
        // Held for the comparison after the wait, when the manager may have another culture.
        const engine::Culture& culture = texts->manager->Culture();
        const auto table =
            co_await archive->GetDataAsync<LocalizationDto>("localization." + culture.twoLetterCode(), token);
        // Another language or farm may have come meanwhile.
        const bool isWanted = archive == texts->archive && culture == texts->manager->Culture();
        if (!table || !isWanted) co_return;
        // The first text of a key counts.
        LocalizationDto all = *table;
        // Shipped texts go behind the downloaded ones and so only fill gaps: downloaded k=new with
        // shipped k=old and m=x gives k=new and m=x.
        all.lt.insert(all.lt.end(), texts->shipped.begin(), texts->shipped.end());
        texts->manager->SetVistasFarmLocalization(all);
    } catch (const engine::Error& error) {
        if (archive == texts->archive && !error.isCancelled()) engine::logException(error, "A farm's texts");
    }
}

void AddLocalization(IServiceCollection& services) {
    AddFontManager(services);
    Features::AddFeature<LocalizationFeature>(services, [](IServiceProvider& provider) {
        // Fonts are asked for with Find and may be null, which OnCultureChanged checks for.
        return std::make_unique<LocalizationFeature>(provider.Get<FeatureContext>(),
                                                     provider.Find<IFontManager>());
    });
}

}  // namespace Kestrova::Tillwick
