#pragma once

#include <memory>
#include <vector>

#include "engine/base/event.h"
#include "engine/tween/tween_run.h"

namespace engine {

// Moves all tweens of a session, in the order in which they were made, at one point of the frame.
class TweenPlayer {
public:
    static TweenPlayer& current();
    TweenPlayer();
    ~TweenPlayer();

    std::shared_ptr<TweenRun> add(const Referable* target, std::unique_ptr<Motion> motion, double seconds);
    // Keeps what an ended tween held until no callback can be running in it.
    void discard(TweenRun& ended);
    // Those that change `target`, as whole sequences where these change nothing else.
    std::vector<std::shared_ptr<TweenRun>> withTarget(const Referable& target) const;

private:
    void update();

    std::vector<std::shared_ptr<TweenRun>> runs_;
    std::vector<std::pair<std::unique_ptr<Motion>, TweenRun::Calls>> discarded_;
    Subscription frame_;
    int depth_ = 0;
};

}  // namespace engine
