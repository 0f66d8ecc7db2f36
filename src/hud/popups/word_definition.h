#pragma once

#include <string>
#include <vector>

#include "engine/anim/animator.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/input/pointer.h"
#include "engine/ui/button.h"
#include "host/api/messages.h"
#include "hud/api/word_definition.h"
#include "puzzle/api/level_messages.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// Tells to which side a finger has gone.
class HorizontalSwipeDetector final : public engine::Component, public engine::DragHandler {
    ENGINE_TYPE(HorizontalSwipeDetector, engine::Component)

public:
    engine::Event<> SwipedLeft, SwipedRight;

    void dragBegan(const engine::PointerEvent& event) override { _pressed = event.position; }
    void dragged(const engine::PointerEvent&) override {}
    void dragEnded(const engine::PointerEvent& event) override;

private:
    engine::Vec2 _pressed;
};

// What words mean: one at a time, to leaf through.
class WordDefinitionPopup final : public Marrowtap::GenericPopup<WordDefinitionPopupInData> {
    ENGINE_TYPE(WordDefinitionPopup, Marrowtap::APopup)

public:
    void created() override;
    // Also while it is open: a meaning may arrive later than the player's question.
    void SetDefinitions(std::vector<std::pair<std::string, std::string>> definitions);

protected:
    void OnShowing(const WordDefinitionPopupInData* data, engine::Completion<> completionAware) override;

private:
    void Show(int index);
    void Turn(int by);
    void SetupDots();
    void PlaceDot();

    engine::Ref<engine::Text> _headerText, _definitionText;
    engine::Ref<engine::Button> _nextButton, _prevButton;
    engine::Ref<HorizontalSwipeDetector> _swipeDetector;
    // The first, the middle and the last page, and the one that marks where the player is.
    engine::Ref<engine::Node> _scrollDot, _dot_0, _dot_1, _dot_2;
    engine::Ref<engine::Animator> _mainAnimator;

    std::vector<std::pair<std::string, std::string>> _definitions;
    int _currentIndex = 0, _dot = 0;
    engine::Tween _turning;
};

// Opens the meanings of all words that were found in this level. It is there while there is something to read.
class WordDefinitionButtonController final : public engine::Component {
    ENGINE_TYPE(WordDefinitionButtonController, engine::Component)

public:
    void Receive(const WordsCompletedInRowMessage& message);

    void created() override;
    void started() override { UpdateVisibility(); }
    void update() override;

private:
    void UpdateVisibility();
    void Open();

    engine::Ref<engine::Button> _button;
    float _updateTimer = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
