/*
 * Moves a farm from one task to the next as a small state machine around `_turn`. ContinueVistas
 * is its hub: on the player's turn it resumes a repair, starts the farm, sends him to his first
 * level or opens the next tasks. Paying for a task sets Repair, and the end of its story calls
 * SetCompleted, which sets Celebration and passes through placements, CompleteTask and sometimes
 * CompleteLocation to EndTask, which gives the turn back and enters the hub again. Callbacks
 * handed to stories and placements hold an engine::Ref to the farm and test it, because the farm
 * may be gone by then.
 */
#include <algorithm>
#include <climits>

#include "analytics/api/milestone_events.h"
#include "analytics/api/singular.h"
#include "core/api/analytics_event.h"
#include "core/api/async_action.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "hud/api/level_screen.h"
#include "rewards/api/location_reward.h"
#include "story/api/tutorials.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/tasks/tasks_trace.h"
#include "vistas/ui/change_choice_controller.h"
#include "vistas/ui/out_of_shovels_popup.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Messaging::Messenger;
using Tillwick::AM;
using Tillwick::Event;
using Tillwick::GameMode;
using Tillwick::PlacementArgs;
using Tillwick::PlacementCollection;
using Tillwick::Player;

namespace {

// None where no game manager is registered; IsPlayerHere then takes the player to be on an
// ordinary farm.
GameMode Mode() {
    const auto* game = AM::Find<Tillwick::IGameManager>();
    return game ? game->CurrentGameMode() : GameMode::None;
}

std::string ModeId() {
    const auto* session = AM::Find<Tillwick::IGameSession>();
    return session ? session->GameModeId() : std::string();
}

void Save() {
    if (auto* saves = AM::Find<Marrowtap::SaveManager>()) saves->SaveLocal();
}

// `then` runs also where the placement is refused.
void Invoke(const char* placement, PlacementArgs args = {}, std::function<void()> then = {}) {
    auto* placements = AM::Find<PlacementCollection>();
    // Without a collection `then` runs at once. The steps after a task hang on it, so dropping it
    // would leave the farm in Celebration. It may be empty, as some callers wait for nothing.
    if (!placements) return then ? then() : void();
    (*placements)[placement];
    placements->Invoke(placement, std::move(args), [then = std::move(then)](bool) {
        if (then) then();
    });
}

// Where nobody can answer, content counts as available, so CompleteLocation goes straight to
// EndTask.
bool IsOutOfContent() {
    const auto* content = AM::Find<IVistasContentAvailability>();
    return content && content->IsOutOfContent();
}

// A farm that has grown since the player's last visit goes on before it leads to the room at its end, unless he has begun
// there.
void LeaveRoomUntilItsTaskIsDone(const Tillwick::FarmData_SO& farm) {
    auto& player = AM::Get<Player>();
    const std::string room = player.Core().ActiveSeasonalInVistasId();
    // An empty id means that no room is active. A single completed task in the room is enough to
    // keep it.
    if (room.empty() || !player.GetCompletedTaskStatuses(room).empty()) return;
    const auto done = player.GetCompletedTaskStatuses(farm._farmStringType);
    // The room stays active only if this farm lists it behind a task that is already done. Listed
    // behind task T with T still open, it is cleared, and so is a room that this farm doesn't
    // list. SetCompleted makes a room active when the task before it ends.
    const bool isDue = std::ranges::any_of(farm._seasonalViews, [&](const auto& view) {
        return view.SeasonalViewId == room &&
               std::ranges::any_of(done, [&](const auto& status) { return status->task == view.TaskId; });
    });
    if (!isDue) player.Core().SetActiveSeasonalInVistas("");
}

}  // namespace

// Until a task has been opened or chosen, the category stored with the player stands in for the
// group.
std::string FarmController::CurrentTaskGroupName() const {
    return _currentTaskGroup ? _currentTaskGroup->name : AM::Get<Player>().CurrentTaskCategory();
}

// Looked up anew on each call and null while the content controller or its farms aren't there, so
// callers have to test the result.
Tillwick::FarmData_SO* FarmController::FarmData() const {
    const auto* content = AM::Scene<ContentController>();
    return content && content->Farms() ? content->Farms()->Find(farmType) : nullptr;
}

// The flow

