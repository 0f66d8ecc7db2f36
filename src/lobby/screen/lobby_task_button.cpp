/*
 * Drives the farm's task button: one class draws it, the other decides what it stands for and what
 * a tap does. UpdateState asks Decide for a state, which is stored with the next task and its
 * price, and then redraws. Messages, a finished farm load and a one-second timer lead back there,
 * the timer only until the answer is final. OnClick and ShowState act on the stored state, so a
 * new state needs a branch in both. The counters are worked out apart from it, from tasks, gifts,
 * tiles and characters.
 */
#include "lobby/screen/lobby_task_button.h"

#include <algorithm>

#include "ads/api/task_videos.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "gifts/api/waiting_gifts.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "player/api/player_messages.h"
#include "puzzle/api/tiles.h"
#include "seasonal/api/seasonal_rooms.h"
#include "ui/api/early_tap.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "ui/toolkit/ui_safe_tool.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/loading/missing_content.h"
#include "vistas/tasks/tasks_utility.h"
#include "vistas/ui/task_list.h"

namespace Kestrova::Tillwick {

using engine::formatShown;
using Presentation::UISafeTool::SetSceneNodeActive;
using Vistas::FarmController;
using Vistas::LoadMissingContentController;
using Vistas::TaskInfo;
using Vistas::VistasSwitchController;

// The overlay and frame loaders may be missing, so the view tests them before use. It doesn't test
// the other parts.
ENGINE_DESCRIBE(LobbyTaskButtonView) {
    FIELD(_soloButton);
    FIELD(_soloButtonText);
    FIELD(locationNumberText);
    FIELD(_tasksCounterText);
    FIELD(_shovelSlider);
    FIELD(_locationProgress);
    FIELD(_newLocation);
    FIELD(_knownLocation);
    FIELD(_endOfContent);
    FIELD(_tasksCounter);
    FIELD(_dueCounter);
    FIELD(_dueCounterText);
    FIELD(_frameImage);
    FIELD(_mainBGLoader);
    OPTIONAL(_taskOverlayLoader);
    OPTIONAL(_taskFrameLoader);
    FIELD(_iconLoader);
}

void LobbyTaskButtonView::created() {
    // The view knows nothing of tasks: it passes the tap on as an event, which the controller
    // takes up in started().
    _soloButton->onClick.subscribe(life(), [this] { TaskShovelsButtonClick.raise(); });
    if (_taskOverlayLoader) {
        _taskOverlayLoader->ImageLoaded.subscribe(life(), [](Presentation::ImageLoader& loader) {
            // Nothing else in the view switches the overlay's image on, so it can stay disabled
            // until its picture has arrived.
            if (loader.Image()) loader.Image()->setEnabled(true);
        });
    }
}

void LobbyTaskButtonView::SetLocationNumber(int number) {
    SetLocalizedText(locationNumberText.get(),
                     Localized("lobby.tasks", "Area") + " " + std::to_string(number));
}

void LobbyTaskButtonView::SetLocationNumberVisibility(bool isVisible) {
    // ShowState calls this each frame, so the node is touched only when the value differs.
    if (locationNumberText->node().isSelfActive() != isVisible)
        locationNumberText->node().setActive(isVisible);
}

void LobbyTaskButtonView::SetLocationProgressActive(bool isActive) {
    SetSceneNodeActive(_locationProgress, isActive);
}

void LobbyTaskButtonView::SetNewLocationViewActive(bool isActive) {
    SetSceneNodeActive(_newLocation, isActive);
}

void LobbyTaskButtonView::SetKnownLocationViewActive(bool isActive) {
    SetSceneNodeActive(_knownLocation, isActive);
}

void LobbyTaskButtonView::SetEndOfContentViewActive(bool isActive) {
    SetSceneNodeActive(_endOfContent, isActive);
}

void LobbyTaskButtonView::SetTasksCounter(int count) {
    SetSceneNodeActive(_tasksCounter, count > 0);
    // One task shows as "!" and three show as "3". At zero the counter is hidden, so the text set
    // then isn't seen.
    _tasksCounterText->setText(count > 1 ? std::to_string(count) : "!");
}

void LobbyTaskButtonView::SetDueCounter(int count) {
    SetSceneNodeActive(_dueCounter, count > 0);
    _dueCounterText->setText(std::to_string(count));
}

void LobbyTaskButtonView::SetShovelsCost(int cost, std::int64_t shovels) {
    _soloButtonText->setText(formatShown("{0}/{1}", {shovels, cost}));
    // With 4 shovels and a cost of 10 the text reads 4/10 and the slider stands at 0.4. Enough
    // shovels, or a cost of zero, fill it; the test for zero also guards the division.
    _shovelSlider->setValue(
        cost != 0 && shovels < cost ? static_cast<float>(shovels) / static_cast<float>(cost) : 1);
}

void LobbyTaskButtonView::AssignMainBGImage(const std::string& url) {
    // The first sprite is kept before a picture can replace it, since an empty address brings it
    // back later. Kept after the load, the downloaded picture would become the usual one.
    if (!_usualBackground) _usualBackground = _mainBGLoader->Image()->sprite();
    url.empty() ? _mainBGLoader->SetSprite(_usualBackground) : _mainBGLoader->SetImageUrl(url);
}

void LobbyTaskButtonView::AssignTaskOverlayImage(const std::string& url) {
    // Unlike the background, the overlay has no way back: an empty address leaves it as it is.
    if (_taskOverlayLoader && !url.empty()) _taskOverlayLoader->SetImageUrl(url);
}

void LobbyTaskButtonView::AssignTaskFrameImage(const std::string& url) {
    // The frame is there only for a picture of its own; an empty address hides the node and starts
    // no load.
    SetSceneNodeActive(_frameImage, !url.empty());
    if (_taskFrameLoader && !url.empty()) _taskFrameLoader->SetImageUrl(url);
}

void LobbyTaskButtonView::ShowIcon(const std::string& url) {
    // As with the background, keep first and replace after. ShowSeasonalPicture relies on this
    // when a room is no longer offered.
    if (!_usualIcon) _usualIcon = _iconLoader->Image()->sprite();
    url.empty() ? _iconLoader->SetSprite(_usualIcon) : _iconLoader->SetImageUrl(url);
}

ENGINE_DESCRIBE(LobbyTaskButtonController) {
    FIELD(_view);
}

// Needs the player: without one it returns before any subscription is made, the one for the tap
// included. It draws once at the end, since the messages only tell of later changes.
void LobbyTaskButtonController::started() {
    auto* player = AM::Find<Player>();
    if (!player) return;
    player->UserInventory().ItemChanged.subscribe(life(), [this](const SkuItemChangedEventArgs& change) {
        // The price line shows shovels only, so changes to other items are ignored.
        if (change.Sku == SkuId::Shovel) ShowCost();
    });
    const auto progressAndState = [this](const auto&) {
        ShowProgress();
        UpdateState();
    };
    const auto progress = [this](const auto&) { ShowProgress(); };
    auto& messenger = Messaging::Messenger::Default();
    // Messages that can change what the button stands for lead to UpdateState. For the last three,
    // the change of language among them, it is enough to draw the number and the counters again.
    _messages.push_back(messenger.Register<VistasTaskCompletedMessage>(progressAndState));
    _messages.push_back(messenger.Register<BackToLobbyMessage>(progressAndState));
    _messages.push_back(messenger.Register<LoginMessage>(progressAndState));
    _messages.push_back(messenger.Register<FarmOpenedMessage>([this](const auto&) { UpdateState(); }));
    _messages.push_back(messenger.Register<VistasLocationCompletedMessage>(progress));
    _messages.push_back(messenger.Register<LobbyUIVisibilityChangedMessage>(progress));
    _messages.push_back(messenger.Register<LanguageChangedMessage>(progress));
    _view->TaskShovelsButtonClick.subscribe(life(), [this] { OnClick(); });
    if (const auto* configuration = AM::Find<IConfiguration>()) {
        _view->AssignTaskOverlayImage(GetLobbyTasksOverlayUrl(*configuration).value_or(""));
        _view->AssignTaskFrameImage(GetLobbyTaskFrameUrl(*configuration).value_or(""));
    }
    ShowProgress();
}

void LobbyTaskButtonController::enabled() {
    if (auto* loader = AM::Scene<IFarmLoader>()) {
        // Bound to the time in which the component is enabled, so it is made anew each time. A
        // finished load can settle a state that waited for it, such as NeedToLoadLocation; Normal
        // is left alone.
        loader->LoadFarmCompleted.subscribe(whileEnabled(), [this](const LoadFarmCompletedEventArgs&) {
            if (_currentState != TaskStates::Normal) UpdateState();
        });
    }
    UpdateState();
}

void LobbyTaskButtonController::update() {
    // ShowState reads the player's level and IsOnFarm directly, so calling it each frame catches
    // changes that come without a message. The timer below runs only after Retry has set it.
    ShowState();
    if (!_refreshTasks || _updateTimer <= 0) return;
    _updateTimer -= static_cast<float>(engine::Session::current().clock().deltaTime());
    if (_updateTimer <= 0) UpdateState();
}

// What it shows

int LobbyTaskButtonController::LocationNumber() const {
    // Counts locations over the farms in list order, up to the player's own. With 5 on the first
    // farm and the player in the third location of the second, the number is 5 + 3 = 8, or 7 if he
    // skipped the first location. Without a list of farms it is zero.
    const auto* content = AM::Scene<Vistas::ContentController>();
    const auto& player = AM::Get<Player>();
    if (!content || !content->Farms()) return 0;
    const std::string farm = player.CurrentFarm();
    const TaskStatusPtr last = player.LastTaskStatusForFarm(farm);
    const auto* first = content->GetFirstLocationOnTheFarm(farm);
    // The location of the latest task counts. Before any task it is the first one on the farm, and
    // if there is none the id stays empty.
    const std::string location = last ? last->group : first ? first->_locationId : std::string();
    int number = 0;
    for (const FarmData_SO* data : content->Farms()->Farms()) {
        const auto& locations = data->_locationsDataList;
        if (data->_farmStringType != farm) {
            number += static_cast<int>(locations.size());
            if (data->_farmStringType == FirstFarm && player.DidUserSkipFirstLocation()) --number;
            continue;
        }
        for (const auto& entry : locations) {
            ++number;
            // If no entry has the id, the loop runs out and the whole farm is counted. The break
            // after the loop keeps later farms out of the number.
            if (entry && entry->_locationId == location) break;
        }
        break;
    }
    return number;
}

void LobbyTaskButtonController::ShowProgress() {
    _view->SetLocationNumber(LocationNumber());
    ShowBadge();
}

void LobbyTaskButtonController::ShowBadge() {
    const auto& player = AM::Get<Player>();
    // MostCounted goes in as the limit, so the counter need not show the full number of open
    // tasks.
    _view->SetTasksCounter(
        static_cast<int>(player.GetAvailableTaskStatuses(MostCounted, player.CurrentFarm()).size()));
    _view->SetDueCounter(CountWhatIsDue());
}

namespace {

// How much of that the player had seen when he last pressed the button.
constexpr const char* seenNewsKey = "task_button_seen_news";

// Gifts and tiles that wait for him.
int CountNews() {
    // Offline the count is zero, whatever the two features still hold.
    if (!HasInternet()) return 0;
    const auto* gifts = AM::Find<IGiftsFeature>();
    const auto* tiles = AM::Find<ITileFeature>();
    // A feature that is missing or not ready adds nothing. A negative tile counter is taken as
    // zero, so it can't use up gifts: 2 gifts and a counter of -1 make 2.
    const auto waiting =
        gifts && gifts->IsInitializedAndEnabled() ? gifts->GetAvailableGifts().size() : std::size_t(0);
    return static_cast<int>(waiting) + (tiles && tiles->IsReady() ? std::max(0, tiles->GetCounter()) : 0);
}

}  // namespace

// Tasks for which the shovels are there, and who and what has come since he looked.
int LobbyTaskButtonController::CountWhatIsDue() const {
    // Adds up three counts. With 3 open tasks of which one can be paid, 5 news of which 3 are
    // seen, and one new character, the result is 3 + 2 + 1 = 6. One task that can be paid is
    // enough for the open ones to count, and without an active farm none do.
    constexpr int mostTasks = 4;
    auto& player = AM::Get<Player>();
    FarmController* farm = VistasSwitchController::ActiveFarm();
    const auto open = player.GetAvailableTaskStatuses(mostTasks, player.CurrentFarm());
    const auto tasks = farm && !open.empty() ? farm->GetTaskInfos(open) : std::vector<TaskInfo*>();
    const bool canPay = std::ranges::any_of(tasks, [&](const TaskInfo* task) {
        return Vistas::TasksUtility::ShovelCost(task) <= player.Shovels();
    });
    auto& preferences = engine::Preferences::current();
    // With nothing stored yet, the default makes seen equal to news, so a first run reports
    // nothing new. If the count has dropped below the mark, the mark follows it: with 5 seen and 2
    // waiting it becomes 2, so that a third one counts as new later. This const method therefore
    // writes to the preferences.
    const int news = CountNews(), seen = preferences.getInt(seenNewsKey, news);
    if (!preferences.has(seenNewsKey) || seen > news) preferences.setInt(seenNewsKey, news);
    const int newCharacters = player.Core().KnownCharacters().Count() - player.Info().seenCharacters;
    // Negative differences are cut to zero, so that one source can't take away what another adds.
    return (canPay ? static_cast<int>(open.size()) : 0) + std::max(0, news - seen) +
           std::max(0, newCharacters);
}

void LobbyTaskButtonController::ShowCost() {
    // The stored price belongs to _nextTaskInfo and may be out of date without it, so it is drawn
    // only while there is a task.
    if (_nextTaskInfo) _view->SetShovelsCost(_nextTaskShovelsCost, AM::Get<Player>().Shovels());
    ShowBadge();
}

void LobbyTaskButtonController::ShowState() {
    const auto* player = AM::Find<Player>();
    // UpdateState has the same limit of one won level; the two must change together.
    const bool isShown = player && player->LastLevelWon() >= 1 && IsOnFarm();
    if (_view->node().isSelfActive() != isShown) _view->SetActive(isShown);
    const bool isAtEnd = _currentState == TaskStates::OutOfFarmAndSeasonalTasks;
    const bool isFarmComplete = _currentState == TaskStates::FarmComplete;
    // In a seasonal room, things have prices of their own.
    const bool leadsToRoom = _isSeasonalViewActive || _currentState == TaskStates::OutOfFarmTasks;
    // At most one of the parts shows: progress with the location's number, a new farm, a known
    // farm or the end of the content. If the button leads to a seasonal room, none of them does.
    const bool leadsToTask = !isAtEnd && !isFarmComplete && !leadsToRoom;
    _view->SetLocationProgressActive(leadsToTask);
    const FarmData_SO* next = isFarmComplete ? NextFarm() : nullptr;
    const auto& visited = AM::Get<Player>().Info().visitedFarms;
    // Without a next farm this is false, so a completed farm then shows the view for a new
    // location.
    const bool isKnown = next && std::ranges::find(visited, next->_farmStringType) != visited.end();
    _view->SetNewLocationViewActive(isFarmComplete && !isKnown);
    _view->SetKnownLocationViewActive(isKnown);
    _view->SetEndOfContentViewActive(isAtEnd);
    _view->SetLocationNumberVisibility(leadsToTask);
}

// What it stands for

void LobbyTaskButtonController::Retry() {
    // Asks for another UpdateState in one second. A call before that restarts the wait, so
    // attempts don't pile up.
    constexpr float interval = 1;
    _refreshTasks = true;
    _updateTimer = interval;
}

void LobbyTaskButtonController::UpdateState() {
    auto* player = AM::Find<Player>();
    // The player, his first win or the farm may still come, so both early exits keep the timer
    // going. They leave the button as it was last drawn.
    if (!player || player->LastLevelWon() < 1 || !isActive()) return Retry();
    FarmController* farm = VistasSwitchController::ActiveFarm();
    if (!farm || !player->HasAnyTasks(player->CurrentFarm())) return Retry();
    const bool isFinal = Decide(*farm);
    // Only a final answer stops the timer; messages can still lead to a new decision.
    if (isFinal) {
        _refreshTasks = false;
    } else {
        Retry();
    }
    ShowState();
    ShowProgress();
    ShowSeasonalPicture();
    // Comes last, when state, counters and picture are up to date.
    farm->TutorialCheckRun();
}

namespace {

// A room that runs, or that the player has begun, and where he still has something to do.
const SeasonalRoom* OpenRoom() {
    const auto* rooms = AM::Find<ISeasonalRoomsFeature>();
    if (!rooms || !rooms->IsInitializedAndEnabled()) return nullptr;
    const auto& player = AM::Get<Player>();
    const std::vector<const SeasonalRoom*> all = rooms->SeasonalRooms();
    // The first match in the feature's own order wins.
    const auto found = std::ranges::find_if(all, [&](const SeasonalRoom* room) {
        return (room->IsActive() || player.HasAnyTasks(room->FarmId)) &&
               !player.DidFarmMarkedCompleted(room->FarmId);
    });
    return found == all.end() ? nullptr : *found;
}

}  // namespace

const SeasonalRoom* LobbyTaskButtonController::OptionalRoom() const {
    const auto* rooms = AM::Find<ISeasonalRoomsFeature>();
    // After the offer has been made once, the flag keeps the room null here, and both the tap and
    // the picture go by that.
    const SeasonalRoom* room = rooms && rooms->IsInitializedAndEnabled() && !_isOptionPopupShowed
                                   ? rooms->ActiveSeasonalRoom()
                                   : nullptr;
    const auto& player = AM::Get<Player>();
    const bool isOffered = room && room->ShowOptionalSeasonalPopup && room->IsActive() &&
                           player.LastLevelWon() >= rooms->MinLevel() &&
                           !player.DidFarmMarkedCompleted(room->FarmId);
    return isOffered ? room : nullptr;
}

void LobbyTaskButtonController::ShowSeasonalPicture() {
    const SeasonalRoom* room = OptionalRoom();
    // An empty address brings back the usual icon, so the same call sets and clears the offer's
    // look. A room without a background of its own gets the configured one.
    _view->ShowIcon(room ? room->VistasTaskButtonIconUrl : "");
    const auto* configuration = AM::Find<IConfiguration>();
    const std::string usual = configuration ? GetLobbyTasksBackgroundUrl(*configuration).value_or("") : "";
    _view->AssignMainBGImage(
        room && !room->VistasTaskButtonBackgroundUrl.empty() ? room->VistasTaskButtonBackgroundUrl : usual);
}

// Returns true when the answer is final and the timer may stop. The order is the priority: an
// unfinished seasonal room, the next task on the farm, a completed farm with another to go to, and
// last what remains when there is no task.
bool LobbyTaskButtonController::Decide(FarmController& farm) {
    const auto& player = AM::Get<Player>();
    const std::string farmId = player.CurrentFarm();
    const auto* farms = AM::Scene<VistasSwitchController>();
    const auto* content = AM::Scene<Vistas::ContentController>();
    const auto* data = content && content->Farms() ? content->Farms()->Find(farmId) : nullptr;
    const bool isNextFarmOpen = farms && farms->IsNextFarmAvailableInConfig(farmId);
    const auto* rooms = AM::Find<ISeasonalRoomsFeature>();
    const std::string room = player.Core().ActiveSeasonalInVistasId();
    // The room gives way once the current farm is completed and the next one is open. Otherwise
    // the button would go on leading to the room instead of the new farm.
    _isSeasonalViewActive = rooms && rooms->GetSeasonalRoomItemByFarmId(room) &&
                            !player.DidFarmMarkedCompleted(room) &&
                            !(player.DidFarmMarkedCompleted(farmId) && isNextFarmOpen);
    if (_isSeasonalViewActive) {
        // Cleared so that ShowCost doesn't write the price of a farm task on a button that leads
        // to a room.
        _nextTaskInfo = nullptr;
        _currentState = TaskStates::Normal;
        return true;
    }
    _nextTaskInfo = farm.TaskGroupsC().Share(FindNextTask(farm));
    if (_nextTaskInfo) {
        const bool isLoaded = LoadMissingContentController::IsLocationLoadedById(_nextTaskInfo->groupName);
        // While the location isn't loaded the answer isn't final: the timer asks again each
        // second, and a tap in the meantime goes to the download.
        _currentState = isLoaded ? TaskStates::Normal : TaskStates::NeedToLoadLocation;
        // Must be stored before ShowCost, which draws the price from this member.
        _nextTaskShovelsCost = Vistas::TasksUtility::ShovelCost(_nextTaskInfo.get());
        ShowCost();
        return isLoaded;
    }
    if (player.DidFarmMarkedCompleted(farmId) && isNextFarmOpen && data && data->IsFarmDeveloped) {
        _currentState = TaskStates::FarmComplete;
        return true;
    }
    // If the next farm is open but the step above didn't apply, the state is Normal without a
    // task, and the timer keeps asking. Without a next farm the answer is final, and an open room
    // decides between the two end states.
    _currentState = isNextFarmOpen ? TaskStates::Normal
                    : OpenRoom()   ? TaskStates::OutOfFarmTasks
                                   : TaskStates::OutOfFarmAndSeasonalTasks;
    return !isNextFarmOpen;
}

TaskInfo* LobbyTaskButtonController::FindNextTask(FarmController& farm) const {
    const auto& player = AM::Get<Player>();
    const TaskStatusList completed = player.GetCompletedTaskStatuses(farm.FarmType());
    const auto& locations = farm.TaskGroupsC().groups;
    if (completed.empty()) {
        // Nothing is completed yet, so the first task of the first location is next, or null if
        // there is none.
        const bool hasTask = !locations.empty() && !locations.front()->tasks.empty();
        return hasTask ? locations.front()->tasks.front().get() : nullptr;
    }
    // The batch of the last entry in the list is the lower limit. If that is 2, the first
    // unfinished task of batch 2 or higher is taken, and one left over from batch 1 is passed
    // over.
    const int lastBatch = completed.back()->batch;
    for (const auto& location : locations) {
        if (!farm.IsUserCanContinueVistas(location->name, true)) continue;
        for (const auto& task : location->tasks) {
            const bool isDone = std::ranges::any_of(completed, [&](const TaskStatusPtr& status) {
                // Both names must agree, so that tasks with the same name in two locations stay
                // apart.
                return status->task == task->name && status->group == location->name;
            });
            if (task->batch >= lastBatch && !isDone) return task.get();
        }
    }
    return nullptr;
}

// A tap

void LobbyTaskButtonController::OnClick() {
    // A tap counts as having looked, wherever it leads, so gifts, tiles and characters are marked
    // as seen before a branch can return. ShowBadge must follow these writes, or the counter would
    // still show the old difference.
    engine::Preferences::current().setInt(seenNewsKey, CountNews());
    auto& player = AM::Get<Player>();
    player.Info().seenCharacters = player.Core().KnownCharacters().Count();
    player.SetChanged();
    ShowBadge();
    if (_currentState == TaskStates::OutOfFarmTasks ||
        _currentState == TaskStates::OutOfFarmAndSeasonalTasks) {
        // Looked up anew, since the rooms may have changed after the last decision.
        const SeasonalRoom* room = OpenRoom();
        return room ? VistasSwitchController::GoToSeasonalRoom(room->FarmId) : TellEndOfContent();
    }
    // If there is no farm to go to, the tap falls through to the checks below.
    if (_currentState == TaskStates::FarmComplete && TryGoToNextFarm()) return;
    if (_isSeasonalViewActive)
        return VistasSwitchController::GoToSeasonalRoom(AM::Get<Player>().Core().ActiveSeasonalInVistasId());
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (OptionalRoom() && popups) {
        // Set first, so that ShowSeasonalPicture finds no offer and restores the usual look, and
        // so that the OnClick from the popup's callback goes past this branch instead of opening
        // the popup again.
        _isOptionPopupShowed = true;
        ShowSeasonalPicture();
        const SeasonalOptionsScreenPopupInData options{[self = engine::Ref(this)] {
            if (self) self->OnClick();
        }};
        popups->Show(PopupID::seasonal_options_popup, options,
                     {.Name = "seasonal_options_popup", .TriggerPlace = "LobbyTaskButton"});
        return;
    }
    if (_currentState == TaskStates::NeedToLoadLocation) return DownloadLocation();
    FarmController* farm = VistasSwitchController::ActiveFarm();
    // Videos come before the exchange for shovels; true means that the tap is dealt with.
    if (_nextTaskInfo && TryOfferVideos()) return;
    if (farm && _nextTaskInfo)
        farm->UserSelectedCompleteTaskInExchangeForShovels(_nextTaskInfo.get(), "lobby");
}

bool LobbyTaskButtonController::TryOfferVideos() const {
    const auto* videos = AM::Find<ITasksRvCostFeature>();
    auto* placements = AM::Find<PlacementCollection>();
    const std::string& task = _nextTaskInfo->name;
    // The offer is for a player who is short of shovels: at a cost of 10, having 10 already fails
    // the first test, and the tap goes on to the exchange. The caller must have checked
    // _nextTaskInfo, which is used here without a test.
    if (AM::Get<Player>().Shovels() >= _nextTaskShovelsCost || !videos || !placements ||
        !videos->IsRvOptionAvailable(task) || !videos->CanShowVideoForTask(task))
        return false;
    // Closed first, so that the choice of tasks doesn't meet other open popups.
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ForceCloseAllPopups();
    Vistas::ChooseTaskInData data;
    data.ShowShovels = false;
    placements->Invoke(std::make_shared<Vistas::ChooseTaskAction>(std::move(data), nullptr,
                                                                  std::make_shared<Tracking::Funnel>()));
    return true;
}

void LobbyTaskButtonController::TellEndOfContent() {
    auto* placements = AM::Find<PlacementCollection>();
    // IsTapEarly is given this same call as its callback; if it returns true, nothing opens now.
    if (!placements || IsTapEarly(*this, [this] { TellEndOfContent(); })) return;
    const auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = "LobbyTaskButtonController";
    funnel->Trigger = "button_click";
    placements->Invoke(
        std::make_shared<Marrowtap::PopupAction>(PopupID::end_of_content_popup, nullptr, funnel));
}

const FarmData_SO* LobbyTaskButtonController::NextFarm() const {
    const auto* content = AM::Scene<Vistas::ContentController>();
    const auto& player = AM::Get<Player>();
    // Only a completed current farm has a next one.
    if (!content || !content->Farms() || !player.DidFarmMarkedCompleted(player.CurrentFarm())) return nullptr;
    const auto* open = AM::Find<Vistas::IVistasContentAvailability>();
    for (const FarmData_SO* data : content->Farms()->Farms()) {
        const std::string& id = data->_farmStringType;
        // The first farm that isn't completed is taken, except that the one named by the content
        // state counts even if completed. With A and B completed and C not, the answer is C, or B
        // if the content state names it.
        if (player.DidFarmMarkedCompleted(id) && !(open && open->ContentState().FarmId == id)) continue;
        return data;
    }
    return nullptr;
}

bool LobbyTaskButtonController::TryGoToNextFarm() const {
    auto* farms = AM::Scene<VistasSwitchController>();
    const FarmData_SO* next = NextFarm();
    if (!farms || !next) return false;
    // Nobody waits for the switch: true means that it was started, not that it is done.
    farms->SwitchFarmsAsync(next->_farmStringType).forget();
    return true;
}

void LobbyTaskButtonController::DownloadLocation() const {
    // The loader is expected among the parents of this node; without one the tap has no effect.
    auto* loader = node().getInParents<LoadMissingContentController>();
    if (loader) loader->DownloadInPopup("LobbyTaskButton");
}

}  // namespace Kestrova::Tillwick
