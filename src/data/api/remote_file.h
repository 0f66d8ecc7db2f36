/*
 * Records are read from, and single files kept for, tags that callers pass in. A builder gathers
 * the options and gives out a shared provider, whose private steps carry a tag together with its
 * cache key. The steps that can outlast a call take the provider as a shared pointer, so it stays
 * alive while they are suspended. The class has no mutex of its own for its table of downloads.
 */
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/api/disposable.h"
#include "data/api/http_client.h"
#include "data/api/remote_archive.h"

namespace Kestrova::Data::Remote {

// Keeps single files of content servers, named by their addresses. A file is fetched once and then used as it
// is; requests for the same file share one download. Made by RemoteFileDataProviderBuilder.
class RemoteFileDataProvider final : public engine::Object,
                                     public IDataProvider,
                                     public IDisposable,
                                     public std::enable_shared_from_this<RemoteFileDataProvider> {
public:
    struct Options {
        std::shared_ptr<Logging::ILogger> Logger;
        std::shared_ptr<engine::HttpClient> HttpClient;
        std::shared_ptr<Caching::IFileCache> FileCache;
        Http::HttpRequestPriority Priority = Http::HttpRequestPriority::Normal;
        std::string TempDirectory;
        DataDeserializer Deserializer;
    };
    // The object must be owned by a shared pointer before `shared_from_this` is used; on a plain
    // local object that call throws `std::bad_weak_ptr`.
    explicit RemoteFileDataProvider(Options options) : _options(std::move(options)) {}

    // Ends when the file is there.
    engine::Task<void> FetchDataAsync(std::string tag);
    // The path of a file that is there already.
    std::optional<std::string> TryGetFile(const std::string& tag);
    // The result has lost its static type, so the caller must cast it to the type that `type`
    // describes.
    engine::Task<std::shared_ptr<void>> ReadAsync(std::string tag, DataType type,
                                                  engine::CancelToken token) override;
    void Dispose() override;

private:
    using Self = std::shared_ptr<RemoteFileDataProvider>;
    engine::Task<void> JoinDownload(const std::string& tag, const std::string& key,
                                    Http::HttpRequestPriority priority);
    // Takes no cancel token, unlike `ReadCore`, so a reader's token isn't handed to a download
    // that others may be waiting for. The strings are taken by value because references could
    // dangle once the coroutine is suspended.
    static engine::Task<void> Download(Self self, std::string tag, std::string key,
                                       Http::HttpRequestPriority priority);
    static engine::Task<std::shared_ptr<void>> ReadCore(Self self, std::string tag, std::string key,
                                                        DataType type, engine::CancelToken token);
    // The outer optional tells "nothing to give" apart from a pointer that is itself null, so test
    // `has_value()` before looking at the pointer.
    std::optional<std::shared_ptr<void>> TryGetCachedData(const std::string& tag, const std::string& key,
                                                          const DataType& type);

    Options _options;
    std::map<std::string, engine::Task<void>> _downloads;
};

class RemoteFileDataProviderBuilder {
public:
    // No member keeps the factory; the options hold a client by shared ownership instead.
    RemoteFileDataProviderBuilder(std::shared_ptr<Logging::ILogger> logger,
                                  Http::IHttpClientFactory& httpClientFactory, std::string tag);
    RemoteFileDataProviderBuilder& WithRequestPriority(Http::HttpRequestPriority priority);
    RemoteFileDataProviderBuilder& WithFileCache(std::string cachePath);
    RemoteFileDataProviderBuilder& WithTempDirectory(std::string directory);
    RemoteFileDataProviderBuilder& WithDataDeserializer(DataDeserializer deserializer);
    std::shared_ptr<RemoteFileDataProvider> Build();

private:
    std::string _tag;
    RemoteFileDataProvider::Options _options;
    bool _isReadOnly = false;
};

}  // namespace Kestrova::Data::Remote
