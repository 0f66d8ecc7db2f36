#pragma once

#include <memory>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "ui/api/popup.h"
#include "vistas/ui/task_icon_view.h"

namespace Kestrova::Vistas {

struct ChoicesCoinOrAdsPopupInData {
    std::shared_ptr<ChoiceInfo> SelectedChoice, PreviousChoice;
    int Cost = 0;
};

// Asks whether the chosen look is paid with coins or with a video, and pays. It closes as cancelled when neither happened.
class ChoicesCoinOrAdsPopup final : public Marrowtap::GenericPopup<ChoicesCoinOrAdsPopupInData> {
    ENGINE_TYPE(ChoicesCoinOrAdsPopup, Marrowtap::APopup)

public:
    void created() override;

    // Shows the video, and pays with it. False when it earned nothing.
    static engine::Task<bool> PayWithVideo(std::shared_ptr<ChoiceInfo> choice,
                                           std::shared_ptr<ChoiceInfo> previous);

protected:
    void OnShowing(const ChoicesCoinOrAdsPopupInData* data, engine::Completion<> completionAware) override;

private:
    void Claim();
    static engine::Task<void> Watch(engine::Ref<ChoicesCoinOrAdsPopup> self);

    engine::Ref<VistasTaskOrChoiceIconView> _itemIconImage;
    engine::Ref<engine::Text> _rewardText;
    engine::Ref<engine::Button> _claimButton, _watchButton;
};

}  // namespace Kestrova::Vistas
