#pragma once

#include <bit>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/text.h"

namespace engine {

// How names are compared. Neither knows a language.
struct ExactNames {
    static bool equal(std::string_view a, std::string_view b) { return a == b; }
    static std::size_t hash(std::string_view name) { return std::hash<std::string_view>()(name); }
};
struct NamesIgnoringCase {
    static bool equal(std::string_view a, std::string_view b) { return equalsIgnoreCase(a, b); }
    static std::size_t hash(std::string_view name) { return hashIgnoreCase(name); }
};

// A map from names to values that keeps the order in which names were added: for what is shown or saved. A name is found
// at once, however many there are; removing one takes time in proportion to them. Names don't change while they are in
// the map.
template <class Value, class Names = ExactNames>
class OrderedMap {
public:
    using Item = std::pair<std::string, Value>;

    Value* find(std::string_view name) {
        const std::size_t at = locate(name);
        return at == none ? nullptr : &items_[at].second;
    }
    const Value* find(std::string_view name) const { return const_cast<OrderedMap*>(this)->find(name); }
    bool contains(std::string_view name) const { return locate(name) != none; }
    // Made when missing.
    Value& operator[](std::string_view name) {
        if (Value* value = find(name)) return *value;
        return append(name, Value());
    }
    // False when the name is taken.
    bool add(std::string_view name, Value value) {
        if (contains(name)) return false;
        append(name, std::move(value));
        return true;
    }
    bool remove(std::string_view name) {
        const std::size_t at = locate(name);
        if (at == none) return false;
        items_.erase(items_.begin() + static_cast<std::ptrdiff_t>(at));
        buildIndex();
        return true;
    }
    void clear() {
        items_.clear();
        index_.clear();
    }

    std::size_t size() const { return items_.size(); }
    bool empty() const { return items_.empty(); }
    auto begin() { return items_.begin(); }
    auto end() { return items_.end(); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

private:
    static constexpr std::size_t none = SIZE_MAX;
    // So few are faster compared one by one.
    static constexpr std::size_t fewItems = 8;

    std::size_t locate(std::string_view name) const {
        if (index_.empty()) {
            for (std::size_t i = 0; i < items_.size(); ++i) {
                if (Names::equal(items_[i].first, name)) return i;
            }
            return none;
        }
        for (std::size_t place = Names::hash(name);; ++place) {
            const std::uint32_t number = index_[place & (index_.size() - 1)];
            if (number == 0) return none;
            if (Names::equal(items_[number - 1].first, name)) return number - 1;
        }
    }
    Value& append(std::string_view name, Value value) {
        Value& added = items_.emplace_back(std::string(name), std::move(value)).second;
        if (items_.size() * 2 > index_.size()) {
            buildIndex();
        } else {
            enter(items_.size() - 1);
        }
        return added;
    }
    void buildIndex() {
        index_.clear();
        if (items_.size() <= fewItems) return;
        index_.resize(std::bit_ceil(items_.size() * 4));
        for (std::size_t i = 0; i < items_.size(); ++i) enter(i);
    }
    void enter(std::size_t item) {
        std::size_t place = Names::hash(items_[item].first);
        while (index_[place & (index_.size() - 1)] != 0) ++place;
        index_[place & (index_.size() - 1)] = static_cast<std::uint32_t>(item + 1);
    }

    std::vector<Item> items_;
    // Numbers of items, from 1, at the places that their names' hashes give or right behind; 0: free.
    std::vector<std::uint32_t> index_;
};

template <class Value>
using OrderedMapIgnoringCase = OrderedMap<Value, NamesIgnoringCase>;

}  // namespace engine
