#pragma once

#include "engine/draw/graphic.h"
#include "engine/ui/paged_view.h"
#include "hud/api/level_completed.h"
#include "ui/api/image_loader.h"
#include "vistas/ui/todo_item.h"

namespace Kestrova::Vistas {

// A task on a page of its own. Only the one in the middle is fully there.
class TaskScrollerTable final : public engine::Component, public engine::PageFollower {
    ENGINE_TYPE(TaskScrollerTable, engine::Component)

public:
    TodoItemController& Item() const { return *_todoItem; }
    void setCentred(float share) override;

private:
    engine::Ref<TodoItemController> _todoItem;
    engine::Ref<engine::Graphic> _shadowImage;
    engine::Ref<engine::Node> _moverRect;
    float _baseAlpha = 0.33f, _minScale = 0.5f;
};

// After a won level, the farm's next tasks can be paid for without going home first. Who restores a seasonal room finds
// the way there instead.
class EndLevelTasksScrollerController final : public engine::Component,
                                              public Tillwick::Presentation::IEndLevelTasks {
    ENGINE_TYPE(EndLevelTasksScrollerController, engine::Component)

public:
    void created() override;
    void ResetState() override;
    bool Show(Choice chosen) override;

private:
    bool LoadTasks();
    bool TryActivateSeasonalRoomView();
    void EnterVistasActiveSeasonalRoom();
    void OnRunTaskClicked(TaskInfo& task);

    Choice _chosen;
    engine::Ref<engine::CanvasGroup> _tasksCanvas;
    engine::Ref<engine::Node> _tasksHandler;
    engine::Ref<engine::PagedView> _scrollView;
    std::vector<engine::Ref<TaskScrollerTable>> _taskTables;
    engine::Ref<engine::Button> _activeSeasonalInVistasButton;
    engine::Ref<Tillwick::Presentation::ImageLoader> _activeSeasonalInVistasImage;
    engine::Tween _fade;
};

}  // namespace Kestrova::Vistas
