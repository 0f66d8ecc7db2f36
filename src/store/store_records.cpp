#include "data/api/record_catalog.h"
#include "store/api/store.h"
#include "store/payments/payment_records.h"

namespace Kestrova::Tillwick {

void AddStoreRecords(Data::RecordCatalog& catalog) {
    catalog.Add<PaymentConfig>();
}

}  // namespace Kestrova::Tillwick
