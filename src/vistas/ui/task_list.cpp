/*
 * Decides when the list of open tasks is offered, and runs that list. The TaskCompleted listener
 * marks the session's Work; SetCompletedEnd reads the mark, may show the completion popup, and
 * queues a ChooseTaskAction if a task can be paid. The popup builds a row for each open task and
 * passes the chosen one to the active farm, to be paid with shovels or videos. Its out-data tell
 * the action whether a completed location was praised, and then the action sends the message that
 * the sequence has ended.
 */
#include "vistas/ui/task_list.h"

#include <algorithm>

#include "ads/api/task_videos.h"
#include "core/api/messenger.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "rewards/api/design_points.h"
#include "seasonal/api/seasonal_rooms.h"
#include "story/api/tutorials.h"
#include "ui/api/popup_id.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::IsOnFarm;
using Tillwick::IsStoryTold;
using Tillwick::Player;

// A player who skipped the first location may still have a farm that names "FarmEntrance" as its
// group; the category stored with the player is used then.
std::string CurrentLocation(const FarmController& farm) {
    const auto& player = AM::Get<Player>();
    const std::string location = farm.CurrentTaskGroupName();
    return player.DidUserSkipFirstLocation() && location == "FarmEntrance" ? player.CurrentTaskCategory()
                                                                           : location;
}

// Gives at most as many tasks as asked for, and none without an active farm or while the location
// still has to be downloaded. A non-empty result therefore proves that there is a farm, and
// callers rely on that.
std::vector<TaskInfo*> OpenTasks(int max) {
    auto* farm = VistasSwitchController::ActiveFarm();
    const auto* content = AM::Scene<ContentController>();
    if (!farm || (content && content->IsNeedDownloadingLocation())) return {};
    const auto statuses = AM::Get<Player>().GetAvailableTaskStatuses(max, farm->FarmType());
    return statuses.empty() ? std::vector<TaskInfo*>() : farm->GetTaskInfos(statuses);
}

namespace {

// Also the story that leads to a place ends in a list of tasks: whoever comes back to a farm that has grown has completed
// nothing just now.
struct Work {
    bool hasRestored = false;  // since the game began
    static Work& Current() { return engine::Session::current().get<Work>(); }
};

// The player has only just come to the location, with another one behind him.
bool IsLocationNew(const FarmController& farm) {
    const auto& player = AM::Get<Player>();
    const std::string location = CurrentLocation(farm);
    const auto done = player.GetCompletedTaskStatuses(farm.FarmType());
    return !location.empty() && !done.empty() &&
           std::ranges::none_of(done, [&](const auto& status) { return status->group == location; });
}

}  // namespace

// When it is offered

void ChooseTaskAction::RegisterPlacements(Tillwick::PlacementCollection& placements, engine::Scope& scope) {
    placements["TaskCompleted"].AddListener(scope, [](Tillwick::IUiActionQueue&, Tillwick::PlacementArgs&) {
        Work::Current().hasRestored = true;
    });
    placements["SetCompletedEnd"].AddListener(scope, OnSetCompletedEnd);
}

bool ChooseTaskAction::IsCompleteAvailable() {
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // The farm's button may stand for a seasonal room: then its own tasks wait.
    const auto* rooms = AM::Find<Tillwick::ISeasonalRoomsFeature>();
    const auto* player = AM::Find<Player>();
    const bool isForRoom =
        rooms && player && rooms->GetSeasonalRoomItemByFarmId(player->Core().ActiveSeasonalInVistasId());
    // One open popup is tolerated, because the completion popup may still be up when the list is
    // offered.
    return popups && !isForRoom && !IsStoryTold() && IsOnFarm() && popups->ActivePopupsCount() <= 1;
}

// True when the first open task can be paid in some way. showShovels tells which: with 3 shovels
// and a cost of 2 it is true, and with 1 shovel it is false, so that only a video can make the
// task available.
bool ChooseTaskAction::IsTaskAvailable(bool& showShovels) {
    showShovels = false;
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // IsCompleteAvailable is asked first because it fails without a popup manager, which keeps the
    // pointer valid in the second half. It allows one popup at most, so an open one must be
    // task_complete.
    if (!IsCompleteAvailable() ||
        (popups->HasActivePopups() && !popups->HasActivePopup(PopupID::task_complete))) {
        return false;
    }
    const std::vector<TaskInfo*> tasks = OpenTasks(1);
    if (tasks.empty()) return false;
    showShovels = AM::Get<Player>().Shovels() >= TasksUtility::ShovelCost(tasks.front());
    const auto* videos = AM::Find<Tillwick::ITasksRvCostFeature>();
    const std::string& task = tasks.front()->name;
    return showShovels || (videos && videos->IsRvOptionAvailable(task) && videos->CanShowVideoForTask(task));
}

