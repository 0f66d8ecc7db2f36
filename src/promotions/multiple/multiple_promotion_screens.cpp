/*
 * Shows a chain of offers in one of two windows, a column or a picture in pieces, and decides when
 * they open. Placement listeners, or a tap on the button, queue an action that shows the window
 * fitting the promotion's type. OnShowing lets the window's own ShowOffers place the panels, and
 * ShowOffer notes each in _shown with the terms it was shown at. A press runs Buy, and once an
 * offer is used up GoOn moves the window along and OpenCurrent unlocks the next panel. What was
 * bought and whose turn it is stays with MultiplePromotionFeature, which the windows ask anew.
 */
#include "promotions/multiple/multiple_promotion_screens.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/sprite.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/app_info.h"
#include "features/api/app_mode.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "promotions/offers/offer_sale.h"
#include "ui/api/actions.h"
#include "ui/api/early_tap.h"
#include "ui/api/invitation.h"
#include "ui/api/popup_id.h"
#include "ui/api/stands_still.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(PromotionChainPopup) {
    FIELD(_timerText);
    FIELD(_header);
}
ENGINE_DESCRIBE(MultiplePromotionPopup) {
    FIELD(_offerPrefab);
    FIELD(_content);
    FIELD(_offersOnScreen);
    FIELD(_spacing);
}
ENGINE_DESCRIBE(PuzzlePromotionPopup) {
    FIELD(_panels);
    FIELD(_arrows);
    FIELD(_picture);
    FIELD(_completed);
}
ENGINE_DESCRIBE(MultiplePromotionButtonController) {
    FIELD(_multiSprite);
    FIELD(_puzzleSprite);
    FIELD(_icon);
}

namespace {

constexpr int FromButton = 1000, OnTheWayHome = -1;
// TickSeconds leaves the claimed look on screen before the chain moves. MoveSeconds is shared by
// the shrinking, the gliding and the wait before the next offer opens, so these end together.
constexpr float TickSeconds = 0.8f, MoveSeconds = 0.45f;

MultiplePromotionFeature& Promotions() {
    return AM::Get<MultiplePromotionFeature>();
}

}  // namespace

// Both windows --------------------------------------------------------------------------------------------------------

void PromotionChainPopup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Cleared before the promotion is looked up: if there is none, the list stays empty and
    // OnHiding reports no closing for a window that never reported an opening.
    _shown.clear();
    _promotion = Promotions().TryGetPromotion();
    if (!_promotion) return Hide(true), void();
    _funnel = data && data->Funnel ? data->Funnel : std::make_shared<Tracking::Funnel>();
    if (!_promotion->HeadlineAsset.empty()) _header->SetImageUrl(_promotion->HeadlineAsset);
    ShowOffers(*_promotion);
    UpdateEverySecond();

    std::vector<OfferFacts> offers;
    // Must come after ShowOffers, which fills _shown. The stored terms are used, so the events
    // tell what the panels display.
    for (const Shown& shown : _shown) offers.push_back(Promotions().Facts(*shown.Offer, shown.Terms));
    SendPopupOpened(Promotions().Facts(_funnel), offers);
    for (const OfferFacts& offer : offers) {
        if (std::string_view(offer.Status) == "unlocked") SendOfferOpened(Promotions().Facts(_funnel), offer);
    }
}

void PromotionChainPopup::OnHiding() {
    if (!_shown.empty()) SendPopupClosed(Promotions().Facts(_funnel));
    GenericPopup::OnHiding();
}

// Compares by address, which works because a promotion lives as long as the feature. When it is
// over the timer gets zero and the panels are disabled again at each call, since Buy re-enables
// its panel when a sale ends.
void PromotionChainPopup::UpdateEverySecond() {
    // The next promotion may have begun; this window still shows the one that is over.
    const bool isRunning = _promotion && Promotions().TryGetPromotion() == _promotion;
    _timerText->setText(EndsInText(isRunning ? Promotions().TimeLeft() : engine::TimeSpan::zero()));
    for (const Shown& shown : _shown) {
        if (!isRunning && shown.Panel) shown.Panel->SetInteractable(false);
    }
}

