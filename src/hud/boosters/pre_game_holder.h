#pragma once

#include "engine/scene/component.h"

namespace Kestrova::Tillwick {

// The places in a level's view that the boosters chosen before the level need.
class PreGameBoostersDataHolderComponent final : public engine::Component {
    ENGINE_TYPE(PreGameBoostersDataHolderComponent, engine::Component)

public:
    engine::Node* LeftSpawnPoint() const { return leftSpawnPoint.get(); }
    engine::Node* RightSpawnPoint() const { return rightSpawnPoint.get(); }
    engine::Node* TopSpawnPoint() const { return topSpawnPoint.get(); }
    engine::Node* BottomSpawnPoint() const { return bottomSpawnPoint.get(); }
    engine::Node* AntsParent() const { return antsParent.get(); }
    engine::Node* WoodpeckerBoosterGO() const { return woodpeckerBoosterGO.get(); }
    engine::Node* Beetle() const { return _beetleParent.get(); }
    // Logs when one is missing that the boosters can't do without.
    bool CheckAllLinks() const;

    void created() override;

private:
    engine::Ref<engine::Node> leftSpawnPoint, rightSpawnPoint, topSpawnPoint, bottomSpawnPoint, antsParent;
    engine::Ref<engine::Node> pregameBoostersField, woodpeckerBoosterGO, pregameBoostersBlocker,
        _beetleParent;
};

}  // namespace Kestrova::Tillwick
