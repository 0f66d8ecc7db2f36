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

// What the player sees of a booster's tutorial: a bubble beside its button, and a finger where one that waits for a choice
// wants to be used.
class BoostersTutorialView final : public engine::Component {
    ENGINE_TYPE(BoostersTutorialView, engine::Component)

public:
    engine::Event<> FirstTutorialStepPassed;
    engine::Event<> Left;  // by a tap beside the tip

    bool IsTutorialActive() const { return _isTutorialActive; }
    void ShowBoosterTutorial(TillwickShared::UI::UIHint& hint);
    void EnableSecondStep(const engine::Node& target, const std::string& text, bool isOnWheel);
    void Hide();

    void created() override;
    void update() override;

private:
    static std::string GetTutorialLocalizationText(SkuId sku);
    void ShadeWheel(bool isShaded);
    void Resort();

    engine::Ref<engine::Node> _shade, _shadeAroundWheel, _tipRoot, _tipMover, _centralTip, _indicatorLeft,
        _indicatorRight, _fingerIndicator;
    engine::Ref<engine::Text> _descriptionText, _descriptionTextCentral;
    engine::Ref<engine::Button> _hideButton, _leaveButton;
    engine::Ref<engine::CanvasGroup> _mainCanvasGroup;
    engine::Vec3 _tipOnTheLeft{110, 0, 0}, _tipOnTheRight{-600, 0, 0};
    // Heights from the bottom of the screen: the tip must not lie on what is to be tapped.
    float _tipBelowBoard = 0, _tipAboveWheel = 0;
    engine::Ref<const engine::Node> _taughtButton, _pointedOut;
    engine::Ref<engine::Canvas> _currentHintCanvas;
    bool _isTutorialActive = false;
    engine::Tween _fade;
};

}  // namespace Presentation

// Teaches a booster when the player gets it: he taps the tip, and the booster is used for real. A tap beside it ends
// the lesson and uses nothing. Whoever has none is given
// one. The bar of the boosters begins it, or the guide of the level.
class BoostersTutorialController final : public engine::Component {
    ENGINE_TYPE(BoostersTutorialController, engine::Component)

public:
    engine::Event<> Ended;

    bool IsTutorialActive() const { return _isTutorialActive; }
    void ShowBoosterTutorial(TillwickShared::UI::UIHint& hint);
    void Finish();

private:
    void OnFirstTutorialHide();
    void PointAtCell();
    void PointAtLetter();

    engine::Ref<Presentation::BoostersTutorialView> _tutorialView;
    engine::Ref<TillwickShared::UI::UIHint> _hint;
    engine::Subscription _firstStep, _left, _hintUsed;
    bool _isTutorialActive = false;
};

}  // namespace Kestrova::Tillwick
