/*
 * Counts lives that come back with time and stretches of unlimited lives, and keeps both in the
 * preferences. Two absolute timestamps drive it, so time spent outside the game counts as well.
 * Init loads the state and starts checks that run once a second and stop themselves when nothing
 * is left to wait for. Items reported by the inventory lead to the same refill methods that the
 * regeneration check uses.
 */
#include "hud/lives/lives_manager_logic.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/prefs/preferences.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "ui/api/timer_texts.h"

namespace Assets::Hearthold::Scripts {

using engine::Preferences;
using Kestrova::SkuId;

namespace {

constexpr const char *firstTimeKey = "lm_first_time", *livesKey = "lm_current_lives",
                     *slotsKey = "lm_extra_slots", *regenerationKey = "lm_reset_timestamp",
                     *unlimitedKey = "lm_unlimited_timestamp";

void Store(const char* key, double seconds) {
    // Written as text because a float is too coarse here: near 1.7 billion seconds its steps are
    // 128 seconds wide.
    Preferences::current().setText(key, seconds == 0 ? "0" : engine::format("{0:0.###}", {seconds}));
    Preferences::current().flush();
}

double Load(const char* key) {
    const auto seconds = engine::parseDouble(Preferences::current().getText(key));
    // Text that is no finite number counts as 0, which means that nothing runs.
    return seconds && std::isfinite(*seconds) ? *seconds : 0;
}

}  // namespace

LivesManagerLogic::LivesManagerLogic(Kestrova::PlayerInventory& inventory) {
    _itemChanged = inventory.ItemChanged.subscribe(
        [this](const Kestrova::SkuItemChangedEventArgs& change) { OnItemChanged(change); });
    Init();
}

LivesManagerLogic::~LivesManagerLogic() {
    // The callbacks of both checks hold a bare `this`, so they must not outlive the object.
    _regenerationCheck.kill();
    _unlimitedCheck.kill();
}

double LivesManagerLogic::Now() {
    const engine::TimeSpan since = engine::utcNow() - engine::DateTime::fromUnixSeconds(0);
    return static_cast<double>(since.ticks()) / engine::TimeSpan::ticksPerSecond;
}

void LivesManagerLogic::Init() {
    Preferences& stored = Preferences::current();
    if (stored.getInt(firstTimeKey) == 0) {
        engine::logInfo("First Time Init");
        stored.setInt(livesKey, basicLifeSlots);
        stored.setText(regenerationKey, "0");
        stored.setText(unlimitedKey, "0");
        stored.setInt(slotsKey, 0);
        stored.setInt(firstTimeKey, 1);
        stored.flush();
    }
    // The extra slots come before the lives, whose upper bound is 3 plus these slots.
    _extraLives = std::clamp(stored.getInt(slotsKey), 0, maxExtraLifeSlots);
    SetCurrentLives(std::clamp(stored.getInt(livesKey), 0, getMaxNumberOfLives()));
    _regenerationTimestamp = Load(regenerationKey);
    _unlimitedTimestamp = Load(unlimitedKey);

    // Init can be called again; without this the earlier checks would go on beside the new ones.
    _regenerationCheck.kill();
    _unlimitedCheck.kill();
    if (!IsFull()) {
        _regenerationCheck = engine::glide::repeat(1, -1, [this] { CheckRegenerationTime(); });
        // Checked at once to credit the lives that came due while the game was closed. A stored 0
        // with slots empty counts as long overdue and fills them all.
        CheckRegenerationTime();
    }
    _unlimitedCheck = engine::glide::repeat(1, -1, [this] { CheckUnlimitedTime(); });
    CheckUnlimitedTime();
}

std::string LivesManagerLogic::GetTimeLeftMsg() const {
    constexpr double longest = 1e10;  // some centuries, which a time span still holds
    return Kestrova::AppTools::GetTimerString(
        engine::TimeSpan::fromSeconds(std::floor(std::clamp(UnlimitedSecondsLeft(), 0.0, longest))));
}

void LivesManagerLogic::SetCurrentLives(int lives) {
    _currentLives = lives;
    CurrentLivesChanged.raise();
}

// Slots that fill up ------------------------------------------------------------------------------------------------

void LivesManagerLogic::StartTimer(double seconds) {
    _regenerationTimestamp = Now() + seconds;
    Store(regenerationKey, _regenerationTimestamp);
}

void LivesManagerLogic::CheckRegenerationTime() {
    double left = _regenerationTimestamp - Now();
    // The device's clock was set back.
    if (left > refillLifeSeconds) {
        StartTimer(refillLifeSeconds);
        left = refillLifeSeconds;
    }
    if (left <= 0) {
        // What has gone by of the next life's time counts for it.
        const double overdue = std::floor(-left);
        // The life that was due, plus one for each full 1800 seconds since. At 4000 seconds
        // overdue that makes 3 lives with 400 seconds left over, and the next life comes in 1400.
        const double lives = std::floor(overdue / refillLifeSeconds) + 1;
        const double rest = std::fmod(overdue, refillLifeSeconds);
        refillXLives(static_cast<int>(std::min<double>(lives, getMaxNumberOfLives())));
        // Has to follow refillXLives, which starts a full 1800 seconds whenever slots remain
        // empty; this shortens that wait by the rest.
        if (rest >= 1) StartTimer(refillLifeSeconds - rest);
    }
    if (!IsFull()) return;
    _regenerationCheck.kill();
    _regenerationTimestamp = 0;
    Store(regenerationKey, 0);
}

void LivesManagerLogic::refillOneLife(int add, bool resetTimer) {
    const bool isMore = add > 0;
    engine::logInfo("Refilling lives " + std::to_string(_currentLives) + (isMore ? " + 1" : " - 1"));
    // At either bound nothing is stored and the timer runs on untouched.
    if (isMore ? _currentLives >= getMaxNumberOfLives() : _currentLives <= 0) return;
    SetCurrentLives(_currentLives + (isMore ? 1 : -1));
    Preferences::current().setInt(livesKey, _currentLives);
    Preferences::current().flush();
    if (resetTimer && !IsFull()) StartTimer(refillLifeSeconds);
}

void LivesManagerLogic::refillXLives(int count) {
    // More than there are slots changes nothing.
    const int steps = std::min(std::abs(std::clamp(count, -1000, 1000)), getMaxNumberOfLives());
    for (int i = 0; i < steps; ++i) refillOneLife(count > 0 ? 1 : 0, true);
}

void LivesManagerLogic::refillAllLives() {
    refillXLives(getMaxNumberOfLives() - _currentLives);
}

void LivesManagerLogic::getExtraLifeSlot() {
    if (!canGetExtraLifeSlot()) return;
    // The slot is counted before the refill, so it gets filled too: 2 of 3 lives become 4 of 4.
    Preferences::current().setInt(slotsKey, ++_extraLives);
    Preferences::current().flush();
    refillAllLives();
}

double LivesManagerLogic::getRefillSecondsLeft() const {
    return std::max(0.0, _regenerationTimestamp - Now());
}

double LivesManagerLogic::getFullRefillSecondsLeft() {
    const int missing = getMaxNumberOfLives() - _currentLives;
    if (missing <= 0) return 0;
    // The running wait covers the first missing life, and the others take 1800 seconds each: with
    // 1 of 3 lives and 600 seconds left, 2400.
    return getRefillSecondsLeft() + static_cast<double>(missing - 1) * refillLifeSeconds;
}

// Without a limit ---------------------------------------------------------------------------------------------------

double LivesManagerLogic::UnlimitedSecondsLeft() const {
    // Negative between the end of the time and the next check, which is why callers cut it at 0.
    return _unlimitedTimestamp == 0 ? 0 : _unlimitedTimestamp - Now();
}

void LivesManagerLogic::SetUnlimitedLivesForUser(std::int64_t minutes, bool autoRefill) {
    // Read before the timestamp is replaced: 30 minutes bought with 10 still left make 2400
    // seconds.
    const double total = static_cast<double>(minutes) * 60 + std::max(0.0, UnlimitedSecondsLeft());
    if (autoRefill && total > 0) refillAllLives();
    _unlimitedTimestamp = Now() + total;
    Store(unlimitedKey, _unlimitedTimestamp);
    // CheckUnlimitedTime ends its own repetition once the time is up, so each new stretch needs a
    // fresh one.
    _unlimitedCheck.kill();
    _unlimitedCheck = engine::glide::repeat(1, -1, [this] { CheckUnlimitedTime(); });
}

void LivesManagerLogic::CheckUnlimitedTime() {
    if (UnlimitedSecondsLeft() > 0) return;
    _unlimitedCheck.kill();
    // With nothing running there is nothing to clear, which spares a write to the preferences.
    if (_unlimitedTimestamp == 0) return;
    _unlimitedTimestamp = 0;
    Store(unlimitedKey, 0);
}

void LivesManagerLogic::OnItemChanged(const Kestrova::SkuItemChangedEventArgs& change) {
    const std::int64_t amount = std::abs(change.SkuAmountDelta);
    switch (change.Sku) {
        case SkuId::Lives:
            // Cut to 1000 before the conversion, since a larger 64-bit amount might not fit an
            // int.
            refillXLives(static_cast<int>(std::min<std::int64_t>(amount, 1000)));
            break;
        case SkuId::RefillLives:
            refillAllLives();
            break;
        case SkuId::LivesUnlimited:
            // The amount of this item is in minutes.
            SetUnlimitedLivesForUser(amount, true);
            break;
        default:
            break;
    }
}

}  // namespace Assets::Hearthold::Scripts
