/*
 * Adds the store's configurations to the record catalog, most with a check that returns its faults
 * as readable lines. An empty list means that no fault was found. The checks look for repeated ids
 * and for bundles with nothing in them.
 */
#include <set>

#include "data/api/record_catalog.h"
#include "store/api/store.h"
#include "store/features/bundles_feature.h"
#include "store/features/store_config.h"
#include "store/payments/payment_records.h"

namespace Kestrova::Tillwick {
namespace {

// Reports each repeat after the first: ids 7, 7, 7 give two faults.
template <class Entries>
std::vector<std::string> FindDoubles(const Entries& entries, const std::string& kind) {
    std::vector<std::string> faults;
    std::set<std::int32_t> ids;
    for (const auto& entry : entries) {
        if (!ids.insert(entry.id).second)
            faults.push_back(kind + " " + std::to_string(entry.id) + " stands twice");
    }
    return faults;
}

template <class Config>
std::vector<std::string> FaultsOfCampaigns(const Config& config) {
    return FindDoubles(config.c, "campaign");
}

// Offer ids must differ only within a campaign, so each is checked alone. The campaign's id goes
// in front: "campaign 4: offer 2 stands twice".
std::vector<std::string> FaultsOfPromotions(const StorePromotionConfig& config) {
    std::vector<std::string> faults = FaultsOfCampaigns(config);
    for (const StorePromotionCampaignDto& campaign : config.c) {
        for (const std::string& fault : FindDoubles(campaign.p, "offer"))
            faults.push_back("campaign " + std::to_string(campaign.id) + ": " + fault);
    }
    return faults;
}

// A bundle can be reported both as a double and as empty.
std::vector<std::string> FaultsOfBundles(const BundlesConfig& config) {
    std::vector<std::string> faults = FindDoubles(config.bundles, "bundle");
    for (const BundleItem& bundle : config.bundles) {
        if (bundle.b.IsEmpty())
            faults.push_back("bundle " + std::to_string(bundle.id) + ": there is nothing in it");
    }
    return faults;
}

}  // namespace

void AddStoreRecords(Data::RecordCatalog& catalog) {
    catalog.Add<PaymentConfig>(FaultsOf);
    catalog.Add<StoreConfig>();
    // The template is filled in from the record's own type.
    catalog.Add<StorePersonalOfferConfig>(FaultsOfCampaigns);
    catalog.Add<PromoGlobalCooldownConfig>();
    catalog.Add<PiggyBankConfig>(FaultsOfCampaigns);
    catalog.Add<PersonalOfferConfig>(FaultsOfCampaigns);
    catalog.Add<VipBenefitsConfig>(FaultsOfCampaigns);
    catalog.Add<StorePromotionConfig>(FaultsOfPromotions);
    catalog.Add<BoostersPurchasingConfig>(FaultsOfCampaigns);
    catalog.Add<BundlesConfig>(FaultsOfBundles);
}

}  // namespace Kestrova::Tillwick
