/*
 * Gathers what happens outside and turns it into a state that holds still for a whole frame. The
 * feeding calls only fill a queue or the next frame's wheel, keys and text. `beginFrame` then ages
 * the fingers, applies the queue in order and rebuilds the list of touches. A change that can't
 * take effect yet stays in the queue for the next frame.
 */
#include "engine/input/input.h"

#include <algorithm>
#include <utility>

#include "engine/base/session.h"
#include "engine/scene/main_loop.h"

namespace engine {

Input& Input::current() {
    return Session::current().get<Input>();
}

Input::Input() {
    MainLoop& loop = MainLoop::current();
    frame_ = loop.input.subscribe([this] { beginFrame(); });
    focus_ = loop.focusChanged.subscribe([this](bool focused) {
        if (!focused) cancelAll();
    });
}

void Input::press(Vec2 position, std::int64_t finger) {
    changes_.push_back({Change::Kind::Press, finger, position});
}

void Input::move(Vec2 position, std::int64_t finger) {
    changes_.push_back({Change::Kind::Move, finger, position});
}

void Input::release(std::int64_t finger) {
    changes_.push_back({Change::Kind::Release, finger, {}});
}

void Input::turnWheel(float by) {
    nextWheel_ += by;
}

void Input::pressKey(Key key) {
    nextKeys_.push_back(key);
}

void Input::type(std::string_view text) {
    nextTyped_ += text;
}

// Goes through the queue like other changes, so that readers see the phase Cancelled for a frame.
void Input::cancelAll() {
    for (const Finger& finger : fingers_) changes_.push_back({Change::Kind::Cancel, finger.id, {}});
}

bool Input::wasPressed(Key key) const {
    return std::find(keys_.begin(), keys_.end(), key) != keys_.end();
}

Input::Finger* Input::find(std::int64_t id) {
    const auto found =
        std::find_if(fingers_.begin(), fingers_.end(), [=](const Finger& finger) { return finger.id == id; });
    return found == fingers_.end() ? nullptr : &*found;
}

bool Input::hasEnded(const Finger& finger) {
    return finger.touch.phase == TouchPhase::Ended || finger.touch.phase == TouchPhase::Cancelled;
}

// When it returns false it has changed nothing, so the same change can be tried again. True also
// covers changes that are dropped.
bool Input::apply(const Change& change) {
    Finger* finger = find(change.finger);
    const bool isMouse = change.finger == mouse;
    switch (change.kind) {
        // A press for a finger that has just ended waits until `beginFrame` has removed the old
        // entry.
        case Change::Kind::Press: {
            // A second press without a release means nothing.
            if (finger) return !hasEnded(*finger);
            // The lowest free number: with 0 lifted and 1 still down, the next finger becomes 0.
            int number = 0;
            while (std::any_of(fingers_.begin(), fingers_.end(),
                               [=](const Finger& other) { return other.touch.finger == number; })) {
                ++number;
            }
            fingers_.push_back(
                {change.finger, {number, change.position, {}, TouchPhase::Began, isMouse}, true});
            position_ = change.position;
            held_ = pressed_ = true;
            return true;
        }
        case Change::Kind::Move:
            if (!finger) {
                if (isMouse) position_ = change.position;
                return true;
            }
            // The frame of the press keeps its position, so moves wait for the next one.
            if (finger->isNew || hasEnded(*finger)) return false;
            // Moves within a frame add up: from x 10 to 12 and on to 15 gives a delta of 5.
            finger->touch.delta += change.position - finger->touch.position;
            finger->touch.position = change.position;
            finger->touch.phase = TouchPhase::Moved;
            position_ = change.position;
            return true;
        case Change::Kind::Release:
        case Change::Kind::Cancel:
            // Press, move and release queued together show as Began, Moved and Ended in three
            // successive frames.
            if (!finger) return true;
            // Each phase of a touch is seen for a frame of its own.
            if (finger->touch.phase != TouchPhase::Stationary) return false;
            finger->touch.phase =
                change.kind == Change::Kind::Release ? TouchPhase::Ended : TouchPhase::Cancelled;
            released_ = true;
            return true;
    }
    return true;
}

void Input::beginFrame() {
    pressed_ = released_ = false;
    // Must come before the phases are reset; otherwise an ended finger would turn Stationary and
    // stay down.
    std::erase_if(fingers_, hasEnded);
    for (Finger& finger : fingers_) {
        finger.touch.phase = TouchPhase::Stationary;
        finger.touch.delta = {};
        finger.isNew = false;
    }
    // What one finger has to wait with keeps its later changes waiting as well, not those of the others.
    std::vector<Change> waiting;
    for (const Change& change : changes_) {
        // Without this, a press behind a waiting release would be dropped as a second press of a
        // finger that is still down.
        const bool isBehind = std::any_of(waiting.begin(), waiting.end(),
                                          [&](const Change& other) { return other.finger == change.finger; });
        if (isBehind || !apply(change)) waiting.push_back(change);
    }
    changes_ = std::move(waiting);
    touches_.clear();
    held_ = false;
    for (const Finger& finger : fingers_) {
        touches_.push_back(finger.touch);
        held_ |= !hasEnded(finger);
    }
    // Takes and empties in one step; what arrives from now on counts for the next frame.
    wheel_ = std::exchange(nextWheel_, 0.f);
    keys_ = std::exchange(nextKeys_, {});
    typed_ = std::exchange(nextTyped_, {});
}

}  // namespace engine
