#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>

#include "data/api/file_cache.h"
#include "engine/base/cancel.h"
#include "engine/base/datetime.h"
#include "engine/base/object.h"
#include "engine/base/task.h"

namespace Kestrova::Logging {
class ILogger;
}

namespace Kestrova::Caching {

// The file cache on disk. It has no index: an entry is a plain file. Entries that nobody has read for the
// time of the expiry are deleted by `CompactAsync`, on a worker thread; files marked read-only stay.
class FileCache final : public engine::Object, public IFileCache {
public:
    FileCache(std::shared_ptr<Logging::ILogger> logger, std::string cacheDirectory);
    // With an interval, storing a file compacts the cache when the last time was longer ago.
    FileCache(std::shared_ptr<Logging::ILogger> logger, std::string cacheDirectory,
              engine::TimeSpan expirationTimeout, std::optional<engine::TimeSpan> compactInterval = {});

    const std::string& Directory() const override { return _cacheDirectory; }
    std::optional<std::string> TryGetFile(const std::string& key) override;
    std::string Set(const std::string& key, const std::string& source, bool move) override;
    void Remove(const std::string& key) override;

    // An error without an expiry. One run at a time: a second call ends at once.
    engine::Task<void> CompactAsync(engine::CancelToken token = {});

private:
    // What a running compaction needs, also when the cache has gone.
    struct State {
        std::shared_ptr<Logging::ILogger> Logger;
        std::atomic<std::int32_t> LastCompactTs = 0;
        std::atomic<bool> IsCompacting = false;
    };
    static void Compact(State& state, const std::string& directory, engine::DateTime expired,
                        engine::DateTime created, const engine::CancelToken& token);
    void CompactIfRequired();

    std::shared_ptr<State> _state = std::make_shared<State>();
    std::string _cacheDirectory;
    engine::DateTime _createTime;
    engine::TimeSpan _expirationTimeout;
    std::int32_t _compactIntervalMs = -1;
};

}  // namespace Kestrova::Caching
