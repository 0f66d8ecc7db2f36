/*
 * Shows the chain of offers as a row of panels, sells the first one and moves the row up after a
 * sale. The lobby button and the triggers both go through the action's Create, which opens the
 * popup only if the feature has a campaign. In the popup a tap starts Buy, and a paid sale leads
 * after a short wait to Roll, which reorders the panels and fills the freed one again. The order
 * of the panel list is therefore shared state: its first entry stands for the current offer.
 */
#include "promotions/rolling/rolling_puzzle_screens.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_info.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "promotions/offers/offer_sale.h"
#include "promotions/rolling/rolling_events.h"
#include "ui/api/early_tap.h"
#include "ui/api/popups.h"
#include "ui/api/stands_still.h"

namespace Kestrova::Tillwick::Presentation {

// Panels and placements are read with the same index, so there must be a placement for each panel.
ENGINE_DESCRIBE(RollingPuzzlePopup) {
    FIELD(_timerText);
    FIELD(_header);
    FIELD(_prizeTooltip);
    FIELD(_items);
    FIELD(_itemPlacements);
}
ENGINE_DESCRIBE(RollingPuzzleButtonController) {
    FIELD(_icon);
}

namespace {

// A taken panel keeps its claimed look for 0.8 seconds; then the row takes 0.45 seconds to move.
constexpr float TakenSeconds = 0.8f, RollSeconds = 0.45f;

RollingPuzzleFeature& Puzzle() {
    return AM::Get<RollingPuzzleFeature>();
}

}  // namespace

void RollingPuzzlePopup::OnShowing(const RollingPuzzlePopupInData* data,
                                   engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _campaign = data ? data->Campaign : nullptr;
    // Nothing below can work without a current offer, as Fill dereferences it. The comma with
    // void() only allows the call to stand in a return of a void method.
    if (!_campaign || _campaign->Offers().IsEmpty()) return Hide(true), void();
    _funnel = data->Funnel;
    Puzzle().SendPopupShown(*_campaign, data->FromLobbyIcon, _funnel);
    if (!_campaign->HeaderUrl().empty()) _header->SetImageUrl(_campaign->HeaderUrl());
    // An earlier showing may have left panels shifted or shrunk by Roll, so position and scale are
    // put back. The list may still be rotated from then, which does no harm because places are
    // given out anew by index.
    for (std::size_t i = 0; i < _items.size(); ++i) {
        _items[i]->node().setPosition(_itemPlacements[i]->position());
        _items[i]->node().setLocalScale({1, 1, 1});
        // The panel itself is captured and not its index: Roll rotates the list, and an index
        // would soon mean another panel.
        _items[i]->Pressed.subscribe(whileShowing(),
                                     [this, panel = _items[i]] { Buy(this, panel).forget(); });
        _items[i]->BundlePressed.subscribe(whileShowing(), [this, panel = _items[i]] { ShowReward(*panel); });
        Fill(i, false);
    }
    // Sets the timer text at once instead of leaving it stale until the next tick.
    UpdateEverySecond();
}

void RollingPuzzlePopup::UpdateEverySecond() {
    if (!_campaign) return;
    _timerText->setText(EndsInText(_campaign->TimeLeft()));
    // Only the first panel is open for sale, so blocking that one is enough once time is up.
    if (_campaign->IsExpired()) _items.front()->SetInteractable(false);
}

// The place counts both in the row and in the chain from the current offer: 0 is the current one,
// 1 the one after it. The chain must not be empty.
void RollingPuzzlePopup::Fill(std::size_t place, bool isNews) {
    const RollingOfferDto& offer = *_campaign->Offers().At(place);
    // The kind shown here is what Buy later compares with fresh terms.
    _items[place]->Show(Puzzle().TermsOf(offer));
    _items[place]->SetBackground(offer.backUrl);
    _items[place]->SetBundlePicture(offer.biUrl);
    // With three panels the steps are open, locked, locked.
    _items[place]->SetStep(place == 0 ? OfferStep::Open : OfferStep::Locked, isNews);
}

void RollingPuzzlePopup::ShowReward(const OfferPanelView& panel) {
    _prizeTooltip->SetSkuBundle(panel.Reward());
    _prizeTooltip->ShowTooltip(true, true);
}

// Static, with counted references as parameters, because popup and panel may be gone when the wait
// for the payment ends. The references live in the coroutine and can be tested then, which a bare
// this could not.
engine::Task<void> RollingPuzzlePopup::Buy(engine::Ref<RollingPuzzlePopup> self,
                                           engine::Ref<OfferPanelView> panel) {
    RollingPuzzleCampaign& campaign = *self->_campaign;
    // A tap on a locked panel, or after the end, buys nothing.
    if (self->_items.front() != panel || campaign.IsExpired()) co_return;
    auto& feature = Puzzle();
    const OfferTerms terms = feature.TermsOf(*campaign.Offers().At());
    // The day's videos may have run out since: first the player sees the other price.
    if (terms.Kind != panel->Kind()) {
        // If a video offer has become a paid one, this tap just redraws the panel; the player has
        // to tap again to accept the new price.
        self->Fill(0, false);
        StandsStill::Await(panel->node());
        co_return;
    }
    // Campaign 7 with offer 3 gives "campaign_7_offer_3". It is built before the sale, while the
    // chain still stands at this offer.
    const auto funnel = feature.CreateFunnel(
        engine::format("campaign_{0}_offer_{1}", {campaign.Id(), campaign.Offers().CurrentId()}), "purchase");
    // Keeps a second tap from starting another sale of the same offer while this one runs.
    panel->SetInteractable(false);
    // The lambda captures by reference. That holds because terms and funnel live in this coroutine
    // until the sale is over.
    const OfferSale sale{.Terms = terms,
                         .VideoPlacement = RollingPuzzleFeature::VideoPlacement,
                         .Sender = "RollingPuzzlePopup",
                         .Funnel = funnel,
                         .Buy = [&] { return feature.BuyAsync(campaign, terms, funnel); }};
    const auto [end, reward] = co_await SellFrom(self.get(), sale);
    // Done for every end of the sale, so a cancelled one can be tried again.
    if (panel) panel->SetInteractable(true);
    if (end != SaleEnd::Paid || !self || !panel) co_return;
    ShowBought(sale, reward, panel->node());
    panel->SetStep(OfferStep::Claimed, true);
    // The window may have closed with the purchase.
    if (!self->isActive()) co_return;
    self->delayedCall(TakenSeconds, [popup = self.get()] { popup->Roll(); });
}

// Expects the chain to have moved on with the purchase, since it fills the first place with
// whatever is current now.
void RollingPuzzlePopup::Roll() {
    // The popup may have been closed during the wait.
    if (!IsShowing()) return;
    // Panels A, B, C become B, C, A: B is now first and slides to the first placement, while A is
    // free to be used again.
    std::ranges::rotate(_items, _items.begin() + 1);
    // Stops one short of the end, because the last panel shrinks and reappears instead of sliding
    // across the row.
    for (std::size_t i = 0; i + 1 < _items.size(); ++i)
        engine::glide::move(_items[i]->node(), _itemPlacements[i]->position(), RollSeconds);
    StandsStill::Await(_items.front()->node());
    Fill(0, true);
    // What was taken comes back at the end with the next offer.
    engine::Node& last = _items.back()->node();
    // Shrinking takes half the roll, 0.225 seconds. The panel is moved and refilled only at scale
    // 0, so the player doesn't see it jump or change.
    engine::glide::scale(last, 0, RollSeconds / 2).onComplete([this, self = engine::Ref(this)] {
        // The reference is tested first: if the popup is gone, IsShowing may not be called on it.
        if (!self || !IsShowing()) return;
        engine::Node& node = _items.back()->node();
        node.setPosition(_itemPlacements.back()->position());
        Fill(_items.size() - 1, false);
        engine::glide::scale(node, 1, RollSeconds).ease(engine::Ease::OutBack);
    });
}

ActionPtr RollingPuzzleAction::Create(RollingPuzzleFeature& feature, bool fromLobby,
                                      const Tillwick::Placement* placement, Tracking::FunnelPtr funnel) {
    RollingPuzzleCampaign* campaign = feature.TryGetPromotion();
    if (!campaign) return nullptr;
    return std::make_shared<RollingPuzzleAction>(*campaign, fromLobby, placement, std::move(funnel));
}

// The trigger is asked first and the campaign second, so a moment that doesn't match creates no
// action. The listener keeps a reference to the feature, which has to live as long as it can be
// called.
void RollingPuzzleAction::RegisterPlacements(PlacementCollection& placements, RollingPuzzleFeature& feature) {
    ListenForTriggers(placements,
                      [&feature](ThreePartedPromotionTrigger moment, const std::string* text,
                                 PlacementArgs& args) -> ActionPtr {
                          if (!feature.TryTrigger(moment, text)) return nullptr;
                          return Create(feature, false, args.Placement(), args.Funnel());
                      });
}

// Besides a missing feature or campaign, a campaign configured without a lobby button also gives
// null.
RollingPuzzleCampaign* RollingPuzzleButtonController::TryGetCampaign() {
    RollingPuzzleCampaign* campaign = Feature() ? Feature()->TryGetPromotion() : nullptr;
    return campaign && campaign->ShowLobbyIcon() ? campaign : nullptr;
}

void RollingPuzzleButtonController::OnUpdateState(RollingPuzzleCampaign& campaign) {
    FeatureButtonController::OnUpdateState(campaign);
    if (!campaign.LobbyIconUrl().empty()) _icon->SetImageUrl(campaign.LobbyIconUrl());
    View()->SetOffline(Feature()->IsPaused());
    View()->SetTimer(campaign.TimeLeft());
    // The badge depends on the current offer alone; a free one further down the chain doesn't
    // light it.
    View()->SetNotificationBadgeActive(campaign.Offers().At()->t == MultiPromotionOfferType::Free);
}

void RollingPuzzleButtonController::OnButtonPressed(RollingPuzzleCampaign& campaign) {
    auto* placements = AM::Find<PlacementCollection>();
    // An early tap is given a callback that raises the press again, and this call ends without
    // opening anything.
    if (!placements || IsTapEarly(*this, [this] { View()->Pressed().raise(); })) return;
    const auto* app = AM::Find<IAppInfo>();
    const auto funnel = AppTools::CreateIconClicked(app ? app->GameModeId() : "", Feature()->AnalyticsTag());
    // Sent before the connection is checked, so taps without internet are counted as well.
    RollingEvent("icon_clicked", campaign, funnel).Send();
    if (!HasInternet()) return AM::Get<Marrowtap::IPopupManager>().ShowNoInternetPurchasePopup();
    // The true travels through the popup's data to SendPopupShown.
    placements->Invoke(RollingPuzzleAction::Create(*Feature(), true, nullptr, funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
