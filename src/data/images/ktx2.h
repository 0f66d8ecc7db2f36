#pragma once

#include <string>
#include <string_view>

#include "engine/draw/bitmap.h"

namespace Kestrova::Assets {

// The largest picture of a KTX2 file: 8-bit RGB and RGBA pixels, or blocks (see pixel_blocks.h), as they are or packed
// with Zstandard or zlib. The name stands in the error.
engine::Bitmap DecodeKtx2(std::string_view bytes, const std::string& name);

}  // namespace Kestrova::Assets
