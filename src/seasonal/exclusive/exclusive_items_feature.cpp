/*
 * Gives out exclusive items and remembers which ones the player has. Collections are built from
 * the configuration, while the owned ids come from the saved state; an item counts as bought as
 * soon as its id is among them. A reward first passes the filter, which turns placeholders into
 * ids. When it is awarded, the subscription adds the id, saves, pays for a set or collection that
 * has become full, and tells the screens through placements. Items and sets point into their
 * collection, so a collection stays at its address until the next initialization.
 */
#include "seasonal/exclusive/exclusive_items_feature.h"

#include <algorithm>

#include "core/api/logging.h"
#include "core/api/utilities.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "player/api/payout.h"
#include "player/api/player2.h"
#include "player/api/sku_catalog.h"

namespace Kestrova::Tillwick {

using DateTimeUtility::FromUnixTimestamp;
using engine::DateTime;

ENGINE_DESCRIBE(ExclusiveItemDto) {
    FIELD(id);
    FIELD(n);
    FIELD(img);
    FIELD(a);
    FIELD(stc);
}
ENGINE_DESCRIBE(ExclusiveItemSetRewardDto) {
    FIELD(sic);
    FIELD(r);
}
ENGINE_DESCRIBE(ExclusiveItemCollectionDto) {
    FIELD(edp);
    FIELD(ids);
    FIELD(ce);
    FIELD(cs);
    FIELD(tat);
    FIELD(tas);
    FIELD(tds);
    FIELD(r);
    FIELD(sr);
    FIELD(items);
    FIELD(inapp);
}
ENGINE_DESCRIBE(ExclusiveItemConfig) {
    FIELD(c);
    MARK("tag", "exclusiveItems");
}
ENGINE_DESCRIBE(ExclusiveItemsFeatureState) {
    FIELD(ei);
}

namespace {

// Progress isn't stored: the count asks the feature about each item, so it is right as soon as an
// id has been added.
int CountBought(std::span<const ExclusiveItem> items) {
    return static_cast<int>(std::ranges::count_if(items, &ExclusiveItem::IsBought));
}

}  // namespace

bool ExclusiveItem::IsBought() const {
    return _collection->_feature.IsExclusiveItemAvailable(Id());
}

int ExclusiveItemsSet::ProgressInt() const {
    return CountBought(Items);
}

// Collections

ExclusiveItemCollection::ExclusiveItemCollection(const ExclusiveItemsFeature& feature,
                                                 const ExclusiveItemCollectionDto& config)
    : _feature(feature), _config(config) {
    // The sets below keep spans into this vector, so it must not grow once they are made.
    _items.reserve(config.items.size());
    for (const ExclusiveItemDto& item : config.items) _items.emplace_back(*this, item);
    std::span<const ExclusiveItem> rest = _items;
    // Sets take their items from the front. With 6 items and sizes 3 and 2, set 0 gets the first
    // three and set 1 the next two; the last item has no set, but still counts for the collection.
    // A negative size is taken as 0, and such an empty set is complete from the start.
    for (const ExclusiveItemSetRewardDto& set : config.sr) {
        const auto count = static_cast<std::size_t>(std::max(0, set.sic));
        if (count > rest.size())
            throw FeatureInitializeException("The sets of the collection " + config.n +
                                             " have more items than it has.");
        _sets.push_back({static_cast<int>(_sets.size()), rest.first(count), set.r});
        rest = rest.subspan(count);
    }
}

const ExclusiveItemsSet* ExclusiveItemCollection::TryGetSetByIndex(int index) const {
    const auto set = std::ranges::find(_sets, index, &ExclusiveItemsSet::Index);
    return set == _sets.end() ? nullptr : &*set;
}

// Compares ids, not addresses. Null for an item that is left over after the last set.
const ExclusiveItemsSet* ExclusiveItemCollection::TryGetSetOf(const ExclusiveItem& item) const {
    const auto set = std::ranges::find_if(_sets, [&](const ExclusiveItemsSet& each) {
        return std::ranges::any_of(each.Items,
                                   [&](const ExclusiveItem& other) { return other.Id() == item.Id(); });
    });
    return set == _sets.end() ? nullptr : &*set;
}

// The start belongs to the running time, the end doesn't. One matching segment is enough here,
// whereas the camera asks for all of its own.
bool ExclusiveItemCollection::IsActive() const {
    const DateTime now = engine::utcNow();
    return FromUnixTimestamp(_config.st, DateTime::min()) <= now &&
           now < FromUnixTimestamp(_config.et, DateTime::max()) && _feature.IsValidSegment(_config.s);
}

// A limit apart from the end: after it, a collection can still be active and show what the player
// has, but it is no longer open.
bool ExclusiveItemCollection::CanPurchase() const {
    return FromUnixTimestamp(_config.edp, DateTime::max()) >= engine::utcNow();
}

bool ExclusiveItemCollection::IsCameraRollEnabledInSegment() const {
    return _config.ce && _feature.IsValidSegmentAnd(_config.cs);
}

int ExclusiveItemCollection::ProgressInt() const {
    return CountBought(_items);
}

engine::TimeSpan ExclusiveItemCollection::TimeLeft() const {
    return std::max(engine::TimeSpan(), FromUnixTimestamp(_config.et, DateTime::max()) - engine::utcNow());
}

bool ExclusiveItemCollection::Update() {
    return std::exchange(_active, IsActive()) != _active;
}

// What rewards hold

struct ExclusiveItemsFeature::Filter final : ISkuFilter {
    explicit Filter(const ExclusiveItemsFeature& feature) : _feature(feature) {}
    void Apply(SkuBundle& bundle) override { _feature.Concretize(bundle); }
    const ExclusiveItemsFeature& _feature;
};

// For an exclusive item, the amount in a reward is the item's id or a placeholder, not a number of
// pieces.
ExclusiveItemsFeature::ExclusiveItemsFeature(FeatureContext& context, PlacementCollection& placements)
    : AbstractFeature(context, ProductFeatureAttribute("ExclusiveItemsFeature"), 5),
      _placements(placements),
      _awarded(Inventory().ItemAwarded.subscribe([this](const SkuItemAwardedEventArgs& item) {
          if (item.Sku != SkuId::ExclusiveItem) return;
          // Not every reward has gone through the filter.
          const auto id = IsAnyItem(item.SkuAmount)
                              ? NextItem({})
                              : std::optional(static_cast<std::int32_t>(item.SkuAmount));
          // Without an id, no open collection has anything left, and nothing is given.
          if (id) AddAvailableExclusiveItem(*id, item.Funnel);
      })) {
    SkuCatalog::SetFilter(SkuId::ExclusiveItem, std::make_shared<Filter>(*this));
}

ExclusiveItemsFeature::~ExclusiveItemsFeature() {
    // The filter refers to this feature, so the catalogue must let go of it first.
    SkuCatalog::SetFilter(SkuId::ExclusiveItem, nullptr);
}

// Takes all exclusive items out and puts back those that can still be given. If the player has
// item 7 and the order is 7, 8, 9, a reward of item 8 followed by a placeholder becomes 8 and 9,
// because the search also skips what the bundle holds already.
void ExclusiveItemsFeature::Concretize(SkuBundle& bundle) const {
    std::vector<SkuItem> asked;
    for (const SkuItem item : bundle) {
        if (item.Sku == SkuId::ExclusiveItem) asked.push_back(item);
    }
    bundle.Remove(SkuId::ExclusiveItem);
    const bool isAnyOpen =
        IsInitializedAndEnabled() &&
        std::ranges::any_of(_collections, [](const auto& collection) { return collection->IsOpen(); });
    for (const SkuItem item : asked) {
        if (!isAnyOpen) break;
        if (IsAnyItem(item.Amount)) {
            if (const auto next = NextItem(bundle)) bundle.Add(SkuId::ExclusiveItem, *next);
        } else if (!IsExclusiveItemAvailable(static_cast<std::int32_t>(item.Amount))) {
            bundle.Add(item);
        }
    }
    constexpr int coinsInstead = 300;
    // Coins come only when nothing else is left: an owned item alone becomes 300 coins, but next
    // to other goods it just drops out.
    if (bundle.IsEmpty()) bundle.Add(SkuId::Coins, coinsInstead);
}

// Collections are tried in the order of the configuration; a later one has its turn when the open
// ones before it have no id left in their sequence.
std::optional<std::int32_t> ExclusiveItemsFeature::NextItem(const SkuBundle& taken) const {
    for (const auto& collection : _collections) {
        if (!collection->IsOpen()) continue;
        for (const std::int32_t id : collection->ItemsDistributionSequence()) {
            if (!IsExclusiveItemAvailable(id) && !taken.Contains({SkuId::ExclusiveItem, id})) return id;
        }
    }
    return std::nullopt;
}

bool ExclusiveItemsFeature::AddAvailableExclusiveItem(std::int32_t id, const Tracking::FunnelPtr& funnel) {
    // The id goes in first, since the progress checks below read the same ids, and a second award
    // of it must end here without paying.
    if (!_availableExclusiveItems.insert(id).second) return false;
    SaveFeatureState();
    ExclusiveItem* item = TryGetExclusiveItem(id);
    // Set before the placement, whose listeners look for locked items.
    if (item) item->Locked = true;
    _placements.Invoke("ExclusiveItemReceived", PlacementArgs(id, funnel));
    // An id that belongs to no present collection is kept and announced, but there is nothing to
    // complete with it.
    if (!item) return true;
    const ExclusiveItemCollection& collection = item->Collection();
    const ExclusiveItemsSet* set = collection.TryGetSetOf(*item);
    // With 2 of 3 owned, the third item makes 3 of 3 and pays. If it fills the collection too,
    // that reward follows the set's.
    if (set && set->IsCompleted()) {
        PayOnce(set->Reward, funnel);
        _placements.Invoke("ExclusiveSetCompleted",
                           PlacementArgs(ExclusiveSetCompletedArgs{collection.Id(), set->Index}, funnel));
    }
    if (collection.IsCompleted()) {
        PayOnce(collection.Reward(), funnel);
        _placements.Invoke("ExclusiveCollectionCompleted", PlacementArgs(collection.Id(), funnel));
    }
    return true;
}

// An item is added once, so its set and its collection become full once.
void ExclusiveItemsFeature::PayOnce(const SkuBundle& reward, const Tracking::FunnelPtr& funnel) {
    // A failure is only logged: the player keeps the item, and the caller still announces what is
    // full.
    if (Pay(Inventory(), reward, {Tag(), Tag(), funnel}) == Payout::Failed)
        Logging::Error(Logger(), "[" + Tag() + "] A reward couldn't be booked: " + reward.ToString());
}

// What there is

ExclusiveItemCollection* ExclusiveItemsFeature::TryGetExclusiveItemCollection(std::int32_t id) const {
    const auto found =
        std::ranges::find(_collections, id, [](const auto& collection) { return collection->Id(); });
    return found == _collections.end() ? nullptr : found->get();
}

ExclusiveItemCollection* ExclusiveItemsFeature::GetExclusiveCollection(const std::string& name) const {
    const auto found =
        std::ranges::find(_collections, name, [](const auto& collection) { return collection->Name(); });
    return found == _collections.end() ? nullptr : found->get();
}

ExclusiveItem* ExclusiveItemsFeature::TryGetExclusiveItem(std::int32_t id) const {
    // The first collection wins when two have the same id. The item can be changed through the
    // pointer, which is how it gets locked.
    for (const auto& collection : _collections) {
        const auto item = std::ranges::find(collection->Items(), id, &ExclusiveItem::Id);
        if (item != collection->Items().end()) return &*item;
    }
    return nullptr;
}

const ExclusiveItemCollection* ExclusiveItemsFeature::GetExclusiveItemForCameraRollSegmented() const {
    const auto found = std::ranges::find_if(_collections, [](const auto& collection) {
        return collection->IsActive() && collection->IsCameraRollEnabledInSegment();
    });
    return found == _collections.end() ? nullptr : found->get();
}

std::vector<std::string> ExclusiveItemsFeature::GetValidExclusiveItems() const {
    std::vector<std::string> names;
    if (!IsInitializedAndEnabled()) return names;
    for (const auto& collection : _collections) {
        // When the time to get items is over, only players who have something of the collection
        // still see it.
        if (collection->IsActive() && (collection->IsAnyItemBought() || collection->CanPurchase()))
            names.push_back(collection->Name());
    }
    return names;
}

bool ExclusiveItemsFeature::IsValidSegment(const std::vector<std::int32_t>& segments) const {
    return Context().SegmentQueryable.Query()->ContainsAny(segments);
}

bool ExclusiveItemsFeature::IsValidSegmentAnd(const std::vector<std::int32_t>& segments) const {
    return Context().SegmentQueryable.Query()->ContainsAll(segments);
}

// Life

engine::Task<void> ExclusiveItemsFeature::InitializeAsync(std::shared_ptr<const ExclusiveItemConfig> config,
                                                          engine::CancelToken) {
    _collections.clear();
    const std::int64_t now = engine::utcNow().toUnixSeconds();
    std::set<std::int32_t> known;
    for (const ExclusiveItemCollectionDto& record :
         config ? config->c : std::vector<ExclusiveItemCollectionDto>()) {
        // Only collections already built count. If one record with id 4 is over and another with
        // id 4 runs, the first is skipped below and the second is taken without a warning.
        if (TryGetExclusiveItemCollection(record.id)) {
            Logging::Warning(Logger(), "[" + Tag() + "] Duplicate collection " + std::to_string(record.id));
            continue;
        }
        // A collection outside its time isn't built, so one that starts later has to wait for the
        // next initialization. Segments aren't asked here but in IsActive, as they can change
        // meanwhile.
        if (now < record.st || now >= record.et) continue;
        const auto& collection =
            _collections.emplace_back(std::make_unique<ExclusiveItemCollection>(*this, record));
        for (const ExclusiveItem& item : collection->Items()) {
            if (!known.insert(item.Id()).second)
                Logging::Warning(Logger(), "[" + Tag() + "] Duplicate item " + std::to_string(item.Id()));
        }
        collection->Update();
    }
    co_return;
}

engine::Task<void> ExclusiveItemsFeature::FetchAsync(std::optional<ExclusiveItemsFeatureState> state,
                                                     engine::CancelToken) {
    _availableExclusiveItems.clear();
    // Without a saved state the player starts with no items. Loading locks nothing, so the farm
    // shows saved items without a reveal.
    if (state) _availableExclusiveItems.insert(state->ei.begin(), state->ei.end());
    SaveFeatureState();
    RaiseChanged();
    co_return;
}

std::optional<ExclusiveItemsFeatureState> ExclusiveItemsFeature::GetFeatureState() {
    ExclusiveItemsFeatureState state;
    state.ei.assign(_availableExclusiveItems.begin(), _availableExclusiveItems.end());
    return state;
}

void ExclusiveItemsFeature::OnUpdate() {
    bool hasChanged = false;
    for (const auto& collection : _collections) {
        // The loop goes on after a change, so that each collection renews its remembered activity;
        // listeners are told once for all of them.
        if (!collection->Update()) continue;
        hasChanged = true;
        Logging::Warning(Logger(), "[" + Tag() + "] Collection state changed: " + collection->Name());
    }
    if (hasChanged) RaiseChanged();
}

}  // namespace Kestrova::Tillwick