void FarmController::Initialize(Tillwick::FarmLoadResultPtr result, bool rollCamera) {
    _loadResult = std::move(result);
    engine::guarded("FarmController.Initialize", [&] {
        InitializeFakeLocations(_loadResult->Locations());
        // Nobody has seen the farm yet.
        for (const auto& fake : fakeLocationsList) {
            if (fake) fake->EndFade();
        }
        // The catalogue already held stays when the result brings none, so the pointer isn't
        // replaced by null and can be dereferenced throughout.
        if (auto catalogue = _loadResult->Tasks()) _catalogue = std::move(catalogue);
        TasksUtility::InitTaskInfoData(*_catalogue, farmType);
        if (const TaskInfo* door = _catalogue->GetTask("InsideTheBarn", "OpenSecretDoor")) {
            TasksUtility::ManualHandleTaskAsComplete(*door, "BreakLock", "ToxicTruck");
        }
        TasksUtility::HandleHelicopter("Helicopter");
        TasksUtility::ForgetIntegrityCheck();
        const auto* content = AM::Scene<ContentController>();
        // With no location behaviours, or with an empty entry among them, the flow isn't started
        // here. UpdateFarmOnNewLocationInstantiated and ReturnToPlayVistas lead into it later.
        if (!content || content->LocationsBehavioursList().empty()) return;
        if (std::ranges::any_of(content->LocationsBehavioursList(), [](const auto& one) { return !one; }))
            return;
        if (const auto* data = FarmData()) LeaveRoomUntilItsTaskIsDone(*data);
        LoadVistasState();
        if (rollCamera) RollCameraToLastLocation();
        TasksUtility::InitialTasksCheck(_currentTaskGroup, *_catalogue);
        if (!ContinueAfterGreetings()) ContinueAfterPlacements();
        // Needed although ContinueVistas does the same: after a greeting, or with placements busy,
        // that call is still to come, and when it resumes a repair it returns before its own
        // update.
        UpdateLocationsAutoFade();
    });
}

// The game was closed, or the player went on to a level, before a repair had ended or a restored place was celebrated:
// whatever greets him now comes first.
bool FarmController::ContinueAfterGreetings() {
    constexpr float untilGreeted = 1;
    // The turn stays with the player here, because ContinueVistas has to find it so when it
    // resumes the repair a second later. Whether the thing's location is loaded is tested there,
    // not here.
    if (TasksUtility::FindTaskToFinish(*_catalogue, farmType)) {
        engine::glide::call(*this, untilGreeted, [this] { ContinueAfterPlacements(); });
        return true;
    }
    const auto* rewards = AM::Find<Tillwick::ILocationRewardFeature>();
    if (_turn != Turn::Player || !rewards || rewards->OwedLocations().empty()) return false;
    // Taken for the length of the wait: a ContinueVistas from elsewhere returns at once meanwhile,
    // so no new task opens ahead of the celebration.
    _turn = Turn::Celebration;
    ContinueAfterCelebration(untilGreeted);
    return true;
}

// The next place is introduced when nothing else wants the player's attention.
void FarmController::ContinueAfterCelebration(float seconds) {
    // Waits `seconds` first, then looks again in steps of 0.2 as long as placements are busy.
    // Starting with 1 and placements busy for 1.5 seconds, it looks at about 1.0, 1.2 and 1.4, and
    // goes on at 1.6.
    engine::glide::call(*this, seconds, [this] {
        const auto* placements = AM::Find<PlacementCollection>();
        if (placements && placements->IsBusy()) return ContinueAfterCelebration(0.2f);
        // Has to come before ContinueVistas, which does nothing outside the player's turn.
        EndTurn(Turn::Celebration);
        ContinueVistas();
    });
}

// Runs the flow now when nothing is in the way. Otherwise it joins the placements as an action of
// its own, and this method returns before ContinueVistas has run.
void FarmController::ContinueAfterPlacements() {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || !placements->IsBusy()) return ContinueVistas();
    const auto goOn = [self = engine::Ref(this)] {
        if (self) self->ContinueVistas();
    };
    placements->Invoke(std::make_shared<Actions::DelegateAction>(goOn, "ContinueVistas"), INT_MIN);
}

void FarmController::UpdateFarmOnNewLocationInstantiated(Tillwick::FarmLoadResultPtr result) {
    engine::guarded("FarmController.UpdateFarmOnNewLocationInstantiated", [&] {
        // Locations that were there before are skipped below and keep what they show. With no
        // earlier result, all of them count as new.
        const auto known = _loadResult ? _loadResult->Locations() : std::vector<LocationBehaviour*>();
        std::vector<LocationBehaviour*> added;
        for (LocationBehaviour* location : result->Locations()) {
            if (std::ranges::find(known, location) != known.end()) continue;
            // The reset must precede the saved states, or it would wipe them. The saved states
            // cover more than this location, hence the test for each id.
            location->ResetAllStatesUnsafe();
            for (const auto& [id, state] : AM::Get<Player>().VistasState()) {
                if (location->ContainsItem(id)) location->SetState(state, false);
            }
            location->UpdateFakeTasksState();
            location->UpdateLocationFadeDueToProgression();
            added.push_back(location);
        }
        _loadResult = std::move(result);
        InitializeFakeLocations(added);
        // A repair whose location wasn't loaded until now can be resumed by this call.
        ContinueAfterPlacements();
    });
}

