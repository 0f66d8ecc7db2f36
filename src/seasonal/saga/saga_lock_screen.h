#pragma once

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick::Presentation {

// No levels now: when the next ones open, and who gets them all.
class SagaLockScreenPopup final : public Marrowtap::GenericPopup<PopupData> {
    ENGINE_TYPE(SagaLockScreenPopup, Marrowtap::APopup)

protected:
    void OnShowing(const PopupData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    engine::Ref<engine::Button> _continueButton;
    engine::Ref<engine::Text> _descriptionText, _trialText, _timerText;
    engine::Ref<engine::Node> _timer;
};

class SagaLockScreenAction final : public Marrowtap::PopupAction {
public:
    explicit SagaLockScreenAction(Tracking::FunnelPtr funnel);
};

// The subscription that opens all levels.
void OfferSagaSubscription(const Tracking::FunnelPtr& funnel);

}  // namespace Kestrova::Tillwick::Presentation
