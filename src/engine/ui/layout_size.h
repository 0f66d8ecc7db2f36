#pragma once

namespace engine {

// What a component would like its rectangle to be. Layout groups that size their children, and size fitters,
// ask for it: texts answer with their lines, images with their picture, groups with what their children need.
// Below 0 is no wish.
class LayoutSize {
public:
    virtual ~LayoutSize() = default;
    virtual float preferredWidth() const { return -1; }
    // At the rectangle's present width.
    virtual float preferredHeight() const { return -1; }
    // Its share of the room that is left over.
    virtual float flexibleWidth() const { return -1; }
    virtual float flexibleHeight() const { return -1; }
};

}  // namespace engine
