/*
 * Moves the player between farms, seasonal rooms and word levels. One farm and one room can be
 * loaded side by side, and _isInRoom tells which of them ActiveFarm returns. A farm is entered
 * through EnterFarm, SwitchFarmsAsync and Switch, where GetFarm either swaps in a farm that was
 * instantiated ahead or loads it under a cover; a room goes through EnterRoom and LoadRoom. The
 * coroutines hold a Ref to the controller and test it after their waits, since it may be gone by
 * then. The methods near the end use the farms' order and completed tasks to decide what opens
 * next.
 */
#include "vistas/farm/vistas_switch_controller.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "host/api/window_pause.h"
#include "hud/api/level_screen.h"
#include "hud/api/messages.h"
#include "story/api/tutorials.h"
#include "ui/api/audio.h"
#include "ui/api/loading_screen.h"
#include "ui/api/localization.h"
#include "ui/api/localization_feature.h"
#include "ui/api/message_popup.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/go_to_next_farm_action.h"
#include "vistas/loading/missing_content.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/task_list.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Marrowtap::IPopupManager;
using Tillwick::AM;
using Tillwick::Event;
using Tillwick::GameMode;
using Tillwick::IGameManager;
using Tillwick::IsStoryTold;
using Tillwick::Player;

ENGINE_DESCRIBE(VistasSwitchController) {
    FIELD(farmsRoot);
    FIELD(_nextFarmRoot);
    FIELD(_switchToNextFarmEffect);
}

void VistasSwitchController::created() {
    AM::Register<VistasSwitchController>(*this);
    // Registered under the interface as well, so that code which knows just the interface finds
    // the same object.
    AM::Register<Tillwick::IVistasSwitchController>(*this);
    if (auto* placements = AM::Find<Tillwick::PlacementCollection>()) {
        ChooseTaskAction::RegisterPlacements(*placements, life());
        GoToNextFarmAction::RegisterPlacements(*placements, life());
    }
    // The default farm name is shown in translation, so the text on the farm has to be set again
    // when the language changes.
    life().add(Messaging::Messenger::Default().Register<Tillwick::LanguageChangedMessage>(
        [this](const auto&) { RefreshFarmName(); }));
    // The callback is kept outside this controller and may be called after it is gone, hence the
    // Ref instead of a plain this. It answers true while the change to a level is under way and
    // the player hasn't won a level yet.
    Tillwick::WindowPause::Current().IsFirstLevelNext = [self = engine::Ref(this)] {
        const auto* player = AM::Find<Tillwick::Player>();
        return self && self->_switchToWordGameInProgress && player && player->LastLevelWon() < 1;
    };
}

// Null both without a controller and when the farm or room it stands for isn't loaded, so callers
// have to test it.
FarmController* VistasSwitchController::ActiveFarm() {
    const auto* farms = AM::Scene<VistasSwitchController>();
    if (!farms) return nullptr;
    return farms->_isInRoom ? farms->SeasonalRoom() : farms->MainFarm();
}

// To the farm and away from it

engine::Task<FarmController*> VistasSwitchController::EnterFarm() {
    auto* farms = AM::Scene<VistasSwitchController>();
    if (!farms) {
        // The first entry creates the controller from its template; later entries find the one in
        // the scene.
        const engine::Node* original = engine::findTemplate("farm/vistas");
        if (!original) throw engine::Error::invalidOperation("The farm's scene is missing.");
        farms = engine::instantiate(*original).get<VistasSwitchController>();
    }
    // What lies over the farm looks anew where it is, also after a room that couldn't be had.
    if (farms->_isInRoom || (farms->_farmGo && !farms->_farmGo->isSelfActive())) LeaveFarm();
    farms->node().setActive(true);
    return Enter(farms);
}

// Brings back a farm that is still loaded, or chooses one to begin with. Either way the request
// goes through SwitchFarmsAsync, which for a farm already present just moves the camera.
engine::Task<FarmController*> VistasSwitchController::Enter(engine::Ref<VistasSwitchController> self) {
    if (auto* placements = AM::Find<Tillwick::PlacementCollection>()) {
        // The farm's work waits in the placements' queue, which starts with the session's first placement.
        (*placements)["FarmEntered"];
        placements->Invoke("FarmEntered");
    }
    // A farm hidden for a room is shown again, also when that room failed to load. This has to
    // precede the isNew test, which would otherwise look at the room, and it makes the farm the
    // current one again for the call below.
    if (self->_farmGo && !self->_farmGo->isSelfActive()) self->ShowLoaded(false);
    const bool isNew = !ActiveFarm();
    FarmController* farm =
        co_await self->SwitchFarmsAsync(isNew ? self->FarmToBeginWith() : AM::Get<Player>().CurrentFarm());
    if (farm && !isNew) farm->ReturnToPlayVistas();
    co_return farm;
}

