#pragma once

#include "engine/ui/button.h"
#include "host/api/service_provider.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// Asks players who stay whether they agree to the terms, until they do.
class GdprAction final : public Marrowtap::PopupAction {
public:
    GdprAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::GDPR, placement, std::move(funnel)) {}
    static void RegisterPlacements(PlacementCollection& placements);
};

// Ads that are chosen for a player need his agreement. The network hears of it at each start.
void TellAdsOfConsent(IServiceProvider& services);

namespace Presentation {

class GdprPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(GdprPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Button> _acceptButton, _termsButton, _privacyButton;
};

// What ads have to do with the player's data.
class AdsTrackingConsentFlowPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(AdsTrackingConsentFlowPopup, Marrowtap::APopup)
};

// The way to the device's settings for it.
class AdsTrackingControlPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(AdsTrackingControlPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Button> _settingsButton, _lessRelevantAdsButton;
};

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
