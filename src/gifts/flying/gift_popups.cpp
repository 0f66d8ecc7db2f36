/*
 * Runs the two windows in which the player accepts a gift, and pays for an app that has been
 * installed. The video window passes its button on to the gift controller in its data, and its
 * action sends the closing message that the level and farm controllers wait for. The install
 * window marks the campaign as clicked, opens the address and looks for the app when the game has
 * the focus again. If the game ended in between, the AppLoaded listener pays instead.
 */
#include "gifts/flying/gift_popups.h"

#include "core/api/analytics_event.h"
#include "core/api/application_messages.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "player/api/save_manager.h"
#include "ui/api/actions.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

// More for a video --------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(RvGiftX2Popup) {
    FIELD(_watchButton);
    FIELD(_layout);
}

// Button, Android back and dismissal change together; otherwise one of them would still close the
// window during the delay.
void RvGiftX2Popup::SetClosable(bool canClose) {
    _closeButton->node().setActive(canClose);
    canAndroidBackClosePopup = _isDissmissable = canClose;
}

void RvGiftX2Popup::OnShowing(const RvGiftX2PopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data || !data->GiftController) throw engine::Error::argument("_giftController");
    const FlyingGiftPtr gift = data->GiftController;
    _layout->FlyOut(gift->Reward());
    const float delay = AM::Get<InGameRVGiftFeature>().GetCloseButtonDelay();
    // A delay of 0 makes the window closable at once. With 3, the player can just watch or wait
    // for the first 3 seconds.
    SetClosable(delay <= 0);
    if (delay > 0) delayedCall(delay, [this] { SetClosable(true); });
    // The handler holds its own pointer to the gift, which is therefore still there after Hide.
    // Hiding comes first because the gift may open another popup when no video is ready.
    _watchButton->onClick.subscribe(whileShowing(), [this, gift] {
        Hide(false);
        gift->GiftButtonClickHandler();
    });
    gift->ItemShown();
}

void RvGiftX2Popup::OnHideButton() {
    // Closing with the button is a refusal, so the gift books it as skipped and the feature notes
    // the time before the base class goes on.
    if (const auto* data = Data()) data->GiftController->ItemSkipped();
    AM::Get<InGameRVGiftFeature>().SetPopupButtonCloseTime();
    GenericPopup::OnHideButton();
}

void RvGiftX2Popup::OnHiding() {
    auto event = Event("ingame_rv_gift_closed");
    if (const auto* data = Data()) event.AddFunnel(data->Funnel);
    event.AddParameter("level_config_id", RunningConfigId()).Send();
    GenericPopup::OnHiding();
}

// Both arguments are ignored: whatever the result was, the waiting controllers have to be
// released.
void RvGiftX2PopupAction::OnPopupClosed(bool, const std::any&) {
    Messaging::Messenger::Send(RvGiftX2PopupClosedMessage());
}

// The player hasn't asked for it: without a connection it just doesn't come.
engine::Task<void> RvGiftX2PopupAction::ShowNoInternetAsync() {
    // Sent although no window was shown. Without it _active on the farm and the current gift in
    // the level would stay set and hold back the next offer.
    Messaging::Messenger::Send(RvGiftX2PopupClosedMessage());
    return engine::doneTask();
}

// Another app -------------------------------------------------------------------------------------------------------

namespace {

void LogFlag(InGameInstallGiftFeature& feature, const char* what, bool value) {
    Logging::Info(feature.Logger(),
                  engine::format("[{0}] {1}: {2}", {feature.Tag(), what, value ? "True" : "False"}));
}

}  // namespace

ENGINE_DESCRIBE(InstallForRewardPopup) {
    FIELD(_ctaButton);
    FIELD(_installLogo);
    FIELD(_bundleIcon);
    FIELD(_installName);
    FIELD(_coinsAmount);
}

