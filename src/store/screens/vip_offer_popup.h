#pragma once

#include <vector>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "store/api/store_popup.h"
#include "store/features/vip_benefits_feature.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova {
class PlayerInventory;
namespace Tillwick {
class PlacementCollection;
}
}  // namespace Kestrova

namespace Kestrova::Tillwick::Presentation {

// "$9.99 Per Month"
std::string PriceWithPeriod(const IPaymentPageOption& plan);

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

struct SubscriptionOfferPopupInData : PopupData {
    bool IsTrialCompleted = false;  // the player has just played the last free level of the saga
};

// Sells the VIP subscription.
class SubscriptionOfferPopup final
    : public Marrowtap::GenericPopup<SubscriptionOfferPopupInData, PurchaseResultOutData> {
    ENGINE_TYPE(SubscriptionOfferPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const SubscriptionOfferPopupInData* data, engine::Completion<> completionAware) override;

private:
    void Select(const SubscriptionOfferButton& chosen);
    void BuyVipAccess();

    std::vector<engine::Ref<SubscriptionOfferButton>> _subscriptionOfferButtons;
    engine::Ref<engine::Button> _mainBuyVIPButton;
    engine::Ref<engine::Text> _headerText, _textLevels, _textNoAds, _textSkus, _coinsRewardText,
        _vipTileDescription;
    engine::Ref<engine::Text> _singlePlanPriceText;  // in place of the plans, where there is one
    engine::Ref<engine::Node> _levels, _noAds, _coinsReward, _tileReward, _plans;
    const IPaymentPageOption* _selectedPpo = nullptr;
    Tracking::FunnelPtr _funnel;
};

// Offers the subscription to players who have none. Who subscribes is shown what it has opened: "VipSubscribed".
class VipOfferPopupAction final : public Marrowtap::PopupAction {
public:
    VipOfferPopupAction(VipBenefitsFeature& feature, const Tillwick::Placement* placement,
                        Tracking::FunnelPtr funnel, bool isTrialCompleted = false)
        : PopupAction(PopupID::vip_subscription_offer_popup,
                      SubscriptionOfferPopupInData{{}, isTrialCompleted}, placement, std::move(funnel)),
          _feature(feature) {}
    // Asks for the offer at all moments that may have one.
    static void RegisterPlacements(PlacementCollection& placements, VipBenefitsFeature& feature,
                                   PlayerInventory& inventory);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    VipBenefitsFeature& _feature;
};

}  // namespace Kestrova::Tillwick::Presentation
