/*
 * Builds a font from its settings and decides whose files draw a character. The faces are opened
 * and the fallbacks looked up once, in fromJson; filesFor then asks the font's own regular face,
 * its fallbacks depth first, and at last the list that the session shares. What the first two find
 * is kept in files_->chosen of the font that was asked.
 */
#include "engine/draw/font.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/draw/font_files.h"

namespace engine {
namespace {

struct CommonFallbacks {
    std::vector<AssetPtr<Font>> fonts;
};

}  // namespace

Font::Font() : files_(std::make_unique<Files>()) {}
Font::~Font() = default;

AssetPtr<Font> Font::fromJson(std::string_view text, std::string name) {
    const Json settings = Json::parseWithComments(text);
    std::shared_ptr<Font> font(new Font());
    Files& files = *font->files_;
    files.regular = FontFace::open(settings["file"].text());
    if (settings.has("bold")) files.bold = FontFace::open(settings["bold"].text());
    if (settings.has("italic")) files.italic = FontFace::open(settings["italic"].text());
    files.weight = static_cast<float>(settings["weight"].number());
    std::vector<AssetPtr<Font>> fallbacks;
    for (const Json& fallback : settings["fallbacks"].elements()) {
        if (AssetPtr<Font> other = Assets::current().find<Font>(fallback.text())) fallbacks.push_back(other);
    }
    if (!files.regular) {
        logError("The font file " + settings["file"].text() + " of " + name + " is missing.");
        // Without a regular face the first fallback that was found takes the place of the font, so
        // the result may carry another name.
        return fallbacks.empty() ? nullptr : fallbacks.front();
    }
    font->setFallbacks(std::move(fallbacks));
    if (settings.has("material")) {
        font->setMaterial(Assets::current().find<Material>(settings["material"].text()));
    }
    font->setName(std::move(name));
    return font;
}

void Font::setFallbacks(std::vector<AssetPtr<Font>> fallbacks) {
    fallbacks_ = std::move(fallbacks);
    // The remembered answers may point into files of fonts that have just left the list.
    files_->chosen.clear();
}

bool Font::has(char32_t character) const {
    return files_->regular && files_->regular->has(character);
}

const Font::Files* Font::filesFor(char32_t character, int depth) const {
    if (const auto known = files_->chosen.find(character); known != files_->chosen.end())
        return known->second;
    const Files* chosen = has(character) ? files_.get() : nullptr;
    constexpr int deepest = 4;  // fonts may name each other
    // Fallbacks are asked at depths 1 to 4. If two fonts name each other and both lack the
    // character, the search ends at depth 4 instead of running forever.
    for (std::size_t i = 0; !chosen && i < fallbacks_.size() && depth < deepest; ++i) {
        if (fallbacks_[i]) chosen = fallbacks_[i]->filesFor(character, depth + 1);
    }
    if (chosen || depth > 0) {
        // A search from deeper down may have been cut short by the limit, so only the font asked
        // first remembers.
        if (depth == 0) files_->chosen[character] = chosen;
        return chosen;
    }
    // These come and go, so nothing of them is remembered.
    for (const AssetPtr<Font>& common : Session::current().get<CommonFallbacks>().fonts) {
        // Depth 1 makes a common font answer null when it finds nothing, instead of going through
        // this same list again without end.
        if (const Files* files = common->filesFor(character, 1)) return files;
    }
    return files_.get();
}

void Font::addCommonFallback(AssetPtr<Font> font) {
    auto& all = Session::current().get<CommonFallbacks>();
    all.fonts.push_back(std::move(font));
}
void Font::removeCommonFallback(const Font& font) {
    std::erase_if(Session::current().get<CommonFallbacks>().fonts,
                  [&](const auto& each) { return each.get() == &font; });
}

}  // namespace engine
