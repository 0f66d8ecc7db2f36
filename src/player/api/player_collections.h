#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/api/key_value.h"
#include "engine/base/event.h"
#include "engine/base/maps.h"

namespace Kestrova {

// Told by a part of the player record that it has changed.
using PlayerPartChanged = std::function<void(std::string_view part)>;

// Named texts of the player; letter case doesn't matter in names. Numbers are kept as invariant text, flags as "y".
class PlayerVariables final : public KeyValue::IKeyValueStorage {
public:
    PlayerVariables(PlayerPartChanged owner, std::string tag);

    std::optional<std::string> TryGetValue(std::string_view name) const override;
    void SetValue(std::string_view name, std::optional<std::string_view> value) override;
    // The same without a notification; true when something changed.
    bool TrySetValue(std::string_view name, std::optional<std::string_view> value);

    int Count() const { return static_cast<int>(_vars.size()); }
    // Names and values, in the order in which they were first set.
    auto begin() const { return _vars.begin(); }
    auto end() const { return _vars.end(); }

    void Reset() { _vars.clear(); }
    // Names and values in turn.
    void FromDto(const std::vector<std::string>& pairs);

    engine::Event<> Changed;

private:
    PlayerPartChanged _owner;
    std::string _tag;
    engine::OrderedMap<std::string, engine::NamesIgnoringCase> _vars;
};

// The saved state of each feature under its tag. An empty state counts as none.
class PlayerFeatures final : public KeyValue::IKeyValueStorage {
public:
    PlayerFeatures(PlayerPartChanged owner, std::string tag);

    std::optional<std::string> TryGetValue(std::string_view tag) const override;
    void SetValue(std::string_view tag, std::optional<std::string_view> state) override;
    void SetState(std::string_view tag, std::string_view state) { SetValue(tag, state); }
    // The same without a notification; true when something changed.
    bool TrySetState(std::string_view tag, std::string_view state);
    bool ContainsKey(std::string_view tag) const;

    int Count() const { return static_cast<int>(_features.size()); }
    auto begin() const { return _features.begin(); }
    auto end() const { return _features.end(); }

    void Reset() { _features.clear(); }
    // Tags and states in turn.
    void FromDto(const std::vector<std::string>& pairs);

    engine::Event<> Changed;
    // The record is about to be saved: whoever has a newer state than the one here sets it now, so that what a feature
    // has given and what it remembers of that stand in the same save.
    engine::Event<> Saving;

private:
    PlayerPartChanged _owner;
    std::string _tag;
    engine::OrderedMap<std::string> _features;
};

// A set of names, such as the tutorials that the player has done or the characters that he has met. Letter case
// doesn't matter.
class PlayerNames final {
public:
    PlayerNames(PlayerPartChanged owner, std::string tag);

    void Add(std::string_view name);
    bool Remove(std::string_view name);
    void Clear();
    bool Contains(std::string_view name) const;

    int Count() const { return static_cast<int>(_names.size()); }
    auto begin() const { return _names.begin(); }
    auto end() const { return _names.end(); }

    void Reset() { _names.clear(); }
    void FromDto(const std::vector<std::string>& names);

    engine::Event<> Changed;

private:
    void RaiseChanged();

    PlayerPartChanged _owner;
    std::string _tag;
    std::vector<std::string> _names;
};
using PlayerTutorials = PlayerNames;
using PlayerCharacters = PlayerNames;

}  // namespace Kestrova
