/*
 * Lets players pay for a task by watching videos. InitializeAsync picks each task's price for the
 * player's group, and FetchAsync brings back how many videos were watched. GetRvProgress joins the
 * two maps, and the other queries build on it. UpdateRvWatched adds a video and tells whether the
 * task can now be claimed; a message that the task is completed deletes its count.
 */
#include "ads/policy/tasks_rv_cost_feature.h"

#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "host/api/messages.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(TaskRvCostDto) {
    FIELD(id);
    FIELD(tA);
    FIELD(tB);
    FIELD(tC);
}
ENGINE_DESCRIBE(TasksRvCostConfig) {
    FIELD(tc);
    MARK("tag", "tasksCosts");
}
ENGINE_DESCRIBE(RvTaskProgressState) {
    FIELD(id);
    FIELD(c);
}
ENGINE_DESCRIBE(TasksRvCostFeatureState) {
    FIELD(ts);
}

TasksRvCostFeature::TasksRvCostFeature(Features::FeatureContext& context, const IAdsFeature& ads)
    : AbstractFeature(context, {.Tag = "TasksRvCost"}, -1), _adsFeature(ads) {}

engine::Task<void> TasksRvCostFeature::InitializeAsync(std::shared_ptr<const TasksRvCostConfig> config,
                                                       engine::CancelToken) {
    const std::string& group = Player().DiffGroup();
    // Picks the column once for the whole table. A player in group B gets 5 for a task with `tA` 3
    // and `tB` 5. In a group other than these three no price is stored, so no task can be paid
    // with videos.
    const auto videos = group == "A"   ? &TaskRvCostDto::tA
                        : group == "B" ? &TaskRvCostDto::tB
                        : group == "C" ? &TaskRvCostDto::tC
                                       : nullptr;
    for (const TaskRvCostDto& task : config->tc) {
        // If an id occurs twice, the first entry holds, because emplace doesn't overwrite.
        if (videos) _tasksRvTargetData.emplace(task.id, task.*videos);
    }
    _taskCompleted =
        Messenger().Register<VistasTaskCompletedMessage>([this](const VistasTaskCompletedMessage& message) {
            // Saved and announced if there was a count to delete; tasks done without videos change
            // nothing here.
            if (_tasksRvProgressData.erase(message.Task) > 0) SetChangedAndDirty();
        });
    return engine::doneTask();
}

engine::Task<void> TasksRvCostFeature::FetchAsync(std::optional<TasksRvCostFeatureState> state,
                                                  engine::CancelToken) {
    // Fetched counts replace the old ones, so tasks missing from the new state don't linger.
    _tasksRvProgressData.clear();
    for (const RvTaskProgressState& task : state.value_or(TasksRvCostFeatureState()).ts)
        _tasksRvProgressData[task.id] = task.c;
    return engine::doneTask();
}

std::optional<TasksRvCostFeatureState> TasksRvCostFeature::GetSerializableState() {
    // No counts, no state to write.
    if (_tasksRvProgressData.empty()) return {};
    TasksRvCostFeatureState state;
    for (const auto& [task, count] : _tasksRvProgressData) {
        RvTaskProgressState& saved = state.ts.emplace_back();
        saved.id = task;
        saved.c = count;
    }
    return state;
}

Primitives::IntProgress TasksRvCostFeature::GetRvProgress(const std::string& task) const {
    const auto target = _tasksRvTargetData.find(task);
    // The empty result means that videos are no option: the feature is off or the task has no
    // price.
    if (!IsInitializedAndEnabled() || target == _tasksRvTargetData.end()) return {};
    const auto watched = _tasksRvProgressData.find(task);
    // A task without a count has simply had no video yet. find is used since this const query must
    // not add entries.
    return {watched == _tasksRvProgressData.end() ? 0 : watched->second, target->second};
}

bool TasksRvCostFeature::UpdateRvWatched(const std::string& task) {
    if (!IsRvOptionAvailable(task)) return false;
    // The first video creates the entry at 0 and makes it 1. Counting comes before GetRvProgress,
    // so the event's `step` includes this video.
    ++_tasksRvProgressData[task];
    SetChangedAndDirty();
    const Primitives::IntProgress progress = GetRvProgress(task);
    GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "task_rv_watched")
        .AddParameter("task_id", task)
        .AddParameter("goal", progress.MaxValue)
        .AddParameter("step", progress.Value)
        .Send();
    return CanClaimCompletedTask(task);
}

bool TasksRvCostFeature::CanShowVideoForTask(const std::string& task) const {
    if (!_adsFeature.CanShowRewardedVideo("Task")) return false;
    // A task that has no price in videos, or is already paid in full, isn't measured against the
    // cap below.
    if (!IsRvOptionAvailable(task) || CanClaimCompletedTask(task)) return true;
    const Primitives::IntProgress progress = GetRvProgress(task);
    // The video that completes the price must still be allowed after this one.
    return progress.MaxValue - progress.Value < _adsFeature.GetAdsLeftUntilCap("Task");
}

}  // namespace Kestrova::Tillwick