bool FarmController::IsPlayerHere() const {
    const GameMode mode = Mode();
    // Word is neither here nor there. SeasonRoom counts as here for a seasonal room alone, and
    // other modes, None included, for an ordinary farm alone.
    return mode != GameMode::Word && (mode == GameMode::SeasonRoom) == isSeasonal;
}

// May be called at any moment, since it has no effect while a story or celebration has the turn.
// In return, whoever gives the turn back has to call it again, or the farm stands still.
void FarmController::ContinueVistas() {
    // A farm goes on when he comes back to it; the next tasks of a room are there by then.
    if (_turn != Turn::Player || (!isSeasonal && !IsPlayerHere())) return;
    // The trace then tells of the latest pass alone; UserSelectedTask adds it to its error
    // message.
    TasksEventsHelper::Clear();
    TaskInfo* unfinished = TasksUtility::FindTaskToFinish(*_catalogue, farmType);
    // A repair goes before anything new. If its location isn't loaded, the pass carries on with
    // the steps below, and the repair waits for a later one.
    if (unfinished && LocationOf(unfinished->name)) return FinishTask(*unfinished);
    const auto& player = AM::Get<Player>();
    if (!IsFarmStarted()) {
        TasksEventsHelper::AddData("CS:StartFarm");
        StartFarm();
    } else if (!player.HasAvailableTasks(player.CurrentFarm())) {
        // The label ends in 2 when the player has tasks of some kind, in 1 when he has none.
        TasksEventsHelper::AddData(player.HasAnyTasks() ? "CS:GetNextTasks2" : "CS:GetNextTasks1");
        // Also who skips the first location, and has its tasks behind him, begins with a level.
        player.LastLevelWon() < 1 ? StartFirstLevel() : OpenNextTasks();
    }
    if (auto* farms = AM::Scene<VistasSwitchController>(); farms && !isSeasonal)
        farms->IsFarmCompleteStory(farmType);
    UpdateLocationsAutoFade();
}

void FarmController::EndTurn(Turn turn) {
    // A late caller must not end somebody else's turn. UserSelectedTask accepts a task during
    // Celebration, so when EndTask arrives after that, `_turn` is already Repair and stays so.
    if (_turn == turn) _turn = Turn::Player;
}

// The same test by which ContinueVistas decides to call FinishTask; the two have to agree.
bool FarmController::IsRepairDue() const {
    const TaskInfo* task = TasksUtility::FindTaskToFinish(*_catalogue, farmType);
    return task && LocationOf(task->name);
}

// Prepares the same fields as UserSelectedTask but takes no shovels, since the task was paid for
// when it was chosen.
void FarmController::FinishTask(TaskInfo& task) {
    _currentTaskGroup = task.taskGroup;
    _runningTask = _catalogue->Share(&task);
    _turn = Turn::Repair;
    // An entry under the thing's name in the saved state means that it is restored, and
    // SetCompleted follows. Without one only the turn is given back. ContinueVistas is left out on
    // purpose there, as it could find the same task and ask again at once.
    const auto completed = [self = engine::Ref(this), name = task.name] {
        if (!self) return;
        // Whoever has gone on without a choice is asked when he comes back.
        AM::Get<Player>().VistasState().contains(name) ? self->SetCompleted() : self->EndTurn(Turn::Repair);
    };
    TasksUtility::IsStoryUnfinished(task) ? TasksUtility::TellStory(task, completed)
                                          : RunTaskWithoutStory(task, completed);
}

void FarmController::ReturnToPlayVistas() {
    // Comes first because it may open the first task by itself; ContinueVistas then finds a task
    // available and doesn't look for more.
    TutorialCheckRun();
    if (!ContinueAfterGreetings()) ContinueVistas();
}

bool FarmController::IsFarmStarted() const {
    if (farmType.empty()) {
        engine::logError("Farm controller type marked as None. ");
        return false;
    }
    auto& player = AM::Get<Player>();
    const auto* data = FarmData();
    // The watched tutorial covers the time between the welcome and the first task, when the farm
    // has no tasks yet but must not be started again.
    return player.HasAnyTasks(farmType) ||
           (data && player.DidUserWatchTutorial(data->FirstTutorialOfTheFarm()));
}

