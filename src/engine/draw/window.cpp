/*
 * Opens a window with SDL and brings draw lists onto it in one of two ways. Where the driver knows
 * the blending that is needed, the card draws the batches from textures of its own; otherwise
 * `repaint` fills a bitmap in memory, which is then uploaded. A picture can stay in `kept_` from
 * frame to frame, so that just the changed areas are done anew. `show` leaves behind the time and
 * the changed share of its frame, from which `waitForNextFrame` finds how long to wait.
 */
#include "engine/draw/window.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/session.h"
#include "engine/draw/card_textures.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/frame_changes.h"
#include "engine/draw/painter.h"
#include "engine/input/input.h"
#include "engine/scene/main_loop.h"

namespace engine {

// The order of the members matters: the last is destroyed first, so the renderer goes before the
// window that it draws to.
struct DesktopWindow {
    std::unique_ptr<SDL_Window, decltype(&SDL_DestroyWindow)> window;
    std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer;
};

namespace {

constexpr double frameTime = 1.0 / 60;

// Shares the window and renderer with whoever holds the `DesktopWindow`, so they can outlive this
// object and serve the next one.
class SdlWindow final : public Window {
public:
    explicit SdlWindow(std::shared_ptr<DesktopWindow> desktop)
        : desktop_(std::move(desktop)),
          window_(desktop_->window.get()),
          renderer_(desktop_->renderer.get()),
          textures_(renderer_) {
        // Drivers without the blending that we need only show what the painter has painted.
        drawsItself_ = SDL_SetRenderDrawBlendMode(renderer_, cardBlendMode()) == 0;
        canKeep_ = SDL_RenderTargetSupported(renderer_) == SDL_TRUE;
    }
    ~SdlWindow() override { SDL_StopTextInput(); }

    Vec2 size() const override {
        int width = 0, height = 0;
        SDL_GetRendererOutputSize(renderer_, &width, &height);
        // An output 1080 pixels wide has a size of 540 at a detail of 0.5. It is at least one
        // pixel, so that textures of this size can be made.
        const auto pixels = [this](int all) {
            return std::max(1.0f, std::floor(static_cast<float>(all) * (isDetailLow() ? detail_ : 1)));
        };
        return {pixels(width), pixels(height)};
    }
    void setSize(Vec2 pixels) override {
        int width = 0, height = 0;
        SDL_GetWindowSize(window_, &width, &height);
        // SDL sizes windows in units that may hold several pixels. With 500 units for 1000 pixels
        // the density is 2, so a wish for 800 pixels becomes 400 units. A lower detail is part of
        // `size` and so of the density.
        const float density = size().x / static_cast<float>(std::max(1, width));
        SDL_SetWindowSize(window_, static_cast<int>(pixels.x / density),
                          static_cast<int>(pixels.y / density));
    }
    void setDetail(float share) override { detail_ = share; }

    bool takeEvents() override {
        // When the texture for a lower detail fails, `size` changes without any event of SDL, so
        // this is reported as a resize.
        bool isResized = std::exchange(hasLostDetail_, false);
        MainLoop& loop = MainLoop::current();
        SDL_Event event;
        while (SDL_PollEvent(&event)) {
            if (event.type == SDL_APP_LOWMEMORY) loop.memoryIsLow.raise();
            if (event.type == SDL_QUIT) {
                leave(loop);
            } else if (event.type == SDL_RENDER_DEVICE_RESET) {
                // The card has lost everything.
                textures_.clear();
                kept_ = nullptr;
                changes_.forget();
            } else if (event.type == SDL_RENDER_TARGETS_RESET) {
                // Only what was drawn into target textures is gone here; the textures themselves
                // can still be used.
                changes_.forget();
            } else if (event.type == SDL_WINDOWEVENT) {
                switch (event.window.event) {
                    case SDL_WINDOWEVENT_SIZE_CHANGED:
                        isResized = true;
                        break;
                    case SDL_WINDOWEVENT_EXPOSED:
                        changes_.forget();
                        break;
                    case SDL_WINDOWEVENT_FOCUS_GAINED:
                        SDL_DisableScreenSaver();
                        loop.setFocused(true);
                        break;
                    case SDL_WINDOWEVENT_FOCUS_LOST:
                        SDL_EnableScreenSaver();
                        loop.setFocused(false);
                        break;
                    case SDL_WINDOWEVENT_MINIMIZED:
                        // Besides the pause, this slows `waitForNextFrame` down to ten frames a
                        // second.
                        isHidden_ = true, loop.setPaused(true);
                        break;
                    case SDL_WINDOWEVENT_RESTORED:
                        isHidden_ = false, loop.setPaused(false);
                        break;
                    default:
                        break;
                }
            } else {
                if (isTouch(event.type)) lastTouch_ = now();
                Input::current().handle(event);
            }
        }
        return isResized;
    }

