#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/geometry.h"
#include "engine/draw/material.h"

namespace engine {

// A typeface with the fonts that stand in for characters that it lacks. Its files come from the font packages of the
// system that builds the game; a settings file below content/fonts/ names them:
//
//     {"file": "truetype/lato/Lato-Medium.ttf", "bold": "...", "italic": "...",
//      "weight": 0.03,                  all letters grow by this share of their size
//      "fallbacks": ["arabic"], "material": "title_outlined"}
class Font final : public Asset {
public:
    static AssetPtr<Font> fromJson(std::string_view text, std::string name);

    // Looked through in order, each with its own fallbacks. By language, for example.
    const std::vector<AssetPtr<Font>>& fallbacks() const { return fallbacks_; }
    void setFallbacks(std::vector<AssetPtr<Font>> fallbacks);
    // The style of texts that have no material of their own.
    Material* material() const { return material_.get(); }
    void setMaterial(AssetPtr<Material> material) { material_ = std::move(material); }

    // After all of these come the fonts that stand in for any font, such as those of a language that is shown just now. Texts
    // take them when they are laid out next.
    static void addCommonFallback(AssetPtr<Font> font);
    static void removeCommonFallback(const Font& font);

    // Its own files have the character.
    bool has(char32_t character) const;

    ~Font() override;

private:
    friend struct TextLayout;
    struct Files;
    Font();
    // Those of this font or of a fallback that have the character; its own when none has.
    const Files* filesFor(char32_t character, int depth = 0) const;

    std::unique_ptr<Files> files_;
    std::vector<AssetPtr<Font>> fallbacks_;
    AssetPtr<Material> material_;
};

}  // namespace engine
