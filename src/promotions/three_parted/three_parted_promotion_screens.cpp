/*
 * Shows the promotion in a window and leads the player there and back. A press on the button or a
 * trigger reaches a placement, whose listener queues the action; the action opens the window that
 * fits the campaign's kind. The window fills one panel per offer from the feature's terms and
 * sells through the feature's BuyAsync. After a purchase it closes with the reward as its result,
 * and the action queues the thanks and then, if there is more to offer, the same window again. One
 * funnel is passed along these steps to tie the analytics events together.
 */
#include "promotions/three_parted/three_parted_promotion_screens.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/app_info.h"
#include "features/api/app_mode.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "promotions/offers/offer_sale.h"
#include "teams/api/team_screens.h"
#include "teams/api/teams_feature.h"
#include "ui/api/actions.h"
#include "ui/api/early_tap.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

// The two optional fields are tested for null before they are used. The panels, buttons and
// pictures are dereferenced without such a test.
ENGINE_DESCRIBE(ThreePartedPromotionLayout) {
    FIELD(_kind);
    FIELD(_panels);
    FIELD(_teamButtons);
    FIELD(_bundlePictures);
    OPTIONAL(_usualPictures);
    OPTIONAL(_prizeTooltip);
}
ENGINE_DESCRIBE(ThreePartedPromotionPopup) {
    FIELD(_layouts);
    FIELD(_timerText);
    OPTIONAL(_header);
}
ENGINE_DESCRIBE(ThreePartedPromotionButtonController) {}

namespace {

// Given to the queue with both answers to the promotion's placement, the window and the notice
// that purchasing is unavailable.
constexpr int FromPromotionButton = 1000;

ThreePartedPromotionFeature& ThreeParted() {
    return AM::Get<ThreePartedPromotionFeature>();
}

// Stairs, OnePlusOne and OnePlusTwo share one window, which is why a popup holds several layouts
// and picks one by the campaign's type.
PopupID PopupOf(ThreePartedPromotionType kind) {
    switch (kind) {
        case ThreePartedPromotionType::Default:
            return PopupID::three_po;
        case ThreePartedPromotionType::TeamGift:
            return PopupID::three_po_team_gift_popup;
        default:
            return PopupID::x_three_po;
    }
}

// As analytics know who sells.
constexpr std::string_view XSeller = "XPartedPromotionController";
// data() can serve as a C string here only because XSeller views a whole literal, which ends in a
// zero.
const char* SellerOf(ThreePartedPromotionType kind) {
    return PopupOf(kind) == PopupID::x_three_po ? XSeller.data() : "ThreePartedPromotionController";
}

}  // namespace

// Moves the tooltip to the height of the pressed button and leaves its x and z alone, so one
// tooltip serves the whole layout.
void ThreePartedPromotionLayout::ShowTeamReward(const engine::Button& button, const SkuBundle& reward) {
    if (!_prizeTooltip) return;
    const engine::Vec3 place = _prizeTooltip->node().position();
    _prizeTooltip->node().setPosition({place.x, button.node().position().y, place.z});
    _prizeTooltip->SetSkuBundle(reward);
    _prizeTooltip->ShowTooltip(true, true);
}

// Does nothing for a panel that has no picture in this layout.
void ThreePartedPromotionLayout::ShowBundlePicture(std::size_t panel, const SkuBundle& reward,
                                                   const std::string& address) {
    if (panel >= _bundlePictures.size()) return;
    // Counts what is left after filtering: 5 or more are Big, exactly 4 Medium, 3 or fewer Small.
    const int count = reward.Filtered().Count();
    const StoreBundleType size = count > 4    ? StoreBundleType::Big
                                 : count == 4 ? StoreBundleType::Medium
                                              : StoreBundleType::Small;
    ImageLoader& loader = *_bundlePictures[panel];
    // The usual picture is set first and the offer's own is requested after it, so an offer
    // without an address keeps the usual one.
    if (_usualPictures)
        loader.node().get<engine::Image>()->setSprite(_usualPictures->GetBundleMainIcon(size));
    if (!address.empty()) loader.SetImageUrl(address);
}

