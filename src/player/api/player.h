#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/object.h"
#include "player/api/player2.h"
#include "player/api/player_info.h"
#include "player/api/save_manager.h"

namespace Kestrova::Tillwick {

class IPlayerWorld;

// What the game's own code asks of the player: the core record, the farms with their tasks, and many small memories. It
// is saved as "player", and builds the core record anew from the save at each start.
class Player final : public engine::Object, public Marrowtap::ISaveable {
public:
    static constexpr const char* DefaultName = Player2::DefaultName;
    static constexpr const char* DefaultFarmName = "Wild Oak Farm";
    static constexpr const char* DefaultMallName = "Mall";
    static constexpr std::size_t LongestName = 24;  // in characters

    Player(Player2& player2, Marrowtap::SaveManager& saveManager, IPlayerWorld& world);

    // Loads the save, or begins a new player.
    void Initialize();
    // The same after another save has taken the place of this one.
    void Reinit();
    // True when there was a record.
    bool LoadSave();
    const std::string& SaveId() const override;
    void Save(engine::JsonWriter& record) override;
    // No record was there at the start.
    bool FirstRun() const { return _firstRun; }
    void SetChanged() { _player2.SetChanged("Player"); }

    Player2& Core() { return _player2; }
    const Player2& Core() const { return _player2; }
    // What the save keeps beside the core record, to read and to write; follow a change with `SetChanged`.
    PlayerInfo& Info() { return _info; }

    // Variables. "y" stands for true; a missing one isn't an empty one.
    PlayerVariables& Vars() { return _player2.Vars(); }
    bool HasVar(std::string_view name) const { return _player2.Vars().HasValue(name); }
    std::string GetVar(std::string_view name, std::string_view defaultValue = {}) const {
        return _player2.Vars().GetString(name, defaultValue);
    }
    void SetVarSafe(std::string_view name, std::optional<std::string_view> value) {
        Vars().SetValue(name, value);
    }
    void AddVariableIfNotExist(std::string_view name, std::string_view value);
    // True once for players whose levels were numbered in an earlier way.
    bool CheckAndSetResetLevelIndexForVersion();

    std::string UserName() const { return GetVar("name"); }
    // Names go to other players and into texts: of what is typed, or comes with a save, they keep what can be read, in one
    // line. One of which nothing is left changes nothing.
    void SetUserName(std::string_view name);
    std::string FarmName() const { return GetVar("farm"); }
    void SetFarmName(std::string_view name) { SetName("farm", name); }
    std::string MallName() const { return _player2.MallName(); }
    void SetMallName(std::string_view name) { SetName("mall", name); }
    int CompletedTasks() const { return _player2.CompletedTasks(); }
    int RateUsStars() const { return _player2.RateUsStars(); }
    void SetRateUsStars(int stars) { Vars().SetInt("rate_us_stars", stars); }
    int LastBonusLevelWon() const { return _player2.Vars().GetInt("blevel"); }
    int NextBonusLevelIndex() const { return LastBonusLevelWon() + 1; }
    void SetLastBonusLevelWon(int level) { Vars().SetInt("blevel", level); }

    // Farms bring their stories in these languages.
    bool IsStoryAvailable() const {
        const std::string language = _player2.Language();
        return language == "en" || language == "de" || language == "es";
    }
    bool ShouldSkipStory() const { return IsMarked("skip_vistas_dialogs") || !IsStoryAvailable(); }
    void SetShouldSkipStory(bool skip) { Mark("skip_vistas_dialogs", skip); }
    bool InStoryDisabledGroup() const { return IsMarked("story_disabled"); }
    void SetInStoryDisabledGroup(bool in) { Mark("story_disabled", in); }
    bool DidUserSkipFirstLocation() const { return IsMarked("skipped_first_location"); }
    void SetDidUserSkipFirstLocation(bool did) { Mark("skipped_first_location", did); }
    bool ShoultStartFtueFromLevel() const { return IsMarked("should_start_ftue_from_level"); }
    void SetShoultStartFtueFromLevel(bool should) { Mark("should_start_ftue_from_level", should); }

    int LastLevelWon() const { return _player2.Level(); }
    int NextLevelIndex() const { return LastLevelWon() + 1; }
    // Tells the game of the change, and of a step up by one.
    void SetLastLevelWon(int level);
    // Only "A", "B" and "C", in any letter case; saves at once.
    bool SetDiffGroup(std::string_view group);
    int LevelsPassedInARow() const { return _info.levelsPassedInARow; }
    void SetLevelsPassedInARow(int count);

    // Whole days; 0 without a purchase.
    int DaysFromInstall() const { return _player2.TimeSinceInstall().days(); }
    int DaysFromLastPurchase() const;
    // 0 on a first run.
    double DaysSinceLastLogin() const;

