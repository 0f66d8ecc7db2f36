/*
 * Fills a task row with its text, icon and prices, and raises an event when the player pays. The
 * row spends no shovels itself: a tap only hands the task to whoever listens. LoadTask must come
 * first and can be called again for another task, as the other methods work on the task it stored.
 * After that, inventory changes refresh the look of the shovel button, and a check once a second
 * refreshes the video button. The popup at the end closes itself by a timer.
 */
#include "vistas/ui/todo_item.h"

#include "ads/api/ads_feature.h"
#include "ads/api/task_videos.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/audio.h"
#include "ui/api/localized_text.h"
#include "vistas/tasks/tasks_utility.h"

namespace Kestrova::Vistas {

using Tillwick::AM;

ENGINE_DESCRIBE(TodoItemController) {
    FIELD(ShovelVisible);
    FIELD(_descriptionText);
    FIELD(_costText);
    FIELD(_iconImage);
    FIELD(_button);
    FIELD(_videoButton);
    FIELD(_videoText);
    FIELD(_unpaidMaterial);
}

void TodoItemController::started() {
    _videoButton->onClick.subscribe(life(), [this] { Watch(engine::Ref(this)).forget(); });
    // The copied pointer keeps the task alive while listeners run, even if one of them loads
    // another task into this row.
    _button->onClick.subscribe(life(), [this] {
        if (const TaskInfoPtr task = _currentTaskInfo) ShovelsButtonClicked.raise(*task);
    });
    AM::Get<Tillwick::Player>().UserInventory().Changed.subscribe(life(), [this] { ShowWhetherPayable(); });
}

void TodoItemController::LoadTask(TaskInfoPtr task) {
    _currentTaskInfo = std::move(task);
    const TaskInfo& info = *_currentTaskInfo;
    SetLocalizedTextId(_descriptionText.get(), info.name, info.description);
    _costText->setText(engine::formatShown("{0}", {TasksUtility::ShovelCost(&info)}));
    _iconImage->SetIcon(info.icon);
    const auto* videos = AM::Find<Tillwick::ITasksRvCostFeature>();
    // A task with a price in videos shows the button when it is already paid for or a video can be
    // shown for it. For a task without one, WatchButtonIsOn decides.
    const bool takesVideos =
        videos && videos->IsRvOptionAvailable(info.name)
            ? videos->CanClaimCompletedTask(info.name) || videos->CanShowVideoForTask(info.name)
            : WatchButtonIsOn;
    // No row stays without a price.
    const bool takesShovels = ShovelVisible || !takesVideos;
    _button->node().setActive(takesShovels);
    _videoButton->node().setActive(takesVideos);
    // Both fit into the row. It is loaded anew for each level, and may have had one button before.
    constexpr float height = 88, apart = 45;
    const bool areBoth = takesVideos && takesShovels;
    // Measured once, before the first resize. On a later load the button may already have been
    // shrunk to 88, and that would be taken for its full height.
    if (_aloneHeight == 0) _aloneHeight = _button->node().rectangle()->height();
    const auto place = [&](engine::RectTransform& button, float up) {
        button.setHeight(areBoth ? height : _aloneHeight);
        button.setAnchoredPosition({button.anchoredPosition().x, areBoth ? up : 0});
    };
    place(*_button->node().rectangle(), apart);
    place(*_videoButton->node().rectangle(), -apart);
    ShowWhetherPayable();
    UpdateRvButtonState();
}

// A tap still says what is missing.
void TodoItemController::ShowWhetherPayable() {
    if (!_currentTaskInfo) return;
    const bool isPayable =
        AM::Get<Tillwick::Player>().Shovels() >= TasksUtility::ShovelCost(_currentTaskInfo.get());
    for (engine::Image* image : _button->node().getAllInChildren<engine::Image>(true))
        image->setMaterial(isPayable ? nullptr : _unpaidMaterial);
}

// Nothing tells this row when a video becomes ready, so it asks again each second while the button
// is switched on.
void TodoItemController::update() {
    if (!_videoButton->node().isSelfActive()) return;
    const double now = engine::Session::current().clock().time();
    if (now < _nextVideoUpdate) return;
    _nextVideoUpdate = now + 1;
    UpdateRvButtonState();
}

void TodoItemController::UpdateRvButtonState() {
    const auto* videos = AM::Find<Tillwick::ITasksRvCostFeature>();
    const auto* ads = AM::Find<Tillwick::IAdsFeature>();
    if (!_currentTaskInfo) return;
    const std::string& task = _currentTaskInfo->name;
    const bool hasPrice = videos && videos->IsRvOptionAvailable(task);
    // Without a price in videos the goal counts as one video, which gives the label FREE below
    // rather than a count.
    const auto progress = hasPrice ? videos->GetRvProgress(task) : Primitives::IntProgress{0, 1};
    const bool isPaid = hasPrice && videos->CanClaimCompletedTask(task);
    const bool canWatch = ads && ads->CanShowRewardedVideo("Task");
    // A task that is paid for stays tappable with no video at hand, because Watch then raises the
    // event without showing one.
    _videoButton->setInteractable(canWatch || isPaid);
    SetLocalizedText(_videoText.get(), isPaid || (canWatch && progress.MaxValue == 1)
                                           ? Localized("task.todoItem.free", "FREE")
                                       : canWatch ? progress.ToString()
                                                  : Localized("task.todoItem.loading", "Loading..."));
}

// Static, with a reference to the row, because the row can be destroyed while the video plays. The
// task is copied at the start, so the reward goes to the one that was tapped even if the row has
// been loaded anew.
engine::Task<void> TodoItemController::Watch(engine::Ref<TodoItemController> self) {
    auto* ads = AM::Find<Tillwick::IAdsFeature>();
    auto* videos = AM::Find<Tillwick::ITasksRvCostFeature>();
    const TaskInfoPtr task = self->_currentTaskInfo;
    if (!ads || !task) co_return;
    const bool hasPrice = videos && videos->IsRvOptionAvailable(task->name);
    // The game was closed when the last video had been watched.
    if (hasPrice && videos->CanClaimCompletedTask(task->name)) co_return self->RvGoalAchieved.raise(*task);
    if (!ads->CanShowRewardedVideo("Task")) {
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ShowAdsNotReadyPopup();
        co_return;
    }
    if (!co_await ads->ShowRewardedVideoAsync("Task", "LobbyTodoItemController")) co_return;
    task->isLowEcpmRVInstall = ads->IsLastRewardForInstall();
    // Counts the video and tells whether the goal is reached; without a price, one video is
    // enough. This stands before the check of the row, so that a watched video counts even when
    // the row is gone.
    const bool isPaid = !hasPrice || videos->UpdateRvWatched(task->name);
    if (!self) co_return;
    self->UpdateRvButtonState();
    if (isPaid) self->RvGoalAchieved.raise(*task);
}

ENGINE_DESCRIBE(TaskCompletePopup) {
    FIELD(showDuration);
}

void TaskCompletePopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    Sound::Play(Sound::AudioIndex::task_complition);
    // A timer left from an earlier showing would close this one too soon.
    _close.kill();
    _close = engine::glide::call(*this, showDuration, [this] { Hide(false); });
}

void TaskCompletePopup::OnHiding() {
    // The popup can also be hidden before its time is up, and the timer must not call Hide on it
    // afterwards.
    _close.kill();
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Vistas
