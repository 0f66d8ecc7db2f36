#pragma once

#include "engine/anim/animator.h"
#include "engine/draw/text.h"
#include "engine/ui/slider.h"
#include "ui/api/canned_popups.h"

namespace Kestrova::Tillwick::Presentation {

class TwoButtonsPopup final : public Marrowtap::GenericPopup<TwoButtonsInData> {
    ENGINE_TYPE(TwoButtonsPopup, Marrowtap::APopup)

protected:
    void OnShowing(const TwoButtonsInData* data, engine::Completion<> completionAware) override;

private:
    void Answer(std::function<void()> callback);

    engine::Ref<engine::Text> _titleText, _descriptionText, _leftButtonText, _rightButtonText;
    engine::Ref<engine::Button> _leftButton, _rightButton;
    std::function<void()> _onAccept, _onDecline;
};

// "Are you sure?" before a level is left: its progress would be lost.
class AreYouSureLooseProgressPopup final : public Marrowtap::GenericPopup<AreYouSureInData> {
    ENGINE_TYPE(AreYouSureLooseProgressPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const AreYouSureInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void Exit();

    engine::Ref<engine::Animator> _mainAnimator;
    engine::Ref<engine::Button> _quitButton, _keepButton;
    bool _isSeasonalTransition = false;
};

// Covers the screen while something is being loaded; closes by itself.
class LoadingPopup final : public Marrowtap::GenericPopup<LoadingPopupInData> {
    ENGINE_TYPE(LoadingPopup, Marrowtap::APopup)

public:
    void SetVisualProgressOfLoading(float progress);
    void Complete() { Hide(false); }
    const std::string& Destination() const { return DestinationScene; }

protected:
    void OnShowing(const LoadingPopupInData* data, engine::Completion<> completionAware) override;

private:
    std::string DestinationScene = "Vistas1";
    float loadingDelay = 0.5f;
    engine::Ref<engine::Slider> loadingSlider;
};

// Says that something will come with a later version.
class ComingSoonPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(ComingSoonPopup, Marrowtap::APopup)

public:
    void created() override;

private:
    engine::Ref<engine::Button> _backCloseButton;
};

// No connection: the left button closes it, the right one leads to what lets the player go on without ads.
class NoInternetConnectionPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(NoInternetConnectionPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    engine::Ref<engine::Animator> _mainAnimator;
    engine::Ref<engine::Button> _leftButton, _rightButton;
    engine::Ref<engine::Text> _text;
};

class CreditsPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(CreditsPopup, Marrowtap::APopup)

public:
    void created() override;

private:
    engine::Ref<engine::Button> _secondCloseButton, _thirdCloseButton;
    engine::Ref<engine::Text> _dictionaryNotice;
};

// Whether to leave the game. It waits in the background, and goes on where it was.
class ExitGamePopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(ExitGamePopup, Marrowtap::APopup)

public:
    void created() override;

private:
    engine::Ref<engine::Button> _yesButton, _noButton;
};

// A purchase has failed, and without it the level can't go on: the player is asked again what he needs.
class ProductPurchaseFailedPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(ProductPurchaseFailedPopup, Marrowtap::APopup)

protected:
    void OnHiding() override;
};

}  // namespace Kestrova::Tillwick::Presentation
