#include "data/api/record_catalog.h"
#include "store/api/store.h"
#include "store/features/bundles_feature.h"
#include "store/features/store_config.h"
#include "store/payments/payment_records.h"

namespace Kestrova::Tillwick {

void AddStoreRecords(Data::RecordCatalog& catalog) {
    catalog.Add<PaymentConfig>(FaultsOf);
    catalog.Add<StoreConfig>();
    catalog.Add<StorePersonalOfferConfig>();
    catalog.Add<PromoGlobalCooldownConfig>();
    catalog.Add<PiggyBankConfig>();
    catalog.Add<PersonalOfferConfig>();
    catalog.Add<VipBenefitsConfig>();
    catalog.Add<StorePromotionConfig>();
    catalog.Add<BoostersPurchasingConfig>();
    catalog.Add<BundlesConfig>();
}

}  // namespace Kestrova::Tillwick
