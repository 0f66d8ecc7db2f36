#pragma once

#include "engine/ui/canvas_group.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "vistas/ui/todo_item.h"

namespace Kestrova::Tillwick {
class PlacementCollection;
}

namespace Kestrova::Vistas {

class FarmController;

struct ChooseTaskInData : Tillwick::Presentation::PopupData {
    bool ShowShovels = true;  // the tasks can be paid for
    bool ShowLocationCompleted = false;
};

struct ChooseTaskOutData {
    bool ShowLocationCompleted = false;
};

// Of the farm on screen, in the order in which they can be done. None while their location is still to be loaded.
std::vector<TaskInfo*> OpenTasks(int max);
// Where the farm's tasks are. Who has skipped the first location goes by the one that he has come to.
std::string CurrentLocation(const FarmController& farm);

// Offers the next tasks after each one that has ended, when the player can pay for the first of them.
class ChooseTaskAction final : public Marrowtap::PopupAction {
public:
    ChooseTaskAction(ChooseTaskInData data, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::choose_tasks_popup, std::move(data), placement, std::move(funnel)) {}
    static void RegisterPlacements(Tillwick::PlacementCollection& placements, engine::Scope& scope);

    static bool IsTaskAvailable(bool& showShovels);
    // The player is on his farm, and nothing else is going on there.
    static bool IsCompleteAvailable();

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    static void OnSetCompletedEnd(Tillwick::IUiActionQueue& queue, Tillwick::PlacementArgs& args);
};

// The tasks that are open, up to three. One that the player pays for begins at once. The list gives way while he moves the
// camera, and leaves when he goes to a level.
class ChooseTaskPopup final : public Marrowtap::GenericPopup<ChooseTaskInData, ChooseTaskOutData> {
    ENGINE_TYPE(ChooseTaskPopup, Marrowtap::APopup)

public:
    static constexpr int MaxTasks = 3;

    void created() override;
    void OnHideButton() override { Close(); }

protected:
    void OnShowing(const ChooseTaskInData* data, engine::Completion<> completion) override;
    void OnHiding() override;

private:
    void LoadTasks(bool showShovels);
    void Pay(TaskInfo& task, bool withVideos);
    void Close();
    void Fold(bool isFolded);
    void ShowLocationCompleted(bool isShown);

    engine::Ref<TodoItemController> _tableInstance;
    engine::Ref<engine::Node> _tasksHandler, _locationCompleteTitle;
    engine::Ref<engine::Image> _locker;  // the farm steps back behind the title
    engine::Ref<engine::Button> _closeTabButton;
    engine::Ref<engine::RectTransform> _panel;  // as high as its rows need
    engine::Ref<engine::RectTransform> _foldout;
    float _rowHeight = 0, _panelHeight = 0;
    std::vector<engine::Ref<TodoItemController>> _taskItems;
    engine::Tween _folding, _unfold, _praise;
};

}  // namespace Kestrova::Vistas
