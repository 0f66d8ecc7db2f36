/*
 * Keeps files in one folder under plain names and deletes those that nobody has read for a set
 * time. The free functions turn a text such as an address into such a name; the cache itself takes
 * names that are already plain. Storing a file may start a compaction on the pool. That run shares
 * a State with the cache (the logger, the time of the last run, the flag that keeps runs apart)
 * and has its own copies of the paths, so the cache may go before the run ends.
 */
#include "data/archives/file_cache.h"

#include "core/api/logging.h"
#include "engine/base/async.h"
#include "engine/base/text.h"
#include "engine/files/files.h"

namespace Kestrova::Caching {
namespace {

using engine::Error;
using engine::ErrorKind;
using Logging::EventId;
using Logging::LogLevel;
namespace files = engine::files;

constexpr EventId DeleteFailed{212937317, "DeleteFailed"},
    UnhandledException{642275441, "UnhandledException"};
constexpr std::size_t longestKey = 250;  // UTF-16 units

// A file that can't be deleted costs a warning and no more, so a compaction goes on to the next
// one.
void DeleteFile(Logging::ILogger& logger, const std::string& path) {
    try {
        files::remove(path);
    } catch (const Error& error) {
        Log(logger, LogLevel::Warning, DeleteFailed, error, "Failed to delete file '{FileName}'",
            files::nameOf(path));
    }
}

std::int32_t Now() {
    return engine::Session::current().clock().tick();
}

}  // namespace

std::string IFileCache::GetFile(const std::string& key) {
    if (auto file = TryGetFile(key)) return *std::move(file);
    throw Error(ErrorKind::FileNotFound, "File not found", key);
}

// Compact spells out ".tmp" for itself, so the two names must change together.
std::string IFileCache::GetTempDirectory() const {
    return files::join(Directory(), ".tmp");
}

std::optional<std::string> TryGetKeyForString(std::string_view text) {
    std::size_t start = text.find(':') + 1;  // 0 without one
    while (start < text.size()) {
        std::size_t next = start;
        if (engine::isLetterOrDigit(engine::nextCharacter(text, next))) break;
        start = next;
    }
    std::size_t end = text.rfind('?');
    if (end == text.npos || end == 0) {
        end = text.size();
    } else if (text[end - 1] == '/') {
        --end;
    }
    if (end <= start) return std::nullopt;

    std::string key;
    std::size_t units = 0;
    for (std::size_t i = start; i < end;) {
        const char32_t character = engine::nextCharacter(text, i);
        units += character > 0xFFFF ? 2 : 1;
        if (engine::isLetterOrDigit(character)) {
            engine::appendCharacter(key, character);
        } else if (engine::isControl(character)) {
            // Asked before white space, so a character that is both refuses the whole text instead
            // of becoming '-'.
            return std::nullopt;
        } else if (character < 128 &&
                   std::string_view("*/<>\\|").find(static_cast<char>(character)) != text.npos) {
            key += '_';
        } else if (engine::isWhiteSpace(character)) {
            key += '-';
        } else {
            engine::appendCharacter(key, character);
        }
    }
    // A file system counts bytes, of which letters outside ASCII have more than one.
    return units <= longestKey && files::isPlainName(key) ? std::optional(key) : std::nullopt;
}

std::string GetKeyForString(std::string_view text) {
    if (text.empty()) throw Error::argument("str");
    if (auto key = TryGetKeyForString(text)) return *std::move(key);
    throw Error::argument("key", "Invalid key.");
}

FileCache::FileCache(std::shared_ptr<Logging::ILogger> logger, std::string cacheDirectory)
    : _cacheDirectory(std::move(cacheDirectory)), _createTime(engine::utcNow()) {
    if (!logger) throw Error::argumentNull("logger");
    if (_cacheDirectory.empty()) throw Error::argumentNull("cacheDirectory");
    _state->Logger = std::move(logger);
}

FileCache::FileCache(std::shared_ptr<Logging::ILogger> logger, std::string cacheDirectory,
                     engine::TimeSpan expirationTimeout, std::optional<engine::TimeSpan> compactInterval)
    : FileCache(std::move(logger), std::move(cacheDirectory)) {
    if (expirationTimeout <= engine::TimeSpan::zero()) throw Error::outOfRange("expirationTimeout");
    _expirationTimeout = expirationTimeout;
    if (!compactInterval) return;
    // With the clock at 1000 and an interval of 5000 the last run is put at -4000, so a file
    // stored at 1200 finds 5200 ms gone by and starts a compaction.
    _compactIntervalMs = static_cast<std::int32_t>(compactInterval->totalMilliseconds());
    // The first file that comes in finds the time to be over.
    _state->LastCompactTs = static_cast<std::int32_t>(static_cast<std::uint32_t>(Now()) -
                                                      static_cast<std::uint32_t>(_compactIntervalMs));
}

// An empty key is the caller's mistake and throws; another name that can't be a file's is just not
// found.
std::optional<std::string> FileCache::TryGetFile(const std::string& key) {
    if (key.empty()) throw Error::argument("key");
    if (!files::isPlainName(key)) return std::nullopt;
    std::string path = files::join(_cacheDirectory, key);
    return files::exists(path) ? std::optional(std::move(path)) : std::nullopt;
}

std::string FileCache::Set(const std::string& key, const std::string& source, bool move) {
    // The key is joined to the folder as it stands, so a name with a path in it must not get
    // further than this.
    if (!files::isPlainName(key)) throw Error::argument("key", "Not the name of one file.");
    if (source.empty()) throw Error::argumentNull("src");
    files::makeFolder(_cacheDirectory);
    std::string path = files::join(_cacheDirectory, key);
    move ? files::move(source, path) : files::copy(source, path);
    CompactIfRequired();
    return path;
}

void FileCache::Remove(const std::string& key) {
    if (files::isPlainName(key)) DeleteFile(*_state->Logger, files::join(_cacheDirectory, key));
}

engine::Task<void> FileCache::CompactAsync(engine::CancelToken token) {
    if (_expirationTimeout == engine::TimeSpan::zero())
        throw Error::invalidOperation("Compact timeout is not set.");
    // The exchange tests and takes the flag in one step, so of two callers at once just one starts
    // a run. The check of the expiry comes before it, since an error after it would leave the flag
    // set.
    if (_state->IsCompacting.exchange(true)) return engine::doneTask();
    const engine::DateTime expired = engine::utcNow() - _expirationTimeout;
    // The token goes to the work and not to the pool: a run that was dropped before its start
    // would never clear IsCompacting.
    return engine::runOnPool([state = _state, directory = _cacheDirectory, expired, created = _createTime,
                              token] { Compact(*state, directory, expired, created, token); });
}

void FileCache::CompactIfRequired() {
    if (_compactIntervalMs < 0) return;
    // The tick may wrap to negative, and unsigned subtraction still gives the distance: from
    // 2147483000 to -2147483296 it is 1000.
    const std::uint32_t since =
        static_cast<std::uint32_t>(Now()) - static_cast<std::uint32_t>(_state->LastCompactTs.load());
    if (static_cast<std::int32_t>(since) >= _compactIntervalMs) CompactAsync().forget();
}

void FileCache::Compact(State& state, const std::string& directory, engine::DateTime expired,
                        engine::DateTime created, const engine::CancelToken& token) {
    try {
        // Files that go or change meanwhile are somebody else's business.
        const auto deleteOlder = [&](const std::string& folder, engine::DateTime time, bool spareReadOnly) {
            for (const files::Entry& entry : files::list(folder)) {
                if (token.isCancelled()) return;
                if (entry.isFolder) continue;
                try {
                    if (spareReadOnly && files::isReadOnly(entry.path)) continue;
                    if (files::accessed(entry.path) < time) DeleteFile(*state.Logger, entry.path);
                } catch (const Error&) {
                    // An error about a file that is still there is a real one: it ends the run and
                    // is logged below.
                    if (files::exists(entry.path)) throw;
                }
            }
        };
        deleteOlder(directory, expired, true);
        // What was last used before this cache was made is left over from earlier, read-only or
        // not; newer temporary files may still be in use.
        deleteOlder(files::join(directory, ".tmp"), created, false);
    } catch (const Error& error) {
        Log(*state.Logger, LogLevel::Error, UnhandledException, error, "Unhandled exception at {MemberName}",
            "CompactCache");
    }
    // The time is set before the flag is cleared. The other way round, a file stored in between
    // would see the old time and start a second run.
    state.LastCompactTs = Now();
    state.IsCompacting = false;
}

}  // namespace Kestrova::Caching
