#pragma once

#include <vector>

#include "engine/anim/timeline_player.h"
#include "hud/boosters/magic_wand_hint.h"
#include "hud/boosters/reveal_hints.h"
#include "hud/boosters/ui_hint.h"

// The buttons of those boosters that begin with a show.

namespace Kestrova::TillwickShared::UI {

// Sends a rocket over the board, also for the fireworks that go off before a level. Where it bursts, sparks fly to the
// cells.
class UIFireworksHint final : public UIHint {
    ENGINE_TYPE(UIFireworksHint, UIHint)

public:
    void created() override;

private:
    void Launch(const std::function<void()>& reveal);
    void FlySparks();

    engine::Ref<FireworksHint> preGameHint;
    engine::Ref<engine::TimelinePlayer> _fireworksAnimation;
    engine::Ref<engine::Node> _burst, _sparkPrefab;
    bool _checkSide = true;
    float _speed = 1;
    std::vector<engine::Ref<engine::Node>> _sparks;
};

// The wand flies up and sends a star to each cell of the chosen letter.
class UIMagicWandHint final : public UIHint {
    ENGINE_TYPE(UIMagicWandHint, UIHint)

public:
    // For the wand that was chosen before the level.
    Tillwick::BaseEffect* MoveToWheelEffect() const { return moveToWheelEffect.get(); }
    Tillwick::BaseEffect* MagicEffect() const { return magicEffect.get(); }
    Tillwick::BaseEffect* MoveToHolderEffect() const { return moveToHolderEffect.get(); }

    void created() override;

protected:
    void KillAndClear() override;
    void OnHintUsed(SkuId sku) override;
    void OnHintCanceled() override;

private:
    void Wave(const std::function<void()>& reveal, const MagicWandHint::Cells& cells);

    engine::Ref<Tillwick::BaseEffect> _animationPrefab, _restart;
    engine::Ref<Tillwick::BaseEffect> moveToWheelEffect, magicEffect, moveToHolderEffect;
    engine::Ref<engine::Node> _starPrefab;
    std::vector<engine::Ref<engine::Node>> _starsAnchors;
    engine::Ease _xStarEase = engine::Ease::InOutSine, _yStarEase = engine::Ease::InQuad;
    float _starFlyDuration = 0.7f, _wandFlyDuration = 2;
    engine::Tween _animWait;
    std::vector<engine::Ref<engine::Node>> stars;
};

// Knows where the woodpecker lives.
class UIPeckerHint final : public UIHint {
    ENGINE_TYPE(UIPeckerHint, UIHint)

public:
    void created() override;

private:
    engine::Ref<engine::Node> _peckerObjectParent;
};

}  // namespace Kestrova::TillwickShared::UI
