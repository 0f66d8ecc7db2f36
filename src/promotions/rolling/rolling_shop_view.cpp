/*
 * Shows the shop's slots on shelves and sells the offer that stands on each. When it starts, the
 * view looks up the campaign, fills one shelf per slot and keeps a timer running; without a
 * campaign, or once time is up, it switches itself off. A tap runs Buy, and after a paid sale the
 * shelf folds away, is filled with the slot's new current offer and unfolds again. Shelf and slot
 * share one index throughout.
 */
#include "promotions/rolling/rolling_shop_view.h"

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player_interfaces.h"
#include "promotions/offers/offer_sale.h"
#include "ui/api/localization.h"
#include "ui/api/stands_still.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(RollingShopView) {
    FIELD(_shelves);
    FIELD(_backgroundImage);
    FIELD(_timerRoot);
    FIELD(_timerText);
}

namespace {

// The claimed look stays for a second, then folding and unfolding take 0.2 seconds each: 1.4 in
// all.
constexpr float ShownSeconds = 1, TurnSeconds = 0.2f;

RollingShopFeature& Shop() {
    return AM::Get<RollingShopFeature>();
}

}  // namespace

void RollingShopView::started() {
    // Looked up in a way that can give null, so the view also copes where the feature doesn't
    // exist.
    auto* shop = AM::Find<RollingShopFeature>();
    _campaign = shop ? shop->TryGetShop() : nullptr;
    if (!_campaign) return node().setActive(false);
    if (!_campaign->BackgroundUrl().empty()) _backgroundImage->SetImageUrl(_campaign->BackgroundUrl());
    _timerRoot->setActive(_campaign->ShowTimer());
    for (std::size_t i = 0; i < _shelves.size(); ++i) {
        // With three shelves and two slots the third shelf is hidden. Slots beyond the number of
        // shelves aren't shown.
        const bool isUsed = i < _campaign->Slots().size();
        _shelves[i]->node().setActive(isUsed);
        if (!isUsed) continue;
        // The index is enough here, because the shelves are never reordered.
        _shelves[i]->Pressed.subscribe(life(), [this, i] { Buy(this, i).forget(); });
        Fill(i);
    }
    // Started last and only with a campaign, since UpdateTimer uses it without a check.
    repeatedCall(0, 1, [this] { UpdateTimer(); });
}

void RollingShopView::UpdateTimer() {
    if (_campaign->IsExpired()) return node().setActive(false);
    _timerText->setText(EndsInText(_campaign->TimeLeft()));
}

void RollingShopView::Fill(std::size_t slot) {
    const RollingOfferDto& offer = *_campaign->Slots()[slot].Offers.At();
    OfferPanelView& shelf = *_shelves[slot];
    shelf.Show(Shop().TermsOf(offer));
    shelf.SetBackground(offer.backUrl);
    // Set in either case, so the badge of the offer before doesn't stay on the shelf.
    shelf.SetBadge(offer.sb ? offer.bt : std::string());
    shelf.SetStep(OfferStep::Open);
}

// Static and with a counted reference, because the view may be gone when the sale ends. Campaign
// and slot are fetched before the first wait.
engine::Task<void> RollingShopView::Buy(engine::Ref<RollingShopView> self, std::size_t index) {
    auto& feature = Shop();
    RollingShopCampaign& campaign = *self->_campaign;
    RollingShopSlot& slot = campaign.Slots()[index];
    const OfferTerms terms = feature.TermsOf(*slot.Offers.At());
    const engine::Ref<OfferPanelView> shelf = self->_shelves[index];
    if (campaign.IsExpired()) co_return;
    // The day's videos may have run out since: first the player sees the other price.
    if (terms.Kind != shelf->Kind()) {
        self->Fill(index);
        StandsStill::Await(shelf->node());
        co_return;
    }
    if (terms.Kind == MultiPromotionOfferType::Soft &&
        AM::Get<IPlayer>().Inventory().GetAmount(SkuId::Coins) < terms.Coins) {
        shelf->ShowNotice(Localized("rolling_shop.not_enough_coins", "Not enough coins"));
        co_return;
    }
    // Campaign 7, slot 2 and offer 31 give "campaign_7_slot_2_offer_31".
    const auto funnel = feature.CreateFunnel(
        engine::format("campaign_{0}_slot_{1}_offer_{2}", {campaign.Id(), slot.Id, slot.Offers.CurrentId()}),
        "purchase");
    // Blocks a second sale from this shelf until the first has ended; the other shelves stay open.
    shelf->SetInteractable(false);
    const OfferSale sale{.Terms = terms,
                         .VideoPlacement = RollingShopFeature::VideoPlacement,
                         .Sender = "RollingShop",
                         .Funnel = funnel,
                         .Buy = [&] { return feature.BuyAsync(campaign, slot, terms, funnel); }};
    const auto [end, reward] = co_await SellFrom(self->node().getInParents<Marrowtap::APopup>(), sale);
    // The shelf is tested by itself, as it has to be freed even after a sale that wasn't paid.
    if (shelf) shelf->SetInteractable(true);
    if (end != SaleEnd::Paid || !self || !shelf) co_return;
    ShowBought(sale, reward, shelf->node());
    shelf->SetStep(OfferStep::Claimed, true);
    // The market may have ended during a video.
    if (!self->isActive()) co_return;
    // The shelf turns, and the next offer stands there.
    self->delayedCall(ShownSeconds, [view = self.get(), index] {
        engine::Node& node = view->_shelves[index]->node();
        // The offer is changed at width 0, where the swap can't be seen. The counted reference
        // tells whether the view is still there by then.
        engine::glide::scaleX(node, 0, TurnSeconds).onComplete([self = engine::Ref(view), index] {
            if (!self) return;
            self->Fill(index);
            StandsStill::Await(self->_shelves[index]->node());
            engine::glide::scaleX(self->_shelves[index]->node(), 1, TurnSeconds);
        });
    });
}

}  // namespace Kestrova::Tillwick::Presentation
