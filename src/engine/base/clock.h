#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>

#include "engine/base/datetime.h"

namespace engine {

// All clocks of a session. Each frame moves them together; a test moves them by hand and sees the same frames every
// time. `realtime` and `utcNow` may be read from any thread, the others belong to the main thread.
class Clock {
public:
    // Where real time comes from. Without sources (the default), real time stands still between two frames.
    struct Sources {
        std::function<double()> seconds;
        std::function<DateTime()> utc;
        std::function<TimeSpan(DateTime utc)> localOffset;
    };

    // The longest step that a frame moves game time by after a stall.
    static constexpr double longestStep = 1.0 / 3;

    Clock();
    static Sources systemSources();

    void setSources(Sources sources);
    // Moves to the next frame. `elapsed` is the real time since the last one, in seconds.
    void advance(double elapsed);
    // The same, with the time read from the sources.
    void advance();

    std::int64_t frame() const { return frame_; }
    float deltaTime() const { return static_cast<float>(delta_); }
    float unscaledDeltaTime() const { return static_cast<float>(unscaledDelta_); }
    double time() const { return time_; }
    double unscaledTime() const { return unscaledTime_; }
    float timeScale() const { return static_cast<float>(timeScale_); }
    void setTimeScale(float scale) { timeScale_ = scale < 0 ? 0 : scale; }

    // Seconds since the start of the session; goes on while the game's time stands still.
    double realtime() const;
    // Real seconds during which the application had the focus.
    double focusedTime() const { return focusedTime_; }
    void setFocused(bool focused) { focused_ = focused; }
    bool isFocused() const { return focused_; }

    DateTime utcNow() const;
    DateTime localNow() const { return utcNow() + localOffset(); }
    TimeSpan localOffset() const;
    // Sets the moment that `utcNow` shows, for tests; it goes on from there.
    void setUtcNow(DateTime now);
    // A millisecond counter that wraps: subtract as unsigned, compare as signed. Never 0, which means "never".
    std::int32_t tick() const;

private:
    mutable std::mutex mutex_;
    Sources sources_;
    DateTime utcStart_;
    std::atomic<double> elapsed_ = 0;
    double lastSource_ = 0;
    std::int64_t frame_ = 0;
    double delta_ = 0, unscaledDelta_ = 0, time_ = 0, unscaledTime_ = 0, focusedTime_ = 0;
    double timeScale_ = 1;
    bool focused_ = true;
};

// Measures real time on the session's clock; `stop` keeps what was measured.
class Stopwatch {
public:
    static Stopwatch started();
    void start();
    void stop();
    void reset() { *this = Stopwatch(); }
    void restart() { reset(), start(); }
    bool isRunning() const { return running_; }
    TimeSpan elapsed() const;

private:
    double before_ = 0, startedAt_ = 0;
    bool running_ = false;
};

}  // namespace engine
