#pragma once

#include <string>

#include "core/api/primitives.h"

namespace Kestrova::Tillwick {

// Farm tasks that the player may pay for with videos in place of shovels.
class ITasksRvCostFeature {
public:
    virtual ~ITasksRvCostFeature() = default;
    // The task has a price in videos.
    virtual bool IsRvOptionAvailable(const std::string& task) const = 0;
    // Watched, and needed.
    virtual Primitives::IntProgress GetRvProgress(const std::string& task) const = 0;
    // All of them have been watched: the task can begin.
    bool CanClaimCompletedTask(const std::string& task) const {
        const Primitives::IntProgress progress = GetRvProgress(task);
        return progress.MaxValue > 0 && progress.Value >= progress.MaxValue;
    }
    // Counts one; true when the task is paid with it.
    virtual bool UpdateRvWatched(const std::string& task) = 0;
    // There are enough videos left today for all that the task still needs.
    virtual bool CanShowVideoForTask(const std::string& task) const = 0;
};

}  // namespace Kestrova::Tillwick
