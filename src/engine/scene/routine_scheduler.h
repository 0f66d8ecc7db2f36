#pragma once

#include <memory>
#include <vector>

#include "engine/scene/routine.h"

namespace engine {

// Runs the routines of all components, in the order in which they were started. Stopping one that is
// running lets it go on to its next wait and frees it there.
class RoutineScheduler {
public:
    static RoutineScheduler& current();
    RoutineScheduler();
    ~RoutineScheduler();

    RoutineHandle start(Component& host, Routine routine);
    void stop(const RoutineHandle& routine);
    void stopAll(Component& host);

    // Once a frame: those whose wait is over.
    void update() { pass(false); }
    // After drawing: those that wait for it.
    void endOfFrame() { pass(true); }

private:
    void pass(bool afterDrawing);
    void resume(RoutineRun& run);
    void drop(RoutineRun& run);

    std::vector<std::unique_ptr<RoutineRun>> runs_;
    int passes_ = 0;
};

}  // namespace engine
