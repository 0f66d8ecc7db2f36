#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "hud/boosters/a_hint.h"
#include "level/object_pool.h"

namespace Kestrova::Tillwick::Presentation {
class InGameBoosterBeeFlyView;
}

// The boosters that send animals over the board.

// Ants carry the letters of a word to their cells. They come before the level begins.
class AntHint final : public AHint {
    ENGINE_TYPE(AntHint, AHint)

public:
    struct SpawnBounds {
        float left = 0, right = 0, top = 0, bottom = 0;  // in the world
    };
    // In each level, before `Use`: under which node the ants run, and from where.
    void InitHint(engine::Node& parent, SpawnBounds bounds);
    void Use(HintOptions options = {}) override;
    void End() override;

private:
    void Run();
    void ShowLetters(const MoveResult& result);
    // On the left, right or upper line.
    engine::Vec3 GetSpawnPoint() const;

    engine::Ref<engine::Node> antPrefab, _antParent;
    std::unique_ptr<Crossloom::ObjectPool> antsPool;
    SpawnBounds _spawn;
};

// A woodpecker pecks one letter free.
class WoodpeckerHint final : public AHint {
    ENGINE_TYPE(WoodpeckerHint, AHint)

public:
    // In each level: under which node the bird appears.
    void InitHint(engine::Node* parent) { _peckerObjectParent = parent; }
    void Use(HintOptions options = {}) override;
    void End() override;

private:
    BoosterAvailability GetBoosterAvailability(HintOptions options) const;
    void Play(HintOptions options);
    void Peck(engine::Sequence& sequence, const Kestrova::WordPuzzle::WordPuzzleCell& cell);
    static void SynchronizeTransforms(engine::Node& bird, const engine::Node& cell);

    float startDelay = 0;
    engine::Ref<engine::Node> woodpackerPrefab, _peckerObjectParent;
    bool _isPreGameBooster = false;
    engine::Tween _currentAnimation;
};

// Beetles land on words and walk along them. The puzzle's plug-in chooses the words, and charges for them.
class BeetleHint final : public AHint, public Kestrova::Tillwick::IBeetleHint {
    ENGINE_TYPE(BeetleHint, AHint)

public:
    void Use(HintOptions options = {}) override;
    void PlayBeetleAnimation(std::vector<Kestrova::Tillwick::BeetleTargetWordData> targets,
                             int previousSkuAmount, std::function<void()> finished) override;

private:
    engine::Ref<engine::Node> beetlePrefab;
    engine::Ref<Kestrova::Tillwick::Presentation::InGameBoosterBeeFlyView> _beetleFlyView;
};
