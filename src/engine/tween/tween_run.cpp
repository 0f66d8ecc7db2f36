/*
 * Carries one tween through time: moveTo takes an absolute time, step turns it into finished
 * passes plus a share of the present one, and apply eases that share and hands it to the motion.
 * Callbacks and the motion can end the run midway, so step and apply watch hasEnded_. The Tween
 * handle further down forwards to its run and does nothing without one.
 */
#include "engine/tween/tween_run.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/tween/tween_player.h"

namespace engine {
namespace {

// Sums of frame times may end a hair below the time that was asked for.
constexpr double tolerance = 1e-6;

}  // namespace

TweenRun::TweenRun(const Referable* target, std::unique_ptr<Motion> motion, double seconds)
    // A length that is no number ends at once.
    : length(seconds > 0 ? seconds : 0),
      madeInFrame(Session::current().clock().frame()),
      target_(target),
      motion_(std::move(motion)),
      hasTarget_(target != nullptr) {}

void TweenRun::moveTo(double time) {
    if (hasEnded_) return;
    // Keeps the run alive until the return, even if a callback or discard drops the last other
    // owner.
    const auto self = shared_from_this();
    if (isOrphan()) return end(true);
    time_ = time;
    if (isDone_ || time_ < delay - tolerance) return;
    if (!hasBegun_) {
        hasBegun_ = true;
        if (!guarded("Start of a tween", [this] { motion_->begin(); })) return end(true);
        run(TweenMoment::Start);
    }
    step();
    run(TweenMoment::Update);
    if (isDone_) run(TweenMoment::Complete);
    // A Complete call may restart the run, which clears isDone_, so the flag is read again. An
    // owned run stays open, so that its sequence can still move it back.
    if (isDone_ && !isOwned) end(false);
}

// Passes end one after another, even when one frame spans several. With delay 1, length 2, loops 3
// and time 5.5, since is 4.5, then 2.5, then 0.5: two passes get their end value and the third a
// share of 0.25.
void TweenRun::step() {
    while (!hasEnded_) {
        const double since = time_ - delay - length * pass_;
        if (since < length - tolerance) {
            apply(since / length);
            return;
        }
        if (!apply(1)) return;
        ++pass_;
        isDone_ = loops >= 0 && pass_ >= loops;
        if (isDone_) return;
        if (loopType != LoopType::Yoyo) motion_->rewind();
        // A pass without length comes once an update.
        if (length <= tolerance) return;
    }
}

bool TweenRun::apply(double share) {
    if (isOrphan()) {
        end(true);
        return false;
    }
    // Mirrored before the easing, so the way back retraces the same values: on pass 1 a share of
    // 0.25 becomes 0.75.
    if (loopType == LoopType::Yoyo && pass_ % 2 == 1) share = 1 - share;
    double eased = share;
    if (curve) {
        eased = curve->at(static_cast<float>(share));
    } else if (ease != Ease::Linear) {
        eased = easeAt(ease, static_cast<float>(share), overshoot);
    }
    const int earlier = loopType == LoopType::Incremental ? pass_ : 0;
    if (!guarded("Tween", [&] { motion_->apply(eased, earlier); })) end(true);
    return !hasEnded_;
}

// Works out pass and share afresh. With delay 1, length 2 and loops 3, time 4 gives pass 1 and
// share 0.5; time 7 gives pass 3, held at 2, with a share of 1. A motion that hasn't begun has not
// read its start value, so nothing is applied.
void TweenRun::moveBack(double time) {
    time_ = time;
    isDone_ = false;
    const double since = std::max(time - delay, 0.0);
    // The cap keeps the cast within the range of int.
    pass_ = length > tolerance ? static_cast<int>(std::min(since / length, 1e9)) : 0;
    if (loops > 0) pass_ = std::min(pass_, loops - 1);
    if (hasBegun_) apply(length > tolerance ? std::min(since / length - pass_, 1.0) : 0);
}

void TweenRun::restart() {
    if (hasEnded_) return;
    isPaused = false;
    moveBack(0);
}

void TweenRun::complete() {
    if (hasEnded_ || loops < 0) return;
    // Passes without length come one by one.
    const auto self = shared_from_this();
    while (!isDone_ && !hasEnded_) moveTo(std::max(time_, total()));
}

void TweenRun::end(bool early) {
    if (hasEnded_) return;
    // Set first, so that a callback which kills the run again returns at once.
    hasEnded_ = true;
    const auto self = shared_from_this();
    motion_->end(early);
    if (early) run(TweenMoment::Interrupt);
    run(TweenMoment::Kill);
    TweenPlayer::current().discard(*this);
}

void TweenRun::run(TweenMoment moment) {
    // When a Start, Update or Complete call ends the run, the calls after it are dropped.
    // Interrupt and Kill find the flag already set, so theirs all get their turn.
    const bool hadEnded = hasEnded_;
    for (const auto& [when, call] : calls_) {
        if (when != moment) continue;
        guarded("Tween callback", call);
        if (hasEnded_ != hadEnded) return;
    }
}

bool TweenRun::collect(const Referable& target, std::vector<std::shared_ptr<TweenRun>>& found) {
    if (hasEnded_) return true;
    if (hasTarget_) {
        if (target_ != &target) return false;
        found.push_back(shared_from_this());
        return true;
    }
    std::vector<std::shared_ptr<TweenRun>> inside;
    const bool isAll = motion_->collect(target, inside);
    // A sequence that changes nothing but the target is reported as one run, itself, in place of
    // those inside.
    if (isAll && !inside.empty()) inside = {shared_from_this()};
    found.insert(found.end(), inside.begin(), inside.end());
    return isAll;
}

// The handle

Tween& Tween::ease(Ease ease, float overshoot) {
    // A curve takes precedence in apply, so an earlier one must go for the ease to count.
    if (run_) run_->ease = ease, run_->overshoot = overshoot, run_->curve.reset();
    return *this;
}
Tween& Tween::ease(Curve curve) {
    if (run_) run_->curve = std::move(curve);
    return *this;
}
Tween& Tween::delay(float seconds) {
    if (run_) run_->delay = seconds > 0 ? seconds : 0;
    return *this;
}
Tween& Tween::loops(int count, LoopType type) {
    // 0 becomes 1, and anything below -1 becomes -1.
    if (run_) run_->loops = count == 0 ? 1 : std::max(count, -1), run_->loopType = type;
    return *this;
}
Tween& Tween::unscaled(bool ignoresTimeScale) {
    if (run_) run_->isUnscaled = ignoresTimeScale;
    return *this;
}
Tween& Tween::boundTo(const Referable& owner) {
    if (run_) run_->bindTo(owner);
    return *this;
}

Tween& Tween::on(TweenMoment moment, std::function<void()> call) {
    if (isActive() && call) run_->add(moment, std::move(call));
    return *this;
}
Tween& Tween::onStart(std::function<void()> call) {
    return on(TweenMoment::Start, std::move(call));
}
Tween& Tween::onUpdate(std::function<void()> call) {
    return on(TweenMoment::Update, std::move(call));
}
Tween& Tween::onComplete(std::function<void()> call) {
    return on(TweenMoment::Complete, std::move(call));
}
Tween& Tween::onInterrupt(std::function<void()> call) {
    return on(TweenMoment::Interrupt, std::move(call));
}
Tween& Tween::onKill(std::function<void()> call) {
    return on(TweenMoment::Kill, std::move(call));
}

bool Tween::isActive() const {
    return run_ && !run_->hasEnded();
}
void Tween::pause() {
    if (run_) run_->isPaused = true;
}
void Tween::resume() {
    if (run_) run_->isPaused = false;
}
void Tween::restart() {
    if (run_) run_->restart();
}
void Tween::complete() {
    if (run_) run_->complete();
}
// Completing ends a run that no sequence owns, so end then returns at once and Interrupt isn't
// called. An endless run can't complete and is interrupted.
void Tween::kill(bool completeFirst) {
    if (run_ && completeFirst) run_->complete();
    if (run_) run_->end(true);
}

}  // namespace engine
