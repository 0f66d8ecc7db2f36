#pragma once

#include "engine/draw/text.h"
#include "features/api/feature_controller.h"
#include "host/api/messages.h"
#include "tournaments/leaderboards/level_win_rate.h"

namespace Kestrova::Tillwick::Presentation {

// "Solved by 87% of players"
class SolvedOddsPopup final : public engine::Component {
    ENGINE_TYPE(SolvedOddsPopup, engine::Component)

public:
    void Show(float percent);
    void Hide();

private:
    engine::Ref<engine::Node> _mainRect;
    engine::Ref<engine::Text> _solvedText;
};

// Tells at the start of a level how many have solved it, for a moment and never beside a popup.
class LevelWinRateController final
    : public FeatureController<LevelWinRate::LevelWinRateFeature, SolvedOddsPopup> {
    ENGINE_TYPE(LevelWinRateController, engine::Component)

public:
    void enabled() override;
    void disabled() override;
    void lateUpdate() override;

protected:
    void UpdateState() override {}

private:
    engine::Task<void> ShowWinRate(int delay, int showTime);
    void HideView();

    bool _isShown = false;
    int _levels = 0;  // that were begun or ended
    engine::RoutineHandle _pending;
};

}  // namespace Kestrova::Tillwick::Presentation