    // The slack of a millisecond matches the wait, which ends when no more than that is left.
    bool isDue() const override { return now() > due_ - 0.001; }

    void show(const DrawList& list) override {
        // Late by less than a frame, the next one comes the sooner, so that other displays than those of 60 pictures a
        // second get as many.
        last_ = now();
        // Due at 100 ms but shown at 105, a frame is followed by one due at 116.7, so the beat is
        // kept. Shown at 150, the next is due at 150: at once, but without making up for all the
        // frames that were missed.
        due_ = std::max(due_, last_ - frameTime) + frameTime;
        shown_.clear();
        names_.clear();
        // A pass of its own, so that `textures_` has heard of all textures of the frame before the
        // first `get`.
        for (const DrawList::Batch& batch : list.batches()) {
            if (drawsItself_ && batch.texture) textures_.expect(*batch.texture, batch.level);
        }
        for (const DrawList::Batch& batch : list.batches()) {
            CardTextures::Shown shown;
            if (drawsItself_ && batch.texture) shown = textures_.get(*batch.texture, batch.level);
            if (!drawsItself_ && batch.texture) {
                // A frame without changes there doesn't touch the pixels. Without this mark
                // `freeUnusedPixels` would take them for unused while they are still on the
                // screen.
                batch.texture->keepPixels();
                // The level takes the lowest 4 bits, the version the next 32 and the texture's
                // number the rest, so an edit or another level gives another name. Number 1 at
                // version 2 and level 1 gives 2^36 + 32 + 1.
                shown.name = batch.texture->number() << 36 | std::uint64_t{batch.texture->version()} << 4 |
                             static_cast<std::uint64_t>(batch.level);
            }
            shown_.push_back(shown.texture);
            names_.push_back(shown.name);
        }
        const std::vector<PixelArea>& areas = changes_.compare(list, names_);
        changedShare_ = changes_.share();
        // A frame without changes isn't presented at all; the window goes on showing the last one.
        if (!areas.empty()) {
            drawsItself_ ? draw(list, areas) : showPainted(list, areas);
            SDL_RenderPresent(renderer_);
        }
        // Comes after presenting, so that pictures nobody sees yet don't hold up the visible ones.
        prepareHidden(list);
        textures_.endFrame(now());
    }
    bool isHiddenReady() const override { return isHiddenReady_; }

    // Frames come 60 times a second, or 30 times once nothing was touched for 2 s and less than 15
    // % of the picture changes. They come 10 times in a hidden window, or with the painter once
    // there was neither a touch nor `isWatched` for 10 s. Work in the main queue ends the wait
    // early.
    void waitForNextFrame(bool isWatched) override {
        constexpr double untilRest = 2, untilLongRest = 10, littleChange = 0.15, rareFrameTime = 0.1;
        const double untouched = now() - lastTouch_;
        if (isWatched) lastWatched_ = now();
        const bool isAtLongRest = !drawsItself_ && std::min(untouched, now() - lastWatched_) > untilLongRest;
        const bool isAtRest = isAtLongRest || (untouched > untilRest && changedShare_ < littleChange);
        const double end = isHidden_ || isAtLongRest ? last_ + rareFrameTime
                           : isAtRest                ? last_ + 2 * frameTime
                                                     : due_;
        MainQueue& queue = Session::current().queue();
        // Stops at a millisecond, as a shorter rest would be cut to a wait of 0 ms.
        for (double rest = end - now(); rest > 0.001; rest = end - now()) {
            constexpr double glance = 0.008;
            // Waiting for the queue doesn't notice input, so at rest the wait is split into
            // glances of 8 ms with a look at the events after each. At the full pace one wait is
            // enough, as the next frame is near.
            if (queue.waitForWork(static_cast<int>((isAtRest ? std::min(rest, glance) : rest) * 1000)))
                return;
            if (!isAtRest) return;
            // Gathers events without taking them, so `takeEvents` still finds the one that ended
            // the wait.
            SDL_PumpEvents();
            if (SDL_HasEvents(SDL_KEYDOWN, SDL_MULTIGESTURE)) return;
        }
    }

private:
    // As if the player turned to something else first: what he has just done is still sent to wherever he plays next.
    static void leave(MainLoop& loop) {
        Session& session = Session::current();
        if (!session.clock().isFocused()) return loop.quit();
        loop.setFocused(false);
        // The loop runs on until then, which gives what the loss of focus has set going half a
        // second to finish.
        session.timers().add(TimeSpan::fromMilliseconds(500), ClockKind::Real, [&loop] { loop.quit(); });
    }

