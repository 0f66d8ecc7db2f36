#pragma once

#include <algorithm>
#include <memory>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/error.h"

namespace Kestrova::Collections {

// Owns objects that carry an `Id()` of their own, and walks them in their own order (`<`). It sorts when somebody looks,
// once for all changes since.
template <class TValue>
class SortedObjectCollection {
public:
    using Key = std::remove_cvref_t<decltype(std::declval<const TValue&>().Id())>;

    // False when the id is taken.
    bool TryAdd(std::unique_ptr<TValue> item) {
        if (!item) throw engine::Error::argumentNull("item");
        const Key id = item->Id();
        if (!_items.try_emplace(id, std::move(item)).second) return false;
        _isSorted = false;
        return true;
    }
    bool Remove(const Key& id) {
        if (_items.erase(id) == 0) return false;
        _isSorted = false;
        return true;
    }
    void Clear() {
        _items.clear();
        _sorted.clear();
    }
    TValue* Find(const Key& id) const {
        const auto found = _items.find(id);
        return found == _items.end() ? nullptr : found->second.get();
    }

    std::size_t Count() const { return _items.size(); }
    // In order. Valid until something is added or removed.
    const std::vector<TValue*>& Items() const {
        if (!std::exchange(_isSorted, true)) {
            _sorted.clear();
            for (const auto& [id, item] : _items) _sorted.push_back(item.get());
            std::ranges::sort(_sorted, [](const TValue* a, const TValue* b) { return *a < *b; });
        }
        return _sorted;
    }
    auto begin() const { return Items().begin(); }
    auto end() const { return Items().end(); }

private:
    std::unordered_map<Key, std::unique_ptr<TValue>> _items;
    mutable std::vector<TValue*> _sorted;
    mutable bool _isSorted = true;
};

}  // namespace Kestrova::Collections
