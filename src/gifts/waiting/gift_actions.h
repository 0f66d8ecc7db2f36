#pragma once

#include <string>
#include <vector>

#include "cloud/api/account.h"
#include "effects/base_effect.h"
#include "engine/draw/text.h"
#include "gifts/waiting/gifts_feature.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/sku_item_view.h"
#include "ui/texts/text_counter_effect.h"

namespace Kestrova::TillwickShared::UI {

// What the popup `bonuses` shows: an item that the player has got already, or a gift that he gets by collecting it.
struct UIBonusPopupInData {
    SkuItem SkuItem{SkuId::Coins, 10};
    Tillwick::GiftPtr Gift;
    Tracking::FunnelPtr Funnel;
};
struct UIBonusPopupOutData {
    bool Collected = false;
};

class UIBonusPopup final : public Marrowtap::GenericPopup<UIBonusPopupInData, UIBonusPopupOutData> {
    ENGINE_TYPE(UIBonusPopup, Marrowtap::APopup)

protected:
    void OnShowing(const UIBonusPopupInData* data, engine::Completion<> completionAware) override;

private:
    void Collect();

    engine::Ref<GenericUISkuItem> _item;
    engine::Ref<engine::Node> _ribbon, _fakeBalanceHandler;
    engine::Ref<engine::Button> _collectButton;
    engine::Ref<UITextCounterEffect> _fakeBalance, _skuAmountText;
    engine::Ref<Tillwick::BaseEffect> _coinEffect;
    float _delayPlayAnimation = 2;
};

}  // namespace Kestrova::TillwickShared::UI

namespace Kestrova::Tillwick {

class PlacementCollection;

// The gift of a link that has opened the game. It is offered until the player has collected it.
class DeeplinkGiftAction final : public Marrowtap::PopupAction {
public:
    DeeplinkGiftAction(GiftPtr gift, std::string deeplink, const Tillwick::Placement* placement,
                       Tracking::FunnelPtr funnel);
    // Or an action that says why there is no gift. None for an empty link.
    static ActionPtr FromDeeplink(const std::string& deeplink, GiftsFeature& feature,
                                  const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
    static engine::Subscription RegisterPlacements(PlacementCollection& placements, GiftsFeature& feature,
                                                   IDeeplinkApi& links);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    void Send(const char* event) const;

    const GiftPtr _gift;
    const std::string _deeplink;
};

// Offers to invite friends.
class InviteGiftAction final : public Marrowtap::PopupAction {
public:
    InviteGiftAction(const GiftsFeature& feature, const Tillwick::Placement* placement,
                     Tracking::FunnelPtr funnel);
    static void RegisterPlacements(PlacementCollection& placements, GiftsFeature& feature);
};

}  // namespace Kestrova::Tillwick
