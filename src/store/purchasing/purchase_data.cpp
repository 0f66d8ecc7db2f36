/*
 * Copies a remembered purchase into the flat record that goes to the disk, and registers that
 * record's fields by name. The completion source isn't copied, so nobody can wait on an order read
 * back from a file.
 */
#include "store/purchasing/purchase_data.h"

#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "store/payments/payment_page_collection.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(PurchaseDataDto) {
    FIELD(p);
    FIELD(ts);
    FIELD(ppo);
    FIELD(pp);
    FIELD(b);
    FIELD(d);
    FIELD(w);
    FIELD(t);
    FIELD(f);
}
ENGINE_DESCRIBE(PurchaseDataArrayDto) {
    FIELD(data);
}

std::string PurchaseData::ToString() const {
    return engine::format("Ppo={0}, Funnel={1}, Delay={2}",
                          {Ppo ? Ppo->ToString() : std::string(), Funnel ? Funnel->ToString() : std::string(),
                           engine::utcNow() - Timestamp});
}

PurchaseDataDto ToDto(const PurchaseData& purchase) {
    PurchaseDataDto dto;
    dto.p = purchase.ProductId;
    dto.ts = std::max<std::int64_t>(purchase.Timestamp.toUnixSeconds(), 0);
    // Without an option ppo stays 0, while the page is kept from PpId, which doesn't depend on the
    // option.
    if (purchase.Ppo) dto.ppo = purchase.Ppo->Id();
    dto.pp = purchase.PpId;
    dto.b = purchase.Reward;
    // A payload of another type gives a null pointer here, not an exception, and d stays empty.
    if (const auto* text = std::any_cast<std::string>(&purchase.Payload)) dto.d = *text;
    dto.w = purchase.IsAwaited;
    dto.t = purchase.TransactionId;
    if (purchase.Funnel) dto.f = Tracking::Serialization::ToDto(*purchase.Funnel);
    return dto;
}

}  // namespace Kestrova::Tillwick
