#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/type_info.h"
#include "player/api/sku_catalog.h"
#include "player/api/skus.h"

namespace Kestrova {

// A set of items with their amounts, sorted by item number: every reward, price, purchase and inventory is one.
// Adding sums up; the amount -1 (unlimited) absorbs everything. A unique item may stand in it several times, with
// different amounts. It's a value, and a bundle that nobody may change is a const one. Up to 16 entries need no
// memory of their own.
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
        SkuItem operator*() const { return _bundle->At(_position); }
        Iterator& operator++() { return ++_position, *this; }
        Iterator operator++(int) { return {_bundle, _position++}; }
        // Equal at the end, wherever that is by now.
        bool operator==(std::default_sentinel_t) const { return _position >= _bundle->Count(); }
        bool operator==(const Iterator& other) const { return _position == other._position; }

    private:
        const SkuBundle* _bundle = nullptr;
        int _position = 0;
    };

    SkuBundle();
    SkuBundle(SkuItem item);
    SkuBundle(std::initializer_list<SkuItem> items);
    explicit SkuBundle(std::span<const SkuItem> items);
    SkuBundle(const SkuBundle& other) = default;
    SkuBundle& operator=(const SkuBundle& other) = default;

    static const SkuBundle& Empty();
    static bool IsNullOrEmpty(const SkuBundle* bundle) { return !bundle || bundle->IsEmpty(); }

    const SkuCatalog* Catalog() const { return _skuCatalog; }
    int Count() const { return _skusCount; }
    bool IsEmpty() const { return _skusCount == 0; }
    Iterator begin() const { return {this, 0}; }
    std::default_sentinel_t end() const { return {}; }

    SkuItem First() const;
    SkuItem FirstOrDefault() const { return ElementAtOrDefault(0); }
    SkuItem ElementAt(int index) const;
    SkuItem ElementAtOrDefault(int index) const;
    SkuItem operator[](int index) const { return ElementAt(index); }
    std::vector<SkuItem> ToArray() const;

    // These answer whether the bundle changed. Item none, amount 0, and amounts below -2 of items that aren't unique
    // change nothing; a sum that leaves the range is an overflow error and changes nothing either.
    bool Add(SkuItem item);
    bool Add(SkuId sku, std::int64_t amount) { return Add(SkuItem(sku, amount)); }
    bool Add(const SkuBundle& bundle);
    bool AddRange(std::span<const SkuItem> skus);
    bool AddRange(const class SkuStorage& storage);
    // All entries of the item.
    bool Remove(SkuId sku);
    // So much of the item; nothing when the bundle holds less.
    bool Remove(SkuItem item);
    // Amount 0 removes the item.
    bool SetSkuAmount(SkuId sku, std::int64_t amount);
    void Clear() { _skusCount = 0; }

    bool Contains(SkuId sku) const { return Find(sku) >= 0; }
    // At least so much of the item.
    bool Contains(SkuItem item) const;
    std::optional<SkuItem> TryGetSkuItem(SkuId sku) const;
    SkuItem GetSkuItem(SkuId sku) const { return {sku, GetSkuAmount(sku)}; }
    std::int64_t GetSkuAmount(SkuId sku) const;

    // A copy in which the catalog's filters have replaced the event items.
    SkuBundle Filtered() const;
    void Filter(SkuBundle& result) const;

    bool operator==(const SkuBundle& other) const;
    std::size_t GetHashCode() const;
    // "{Coins=5, NoAds=60m}"
    std::string ToString() const;

private:
    static constexpr int FixedCapacity = 16;

    SkuItem* Data() { return _skusArray.empty() ? _skus.data() : _skusArray.data(); }
    const SkuItem* Data() const { return _skusArray.empty() ? _skus.data() : _skusArray.data(); }
    SkuItem At(int index) const { return Data()[index]; }
    bool IsUnique(SkuId sku) const;
    // The entry's position, or the complement of where it would stand.
    int Find(SkuId sku) const;
    int FindInstance(SkuItem item) const;
    void Insert(int index, SkuItem item);
    void RemoveAt(int index, int count = 1);
    std::pair<int, int> RunAt(int index) const;  // the entries of one item: first, behind the last

    const SkuCatalog* _skuCatalog;
    int _skusCount = 0;
    std::array<SkuItem, FixedCapacity> _skus;
    std::vector<SkuItem> _skusArray;  // holds all entries once there were more than 16
};

// The form in which bundles are stored and exchanged: item number and amount in turn.
struct SkuBundleDto {
    ENGINE_RECORD(SkuBundleDto)
    std::optional<std::vector<std::int64_t>> skus;
};
SkuBundleDto ToDto(const SkuBundle& bundle);
SkuBundle ToBundle(const SkuBundleDto& dto);

// A live source of items, whose amounts depend on the time.
class ISkuStorageItem {
public:
    virtual ~ISkuStorageItem() = default;
    virtual int GetCount(engine::DateTime time) const = 0;
    virtual void CopyTo(std::vector<SkuItem>& items, engine::DateTime time) const = 0;
};

class SkuStorage {
public:
    explicit SkuStorage(const SkuCatalog* catalog) : _skuCatalog(catalog) {}
    void Add(std::shared_ptr<const ISkuStorageItem> item) { _skus.push_back(std::move(item)); }
    const SkuCatalog* Catalog() const { return _skuCatalog; }
    int Count() const;
    std::vector<SkuItem> Items() const;

private:
    const SkuCatalog* _skuCatalog;
    std::vector<std::shared_ptr<const ISkuStorageItem>> _skus;
};

}  // namespace Kestrova