// Takes the terms once and keeps them in Shown, so that display, sale and events agree even if the
// feature would answer differently later. The offer has to be the promotion's own element, not a
// copy, because its turn is recognised by address. With the first of three claimed, the steps are
// Claimed, Open, Locked.
void PromotionChainPopup::ShowOffer(OfferPanelView& panel, const MultiplePromotionOfferData& offer) {
    const auto& feature = Promotions();
    const Shown shown{&panel, &offer, feature.TermsOf(offer)};
    panel.Show(shown.Terms);
    panel.SetBackground(offer.BgAsset);
    panel.SetLock(offer.LockAsset);
    panel.SetTimesLeft(offer.Available - feature.TimesBought(offer), offer.Available);
    panel.SetStep(feature.IsClaimed(offer)           ? OfferStep::Claimed
                  : feature.CurrentOffer() == &offer ? OfferStep::Open
                                                     : OfferStep::Locked);
    // Captures a copy of shown, not a reference into _shown, whose elements move when panels are
    // added or the first one is dropped.
    panel.Pressed.subscribe(whileShowing(), [this, shown] { Buy(this, shown).forget(); });
    _shown.push_back(shown);
}

// Does nothing when all offers are claimed, as there is no current one then, or when the current
// one has no panel here. The offer counts as opened in the events from this moment.
void PromotionChainPopup::OpenCurrent() {
    const auto* current = Promotions().CurrentOffer();
    const auto shown = std::ranges::find(_shown, current, &Shown::Offer);
    if (!current || shown == _shown.end()) return;
    shown->Panel->SetStep(OfferStep::Open, true);
    SendOfferOpened(Promotions().Facts(_funnel), Promotions().Facts(*current, shown->Terms));
}

// Runs on past the window's life: a sale can take long, and the player may close the window
// meanwhile. So it works through self and its own copies, and tests self and the panel again after
// the wait.
engine::Task<void> PromotionChainPopup::Buy(engine::Ref<PromotionChainPopup> self, Shown shown) {
    auto& feature = Promotions();
    // Presses on locked or already claimed panels end here, before any event is sent.
    if (feature.CurrentOffer() != shown.Offer) co_return;
    const Tracking::FunnelPtr funnel = self->_funnel;
    SendOfferClicked(feature.Facts(funnel), feature.Facts(*shown.Offer, shown.Terms));
    // Keeps a second tap from starting another sale of the same offer while this one is waiting.
    shown.Panel->SetInteractable(false);
    const OfferSale sale{
        .Terms = shown.Terms,
        .VideoPlacement = MultiplePromotionFeature::VideoPlacement,
        .Sender = "MultiplePromotionOfferItemView",
        .Funnel = funnel,
        .Buy = [&feature, shown, funnel] { return feature.BuyAsync(*shown.Offer, shown.Terms, funnel); }};
    const auto [end, reward] = co_await SellFrom(self.get(), sale);
    // Done however the sale ended, so that a cancelled or failed one can be tried again.
    if (shown.Panel) shown.Panel->SetInteractable(true);
    if (end != SaleEnd::Paid || !self || !shown.Panel) co_return;
    ShowBought(sale, reward, shown.Panel->node());
    shown.Panel->SetTimesLeft(shown.Offer->Available - feature.TimesBought(*shown.Offer),
                              shown.Offer->Available);
    // An offer that can be had several times stays open until its last purchase: with two of three
    // bought, only the count changes and the chain stays where it is.
    if (!feature.IsClaimed(*shown.Offer)) co_return;
    shown.Panel->SetStep(OfferStep::Claimed, true);
    self->delayedCall(TickSeconds, [popup = self.get()] { popup->GoOn(); });
}

// Below each other ----------------------------------------------------------------------------------------------------

