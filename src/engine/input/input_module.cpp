/*
 * Turns the frame's touches, mouse and keys into events for the handlers on nodes, and moves the
 * selection among controls. Only the module enabled last works; it takes touches first, the mouse
 * if no finger is there, then the keys. Each pointer has two grips, one for graphics and one for
 * colliders, which go through press, drag and release side by side. `point` has to run before
 * these steps, as it sets the hits and cameras they read. Handlers may end nodes or disable the
 * module in the middle of it, so state is swapped out before they are called.
 */
#include "engine/input/input_module.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphic.h"
#include "engine/draw/screen.h"
#include "engine/input/collider.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/text_input.h"

namespace engine {
namespace {

// How far a finger may slip and still tap, as a share of the screen's height.
constexpr float tapShare = 0.01f;

struct ActiveModules {
    std::vector<InputModule*> modules;
    static std::vector<InputModule*>& current() { return Session::current().get<ActiveModules>().modules; }
};

// The node or the nearest one above it with a component that handles the event.
template <class Handler>
Node* handlerAbove(Node* node) {
    // Inactive handlers are passed over and the search goes on upward. The cast relies on every
    // handler being a component as well.
    for (; node; node = node->parent()) {
        for (Handler* handler : node->getAll<Handler>()) {
            if (dynamic_cast<Component*>(handler)->isActive()) return node;
        }
    }
    return nullptr;
}

template <class Handler, class... Args>
void tell(Node* node, void (Handler::*hook)(Args...), const PointerEvent& event) {
    if (!node) return;
    for (Handler* handler : node->getAll<Handler>()) {
        // Checked anew before each call, since the handler before may have ended the node or
        // switched off a component.
        if (node->hasEnded()) return;
        const auto* component = dynamic_cast<Component*>(handler);
        if (component->hasEnded() || !component->isActive()) continue;
        guarded("Pointer event on " + node->path(), [&] { (handler->*hook)(event); });
    }
}

// Without a camera the screen's pixels serve as world units.
Vec3 toWorld(Vec2 screenPoint, const Camera* camera) {
    return camera ? camera->screenToWorld(screenPoint) : Vec3(screenPoint);
}

}  // namespace

Vec3 PointerEvent::worldPoint(Vec2 point) const {
    return toWorld(point, camera);
}

std::vector<PointerHit> uiHits(Vec2 screenPoint) {
    std::vector<PointerHit> hits;
    const std::vector<Canvas*> canvases = Canvas::inDrawingOrder();
    // Canvases and their items are both walked against the drawing order, so the first hit is what
    // lies on top.
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
        Camera* const camera = (*canvas)->camera();
        const Vec3 point = toWorld(screenPoint, camera);
        const std::vector<CanvasItem> items = (*canvas)->items();
        for (auto item = items.rbegin(); item != items.rend(); ++item) {
            if (!item->blocksTouches || !item->graphic->takesTouches()) continue;
            if (item->isClipped && !item->clip.contains(point.xy())) continue;
            Node& node = item->graphic->node();
            // What has shrunk to nothing can't be touched, though every point would lie in it.
            if (const Vec3 scale = node.worldScale(); scale.x == 0 || scale.y == 0) continue;
            if (item->graphic->takesTouchAt(node.worldToLocal(point).xy())) {
                hits.push_back({&node, item->graphic, camera});
            }
        }
    }
    return hits;
}

ENGINE_DESCRIBE(InputModule) {}

InputModule* InputModule::current() {
    const std::vector<InputModule*>& modules = ActiveModules::current();
    // When the last one is disabled, the one enabled before it takes over.
    return modules.empty() ? nullptr : modules.back();
}

void InputModule::enabled() {
    Input::current();  // takes the frame's changes before this module looks at them
    ActiveModules::current().push_back(this);
    MainLoop::current().input.subscribe(whileEnabled(), [this] {
        if (current() == this && Session::current().clock().isFocused()) {
            process();
        } else {
            // A module that loses its place or the focus lets go of everything it holds; with no
            // pointers left this does nothing.
            endAll();
        }
    });
}

void InputModule::disabled() {
    // Leaves the list first, so that handlers called below no longer find this module as the
    // current one.
    std::erase(ActiveModules::current(), this);
    select(nullptr);
    endAll();
}