    // A smaller picture needs a texture from which it is stretched.
    bool isDetailLow() const { return detail_ < 1 && (canKeep_ || !drawsItself_); }
    void prepareHidden(const DrawList& list) {
        std::int64_t room = 4'000'000;  // pixels that a card takes in a few milliseconds
        isHiddenReady_ = true;
        // Hidden batches must have a texture, unlike the shown ones. The loop goes on after one
        // that isn't ready, so that the others are begun as well.
        for (const DrawList::Batch& batch : list.hidden()) {
            const bool isReady = drawsItself_ ? textures_.getReady(*batch.texture, batch.level, room)
                                              : batch.texture->prepare(batch.level);
            // The worker has only read the pixels; this takes them over and makes missing levels
            // now, not in the first frame that shows them.
            if (isReady && !drawsItself_) batch.texture->bitmap(batch.level);
            isHiddenReady_ &= isReady;
        }
    }
    static double now() { return Session::current().clock().realtime(); }
    // SDL numbers its events by kind, so this range takes in keys, mouse, joysticks, controllers,
    // fingers and gestures.
    static bool isTouch(std::uint32_t event) { return event >= SDL_KEYDOWN && event <= SDL_MULTIGESTURE; }

    // What stays the same is kept in a texture, which holds the last frame.
    void draw(const DrawList& list, const std::vector<PixelArea>& areas) {
        SDL_Renderer* renderer = renderer_;
        const PixelArea whole{0, 0, static_cast<int>(list.size().x), static_cast<int>(list.size().y)};
        // Where most changes, the way over that texture is the longer one.
        constexpr double mostKept = 0.6;
        const bool isDirect = !canKeep_ || (changedShare_ > mostKept && !isDetailLow());
        if (isDirect) {
            draw(list, whole);
            isKeptCurrent_ = false;
            return;
        }
        if (!fits(kept_, whole)) {
            kept_.reset(SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET,
                                          whole.right, whole.bottom));
            isKeptCurrent_ = false;
        }
        if (!kept_ || SDL_SetRenderTarget(renderer, kept_.get()) != 0) {
            // Must come before `canKeep_` changes, as `isDetailLow` depends on it. From then on
            // frames are drawn straight to the window.
            hasLostDetail_ = isDetailLow();
            canKeep_ = false;
            return draw(list, whole);
        }
        // Only a texture that holds the last frame can be mended area by area. A new one, or one
        // that a direct frame has passed by, is drawn whole.
        if (std::exchange(isKeptCurrent_, true)) {
            for (const PixelArea& area : areas) draw(list, area);
        } else {
            draw(list, whole);
        }
        SDL_SetRenderTarget(renderer, nullptr);
        SDL_SetTextureBlendMode(kept_.get(), SDL_BLENDMODE_NONE);
        // Without rectangles SDL stretches the whole texture over the whole window, which brings a
        // picture of lower detail to full size.
        SDL_RenderCopy(renderer, kept_.get(), nullptr, nullptr);
    }

