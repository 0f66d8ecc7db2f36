#pragma once

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "ui/api/popup.h"
#include "vistas/ui/task_icon_view.h"

namespace Kestrova::Vistas {

// A row of a list of tasks, with its price in shovels.
class TodoItemController final : public engine::Component {
    ENGINE_TYPE(TodoItemController, engine::Component)

public:
    engine::Event<TaskInfo&> ShovelsButtonClicked;
    // Enough videos were watched.
    engine::Event<TaskInfo&> RvGoalAchieved;
    bool ShovelVisible = true;
    // One video pays for a task that has no price in videos.
    bool WatchButtonIsOn = false;

    void LoadTask(TaskInfoPtr task);
    void started() override;
    void update() override;

private:
    void UpdateRvButtonState();
    void ShowWhetherPayable();
    static engine::Task<void> Watch(engine::Ref<TodoItemController> self);

    engine::Ref<engine::Text> _descriptionText, _costText, _videoText;
    engine::Ref<VistasTaskOrChoiceIconView> _iconImage;
    engine::Ref<engine::Button> _button, _videoButton;
    engine::AssetPtr<engine::Material> _unpaidMaterial;  // of the button, while there are too few shovels
    double _nextVideoUpdate = 0;
    float _aloneHeight = 0;
    TaskInfoPtr _currentTaskInfo;
};

// Says that a task is done, and goes by itself.
class TaskCompletePopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(TaskCompletePopup, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completion) override;
    void OnHiding() override;

private:
    float showDuration = 1;
    engine::Tween _close;
};

}  // namespace Kestrova::Vistas
