#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Kestrova::Vistas {
struct TaskInfo;
}

namespace Kestrova::Tillwick {

// Knows which farm and which seasonal room are loaded.
class IVistasSwitchController {
public:
    virtual ~IVistasSwitchController() = default;
    // The shovels that the active farm's next task needs; none without a farm.
    virtual std::optional<std::int64_t> ShovelsNeed() const = 0;
    // The player has the shovels for the active farm's next task.
    virtual bool CanPayForTask() const = 0;
    // The kind of the loaded seasonal room; none without one.
    virtual std::optional<std::string> SeasonalRoomFarmType() const = 0;
    // Pays for it as soon as the farm is on screen again.
    virtual void RunTaskOnReturn(std::shared_ptr<Vistas::TaskInfo> task, bool isPaidByVideo) = 0;
    // The player has given the farm another name.
    virtual void RefreshFarmName() = 0;
};

// What lies over the things of a seasonal room. There is one while such a room is loaded.
class ISeasonRoomController {
public:
    virtual ~ISeasonRoomController() = default;
    // Off while the player chooses a look, and for a picture of the room.
    virtual void ActivateSeasonalUI(bool isShown) = 0;
};

}  // namespace Kestrova::Tillwick