// Chooses the last farm before the first unvisited one, or that unvisited one if the way to it is
// open. With farms A, B and C, of which A and B are visited, next is C and latest is B; C is
// chosen if B is marked completed and its tutorial was watched, otherwise B.
std::string VistasSwitchController::FarmToBeginWith() const {
    auto& player = AM::Get<Player>();
    const auto* content = AM::Scene<ContentController>();
    // No other takes the place of one that can't be read now.
    if (!content->Farms()->IsWhole() && !FindFarm(player.CurrentFarm())) return player.CurrentFarm();
    const auto farms = content->Farms()->Farms();
    const auto& visited = player.Info().visitedFarms;
    const auto next = std::ranges::find_if(farms, [&](const auto* farm) {
        return std::ranges::find(visited, farm->_farmStringType) == visited.end();
    });
    // Also true for an empty list, where begin and end are the same; the player's current farm is
    // then kept. Past this point next - 1 is a valid farm.
    if (next == farms.begin()) {
        // An early save may stand at a farm that isn't in the game.
        return FindFarm(player.CurrentFarm()) || farms.empty() ? player.CurrentFarm()
                                                               : farms.front()->_farmStringType;
    }
    const Tillwick::FarmData_SO& latest = **(next - 1);
    // With all farms visited, next is the end of the list and must not be read, so this test comes
    // first. "Mall" leads on without a watched tutorial.
    const bool leadsOn =
        next != farms.end() && player.DidFarmMarkedCompleted(latest._farmStringType) &&
        (latest._farmStringType == "Mall" || player.DidUserWatchTutorial(latest.OpenNewFarmTutorial()));
    return leadsOn ? (*next)->_farmStringType : latest._farmStringType;
}

void VistasSwitchController::LeaveFarm() {
    // Hides the controller's node but keeps the farm loaded, so that EnterFarm can show it again
    // without loading.
    if (auto* farms = AM::Scene<VistasSwitchController>()) farms->node().setActive(false);
}

bool VistasSwitchController::CanLeaveFarm() {
    const auto* placements = AM::Find<Tillwick::PlacementCollection>();
    const FarmController* farm = ActiveFarm();
    // Leaving has to wait while the placements' queue is busy or the active farm runs a script.
    return !(placements && placements->IsBusy()) && !(farm && farm->IsScriptRunning());
}

// To another farm

ENGINE_DESCRIBE(SwitchToNextFarmEffect) {}

void SwitchToNextFarmEffect::started() {
    // Has to outlast the 1.7 seconds after which GetFarm swaps the farms underneath; about 1.8
    // seconds are left for uncovering the new one.
    constexpr double untilClear = 3.5;
    delayedCall(untilClear, [this] { node().destroy(); });
}

namespace {

// Covers the change of farms, as long as it lives. At the game's start it is covered already.
class LoadingCover {
public:
    LoadingCover() {
        auto* cover = AM::Scene<Tillwick::ILoadingScreen>();
        // Remembers whether this object showed the screen, so that the destructor doesn't hide a
        // cover that was already up and belongs to someone else.
        _isOwn = cover && !cover->IsShown();
        if (_isOwn) cover->Show();
    }
    LoadingCover(const LoadingCover&) = delete;
    ~LoadingCover() {
        // Looked up again because the loading screen may have gone away while the farm was
        // loading.
        auto* cover = AM::Scene<Tillwick::ILoadingScreen>();
        if (_isOwn && cover) cover->Hide();
    }
    static void Report(float share) {
        if (auto* cover = AM::Scene<Tillwick::ILoadingScreen>()) cover->Report(share);
    }

private:
    bool _isOwn;
};

// Draws nothing of a farm until all of it is there and the camera has its place.
class DarkCamera {
public:
    DarkCamera() { Switch(false); }
    DarkCamera(const DarkCamera&) = delete;
    // Runs when loading throws, too, so a failed change doesn't leave the camera off.
    ~DarkCamera() { Switch(true); }

private:
    static void Switch(bool on) {
        if (auto* camera = AM::Scene<PinchZoom>()) camera->EnableCamera(on);
    }
};

Analytics::AnalyticsEventBuilder SmoothTransition(const char* step, const std::string& farmId) {
    auto event = Event(std::string("farm_smooth_transition_") + step);
    event.AddParameter("farm_name", farmId);
    return event;
}

}  // namespace

engine::Task<FarmController*> VistasSwitchController::SwitchFarmsAsync(std::string farmId) {
    // A second request for the same farm during a running change joins that change. A request for
    // another farm, or one after the change is done, starts a new one.
    if (!_switching || _switching->isDone() || _switchingTo != farmId) {
        _switchingTo = farmId;
        // The earlier change is handed to Switch, which waits for its end, so that two changes
        // don't replace the farm at the same time.
        auto before = std::exchange(_switching, std::nullopt);
        _switching = Switch(this, farmId, std::move(before));
    }
    return TellFailure(this, std::move(farmId), *_switching);
}

