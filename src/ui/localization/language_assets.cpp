/*
 * Finds a language's entry by its code, ignoring case, and gives the default sprite when the code
 * is unknown or its entry has no sprite.
 */
#include "ui/api/language_assets.h"

#include <algorithm>
#include <ranges>

#include "engine/assets/assets.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Localization {

ENGINE_DESCRIBE(LanguageAsset) {
    FIELD(_languageCode);
    FIELD(_languageName);
    FIELD(_sprite);
}

ENGINE_DESCRIBE(LanguageAssetCollection) {
    FIELD(_defaultLanguage);
    FIELD(_languageAssets);
}

const LanguageAsset* LanguageAssetCollection::TryGetValue(std::string_view code) const {
    // Searched from the back, so the last of several entries with the same code wins.
    for (const LanguageAsset& language : std::views::reverse(_languageAssets)) {
        // An empty code matches nothing, not even an entry whose own code is empty.
        if (!code.empty() && engine::equalsIgnoreCase(language._languageCode, code)) return &language;
    }
    return nullptr;
}

engine::Sprite* LanguageAssetCollection::GetSprite(std::string_view code) const {
    const LanguageAsset* language = TryGetValue(code);
    return language && language->Sprite() ? language->Sprite() : _defaultLanguage.get();
}

}  // namespace Kestrova::Localization
