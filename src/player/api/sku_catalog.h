#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "player/api/skus.h"

namespace Kestrova {

class SkuBundle;

// Replaces event items in a bundle by something concrete, or takes them out. Set by the feature that knows the item.
class ISkuFilter {
public:
    virtual ~ISkuFilter() = default;
    virtual void Apply(SkuBundle& bundle) = 0;
};

struct SkuCatalogItem {
    SkuId Id;
    SkuFlags Flags;
    std::string_view NameAlt;  // the name that older configuration uses; empty when it has none

    std::string Name() const { return engine::enumName(Id); }
    bool Is(SkuFlags flag) const { return HasFlag(Flags, flag); }
    bool IsSerializable() const { return !Is(SkuFlags::BundleOnly); }
    std::string ToString() const;
};

// What kind of item each number is. There is one catalog, and it never changes; only the filters come and go with the
// features of a session. Those belong to the main thread.
class SkuCatalog {
public:
    // None for numbers that aren't items.
    static const SkuCatalogItem* TryGetItem(SkuId sku);
    // In the order of their numbers.
    static std::span<const SkuCatalogItem> Items();

    // None takes the filter away.
    static void SetFilter(SkuId sku, std::shared_ptr<ISkuFilter> filter);
    // Runs the item's filter, if it has one, on the bundle.
    static void ApplyTransform(SkuId sku, SkuBundle& bundle);
};

}  // namespace Kestrova
