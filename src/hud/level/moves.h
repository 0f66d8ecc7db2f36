#pragma once

#include "engine/draw/text.h"
#include "engine/scene/control_event.h"
#include "hud/api/level_screen.h"

namespace Crossloom {

// The moves that are left, for levels that limit them. Moves that the player gets from anywhere lengthen the level.
class MovesController final : public engine::Component, public IMovesController {
    ENGINE_TYPE(MovesController, engine::Component)

public:
    engine::ControlEvent<> ExtraMovesToCoinsAnimationStarted;

    void SetMovesText(int moves) override;
    void DisableMoves() override;
    void CompleteLevelSkip() override { SetMovesText(0); }
    void AnimateConvertExtraMovesToCoins() override { ExtraMovesToCoinsAnimationStarted.raise(); }

    void created() override;

private:
    engine::Ref<engine::Node> movesCounterSceneNode;
    engine::Ref<engine::Text> _moveBalance;
    int movesToHideCounter = 200;
};

}  // namespace Crossloom
