#pragma once

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "vistas/api/farm_records.h"

namespace Kestrova::Vistas {

// All tasks of one farm. It is made anew at each load of the farm, and owns its groups, tasks and choices: whoever keeps
// one of them for longer than a call keeps the catalogue, with `Share`.
class TasksInfoData final : public std::enable_shared_from_this<TasksInfoData> {
public:
    // Builds the look-ups and takes the prices over. Two groups, or two tasks of a group, with one name are an error.
    void Init();
    bool WasInitialized() const { return _wasInitialized; }

    TaskGroup* GetTaskGroup(std::string_view groupName) const;
    // None when either is missing.
    TaskInfo* GetTask(std::string_view groupName, std::string_view taskName);
    // In any group.
    TaskInfo* FindTask(std::string_view taskName) const;
    TaskInfoPtr Share(TaskInfo* task);

    engine::AssetPtr<engine::TextAsset> TryGetBatchScript(int batch) const;
    std::vector<TaskInfo*> GetBatch(int batch) const;
    // The smallest greater one, or 0.
    int GetNextBatch(int afterThisOne) const;

    std::vector<std::unique_ptr<TaskGroup>> groups;  // in their order
    std::map<int, engine::AssetPtr<engine::TextAsset>> batchScripts;

private:
    struct GroupEntry {
        TaskGroup* group = nullptr;
        std::unordered_map<std::string, TaskInfo*> tasks;
    };
    const GroupEntry* FindGroup(std::string_view name) const;

    std::unordered_map<std::string, GroupEntry> _groupsByName;
    std::map<int, std::vector<TaskInfo*>> _batches;
    bool _wasInitialized = false;
};

}  // namespace Kestrova::Vistas
