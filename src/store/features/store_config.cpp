#include "store/features/store_config.h"

#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(StoreItemDto) {
    FIELD(t);
}
ENGINE_DESCRIBE(StoreCampaignDto) {
    FIELD(b);
}
ENGINE_DESCRIBE(StoreConfig) {
    FIELD(c);
    MARK("tag", "store");
}
ENGINE_DESCRIBE(StorePersonalOfferCampaignDto) {
    FIELD(sis);
    FIELD(sil);
    FIELD(ppo);
    FIELD(r);
}
ENGINE_DESCRIBE(StorePersonalOfferConfig) {
    FIELD(c);
    MARK("tag", "store_po");
}
ENGINE_DESCRIBE(PromoGlobalCooldownCampaignDto) {
    FIELD(cds);
    FIELD(cdls);
}
ENGINE_DESCRIBE(PromoGlobalCooldownConfig) {
    FIELD(c);
    MARK("tag", "promoGlobalCooldown");
}
ENGINE_DESCRIBE(PiggyBankDto) {
    FIELD(cap);
    FIELD(cl);
    FIELD(sc);
    FIELD(ppo);
    FIELD(r);
}
ENGINE_DESCRIBE(PiggyBankCampaignDto) {
    FIELD(p);
}
ENGINE_DESCRIBE(PiggyBankConfig) {
    FIELD(c);
    MARK("tag", "piggy_bank");
}

}  // namespace Kestrova::Tillwick
