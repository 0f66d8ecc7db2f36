#pragma once

#include "engine/tween/tween.h"
#include "engine/ui/canvas_group.h"
#include "rewards/timed/hourly_bonus_feature.h"
#include "ui/api/feature_button.h"

namespace Kestrova::Tillwick {

// Waits with the player for the next bonus, offers it, and thanks for a moment when it has been taken.
class HourlyBonusButtonView final : public Presentation::FeatureButtonView {
    ENGINE_TYPE(HourlyBonusButtonView, Presentation::FeatureButtonView)

public:
    // What is seen in one of the three states. It fades in and out.
    struct WindowState {
        ENGINE_RECORD(WindowState)
        void Switch(bool isOn);
        void SwitchOffAtOnce();

        float _durationTransition = 0.2f;
        engine::Ref<engine::CanvasGroup> _canvasGroup;
        engine::Ref<engine::Node> _windowObject;
        engine::Tween _fadeTween;
    };

    // Neither disturbs the thanks.
    void ShowTimer();
    void ShowCollectButton();
    void SetTimeLeft(engine::TimeSpan left, engine::TimeSpan period);
    // How many of the player's items double a bonus.
    void SetDoubleBonus(int count);
    void SetDisabled();
    void PlayCollectAnimation();

private:
    void Enter(WindowState& state);

    engine::Ref<engine::Button> collectButton;
    engine::Ref<engine::Node> doubledBonus;
    engine::Ref<engine::Text> counter;
    WindowState timerState, collectState, collectedState;
    float _durationCollected = 2;

    WindowState* _currentState = nullptr;
    int _doubleBonusCounter = -1;
    bool _isCollecting = false;
    engine::Tween _delayTween;
};

class HourlyBonusButtonController final
    : public FeatureController<HourlyBonusFeature, HourlyBonusButtonView> {
    ENGINE_TYPE(HourlyBonusButtonController, engine::Component)

public:
    void created() override;

protected:
    void UpdateState() override;

private:
    void Collect();
};

}  // namespace Kestrova::Tillwick
