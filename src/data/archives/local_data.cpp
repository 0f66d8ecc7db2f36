/*
 * Reads tagged sections of data from a ZIP archive or from the shipped resources and turns them
 * into typed values. A tag goes through an optional router to a path, the bytes are read on the
 * pool, and a deserializer makes the value, unless raw bytes were asked for. The ZIP provider
 * shares its archive and a cache of entry bytes between threads under one mutex, which it doesn't
 * hold while it reads or parses. Disposing it refuses new reads but lets those under way finish.
 */
#include "data/api/local_data.h"

#include "core/api/logging.h"
#include "engine/base/async.h"
#include "engine/base/json.h"
#include "engine/base/record.h"
#include "engine/base/type_builder.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/files/zip.h"

namespace Kestrova::Data {
namespace {

using engine::Error;
using engine::ErrorKind;
using engine::Task;
using Logging::EventId;
using Logging::LogLevel;
using Value = std::shared_ptr<void>;

constexpr EventId ReadEntryEvent{2050142829, "ReadEntry"}, EntryNotFound{1506116328, "EntryNotFound"};

// A router that is missing, or that answers with an empty path, leaves the tag itself as the path.
std::string RouteOf(const DataRouter& router, const std::string& tag) {
    std::string path = router ? router(tag) : std::string();
    return path.empty() ? tag : path;
}

// Names the section in what is said of its fields.
class SectionContext final : public engine::ReadContext {
public:
    explicit SectionContext(const engine::TypeInfo* type) : _type(type) {}
    // The type's name goes in front of the place, so a field "price" of a record Shop is reported
    // as "Shop.price".
    void misfit(const std::string& place, const std::string& problem) override {
        ReadContext::misfit((_type ? std::string(_type->name()) + "." : std::string()) + place, problem);
    }

private:
    const engine::TypeInfo* _type;
};

Value Deserialized(const DataDeserializer& deserializer, std::string bytes, const DataType& type) {
    // Raw bytes go past the deserializer, so they needn't be in a format that it understands.
    if (type.Form == DataType::Form::Bytes) return std::make_shared<RawData>(RawData{std::move(bytes)});
    return deserializer(bytes, type);
}

Task<Value> ReadResource(std::shared_ptr<Logging::ILogger> logger, std::string path, std::string tag,
                         DataType type, engine::CancelToken token) {
    token.throwIfCancelled();
    Log(*logger, LogLevel::Trace, EventId{0, "LogReadFile"}, {}, "Reading data at '{DataPath}' ({DataTag})",
        "<Resources>/" + path, tag);
    std::optional<std::string> file;
    // The first name that exists wins: for the path "shop" these are "shop", "shop.json" and
    // "shop.txt", in that order.
    for (const char* ending : {"", ".json", ".txt"}) {
        if (!file) file = engine::Paths::current().findShipped("resources/" + path + ending);
    }
    if (!file) throw Error(ErrorKind::InvalidData, "Failed to load data from '" + path + "'");
    co_return co_await engine::runOnPool(
        [file = *file, type] { return Deserialized(DeserializeJson, engine::files::readAll(file), type); },
        token);
}

}  // namespace

ENGINE_DESCRIBE(StructuredData) {
    FIELD(vf);
    FIELD(vh);
    FIELD(ts);
}

// A mark on the type goes before its name, and an empty mark counts as none. Without one, a single
// ending is cut off: "ShopConfig" gives "Shop", and "LevelConfigData" gives "LevelConfig".
std::string GetTag(const engine::TypeInfo& type) {
    for (const char* mark : {"tag", "FileName"}) {
        if (const auto tag = type.mark(mark); tag && !tag->empty()) return std::string(*tag);
    }
    std::string_view name = type.name();
    for (const std::string_view ending : {"Config", "Data"}) {
        if (name.ends_with(ending)) return std::string(name.substr(0, name.size() - ending.size()));
    }
    return std::string(name);
}

Value DeserializeJson(const std::string& bytes, const DataType& type) {
    // Text is handed over unparsed, so it needn't be valid JSON.
    if (type.Form == DataType::Form::Text) return std::make_shared<std::string>(bytes);
    const engine::Json data = engine::Json::parse(bytes);
    // A JSON null gives no value at all, which callers must tell apart from a value with nothing
    // filled in.
    if (data.isNull()) return nullptr;
    Value value = type.Make();
    SectionContext context(type.Record);
    engine::overlayJson(value.get(), *type.Kind, data, &context);
    return value;
}

ZipArchiveDataProvider::ZipArchiveDataProvider(std::shared_ptr<engine::ZipArchive> zipArchive,
                                               std::shared_ptr<Logging::ILogger> logger,
                                               DataDeserializer deserializer)
    : _logger(std::move(logger)), _deserializer(std::move(deserializer)), _archive(std::move(zipArchive)) {
    // The checks look at the members, because the parameters have been moved from by now.
    if (!_archive) throw Error::argumentNull("zipArchive");
    if (!_logger) throw Error::argumentNull("logger");
    if (!_deserializer) throw Error::argumentNull("deserializer");
}

// A disposed provider and an empty tag throw at the call itself, not through the task. The token
// counts just until the work is queued. The work holds the provider and the archive, so neither a
// dispose nor the last outside reference going away cuts it short.
Task<Value> ZipArchiveDataProvider::ReadAsync(std::string tag, DataType type, engine::CancelToken token) {
    std::shared_ptr<engine::ZipArchive> archive = OpenArchive();
    if (tag.empty()) throw Error::argument("tag");
    if (token.isCancelled()) return Task<Value>::fromCancelled(token);
    // Who has asked in time gets his answer, even when the game ends before a worker is free.
    return engine::runOnPool([self = shared_from_this(), archive = std::move(archive), tag = std::move(tag),
                              type] { return self->ReadFrom(*archive, tag, type); });
}

std::shared_ptr<engine::ZipArchive> ZipArchiveDataProvider::OpenArchive() {
    std::lock_guard lock(_mutex);
    if (!_archive) throw Error::disposed("ZipArchiveDataProvider");
    return _archive;
}

// The cache holds bytes and not values, so each read deserializes anew and no two callers share an
// object that one of them may change.
Value ZipArchiveDataProvider::ReadFrom(const engine::ZipArchive& archive, const std::string& tag,
                                       const DataType& type) {
    std::shared_ptr<const std::string> bytes;
    {
        std::lock_guard lock(_mutex);
        if (const auto cached = _entryCache.find(tag); cached != _entryCache.end()) bytes = cached->second;
    }
    if (!bytes) {
        // Read without the lock, so that a slow entry doesn't hold up others. Two workers may then
        // read the same entry; emplace keeps the first copy and both go on with that one.
        bytes = std::make_shared<const std::string>(ReadEntry(archive, tag));
        std::lock_guard lock(_mutex);
        // Without the look at _archive, a read that ends after Dispose would fill the cleared
        // cache again.
        if (CacheEntries && _archive) bytes = _entryCache.emplace(tag, bytes).first->second;
    }
    return Deserialized(_deserializer, *bytes, type);
}

std::string ZipArchiveDataProvider::ReadEntry(const engine::ZipArchive& archive, const std::string& tag) {
    // Router is read here without the lock, mostly on a worker, so it has to be set before the
    // first read.
    const std::string path = RouteOf(Router, tag);
    Log(*_logger, LogLevel::Trace, ReadEntryEvent, {}, "Reading data at '{DataPath}' ({DataTag})", path, tag);
    if (!archive.find(path)) {
        Log(*_logger, LogLevel::Warning, EntryNotFound, {},
            "ZIP entry for tag {DataTag} ({DataPath}) does not exist", tag, path);
        throw Error(ErrorKind::FileNotFound, "ZIP entry for tag " + tag + " not found", path);
    }
    try {
        return archive.read(path);
    } catch (const Error& error) {
        // A damaged entry is reported with its tag; errors of other kinds pass unchanged.
        if (error.kind() != ErrorKind::InvalidData) throw;
        throw Error(ErrorKind::InvalidData,
                    "Could not read the entire data for tag '" + tag + "'. " + error.message(), path);
    }
}

void ZipArchiveDataProvider::Dispose() {
    std::lock_guard lock(_mutex);
    _archive = nullptr;  // reads that have begun keep it until they are done
    _entryCache.clear();
}

ResourcesDataProvider::ResourcesDataProvider(std::shared_ptr<Logging::ILogger> logger, DataRouter router)
    : _logger(std::move(logger)), _router(std::move(router)) {
    if (!_logger) throw Error::argumentNull("logger");
}

// The read takes the logger and the finished path instead of the provider, so the provider may go
// while it runs.
Task<Value> ResourcesDataProvider::ReadAsync(std::string tag, DataType type, engine::CancelToken token) {
    if (tag.empty()) throw Error::argument("tag");
    std::string path = RouteOf(_router, tag);
    return ReadResource(_logger, std::move(path), std::move(tag), type, std::move(token));
}

}  // namespace Kestrova::Data
