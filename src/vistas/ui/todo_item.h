#pragma once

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
    bool ShovelVisible = true;

    void LoadTask(TaskInfoPtr task);
    void started() override;

private:
    engine::Ref<engine::Text> _descriptionText, _costText;
    engine::Ref<VistasTaskOrChoiceIconView> _iconImage;
    engine::Ref<engine::Button> _button;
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
