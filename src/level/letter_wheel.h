#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/input/pointer.h"
#include "level/letter_ui.h"
#include "level/object_pool.h"
#include "level/ui_line.h"

namespace Kestrova::Tillwick::Presentation {

// How the wheel is laid out for one number of letters. Sizes in units, angles in degrees.
struct ScaleInfo {
    ENGINE_RECORD(ScaleInfo)
    float distance = 1;  // the circle's radius, as a share of half the wheel's smaller side
    int letterCount = 0;
    float letterScale = 0;
    float rectTransformSize = 0;
    float wheelContainerY = 230, letterWheelY = 51, selectedLettersY = 194;
    float wheelImageScale = 1;
    float selectThreshold = 120;   // a letter can be chosen up to this distance from its middle
    float unselectThreshold = 50;  // how near the finger must come back, when that is switched on
    float letterBgScale = 1;
};

// The letters that the player drags over to form a word. A drag that goes back to the letter before the last one takes
// the last one back; a letter is never chosen twice. The word is played when the finger lifts. Letters can also be
// tapped one by one, for boosters that ask for a letter.
class LetterWheel final : public engine::Component,
                          public engine::PointerDownHandler,
                          public engine::PointerUpHandler,
                          public engine::DragHandler {
    ENGINE_TYPE(LetterWheel, engine::Component)

public:
    ENGINE_MEMBER_ENUM(State, int, Idle, Selecting, TrackClick)

    engine::Event<> SagaTutorialClosed;
    engine::Event<const std::string&> WordSelected;
    engine::Event<const std::string&> SelectedLettersChanged;

    void Initialize();
    void Setup(const std::vector<std::string>& letters, bool animated, bool randomPosition);
    void Scramble();
    void Scramble(bool animate);
    // The letters travel about the centre and stay upright.
    engine::Tween RotateLetterWheel(float angle, float time, float delay, std::function<void()> onComplete);

    State CurrentState() const { return state; }
    void SetState(State newState);
    void SetInteractable(bool interactable);
    void InretactTrue();
    void InretactFalse() { SetInteractable(false); }
    void SetLevelCompleted();
    void ShowSagaTutorial();

    std::string GetSelectedWord() const;
    void ClearSelectedLetters();
    const std::vector<LetterUI*>& LetterUIs() const { return letterUIs; }
    const std::vector<ScaleInfo>& ScaleInfos() const { return scaleInfos; }
    const ScaleInfo* CurrentScaleInfo() const { return _scaleInfo; }
    // Another layout for the record's number of letters, if there is one. Only the testers' console has this.
    void UpdateLetterwheelScaleInfosDEBUG(const ScaleInfo& info);

    void created() override;
    void destroyed() override;
    void pointerDown(const engine::PointerEvent& event) override;
    void pointerUp(const engine::PointerEvent& event) override;
    void dragged(const engine::PointerEvent& event) override;
    bool dragsAtOnce() const override { return true; }

private:
    // As if no letter had been touched.
    void GiveUpWord();
    void CreateLetters(const std::vector<std::string>& letters, bool animated, bool randomPosition);
    std::vector<engine::Vec2> GetCirclePositions() const;
    std::vector<engine::Vec2> PickRandomPositionsForLetters() const;
    void PlaceLetters(const std::vector<engine::Vec2>& positions, bool animate);
    engine::Routine MoveLetters(std::vector<engine::Vec2> positions);
    void FollowFinger(const engine::PointerEvent& event);
    void UpdateSelectedLetters(engine::Vec2 finger);
    void OnSelectionChanged();
    void DrawLine(const engine::Vec2* finger);
    void CloseSagaTutorial();
    void SetSagaLettersOverrideSorting(bool on);

    engine::Ref<Crossloom::UILine> uiLine;
    engine::Ref<engine::Node> letterUIPrefab;
    float _letterAppearDelay = 0.1f, _startLetterAppearDelay = 2;
    bool lineFollowsFinger = true;
    engine::Ref<engine::Node> wheelContainer, letterWheel;
    engine::Ref<engine::Image> wheelImage;
    engine::Ref<engine::Button> _shuffleButton;
    engine::Ref<BaseEffect> _wheelInteractebleEffect;
    bool _wheel_interactable = true;
    std::vector<ScaleInfo> scaleInfos;
    float letterOffsetX = 0, letterOffsetY = 0;
    bool _initRotation = false;
    int minimalRotation = -9;
    float maximalRotation = 9;
    engine::Color packColor;
    engine::Ref<engine::Node> _selectedLettersRectTransform;
    engine::Ref<engine::Node> _sagaTutorialRoot;
    engine::Ref<engine::Image> _sagaTutorialBG;
    engine::Ref<engine::Button> _sagaTutorialButton;
    engine::Ref<engine::Node> _sagaTutorialTooltip;

    const ScaleInfo* _scaleInfo = nullptr;
    float selectThreshold = 120;
    bool unselectThresholdEnabled = false;
    std::unique_ptr<Crossloom::ObjectPool> letterUIPool;
    std::vector<LetterUI*> letterUIs, selectedLetterUIs;
    State state = State::Idle;
    bool isAnimatingLetters = false, wasInitialized = false;
};

}  // namespace Kestrova::Tillwick::Presentation