// Waits for a change on behalf of one caller, at most 30 seconds by the focused clock. A timeout
// and an error of the change itself end in the same popup.
VistasSwitchController::Switching VistasSwitchController::TellFailure(
    engine::Ref<VistasSwitchController> self, std::string farmId, Switching switching) {
    try {
        co_return co_await engine::withTimeout(std::move(switching), engine::TimeSpan::fromSeconds(30),
                                               engine::ClockKind::Focused);
    } catch (...) {
        // A story may have hidden the farm for the change.
        if (auto* curtain = AM::Scene<VistasUIController>()) curtain->DisableOpeningScreen();
        if (auto* popups = AM::Find<IPopupManager>()) {
            const MessagePopupInData message{
                .MessageText =
                    Localized("message.popup.poor_connection",
                              "Loading failed due to poor Internet connection. Please try again later."),
                .HeaderText = Localized("message.popup.loading_error", "Loading Error"),
                .ButtonText = Localized("message.popup.try_again", "Try again")};
            // The popup may stay open longer than the controller lives, so self is tested. The
            // retry passes through SwitchFarmsAsync again and can therefore bring up this popup
            // again.
            const auto tryAgain = [self, farmId](auto*, bool cancelled, const auto&, const auto&) {
                if (self && !cancelled) self->SwitchFarmsAsync(farmId).forget();
            };
            popups->Show(PopupID::message, message,
                         {.Name = "message", .TriggerPlace = "VistasSwitch::SwitchFarms"},
                         {.CloseCompleted = tryAgain});
        }
        // The popup doesn't replace the error: whoever awaits the farm still has to learn that
        // there is none.
        throw;
    }
}

namespace {

// What its stories say. What ships with the game is there at once, so nobody waits for newer texts.
void FetchTextsOf(const std::string& farmId) {
    if (auto* texts = AM::Find<Tillwick::LocalizationFeature>())
        texts->UpdateVistasLocalizationProviderAsync(farmId).forget();
}

// Updates bring new places to a farm. Whoever had restored all of it has work there again, unless he has gone on to the next
// farm: on a completed one, they count as restored.
void ReopenIfGrown(const Tillwick::FarmData_SO& farm, const std::vector<Tillwick::FarmData_SO*>& farms) {
    const std::string& id = farm._farmStringType;
    // If a farm of 30 tasks grows to 36, a player with 30 done falls below the count and goes on
    // to the checks below; with 36 done nothing changes.
    if (TasksUtility::GetCompletedTasksCountForFarm(id, nullptr) >= farm._tasksCount) return;
    auto& player = AM::Get<Player>();
    const auto& visited = player.Info().visitedFarms;
    // The search starts at this farm's place in the order, so visits to earlier farms don't count
    // as having gone on.
    const auto later = std::ranges::find(farms, &farm);
    const bool hasGoneOn = std::any_of(later, farms.end(), [&](const auto* other) {
        return other != &farm && std::ranges::find(visited, other->_farmStringType) != visited.end();
    });
    // The save is marked as changed just when an entry was really removed.
    if (!hasGoneOn && std::erase(player.Info().farms, id) > 0) player.SetChanged();
}

}  // namespace

// Takes the room along, which also resets _isInRoom, so that the next farm set in _farmGo is the
// active one. The list of locations is emptied before the node is destroyed, so that
// ContentController doesn't go on offering locations of a farm that is gone.
void VistasSwitchController::ReleaseFarm() {
    ReleaseRoom();
    AM::Scene<ContentController>()->SetLocations({});
    if (_farmGo) _farmGo->destroy();
    _farmGo = {};
}

