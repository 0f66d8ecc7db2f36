#pragma once

#include <string>
#include <string_view>

#include "engine/base/geometry.h"

namespace engine {
class Node;
}

// A player's hand and eyes: touches the running scene as a finger on the screen would, frame by frame on the
// session's clock. The same script gives the same frames.
//
//     Hand hand;
//     hand.tap("Shop/Buy");
//     hand.drag("First", {200, 0}, 0.5);
//     hand.savePicture("shop_bought");
class Hand {
public:
    static constexpr double frame = 1.0 / 60;

    // A point of the canvas, 1080 x 1920 units counted from the middle of the screen with y up, or the middle
    // of a node: of the first active one of that name, and with "Shop/Buy" of the first Buy anywhere below a
    // Shop.
    struct Place {
        Place(engine::Vec2 point) : point(point) {}
        Place(float x, float y) : point{x, y} {}
        Place(std::string_view node) : point(placeOf(node)) {}
        Place(const char* node) : Place(std::string_view(node)) {}
        Place(const std::string& node) : Place(std::string_view(node)) {}
        engine::Vec2 point;
    };

    void tap(Place place);
    void press(Place place);
    // The pressed finger goes there in a straight line.
    void moveTo(Place place, double seconds = 0.2);
    void release();
    void drag(Place from, Place to, double seconds = 0.2);
    void type(std::string_view text);
    void pressBack();
    void wait(double seconds);

    // An error when there is none.
    static engine::Node& find(std::string_view node);
    // Whether it is there to be seen: switched on, on the screen, and neither shrunk to nothing nor faded out.
    static bool sees(std::string_view node);
    static engine::Vec2 placeOf(std::string_view node);
    // To build/pictures/<name>.png.
    static void savePicture(const std::string& name);

private:
    engine::Vec2 place_;
};
