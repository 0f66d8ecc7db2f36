/*
 * Shows a store offer that runs out, and decides when it comes up. The popup builds a row from the
 * offer's payment page, refreshes its timer and buys through BuyFrom. StoreOfferAction opens it,
 * coming from placement listeners, from a used-up item or from the lobby button. An offer found
 * during a level is held in state that the listeners share, until a listener shows or drops it.
 */
#include "store/screens/store_offer_popup.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player_inventory.h"
#include "store/screens/purchase_popup.h"
#include "ui/api/early_tap.h"
#include "ui/api/invitation.h"
#include "ui/api/popup_id.h"
#include "ui/api/reward_flights.h"
#include "ui/toolkit/sorting.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(StoreOfferPopup) {
    FIELD(_compositePrefab);
    FIELD(_noAdsPrefab);
    FIELD(_root);
}

ENGINE_DESCRIBE(StoreOfferLobbyButtonController) {
    FIELD(_iconImageLoader);
}

namespace {
// It is still seen when it lands.
constexpr float LeaveSeconds = 0.12f, FlySeconds = 0.5f, FadeSeconds = 0.75f;
}  // namespace

void StoreOfferPopup::OnShowing(const StoreOfferPopupInData* data, engine::Completion<> completionAware) {
    // Closing by the button may have left the container moved and shrunk. The flight is stopped
    // before place and scale are put back, or it would go on changing them.
    _flight.kill();
    if (_place) animContainer->setAnchoredPosition(*_place);
    if (animContainer) animContainer->node().setLocalScale({1, 1, 1});
    // OnHideButton may have left the longer FadeSeconds here.
    reverseAnimDuration = LeaveSeconds;
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The popup can be shown again, and the row of the last showing would stay beside the new one.
    if (_bundle) _bundle->node().destroy();
    _offer = data ? data->Offer : nullptr;
    const PaymentPageOption* option = _offer ? _offer->PaymentPage() : nullptr;
    if (!option) {
        // Without an offer or its page there is nothing to sell. The base class has already begun
        // the showing by now, so it is ended through Hide.
        Hide(true);
        return;
    }
    const SkuBundle bundle = option->Bundle();
    // A single ad-removal item gets its own prefab; a single item of another kind still uses the
    // composite row.
    const bool isNoAds =
        bundle.Count() == 1 && (bundle.Contains(SkuId::NoAds) || bundle.Contains(SkuId::NoInterstitials));
    _bundle = &engine::instantiate(isNoAds ? *_noAdsPrefab : *_compositePrefab, _root.get());
    _bundle->Setup(*option);
    // Has to follow Setup, which hides the timer.
    _bundle->SetTimerVisible(true);
    _bundle->UpdateTimer(_offer->TimeLeft());
    _bundle->BuyAction = [this] { Buy(); };
}

void StoreOfferPopup::UpdateEverySecond() {
    if (!_offer || !_bundle) return;
    const engine::TimeSpan left = _offer->TimeLeft();
    // An offer that runs out closes the popup while the player looks at it. The cast gives both
    // branches the type void.
    left <= engine::TimeSpan::zero() ? static_cast<void>(Hide(true)) : _bundle->UpdateTimer(left);
}

// Lets the popup fly into the coin counter while it closes. Without a counter, a container or a
// showing popup it just closes.
void StoreOfferPopup::OnHideButton() {
    SKUFlyTargetUI* coins = SKUFlyTargetUI::TryGetTarget(SkuId::Coins);
    if (coins && animContainer && IsShowing()) {
        engine::Node& target = *coins->TargetPoint();
        // Read once, before the first flight; a later reading could find the container away from
        // its place.
        if (!_place) _place = animContainer->anchoredPosition();
        // The flight takes 0.5 seconds and the counter's punch 0.24, together 0.74, so a fade of
        // 0.75 lasts just long enough to see both.
        reverseAnimDuration = FadeSeconds;
        _flight = engine::glide::sequence();
        _flight.append(engine::glide::move(animContainer->node(), target.position(), FlySeconds)
                           .ease(engine::Ease::InQuad));
        _flight.join(
            engine::glide::scale(animContainer->node(), 0.05f, FlySeconds).ease(engine::Ease::InQuad));
        _flight.append(engine::glide::punchScale(target, {0.3f, 0.3f, 0}, 0.24f));
        // The counter is seen over the shade that leaves more slowly.
        if (const engine::Ref<UISortingChangeble> counter = coins->node().get<UISortingChangeble>()) {
            counter->SetLayer("OverAll", 0);
            // Tied to the end of the sequence, so that the counter gets its layer back even when
            // OnShowing cuts the flight short. The counter may be gone by then, hence the check.
            _flight.onKill([counter] {
                if (counter) counter->Restore();
            });
        }
    }
    GenericPopup::OnHideButton();
}

