/*
 * Prints the reason to the terminal, then shows it in one of two ways: SDL's message box or, when
 * that fails, a window that displays a picture of the text. The engine paints this picture in
 * memory, and SDL only copies it to the window. Both ways hold the caller until the player answers
 * or SDL reports an error.
 */
#include "platform/failure.h"

#include <SDL.h>

#include <cstdio>
#include <memory>

#include "engine/base/log.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/painter.h"
#include "engine/draw/text.h"
#include "engine/draw/window.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"

namespace platform {
namespace {

// Paints the text on a bitmap through a temporary node that belongs to no window. The border is
// taken off on both sides, so the text has 576 by 176 of the 640 by 240 units.
engine::Bitmap pictureOf(const std::string& text) {
    constexpr engine::Vec2 size{640, 240};
    constexpr float border = 32;
    engine::Node& node = engine::Node::create("Failure");
    auto& rectangle = node.add<engine::RectTransform>();
    // With the pivot in the corner, the position below is that of the rectangle's corner and not
    // of its middle.
    rectangle.setPivot({0, 0});
    rectangle.setSizeDelta(size - engine::Vec2{2 * border, 2 * border});
    node.setLocalPosition({border, border, 0});
    auto& label = node.add<engine::PlainText>();
    label.setFontSize(28);
    label.setAlign(engine::TextAlign::Center);
    label.setRow(engine::TextRow::Middle);
    label.setColor({0.29f, 0.17f, 0.09f, 1});
    label.setText(text);
    engine::DrawList list;
    list.begin(size);
    list.fill({1, 0.96f, 0.87f, 1});
    label.draw(list, 1, nullptr);
    engine::Bitmap picture = engine::paint(list);
    // Only after painting, since the label that was drawn belongs to the node.
    node.destroy();
    return picture;
}

// Open until it's closed, clicked or answered by a key.
void showWindow(const std::string& text) {
    engine::Bitmap picture = pictureOf(text);
    const std::unique_ptr<SDL_Window, decltype(&SDL_DestroyWindow)> window(
        SDL_CreateWindow("Tillwick", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, picture.width,
                         picture.height, 0),
        SDL_DestroyWindow);
    // The surface uses the bitmap's pixels without copying them. The picture is declared first and
    // so outlives it. A row is four bytes for each pixel, without padding.
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
        SDL_CreateRGBSurfaceWithFormatFrom(picture.pixels.data(), picture.width, picture.height, 32,
                                           picture.width * 4, SDL_PIXELFORMAT_RGBA32),
        SDL_FreeSurface);
    if (!window || !surface) return;
    const std::uint32_t id = SDL_GetWindowID(window.get());
    for (bool isOpen = true; isOpen;) {
        // Drawn again after each event, as another window may have covered this one. The window's
        // surface is fetched anew because SDL can invalidate the old one.
        SDL_BlitSurface(surface.get(), nullptr, SDL_GetWindowSurface(window.get()), nullptr);
        SDL_UpdateWindowSurface(window.get());
        SDL_Event event;
        if (SDL_WaitEvent(&event) == 0) return;
        const bool isClosed = event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_CLOSE;
        // Keys and clicks count only in this window; the game's own may still be open and send
        // events to the same queue.
        const bool isAnswered = (event.type == SDL_KEYDOWN && event.key.windowID == id) ||
                                (event.type == SDL_MOUSEBUTTONUP && event.button.windowID == id);
        isOpen = event.type != SDL_QUIT && !isClosed && !isAnswered;
    }
}

}  // namespace

void showFailure(const std::string& reason) {
    // Comes first, so that the reason is written even when no video can be started.
    std::fprintf(stderr, "%s\n", reason.c_str());
    // The game may have failed before it had a window.
    if (!SDL_WasInit(SDL_INIT_VIDEO) && SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return;
    // What follows waits for the player, so a run whose windows aren't seen must leave here.
    if (!engine::Window::isSeen()) return;
    if (SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Tillwick", reason.c_str(), SDL_GetKeyboardFocus()) ==
        0)
        return;
    // Not every desktop has the fonts or the program that such a box needs.
    engine::guarded("Showing a failure", [&] { showWindow(reason); });
}

}  // namespace platform
