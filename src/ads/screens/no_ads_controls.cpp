/*
 * Holds the controls around playing without ads: buttons that lead to the store, the display of
 * the time left, and the reminder popup. The buttons show themselves by the active campaign, by
 * whether purchases work and by whether the player already has no ads; a tap goes through TapNoAds
 * to the store. The reminder is driven by placements: RegisterPlacements collects triggers and
 * queues a NoAdsTooltipAction, which shows the popup and opens the store once it is closed.
 */
#include "ads/screens/no_ads_controls.h"

#include <memory>

#include "ads/api/ads_feature.h"
#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/app_info.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "store/api/store_popup.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(NoAdsDirectPurchaseController) {
    FIELD(inVistas);
    FIELD(inWordGame);
}
ENGINE_DESCRIBE(NoAdsCloseButtonController) {
    FIELD(_button);
}
ENGINE_DESCRIBE(NoAdsTimerController) {
    FIELD(_view);
    FIELD(_timerText);
}
ENGINE_DESCRIBE(StoreNoAdsTutorialPopup) {
    FIELD(_button);
}

namespace {

bool CanPurchase() {
    return IsInitializedAndAvailable(AM::Find<IPurchasingApi>());
}

void OpenStoreAtNoAds(const char* trigger, Tracking::FunnelPtr funnel) {
    Presentation::StorePopupInData data;
    data.Funnel = std::move(funnel);
    data.ScrollTo = Presentation::ScrollToEnum::NoAdsBundle;
    // Without a popup manager the tap simply leads nowhere.
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ShowStore(trigger, data);
}

// These buttons name no price, so they sell nothing themselves.
void TapNoAds(const char* trigger) {
    auto& feature = AM::Get<NoAdsFeature>();
    const auto* app = AM::Find<IAppInfo>();
    // The same funnel goes into the click event and on to the store, so that a purchase can be
    // traced back to this tap.
    const auto funnel = feature.CreateFunnel(app ? app->GameModeId() : "", trigger);
    feature.SendBuyClicked(funnel);
    OpenStoreAtNoAds(trigger, funnel);
}

}  // namespace

void NoAdsDirectPurchaseController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [] { TapNoAds("button_clicked"); });
}

void NoAdsDirectPurchaseController::UpdateState() {
    const auto* campaign = Feature() ? Feature()->TryGetActiveDirectPurchaseCampaign() : nullptr;
    // Without a campaign or working purchases the button is hidden, even if a timer is still
    // running.
    if (!campaign || !CanPurchase()) return View()->SetEnabled(false);
    const std::string timer = inVistas ? Feature()->GetTimerText() : std::string();
    // With `inVistas` set the campaign's switch for that place decides, and `inWordGame` isn't
    // looked at.
    const bool isForSale =
        !Feature()->IsNoAdsActive() &&
        (inVistas ? campaign->IsVisibleInVistas() : inWordGame && campaign->IsVisibleInWordGame());
    View()->SetText(timer);
    // A running timer keeps the button up although it isn't for sale, so the player can see his
    // time left. The timer is read in vistas alone; elsewhere it is empty.
    View()->SetEnabled(!timer.empty() || isForSale);
}

void NoAdsCloseButtonController::created() {
    _button->onClick.subscribe(life(), [] { TapNoAds("close_banner_button_clicked"); });
    life().add(Messaging::Messenger::Default().Register<DefaultBannerMessage>(
        [this](const DefaultBannerMessage& message) {
            // The message comes on changes, so the last answer is kept for the checks once a
            // second.
            _isDefaultBannerEnable = message.IsEnable;
            UpdateVisibility();
        }));
    UpdateVisibility();
}

// The campaign, the purchases and the network's banner are asked for here once a second, as this
// class listens for the game's own banner alone.
void NoAdsCloseButtonController::update() {
    const double now = engine::Session::current().clock().time();
    if (now < _nextUpdate) return;
    _nextUpdate = now + 1;
    UpdateVisibility();
}

void NoAdsCloseButtonController::UpdateVisibility() {
    const auto* feature = AM::Find<NoAdsFeature>();
    const auto* ads = AM::Find<IAdsFeature>();
    const auto* campaign = feature ? feature->TryGetActiveDirectPurchaseCampaign() : nullptr;
    const bool isForSale =
        campaign && campaign->IsCloseBannerButtonVisible() && CanPurchase() && !feature->IsNoAdsActive();
    // There has to be a banner to close, the game's own or one from the network.
    _button->node().setActive(isForSale && (_isDefaultBannerEnable || (ads && ads->IsBannerVisible())));
}

