#include "engine/base/past_time.h"

#include <algorithm>

namespace engine {

DateTime FutureMoments::noticed(DateTime moment) {
    constexpr std::size_t most = 200;  // some hundred features remember a few each; the latest count
    const std::int64_t key = moment.toUnixSeconds(), now = utcNow().toUnixSeconds();
    for (std::size_t i = 0; i + 1 < pairs_.size(); i += 2) {
        if (pairs_[i] != key) continue;
        // The clock was put back once more.
        pairs_[i + 1] = std::min(pairs_[i + 1], now);
        return std::min(DateTime::fromUnixSeconds(pairs_[i + 1]), utcNow());
    }
    if (pairs_.size() >= most) pairs_.erase(pairs_.begin(), pairs_.begin() + 2);
    pairs_.insert(pairs_.end(), {key, now});
    return utcNow();
}

}  // namespace engine