void MultiplePromotionPopup::ShowOffers(const MultiplePromotionData& promotion) {
    for (engine::Node* panel : _content->children()) panel->destroy();
    // Up to the current one and those after it, or the last ones.
    const auto count = static_cast<int>(promotion.Offers.size());
    const auto claimed = static_cast<int>(std::ranges::count_if(
        promotion.Offers, [](const auto& offer) { return Promotions().IsClaimed(offer); }));
    // Offers are claimed in order, so the number claimed is the index of the current one. With
    // five offers and room for three, one claimed gives first = 1 and shows indexes 1 to 3; four
    // claimed is held at 2 and shows 2 to 4. The inner max matters when there are fewer offers
    // than places, as clamp needs an upper bound that isn't below the lower.
    const int first = std::clamp(claimed, 0, std::max(count - _offersOnScreen, 0));
    for (int i = first; i < std::min(first + _offersOnScreen, count); ++i)
        AddPanel(promotion.Offers[static_cast<std::size_t>(i)]);
    Arrange(false);
}

// ShowOffer has to run first: it appends to _shown, and the panel's place follows from its index
// there. With a height of 200 and a spacing of 20, the third panel stands at -440.
void MultiplePromotionPopup::AddPanel(const MultiplePromotionOfferData& offer) {
    OfferPanelView& panel = engine::instantiate(*_offerPrefab, _content.get());
    ShowOffer(panel, offer);
    auto* place = panel.node().rectangle();
    const auto below = static_cast<float>(_shown.size() - 1);
    place->setAnchoredPosition({0, -below * (place->height() + _spacing)});
}

// Places each panel by its index in _shown, so a panel taken out of the list is left alone and
// those behind it move up.
void MultiplePromotionPopup::Arrange(bool isSlow) {
    for (std::size_t i = 0; i < _shown.size(); ++i) {
        auto* place = _shown[i].Panel->node().rectangle();
        const float y = -static_cast<float>(i) * (place->height() + _spacing);
        if (isSlow) {
            engine::glide::moveAnchoredY(*place, y, MoveSeconds);
            StandsStill::Await(place->node());
        } else {
            place->setAnchoredPosition({0, y});
        }
    }
}

void MultiplePromotionPopup::GoOn() {
    // This runs after a delay, so the window may have been hidden or the promotion replaced since
    // the purchase.
    if (!IsShowing() || Promotions().TryGetPromotion() != _promotion || _shown.empty()) return;
    const auto last =
        std::ranges::find(_promotion->Offers, _shown.back().Offer->Id, &MultiplePromotionOfferData::Id);
    // With no further offer to bring in, the panels stay put and the next one opens in place. This
    // gives the same view as ShowOffers would at its upper bound.
    if (last == _promotion->Offers.end() || std::next(last) == _promotion->Offers.end()) return OpenCurrent();
    // Added while the old first panel is still in the list, so it starts one place below the
    // column. With three on screen it gets index 3, then glides up to index 2.
    AddPanel(*std::next(last));
    engine::Node& first = _shown.front().Panel->node();
    _shown.erase(_shown.begin());
    // The node outlives its entry in _shown until it has shrunk. It is held by a Ref because
    // something else, such as ShowOffers clearing the content, may destroy it earlier.
    engine::glide::scale(first, 0, MoveSeconds).onComplete([gone = engine::Ref(&first)] {
        if (gone) gone->destroy();
    });
    Arrange(true);
    delayedCall(MoveSeconds, [this] { OpenCurrent(); });
}

// A picture in pieces -------------------------------------------------------------------------------------------------

void PuzzlePromotionPopup::HoldOpen() {
    constexpr double seconds = 2;
    SetDismissable(false);
    // Without this an older timer would end a newer hold early: held at 0 and again at 1.5
    // seconds, the window would be released at 2 instead of 3.5.
    stopRoutine(_hold);
    _hold = delayedCall(seconds, [this] { SetDismissable(true); });
}

void PuzzlePromotionPopup::SetDismissable(bool isDismissable) {
    _isDissmissable = isDismissable;
    if (_closeButton) _closeButton->setInteractable(isDismissable);
}

