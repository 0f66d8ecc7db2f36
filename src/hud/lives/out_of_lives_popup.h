/*
 * Declares the popup shown when lives run out, with its two offers and the source it was opened
 * from.
 */
#pragma once

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "hud/api/level_screen.h"
#include "ui/api/popup.h"

namespace Crossloom {

class OutOfLivesPopup final
    : public Marrowtap::GenericPopup<Kestrova::Tillwick::Presentation::OutOfLivesPopupInData> {
    ENGINE_TYPE(OutOfLivesPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;
    void created() override;

protected:
    void OnShowing(const Kestrova::Tillwick::Presentation::OutOfLivesPopupInData* data,
                   engine::Completion<> completionAware) override;

private:
    void BuyLives();
    // Static, so that the coroutine depends on `self` and not on a `this` that may vanish while it
    // waits.
    static engine::Task<void> WatchVideo(engine::Ref<OutOfLivesPopup> self);
    // The level that waited for lives begins again.
    void GoOn();

    engine::Ref<engine::Button> rewardedVideoButton, refillButton;
    engine::Ref<engine::Text> refillText;
    // Set anew at each showing; None when the popup is shown without data.
    Kestrova::Tillwick::Presentation::ScreenSource screenSource =
        Kestrova::Tillwick::Presentation::ScreenSource::None;
};

}  // namespace Crossloom
