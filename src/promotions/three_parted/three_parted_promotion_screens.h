#pragma once

#include <vector>

#include "promotions/offers/offer_panel.h"
#include "promotions/three_parted/three_parted_promotion_feature.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/tooltips.h"

namespace Kestrova::Tillwick::Presentation {

struct ThreePartedPromotionInData : PopupData {
    ThreePartedPromotionCampaign* Campaign = nullptr;
    std::string TaskLocationId;  // that has opened it
};
struct ThreePartedPromotionOutData {
    SkuBundle Reward;  // what the player has bought, or got
};

// The panels for one kind of promotion, with what is said about it.
class ThreePartedPromotionLayout final : public engine::Component {
    ENGINE_TYPE(ThreePartedPromotionLayout, engine::Component)

public:
    ThreePartedPromotionType Kind() const { return _kind; }
    const std::vector<engine::Ref<OfferPanelView>>& Panels() const { return _panels; }
    // Beside the offers that bring teammates something, too: a tap tells what.
    const std::vector<engine::Ref<engine::Button>>& TeamButtons() const { return _teamButtons; }
    void ShowTeamReward(const engine::Button& button, const SkuBundle& reward);
    // Where the panels have a place for it: the offer's own picture, or one for so many things.
    void ShowBundlePicture(std::size_t panel, const SkuBundle& reward, const std::string& address);

private:
    ThreePartedPromotionType _kind = ThreePartedPromotionType::Default;
    std::vector<engine::Ref<OfferPanelView>> _panels;
    std::vector<engine::Ref<engine::Button>> _teamButtons;
    std::vector<engine::Ref<ImageLoader>> _bundlePictures;
    engine::Ref<StoreDataContainer> _usualPictures;
    engine::Ref<GenericPrizeTooltip> _prizeTooltip;
};

// The offers of a campaign, in the layout of its kind. It closes with each thing that the player takes.
class ThreePartedPromotionPopup final
    : public Marrowtap::GenericPopup<ThreePartedPromotionInData, ThreePartedPromotionOutData> {
    ENGINE_TYPE(ThreePartedPromotionPopup, Marrowtap::APopup)

protected:
    void OnShowing(const ThreePartedPromotionInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;
    void UpdateEverySecond() override;

private:
    static engine::Task<void> Buy(engine::Ref<ThreePartedPromotionPopup> self,
                                  const ThreePartedPromotionOffer& offer, OfferTerms terms);
    void SetInteractable(bool isOn);

    std::vector<engine::Ref<ThreePartedPromotionLayout>> _layouts;
    engine::Ref<engine::Text> _timerText;
    engine::Ref<ImageLoader> _header;

    ThreePartedPromotionCampaign* _campaign = nullptr;
    ThreePartedPromotionLayout* _layout = nullptr;
    Tracking::FunnelPtr _funnel;
    bool _hasBought = false;
};

// Shows a campaign, then what the player has taken, and the campaign again as long as it has more for him. Invokes
// "ThreePartedPromotionClosed".
class ThreePartedPromotionAction final : public Marrowtap::PopupAction {
public:
    ThreePartedPromotionAction(ThreePartedPromotionCampaign& campaign, const Tillwick::Placement* placement,
                               Tracking::FunnelPtr funnel, std::string taskLocationId = {});
    // None while no campaign runs.
    static ActionPtr Create(ThreePartedPromotionFeature& feature, const Tillwick::Placement* placement,
                            Tracking::FunnelPtr funnel);
    static void RegisterPlacements(PlacementCollection& placements, ThreePartedPromotionFeature& feature,
                                   const IPurchasingApi& purchasing);

    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    ThreePartedPromotionCampaign& _campaign;
    const std::string _taskLocationId;
};

class ThreePartedPromotionButtonController final
    : public Features::FeatureButtonController<ThreePartedPromotionFeature, ThreePartedPromotionCampaign,
                                               FeatureButtonView> {
    ENGINE_TYPE(ThreePartedPromotionButtonController, engine::Component)

protected:
    ThreePartedPromotionCampaign* TryGetCampaign() override;
    void OnUpdateState(ThreePartedPromotionCampaign& campaign) override;
    void OnButtonPressed(ThreePartedPromotionCampaign& campaign) override;
};

}  // namespace Kestrova::Tillwick::Presentation
