/*
 * Keeps copies of textures on the graphics card, by level of size, and decides when they are
 * uploaded, replaced and freed. get() finds or uploads a level and stamps it with the time of the
 * last endFrame(); getReady() does the same ahead of use, within a budget of pixels. Each copy
 * remembers the version of its source, and a difference makes get() look for newer pixels.
 * endFrame() moves the time on and drops what was idle for too long.
 */
#include "engine/draw/card_textures.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "engine/base/log.h"

namespace engine {

SDL_BlendMode cardBlendMode() {
    // The colour is added as it is, since it holds its alpha already; what lies behind is weakened
    // by one minus that alpha.
    return SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA,
                                      SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE,
                                      SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
}

CardTextures::Shown CardTextures::get(const Texture& texture, int level) {
    Entry& entry = entries_[texture.number()];
    entry.source = &texture;
    if (entry.levels.size() <= static_cast<std::size_t>(level))
        entry.levels.resize(static_cast<std::size_t>(level) + 1);
    const auto isCurrent = [&](const Level& held) {
        return held.texture && held.version == texture.version();
    };
    auto shown = entry.levels.begin() + level;
    if (!isCurrent(*shown)) {
        // The larger ones look better.
        const auto other = std::find_if(entry.levels.begin(), entry.levels.end(), isCurrent);
        if (other != entry.levels.end() && !texture.prepare(level)) {
            shown = other;
        } else {
            upload(texture, level, *shown);
        }
    }
    shown->lastShown = now_;
    // Bits 0 to 3 hold the level, 4 to 35 the version, the rest the number. It is the level shown,
    // not the one asked for, so the name changes once the wanted one replaces it.
    return {shown->texture.get(), texture.number() << 36 | std::uint64_t{shown->version} << 4 |
                                      static_cast<std::uint64_t>(shown - entry.levels.begin())};
}

bool CardTextures::getReady(const Texture& texture, int level, std::int64_t& room) {
    if (!entries_.contains(texture.number())) {
        // prepare() comes first, so it is asked even when no room is left.
        if (!texture.prepare(level) || room <= 0) return false;
        // Each level has a quarter of the pixels of the one before: 1024 by 512 costs 131072 at
        // level 1. The last picture let in may take the room below 0.
        room -= std::int64_t{texture.width()} * texture.height() >> 2 * level;
    }
    get(texture, level);
    return true;
}

void CardTextures::upload(const Texture& texture, int level, Level& target) const {
    const Bitmap& bitmap = texture.bitmap(level);
    Texture::Rows rows{0, bitmap.height};
    int width = 0, height = 0;
    if (target.texture) SDL_QueryTexture(target.texture.get(), nullptr, nullptr, &width, &height);
    if (width != bitmap.width || height != bitmap.height) {
        target.texture.reset(SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC,
                                               bitmap.width, bitmap.height));
        if (!target.texture)
            return logError("The graphics card takes no texture: " + std::string(SDL_GetError()));
        SDL_SetTextureBlendMode(target.texture.get(), cardBlendMode());
        SDL_SetTextureScaleMode(target.texture.get(), SDL_ScaleModeLinear);
    } else if (level == 0) {
        // Only an existing level 0 of the same size is updated in part; otherwise all rows are
        // sent.
        rows = texture.rowsChangedSince(target.version);
    }
    const SDL_Rect area{0, rows.first, bitmap.width, rows.end - rows.first};
    if (area.h > 0) SDL_UpdateTexture(target.texture.get(), &area, bitmap.row(rows.first), bitmap.width * 4);
    target.version = texture.version();
}

void CardTextures::endFrame(double now) {
    now_ = now;
    if (now < nextTidying_) return;
    nextTidying_ = now + 1;
    Texture::freeUnusedPixels();
    constexpr double longestIdle = 10;
    for (auto item = entries_.begin(); item != entries_.end();) {
        Entry& entry = item->second;
        for (Level& level : entry.levels) {
            // The emptied level keeps its place, because levels are found by their index.
            if (now - level.lastShown > longestIdle) level.texture = nullptr;
        }
        const auto isHeld = [](const Level& level) { return level.texture != nullptr; };
        const bool isOver = !entry.source || std::none_of(entry.levels.begin(), entry.levels.end(), isHeld);
        item = isOver ? entries_.erase(item) : std::next(item);
    }
}

}  // namespace engine
