/*
 * Drives the buttons that lead into a seasonal room, back out of it and to its explanation. The
 * farm button works out its room afresh for each state update and each press, so a room that has
 * just ended isn't opened from an old state. The return button either changes the game mode
 * directly or goes through a coroutine that also opens the farm map. The info button depends on
 * the loaded farm, so it checks its visibility again when a seasonal farm has loaded.
 */
#include "seasonal/rooms/seasonal_room_buttons.h"

#include <algorithm>

#include "data/api/connection_status.h"
#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "lobby/api/in_app_messages.h"
#include "player/api/player.h"
#include "seasonal/exclusive/exclusive_items_feature.h"
#include "seasonal/rooms/season_room_controller.h"
#include "story/api/tutorials.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/farm_map.h"

namespace Kestrova::Tillwick::Presentation {

using Marrowtap::PopupID;
using Vistas::VistasSwitchController;

// On the farm ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(SeasonalRoomButtonController) {
    FIELD(_isSecondaryRoom);
    FIELD(_icon);
}

void SeasonalRoomButtonController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    // Without a view there is nothing to press, so no subscription is made.
    if (!View()) return;
    View()->Pressed().subscribe(life(), [this] {
        const SeasonalRoom* room = Room();
        if (room && VistasSwitchController::CanLeaveFarm())
            VistasSwitchController::GoToSeasonalRoom(room->FarmId);
    });
}

// Gives the room this button stands for, or null if it should be hidden. The level gate includes
// the minimum: with a MinLevel of 20, a player whose last won level is 19 gets null, and one at 20
// passes. The pointer belongs to the feature.
const SeasonalRoom* SeasonalRoomButtonController::Room() {
    if (!IsFeatureEnabled() || AM::Get<Player>().LastLevelWon() < Feature()->MinLevel()) return nullptr;
    const SeasonalRoom* first = Feature()->ActiveSeasonalRoom();
    // The feature may still hold a room that has ended, hence the check of IsActive here.
    if (!_isSecondaryRoom) return first && first->IsActive() ? first : nullptr;
    const auto rooms = Feature()->SeasonalRooms();
    // The second button needs a first room to differ from, and compares farms, not room ids, so
    // both buttons can't lead to the same farm.
    const auto second = std::ranges::find_if(
        rooms, [&](const auto* room) { return first && room->FarmId != first->FarmId && room->IsActive(); });
    return second == rooms.end() ? nullptr : *second;
}

void SeasonalRoomButtonController::UpdateState() {
    const SeasonalRoom* room = Room();
    // One that belongs to exclusive items is open as long as these are.
    const ExclusiveItemCollection* items = nullptr;
    // A collection id of zero means none; items then stays null and the room's own end time counts
    // below.
    if (room && room->ExclusiveCollectionId != 0) {
        const auto* exclusive = AM::Find<ExclusiveItemsFeature>();
        if (exclusive && exclusive->IsInitializedAndEnabled())
            items = exclusive->TryGetExclusiveItemCollection(room->ExclusiveCollectionId);
        // A feature that is absent or disabled counts like a closed collection: the button is
        // hidden even though the room itself still runs.
        if (!items || !items->IsActive()) room = nullptr;
    }
    View()->SetEnabled(room != nullptr);
    if (!room) return;
    View()->SetName(Localized(room->FarmId, room->FarmId));
    // What is done stays so: its time doesn't matter any more.
    const bool isDone = AM::Get<Player>().DidFarmMarkedCompleted(room->FarmId);
    // The order of the cases matters. A completed room gets zero; otherwise the collection's time
    // goes before the room's, so with 2 hours left for the items and 5 for the room, 2 are shown.
    View()->SetTimer(isDone  ? engine::TimeSpan::zero()
                     : items ? items->TimeLeft()
                             : room->EndTime - engine::utcNow());
    // A completed room without a picture of its own falls back to the usual small one. If that is
    // empty too, the icon keeps what it has.
    const std::string& picture =
        isDone && !room->SmallIconCompleteUrl.empty() ? room->SmallIconCompleteUrl : room->SmallIconUrl;
    if (!picture.empty()) _icon->SetImageUrl(picture);
}

