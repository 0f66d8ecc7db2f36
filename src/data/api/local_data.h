#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "core/api/disposable.h"
#include "data/api/data_provider.h"
#include "engine/base/object.h"

namespace engine {
class ZipArchive;
}
namespace Kestrova::Logging {
class ILogger;
}

namespace Kestrova::Data {

// Serves records from an open zip archive. Entries are unpacked and read on worker threads.
class ZipArchiveDataProvider final : public engine::Object,
                                     public IDataProvider,
                                     public IDisposable,
                                     public std::enable_shared_from_this<ZipArchiveDataProvider> {
public:
    ZipArchiveDataProvider(std::shared_ptr<engine::ZipArchive> zipArchive,
                           std::shared_ptr<Logging::ILogger> logger, DataDeserializer deserializer);

    DataRouter Router;
    // Keeps the unpacked bytes of each entry that was read.
    bool CacheEntries = false;

    engine::Task<std::shared_ptr<void>> ReadAsync(std::string tag, DataType type,
                                                  engine::CancelToken token) override;
    // The same inside the call, from any thread.
    std::shared_ptr<void> Read(const std::string& tag, const DataType& type) {
        return ReadFrom(*OpenArchive(), tag, type);
    }
    void Dispose() override;

private:
    // An error after disposal.
    std::shared_ptr<engine::ZipArchive> OpenArchive();
    std::shared_ptr<void> ReadFrom(const engine::ZipArchive& archive, const std::string& tag,
                                   const DataType& type);
    std::string ReadEntry(const engine::ZipArchive& archive, const std::string& tag);

    std::shared_ptr<Logging::ILogger> _logger;
    DataDeserializer _deserializer;
    std::mutex _mutex;
    std::shared_ptr<engine::ZipArchive> _archive;  // none after disposal
    std::map<std::string, std::shared_ptr<const std::string>> _entryCache;
};

// Serves the JSON texts that are built into the game, from the shipped folder "resources/".
class ResourcesDataProvider final : public engine::Object, public IDataProvider {
public:
    explicit ResourcesDataProvider(std::shared_ptr<Logging::ILogger> logger, DataRouter router = nullptr);
    engine::Task<std::shared_ptr<void>> ReadAsync(std::string tag, DataType type,
                                                  engine::CancelToken token) override;

private:
    std::shared_ptr<Logging::ILogger> _logger;
    DataRouter _router;
};

}  // namespace Kestrova::Data
