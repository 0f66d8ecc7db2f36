#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/api/disposable.h"
#include "data/api/data_provider.h"
#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/base/object.h"
#include "engine/http/uri.h"

namespace engine {
class HttpClient;
class ZipArchive;
}  // namespace engine
namespace Kestrova::Caching {
class IFileCache;
}
namespace Kestrova::Http {
class IHttpClientFactory;
}
namespace Kestrova::Logging {
class ILogger;
class ILoggerFactory;
}  // namespace Kestrova::Logging

namespace Kestrova::Data {
class ZipArchiveDataProvider;
}

namespace Kestrova::Data::Remote {

// Where the served archive came from. The names are analytics values.
ENGINE_ENUM(DataSourceTypes, std::int32_t,
            Default = 0,  // the copy that ships with the game
            Cache = 1,    // the copy of an earlier fetch
            Remote = 2)   // fetched in this run

struct DataRequestResult {
    std::optional<std::string> ETag;
    DataSourceTypes DataSource = DataSourceTypes::Default;
    std::optional<int> StatusCode;  // of a fetch
    engine::TimeSpan Duration;
    engine::DateTime Timestamp;
    std::string ToString() const;
};

struct FetchRequestResult {
    std::string File;
    std::optional<std::string> ETag;
    int StatusCode = 0;
    engine::TimeSpan Duration;
    engine::DateTime Timestamp;
    std::string ToString() const;
};

// Gives the bytes of an archive that ships with the game.
using FallbackDataSource = std::function<engine::Task<std::string>(std::string path)>;

// Serves records from a zip archive of a content server. Starting never waits for the network: it opens the
// copy of the last fetch, else the one that ships with the game. `FetchAsync` asks the server for a newer
// one, `Sync` swaps it in. Whatever is wrong with a fetched archive, the one in use stays. Made by
// RemoteZipArchiveDataProviderBuilder.
class RemoteZipArchiveDataProvider final : public engine::Object,
                                           public IDataProvider,
                                           public IDisposable,
                                           public std::enable_shared_from_this<RemoteZipArchiveDataProvider> {
public:
    struct Options {
        std::shared_ptr<Logging::ILogger> Logger;
        std::shared_ptr<engine::HttpClient> HttpClient;
        engine::Uri DataUri;
        std::string TempDirectory;
        std::shared_ptr<Caching::IFileCache> FileCache;
        std::string IndexFile;
        FallbackDataSource FallbackSource;
        std::string FallbackPath;
        std::string VersionTag;
        DataDeserializer Deserializer;
        DataRouter Router;
        // Archives of the server must hold this record, and it must be of this type; empty: any archive will do.
        std::string RequiredTag;
        DataType RequiredType;
        bool CacheEntries = false;
        bool AutoSync = false;
    };
    explicit RemoteZipArchiveDataProvider(Options options);
    ~RemoteZipArchiveDataProvider() override;

    engine::Task<void> InitializeAsync();
    engine::Task<std::shared_ptr<void>> ReadAsync(std::string tag, DataType type,
                                                  engine::CancelToken token) override;
    engine::Task<FetchRequestResult> FetchAsync(engine::CancelToken token = {});
    engine::Task<FetchRequestResult> FetchAsync(engine::Uri uri, engine::CancelToken token = {});
    engine::Task<FetchRequestResult> FetchAsync(engine::Uri uri, std::optional<std::string> etag,
                                                engine::CancelToken token);
    // True when a fetched archive was swapped in.
    bool Sync();
    void Dispose() override;

    // What is served now; none without data.
    const std::optional<DataRequestResult>& DataInfo() const { return _dataInfo; }

    engine::Event<const DataRequestResult&> Changed;
    engine::Event<const FetchRequestResult&> FetchResultChanged;

private:
    using Self = std::shared_ptr<RemoteZipArchiveDataProvider>;
    using Reader = std::shared_ptr<ZipArchiveDataProvider>;
    struct Fetched {
        FetchRequestResult Result;
        Reader Archive;                  // none when it can't be used
        std::shared_ptr<void> Leftover;  // deletes the download if it isn't in the cache
    };

    static engine::Task<void> InitializeCore(Self self);
    static engine::Task<void> OpenDefault(Self self, std::int32_t start);
    static engine::Task<FetchRequestResult> FetchCore(Self self, engine::Uri uri,
                                                      std::optional<std::string> etag,
                                                      engine::CancelToken token);
    void ThrowIfNotReady() const;
    std::string GetKeyForEtag(const std::string& etag) const;
    std::string ReadIndex() const;
    void WriteIndex(const std::string& etag) const;
    Reader MakeReader(std::shared_ptr<engine::ZipArchive> archive);
    Reader OpenArchive(const std::string& file);
    Reader OpenCached(const std::string& etag);
    void Serve(Reader archive, DataRequestResult info);

    Options _options;
    engine::CancelSource _disposal;
    bool _initialized = false;
    Reader _reader;
    std::optional<DataRequestResult> _dataInfo;
    std::optional<Fetched> _fetched;
};

// Assembles one provider. Operations that begin with "With" return the builder.
class RemoteZipArchiveDataProviderBuilder {
public:
    // The tag names the logger, the HTTP client, the cache folder and, unless told otherwise, the archive.
    RemoteZipArchiveDataProviderBuilder(Logging::ILoggerFactory& loggerFactory,
                                        Http::IHttpClientFactory& httpClientFactory, std::string tag);

