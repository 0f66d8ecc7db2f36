/*
 * Lets testers move through the farms without playing: they can rewrite the saved progress,
 * complete a farm, go on to the next, show locations as fakes, outline what can be touched and
 * open the seasonal room. The largest piece is GoToTaskCheat, whose three lists depend on each
 * other from farm to location to task, and whose button turns the three indices into a new
 * progress. Farm data comes from the scene's ContentController and the current farm from
 * VistasSwitchController; both are looked up anew at each use, because either can be absent.
 */
#include "debug/farm_tools.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/input/collider.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_data.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/go_to_next_farm_action.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/change_choice_handler.h"
#include "vistas/scene/location_behaviour.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {

using Vistas::ContentController;
using Vistas::FarmController;
using Vistas::VistasSwitchController;

ENGINE_DESCRIBE(GoToTaskCheat) {
    FIELD(_farmsDropdown);
    FIELD(_locationsDropdown);
    FIELD(_tasksDropdown);
    FIELD(_button);
}
ENGINE_DESCRIBE(CompleteFarmCheat) {
    FIELD(button);
}
ENGINE_DESCRIBE(FakesQaToolDebug) {
    FIELD(_fakeButton);
    FIELD(_realButton);
    FIELD(_allFakeButton);
    FIELD(_allRealButton);
    FIELD(_dropdown);
}
ENGINE_DESCRIBE(Collider2DVisualizer) {}
ENGINE_DESCRIBE(VistasCollidersToggle) {
    // May stay unset: enabled() then takes the toggle on the component's own node.
    OPTIONAL(_toggle);
}
ENGINE_DESCRIBE(DebugSwitchToNextFarmHelper) {
    FIELD(_nextFarm);
}
ENGINE_DESCRIBE(DebugOpenSeasonalViewButton) {
    FIELD(_openSeasonalViewButton);
}

namespace {

// Null as long as the scene has no ContentController, so its callers test the result before they
// use it.
const IFarmDataSet* AllFarms() {
    const auto* content = AM::Scene<ContentController>();
    return content ? content->Farms() : nullptr;
}

// Gives an empty list when there are no farms, so that loops over it need no test of their own.
std::vector<FarmData_SO*> CombinedFarms() {
    const auto* farms = AllFarms();
    return farms ? farms->CombinedData() : std::vector<FarmData_SO*>();
}

}  // namespace

// A choice in one list rebuilds what depends on it, and the order matters: UpdateTaskOptions()
// reads the location that UpdateLocationOptions() has just settled, and UpdateGoButton() reads
// both. A chosen task changes nothing but its index, since the button already shows whenever there
// is a task to choose.
void GoToTaskCheat::created() {
    _button->onClick.subscribe(life(), [this] { OnGoClick(); });
    _farmsDropdown->onChanged.subscribe(life(), [this](int index) {
        _selectedFarm = index;
        UpdateLocationOptions();
        UpdateTaskOptions();
        UpdateGoButton();
    });
    _locationsDropdown->onChanged.subscribe(life(), [this](int index) {
        _selectedLocation = index;
        UpdateTaskOptions();
        UpdateGoButton();
    });
    _tasksDropdown->onChanged.subscribe(life(), [this](int index) { _selectedTask = index; });
}

// The farms are known once the farm's scene stands, which may be after the console.
void GoToTaskCheat::enabled() {
    // Filled once and then kept. A map that is still empty is tried again at the next enabling,
    // which covers a console opened before the farms were there.
    if (_farmTasks.empty()) LoadFarmTasks();
    UpdateFarmOptions();
    UpdateLocationOptions();
    UpdateTaskOptions();
    UpdateGoButton();
}

void GoToTaskCheat::LoadFarmTasks() {
    for (const FarmData_SO* farm : CombinedFarms()) {
        auto* tasks = engine::findDataAsset<TaskCollection_SO>(farm->_tasksAsset.key());
        // A farm whose tasks are missing or empty gets no entry, and TasksOf() later answers null
        // for it.
        if (tasks && tasks->Count() > 0) {
            _farmTasks[farm->_farmStringType] = tasks;
        } else {
            engine::logError(farm->name() + " Failed reading tasks ! ! !");
        }
    }
}

// Shows the list with new texts and keeps the former choice where it still fits, otherwise takes
// the first. With three texts a selected 2 stays 2, while 5 or -1 becomes 0. The caller must store
// the returned index; for an empty list it is 0 as well, though there is nothing at 0.
int GoToTaskCheat::UpdateDropdown(engine::DropDown& list, const std::vector<std::string>& texts,
                                  int selected) {
    list.node().setActive(true);
    list.setOptions(texts);
    const int index = selected >= 0 && selected < std::ssize(texts) ? selected : 0;
    // Silent, because the callers refresh the dependent lists themselves, and a report through
    // onChanged would run the same chain a second time.
    list.selectSilently(index);
    list.refreshCaption();
    return index;
}

