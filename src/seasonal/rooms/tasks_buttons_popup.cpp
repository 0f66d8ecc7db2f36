/*
 * Puts a priced button into a seasonal room for each open task that has a place there, and hides
 * with a result once one is tapped. OpenRoomTasks answers both whether the popup may come and
 * which buttons PlaceButtons tries to make, so the two agree. Every button is kept in _buttons
 * beside the node it hangs over, and update() projects that node to the screen again and again
 * while the room moves. OnHiding destroys the buttons and gives the HUD its icons back. The popup
 * comes through the SetCompletedEnd placement, or at once through Open.
 */
#include "seasonal/rooms/tasks_buttons_popup.h"

#include <algorithm>
#include <limits>

#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "seasonal/rooms/season_room_controller.h"
#include "story/api/tutorials.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {
ENGINE_DESCRIBE(TaskButtonsLocations) {}
}  // namespace Kestrova::Vistas

namespace Kestrova::Tillwick::Presentation {

using Vistas::TaskInfo;
using Vistas::VistasSwitchController;

ENGINE_DESCRIBE(TaskButton) {
    FIELD(_runTaskButton);
    FIELD(_taskCostText);
    FIELD(_icon);
    FIELD(_glowMaterial);
    FIELD(_tutorialTooltip);
}

// The task is captured by value, so the press hands on the very task that this button was made
// for. The node takes the task's name too.
void TaskButton::Init(Vistas::TaskInfoPtr task, int cost) {
    node().setName(task->name);
    _taskCostText->setText(std::to_string(cost));
    _icon->SetIcon(task->icon);
    _runTaskButton->onClick.subscribe(life(), [this, task] { RunTaskButtonClicked.raise(task); });
}

// Passing no material takes the glow off again.
void TaskButton::SetGlow(bool on) {
    node().get<engine::Image>()->setMaterial(on ? _glowMaterial : nullptr);
}

namespace {

// Where players learn to choose a task, and with which one.
constexpr std::string_view farmWithLesson = "Venice", firstTask = "L1_GetCarpet";
constexpr float blackOutAlpha = 0.62f;

// Empty without an active farm, without the content controller, or while the location has yet to
// be downloaded. PlaceButtons relies on this: inside its loop it uses the farm and the controller
// without testing them.
std::vector<TaskInfo*> OpenRoomTasks() {
    auto* farm = VistasSwitchController::ActiveFarm();
    const auto* content = AM::Scene<Vistas::ContentController>();
    if (!farm || !content || content->IsNeedDownloadingLocation()) return {};
    const auto open =
        AM::Get<Player>().GetAvailableTaskStatuses(std::numeric_limits<int>::max(), farm->FarmType());
    return open.empty() ? std::vector<TaskInfo*>() : farm->GetTaskInfos(open);
}

// Without an active farm the progress keeps its default value.
TasksButtonsPopupInData RoomProgress() {
    TasksButtonsPopupInData data;
    if (auto* farm = VistasSwitchController::ActiveFarm())
        data.Progress = farm->GetLocationProgress(farm->CurrentTaskGroupName(), true, true);
    return data;
}

// Shared by RegisterPlacements and Open, so both ways in report the same source and trigger.
Tracking::FunnelPtr RoomFunnel() {
    const auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = "LobbyTaskButtonController";
    funnel->Trigger = "button_click";
    return funnel;
}

}  // namespace

ENGINE_DESCRIBE(TasksButtonsPopup) {
    FIELD(_taskButtonPrefab);
    FIELD(_taskButtonsContainerRect);
    FIELD(_tutorialBlackOut);
    FIELD(_taskButtonView);
    FIELD(_playButton);
    FIELD(_playButtonText);
}

// Data may be null, and then the progress view is left as it is. The play button is subscribed
// only while the popup shows, so showing it again doesn't make one tap start the game twice.
void TasksButtonsPopup::OnShowing(const TasksButtonsPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (data) _taskButtonView->UpdateProgress(data->Progress);
    _playButton->onClick.subscribe(whileShowing(), [] { AM::Scene<VistasSwitchController>()->PlayGame(); });
    SetLocalizedText(_playButtonText.get(), engine::formatShown(Localized("play_level.level", "Level {0}"),
                                                                {AM::Get<Player>().NextLevelIndex()}));
    // OnHiding sets this back to true; the two calls must stay a pair.
    if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->SetTaskTabLobbyIconsState(false);
    PlaceButtons();
}

void TasksButtonsPopup::PlaceButtons() {
    auto* farm = VistasSwitchController::ActiveFarm();
    Vistas::CameraLocationObjectSettings all;
    auto* view = AM::Scene<Vistas::PinchZoom>();
    if (farm && view && farm->TryGetCameraObject(farm->CurrentTaskGroupName(), all)) view->RollCamera(all);
    // The lesson is for players on the farm named above who have not completed a single task
    // there. One completed task is enough to end it for good.
    const bool isLesson = farm && farm->FarmType() == farmWithLesson &&
                          AM::Get<Player>().GetCompletedTaskStatuses(farm->FarmType()).empty();
    _tutorialBlackOut->node().setActive(isLesson);
    if (isLesson) {
        // Starts from clear, since the fade runs from the present alpha up to blackOutAlpha.
        _tutorialBlackOut->setAlpha(0);
        engine::glide::fade(*_tutorialBlackOut, blackOutAlpha, 0.3f);
    }
    for (TaskInfo* task : OpenRoomTasks()) {
        auto* location = AM::Scene<Vistas::ContentController>()->TryGetLocation(task->groupName);
        const auto* places =
            location ? location->node().getInChildren<Vistas::TaskButtonsLocations>() : nullptr;
        // A task without a location, without TaskButtonsLocations on it or without a node of its
        // own name gets no button, and the others are still placed.
        const engine::Node* place = places ? places->TryGetTaskButtonPosition(task->name) : nullptr;
        if (!place) continue;
        auto& button = engine::instantiate(*_taskButtonPrefab, _taskButtonsContainerRect.get());
        button.Init(farm->TaskGroupsC().Share(task), Vistas::TasksUtility::ShovelCost(task));
        button.RunTaskButtonClicked.subscribe(life(), [this](const auto& chosen) { Run(chosen); });
        if (isLesson && task->name == firstTask) Teach(button);
        // The place is kept with the button because update() needs its world position anew
        // whenever the camera has moved.
        _buttons.emplace_back(&button, place);
    }
    // Moves the new buttons to their places now, and not only at the next regular update.
    update();
}

// A canvas with its own sorting lifts this button out of the order of its parents, so that it can
// be drawn over the black-out while the other buttons stay beneath it.
void TasksButtonsPopup::Teach(TaskButton& button) {
    button.SetGlow(true);
    button.SetTutorialTooltipActive(true);
    auto& canvas = button.node().add<engine::Canvas>();
    canvas.setSortingLayer("Game UI");
    canvas.setSortingOrder(13);
    canvas.setOverridesSorting(true);
}

// While the tooltip shows, its width counts in place of the button's, so that update() keeps the
// whole text on the screen.
float TaskButton::Width() const {
    return (_tutorialTooltip->isActive() ? *_tutorialTooltip : node()).rectangle()->rect().width;
}

// The room can be moved below them, and narrow screens don't show all of it: no button leaves the screen.
void TasksButtonsPopup::update() {
    GenericPopup::update();
    const auto* camera = engine::Camera::main();
    // The container's local x is taken to run from -edge to edge. With a container 1080 wide and a
    // button 200 wide, farthest is 540 - 100 - 12 = 428, so a place at x = 500 gets its button at
    // 428.
    const float edge = _taskButtonsContainerRect->rectangle()->rect().width / 2;
    for (const auto& [button, place] : _buttons) {
        // Either reference may be gone by now, for instance when the location was unloaded; such a
        // pair is passed over.
        if (!camera || !button || !place) continue;
        const engine::Vec2 point = engine::Canvas::fromScreen(*_taskButtonsContainerRect,
                                                              camera->worldToScreen(place->position()).xy());
        constexpr float abovePanel = -170, margin = 12;
        // Never below 0, because std::clamp needs its lower bound not to exceed the upper. A
        // button wider than the container is simply centred.
        const float farthest = std::max(0.0f, edge - button->Width() / 2 - margin);
        button->node().setLocalPosition(
            {std::clamp(point.x, -farthest, farthest), std::max(point.y, abovePanel), 0});
    }
}

// The test stops a second tap, made while the popup is already hiding, from choosing another task.
// The popup is told to hide before the farm begins with the task.
void TasksButtonsPopup::Run(const Vistas::TaskInfoPtr& task) {
    if (!IsShowing()) return;
    Leave(true);
    if (auto* farm = VistasSwitchController::ActiveFarm())
        farm->UserSelectedCompleteTaskInExchangeForShovels(task.get(), "lobby_choose_task");
}

void TasksButtonsPopup::OnHiding() {
    // The list is emptied before the first button is destroyed, so update() finds none of them
    // afterwards.
    for (const auto& [button, place] : std::exchange(_buttons, {})) {
        if (button) button->node().destroy();
    }
    // The black-out is active only if PlaceButtons found a lesson.
    if (_tutorialBlackOut->isActive()) engine::glide::fade(*_tutorialBlackOut, 0, reverseAnimDuration);
    if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->SetTaskTabLobbyIconsState(true);
    GenericPopup::OnHiding();
}

// When it comes -------------------------------------------------------------------------------------------------------

bool TasksButtonsPopupAction::IsTaskAvailable() {
    const auto* game = AM::Find<IGameManager>();
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!game || game->CurrentGameMode() != GameMode::SeasonRoom || IsStoryTold()) return false;
    // One open popup is tolerated if it is task_complete. Two or more, or any other one, keep the
    // buttons away, and so does a missing popup manager.
    if (!popups || popups->ActivePopupsCount() > 1 ||
        (popups->HasActivePopups() && !popups->HasActivePopup(Marrowtap::PopupID::task_complete)))
        return false;
    return !OpenRoomTasks().empty();
}

