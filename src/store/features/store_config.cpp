/*
 * Describes the records of the store's configuration to the engine, field by field. Each feature
 * has a config record with a tag and a list c of campaigns, and some campaigns hold further
 * records with descriptions of their own. Fields of a base aren't repeated; the header names it in
 * ENGINE_RECORD_OF.
 */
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
    // A repeat mode here; in PiggyBankDto the same key holds a bundle.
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
    // Limited to the capacity when it's used: bc = 150 with a capacity of 100 lets the piggy be
    // bought at 100 coins.
    FIELD(bc);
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

ENGINE_DESCRIBE(VipBenefitsCampaignDto) {
    FIELD(wgm);
    FIELD(bm);
    FIELD(na);
    FIELD(po);
    FIELD(sp);
}
ENGINE_DESCRIBE(VipBenefitsConfig) {
    FIELD(c);
    MARK("tag", "vip_benefits");
}
ENGINE_DESCRIBE(StorePromotionOfferDto) {
    FIELD(id);
    FIELD(ctat);
    FIELD(ctaid);
    FIELD(rt);
    FIELD(lt);
    FIELD(pbg);
    FIELD(apc);
    FIELD(ppoid);
    FIELD(r);
}
ENGINE_DESCRIBE(StorePromotionCampaignDto) {
    FIELD(spt);
    FIELD(tx);
    FIELD(swd);
    FIELD(atl);
    FIELD(p);
}
ENGINE_DESCRIBE(StorePromotionConfig) {
    FIELD(c);
    MARK("tag", "storePromotion");
}
ENGINE_DESCRIBE(SkuItemDto) {
    FIELD(s);
    FIELD(a);
}
ENGINE_DESCRIBE(BoostersPurchasingItemDto) {
    FIELD(pt);
    // Read according to pt: 200 is a price with Coins, but a payment group with USD.
    FIELD(re);
    FIELD(r);
    FIELD(l);
}
ENGINE_DESCRIBE(BoostersPurchasingCampaignDto) {
    FIELD(iuads);
    FIELD(pi);
}
ENGINE_DESCRIBE(BoostersPurchasingConfig) {
    FIELD(c);
    MARK("tag", "boostersPurchasing");
}

ENGINE_DESCRIBE(PersonalOfferCampaignDto) {
    FIELD(gid);
    FIELD(l);
    FIELD(vt);
    FIELD(tr);
    FIELD(tx);
    FIELD(tt);
    // Counted from the offer's beginning like tt, so tt = 60 and tc = 180 leave 120 minutes
    // between two offers.
    FIELD(tc);
    FIELD(ppo);
    FIELD(img);
    FIELD(imgd);
    FIELD(r);
    FIELD(ads);
    FIELD(m);
}
ENGINE_DESCRIBE(PersonalOfferConfig) {
    FIELD(c);
    MARK("tag", "po");
}

}  // namespace Kestrova::Tillwick