    RemoteZipArchiveDataProviderBuilder& WithBaseUri(std::string baseUri);
    RemoteZipArchiveDataProviderBuilder& WithDataUri(std::string_view uri);
    RemoteZipArchiveDataProviderBuilder& WithFallbackDataSource(FallbackDataSource source,
                                                                std::string path = {});
    // The archive of this name that ships with the game; by default the tag with ".zip".
    RemoteZipArchiveDataProviderBuilder& WithStreamingAssetsFallback(std::string path = {});
    RemoteZipArchiveDataProviderBuilder& WithFileCache(std::string cachePath);
    RemoteZipArchiveDataProviderBuilder& WithFileCache(std::string cachePath, engine::TimeSpan expiration,
                                                       std::optional<engine::TimeSpan> compactInterval);
    RemoteZipArchiveDataProviderBuilder& WithTempDirectory(std::string directory);
    RemoteZipArchiveDataProviderBuilder& WithVersionTag(std::string versionTag);
    RemoteZipArchiveDataProviderBuilder& WithRouter(DataRouter router);
    RemoteZipArchiveDataProviderBuilder& WithDataDeserializer(DataDeserializer deserializer);
    // Records are JSON; with the flag, entries are named after the tag with ".json".
    RemoteZipArchiveDataProviderBuilder& WithJsonDataDeserializer(bool expectJsonExtension);
    RemoteZipArchiveDataProviderBuilder& WithZipEntriesCacheEnabled();
    // Archives of the server from which this record can't be read are refused, at the fetch and from the cache.
    RemoteZipArchiveDataProviderBuilder& WithRequiredRecord(std::string tag, DataType type);
    // Swaps a fetched archive in at once.
    RemoteZipArchiveDataProviderBuilder& WithAutoSync();

    std::shared_ptr<RemoteZipArchiveDataProvider> Build();
    // Built and initialised.
    engine::Task<std::shared_ptr<RemoteZipArchiveDataProvider>> BuildAsync();

private:
    std::string _tag;
    RemoteZipArchiveDataProvider::Options _options;
    std::optional<engine::Uri> _dataUri;
    bool _isReadOnly = false;
};

// The bytes of a file that ships with the game.
engine::Task<std::string> GetStreamingAssetsDataAsync(std::string path);

}  // namespace Kestrova::Data::Remote
