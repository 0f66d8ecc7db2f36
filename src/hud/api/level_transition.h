#pragma once

#include "engine/assets/asset.h"
#include "engine/base/completion.h"
#include "engine/base/geometry.h"
#include "engine/draw/sprite.h"
#include "ui/api/popup_data.h"

namespace Kestrova::Tillwick::Presentation {

// What the popup `switch_backgrounds_popup` shows: levels get another background.
struct LevelTransitionPopupData : PopupData {
    engine::AssetPtr<engine::Sprite> OldBackground, NewBackground;
    engine::Color TransitionColor;
    // The new one stands. The popup still covers the way to the level for a moment.
    engine::Completion<> Seen;
};

}  // namespace Kestrova::Tillwick::Presentation