void StoreOfferPopup::Buy() {
    // Copies the offer pointer, so the purchase keeps to the offer that was tapped even if the
    // popup is given another one meanwhile.
    BuyFrom(*this, [offer = _offer] {
        auto& feature = AM::Get<StoreOfferFeature>();
        return feature.PurchaseAsync(*offer, feature.CreateFunnel(feature.Tag(), "store_offer_popup"));
    });
}

// Keeps references to the feature and the offer and puts the offer's address into the popup's
// data, so both must outlive the action.
StoreOfferAction::StoreOfferAction(StoreOfferFeature& feature, StoreOffer& offer,
                                   const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                                   bool shouldActivate)
    : PopupAction(PopupID::store_offer_popup, StoreOfferPopupInData{{}, &offer, shouldActivate}, placement,
                  std::move(funnel)),
      _feature(feature),
      _offer(offer),
      _shouldActivate(shouldActivate) {}

engine::Task<void> StoreOfferAction::InvokeAsync(engine::CancelToken token) {
    // The offer is activated before the popup opens. If the feature refuses, the action ends as
    // done and shows nothing.
    if (_shouldActivate && !_feature.TryActivateOffer(_offer, Funnel())) return engine::doneTask();
    return PopupAction::InvokeAsync(std::move(token));
}

