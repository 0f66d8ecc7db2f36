#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/text.h"

namespace Kestrova::Configuration {

// Texts by name, letter case ignored, in the order in which they came. Built once, then only read.
class ConfigurationMap {
public:
    using Item = std::pair<std::string, std::string>;

    // False when the name is there already.
    bool Add(std::string name, std::string value) {
        if (!_places.emplace(engine::toUpperInvariant(name), _items.size()).second) return false;
        _items.emplace_back(std::move(name), std::move(value));
        return true;
    }
    const std::string* Find(std::string_view name) const {
        const auto found = _places.find(engine::toUpperInvariant(name));
        return found == _places.end() ? nullptr : &_items[found->second].second;
    }
    const std::vector<Item>& Items() const { return _items; }

private:
    std::vector<Item> _items;
    std::unordered_map<std::string, std::size_t> _places;
};

}  // namespace Kestrova::Configuration
