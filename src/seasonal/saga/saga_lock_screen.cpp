/*
 * Fills the popup that tells when the next saga levels open, and leads the player on from it.
 * OnShowing sets the texts and picks between a level to reach and a countdown. UpdateEverySecond
 * then asks the campaign again and again, and once levels are accessible it swaps the popup for
 * the "Saga" placement. The continue button goes to OfferSagaSubscription instead, which the map
 * calls as well. Either way the funnel from the popup's data travels along.
 */
#include "seasonal/saga/saga_lock_screen.h"

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "seasonal/saga/saga_feature.h"
#include "store/api/vip_benefits.h"
#include "store/screens/vip_offer_popup.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

void OfferSagaSubscription(const Tracking::FunnelPtr& funnel) {
    auto* placements = AM::Find<PlacementCollection>();
    auto* vip = AM::Find<VipBenefitsFeature>();
    const auto* saga = AM::Find<SagaFeature>();
    // False when there is no saga feature: the offer itself needs only the placements and the VIP
    // feature.
    const bool hasPlayedTrial = saga && saga->CompletedTrialsCount() > 0;
    if (placements && vip)
        placements->Invoke(std::make_shared<VipOfferPopupAction>(
            *vip, nullptr, funnel ? funnel : std::make_shared<Tracking::Funnel>(), hasPlayedTrial));
}

SagaLockScreenAction::SagaLockScreenAction(Tracking::FunnelPtr funnel)
    : PopupAction(Marrowtap::PopupID::saga_lock_screen_popup, PopupData(), nullptr, std::move(funnel)) {}

ENGINE_DESCRIBE(SagaLockScreenPopup) {
    FIELD(_continueButton);
    FIELD(_descriptionText);
    FIELD(_trialText);
    FIELD(_timerText);
    FIELD(_timer);
}

void SagaLockScreenPopup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto* saga = AM::Find<SagaFeature>();
    const SagaCampaign* campaign = saga ? saga->TryGetCampaign() : nullptr;
    _descriptionText->setText(
        engine::formatShown(Localized("saga.lockscreen.description",
                                      "Subscribe to unlock all {0} levels and more!"),
                            {campaign ? campaign->MaxLevel() : 0}));
    // With an unlock level of 20, a player at 12 reads "at level 20" and sees no timer, while one
    // at 20 gets the countdown. Without a campaign this is false, which keeps UnlockLevel() from
    // being read through null.
    const bool needsLevel = campaign && saga->PlayerLevel() < campaign->UnlockLevel();
    _trialText->setText(needsLevel ? engine::formatShown(Localized("saga.lockscreen.trialtext_unlock",
                                                                   "New trial levels unlock at level {0}"),
                                                         {campaign->UnlockLevel()})
                                   : Localized("saga.lockscreen.trialtext", "New trial levels unlock in"));
    _timer->setActive(!needsLevel);
    // Sets the timer's text at once rather than with the next tick.
    UpdateEverySecond();
    // Copied into the handler, which needs it after Hide.
    const Tracking::FunnelPtr funnel = data ? data->Funnel : nullptr;
    _continueButton->onClick.subscribe(whileShowing(), [this, funnel] {
        Hide(false);
        OfferSagaSubscription(funnel);
    });
}

void SagaLockScreenPopup::UpdateEverySecond() {
    auto* saga = AM::Find<SagaFeature>();
    const SagaCampaign* campaign = saga ? saga->TryGetCampaign() : nullptr;
    if (!campaign) return;
    if (campaign->IsSagaLevelsAccessible()) {
        Hide(false);
        if (auto* placements = AM::Find<PlacementCollection>())
            placements->Invoke("Saga",
                               Data() && Data()->Funnel ? PlacementArgs(Data()->Funnel) : PlacementArgs());
        return;
    }
    _timerText->setText(AppTools::GetLocalizedTimerString(campaign->TimeUntilTrialUnlock()));
}

}  // namespace Kestrova::Tillwick::Presentation
