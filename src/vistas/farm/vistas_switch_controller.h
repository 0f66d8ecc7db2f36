#pragma once

#include <optional>
#include <string>

#include "engine/base/cancel.h"
#include "engine/base/event.h"
#include "engine/base/scope.h"
#include "engine/scene/component.h"
#include "vistas/api/farm_loading.h"
#include "vistas/api/vistas_switch_controller.h"
#include "vistas/farm/farm_controller.h"

namespace Kestrova::Vistas {

// Hides the moment in which the farms change, and goes away by itself.
class SwitchToNextFarmEffect final : public engine::Component {
    ENGINE_TYPE(SwitchToNextFarmEffect, engine::Component)

public:
    void started() override;
};

// Owns the farm on screen, and leads the player to another one and into the levels. The next farm can stand ready before
// he goes there. A seasonal room is a farm that lies before the player's own: that stays loaded behind it, and the room
// stays when he goes back.
class VistasSwitchController final : public engine::Component, public Tillwick::IVistasSwitchController {
    ENGINE_TYPE(VistasSwitchController, engine::Component)

public:
    // None without a farm on screen.
    static FarmController* ActiveFarm();

    // Shows the farm that the player is at, and goes on with its work. It is loaded when it is entered for the first time.
    static engine::Task<FarmController*> EnterFarm();
    // Nothing is being told or shown that would be cut off.
    static bool CanLeaveFarm();
    // Hides it, as for a level; it stays loaded.
    static void LeaveFarm();

    // The room takes the farm's place. None when it can't be had: the player has been told then, and is on his way back.
    static engine::Task<FarmController*> EnterSeasonalRoom(std::string farmId);
    // The player has found the way there himself, so that nothing leads him there later. With `returnsToMap` he comes back
    // to the map of the farms.
    static void GoToSeasonalRoom(const std::string& farmId, bool returnsToMap = false);
    // The one that is loaded, shown or not.
    FarmController* SeasonalRoom() const { return _roomGo ? _roomGo->get<FarmController>() : nullptr; }
    // The player's farm, also while he is in a room.
    FarmController* MainFarm() const { return _farmGo ? _farmGo->get<FarmController>() : nullptr; }
    // A room stands there with its tasks.
    engine::Event<> SeasonalLoaded;

    engine::Event<const std::string&> NewFarmOpenedEvent;

    // Puts the farm in place of the present one, unless that is it. One is changed at a time; whoever asks for the farm that
    // is on its way waits for it, too. When it can't be loaded, or takes too long, the player is told and can try again, and
    // the error comes back.
    engine::Task<FarmController*> SwitchFarmsAsync(std::string farmId);
    // For players of certain segments.
    bool OpensNextFarmWithoutWaiting() const;
    // Brings a farm onto the device, once between two loads of farms.
    void PreloadNextFarmContent(const std::string& farmId);
    // Sets a farm up out of sight, for players whose next farm opens without waiting.
    void PreInstantiateFarm(const std::string& farmId);

    void RunTaskOnReturn(TaskInfoPtr task, bool isPaidByVideo) override;

    // Starts the next level, if the player has a life for it.
    // Without closure the player must choose his boosters.
    void PlayGame(bool allowsClosure = true);

    bool IsNextFarmAvailableInConfig(const std::string& farmId) const;
    // That after the player's farm; none when it isn't open for anybody.
    std::optional<std::string> GetNextFarmName() const;
    // Whether a farm opens that has this one as its condition; empty for none.
    bool CheckFarmReady(const std::string& condition) const;
    // From 0 to 1.
    float FarmTasksProgress(const std::string& farmId) const;
    // Marks the farm completed when all its tasks are.
    void IsFarmCompleteStory(const std::string& farmId);
    // Runs the tutorial of a completed farm, once.
    bool FarmCompleteHandler(const std::string& farmId);

    std::optional<std::int64_t> ShovelsNeed() const override;
    bool CanPayForTask() const override;
    std::optional<std::string> SeasonalRoomFarmType() const override;
    void RefreshFarmName() override;
    engine::Node* FarmParentTransform() const { return farmsRoot.get(); }

    void created() override;

private:
    static engine::Task<FarmController*> Enter(engine::Ref<VistasSwitchController> self);
    using Switching = engine::Task<FarmController*>;
    static Switching Switch(engine::Ref<VistasSwitchController> self, std::string farmId,
                            std::optional<Switching> before);
    static Switching TellFailure(engine::Ref<VistasSwitchController> self, std::string farmId,
                                 Switching switching);
    // The farm that stands ready, or one that is loaded now.
    static engine::Task<Tillwick::FarmLoadResultPtr> GetFarm(engine::Ref<VistasSwitchController> self,
                                                             std::string farmId);
    static engine::Task<void> PreInstantiate(engine::Ref<VistasSwitchController> self, std::string farmId);
    static engine::Task<void> SwitchToWordGame(engine::Ref<VistasSwitchController> self);
    static engine::Task<FarmController*> EnterRoom(engine::Ref<VistasSwitchController> self,
                                                   std::string farmId);
    static engine::Task<Tillwick::FarmLoadResultPtr> LoadRoom(std::string farmId);
    static engine::Task<void> LoadMusicOf(const Tillwick::FarmData_SO* room);
    // The seasonal room or the farm, and the player there.
    void ShowLoaded(bool isRoom);
    void ReleaseRoom();
    void ReleaseFarm();
    // The newest farm that the player has been to, or the one after it when that is completed.
    std::string FarmToBeginWith() const;
    Tillwick::FarmData_SO* FindFarm(const std::string& farmId) const;

    engine::Ref<engine::Node> farmsRoot;
    engine::Ref<engine::Node> _nextFarmRoot;                      // out of sight
    engine::Ref<SwitchToNextFarmEffect> _switchToNextFarmEffect;  // a template
    engine::Ref<engine::Node> _farmGo, _roomGo;
    bool _isInRoom = false;
    Tillwick::FarmLoadResultPtr _nextFarmLoadResult;
    std::optional<Switching> _switching;  // the latest
    std::string _switchingTo;
    std::optional<engine::CancelSource> _preloadNextFarmCts;
    bool _switchToWordGameInProgress = false;
    engine::Scope _return;  // while a task waits for the farm
};

}  // namespace Kestrova::Vistas
