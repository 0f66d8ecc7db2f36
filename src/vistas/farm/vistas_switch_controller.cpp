#include "vistas/farm/vistas_switch_controller.h"

#include <algorithm>

#include "app/api/am.h"
#include "app/api/game_manager.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "hud/api/level_screen.h"
#include "story/api/tutorials.h"
#include "ui/api/popups.h"
#include "vistas/farm/content_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/task_list.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Player;

ENGINE_DESCRIBE(VistasSwitchController) {
    FIELD(farmsRoot);
}

void VistasSwitchController::created() {
    AM::Register<VistasSwitchController>(*this);
    AM::Register<Tillwick::IVistasSwitchController>(*this);
    if (auto* placements = AM::Find<Tillwick::PlacementCollection>()) {
        ChooseTaskPopup::RegisterPlacements(*placements, life());
    }
}

FarmController* VistasSwitchController::ActiveFarm() {
    const auto* farms = AM::Scene<VistasSwitchController>();
    return farms && farms->_farmGo ? farms->_farmGo->get<FarmController>() : nullptr;
}

engine::Task<FarmController*> VistasSwitchController::SwitchFarmsAsync(std::string farmId) {
    return engine::withTimeout(Switch(this, std::move(farmId)), engine::TimeSpan::fromSeconds(30));
}

engine::Task<FarmController*> VistasSwitchController::Switch(engine::Ref<VistasSwitchController> self,
                                                             std::string farmId) {
    if (FarmController* present = ActiveFarm(); present && present->FarmType() == farmId) {
        present->RollCameraToLastLocation();
        co_return present;
    }
    auto& player = AM::Get<Player>();
    auto& content = *AM::Scene<ContentController>();
    const auto farms = content.Farms()->Farms();
    if (std::ranges::find(farms, farmId, &Tillwick::FarmData_SO::_farmStringType) != farms.end()) {
        player.MarkFarmVisited(farmId);
    }
    content.SetLocations({});
    if (self->_farmGo) self->_farmGo->destroy();
    player.SetCurrentFarm(farmId);
    player.SetLastFarmVisitDate(farmId);

    auto& loader = *AM::Scene<Tillwick::IFarmLoader>();
    const Tillwick::FarmLoadResultPtr result = co_await loader.LoadAndInstantiateFarmAsync(farmId, {}, {});
    if (!self) co_return nullptr;
    self->_farmGo = result->FarmGo();
    AM::Scene<ContentController>()->SetLocations(result->Locations());
    FarmController* farm = result->Farm();
    farm->Initialize(result, true);
    const auto* story = AM::Find<Tillwick::INovelController>();
    if (auto* camera = AM::Scene<PinchZoom>()) {
        camera->SetCameraSettings(farm->CameraSettings());
        if (!story || !story->IsNovelEnabled()) camera->SetIsPinchOn(true);
    }
    Messaging::Messenger::Send(Tillwick::FarmOpenedMessage(farmId));
    co_return farm;
}

engine::Task<FarmController*> VistasSwitchController::EnterFarm() {
    auto* farms = AM::Scene<VistasSwitchController>();
    if (!farms) {
        const engine::Node* original = engine::findTemplate("farm/vistas");
        if (!original) throw engine::Error::invalidOperation("The farm's scene is missing.");
        farms = engine::instantiate(*original).get<VistasSwitchController>();
    }
    farms->node().setActive(true);
    return Enter(farms);
}

engine::Task<FarmController*> VistasSwitchController::Enter(engine::Ref<VistasSwitchController> self) {
    if (auto* placements = AM::Find<Tillwick::PlacementCollection>()) {
        // The farm's work waits in the placements' queue, which starts with the session's first placement.
        (*placements)["FarmEntered"];
        placements->Invoke("FarmEntered");
    }
    const bool isNew = !ActiveFarm();
    FarmController* farm = co_await self->SwitchFarmsAsync(AM::Get<Player>().CurrentFarm());
    if (farm && !isNew) farm->ReturnToPlayVistas();
    co_return farm;
}

void VistasSwitchController::LeaveFarm() {
    if (auto* farms = AM::Scene<VistasSwitchController>()) farms->node().setActive(false);
}

void VistasSwitchController::PlayGame(bool allowClosure) {
    const auto* lives = AM::Find<Tillwick::Presentation::ILivesManagerLogic>();
    if (lives && !lives->canPlay()) {
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
            popups->Show(
                PopupID::out_of_lives,
                Tillwick::Presentation::OutOfLivesPopupInData{Tillwick::Presentation::ScreenSource::Lobby},
                {.Name = "out_of_lives", .TriggerPlace = "VistasSwitch::PlayGame"});
        }
        return;
    }
    if (auto* game = AM::Find<Tillwick::IGameManager>()) game->GameModeTransition(Tillwick::GameMode::Word);
}

// Farms in their order

bool VistasSwitchController::IsNextFarmAvailableInConfig(const std::string& farmId) const {
    const auto* open = AM::Find<IVistasContentAvailability>();
    const auto* content = AM::Scene<ContentController>();
    if (!content || !content->Farms()) return false;
    const auto farms = content->Farms()->CombinedData();
    const auto indexOf = [&](const std::string& id) {
        const auto found = std::ranges::find(farms, id, &Tillwick::FarmData_SO::_farmStringType);
        return found == farms.end() ? 0 : found - farms.begin();
    };
    const auto last =
        open ? indexOf(open->ContentState().FarmId) : static_cast<std::ptrdiff_t>(farms.size()) - 1;
    return indexOf(farmId) < last;
}

float VistasSwitchController::FarmTasksProgress(const std::string& farmId) const {
    if (FarmController* active = ActiveFarm(); active && active->FarmType() == farmId) {
        bool startTutorial = false;
        return active->TrackProgress(startTutorial);
    }
    const auto* content = AM::Scene<ContentController>();
    const auto* data = content && content->Farms() ? content->Farms()->Find(farmId) : nullptr;
    if (!data || data->_tasksCount == 0) return 0;
    return static_cast<float>(TasksUtility::GetCompletedTasksCountForFarm(farmId, nullptr)) /
           static_cast<float>(data->_tasksCount);
}

void VistasSwitchController::IsFarmCompleteStory(const std::string& farmId) {
    FarmController* active = ActiveFarm();
    const auto* content = AM::Scene<ContentController>();
    const auto* data = content && content->Farms() ? content->Farms()->Find(farmId) : nullptr;
    if (!active || !data) return;
    if (TasksUtility::GetCompletedTasksCountForFarm(farmId, &active->TaskGroupsC()) >= data->_tasksCount) {
        TasksUtility::MarkFarmAsCompleted(farmId);
    }
}

bool VistasSwitchController::FarmCompleteHandler(const std::string& farmId) {
    auto& player = AM::Get<Player>();
    const auto* content = AM::Scene<ContentController>();
    const auto* data = content && content->Farms() ? content->Farms()->Find(farmId) : nullptr;
    auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    if (!data || !tutorials || !player.DidFarmMarkedCompleted(player.CurrentFarm()) ||
        player.DidUserWatchTutorial(data->OpenNewFarmTutorial())) {
        return false;
    }
    tutorials->RunTutorial(data->OpenNewFarmTutorial());
    return true;
}

std::optional<std::int64_t> VistasSwitchController::ShovelsNeed() const {
    const FarmController* farm = ActiveFarm();
    return farm ? std::optional(farm->ShovelsNeed()) : std::nullopt;
}

}  // namespace Kestrova::Vistas
