#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/field_kind.h"
#include "player/api/skus.h"

namespace Kestrova {

// A set of items with their amounts, sorted by item number: every reward, price, purchase and inventory is one.
// Adding sums up; the amount -1 (unlimited) absorbs everything. A unique item may stand in it several times, with
// different amounts. It's a value; a bundle that nobody may change is a const one. Up to 16 entries need no memory of
// their own.
class SkuBundle {
public:
    // Walks by position over the entries as they are at each step, so the bundle may change meanwhile.
    class Iterator {
    public:
        using iterator_category = std::input_iterator_tag;
        using value_type = SkuItem;
        using difference_type = std::ptrdiff_t;
        using pointer = const SkuItem*;
        using reference = SkuItem;

        Iterator() = default;
        Iterator(const SkuBundle* bundle, int position) : _bundle(bundle), _position(position) {}
        SkuItem operator*() const { return _bundle->Data()[_position]; }
        Iterator& operator++() { return ++_position, *this; }
        Iterator operator++(int) { return {_bundle, _position++}; }
        bool operator==(const Iterator& other) const { return _position == other._position; }
        bool operator==(std::default_sentinel_t) const { return _position >= _bundle->Count(); }

    private:
        const SkuBundle* _bundle = nullptr;
        int _position = 0;
    };

    SkuBundle() = default;
    SkuBundle(SkuItem item) { Add(item); }
    SkuBundle(std::initializer_list<SkuItem> items) { AddRange({items.begin(), items.size()}); }

    static const SkuBundle& Empty();

    int Count() const { return _count; }
    bool IsEmpty() const { return _count == 0; }
    Iterator begin() const { return {this, 0}; }
    std::default_sentinel_t end() const { return {}; }
    SkuItem First() const;
    SkuItem ElementAt(int index) const;
    // The item none when there is no such entry.
    SkuItem FirstOrDefault() const { return ElementAtOrDefault(0); }
    SkuItem ElementAtOrDefault(int index) const {
        return index >= 0 && index < _count ? Data()[index] : SkuItem();
    }
    std::vector<SkuItem> ToArray() const { return {Data(), Data() + _count}; }

    // These answer whether the bundle changed. Item none, amount 0, and amounts below -2 of items that aren't unique
    // change nothing. A sum that leaves the range is an overflow error and changes nothing either; one that falls to 0
    // or below takes the entry out.
    bool Add(SkuItem item);
    bool Add(SkuId sku, std::int64_t amount) { return Add(SkuItem(sku, amount)); }
    bool Add(const SkuBundle& bundle);
    bool AddRange(std::span<const SkuItem> skus);
    // All entries of the item.
    bool Remove(SkuId sku);
    // So much of the item; nothing when the bundle holds less.
    bool Remove(SkuItem item);
    // Amount 0 removes the item.
    bool SetSkuAmount(SkuId sku, std::int64_t amount);
    void Clear() { _count = 0; }

    bool Contains(SkuId sku) const { return Find(sku) >= 0; }
    // At least so much of the item.
    bool Contains(SkuItem item) const;
    std::int64_t GetSkuAmount(SkuId sku) const;
    SkuItem GetSkuItem(SkuId sku) const { return {sku, GetSkuAmount(sku)}; }

    // A copy in which the catalog's filters have replaced the event items.
    SkuBundle Filtered() const;

    bool operator==(const SkuBundle& other) const;
    // "{Coins=5, NoAds=60m}"
    std::string ToString() const;

private:
    static constexpr int FixedCapacity = 16;

    SkuItem* Data() { return _more.empty() ? _few.data() : _more.data(); }
    const SkuItem* Data() const { return _more.empty() ? _few.data() : _more.data(); }
    // The first entry of the item, or the complement of the place where it would stand.
    int Find(SkuId sku) const;
    // The place behind the last entry of the item that stands at `first`.
    int EndOfRun(int first) const;
    // The entry of this very amount, or the complement of the place for a new one.
    int FindInstance(SkuItem item) const;
    void Insert(int index, SkuItem item);
    void RemoveAt(int index, int count = 1);

    int _count = 0;
    std::array<SkuItem, FixedCapacity> _few;
    std::vector<SkuItem> _more;  // holds all entries once there were more than that
};

// Bundles are stored and exchanged as {"skus": [number, amount, ...]}, with null for an empty one. These give the array.
std::vector<std::int64_t> ToDto(const SkuBundle& bundle);
// Numbers outside of 1 to 65535 are left out; an item that stands there twice is summed up.
SkuBundle ToBundle(std::span<const std::int64_t> skus);

// Makes bundles fields of records.
const engine::FieldKind& fieldKind(engine::FieldType<SkuBundle>);

}  // namespace Kestrova
