/*
 * Collects the settings of two remote data providers, one for a zip archive and one for single
 * files, and creates the providers from them. Each setter writes into a shared options object and
 * returns the builder, so calls can be chained. The constructors set the tag, logger and HTTP
 * client first, because the cache setters need the tag and the logger. A file cache must be chosen
 * before building. Building then runs one common check, fills in what was left unset and hands the
 * options to the new provider.
 */
#include "core/api/logging.h"
#include "data/api/http_client.h"
#include "data/api/remote_archive.h"
#include "data/api/remote_file.h"
#include "data/archives/file_cache.h"
#include "engine/base/async.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

namespace Kestrova::Data::Remote {
namespace {

using engine::Error;
using engine::Task;
using Archive = RemoteZipArchiveDataProviderBuilder;
using File = RemoteFileDataProviderBuilder;

// Stands in when no deserializer was chosen. It fails when data is to be decoded, not when the
// provider is built, so a file provider without a deserializer can still serve raw bytes.
std::shared_ptr<void> DeserializeNotSupported(const std::string&, const DataType&) {
    throw Error(engine::ErrorKind::NotSupported, "Data deserialization is not supported.");
}

// What both builders check and fill in last.
template <class Options>
void Complete(Options& options, bool& isReadOnly) {
    // Set at the end of a successful pass, so a second Build on the same builder throws. A pass
    // that fails on the missing cache leaves the flag unset, and Build can be called again once a
    // cache is given.
    if (isReadOnly) throw Error::invalidOperation("The instance is read-only.");
    if (!options.FileCache) throw Error::invalidOperation("Data cache is not set.");
    if (!options.Deserializer) options.Deserializer = DeserializeNotSupported;
    // Must follow the cache check above, since the default directory is asked of the cache itself.
    if (options.TempDirectory.empty()) options.TempDirectory = options.FileCache->GetTempDirectory();
    isReadOnly = true;
}

// Gives each tag its own folder below the common cache path: "cache" and "levels" make
// "cache/levels". An empty path is refused instead of yielding a folder relative to nowhere in
// particular.
std::string CacheFolder(const std::string& cachePath, const std::string& tag) {
    if (cachePath.empty()) throw Error::argument("cachePath");
    return engine::files::join(cachePath, tag);
}

// Takes the provider by value so that the coroutine keeps it alive while initialization is
// suspended.
Task<std::shared_ptr<RemoteZipArchiveDataProvider>> WhenInitialized(
    std::shared_ptr<RemoteZipArchiveDataProvider> provider) {
    co_await provider->InitializeAsync();
    co_return provider;
}

}  // namespace

Archive::RemoteZipArchiveDataProviderBuilder(Logging::ILoggerFactory& loggerFactory,
                                             Http::IHttpClientFactory& httpClientFactory, std::string tag)
    : _tag(std::move(tag)) {
    if (_tag.empty()) throw Error::argument("tag");
    _options.Logger = loggerFactory.CreateLogger(_tag);
    _options.HttpClient = httpClientFactory.CreateClient(_tag);
}

Archive& Archive::WithBaseUri(std::string baseUri) {
    if (baseUri.empty()) throw Error::argument("baseUri");
    // By the usual URI rules, a relative address replaces whatever follows the last slash of the
    // base. Without the slash, "levels.zip" against ".../data" would lose the "data" part.
    if (!baseUri.ends_with('/')) baseUri += '/';
    _options.HttpClient->baseAddress = engine::Uri::parse(baseUri);
    return *this;
}

Archive& Archive::WithDataUri(std::string_view uri) {
    _dataUri = engine::Uri::parse(uri);
    return *this;
}

// An empty path is accepted here and replaced in Build by the tag plus ".zip"; an empty source is
// an error.
Archive& Archive::WithFallbackDataSource(FallbackDataSource source, std::string path) {
    if (!source) throw Error::argumentNull("dataSource");
    _options.FallbackSource = std::move(source);
    _options.FallbackPath = std::move(path);
    return *this;
}

Archive& Archive::WithStreamingAssetsFallback(std::string path) {
    return WithFallbackDataSource(GetStreamingAssetsDataAsync, std::move(path));
}

Archive& Archive::WithFileCache(std::string cachePath) {
    _options.FileCache = std::make_shared<Caching::FileCache>(_options.Logger, CacheFolder(cachePath, _tag));
    return *this;
}

Archive& Archive::WithFileCache(std::string cachePath, engine::TimeSpan expiration,
                                std::optional<engine::TimeSpan> compactInterval) {
    _options.FileCache = std::make_shared<Caching::FileCache>(_options.Logger, CacheFolder(cachePath, _tag),
                                                              expiration, compactInterval);
    return *this;
}

Archive& Archive::WithTempDirectory(std::string directory) {
    if (directory.empty()) throw Error::argumentNull("tempDirectory");
    _options.TempDirectory = std::move(directory);
    return *this;
}

Archive& Archive::WithVersionTag(std::string versionTag) {
    _options.VersionTag = std::move(versionTag);
    return *this;
}

Archive& Archive::WithRouter(DataRouter router) {
    if (!router) throw Error::argumentNull("router");
    _options.Router = std::move(router);
    return *this;
}

Archive& Archive::WithDataDeserializer(DataDeserializer deserializer) {
    if (!deserializer) throw Error::argumentNull("deserializer");
    _options.Deserializer = std::move(deserializer);
    return *this;
}

Archive& Archive::WithJsonDataDeserializer(bool expectJsonExtension) {
    // Takes the place of a router set earlier, and a later WithRouter replaces this one in turn.
    // With the flag set, tag "units/tank" is routed to "units/tank.json"; without it the router
    // stays as it was.
    if (expectJsonExtension) WithRouter([](const std::string& tag) { return tag + ".json"; });
    return WithDataDeserializer(DeserializeJson);
}

Archive& Archive::WithRequiredRecord(std::string tag, DataType type) {
    _options.RequiredTag = std::move(tag);
    _options.RequiredType = type;
    return *this;
}

Archive& Archive::WithZipEntriesCacheEnabled() {
    _options.CacheEntries = true;
    return *this;
}

Archive& Archive::WithAutoSync() {
    _options.AutoSync = true;
    return *this;
}

std::shared_ptr<RemoteZipArchiveDataProvider> Archive::Build() {
    Complete(_options, _isReadOnly);
    // Without an explicit address the archive is named after the tag: "levels" gives the relative
    // address "levels.zip".
    _options.DataUri = _dataUri ? *_dataUri : engine::Uri::parse(_tag + ".zip");
    if (_options.FallbackPath.empty()) _options.FallbackPath = _tag + ".zip";
    _options.IndexFile = engine::files::join(_options.FileCache->Directory(), ".index");
    return std::make_shared<RemoteZipArchiveDataProvider>(_options);
}

// Build runs before the task exists, so a wrong setup throws straight from this call, while a
// failed initialization arrives through the task.
Task<std::shared_ptr<RemoteZipArchiveDataProvider>> Archive::BuildAsync() {
    return WhenInitialized(Build());
}

// Looks the path up on the calling thread and leaves the reading to the pool. A missing file is
// reported through the returned task, not thrown, so callers meet both kinds of failure in one
// place.
Task<std::string> GetStreamingAssetsDataAsync(std::string path) {
    const std::optional<std::string> file = engine::Paths::current().findShipped(path);
    if (!file) {
        return Task<std::string>::fromError(Error(
            engine::ErrorKind::FileNotFound, "Failed to load streaming asset at path " + path + ".", path));
    }
    // The lambda owns a copy of the path, because the local one is gone by the time the pool runs
    // it.
    return engine::runOnPool([file = *file] { return engine::files::readAll(file); });
}

File::RemoteFileDataProviderBuilder(std::shared_ptr<Logging::ILogger> logger,
                                    Http::IHttpClientFactory& httpClientFactory, std::string tag)
    : _tag(std::move(tag)) {
    if (!logger) throw Error::argumentNull("logger");
    if (_tag.empty()) throw Error::argument("tag");
    _options.Logger = std::move(logger);
    _options.HttpClient = httpClientFactory.CreateClient(_tag);
}

File& File::WithRequestPriority(Http::HttpRequestPriority priority) {
    _options.Priority = priority;
    return *this;
}

File& File::WithFileCache(std::string cachePath) {
    _options.FileCache = std::make_shared<Caching::FileCache>(_options.Logger, CacheFolder(cachePath, _tag));
    return *this;
}

// Unlike the archive builder, this accepts an empty directory; Build then takes the one of the
// cache.
File& File::WithTempDirectory(std::string directory) {
    _options.TempDirectory = std::move(directory);
    return *this;
}

File& File::WithDataDeserializer(DataDeserializer deserializer) {
    _options.Deserializer = std::move(deserializer);
    return *this;
}

std::shared_ptr<RemoteFileDataProvider> File::Build() {
    Complete(_options, _isReadOnly);
    return std::make_shared<RemoteFileDataProvider>(_options);
}

}  // namespace Kestrova::Data::Remote
