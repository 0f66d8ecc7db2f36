/*
 * Describes the store's saved records and builds the feature on a payment page collection and a
 * purchasing service. The store counts as available once purchasing reports that it is
 * initialized.
 */
#include "store/features/store_feature.h"

#include "engine/base/type_builder.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(StoreCampaignState) {}
ENGINE_DESCRIBE(StoreFeatureState) {
    FIELD(c);
}

StoreFeature::StoreFeature(Features::FeatureContext& context, PaymentPageCollection& payments,
                           const IPurchasingApi& purchasing)
    : AbstractFeature(context, {.Tag = "Store", .Required = true}, -1),
      _payments(payments),
      _purchasing(purchasing) {}

bool StoreFeature::IsStoreAvailable() const {
    return _purchasing.IsInitialized();
}

}  // namespace Kestrova::Tillwick