// Sets the fields of the last showing back, picks the layout, fills the panels and reports the
// opening. Without a campaign or a fitting layout it hides at once.
void ThreePartedPromotionPopup::OnShowing(const ThreePartedPromotionInData* data,
                                          engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _campaign = data ? data->Campaign : nullptr;
    _layout = nullptr;
    _hasBought = false;
    if (!_campaign) return Hide(true), void();
    auto& feature = ThreeParted();
    const char* seller = SellerOf(_campaign->Type());
    // Comparing with a string_view compares the text and not the pointers.
    _funnel = data->Funnel
                  ? data->Funnel
                  : feature.CreateFunnel(seller, seller == XSeller ? "popup_shown" : "view_presented");
    for (const auto& layout : _layouts) {
        const bool isMeant = layout->Kind() == _campaign->Type();
        layout->node().setActive(isMeant);
        if (isMeant) _layout = layout.get();
    }
    // The loop below takes panels by the index of the offer, so their numbers have to agree.
    if (!_layout || _layout->Panels().size() != _campaign->Offers().size()) return Hide(true), void();
    if (_header && !_campaign->HeaderUrl().empty()) _header->SetImageUrl(_campaign->HeaderUrl());

    std::vector<OfferFacts> offers;
    for (std::size_t i = 0; i < _campaign->Offers().size(); ++i) {
        const ThreePartedPromotionOffer& offer = _campaign->Offers()[i];
        OfferPanelView& panel = *_layout->Panels()[i];
        // The same terms go to the panel, to analytics and by value to the press handler, so the
        // player buys on the terms that were shown.
        const OfferTerms terms = feature.TermsOf(offer);
        panel.Show(terms);
        panel.SetBackground(offer.BackgroundImageUrl());
        _layout->ShowBundlePicture(i, terms.Reward, offer.BundleIconUrl());
        // Only a free offer can show as Claimed; one for money stays open to be bought again. In
        // OnePlusTwo the first gift taken shows as Claimed until the second is taken, which ends
        // the round and locks both.
        const bool isTaken = offer.IsStipulated() && offer.IsStipulatedClaimed();
        panel.SetStep(isTaken                                  ? OfferStep::Claimed
                      : offer.IsLocked() || !terms.IsForSale() ? OfferStep::Locked
                                                               : OfferStep::Open,
                      offer.IsStipulated() && !offer.IsLocked());
        // Each counts once for what is free.
        const bool counts = _campaign->Type() == ThreePartedPromotionType::Default && !offer.IsStipulated() &&
                            offer.IsStipulatedClaimed();
        panel.SetBadge(counts ? Localized("three_parted_promo.bought", "Bought") : std::string());
        // The offer is held by reference into the campaign's own list. The subscription is bound
        // to this showing, so a reused window doesn't answer one press twice.
        panel.Pressed.subscribe(whileShowing(), [this, &offer, terms] { Buy(this, offer, terms).forget(); });
        offers.push_back(feature.Facts(offer, terms));
        if (_campaign->Type() != ThreePartedPromotionType::TeamGift) continue;
        // In a TeamGift campaign an offer can be bought once, and its panel goes away after that.
        // The steps from here on are for this kind alone.
        panel.node().setActive(offer.ClaimCounter() == 0);
        if (terms.Option) panel.ShowOption(*terms.Option);
        // A layout may have fewer team buttons than offers.
        if (i >= _layout->TeamButtons().size()) continue;
        engine::Button& button = *_layout->TeamButtons()[i];
        button.node().setActive(!offer.TeammateReward().IsEmpty());
        button.onClick.subscribe(whileShowing(), [this, &offer, &button] {
            _layout->ShowTeamReward(button, offer.TeammateReward());
        });
    }
    // Fills the timer right away. It has to come after the layout was chosen and the panels were
    // filled, as it also blocks them if the campaign has expired.
    UpdateEverySecond();
    const PromotionFacts promotion = feature.Facts(*_campaign, _funnel, data->TaskLocationId);
    SendPopupOpened(promotion, offers);
    // The window's event lists the locked offers too, but an offer counts as opened only if it
    // could be bought.
    for (const OfferFacts& offer : offers) {
        if (std::string_view(offer.Status) != "locked" && offer.Terms.IsForSale())
            SendOfferOpened(promotion, offer);
    }
}

// The closing is reported only if nothing was bought; Buy sets _hasBought before it hides the
// window for this reason.
void ThreePartedPromotionPopup::OnHiding() {
    if (_campaign && !_hasBought) SendPopupClosed(ThreeParted().Facts(*_campaign, _funnel));
    GenericPopup::OnHiding();
}

