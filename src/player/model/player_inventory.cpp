/*
 * Keeps what the player owns and announces each change to it. Countable skus are held as amounts,
 * while a timer is held as the second at which it runs out, so the number needs no updating as
 * time passes. Add and Trade lead to Award, and Consume and Trade to TryTake; balances change
 * first, then come the events for the item, for the bundle and for the whole inventory. A funnel
 * is made at the start of a transaction if the caller gave none, so its events share one.
 */
#include "player/api/player_inventory.h"

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/session.h"
#include "player/api/sku_catalog.h"

namespace Kestrova {
namespace {

using engine::DateTime;
using engine::TimeSpan;

// Timed items that run for longer than this are never moved again.
constexpr int LastYearOfTimers = 999;

bool IsFarAway(DateTime expiry) {
    return expiry.year() > engine::utcNow().year() + LastYearOfTimers;
}

std::int64_t ToSeconds(DateTime time) {
    // Drops the part of a second, so a stored expiry can lie up to a second early.
    return time.ticks() / TimeSpan::ticksPerSecond;
}

template <class Args>
Args ArgsOf(const SkuTransactionContext& context, std::int32_t popupId) {
    Args args;
    args.BonusType = context.BonusType;
    args.Sender = context.Sender;
    args.Funnel = context.Funnel;
    args.Flags = context.Flags;
    args.PopupId = popupId;
    return args;
}

// Works on a copy, so the caller's context does not gain a funnel.
SkuTransactionContext WithFunnel(SkuTransactionContext context) {
    if (!context.Funnel) {
        context.Funnel = std::make_shared<Tracking::Funnel>();
        context.Funnel->Source = context.Sender;
        context.Funnel->Type = context.BonusType;
    }
    return context;
}

std::string Describe(SkuItem item) {
    return engine::enumName(item.Sku) + "=" + std::to_string(item.Amount);
}

// Adds the item to balances that it can be kept in. Errors for a sum out of range.
void Store(SkuBundle& balances, SkuItem item) {
    if (!IsTimer(item.Sku)) {
        balances.Add(item);
        return;
    }
    if (item.IsInfinity()) {
        // Endless time is kept as the last possible date, which IsFarAway recognises later.
        balances.SetSkuAmount(item.Sku, ToSeconds(DateTime::max()));
        return;
    }
    const DateTime expiry = PlayerInventory::GetSkuTimestamp(balances.GetSkuAmount(item.Sku));
    // A timer that is practically endless gains nothing from more time, and adding could run past
    // the last date.
    if (IsFarAway(expiry)) return;
    // Counts from now if the timer has run out: 30 minutes added to 10 that are left give 40,
    // added to an expired timer they give 30.
    balances.SetSkuAmount(item.Sku,
                          ToSeconds(std::max(expiry, engine::utcNow()) + SkuItem::GetTimer(item.Amount)));
}

bool IsAwardable(SkuItem item) {
    return item.Amount >= 1 || item.IsInfinity();
}

// Whether all of the bundle can be handed over.
bool CanAward(SkuBundle balances, const SkuBundle& bundle) {
    bool any = false;
    try {
        for (const SkuItem item : bundle) {
            if (!IsAwardable(item)) continue;
            if (IsSerializable(item.Sku)) Store(balances, item);
            // Skus that are not kept count too, since Award announces them without storing
            // anything.
            any = true;
        }
    } catch (...) {
        return false;
    }
    return any;
}

}  // namespace

PlayerInventory::PlayerInventory(PlayerPartChanged owner, std::string tag)
    : _player(std::move(owner)), _tag(std::move(tag)) {}

DateTime PlayerInventory::GetSkuTimestamp(std::int64_t amount) {
    // Values outside the range of dates mean the last date. The test also keeps the multiplication
    // from overflowing.
    return amount < 0 || amount > ToSeconds(DateTime::max()) ? DateTime::max()
                                                             : DateTime(amount * TimeSpan::ticksPerSecond);
}

bool PlayerInventory::IsSkuTimerActive(std::int64_t amount) {
    return GetSkuTimestamp(amount) > engine::utcNow();
}

std::int64_t PlayerInventory::GetSkuAmount(SkuId sku) const {
    // For a timer the held number is an expiry, so it must not be given out as an amount.
    return IsCountable(sku) ? _bundle.GetSkuAmount(sku) : 0;
}

DateTime PlayerInventory::GetSkuTimestamp(SkuId sku) const {
    const std::int64_t held = _bundle.GetSkuAmount(sku);
    if (held == SkuItem::InfiniteAmount) return DateTime::max();
    // The minimum date means that no timer is running, be it expired, missing or no timer at all.
    return held > 0 && IsTimer(sku) && IsSkuTimerActive(held) ? GetSkuTimestamp(held) : DateTime::min();
}

TimeSpan PlayerInventory::GetSkuTimer(SkuId sku) const {
    if (_bundle.GetSkuAmount(sku) == SkuItem::InfiniteAmount) return TimeSpan::max();
    const DateTime expiry = GetSkuTimestamp(sku);
    return expiry == DateTime::min() ? TimeSpan::zero() : expiry - engine::utcNow();
}

void PlayerInventory::SetSkuTimestamp(SkuId sku, DateTime expiry) {
    _bundle.SetSkuAmount(sku, ToSeconds(expiry));
}

bool PlayerInventory::Contains(SkuId sku) const {
    const std::int64_t held = _bundle.GetSkuAmount(sku);
    if (held == SkuItem::InfiniteAmount) return true;
    // An expired timer may still be held, so a positive number is not enough for it.
    return held >= 1 && (!IsTimer(sku) || IsSkuTimerActive(held));
}

bool PlayerInventory::Add(const SkuBundle& bundle, const SkuTransactionContext& context,
                          std::int32_t popupId) {
    return Award(bundle, 0, WithFunnel(context), popupId);
}

bool PlayerInventory::Add(SkuItem item, const SkuTransactionContext& context, std::int32_t popupId) {
    if (item.IsNull() || item.Amount < 1) return false;
    return Award(item, 0, WithFunnel(context), popupId);
}

bool PlayerInventory::Award(const SkuBundle& given, std::int64_t coinCost,
                            const SkuTransactionContext& context, std::int32_t popupId) {
    const SkuBundle bundle = given;  // listeners may change what was handed in
    // Ties the item events to the bundle event that follows them.
    const std::string guid = engine::newId32();
    int awarded = 0;
    for (const SkuItem item : bundle) {
        if (!IsAwardable(item)) continue;
        if (IsSerializable(item.Sku)) {
            try {
                // Stored before the events, so listeners that look at the inventory see the new
                // balance.
                Store(_bundle, item);
            } catch (...) {
                engine::logException(engine::Error::current());
                engine::logError("[" + _tag + "] Sku award failed: " + Describe(item));
                // One item that cannot be stored is skipped and the rest of the bundle is still
                // awarded.
                continue;
            }
        }
        ++awarded;
        engine::logInfo("[" + _tag + "] Sku awarded: " + Describe(item));
        auto args = ArgsOf<SkuItemAwardedEventArgs>(context, popupId);
        args.Sku = item.Sku;
        args.SkuAmount = item.Amount;
        // Each item event carries the cost of the whole bundle, not a share. For a bundle of three
        // items bought for 90, adding up the item events would give 270.
        args.CoinCost = coinCost;
        args.BundleGuid = guid;
        ItemAwarded.raise(args);
        RaiseItemChanged(item.Sku, item.Amount, context, popupId);
    }
    // Nothing awarded means no bundle event and no change notice.
    if (awarded == 0) return false;

    engine::logInfo("[" + _tag + "] Bundle awarded: " + bundle.ToString());
    auto args = ArgsOf<SkuBundleAwardedEventArgs>(context, popupId);
    args.Bundle = bundle;
    args.BundleGuid = guid;
    args.CoinCost = coinCost;
    BundleAwarded.raise(args);
    RaiseChanged();
    return true;
}

bool PlayerInventory::Consume(SkuItem item, const SkuTransactionContext& given) {
    const SkuTransactionContext context = WithFunnel(given);
    if (item.Amount < 1) return false;
    // TryTake has already lowered the balance when it succeeds, so the events below describe a
    // finished change.
    if (!TryTake(item)) {
        engine::logWarning("[" + _tag + "] Sku consume failed: " + Describe(item));
        if (item.Sku == SkuId::Coins) OutOfCoins.raise(context.Funnel);
        return false;
    }
    engine::logInfo("[" + _tag + "] Sku consumed: " + Describe(item));
    RaiseConsumed(item, context);
    RaiseItemChanged(item.Sku, item.Amount, context, 0);
    RaiseChanged();
    return true;
}

bool PlayerInventory::TryTake(SkuItem item) {
    if (!IsSerializable(item.Sku)) return false;
    if (IsCountable(item.Sku)) {
        // All or nothing: with 3 held, a request for 5 takes none.
        if (_bundle.Contains(item)) return _bundle.Remove(item);
        engine::logWarning("[" + _tag + "] Not enough balance: " + item.ToString());
        return false;
    }
    if (!IsTimer(item.Sku)) return false;
    const DateTime expiry = GetSkuTimestamp(_bundle.GetSkuAmount(item.Sku));
    const TimeSpan wanted = SkuItem::GetTimer(item.Amount);
    // The time left has to cover the request. With 30 minutes left, taking 20 moves the expiry 20
    // minutes earlier and leaves 10; taking 40 is refused.
    if (expiry - engine::utcNow() < wanted) return false;
    SetSkuTimestamp(item.Sku, expiry - wanted);
    return true;
}

bool PlayerInventory::Trade(SkuItem skuToConsume, const SkuBundle& bundleToAward,
                            const SkuTransactionContext& given, std::int32_t popupId) {
    const SkuTransactionContext context = WithFunnel(given);
    // Checked before anything is taken, so a bundle that cannot be stored does not cost the player
    // the price.
    if (!CanAward(_bundle, bundleToAward)) {
        engine::logError("[" + _tag + "] Trade refused, nothing is taken: " + bundleToAward.ToString());
        return false;
    }
    // Copied ahead of Consume, whose events run listeners before Award can make its own copy.
    const SkuBundle bundle = bundleToAward;
    if (!Consume(skuToConsume, context)) return false;
    // Just a price paid in coins is reported as a coin cost; any other sku gives 0. The shared
    // context puts both halves of the trade in one funnel.
    return Award(bundle, skuToConsume.Sku == SkuId::Coins ? skuToConsume.Amount : 0, context, popupId);
}

void PlayerInventory::Reset(SkuId sku, const SkuTransactionContext& given) {
    // Read before the removal, as the events need to tell what was lost.
    const SkuItem held = _bundle.GetSkuItem(sku);
    if (held.Amount == 0) return;
    const SkuTransactionContext context = WithFunnel(given);
    _bundle.Remove(sku);
    RaiseConsumed(held, context);
    RaiseItemChanged(sku, -held.Amount, context, 0);
    RaiseChanged();
}

void PlayerInventory::Reset() {
    // Silent, in contrast to the overload for one sku: no event is raised.
    _bundle.Clear();
}

void PlayerInventory::FreezeTimers() {
    _freezedAtTime = engine::Session::current().clock().realtime();
}

void PlayerInventory::UnfreezeTimers() {
    if (!_freezedAtTime) return;
    const TimeSpan frozen =
        TimeSpan::fromSeconds(engine::Session::current().clock().realtime() - *_freezedAtTime);
    // Cleared so that a second call does not shift the timers again.
    _freezedAtTime.reset();
    // Goes over a copy, because SetSkuTimestamp writes to the bundle inside the loop.
    for (const SkuItem item : _bundle.ToArray()) {
        if (!IsTimer(item.Sku) || item.IsInfinity()) continue;
        const DateTime expiry = GetSkuTimestamp(item.Amount);
        // Expiries move by the time spent frozen: 10 minutes left at the start are 10 minutes
        // again after a freeze of 15. A timer that ran out 5 minutes before the freeze would still
        // end 5 minutes ago, so it is left alone.
        if (!IsFarAway(expiry) && expiry + frozen > engine::utcNow())
            SetSkuTimestamp(item.Sku, expiry + frozen);
    }
}

void PlayerInventory::FromDto(const std::vector<std::int64_t>& skus) {
    _bundle.Clear();
    // Sku and amount take turns in the list, and a last sku without an amount is dropped.
    for (std::size_t i = 0; i + 1 < skus.size(); i += 2) {
        const SkuItem item(static_cast<SkuId>(static_cast<std::uint16_t>(skus[i])), skus[i + 1]);
        if (!IsSerializable(item.Sku) || !IsAwardable(item)) continue;
        // Saved timers already hold their expiry, so the number is set as it is; Store would take
        // it for minutes. If a sku comes twice, the later amount wins.
        _bundle.SetSkuAmount(item.Sku, item.Amount);
    }
}

engine::Subscription PlayerInventory::AddChangeListener(SkuId sku, ItemListener listener) {
    // The first listener for a sku creates its entry in the map.
    return _itemChangedMap[sku].subscribe(std::move(listener));
}

void PlayerInventory::RaiseConsumed(SkuItem item, const SkuTransactionContext& context) {
    auto args = ArgsOf<SkuItemConsumedEventArgs>(context, 0);
    args.Sku = item.Sku;
    args.SkuAmount = item.Amount;
    ItemConsumed.raise(args);
}

void PlayerInventory::RaiseItemChanged(SkuId sku, std::int64_t delta, const SkuTransactionContext& context,
                                       std::int32_t popupId) {
    auto args = ArgsOf<SkuItemChangedEventArgs>(context, popupId);
    args.Sku = sku;
    // The raw held number after the change; for a timer that is its expiry in seconds.
    args.SkuAmount = _bundle.GetSkuAmount(sku);
    args.SkuAmountDelta = delta;
    // Uses find, so raising adds no entries for skus that nobody listens to. Listeners of the one
    // sku hear of it before the general ones.
    if (const auto listeners = _itemChangedMap.find(sku); listeners != _itemChangedMap.end()) {
        listeners->second.raise(args);
    }
    ItemChanged.raise(args);
}

void PlayerInventory::RaiseChanged() {
    Changed.raise();
    // The owner is optional here, so an inventory can be used without a player.
    if (_player) _player(_tag);
}

}  // namespace Kestrova