// Performs one change of farms from start to end: it waits for the change before it, updates the
// player's state, gets the farm, hands its locations and camera settings on and then announces it.
// Errors from loading pass through to TellFailure.
VistasSwitchController::Switching VistasSwitchController::Switch(engine::Ref<VistasSwitchController> self,
                                                                 std::string farmId,
                                                                 std::optional<Switching> before) {
    while (self && before && !before->isDone()) co_await engine::nextFrame();
    if (!self) co_return nullptr;
    // The farm is already there, so neither the save nor the scene needs a change, and just the
    // camera moves.
    if (FarmController* present = ActiveFarm(); present && present->FarmType() == farmId) {
        present->RollCameraToLastLocation();
        co_return present;
    }
    auto& player = AM::Get<Player>();
    AM::Scene<ContentController>()->ReadMissingFarms();
    const auto farms = AM::Scene<ContentController>()->Farms()->Farms();
    // An id that isn't in the list is not recorded as visited, since FarmToBeginWith derives the
    // player's latest farm from these visits.
    if (std::ranges::find(farms, farmId, &Tillwick::FarmData_SO::_farmStringType) != farms.end()) {
        player.MarkFarmVisited(farmId);
    }
    // Set before the farm is loaded, so the player's current farm stays the new one even if
    // GetFarm throws.
    player.SetCurrentFarm(farmId);
    player.SetLastFarmVisitDate(farmId);
    // The visit recorded above doesn't disturb this check, which leaves out the farm itself and
    // looks at later ones.
    if (const auto* data = self->FindFarm(farmId)) ReopenIfGrown(*data, farms);
    FetchTextsOf(farmId);
    const Tillwick::FarmLoadResultPtr result = co_await GetFarm(self, farmId);
    // GetFarm gives null when the controller goes away during its wait, so self has to be tested
    // before the result is used.
    if (!self) co_return nullptr;
    self->_farmGo = result->FarmGo();
    // Set before Initialize, so that code running there can already find the new locations through
    // ContentController.
    AM::Scene<ContentController>()->SetLocations(result->Locations());
    FarmController* farm = result->Farm();
    farm->Initialize(result, true);
    if (auto* camera = AM::Scene<PinchZoom>()) {
        camera->SetCameraSettings(farm->CameraSettings());
        if (!IsStoryTold()) camera->SetIsPinchOn(true);
    }
    Messaging::Messenger::Send(Tillwick::FarmOpenedMessage(farmId));
    auto* rest = self->node().get<LoadMissingContentController>();
    // A farm with missing parts is opened all the same, and the rest is fetched in a popup;
    // LoadRoom, in contrast, treats an incomplete room as an error. The curtain is lifted first so
    // that it doesn't cover that popup.
    if (result->IsIncomplete() && rest) {
        if (auto* curtain = AM::Scene<VistasUIController>()) curtain->DisableOpeningScreen();
        rest->PrepareFarmInPopup("VistasSwitch::SwitchFarms");
    }
    co_return farm;
}

engine::Task<Tillwick::FarmLoadResultPtr> VistasSwitchController::GetFarm(
    engine::Ref<VistasSwitchController> self, std::string farmId) {
    // Without a ready copy of this very farm, the old one is released first and the new one is
    // loaded under the cover. With a ready copy, the old farm stays visible until the effect hides
    // the swap.
    if (!self->_nextFarmLoadResult || self->_nextFarmLoadResult->FarmId() != farmId) {
        self->ReleaseFarm();
        // Ends a preload that may still run and empties the member, which allows
        // PreloadNextFarmContent to start again for a later farm.
        if (const auto preload = std::exchange(self->_preloadNextFarmCts, std::nullopt)) preload->cancel();
        // Both objects live until the load has ended, by result or by error, and then undo what
        // they did.
        const LoadingCover cover;
        const DarkCamera dark;
        auto& loader = *AM::Scene<Tillwick::IFarmLoader>();
        while (loader.IsBusy()) co_await engine::nextFrame();
        co_return co_await loader.LoadAndInstantiateFarmAsync(farmId, &LoadingCover::Report, {});
    }
    engine::instantiate(*self->_switchToNextFarmEffect, self->farmsRoot.get());
    const auto untilAllIsHidden = engine::TimeSpan::fromMilliseconds(1700);
    co_await engine::delay(untilAllIsHidden);
    if (!self) co_return nullptr;
    // The old farm goes away after the wait, when the effect covers it; released earlier, it would
    // vanish before the player's eyes.
    self->ReleaseFarm();
    // Taken out of the member, so that the farm now in use isn't mistaken for one prepared for the
    // next change.
    const auto result = std::exchange(self->_nextFarmLoadResult, nullptr);
    result->FarmGo()->setParent(self->farmsRoot.get(), false);
    for (LocationBehaviour* location : result->Locations()) {
        // This farm was built some time ago and the player may have completed tasks since. The
        // states are reset first, and the fade is then worked out from the present progress.
        location->ResetAllStatesUnsafe();
        location->UpdateLocationFadeDueToProgression();
    }
    co_return result;
}

// Seasonal rooms

std::optional<std::string> VistasSwitchController::SeasonalRoomFarmType() const {
    const FarmController* room = SeasonalRoom();
    return room ? std::optional(room->FarmType()) : std::nullopt;
}

void VistasSwitchController::ReleaseRoom() {
    // Without a room there is nothing to do, so callers needn't check before the call.
    if (!_roomGo) return;
    _roomGo->destroy();
    _roomGo = {};
    // Goes together with the room; left true, it would make ActiveFarm look for a room that is
    // gone, although a farm is loaded.
    _isInRoom = false;
    if (auto* audio = AM::Find<Sound::IAudioController>()) audio->ReleaseSeasonalMusic();
}