    void draw(const DrawList& list, const PixelArea& area) {
        SDL_Renderer* renderer = renderer_;
        const SDL_Rect clip{area.left, area.top, area.right - area.left, area.bottom - area.top};
        SDL_RenderSetClipRect(renderer, &clip);
        // The area is first set to opaque black without blending, or half-transparent batches
        // would add to what the last frame left there.
        SDL_SetRenderDrawBlendMode(renderer, SDL_BLENDMODE_NONE);
        SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
        SDL_RenderFillRect(renderer, &clip);
        SDL_SetRenderDrawBlendMode(renderer, cardBlendMode());
        // Unchanged batches are drawn as well where they touch the area, since they may lie below
        // or above the changed ones. The clip keeps them from blending a second time outside it.
        for (std::size_t i = 0; i < list.batches().size(); ++i) {
            if (changes_.areaOf(i).overlaps(area)) draw(list, i);
        }
        SDL_RenderSetClipRect(renderer, nullptr);
    }

    void draw(const DrawList& list, std::size_t batch) {
        const std::span indices = list.indicesOf(batch);
        const AssetPtr<Texture>& texture = list.batches()[batch].texture;
        SDL_Texture* card = shown_[batch];
        // A batch without a texture is drawn in its plain colours. One whose texture isn't on the
        // card is left out, as it would look the same.
        if (indices.empty() || texture.isLost() || (texture && !card)) return;
        // Only the vertices between the lowest and highest index are handed over. Indices 100 to
        // 103 become 0 to 3, with vertex 100 as the first and a count of 4.
        const auto [lowest, highest] = std::minmax_element(indices.begin(), indices.end());
        const std::uint32_t first = *lowest;
        indices_.resize(indices.size());
        std::transform(indices.begin(), indices.end(), indices_.begin(),
                       [=](std::uint32_t index) { return static_cast<int>(index - first); });
        const DrawList::Vertex* vertices = list.vertices().data() + first;
        constexpr int stride = sizeof(DrawList::Vertex);
        // SDL reads the vertices in place. So `x` and `u` must each be followed directly by their
        // second coordinate as a float, and the colour must be four bytes in the order red, green,
        // blue, alpha.
        SDL_RenderGeometryRaw(renderer_, card, &vertices->x, stride,
                              reinterpret_cast<const SDL_Color*>(&vertices->color), stride, &vertices->u,
                              stride, static_cast<int>(*highest - first + 1), indices_.data(),
                              static_cast<int>(indices_.size()), sizeof(int));
    }

    void showPainted(const DrawList& list, const std::vector<PixelArea>& areas) {
        const PixelArea whole{0, 0, static_cast<int>(list.size().x), static_cast<int>(list.size().y)};
        if (painted_.width != whole.right || painted_.height != whole.bottom) {
            painted_ = Bitmap(whole.right, whole.bottom);
        }
        repaint(painted_, list, areas);
        // A new texture holds nothing yet, so it gets the whole bitmap and not just the areas.
        const bool isNew = !fits(kept_, whole);
        if (isNew) {
            kept_.reset(SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STREAMING,
                                          whole.right, whole.bottom));
        }
        if (!kept_) return;
        for (const PixelArea& area : isNew ? std::vector{whole} : areas) {
            const SDL_Rect part{area.left, area.top, area.right - area.left, area.bottom - area.top};
            // The area is a part of the bitmap's rows, so the step from row to row is that of the
            // whole bitmap, at 4 bytes a pixel.
            SDL_UpdateTexture(kept_.get(), &part, painted_.row(area.top) + area.left, painted_.width * 4);
        }
        SDL_SetTextureBlendMode(kept_.get(), SDL_BLENDMODE_NONE);
        SDL_RenderCopy(renderer_, kept_.get(), nullptr, nullptr);
    }

    static bool fits(const CardTexture& texture, const PixelArea& whole) {
        // Without a texture the size stays 0 by 0, which matches no picture that has pixels.
        int width = 0, height = 0;
        if (texture) SDL_QueryTexture(texture.get(), nullptr, nullptr, &width, &height);
        return width == whole.right && height == whole.bottom;
    }

