#include "engine/tween/tween_player.h"

#include <utility>

#include "engine/base/session.h"
#include "engine/scene/main_loop.h"

namespace engine {

TweenPlayer& TweenPlayer::current() {
    return Session::current().get<TweenPlayer>();
}

TweenPlayer::TweenPlayer() : frame_(MainLoop::current().tweens.subscribe([this] { update(); })) {}

TweenPlayer::~TweenPlayer() {
    // A callback may hold its own tween, and would keep both for ever.
    for (const auto& run : runs_) {
        run->hasEnded_ = true;
        discard(*run);
    }
}

std::shared_ptr<TweenRun> TweenPlayer::add(const Referable* target, std::unique_ptr<Motion> motion,
                                           double seconds) {
    runs_.push_back(std::make_shared<TweenRun>(target, std::move(motion), seconds));
    return runs_.back();
}

void TweenPlayer::discard(TweenRun& ended) {
    discarded_.emplace_back(std::move(ended.motion_), std::move(ended.calls_));
}

std::vector<std::shared_ptr<TweenRun>> TweenPlayer::withTarget(const Referable& target) const {
    std::vector<std::shared_ptr<TweenRun>> found;
    for (const auto& run : runs_) {
        if (!run->isOwned) run->collect(target, found);
    }
    return found;
}

void TweenPlayer::update() {
    const Clock& clock = Session::current().clock();
    ++depth_;
    // Those that a callback makes wait for the next update.
    for (std::size_t i = 0, count = runs_.size(); i < count; ++i) {
        TweenRun& run = *runs_[i];
        if (run.hasEnded() || run.isOwned || run.isPaused) continue;
        const float passed = run.isUnscaled ? clock.unscaledDeltaTime() : clock.deltaTime();
        run.moveTo(run.time() + (run.madeInFrame == clock.frame() ? 0 : passed));
    }
    if (--depth_ > 0) return;
    std::erase_if(runs_, [](const auto& run) { return run->hasEnded() || run->isOwned; });
    const auto discarded = std::exchange(discarded_, {});
}

}  // namespace engine
