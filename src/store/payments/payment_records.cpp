/*
 * Lists the fields of the payment records and checks a whole configuration for entries that can't
 * be sold properly. FaultsOf goes through the pages in order, and through both option lists of
 * each, and returns one text per fault. Its collections of ids and prices live across all pages,
 * so clashes between pages are found too. It changes nothing and goes on after a fault, so one run
 * reports them all.
 */
#include "store/payments/payment_records.h"

#include <algorithm>
#include <map>
#include <set>

#include "engine/base/type_builder.h"
#include "store/purchasing/engine_purchase_manager.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(PaymentPageOptionDto) {
    FIELD(id);
    FIELD(gid);
    FIELD(o);
    FIELD(s);
    FIELD(n);
    FIELD(lh);
    FIELD(blk);
    FIELD(bsv);
    FIELD(mc);
    FIELD(pandroid);
    FIELD(pandroid0);
    FIELD(pt);
    FIELD(bp);
    FIELD(up);
    FIELD(sm);
    FIELD(mcp);
    FIELD(st);
    FIELD(et);
    FIELD(pl);
    FIELD(bv);
    FIELD(slr);
    FIELD(bg);
    FIELD(ii);
    FIELD(bgpp);
    FIELD(lbg);
    FIELD(b);
}
ENGINE_DESCRIBE(PaymentPageDto) {
    FIELD(id);
    FIELD(pt);
    FIELD(n);
    FIELD(bg);
    FIELD(t1);
    FIELD(t2);
    FIELD(ppo);
    FIELD(ppoo);
}
ENGINE_DESCRIBE(PaymentConfig) {
    FIELD(pages);
    MARK("tag", "pp");
}

bool SellsOwnGoods(PaymentPageTypes page) {
    return page == PaymentPageTypes::Piggy2 || page == PaymentPageTypes::WordleCalendar;
}

std::vector<std::string> FaultsOf(const PaymentConfig& config) {
    const PurchaseOptions products = PurchaseOptions::Products();
    const auto isSold = [&](const std::string& product) {
        return std::ranges::count(products.ConsumableProducts, product) +
                   std::ranges::count(products.SubscriptionProducts, product) >
               0;
    };
    std::vector<std::string> faults;
    // Two sets, so a page and an option may share a number, but two options may not, even on
    // different pages.
    std::set<std::int32_t> pages, options;
    std::map<std::string, double> prices;  // the store has one for each product
    for (const PaymentPageDto& page : config.pages) {
        const auto add = [&](std::int32_t option, const std::string& fault) {
            faults.push_back("page " + std::to_string(page.id) + ", option " + std::to_string(option) + ": " +
                             fault);
        };
        if (!pages.insert(page.id).second)
            faults.push_back("page " + std::to_string(page.id) + " stands twice");
        if (page.id != static_cast<std::int32_t>(page.pt)) {
            faults.push_back("page " + std::to_string(page.id) + ": the id isn't the number of its type");
        }
        // The default options come first, so their prices are the ones that overrides are held
        // against.
        for (const auto* list : {&page.ppo, &page.ppoo}) {
            for (const PaymentPageOptionDto& option : *list) {
                if (!options.insert(option.id).second) add(option.id, "the id stands twice");
                if (!isSold(option.pandroid)) add(option.id, "the store has no product " + option.pandroid);
                if (!option.pandroid0.empty() && !isSold(option.pandroid0)) {
                    add(option.id, "the store has no product " + option.pandroid0);
                }
                // emplace keeps the first price. If a product stands at 4.99 and later at 5.99,
                // the map still holds 4.99 and the later option is reported. An option without a
                // price never gets into the map.
                if (option.up <= 0) {
                    add(option.id, "it has no price");
                } else if (prices.emplace(option.pandroid, option.up).first->second != option.up) {
                    add(option.id, option.pandroid + " stands elsewhere for another price");
                }
                // An override must name a default option of its own page. For a default option gid
                // is only a group, so the count isn't used.
                const auto replaced = std::ranges::count(page.ppo, option.gid, &PaymentPageOptionDto::id);
                if (list == &page.ppoo && replaced == 0)
                    add(option.id, "there is no option " + std::to_string(option.gid) + " that it replaces");
                const bool mayBeEmpty =
                    option.pt == PaymentProductType::Subscription || SellsOwnGoods(page.pt);
                if (option.b.IsEmpty() && !mayBeEmpty) add(option.id, "there is nothing in it");
            }
        }
    }
    return faults;
}

}  // namespace Kestrova::Tillwick
