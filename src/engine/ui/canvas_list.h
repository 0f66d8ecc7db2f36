#pragma once

#include <vector>

#include "engine/base/event.h"

namespace engine {

class Canvas;

// The session's active canvases. Roots follow the screen and their camera in each frame's layout.
class CanvasList {
public:
    static CanvasList& current();

    void add(Canvas& canvas) { canvases_.push_back(&canvas); }
    void remove(Canvas& canvas) { std::erase(canvases_, &canvas); }
    const std::vector<Canvas*>& all() const { return canvases_; }
    void fitAll() const;

private:
    std::vector<Canvas*> canvases_;
};

}  // namespace engine