// At the end of the campaign the panels are blocked, but the window stays open until the player
// closes it.
void ThreePartedPromotionPopup::UpdateEverySecond() {
    if (!_campaign) return;
    _timerText->setText(EndsInText(_campaign->TimeLeft()));
    if (_campaign->IsExpired()) SetInteractable(false);
}

void ThreePartedPromotionPopup::SetInteractable(bool isOn) {
    if (!_layout) return;
    for (const auto& panel : _layout->Panels()) panel->SetInteractable(isOn);
}

// Sells one offer and closes the window once it is paid. The window may be gone when the sale
// ends, so self is tested after the wait before it is touched.
engine::Task<void> ThreePartedPromotionPopup::Buy(engine::Ref<ThreePartedPromotionPopup> self,
                                                  const ThreePartedPromotionOffer& offer, OfferTerms terms) {
    auto& feature = ThreeParted();
    const ThreePartedPromotionCampaign& campaign = *self->_campaign;
    // A TeamGift purchase starts a funnel of its own with the click, while the other kinds go on
    // with the one of the window.
    const Tracking::FunnelPtr funnel =
        campaign.Type() == ThreePartedPromotionType::TeamGift
            ? feature.CreateFunnel("three_po_team_gift_popup", "buy_offer_click")
            : self->_funnel;
    const std::string source = self->Data() ? self->Data()->TaskLocationId : std::string();
    SendOfferClicked(feature.Facts(campaign, funnel, source), feature.Facts(offer, terms));
    // Blocks the panels during the sale, so that no second one can be started from here.
    self->SetInteractable(false);
    const auto [end, reward] = co_await SellFrom(
        self.get(), {.Terms = terms,
                     .VideoPlacement = ThreePartedPromotionFeature::VideoPlacement,
                     .Sender = SellerOf(campaign.Type()),
                     .Funnel = funnel,
                     .Buy = [&] { return feature.BuyAsync(campaign, offer, terms, funnel, source); }});
    // Unblocked however the sale ended, so the player can try again after a failure. If the
    // campaign has expired meanwhile, the next UpdateEverySecond blocks them again.
    if (self) self->SetInteractable(true);
    if (end != SaleEnd::Paid || !self) co_return;
    self->_hasBought = true;
    self->Hide(false, ThreePartedPromotionOutData{reward});
}

// The base class is built before the members, so the window's data gets its copy of taskLocationId
// before the member takes the string by move. The member is kept to open the window again after a
// purchase.
ThreePartedPromotionAction::ThreePartedPromotionAction(ThreePartedPromotionCampaign& campaign,
                                                       const Tillwick::Placement* placement,
                                                       Tracking::FunnelPtr funnel, std::string taskLocationId)
    : PopupAction(PopupOf(campaign.Type()), ThreePartedPromotionInData{{funnel}, &campaign, taskLocationId},
                  placement, funnel, true),
      _campaign(campaign),
      _taskLocationId(std::move(taskLocationId)) {}

// Gives null when no promotion is running or it has nothing more to offer.
ActionPtr ThreePartedPromotionAction::Create(ThreePartedPromotionFeature& feature,
                                             const Tillwick::Placement* placement,
                                             Tracking::FunnelPtr funnel) {
    ThreePartedPromotionCampaign* campaign = feature.TryGetPromotion();
    if (!campaign) return nullptr;
    return std::make_shared<ThreePartedPromotionAction>(*campaign, placement, std::move(funnel));
}

// The listeners hold feature and purchasing by reference, so both have to live as long as the
// placements can be invoked.
void ThreePartedPromotionAction::RegisterPlacements(PlacementCollection& placements,
                                                    ThreePartedPromotionFeature& feature,
                                                    const IPurchasingApi& purchasing) {
    placements["ThreePartedPromotion"].AddListener([&](IUiActionQueue& queue, PlacementArgs& args) {
        // Somebody who pressed the button is told that purchasing is unavailable; a trigger,
        // below, just does nothing in that case.
        if (IsInitializedAndAvailable(&purchasing)) {
            queue.Add(Create(feature, args.Placement(), args.Funnel()), FromPromotionButton);
        } else {
            queue.Add(std::make_shared<PurchasingUnavailableAction>(args.Placement(), args.Funnel()),
                      FromPromotionButton);
        }
    });
    ListenForTriggers(
        placements,
        [&](ThreePartedPromotionTrigger moment, const std::string* text, PlacementArgs& args) -> ActionPtr {
            // Purchasing is asked first: TryTrigger changes the trigger's saved state, and an
            // occasion shouldn't be used up when nothing can be sold.
            if (!IsInitializedAndAvailable(&purchasing) || !feature.TryTrigger(moment, text)) return nullptr;
            return std::make_shared<ThreePartedPromotionAction>(*feature.TryGetPromotion(), args.Placement(),
                                                                args.Funnel(), text ? *text : std::string());
        });
}

