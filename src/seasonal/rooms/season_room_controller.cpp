/*
 * Leads the player through the tasks of a seasonal room, from the first one to the reward and the
 * way home. The farm controller reports finished and newly found tasks; SetupNextTask picks the
 * one to offer, looks whether the room is done and fills the hint, and RunNextTask hands the task
 * back to the farm. Tasks of another location wait in _tasksElsewhere until the player goes there.
 * Nothing moves before InitSeasonRoomTasks has set _isSetUp. From then on update() looks twice a
 * second for late tasks and a reward still to be shown, and places buttons and hint in each frame.
 */
#include "seasonal/rooms/season_room_controller.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/ui/canvas.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "player/api/payout.h"
#include "seasonal/rooms/seasonal_room_buttons.h"
#include "seasonal/rooms/seasonal_room_tasks.h"
#include "seasonal/rooms/tasks_buttons_popup.h"
#include "story/api/tutorials.h"
#include "ui/api/actions.h"
#include "ui/api/localization.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/task_list.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Event;
using Tillwick::GameMode;
using Tillwick::IsOnFarm;
using Tillwick::IsStoryTold;
using Tillwick::PlacementCollection;
using Tillwick::Player;
namespace Rooms = Tillwick::Presentation;

namespace {

Tracking::FunnelPtr FunnelFrom(const char* source) {
    auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = source;
    return funnel;
}
Tracking::FunnelPtr RewardFunnel() {
    return FunnelFrom("SeasonalRoomFinished::AwardSkuReward");
}

// As soon as the player sees his farm again, he learns how it goes on there.
engine::Task<void> OfferTasksOfFarm() {
    // Holds nothing of the controller, which may be gone by the time the farm is seen.
    constexpr double untilHeHasLookedAround = 1;
    // True while the game is already on the farm but its node isn't active yet. If the player goes
    // somewhere else instead, IsOnFarm turns false and the waiting ends too.
    const auto isOnTheWay = [] {
        const auto* farm = VistasSwitchController::ActiveFarm();
        return IsOnFarm() && !(farm && farm->node().isActive());
    };
    while (isOnTheWay()) co_await engine::nextFrame();
    co_await engine::delay(engine::TimeSpan::fromSeconds(untilHeHasLookedAround));
    ChooseTaskInData data;
    // Looked up after the waiting, because by now something else may be on the screen. In that
    // case the offer is dropped, not put off.
    auto* placements = AM::Find<PlacementCollection>();
    if (placements && !placements->IsBusy() && ChooseTaskAction::IsTaskAvailable(data.ShowShovels))
        placements->Invoke(std::make_shared<ChooseTaskAction>(
            data, nullptr, FunnelFrom("SeasonalRoomFinished::MoveBackToFarm")));
}

}  // namespace

ENGINE_DESCRIBE(SeasonRoomController) {
    OPTIONAL(_hintTaskButtonGO);
    OPTIONAL(_hintTaskButton);
    OPTIONAL(_nextLocationButton);
    OPTIONAL(_switchToPreviousLocationButton);
    OPTIONAL(_switchToNextLocationButton);
    OPTIONAL(_hintTaskIconView);
    FIELD(_shovels);
    OPTIONAL(_hintTaskLocationsHolder);
    FIELD(_locationsCameraSettings);
}

