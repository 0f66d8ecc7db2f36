#pragma once

#include <map>
#include <string>

#include "engine/assets/assets.h"
#include "engine/base/object.h"
#include "engine/base/task.h"
#include "engine/scene/scene_data.h"
#include "host/api/service_collection.h"

namespace Kestrova::Tillwick {

// The fonts of languages whose letters the game's own fonts lack. They are large, so each is loaded only while somebody
// needs its language: the game itself, or a puzzle in another one. Languages without a font of their own are ignored.
class IFontManager {
public:
    virtual ~IFontManager() = default;
    // Each lock is undone by one `UnlockFont`.
    virtual engine::Task<void> LockFontAsync(const std::string& languageCode,
                                             engine::CancelToken token = {}) = 0;
    virtual engine::Task<void> ReplaceFontAsync(const std::string& languageToLock,
                                                const std::string& languageToUnlock,
                                                engine::CancelToken token = {}) = 0;
    virtual void UnlockFont(const std::string& languageCode) = 0;
};

// "settings/fallback_fonts": which font belongs to which language.
class FallbackFontCollection final : public engine::DataAsset {
    ENGINE_TYPE(FallbackFontCollection, engine::DataAsset)

public:
    struct Entry {
        ENGINE_RECORD(Entry)
        std::string LangCode;
        engine::AssetReference Reference;
    };
    std::vector<Entry> _fonts;
};

class FontManager final : public engine::Object, public IFontManager {
public:
    explicit FontManager(const std::map<std::string, std::string>& fontsByLanguage);
    ~FontManager() override;

    engine::Task<void> LockFontAsync(const std::string& languageCode,
                                     engine::CancelToken token = {}) override;
    engine::Task<void> ReplaceFontAsync(const std::string& languageToLock,
                                        const std::string& languageToUnlock,
                                        engine::CancelToken token = {}) override;
    void UnlockFont(const std::string& languageCode) override;

private:
    struct FallbackFontData {
        std::string Key;
        int LockCount = 0;
        engine::AssetPtr<engine::Font> Font;
    };
    FallbackFontData* Find(const std::string& languageCode);
    static void Release(FallbackFontData& font);

    std::map<std::string, FallbackFontData> _fontsDictionary;
};

void AddFontManager(IServiceCollection& services);

}  // namespace Kestrova::Tillwick