void FarmController::StartFarm() {
    auto& player = AM::Get<Player>();
    const auto* data = FarmData();
    // Nothing has been sent or changed at this point, so the next ContinueVistas tries again.
    if (!data) return;
    const std::string tutorial = data->FirstTutorialOfTheFarm();
    engine::logInfo("New farm started event");
    Event("new_farm").Send();
    auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    // The order matters. With the turn still on Introduction, ContinueVistas would return at once;
    // with the tutorial not yet marked, a farm without tasks would count as not started, and
    // StartFarm would run and send its event a second time.
    const auto isOver = [self = engine::Ref(this), tutorial] {
        if (!self) return;
        self->EndTurn(Turn::Introduction);
        AM::Get<Player>().SetTutorialWatched(tutorial, true);
        self->ContinueVistas();
    };
    const bool isFirstDay = player.LastLevelWon() < 1;
    // These players get a level in place of the welcome. The tutorial is marked as watched all the
    // same, so that the farm counts as started when they come back, and the flow isn't continued
    // here because they are leaving.
    if (isFirstDay &&
        (player.DidUserSkipFirstLocation() || IsPlayerIn(Tillwick::FtueStartFromLevelSegments))) {
        if (player.DidUserSkipFirstLocation()) SetFirstLocationCompleted();
        player.SetUserWatchedTutorial(tutorial);
        if (auto* start = AM::Find<Tillwick::Presentation::IRunWordGameState>()) start->StoreStartFromLevel();
        if (auto* game = AM::Find<Tillwick::IGameManager>()) game->GameModeTransition(GameMode::Word);
    } else if (!tutorials || player.ShouldSkipStory()) {
        // Called directly, it enters ContinueVistas again within this call. That doesn't start the
        // farm twice, because the tutorial is marked by then.
        isOver();
    } else {
        // Set before the welcome runs: if that called back at once, setting it afterwards would
        // overwrite the player's turn and block the flow.
        _turn = Turn::Introduction;
        tutorials->RunWelcome(tutorial, isOver);
    }
    player.SetChanged();
}

void FarmController::StartFirstLevel() {
    auto& player = AM::Get<Player>();
    if (farmType == Tillwick::FirstFarm && player.DidUserSkipFirstLocation()) {
        SetFirstLocationCompleted();
        player.SetChanged();
    }
    auto* game = AM::Find<Tillwick::IGameManager>();
    // These segments switch the mode directly; other players start through the switch controller.
    if (game && IsPlayerIn(Tillwick::FtueStartFromLevelSegments))
        return game->GameModeTransition(GameMode::Word);
    if (auto* farms = AM::Scene<VistasSwitchController>()) farms->PlayGame(false);
}

void FarmController::OpenNextTasks() {
    const auto last = AM::Get<Player>().LastTaskStatusForFarm(farmType);
    // May be null, and then GetNextTasks is asked without a starting point.
    TaskInfo* task = TasksUtility::GetTaskInfo(last, *_catalogue, farmType);
    const TasksUtility::NextTasks next = TasksUtility::GetNextTasks(*_catalogue, task);
    if (!next.tasks.empty()) {
        // The room's own controller takes over here and comes back through OpenBatch or AddTasks.
        if (isSeasonal) return NewTaskFoundEvent.raise(next);
        // When the location isn't open to the player yet, nothing is added, although there are
        // tasks.
        if (IsUserCanContinueVistas(next.location, true)) OpenBatch(next);
        return;
    }
    // With nothing new to open, a last task that isn't completed is put back on the list. The
    // status is read behind the test of `task`, which relies on GetTaskInfo finding none for a
    // missing status.
    if (!task || (last->isCompleted && last->task == task->name)) return;
    // From the highest batch on, only a group with ordinal 0 gets its task back. If that batch is
    // 12, a task of batch 12 in a group of ordinal 3 stops here, while one of batch 11, or of
    // batch 12 with ordinal 0, goes on.
    if (task->batch >= TasksUtility::GetMaxBatchIndex(*_catalogue) && task->taskGroup->ordinal != 0) return;
    AddTasks({task});
}

// `next.tasks` must not be empty, since its first entry is read for a new batch. Up to two stories
// are collected, the location's welcome and then the batch's script, and they are told in that
// order.
void FarmController::OpenBatch(const TasksUtility::NextTasks& next) {
    TasksEventsHelper::AddData(engine::format("CTAT:isNewBatch={0},newGroupName={1},newBatch={2}",
                                              {next.isNewBatch, next.location, next.batch}));
    auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    std::vector<Tillwick::TutorialInfo> waiting;
    if (next.isNewBatch && tutorials) {
        const TaskGroup* group = _catalogue->GetTaskGroup(next.location);
        if (group && tutorials->IsTutorialRequired(next.location)) {
            // Whoever has worked there already needs no welcome.
            const bool isNew = TasksUtility::GetCompletedTasksCountInLocation(next.tasks.front()) == 0;
            if (group->preScript && isNew) {
                waiting.push_back({next.location, group->preScript});
            } else {
                // There is nothing to tell, so the welcome is marked as watched without being
                // shown.
                tutorials->SetTutorialWatched(next.location, false);
            }
        }
        const auto script = _catalogue->TryGetBatchScript(next.batch);
        if (script && tutorials->IsTutorialRequired(script->name()))
            waiting.push_back({script->name(), script});
    }
    const auto* placements = AM::Find<PlacementCollection>();
    // While placements are busy the tasks open at once and the collected stories are left out,
    // without being marked as watched.
    if (waiting.empty() || (placements && placements->IsBusy())) {
        AddTasks(next.tasks);
    } else {
        // Keeps ContinueVistas from opening tasks while the stories run; RunBatchTutorials gives
        // the turn back when the list is empty.
        _turn = Turn::Introduction;
        RunBatchTutorials(std::move(waiting));
    }
}