void GoToTaskCheat::UpdateFarmOptions() {
    _farmOptions.clear();
    if (const auto* farms = AllFarms())
        for (const FarmData_SO* farm : farms->Farms()) _farmOptions.push_back(farm->_farmStringType);
    _selectedFarm = UpdateDropdown(*_farmsDropdown, _farmOptions, _selectedFarm);
}

void GoToTaskCheat::UpdateLocationOptions() {
    _locationOptions.clear();
    const auto* farms = AllFarms();
    // _selectedFarm is 0 even when there are no farms, so the options must be tested before they
    // are indexed.
    const FarmData_SO* farm =
        farms && !_farmOptions.empty() ? farms->Find(_farmOptions[_selectedFarm]) : nullptr;
    if (farm)
        for (const auto& location : farm->_locationsDataList)
            if (location) _locationOptions.push_back(location->_locationId);
    // The index -1 stands for no location. It empties the task list in UpdateTaskOptions() and
    // hides the button in UpdateGoButton().
    if (_locationOptions.empty()) {
        _selectedLocation = -1;
        _locationsDropdown->node().setActive(false);
    } else {
        _selectedLocation = UpdateDropdown(*_locationsDropdown, _locationOptions, _selectedLocation);
    }
}

void GoToTaskCheat::UpdateTaskOptions() {
    _taskOptions.clear();
    // A location of 0 or more also proves that its farm was found, because the location options
    // are filled from that farm alone.
    if (_selectedLocation >= 0)
        for (const TaskData_SO* task :
             LoadLocationTasks(_farmOptions[_selectedFarm], _locationOptions[_selectedLocation]))
            _taskOptions.push_back(task->ID);
    if (_taskOptions.empty()) {
        _selectedTask = -1;
        _tasksDropdown->node().setActive(false);
    } else {
        _selectedTask = UpdateDropdown(*_tasksDropdown, _taskOptions, _selectedTask);
    }
}

// OnGoClick() indexes the options without tests and relies on the button being hidden while the
// location or the task is -1.
void GoToTaskCheat::UpdateGoButton() {
    _button->node().setActive(_selectedLocation >= 0 && _selectedTask >= 0);
}

// Looks in the map that LoadFarmTasks() has filled. The null for an unknown farm becomes an empty
// task list in both callers.
const TaskCollection_SO* GoToTaskCheat::TasksOf(const FarmData_SO& farm) const {
    const auto found = _farmTasks.find(farm._farmStringType);
    if (found != _farmTasks.end()) return found->second;
    engine::logError(farm.name() + " Failed reading tasks ! ! !");
    return nullptr;
}

// Matches the location without regard to case, and takes the whole farm when it is empty. The
// pointers lead into the collection's own _tasks, so the collection must outlive the result.
GoToTaskCheat::Tasks GoToTaskCheat::LoadLocationTasks(const std::string& farm,
                                                      const std::string& location) const {
    const auto* farms = AllFarms();
    const FarmData_SO* data = farms ? farms->Find(farm) : nullptr;
    const TaskCollection_SO* all = data ? TasksOf(*data) : nullptr;
    Tasks tasks;
    if (!all) return tasks;
    for (const TaskData_SO& task : all->_tasks)
        if (location.empty() || engine::equalsIgnoreCase(task.locationID, location)) tasks.push_back(&task);
    // Stable, so tasks of one batch keep the order of the collection: batches 20, 10, 20 become
    // 10, 20, 20 with the former first 20 still ahead of the other. The list on screen and
    // OnGoClick() both count in this order, so an index means the same task in both.
    std::ranges::stable_sort(tasks, {}, &TaskData_SO::batchID);
    return tasks;
}

// Gathers the batch over all locations of the farm, in the order of the collection, which
// LoadPreviousTaskStatus() uses to decide what came before a task.
GoToTaskCheat::Tasks GoToTaskCheat::LoadTasksWithTheSameBatch(int batch, const std::string& farm) const {
    const auto* farms = AllFarms();
    const FarmData_SO* data = farms ? farms->Find(farm) : nullptr;
    const TaskCollection_SO* all = data ? TasksOf(*data) : nullptr;
    Tasks tasks;
    if (!all) return tasks;
    for (const TaskData_SO& task : all->_tasks)
        if (task.batchID == batch) tasks.push_back(&task);
    return tasks;
}

