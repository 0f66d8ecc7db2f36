#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/base/ref.h"
#include "engine/tween/curve.h"
#include "engine/tween/tween.h"

namespace engine {

enum class TweenMoment { Start, Update, Complete, Interrupt, Kill };

// What a tween changes. One kind of change is one small class.
class Motion {
public:
    virtual ~Motion() = default;
    // Just before the first step: reads the start value.
    virtual void begin() {}
    // `share` of the change is 0 at the start value and 1 at the end value. `pass` is more than 0 where an
    // incremental tween has already come that many times as far.
    virtual void apply(double share, int pass) = 0;
    // Between two passes that both run from the start.
    virtual void rewind() {}
    virtual void end(bool early) {}
    // The tweens inside that change `target`; true when there are such and no others.
    virtual bool collect(const Referable& target, std::vector<std::shared_ptr<TweenRun>>& found) {
        return false;
    }
};

// One tween: moves its motion through delay, passes and ease, and calls back.
class TweenRun : public std::enable_shared_from_this<TweenRun> {
public:
    TweenRun(const Referable* target, std::unique_ptr<Motion> motion, double seconds);

    // To a moment since its making, the delay included.
    void moveTo(double time);
    // Earlier than now: takes the values of that moment, without callbacks.
    void moveBack(double time);
    void end(bool early);
    void complete();
    void restart();
    bool hasBegun() const { return hasBegun_; }
    bool isDone() const { return isDone_; }
    bool hasEnded() const { return hasEnded_; }
    double total() const { return delay + length * loops; }
    double time() const { return time_; }
    Motion* motion() const { return motion_.get(); }
    void bindTo(const Referable& owner) { owner_ = &owner, hasOwner_ = true; }
    // Adds itself when it changes nothing but `target`, otherwise what inside does. False when something else
    // is changed too.
    bool collect(const Referable& target, std::vector<std::shared_ptr<TweenRun>>& found);

    double length, delay = 0;
    int loops = 1;  // -1: endless
    LoopType loopType = LoopType::Restart;
    Ease ease = Ease::OutQuad;
    float overshoot = defaultOvershoot;
    std::optional<Curve> curve;
    bool isUnscaled = false, isPaused = false;
    bool isOwned = false;  // a sequence moves it
    std::int64_t madeInFrame;

    void add(TweenMoment moment, std::function<void()> call) { calls_.emplace_back(moment, std::move(call)); }

private:
    friend class TweenPlayer;
    using Calls = std::list<std::pair<TweenMoment, std::function<void()>>>;

    void step();
    bool apply(double share);
    void run(TweenMoment moment);
    bool isOrphan() const { return (hasTarget_ && !target_) || (hasOwner_ && !owner_); }

    Ref<const Referable> target_, owner_;
    std::unique_ptr<Motion> motion_;
    Calls calls_;
    double time_ = 0;
    int pass_ = 0;
    bool hasTarget_, hasOwner_ = false, hasBegun_ = false, isDone_ = false, hasEnded_ = false;
};

}  // namespace engine
