#pragma once

#include <SDL2/SDL.h>

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/draw/texture.h"

namespace engine {

struct FreeCardTexture {
    void operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }
};
using CardTexture = std::unique_ptr<SDL_Texture, FreeCardTexture>;

// For pixels that are multiplied by their alpha already.
SDL_BlendMode cardBlendMode();

// The textures that the graphics card holds, until nobody has shown them for a while. Their pixels needn't stay in the
// game's memory beside it.
class CardTextures {
public:
    struct Shown {
        SDL_Texture* texture = nullptr;
        // Another one whenever the pixels are others.
        std::uint64_t name = 0;
    };

    explicit CardTextures(SDL_Renderer* renderer) : renderer_(renderer) {}

    // Pictures of which it has nothing yet are read by all workers at once. Call this for a frame's textures before any is
    // shown.
    void expect(const Texture& texture, int level) const {
        if (!entries_.contains(texture.number())) texture.prepare(level);
    }
    // While the file is read for another level, the present one is shown.
    Shown get(const Texture& texture, int level);
    // For what will be shown soon. False while the card doesn't have it yet; up to `room` pixels may go there now.
    bool getReady(const Texture& texture, int level, std::int64_t& room);
    void clear() { entries_.clear(); }
    // `now` is in seconds.
    void endFrame(double now);

private:
    struct Level {
        CardTexture texture;
        std::uint32_t version = 0;
        double lastShown = 0;
    };
    struct Entry {
        Ref<const Texture> source;
        std::vector<Level> levels;
    };

    void upload(const Texture& texture, int level, Level& target) const;

    SDL_Renderer* renderer_;
    std::unordered_map<std::uint64_t, Entry> entries_;
    double now_ = 0, nextTidying_ = 0;
};

}  // namespace engine
