/*
 * Runs two kinds of signs that take the player from a farm to somewhere else: to another farm or
 * to a seasonal room. Both listen to placements to keep their looks up to date, and both ignore a
 * click that landed on the interface or comes when the farm can't be left. The room's sign also
 * keeps the player's record of the active room, which is cleared in created() and set in
 * enabled(). Its picture is loaded in the background and belongs to the sign until ReleaseImage().
 */
#include "vistas/scene/farm_signs.h"

#include "core/api/messenger.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/input/input_module.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "seasonal/api/seasonal_rooms.h"
#include "ui/api/image_loader.h"
#include "vistas/api/content_availability.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::PlacementCollection;
using Tillwick::Player;

ENGINE_DESCRIBE(EnterFarmController) {
    FIELD(_farmEnterButton);
    FIELD(_farmIdToEnter);
    FIELD(_goToNextFarm);
}

void EnterFarmController::created() {
    // These messages arrive in Receive().
    Messaging::Messenger::Default().Register<Tillwick::VistasFarmCompletedMessage>(*this);
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements) return;
    for (const char* id : {"TaskCompleted", "AppLoaded"}) {
        (*placements)[id].AddListener(life(), [this](auto&, auto&) { UpdateView(); });
    }
}

void EnterFarmController::UpdateView() {
    // Other signs keep their button as the scene has set it.
    if (!_goToNextFarm) return;
    const auto& player = AM::Get<Player>();
    const auto* content = AM::Find<IVistasContentAvailability>();
    // Without the content service the button is hidden, as if there were nothing left to do.
    _farmEnterButton->setActive(player.DidFarmMarkedCompleted(player.CurrentFarm()) && content &&
                                !content->IsOutOfContent());
}

void EnterFarmController::pointerClick(const engine::PointerEvent& event) {
    if (!engine::uiHits(event.position).empty()) return;  // that was meant
    auto* farms = AM::Scene<VistasSwitchController>();
    // A sign to the farm where the player already is does nothing.
    if (!farms || _farmIdToEnter.empty() || _farmIdToEnter == AM::Get<Player>().CurrentFarm() ||
        !VistasSwitchController::CanLeaveFarm())
        return;
    farms->SwitchFarmsAsync(_farmIdToEnter).forget();
}

// To a seasonal room

ENGINE_DESCRIBE(EnterSeasonalRoomController) {
    FIELD(_roomIdToEnter);
    FIELD(_nextAfterSeasonalTaskBatchId);
    FIELD(_activeSeasonalInVistasImage);
}

void EnterSeasonalRoomController::created() {
    SetSeasonalCompleted();
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements) return;
    (*placements)["SeasonalTaskCompleted"].AddListener(life(), [this](auto&, auto&) {
        // Compares with the state for which a picture was last requested, so that tasks which
        // don't change it cause no new load.
        if (AM::Get<Player>().DidFarmMarkedCompleted(_roomIdToEnter) != _lastCompletionState)
            LoadImage(this).forget();
    });
}

void EnterSeasonalRoomController::SetSeasonalCompleted() const {
    auto& player = AM::Get<Player>();
    // With 5 as the first batch after the room, a completed batch 4 leaves the room open and 5
    // closes it.
    const bool isPast = player.CalcMaxCompletedBatch(player.CurrentFarm()) >= _nextAfterSeasonalTaskBatchId;
    // Has to be worked out before the active room is cleared below, or it would come out false.
    const bool isDone = player.Core().ActiveSeasonalInVistasId() == _roomIdToEnter &&
                        player.DidFarmMarkedCompleted(_roomIdToEnter);
    if (_roomIdToEnter.empty() || (!isPast && !isDone)) return;
    player.Core().SetActiveSeasonalInVistas("");
    player.SetFarmCompleted(_roomIdToEnter);
}

void EnterSeasonalRoomController::enabled() {
    if (_roomIdToEnter.empty()) return;
    LoadImage(this).forget();
    auto& player = AM::Get<Player>();
    // A completed room isn't made the active one again.
    if (!player.DidFarmMarkedCompleted(_roomIdToEnter))
        player.Core().SetActiveSeasonalInVistas(_roomIdToEnter);
}

engine::Task<void> EnterSeasonalRoomController::LoadImage(engine::Ref<EnterSeasonalRoomController> self) {
    const auto* rooms = AM::Find<Tillwick::ISeasonalRoomsFeature>();
    const auto* room = rooms ? rooms->GetSeasonalRoomItemByFarmId(self->_roomIdToEnter) : nullptr;
    auto* images = AM::Find<Assets::IImageLoader>();
    if (!room || !images) co_return;
    // Noted before the wait, so that a task finished meanwhile doesn't request the same picture
    // again.
    self->_lastCompletionState = AM::Get<Player>().DidFarmMarkedCompleted(room->FarmId);
    const std::string url = self->_lastCompletionState ? room->SmallIconCompleteUrl : room->SmallIconUrl;
    if (url.empty()) co_return;
    const Assets::ImageId id{"seasonal_room_" + Tillwick::Presentation::ImageLoader::GetFileNameFromUrl(url),
                             url};
    Assets::SpriteReferencePtr sprite;
    try {
        sprite = co_await images->Get(id, Actions::AsyncActionPriority::Background, {}, self->lifeToken());
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // Cancelling through the life token is an ordinary end and isn't logged.
        if (!error.isCancelled()) engine::logException(error, "Picture of " + id.Id);
        co_return;
    }
    // The sign may be gone after the wait. Nobody else holds the sprite then, so it is disposed of
    // here.
    if (!self) co_return sprite->Dispose();
    // Gives back the previous picture before its only reference is overwritten.
    self->ReleaseImage();
    self->_activeSeasonalInVistasSprite = std::move(sprite);
    self->_activeSeasonalInVistasImage->setSprite(self->_activeSeasonalInVistasSprite->Sprite());
}

void EnterSeasonalRoomController::ReleaseImage() {
    // The member is emptied first, so a second call finds nothing to dispose of.
    if (const auto sprite = std::exchange(_activeSeasonalInVistasSprite, nullptr)) sprite->Dispose();
}

void EnterSeasonalRoomController::pointerClick(const engine::PointerEvent& event) {
    if (engine::uiHits(event.position).empty() && !_roomIdToEnter.empty() &&
        VistasSwitchController::CanLeaveFarm())
        VistasSwitchController::GoToSeasonalRoom(_roomIdToEnter);
}

}  // namespace Kestrova::Vistas