void NoAdsTimerController::Show() {
    const auto* feature = AM::Find<NoAdsFeature>();
    const auto* ads = AM::Find<IAdsFeature>();
    const engine::TimeSpan left = feature ? feature->NoAdsDurationLeft() : engine::TimeSpan::zero();
    // Hidden until at least one interstitial was shown, and for players outside the configured
    // segments.
    const bool isShown = left > engine::TimeSpan::zero() && ads && ads->NumberOfInterstitialsShown() > 0 &&
                         IsPlayerIn(GetNoAdsTimerVisibleSegments);
    _view->setActive(isShown);
    if (!isShown) return;
    // More than a million days left stands for no end, so a sign in a large fixed size takes the
    // place of the time.
    const bool isForEver = left > engine::TimeSpan::fromDays(1'000'000);
    _timerText->setAutoSized(!isForEver);
    _timerText->setFontSize(isForEver ? 72 : 40);
    _timerText->setText(isForEver ? "∞" : AppTools::GetLocalizedTimerString(left));
}

// The reminder ------------------------------------------------------------------------------------------------------

void StoreNoAdsTutorialPopup::created() {
    GenericPopup::created();
    _button->onClick.subscribe(life(), [this] { Hide(false); });
}

// The campaign is a plain pointer to something that the feature owns, so the feature must outlive
// the queued action.
NoAdsTooltipAction::NoAdsTooltipAction(NoAdsTooltipFeature& feature, NoAdsTooltipCampaign* campaign,
                                       const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
    : PopupAction(PopupID::no_ads_bundle_tutorial_popup, placement, std::move(funnel), true),
      _feature(feature),
      _campaign(campaign) {}

void NoAdsTooltipAction::RegisterPlacements(PlacementCollection& placements, NoAdsTooltipFeature& feature) {
    // What has come up while the player was in a level, until he is back on the farm.
    struct Pending {
        bool EveryLevels = false, AfterLevel = false;
    };
    // Shared by the three listeners, as each has its own copy of the pointer. It lives in memory
    // and is gone after a restart.
    const auto pending = std::make_shared<Pending>();
    const auto add = [&feature](IUiActionQueue& queue, PlacementArgs& args, const char* trigger) {
        queue.Add(std::make_shared<NoAdsTooltipAction>(feature, feature.TryGetCampaignByTrigger(trigger),
                                                       args.Placement(), args.Funnel()));
    };
    placements["AppLoaded"].AddListener([=, &feature](IUiActionQueue& queue, PlacementArgs& args) {
        // While a reminder is waiting, the short circuit skips TryUpdateTrigger, where each call
        // counts. This one waits for the return to the lobby, whereas LOGIN is queued at once.
        pending->AfterLevel = pending->AfterLevel || feature.TryUpdateTrigger("AFTER_X_LEVEL");
        if (feature.TryUpdateTrigger("LOGIN")) add(queue, args, "LOGIN");
    });
    // Nothing is queued here, because the player may go straight on to another level.
    placements["LevelCompleted"].AddListener([=, &feature](IUiActionQueue&, PlacementArgs&) {
        pending->EveryLevels = pending->EveryLevels || feature.TryUpdateTrigger("EVERY_X_LEVELS");
        pending->AfterLevel = pending->AfterLevel || feature.TryUpdateTrigger("AFTER_X_LEVEL");
    });
    placements["BackToLobby"].AddListener([=](IUiActionQueue& queue, PlacementArgs& args) {
        if (!pending->EveryLevels && !pending->AfterLevel) return;
        // One reminder per return: if both have come up, EVERY_X_LEVELS wins, and both flags are
        // cleared together.
        add(queue, args, pending->EveryLevels ? "EVERY_X_LEVELS" : "AFTER_X_LEVEL");
        *pending = {};
    });
}

engine::Task<void> NoAdsTooltipAction::InvokeAsync(engine::CancelToken token) {
    // The queue may get here after the player has entered a level. He isn't disturbed then, and
    // the campaign isn't told of a show.
    if (IsInLevel()) return engine::doneTask();
    // The campaign is told before the status is checked, so this happens even for a player who has
    // no ads and sees no popup.
    _feature.ShowCampaign(_campaign);
    const auto* status = AM::Find<INoAdsStatus>();
    if (status && status->IsNoAdsActive()) return engine::doneTask();
    return PopupAction::InvokeAsync(std::move(token));
}

void NoAdsTooltipAction::OnPopupClosed(bool, const std::any&) {
    const auto* status = AM::Find<INoAdsStatus>();
    // Asked again, since the status may have changed while the popup was open. Otherwise the store
    // opens, however the popup was closed.
    if (status && status->IsNoAdsActive()) return;
    OpenStoreAtNoAds("no_ads_bundle_tutorial",
                     AppTools::CreateIconClicked("no_ads_bundle_tutorial", "store"));
}

}  // namespace Kestrova::Tillwick
