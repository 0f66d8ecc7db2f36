#include <algorithm>
#include <utility>

#include "engine/tween/glide.h"
#include "engine/tween/tween_player.h"

namespace engine {
namespace {

constexpr double roundingError = 1e-9;

class SequenceMotion final : public Motion {
public:
    void insert(double at, std::shared_ptr<TweenRun> run) {
        const auto after =
            std::upper_bound(entries_.begin(), entries_.end(), at,
                             [](double moment, const Entry& entry) { return moment < entry.at; });
        lastAt_ = at;
        length_ = std::max(length_, at + run->total());
        entries_.insert(after, {at, std::move(run)});
    }
    double length() const { return length_; }
    double lastAt() const { return lastAt_; }
    void extend(double seconds) { length_ += std::max(seconds, 0.0); }

    void apply(double share, int) override {
        const double time = std::clamp(share, 0.0, 1.0) * length_;
        const bool isForward = time >= time_;
        time_ = time;
        // Over a copy: callbacks may append.
        const std::vector<Entry> entries = entries_;
        if (isForward) {
            for (const auto& [at, run] : entries) {
                if (at <= time + roundingError) run->moveTo(std::max(time - at, 0.0));
            }
        } else {
            for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
                TweenRun& run = *entry->run;
                const double to = std::max(time - entry->at, 0.0);
                const bool isReached = run.hasBegun() && time - entry->at <= run.total();
                if (isReached && (run.isDone() || run.time() > to)) run.moveBack(to);
            }
        }
    }

    void rewind() override {
        time_ = 0;
        for (auto entry = entries_.rbegin(); entry != entries_.rend(); ++entry) entry->run->restart();
    }

    void end(bool early) override {
        const std::vector<Entry> entries = entries_;
        for (const auto& entry : entries) entry.run->end(early && !entry.run->isDone());
    }

    bool collect(const Referable& target, std::vector<std::shared_ptr<TweenRun>>& found) override {
        bool isAll = true;
        for (const auto& entry : entries_) isAll &= entry.run->collect(target, found);
        return isAll;
    }

private:
    struct Entry {
        double at;
        std::shared_ptr<TweenRun> run;
    };
    std::vector<Entry> entries_;
    double length_ = 0, lastAt_ = 0, time_ = 0;
};

SequenceMotion* motionOf(const std::shared_ptr<TweenRun>& run) {
    return run && !run->hasEnded() ? dynamic_cast<SequenceMotion*>(run->motion()) : nullptr;
}

}  // namespace

Sequence& Sequence::insert(double atSeconds, const Tween& tween) {
    SequenceMotion* motion = motionOf(run_);
    if (!tween.isActive() || tween == *this) return *this;
    if (!motion) {
        // What was meant for a sequence that has ended doesn't run alone.
        Tween(tween).kill();
        return *this;
    }
    tween.run_->isOwned = true;
    tween.run_->loops = std::max(tween.run_->loops, 1);
    motion->insert(std::max(atSeconds, 0.0), tween.run_);
    run_->length = motion->length();
    return *this;
}

Sequence& Sequence::append(const Tween& tween) {
    const SequenceMotion* motion = motionOf(run_);
    return insert(motion ? motion->length() : 0, tween);
}

Sequence& Sequence::join(const Tween& tween, float offset) {
    const SequenceMotion* motion = motionOf(run_);
    return insert(motion ? motion->lastAt() + offset : 0, tween);
}

Sequence& Sequence::append(std::function<void()> call) {
    return append(glide::call(0, std::move(call)));
}

Sequence& Sequence::appendWait(float seconds) {
    if (SequenceMotion* motion = motionOf(run_)) {
        motion->extend(seconds);
        run_->length = motion->length();
    }
    return *this;
}

Sequence glide::sequence() {
    const auto run = TweenPlayer::current().add(nullptr, std::make_unique<SequenceMotion>(), 0);
    run->ease = Ease::Linear;
    return Sequence(run);
}

}  // namespace engine
