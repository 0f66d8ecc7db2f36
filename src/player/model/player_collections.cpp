/*
 * Holds three parts of the player that load from plain string lists: variables, features and a set
 * of names. A setter changes the data first, and if something really changed it raises Changed and
 * then tells the owner under the part's tag. The FromDto methods replace the content and notify
 * nobody. The owner callback is called without a check, so the constructors must be given one.
 */
#include "player/api/player_collections.h"

#include <algorithm>

namespace Kestrova {
namespace {

// Takes names and values that follow each other. The first value of a name stays; what follows an empty name is the
// next name.
template <class Map>
void Fill(Map& map, const std::vector<std::string>& pairs) {
    map.clear();
    // The list a, 1, empty, b, 2 gives a=1 and b=2, as the empty entry is stepped over alone. A
    // name at the very end without a value is dropped.
    for (std::size_t i = 0; i + 1 < pairs.size();) {
        if (pairs[i].empty()) {
            ++i;
        } else {
            map.add(pairs[i], pairs[i + 1]);
            i += 2;
        }
    }
}

}  // namespace

PlayerVariables::PlayerVariables(PlayerPartChanged owner, std::string tag)
    : _owner(std::move(owner)), _tag(std::move(tag)) {}

std::optional<std::string> PlayerVariables::TryGetValue(std::string_view name) const {
    const std::string* value = _vars.find(name);
    // A variable with an empty value is still returned; nullopt means that the name is unknown.
    // PlayerFeatures differs here.
    return value ? std::optional(*value) : std::nullopt;
}

bool PlayerVariables::TrySetValue(std::string_view name, std::optional<std::string_view> value) {
    if (name.empty()) return false;
    // No value removes the variable, and the answer tells whether there was one to remove.
    if (!value) return _vars.remove(name);
    const std::string* current = _vars.find(name);
    // Writing the same value again is no change, so SetValue stays quiet and no needless notice
    // reaches the owner.
    if (current && *current == *value) return false;
    _vars[name] = std::string(*value);
    return true;
}

void PlayerVariables::SetValue(std::string_view name, std::optional<std::string_view> value) {
    if (!TrySetValue(name, value)) return;
    Changed.raise();
    _owner(_tag);
}

void PlayerVariables::FromDto(const std::vector<std::string>& pairs) {
    Fill(_vars, pairs);
}

PlayerFeatures::PlayerFeatures(PlayerPartChanged owner, std::string tag)
    : _owner(std::move(owner)), _tag(std::move(tag)) {}

std::optional<std::string> PlayerFeatures::TryGetValue(std::string_view tag) const {
    const std::string* state = _features.find(tag);
    // An empty state counts as none, which is how callers drop a feature: they store an empty
    // text.
    return state && !state->empty() ? std::optional(*state) : std::nullopt;
}

bool PlayerFeatures::ContainsKey(std::string_view tag) const {
    // Unlike TryGetValue, this also finds a tag whose state is empty.
    return !tag.empty() && _features.contains(tag);
}

bool PlayerFeatures::TrySetState(std::string_view tag, std::string_view state) {
    if (tag.empty()) return false;
    const std::string* current = _features.find(tag);
    if (current && *current == state) return false;
    _features[tag] = std::string(state);
    // True means changed. It raises nothing itself, so a caller can write quietly, as Player2 does
    // while saving.
    return true;
}

void PlayerFeatures::SetValue(std::string_view tag, std::optional<std::string_view> state) {
    // No state becomes an empty one; the tag stays in the map.
    if (!TrySetState(tag, state.value_or(""))) return;
    Changed.raise();
    _owner(_tag);
}

void PlayerFeatures::FromDto(const std::vector<std::string>& pairs) {
    Fill(_features, pairs);
}

PlayerNames::PlayerNames(PlayerPartChanged owner, std::string tag)
    : _owner(std::move(owner)), _tag(std::move(tag)) {}

bool PlayerNames::Contains(std::string_view name) const {
    return std::ranges::any_of(_names,
                               [&](const std::string& own) { return engine::equalsIgnoreCase(own, name); });
}

void PlayerNames::Add(std::string_view name) {
    // Names are compared without regard to case, so the spelling added first stays.
    if (name.empty() || Contains(name)) return;
    _names.emplace_back(name);
    RaiseChanged();
}

bool PlayerNames::Remove(std::string_view name) {
    // erase_if returns how many names went; 0 means nothing to announce.
    if (!std::erase_if(_names, [&](const std::string& own) { return engine::equalsIgnoreCase(own, name); })) {
        return false;
    }
    RaiseChanged();
    return true;
}

void PlayerNames::Clear() {
    if (_names.empty()) return;
    _names.clear();
    RaiseChanged();
}

void PlayerNames::RaiseChanged() {
    Changed.raise();
    _owner(_tag);
}

void PlayerNames::FromDto(const std::vector<std::string>& names) {
    _names.clear();
    for (const std::string& name : names) {
        // Tests against the names taken so far, so repeats in the saved list are dropped in the
        // same way as in Add.
        if (!name.empty() && !Contains(name)) _names.push_back(name);
    }
}

}  // namespace Kestrova
