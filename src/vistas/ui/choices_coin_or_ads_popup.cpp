/*
 * Takes the payment for a look in coins or by a rewarded video. Both ways end in
 * CommitChoiceSelection of the active farm, whose last argument tells which it was, and the window
 * hides as not cancelled only after that commit succeeded. PayWithVideo is static and needs no
 * window, so that a caller can go straight to the video.
 */
#include "vistas/ui/choices_coin_or_ads_popup.h"

#include "ads/api/ads_feature.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Vistas {

using Tillwick::AM;

ENGINE_DESCRIBE(ChoicesCoinOrAdsPopup) {
    FIELD(_itemIconImage);
    FIELD(_rewardText);
    FIELD(_claimButton);
    FIELD(_watchButton);
}

void ChoicesCoinOrAdsPopup::created() {
    GenericPopup::created();
    _claimButton->onClick.subscribe(life(), [this] { Claim(); });
    _watchButton->onClick.subscribe(life(), [this] { Watch(engine::Ref(this)).forget(); });
}

void ChoicesCoinOrAdsPopup::OnShowing(const ChoicesCoinOrAdsPopupInData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data || !data->SelectedChoice) {
        Hide(true);
        return;
    }
    _rewardText->setText(engine::formatShown("{0:N0}", {data->Cost}));
    _itemIconImage->SetIcon(data->SelectedChoice->icon, data->SelectedChoice->imageColor);
    const auto* ads = AM::Find<Tillwick::IAdsFeature>();
    _watchButton->node().setActive(ads && ads->CanShowRewardedVideo("Choices"));
}

void ChoicesCoinOrAdsPopup::Claim() {
    auto* farm = VistasSwitchController::ActiveFarm();
    if (!IsShowing() || !Data() || !farm) return;
    // A commit that returns false opens the store and leaves this window showing, so the player
    // can still pay afterwards or watch the video.
    if (farm->CommitChoiceSelection(*Data()->SelectedChoice, Data()->PreviousChoice.get(), false)) {
        Hide(false);
    } else if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        popups->ShowStore("ChoicesPopup_Claim");
    }
}

engine::Task<void> ChoicesCoinOrAdsPopup::Watch(engine::Ref<ChoicesCoinOrAdsPopup> self) {
    // Copied before the wait, because the window may be gone when the video ends. The look is then
    // paid all the same; only the hiding is skipped.
    const ChoicesCoinOrAdsPopupInData data = *self->Data();
    const bool isPaid = co_await PayWithVideo(data.SelectedChoice, data.PreviousChoice);
    if (isPaid && self && self->IsShowing()) self->Hide(false);
}

engine::Task<bool> ChoicesCoinOrAdsPopup::PayWithVideo(std::shared_ptr<ChoiceInfo> choice,
                                                       std::shared_ptr<ChoiceInfo> previous) {
    auto* ads = AM::Find<Tillwick::IAdsFeature>();
    if (!ads || !co_await ads->ShowRewardedVideoAsync("Choices", "ChoicesCoinOrAdsPopup")) co_return false;
    // Set before the commit, which receives this same object. The farm is looked up after the
    // wait, so no pointer to it is held across the video.
    choice->isLowEcmpRVInstall = ads->IsLastRewardForInstall();
    auto* farm = VistasSwitchController::ActiveFarm();
    co_return farm && farm->CommitChoiceSelection(*choice, previous.get(), true);
}

}  // namespace Kestrova::Vistas