// Switches between a farm and a room that are both loaded, without loading either. _isInRoom is
// set first because ActiveFarm below depends on it.
void VistasSwitchController::ShowLoaded(bool isRoom) {
    _isInRoom = isRoom;
    if (_farmGo) _farmGo->setActive(!isRoom);
    if (_roomGo) _roomGo->setActive(isRoom);
    FarmController* farm = ActiveFarm();
    if (!farm || !farm->LoadResult()) return;
    // EnterRoom makes the room the player's current farm, so the way back has to set the farm
    // again, along with its locations and camera.
    AM::Get<Player>().SetCurrentFarm(farm->FarmType());
    FetchTextsOf(farm->FarmType());
    AM::Scene<ContentController>()->SetLocations(farm->LoadResult()->Locations());
    if (auto* camera = AM::Scene<PinchZoom>()) camera->SetCameraSettings(farm->CameraSettings());
    farm->RollCameraToLastLocation();
}

void VistasSwitchController::RunTaskOnReturn(TaskInfoPtr task, bool isPaidByVideo) {
    // Drops a task that is still waiting from an earlier call, so that just the latest one runs on
    // return.
    _return.end();
    AM::Get<IGameManager>().GameModSwitched.subscribe(
        _return, [this, task, isPaidByVideo](GameMode, GameMode mode) {
            FarmController* farm = MainFarm();
            // The first change of mode uses up the request, whatever it leads to. If it doesn't
            // lead to the farm, or no farm is loaded, the task isn't run.
            if (mode == GameMode::Vistas && farm) {
                if (auto* hud = AM::Scene<UIVistasHUD>()) hud->HideSequence();
                if (isPaidByVideo) {
                    farm->UserSelectedCompleteTaskForWatchingVideo(task.get(), "game_mode");
                } else {
                    farm->UserSelectedCompleteTaskInExchangeForShovels(task.get(), "game_mode");
                }
            }
            _return.end();  // ends this function's life, too
        });
}

void VistasSwitchController::GoToSeasonalRoom(const std::string& farmId, bool returnsToMap) {
    auto& player = AM::Get<Player>();
    // A room in which the player has no tasks yet gets its tutorial marked as watched before the
    // move; an empty id is left out.
    if (!farmId.empty() && !player.DidUserWatchTutorial(farmId) && !player.HasAnyTasks(farmId))
        player.SetTutorialWatched(farmId, true);
    AM::Get<IGameManager>().MoveToSeasonalRoom(
        farmId, returnsToMap, {{"trigger", std::string("icon_button")}, {"seasonal_name", farmId}});
}

engine::Task<FarmController*> VistasSwitchController::EnterSeasonalRoom(std::string farmId) {
    auto* farms = AM::Scene<VistasSwitchController>();
    // This method is no coroutine itself, so the error is thrown at the call and not when the task
    // is awaited.
    if (!farms) throw engine::Error::invalidOperation("There is no farm to come from.");
    LeaveFarm();
    farms->node().setActive(true);
    return EnterRoom(farms, std::move(farmId));
}

// Shows a room, loading it if another or none is there. It first lets a running change of farms
// finish, because that change may release the room. A failed load is logged and told in a popup,
// and the result is then null rather than an error.
engine::Task<FarmController*> VistasSwitchController::EnterRoom(engine::Ref<VistasSwitchController> self,
                                                                std::string farmId) {
    while (self && self->_switching && !self->_switching->isDone()) co_await engine::nextFrame();
    if (!self) co_return nullptr;
    // The room is still loaded from an earlier visit, so it is just shown again, and listeners of
    // SeasonalLoaded are told as after a load.
    if (const FarmController* room = self->SeasonalRoom(); room && room->FarmType() == farmId) {
        self->ShowLoaded(true);
        self->SeasonalLoaded.raise();
        ActiveFarm()->ReturnToPlayVistas();
        co_return ActiveFarm();
    }
    self->ReleaseRoom();
    auto& player = AM::Get<Player>();
    player.SetCurrentFarm(farmId);
    player.SetLastFarmVisitDate(farmId);
    FetchTextsOf(farmId);
    // The farm is hidden and not released, so that Enter can bring it back without loading.
    if (self->_farmGo) self->_farmGo->setActive(false);
    Tillwick::FarmLoadResultPtr result;
    try {
        // An error leaves result empty, and the player is told further below, once it is clear
        // that the room is still wanted.
        result = co_await LoadRoom(farmId);
    } catch (...) {
        engine::logException(engine::Error::current(), "The seasonal room " + farmId + " can't be shown");
    }
    if (!self) co_return nullptr;
    const auto* game = AM::Find<IGameManager>();
    // The player may have moved on to another mode during the load. The room is then destroyed
    // instead of appearing there, and a failed load brings no popup.
    if (game && game->CurrentGameMode() != GameMode::SeasonRoom) {
        if (result) result->FarmGo()->destroy();
        co_return nullptr;
    }
    if (!result) {
        if (auto* popups = AM::Find<IPopupManager>()) {
            popups->ShowMessagePopup(
                Localized("message.popup.loading_error", "Loading Error"),
                Localized("message.popup.seasonal_room_load_err",
                          "Seasonal room download incomplete. Please check your internet "
                          "connection"));
        }
        co_return nullptr;
    }
    self->_roomGo = result->FarmGo();
    self->_isInRoom = true;
    AM::Scene<ContentController>()->SetLocations(result->Locations());
    FarmController* room = result->Farm();
    room->Initialize(result, true);
    co_await LoadMusicOf(result->FarmData());
    // While the music loads, a change of farms may release the room. The pointer room would then
    // refer to a destroyed farm, so _roomGo is tested before it is used again.
    if (!self || !self->_roomGo) co_return nullptr;
    if (auto* camera = AM::Scene<PinchZoom>()) {
        camera->SetCameraSettings(room->CameraSettings());
        room->RollCameraToLastLocation();
        if (!IsStoryTold()) camera->SetIsPinchOn(true);
    }
    // Raised after the music and the camera are in place, so listeners find the room ready.
    self->SeasonalLoaded.raise();
    Messaging::Messenger::Send(Tillwick::FarmOpenedMessage(farmId));
    co_return room;
}

