/*
 * Gets a level's win rate from the service and keeps it by level number, so that asking again is
 * answered from memory. A failure becomes Unknown and isn't kept, so the next call tries the
 * service again.
 */
#include "tournaments/leaderboards/level_win_rate.h"

#include "engine/base/async.h"

namespace Kestrova::LevelWinRate {

engine::Task<float> LevelWinRateFeature::GetLevelWinRateAsync(int level, std::string language,
                                                              engine::CancelToken token) {
    if (const auto known = _winRates.find(level); known != _winRates.end()) co_return known->second;
    try {
        const float rate =
            co_await _service.GetLevelWinRateAsync(level, std::move(language), std::move(token));
        // If two requests for one level overlap, emplace keeps the rate stored first.
        _winRates.emplace(level, rate);
        co_return rate;
    } catch (...) {
        // It is only something to know by the way: the level goes on without.
        co_return Unknown;
    }
}

engine::Task<float> LevelWinRateFeature::GetLevelWinRateAsync(engine::CancelToken token) {
    return GetLevelWinRateAsync(Player().Level(), Player().Language(), std::move(token));
}

}  // namespace Kestrova::LevelWinRate
