/*
 * Offers the open tasks on pages after a level, or the way to the active seasonal room in their
 * place, and reports what the player picks through the one callback _chosen. Show stores that
 * callback, which the button handlers call without a test, so it has to come before any tap. When
 * Show returns false, nothing has been made visible.
 */
#include "vistas/ui/end_level_tasks.h"

#include "ads/api/ads_feature.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "seasonal/api/seasonal_rooms.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/task_list.h"

namespace Kestrova::Vistas {

using Tillwick::AM;

ENGINE_DESCRIBE(TaskScrollerTable) {
    FIELD(_todoItem);
    FIELD(_shadowImage);
    FIELD(_moverRect);
    FIELD(_baseAlpha);
    FIELD(_minScale);
}

// A share of 1 gives full size and no shadow, 0 gives _minScale and the full _baseAlpha. With a
// _minScale of 0.8, a share of 0.5 gives a scale of 0.9.
void TaskScrollerTable::setCentred(float share) {
    _shadowImage->setColor({0, 0, 0, _baseAlpha * (1 - share)});
    const float scale = _minScale + (1 - _minScale) * share;
    _moverRect->setLocalScale({scale, scale, 1});
}

ENGINE_DESCRIBE(EndLevelTasksScrollerController) {
    FIELD(_tasksCanvas);
    FIELD(_tasksHandler);
    FIELD(_scrollView);
    FIELD(_taskTables);
    FIELD(_activeSeasonalInVistasButton);
    FIELD(_activeSeasonalInVistasImage);
}

void EndLevelTasksScrollerController::created() {
    for (const auto& page : _taskTables) {
        page->Item().ShovelsButtonClicked.subscribe(life(),
                                                    [this](TaskInfo& task) { OnRunTaskClicked(task); });
        page->Item().RvGoalAchieved.subscribe(life(), [this](TaskInfo& task) {
            if (const auto* farm = VistasSwitchController::ActiveFarm())
                _chosen(NextAction::RunTaskForVideoReward, farm->TaskGroupsC().Share(&task));
        });
    }
    _activeSeasonalInVistasButton->onClick.subscribe(life(), [this] { EnterVistasActiveSeasonalRoom(); });
}

void EndLevelTasksScrollerController::ResetState() {
    // Killed first, or a running fade would go on changing a canvas that is already switched off.
    _fade.kill();
    _tasksCanvas->node().setActive(false);
}

bool EndLevelTasksScrollerController::Show(Choice chosen) {
    _chosen = std::move(chosen);
    // Without open tasks it ends here, so the button to the seasonal room isn't offered either.
    if (!TasksUtility::IsAbleToShowTasksInLevelCompletePopup() || !LoadTasks()) return false;
    _tasksHandler->setActive(!TryActivateSeasonalRoomView());
    // Made transparent before it is switched on, so that the canvas doesn't flash up ahead of the
    // fade.
    _tasksCanvas->setAlpha(0);
    _tasksCanvas->node().setActive(true);
    if (_tasksHandler->isSelfActive()) _scrollView->initialize();
    _fade = engine::glide::fade(*_tasksCanvas, 1, 0.2f);
    return true;
}

bool EndLevelTasksScrollerController::LoadTasks() {
    // Asks for as many tasks as there are pages; pages left over are switched off, with 5 pages
    // and 2 tasks the last three.
    const std::vector<TaskInfo*> tasks = OpenTasks(static_cast<int>(_taskTables.size()));
    const FarmController* farm = VistasSwitchController::ActiveFarm();
    const auto* ads = AM::Find<Tillwick::IAdsFeature>();
    const bool canWatch = ads && ads->CanShowRewardedVideo("Task");
    for (std::size_t i = 0; i < _taskTables.size(); ++i) {
        const bool isUsed = i < tasks.size();
        _taskTables[i]->node().setActive(isUsed);
        _taskTables[i]->Item().WatchButtonIsOn = canWatch;
        if (isUsed) _taskTables[i]->Item().LoadTask(farm->TaskGroupsC().Share(tasks[i]));
    }
    return !tasks.empty();
}

void EndLevelTasksScrollerController::OnRunTaskClicked(TaskInfo& task) {
    auto* farm = VistasSwitchController::ActiveFarm();
    if (!farm) return;
    const auto playNextLevel = [self = engine::Ref(this)] {
        if (self) self->_chosen(NextAction::GotoNextLevel, nullptr);
    };
    // True means that the question about missing shovels has taken over, so the task isn't run.
    // The callback passed along lets the player go on to the next level instead.
    if (!farm->AskForMissingShovels(task, playNextLevel))
        _chosen(NextAction::RunTask, farm->TaskGroupsC().Share(&task));
}

// The seasonal room

bool EndLevelTasksScrollerController::TryActivateSeasonalRoomView() {
    const std::string room = AM::Get<Tillwick::Player>().Core().ActiveSeasonalInVistasId();
    const auto* rooms = AM::Find<Tillwick::ISeasonalRoomsFeature>();
    const auto* found = rooms ? rooms->GetSeasonalRoomItemByFarmId(room) : nullptr;
    // An id that no room belongs to is logged and then treated like no room: the button is hidden,
    // and the false returned keeps the tasks in view.
    if (!room.empty() && !found) engine::logError("Seasonal not found: " + room);
    _activeSeasonalInVistasButton->node().setActive(found);
    if (found && !found->SmallIconUrl.empty()) _activeSeasonalInVistasImage->SetImageUrl(found->SmallIconUrl);
    return found;
}

void EndLevelTasksScrollerController::EnterVistasActiveSeasonalRoom() {
    VistasSwitchController::GoToSeasonalRoom(AM::Get<Tillwick::Player>().Core().ActiveSeasonalInVistasId());
    // He is on his way already; the window leaves.
    _chosen(NextAction::None, nullptr);
}

}  // namespace Kestrova::Vistas