void SeasonRoomController::created() {
    // Registered under the interface and under the class, so that either can be asked for.
    AM::Register<Tillwick::ISeasonRoomController>(*this);
    AM::Register<SeasonRoomController>(*this);
    _farm = node().get<FarmController>();
    // The group of the last task tells where the player left off. On a first visit it stays empty,
    // and OnNewTaskFound then takes the first location that comes.
    if (const auto last = AM::Get<Player>().LastTaskStatusForFarm(_farm->FarmType()))
        _groupName = last->group;
    _farm->TaskCompletedEvent.subscribe(life(), [this](TaskInfo*) { OnTaskCompleted(); });
    _farm->NewTaskFoundEvent.subscribe(life(), [this](const auto& next) { OnNewTaskFound(next); });
    // If the event comes again, the room isn't set up a second time.
    AM::Scene<VistasSwitchController>()->SeasonalLoaded.subscribe(life(), [this] {
        if (!_isSetUp) InitSeasonRoomTasks();
    });
    // These buttons are optional in the scene, so a missing one is passed over.
    const auto onClick = [this](const engine::Ref<engine::Button>& button, std::function<void()> run) {
        if (button) button->onClick.subscribe(life(), std::move(run));
    };
    onClick(_hintTaskButton, [this] { RunNextTask(); });
    onClick(_nextLocationButton, [this] { GoToNextLocation(); });
    // The two switches go between the first location and the one in work. They only change what is
    // seen, not where the tasks are.
    onClick(_switchToPreviousLocationButton, [this] { LookAtLocation(0); });
    onClick(_switchToNextLocationButton, [this] { LookAtLocation(CurrentLocation()); });
}

// Runs each time the room is switched on, so the count of tasks starts anew and the handler is
// bound to whileEnabled(). The way back stays hidden until TryShowReward shows it.
void SeasonRoomController::enabled() {
    _localCompletedTasksCounter = 0;
    if (auto* button = AM::Scene<Rooms::SeasonalRoomTaskButtonController>())
        button->TaskShovelsButtonClick().subscribe(whileEnabled(), [this] { RunNextTask(); });
    if (auto* back = AM::Scene<Rooms::SeasonalRoomReturnButton>()) back->SetActive(false);
    if (auto* hud = AM::Scene<UIVistasHUD>()) hud->ShowHUD();
}

void SeasonRoomController::disabled() {
    // ShowButtons may have hidden the play button, which isn't part of this room, so it is given
    // back on leaving.
    ShowPlayButton(true);
}

bool SeasonRoomController::IsSeasonalView() const {
    const auto* farm = AM::Scene<VistasSwitchController>()->MainFarm();
    const auto* content = AM::Scene<ContentController>();
    const auto* data =
        farm && content && content->Farms() ? content->Farms()->Find(farm->FarmType()) : nullptr;
    // True only if the data of the main farm is known and none of its locations names this room as
    // its seasonal view. Without the data the answer is false.
    return data && std::ranges::none_of(data->_locationsDataList, [&](const auto& location) {
               return location && location->_seasonalViewName == _farm->FarmType();
           });
}

const Tillwick::SeasonalRoom* SeasonRoomController::Record() const {
    const auto* rooms = AM::Find<Tillwick::ISeasonalRoomsFeature>();
    return rooms ? rooms->GetSeasonalRoomItemByFarmId(_farm->FarmType()) : nullptr;
}

// A story is told, something is being restored, or the player leaves.
bool SeasonRoomController::IsBusy() const {
    const auto* game = AM::Find<Tillwick::IGameManager>();
    return (game && game->IsLeaving()) || _farm->IsScriptRunning() || IsStoryTold();
}

// Locations -----------------------------------------------------------------------------------------------------------

std::size_t SeasonRoomController::CurrentLocation() const {
    const auto& locations = AM::Scene<ContentController>()->LocationsBehavioursList();
    const auto found = std::ranges::find_if(
        locations, [&](const auto& location) { return location && location->Id() == _groupName; });
    // An empty or unknown group counts as the first location.
    return found == locations.end() ? 0 : static_cast<std::size_t>(found - locations.begin());
}

