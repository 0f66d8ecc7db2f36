#include "vistas/ui/task_list.h"

#include "app/api/am.h"
#include "app/api/game_manager.h"
#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "story/api/tutorials.h"
#include "ui/api/popup_action.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Player;

namespace {

std::vector<TaskInfo*> OpenTasks(int max) {
    auto* farm = VistasSwitchController::ActiveFarm();
    if (!farm) return {};
    const auto statuses = AM::Get<Player>().GetAvailableTaskStatuses(max, farm->FarmType());
    return statuses.empty() ? std::vector<TaskInfo*>() : farm->GetTaskInfos(statuses);
}

}  // namespace

ENGINE_DESCRIBE(ChooseTaskPopup) {
    FIELD(_tableInstance);
    FIELD(_tasksHandler);
    FIELD(_locationCompleteTitle);
    FIELD(_nothingToDo);
    FIELD(_panel);
    FIELD(_rowHeight);
}

void ChooseTaskPopup::created() {
    APopup::created();
    if (_panel) _panelHeight = _panel->rect().height;
}

void ChooseTaskPopup::OnShowing(const ChooseTaskInData* data, engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    for (const auto& item : std::exchange(_taskItems, {})) {
        if (item) item->node().destroy();
    }
    if (_locationCompleteTitle) _locationCompleteTitle->setActive(data && data->ShowLocationCompleted);
    if (auto* hud = AM::Scene<UIVistasHUD>()) hud->SetTaskTabLobbyIconsState(false);
    auto* farm = VistasSwitchController::ActiveFarm();
    const std::vector<TaskInfo*> tasks = OpenTasks(MaxTasks);
    if (_nothingToDo) _nothingToDo->setActive(tasks.empty());
    if (_panel) {
        const int missing = MaxTasks - std::max(1, static_cast<int>(tasks.size()));
        _panel->setHeight(_panelHeight - _rowHeight * static_cast<float>(missing));
    }
    for (TaskInfo* task : tasks) {
        TodoItemController& item = engine::instantiate(*_tableInstance, _tasksHandler.get());
        item.node().setActive(true);
        item.LoadTask(farm->TaskGroupsC().Share(task));
        item.ShovelsButtonClicked.subscribe(life(), [](TaskInfo& chosen) {
            if (auto* active = VistasSwitchController::ActiveFarm()) {
                active->UserSelectedCompleteTaskInExchangeForShovels(&chosen, "lobby_choose_task");
            }
        });
        _taskItems.emplace_back(&item);
    }
}

void ChooseTaskPopup::OnHiding() {
    if (auto* hud = AM::Scene<UIVistasHUD>()) hud->SetTaskTabLobbyIconsState(true);
    GenericPopup::OnHiding();
}

void ChooseTaskPopup::RegisterPlacements(Tillwick::PlacementCollection& placements, engine::Scope& scope) {
    placements["SetCompletedEnd"].AddListener(scope, OfferTasks);
}

void ChooseTaskPopup::OfferTasks(Tillwick::IUiActionQueue& queue, Tillwick::PlacementArgs& args) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const auto* game = AM::Find<Tillwick::IGameManager>();
    const auto* story = AM::Find<Tillwick::INovelController>();
    if (!popups || (game && game->CurrentGameMode() != Tillwick::GameMode::Vistas)) return;
    if ((story && story->IsNovelEnabled()) || popups->ActivePopupsCount() > 1) return;
    if (queue.Contains<Marrowtap::PopupAction>()) return;
    const auto done =
        std::make_shared<Marrowtap::PopupAction>(PopupID::task_complete, args.Placement(), args.Funnel());
    done->EventData().TriggerPlace = "TaskCompleted";
    queue.Add(done);
    const std::vector<TaskInfo*> tasks = OpenTasks(1);
    if (tasks.empty()) return;
    if (AM::Get<Player>().Shovels() < TasksUtility::ShovelCost(tasks.front())) return;
    ChooseTaskInData data;
    data.Funnel = args.Funnel();
    queue.Add(std::make_shared<Marrowtap::PopupAction>(PopupID::choose_tasks_popup, data, args.Placement(),
                                                       args.Funnel()));
}

ENGINE_DESCRIBE(TaskButton) {
    FIELD(_tasksCounterText);
    FIELD(_shovelsText);
    FIELD(_tasksCounter);
    FIELD(_ready);
}

void TaskButton::enabled() {
    auto* player = AM::Find<Player>();
    if (!player) return;
    auto& messenger = Messaging::Messenger::Default();
    const auto refresh = [this](const auto&) { Refresh(); };
    whileEnabled().add(messenger.Register<Tillwick::VistasTaskCompletedMessage>(refresh));
    whileEnabled().add(messenger.Register<Tillwick::FarmOpenedMessage>(refresh));
    whileEnabled().add(messenger.Register<Tillwick::LobbyUIVisibilityChangedMessage>(refresh));
    player->UserInventory().ItemChanged.subscribe(whileEnabled(), refresh);
    if (auto* button = node().get<engine::Button>()) {
        button->onClick.subscribe(whileEnabled(), [] {
            auto* popups = AM::Find<Marrowtap::IPopupManager>();
            if (popups)
                popups->Show(PopupID::choose_tasks_popup, ChooseTaskInData(), {.Name = "choose_tasks_popup"});
        });
    }
    Refresh();
}

void TaskButton::Refresh() {
    constexpr int countedTasks = 10;
    const std::vector<TaskInfo*> tasks = OpenTasks(countedTasks);
    const std::int64_t shovels = AM::Get<Player>().Shovels();
    const int cost = tasks.empty() ? 0 : TasksUtility::ShovelCost(tasks.front());
    if (_tasksCounter) _tasksCounter->setActive(!tasks.empty());
    if (_tasksCounterText) _tasksCounterText->setText(engine::formatShown("{0}", {tasks.size()}));
    if (_shovelsText)
        _shovelsText->setText(tasks.empty() ? "" : engine::formatShown("{0}/{1}", {shovels, cost}));
    if (_ready) _ready->setActive(!tasks.empty() && shovels >= cost);
}

}  // namespace Kestrova::Vistas