// Walks the farms in their combined order up to and including the chosen one and collects the
// names of their tutorials. Each farm's tutorial for opening a new farm is left out, so it does
// not count as watched.
std::set<std::string> GoToTaskCheat::CompletedTutorials(const std::string& farm,
                                                        const std::string& location) const {
    std::set<std::string> names;
    for (const FarmData_SO* data : CombinedFarms()) {
        TutorialDataHolder tutorials;
        for (const auto& asset : data->_tutorialsDataList)
            if (asset) tutorials.InitTutorialData(asset->batches);
        for (const TutorialInfo& tutorial : tutorials.TutorialsList)
            if (tutorial.name != data->OpenNewFarmTutorial()) names.insert(tutorial.name);
        // Earlier farms give their tutorials and nothing more. The chosen farm adds the location's
        // own id, if it has that location, and ends the walk.
        if (data->_farmStringType != farm) continue;
        if (data->FindLocation(location)) names.insert(location);
        break;
    }
    return names;
}

// Adds up the tasks before the chosen one: all of the earlier farms, those of the earlier
// locations in this farm, and _selectedTask itself, which must not be negative. With 10 tasks in
// an earlier farm, 4 in an earlier location and task index 3, the result is 2 * (10 + 4 + 3) = 34.
int GoToTaskCheat::GetCompletedLevelsCount() const {
    std::size_t tasks = static_cast<std::size_t>(_selectedTask);
    for (int i = 0; i < _selectedFarm; ++i) tasks += LoadLocationTasks(_farmOptions[i], {}).size();
    for (int i = 0; i < _selectedLocation; ++i)
        tasks += LoadLocationTasks(_farmOptions[_selectedFarm], _locationOptions[i]).size();
    return static_cast<int>(2 * tasks);
}

// Builds the statuses that end with the given task. In a farm whose batch holds A, B and C, task B
// gives A and B. If the batch holds just A and B, fewer than three, task B gives B alone.
TaskStatusList GoToTaskCheat::LoadPreviousTaskStatus(const std::string& farm, const std::string& location,
                                                     const TaskData_SO& task) const {
    TaskStatusList statuses;
    const Tasks batch = LoadTasksWithTheSameBatch(task.batchID, farm);
    constexpr std::size_t fullBatch = 3;
    if (batch.size() < fullBatch) {
        statuses.push_back(std::make_shared<TaskStatus>(location, task.ID, task.batchID, farm));
        return statuses;
    }
    for (const TaskData_SO* one : batch) {
        statuses.push_back(std::make_shared<TaskStatus>(one->locationID, one->ID, one->batchID, farm));
        if (one->ID == task.ID) break;
    }
    return statuses;
}

// Gives state 1 to each task of the chosen farm whose batch is not above the given one: of batches
// 10, 20 and 30, a batch of 20 takes the first two.
engine::OrderedMap<StateData> GoToTaskCheat::LoadPreviousVistas(int batch, const std::string& farm) const {
    engine::OrderedMap<StateData> states;
    const auto add = [&](const std::string& id) { states[id] = StateData(id, 1); };
    constexpr int lastLocationsOfVilla = 17200;
    for (const FarmData_SO* data : CombinedFarms()) {
        // Reached when Villa is the chosen farm or stands before it, since the walk ends at the
        // chosen one. The batch compared is that of the chosen farm's task.
        if (data->_farmStringType == "Villa" && batch >= lastLocationsOfVilla) {
            for (const char* location : {"F3L14", "F3L15", "F3L16", "F3L17"})
                add(std::string(location) + "_ActivateLocation");
        }
        if (data->_farmStringType != farm) continue;
        for (const TaskData_SO* task : LoadLocationTasks(farm, {}))
            if (task->batchID <= batch) add(task->ID);
        break;
    }
    return states;
}

