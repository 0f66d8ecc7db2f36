/*
 * Sends beetles out of a box that slides in from the side, one for each word, and lets them
 * uncover the coins along it. `CreateBeetles` has to come before `FlyBeetles`, since it stores the
 * words, sets the counter and fills the pool. Each beetle then flies in on an arc, walks along its
 * word, flies out and rests; its `EndFly` event puts it back into the pool for the next round.
 */
#include "hud/boosters/beetle_view.h"

#include <cmath>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas.h"
#include "level/word_board_cell.h"
#include "ui/toolkit/animations_utils.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

// One beetle --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BeetleFlyItem) {
    FIELD_AS(_fxIn, "FXIn");
    FIELD_AS(_fxOut, "FXOut");
    FIELD(_beetleAnimator);
    FIELD(_trail);
    FIELD(_root);
    FIELD(_moveDuration);
    FIELD(_coinRevealDuration);
}

void BeetleFlyItem::SetFlip(bool flip) {
    _root->setLocalScale({flip ? -1.0f : 1.0f, 1, 1});
}

void BeetleFlyItem::MoveBeetleAndRevealCoins(engine::Vec3 from, engine::Vec3 to,
                                             const std::vector<engine::Ref<engine::Node>>& coins) {
    // Dividing by the canvas scale makes the pace the same on all screen sizes. `_moveDuration` is
    // the time for 100 canvas units: 300 pixels at a scale of 1.5 are 200 units, which take 0.4
    // seconds when it is 0.2.
    const engine::Canvas* canvas = engine::Canvas::of(node());
    const float units = (to - from).length() / (canvas ? canvas->scaleFactor() : 1);
    const float seconds = units / 100 * _moveDuration;
    // Three cells on a walk of 0.4 seconds give a step of about 0.23, so coins show up after 0.2,
    // 0.43 and 0.67 seconds. Cells without a coin count in the division but add no delay, so the
    // next coin takes their turn.
    const float step = seconds / static_cast<float>(std::max<std::size_t>(coins.size(), 1)) + 0.1f;
    constexpr float start = 0.1f, coinDelay = 0.2f;
    float delay = coinDelay;
    for (const auto& coin : coins) {
        if (!coin) continue;
        AnimationsUtils::PlayScalarShow(coin.get(), _coinRevealDuration, 1, delay);
        delay += step;
    }
    // The walk starts from wherever the beetle is; `from` only serves to measure the distance.
    glide::move(node(), to, seconds).ease(engine::Ease::InOutQuad).delay(start).onComplete([this] {
        FlyOutItem(0);
    });
}

// Plays the way out as `FlyOffFrom` has set it up, so that has to run first. The clip and the
// flight share the delay and start together.
void BeetleFlyItem::FlyOutItem(float delay) {
    SetTrailVisible(true);
    glide::call(*this, delay, [this] { PlayClip("out"); });
    _fxOut->SetDelay(delay);
    _fxOut->OnCompleteAction() = [self = engine::Ref(this)] {
        if (self) self->Rest();
    };
    _fxOut->Play();
}

// Undoes what a flight has changed, and raises `EndFly` last, so the pool gets back a beetle that
// is already reset and switched off.
void BeetleFlyItem::Rest() {
    SetTrailVisible(false);
    node().setLocalPosition({0, 0, node().localPosition().z});
    SetFlip(false);
    node().setActive(false);
    EndFly.raise(*this);
}

void BeetleFlyItem::PlayClip(const std::string& clip) {
    _beetleAnimator->play(clip);
}

void BeetleFlyItem::SetSpeedModifier(float speed) {
    // Durations are shortened from what they are now, so the same speed must not count twice.
    const float change = speed / _speedModifier;
    // Going from 1 to 2 halves a duration of 1 second to 0.5; setting 2 again gives a change of 1
    // and leaves it there.
    _speedModifier = speed;
    _beetleAnimator->setSpeed(speed);
    for (const auto& effect : {_fxIn, _fxOut}) {
        if (effect && change > 0) effect->SetDuration(effect->Duration() / change);
    }
}