void InputModule::endAll() {
    // The map is emptied before handlers run, as they may reach this module again and change it
    // during the loop.
    const auto pointers = std::exchange(pointers_, {});
    for (const auto& [id, pointer] : pointers) end(*pointer, true);
}

void InputModule::select(Control* control) {
    if (selected_ == control) return;
    // Swapped before the call, so `deselected` already sees the new selection.
    const Ref<Control> before = std::exchange(selected_, Ref<Control>(control));
    if (before) before->deselected();
    // If `deselected` has selected something else, that inner call has told the newcomer, and
    // `control` must not hear of a selection it no longer has.
    if (selected_ && selected_ == control) selected_->selected();
}

void InputModule::process() {
    // Any finger, even one just lifted, keeps the mouse out for this frame.
    if (!processTouches()) processMouse();
    processKeys();
}

bool InputModule::processTouches() {
    bool isAnyDown = false;
    const std::vector<Touch> touches = Input::current().touches();
    for (const Touch& touch : touches) {
        if (touch.isMouse) continue;
        isAnyDown = true;
        processTouch(touch);
    }
    return isAnyDown;
}

void InputModule::processTouch(const Touch& touch) {
    const int id = touch.isMouse ? PointerEvent::mouse : touch.finger;
    // Shared ownership keeps the pointer alive when a handler disables the module and so empties
    // the map.
    const std::shared_ptr<Pointer> held = pointerOf(id);
    Pointer& pointer = *held;
    point(pointer, touch.position);
    if (touch.phase == TouchPhase::Began) {
        pointer.event.pressPosition = touch.position;
        press(pointer, pointer.graphic);
        press(pointer, pointer.world);
    } else {
        drag(pointer, pointer.graphic);
        drag(pointer, pointer.world);
    }
    if (touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled) return;
    // If a handler has ended the pointer already, its grips are empty and nothing is told twice.
    end(pointer, touch.phase == TouchPhase::Cancelled);
    // The next finger with this number starts afresh; the mouse keeps its entry and with it what
    // it hovers over.
    if (!touch.isMouse) pointers_.erase(id);
}

void InputModule::processMouse() {
    const Input& input = Input::current();
    for (const Touch& touch : input.touches()) {
        // A held or just released button appears as a touch and takes the same way as a finger.
        if (touch.isMouse) return processTouch(touch);
    }
    // Nothing changes for a mouse that rests; a press looks anew.
    const std::shared_ptr<Pointer> held = pointerOf(PointerEvent::mouse);
    Pointer& pointer = *held;
    if (pointer.event.position == input.pointerPosition() && input.wheel() == 0) return;
    point(pointer, input.pointerPosition());
    if (input.wheel() == 0) return;
    PointerEvent event = eventOf(pointer, pointer.graphic);
    event.wheel = input.wheel();
    // The wheel goes to graphics only, to the nearest handler above the topmost one.
    tell(handlerAbove<WheelHandler>(pointer.graphic.hit.get()), &WheelHandler::wheelTurned, event);
}

std::shared_ptr<InputModule::Pointer> InputModule::pointerOf(int id) {
    std::shared_ptr<Pointer>& pointer = pointers_[id];
    if (!pointer) pointer = std::make_shared<Pointer>();
    pointer->event.pointer = id;
    return pointer;
}

void InputModule::point(Pointer& pointer, Vec2 position) {
    pointer.event.delta = position - pointer.event.position;
    pointer.event.position = position;
    const std::vector<PointerHit> hits = uiHits(position);
    pointer.graphic.hit = hits.empty() ? nullptr : hits.front().node;
    // While something is held the camera stays that of the press, so that sliding over another
    // canvas doesn't change how points are converted. The hit goes on following the pointer.
    if (!pointer.graphic.pressed && !pointer.graphic.dragged) {
        pointer.graphic.camera = hits.empty() ? nullptr : hits.front().camera;
    }
    pointer.world.hit = nullptr;
    if (Camera* camera = Camera::main()) {
        const std::vector<Collider*> colliders = collidersAt(camera->screenToWorld(position).xy(), 1);
        if (!colliders.empty()) pointer.world.hit = &colliders.front()->node();
        pointer.world.camera = camera;
    }
    hover(pointer, pointer.graphic, pointer.graphic.hit.get());
    hover(pointer, pointer.world, pointer.world.hit.get());
}

