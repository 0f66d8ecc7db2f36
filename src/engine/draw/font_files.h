#pragma once

#include <memory>
#include <unordered_map>

#include "engine/draw/font.h"
#include "engine/draw/font_face.h"

namespace engine {

// The files of one font. Styles without a file of their own are made from the regular one.
struct Font::Files {
    std::shared_ptr<FontFace> regular, bold, italic;
    float weight = 0;  // how far all letters grow, as a share of their size
    std::unordered_map<char32_t, const Files*> chosen;
};

}  // namespace engine
