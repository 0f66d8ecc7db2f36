#pragma once

#include <vector>

#include "promotions/offers/offer_panel.h"
#include "promotions/rolling/rolling_shop_feature.h"

namespace Kestrova::Tillwick::Presentation {

// The shelves of the rolling shop as a part of the store, which it fills by itself.
class RollingShopView final : public engine::Component {
    ENGINE_TYPE(RollingShopView, engine::Component)

public:
    void started() override;

private:
    void Fill(std::size_t slot);
    void UpdateTimer();
    static engine::Task<void> Buy(engine::Ref<RollingShopView> self, std::size_t slot);

    std::vector<engine::Ref<OfferPanelView>> _shelves;
    engine::Ref<ImageLoader> _backgroundImage;
    engine::Ref<engine::Node> _timerRoot;
    engine::Ref<engine::Text> _timerText;
    RollingShopCampaign* _campaign = nullptr;
};

}  // namespace Kestrova::Tillwick::Presentation
