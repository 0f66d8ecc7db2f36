/*
 * Keeps the spots and nodes of a level's view for the boosters chosen before it. It registers
 * itself with AM in created, so that code elsewhere can reach it through AM.
 */
#include "hud/boosters/pre_game_holder.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(PreGameBoostersDataHolderComponent) {
    FIELD(leftSpawnPoint);
    FIELD(rightSpawnPoint);
    FIELD(topSpawnPoint);
    FIELD(bottomSpawnPoint);
    FIELD(antsParent);
    FIELD(pregameBoostersField);
    FIELD(woodpeckerBoosterGO);
    FIELD(pregameBoostersBlocker);
    FIELD(_beetleParent);
}

void PreGameBoostersDataHolderComponent::created() {
    AM::Register<PreGameBoostersDataHolderComponent>(*this);
}

// Stops at the first empty link, so one log line may stand for several. _beetleParent isn't looked
// at: Beetle() may give null even after true.
bool PreGameBoostersDataHolderComponent::CheckAllLinks() const {
    for (const auto* link :
         {&leftSpawnPoint, &rightSpawnPoint, &topSpawnPoint, &bottomSpawnPoint, &antsParent,
          &pregameBoostersField, &woodpeckerBoosterGO, &pregameBoostersBlocker}) {
        if (*link) continue;
        engine::logError("Pre-game boosters links damaged!");
        return false;
    }
    return true;
}

}  // namespace Kestrova::Tillwick
