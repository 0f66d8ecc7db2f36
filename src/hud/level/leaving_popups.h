#pragma once

#include "engine/ui/button.h"
#include "ui/api/popup.h"

namespace Crossloom {

// "Play on" begins the next level, everything else leads back to where the player came from.
class LevelFailedPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(LevelFailedPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;
    void created() override;

private:
    void PlayOn();

    engine::Ref<engine::Button> _yesButton;
};

// Whether to leave a level, for players whose lives come to an end: it costs one.
class QuitGamePopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(QuitGamePopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void Quit();

    engine::Ref<engine::Button> _quitButton, _keepButton;
    engine::Ref<engine::Node> _iconText;
    bool _isLeft = false;
};

}  // namespace Crossloom
