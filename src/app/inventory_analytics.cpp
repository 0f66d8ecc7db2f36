/*
 * Turns the inventory's award and consume events into analytics events, and hands the coins that
 * were spent to the player's core. One call subscribes three handlers under the caller's scope.
 * Both item handlers start from the same builder, so the funnel data and the transaction id come
 * first in either event. A change marked as a cheat leaves its handler before anything is sent or
 * marked as changed.
 */
#include "app/inventory_analytics.h"

#include "analytics/api/milestone_events.h"
#include "analytics/api/singular.h"
#include "core/api/analytics_event.h"
#include "engine/base/enum.h"
#include "features/api/analytics_extensions.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/puzzle_queries.h"

namespace Kestrova::Tillwick {

namespace {

// The parts that both events have, in the order in which they are sent.
AnalyticsEventBuilder InventoryEvent(const char* name, const InventoryEventArgs& change) {
    AnalyticsEventBuilder event = Event(name);
    // A change that has no funnel still sends transaction_id, as an empty string, so the parameter
    // is there in either case.
    AddGameFunnel(event, AM::Find<IAppInfo>())
        .AddParameter("transaction_id", change.Funnel ? change.Funnel->Id() : "");
    return event;
}

void OnAwarded(const SkuItemAwardedEventArgs& item) {
    // Brilliance is left out only here: when it is consumed, OnConsumed does report it.
    if (item.IsCheat() || item.Sku == SkuId::Brilliance) return;
    auto event = InventoryEvent("inventory_awarded", item);
    event.AddParameter("sku_id", std::string(engine::enumName(item.Sku)))
        .AddParameter("sku_amount", item.SkuAmount)
        .AddParameter("sender", item.Sender)
        .AddParameter("coin_cost", item.CoinCost)
        .AddParameter("bonus_type", item.BonusType)
        .AddParameter("isPurchase", item.IsPurchase())
        .AddParameter("bundle_ser", item.BundleGuid);
    // An id of 0 or below leaves the parameter out instead of sending it.
    if (item.PopupId > 0) event.AddParameter("popup_id", item.PopupId);
    event.Send();
}

void OnConsumed(Player& player, const SkuItemConsumedEventArgs& item) {
    if (item.IsCheat()) return;
    auto event = InventoryEvent("inventory_consumed", item);
    event.AddParameter("sku_id", std::string(engine::enumName(item.Sku)))
        .AddParameter("sku_amount", item.SkuAmount)
        .AddParameter("sender", item.Sender)
        .AddParameter("bonus_type", item.BonusType)
        .AddParameter("coin_cost", item.CoinCost);
    // Outside a level, or before the level has its game, the event goes out without the three
    // level parameters.
    const auto* level = IsInLevel() ? CurrentLevel() : nullptr;
    if (level && level->Game()) {
        event.AddParameter("level_config_id", GetConfigId(*level->Game()))
            .AddParameter("level_id", level->Game()->Level().LevelId())
            .AddParameter("remaining_moves", level->Game()->TurnsLeft());
    }
    event.Send();
    // The event above is for every item; from here on it is about coins alone.
    if (item.Sku != SkuId::Coins) return;
    // Has to come before the two sends below, as both read the figure back from the player's core.
    player.Core().SetCoinsSpent(static_cast<int>(item.SkuAmount));
    if (auto* analytics = AM::Find<Analytics::IAnalyticsProvider>()) {
        Analytics::Events::CoinsSpentEvent::SendCoinsSpent(*analytics, player.Core().CoinsSpent());
    }
    if (auto* attribution = AM::Find<Analytics::Singular::SingularAnalyticsProvider>()) {
        Analytics::Events::CoinsSpentEvent::SendSpecificCoinsSpent(*attribution, player.Core().CoinsSpent());
    }
}

}  // namespace

// The handlers keep a plain reference to the player, so the scope must end before the player does.
void ReportInventory(Player& player, engine::Scope& scope) {
    PlayerInventory& inventory = player.UserInventory();
    inventory.BundleAwarded.subscribe(scope, [&player](const SkuBundleAwardedEventArgs& bundle) {
        if (!bundle.IsCheat()) player.SetChanged();
    });
    inventory.ItemAwarded.subscribe(scope, OnAwarded);
    inventory.ItemConsumed.subscribe(
        scope, [&player](const SkuItemConsumedEventArgs& item) { OnConsumed(player, item); });
}

}  // namespace Kestrova::Tillwick
