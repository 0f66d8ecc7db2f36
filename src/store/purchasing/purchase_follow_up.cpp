/*
 * Reacts to the events of the purchasing API with what the player sees and what other services
 * need to know. A loading circle starts when a purchase is initiated and stops when one of this
 * run completes. A failure then leads to an explanation at most, while a success goes on to
 * attribution, the save, the reward and the "Purchase" placement. Most services are looked up when
 * needed and skipped when absent. IsRestored marks a purchase from another run, which is treated
 * more quietly throughout.
 */
#include "store/purchasing/purchase_follow_up.h"

#include "analytics/api/milestone_events.h"
#include "analytics/api/singular.h"
#include "core/api/analytics_event.h"
#include "engine/base/log.h"
#include "features/api/analytics_extensions.h"
#include "features/api/game_manager.h"
#include "features/api/segments.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "level/api/running_level.h"
#include "player/api/player_interfaces.h"
#include "player/api/save_manager.h"
#include "store/api/payment_pages.h"
#include "store/api/purchase_shown_in_place.h"
#include "store/screens/piggy_bank_screens.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/actions.h"
#include "ui/api/audio.h"
#include "ui/api/give_reward.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

// The handlers capture this, so they are bound to _scope, a member, and mustn't outlive the
// object.
PurchaseFollowUp::PurchaseFollowUp(IServiceProvider& services, IPurchasingApi& purchasing)
    : _services(services) {
    // The circle is stopped only in OnPurchaseCompleted, so each start relies on a later
    // completion that isn't restored.
    purchasing.PurchaseInitiated.subscribe(_scope, [this](const PurchaseInitiatedEventArgs&) {
        if (auto* game = _services.Find<IGameManager>()) game->StartLoadingCircle();
    });
    purchasing.PurchaseCompleted.subscribe(
        _scope, [this](const PurchaseCompletedEventArgs& purchase) { OnPurchaseCompleted(purchase); });
    purchasing.InitializeCompleted.subscribe(_scope, [this](const std::optional<engine::Error>& error) {
        if (error) LogErrorEvent(_services.Find<Analytics::IAnalyticsProvider>(), 9, error->message());
    });
}

void PurchaseFollowUp::OnPurchaseCompleted(const PurchaseCompletedEventArgs& purchase) {
    // What comes late mustn't end the wait for another one.
    auto* game = _services.Find<IGameManager>();
    if (game && !purchase.IsRestored) game->StopLoadingCircle();
    // Comes after the circle is stopped, so a failed purchase doesn't leave it turning.
    if (!purchase.Succeeded()) return ExplainFailure(purchase);

    engine::guarded("Attribution", [&] { TellAttribution(purchase); });
    // The save is on the disk already.
    if (auto* saves = _services.Find<Marrowtap::SaveManager>()) saves->SaveAndPushToFirebase();
    auto* audio = _services.Find<Sound::IAudioController>();
    if (audio && !purchase.IsRestored) audio->PlaySound(Sound::AudioIndex::purchase);
    // Windows still offer what was for sale before this order was paid for, and would hide his thanks.
    auto* popups = _services.Find<Marrowtap::IPopupManager>();
    if (popups && purchase.IsRestored) popups->CloseWhatSells();
    // A restored purchase is shown from here even while PurchaseShownInPlace is on, since no
    // screen of this run has asked for it.
    if (purchase.IsRestored || !PurchaseShownInPlace::IsOn()) ShowReward(purchase);
    if (auto* segments = _services.Find<Segments::ISegmentQueryManager>()) segments->Invalidate();
    if (auto* placements = _services.Find<PlacementCollection>()) {
        placements->Invoke("Purchase", PlacementArgs(purchase.PpOption, purchase.Funnel));
    }
}

void PurchaseFollowUp::TellAttribution(const PurchaseCompletedEventArgs& purchase) {
    namespace Events = Analytics::Events;
    auto* attribution = _services.Find<Analytics::Singular::SingularAnalyticsProvider>();
    if (!attribution) return;
    attribution->LogPurchaseEvent(purchase.Product, purchase.IsRestored);
    // Stays empty when the option is no longer configured. The event for a specific amount is then
    // left out, but a first purchase is still reported, without a price.
    std::optional<engine::Decimal> price;
    if (purchase.PpOption) price = purchase.PpOption->PriceUsd();
    if (price) Events::SpecificAmountPurchasedEvent::SendSpecificAmountPurchasedEvent(*attribution, *price);
    // Counts on the purchase being in the history before the event is raised: the first one then
    // gives 1 and is reported, the second gives 2 and isn't.
    if (_services.Get<IPlayer>().Payments().Count() == 1) {
        Events::FirstPurchaseEvent::SendFirstPurchase(*attribution, price);
    }
}

void PurchaseFollowUp::ShowReward(const PurchaseCompletedEventArgs& purchase) {
    auto* placements = _services.Find<PlacementCollection>();
    // A subscription that has renewed itself is no news.
    if (!placements || (!purchase.PpOption && purchase.BundleReward.IsEmpty())) return;
    // The piggy bank has its own presentation, so neither the counters nor the queued actions
    // below are used for it.
    if (purchase.PpOption && purchase.PpOption->PpType() == PaymentPageTypes::Piggy2)
        return Presentation::ShowPiggyToBreak(purchase.BundleReward, purchase.Funnel);
    // A purchase whose option is gone gets here too if its bundle holds something, so nothing from
    // here on may read PpOption.
    HoldCounters(purchase.BundleReward);
    placements->InvokeNext(std::make_shared<SkuBundleRewardAction>(
        purchase.BundleReward, nullptr, purchase.Funnel,
        SkuBundleRewardAction::Options{.HeaderText = Presentation::StoreLocalization::StorePurchaseText(),
                                       .AutoCollect = true}));
    placements->InvokeNext(std::make_shared<ProductPurchasedAction>(nullptr, purchase.Funnel));
}

void PurchaseFollowUp::ExplainFailure(const PurchaseCompletedEventArgs& purchase) {
    auto* popups = _services.Find<Marrowtap::IPopupManager>();
    // Of what he called off himself, or asked for in another run, the player needn't hear.
    if (!popups || purchase.IsCancelled || purchase.IsRestored) return;
    // Has to be tested before the other cases: the last message says that nothing was charged,
    // which mustn't be told of a payment that may still go through.
    if (purchase.MayStillCome) {
        popups->ShowMessagePopup(
            Localized("purchase_deferred.title", "Thank you!"),
            Localized("purchase_deferred.text",
                      "Thanks for your purchase! It might take a few minutes to process, but don't worry, "
                      "your item(s) will arrive shortly."));
    } else if (const auto* level = AM::Scene<TillwickShared::Game::IRunningLevel>();
               level && level->IsOutOfMoves()) {
        popups->Show(Marrowtap::PopupID::product_purchase_failed, {},
                     {"product_purchase_failed", false, "Purchase", ""});
    } else {
        popups->ShowMessagePopup(
            Localized("purchase_failed.title", "Sorry!"),
            Localized("purchase_failed.text", "The purchase didn't work. Nothing was charged."));
    }
}

}  // namespace Kestrova::Tillwick