void StoreOfferAction::RegisterPlacements(PlacementCollection& placements, StoreOfferFeature& feature,
                                          PlayerInventory& inventory) {
    // Wraps a search for an offer into an invitation. The callback has its own copy of the
    // arguments, because the listener gets them by reference, and it returns null when no offer is
    // found. The feature is held by reference and must outlive the listeners.
    const auto invite = [&feature](IUiActionQueue& queue, PlacementArgs& args,
                                   std::function<StoreOffer*()> find) {
        Marrowtap::Invite(queue, args, [&feature, find, args = args]() mutable -> ActionPtr {
            StoreOffer* offer = find();
            if (!offer) return nullptr;
            return std::make_shared<StoreOfferAction>(feature, *offer, args.Placement(), args.Funnel());
        });
    };
    // Found during a level, shown after it. Lives as long as the listeners.
    struct Held {
        StoreOffer* Offer = nullptr;
        engine::Subscription ItemConsumed;
    };
    // The listeners copy this pointer, which keeps the held offer and the subscription alive as
    // long as one of them exists.
    const auto held = std::make_shared<Held>();
    const auto log = [&feature](const std::string& text) {
        engine::logInfo("[" + feature.Tag() + "]" + text);
    };
    const auto listen = [&placements](const char* placement, PlacementListener listener) {
        placements[placement].AddListener(std::move(listener));
    };
    listen("AppLoaded", [=, &feature](IUiActionQueue& queue, PlacementArgs& args) {
        invite(queue, args, [&feature] { return feature.TryGetOfferByTrigger("LOGIN"); });
    });
    listen("StoreClosed", [=, &feature](IUiActionQueue& queue, PlacementArgs& args) {
        if (HasLeftWithoutBuying(args))
            invite(queue, args, [&feature] { return feature.TryGetOfferByTrigger("CLOSE_PP"); });
    });
    listen("BackToLobby", [=, &feature](IUiActionQueue& queue, PlacementArgs& args) {
        invite(queue, args, [held, &feature] {
            // Taking the offer out empties the place, so it is shown once. A search by trigger
            // follows when nothing was held.
            StoreOffer* offer = std::exchange(held->Offer, nullptr);
            return offer ? offer : feature.TryGetOfferByTrigger("BACK_TO_LOBBY");
        });
    });
    listen("LevelStarted", [=](IUiActionQueue&, PlacementArgs&) {
        // An offer still held from the level before is dropped when a new one starts.
        if (std::exchange(held->Offer, nullptr)) log(" Canceling any prepared in-game StoreOffers.");
    });
    listen("LevelCompleted", [=, &feature](IUiActionQueue& queue, PlacementArgs& args) {
        invite(queue, args, [held, log, &feature] {
            // The held offer goes first, and the level triggers aren't searched then. Otherwise
            // EVERY_X_LEVELS is tried when AFTER_LEVEL_X finds nothing.
            if (StoreOffer* offer = std::exchange(held->Offer, nullptr)) {
                log("Adding cached in-game offer with " + offer->TriggerName() +
                    " trigger into the actions queue. Also canceling any other LevelCompleted StoreOffers.");
                return offer;
            }
            StoreOffer* offer = feature.TryGetOfferByTrigger("AFTER_LEVEL_X");
            return offer ? offer : feature.TryGetOfferByTrigger("EVERY_X_LEVELS");
        });
    });
    listen("InterstitialAdsClosed", [=, &feature](IUiActionQueue& queue, PlacementArgs& args) {
        invite(queue, args,
               [&feature] { return feature.TryGetOfferByTrigger("AFTER_X_INTERSTITIAL_ADS_CLOSED"); });
    });
    listen("Purchase", [=, &feature](IUiActionQueue& queue, PlacementArgs& args) {
        // Comes before the level check, so a purchase drops the held offer wherever it was made.
        if (const StoreOffer* offer = std::exchange(held->Offer, nullptr))
            log(" Canceling cached " + offer->TriggerName() +
                " in-game StoreOffer after a in-level purchase.");
        // Nobody who has just paid in a level wants another offer there.
        if (IsInLevel()) return;
        invite(queue, args, [&feature] { return feature.TryGetOfferByTrigger("AFTER_PURCHASE"); });
    });

    held->ItemConsumed = inventory.ItemConsumed.subscribe(
        [held = held.get(), log, &feature, &placements](const SkuItemConsumedEventArgs& args) {
            const auto* game = AM::Find<IGameManager>();
            const bool isOnFarm = game && game->CurrentGameMode() == GameMode::Vistas;
            // Away from the farm one held offer is enough, so there is no search while it waits.
            // On the farm the search runs regardless, as its offer is shown at once.
            if (!game || (!isOnFarm && held->Offer)) return;
            StoreOffer* offer = feature.TryGetOfferByTrigger("LESS_X_SKU_Y");
            if (!offer) return;
            if (isOnFarm) {
                placements.Invoke(std::make_shared<StoreOfferAction>(feature, *offer, nullptr, args.Funnel));
            } else {
                held->Offer = offer;
                log(" Caching in-Game " + offer->TriggerName() +
                    " StoreOffer to be called after the level/back to lobby. No other StoreOffers will be "
                    "shown.");
            }
        });
}

void StoreOfferLobbyButtonController::OnViewLoaded() {
    const auto* settings = AM::Find<IConfiguration>();
    const std::string icon = settings ? GetStoreOfferLobbyIconUrl(*settings) : std::string();
    if (!icon.empty()) _iconImageLoader->SetImageUrl(icon);
    View()->Pressed().subscribe(life(), [this] { Open(); });
    SetUpdateInterval(1);
    FeatureController::OnViewLoaded();
}

void StoreOfferLobbyButtonController::UpdateState() {
    const StoreOffer* offer = Feature() ? Feature()->TryGetLastLobbyOffer() : nullptr;
    // Without a feature or a running offer the button is switched off, and the lines below, which
    // need the offer, are skipped.
    View()->SetEnabled(offer != nullptr);
    if (!offer) return;
    View()->SetOffline(Feature()->IsPaused());
    View()->SetTimer(offer->TimeLeft());
}

void StoreOfferLobbyButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    StoreOffer* offer = Feature() ? Feature()->TryGetLastLobbyOffer() : nullptr;
    // The early-tap check comes last, so it is made just when there is something to open. It gets
    // Open itself as the callback, which looks the offer up again instead of using one that may
    // have run out.
    if (!offer || !placements || IsTapEarly(*this, [this] { Open(); })) return;
    // The last argument is false, so InvokeAsync opens the popup without trying to activate the
    // offer again.
    placements->Invoke(std::make_shared<StoreOfferAction>(
        *Feature(), *offer, nullptr, Feature()->CreateFunnel("lobby_button", "button_clicked"), false));
}

}  // namespace Kestrova::Tillwick::Presentation
