#pragma once

#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_group.h"
#include "player/api/skus.h"

namespace Kestrova::TillwickShared::UI {
class UIHint;
}

namespace Kestrova::Tillwick {
namespace Presentation {

// What the player sees of a booster's tutorial: a bubble beside its button, and for the hammer a finger on a cell.
class BoostersTutorialView final : public engine::Component {
    ENGINE_TYPE(BoostersTutorialView, engine::Component)

public:
    engine::Event<> FirstTutorialStepPassed;

    bool IsTutorialActive() const { return _isTutorialActive; }
    void ShowBoosterTutorial(TillwickShared::UI::UIHint& hint);
    void EnableSecondStep(const engine::Node& target);
    void Hide();

    void created() override;

private:
    static std::string GetTutorialLocalizationText(SkuId sku);
    void Resort();

    engine::Ref<engine::Node> _tipRoot, _tipMover, _centralTip, _indicatorLeft, _indicatorRight,
        _fingerIndicator;
    engine::Ref<engine::Text> _descriptionText, _descriptionTextCentral;
    engine::Ref<engine::Button> _hideButton;
    engine::Ref<engine::CanvasGroup> _mainCanvasGroup;
    engine::Vec3 _tipOnTheLeft{110, 0, 0}, _tipOnTheRight{-600, 0, 0};
    engine::Ref<engine::Canvas> _currentHintCanvas;
    bool _isTutorialActive = false;
    engine::Tween _fade;
};

}  // namespace Presentation

// Teaches a booster when the player gets it: he taps the tip, and the booster is used for real. Whoever has none is given
// one.
class BoostersTutorialController final : public engine::Component {
    ENGINE_TYPE(BoostersTutorialController, engine::Component)

public:
    bool IsTutorialActive() const { return _isTutorialActive; }
    void ShowBoosterTutorial(TillwickShared::UI::UIHint& hint);

private:
    void OnFirstTutorialHide();
    void PointAtCell();
    void Finish();

    engine::Ref<Presentation::BoostersTutorialView> _tutorialView;
    engine::Ref<TillwickShared::UI::UIHint> _hint;
    engine::Subscription _firstStep, _hintUsed;
    bool _isTutorialActive = false;
};

}  // namespace Kestrova::Tillwick
