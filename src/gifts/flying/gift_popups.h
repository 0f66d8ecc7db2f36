#pragma once

#include "gifts/flying/flying_gifts.h"
#include "gifts/views/reward_row.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

struct RvGiftX2PopupInData : PopupData {
    FlyingGiftPtr GiftController;
};
struct RvGiftX2PopupClosedMessage final : Messaging::Message {};

// Offers a larger gift for a video. It can be closed after a moment.
class RvGiftX2Popup final : public Marrowtap::GenericPopup<RvGiftX2PopupInData> {
    ENGINE_TYPE(RvGiftX2Popup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const RvGiftX2PopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void SetClosable(bool canClose);

    engine::Ref<engine::Button> _watchButton;
    engine::Ref<RewardRow> _layout;
};

class RvGiftX2PopupAction final : public Marrowtap::PopupAction {
public:
    RvGiftX2PopupAction(FlyingGiftPtr gift, Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::rv_gift_x2_popup, RvGiftX2PopupInData{{}, std::move(gift)}, nullptr,
                      std::move(funnel), true) {}

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
    engine::Task<void> ShowNoInternetAsync() override;
};

// Campaigns live as long as their feature.
struct InstallForRewardPopupInData {
    InGameInstallGiftCampaign* Campaign = nullptr;
};

// Leads to the store for another app, and pays when the player comes back with it.
class InstallForRewardPopup final : public Marrowtap::GenericPopup<InstallForRewardPopupInData> {
    ENGINE_TYPE(InstallForRewardPopup, Marrowtap::APopup)

protected:
    void OnShowing(const InstallForRewardPopupInData* data, engine::Completion<> completionAware) override;

private:
    void ButtonClickHandler(InGameInstallGiftCampaign& campaign);
    void PayIfInstalled(InGameInstallGiftCampaign& campaign);

    engine::Ref<engine::Button> _ctaButton;
    engine::Ref<ImageLoader> _installLogo, _bundleIcon;
    engine::Ref<engine::Text> _installName, _coinsAmount;
    engine::Tween _look;
};

class InstallForRewardPopupAction final : public Marrowtap::PopupAction {
public:
    InstallForRewardPopupAction(InGameInstallGiftCampaign& campaign, const Tillwick::Placement* placement,
                                Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::install_for_reward_popup, InstallForRewardPopupInData{&campaign}, placement,
                      std::move(funnel), true) {}
};

// Pays at the next start who has installed the app without coming back to the popup.
void RegisterInstallGiftReward(PlacementCollection& placements, InGameInstallGiftFeature& feature);

}  // namespace Kestrova::Tillwick::Presentation
