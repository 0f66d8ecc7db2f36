#pragma once

#include "engine/base/geometry.h"

namespace engine {

class DrawList;

// The scale that a text's letters were drawn for. While a text grows or shrinks its letters are stretched, as
// new ones for each frame would cost too much; once it rests, or for a picture that is kept, they are drawn
// anew.
class TextScale {
public:
    // True when the letters have to be drawn for the new `value`.
    bool follow(const DrawList& list, const Transform3& place);
    float value() const { return drawn_; }
    // A text that neither turns nor grows stands on whole pixels.
    Transform3 settled(const DrawList& list, const Transform3& place) const;

private:
    float drawn_ = 1, last_ = 0;
    bool wasDrawn_ = false;
};

}  // namespace engine