// Takes the first story off the list and calls itself with the rest when it ends. With two waiting
// it is entered three times, with 2, 1 and 0 entries, and the last time opens the tasks.
void FarmController::RunBatchTutorials(std::vector<Tillwick::TutorialInfo> waiting) {
    if (waiting.empty()) {
        EndTurn(Turn::Introduction);
        // The tasks are picked again rather than carried through the stories, and only if none is
        // open, so any that were opened meanwhile aren't doubled.
        AddBatchTasks(true);
        if (auto* placements = AM::Find<PlacementCollection>()) {
            (*placements)["SetCompletedEnd"];
            placements->InvokeIfNotBusy("SetCompletedEnd", PlacementArgs(true));
        }
        if (auto* story = AM::Find<Tillwick::INovelController>()) story->Exit(true);
        return;
    }
    // A copy, because the erase moves the next entry into its place.
    const Tillwick::TutorialInfo tutorial = waiting.front();
    waiting.erase(waiting.begin());
    // Marked as watched only at its end, so a story that was broken off remains unmarked.
    const auto next = [self = engine::Ref(this), waiting, name = tutorial.name] {
        if (!self) return;
        AM::Get<Tillwick::ITutorialController>().SetTutorialWatched(name, true);
        self->RunBatchTutorials(waiting);
    };
    // The controller can be taken for granted here: OpenBatch fills the list only when it has
    // found one.
    AM::Get<Tillwick::ITutorialController>().RunWelcome(tutorial.name, next, tutorial.script);
}

// A task without a group is passed over, as the group's name serves as its location. The player is
// saved once for the whole list.
void FarmController::AddTasks(const std::vector<TaskInfo*>& tasks) {
    for (const TaskInfo* task : tasks) {
        if (task->taskGroup) AddTask(task->taskGroup->name, task->name, true);
    }
    Save();
}

// Doesn't save: AddTasks does so after its loop, and other callers have to see to it. False when
// the task couldn't be added; the current group then stays as it was.
bool FarmController::AddTask(const std::string& location, const std::string& task, bool markChanged) {
    TaskInfo* added = TasksUtility::AddTask(location, task, *_catalogue);
    if (added) _currentTaskGroup = added->taskGroup;
    if (added && markChanged) AM::Get<Player>().SetChanged();
    UpdateLocationsAutoFade();
    return added != nullptr;
}

void FarmController::AddBatchTasks(bool onlyWhenNoneOpen) {
    TasksUtility::AddBatchTasks(
        onlyWhenNoneOpen, *_catalogue, [this](const auto& tasks) { AddTasks(tasks); }, farmType);
}

std::vector<TaskInfo*> FarmController::GetTaskInfos(const Tillwick::TaskStatusList& statuses) {
    return TasksUtility::GetTaskInfos(statuses, *_catalogue, farmType);
}

void FarmController::CheatTaskChanged(int index) {
    TasksUtility::CheatTaskChanged(
        index, *_catalogue, [this](const auto& tasks) { AddTasks(tasks); }, [this] { LoadVistasState(); });
}

void FarmController::CheatTaskBatchedChanged(int batch, bool isCheat) {
    TasksUtility::CheatTaskBatchedChanged(
        batch, *_catalogue, [this](const auto& tasks) { AddTasks(tasks); }, [this] { LoadVistasState(); },
        isCheat);
    // Jumping to a batch carries the flow on from there, which CheatTaskChanged doesn't do.
    ContinueVistas();
}

// Choosing and paying a task

bool FarmController::UserSelectedCompleteTaskInExchangeForShovels(TaskInfo* task, const std::string& sender) {
    return UserSelectedTask(task, false, sender);
}

bool FarmController::UserSelectedCompleteTaskForWatchingVideo(TaskInfo* task, const std::string& sender) {
    return UserSelectedTask(task, true, sender);
}

