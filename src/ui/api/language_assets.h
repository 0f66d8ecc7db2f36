#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/sprite.h"
#include "engine/scene/scene_data.h"

namespace Kestrova::Localization {

// A language that the player can choose: its two-letter code, its name in itself, and its picture.
struct LanguageAsset {
    ENGINE_RECORD(LanguageAsset)
    std::string _languageCode, _languageName;
    engine::AssetPtr<engine::Sprite> _sprite;

    const std::string& LanguageCode() const { return _languageCode; }
    const std::string& LanguageName() const { return _languageName; }
    engine::Sprite* Sprite() const { return _sprite.get(); }
};

class LanguageAssetCollection final : public engine::DataAsset {
    ENGINE_TYPE(LanguageAssetCollection, engine::DataAsset)

public:
    const std::vector<LanguageAsset>& Languages() const { return _languageAssets; }
    // In any letter case; none when there is no such language. The last one of a code counts.
    const LanguageAsset* TryGetValue(std::string_view code) const;
    // The default picture for languages without one.
    engine::Sprite* GetSprite(std::string_view code) const;

private:
    engine::AssetPtr<engine::Sprite> _defaultLanguage;
    std::vector<LanguageAsset> _languageAssets;
};

}  // namespace Kestrova::Localization
