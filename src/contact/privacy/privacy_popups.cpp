/*
 * Asks for agreement to the terms and passes the outcome on to the ads. GdprAction queues the
 * question at two placements, GdprPopup shows it, and AcceptPrivacyPolicy stores the accepted
 * version on the player, from where TellAdsOfConsent reads it. The same function runs at the start
 * of the host, so the ads also learn of an earlier agreement. The ads tracking popups are separate
 * and only lead to the device's settings or close.
 */
#include "contact/privacy/privacy_popups.h"

#include <utility>

#include "ads/api/ads_tracking.h"
#include "analytics/api/consent.h"
#include "contact/api/legal.h"
#include "core/api/analytics_event.h"
#include "engine/base/type_builder.h"
#include "features/api/app_info.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick {

namespace {

// The same version is stored on acceptance, checked before asking and checked for the ads, so the
// three can't drift apart.
constexpr int termsVersion = 1, levelsBeforeQuestion = 10;

void SendAboutTerms(const char* event) {
    // The event is sent also without the app's info; the funnel id is then empty.
    const auto* app = AM::Find<IAppInfo>();
    Event(event)
        .AddParameter("loading_funnel_id", app ? app->LoadingFunnelId() : std::string())
        .AddParameter("deep_link", "")
        .Send();
}

}  // namespace

void GdprAction::RegisterPlacements(PlacementCollection& placements) {
    for (const char* placement : {"AppLoaded", "BackToLobby"}) {
        placements[placement].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
            const auto& player = AM::Get<Player2>();
            // The limit itself is still spared: at level 10 nothing is asked, at level 11 the
            // question comes, as long as the terms aren't accepted.
            if (player.Level() > levelsBeforeQuestion && !player.IsTermsOfServiceAccepted(termsVersion))
                queue.Add(std::make_shared<GdprAction>(args.Placement(), args.Funnel()));
        });
    }
}

void TellAdsOfConsent(IServiceProvider& services) {
    const auto* consent = services.Find<Consent::IConsentInfo>();
    // Where there is no consent service, this half counts as allowed. The terms must be accepted
    // in either case before the ads are told yes.
    const bool isAllowed = !consent || consent->TcStatus().CanRequestPersonalizedAds();
    platform::Services::current().ads->setHasConsent(
        isAllowed && services.Get<Player2>().IsTermsOfServiceAccepted(termsVersion));
}

void AcceptPrivacyPolicy() {
    // Has to come before TellAdsOfConsent, which reads the accepted version back from the player
    // and would otherwise still say no.
    AM::Get<Player2>().SetTermsOfServiceVersion(termsVersion);
    TellAdsOfConsent(*AM::Services());
    SendAboutTerms("GDPR_accepted");
    // What the farm has to teach has waited for this.
    if (auto* farm = Vistas::VistasSwitchController::ActiveFarm()) farm->TutorialCheckRun();
}

namespace Presentation {

ENGINE_DESCRIBE(GdprPopup) {
    FIELD(_acceptButton);
    FIELD(_termsButton);
    FIELD(_privacyButton);
}

void GdprPopup::created() {
    APopup::created();
    _acceptButton->onClick.subscribe(life(), [this] {
        AcceptPrivacyPolicy();
        Hide(false);
    });
    _termsButton->onClick.subscribe(life(), [] { OpenTermsOfUse(); });
    // Unlike the terms button, this one closes the popup. Nothing is accepted by it, so the
    // question is queued again at the next of its placements.
    _privacyButton->onClick.subscribe(life(), [this] {
        OpenPrivacyPolicy();
        Hide(false);
    });
}

void GdprPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Counts each showing, so one player can send it several times before a single
    // "GDPR_accepted".
    SendAboutTerms("GDPR_shown");
}

ENGINE_DESCRIBE(AdsTrackingConsentFlowPopup) {}

ENGINE_DESCRIBE(AdsTrackingControlPopup) {
    FIELD(_settingsButton);
    FIELD(_lessRelevantAdsButton);
}

void AdsTrackingControlPopup::created() {
    APopup::created();
    _settingsButton->onClick.subscribe(life(), [this] {
        auto* tracking = AM::Find<IAdsTracking>();
        // Where tracking is absent or has no settings, the button merely closes the popup.
        if (tracking && tracking->HasSettings())
            platform::Services::current().desktop->openAddress("app-settings:");
        Hide(false);
    });
    _lessRelevantAdsButton->onClick.subscribe(life(), [this] { Hide(false); });
}

void AdsTrackingControlPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                        engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (auto* tracking = AM::Find<IAdsTracking>()) tracking->CountShow();
}

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