// What can refuse the task comes before the payment, and the fields of the running task change
// only after it. A false result therefore means that nothing was paid.
bool FarmController::UserSelectedTask(TaskInfo* task, bool isPaidByVideo, const std::string& sender) {
    const auto* looks = AM::Scene<ChangeChoiceController>();
    if (looks && looks->RechoicesBlokerActive()) return false;
    // Its story would be told where he goes.
    const auto* game = AM::Find<Tillwick::IGameManager>();
    if (game && game->IsLeaving()) return false;
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // Closed before AskForMissingShovels opens its window, which would otherwise be closed too.
    // This happens even if the task is refused further down.
    if (popups) popups->ForceCloseAllPopups();
    auto* player = AM::Find<Player>();
    if (!player || !task || !task->taskGroup) {
        engine::logError("Failed to run UserSelectedTask. Source:" + sender + ". " +
                         TasksEventsHelper::Text());
        return false;
    }
    if (task->taskGroup->farm != player->CurrentFarm()) return false;
    // A second tap on the same button must not pay twice.
    const auto status = player->FindTaskStatus(task->taskGroup->name, task->name, 0, false);
    // Only a running repair blocks the choice. During a celebration the next task may already be
    // paid for.
    if (_turn == Turn::Repair || (status && status->isCompleted)) return false;

    // With a cost of 3 and 5 shovels, 3 - 5 = -2 and the task goes on; with 1 shovel, 2 are
    // missing, the window opens and the result is false.
    if (!isPaidByVideo && AskForMissingShovels(*task)) return false;
    const std::int64_t price = isPaidByVideo ? 0 : TasksUtility::ShovelCost(task);
    // A free task or one paid by video leaves the inventory alone. Consume can still refuse, and
    // nothing has been changed by then.
    if (price > 0 && !player->UserInventory().Consume({SkuId::Shovel, price},
                                                      {"UsageInVistasTasks", "VistasController"})) {
        return false;
    }
    _didWatchRVForLastTask = isPaidByVideo;
    _currentTaskGroup = task->taskGroup;
    if (auto* location = LocationOf(task->name)) location->HighlightItem(task->name, true);
    player->SetLastCompletedBatchIndex(task->batch);
    // The running task, the turn and the owed reward are set before RunTask, whose callback may
    // come before it returns: SetCompleted takes `_runningTask` and moves the turn on to
    // Celebration.
    _runningTask = _catalogue->Share(task);
    _turn = Turn::Repair;
    OweLocationReward(*task);
    const bool isRunning = TasksUtility::RunTask(
        task,
        [self = engine::Ref(this)] {
            if (self) self->SetCompleted();
        },
        sender);
    // When no story starts, the turn goes back to the player. The result is still true, because
    // the task has been paid for.
    if (!isRunning) EndTurn(Turn::Repair);
    TaskSelectedEvent.raise();
    return true;
}

// Its reward is the player's from now on, whatever happens to the story and the pop-up that shows it.
void FarmController::OweLocationReward(const TaskInfo& task) const {
    auto* rewards = AM::Find<Tillwick::ILocationRewardFeature>();
    if (!rewards) return;
    if (CompletesSubLocation(task)) rewards->Owe(task.groupName);
    // The task itself isn't counted as completed yet, so 1 left means that it is the last: 7 tasks
    // with 6 completed owe the reward, with 5 completed they don't. Counted after completion the
    // difference would be 0, and the reward would be missed.
    const int left = static_cast<int>(task.taskGroup->tasks.size()) -
                     TasksUtility::GetCompletedTasksCountInLocation(&task);
    if (left == 1) rewards->Owe(task.groupName);
}

bool FarmController::AskForMissingShovels(TaskInfo& task, std::function<void()> playNextLevel) {
    // Zero or negative when he has enough; what is read as missing is meaningful only after this
    // method has returned true.
    _shovelsNeed = TasksUtility::ShovelCost(&task) - AM::Get<Player>().Shovels();
    if (_shovelsNeed <= 0) return false;
    _unpaidTask = _catalogue->Share(&task);
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        const OutOfShovelsPopupInData place{.LevelCompletedPlacement = playNextLevel != nullptr};
        Marrowtap::PopupCallbacks callbacks;
        callbacks.CloseCompleted = [playNextLevel](Marrowtap::APopup*, bool, const std::any&,
                                                   const std::any& outData) {
            // Null when the window closes without this kind of answer, for instance by being
            // dismissed, and then no level begins.
            const auto* choice = std::any_cast<OutOfShovelsPopupOutData>(&outData);
            if (choice && choice->PlayNextLevelSelected && playNextLevel) playNextLevel();
        };
        popups->Show(PopupID::out_of_shovels, place,
                     {.Name = "out_of_shovels", .TriggerPlace = "UserSelectedTask::UserSelectedTask"},
                     std::move(callbacks));
    }
    if (auto* hud = AM::Scene<UIVistasHUD>(); hud && isSeasonal) {
        hud->SetTaskTabLobbyIconsState(true);
        hud->ShowHUD();
    }
    Event("no_shovels_dialog").AddParameter("task_info", task.name).Send();
    // True even where no window could be shown, so that the caller doesn't start a task that can't
    // be paid.
    return true;
}

