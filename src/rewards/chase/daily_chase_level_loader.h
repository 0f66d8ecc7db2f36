#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "core/api/logging.h"
#include "engine/base/cancel.h"
#include "engine/base/event.h"
#include "engine/base/task.h"

namespace Kestrova {
class IUrlResolver;
}
namespace Kestrova::Http {
class IHttpClientFactory;
}
namespace Kestrova::WordPuzzle {
struct WordPuzzleChunkLevelDto;
}

namespace Kestrova::Tillwick {

// Fetches the one level that the chase is played on, and keeps it on the device until another one has come. So it can be
// played without the network, also after a restart.
class DailyChaseLevelLoader final {
public:
    using LevelPtr = std::shared_ptr<const WordPuzzle::WordPuzzleChunkLevelDto>;

    // `levelsUrl` is the path of the levels, with "{lang}" for the player's language.
    DailyChaseLevelLoader(const IUrlResolver& urlResolver, Http::IHttpClientFactory& httpClientFactory,
                          std::string levelsUrl, Logging::ILogger& logger);
    ~DailyChaseLevelLoader();
    DailyChaseLevelLoader(const DailyChaseLevelLoader&) = delete;

    // Begins to fetch the level; one that is being fetched is given up.
    void PreloadDailyChaseLevel(const std::string& name);
    // None unless it is the one on the device.
    LevelPtr TryGetDailyChaseLevel(const std::string& name) const;
    void ReleaseDailyChaseLevel();

    engine::Event<> Loaded;

private:
    void OnLanguageChanged();
    void FetchAgain();
    engine::Task<void> Fetch(std::string file, engine::CancelToken token);
    engine::Task<std::string> Download(std::string address, engine::CancelToken token);
    // An error when it isn't a level that can be played.
    static LevelPtr Read(std::string_view json);

    const IUrlResolver& _urlResolver;
    Http::IHttpClientFactory& _httpClientFactory;
    const std::string _levelsUrl;
    Logging::ILogger& _logger;
    std::optional<engine::CancelSource> _cts;
    std::string _originalLevelName;
    std::string _hashedLevelName;  // of the level below
    LevelPtr _level;
    engine::Subscription _languageChanged, _connectionChanged;
};

}  // namespace Kestrova::Tillwick