void PuzzlePromotionPopup::ShowOffers(const MultiplePromotionData& promotion) {
    HoldOpen();
    if (!promotion.PuzzleAsset.empty()) _picture->SetImageUrl(promotion.PuzzleAsset);
    // Panels and offers are paired by index up to the shorter list; a surplus panel is left as it
    // is, and a surplus offer isn't shown.
    for (std::size_t i = 0; i < _panels.size() && i < promotion.Offers.size(); ++i)
        ShowOffer(*_panels[i], promotion.Offers[i]);
    for (std::size_t i = 0; i < _arrows.size() && i < promotion.Offers.size(); ++i)
        _arrows[i]->setActive(!Promotions().IsClaimed(promotion.Offers[i]));
    _completed->setActive(Promotions().IsCompleted());
}

void PuzzlePromotionPopup::GoOn() {
    HoldOpen();
    // Index i in _shown is still offer i, because this window never takes panels out.
    for (std::size_t i = 0; i < _arrows.size() && i < _shown.size(); ++i)
        _arrows[i]->setActive(!Promotions().IsClaimed(*_shown[i].Offer));
    if (Promotions().IsCompleted()) {
        _completed->setActive(true);
        _completed->setLocalScale({0.4f, 0.4f, 1});
        engine::glide::scale(*_completed, 1, MoveSeconds).ease(engine::Ease::OutBack);
    }
    // Has no effect after the last offer, when no current one is left.
    OpenCurrent();
}

// The way there -------------------------------------------------------------------------------------------------------

ActionPtr MultiplePromotionAction::Create(const MultiplePromotionFeature& feature,
                                          const Tillwick::Placement* placement, Tracking::FunnelPtr funnel) {
    const MultiplePromotionData* promotion = feature.TryGetPromotion();
    if (!promotion) return nullptr;
    return std::make_shared<MultiplePromotionAction>(
        promotion->Type == MultiPromotionType::Puzzle ? PopupID::puzzle_promotion : PopupID::triple_promotion,
        placement, std::move(funnel));
}

void MultiplePromotionAction::RegisterPlacements(PlacementCollection& placements,
                                                 MultiplePromotionFeature& feature,
                                                 const IPurchasingApi& purchasing, const Player& player) {
    const auto autoOpened = [&feature](PlacementArgs& args, const char* trigger) {
        // A copy, so that the source and trigger set here don't leak into the funnel that the
        // arguments share with others.
        const auto funnel = std::make_shared<Tracking::Funnel>(*args.Funnel());
        funnel->Source = "lobby";
        funnel->Trigger = trigger;
        return Create(feature, args.Placement(), funnel);
    };
    // autoOpened is a local and has to be captured by value, as the listeners run after this
    // function has returned. The feature, the purchasing and the player are held by reference and
    // must outlive the listeners.
    const auto onStart = [&, autoOpened](PlacementArgs& args) -> ActionPtr {
        const MultiplePromotionData* promotion = feature.TryGetPromotion();
        const bool mayJump = promotion && !player.FirstRun() && promotion->IsAutoJumps &&
                             !feature.IsCompleted() && IsInitializedAndAvailable(&purchasing);
        // MayOpen is asked last, so it isn't called when something else already rules the window
        // out.
        return mayJump && feature.MayOpen("AppLoaded") ? autoOpened(args, "auto_opened_upload") : nullptr;
    };
    placements["AppLoaded"].AddListener([onStart](IUiActionQueue& queue, PlacementArgs& args) {
        Marrowtap::Invite(queue, args, [onStart, args = args]() mutable { return onStart(args); });
    });
    const auto onTheWayHome = [&, autoOpened](PlacementArgs& args) -> ActionPtr {
        const MultiplePromotionData* promotion = feature.TryGetPromotion();
        if (!promotion || !IsInitializedAndAvailable(&purchasing)) return nullptr;
        // Who goes home right after the last word hasn't seen what comes after a level.
        const bool comesFromLevel = args.IntParam() == static_cast<int>(GameMode::Word);
        // The triggers go first and skip the conditions below, which hold just for the automatic
        // opening. LevelCompleted is tried only if BackToLobby didn't open it.
        if (feature.TryTrigger(MultiplePromotionTrigger::BackToLobby) ||
            (comesFromLevel && feature.TryTrigger(MultiplePromotionTrigger::LevelCompleted)))
            return Create(feature, args.Placement(), args.Funnel());
        if (args.IntParam() == static_cast<int>(GameMode::SeasonRoom) || player.LastLevelWon() < 2 ||
            !promotion->IsAutoBtlJump || feature.IsCompleted())
            return nullptr;
        return feature.MayOpen("BackToLobby") ? autoOpened(args, "auto_opened_btl") : nullptr;
    };
    placements["BackToLobby"].AddListener([&feature, onTheWayHome](IUiActionQueue& queue,
                                                                   PlacementArgs& args) {
        // Taking the mark also clears it, so one return is passed over and the next is considered
        // again.
        if (feature.TakeShownAfterLevel()) return;
        Marrowtap::Invite(
            queue, args, [onTheWayHome, args = args]() mutable { return onTheWayHome(args); }, OnTheWayHome);
    });
    placements["LevelCompleted"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        // Queued unconditionally; whether the trigger fires is decided when the action's turn
        // comes.
        queue.Add(std::make_shared<AfterLevelPromotionAction>(feature, args.Placement(), args.Funnel()),
                  OnTheWayHome);
    });
    // Open() of the button uses this key in the same spelling, and the two have to match.
    placements["MiltiplePromotion"].AddListener([&](IUiActionQueue& queue, PlacementArgs& args) {
        queue.Add(IsInitializedAndAvailable(&purchasing)
                      ? Create(feature, args.Placement(), args.Funnel())
                      : std::make_shared<PurchasingUnavailableAction>(args.Placement(), args.Funnel()),
                  FromButton);
    });
}

