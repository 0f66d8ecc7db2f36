/*
 * Puts payment pages, a desktop store and a purchase manager together over one folder, so that a
 * test can buy with a single call. The constructor only wires them up; Open has to succeed before
 * Buy can. The switches for connection and disk are read whenever the manager asks, so a test can
 * turn them in the middle.
 */
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "features/support.h"
#include "platform/store.h"
#include "store/payments/payment_page_collection.h"
#include "store/purchasing/engine_purchase_manager.h"
#include "store/purchasing/purchase_follow_up.h"
#include "support/temporary_folder.h"

namespace Kestrova::Testing {

// A start of the game with a store that takes no money. The next shop in the same folder is the next start.
struct Shop : FeatureWorld {
    // The tests count on these numbers: options 1 and 2 bring 150 and 420 coins, sku 1 being
    // coins. Option 4 has no goods and option 3 an unknown product, so that both are refused.
    static constexpr const char* Pages = R"({"pages": [
        {"id": 0, "pt": 0, "ppo": [
            {"id": 1, "gid": 1, "pandroid": "com.tillwickppc.2", "up": 1.99, "b": {"skus": [1, 150]}},
            {"id": 2, "gid": 2, "pandroid": "com.tillwickppc.5", "up": 4.99, "b": {"skus": [1, 420]}},
            {"id": 3, "gid": 3, "pandroid": "com.unknown.5", "b": {"skus": [1, 5]}},
            {"id": 4, "gid": 4, "pandroid": "com.tillwickppc.10"}]},
        {"id": 14, "pt": 14, "ppo": [
            {"id": 20, "gid": 20, "pandroid": "com.tillwickvipsub.weekly", "pt": 1, "b": {"skus": [1, 10]}},
            {"id": 21, "gid": 21, "pandroid": "com.tillwickvipsub.monthly", "pt": 1, "b": {"skus": [1, 20]}},
            {"id": 22, "gid": 22, "pandroid": "com.tillwikcvipsub.w5", "pt": 1, "b": {"skus": [1, 30]}}]}]})";

    // The days are how long a subscription lasts.
    static constexpr const char* Prices = R"({
        "com.tillwickppc.2": {"price": "1.99"}, "com.tillwickppc.5": {"price": "4.99"},
        "com.tillwickvipsub.weekly": {"price": "4.99", "days": 7},
        "com.tillwickvipsub.monthly": {"price": "9.99", "days": 30}})";

    // The comma calls useForSession before the store is made and passes on only the path behind
    // it.
    explicit Shop(const TemporaryFolder& folder, std::string pages = Pages)
        : store((folder.useForSession(), folder / "transactions.json"), folder / "prices.json") {
        engine::files::replace(folder / "prices.json", Prices);
        // The pages must be in place before the collection loads them.
        sections.texts["pp"] = std::move(pages);
        payments.emplace(configuration, sections, player, segments);
        PurchaseOptions options = PurchaseOptions::Products();
        // The callbacks hold this, so a Shop has to stay where it was made. An optional must build
        // it in place.
        options.HasInternet = [this] { return isOnline; };
        options.Save = [this] {
            // Called before the answer, so it sees failed saves too.
            if (whenSaving) whenSaving();
            return isDiskFree;
        };
        manager.emplace(player, *payments, store, appInfo, nullptr, std::move(options));
        followUp.emplace(Provider(), *manager);
    }
    bool Open() {
        const engine::Task<void> started = manager->InitializeAsync({});
        // A finished task isn't enough, as it may have ended in an error.
        return session.runUntil([&] { return started.isDone(); }) && manager->IsInitialized();
    }
    const Tillwick::PaymentPageOption& Option(int id) {
        for (const auto& page : payments->Pages()) {
            if (const auto* option = page->TryGetOption(id)) return *option;
        }
        throw engine::Error("There is no option " + std::to_string(id) + ".");
    }
    // Null when the purchase fails, is put off or isn't done in time. A refusal is thrown by
    // PurchaseAsync itself and passes through to the test.
    Tillwick::PurchaseResultPtr Buy(int id) {
        const auto buying = manager->PurchaseAsync(Option(id), nullptr, {});
        session.runUntil([&] { return buying.isDone(); });
        return buying.isOk() ? buying.result() : nullptr;
    }
    std::int64_t Coins() { return player.Inventory()[SkuId::Coins]; }

    using PurchaseOptions = Tillwick::PurchaseOptions;
    platform::DesktopStore store;
    bool isOnline = true, isDiskFree = true;
    std::function<void()> whenSaving;
    // Each of these three uses the one before it, so they are made in this order and end in the
    // reverse one.
    std::optional<Tillwick::PaymentPageCollection> payments;
    std::optional<Tillwick::EnginePurchaseManager> manager;
    std::optional<Tillwick::PurchaseFollowUp> followUp;
};

}  // namespace Kestrova::Testing
