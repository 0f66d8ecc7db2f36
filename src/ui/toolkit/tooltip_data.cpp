/*
 * Works out where a node's tooltip opens. LeftDirection tells the side that the latest GetOffset
 * chose.
 */
#include "ui/toolkit/tooltip_data.h"

#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/ui/canvas.h"

ENGINE_DESCRIBE(TooltipData) {
    FIELD(TileText);
    FIELD(Description);
    FIELD(enableBooble);
    FIELD(enableAutohide);
    FIELD(autoHidedelay);
    FIELD(tail_pos);
    FIELD(_leftDirection);
    FIELD(_offsetMinus);
    FIELD(_offsetPlus);
}

float TooltipData::GetOffset() {
    const engine::Node* parent = node().parent();
    // A parent at x -120 picks the minus offset: a node at 10 then gives 10 - 50 = -40.
    _leftDirection = !parent || parent->localPosition().x <= 0;
    return node().localPosition().x + static_cast<float>(_leftDirection ? _offsetMinus : _offsetPlus);
}

float TooltipData::verticalPosition() const {
    return node().rectangle() ? engine::Canvas::toScreen(node(), {}).y : -1;
}
