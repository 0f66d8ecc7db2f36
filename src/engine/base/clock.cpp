/*
 * Moves the session's times forward frame by frame and answers questions about real time in
 * between. `advance` takes the elapsed seconds, from the sources or from the caller, and derives
 * game time, focused time and the frame number from them. The sources and `utcStart_` are guarded
 * by the mutex; `elapsed_` is atomic because other threads read it. A stopwatch only subtracts
 * readings of `realtime`.
 */
#include "engine/base/clock.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "engine/base/session.h"

namespace engine {

Clock::Clock() : utcStart_(2024, 1, 1) {}

Clock::Sources Clock::systemSources() {
    const auto start = std::chrono::steady_clock::now();
    return {
        .seconds =
            [start] {
                return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
            },
        .utc =
            [] {
                const auto now = std::chrono::system_clock::now().time_since_epoch();
                const std::int64_t nanoseconds =
                    std::chrono::duration_cast<std::chrono::nanoseconds>(now).count();
                return DateTime(DateTime::unixEpochTicks + nanoseconds / 100);
            },
        .localOffset =
            [](DateTime utc) {
                const std::time_t seconds = utc.toUnixSeconds();
                std::tm local{};
                tzset();  // he may have traveled
                localtime_r(&seconds, &local);
                return TimeSpan(local.tm_gmtoff * TimeSpan::ticksPerSecond);
            },
    };
}

void Clock::setSources(Sources sources) {
    std::lock_guard lock(mutex_);
    sources_ = std::move(sources);
    // The first `advance` then measures from here and not from the zero of the new source.
    lastSource_ = sources_.seconds ? sources_.seconds() : 0;
}

void Clock::advance() {
    double elapsed = 0;
    if (sources_.seconds) {
        const double now = sources_.seconds();
        elapsed = now - lastSource_;
        lastSource_ = now;
    }
    advance(elapsed);
}

void Clock::advance(double elapsed) {
    elapsed = std::max(elapsed, 0.0);
    elapsed_ = elapsed_ + elapsed;
    if (focused_) focusedTime_ += elapsed;
    ++frame_;
    // Only game time is capped. After a stall of 2 seconds at a scale of 0.5, `elapsed_` grows by
    // 2, `unscaledTime_` by 1/3 and `time_` by 1/6.
    unscaledDelta_ = std::min(elapsed, longestStep);
    delta_ = unscaledDelta_ * timeScale_;
    unscaledTime_ += unscaledDelta_;
    time_ += delta_;
}

double Clock::realtime() const {
    std::lock_guard lock(mutex_);
    return sources_.seconds ? sources_.seconds() : elapsed_.load();
}

DateTime Clock::utcNow() const {
    std::lock_guard lock(mutex_);
    if (sources_.utc) return sources_.utc();
    return utcStart_ + TimeSpan::fromSeconds(elapsed_);
}

TimeSpan Clock::localOffset() const {
    std::function<TimeSpan(DateTime)> offset;
    {
        std::lock_guard lock(mutex_);
        // Copied out and called after the lock is released: `utcNow` takes the same mutex, which
        // can't be locked twice.
        offset = sources_.localOffset;
    }
    return offset ? offset(utcNow()) : TimeSpan::zero();
}

void Clock::setUtcNow(DateTime now) {
    std::lock_guard lock(mutex_);
    sources_.utc = nullptr;
    // Set back by what has elapsed, as `utcNow` adds it again: 12:00:00 after 10 seconds is stored
    // as 11:59:50. Without the source, the time now moves with `advance` only.
    utcStart_ = now - TimeSpan::fromSeconds(elapsed_);
}

std::int32_t Clock::tick() const {
    const auto milliseconds = static_cast<std::uint32_t>(static_cast<std::int64_t>(realtime() * 1000));
    // Shifted by one, so that the start gives 1. The highest value would wrap to 0 and gives 1
    // instead.
    return milliseconds == UINT32_MAX ? 1 : static_cast<std::int32_t>(milliseconds + 1);
}

Stopwatch Stopwatch::started() {
    Stopwatch watch;
    watch.start();
    return watch;
}

void Stopwatch::start() {
    // A second start must not move `startedAt_`, or the time measured since the first would be
    // lost.
    if (running_) return;
    startedAt_ = Session::current().clock().realtime();
    running_ = true;
}

void Stopwatch::stop() {
    if (!running_) return;
    before_ += Session::current().clock().realtime() - startedAt_;
    running_ = false;
}

TimeSpan Stopwatch::elapsed() const {
    const double running = running_ ? Session::current().clock().realtime() - startedAt_ : 0;
    return TimeSpan::fromSeconds(before_ + running);
}

}  // namespace engine
