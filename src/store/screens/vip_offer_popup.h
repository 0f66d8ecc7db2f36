#pragma once

#include <vector>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "store/api/store_popup.h"
#include "store/features/vip_benefits_feature.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova {
class PlayerInventory;
namespace Tillwick {
class PlacementCollection;
}
}  // namespace Kestrova

namespace Kestrova::Tillwick::Presentation {

// One plan: its price for the period, and what that is for a week.
class SubscriptionOfferButton final : public engine::Component {
    ENGINE_TYPE(SubscriptionOfferButton, engine::Component)

public:
    void created() override;
    void SetPriceText(const IPaymentPageOption& option, std::int32_t savingPercent);
    const IPaymentPageOption* Option() const { return _option; }
    void SetSelected(bool selected);

    engine::Event<SubscriptionOfferButton&> Pressed;

private:
    engine::Ref<engine::Button> _purchaseButton;
    engine::Ref<engine::Node> _mover, _selectedBorder, _badge;
    engine::Ref<engine::Text> _priceText, _pricePeriod, _pricePerPeriod, _badgeText;
    const IPaymentPageOption* _option = nullptr;
};

// Sells the VIP subscription.
class SubscriptionOfferPopup final : public Marrowtap::GenericPopup<PopupData, PurchaseResultOutData> {
    ENGINE_TYPE(SubscriptionOfferPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const PopupData* data, engine::Completion<> completionAware) override;

private:
    void Select(const SubscriptionOfferButton& chosen);
    void BuyVipAccess();

    std::vector<engine::Ref<SubscriptionOfferButton>> _subscriptionOfferButtons;
    engine::Ref<engine::Button> _mainBuyVIPButton;
    engine::Ref<engine::Text> _textNoAds, _textSkus, _coinsRewardText, _vipTileDescription;
    engine::Ref<engine::Node> _noAds, _coinsReward, _tileReward;
    const IPaymentPageOption* _selectedPpo = nullptr;
    Tracking::FunnelPtr _funnel;
};

// Offers the subscription to players who have none.
class VipOfferPopupAction final : public Marrowtap::PopupAction {
public:
    VipOfferPopupAction(VipBenefitsFeature& feature, const Tillwick::Placement* placement,
                        Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::vip_subscription_offer_popup, PopupData(), placement, std::move(funnel)),
          _feature(feature) {}
    // Asks for the offer at all moments that may have one.
    static void RegisterPlacements(PlacementCollection& placements, VipBenefitsFeature& feature,
                                   PlayerInventory& inventory);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    VipBenefitsFeature& _feature;
};

}  // namespace Kestrova::Tillwick::Presentation
