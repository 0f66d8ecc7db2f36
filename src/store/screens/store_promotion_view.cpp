/*
 * Fills a row of panels with the offers of the current store promotion, or switches the whole view
 * off when there are none. Show takes the offers from the feature, gives each panel its offer and
 * purchase callback, then starts the pages turning.
 */
#include "store/screens/store_promotion_view.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "ui/api/localization.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(StorePromotionView) {
    FIELD(_pages);
    FIELD(_panels);
    OPTIONAL(_tooltip);
}

bool StorePromotionView::Show(const BuyOffer& buy) {
    auto* feature = AM::Find<StorePromotionFeature>();
    std::vector<StorePromotionFeature::OfferOnSale> offers;
    if (feature) offers = feature->GetOffers(StorePromotionTrigger::Store);
    // An absent feature leaves offers empty, and that test comes first, so feature isn't used
    // while null.
    if (offers.empty() || !feature->CanShowCurrentCampaign(StorePromotionTrigger::Store)) {
        node().setActive(false);
        return false;
    }
    if (offers.size() > _panels.size()) {
        engine::logError("Promotions Count is more than 5, this is not accepted");
        offers.resize(_panels.size());
    }
    node().setActive(true);
    // Runs over all panels, so those left from a longer promotion go dark: with five panels and
    // three offers, 3 and 4 are switched off.
    for (std::size_t i = 0; i < _panels.size(); ++i) {
        NewStoreBundleView& panel = *_panels[i];
        panel.node().setActive(i < offers.size());
        if (i >= offers.size()) continue;
        panel.SetChest(offers[i].Offer->r.Filtered(), _tooltip.get());
        panel.Setup(*offers[i].Option);
        const StorePromotionOfferDto& offer = *offers[i].Offer;
        panel.SetBadgeText(offer.lt.empty() ? offer.rt : Localized(offer.lt, offer.rt));
        panel.SetBackground(offers[i].Background);
        // Holds copies, because the offers vector ends with Show. Ordinals count from 1.
        panel.BuyAction = [buy, offer = offers[i], ordinal = static_cast<std::int32_t>(i) + 1] {
            buy(offer, ordinal);
        };
    }
    const double seconds = offers.front().Promotion->Delay();
    _pages->Begin(static_cast<int>(offers.size()), seconds, seconds * 3);
    return true;
}

}  // namespace Kestrova::Tillwick::Presentation
