/*
 * Renders an SVG once as a whole into a cairo image and then encodes rectangles of that image,
 * either as PNG or as the game's packed pixels. The rectangles are surfaces that share the memory
 * of the whole image, so no pixels are copied for the cutting. Errors of the C libraries become
 * std::runtime_error, and `Owned` releases their objects on every way out.
 */
#include "drawing.h"

#include <cairo.h>
#include <librsvg/rsvg.h>

#include <cmath>
#include <cstdint>
#include <memory>
#include <span>
#include <stdexcept>

#include "engine/draw/packed_pixels.h"

namespace {

// One deleter serves all four C types; the pointer's type picks the overload. std::unique_ptr
// doesn't call it for null, so a failed creation needs no special case.
struct Free {
    void operator()(GError* error) const { g_error_free(error); }
    void operator()(RsvgHandle* drawing) const { g_object_unref(drawing); }
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* painter) const { cairo_destroy(painter); }
};
template <class T>
using Owned = std::unique_ptr<T, Free>;

// Takes over `error`, which must be set. The exception copies the message before `owner` frees it.
[[noreturn]] void fail(GError* error) {
    const Owned<GError> owner(error);
    throw std::runtime_error(error->message);
}

void check(cairo_status_t status) {
    if (status != CAIRO_STATUS_SUCCESS) throw std::runtime_error(cairo_status_to_string(status));
}

std::string toPng(cairo_surface_t* surface) {
    std::string png;
    // Cairo hands over the PNG in portions, so each call appends to the string behind `target`.
    const auto append = [](void* target, const unsigned char* bytes, unsigned int count) {
        static_cast<std::string*>(target)->append(reinterpret_cast<const char*>(bytes), count);
        return CAIRO_STATUS_SUCCESS;
    };
    check(cairo_surface_write_to_png_stream(surface, append, &png));
    return png;
}

std::string toPackedPixels(cairo_surface_t* surface) {
    const int width = cairo_image_surface_get_width(surface),
              height = cairo_image_surface_get_height(surface);
    std::vector<std::uint32_t> pixels;
    pixels.reserve(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
    for (int y = 0; y < height; ++y) {
        // Rows are found by the stride, not the width, because a piece keeps the stride of the
        // whole image. Each pixel then swaps red and blue and keeps alpha and green: 0xff102030
        // becomes 0xff302010. The colours stay multiplied by alpha, as cairo stores them.
        const auto* row = reinterpret_cast<const std::uint32_t*>(cairo_image_surface_get_data(surface) +
                                                                 y * cairo_image_surface_get_stride(surface));
        // Here blue is the lowest byte, in the game red is.
        for (const std::uint32_t pixel : std::span(row, static_cast<std::size_t>(width)))
            pixels.push_back((pixel & 0xff00ff00) | (pixel >> 16 & 255) | (pixel & 255) << 16);
    }
    return engine::packPixels(width, height, pixels.data());
}

}  // namespace

std::vector<std::string> draw(const std::string& svg, int columns, int rows, Form form) {
    GError* error = nullptr;
    const Owned<RsvgHandle> drawing(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error));
    if (!drawing) fail(error);
    double width = 0, height = 0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &width, &height)) {
        throw std::runtime_error("it doesn't say how wide and high it is");
    }
    // Rounded up so that a fraction of a pixel at the edge still has room: 100.2 gives 101.
    const int allWide = static_cast<int>(std::ceil(width)), allHigh = static_cast<int>(std::ceil(height));
    const Owned<cairo_surface_t> all(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, allWide, allHigh));
    const Owned<cairo_t> painter(cairo_create(all.get()));
    // The unrounded size keeps the scale at exactly one unit to one pixel.
    const RsvgRectangle place{0, 0, width, height};
    if (!rsvg_handle_render_document(drawing.get(), painter.get(), &place, &error)) fail(error);
    // Cairo keeps a failure in the painter's status, so it has to be asked for.
    check(cairo_status(painter.get()));
    // Cairo requires this before the pixels are read directly, as the pieces do.
    cairo_surface_flush(all.get());

    std::vector<std::string> pieces;
    const int stride = cairo_image_surface_get_stride(all.get()), wide = allWide / columns,
              high = allHigh / rows;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            // A pixel takes four bytes. For a 200 pixel wide drawing in two columns, the second
            // piece starts 400 bytes into the row and is 100 wide, while the first is 102 wide and
            // overlaps it by two.
            unsigned char* first =
                cairo_image_surface_get_data(all.get()) + row * high * stride + column * wide * 4;
            // The piece only borrows the pixels, so `all` must outlive it; it is gone at the end
            // of each round.
            const Owned<cairo_surface_t> piece(cairo_image_surface_create_for_data(
                first, CAIRO_FORMAT_ARGB32, wide + (column + 1 < columns ? 2 : 0),
                high + (row + 1 < rows ? 2 : 0), stride));
            pieces.push_back(form == Form::Png ? toPng(piece.get()) : toPackedPixels(piece.get()));
        }
    }
    return pieces;
}

// The versions are those of the libraries loaded at run time. They don't show a change in the code
// above, so one that alters the output must also change the text in front of them.
std::string drawnBy() {
    return "2 " + std::to_string(rsvg_major_version) + "." + std::to_string(rsvg_minor_version) + "." +
           std::to_string(rsvg_micro_version) + " " + cairo_version_string();
}