void BeetleFlyItem::SetTrailVisible(bool visible) {
    _trail->setActive(visible);
}

// The box -----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(InGameBoosterBeeFlyView) {
    FIELD(_viewMover);
    FIELD(_bgMover);
    FIELD(_counter);
    FIELD(_skusOutPosTop);
    FIELD(_skusOutPosDown);
    FIELD(_skusOutPosRight);
    FIELD(_skusOutPosLeft);
    FIELD(_poolRoot);
    FIELD(_startFlyTransform);
    FIELD(_beetleFlyPoolInstance);
}

namespace {
// `outside` is the x at which the box waits out of view; the other two are seconds. The slide is
// divided by the speed modifier, the interval between beetles isn't.
constexpr float outside = 512, slideTime = 0.66f, beetleInterval = 0.5f;

// The point that bends the way from one place to another upwards.
engine::Vec3 ArcOver(const engine::Node& from, const engine::Node& to) {
    // From (0, 0) to (100, 0) the point is (50, 35). The lift is added to y whichever way the
    // flight goes.
    const engine::Vec3 way = to.position() - from.position();
    return (from.position() + to.position()) * 0.5f + engine::Vec3{0, way.length() * 0.35f, 0};
}

}  // namespace

void InGameBoosterBeeFlyView::created() {
    _viewMover->setAnchoredPosition({outside, _viewMover->anchoredPosition().y});
}

void InGameBoosterBeeFlyView::Slide(float x, float delay) {
    glide::moveAnchoredX(*_viewMover, x, slideTime / _speedModifier).delay(delay);
}

void InGameBoosterBeeFlyView::CreateBeetles(std::vector<BeetleTargetWordData> targets, int skusStartCount) {
    if (targets.empty()) {
        engine::logError("Target words list is null or empty");
        return;
    }
    // The counter starts from what the player had before the charge and goes down as beetles
    // leave.
    _skusCounter = skusStartCount;
    _counter->setText(std::to_string(_skusCounter));
    _words = std::move(targets);
    _beetlesLeftToFly = static_cast<int>(_words.size());
    while (_flyPool.size() < _words.size()) AddBeetle();
}

void InGameBoosterBeeFlyView::AddBeetle() {
    engine::Node& copy = engine::instantiate(*_beetleFlyPoolInstance, _poolRoot.get());
    auto* beetle = copy.get<BeetleFlyItem>();
    if (!beetle) {
        _beetleFlyPoolInstance = nullptr;
        return;
    }
    // Subscribed once, when the beetle is made: it is reused, and a second subscription would put
    // it into the pool twice.
    beetle->EndFly.subscribe(life(), [this](BeetleFlyItem& back) { _flyPool.emplace_back(&back); });
    _flyPool.emplace_back(beetle);
}

// The box returns to its starting place and full size first, because an earlier round may have
// shrunk it to nothing. Beetles wait until it has slid in; three words then start after 0, 0.5 and
// 1 second.
void InGameBoosterBeeFlyView::FlyBeetles(float speedModifier, Landed landed) {
    _speedModifier = speedModifier;
    _viewMover->setAnchoredPosition({outside, _viewMover->anchoredPosition().y});
    _bgMover->node().setLocalScale({1, 1, 1});
    Slide(0, 0);
    glide::call(*this, slideTime / speedModifier, [this, landed = std::move(landed)] {
        float delay = 0;
        for (const BeetleTargetWordData& target : _words) {
            FlyOne(target, landed, delay);
            glide::call(*this, delay, [this] { CountDown(); });
            delay += beetleInterval;
        }
    });
}

