#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/assets/asset.h"
#include "engine/base/geometry.h"
#include "engine/base/maps.h"
#include "engine/draw/texture.h"

namespace engine {

// How something is drawn, as named values. Graphics that share a material change together; who wants to
// change only its own takes a copy. What isn't named here is kept and has no effect.
//
//   all       _Color, or _ColorTint, _Tint          multiplies the colour
//             _Hue (turns of the colour wheel), _Saturation, _Brightness (1 leaves them as they are)
//             _Grayscale                            0 to 1
//   texts     _FaceColor, _OutlineWidth (0 to 1), _OutlineColor
//             with the keyword UNDERLAY_ON: _UnderlayOffsetX, _UnderlayOffsetY, _UnderlayDilate,
//             _UnderlaySoftness (each -1 to 1), _UnderlayColor
//
// Offsets and widths of texts are shares of the letters' size, so that they look the same at any size.
class Material final : public Asset {
public:
    static AssetPtr<Material> create(std::string name = {});
    // With all values that texts know.
    static AssetPtr<Material> createForText(std::string name = {});
    // From a settings file: {"_OutlineWidth": 0.2, "_OutlineColor": "#4A2C16", "keywords": ["UNDERLAY_ON"]}.
    static AssetPtr<Material> fromJson(std::string_view text, std::string name);
    // Named after this one, with the suffix.
    AssetPtr<Material> copy(std::string_view suffix = " (Clone)") const;

    bool has(std::string_view property) const;
    // 0 when missing.
    float number(std::string_view property) const;
    void setNumber(std::string_view property, float value);
    // White when missing.
    Color color(std::string_view property) const;
    void setColor(std::string_view property, const Color& color);
    // The first that it has of the colours that multiply.
    Color tint() const;
    // None when missing.
    Texture* texture(std::string_view property) const;
    void setTexture(std::string_view property, AssetPtr<Texture> texture);

    bool isKeywordOn(std::string_view keyword) const;
    // UNDERLAY_OFF switches UNDERLAY_ON off, and so for every pair of such names.
    void enableKeyword(std::string_view keyword);

    // Changes with every value that is set.
    std::uint32_t version() const { return version_; }

private:
    OrderedMap<float> numbers_;
    OrderedMap<Color> colors_;
    OrderedMap<AssetPtr<Texture>> textures_;
    OrderedMap<bool> keywords_;
    std::uint32_t version_ = 0;
};

}  // namespace engine