void SeasonRoomController::LookAtLocation(std::size_t index) {
    // Kept even if there is no camera to move: ShowButtons and FillHint compare it with
    // CurrentLocation() to know whether the player looks at the place of his tasks.
    _shownLocation = index;
    const auto& locations = AM::Scene<ContentController>()->LocationsBehavioursList();
    // Only the location at the index stays active. An index beyond the list switches all of them
    // off.
    for (std::size_t i = 0; i < locations.size(); ++i) {
        if (locations[i]) locations[i]->node().setActive(i == index);
    }
    auto* camera = AM::Scene<PinchZoom>();
    // Without settings for this location the camera stays as it is.
    if (!camera || index >= _locationsCameraSettings.size() || !_locationsCameraSettings[index]) return;
    camera->SetCameraSettings(_locationsCameraSettings[index].get());
    CameraLocationObjectSettings place;
    // Locations and camera settings are separate lists and may differ in length, so the index is
    // checked against each.
    if (index < locations.size() && locations[index] &&
        _farm->TryGetCameraObject(locations[index]->Id(), place))
        camera->SetCameraLocation(place);
}

void SeasonRoomController::GoToNextLocation() {
    if (!_tasksElsewhere || IsBusy()) return;
    // Taken and cleared in one step. As long as _tasksElsewhere is set, RunNextTask does nothing
    // and the button to the next location is shown.
    const TasksUtility::NextTasks next = *std::exchange(_tasksElsewhere, std::nullopt);
    // Has to come before InitSeasonRoomTasks, which finds the location to show by this name.
    _groupName = next.location;
    _farm->CheckTutorialAndAddTasksForSeasonalRoom(next);
    InitSeasonRoomTasks();
}

// Tasks ---------------------------------------------------------------------------------------------------------------

void SeasonRoomController::InitSeasonRoomTasks() {
    _isSetUp = true;
    LookAtLocation(CurrentLocation());
    SetupNextTask(true);
}

void SeasonRoomController::OnNewTaskFound(const TasksUtility::NextTasks& next) {
    // While the player works in one location, tasks of another are put aside and not added to the
    // farm. He gets them in GoToNextLocation, so the view doesn't jump away from under him.
    if (!_groupName.empty() && next.location != _groupName) {
        _tasksElsewhere = next;
        return;
    }
    _groupName = next.location;
    _farm->AddTaskInternalForSeasonalRoom(next.tasks);
}

void SeasonRoomController::OnTaskCompleted() {
    Event("seasonal_task_ended").AddParameter("seasonal_name", _farm->FarmType()).Send();
    if (auto* placements = AM::Find<PlacementCollection>()) {
        (*placements)["SeasonalTaskCompleted"];
        placements->Invoke("SeasonalTaskCompleted");
    }
    // False, because a task was really finished: it is counted, and the next one may be offered in
    // a popup.
    SetupNextTask(false);
}

// Finds the next task and brings the room up to date. With isInitial it stops after the hint, so
// entering the room or finding a late task neither counts as finished work nor opens a popup.
void SeasonRoomController::SetupNextTask(bool isInitial) {
    auto& player = AM::Get<Player>();
    const std::string& farm = _farm->FarmType();
    for (const auto& status : player.GetNotCollectedTaskStatuses(farm)) {
        // The player is still to be asked for its look.
        if (!player.VistasState().contains(status->task)) continue;
        status->isCollected = true;
        player.SetChanged();
    }
    // Only the first open task is wanted; the room offers one at a time.
    const auto open = player.GetAvailableTaskStatuses(farm, 1);
    const auto tasks = open.empty() ? std::vector<TaskInfo*>() : _farm->GetTaskInfos(open);
    _nextTaskToProceed = tasks.empty() ? nullptr : _farm->TaskGroupsC().Share(tasks.front());
    // The order matters. CompleteRoomIfDone sets _roomJustGotCompleted, and TryShowReward, without
    // that flag, would let go of _rewardOnItsWay.
    CompleteRoomIfDone();
    TryShowReward();
    FillHint();
    if (isInitial) return;
    ++_localCompletedTasksCounter;
    auto* placements = AM::Find<PlacementCollection>();
    // No popup if the room is out of tasks, if they go on in another location or if the room has
    // no hints.
    if (!_nextTaskToProceed || _tasksElsewhere || !placements || !HasHints()) return;
    Rooms::SeasonalRoomTaskPopupInData data;
    // The popup may still be open when the room is gone, so the action holds a reference that it
    // can test.
    data.Action = [self = engine::Ref(this)] {
        if (self) self->RunNextTask();
    };
    data.Progress = Progress();
    placements->Invoke(
        std::make_shared<Rooms::SeasonalRoomTaskPopupAction>(nullptr, nullptr, std::move(data)));
}

