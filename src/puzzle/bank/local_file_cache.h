#pragma once

#include <compare>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/api/logging.h"
#include "data/api/http_client.h"

namespace Kestrova::LevelBank {

struct LocalFileCacheKey {
    std::string Name;
    std::optional<std::string> Lang;
    std::optional<int> Version;

    std::string ToString() const;
    auto operator<=>(const LocalFileCacheKey&) const = default;
};

struct LocalFileEntry {
    LocalFileCacheKey Key;
    std::optional<std::string> Hash;  // the server's entity tag
    int Revision = 0;                 // from 1
    std::string FilePath;
};

ENGINE_ENUM(LocalFileCacheSuccessDownloadResult, int, Updated, NotModified)

// The files that a bank has downloaded, in one flat folder. All that is known of a file stands in its name, and a new
// revision gets a new name: who still reads the old one has the whole of it. Old revisions and broken downloads stay on
// the disk until the next start.
class LocalFileCache {
public:
    // The base folder is made when it is missing.
    LocalFileCache(Logging::ILogger& logger, const std::string& baseFolder, std::string tag);

    // Takes the complete file in. The key must be made of plain names.
    void Add(LocalFileCacheKey key, std::optional<std::string> hash, const std::string& filePath);
    // An error when there is no such entry.
    void Delete(const LocalFileCacheKey& key);
    void DeleteWhen(const std::function<bool(const LocalFileEntry&)>& predicate);
    const LocalFileEntry* TryGet(const LocalFileCacheKey& key) const;
    // Where downloads are written until they are complete.
    std::string GetTempFilesDirectory() const;

    // Fetches the file unless it is still the same on the server; what ships with the game counts as well, by its tag.
    // `check` runs on a worker thread and throws for what can't be used. Failures are DownloadFileExceptions.
    engine::Task<LocalFileCacheSuccessDownloadResult> DownloadFileAsync(
        LocalFileCacheKey key, std::optional<std::string> embeddedETag,
        std::shared_ptr<engine::HttpClient> client, std::string address, Http::HttpRequestPriority priority,
        std::function<void(const std::string& path)> check, engine::CancelToken token);

private:
    void BuildIndex();
    std::optional<LocalFileEntry> Parse(const std::string& fileName) const;
    void DeleteFile(const std::string& path) const;
    void DeleteFolder(const std::string& path) const;

    Logging::ILogger& _logger;
    std::string _directoryPath, _tag;
    std::map<LocalFileCacheKey, LocalFileEntry> _entries;
};

}  // namespace Kestrova::LevelBank