void TasksButtonsPopupAction::RegisterPlacements(PlacementCollection& placements) {
    placements["SetCompletedEnd"].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
        const auto* game = AM::Find<IGameManager>();
        const auto* room = AM::Scene<Vistas::SeasonRoomController>();
        if (!game || game->CurrentGameMode() != GameMode::SeasonRoom || !room || room->HasHints()) return;
        // The popup comes by itself only if something in the room is already done. With tasks open
        // but a progress of 0, the message below is sent in its place.
        TasksButtonsPopupInData data = RoomProgress();
        if (IsTaskAvailable() && data.Progress.Value > 0) {
            queue.AddFirst(std::make_shared<TasksButtonsPopupAction>(std::move(data), nullptr, RoomFunnel()));
        } else if (args.BoolParam() || IsTaskAvailable()) {
            Messaging::Messenger::Send(VistasLocationCompleteSequenceEndedMessage(args.Funnel()));
        }
    });
}

// Asks for no progress, unlike the placement above, so it also works in a room where nothing is
// done yet.
void TasksButtonsPopupAction::Open() {
    if (!IsTaskAvailable()) return;
    AM::Get<PlacementCollection>().InvokeImmediate(
        std::make_shared<TasksButtonsPopupAction>(RoomProgress(), nullptr, RoomFunnel()));
}

}  // namespace Kestrova::Tillwick::Presentation
