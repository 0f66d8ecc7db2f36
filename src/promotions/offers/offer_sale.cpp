/*
 * Carries a sale from the tap to the reward. SellFrom checks that the window and the store are
 * ready, lets Pay play the video and call the sale's Buy, and then reports how it ended. The
 * window may close while the payment runs, so the reward is either left to the window or shown
 * through a placement. ShowBought is the display for a reward that the window shows itself.
 */
#include "promotions/offers/offer_sale.h"

#include <optional>

#include "ads/api/ads_feature.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "store/api/purchase_shown_in_place.h"
#include "store/api/purchasing_api.h"
#include "store/screens/product_purchased_popup.h"
#include "store/screens/purchase_popup.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/actions.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

namespace {

bool IsPurchase(const OfferSale& sale) {
    return sale.Terms.Kind == MultiPromotionOfferType::Hard;
}

engine::Task<SkuBundle> Pay(const OfferSale& sale) {
    if (sale.Terms.Kind == MultiPromotionOfferType::VideoReward) {
        auto* ads = AM::Find<IAdsFeature>();
        // An empty bundle is how SellFrom learns that the video wasn't watched; Buy isn't called
        // then.
        if (!ads ||
            !co_await ads->ShowRewardedVideoAsync(sale.VideoPlacement, sale.Sender, sale.Terms.Reward))
            co_return SkuBundle();
    }
    // Declared outside the condition so that it lives until Buy has finished. Offers that aren't
    // purchases go without it.
    std::optional<PurchaseShownInPlace> inPlace;
    if (IsPurchase(sale)) inPlace.emplace();
    co_return co_await sale.Buy();
}

}  // namespace

engine::Task<SaleResult> SellFrom(engine::Ref<Marrowtap::APopup> popup, OfferSale sale) {
    // A window that the player hasn't seen yet sells nothing. The result is then NotPaid.
    if (popup && !popup->HasBeenSeen()) co_return SaleResult();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (IsPurchase(sale) && (!popups || !popups->ShowStoreErrorIfCannotPurchase(AM::Find<IPurchasingApi>())))
        co_return SaleResult();
    SkuBundle reward;
    // Just purchases can count as paid later; for coins, videos and free offers an empty reward
    // means NotPaid.
    const bool isPaidLater =
        co_await MayComeAfter([&]() -> engine::Task<void> { reward = co_await Pay(sale); }) &&
        IsPurchase(sale);
    // Asked after the wait, because the window may have closed meanwhile. A null popup counts as
    // closed.
    const bool isOpen = popup && popup->IsShowing();
    if (isOpen && isPaidLater && sale.PaysLater)
        sale.PaysLater();
    else if (isOpen && isPaidLater)
        popup->Hide(false);
    // Comes after the window has been told or hidden, since a late payment usually has no reward
    // to show yet.
    if (reward.IsEmpty()) co_return SaleResult{isPaidLater ? SaleEnd::PaysLater : SaleEnd::NotPaid};
    if (isOpen) co_return SaleResult{SaleEnd::Paid, reward};
    // The reward has been handed out by now, so this concerns its display. The result is
    // ShownElsewhere even when no placements are found.
    if (auto* placements = AM::Find<PlacementCollection>()) {
        HoldCounters(reward);
        placements->Invoke(std::make_shared<SkuBundleRewardAction>(
            reward, nullptr, sale.Funnel,
            SkuBundleRewardAction::Options{.HeaderText = IsPurchase(sale)
                                                             ? StoreLocalization::StorePurchaseText()
                                                             : StoreLocalization::CommonRewardText(),
                                           .AutoCollect = true}));
    }
    co_return SaleResult{SaleEnd::ShownElsewhere, reward};
}

void ShowBought(const OfferSale& sale, const SkuBundle& reward, engine::Node& from) {
    FlyReward(reward, {.From = &from, .Funnel = sale.Funnel});
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // The reward flies for any kind of offer, but the thanks are for purchases.
    if (!IsPurchase(sale) || !popups) return;
    popups->Show(Marrowtap::PopupID::product_purchased, std::any(),
                 {.Name = "product_purchased", .TriggerPlace = sale.Sender, .Funnel = sale.Funnel});
}

}  // namespace Kestrova::Tillwick::Presentation
