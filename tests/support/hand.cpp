/*
 * Turns scripted gestures into input events and steps the session by frames of 1/60 second after
 * each, so the scene has reacted before the test's next line runs. Places are canvas units from
 * the middle of the screen and become pixels only on their way to the input. The finger's last
 * place is kept between calls, since a move starts from there.
 */
#include "support/hand.h"

#include <algorithm>
#include <cmath>

#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/draw/screen.h"
#include "engine/files/paths.h"
#include "engine/input/input.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_group.h"

using namespace engine;

namespace {

// The smaller ratio lets the whole reference area fit: for 1080 x 1920 units on 1080 x 2400 pixels
// it is min(1, 1.25) = 1.
float unitsToPixels() {
    const Vec2 pixels = Screen::current().size();
    return std::min(pixels.x / Canvas::referenceSize.x, pixels.y / Canvas::referenceSize.y);
}

Vec2 toPixels(Vec2 point) {
    return Screen::current().size() / 2 + point * unitsToPixels();
}

// Depth first, a node before its children. A match uses up the first part of the path for
// everything below it, so "Shop/Buy" finds Buy at any depth under Shop. An inactive node hides its
// whole subtree.
Node* findIn(Node& node, std::string_view path) {
    if (!node.isActive()) return nullptr;
    const std::size_t slash = path.find('/');
    if (node.name() == path.substr(0, slash)) {
        if (slash == path.npos) return &node;
        path.remove_prefix(slash + 1);
    }
    for (Node* child : node.children()) {
        if (Node* found = findIn(*child, path)) return found;
    }
    return nullptr;
}

Node* findActive(std::string_view path) {
    for (Node* root : Scene::current().roots()) {
        if (Node* found = findIn(*root, path)) return found;
    }
    return nullptr;
}

bool isFadedOut(const Node* node) {
    for (; node; node = node->parent()) {
        const auto* group = node->get<CanvasGroup>();
        if (group && group->alpha() <= 0) return true;
    }
    return false;
}

}  // namespace

Node& Hand::find(std::string_view node) {
    if (Node* found = findActive(node)) return *found;
    throw Error(ErrorKind::KeyNotFound, "No active node is called " + std::string(node));
}

bool Hand::sees(std::string_view name) {
    const Node* node = findActive(name);
    if (!node || isFadedOut(node)) return false;
    const Vec3 scale = node->worldScale();
    // Both are canvas units. Only the middle of the node has to be on the screen, not its edges.
    const Vec2 place = placeOf(name), half = Screen::current().size() / 2 / unitsToPixels();
    return scale.x != 0 && scale.y != 0 && std::abs(place.x) <= half.x && std::abs(place.y) <= half.y;
}

Vec2 Hand::placeOf(std::string_view name) {
    const Node& node = find(name);
    const RectTransform* rectangle = node.rectangle();
    const Vec2 pixels = Canvas::toScreen(node, rectangle ? rectangle->rect().center() : Vec2());
    return (pixels - Screen::current().size() / 2) / unitsToPixels();
}

void Hand::press(Place place) {
    place_ = place.point;
    Input::current().press(toPixels(place_), 1);
    Session::current().step(frame);
}

void Hand::moveTo(Place place, double seconds) {
    const Vec2 from = place_;
    // At least one frame, so that even 0 seconds reach the target; 0.2 seconds make 12 frames.
    const int frames = std::max(1, static_cast<int>(std::lround(seconds / frame)));
    for (int i = 1; i <= frames; ++i) {
        place_ = lerp(from, place.point, static_cast<float>(i) / static_cast<float>(frames));
        Input::current().move(toPixels(place_), 1);
        Session::current().step(frame);
    }
}

void Hand::release() {
    Input::current().release(1);
    Session::current().step(frame);
}

void Hand::tap(Place place) {
    press(place);
    wait(0.08);
    release();
}

// Both places are worked out before the press, so a node named as the target counts where it stood
// then, even if the press moves it.
void Hand::drag(Place from, Place to, double seconds) {
    press(from);
    moveTo(to, seconds);
    release();
}

void Hand::type(std::string_view text) {
    Input::current().type(text);
    Session::current().step(frame);
}

void Hand::pressBack() {
    Input::current().pressKey(Key::Back);
    Session::current().step(frame);
}

void Hand::wait(double seconds) {
    for (long frames = std::lround(seconds / frame); frames > 0; --frames) Session::current().step(frame);
}

void Hand::savePicture(const std::string& name) {
    Screen::current().savePicture(engine::inSource("build/pictures/") + name + ".png");
}