void ChooseTaskAction::OnSetCompletedEnd(Tillwick::IUiActionQueue& queue, Tillwick::PlacementArgs& args) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups || queue.Contains<ChooseTaskAction>()) return;
    bool showShovels = false;
    // Settled before the completion popup below may open, so that popup has no influence on the
    // answer.
    const bool isAvailable = IsTaskAvailable(showShovels);
    const auto& player = AM::Get<Player>();
    const bool hasRestored = Work::Current().hasRestored;
    // A true BoolParam replaces the checks of IsCompleteAvailable, but the player must still be on
    // the farm, as the separate IsOnFarm shows.
    if (hasRestored && (IsCompleteAvailable() || args.BoolParam()) && IsOnFarm() &&
        !player.GetCompletedTaskStatuses(player.CurrentFarm()).empty() &&
        !popups->HasActivePopup(PopupID::start_game)) {
        popups->Show(PopupID::task_complete, {}, {.Name = "task_complete", .TriggerPlace = "TaskCompleted"});
    }
    if (!isAvailable) {
        // No list will follow that could end the sequence when it closes, so the message goes out
        // now.
        if (args.BoolParam()) {
            Messaging::Messenger::Send(Tillwick::VistasLocationCompleteSequenceEndedMessage(args.Funnel()));
        }
        return;
    }
    // The tutorial shows the first tasks itself.
    const auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    if (tutorials && tutorials->IsTutorialRequired("Tasks") && player.LastLevelWon() < 2) return;
    ChooseTaskInData data;
    data.ShowShovels = showShovels;
    // The farm can be dereferenced: isAvailable is true here, which needs an open task and so an
    // active farm.
    data.ShowLocationCompleted =
        hasRestored && args.BoolParam() && IsLocationNew(*VistasSwitchController::ActiveFarm());
    queue.Add(std::make_shared<ChooseTaskAction>(std::move(data), args.Placement(), args.Funnel()));
}

void ChooseTaskAction::OnPopupClosed(bool, const std::any& outData) {
    const auto* closed = std::any_cast<ChooseTaskOutData>(&outData);
    if (closed && closed->ShowLocationCompleted) {
        Messaging::Messenger::Send(Tillwick::VistasLocationCompleteSequenceEndedMessage(Funnel()));
    }
}

// The list

ENGINE_DESCRIBE(ChooseTaskPopup) {
    FIELD(_tableInstance);
    FIELD(_tasksHandler);
    FIELD(_locationCompleteTitle);
    FIELD(_locker);
    FIELD(_closeTabButton);
    FIELD(_panel);
    FIELD(_foldout);
    FIELD(_rowHeight);
}

void ChooseTaskPopup::created() {
    APopup::created();
    // The full height is stored once, because LoadTasks shortens the panel and has to start from
    // the full size each time.
    _panelHeight = _panel->rect().height;
    _closeTabButton->onClick.subscribe(life(), [this] { Close(); });
}

void ChooseTaskPopup::OnShowing(const ChooseTaskInData* data, engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    if (auto* hud = AM::Scene<UIVistasHUD>()) hud->SetTaskTabLobbyIconsState(false);
    LoadTasks(!data || data->ShowShovels);
    ShowLocationCompleted(data && data->ShowLocationCompleted);
    if (auto* camera = AM::Scene<PinchZoom>()) {
        // Moving the camera folds the list away. Each further move restarts the timer, so the list
        // returns half a second after the last one.
        camera->PlayerChangedCamera.subscribe(whileShowing(), [this] {
            Fold(true);
            constexpr float afterLastMove = 0.5f;
            _unfold.kill();
            _unfold = engine::glide::call(*this, afterLastMove, [this] { Fold(false); });
        });
    }
}

