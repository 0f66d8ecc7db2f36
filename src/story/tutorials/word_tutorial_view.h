#pragma once

#include <string>
#include <vector>

#include "effects/base_effect.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "engine/ui/canvas_group.h"
#include "level/ui_line.h"

namespace Kestrova::Tillwick::Presentation {

// What a level's tutorials are shown with: shades over the level, a box with a text, and a hand that draws a word. It lies
// over the level until it is hidden; what the player shall see clearly is lifted above it.
class WordGameLockalTutorialView final : public engine::Component {
    ENGINE_TYPE(WordGameLockalTutorialView, engine::Component)

public:
    void Show();
    void Hide();
    bool IsShown() const { return _isShown; }

    enum class Shade { None, AroundWheel, Full };
    void SetShade(Shade shade);
    // Both stop the finger: everywhere but on what is lifted, and on the board.
    void TurnOnActionBlocker(bool on);
    void BlockBoard(bool block);
    // The next tap anywhere ends the step.
    void TurnOnScreenTriggerButton(bool on);

    // Already in the player's language.
    void SetTutorialTextInfo(const std::string& text);
    void ChangeTextBlockStatus(bool on);
    void PlayTextAppearAnimation();

    // The hand goes from letter to letter, drawing the line that the player would draw, again and again.
    void ShowHand(const std::vector<engine::Node*>& letters);
    void HideHand();

    void created() override;
    void destroyed() override { HideHand(); }

private:
    void TraceWord();
    void DrawTrail();

    engine::Ref<engine::Text> TutorialDescriptionText;
    engine::Ref<engine::Node> textObject, TutorialWindowTransfrom;
    engine::Ref<engine::Node> FadeForWheelGO, FadeFullGO, ActionBlockerGO, _boardBlocker, TriggerButton;
    engine::Ref<engine::Node> Hand;
    engine::Ref<engine::Image> _handImage;
    engine::Ref<Crossloom::UILine> handTrail;
    engine::Ref<engine::CanvasGroup> _group;
    float _secondsPerWord = 2, _pause = 1;

    std::vector<engine::Ref<engine::Node>> path;
    engine::Tween _handPathTween, _fade, _textTween;
    float _progress = 0;  // in letters
    bool _isShown = false;
};

}  // namespace Kestrova::Tillwick::Presentation