void SeasonRoomController::RunNextTask() {
    // Tasks waiting elsewhere block this one until the player has gone to their location.
    if (!_nextTaskToProceed || _tasksElsewhere || IsBusy()) return;
    if (!HasHints()) return Rooms::TasksButtonsPopupAction::Open();
    // Once the farm has taken the task it is forgotten here, so a second tap can't start it again.
    // SetupNextTask finds the next one.
    if (_farm->UserSelectedCompleteTaskInExchangeForShovels(_nextTaskToProceed.get(), "seasonal"))
        _nextTaskToProceed = nullptr;
    // Called here already and not only from SetupNextTask, which waits for the task to be
    // completed.
    CompleteRoomIfDone();
}

Primitives::IntProgress SeasonRoomController::Progress() const {
    // Of a room within a location, the location's progress is shown.
    auto* farm = AM::Scene<VistasSwitchController>()->MainFarm();
    if (farm && AM::Get<Player>().Core().ActiveSeasonalInVistasId() == _farm->FarmType() && !IsSeasonalView())
        return farm->GetLocationProgress(farm->CurrentTaskGroupName(), true, true);
    return _farm->GetLocationProgress(_groupName, true, true);
}

// The end -------------------------------------------------------------------------------------------------------------

// As soon as the last task has been paid for: its story may be interrupted, the reward not.
void SeasonRoomController::CompleteRoomIfDone() {
    auto& player = AM::Get<Player>();
    const std::string farm = _farm->FarmType();
    const auto* data = _farm->LoadResult() ? _farm->LoadResult()->FarmData() : nullptr;
    // This is called after each task and more than once for the last. The mark on the farm keeps
    // the reward from being paid twice.
    if (!data || player.HasAvailableTasks(farm) || player.DidFarmMarkedCompleted(farm)) return;
    // For a room still in development the tasks at hand may be fewer than planned, so the number
    // in its data counts and the room isn't done too early.
    const int total =
        data->IsFarmDeveloped ? TasksUtility::GetTasksCountForFarm(_farm->TaskGroupsC()) : data->_tasksCount;
    // Without the test for zero, a room that has no tasks would pass as finished, since 0 isn't
    // less than 0. With 12 tasks, 11 completed ones end here.
    if (total == 0 || TasksUtility::GetCompletedTasksCountForFarm(farm, &_farm->TaskGroupsC()) < total)
        return;
    const Tillwick::SeasonalRoom* room = Record();
    // A room played after its time gives PostReward instead of Reward. Without a record the bundle
    // is empty, and the room still ends, just without a gift window.
    _reward = room ? (room->IsActive() ? room->Reward : room->PostReward).Filtered() : SkuBundle();
    // Who can't be paid now has a second chance when he comes again.
    if (Pay(player.UserInventory(), _reward, {"SeasonalRoom", "seasonal_room_end", RewardFunnel()}) ==
        Payout::Failed)
        return;
    _rewardOnItsWay = std::make_unique<Tillwick::RewardOnItsWay>(_reward);
    // Only after the payment. A failed one has returned above with the farm unmarked, so a later
    // call tries again.
    player.SetFarmCompleted(farm);
    if (player.Core().ActiveSeasonalInVistasId() == farm) player.Core().SetActiveSeasonalInVistas("");
    // Only a mark: the player may be in the middle of a story. TryShowReward picks it up, at the
    // latest from update() when nothing is in the way any more.
    _roomJustGotCompleted = true;
}

