/*
 * Describes the known SKUs in a fixed table and lets each have a filter that reworks bundles. The
 * table is set at compile time and looked up by binary search, whereas filters belong to the
 * current engine session and can be swapped while the game runs. SkuBundle uses both: its ToString
 * asks TryGetItem for names and flags, and Filtered calls ApplyTransform for each entry.
 */
#include "player/api/sku_catalog.h"

#include <algorithm>
#include <map>

#include "engine/base/session.h"
#include "player/api/sku_bundle.h"

namespace Kestrova {
namespace {

// Short names for the flags, which keep each row of the table on one line.
constexpr SkuFlags Countable = SkuFlags::Countable, Timer = SkuFlags::Timer, Unique = SkuFlags::Unique,
                   Currency = SkuFlags::Currency, Booster = SkuFlags::Booster,
                   PreGameBooster = SkuFlags::PreGameBooster, Bonus = SkuFlags::Bonus,
                   BundleOnly = SkuFlags::BundleOnly, Special = SkuFlags::Special;

// Rows must follow the order of their ids, so a new SKU goes to its sorted place and not simply to
// the end. The last column is NameAlt, left empty where a SKU has no second name. Timer also
// affects output: SkuBundle::ToString puts an "m" behind such amounts.
constexpr SkuCatalogItem items[] = {
    {SkuId::Coins, Countable | Currency, ""},
    {SkuId::Moves, Countable | Bonus | BundleOnly, ""},
    {SkuId::Lives, Countable | Bonus | BundleOnly, ""},
    {SkuId::RefillLives, Countable | Bonus | BundleOnly, ""},
    {SkuId::LivesUnlimited, Timer | Bonus | BundleOnly, "unlimitedLivesMinutes"},
    {SkuId::Hammer, Countable | Booster, "boostersHammer"},
    {SkuId::BombH, Countable | Booster, "boostersDynamiteH"},
    {SkuId::BombV, Countable | Booster, "boostersDynamiteV"},
    {SkuId::Hose, Countable | Booster, "boostersHose"},
    {SkuId::Fireworks, Countable | Booster, "boostersFireworks"},
    {SkuId::Goose, Countable | Booster, "boostersGoose"},
    {SkuId::Ant, Countable | Booster | PreGameBooster, "boostersAnt"},
    {SkuId::Pecker, Countable | Booster | PreGameBooster, "boostersPecker"},
    {SkuId::Shovel, Countable | Currency, ""},
    {SkuId::RevealLevel, Countable | Booster, ""},
    {SkuId::DoubleHourlyBonus, Countable | Bonus, "doubleHourlyBonusMinutes"},
    {SkuId::MagicWand, Countable | Booster, ""},
    {SkuId::PreGameMagicWand, Countable | Booster | PreGameBooster, ""},
    {SkuId::Tile, Unique | Bonus | BundleOnly, ""},
    {SkuId::WheelOfFortune, Unique | Bonus | BundleOnly, ""},
    {SkuId::Piggy, Countable | Bonus, ""},
    {SkuId::PreGameFireworks, Countable | Booster | PreGameBooster, ""},
    {SkuId::PreGameFireworksUnlimited, Timer | Booster | PreGameBooster, "boostersFireworksUnlimited"},
    {SkuId::AntUnlimited, Timer | Booster | PreGameBooster, "boostersAntUnlimited"},
    {SkuId::PeckerUnlimited, Timer | Booster | PreGameBooster, "boostersPeckerUnlimited"},
    {SkuId::PreGameMagicWandUnlimited, Timer | Booster | PreGameBooster, ""},
    {SkuId::Gae, Countable | Currency, ""},
    {SkuId::Hats, Countable | Currency, ""},
    {SkuId::Trail, Countable | Currency, ""},
    {SkuId::GaeMultiplier, Timer | Booster | PreGameBooster, ""},
    {SkuId::ExclusiveItem, Unique | Bonus | BundleOnly, ""},
    {SkuId::PipkinPass, Countable | Currency, ""},
    {SkuId::SeasonalQuest, Countable | Currency, ""},
    {SkuId::StampCard, Countable | Bonus | Special, ""},
    {SkuId::StampCardFree, Countable | Bonus | Special, ""},
    {SkuId::DesignPoint, Countable | Currency, ""},
    {SkuId::NoAds, Timer | Bonus, "NoAdsDays"},
    {SkuId::WordleHammer, Countable | Booster, ""},
    {SkuId::WeeklyBonusLetter, Unique | Bonus | BundleOnly, ""},
    {SkuId::NoInterstitials, Timer | Bonus, ""},
    {SkuId::InGamePecker, Countable | Booster, ""},
    {SkuId::Bomb, Countable | Booster, ""},
    {SkuId::DailyChase, Countable, ""},
    {SkuId::CollectionMilestoneItem, Countable, ""},
    {SkuId::CollectionWildCard, Countable, ""},
    {SkuId::Beetle, Countable | Booster | PreGameBooster, ""},
    {SkuId::Brilliance, Countable | Bonus, ""},
    {SkuId::PetsFood, Countable | Bonus, ""},
};
// TryGetItem searches by halves, so a misplaced row could make SKUs impossible to find. This stops
// the build instead.
static_assert(std::ranges::is_sorted(items, {}, &SkuCatalogItem::Id));

// Lives in the session rather than in a global, so filters set in one session do not reach
// another.
struct SkuFilters {
    std::map<SkuId, std::shared_ptr<ISkuFilter>> byId;
};

}  // namespace

// The second name appears only where there is one: Hammer's text ends in ",
// AltName=boostersHammer)", while that of Coins stops after the name.
std::string SkuCatalogItem::ToString() const {
    return "SkuCatalogItem(Id=" + std::to_string(static_cast<int>(Id)) + ", Name=" + Name() +
           (NameAlt.empty() ? "" : ", AltName=" + std::string(NameAlt)) + ")";
}

// Gives null for an id without a row, so callers have to check. A found item points into the
// constant table, stays valid for the whole run and must not be freed.
const SkuCatalogItem* SkuCatalog::TryGetItem(SkuId sku) {
    const auto* found = std::ranges::lower_bound(items, sku, {}, &SkuCatalogItem::Id);
    // The search stops at the first id not below sku, which may be a different one or the end,
    // hence both tests.
    return found != std::end(items) && found->Id == sku ? found : nullptr;
}

std::span<const SkuCatalogItem> SkuCatalog::Items() {
    return items;
}

void SkuCatalog::SetFilter(SkuId sku, std::shared_ptr<ISkuFilter> filter) {
    // A SKU that is not in the catalog is ignored without notice. A new filter takes the place of
    // the earlier one, and a null pointer switches filtering off for the SKU.
    if (TryGetItem(sku)) engine::Session::current().get<SkuFilters>().byId[sku] = std::move(filter);
}

void SkuCatalog::ApplyTransform(SkuId sku, SkuBundle& bundle) {
    const auto& filters = engine::Session::current().get<SkuFilters>().byId;
    // Checks the pointer too, as SetFilter may have stored null. Without a filter the bundle stays
    // unchanged.
    if (const auto found = filters.find(sku); found != filters.end() && found->second) {
        // Holds its own reference, so the filter outlives the call even if Apply sets another one
        // for the same SKU.
        const std::shared_ptr<ISkuFilter> filter = found->second;
        filter->Apply(bundle);
    }
}

}  // namespace Kestrova
