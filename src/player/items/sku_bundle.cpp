/*
 * Holds amounts of SKUs in an array sorted by SKU and turns them to and from JSON. A countable or
 * timed SKU has one entry whose amount grows and shrinks; a unique SKU may have a run of entries,
 * where the amount tells the instances apart. Find and FindInstance give an index or the
 * complement of the place to insert at, and the changing methods rely on that to keep the order.
 * Small bundles live in _few and larger ones in _more, with _count giving the entries in use.
 */
#include "player/api/sku_bundle.h"

#include <algorithm>

#include "engine/base/error.h"
#include "engine/base/json.h"
#include "engine/base/json_writer.h"
#include "player/api/sku_catalog.h"

namespace Kestrova {
namespace {

// Unlimited and undefined amounts rank above every count.
std::uint64_t Rank(std::int64_t amount) {
    // The markers are negative, so the cast lifts them: -1 becomes 18446744073709551615, above the
    // largest count of 9223372036854775807.
    return static_cast<std::uint64_t>(amount);
}

class SkuBundleKind final : public engine::FieldKind {
public:
    void read(void* field, const engine::Json& data, engine::ReadContext& context) const override {
        if (!data.isObject()) return context.report("expected a bundle such as {\"skus\": [1, 50]}");
        std::vector<std::int64_t> skus;
        // Goes through ToBundle, so the order in the file does not matter and entries that Add
        // refuses are dropped.
        for (const engine::Json& number : data["skus"].elements()) skus.push_back(number.integer());
        *static_cast<SkuBundle*>(field) = ToBundle(skus);
    }
    void write(const void* field, engine::JsonWriter& writer, engine::RecordStyle) const override {
        const SkuBundle& bundle = *static_cast<const SkuBundle*>(field);
        writer.beginObject();
        writer.name("skus");
        if (bundle.IsEmpty()) {
            writer.null();
        } else {
            writer.beginArray();
            for (const std::int64_t number : ToDto(bundle)) writer.integer(number);
            writer.endArray();
        }
        writer.endObject();
    }
    void copy(const void* from, void* to, engine::CopyContext&) const override {
        *static_cast<SkuBundle*>(to) = *static_cast<const SkuBundle*>(from);
    }
};

}  // namespace

const SkuBundle& SkuBundle::Empty() {
    static const SkuBundle empty;
    return empty;
}

SkuItem SkuBundle::First() const {
    if (IsEmpty()) throw engine::Error::invalidOperation("The bundle is empty.");
    return Data()[0];
}

SkuItem SkuBundle::ElementAt(int index) const {
    if (index < 0 || index >= _count) throw engine::Error::outOfRange("index");
    return Data()[index];
}

// Gives the first entry of a run. If the SKU is missing, the complement carries the place for it:
// looking for 7 among 1, 6 and 9 stops at index 2 and gives -3, and ~(-3) is 2 again. Even place 0
// turns negative, as -1.
int SkuBundle::Find(SkuId sku) const {
    const SkuItem* end = Data() + _count;
    const SkuItem* found =
        std::lower_bound(Data(), end, sku, [](SkuItem item, SkuId id) { return item.Sku < id; });
    const int index = static_cast<int>(found - Data());
    return found != end && found->Sku == sku ? index : ~index;
}

// The index must be that of a run's first entry, as Find gives it.
int SkuBundle::EndOfRun(int first) const {
    int end = first;
    while (end < _count && Data()[end].Sku == Data()[first].Sku) ++end;
    return end;
}

int SkuBundle::FindInstance(SkuItem item) const {
    const int first = Find(item.Sku);
    if (first < 0) return first;
    const int end = EndOfRun(first);
    for (int i = first; i < end; ++i) {
        if (Data()[i].Amount == item.Amount) return i;
    }
    // A new instance goes behind its run, which keeps the array sorted.
    return ~end;
}

void SkuBundle::Insert(int index, SkuItem item) {
    // The full fixed array moves to the vector once. Its size then equals _count, so the next line
    // adds the free slot.
    if (_more.empty() && _count == FixedCapacity) _more.assign(_few.begin(), _few.end());
    // After a removal the vector may be longer than _count; such a slot is used again without
    // growing.
    if (!_more.empty() && _count == static_cast<int>(_more.size())) _more.emplace_back();
    // Fetched only now, because both lines above can move the entries elsewhere.
    SkuItem* data = Data();
    std::move_backward(data + index, data + _count, data + _count + 1);
    data[index] = SkuItem(item.Sku, item.Amount);
    ++_count;
}

void SkuBundle::RemoveAt(int index, int count) {
    // Closes the gap but does not shrink the storage; entries from _count on are stale and must
    // not be read.
    SkuItem* data = Data();
    std::move(data + index + count, data + _count, data + index);
    _count -= count;
}

bool SkuBundle::Add(SkuItem item) {
    if (item.IsNull() || item.Amount == 0) return false;
    const bool isUnique = IsUnique(item.Sku);
    // Unique SKUs skip this limit, since their amount is an identity and not a count.
    if (!isUnique && item.Amount < SkuItem::MinAmount) return false;

    const int index = isUnique ? FindInstance(item) : Find(item.Sku);
    if (index < 0) {
        Insert(~index, item);
        return true;
    }
    if (isUnique) return false;

    std::int64_t& held = Data()[index].Amount;
    // Unlimited absorbs any count, in either order.
    if (held == SkuItem::InfiniteAmount || item.IsInfinity()) {
        held = SkuItem::InfiniteAmount;
        return true;
    }
    std::int64_t sum = 0;
    // Throws before held is touched, so the bundle stays as it was.
    if (__builtin_add_overflow(held, item.Amount, &sum)) {
        throw engine::Error(engine::ErrorKind::Overflow, "Arithmetic operation resulted in an overflow.");
    }
    if (sum > 0) {
        held = sum;
    } else {
        RemoveAt(index);  // a sum must not turn into "unlimited" or "undefined"
    }
    return true;
}

bool SkuBundle::Add(const SkuBundle& bundle) {
    bool changed = false;
    // Loops over ToArray() because the bundle may be this very one, whose entries shift while Add
    // works. The |= runs Add for each item, even after the first change.
    for (const SkuItem item : bundle.ToArray()) changed |= Add(item);
    return changed;
}

bool SkuBundle::AddRange(std::span<const SkuItem> skus) {
    bool changed = false;
    for (const SkuItem item : skus) changed |= Add(item);
    return changed;
}

// Takes out the whole run, so a unique SKU loses all its instances.
bool SkuBundle::Remove(SkuId sku) {
    const int first = Find(sku);
    if (first < 0) return false;
    RemoveAt(first, EndOfRun(first) - first);
    return true;
}

bool SkuBundle::Remove(SkuItem item) {
    if (item.Amount == 0) return false;
    const bool isUnique = IsUnique(item.Sku);
    if (!isUnique && item.Amount < SkuItem::MinAmount) return false;
    const int index = isUnique ? FindInstance(item) : Find(item.Sku);
    if (index < 0) return false;

    std::int64_t& held = Data()[index].Amount;
    // With 5 held, removing 6 or an unlimited amount is refused, removing 3 leaves 2, and removing
    // 5 drops the entry.
    if (Rank(item.Amount) > Rank(held)) return false;
    if (item.Amount == held) {
        RemoveAt(index);
    } else if (held > 0) {
        held -= item.Amount;
    }
    return true;
}

bool SkuBundle::SetSkuAmount(SkuId sku, std::int64_t amount) {
    if (sku == SkuId::None) return false;
    if (amount == 0) return Remove(sku);
    if (amount < SkuItem::MinAmount && !IsUnique(sku)) return false;

    const int first = Find(sku);
    if (first < 0) {
        Insert(~first, {sku, amount});
        return true;
    }
    // Setting an amount leaves one entry for the SKU, so a run of three instances shrinks to its
    // first, which then gets the new amount.
    const int count = EndOfRun(first) - first;
    if (count == 1 && Data()[first].Amount == amount) return false;
    if (count > 1) RemoveAt(first + 1, count - 1);
    Data()[first].Amount = amount;
    return true;
}

bool SkuBundle::Contains(SkuItem item) const {
    if (item.Amount == 0) return false;
    if (IsUnique(item.Sku)) return FindInstance(item) >= 0;
    const int index = Find(item.Sku);
    // By rank, unlimited stock covers every count, while no count covers an unlimited request.
    return index >= 0 && Rank(Data()[index].Amount) >= Rank(item.Amount);
}

std::int64_t SkuBundle::GetSkuAmount(SkuId sku) const {
    const int index = Find(sku);
    return index < 0 ? 0 : Data()[index].Amount;
}

SkuBundle SkuBundle::Filtered() const {
    SkuBundle result = *this;
    // Walks this bundle while the filters change the copy, so a filter cannot disturb the loop.
    for (const SkuItem item : *this) SkuCatalog::ApplyTransform(item.Sku, result);
    return result;
}

bool SkuBundle::operator==(const SkuBundle& other) const {
    return std::equal(Data(), Data() + _count, other.Data(), other.Data() + other._count);
}

std::string SkuBundle::ToString() const {
    std::string text = "{";
    for (const SkuItem item : *this) {
        if (text.size() > 1) text += ", ";
        const SkuCatalogItem* known = SkuCatalog::TryGetItem(item.Sku);
        // A SKU without a catalog row still prints, by number and with its raw amount.
        if (!known) {
            text += "SKU_" + std::to_string(static_cast<int>(item.Sku)) + "=" + std::to_string(item.Amount);
        } else if (item.IsUndefined() || item.IsInfinity()) {
            text += known->Name() + (item.IsInfinity() ? "=∞" : "=?");
        } else {
            text +=
                known->Name() + "=" + std::to_string(item.Amount) + (known->Is(SkuFlags::Timer) ? "m" : "");
        }
    }
    return text + "}";
}

std::vector<std::int64_t> ToDto(const SkuBundle& bundle) {
    std::vector<std::int64_t> skus;
    for (const SkuItem item : bundle) {
        skus.push_back(static_cast<std::int64_t>(item.Sku));
        skus.push_back(item.Amount);
    }
    return skus;
}

SkuBundle ToBundle(std::span<const std::int64_t> skus) {
    SkuBundle bundle;
    // Reads pairs of SKU and amount. A last number without a partner is ignored, and so is a pair
    // whose SKU does not fit in 16 bits: 1, 50, 70000, 2, 7 gives just 50 of SKU 1.
    for (std::size_t i = 0; i + 1 < skus.size(); i += 2) {
        if (skus[i] >= 1 && skus[i] <= UINT16_MAX) bundle.Add(static_cast<SkuId>(skus[i]), skus[i + 1]);
    }
    return bundle;
}

const engine::FieldKind& fieldKind(engine::FieldType<SkuBundle>) {
    static const SkuBundleKind kind;
    return kind;
}

}  // namespace Kestrova
