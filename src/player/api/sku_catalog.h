#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "player/api/skus.h"

namespace Kestrova {

class SkuBundle;

// Replaces event items in a bundle by something concrete, or takes them out. Set by the feature that knows the item.
class ISkuFilter {
public:
    virtual ~ISkuFilter() = default;
    virtual void Apply(SkuBundle& bundle) = 0;
};

class SkuCatalogItem {
public:
    SkuCatalogItem(SkuId id, std::string name, std::string nameAlt, SkuFlags flags);

    SkuId Id() const { return _skuId; }
    const std::string& Name() const { return _skuName; }
    const std::string& NameAlt() const { return _skuNameAlt; }  // empty when it has none
    SkuFlags Flags() const { return _skuFlags; }
    bool IsCountable() const { return HasFlag(_skuFlags, SkuFlags::Countable); }
    bool IsTimer() const { return HasFlag(_skuFlags, SkuFlags::Timer); }
    bool IsUnique() const { return HasFlag(_skuFlags, SkuFlags::Unique); }
    bool IsBooster() const { return HasFlag(_skuFlags, SkuFlags::Booster); }
    bool IsPreGameBooster() const { return HasFlag(_skuFlags, SkuFlags::PreGameBooster); }
    bool IsSerializable() const { return !HasFlag(_skuFlags, SkuFlags::BundleOnly); }
    std::string ToString() const;

    std::shared_ptr<ISkuFilter> Filter;

private:
    SkuId _skuId;
    std::string _skuName, _skuNameAlt;
    SkuFlags _skuFlags;
};

// Tells what kind of item each number is. The default catalog is set once in a session, before the first bundle is
// made: a bundle keeps the catalog that it was born with, and without one it takes every item for a plain amount.
class SkuCatalog {
public:
    // The catalog of the game's items; made the default when asked, which works once.
    static std::shared_ptr<SkuCatalog> CreateCatalog(bool makeDefault);
    static SkuCatalog* Default();

    const SkuCatalogItem* TryGetItem(SkuId sku) const;
    // In the order of their numbers.
    const SkuCatalogItem& GetItemByIndex(int index) const;
    int Count() const { return static_cast<int>(_items.size()); }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }

    void SetFilter(SkuId sku, std::shared_ptr<ISkuFilter> filter);
    // Runs the item's filter, if it has one, on the bundle.
    void ApplyTransform(SkuId sku, SkuBundle& bundle) const;

private:
    friend class SkuCatalogBuilder;
    explicit SkuCatalog(std::vector<SkuCatalogItem> items);

    std::vector<SkuCatalogItem> _items;  // sorted by number
};

class SkuCatalogBuilder {
public:
    SkuCatalogBuilder& Add(SkuId sku, std::string name, SkuFlags flags) {
        return Add(sku, std::move(name), {}, flags);
    }
    SkuCatalogBuilder& Add(SkuId sku, std::string name, std::string nameAlt, SkuFlags flags);
    SkuCatalogBuilder& MakeDefault();
    // Ends the builder's use.
    std::shared_ptr<SkuCatalog> Build();
    int Count() const { return static_cast<int>(_items.size()); }

private:
    void ThrowIfReadOnly() const;

    std::vector<SkuCatalogItem> _items;
    bool _makeDefault = false, _readOnly = false;
};

}  // namespace Kestrova
