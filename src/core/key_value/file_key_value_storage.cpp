/*
 * Keeps texts by name in memory and mirrors them to one binary file. A change marks the state and
 * starts a flush, which waits a frame and for a running load, then writes on a pool thread. Tasks
 * share ownership of the state, so they can outlive the storage. FileMutex is held through a whole
 * read or write, Mutex only while the map is touched, so readers of values don't wait for the
 * disk.
 */
#include "core/key_value/file_key_value_storage.h"

#include <atomic>
#include <mutex>
#include <variant>

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/files/files.h"

namespace Kestrova::KeyValue {
namespace {

using engine::Error;
namespace files = engine::files;

constexpr unsigned char marker = 0xE7;

// Reads the file's numbers and texts; past its end everything is missing.
class Reader {
public:
    explicit Reader(std::string_view data) : _data(data) {}

    // The lowest byte comes first: 02 01 gives 0x0102 = 258. With too few bytes left it takes
    // nothing. More than 4 bytes wouldn't fit the result.
    std::optional<std::uint32_t> Number(std::size_t bytes) {
        if (_data.size() < bytes) return std::nullopt;
        std::uint32_t value = 0;
        for (std::size_t i = bytes; i-- > 0;) value = value << 8 | static_cast<unsigned char>(_data[i]);
        _data.remove_prefix(bytes);
        return value;
    }
    // 7 bits a byte, the lowest first.
    std::optional<std::uint32_t> PackedNumber() {
        std::uint32_t value = 0;
        // Five bytes are enough for 32 bits. AC 02 gives 0x2C + (2 << 7) = 300; if the fifth byte
        // still announces another, the number counts as missing.
        for (int shift = 0; shift < 35; shift += 7) {
            const std::optional<std::uint32_t> byte = Number(1);
            if (!byte) return std::nullopt;
            value |= (*byte & 0x7F) << shift;
            if (*byte < 0x80) return value;
        }
        return std::nullopt;
    }
    std::optional<std::string> Text(std::optional<std::uint32_t> length) {
        if (!length || _data.size() < *length) return std::nullopt;
        std::string text(_data.substr(0, *length));
        _data.remove_prefix(*length);
        return text;
    }

private:
    std::string_view _data;
};

// Writes the length in the form that PackedNumber reads, then the text. An empty text still takes
// one byte, the 0.
void AppendText(std::string& out, std::string_view text) {
    std::size_t length = text.size();
    for (; length > 0x7F; length >>= 7) out += static_cast<char>((length & 0x7F) | 0x80);
    out += static_cast<char>(length);
    out += text;
}

}  // namespace

struct FileKeyValueStorageBase::State {
    // Runs `call` with the map of names and values.
    template <class Call>
    auto With(Call call) {
        // The call runs under a lock that isn't recursive, so it must not use With again, nor
        // return anything that points into the map.
        std::lock_guard lock(Mutex);
        return std::visit(call, Values);
    }

    void ReadFile() {
        const std::optional<std::string> data = files::tryReadAll(File);
        // Stays false when the read throws, so that the next write tries again. It is set even
        // when no data came back.
        IsRead = true;
        if (!data) return;
        Reader reader(*data);
        if (reader.Number(1) != marker) return;
        const std::optional<std::uint32_t> version = reader.Number(1);
        if (version != 0u && version != 1u) return;
        std::int64_t left = INT64_MAX;  // the older version goes on to the end
        // A missing count becomes 0 and one with the top bit set becomes negative; neither reads a
        // pair.
        if (version == 1u) left = static_cast<std::int32_t>(reader.Number(4).value_or(0));
        const auto next = [&] {
            // Version 1 packs its lengths, version 0 spends two bytes on each.
            return reader.Text(version == 1u ? reader.PackedNumber() : reader.Number(2));
        };
        for (; left > 0; --left) {
            const std::optional<std::string> key = next(), value = next();
            if (!key || !value) return;
            // Added, not assigned: what the program has set before the read got here must win over
            // the file.
            With([&](auto& values) { values.add(*key, *value); });
        }
    }

    void Load() {
        std::lock_guard lock(FileMutex);
        if (!IsRead) ReadFile();
    }

    // What fails stays changed, and comes with the next write.
    void Write() {
        std::lock_guard lock(FileMutex);
        if (!IsChanged) return;
        // Otherwise a change made before the file was read would replace everything in it with the
        // few values set so far.
        if (!IsRead) ReadOrKeepAside();
        // Cleared before the values are packed. A change that arrives during the write sets it
        // again; clearing it afterwards would lose that change.
        IsChanged = false;
        try {
            files::makeFolder(files::folderOf(File));
            const std::string fresh = File + ".tmp";
            engine::File file(fresh, engine::File::Mode::Create);
            file.write(Pack());
            // Must come before the move, or a crash could leave the final name on data that never
            // reached the disk.
            file.sync();
            file.close();
            files::move(fresh, File);
        } catch (...) {
            IsChanged = true;
            // Taken before the cleanup, so that the caller gets the cause of the failed write.
            const Error error = Error::current();
            engine::guarded("Removing a broken temporary file", [this] { files::remove(File + ".tmp"); });
            throw error;
        }
    }

