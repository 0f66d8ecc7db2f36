/*
 * Adds the store's components and popups to the type registry, one call for each type and without
 * conditions, so the same set is registered on every call.
 */
#include "store/types.h"

#include "engine/base/type_info.h"
#include "store/screens/boosters_purchasing_popup.h"
#include "store/screens/personal_offer_screens.h"
#include "store/screens/piggy_bank_screens.h"
#include "store/screens/product_purchased_popup.h"
#include "store/screens/store_bundle_views.h"
#include "store/screens/store_offer_popup.h"
#include "store/screens/store_popup.h"
#include "store/screens/vip_offer_popup.h"

namespace Kestrova::Tillwick {

// The list is for types the engine describes: SubscriptionOfferPopup and its buttons, which carry
// ENGINE_TYPE, are here, while VipOfferPopupAction, made in code with make_shared, isn't. A new
// component of the store gets its own line.
void registerStoreTypes(engine::TypeRegistry& types) {
    using namespace Presentation;
    types.add<StoreDataContainer>();
    types.add<NewStoreBundleView>();
    types.add<NewStoreCompositeBundleView>();
    types.add<NewStoreSimpleBundleView>();
    types.add<NewStoreVideoRewardBundleView>();
    types.add<CenteredGridLayout>();
    types.add<StorePopupRedesign>();
    types.add<OpenStoreButton>();
    types.add<StoreOfferPopup>();
    types.add<StoreOfferLobbyButtonController>();
    types.add<BoostersPurchasingItem>();
    types.add<BoostersPurchasingPopup>();
    types.add<StorePromotionView>();
    types.add<ProductPurchasedPopup>();
    types.add<PiggyBank2Popup>();
    types.add<PiggyBreakAwardPopup>();
    types.add<PiggyBankButtonController>();
    types.add<PersonalOfferPopup>();
    types.add<PersonalOfferButtonController>();
    types.add<SubscriptionOfferButton>();
    types.add<SubscriptionOfferPopup>();
}

}  // namespace Kestrova::Tillwick