// All of it, or an error.
engine::Task<Tillwick::FarmLoadResultPtr> VistasSwitchController::LoadRoom(std::string farmId) {
    const LoadingCover cover;
    const DarkCamera dark;
    auto& loader = *AM::Scene<Tillwick::IFarmLoader>();
    while (loader.IsBusy()) co_await engine::nextFrame();
    const auto loading = loader.LoadAndInstantiateFarmAsync(farmId, &LoadingCover::Report, {});
    // Holds the error until the cleanup below is arranged, so that a timeout, a loading error and
    // an incomplete room leave by the same way.
    std::optional<engine::Error> failure;
    try {
        const auto result = co_await engine::withTimeout(loading, engine::TimeSpan::fromSeconds(30),
                                                         engine::ClockKind::Focused);
        if (!result->IsIncomplete()) co_return result;
        failure = engine::Error::invalidOperation("Seasonal view load result is incomplete");
    } catch (...) {
        failure = engine::Error::current();
    }
    // Also what arrives too late.
    loading.whenDone([loading] {
        // A load that failed has no result to read, so isOk comes first. An incomplete room has
        // already arrived and is destroyed as well.
        if (loading.isOk() && loading.result()->FarmGo()) loading.result()->FarmGo()->destroy();
    });
    throw *failure;
}

// Missing music doesn't keep a room closed: errors are logged and the room opens without it. Both
// pieces share one try block, so if the first fails, the second isn't loaded.
engine::Task<void> VistasSwitchController::LoadMusicOf(const Tillwick::FarmData_SO* room) {
    auto* audio = AM::Find<Sound::IAudioController>();
    if (!audio) co_return;
    try {
        co_await audio->LoadMusicFromAssetAsync(room->_vistasMusic, Sound::AudioIndex::seasonal_lobby_music);
        co_await audio->LoadMusicFromAssetAsync(room->_levelMusic,
                                                Sound::AudioIndex::seasonal_wordgame_music);
    } catch (...) {
        engine::logException(engine::Error::current(), "Music of " + room->_farmStringType);
    }
}

// The next farm ahead of time

void VistasSwitchController::PreloadNextFarmContent(const std::string& farmId) {
    // The member stays set after the preload has ended or timed out, so repeated calls near the
    // end of a farm don't start it again until GetFarm clears it.
    if (_preloadNextFarmCts) return;
    _preloadNextFarmCts.emplace();
    _preloadNextFarmCts->cancelAfter(engine::TimeSpan::fromSeconds(30), engine::ClockKind::Focused);
    AM::Scene<Tillwick::IFarmLoader>()->PreloadFarm(farmId, _preloadNextFarmCts->token());
}

bool VistasSwitchController::OpensNextFarmWithoutWaiting() const {
    return IsPlayerIn(Tillwick::GetPreInstantiateNextFarmSegments);
}

void VistasSwitchController::PreInstantiateFarm(const std::string& farmId) {
    const FarmController* active = ActiveFarm();
    if (!OpensNextFarmWithoutWaiting()) return;
    if (active && active->FarmType() == farmId) return;
    // Catches a copy that is already finished. If two runs overlap, PreInstantiate replaces the
    // earlier copy with the later one.
    if (_nextFarmLoadResult && _nextFarmLoadResult->FarmId() == farmId) return;
    PreInstantiate(this, farmId).forget();
}