    // A file that can't be read may still hold what somebody misses.
    void ReadOrKeepAside() {
        try {
            ReadFile();
        } catch (const Error& error) {
            engine::logException(error, "Reading " + File);
            // When this fails too, the error leaves Write before the flag is cleared, and the old
            // file stays where it is.
            files::move(File, File + ".unreadable");
            IsRead = true;
        }
    }

    // Marker, version 1, count in four bytes, then the pairs. A single "a" = "bc" gives E7 01, 01
    // 00 00 00, 01 61, 02 62 63.
    std::string Pack() {
        return With([](const auto& values) {
            std::string data = {static_cast<char>(marker), 1};
            const auto count = static_cast<std::uint32_t>(values.size());
            for (int shift = 0; shift < 32; shift += 8) data += static_cast<char>(count >> shift);
            for (const auto& [key, value] : values) {
                AppendText(data, key);
                AppendText(data, value);
            }
            return data;
        });
    }

    std::string File;
    std::mutex Mutex;      // of the values
    std::mutex FileMutex;  // of the file; taken first
    std::variant<engine::OrderedMap<std::string>, engine::OrderedMapIgnoringCase<std::string>> Values;
    bool IsRead = false;
    std::atomic<bool> IsChanged = false;
    // Main thread only.
    bool IsInitializeCalled = false, IsLoading = false, IsFlushPending = false, IsDisposed = false;

    static engine::Task<void> Load(std::shared_ptr<State> state, engine::CancelToken token) {
        try {
            co_await engine::runOnPool([state] { state->Load(); }, token);
        } catch (const Error&) {
            // The next write reads it.
        }
        // Reached after an error as well; a waiting flush goes on only when this is false.
        state->IsLoading = false;
    }

    static engine::Task<void> Flush(std::shared_ptr<State> state) {
        state->IsFlushPending = true;
        do {
            co_await engine::nextFrame();
        } while (state->IsLoading);
        // Cleared before the write starts, so a change made during it starts a flush of its own.
        state->IsFlushPending = false;
        co_await engine::runOnPool([state] { state->Write(); });
    }
};

FileKeyValueStorageBase::FileKeyValueStorageBase(std::string file, bool ignoresCase)
    : _state(std::make_shared<State>()) {
    if (file.empty()) throw Error::argument("file");
    _state->File = std::move(file);
    // The variant begins with the map of exact names; the choice has to be made while it is still
    // empty.
    if (ignoresCase) _state->Values.emplace<1>();
}

FileKeyValueStorageBase::~FileKeyValueStorageBase() {
    engine::guarded("Writing " + _state->File, [this] { FileKeyValueStorageBase::Dispose(); });
}

engine::Task<void> FileKeyValueStorageBase::InitializeAsync(engine::CancelToken token) {
    if (std::exchange(_state->IsInitializeCalled, true)) {
        return engine::Task<void>::fromError(
            Error::invalidOperation("InitializeAsync can be called only once."));
    }
    // Set before the task exists, so a flush that starts from now on waits for the load.
    _state->IsLoading = true;
    return State::Load(_state, std::move(token));
}

std::optional<std::string> FileKeyValueStorageBase::Find(std::string_view key) const {
    // The text is copied under the lock, since a pointer into the map could be invalid right after
    // it.
    return _state->With([&](auto& values) {
        const std::string* value = values.find(key);
        return value ? std::optional(*value) : std::nullopt;
    });
}

std::size_t FileKeyValueStorageBase::CountValues() const {
    return _state->With([](auto& values) { return values.size(); });
}

void FileKeyValueStorageBase::Change(std::string_view key, std::optional<std::string_view> value) {
    if (_state->IsDisposed) throw Error::disposed("FileKeyValueStorage");
    const bool isChanged = _state->With([&](auto& values) {
        // Without a value the name is removed, and only a removal that found something counts as a
        // change. Setting counts even when the text stays the same.
        if (!value) return values.remove(key);
        values[key] = *value;
        return true;
    });
    if (isChanged) _state->IsChanged = true;
    // Looks at the shared flag, not at this call's own result: after a failed write, even a call
    // that changes nothing starts another attempt.
    if (_state->IsChanged && !_state->IsFlushPending) State::Flush(_state).forget();
}

void FileKeyValueStorageBase::Dispose() {
    // Runs on the calling thread and waits for a read or write under way. The mark comes first, so
    // no change can follow, and a second call does nothing.
    if (!std::exchange(_state->IsDisposed, true)) _state->Write();
}

}  // namespace Kestrova::KeyValue
