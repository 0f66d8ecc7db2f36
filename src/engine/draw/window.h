#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/geometry.h"

namespace engine {

class DrawList;

// A window of the desktop and the graphics card behind it.
class Window {
public:
    // None when SDL was told to do without a display. An error says why there can't be one.
    static std::unique_ptr<Window> open(const std::string& title);
    virtual ~Window() = default;

    virtual Vec2 size() const = 0;
    virtual void setSize(Vec2 pixels) = 0;
    virtual void minimize() = 0;
    // Hands on what has happened since the last call. True when the size has changed.
    virtual bool takeEvents() = 0;
    // Waits for the display's next picture.
    virtual void show(const DrawList& list) = 0;
};

}  // namespace engine