// After the story

void FarmController::SetCompleted() {
    _turn = Turn::Celebration;
    // Emptied here, so the same task can't be completed twice. The shared pointer travels through
    // the callbacks and keeps the task alive; it may be null, which CompleteTask handles.
    const TaskInfoPtr task = std::exchange(_runningTask, nullptr);
    // One funnel goes along with the messages of this completion, so they can be tied together.
    const auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = ModeId();
    if (task) SendTaskEnded(*task);
    if (IsOutOfContent()) {
        auto end = Event("end_of_content");
        if (task) {
            end.AddParameter("task_info", task->name)
                .AddParameter("task_ordinal", task->orderNumber)
                .AddParameter("location", task->groupName);
        }
        end.Send();
    }
    const auto* data = FarmData();
    if (const auto room = task && data ? data->TryGetSeasonalViewAfterTask(task->name) : std::nullopt) {
        AM::Get<Player>().Core().SetActiveSeasonalInVistas(*room);
    }
    // Comes after the room has been made active, so that the save contains it, and before the
    // placements, which may take their time.
    if (auto* saves = AM::Find<Marrowtap::SaveManager>()) saves->SaveAndPushToFirebase();
    Invoke("TaskCompleted", task ? PlacementArgs(task->name) : PlacementArgs(),
           [self = engine::Ref(this), task, funnel] {
               if (self) self->CompleteTask(task, funnel);
           });
}

void FarmController::SendTaskEnded(const TaskInfo& task) const {
    namespace Events = Analytics::Events;
    if (auto* analytics = AM::Find<Analytics::IAnalyticsProvider>()) {
        Events::EndedTask ended{task.name, task.orderNumber, task.groupName,
                                static_cast<int>(TasksUtility::ShovelCost(&task))};
        // The install kind takes precedence over the video: with both, the flag is false and the
        // type "LowCpmRvInstall". A watched video alone gives true and "RV", neither of them false
        // and "Shovels".
        ended.IsRewardedVideo = _didWatchRVForLastTask && !task.isLowEcpmRVInstall;
        ended.CompletionType = task.isLowEcpmRVInstall  ? "LowCpmRvInstall"
                               : _didWatchRVForLastTask ? "RV"
                                                        : "Shovels";
        if (isSeasonal) ended.SeasonalRoomId = farmType;
        Events::TaskEvents::SendTaskEnded(*analytics, ended);
    }
    if (auto* attribution = AM::Find<Analytics::Singular::SingularAnalyticsProvider>()) {
        Events::TaskEvents::SendTaskNumberCompleted(*attribution, AM::Get<Player>().CompletedTasks());
    }
}

bool FarmController::CompletesSubLocation(const TaskInfo& task) const {
    const auto* data = FarmData();
    const auto* location = data ? data->FindLocation(task.groupName) : nullptr;
    if (!location || !location->_isComplex || location->_lastTasksIDsOfSubLocation.empty()) return false;
    // The last part ends with the location itself.
    const auto& last = location->_lastTasksIDsOfSubLocation;
    // For parts that end with A, B and C, tasks A and B give true and C gives false. A single id
    // leaves an empty range and gives false. Stepping back from the end needs the list to be
    // non-empty, which is tested above.
    return std::find(last.begin(), last.end() - 1, task.name) != last.end() - 1;
}

void FarmController::CompleteTask(TaskInfoPtr task, Tracking::FunnelPtr funnel) {
    if (!task) {
        EndTask(nullptr);
        return Invoke("SetCompletedEnd");
    }
    // Captures by reference, so it must not outlive this call. The message goes out at one of
    // three moments: after a finished part, in CompleteLocation, or at the very end.
    const auto announce = [&] {
        Messenger::Send(
            Tillwick::VistasTaskCompletedMessage(farmType, task->groupName, task->name, isSeasonal, funnel));
    };
    if (!task->choicesList.empty()) Invoke("ChoiceSelected");
    const bool isPartCompleted = CompletesSubLocation(*task);
    if (isPartCompleted) {
        // Passes no `then`, so the announcement doesn't wait for the placement to end.
        Invoke("SubLocationCompleted", PlacementArgs(task->groupName));
        announce();
    }
    if (TasksUtility::IsLastLocationTask(task.get())) {
        Messenger::Send(Tillwick::VistasLocationCompletedMessage(task->farm, task->groupName, funnel));
        // The rest waits for the placement, and the turn stays on Celebration until
        // CompleteLocation reaches EndTask.
        return Invoke("LocationCompleted", PlacementArgs(task->groupName),
                      [self = engine::Ref(this), task, funnel] {
                          if (self) self->CompleteLocation(task, funnel);
                      });
    }
    // Comes before the placement, so ContinueVistas has already had its chance to open the next
    // tasks when SetCompletedEnd goes out.
    EndTask(task.get());
    Invoke("SetCompletedEnd");
    if (!isPartCompleted) announce();
}

