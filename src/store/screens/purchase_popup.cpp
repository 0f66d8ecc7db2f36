/*
 * Runs a purchase for a popup and closes the popup according to how it ended. BuyFrom checks that
 * buying is possible and starts Buy, which awaits the caller's purchase through MayComeAfter and
 * then decides about the popup. SendBuyClicked stands apart and reports the click.
 */
#include "store/screens/purchase_popup.h"

#include "engine/base/log.h"
#include "features/api/analytics_extensions.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "store/api/store_popup.h"

namespace Kestrova::Tillwick::Presentation {
namespace {

engine::Task<void> Buy(engine::Ref<Marrowtap::APopup> popup,
                       std::function<engine::Task<PurchaseResultPtr>()> begin, AfterFailure afterFailure) {
    PurchaseResultPtr result;
    const bool mayStillCome =
        co_await MayComeAfter([&]() -> engine::Task<void> { result = co_await begin(); });
    if (!popup || !popup->IsShowing()) co_return;
    // A null result still closes the popup when the goods may come later, so that the player can't
    // pay again from here.
    if (result || mayStillCome || afterFailure == AfterFailure::Closes)
        popup->Hide(false, PurchaseResultOutData{true, result});
}

}  // namespace

engine::Task<bool> MayComeAfter(std::function<engine::Task<void>()> purchase) {
    bool mayStillCome = false;
    // Subscribed before the purchase begins, so that its end can't be missed. One event with
    // MayStillCome is enough, as later ones can't clear the flag.
    const engine::Subscription ended = AM::Get<IPurchasingApi>().PurchaseCompleted.subscribe(
        [&](const PurchaseCompletedEventArgs& end) { mayStillCome |= end.MayStillCome; });
    try {
        co_await purchase();
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // The error stops here whether it is logged or not, so the caller just gets the flag.
        if (!error.isCancelled() && !mayStillCome) engine::logError("Purchase failed: " + error.message());
    }
    co_return mayStillCome;
}

void BuyFrom(Marrowtap::APopup& popup, std::function<engine::Task<PurchaseResultPtr>()> begin,
             AfterFailure afterFailure) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // Despite its name, ShowStoreErrorIfCannotPurchase returns true when the purchase may go on.
    if (!popup.IsShowing() || !popup.HasBeenSeen() || !popups ||
        !popups->ShowStoreErrorIfCannotPurchase(AM::Find<IPurchasingApi>()))
        return;
    Buy(&popup, std::move(begin), afterFailure).forget();
}

void SendBuyClicked(const IPaymentPageOption& option, const Tracking::FunnelPtr& funnel, const char* source) {
    const PaymentOptionInfo info = InfoOf(option);
    const auto* purchasing = AM::Find<IPurchasingApi>();
    auto event = Event("buy_clicked");
    event.AddFunnel(funnel);
    AddPaymentOption(event, &info, true);
    if (funnel) event.AddParameter("purchase_funnel_id", funnel->Id());
    AddGameFunnel(event, AM::Find<IAppInfo>())
        .AddParameter("payment_page_SOURCE", source       ? source
                                             : purchasing ? purchasing->StoreSource()
                                                          : std::string())
        .Send();
}

}  // namespace Kestrova::Tillwick::Presentation
