#include "store/screens/purchase_reward.h"

#include "app/api/am.h"
#include "ui/api/localization.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

void ShowPurchaseReward(const SkuBundle& reward, const Tracking::FunnelPtr& funnel) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups || reward.IsEmpty()) return;
    popups->ShowMessagePopup(
        Localized("welcome_back_gift_popup.enjoy_reward", "Enjoy Your Reward!"),
        Localized("welcome_back_gift_popup.thanks_for_purchase", "Thank you for your purchase, enjoy!"));
}

}  // namespace Kestrova::Tillwick
