/*
 * Adds the concrete effect classes to the type registry; OssaSpriteEffect and
 * OssaSpriteLocationEffect are left out because they keep pure virtual methods, so no object of
 * them can be made.
 */
#include "vistas/effects/types.h"

#include "engine/base/type_info.h"
#include "vistas/effects/object_state_effects.h"
#include "vistas/effects/ossa_sprite_effects.h"

namespace Kestrova::Vistas {

void registerVistasEffectTypes(engine::TypeRegistry& types) {
    types.add<RunIdleEffect>();
    types.add<RunTransitionAnimationEffect>();
    types.add<SetStateEffect>();
    types.add<RunAllSyncAnimationsEffect>();
    types.add<OssaSpritePlayEffect>();
    types.add<OssaSpritePlayEffectLocation>();
    types.add<OssaSpritePlayEffectFromExistentTaskLocation>();
    types.add<OssaSpritePlayEffectFromGlobalDataLocation>();
    types.add<OssaTestRunDependenceEffect>();
}

}  // namespace Kestrova::Vistas
