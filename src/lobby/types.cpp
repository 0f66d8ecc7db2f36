/*
 * Adds the lobby's views, controllers and popups to the registry that the caller passes, with one
 * call for each type. Nothing here finds types by itself, so a new component needs its own line in
 * the function and its header among the includes.
 */
#include "lobby/types.h"

#include "engine/base/type_info.h"
#include "lobby/api/lobby_view.h"
#include "lobby/popups/end_level_celebration_popup.h"
#include "lobby/popups/gift_cards.h"
#include "lobby/screen/lobby_decorator_view.h"
#include "lobby/screen/lobby_indicators.h"
#include "lobby/screen/lobby_task_button.h"
#include "lobby/screen/sound_button.h"

namespace Kestrova::Tillwick {

void registerLobbyTypes(engine::TypeRegistry& types) {
    types.add<LobbyView>();
    types.add<LobbyDecoratorView>();
    types.add<SoundButtonBehaviour>();
    types.add<LobbyTaskButtonView>();
    types.add<NoInternetConnectionLobbyIndicatorView>();
    types.add<NotificationSettingsBadgeController>();
    types.add<LobbyTaskButtonController>();
    types.add<Presentation::EndLevelCelebrationPopup>();
    types.add<Presentation::StoryItemPopup>();
    types.add<TillwickShared::UI::GenericGiftPopup>();
}

}  // namespace Kestrova::Tillwick
