/*
 * Keeps downloaded files in a folder together with an index of them in memory. The index is
 * rebuilt from the file names at construction, so Add and Parse must agree on the layout
 * hash_language_version_revision_name. A download goes to the temp folder first, is checked on a
 * worker thread and then enters the index through Add, which moves it under its final name. Failed
 * deletions are logged and don't stop the work, while failed downloads are thrown to the caller.
 */
#include "puzzle/bank/local_file_cache.h"

#include "data/images/download_errors.h"
#include "engine/base/async.h"
#include "engine/base/text.h"
#include "engine/files/files.h"

namespace Kestrova::LevelBank {

namespace files = engine::files;
using engine::Error;
using Logging::LogLevel;

namespace {

// Counted after encoding, where an escaped character takes three places instead of one.
constexpr std::size_t LongestHash = 100;

// The parts of a file name are joined with "_", so no part but the last may have one.
std::string EncodeHash(const std::string& hash) {
    return engine::replaceAll(engine::encodeUriPart(hash), "_", "%5F");
}

// Both an empty part and the word "null" in a file name stand for a missing value.
std::optional<std::string> TextOrNone(std::string_view part) {
    return part.empty() || part == "null" ? std::nullopt : std::optional(std::string(part));
}

bool IsPresent(const std::optional<std::string>& hash) {
    return hash && !hash->empty();
}

}  // namespace

std::string LocalFileCacheKey::ToString() const {
    return "LocalFileCacheKey { Name = " + Name + ", Lang = " + Lang.value_or("") +
           ", Version = " + (Version ? std::to_string(*Version) : "") + " }";
}

// The path is built from tag before tag is moved into _tag. Members are initialized in the order
// the header declares them, so _directoryPath has to stay declared before _tag.
LocalFileCache::LocalFileCache(Logging::ILogger& logger, const std::string& baseFolder, std::string tag)
    : _logger(logger), _directoryPath(files::join(baseFolder, tag)), _tag(std::move(tag)) {
    try {
        files::makeFolder(_directoryPath);
        BuildIndex();
    } catch (...) {
        // The levels that ship with the game can be played without it.
        Log(_logger, LogLevel::Error, Error::current(), "The folder {directoryPath} can't be used.",
            _directoryPath);
    }
}

void LocalFileCache::BuildIndex() {
    for (const files::Entry& file : files::list(_directoryPath)) {
        // The temp folder is removed here too, and with it what interrupted downloads have left
        // behind. GetTempFilesDirectory makes it again when it is needed.
        if (file.isFolder) {
            DeleteFolder(file.path);
            continue;
        }
        std::optional<LocalFileEntry> entry = Parse(file.name);
        if (!entry) {
            DeleteFile(file.path);
            continue;
        }
        entry->FilePath = file.path;
        const auto [known, isNew] = _entries.try_emplace(entry->Key, *entry);
        if (isNew) continue;
        // Two files with one key are two revisions, and the higher one wins whatever the listing
        // order. If revision 3 is indexed and 5 turns up, they are swapped, so entry then holds
        // revision 3 and its file is the one deleted below.
        if (entry->Revision > known->second.Revision) std::swap(known->second, *entry);
        DeleteFile(entry->FilePath);
    }
}

// The first four parts have fixed places and the rest is joined back into the name.
// "abc_en_7_2_chunk_3.zip" gives hash abc, language en, version 7, revision 2 and name
// chunk_3.zip. Without a numeric revision the file isn't recognized and BuildIndex deletes it,
// whereas an unreadable version just counts as none.
std::optional<LocalFileEntry> LocalFileCache::Parse(const std::string& fileName) const {
    const std::vector<std::string_view> parts = engine::split(fileName, '_');
    if (parts.size() < 4) return std::nullopt;
    const std::optional<int> revision = engine::parseInt(parts[3]);
    if (!revision) return std::nullopt;

    LocalFileEntry entry;
    entry.Revision = *revision;
    if (const auto hash = TextOrNone(parts[0])) entry.Hash = engine::decodeUriPart(*hash);
    entry.Key.Lang = TextOrNone(parts[1]);
    entry.Key.Version = engine::parseInt(parts[2]);
    for (std::size_t i = 4; i < parts.size(); ++i) {
        if (i > 4) entry.Key.Name += '_';
        entry.Key.Name += parts[i];
    }
    return entry;
}

// The arguments are checked before anything changes, and the file is moved before the index is
// touched. If the move throws, the index still names the previous revision.
void LocalFileCache::Add(LocalFileCacheKey key, std::optional<std::string> hash,
                         const std::string& filePath) {
    const std::string language = key.Lang.value_or("");
    if (!files::isPlainName(key.Name))
        throw Error::argument("key", "LocalFileCache. Not a file name: " + key.Name);
    // An underscore in the language would shift the parts that Parse relies on: in
    // "abc_pt_BR_7_2_chunk_3.zip" the language would be read as pt and the revision as 7.
    if (!language.empty() && (!files::isPlainName(language) || language.find('_') != language.npos)) {
        throw Error::argument("key", "LocalFileCache. Not a language: " + language);
    }
    if (filePath.empty()) throw Error::argument("filePath");
    if (!files::exists(filePath)) {
        throw Error::argument("filePath", "LocalFileCache. File " + filePath + " does not exist.");
    }
    // A tag that doesn't fit into a name isn't kept, and the file is fetched in full each time.
    if (hash && EncodeHash(*hash).size() > LongestHash) hash.reset();

    const LocalFileEntry* known = TryGet(key);
    const int revision = known ? known->Revision + 1 : 1;
    // A missing hash, language or version leaves its place empty but keeps the underscore, as in
    // "__7_1_chunk_3.zip", so the later parts stay where Parse looks for them.
    const std::string name = (hash ? EncodeHash(*hash) : "") + "_" + language + "_" +
                             (key.Version ? std::to_string(*key.Version) : "") + "_" +
                             std::to_string(revision) + "_" + key.Name;
    const std::string target = files::join(_directoryPath, name);
    files::move(filePath, target);

    const std::optional<std::string> previousHash = known ? known->Hash : std::nullopt;
    if (!known && IsPresent(hash)) {
        Log(_logger, LogLevel::Information, {}, "The new {key} is added with hash {hash}.", key.ToString(),
            hash);
    } else if (IsPresent(hash) && IsPresent(previousHash)) {
        Log(_logger, LogLevel::Information, {},
            "The new revision ({revision}) of {key} is with hash {hash}. Previous hash is {previousHash}.",
            revision, key.ToString(), hash, previousHash);
    } else if (IsPresent(hash)) {
        Log(_logger, LogLevel::Information, {},
            "The new revision ({revision}) of {key} is with hash {hash}. Previous hash is empty.", revision,
            key.ToString(), hash);
    } else if (IsPresent(previousHash)) {
        Log(_logger, LogLevel::Information, {},
            "The new revision ({revision}) of {key} is added without hash. Previous hash is {previousHash}.",
            revision, key.ToString(), previousHash);
    } else {
        Log(_logger, LogLevel::Information, {}, "The new revision ({revision}) of {key} is added.", revision,
            key.ToString());
    }
    // The key is copied here because the next line moves it into the map. That line also
    // overwrites the entry behind known, so known must not be read for old values after it.
    LocalFileEntry entry{key, std::move(hash), revision, target};
    _entries.insert_or_assign(std::move(key), std::move(entry));
}

// The entry leaves the index first, so it is gone even if its file can't be removed. Such a file
// is found again by BuildIndex on the next start.
void LocalFileCache::Delete(const LocalFileCacheKey& key) {
    const auto node = _entries.extract(key);
    if (!node) throw Error::invalidOperation(_tag + ". There is no entry " + key.ToString());
    DeleteFile(node.mapped().FilePath);
}

void LocalFileCache::DeleteWhen(const std::function<bool(const LocalFileEntry&)>& predicate) {
    std::erase_if(_entries, [&](const auto& item) {
        if (!predicate(item.second)) return false;
        DeleteFile(item.second.FilePath);
        return true;
    });
}

// The pointer leads into the map: a later Add for the same key changes what it shows, and a
// deletion leaves it dangling. Use it before the next co_await.
const LocalFileEntry* LocalFileCache::TryGet(const LocalFileCacheKey& key) const {
    const auto found = _entries.find(key);
    return found == _entries.end() ? nullptr : &found->second;
}

std::string LocalFileCache::GetTempFilesDirectory() const {
    std::string folder = files::join(_directoryPath, "temp");
    files::makeFolder(folder);
    return folder;
}

// Failures end in the log, so one stuck file doesn't stop BuildIndex and doesn't hide the
// rejection that DownloadFileAsync is about to throw.
void LocalFileCache::DeleteFile(const std::string& path) const {
    try {
        files::remove(path);
    } catch (...) {
        Log(_logger, LogLevel::Error, Error::current(), "Unable to delete file {filePath}.", path);
    }
}

void LocalFileCache::DeleteFolder(const std::string& path) const {
    try {
        files::removeFolder(path);
    } catch (...) {
        Log(_logger, LogLevel::Error, Error::current(), "Unable to delete folder {directoryPath}.", path);
    }
}

engine::Task<LocalFileCacheSuccessDownloadResult> LocalFileCache::DownloadFileAsync(
    LocalFileCacheKey key, std::optional<std::string> embeddedETag,
    std::shared_ptr<engine::HttpClient> client, std::string address, Http::HttpRequestPriority priority,
    std::function<void(const std::string& path)> check, engine::CancelToken token) {
    // Once a file has been downloaded, its own tag counts, even if it has none. The embedded tag
    // describes the shipped copy and would be wrong for the newer file.
    if (const LocalFileEntry* known = TryGet(key)) embeddedETag = known->Hash;

    std::optional<Http::FileDownloadResult> result;
    try {
        result = co_await Http::GetFileAsync(*client, engine::Uri::parse(address), GetTempFilesDirectory(),
                                             std::move(embeddedETag), priority, token);
    } catch (const Error& error) {
        if (error.kind() == engine::ErrorKind::HttpRequest) throw Assets::RequestException(key.Name, error);
        // A cancellation that the caller didn't ask for, as when the client gives up by itself,
        // becomes a download failure. The caller's own cancellation passes through unchanged.
        if (error.isCancelled() && !token.isCancelled())
            throw Assets::UnrecognizedCancellation(key.Name, error);
        throw;
    }
    // This must come before the success check, since 304 is outside the 2xx range and carries no
    // file.
    if (result->StatusCode() == 304) co_return LocalFileCacheSuccessDownloadResult::NotModified;

    std::string path;
    try {
        path = result->EnsureFileAndSuccessStatusCode();
    } catch (const Error& error) {
        if (error.kind() == engine::ErrorKind::HttpRequest) {
            throw Assets::ProtocolException(key.Name, error, result->StatusCode());
        }
        throw Assets::FileException(key.Name, error, result->StatusCode());
    }

    std::optional<Error> rejection;
    try {
        // The token isn't passed on, so a cancel after the fetch doesn't interrupt the check. A
        // rejected file never reaches Add, so the previous revision and its tag stay in use and
        // the next request can fetch the file again.
        co_await engine::runOnPool([check, path] { check(path); });
    } catch (...) {
        rejection = Error::current();
    }
    if (rejection) {
        DeleteFile(path);
        Assets::DownloadFileException error = Assets::ContentException(key.Name, rejection->message() + ".");
        error.withInner(*rejection);
        throw error;
    }
    Add(std::move(key), result->ETag, path);
    co_return LocalFileCacheSuccessDownloadResult::Updated;
}

}  // namespace Kestrova::LevelBank