    std::int64_t Coins() const { return _player2.Inventory()[SkuId::Coins]; }
    std::int64_t Shovels() const { return _player2.Inventory()[SkuId::Shovel]; }
    PlayerInventory& UserInventory() { return _player2.Inventory(); }
    SkuItem GetSkuFromInventory(SkuId sku) const { return {sku, _player2.Inventory()[sku]}; }
    void AddLives(int amount);
    void AddUnlimitedLives(std::int64_t minutes);

    bool DidUserWatchTutorial(std::string_view name) { return _player2.Tutorials().Contains(name); }
    void SetUserWatchedTutorial(std::string_view name) { _player2.Tutorials().Add(name); }
    // Reports a tutorial that really ran.
    void SetTutorialWatched(std::string_view name, bool didRun);
    void AddKnownCharacter(std::string_view name);
    void AddUsedSeasonalQuest(std::int32_t id);

    // Farms
    std::string CurrentFarm() const { return _info.currentFarm.empty() ? FirstFarm : _info.currentFarm; }
    void SetCurrentFarm(std::string farm);
    const std::string& GetFarmToSave() const { return _info.farmToSave; }
    const std::vector<std::string>& Farms() const { return _info.farms; }
    bool DidFarmMarkedCompleted(std::string_view farm) const;
    void SetFarmCompleted(const std::string& farm);
    bool IsSeasonRoomCompleted() const;
    void MarkFarmVisited(const std::string& farm);
    void SetLastFarmVisitDate(const std::string& farm);

    // Tasks of a farm; an empty name means the current one. The records are shared: changing one changes the player's.
    // Follow a change with `SetChanged`.
    TaskStatusList GetAllTaskStatuses(std::string_view farm = {}) const;
    // Without a group the task's name decides. With `autoAdd` a missing task begins, open.
    TaskStatusPtr FindTaskStatus(const std::string& group, const std::string& task, int batch, bool autoAdd,
                                 const std::string& farm = {});
    // Opens the task, also when it was done before.
    TaskStatusPtr AddTaskStatus(const std::string& group, const std::string& task, int batch,
                                const std::string& farm);
    TaskStatusPtr SetTaskDone(const std::string& group, const std::string& task, const std::string& farm);
    TaskStatusPtr SetTaskCollected(const std::string& group, const std::string& task);

    // The newest open tasks: the last `max` in list order, or all of them from the newest to the oldest when there are
    // fewer.
    TaskStatusList GetAvailableTaskStatuses(std::string_view farm, int max) const;
    // The oldest open tasks, in list order; at least one when there is one.
    TaskStatusList GetAvailableTaskStatuses(int max, std::string_view farm) const;
    int GetNumberOfAvailableTasks(std::string_view farm, int max) const;
    bool HasAvailableTasks(std::string_view farm) const { return !GetAvailableTaskStatuses(farm, 1).empty(); }
    TaskStatusList GetCompletedTaskStatuses(std::string_view farm = {}) const;
    TaskStatusList GetNotCollectedTaskStatuses(std::string_view farm = {}) const;
    TaskStatusPtr LastTaskStatusForFarm(std::string_view farm = {}) const;
    TaskStatusPtr LastCompletedTaskStatus() const;  // of the current farm
    bool HasAnyTasks(std::string_view farm = {}) const { return LastTaskStatusForFarm(farm) != nullptr; }

    const std::string& LastTask() const { return _info.lastTask; }
    const std::string& CurrentTaskCategory() const { return _info.currentTaskGroup; }
    void SetCurrentTaskCategory(std::string group) { _info.currentTaskGroup = std::move(group); }
    // Where the farm's work goes on: the last location of a completed farm, else that of the latest completed task.
    std::string GetCurrentTaskCategoryForFarm(const std::string& farm) const;
    int LastBatch() const { return _info.lastCompletedBatchIndex; }
    void SetLastCompletedBatchIndex(int index);
    std::set<int> GetAllTaskBatches() const;
    int CalcMaxCompletedBatch(std::string_view farm) const;

    // States of farm objects.
    const engine::OrderedMap<StateData>& VistasState() const { return _info.vistas; }
    void AddVistasSafe(StateData state);

    // Replaces the current farm's tasks by these. Those that the player has keep their progress, the others count as
    // done; with `isCheat` all do.
    void CheatTasksChangeTo(const TaskStatusList& statuses, bool isCheat);
#ifdef GAME_TEST_AIDS
    // Begins the current farm anew, tutorials included.
    void TurnOffAllTasks();
#endif

private:
    bool IsMarked(std::string_view variable) const {
        return GetVar(variable) == "y";
    }
    void Mark(std::string_view variable, bool on);
    bool SetName(std::string_view variable, std::string_view name);
    const TaskStatusList* TasksOf(std::string_view farm) const;
    void RememberLogin();
    void ConvertRetiredItems();

    Player2& _player2;
    Marrowtap::SaveManager& _saveManager;
    IPlayerWorld& _world;
    PlayerInfo _info;
    bool _firstRun = false;
};

}  // namespace Kestrova::Tillwick
