/*
 * Builds the options that tell the purchase manager what the game sells, in two lists:
 * consumables, which can be bought again, and subscriptions. Only the lists are set here; the
 * other options keep their defaults.
 */
#include "store/purchasing/engine_purchase_manager.h"

// The products as they stand in the platform's store. Their names can't be changed there.

namespace Kestrova::Tillwick {

PurchaseOptions PurchaseOptions::Products() {
    PurchaseOptions options;
    // These are identifiers, not texts, and have to match the store letter for letter. The
    // prefixes com.tillwick and com.tillwock are both in use, and a suffix makes another product:
    // com.tillwickmp.12 and com.tillwickmp.12b are two entries. So don't unify the spelling or
    // derive one name from another.
    options.ConsumableProducts = {
        "com.tillwickmp.100",   "com.tillwickmp.11",     "com.tillwickmp.12",    "com.tillwickmp.12b",
        "com.tillwickmp.13",    "com.tillwickmp.14",     "com.tillwickmp.16",    "com.tillwickmp.17",
        "com.tillwickmp.18",    "com.tillwickmp.19",     "com.tillwickmp.2",     "com.tillwickmp.21",
        "com.tillwickmp.22",    "com.tillwickmp.23b",    "com.tillwickmp.24",    "com.tillwickmp.26",
        "com.tillwickmp.29",    "com.tillwickmp.3",      "com.tillwickmp.30",    "com.tillwickmp.34",
        "com.tillwickmp.39",    "com.tillwickmp.3b",     "com.tillwickmp.4",     "com.tillwickmp.40",
        "com.tillwickmp.4b",    "com.tillwickmp.5",      "com.tillwickmp.55",    "com.tillwickmp.6",
        "com.tillwickmp.60",    "com.tillwickmp.65",     "com.tillwickmp.7",     "com.tillwickmp.70",
        "com.tillwickmp.75",    "com.tillwickmp.8",      "com.tillwickmp.80",    "com.tillwickmp.9",
        "com.tillwickppb.10",   "com.tillwickppb.100",   "com.tillwickppb.15",   "com.tillwickppb.20",
        "com.tillwickppb.25",   "com.tillwickppb.5",     "com.tillwickppb.50",   "com.tillwickppc.10",
        "com.tillwickna.10",    "com.tillwickppc.2",     "com.tillwickppc.20",   "com.tillwickppc.40",
        "com.tillwickppc.5",    "com.tillwickppc.75",    "com.tillwickwof.3",    "com.tillwickwof.5",
        "com.tillwockpiggy.11", "com.tillwockpiggy.11b", "com.tillwockpiggy.13", "com.tillwockpiggy.14",
        "com.tillwockpiggy.17", "com.tillwockpiggy.4",   "com.tillwockpiggy.5",  "com.tillwockpiggy.6",
        "com.tillwockpiggy.6b", "com.tillwockpiggy.8",   "com.tillwockpiggy.8b", "com.tillwockpiggy.9",
        "com.tillwockpob.1",    "com.tillwockpob.10",    "com.tillwockpob.13",   "com.tillwockpob.15",
        "com.tillwockpob.2",    "com.tillwockpob.20",    "com.tillwockpob.3",    "com.tillwockpob.6",
        "com.tillwockpob.8",    "com.tillwockppb.2"};
    // No name stands in both lists, and a new one belongs in just one of them. The spelling
    // com.tillwikc is part of the names here.
    options.SubscriptionProducts = {
        "com.tillwickvipsub.weekly", "com.tillwickvipsub.monthly", "com.tillwickvipsub.yearly",
        "com.tillwikcvipsub.w10",    "com.tillwikcvipsub.w5",      "com.tillwikcvipsub.m20",
        "com.tillwikcvipsub.m15",    "com.tillwikcvipsub.y50",     "com.tillwikcvipsub.y25"};
    // HasInternet is still empty, and calling an empty std::function throws, so it has to be set
    // before it's called. PlayerReady is already done and Save reports success until they are
    // replaced.
    return options;
}

}  // namespace Kestrova::Tillwick
