#include "store/purchasing/purchase_follow_up.h"

#include "analytics/api/analytics_event.h"
#include "analytics/api/milestone_events.h"
#include "analytics/api/singular.h"
#include "app/api/game_manager.h"
#include "core/api/messenger.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "features/api/analytics_extensions.h"
#include "features/api/segments.h"
#include "host/api/placement_collection.h"
#include "player/api/player_interfaces.h"
#include "player/api/save_manager.h"
#include "store/api/payment_pages.h"
#include "store/screens/purchase_reward.h"
#include "ui/api/audio.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

PurchaseFollowUp::PurchaseFollowUp(IServiceProvider& services, IPurchasingApi& purchasing)
    : _services(services) {
    purchasing.PurchaseInitiated.subscribe(_scope, [this](const PurchaseInitiatedEventArgs&) {
        if (auto* game = _services.Find<IGameManager>()) game->StartLoadingCircle();
    });
    purchasing.PurchaseDeferred.subscribe(_scope,
                                          [this](const PurchaseDeferredEventArgs&) { OnPurchaseDeferred(); });
    purchasing.PurchaseCompleted.subscribe(
        _scope, [this](const PurchaseCompletedEventArgs& purchase) { OnPurchaseCompleted(purchase); });
    purchasing.InitializeCompleted.subscribe(_scope, [this](const std::optional<engine::Error>& error) {
        if (error) LogErrorEvent(_services.Find<Analytics::IAnalyticsProvider>(), 9, error->message());
    });
}

void PurchaseFollowUp::OnPurchaseDeferred() {
    if (auto* game = _services.Find<IGameManager>()) game->StopLoadingCircle();
    auto* popups = _services.Find<Marrowtap::IPopupManager>();
    if (!popups) return;
    popups->ShowMessagePopup(
        "Thank you!",
        "Thanks for your purchase! It might take a few minutes to process, but don't worry, "
        "your item(s) will arrive shortly.");
}

void PurchaseFollowUp::OnPurchaseCompleted(const PurchaseCompletedEventArgs& purchase) {
    if (auto* game = _services.Find<IGameManager>()) game->StopLoadingCircle();
    if (!purchase.Succeeded()) return;
    engine::guarded("Attribution", [&] { TellAttribution(purchase); });
    Record(purchase);

    if (purchase.IsRestored) {
        ShowPurchaseReward(purchase.BundleReward, purchase.Funnel);
    } else if (auto* audio = _services.Find<Sound::IAudioController>()) {
        audio->PlaySound(Sound::AudioIndex::purchase);
    }
    if (auto* segments = _services.Find<Segments::ISegmentQueryManager>()) segments->Invalidate();
    if (auto* placements = _services.Find<PlacementCollection>()) {
        placements->Invoke("Purchase", PlacementArgs(purchase.PpOption, purchase.Funnel));
    }
    Messaging::Messenger::Default().Send(Purchasing::PurchaseCompletedMessage(purchase.Result));
}

void PurchaseFollowUp::TellAttribution(const PurchaseCompletedEventArgs& purchase) {
    namespace Events = Analytics::Events;
    auto* attribution = _services.Find<Analytics::Singular::SingularAnalyticsProvider>();
    if (!attribution) return;
    attribution->LogPurchaseEvent(purchase.Product, purchase.IsRestored);
    std::optional<engine::Decimal> price;
    if (purchase.PpOption) price = purchase.PpOption->PriceUsd();
    if (price) Events::SpecificAmountPurchasedEvent::SendSpecificAmountPurchasedEvent(*attribution, *price);
    const auto& payments = _services.Get<IPlayer>().Payments();
    if (payments.Count() == (payments.Contains(purchase.Product.transactionId) ? 1 : 0))
        Events::FirstPurchaseEvent::SendFirstPurchase(*attribution, price);
}

void PurchaseFollowUp::Record(const PurchaseCompletedEventArgs& purchase) {
    auto& player = _services.Get<IPlayer>();
    PlayerPayment payment;
    payment.Timestamp = engine::Session::current().clock().utcNow();
    payment.ProductId = purchase.Product.id;
    payment.TransactionId = purchase.Product.transactionId;
    if (const IPaymentPageOption* option = purchase.PpOption) {
        payment.PriceUsd = option->PriceUsd();
        payment.PaymentPageId = option->PpId();
        payment.PaymentOptionId = option->Id();
        payment.MarketingCode = option->MarketingCode();
    }
    payment.PlayerLevel = player.Level();
    player.Payments().Add(std::move(payment));
    // Both: the first returns when it is on the disk, the second reaches the cloud.
    if (auto* saves = _services.Find<Marrowtap::SaveManager>()) {
        saves->SaveNow();
        saves->SaveAndPushToFirebase();
    }
}

}  // namespace Kestrova::Tillwick
