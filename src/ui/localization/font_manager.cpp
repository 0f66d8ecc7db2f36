/*
 * Counts locks on fallback fonts by language: the first lock finds the font and adds it to the
 * engine's common fallbacks, and the last unlock removes it. The table from language to asset key
 * is read from a data asset when the service is created. A language without an entry is ignored by
 * both calls.
 */
#include "ui/api/font_manager.h"

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/font.h"
#include "ui/api/localization_manager.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(FallbackFontCollection::Entry) {
    FIELD(LangCode);
    FIELD(Reference);
}
ENGINE_DESCRIBE(FallbackFontCollection) {
    FIELD(_fonts);
}

namespace {

// Levels in Latin letters belong to the language all the same.
std::string KeyOf(const std::string& languageCode) {
    return engine::equalsIgnoreCase(languageCode, LocalizationManager::Pinyin) ? "zh" : languageCode;
}

}  // namespace

FontManager::FontManager(const std::map<std::string, std::string>& fontsByLanguage) {
    for (const auto& [language, font] : fontsByLanguage) _fontsDictionary[language].Key = font;
}
FontManager::~FontManager() {
    for (auto& [language, font] : _fontsDictionary) Release(font);
}

FontManager::FallbackFontData* FontManager::Find(const std::string& languageCode) {
    const auto found = _fontsDictionary.find(KeyOf(languageCode));
    return found == _fontsDictionary.end() ? nullptr : &found->second;
}

engine::Task<void> FontManager::LockFontAsync(const std::string& languageCode, engine::CancelToken) {
    FallbackFontData* font = Find(languageCode);
    // The count is raised even if the font isn't found afterwards, so each lock still pairs with
    // an unlock. Only the step from 0 to 1 goes on to load.
    if (!font || font->LockCount++ > 0) return engine::doneTask();
    font->Font = engine::Assets::current().find<engine::Font>(font->Key);
    if (font->Font) {
        engine::Font::addCommonFallback(font->Font);
        engine::logInfo("[FontManager] fallback font " + KeyOf(languageCode) + " added");
    }
    return engine::doneTask();
}

void FontManager::UnlockFont(const std::string& languageCode) {
    FallbackFontData* font = Find(languageCode);
    // A surplus unlock is ignored instead of taking the count below 0. From 2, the first unlock
    // leaves 1 and returns, and the second reaches 0 and releases.
    if (!font || font->LockCount == 0 || --font->LockCount > 0) return;
    Release(*font);
    engine::logInfo("[FontManager] fallback font " + KeyOf(languageCode) + " released");
}

// Doesn't look at the lock count. Clearing the pointer makes a second call do nothing, so the
// destructor can run this over fonts that were already released.
void FontManager::Release(FallbackFontData& font) {
    if (font.Font) engine::Font::removeCommonFallback(*font.Font);
    font.Font = nullptr;
}

engine::Task<void> FontManager::ReplaceFontAsync(const std::string& languageToLock,
                                                 const std::string& languageToUnlock,
                                                 engine::CancelToken token) {
    // Compares the mapped keys: going between Pinyin and zh keeps the same font and touches no
    // lock.
    if (KeyOf(languageToLock) == KeyOf(languageToUnlock)) return engine::doneTask();
    UnlockFont(languageToUnlock);
    return LockFontAsync(languageToLock, std::move(token));
}

void AddFontManager(IServiceCollection& services) {
    services.AddSingleton<IFontManager>([](IServiceProvider&) {
        std::map<std::string, std::string> fonts;
        if (const auto* all = engine::findDataAsset<FallbackFontCollection>("settings/fallback_fonts")) {
            // If a language is listed twice, the later entry wins.
            for (const auto& font : all->_fonts) fonts[font.LangCode] = font.Reference.key();
        }
        return std::make_unique<FontManager>(fonts);
    });
}

}  // namespace Kestrova::Tillwick