// Builds a farm ahead of time under _nextFarmRoot, apart from the one in use. A failure is just
// logged and reported, since GetFarm loads the farm in the usual way when no copy is ready.
engine::Task<void> VistasSwitchController::PreInstantiate(engine::Ref<VistasSwitchController> self,
                                                          std::string farmId) {
    SmoothTransition("attempt", farmId).Send();
    bool isReady = false;
    try {
        auto result = co_await AM::Scene<Tillwick::IFarmLoader>()->LoadAndInstantiateFarmAsync(
            farmId, {}, {}, self->_nextFarmRoot.get());
        if (!self) co_return;
        // A copy left from an earlier run would stay in the scene without an owner, so it is
        // destroyed before its place is taken.
        if (self->_nextFarmLoadResult) self->_nextFarmLoadResult->FarmGo()->destroy();
        self->_nextFarmLoadResult = std::move(result);
        isReady = true;
    } catch (...) {
        engine::logError("[SmoothFarmLoad] farm pre-instantiate " + farmId +
                         " failed: " + engine::Error::current().message());
    }
    // Sent for success and failure alike, with the outcome in "result".
    SmoothTransition("loaded", farmId).AddParameter("result", isReady).Send();
}

// To the levels

void VistasSwitchController::PlayGame(bool) {
    // The player is told when the next level isn't there.
    auto* levels = AM::Find<Tillwick::Presentation::IWordGameLevelController>();
    if (levels && !levels->CheckNextLevel()) return;
    const auto* lives = AM::Find<Tillwick::Presentation::ILivesManagerLogic>();
    // Without lives the player gets the popup, and neither the play message nor the change to a
    // level follows.
    if (lives && !lives->canPlay()) {
        if (auto* popups = AM::Find<IPopupManager>()) {
            popups->Show(
                PopupID::out_of_lives,
                Tillwick::Presentation::OutOfLivesPopupInData{Tillwick::Presentation::ScreenSource::Lobby},
                {.Name = "out_of_lives", .TriggerPlace = "VistasSwitch::PlayGame"});
        }
        return;
    }
    Messaging::Messenger::Send(Tillwick::PlayButtonMessage());
    const auto* game = AM::Find<IGameManager>();
    // A second tap during the change would start another transition. The play message above has
    // already been sent by then.
    if (_switchToWordGameInProgress || (game && game->IsLevelOnItsWay())) return;
    if (auto* session = AM::Find<Tillwick::IGameSession>()) session->SetGameFunnelID(engine::newId32());
    if (auto* boosters = AM::Find<Tillwick::Presentation::IPreGameBoosterController>())
        boosters->ActivateUnlimitedPregameBoosters();
    SwitchToWordGame(this).forget();
}

engine::Task<void> VistasSwitchController::SwitchToWordGame(engine::Ref<VistasSwitchController> self) {
    auto* game = AM::Find<IGameManager>();
    if (!game) co_return;
    // Blocks further taps in PlayGame and is also what IsFirstLevelNext reads while the background
    // loads.
    self->_switchToWordGameInProgress = true;
    try {
        co_await (game->IsSagaActive() ? game->PreloadSagaBackgroundAsync() : game->ChangeBackgroundsAsync());
    } catch (...) {
        if (!AM::Services()) co_return;  // the game has ended
        // The level can be played in front of another picture.
        engine::logException(engine::Error::current(), "Background of the next level");
    }
    // The controller may have gone during the load, and then the mode isn't changed. Otherwise the
    // flag is cleared before the transition, so that PlayGame works again after the return.
    if (!self) co_return;
    self->_switchToWordGameInProgress = false;
    game->GameModeTransition(GameMode::Word);
}

// Farms in their order

Tillwick::FarmData_SO* VistasSwitchController::FindFarm(const std::string& farmId) const {
    const auto* content = AM::Scene<ContentController>();
    return content && content->Farms() ? content->Farms()->Find(farmId) : nullptr;
}

bool VistasSwitchController::IsNextFarmAvailableInConfig(const std::string& farmId) const {
    const auto* open = AM::Find<IVistasContentAvailability>();
    const auto* content = AM::Scene<ContentController>();
    if (!content || !content->Farms()) return false;
    const auto farms = content->Farms()->CombinedData();
    const auto indexOf = [&](const std::string& id) {
        const auto found = std::ranges::find(farms, id, &Tillwick::FarmData_SO::_farmStringType);
        // An unknown id counts as the first farm. If that is the farm named by the config, last is
        // 0 and no farm has a next one.
        return found == farms.end() ? 0 : found - farms.begin();
    };
    // The config names the last open farm; without a config the whole list is open. With five
    // farms and the config at index 3, the farm at index 2 has a next one and the farm at index 3
    // has none; without the config, index 3 has one too.
    const auto last =
        open ? indexOf(open->ContentState().FarmId) : static_cast<std::ptrdiff_t>(farms.size()) - 1;
    return indexOf(farmId) < last;
}