// Replaces the progress piece by piece: old tutorials, statuses and vistas are emptied before new
// ones are entered, so nothing of the former state mixes with the new. It needs a valid farm,
// location and task index.
void GoToTaskCheat::OnGoClick() {
    const std::string& farm = _farmOptions[_selectedFarm];
    const std::string& location = _locationOptions[_selectedLocation];
    auto& player = AM::Get<Player>();
    player.SetCurrentFarm(farm);
    // The chosen farm is not among them: index 2 enters the farms at 0 and 1.
    player.Info().farms.assign(_farmOptions.begin(), _farmOptions.begin() + _selectedFarm);
    player.Core().Tutorials().Clear();
    for (const std::string& tutorial : CompletedTutorials(farm, location))
        player.SetUserWatchedTutorial(tutorial);
    player.Core().SetLevel(GetCompletedLevelsCount());
    player.Info().taskStatusesByFarm = {};
    player.Info().vistas = {};
    // The first task of a location has no predecessor in the list, so statuses and vistas stay
    // empty for it.
    if (_selectedTask > 0) {
        // The vector is a temporary, but its pointers lead into the task collection, so the
        // reference remains valid after this line.
        const TaskData_SO& previous = *LoadLocationTasks(farm, location)[_selectedTask - 1];
        player.Info().taskStatusesByFarm[farm] = LoadPreviousTaskStatus(farm, location, previous);
        player.Info().vistas = LoadPreviousVistas(previous.batchID, farm);
    }
    player.SetChanged();
    // The game ends only if the save succeeded; otherwise it runs on with the changed progress.
    if (AM::Get<Marrowtap::SaveManager>().SaveNow()) engine::MainLoop::current().quit();
}

void CompleteFarmCheat::started() {
    button->setInteractable(true);
    button->onClick.subscribe(life(), [this] { CompleteFarm(); });
}

// Marks the active farm first and then sends the action that leads to the next one. The funnel
// names the console as the source, which tells this step from one that was played.
void CompleteFarmCheat::CompleteFarm() {
    const FarmController* farm = VistasSwitchController::ActiveFarm();
    if (!farm) return;
    Vistas::TasksUtility::MarkFarmAsCompleted(farm->FarmType());
    auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = "DebugConsole";
    funnel->Trigger = "CompleteFarm";
    funnel->Type = "Cheat";
    AM::Get<PlacementCollection>().InvokeImmediate(
        std::make_shared<Vistas::GoToNextFarmAction>(nullptr, funnel));
}

void FakesQaToolDebug::created() {
    _fakeButton->onClick.subscribe(life(), [this] { SetFake(true); });
    _realButton->onClick.subscribe(life(), [this] { SetFake(false); });
    _allFakeButton->onClick.subscribe(life(), [this] { SetAllFake(true); });
    _allRealButton->onClick.subscribe(life(), [this] { SetAllFake(false); });
    // Keeps the id instead of the index, since the id is what the farm is asked for later.
    _dropdown->onChanged.subscribe(life(), [this](int index) {
        if (index >= 0 && index < std::ssize(_dropdown->options()))
            _curLocSelection = _dropdown->options()[index];
    });
}

// Offers the ids of the current locations. Without an active farm or content the list and the
// selection are both empty.
void FakesQaToolDebug::InitDropdownOptionsList() {
    std::vector<std::string> ids;
    const auto* content = AM::Scene<ContentController>();
    if (VistasSwitchController::ActiveFarm() && content)
        for (const auto& location : content->LocationsBehavioursList())
            if (location) ids.push_back(location->Id());
    _dropdown->setOptions(ids);
    // The list may have become shorter than the old index: with 3 ids a value of 5 falls to 2. The
    // empty case is split off first, because the upper end would then be -1, below the lower one.
    _curLocSelection =
        ids.empty() ? "" : ids[std::clamp<int>(_dropdown->value(), 0, static_cast<int>(ids.size()) - 1)];
    _dropdown->refreshCaption();
}

// Without an active farm the click refills the list instead of changing a location.
void FakesQaToolDebug::SetFake(bool isFake) {
    auto* farm = VistasSwitchController::ActiveFarm();
    farm ? farm->DebugOnlySetFakeLocation(isFake, _curLocSelection) : InitDropdownOptionsList();
}

void FakesQaToolDebug::SetAllFake(bool isFake) {
    auto* farm = VistasSwitchController::ActiveFarm();
    const auto* content = AM::Scene<ContentController>();
    if (!farm || !content) return InitDropdownOptionsList();
    for (const auto& location : content->LocationsBehavioursList())
        if (location) farm->DebugOnlySetFakeLocation(isFake, location->Id());
}

