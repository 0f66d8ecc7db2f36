#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "core/api/disposable.h"
#include "core/api/key_value.h"
#include "engine/base/maps.h"
#include "engine/base/object.h"
#include "engine/base/task.h"

namespace Kestrova::KeyValue {

// Texts by name in one binary file. They are read once, kept in memory, and written soon after a change by a worker
// thread; changes that come together are written together. What can't be read of a damaged file is left out. Names are
// compared with or without letter case, as `Names` says. Reading is possible from any thread and also after disposal.
class FileKeyValueStorageBase : public engine::Object, public IDisposable {
public:
    // Once. Values that the program has set meanwhile stay.
    engine::Task<void> InitializeAsync(engine::CancelToken token);
    // Writes what isn't yet written, inside the call; an error when that fails.
    void Dispose() override;

protected:
    struct State;
    FileKeyValueStorageBase(std::string file, bool (*equalNames)(std::string_view a, std::string_view b));
    ~FileKeyValueStorageBase() override;

    std::optional<std::string> Find(std::string_view key) const;
    void Change(std::string_view key, std::optional<std::string_view> value);
    std::size_t CountValues() const;

private:
    std::shared_ptr<State> _state;
};

// `Contract` is the interface that the storage serves as.
template <class Contract = IKeyValueStorage, class Names = engine::ExactNames>
class FileKeyValueStorage : public FileKeyValueStorageBase, public Contract {
public:
    // Nothing is read or made yet.
    explicit FileKeyValueStorage(std::string file)
        : FileKeyValueStorageBase(std::move(file), &Names::equal) {}

    std::optional<std::string> TryGetValue(std::string_view key) const override { return Find(key); }
    // An error after disposal.
    void SetValue(std::string_view key, std::optional<std::string_view> value) override {
        Change(key, value);
    }
    std::size_t Count() const { return CountValues(); }
};

}  // namespace Kestrova::KeyValue