    // Declared first and so destroyed last: the textures below must go before their renderer can.
    const std::shared_ptr<DesktopWindow> desktop_;
    SDL_Window* const window_;
    SDL_Renderer* const renderer_;
    CardTextures textures_;
    FrameChanges changes_;
    // A target for the card's drawing, or a streaming texture for the painter's bitmap.
    // `drawsItself_` is settled in the constructor, so the two don't mix.
    CardTexture kept_;
    Bitmap painted_;
    // Of the frame that is drawn, for each batch.
    std::vector<SDL_Texture*> shown_;
    std::vector<std::uint64_t> names_;
    std::vector<int> indices_;
    bool drawsItself_ = true, canKeep_ = true, isKeptCurrent_ = false, isHidden_ = false;
    bool hasLostDetail_ = false, isHiddenReady_ = true;
    float detail_ = 1;
    // `lastWatched_` copies `lastTouch_` and must stand after it. A share of 1 keeps the window
    // from counting as at rest by its small changes before the first frame.
    double due_ = 0, last_ = 0, lastTouch_ = now(), lastWatched_ = lastTouch_, changedShare_ = 1;
};

// Systems other than Linux are taken to have a card. On Linux a device file has to show it, such
// as a render node named renderD128.
bool hasGraphicsCard() {
    if (std::string_view(SDL_GetPlatform()) != "Linux") return true;
    std::error_code error;
    for (const char* device : {"/dev/nvidia0", "/dev/dxg"}) {
        if (std::filesystem::exists(device, error)) return true;
    }
    // If the directory can't be opened, the iterator equals the end and the answer is no.
    const std::filesystem::directory_iterator devices("/dev/dri", error);
    return std::any_of(begin(devices), end(devices), [](const std::filesystem::directory_entry& device) {
        return device.path().filename().string().starts_with("renderD");
    });
}

}  // namespace

// Needs SDL's video to be started: before that the driver's name is null, from which no
// `string_view` can be made. `open` therefore tests `hasVideo` first.
bool Window::isSeen() {
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    return driver != "dummy" && driver != "offscreen";
}

// An existing desktop window is used again, and a new one is stored in `desktop` for the next
// call. The result is null when a driver without a display was asked for by the hint; if nobody
// asked for it, this throws.
std::unique_ptr<Window> Window::open(const std::string& title, std::shared_ptr<DesktopWindow>& desktop) {
    if (desktop) return std::make_unique<SdlWindow>(desktop);
    // Textures take this hint when they are created, so it is set before any of them. It makes SDL
    // smooth the pictures that it stretches.
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "1");
    const auto failure = [](std::string_view what) {
        return Error::invalidOperation(std::string(what) + SDL_GetError());
    };
    const bool hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    // SDL does without a display also when nobody has asked for it.
    if (!hasVideo || (!isSeen() && !SDL_GetHint(SDL_HINT_VIDEODRIVER))) {
        throw Error::invalidOperation("There is no display to open a window on.");
    }
    if (!isSeen()) return nullptr;

    SDL_Rect room{0, 0, 540, 960};
    SDL_GetDisplayUsableBounds(0, &room);
    // Nine tenths of the room, in the shape of an upright phone: 1080 usable units give a height
    // of 972 and a width of 546. If SDL can't tell the bounds, the preset ones give 864 by 486.
    const int height = std::min(1920, room.h * 9 / 10);
    SDL_Window* window =
        SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, height * 9 / 16,
                         height, SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window) throw failure("No window can be opened: ");
    SDL_SetWindowMinimumSize(window, 270, 480);
    if (!hasGraphicsCard()) {
        // Linux would emulate one: that takes 0.3 s and 70 MB, and draws half as fast as our painter.
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "software");
        // Otherwise SDL might still bring the software picture to the window by way of an emulated
        // card. Both hints have to be set before the renderer is made.
        SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    }
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC);
    if (!renderer) renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE);
    if (!renderer) {
        // The message is fetched before the window is destroyed, as later calls of SDL may replace
        // it.
        const Error error = failure("Nothing can be drawn in the window: ");
        SDL_DestroyWindow(window);
        throw error;
    }
    desktop = std::make_shared<DesktopWindow>(
        DesktopWindow{{window, SDL_DestroyWindow}, {renderer, SDL_DestroyRenderer}});
    return std::make_unique<SdlWindow>(desktop);
}

}  // namespace engine
