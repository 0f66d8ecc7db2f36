/*
 * Declares the price in videos that a task can have, the saved count of videos watched for it, and
 * the feature that compares them. Prices come from the configuration and counts from the player's
 * state, both by task id, so a price may change while a count is kept.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "ads/api/ads_feature.h"
#include "ads/api/task_videos.h"
#include "features/api/abstract_feature.h"

namespace Kestrova::Tillwick {

// Field names are keys.
struct TaskRvCostDto {
    ENGINE_RECORD(TaskRvCostDto)
    std::string id;
    // A price of 0 means that the task can't be paid with videos in that group, as
    // IsRvOptionAvailable asks for more than 0.
    std::int32_t tA = 0, tB = 0, tC = 0;  // videos for players of these groups
};
struct TasksRvCostConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(TasksRvCostConfig, Features::FeatureConfig)
    std::vector<TaskRvCostDto> tc;
};
struct RvTaskProgressState {
    ENGINE_RECORD(RvTaskProgressState)
    std::string id;
    std::int32_t c = 0;
};
struct TasksRvCostFeatureState {
    ENGINE_RECORD(TasksRvCostFeatureState)
    std::vector<RvTaskProgressState> ts;
};

class TasksRvCostFeature final : public Features::AbstractFeature<TasksRvCostConfig, TasksRvCostFeatureState>,
                                 public ITasksRvCostFeature {
public:
    TasksRvCostFeature(Features::FeatureContext& context, const IAdsFeature& ads);

    bool IsRvOptionAvailable(const std::string& task) const override {
        return GetRvProgress(task).MaxValue > 0;
    }
    Primitives::IntProgress GetRvProgress(const std::string& task) const override;
    bool UpdateRvWatched(const std::string& task) override;
    bool CanShowVideoForTask(const std::string& task) const override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const TasksRvCostConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<TasksRvCostFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<TasksRvCostFeatureState> GetSerializableState() override;

private:
    // Not owned; it has to outlive this feature, which asks it about caps and ready videos.
    const IAdsFeature& _adsFeature;
    // By task id: the videos needed, for this player's group, and those watched so far.
    std::map<std::string, std::int32_t> _tasksRvTargetData, _tasksRvProgressData;
    engine::Subscription _taskCompleted;
};

}  // namespace Kestrova::Tillwick