void SeasonRoomController::TryShowReward() {
    // The gift lies before him by now, and counts by itself.
    if (!_roomJustGotCompleted) _rewardOnItsWay.reset();
    // Whatever the last task has brought comes first.
    auto* placements = AM::Find<PlacementCollection>();
    // The mark stays set while something else is on the screen, so the next look in update() tries
    // again.
    if (!_roomJustGotCompleted || IsBusy() || (placements && placements->IsBusy())) return;
    // Cleared before the window opens, or the next look would open it a second time. That look
    // also finds the mark gone and lets go of _rewardOnItsWay.
    _roomJustGotCompleted = false;
    if (auto* back = AM::Scene<Rooms::SeasonalRoomReturnButton>()) back->SetActive(true);
    // The end of both ways, with and without a gift window. If the room is still there, the player
    // has two seconds to look at it; if not, only the offer of the farm is left to make.
    const auto goHome = [self = engine::Ref(this)] {
        constexpr double untilHeHasSeenIt = 2;
        if (self && self->isActive()) {
            self->delayedCall(untilHeHasSeenIt, [self] { self->MoveBackToFarm(); });
        } else {
            OfferTasksOfFarm().forget();  // he has gone already
        }
    };
    if (_reward.IsEmpty() || !placements) return goHome();
    // Can be used without a test: the mark is set only after CompleteRoomIfDone has found this
    // data.
    const auto* data = _farm->LoadResult()->FarmData();
    const std::string name = Localized(data->_farmStringType, data->_farmName);
    placements->InvokeImmediate(
        std::make_shared<Tillwick::SkuBundleRewardAction>(
            _reward, nullptr, RewardFunnel(),
            Tillwick::SkuBundleRewardAction::Options{
                .BodyText = engine::formatShown(
                    Localized("welcome_back_gift_popup.seasonal_complete", "{0} is finished!"), {name})}),
        [goHome](bool) { goHome(); });
}

void SeasonRoomController::MoveBackToFarm() {
    auto* game = AM::Find<Tillwick::IGameManager>();
    // The player may have left by himself during the delay, and then there is nothing to switch.
    // In a seasonal view he stays where he is.
    if (IsSeasonalView() || !game || game->CurrentGameMode() != GameMode::SeasonRoom) return;
    game->GameModeTransition(GameMode::Vistas, {.force = true, .inAppActions = false});
    // Nobody waits for the offer; it runs on by itself after this room has been left.
    OfferTasksOfFarm().forget();
}

// What is seen --------------------------------------------------------------------------------------------------------

void SeasonRoomController::FillHint() {
    if (!_nextTaskToProceed || !HasHints()) return;
    const int cost = TasksUtility::ShovelCost(_nextTaskToProceed.get());
    // One icon for each shovel of the price: a cost of 2 with three icons lights the first two. A
    // cost above their number lights them all.
    for (std::size_t i = 0; i < _shovels.size(); ++i) _shovels[i]->setActive(static_cast<int>(i) < cost);
    _hintTaskIconView->SetIcon(_nextTaskToProceed->icon);
    auto* place = _hintTaskLocationsHolder->GetHintTaskPosition(_nextTaskToProceed->name);
    if (!place) return engine::logError("No Hint Task Object Found on " + _nextTaskToProceed->name);
    // The camera moves only if the place asks for it and the player isn't looking at another
    // location.
    if (!place->MoveCameraToTask || _shownLocation != CurrentLocation()) return;
    constexpr double untilItMoves = 0.5;
    // The point is taken now, so it doesn't depend on the place or the task when the delay is
    // over. Whether something is going on is asked again then, as a story may have begun.
    delayedCall(untilItMoves, [this, point = place->node().position().xy()] {
        auto* camera = AM::Scene<PinchZoom>();
        if (camera && !IsBusy()) camera->RollCamera(point, _farm->CameraSettings()->ZoomMaxBound);
    });
}

