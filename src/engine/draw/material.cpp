/*
 * Stores a material's values in separate maps for numbers, colours, textures and keywords, and
 * counts a version up as they change. Graphics compare that version with the one they last built
 * with to learn that their mesh is out of date. `createForText` and `fromJson` go through the
 * setters, while `copy` takes the maps over directly.
 */
#include "engine/draw/material.h"

#include "engine/base/field_types.h"
#include "engine/base/json.h"
#include "engine/base/record.h"

namespace engine {
namespace {

// UNDERLAY_ON and UNDERLAY_OFF are one switch.
std::string opposite(std::string_view keyword) {
    // The underscore stays: UNDERLAY_ON loses two letters and gets OFF instead. A name with
    // neither ending gives an empty string.
    if (keyword.ends_with("_ON")) return std::string(keyword.substr(0, keyword.size() - 2)) + "OFF";
    if (keyword.ends_with("_OFF")) return std::string(keyword.substr(0, keyword.size() - 3)) + "ON";
    return {};
}

}  // namespace

AssetPtr<Material> Material::create(std::string name) {
    auto material = std::make_shared<Material>();
    material->setName(std::move(name));
    return material;
}

AssetPtr<Material> Material::createForText(std::string name) {
    AssetPtr<Material> material = create(std::move(name));
    material->setColor("_FaceColor", Color::white());
    material->setColor("_OutlineColor", Color::black());
    material->setColor("_UnderlayColor", Color::black().withAlpha(0.5f));
    material->setColor("_GlowColor", Color::clear());
    for (const char* number :
         {"_OutlineWidth", "_UnderlayOffsetX", "_UnderlayOffsetY", "_UnderlayDilate", "_UnderlaySoftness"}) {
        // Zeros are stored too, so that `has` finds these properties.
        material->setNumber(number, 0);
    }
    return material;
}

AssetPtr<Material> Material::fromJson(std::string_view text, std::string name) {
    const Json values = Json::parseWithComments(text);
    // The kind is read ahead of the loop, wherever it stands in the text, because the defaults
    // must be there before the given values replace them.
    AssetPtr<Material> material =
        values["kind"].text() == "text" ? createForText(std::move(name)) : create(std::move(name));
    for (const auto& [property, value] : values.members()) {
        if (property == "kind") continue;
        if (property == "keywords") {
            // Enabled in order, so of two opposite keywords the later one stays on.
            for (const Json& keyword : value.elements()) material->enableKeyword(keyword.text());
        } else if (value.isNumber()) {
            material->setNumber(property, static_cast<float>(value.number()));
        } else {
            material->setColor(property, fromJson<Color>(value));
        }
    }
    return material;
}

AssetPtr<Material> Material::copy(std::string_view suffix) const {
    AssetPtr<Material> copy = create(name() + std::string(suffix));
    // The version isn't taken over, so versions of two materials can't be compared with each
    // other.
    copy->numbers_ = numbers_;
    copy->colors_ = colors_;
    copy->textures_ = textures_;
    copy->keywords_ = keywords_;
    return copy;
}

bool Material::has(std::string_view property) const {
    return numbers_.contains(property) || colors_.contains(property) || textures_.contains(property);
}

float Material::number(std::string_view property) const {
    const float* value = numbers_.find(property);
    return value ? *value : 0;
}

void Material::setNumber(std::string_view property, float value) {
    float& number = numbers_[property];
    // Setting the same number again doesn't make graphics rebuild their meshes.
    if (number != value) ++version_;
    number = value;
}

Color Material::color(std::string_view property) const {
    const Color* value = colors_.find(property);
    return value ? *value : Color::white();
}

void Material::setColor(std::string_view property, const Color& color) {
    colors_[property] = color;
    // Counts up for an equal colour too, so setting one in every frame makes the graphics drawn
    // with it rebuild in every frame.
    ++version_;
}

Color Material::tint() const {
    // The order is the priority: with both _Color and _Tint, only _Color counts.
    for (const char* name : {"_Color", "_ColorTint", "_Tint", "_MyltiplyColor"}) {
        if (const Color* value = colors_.find(name)) return *value;
    }
    return Color::white();
}

Texture* Material::texture(std::string_view property) const {
    const AssetPtr<Texture>* value = textures_.find(property);
    return value ? value->get() : nullptr;
}

void Material::setTexture(std::string_view property, AssetPtr<Texture> texture) {
    textures_[property] = std::move(texture);
    ++version_;
}

bool Material::isKeywordOn(std::string_view keyword) const {
    return keywords_.contains(keyword);
}

void Material::enableKeyword(std::string_view keyword) {
    keywords_.add(keyword, true);
    // Keeps the two of a pair from being on together. Enabling the opposite is also the one way to
    // switch a keyword off.
    keywords_.remove(opposite(keyword));
    ++version_;
}

}  // namespace engine