// Runs as each beetle sets off. With 5 owned and 3 words the counter shows 4, 3 and 2, and then
// the box slides out. With 3 owned, the third call shrinks the box instead and returns before the
// slide.
void InGameBoosterBeeFlyView::CountDown() {
    --_skusCounter;
    --_beetlesLeftToFly;
    if (_skusCounter <= 0) {
        // An empty box goes with the last beetle.
        glide::scale(_bgMover->node(), 0, 0.2f / _speedModifier).ease(engine::Ease::InBack);
        return;
    }
    glide::punchScale(_bgMover->node(), {0.15f, 0.15f, 0}, 0.24f / _speedModifier, 2);
    _counter->setText(std::to_string(_skusCounter));
    if (_beetlesLeftToFly <= 0) Slide(outside, 0.5f);
}

void InGameBoosterBeeFlyView::FlyOne(const BeetleTargetWordData& target, const Landed& landed, float delay) {
    if (target.Cells.empty()) return;
    engine::Ref<BeetleFlyItem> beetle;
    if (!_flyPool.empty()) {
        beetle = _flyPool.front();
        _flyPool.erase(_flyPool.begin());
    }
    if (!beetle || !beetle->FXIn()) {
        // With no beetle to fly, the word still counts as landed, at once and without the delay,
        // so the caller's part goes on.
        landed(*target.Cells.front());
        return;
    }
    beetle->node().setActive(true);
    beetle->SetTrailVisible(true);
    beetle->SetSpeedModifier(_speedModifier);
    MoveByArcEffect& flight = *beetle->FXIn();
    flight.SetDelay(delay);
    flight.SetStartAnchor(_startFlyTransform.get());
    flight.SetTarget(&target.Cells.front()->node());
    flight.SetMiddle(ArcOver(*_startFlyTransform, target.Cells.front()->node()));
    // Set anew for each flight, because a reused beetle still holds the action of its last word.
    flight.OnCompleteAction() = [self = engine::Ref(this), beetle, target, landed,
                                 first = engine::Ref(target.Cells.front())] {
        // The board may be gone by then.
        if (!self || !beetle || !first) return;
        beetle->SetTrailVisible(false);
        // The way out and the flip are settled before the walk, which ends in `FlyOutItem` and
        // already shows the beetle facing along the word.
        self->FlyOffFrom(*beetle, target);
        std::vector<engine::Ref<engine::Node>> coins;
        for (const Crossloom::WordBoardCell* cell : target.Cells) {
            const auto* item = cell->node().getInChildren<ICellRewardItem>(true);
            // A cell without a reward adds an empty entry, which keeps the number of entries equal
            // to the number of cells for the timing of the walk.
            coins.emplace_back(item ? item->ShownItem() : nullptr);
        }
        beetle->MoveBeetleAndRevealCoins(target.Cells.front()->node().position(),
                                         target.Cells.back()->node().position(), coins);
        beetle->PlayClip("po");
        landed(*first);
    };
    flight.Play();
    glide::call(*beetle, delay, [beetle] {
        if (beetle) beetle->PlayClip("in");
    });
}

void InGameBoosterBeeFlyView::FlyOffFrom(BeetleFlyItem& beetle, const BeetleTargetWordData& target) {
    if (!beetle.FXOut()) return;
    const engine::Vec3 way = target.Cells.back()->node().position() - target.Cells.front()->node().position();
    engine::Node* goal = nullptr;
    // The longer axis of the word picks the side, so the beetle leaves in the direction it walked:
    // from (0, 0) to (300, 0) it goes right, flipped. A word of one cell has no direction and
    // falls to the second branch, flipped and downwards.
    if (std::abs(way.x) > std::abs(way.y)) {
        beetle.SetFlip(way.x > 0);
        goal = (way.x > 0 ? _skusOutPosRight : _skusOutPosLeft).get();
    } else {
        beetle.SetFlip(way.y <= 0);
        goal = (way.y > 0 ? _skusOutPosTop : _skusOutPosDown).get();
    }
    beetle.FXOut()->SetStartAnchor(&target.Cells.back()->node());
    beetle.FXOut()->SetTarget(goal);
    // The arc is measured up to the goal, so it needs one.
    if (goal) beetle.FXOut()->SetMiddle(ArcOver(target.Cells.back()->node(), *goal));
}

}  // namespace Kestrova::Tillwick::Presentation
