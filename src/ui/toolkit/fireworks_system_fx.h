#pragma once

#include <vector>

#include "engine/base/geometry.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace engine {
class CanvasGroup;
class RectTransform;
}  // namespace engine

namespace Kestrova::Tillwick::Presentation {

// A show of fireworks with a layer of confetti, for as long as its node is shown: rockets rise from one
// point to anywhere in an area, and burst there.
class FireworksSystemFX final : public engine::Component {
    ENGINE_TYPE(FireworksSystemFX, engine::Component)

public:
    void enabled() override;
    void Play();
    // No more rockets; those on their way still burst.
    void Stop();
    void StopAll();
    void StopConfetti();
    void FadeConfetti();

private:
    // Copies that are used in turn, again and again.
    struct Pool {
        std::vector<engine::Ref<engine::Node>> nodes;
        std::size_t next = 0;
        engine::Node* Take();
    };
    void FillPools();
    engine::Routine LaunchRockets();
    void LaunchRocket();
    void Burst(engine::Node* burst, engine::Vec3 place);

    engine::Ref<engine::Node> _poolContainer;  // the own node unless given
    engine::Ref<engine::RectTransform> _targetRectZone;
    engine::Ref<engine::Node> _startPoint;
    engine::Ref<engine::CanvasGroup> _confettiFX;
    int _instancesCount = 10;
    engine::Ref<engine::Node> _trailPrefab;
    std::vector<engine::Ref<engine::Node>> _explosionPrefabs;
    // Seconds. 0 of the later three: never.
    float _startDelay = 0, _stopDelay = 0, _confettiDelay = 0, _confettiFadeDelay = 0, _confettiFadeTime = 0;
    float _trailSpeed = 5;  // units of the world in a second
    float _fireworkDelay = 1, _fireworkDelayMax = 1;
    float _explosionSizeMin = 1, _explosionSizeMax = 1;

    Pool _trailPool, _explosionPool;
    engine::RoutineHandle _rockets;
};

}  // namespace Kestrova::Tillwick::Presentation
