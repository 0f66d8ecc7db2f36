#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/text.h"

namespace engine {

// How names are compared. Neither knows a language.
struct ExactNames {
    static bool equal(std::string_view a, std::string_view b) { return a == b; }
};
struct NamesIgnoringCase {
    static bool equal(std::string_view a, std::string_view b) { return equalsIgnoreCase(a, b); }
};

// A map from names to values that keeps the order in which names were added: for what is shown or saved. Meant for some
// hundred names at most.
template <class Value, class Names = ExactNames>
class OrderedMap {
public:
    using Item = std::pair<std::string, Value>;

    Value* find(std::string_view name) {
        const auto found = locate(name);
        return found == items_.end() ? nullptr : &found->second;
    }
    const Value* find(std::string_view name) const { return const_cast<OrderedMap*>(this)->find(name); }
    bool contains(std::string_view name) const { return find(name) != nullptr; }
    // Made when missing.
    Value& operator[](std::string_view name) {
        if (Value* value = find(name)) return *value;
        return items_.emplace_back(std::string(name), Value()).second;
    }
    // False when the name is taken.
    bool add(std::string_view name, Value value) {
        if (contains(name)) return false;
        items_.emplace_back(std::string(name), std::move(value));
        return true;
    }
    bool remove(std::string_view name) {
        const auto found = locate(name);
        if (found == items_.end()) return false;
        items_.erase(found);
        return true;
    }
    void clear() { items_.clear(); }

    std::size_t size() const { return items_.size(); }
    bool empty() const { return items_.empty(); }
    auto begin() { return items_.begin(); }
    auto end() { return items_.end(); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

private:
    auto locate(std::string_view name) {
        return std::find_if(items_.begin(), items_.end(),
                            [&](const Item& item) { return Names::equal(item.first, name); });
    }

    std::vector<Item> items_;
};

}  // namespace engine
