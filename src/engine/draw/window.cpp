#include "engine/draw/window.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/log.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/painter.h"
#include "engine/input/input.h"
#include "engine/scene/main_loop.h"

namespace engine {
namespace {

// For pixels that are multiplied by their alpha already.
SDL_BlendMode blendMode() {
    return SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA,
                                      SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE,
                                      SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
}

struct FreeTexture {
    void operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }
};
using CardTexture = std::unique_ptr<SDL_Texture, FreeTexture>;

// The textures that the graphics card holds, until nobody has shown them for a while.
class CardTextures {
public:
    explicit CardTextures(SDL_Renderer* renderer) : renderer_(renderer) {}

    SDL_Texture* get(const Texture& texture, int level) {
        Entry& entry = entries_[{&texture, level}];
        if (!entry.texture || entry.source != &texture || entry.version != texture.version()) {
            entry = {&texture, texture.version(), upload(texture.bitmap(level)), frame_};
        }
        entry.lastFrame = frame_;
        return entry.texture.get();
    }
    // The card has lost them.
    void clear() { entries_.clear(); }
    void endFrame() {
        constexpr int longestIdle = 600;
        ++frame_;
        std::erase_if(entries_, [this](const auto& item) {
            return !item.second.source || frame_ - item.second.lastFrame > longestIdle;
        });
    }

private:
    struct Key {
        const Texture* texture;
        int level;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const {
            return std::hash<const void*>()(key.texture) + static_cast<std::size_t>(key.level);
        }
    };
    struct Entry {
        Ref<const Texture> source;
        std::uint32_t version = 0;
        CardTexture texture;
        int lastFrame = 0;
    };

    CardTexture upload(const Bitmap& bitmap) const {
        CardTexture texture(SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC,
                                              bitmap.width, bitmap.height));
        if (!texture) {
            logError("The graphics card takes no texture: " + std::string(SDL_GetError()));
            return nullptr;
        }
        SDL_UpdateTexture(texture.get(), nullptr, bitmap.pixels.data(), bitmap.width * 4);
        SDL_SetTextureBlendMode(texture.get(), blendMode());
        SDL_SetTextureScaleMode(texture.get(), SDL_ScaleModeLinear);
        return texture;
    }

    SDL_Renderer* renderer_;
    std::unordered_map<Key, Entry, Hash> entries_;
    int frame_ = 0;
};

class SdlWindow final : public Window {
public:
    SdlWindow(SDL_Window* window, SDL_Renderer* renderer)
        : window_(window, SDL_DestroyWindow), renderer_(renderer, SDL_DestroyRenderer), textures_(renderer) {
        // Drivers without the blending that we need only show what the painter has painted.
        drawsItself_ = SDL_SetRenderDrawBlendMode(renderer, blendMode()) == 0;
        SDL_RendererInfo info;
        waits_ = SDL_GetRendererInfo(renderer, &info) == 0 && (info.flags & SDL_RENDERER_PRESENTVSYNC) != 0;
    }
    ~SdlWindow() override { SDL_StopTextInput(); }

    Vec2 size() const override {
        int width = 0, height = 0;
        SDL_GetRendererOutputSize(renderer_.get(), &width, &height);
        return {static_cast<float>(std::max(1, width)), static_cast<float>(std::max(1, height))};
    }
    void setSize(Vec2 pixels) override {
        int width = 0, height = 0;
        SDL_GetWindowSize(window_.get(), &width, &height);
        const float density = size().x / static_cast<float>(std::max(1, width));
        SDL_SetWindowSize(window_.get(), static_cast<int>(pixels.x / density),
                          static_cast<int>(pixels.y / density));
    }
    void minimize() override { SDL_MinimizeWindow(window_.get()); }

    bool takeEvents() override {
        bool isResized = false;
        MainLoop& loop = MainLoop::current();
        SDL_Event event;
        while (SDL_PollEvent(&event)) {
            if (event.type == SDL_APP_LOWMEMORY) loop.memoryIsLow.raise();
            if (event.type == SDL_QUIT) {
                loop.quit();
            } else if (event.type == SDL_RENDER_DEVICE_RESET || event.type == SDL_RENDER_TARGETS_RESET) {
                textures_.clear();
            } else if (event.type == SDL_WINDOWEVENT) {
                switch (event.window.event) {
                    case SDL_WINDOWEVENT_SIZE_CHANGED:
                        isResized = true;
                        break;
                    case SDL_WINDOWEVENT_FOCUS_GAINED:
                        loop.setFocused(true);
                        break;
                    case SDL_WINDOWEVENT_FOCUS_LOST:
                        loop.setFocused(false);
                        break;
                    case SDL_WINDOWEVENT_MINIMIZED:
                        isHidden_ = true, loop.setPaused(true);
                        break;
                    case SDL_WINDOWEVENT_RESTORED:
                        isHidden_ = false, loop.setPaused(false);
                        break;
                    default:
                        break;
                }
            } else {
                Input::current().handle(event);
            }
        }
        return isResized;
    }

