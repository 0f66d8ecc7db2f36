#pragma once

#include "ads/policy/no_ads_feature.h"
#include "ads/policy/no_ads_tooltip_feature.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// Sells freedom from ads on the farm or in a level. On the farm it then counts down, when that will end.
class NoAdsDirectPurchaseController final
    : public FeatureController<NoAdsFeature, Presentation::FeatureButtonView> {
    ENGINE_TYPE(NoAdsDirectPurchaseController, engine::Component)

public:
    void created() override;

protected:
    void UpdateState() override;

private:
    bool inVistas = false, inWordGame = false;
};

// The cross on the banner. It sells the same.
class NoAdsCloseButtonController final : public engine::Component {
    ENGINE_TYPE(NoAdsCloseButtonController, engine::Component)

public:
    void created() override;
    void update() override;

private:
    void UpdateVisibility();

    engine::Ref<engine::Button> _button;
    bool _isDefaultBannerEnable = false;
    double _nextUpdate = 0;
};

// How long the player will play without ads.
class NoAdsTimerController final : public engine::Component {
    ENGINE_TYPE(NoAdsTimerController, engine::Component)

public:
    void enabled() override { Show(); }
    void update() override { Show(); }

private:
    void Show();

    engine::Ref<engine::Node> _view;
    engine::Ref<engine::Text> _timerText;
};

// Says that there is a way to play without ads, and leads to it in the store.
class StoreNoAdsTutorialPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(StoreNoAdsTutorialPopup, Marrowtap::APopup)

public:
    void created() override;

private:
    engine::Ref<engine::Button> _button;
};

class NoAdsTooltipAction final : public Marrowtap::PopupAction {
public:
    NoAdsTooltipAction(NoAdsTooltipFeature& feature, NoAdsTooltipCampaign* campaign,
                       const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
    static void RegisterPlacements(PlacementCollection& placements, NoAdsTooltipFeature& feature);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    NoAdsTooltipFeature& _feature;
    NoAdsTooltipCampaign* _campaign;
};

}  // namespace Kestrova::Tillwick
