/*
 * Adds the toolkit's components to a type registry, one call for each type. registerUiTypes calls
 * it with the registry that it is filling itself, so both lists end up in the same place.
 */
#include "ui/toolkit/types.h"

#include "engine/base/type_info.h"
#include "ui/api/base_lobby_button_controller.h"
#include "ui/toolkit/fireworks_system_fx.h"
#include "ui/toolkit/idle_animations.h"
#include "ui/toolkit/image_shapes.h"
#include "ui/toolkit/layout_helpers.h"
#include "ui/toolkit/pooled_scrollers.h"
#include "ui/toolkit/reward_boxes.h"
#include "ui/toolkit/safe_area.h"
#include "ui/toolkit/sorting.h"
#include "ui/toolkit/tooltip_data.h"
#include "ui/toolkit/turning_pages.h"
#include "ui/toolkit/ui_event_animations.h"

namespace Kestrova::Tillwick::Presentation {

// The scroller bases are left out because they can't be created themselves: Generated is still
// pure in both, and a screen's own class has to supply it. StandsStill needs no entry for its use
// from code, where Await adds it by type.
void registerToolkitTypes(engine::TypeRegistry& types) {
    // These three live one namespace further out; the unqualified names below are looked up from
    // Presentation outwards.
    types.add<Kestrova::Tillwick::SortingController>();
    types.add<Kestrova::Tillwick::UISortingChangeble>();
    types.add<Kestrova::Tillwick::UISortingData>();
    types.add<TooltipData>();
    types.add<SafeArea>();
    types.add<AdjustRectScaleByAspect>();
    types.add<FitParentToChildRectTransform>();
    types.add<CoveringPicture>();
    types.add<TurningPages>();
    types.add<ScrollToMove>();
    types.add<UIAnchorePercentage>();
    types.add<UIVerticalGridSpacePercentage>();
    types.add<CircularMask>();
    types.add<ImageClampView>();
    types.add<FlickeringGlow>();
    types.add<IndicatorAnimator>();
    types.add<Rotator>();
    types.add<SpriteSheetAnimator>();
    types.add<OssaSlider>();
    types.add<SpriteOssaSlider>();
    types.add<BaseEffectAutoStart>();
    types.add<FireworksSystemFX>();
    types.add<AnimatedBox>();
    types.add<BundleBoxes>();
    types.add<AchivementPopupReward_SO>();
    types.add<UIEventAnimationsManager>();
    types.add<UI::MultiObjectPooledVerticalScroller>();
    types.add<UI::PooledHorizontalScroller>();
    types.add<StandaloneInputModuleCustom>();
    types.add<TillwickShared::Modules::UI::BaseLobbyButtonController>();
}

}  // namespace Kestrova::Tillwick::Presentation
