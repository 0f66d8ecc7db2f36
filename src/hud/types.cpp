#include "hud/types.h"

#include "engine/base/type_info.h"
#include "hud/level/level_completed.h"
#include "hud/level/level_screen.h"

namespace Kestrova::Tillwick {

void registerHudTypes(engine::TypeRegistry& types) {
    types.add<Presentation::WordGameCoinsCounter>();
    types.add<Presentation::UIGameplayHUD>();
    types.add<Presentation::LevelCompletedPanel>();
    types.add<Crossloom::UIController>();
}

}  // namespace Kestrova::Tillwick