void VistasSwitchController::RefreshFarmName() {
    if (FarmController* farm = ActiveFarm()) farm->UpdateFarmNameText(false);
}

std::optional<std::string> VistasSwitchController::GetNextFarmName() const {
    const std::string current = AM::Get<Player>().CurrentFarm();
    if (!IsNextFarmAvailableInConfig(current)) return std::nullopt;
    const auto farms = AM::Scene<ContentController>()->Farms()->Farms();
    const auto found = std::ranges::find(farms, current, &Tillwick::FarmData_SO::_farmStringType);
    // Tested again although the config allows a next farm, because that check uses CombinedData
    // and this list may lack the current farm or end with it.
    if (found == farms.end() || found + 1 == farms.end()) return std::nullopt;
    return (*(found + 1))->_farmStringType;
}

bool VistasSwitchController::CheckFarmReady(const std::string& condition) const {
    // An empty condition asks for nothing and is met.
    if (condition.empty()) return true;
    const auto* data = FindFarm(condition);
    return data && data->IsFarmDeveloped && AM::Get<Player>().DidFarmMarkedCompleted(condition) &&
           IsNextFarmAvailableInConfig(condition);
}

// Gives a share of completed tasks, such as 9 of 36 as 0.25. For the active farm this is no plain
// read: TrackProgress may mark the farm as completed and start the tutorial.
float VistasSwitchController::FarmTasksProgress(const std::string& farmId) const {
    if (FarmController* active = ActiveFarm(); active && active->FarmType() == farmId) {
        bool startTutorial = false;
        return active->TrackProgress(startTutorial);
    }
    // Places that a completed farm got since count as restored.
    if (AM::Get<Player>().DidFarmMarkedCompleted(farmId)) return 1;
    const auto* data = FindFarm(farmId);
    if (!data || data->_tasksCount == 0) return 0;
    return static_cast<float>(TasksUtility::GetCompletedTasksCountForFarm(farmId, nullptr)) /
           static_cast<float>(data->_tasksCount);
}

void VistasSwitchController::IsFarmCompleteStory(const std::string& farmId) {
    FarmController* active = ActiveFarm();
    const auto* data = FindFarm(farmId);
    // A farm without tasks is left out, because 0 of 0 would otherwise count as complete.
    if (!active || !data || data->_tasksCount < 1) return;
    if (TasksUtility::GetCompletedTasksCountForFarm(farmId, &active->TaskGroupsC()) >= data->_tasksCount) {
        TasksUtility::MarkFarmAsCompleted(farmId);
    }
}

// Starts the tutorial that opens the next farm and returns true just when it did. TrackProgress
// may call it many times for a completed farm, so a watched tutorial or a told story ends it
// early.
bool VistasSwitchController::FarmCompleteHandler(const std::string& farmId) {
    auto& player = AM::Get<Player>();
    const auto* data = FindFarm(farmId);
    auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    if (!data || !tutorials || !player.DidFarmMarkedCompleted(player.CurrentFarm()) ||
        player.DidUserWatchTutorial(data->OpenNewFarmTutorial()) || IsStoryTold()) {
        return false;
    }
    // It counts as told at its end: whoever closes the game before stays here and hears it again.
    tutorials->RunWelcome(data->OpenNewFarmTutorial(), [tutorial = data->OpenNewFarmTutorial()] {
        // The player is looked up again because this runs at the tutorial's end, possibly long
        // after the method has returned.
        if (auto* player = AM::Find<Player>()) player->SetTutorialWatched(tutorial, true);
    });
    return true;
}

std::optional<std::int64_t> VistasSwitchController::ShovelsNeed() const {
    const FarmController* farm = ActiveFarm();
    // An empty result means that no farm is loaded, which a caller can tell apart from a need of 0
    // shovels.
    return farm ? std::optional(farm->ShovelsNeed()) : std::nullopt;
}

bool VistasSwitchController::CanPayForTask() const {
    FarmController* farm = ActiveFarm();
    const auto& player = AM::Get<Player>();
    const auto open =
        farm ? player.GetAvailableTaskStatuses(1, farm->FarmType()) : Tillwick::TaskStatusList();
    // Without a farm the list is empty, so this line also protects the use of farm below.
    if (open.empty()) return false;
    const std::vector<TaskInfo*> tasks = farm->GetTaskInfos(open);
    // Just the first open task is compared: if it costs 3 shovels, 3 are enough and 2 are not.
    return !tasks.empty() && player.Shovels() >= TasksUtility::ShovelCost(tasks.front());
}

}  // namespace Kestrova::Vistas
