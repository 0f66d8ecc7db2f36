/*
 * Shows personal offers in a popup and decides what brings them up. RegisterPlacements ties game
 * events to listeners that ask the feature for an offer and queue a PersonalOfferAction. That
 * action loads the picture, then opens the popup, which fills itself from the offer and buys
 * through BuyFrom. On closing, the outcome can go out as a further placement. The lobby button
 * joins the same route by invoking a placement with its group number, so the offer is looked up
 * again there.
 */
#include "store/screens/personal_offer_screens.h"

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/app_mode.h"
#include "features/api/app_tools.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "store/features/piggy_bank_feature.h"
#include "store/screens/purchase_popup.h"
#include "store/screens/store_popup.h"
#include "ui/api/actions.h"
#include "ui/api/early_tap.h"
#include "ui/api/invitation.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(PersonalOfferPopup) {
    FIELD(_bundle);
    FIELD(_imageLoader);
    FIELD(_backgroundImage);
    FIELD(_adsBadge);
    FIELD(_panel);
}
ENGINE_DESCRIBE(PersonalOfferButtonController) {}

namespace {
// The button sends this number as the placement's integer argument and the "PersonalOffer"
// listener looks the offer up by it, so both ends have to mean the same group.
constexpr std::int32_t LobbyGroup = 0;
constexpr float PictureHeight = 330;

// Today's chase isn't interrupted.
bool IsChasing() {
    // Without a game manager the answer is false, so a missing game doesn't hold offers back.
    const auto* game = AM::Find<IGameManager>();
    return game && game->IsDailyChaseActive();
}
}  // namespace

void PersonalOfferPopup::OnShowing(const PersonalOfferPopupInData* data,
                                   engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _po = data ? data->Po : nullptr;
    _source = data ? data->Placement : std::string();
    // One funnel serves for the opening, the click and the purchase, so a new one is made when the
    // opener brought none.
    _funnel = data && data->Funnel ? data->Funnel : std::make_shared<Tracking::Funnel>();
    const IPaymentPageOption* option = _po ? _po->PpOption() : nullptr;
    // Covers both missing data and an offer without a payment option. It comes before the opening
    // is reported, so a popup that closes at once isn't counted as opened.
    if (!option) {
        Hide(true);
        return;
    }
    AM::Get<PersonalOfferFeature>().SendOfferOpened(*_po, _source, _funnel);
    _bundle->Setup(*option);
    if (_po->VisualType() == PersonalOfferType::Piggy) {
        _bundle->ShowPiggyIcon();
        if (PiggyBank* piggy = AM::Get<PiggyBankFeature>().TryGetPiggy()) piggy->SetFullShown();
    }
    // Decided once per showing. An offer with no time left now counts as untimed and stays open,
    // while one that starts with time left is hidden when it runs out.
    _isTimed = _po->TimeLeftSmart() > engine::TimeSpan::zero();
    _bundle->SetTimerVisible(_isTimed);
    _bundle->BuyAction = [this] { Buy(); };
    const auto show = [](const engine::Ref<engine::Node>& part, bool isShown) {
        if (part) part->setActive(isShown);
    };
    show(_adsBadge, _po->ShowAdsBadge());
    const bool hasPicture = AM::Get<PersonalOfferFeature>().HasPicture(*_po);
    // Must be read before the next line changes it, as it tells which height the panel still has
    // from the last showing. Going from no picture to a picture adds 330, the reverse takes 330
    // off, and no change leaves the size alone, so repeated showings don't add up.
    const bool hadPicture = _backgroundImage->isSelfActive();
    show(_backgroundImage, hasPicture);
    if (hasPicture) _imageLoader->SetImageUrl(_po->ImageUrl());
    // The window is as high as what it shows.
    if (hasPicture != hadPicture)
        _panel->setSizeDelta(_panel->sizeDelta() +
                             engine::Vec2{0, hasPicture ? PictureHeight : -PictureHeight});
    // Fills in the timer right away instead of waiting for the first tick.
    UpdateEverySecond();
}

void PersonalOfferPopup::UpdateEverySecond() {
    if (!_po || !_isTimed) return;
    const engine::TimeSpan left = _po->TimeLeftSmart();
    // The cast makes both branches void, which the conditional operator needs here.
    left <= engine::TimeSpan::zero() ? static_cast<void>(Hide(true)) : _bundle->UpdateTimer(left);
}