    void show(const DrawList& list) override {
        SDL_Renderer* renderer = renderer_.get();
        SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
        SDL_RenderClear(renderer);
        if (drawsItself_) {
            for (std::size_t i = 0; i < list.batches().size(); ++i) draw(list, i);
        } else {
            showPainted(paint(list));
        }
        textures_.endFrame();
        SDL_RenderPresent(renderer);
        if (!waits_ || isHidden_) wait(isHidden_ ? 100 : 16);
    }

private:
    void draw(const DrawList& list, std::size_t batch) {
        const std::span indices = list.indicesOf(batch);
        const AssetPtr<Texture>& texture = list.batches()[batch].texture;
        if (indices.empty() || texture.isLost()) return;
        SDL_Texture* card = texture ? textures_.get(*texture, list.batches()[batch].level) : nullptr;
        if (texture && !card) return;
        const auto [lowest, highest] = std::minmax_element(indices.begin(), indices.end());
        const std::uint32_t first = *lowest;
        indices_.resize(indices.size());
        std::transform(indices.begin(), indices.end(), indices_.begin(),
                       [=](std::uint32_t index) { return static_cast<int>(index - first); });
        const DrawList::Vertex* vertices = list.vertices().data() + first;
        constexpr int stride = sizeof(DrawList::Vertex);
        SDL_RenderGeometryRaw(renderer_.get(), card, &vertices->x, stride,
                              reinterpret_cast<const SDL_Color*>(&vertices->color), stride, &vertices->u,
                              stride, static_cast<int>(*highest - first + 1), indices_.data(),
                              static_cast<int>(indices_.size()), sizeof(int));
    }

    void showPainted(const Bitmap& frame) {
        int width = 0, height = 0;
        if (painted_) SDL_QueryTexture(painted_.get(), nullptr, nullptr, &width, &height);
        if (width != frame.width || height != frame.height) {
            painted_.reset(SDL_CreateTexture(renderer_.get(), SDL_PIXELFORMAT_RGBA32,
                                             SDL_TEXTUREACCESS_STREAMING, frame.width, frame.height));
        }
        if (!painted_) return;
        SDL_UpdateTexture(painted_.get(), nullptr, frame.pixels.data(), frame.width * 4);
        SDL_SetTextureBlendMode(painted_.get(), SDL_BLENDMODE_NONE);
        SDL_RenderCopy(renderer_.get(), painted_.get(), nullptr, nullptr);
    }

    // So that a frame takes so long even where the display doesn't hold it back.
    void wait(std::uint64_t milliseconds) {
        const std::uint64_t now = SDL_GetTicks64();
        if (now < lastShown_ + milliseconds) SDL_Delay(static_cast<Uint32>(lastShown_ + milliseconds - now));
        lastShown_ = SDL_GetTicks64();
    }

    std::unique_ptr<SDL_Window, decltype(&SDL_DestroyWindow)> window_;
    std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer_;
    CardTextures textures_;
    CardTexture painted_;
    std::vector<int> indices_;
    bool drawsItself_ = true, waits_ = true, isHidden_ = false;
    std::uint64_t lastShown_ = 0;
};

}  // namespace

std::unique_ptr<Window> Window::open(const std::string& title) {
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "1");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "0");
    const auto failure = [](std::string_view what) {
        return Error::invalidOperation(std::string(what) + SDL_GetError());
    };
    const bool hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    const std::string_view driver = hasVideo ? SDL_GetCurrentVideoDriver() : "";
    // Without a display SDL goes on with a window that nobody sees, also when nobody has asked for it.
    const bool isUnseen = driver == "dummy" || driver == "offscreen";
    if (!hasVideo || (isUnseen && !SDL_GetHint(SDL_HINT_VIDEODRIVER))) {
        throw Error::invalidOperation("There is no display to open a window on.");
    }
    if (isUnseen) return nullptr;

    SDL_Rect room{0, 0, 540, 960};
    SDL_GetDisplayUsableBounds(0, &room);
    const int height = std::min(1920, room.h * 9 / 10);
    SDL_Window* window =
        SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, height * 9 / 16,
                         height, SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window) throw failure("No window can be opened: ");
    SDL_SetWindowMinimumSize(window, 270, 480);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC);
    if (!renderer) renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE);
    if (!renderer) {
        const Error error = failure("Nothing can be drawn in the window: ");
        SDL_DestroyWindow(window);
        throw error;
    }
    return std::make_unique<SdlWindow>(window, renderer);
}

}  // namespace engine