// Asks again because purchasing may have become unavailable while the action was waiting in the
// queue. A finished task is returned then, and no window opens.
engine::Task<void> ThreePartedPromotionAction::InvokeAsync(engine::CancelToken token) {
    if (IsInitializedAndAvailable(AM::Find<IPurchasingApi>()))
        return PopupAction::InvokeAsync(std::move(token));
    engine::logInfo("[" + Tag() + "]  campaign is skipped because purchasing is not initialized");
    return engine::doneTask();
}

void ThreePartedPromotionAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    PopupAction::OnPopupClosed(cancelled, outData);
    // The pointer form of any_cast gives null for an empty or different result, so a window closed
    // without a purchase skips the whole block.
    const auto* taken = std::any_cast<ThreePartedPromotionOutData>(&outData);
    if (taken && !taken->Reward.IsEmpty()) {
        const auto thanks = std::make_shared<SkuBundleRewardAction>(
            taken->Reward, Placement(), Funnel(),
            SkuBundleRewardAction::Options{.HeaderText = StoreLocalization::StorePurchaseText(),
                                           .AutoCollect = true});
        const auto* teams = AM::Find<Teams::TeamsFeature>();
        // Comes before the question whether there is more to offer: a player without a team is led
        // to the team window after the thanks, and the promotion isn't opened again from here.
        if (_campaign.Type() == ThreePartedPromotionType::TeamGift && teams &&
            teams->IsInitializedAndEnabled() && !teams->HasTeam()) {
            // Somebody is to have the gift.
            TeamsMainPopupInData join;
            join.ForceJoin = true;
            ScheduleNextActions(thanks, std::make_shared<TeamsPopupAction>(
                                            PopupID::teams_main_popup, std::move(join), nullptr, Funnel()));
        } else if (_campaign.IsOver() || _campaign.IsExpired()) {
            ScheduleNextAction(thanks);
        } else {
            // The window comes back with the campaign's new state, for example with the free offer
            // now open to be taken.
            ScheduleNextActions(thanks, std::make_shared<ThreePartedPromotionAction>(
                                            _campaign, Placement(), Funnel(), _taskLocationId));
        }
    }
    // Invoked after a purchase and also when the window was just closed.
    InvokePlacement("ThreePartedPromotionClosed", PlacementArgs(Funnel()));
}

// Adds the button's own condition to TryGetPromotion: the campaign must be meant for the mode the
// app is in now.
ThreePartedPromotionCampaign* ThreePartedPromotionButtonController::TryGetCampaign() {
    ThreePartedPromotionCampaign* campaign = Feature() ? Feature()->TryGetPromotion() : nullptr;
    return campaign && campaign->ShouldShowForMode(CurrentAppMode()) ? campaign : nullptr;
}

void ThreePartedPromotionButtonController::OnUpdateState(ThreePartedPromotionCampaign& campaign) {
    FeatureButtonController::OnUpdateState(campaign);
    View()->SetTimer(campaign.TimeLeft());
    // Something waits to be taken for nothing.
    View()->SetNotificationBadgeActive(
        std::ranges::any_of(campaign.Offers(), [](const auto& offer) { return offer.IsWaiting(); }));
}

// Without placements nothing could open, so it returns before anything is counted or reported.
void ThreePartedPromotionButtonController::OnButtonPressed(ThreePartedPromotionCampaign& campaign) {
    auto* placements = AM::Find<PlacementCollection>();
    const auto* app = AM::Find<IAppInfo>();
    if (!placements) return;
    // Openings by the button are counted here only for a campaign that has no trigger.
    if (campaign.Trigger().Type() == ThreePartedPromotionTrigger::None) campaign.Trigger().CountOpening();
    const auto funnel = AppTools::CreateIconClicked(app ? app->GameModeId() : "", Feature()->AnalyticsTag());
    SendIconClicked(Feature()->Facts(campaign, funnel));
    // Goes through the same placement that RegisterPlacements listens to, so the check for
    // purchasing applies here too.
    InvokeWhenFree(*this, "ThreePartedPromotion", PlacementArgs(funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