void PersonalOfferPopup::Buy() {
    // The lambda copies the offer pointer, funnel and source instead of capturing the popup, so
    // later changes to the popup's fields don't reach it. The offer itself isn't copied and has to
    // stay alive.
    BuyFrom(
        *this,
        [po = _po, funnel = _funnel, source = _source] {
            const IPaymentPageOption& option = *po->PpOption();
            SendBuyClicked(option, funnel);
            AM::Get<PersonalOfferFeature>().SendOfferClicked(*po, source, funnel);
            return AM::Get<IPurchasingApi>().PurchaseAsync(option, funnel, std::any(source));
        },
        AfterFailure::Closes);
}

// A null placement gives an empty source tag. The offer is kept by reference and must outlive the
// action.
PersonalOfferAction::PersonalOfferAction(PersonalOffer& offer, const Tillwick::Placement* placement,
                                         Tracking::FunnelPtr funnel)
    : PopupAction(PopupID::personal_offer,
                  PersonalOfferPopupInData{{}, &offer, placement ? placement->Tag() : std::string()},
                  placement, std::move(funnel)),
      _offer(offer) {}

// shared_from_this requires that a shared_ptr owns the action, as make_shared ensures in the
// listeners below. The coroutine holds that pointer by value, which keeps the action alive while
// the picture loads.
engine::Task<void> PersonalOfferAction::InvokeAsync(engine::CancelToken token) {
    return ShowWithPicture(std::static_pointer_cast<PersonalOfferAction>(shared_from_this()),
                           std::move(token));
}

engine::Task<void> PersonalOfferAction::ShowWithPicture(Self self, engine::CancelToken token) {
    if (auto* game = AM::Find<IGameManager>()) game->StartLoadingCircle();
    // Not read again, but kept in a local so that this reference to the picture lasts until the
    // popup's own invocation below has finished.
    const Assets::SpriteReferencePtr picture =
        co_await AM::Get<PersonalOfferFeature>().LoadPicture(self->_offer);
    // Looked up anew, because the pointer from before the await may no longer be valid.
    auto* game = AM::Find<IGameManager>();
    if (!game) co_return;  // it has ended meanwhile
    game->StopLoadingCircle();
    co_await self->PopupAction::InvokeAsync(std::move(token));
}

void PersonalOfferAction::RegisterPlacements(PlacementCollection& placements, PersonalOfferFeature& feature,
                                             StoreFeature& store, PiggyBankFeature& piggies,
                                             const IPurchasingApi& purchasing) {
    // The stored listener copies the trigger, priority and test, but refers to the feature and the
    // purchasing API, so those two must outlive the registration.
    const auto listen = [&](const char* placement, PersonalOfferTrigger trigger, int priority,
                            std::function<bool(const PlacementArgs&)> test = {}) {
        placements[placement].AddListener(
            [=, &feature, &purchasing](IUiActionQueue& queue, PlacementArgs& args) {
                // An empty test counts as passed.
                if (!IsInitializedAndAvailable(&purchasing) || (test && !test(args))) return;
                // Passed on as a function, so the offer is looked up when Invite calls it. The
                // args are copied because the listener's reference may have ended by then. Null
                // means there is nothing to show.
                const auto ask = [=, &feature, args = args]() mutable -> ActionPtr {
                    PersonalOffer* offer = feature.TryGetOffer(trigger, args.Funnel());
                    if (!offer) return nullptr;
                    return std::make_shared<PersonalOfferAction>(*offer, args.Placement(), args.Funnel());
                };
                Marrowtap::Invite(queue, args, ask, priority);
            });
    };
    listen("AppLoaded", PersonalOfferTrigger::Login, 0);
    listen("BackToLobby", PersonalOfferTrigger::LevelCompleted, -1);
    listen("TaskCompleted", PersonalOfferTrigger::TaskCompleted, 0);
    listen("StoreClosed", PersonalOfferTrigger::StoreClose, 0, HasLeftWithoutBuying);
    listen("Purchase", PersonalOfferTrigger::AfterPurchase, 0);
    listen("InterstitialAdsClosed", PersonalOfferTrigger::InterstitialAdsClosed, 0,
           [](const PlacementArgs&) { return !IsChasing(); });
    listen("OutOfBoostersExceptHose", PersonalOfferTrigger::OutOfBoosters, 0);
    listen("SeasonalQuestClosed", PersonalOfferTrigger::QuestClosed, 0);
    listen("GAELobbyProgressClosed", PersonalOfferTrigger::GaeClosed, 0);
    listen("WofSpinned", PersonalOfferTrigger::WofSpinned, 0);
    // Asks for this offer only when the level ends with a piggy present and full.
    listen("LevelCompleted", PersonalOfferTrigger::PiggyFilled, 0, [&piggies](const PlacementArgs&) {
        const PiggyBank* piggy = piggies.TryGetPiggy();
        return piggy && piggy->IsFull();
    });

    // The lobby button's tap arrives here, so unavailable purchasing gets an answer, where the
    // listeners above just return. A running chase is checked first and drops the request without
    // one.
    placements["PersonalOffer"].AddListener([&feature, &purchasing](IUiActionQueue& queue,
                                                                    PlacementArgs& args) {
        if (IsChasing()) return;
        if (!IsInitializedAndAvailable(&purchasing)) {
            queue.Add(std::make_shared<PurchasingUnavailableAction>(args.Placement(), args.Funnel()));
        } else if (PersonalOffer* offer = feature.TryGetOffer(args.IntParam())) {
            // Queued with 1000, against 0 or -1 for the offers that events bring up.
            queue.Add(std::make_shared<PersonalOfferAction>(*offer, args.Placement(), args.Funnel()), 1000);
        }
    });
    // Where there is no offer, the store helps.
    const auto help = [&](const char* placement, PersonalOfferTrigger trigger) {
        placements[placement].AddListener(
            [trigger, &feature, &store, &purchasing](IUiActionQueue& queue, PlacementArgs& args) {
                if (!IsInitializedAndAvailable(&purchasing)) {
                    queue.Add(std::make_shared<PurchasingUnavailableAction>(args.Placement(), args.Funnel()));
                } else if (PersonalOffer* offer = feature.TryGetOffer(trigger, args.Funnel())) {
                    queue.Add(std::make_shared<PersonalOfferAction>(*offer, args.Placement(), args.Funnel()));
                } else {
                    StorePopupInData data;
                    // True for "OutOfCoins" and false for "TrailOutOfSpins", the two placements
                    // registered through this helper.
                    data.IsTriggeredByOutOfCoins = trigger == PersonalOfferTrigger::OutOfCoins;
                    queue.Add(std::make_shared<StoreAction>(store, std::move(data), args.Placement(),
                                                            args.Funnel()));
                }
            });
    };
    help("OutOfCoins", PersonalOfferTrigger::OutOfCoins);
    help("TrailOutOfSpins", PersonalOfferTrigger::TrailOutOfSpins);
}

void PersonalOfferAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    const int outcome = PurchaseResultOutData::OutcomeOf(cancelled, outData);
    // When GoesBackToPrice says yes, the placement isn't invoked. Otherwise its listeners get the
    // outcome as the integer argument.
    if (!GoesBackToPrice(outcome, Placement()))
        InvokePlacement("PersonalOfferClosed", PlacementArgs(outcome, Funnel()));
}

// Gives the lobby group's offer only if it is a piggy offer and the piggy is there, full and not
// free to break. A free break rules it out, since the player would pay for what costs nothing.
// PiggyBank2PopupAction uses the result to show the offer in place of its own popup.
PersonalOffer* TryGetPiggyOffer() {
    auto* offers = AM::Find<PersonalOfferFeature>();
    PersonalOffer* offer = offers ? offers->TryGetActiveOffer(LobbyGroup) : nullptr;
    if (!offer || offer->VisualType() != PersonalOfferType::Piggy) return nullptr;
    auto& piggies = AM::Get<PiggyBankFeature>();
    const PiggyBank* piggy = piggies.TryGetPiggy();
    return piggy && piggy->IsFull() && !piggies.CanBreakForFree() ? offer : nullptr;
}

void PersonalOfferButtonController::OnViewLoaded() {
    FeatureController::OnViewLoaded();
    View()->Pressed().subscribe(life(), [this] { Open(); });
    SetUpdateInterval(1);
}

void PersonalOfferButtonController::UpdateState() {
    const PersonalOffer* offer = Feature() ? Feature()->TryGetActiveOffer(LobbyGroup) : nullptr;
    // True only with an offer present, which is why the timer line below may dereference it.
    const bool isVisible = offer && offer->IsActiveInGameMode(CurrentAppMode());
    View()->SetEnabled(isVisible);
    if (isVisible) View()->SetTimer(offer->TimeLeftSmart());
}

void PersonalOfferButtonController::Open() {
    auto& feature = AM::Get<PersonalOfferFeature>();
    // Fetched again on the tap, since the offer may have ended after the last UpdateState.
    const PersonalOffer* offer = feature.TryGetActiveOffer(LobbyGroup);
    auto* placements = AM::Find<PlacementCollection>();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!offer || !placements || !popups ||
        !popups->ShowStoreErrorIfCannotPurchase(AM::Find<IPurchasingApi>()))
        return;
    // Only the group number and the funnel of this tap travel on, not the offer.
    InvokeWhenFree(*this, "PersonalOffer", PlacementArgs(LobbyGroup, feature.SendIconClicked(*offer)));
}

}  // namespace Kestrova::Tillwick::Presentation
