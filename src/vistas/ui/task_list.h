#pragma once

#include "engine/ui/canvas_group.h"
#include "host/api/placements.h"
#include "ui/api/popup.h"
#include "vistas/ui/todo_item.h"

namespace Kestrova::Tillwick {
class PlacementCollection;
}

namespace Kestrova::Vistas {

struct ChooseTaskInData : Tillwick::Presentation::PopupData {
    bool ShowLocationCompleted = false;
};

// The tasks that are open, up to three. One that the player pays for begins at once.
class ChooseTaskPopup final : public Marrowtap::GenericPopup<ChooseTaskInData> {
    ENGINE_TYPE(ChooseTaskPopup, Marrowtap::APopup)

public:
    static constexpr int MaxTasks = 3;
    // Offers the next tasks after each one that has ended.
    static void RegisterPlacements(Tillwick::PlacementCollection& placements, engine::Scope& scope);

    void created() override;

protected:
    void OnShowing(const ChooseTaskInData* data, engine::Completion<> completion) override;
    void OnHiding() override;

private:
    static void OfferTasks(Tillwick::IUiActionQueue& queue, Tillwick::PlacementArgs& args);

    engine::Ref<TodoItemController> _tableInstance;
    engine::Ref<engine::Node> _tasksHandler, _locationCompleteTitle, _nothingToDo;
    engine::Ref<engine::RectTransform> _panel;  // as high as its rows need
    float _rowHeight = 0, _panelHeight = 0;
    std::vector<engine::Ref<TodoItemController>> _taskItems;
};

// The button that opens it. It tells how many tasks are open, and how many of the shovels for the next one are there.
class TaskButton final : public engine::Component {
    ENGINE_TYPE(TaskButton, engine::Component)

public:
    void enabled() override;

private:
    void Refresh();

    engine::Ref<engine::Text> _tasksCounterText, _shovelsText;
    engine::Ref<engine::Node> _tasksCounter;
    engine::Ref<engine::Node> _ready;  // there are enough shovels
};

}  // namespace Kestrova::Vistas
