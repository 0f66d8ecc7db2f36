#pragma once

#include <functional>
#include <vector>

#include "store/features/store_promotion_feature.h"
#include "store/screens/store_bundle_views.h"
#include "ui/toolkit/turning_pages.h"

namespace Kestrova::Tillwick::Presentation {

// The offers of a promotion, one beside the other. They turn by themselves, or under the finger.
class StorePromotionView final : public engine::Component {
    ENGINE_TYPE(StorePromotionView, engine::Component)

public:
    using BuyOffer = std::function<void(const StorePromotionFeature::OfferOnSale&, std::int32_t ordinal)>;

    // False when there is nothing to show this time; it's switched off then.
    bool Show(const BuyOffer& buy);

private:
    engine::Ref<TurningPages> _pages;
    engine::Ref<GenericPrizeTooltip> _tooltip;
    std::vector<engine::Ref<NewStoreBundleView>> _panels;
};

}  // namespace Kestrova::Tillwick::Presentation
