/*
 * Puts two farm buttons to work, one for sharing the game and one for joining the mailing list.
 * Both subscribe to their view's press for as long as they live and go through one helper that
 * shows the popup.
 */
#include "contact/social/farm_buttons.h"

#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "player/api/player_interfaces.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(ShareButtonController) {}
ENGINE_DESCRIBE(MailingListButtonController) {}

namespace {

// Does nothing when no popup manager is found. The place tells the two buttons apart, as the
// trigger is the same for both.
void OpenFromFarm(PopupID popup, const char* name, const char* place) {
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>())
        popups->Show(popup, {}, {.Name = name, .TriggerPlace = place, .Trigger = "icon_clicked"});
}

}  // namespace

void ShareButtonController::started() {
    auto& view = *node().get<FeatureButtonView>();
    view.SetEnabled(true);
    view.Pressed().subscribe(life(), [] { OpenFromFarm(PopupID::share, "share", "Lobby_ShareButton"); });
}

void MailingListButtonController::started() {
    auto& view = *node().get<FeatureButtonView>();
    view.Pressed().subscribe(life(), [] {
        OpenFromFarm(PopupID::game_start_join_mailing_list, "game_start_join_mailing_list",
                     "JoinMailingListOpenPopup");
    });
    // He joins in another program.
    repeatedCall(0, 1, [&view] {
        // Without a player the button stays disabled, and the next round asks again.
        auto* player = AM::Find<Player>();
        view.SetEnabled(player && !IsJoinedToMailingList(player->Core()));
    });
}

}  // namespace Kestrova::Tillwick::Presentation
