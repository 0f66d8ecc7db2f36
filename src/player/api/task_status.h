#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

namespace engine {
class Json;
class JsonWriter;
}  // namespace engine

namespace Kestrova::Tillwick {

// How far the player is with one task of a farm. Its full name, "farm.group.task", never changes.
struct TaskStatus {
    TaskStatus(std::string group_, std::string task_, std::int32_t batch_, std::string farm_)
        : task(std::move(task_)), group(std::move(group_)), farm(std::move(farm_)), batch(batch_) {}
    // Also reads the long names that early saves use. Without a farm it belongs to the first one.
    explicit TaskStatus(const engine::Json& record);
    void Write(engine::JsonWriter& writer) const;

    std::string task, group, farm;
    std::int32_t batch = 0;
    bool isAvailable = false;
    bool isCompleted = false;
    bool isCollected = false;  // so is its reward

    std::string FullName() const { return farm + "." + group + "." + task; }
    const std::string& ToString() const { return task; }
};
// Farm code and player hold the same record.
using TaskStatusPtr = std::shared_ptr<TaskStatus>;

// The state in which an object of a farm is shown.
struct StateData {
    std::string objId;
    std::int32_t stateId = 0;

    StateData() = default;
    StateData(std::string id, std::int32_t state) : objId(std::move(id)), stateId(state) {}
    explicit StateData(const engine::Json& record);
    void Write(engine::JsonWriter& writer) const;
    bool operator==(const StateData&) const = default;
};

// The first farm; whatever names none belongs to it.
inline const std::string FirstFarm = "TheFarm";

}  // namespace Kestrova::Tillwick