void FarmController::CompleteLocation(TaskInfoPtr task, Tracking::FunnelPtr funnel) {
    Messenger::Send(
        Tillwick::VistasTaskCompletedMessage(farmType, task->groupName, task->name, isSeasonal, funnel));
    if (!IsOutOfContent()) return EndTask(task.get());
    Messenger::Send(Tillwick::VistasLocationCompleteSequenceEndedMessage(funnel));
    // The turn is given back only when this placement is over. The callback holds the shared task,
    // because EndTask takes a bare pointer.
    Invoke("OutOfContent", {}, [self = engine::Ref(this), task] {
        if (self) self->EndTask(task.get());
    });
}

// The turn is given back first, or ContinueVistas would do nothing. Listeners hear of the task
// last and find the farm already moved on; they have to accept null.
void FarmController::EndTask(TaskInfo* task) {
    EndTurn(Turn::Celebration);
    ContinueVistas();
    TaskCompletedEvent.raise(task);
}

// The first days

void FarmController::SetFirstLocationCompleted() {
    // These names serve both as tasks of FarmEntrance and as ids of the things they restore.
    static constexpr const char* tasks[] = {"FixEngine",      "FixEntrance",    "FixSign",        "ClearRoad",
                                            "ReplaceMailbox", "entrance_decor", "PushCarIntoFarm"};
    auto& player = AM::Get<Player>();
    for (const char* task : tasks) {
        // The record and the look are separate: the first marks the task as done, the second puts
        // the thing into state 1 at once, without animation.
        player.SetTaskDone("FarmEntrance", task, farmType);
        ChangeObjectState(task, 1, 0, {}, false);
    }
    if (const auto* data = FarmData()) player.SetUserWatchedTutorial(data->FirstTutorialOfTheFarm());
    player.SetUserWatchedTutorial("PostLevel1");
    player.SetUserWatchedTutorial("PostLevel2");
    LoadVistasState();
}

void FarmController::TutorialCheckRun() {
    auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    if (!tutorials) return;
    auto& player = AM::Get<Player>();
    const int level = player.LastLevelWon();
    // It counts as seen when it stands on the screen, or when he has found out by himself.
    const bool isTasksLessonDue =
        tutorials->IsTutorialRequired("Tasks") && player.GetCompletedTaskStatuses(farmType).empty();
    // Without a guide on the scene the lesson is dropped without notice.
    const auto explainTasks = [] {
        if (auto* guide = AM::Scene<Tillwick::IInGameTutorialController>())
            guide->TutorialStartCommand(Tillwick::TutorialNamesEnum::Tasks);
    };
    const auto openFirstTask = [&](const char* location, const char* task) {
        if (!isTasksLessonDue) return false;
        AddTask(location, task, true);
        explainTasks();
        return true;
    };
    // Stands before the test of the mode, so it applies wherever the player is; the cases below
    // need him to be on the farm.
    if (level == 1 && player.DidUserSkipFirstLocation()) {
        if (openFirstTask("TheStables", "FixWalls")) SetFirstLocationCompleted();
    } else if (Mode() != GameMode::Vistas) {
        return;
    } else if (level == 2) {
        if (tutorials->IsTutorialRequired("PostLevel2")) {
            Event("opening_tutorial").AddParameter("deep_link", "").Send();
            tutorials->RunTutorial("PostLevel2");
        }
        // He had gone on before the lesson came.
        if (isTasksLessonDue) explainTasks();
    } else if (level == 1 && tutorials->IsTutorialRequired("PostLevel1")) {
        // Its result isn't used: the event and the save follow even when the lesson isn't due. The
        // save is needed because AddTask only marks the player as changed.
        openFirstTask("FarmEntrance", "FixEngine");
        Event("opening_tutorial").AddParameter("deep_link", "").Send();
        Save();
    }
}

bool FarmController::RunInGameTutorial(const std::string& name, engine::Completion<> completed) {
    auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    auto* guide = AM::Scene<Tillwick::IInGameTutorialController>();
    const auto id = engine::parseEnum<Tillwick::TutorialNamesEnum>(name);
    // `completed` runs here too when no tutorial can start, so a caller that waits for it goes on.
    // False tells him that nothing was shown.
    if (!tutorials || !guide || !id || !tutorials->IsTutorialRequired(name)) {
        completed();
        return false;
    }
    // Whoever closes the game before its end sees it again.
    return guide->TutorialStartCommand(
        *id, [name] { AM::Get<Player>().SetTutorialWatched(name, true); }, std::move(completed));
}

}  // namespace Kestrova::Vistas
