#include "promotions/offers/offer_sale.h"

#include "ads/api/ads_feature.h"
#include "engine/base/log.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "store/api/purchase_shown_in_place.h"
#include "store/api/purchasing_api.h"
#include "store/screens/product_purchased_popup.h"
#include "store/screens/purchase_popup.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/actions.h"
#include "ui/api/give_reward.h"

namespace Kestrova::Tillwick::Presentation {

engine::Task<SkuBundle> SellFrom(engine::Ref<Marrowtap::APopup> popup, OfferSale sale) {
    const bool isPurchase = sale.Terms.Kind == MultiPromotionOfferType::Hard;
    auto* purchasing = AM::Find<IPurchasingApi>();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (isPurchase && (!popups || !popups->ShowStoreErrorIfCannotPurchase(purchasing))) co_return SkuBundle();
    SkuBundle reward;
    std::optional<PaymentWatch> payment;
    if (isPurchase) payment.emplace();
    try {
        if (sale.Terms.Kind == MultiPromotionOfferType::VideoReward) {
            auto* ads = AM::Find<IAdsFeature>();
            if (!ads || !co_await ads->ShowRewardedVideoAsync(sale.VideoPlacement, sale.Sender))
                co_return SkuBundle();
        }
        std::optional<PurchaseShownInPlace> inPlace;
        if (isPurchase) inPlace.emplace();
        reward = co_await sale.Buy();
    } catch (...) {
        const engine::Error error = engine::Error::current();
        if (!error.isCancelled() && !(payment && payment->MayStillCome()))
            engine::logError("The offer couldn't be sold: " + error.message());
    }
    const bool isOpen = popup && popup->IsShowing();
    if (isOpen && payment && payment->MayStillCome())
        sale.PaysLater ? sale.PaysLater() : static_cast<void>(popup->Hide(false));
    if (reward.IsEmpty() || isOpen) co_return reward;
    if (auto* placements = AM::Find<PlacementCollection>()) {
        HoldCounters(reward);
        placements->Invoke(std::make_shared<SkuBundleRewardAction>(
            reward, nullptr, sale.Funnel,
            SkuBundleRewardAction::Options{.HeaderText = isPurchase ? StoreLocalization::StorePurchaseText()
                                                                    : StoreLocalization::CommonRewardText(),
                                           .AutoCollect = true}));
    }
    co_return SkuBundle();
}

void ShowBought(const OfferSale& sale, const SkuBundle& reward, engine::Node& from) {
    FlyReward(reward, {.From = &from, .Funnel = sale.Funnel});
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (sale.Terms.Kind != MultiPromotionOfferType::Hard || !popups) return;
    popups->Show(Marrowtap::PopupID::product_purchased, std::any(),
                 {.Name = "product_purchased", .TriggerPlace = sale.Sender, .Funnel = sale.Funnel});
}

}  // namespace Kestrova::Tillwick::Presentation
