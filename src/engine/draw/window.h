#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/geometry.h"

namespace engine {

class DrawList;

// The window as the desktop knows it. Whoever keeps it can go on with it, as it stands there, in another session.
struct DesktopWindow;

// A window of the desktop and the graphics card behind it. It is drawn at most 60 times a second, and only where
// something has changed. At rest, when nobody has touched it for a while and little moves, half as often; and without a
// card, where each picture takes the processor's time, ten times a second after a longer while.
class Window {
public:
    // None when SDL was told to do without a display. An error says why there can't be one. Fills `desktop`, or takes the
    // window that is open there already.
    static std::unique_ptr<Window> open(const std::string& title, std::shared_ptr<DesktopWindow>& desktop);
    // False when SDL, which must have started its video, has no display and goes on with windows that nobody sees.
    static bool isSeen();
    virtual ~Window() = default;

    virtual Vec2 size() const = 0;
    virtual void setSize(Vec2 pixels) = 0;
    // Draws with this share of the display's pixels in each direction, which also is the size from then on.
    virtual void setDetail(float share) = 0;
    // Hands on what has happened since the last call. True when the size has changed.
    virtual bool takeEvents() = 0;
    // Whether it is time for another picture.
    virtual bool isDue() const = 0;
    virtual void show(const DrawList& list) = 0;
    // Whether the pictures that were hidden in the latest frame can be shown without reading them first.
    virtual bool isHiddenReady() const = 0;
    // Until the next picture is due; shorter when something was posted to the main queue. A touch ends the rest.
    // `isWatched`: somebody looks on without touching anything, so there is no long one.
    virtual void waitForNextFrame(bool isWatched) = 0;
};

}  // namespace engine