void InstallForRewardPopup::OnShowing(const InstallForRewardPopupInData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data || !data->Campaign) return;
    InGameInstallGiftCampaign& campaign = *data->Campaign;
    const InGameInstallGiftCampaignDto& config = campaign.Config();
    // With a reward of 50 and the fallback word, this reads 50 coins.
    SetLocalizedText(_coinsAmount.get(),
                     engine::formatShown("{0} {1}", {campaign.Reward().GetSkuAmount(SkuId::Coins),
                                                     Localized("install_and_win.coins", "coins")}));
    SetLocalizedText(_installName.get(),
                     config.an.empty() ? Localized("install_and_win.app", "Another game") : config.an);
    // An empty address leaves the image as it is.
    if (!config.ai.empty()) _installLogo->SetImageUrl(config.ai);
    if (!config.bi.empty()) _bundleIcon->SetImageUrl(config.bi);
    _ctaButton->onClick.subscribe(whileShowing(), [this, &campaign] { ButtonClickHandler(campaign); });
    // The registration ends with the window, as the handler uses both the window and its campaign.
    whileShowing().add(Messaging::Messenger::Default().Register<Messaging::OnApplicationFocusMessage>(
        [this, &campaign](const Messaging::OnApplicationFocusMessage& message) {
            LogFlag(AM::Get<InGameInstallGiftFeature>(), "Catch OnApplicationFocusMessage. Focus",
                    message.Focus);
            if (!message.Focus) return;
            // One look for all changes of the focus that follow each other.
            _look.kill();
            // If the focus comes at 0 and again at 0.5 seconds, the first look is dropped and the
            // second happens at 1.5.
            _look = engine::glide::call(*this, 1, [this, &campaign] { PayIfInstalled(campaign); });
        }));
}

// From now on the reward is owed, even if the game ends while the player is in the store.
void InstallForRewardPopup::ButtonClickHandler(InGameInstallGiftCampaign& campaign) {
    campaign.SetClicked();
    // Must come before the address is opened: the AppLoaded listener pays just for a clicked
    // campaign, and the game may not get another chance to save.
    if (auto* saves = AM::Find<Marrowtap::SaveManager>()) saves->SaveNow();
    const auto& desktop = platform::Services::current().desktop;
    if (desktop) desktop->openAddress(campaign.Config().aLink);
}

void InstallForRewardPopup::PayIfInstalled(InGameInstallGiftCampaign& campaign) {
    // The look comes a second after the focus, and the window may have closed by then.
    if (!IsShowing()) return;
    auto& feature = AM::Get<InGameInstallGiftFeature>();
    const bool isInstalled = campaign.IsAppInstalled();
    LogFlag(feature, "Is app installed", isInstalled);
    if (!isInstalled) return;
    const auto funnel = feature.CreateFunnel(engine::enumName(ID()), "app_installed");
    // Taken before the campaign is marked as done, so what flies doesn't depend on what that does
    // to the campaign.
    const SkuBundle reward = campaign.Reward();
    const Payout payout = feature.SetCampaignDone(campaign, funnel);
    // After a failure the window stays open, and the next return of the focus tries again. Paid
    // shows the reward and closes; any other result closes without the show.
    if (payout == Payout::Failed) return;
    if (payout == Payout::Paid) FlyReward(reward, {.Funnel = funnel});
    Hide(false);
}

void RegisterInstallGiftReward(PlacementCollection& placements, InGameInstallGiftFeature& feature) {
    // The listener holds a reference, so the feature must live as long as this placement can be
    // invoked.
    placements["AppLoaded"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        InGameInstallGiftCampaign* campaign = feature.ActiveCampaign();
        if (!campaign)
            return Logging::Info(feature.Logger(), "[" + feature.Tag() + "] [AppLoaded]. Can't get campaign");
        LogFlag(feature, "[AppLoaded]. WasClicked", campaign->WasClicked());
        LogFlag(feature, "[AppLoaded]. IsAppInstalled", campaign->IsAppInstalled());
        // Both are needed: an app that is there without a click earns nothing, and a click without
        // the app stays open for a later start.
        if (!campaign->WasClicked() || !campaign->IsAppInstalled()) return;
        const SkuBundle reward = campaign->Reward();
        // Booked before it is shown. Without a Paid result no reward is queued.
        if (feature.SetCampaignDone(*campaign, args.Funnel()) != Payout::Paid) return;
        SkuBundleRewardAction::Options options;
        options.AutoCollect = true;
        queue.Add(std::make_shared<SkuBundleRewardAction>(reward, args.Placement(), args.Funnel(), options));
    });
}

}  // namespace Kestrova::Tillwick::Presentation
