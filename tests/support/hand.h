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
//     hand.drag("First", "Last", 0.5);
//     hand.savePicture("shop_bought");
class Hand {
public:
    static constexpr double frame = 1.0 / 60;

    // Places are points of the canvas, 1080 x 1920 units counted from the middle of the screen with y up, or
    // nodes: the first active one of that name, and with "Shop/Buy" the first Buy anywhere below a Shop.
    void tap(std::string_view node) { tap(placeOf(node)); }
    void tap(engine::Vec2 point);
    void press(std::string_view node) { press(placeOf(node)); }
    void press(engine::Vec2 point);
    // The pressed finger goes there in a straight line.
    void moveTo(std::string_view node, double seconds = 0.2) { moveTo(placeOf(node), seconds); }
    void moveTo(engine::Vec2 point, double seconds = 0.2);
    void release();
    void drag(engine::Vec2 from, engine::Vec2 to, double seconds = 0.2);
    void drag(std::string_view from, std::string_view to, double seconds = 0.2) {
        drag(placeOf(from), placeOf(to), seconds);
    }
    void type(std::string_view text);
    void pressBack();
    void wait(double seconds);

    // An error when there is none.
    static engine::Node& find(std::string_view node);
    static engine::Vec2 placeOf(std::string_view node);
    // To build/pictures/<name>.png.
    static void savePicture(const std::string& name);

private:
    engine::Vec2 place_;
};
