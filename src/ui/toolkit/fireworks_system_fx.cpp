/*
 * Launches rockets from pooled copies and times the whole show with delayed calls. Enabling fills
 * the two pools once, then schedules Play, Stop and the end of the confetti. Play starts a routine
 * that launches a rocket, waits and repeats; each launch pairs a trail with an explosion, and the
 * end of the trail's tween sets off the explosion at the same place.
 */
#include "ui/toolkit/fireworks_system_fx.h"

#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas_group.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(FireworksSystemFX) {
    FIELD(_poolContainer);
    FIELD(_targetRectZone);
    FIELD(_startPoint);
    FIELD(_confettiFX);
    FIELD(_instancesCount);
    FIELD(_trailPrefab);
    FIELD(_explosionPrefabs);
    FIELD(_startDelay);
    FIELD(_stopDelay);
    FIELD(_confettiDelay);
    FIELD(_confettiFadeDelay);
    FIELD(_confettiFadeTime);
    FIELD(_trailSpeed);
    FIELD(_fireworkDelay);
    FIELD(_fireworkDelayMax);
    FIELD(_explosionSizeMin);
    FIELD(_explosionSizeMax);
    OPERATION(Play);
    OPERATION(Stop);
    OPERATION(StopAll);
    OPERATION(StopConfetti);
    OPERATION(FadeConfetti);
}

// Hands out the copies in a circle, whether or not the one that comes round is still in use. The
// remainder is taken before the access because next may equal the size: with 3 copies the places
// run 0, 1, 2, then 3 % 3 = 0. The test for empty also prevents a remainder by zero.
engine::Node* FireworksSystemFX::Pool::Take() {
    if (nodes.empty()) return nullptr;
    next %= nodes.size();
    return nodes[next++].get();
}

void FireworksSystemFX::enabled() {
    if (_trailPool.nodes.empty()) FillPools();
    // FadeConfetti leaves the alpha at 0, so a second showing would have invisible confetti
    // without this.
    _confettiFX->setAlpha(1);
    delayedCall(_startDelay, [this] { Play(); });
    // The stop delay counts from Play and the two confetti delays from enabling: with a start
    // delay of 1 and a stop delay of 5, the rockets stop after 6 seconds.
    if (_stopDelay > 0) delayedCall(_stopDelay + _startDelay, [this] { Stop(); });
    if (_confettiDelay > 0) delayedCall(_confettiDelay, [this] { StopConfetti(); });
    if (_confettiFadeDelay > 0) delayedCall(_confettiFadeDelay, [this] { FadeConfetti(); });
}

void FireworksSystemFX::FillPools() {
    const auto copy = [this](const engine::Ref<engine::Node>& original, Pool& pool) {
        if (!original) return;
        engine::Node& node = engine::instantiate(*original, _poolContainer.get());
        node.setActive(false);
        pool.nodes.emplace_back(&node);
    };
    const int kinds = static_cast<int>(_explosionPrefabs.size());
    for (int i = 0; i < _instancesCount; ++i) {
        copy(_trailPrefab, _trailPool);
        // The kind is drawn once per copy, here and not at launch, so with 10 copies the eleventh
        // explosion is of the first one's kind again.
        if (kinds > 0) copy(_explosionPrefabs[engine::Random::common().range(0, kinds)], _explosionPool);
    }
}

void FireworksSystemFX::Play() {
    // A second call while rockets are flying must not start a second routine, which would double
    // their number.
    if (!_rockets.isRunning() && node().isActive()) _rockets = startRoutine(LaunchRockets());
    _confettiFX->node().setActive(true);
}

// Launches before it waits, so the first rocket rises at once. The loop has no end of its own;
// Stop ends it.
engine::Routine FireworksSystemFX::LaunchRockets() {
    for (;;) {
        LaunchRocket();
        co_await engine::waitSeconds(engine::Random::common().range(_fireworkDelay, _fireworkDelayMax));
    }
}

void FireworksSystemFX::LaunchRocket() {
    engine::Node* trail = _trailPool.Take();
    engine::Node* burst = _explosionPool.Take();
    if (!trail) return;
    const engine::Rect& zone = _targetRectZone->rect();
    engine::Random& random = engine::Random::common();
    const engine::Vec2 point{random.range(zone.min().x, zone.max().x),
                             random.range(zone.min().y, zone.max().y)};
    // The random point is in the zone's own coordinates, while the trail is placed and moved in
    // those of the world.
    const engine::Vec3 target = _targetRectZone->node().localToWorld(point);
    const engine::Vec3 start = _startPoint->position();
    trail->setPosition(start);
    trail->setActive(true);
    // The time follows from the distance, which keeps the speed equal for near and far targets: 10
    // units at speed 5 take 2 seconds.
    engine::glide::move(*trail, target, (target - start).length() / _trailSpeed)
        .boundTo(*this)
        .onComplete([this, trail, burst = engine::Ref(burst), target] {
            trail->setActive(false);
            Burst(burst.get(), target);
        });
}

void FireworksSystemFX::Burst(engine::Node* burst, engine::Vec3 place) {
    if (!burst) return;
    const float size = engine::Random::common().range(_explosionSizeMin, _explosionSizeMax);
    burst->setPosition(place);
    burst->setLocalScale({size, size, size});
    burst->setActive(true);
    if (!node().isActive()) return;
    // The explosion gets one second to play; its copy may be destroyed by then, hence the test.
    delayedCall(1, [burst = engine::Ref(burst)] {
        if (burst) burst->setActive(false);
    });
}

// Ends the launching routine alone. The tweens of rockets under way are bound to the component,
// not to the routine, and run on.
void FireworksSystemFX::Stop() {
    stopRoutine(_rockets);
}

void FireworksSystemFX::StopAll() {
    Stop();
    StopConfetti();
}

void FireworksSystemFX::StopConfetti() {
    _confettiFX->node().setActive(false);
}

// Changes the alpha and leaves the confetti's node active, unlike StopConfetti, which switches the
// node off at once.
void FireworksSystemFX::FadeConfetti() {
    engine::glide::fade(*_confettiFX, 0, _confettiFadeTime);
}

}  // namespace Kestrova::Tillwick::Presentation