void ChooseTaskPopup::LoadTasks(bool showShovels) {
    // The exchange empties the list before the rows are destroyed, so a reload starts without old
    // entries.
    for (const auto& item : std::exchange(_taskItems, {})) {
        if (item) item->node().destroy();
    }
    auto* farm = VistasSwitchController::ActiveFarm();
    const std::vector<TaskInfo*> tasks = OpenTasks(MaxTasks);
    // The panel loses one row height for each task short of MaxTasks. It keeps room for at least
    // one row, so no tasks and one task give the same height.
    const int missing = MaxTasks - std::max(1, static_cast<int>(tasks.size()));
    _panel->setHeight(_panelHeight - _rowHeight * static_cast<float>(missing));
    for (TaskInfo* task : tasks) {
        TodoItemController& item = engine::instantiate(*_tableInstance, _tasksHandler.get());
        item.node().setActive(true);
        item.ShovelVisible = showShovels;
        item.LoadTask(farm->TaskGroupsC().Share(task));
        item.ShovelsButtonClicked.subscribe(life(), [this](TaskInfo& chosen) { Pay(chosen, false); });
        item.RvGoalAchieved.subscribe(life(), [this](TaskInfo& chosen) { Pay(chosen, true); });
        _taskItems.emplace_back(&item);
    }
    // One look with a coin cost, in any choice of any listed task, is enough to show the design
    // points.
    const bool bringsPoints = std::ranges::any_of(tasks, [](const TaskInfo* task) {
        return std::ranges::any_of(task->choicesList, [](const auto& looks) {
            return std::ranges::any_of(looks,
                                       [](const ChoiceInfo& look) { return look.initialCoinCost > 0; });
        });
    });
    if (auto* points = node().getInChildren<Tillwick::Presentation::IDesignPointsTaskView>(true))
        points->SetViewActive(bringsPoints);
}

// The list closes before the farm is asked to complete the task, so it isn't in front of what the
// farm does next.
void ChooseTaskPopup::Pay(TaskInfo& task, bool withVideos) {
    if (auto* hud = AM::Scene<UIVistasHUD>()) hud->HideSequence();
    Close();
    auto* farm = VistasSwitchController::ActiveFarm();
    if (!farm) return;
    if (withVideos) {
        farm->UserSelectedCompleteTaskForWatchingVideo(&task, "lobby_choose_task");
    } else {
        farm->UserSelectedCompleteTaskInExchangeForShovels(&task, "lobby_choose_task");
    }
}

void ChooseTaskPopup::Close() {
    // The tab button and Pay both end up here; the check makes a second call do nothing.
    if (IsShowing()) Hide(false, ChooseTaskOutData{Data() && Data()->ShowLocationCompleted});
}

// Only its upper edge stays in view.
void ChooseTaskPopup::Fold(bool isFolded) {
    constexpr float seconds = 0.2f, edge = 90;
    _folding.kill();
    // A panel 690 high moves to 90 - 690 = -600, which leaves 90 in view. The running move is
    // killed first, so that two don't pull at the same node.
    _folding = engine::glide::moveAnchoredY(*_foldout, isFolded ? edge - _panel->rect().height : 0, seconds);
}

// Also resets the title and the locker when nothing is praised, since an earlier showing may have
// left them changed.
void ChooseTaskPopup::ShowLocationCompleted(bool isShown) {
    _praise.kill();
    _locationCompleteTitle->setActive(isShown);
    _locker->setAlpha(0);
    if (!isShown) return;
    engine::Node& title = *_locationCompleteTitle;
    title.setLocalScale({0, 0, 1});
    engine::Sequence steps = engine::glide::sequence();
    // The title overshoots to 1.1 and settles at 1 after 0.68 seconds, waits until 2.5 and is gone
    // at 3.14. The locker is inserted at fixed times beside it: it begins to clear at 2.8 and ends
    // at 3.46, shortly after the title.
    steps.append(engine::glide::scale(title, 1.1f, 0.44f)).append(engine::glide::scale(title, 1, 0.24f));
    steps.appendWait(1.82f);
    steps.append(engine::glide::scale(title, 1.1f, 0.24f)).append(engine::glide::scale(title, 0, 0.4f));
    constexpr float darkness = 0.75f, fadeSeconds = 0.66f, untilLight = 2.8f;
    steps.insert(0, engine::glide::fade(*_locker, darkness, fadeSeconds));
    steps.insert(untilLight, engine::glide::fade(*_locker, 0, fadeSeconds));
    _praise = steps;
}

// The unfold timer is stopped so it can't move a hidden list, and the lobby icons that OnShowing
// switched off come back.
void ChooseTaskPopup::OnHiding() {
    _unfold.kill();
    if (auto* hud = AM::Scene<UIVistasHUD>()) hud->SetTaskTabLobbyIconsState(true);
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Vistas