PointerEvent InputModule::eventOf(const Pointer& pointer, const Grip& grip) const {
    // A copy for each call. Its target is what lies under the pointer now, which may differ from
    // the node that was pressed.
    PointerEvent event = pointer.event;
    event.camera = grip.camera.get();
    event.target = grip.hit.get();
    event.isDragging = grip.isDragging;
    return event;
}

// Compares the chain from the node up to the root with that of the last time. Going from one child
// to its sibling tells the first exit and the second enter, while their common parent hears
// nothing.
void InputModule::hover(Pointer& pointer, Grip& grip, Node* node) {
    std::vector<Ref<Node>> now;
    for (; node; node = node->parent()) now.emplace_back(node);
    // Stored before anyone is told, so a handler that leads back here compares with the new chain.
    const std::vector<Ref<Node>> before = std::exchange(grip.hovered, now);
    const auto isIn = [](const std::vector<Ref<Node>>& nodes, const Ref<Node>& wanted) {
        return std::find(nodes.begin(), nodes.end(), wanted) != nodes.end();
    };
    const PointerEvent event = eventOf(pointer, grip);
    for (const Ref<Node>& left : before) {
        if (left && !isIn(now, left)) tell(left.get(), &PointerHoverHandler::pointerExit, event);
    }
    for (const Ref<Node>& entered : now) {
        if (entered && !isIn(before, entered)) tell(entered.get(), &PointerHoverHandler::pointerEnter, event);
    }
}

void InputModule::press(Pointer& pointer, Grip& grip) {
    Node* const hit = grip.hit.get();
    if (&grip == &pointer.graphic) {
        // A tap anywhere else takes the keys away.
        Control* control = hit ? hit->getInParents<Control>() : nullptr;
        if (control != selected()) select(nullptr);
    }
    grip.isDragging = false;
    // Each role is settled at the press and on its own: for a button in a scrolling list the
    // button can be clicked while the list is dragged.
    grip.pressed = handlerAbove<PointerDownHandler>(hit);
    // A node that handles only the release must be remembered too, or it would never hear of it.
    if (!grip.pressed) grip.pressed = handlerAbove<PointerUpHandler>(hit);
    grip.clicked = handlerAbove<PointerClickHandler>(hit);
    grip.dragged = handlerAbove<DragHandler>(hit);
    tell(grip.pressed.get(), &PointerDownHandler::pointerDown, eventOf(pointer, grip));
}

void InputModule::drag(Pointer& pointer, Grip& grip) {
    if (!grip.dragged) return;
    if (!grip.isDragging) {
        // Measured from the press, not from the last frame, so slow movement adds up. On a screen
        // 1080 high the limit is 10.8 pixels: moving from x 100 to 104 does nothing, going on to
        // 112 begins the drag, and its first delta is 8.
        bool isFar = (pointer.event.position - pointer.event.pressPosition).length() >=
                     Screen::current().size().y * tapShare;
        for (const DragHandler* handler : grip.dragged->getAll<DragHandler>()) {
            // Such a handler skips the distance but still needs some movement.
            isFar |= handler->dragsAtOnce() && pointer.event.delta != Vec2();
        }
        if (!isFar) return;
        // The drag takes the touch away from a control inside, which then isn't tapped.
        if (grip.pressed != grip.dragged) {
            tell(grip.pressed.get(), &PointerUpHandler::pointerUp, eventOf(pointer, grip));
            grip.pressed = nullptr;
        }
        // Holds also when the same node is pressed and dragged: a drag never ends in a click.
        grip.clicked = nullptr;
        grip.isDragging = true;
        tell(grip.dragged.get(), &DragHandler::dragBegan, eventOf(pointer, grip));
    }
    if (pointer.event.delta != Vec2()) {
        tell(grip.dragged.get(), &DragHandler::dragged, eventOf(pointer, grip));
    }
}

