/*
 * Registers the component and data types of the user interface in one registry, so that they can
 * be found there when scene data is read. registerUiTypes adds its own groups first and then
 * passes the same registry to registerToolkitTypes for the toolkit folder. It keeps no state of
 * its own. A new type needs its header included above and a line in the group where it belongs.
 */
#include "ui/types.h"

#include "engine/base/type_info.h"
#include "ui/api/feature_button.h"
#include "ui/api/font_manager.h"
#include "ui/api/image_loader.h"
#include "ui/api/language_assets.h"
#include "ui/api/lobby_icons.h"
#include "ui/api/localized_text.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"
#include "ui/effects/sound_effects.h"
#include "ui/effects/toggle_dropdown_effect.h"
#include "ui/items/cell_sku_item_view.h"
#include "ui/lobby/feature_button_column.h"
#include "ui/lobby/lobby_buttons.h"
#include "ui/popups/canned_popups.h"
#include "ui/popups/message_popup.h"
#include "ui/popups/popup_manager.h"
#include "ui/popups/ui_animation.h"
#include "ui/rewards/non_blocking_reward_popup.h"
#include "ui/rewards/welcome_back_gift_popup.h"
#include "ui/screens/no_internet_view.h"
#include "ui/screens/scene_services.h"
#include "ui/screens/screen_manager.h"
#include "ui/texts/text_counter_effect.h"
#include "ui/texts/text_looks.h"
#include "ui/tiles/tiles_style_popup.h"
#include "ui/toolkit/types.h"

namespace Marrowtap {

// The using directives stand inside the function so that the opened names don't spill into
// Marrowtap. They open Kestrova and Tillwick::Presentation, and types from either can be written
// without a prefix. A type name that exists in both would be ambiguous here and need its full
// path.
void registerUiTypes(engine::TypeRegistry& types) {
    using namespace Kestrova;
    using namespace Tillwick::Presentation;

    // Opening Tillwick::Presentation doesn't open Tillwick itself, so types that live directly in
    // Tillwick keep their prefix.
    types.add<Tillwick::ToggleDropdownEffect>();
    types.add<Tillwick::SoundPlayEffect>();
    types.add<Tillwick::SoundPlayEffectLocation>();

    types.add<PopupManager>();
    types.add<ScreenManager>();
    types.add<UIAnimation>();

    types.add<NoInternetConnectionView>();
    types.add<IgnoreNoInternetGrayscale>();
    types.add<Tillwick::SceneServices>();

    types.add<DummyPopup>();
    types.add<Crossloom::BaseTopDownPopup>();
    types.add<Crossloom::PopupHolder>();
    types.add<MessagePopup>();
    types.add<TwoButtonsPopup>();
    types.add<AreYouSureLooseProgressPopup>();
    types.add<LoadingPopup>();
    types.add<ComingSoonPopup>();
    types.add<NoInternetConnectionPopup>();
    types.add<CreditsPopup>();
    types.add<ExitGamePopup>();
    types.add<ProductPurchaseFailedPopup>();
    types.add<TillwickShared::UI::TilesStylePopup>();
    types.add<TillwickShared::UI::UITileItem>();

    // Localization is reached through the opened Kestrova namespace but isn't opened itself, hence
    // the prefix on this group.
    types.add<Localization::LocalizedText>();
    types.add<Localization::LocalizedTextGroup>();
    types.add<Localization::InklineRTLByMatrix>();
    types.add<Localization::Inkline3DRTLByMatrix>();
    types.add<Localization::LanguageAssetCollection>();
    types.add<Tillwick::FallbackFontCollection>();

    types.add<UITextCounterEffect>();
    types.add<InklineWarpText>();
    types.add<InklineWaveAnimation>();
    types.add<InklineRealigner>();
    types.add<GrayscaleInkline>();
    types.add<TextFromPlatform>();

    types.add<ImageLoader>();
    types.add<SkuAssetData_SO>();
    types.add<GenericSkuItemParamsSO>();
    // Types of the shared namespace are written with their path, which also keeps them apart from
    // similar names in the opened namespaces.
    types.add<TillwickShared::UI::GenericUISkuItem>();
    types.add<TillwickShared::UI::UISkuItem>();
    types.add<UICellSkuItemView>();
    types.add<ItemGridController>();
    types.add<ItemGridLayoutController>();
    types.add<DynamicGridLayout>();
    types.add<DiviceScreenDetector>();
    types.add<TillwickShared::UI::UIScaler>();

    types.add<FeatureButtonView>();
    types.add<Tillwick::BaseBottomButton>();
    types.add<FeatureButtonColumn>();
    types.add<FeatureButtonPlace>();
    types.add<TillwickShared::Modules::UI::BaseLobbyButtonController>();
    types.add<Tillwick::LobbyIconsContainer>();
    types.add<DegradedDeactivateComponent>();
    types.add<Tillwick::UIBadge>();
    types.add<Tillwick::UIBadgeMenuController>();
    types.add<Tillwick::Indicator>();
    types.add<Tillwick::SendCharacterClickedEvent>();
#ifdef GAME_TEST_AIDS
    // Known to builds with GAME_TEST_AIDS alone. Scene data for other builds shouldn't name it, as
    // this function gives them no such type.
    types.add<Tillwick::ResetUserStatsButton>();
#endif

    types.add<SKUFlyTargetUI>();
    types.add<SimpleSKUGridItem>();
    types.add<DefaultFlySystem>();
    types.add<FakeBalanceOverride>();
    types.add<CustomGrid>();
    types.add<GenericSKUGridItem>();
    types.add<TargetItemGridController>();
    types.add<NonBlockingRewardPopup>();
    types.add<WelcomeBackGiftPopup>();

    types.add<GenericPrizeTooltip>();
    types.add<TeamsTutorialTooltip>();
    types.add<TillwickShared::UI::TooltipGridView>();
    types.add<TillwickShared::UI::SeasonalItemTooltipGridView>();
    types.add<TillwickShared::UI::TooltipView>();
    types.add<TillwickShared::UI::SeasonalItemTooltipView>();

    // Toolkit components belong in that function's list, not in this one, so that their folder can
    // change without touching the groups above.
    registerToolkitTypes(types);
}

}  // namespace Marrowtap