// Builds the outline as a child node. Without a collider nothing is made, and _lineRendererObject
// stays unset, which destroyed() allows for.
void Collider2DVisualizer::created() {
    const auto* collider = node().get<engine::Collider>();
    if (!collider) return;
    engine::Node& outline = engine::Node::create(node().name() + "_ColliderVisualizer(Cheat)", &node());
    _lineRendererObject = &outline;
    // Inactive until the line has all its points and settings, so it does not show half made.
    outline.setActive(false);
    auto& line = outline.add<engine::LineRenderer>();
    const engine::Rect bounds = collider->bounds();
    // Turns a local corner into world coordinates and flattens it to depth 0. On an unturned,
    // unscaled node at (5, 3), the corner (-1, -1) becomes (4, 2).
    const auto corner = [&](float x, float y) {
        return engine::Vec3(node().localToWorld({x, y, 0}).xy(), 0);
    };
    line.setPoints({corner(bounds.x, bounds.y), corner(bounds.x, bounds.max().y),
                    corner(bounds.max().x, bounds.max().y), corner(bounds.max().x, bounds.y)});
    // Joins the fourth corner to the first, so four points are enough.
    line.setLoop(true);
    line.setWidth(LINE_WIDTH);
    line.setSortingLayer(SORTING_LAYER);
    outline.setActive(true);
    const auto* name = engine::findTemplate("debug/place_name");
    if (!name) return;
    engine::Node& label = engine::instantiate(*name, &outline);
    label.setPosition(corner(bounds.center().x, bounds.center().y));
    label.get<Localization::Inkline3DRTLByMatrix>()->SetText(node().parent()->name() + "/" + node().name());
}

// The outline is a node of its own and would stay behind when only this component is taken away.
void Collider2DVisualizer::destroyed() {
    if (_lineRendererObject) _lineRendererObject->destroy();
}

void VistasCollidersToggle::enabled() {
    if (!_toggle) _toggle = node().get<engine::Toggle>();
    if (_toggle) _toggle->onChanged.subscribe(whileEnabled(), [this](bool on) { OnToggleChanged(on); });
}

// Old outlines go first in either case, so switching on again cannot put two on one place.
void VistasCollidersToggle::OnToggleChanged(bool on) {
    auto& scene = engine::Scene::current();
    for (auto* outline : scene.findAll<Collider2DVisualizer>(true)) outline->destroy();
    if (!on) return;
    // Two different tests: the component must be enabled in the engine, and the handler itself
    // must also say that it is.
    for (const auto* handler : scene.findAll<Vistas::ChangeChoiceHandler>())
        if (handler->isEnabled() && handler->IsEnabled()) handler->node().add<Collider2DVisualizer>();
}

// The last task may be completed while the button's panel is open, so the view is checked again
// then. Without the placement it is refreshed at enabling alone.
void DebugSwitchToNextFarmHelper::started() {
    auto* placements = AM::Find<PlacementCollection>();
    auto* placement = placements ? placements->TryGetPlacement("TaskCompleted") : nullptr;
    if (placement) placement->AddListener(life(), [this](IUiActionQueue&, PlacementArgs&) { UpdateView(); });
}

void DebugSwitchToNextFarmHelper::enabled() {
    _nextFarm->onClick.subscribe(whileEnabled(), [this] { EnterFarmButtonClickHandler(); });
    UpdateView();
}

// Shows the button when there is a next farm and the active one is marked as completed. The
// pointers are tested first, as the later conditions use them.
void DebugSwitchToNextFarmHelper::UpdateView() {
    const auto* farms = AM::Scene<VistasSwitchController>();
    const FarmController* farm = VistasSwitchController::ActiveFarm();
    _nextFarm->node().setActive(farms && farm && farms->GetNextFarmName() &&
                                AM::Get<Player>().DidFarmMarkedCompleted(farm->FarmType()));
}

void DebugSwitchToNextFarmHelper::EnterFarmButtonClickHandler() {
    auto* farms = AM::Scene<VistasSwitchController>();
    const auto next = farms ? farms->GetNextFarmName() : std::nullopt;
    if (!next || *next == AM::Get<Player>().CurrentFarm()) return;
    // Hidden before the switch begins, so that a second tap cannot start another; the switch
    // itself runs on without being waited for.
    _nextFarm->node().setActive(false);
    farms->SwitchFarmsAsync(*next).forget();
}

// Visibility is decided here, so a season that begins later shows its button at the next enabling.
void DebugOpenSeasonalViewButton::enabled() {
    const auto* player = AM::Find<Player>();
    _openSeasonalViewButton->onClick.subscribe(whileEnabled(), [] { OpenSeasonalView(); });
    _openSeasonalViewButton->node().setActive(player && !player->Core().ActiveSeasonalInVistasId().empty());
}

// Asks for the room again, since the season may have ended after the button appeared. The room's
// tutorial is set as watched only for a player who has neither watched it nor has tasks there.
void DebugOpenSeasonalViewButton::OpenSeasonalView() {
    auto& player = AM::Get<Player>();
    const std::string room = player.Core().ActiveSeasonalInVistasId();
    if (room.empty()) return;
    if (!player.DidUserWatchTutorial(room) && !player.HasAnyTasks(room))
        player.SetTutorialWatched(room, true);
    AM::Get<IGameManager>().MoveToSeasonalRoom(room, false, {});
}

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
