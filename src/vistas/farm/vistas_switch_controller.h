#pragma once

#include <string>

#include "engine/base/event.h"
#include "engine/scene/component.h"
#include "vistas/api/farm_loading.h"
#include "vistas/api/vistas_switch_controller.h"
#include "vistas/farm/farm_controller.h"

namespace Kestrova::Vistas {

// Owns the farm on screen, and leads the player to another one and into the levels.
class VistasSwitchController final : public engine::Component, public Tillwick::IVistasSwitchController {
    ENGINE_TYPE(VistasSwitchController, engine::Component)

public:
    // None without a farm on screen.
    static FarmController* ActiveFarm();

    // Shows the farm that the player is at, and goes on with its work. It is loaded when it is entered for the first time.
    static engine::Task<FarmController*> EnterFarm();
    // Hides it, as for a level; it stays loaded.
    static void LeaveFarm();

    engine::Event<const std::string&> NewFarmOpenedEvent;

    // Loads the farm in place of the present one, unless that is it. An error when it takes too long.
    engine::Task<FarmController*> SwitchFarmsAsync(std::string farmId);
    // Starts the next level.
    void PlayGame(bool allowClosure);

    bool IsNextFarmAvailableInConfig(const std::string& farmId) const;
    // From 0 to 1.
    float FarmTasksProgress(const std::string& farmId) const;
    // Marks the farm completed when all its tasks are.
    void IsFarmCompleteStory(const std::string& farmId);
    // Runs the tutorial of a completed farm, once.
    bool FarmCompleteHandler(const std::string& farmId);

    std::optional<std::int64_t> ShovelsNeed() const override;
    std::optional<std::string> SeasonalRoomFarmType() const override { return std::nullopt; }
    engine::Node* FarmParentTransform() const { return farmsRoot.get(); }

    void created() override;

private:
    static engine::Task<FarmController*> Enter(engine::Ref<VistasSwitchController> self);
    static engine::Task<FarmController*> Switch(engine::Ref<VistasSwitchController> self, std::string farmId);

    engine::Ref<engine::Node> farmsRoot;
    engine::Ref<engine::Node> _farmGo;
};

}  // namespace Kestrova::Vistas
