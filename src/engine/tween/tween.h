#pragma once

#include <functional>
#include <memory>

#include "engine/tween/ease.h"

namespace engine {

class Curve;
class Referable;
class TweenRun;
enum class TweenMoment;

// The handle of a change that runs over time; `glide.h` makes them. Copies name the same tween. Every call
// is harmless on an absent tween and on one that has ended.
//
// It begins at the library's next update, never inside the call that makes it, and reads its start value
// then, after its delay. At its natural end `onComplete` runs, then `onKill`. When it is stopped early, or
// its target is gone, only `onInterrupt` and `onKill` run. An error in a callback is logged and ends only
// that call.
class Tween {
public:
    Tween() = default;
    explicit Tween(std::shared_ptr<TweenRun> run) : run_(std::move(run)) {}
    // Whether it names a tween, running or not.
    explicit operator bool() const { return run_ != nullptr; }
    bool operator==(const Tween&) const = default;

    // Settings: give them where the tween is made.
    Tween& ease(Ease ease, float overshoot = defaultOvershoot);
    Tween& ease(Curve curve);
    Tween& delay(float seconds);
    // 0 and 1 run once, -1 runs until it is stopped.
    Tween& loops(int count, LoopType type = LoopType::Restart);
    // Goes on while the game's time stands still.
    Tween& unscaled(bool ignoresTimeScale = true);
    // Stops when the owner is gone, as it does when its target is.
    Tween& boundTo(const Referable& owner);

    // Several callbacks of a kind run in the order in which they were given.
    Tween& onStart(std::function<void()> call);  // after the delay, before the first step
    Tween& onUpdate(std::function<void()> call);
    Tween& onComplete(std::function<void()> call);  // after all loops
    Tween& onInterrupt(std::function<void()> call);
    Tween& onKill(std::function<void()> call);

    // Waiting, running or paused.
    bool isActive() const;
    void pause();
    void resume();
    // From the start value again, with the delay.
    void restart();
    // Takes the end value and ends, inside the call. Endless tweens go on.
    void complete();
    void kill(bool completeFirst = false);

protected:
    friend class Sequence;

    Tween& on(TweenMoment moment, std::function<void()> call);

    std::shared_ptr<TweenRun> run_;
};

// Tweens, calls and waits one after the other or side by side. What is put into a sequence belongs to it: it
// begins when the sequence reaches it, and ends with it; an endless one runs once. The sequence's own ease is
// linear.
class Sequence : public Tween {
public:
    using Tween::Tween;

    Sequence& append(const Tween& tween);
    Sequence& append(std::function<void()> call);
    Sequence& appendWait(float seconds);
    // Beside the one that was appended last.
    Sequence& join(const Tween& tween, float offset = 0);
    Sequence& insert(double atSeconds, const Tween& tween);
};

}  // namespace engine