// In a room -----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(SeasonalRoomReturnButton) {
    FIELD(_seasonRoomReturnButton);
    FIELD(_highlightEffect);
}

void SeasonalRoomReturnButton::created() {
    AM::Register<SeasonalRoomReturnButton>(*this);
    _seasonRoomReturnButton->onClick.subscribe(life(), [this] { OnClick(); });
}

void SeasonalRoomReturnButton::Press() {
    // The back key doesn't pass through the button, so its disabled state has to be checked here,
    // and a story being told blocks it as well.
    if (_seasonRoomReturnButton->isInteractable() && !IsStoryTold()) OnClick();
}

void SeasonalRoomReturnButton::OnClick() {
    auto& game = AM::Get<IGameManager>();
    if (game.IsNeedToOpenFarmNavigation()) return ReturnToMap().forget();
    const auto* room = AM::Scene<Vistas::SeasonRoomController>();
    game.GameModeTransition(GameMode::Vistas,
                            {.force = true, .inAppActions = room && room->IsSeasonalView()});
}

// Static, so that nothing in it touches the button after the wait, when the button may be gone.
// The managers are looked up after that wait for the same reason, and the mode changes before the
// map is shown.
engine::Task<void> SeasonalRoomReturnButton::ReturnToMap() {
    co_await engine::nextFrame();
    auto* game = AM::Find<IGameManager>();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!game || !popups) co_return;
    game->GameModeTransition(GameMode::Vistas, {.force = true, .inAppActions = false});
    popups->Show(PopupID::farm_navigation, Vistas::FarmNavigationInData{.OpensSeasons = true},
                 {.Name = "farm_navigation", .TriggerPlace = "SeasonalRoomReturnButton"});
}

ENGINE_DESCRIBE(SeasonalInfoButton) {
    FIELD(_seasonRoomInfoButton);
}

// Finds the room through the farm that is loaded, not through the feature's active room, since the
// player may be in another one. Null if no seasonal farm is known yet.
const SeasonalRoom* SeasonalInfoButton::Room() {
    const auto* farms = AM::Scene<IVistasSwitchController>();
    const auto* rooms = AM::Find<ISeasonalRoomsFeature>();
    const auto farm = farms ? farms->SeasonalRoomFarmType() : std::nullopt;
    return rooms && farm ? rooms->GetSeasonalRoomItemByFarmId(*farm) : nullptr;
}

void SeasonalInfoButton::created() {
    _seasonRoomInfoButton->onClick.subscribe(life(), [this] { OnClick(); });
    // The room may still be on its way when the button is there.
    if (auto* farms = AM::Scene<VistasSwitchController>())
        farms->SeasonalLoaded.subscribe(life(), [this] { enabled(); });
}

void SeasonalInfoButton::enabled() {
    const SeasonalRoom* room = Room();
    // An id of zero or less means that there is no message to show, so the button's content is
    // hidden.
    EnableContent(IsEnabledInCurrentGameMode() && room && room->IsActive() && room->InfoInappId > 0 &&
                  AM::Find<IInAppMessages>());
}

void SeasonalInfoButton::OnClick() {
    const auto* connection = AM::Find<Http::IHttpConnectionStatusProvider>();
    // The connection is checked first; a missing status provider counts as being offline.
    if (!connection || !connection->IsConnectionAvailable())
        return AM::Get<Marrowtap::IPopupManager>().ShowNoInternetPopup();
    if (const SeasonalRoom* room = Room())
        AM::Get<IInAppMessages>().RunImmediate(room->InfoInappId, std::make_shared<Tracking::Funnel>(), true);
}

}  // namespace Kestrova::Tillwick::Presentation