engine::Task<void> AfterLevelPromotionAction::InvokeAsync(engine::CancelToken) {
    // The store is tested before TryTrigger, so no trigger is tried when nothing could be sold.
    if (!IsInitializedAndAvailable(AM::Find<IPurchasingApi>()) ||
        !_feature.TryTrigger(MultiplePromotionTrigger::LevelCompleted))
        return engine::doneTask();
    _feature.NoteShownAfterLevel();
    ScheduleNextAction(MultiplePromotionAction::Create(_feature, Placement(), Funnel()));
    return engine::doneTask();
}

engine::Task<void> MultiplePromotionAction::InvokeAsync(engine::CancelToken token) {
    // Tested again here, because the action may have waited in the queue since it was created.
    if (IsInitializedAndAvailable(AM::Find<IPurchasingApi>()))
        return PopupAction::InvokeAsync(std::move(token));
    engine::logInfo("[" + Tag() + "] Promotion is skipped because purchasing is not initialized");
    return engine::doneTask();
}

void MultiplePromotionButtonController::OnViewLoaded() {
    SetUpdateInterval(1);
    View()->Pressed().subscribe(life(), [this] { Open(); });
    FeatureController::OnViewLoaded();
}

void MultiplePromotionButtonController::UpdateState() {
    const MultiplePromotionData* promotion = Feature() ? Feature()->TryGetPromotion() : nullptr;
    const bool isThere = promotion && IsAmong(promotion->m, CurrentAppMode());
    View()->SetEnabled(isThere);
    if (!isThere) return;
    if (!promotion->IconAsset.empty()) {
        _icon->SetImageUrl(promotion->IconAsset);
    } else {
        View()->SetSprite(promotion->Type == MultiPromotionType::Puzzle ? _puzzleSprite : _multiSprite);
    }
    // A completed promotion keeps its button while it runs, but without time left.
    View()->SetTimer(Feature()->IsCompleted() ? engine::TimeSpan::zero() : Feature()->TimeLeft());
}

void MultiplePromotionButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    // The promotion may have ended since the button was last updated.
    if (!placements || !Feature() || !Feature()->TryGetPromotion()) return;
    const auto* app = AM::Find<IAppInfo>();
    // Facts is first asked without a funnel just for the type, which is needed to create the
    // funnel that the event then carries.
    const auto funnel = AppTools::CreateIconClicked(app ? app->GameModeId() : "", Feature()->Facts({}).Type);
    SendIconClicked(Feature()->Facts(funnel));
    InvokeWhenFree(*this, "MiltiplePromotion", PlacementArgs(funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
