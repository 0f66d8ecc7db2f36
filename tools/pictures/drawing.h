#pragma once

#include <string>
#include <vector>

enum class Form { Packed, Png };  // see engine/draw/packed_pixels.h

// Draws an SVG file and cuts it into pieces, row by row; each comes as a file of that form. One unit of the drawing is
// one pixel. A piece has two more pixels on the sides where another follows, so that no gap shows between them when they
// are scaled. Throws std::runtime_error when the drawing is broken.
std::vector<std::string> draw(const std::string& svg, int columns, int rows, Form form);

// Changes whenever the same drawing might give other files.
std::string drawnBy();