// The hint hangs over the screen, and follows its place in the room.
void SeasonRoomController::PlaceHint() {
    if (!HasHints()) return;
    const auto* place = _nextTaskToProceed
                            ? _hintTaskLocationsHolder->GetHintTaskPosition(_nextTaskToProceed->name)
                            : nullptr;
    const auto* camera = engine::Camera::main();
    if (!place || !camera) return;
    const engine::Vec2 pixel = camera->worldToScreen(place->node().position()).xy();
    // From the room to pixels of the screen, and from there to the parent of the hint, because
    // setLocalPosition below counts from the parent.
    engine::Vec2 point = engine::Canvas::fromScreen(*_hintTaskButtonGO->parent(), pixel);
    // The buttons at the bottom would cover it.
    if (const auto* play = AM::Scene<PlayButtonUI>()) {
        constexpr float untilClear = 230;  // also of the sign on a hard level
        // With the play button at -700, the hint isn't placed below -470: one at -600 is lifted to
        // -470, one at -100 stays.
        point.y = std::max(point.y,
                           _hintTaskButtonGO->parent()->worldToLocal(play->node().position()).y + untilClear);
    }
    _hintTaskButtonGO->setLocalPosition({point.x, point.y, 0});
}

void SeasonRoomController::ShowPlayButton(bool isShown) const {
    auto* play = AM::Scene<PlayButtonUI>();
    // Called in each frame, so the node is touched only if something changes.
    if (play && play->node().isSelfActive() != isShown) play->node().setActive(isShown);
}

void SeasonRoomController::ShowButtons() {
    const auto show = [](const engine::Ref<engine::Button>& button, bool isShown) {
        if (button && button->node().isSelfActive() != isShown) button->node().setActive(isShown);
    };
    const double now = engine::Session::current().clock().time();
    constexpr double restAfterTask = 1.5;
    // Pushed on in each busy frame, so the rest starts when the last one is over: busy until 10.0
    // means free at 11.5. The hint and the way back wait for it, the other buttons don't.
    if (IsBusy()) _busyUntil = now + restAfterTask;
    const bool isFree = _isUiShown && !IsBusy();
    // The player sees the location of his tasks, and no tasks wait in another one.
    const bool isAtWork = _shownLocation == CurrentLocation() && !_tasksElsewhere;
    show(_hintTaskButton, isFree && isAtWork && _nextTaskToProceed && now >= _busyUntil);
    show(_nextLocationButton, isFree && _tasksElsewhere.has_value());
    // Only from the location in work and only if it isn't the first. Once the player looks back,
    // the other switch takes its place.
    show(_switchToPreviousLocationButton, isFree && !_tasksElsewhere && CurrentLocation() > 0 && isAtWork);
    show(_switchToNextLocationButton, isFree && _shownLocation != CurrentLocation());
    ShowPlayButton(isAtWork);
    if (auto* button = AM::Scene<Rooms::SeasonalRoomTaskButtonController>())
        button->SetParentActive(isAtWork && _nextTaskToProceed);
    if (auto* back = AM::Scene<Rooms::SeasonalRoomReturnButton>()) back->SetInteractable(now >= _busyUntil);
}

void SeasonRoomController::update() {
    if (!_isSetUp) return;
    const double now = engine::Session::current().clock().time();
    constexpr double interval = 0.5;
    // The search for tasks, the reward and the progress need no more than two looks a second.
    // Buttons and hint below follow the camera and the state in each frame.
    if (now >= _nextLook) {
        _nextLook = now + interval;
        // Tasks may also open later, at the end of a story.
        if (!_nextTaskToProceed && !IsBusy() && AM::Get<Player>().HasAvailableTasks(_farm->FarmType()))
            SetupNextTask(true);
        TryShowReward();
        if (auto* button = AM::Scene<Rooms::SeasonalRoomTaskButtonController>())
            button->UpdateProgress(Progress());
    }
    ShowButtons();
    PlaceHint();
}

}  // namespace Kestrova::Vistas
