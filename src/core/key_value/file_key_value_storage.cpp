#include "core/key_value/file_key_value_storage.h"

#include <vector>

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

void AppendText(std::string& out, std::string_view text) {
    std::size_t length = text.size();
    for (; length > 0x7F; length >>= 7) out += static_cast<char>((length & 0x7F) | 0x80);
    out += static_cast<char>(length);
    out += text;
}

}  // namespace

struct FileKeyValueStorageBase::State {
    using Item = std::pair<std::string, std::string>;

    Item* Locate(std::string_view key) {
        for (Item& item : Values) {
            if (EqualNames(item.first, key)) return &item;
        }
        return nullptr;
    }

    void Read() {
        const std::optional<std::string> data = files::tryReadAll(File);
        if (!data) return;
        Reader reader(*data);
        if (reader.Number(1) != marker) return;
        const std::optional<std::uint32_t> version = reader.Number(1);
        if (version != 0u && version != 1u) return;
        std::int64_t left = INT64_MAX;  // the older version goes on to the end
        if (version == 1u) left = static_cast<std::int32_t>(reader.Number(4).value_or(0));
        const auto next = [&] {
            return reader.Text(version == 1u ? reader.PackedNumber() : reader.Number(2));
        };
        for (; left > 0; --left) {
            const std::optional<std::string> key = next(), value = next();
            if (!key || !value) return;
            std::lock_guard lock(Mutex);
            if (!Locate(*key)) Values.emplace_back(*key, *value);
        }
    }

    // One write at a time. What fails stays changed, and comes with the next one.
    void Write() {
        std::lock_guard writing(WriteMutex);
        std::string data = {static_cast<char>(marker), 1};
        {
            std::lock_guard lock(Mutex);
            if (!IsChanged) return;
            IsChanged = false;
            const auto count = static_cast<std::uint32_t>(Values.size());
            for (int shift = 0; shift < 32; shift += 8) data += static_cast<char>(count >> shift);
            for (const auto& [key, value] : Values) {
                AppendText(data, key);
                AppendText(data, value);
            }
        }
        try {
            files::makeFolder(files::folderOf(File));
            files::replace(File, data);
        } catch (...) {
            std::lock_guard lock(Mutex);
            IsChanged = true;
            throw;
        }
    }

    std::string File;
    bool (*EqualNames)(std::string_view, std::string_view) = nullptr;
    std::mutex Mutex, WriteMutex;
    std::vector<Item> Values;
    bool IsChanged = false;
    // Main thread only.
    bool IsInitializeCalled = false, IsLoading = false, IsFlushPending = false, IsDisposed = false;

    static engine::Task<void> Load(std::shared_ptr<State> state, engine::CancelToken token) {
        try {
            co_await engine::runOnPool([state] { state->Read(); }, token);
        } catch (const Error&) {
            // What was read so far counts.
        }
        state->IsLoading = false;
    }

    static engine::Task<void> Flush(std::shared_ptr<State> state) {
        state->IsFlushPending = true;
        do {
            co_await engine::nextFrame();
        } while (state->IsLoading);
        state->IsFlushPending = false;
        co_await engine::runOnPool([state] { state->Write(); });
    }
};

FileKeyValueStorageBase::FileKeyValueStorageBase(std::string file,
                                                 bool (*equalNames)(std::string_view, std::string_view))
    : _state(std::make_shared<State>()) {
    if (file.empty()) throw Error::argument("file");
    _state->File = std::move(file);
    _state->EqualNames = equalNames;
}

FileKeyValueStorageBase::~FileKeyValueStorageBase() {
    engine::guarded("Writing " + _state->File, [this] { FileKeyValueStorageBase::Dispose(); });
}

engine::Task<void> FileKeyValueStorageBase::InitializeAsync(engine::CancelToken token) {
    if (std::exchange(_state->IsInitializeCalled, true)) {
        return engine::Task<void>::fromError(
            Error::invalidOperation("InitializeAsync can be called only once."));
    }
    _state->IsLoading = true;
    return State::Load(_state, std::move(token));
}

std::optional<std::string> FileKeyValueStorageBase::Find(std::string_view key) const {
    std::lock_guard lock(_state->Mutex);
    const State::Item* item = _state->Locate(key);
    return item ? std::optional(item->second) : std::nullopt;
}

std::size_t FileKeyValueStorageBase::CountValues() const {
    std::lock_guard lock(_state->Mutex);
    return _state->Values.size();
}

void FileKeyValueStorageBase::Change(std::string_view key, std::optional<std::string_view> value) {
    if (_state->IsDisposed) throw Error::disposed("FileKeyValueStorage");
    {
        std::lock_guard lock(_state->Mutex);
        State::Item* item = _state->Locate(key);
        if (value && item) {
            item->second = *value;
        } else if (value) {
            _state->Values.emplace_back(key, *value);
        } else if (item) {
            _state->Values.erase(_state->Values.begin() + (item - _state->Values.data()));
        }
        _state->IsChanged = _state->IsChanged || value || item;
        if (!_state->IsChanged) return;
    }
    if (!_state->IsFlushPending) State::Flush(_state).forget();
}

void FileKeyValueStorageBase::Dispose() {
    if (!std::exchange(_state->IsDisposed, true)) _state->Write();
}

}  // namespace Kestrova::KeyValue
