#pragma once

#include <vector>

#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "store/api/payment_pages.h"
#include "store/api/store_popup.h"
#include "store/features/piggy_bank_feature.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick {
class PlacementCollection;
}

namespace Kestrova::Tillwick::Presentation {

// The player breaks it himself, and sees what was in it.
void ShowPiggyToBreak(const SkuBundle& content, const Tracking::FunnelPtr& funnel);
// Buys the present piggy for a popup that shows it. It costs nothing when he may break one for free.
void BuyPiggy(Marrowtap::APopup& popup, const Tracking::FunnelPtr& funnel, const char* source = nullptr);

// Shows what is in the piggy bank, and sells it.
class PiggyBank2Popup final : public Marrowtap::GenericPopup<PopupData, PurchaseResultOutData> {
    ENGINE_TYPE(PiggyBank2Popup, Marrowtap::APopup)

public:
    void created() override;
    void OnHideButton() override;

protected:
    void OnShowing(const PopupData* data, engine::Completion<> completionAware) override;

private:
    void ShowPrice(const PiggyBank& piggy, const IPaymentPageOption* option);

    engine::Ref<engine::Text> _headerDescription, _description, _coinCounterText, _priceText, _oldPriceText;
    engine::Ref<engine::Node> _oldPrice, _fullState;
    engine::Ref<engine::Button> _ctaButton;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _skuGrids;
    Tracking::FunnelPtr _funnel;
    bool _madePurchaseAttempt = false;
};

struct PiggyBreakPopupInOutData : PopupData {
    SkuBundle Reward;  // what was in it, which the player has already
};

// He breaks the piggy himself. It comes out with its data once he has.
class PiggyBreakAwardPopup final
    : public Marrowtap::GenericPopup<PiggyBreakPopupInOutData, PiggyBreakPopupInOutData> {
    ENGINE_TYPE(PiggyBreakAwardPopup, Marrowtap::APopup)

protected:
    void OnShowing(const PiggyBreakPopupInOutData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void Break();

    engine::Ref<engine::Button> _actionButton;
    engine::Ref<engine::Node> _piggy, _hammer, _treasure, _hint;
    float _hideDelay = 3;
    PiggyBreakPopupInOutData _data;
    engine::Sequence _blow;
    bool _isBroken = false;
};

// Lets the player break a piggy, and shows what was in it afterwards.
class PiggyBreakPopupAction final : public Marrowtap::PopupAction {
public:
    PiggyBreakPopupAction(SkuBundle reward, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::piggy_bank_break_popup, PiggyBreakPopupInOutData{{funnel}, std::move(reward)},
                      placement, funnel) {}

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// Opens it, and tells by the placement "PiggyBankClosed" how it was left: 1 when it was broken, 2 after an attempt. Where an
// offer sells it for less, that opens.
class PiggyBank2PopupAction final : public Marrowtap::PopupAction {
public:
    PiggyBank2PopupAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::piggy_bank2_popup, PopupData(), placement, std::move(funnel)) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

    // The first piggy introduces itself; a full one may show itself, too.
    static void RegisterPlacements(PlacementCollection& placements, PiggyBankFeature& feature);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// The piggy with how full it is, on the farm, in levels and after them. Coins that came in since the player last looked are counted up.
class PiggyBankButtonController final
    : public Features::FeatureButtonController<PiggyBankFeature, PiggyBankCampaign, FeatureButtonView> {
    ENGINE_TYPE(PiggyBankButtonController, engine::Component)

protected:
    PiggyBankCampaign* TryGetCampaign() override;
    void OnUpdateState(PiggyBankCampaign& campaign) override;
    void OnButtonPressed(PiggyBankCampaign& campaign) override;

private:
    void Show(const PiggyBank& piggy, float coins);
    // One drops in; from a full piggy it jumps off.
    void DropCoin(bool isFull);
    bool IsMeantHere() const;

    bool _isLevelCompletedButton = false;
    engine::Ref<engine::Node> _saleRibbon;
    engine::Ref<engine::RectTransform> _coin;

    engine::Tween _count;
    engine::Sequence _drop;
    float _shown = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
