/*
 * Enters the components and settings of farms in the engine's type registry, so that scene data
 * can name them. A single function does it in one straight run, without conditions and without
 * keeping any state. The effects have a list of their own, which is called at the end with the
 * same registry. A new component that scene data is to name belongs in one of these two lists, and
 * its declaration has to be reachable through the includes.
 */
#include "vistas/types.h"

#include "engine/base/type_info.h"
#include "vistas/effects/types.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/loading/character_loader.h"
#include "vistas/loading/farm_loader.h"
#include "vistas/loading/missing_content.h"
#include "vistas/scene/change_choice_handler.h"
#include "vistas/scene/farm_signs.h"
#include "vistas/scene/interactables.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/change_choice_controller.h"
#include "vistas/ui/choices_coin_or_ads_popup.h"
#include "vistas/ui/choices_popup.h"
#include "vistas/ui/download_popup.h"
#include "vistas/ui/end_level_tasks.h"
#include "vistas/ui/farm_choice_slider.h"
#include "vistas/ui/farm_map.h"
#include "vistas/ui/hide_sequence_lobby_ui.h"
#include "vistas/ui/location_picture.h"
#include "vistas/ui/location_popups.h"
#include "vistas/ui/location_progress_view.h"
#include "vistas/ui/out_of_shovels_popup.h"
#include "vistas/ui/task_list.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

// The types are handed over as template arguments only; no farm or scene is passed in, so the
// registry is all that the caller has to provide.
void registerVistasTypes(engine::TypeRegistry& types) {
    // Names with the Tillwick qualifier lie in the neighbouring namespace Kestrova::Tillwick,
    // while the others are looked up from Kestrova::Vistas. A type that moves from one to the
    // other needs its entry changed here too.
    types.add<Tillwick::LocationProgressView>();
    types.add<Tillwick::Presentation::LocationRestoredPopup>();
    types.add<Tillwick::Presentation::LocationRewardFlyItem>();
    types.add<Tillwick::Presentation::LocationRewardPopup>();
    types.add<Tillwick::FarmDataCollection_SO>();
    types.add<Tillwick::FarmData_SO>();
    types.add<Tillwick::LocationData_SO>();
    types.add<Tillwick::TaskCollection_SO>();
    types.add<Tillwick::TutorialData_SO>();
    types.add<Tillwick::CharacterData_SO>();
    types.add<Tillwick::CharacterSetData_SO>();
    // ChangeChoiceController reads from these settings how far the camera may move before a held
    // press is given up.
    types.add<FarmCameraSettings>();
    types.add<PintchZoomCameraSettings>();

    types.add<VistasSwitchController>();
    types.add<SwitchToNextFarmEffect>();
    types.add<EnterFarmController>();
    types.add<EnterSeasonalRoomController>();
    types.add<ContentController>();
    types.add<FarmLoader>();
    types.add<LoadMissingContentController>();
    types.add<FarmController>();
    types.add<PinchZoom>();
    types.add<CameraLocationObject>();
    types.add<CameraLocationWithBounds>();
    types.add<CamLocationHolder>();

    types.add<LocationBehaviour>();
    types.add<LocationFakeComponent>();
    types.add<FarmChangableText>();
    types.add<Highlightable>();
    types.add<HintTaskLocationObject>();
    types.add<HintTaskLocationsHolder>();
    types.add<DefaultTaskContainer>();
    types.add<TaskItemAnimBehaviour>();
    types.add<RechoiceDependency>();
    types.add<ChangeChoiceHandler>();
    // Carries its own list of looks and perhaps a camera place, so ChangeChoiceController can
    // offer them without looking up a task of the farm.
    types.add<ChangeChoiceCustomTaskHandler>();
    types.add<Fadable>();
    types.add<VistasAnimationsListHolder>();
    types.add<ClearEffectAnimationBehaviour>();
    types.add<FixAnimationBehaviour>();

    types.add<InteractableAnimation>();
    types.add<InteractableAnimationEffect>();
    types.add<InteractableAssetObject>();
    types.add<InteractableColor>();
    types.add<InteractableFade>();
    types.add<InteractablePosition>();
    types.add<InteractableRotation>();
    types.add<InteractableScale>();
    types.add<InteractableScenenodes>();
    types.add<InteractableTransform>();

    types.add<FarmTransitionIconsDataSet_SO>();
    types.add<NavigationFarmItemUI>();
    types.add<FarmNavigationItemTransition>();
    types.add<FarmsTabController>();
    types.add<FarmNavigationPopup>();
    types.add<OpenFarmNavigationPopupButtonComponent>();

    types.add<UIVistasHUD>();
    types.add<VistasUIController>();
    types.add<HideSequenceLobbyUI>();
    types.add<PlayButtonUI>();
    types.add<InventoryCounter>();
    types.add<VistasTaskOrChoiceIconView>();
    types.add<TodoItemController>();
    types.add<Choice>();
    // Its bar has to be linked in the scene data, because created() hides it at once.
    types.add<ChangeChoiceController>();
    types.add<ChoicesPopup>();
    types.add<ChoicesCoinOrAdsPopup>();
    types.add<ChooseTaskPopup>();
    types.add<TaskCompletePopup>();
    types.add<OutOfShovelsPopup>();
    types.add<TaskScrollerTable>();
    types.add<EndLevelTasksScrollerController>();
    types.add<LocationPicture>();
    types.add<DownloadMissingContentPopup>();
    types.add<Content_Download_Popup>();
    types.add<Tillwick::FarmChoiceSlider>();

    // The types of the effects are kept in their own function; without this call they would be
    // missing from the registry filled here.
    registerVistasEffectTypes(types);
}

}  // namespace Kestrova::Vistas
