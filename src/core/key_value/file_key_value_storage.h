#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "core/api/disposable.h"
#include "core/api/key_value.h"
#include "engine/base/maps.h"
#include "engine/base/object.h"
#include "engine/base/task.h"

namespace Kestrova::KeyValue {

// Texts by name in one binary file. They are read once, kept in memory, and written soon after a change by a worker
// thread; changes that come together are written together. The file is never replaced before it was read, and whoever
// reads it finds the old or the new one, also when the program dies meanwhile. What can't be read of a damaged file is
// left out. Values change on the main thread; reading is possible from any thread and also after disposal.
class FileKeyValueStorageBase : public engine::Object, public IDisposable {
public:
    // Once. Values that the program has set meanwhile stay. It never fails: what it couldn't read, the next write reads
    // before it writes.
    engine::Task<void> InitializeAsync(engine::CancelToken token);
    // Writes what isn't yet written, inside the call; an error when that fails.
    void Dispose() override;

protected:
    FileKeyValueStorageBase(std::string file, bool ignoresCase);
    ~FileKeyValueStorageBase() override;

    std::optional<std::string> Find(std::string_view key) const;
    void Change(std::string_view key, std::optional<std::string_view> value);
    std::size_t CountValues() const;

private:
    struct State;
    std::shared_ptr<State> _state;
};

// `Contract` is the interface that the storage serves as.
template <class Contract = IKeyValueStorage, class Names = engine::ExactNames>
class FileKeyValueStorage : public FileKeyValueStorageBase, public Contract {
public:
    // Nothing is read or made yet.
    explicit FileKeyValueStorage(std::string file)
        : FileKeyValueStorageBase(std::move(file), std::is_same_v<Names, engine::NamesIgnoringCase>) {}

    std::optional<std::string> TryGetValue(std::string_view key) const override { return Find(key); }
    // An error after disposal.
    void SetValue(std::string_view key, std::optional<std::string_view> value) override {
        Change(key, value);
    }
    std::size_t Count() const { return CountValues(); }
};

}  // namespace Kestrova::KeyValue