void InputModule::release(Pointer& pointer, Grip& grip, bool isCancelled) {
    // Made before the grip is emptied, so `dragEnded` still gets an event marked as dragging.
    PointerEvent event = eventOf(pointer, grip);
    event.isCancelled = isCancelled;
    const Ref<Node> clicked = std::exchange(grip.clicked, nullptr);
    tell(std::exchange(grip.pressed, nullptr).get(), &PointerUpHandler::pointerUp, event);
    // The click handler above the current hit must be the one from the press. Sliding from a
    // button's label to its icon still clicks, sliding off the button doesn't.
    if (clicked && !isCancelled && handlerAbove<PointerClickHandler>(grip.hit.get()) == clicked.get()) {
        tell(clicked.get(), &PointerClickHandler::pointerClick, event);
    }
    // Follows the release and the click, so `dragEnded` comes last.
    const Ref<Node> dragged = std::exchange(grip.dragged, nullptr);
    if (std::exchange(grip.isDragging, false)) tell(dragged.get(), &DragHandler::dragEnded, event);
}

void InputModule::end(Pointer& pointer, bool isCancelled) {
    release(pointer, pointer.graphic, isCancelled);
    release(pointer, pointer.world, isCancelled);
    // A finger that is lifted is nowhere; the mouse stays where it is.
    if (pointer.event.pointer == PointerEvent::mouse) return;
    // An empty chain sends the exit to all that was hovered.
    hover(pointer, pointer.graphic, nullptr);
    hover(pointer, pointer.world, nullptr);
}

void InputModule::processKeys() {
    Input& input = Input::current();
    if (input.wasBackPressed() && dynamic_cast<TextInput*>(selected_.get())) {
        // It ends the typing, as it closes the keyboard of a phone; the window around stays.
        input.take(Key::Back);
        select(nullptr);
    }
    if (input.wasPressed(Key::Next)) {
        // Goes downward, and the arrows are ignored in this frame.
        selectNext({0, -1});
    } else if (!selected_ || !selected_->usesArrows()) {
        if (input.wasPressed(Key::Left)) selectNext({-1, 0});
        if (input.wasPressed(Key::Right)) selectNext({1, 0});
        if (input.wasPressed(Key::Up)) selectNext({0, 1});
        if (input.wasPressed(Key::Down)) selectNext({0, -1});
    }
    // Reads the selection after the moves above, so a control selected in this frame gets the
    // submit.
    if (input.wasPressed(Key::Submit) && selected_) selected_->submitted();
}

void InputModule::selectNext(Vec2 direction) {
    if (!selected_) return;
    // The nearest one in that direction; what lies aside counts as farther away.
    const auto centerOf = [](const Control& control) {
        const RectTransform* rectangle = control.node().rectangle();
        // Screen points make controls comparable across canvases with different cameras.
        return Canvas::toScreen(control.node(), rectangle ? rectangle->rect().center() : Vec2());
    };
    // What a finger can't reach, because a window lies over it, the keys don't reach either.
    const auto isOpenToTouch = [](const Control& control, Vec2 center) {
        const std::vector<PointerHit> hits = uiHits(center);
        // The topmost graphic at the center must belong to this very control.
        return !hits.empty() && hits.front().node->getInParents<Control>() == &control;
    };
    const Vec2 from = centerOf(*selected_);
    Control* best = nullptr;
    float least = INFINITY;
    for (Control* control : Scene::current().findAll<Control>()) {
        if (control == selected_.get() || !control->isInteractable()) continue;
        const Vec2 center = centerOf(*control), way = center - from;
        // For direction (1, 0), a control 100 to the right and 20 up has 100 ahead and 20 aside
        // and counts as 140; one 120 straight to the right counts as 120 and wins.
        const float ahead = way.x * direction.x + way.y * direction.y;
        const float aside = std::abs(way.x * direction.y) + std::abs(way.y * direction.x);
        // The touch test goes through all canvases, so it comes last, only for controls that would
        // win. Of equals the first found stays.
        if (ahead <= 0 || ahead + aside * 2 >= least || !isOpenToTouch(*control, center)) continue;
        least = ahead + aside * 2;
        best = control;
    }
    // With nothing in that direction the selection stays where it is.
    if (best) select(best);
}

}  // namespace engine
