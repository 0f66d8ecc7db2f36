#include "effects/types.h"

#include "effects/move_by_arc_effect.h"
#include "effects/scale_tween_effect.h"
#include "engine/base/type_info.h"

namespace Kestrova::Tillwick {

void registerEffectTypes(engine::TypeRegistry& types) {
    types.add<MoveByArcEffect>();
    types.add<MoveByArcSetupListEffect>();
    types.add<ScaleTweenEffect>();
}

}  // namespace Kestrova::Tillwick
