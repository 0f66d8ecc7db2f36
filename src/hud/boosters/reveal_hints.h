#pragma once

#include <functional>
#include <vector>

#include "hud/boosters/a_hint.h"

// The boosters that reveal letters at once: of a cell that the player taps, of a word, or here and there.

class HammerHint final : public AHint {
    ENGINE_TYPE(HammerHint, AHint)

public:
    void Init() override;
    void DeInit() override;
    // Waits for the player to tap a cell.
    void Use(HintOptions options = {}) override;
    void End() override;

private:
    void OnCellClicked(int row, int column);

    engine::Subscription _cellClicked;
    engine::Tween _completeLevelTween, _endTween;
};

namespace Kestrova::Tillwick {

class BombHint final : public AHint {
    ENGINE_TYPE(BombHint, AHint)

public:
    void Use(HintOptions options = {}) override;
    void End() override;
};

}  // namespace Kestrova::Tillwick

class FireworksHint : public AHint {
    ENGINE_TYPE(FireworksHint, AHint)

public:
    using RevealCallback = std::function<void()>;
    // Listeners show the fireworks and call back when they reach the board; only the first call counts. Without any
    // listener the letters show at once.
    engine::Event<const RevealCallback&> AnimStartEvent;

    void Init() override { AnimStartEvent.clear(); }
    void Use(HintOptions options = {}) override;

protected:
    bool _isPreGameBooster = false;

private:
    void Reveal(const MoveResult& result);
};

// Goes off by itself at the start of a level.
class PreGameFireworksHint final : public FireworksHint {
    ENGINE_TYPE(PreGameFireworksHint, FireworksHint)

public:
    void Init() override;
    void Use(HintOptions options = {}) override;
};
