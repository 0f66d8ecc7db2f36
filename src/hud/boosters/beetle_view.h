#pragma once

#include <functional>
#include <vector>

#include "effects/move_by_arc_effect.h"
#include "engine/anim/animator.h"
#include "engine/draw/text.h"
#include "engine/scene/rect_transform.h"
#include "hud/api/boosters.h"

namespace Kestrova::Tillwick::Presentation {

// One beetle: flies to a word, walks along it while the coins that lie there appear, and flies off.
class BeetleFlyItem final : public engine::Component {
    ENGINE_TYPE(BeetleFlyItem, engine::Component)

public:
    engine::Event<BeetleFlyItem&> EndFly;

    MoveByArcEffect* FXIn() const { return _fxIn.get(); }
    MoveByArcEffect* FXOut() const { return _fxOut.get(); }
    // Mirrors it; off: as it is drawn.
    void SetFlip(bool flip);
    // `coins` has an entry for each cell, none where nothing lies.
    void MoveBeetleAndRevealCoins(engine::Vec3 from, engine::Vec3 to,
                                  const std::vector<engine::Ref<engine::Node>>& coins);
    void PlayClip(const std::string& clip);
    void SetSpeedModifier(float speed);
    void SetTrailVisible(bool visible);

private:
    void FlyOutItem(float delay);
    void Rest();

    engine::Ref<MoveByArcEffect> _fxIn, _fxOut;
    engine::Ref<engine::Animator> _beetleAnimator;
    engine::Ref<engine::Node> _trail, _root;
    float _moveDuration = 0.4f;  // for 100 units of the screen's canvas
    float _coinRevealDuration = 0.44f;
    float _speedModifier = 1;
};

// The box of beetles that slides in at the edge of the screen. One after the other they fly to their words, and the box
// counts them down.
class InGameBoosterBeeFlyView final : public engine::Component {
    ENGINE_TYPE(InGameBoosterBeeFlyView, engine::Component)

public:
    using Landed = std::function<void(Crossloom::WordBoardCell&)>;

    void CreateBeetles(std::vector<BeetleTargetWordData> targets, int skusStartCount);
    void FlyBeetles(float speedModifier, Landed landed);

    void created() override;

private:
    void AddBeetle();
    void FlyOne(const BeetleTargetWordData& target, const Landed& landed, float delay);
    void FlyOffFrom(BeetleFlyItem& beetle, const BeetleTargetWordData& target);
    void CountDown();
    void Slide(float x, float delay);

    engine::Ref<engine::RectTransform> _viewMover, _bgMover;
    engine::Ref<engine::Node> _poolRoot, _startFlyTransform;
    engine::Ref<engine::Node> _skusOutPosTop, _skusOutPosDown, _skusOutPosRight, _skusOutPosLeft;
    engine::Ref<engine::Text> _counter;
    engine::Ref<engine::Node> _beetleFlyPoolInstance;
    std::vector<engine::Ref<BeetleFlyItem>> _flyPool;
    std::vector<BeetleTargetWordData> _words;
    int _skusCounter = 0, _beetlesLeftToFly = 0;
    float _speedModifier = 1;
};

}  // namespace Kestrova::Tillwick::Presentation
