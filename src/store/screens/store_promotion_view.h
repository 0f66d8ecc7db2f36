#pragma once

#include <functional>
#include <vector>

#include "engine/draw/image.h"
#include "engine/ui/paged_view.h"
#include "store/features/store_promotion_feature.h"
#include "store/screens/store_bundle_views.h"

namespace Kestrova::Tillwick::Presentation {

// The offers of a promotion, one beside the other. They turn by themselves, or under the finger.
class StorePromotionView final : public engine::Component {
    ENGINE_TYPE(StorePromotionView, engine::Component)

public:
    using BuyOffer = std::function<void(const StorePromotionFeature::OfferOnSale&, std::int32_t ordinal)>;

    // False when there is nothing to show this time; it's switched off then.
    bool Show(const BuyOffer& buy);
    void created() override;
    void update() override;

private:
    void ShowDots(int page);
    void WaitFor(double seconds);

    engine::Ref<engine::PagedView> _pages;
    std::vector<engine::Ref<NewStoreBundleView>> _panels;
    std::vector<engine::Ref<engine::Image>> _dots;
    engine::AssetPtr<engine::Sprite> _selected, _unselected;
    int _count = 0, _direction = 1;
    double _delay = 0, _nextTurn = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
