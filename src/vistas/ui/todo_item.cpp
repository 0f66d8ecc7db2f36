#include "vistas/ui/todo_item.h"

#include "app/api/am.h"
#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "hud/api/messages.h"
#include "ui/api/audio.h"
#include "ui/api/localized_text.h"
#include "vistas/tasks/tasks_utility.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(TodoItemController) {
    FIELD(ShovelVisible);
    FIELD(_descriptionText);
    FIELD(_costText);
    FIELD(_iconImage);
    FIELD(_button);
}

void TodoItemController::started() {
    if (!_button) return;
    _button->onClick.subscribe(life(), [this] {
        if (const TaskInfoPtr task = _currentTaskInfo) ShovelsButtonClicked.raise(*task);
    });
}

void TodoItemController::LoadTask(TaskInfoPtr task) {
    _currentTaskInfo = std::move(task);
    const TaskInfo& info = *_currentTaskInfo;
    SetLocalizedTextId(_descriptionText.get(), info.name, info.description);
    if (_costText) _costText->setText(engine::formatShown("{0}", {TasksUtility::ShovelCost(&info)}));
    if (_iconImage) _iconImage->SetIcon(info.icon);
    if (_button) _button->node().setActive(ShovelVisible);
}

ENGINE_DESCRIBE(TaskCompletePopup) {
    FIELD(showDuration);
}

void TaskCompletePopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    if (auto* audio = Tillwick::AM::Find<Sound::IAudioController>()) {
        audio->PlaySound(Sound::AudioIndex::task_complition);
    }
    _close.kill();
    _close = engine::glide::call(*this, showDuration, [this] { Hide(false); });
    whileShowing().add(Messaging::Messenger::Default().Register<Tillwick::WordModeChanged>(
        [this](const auto&) { Hide(false); }));
}

void TaskCompletePopup::OnHiding() {
    _close.kill();
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Vistas
