/*
 * Fills a 128 by 128 bitmap with opaque squares of 32 pixels, alternating in both directions and
 * starting with pink.
 */
#include "engine/draw/placeholder.h"

namespace engine {

Bitmap placeholderBitmap() {
    constexpr int size = 128, square = 32;
    constexpr std::uint32_t pink = 0xffd82fff, black = 0xff201020;
    Bitmap bitmap(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) bitmap.row(y)[x] = (x / square + y / square) % 2 ? black : pink;
    }
    return bitmap;
}

}  // namespace engine
