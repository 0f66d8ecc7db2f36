#pragma once

#include <string>

#include "engine/scene/component.h"

// Where a tooltip of the node opens, and what it says when the player's language has no text for it.
class TooltipData final : public engine::Component {
    ENGINE_TYPE(TooltipData, engine::Component)

public:
    std::string TileText = "Default Name", Description = "Default Description";
    bool enableBooble = true;
    bool enableAutohide = false;
    float autoHidedelay = 2;  // seconds
    float tail_pos = 0;
    bool LeftDirection() const { return _leftDirection; }

    // Beside the node, on the side where there is room; decides on the direction too.
    float GetOffset();
    // On the screen, in pixels; -1 when the node isn't a rectangle.
    float verticalPosition() const;

private:
    bool _leftDirection = true;
    int _offsetMinus = -50, _offsetPlus = 50;
};
