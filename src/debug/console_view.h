#pragma once

#include <vector>

#include "debug/story_words.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/input/pointer.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/text_input.h"
#include "engine/ui/toggle.h"
#include "features/api/game_manager.h"
#include "puzzle/api/level_rules.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {

// Number and difficulty of the level that is being played.
class LevelDebugInfo final : public engine::Component {
    ENGINE_TYPE(LevelDebugInfo, engine::Component)

public:
    void UpdateLevelText(GameMode previous, GameMode current);
    void enabled() override;

private:
    engine::Ref<engine::TextGraphic> _infoText;
};

class MovesCounterDebug final : public engine::Component {
    ENGINE_TYPE(MovesCounterDebug, engine::Component)

public:
    void AddMove();
    void ReduceMove();
    void enabled() override;
    void update() override;

private:
    engine::Ref<engine::TextGraphic> _counterText;
    engine::Ref<engine::Button> _addMove, _reduceMove;
};

class FPSCounter final : public engine::Component {
    ENGINE_TYPE(FPSCounter, engine::Component)

public:
    void update() override;

private:
    engine::Ref<engine::TextGraphic> _fpsText;
    int frameCount = 0;
    float dt = 0, fps = 0;
    float updateRate = 4;  // readouts in a second
};

class ChangeSpeedHelper final : public engine::Component {
    ENGINE_TYPE(ChangeSpeedHelper, engine::Component)

public:
    void SetTimeScale(float scale);
    void enabled() override;

private:
    engine::Ref<engine::Button> _slowest, _slow, _normal, _faster;
};

// A panel that follows the finger once that has rested on it.
class MovableObject final : public engine::Component,
                            public engine::PointerDownHandler,
                            public engine::PointerUpHandler,
                            public engine::PointerHoverHandler {
    ENGINE_TYPE(MovableObject, engine::Component)

public:
    ENGINE_MEMBER_ENUM(DragStates, int, None, DragActivatorDelay, Dragging)

    void pointerDown(const engine::PointerEvent& event) override;
    void pointerUp(const engine::PointerEvent& event) override;
    void pointerExit(const engine::PointerEvent& event) override;
    void enabled() override { _dragState = DragStates::None; }
    void disabled() override { stopAllRoutines(); }

private:
    engine::Routine Drag();

    float _dragDelaySeconds = 1;
    engine::Ref<engine::Node> _targetRect;
    DragStates _dragState = DragStates::None;
};

// Shows something as long as its toggle is on.
class ContentToggle final : public engine::Component {
    ENGINE_TYPE(ContentToggle, engine::Component)

public:
    void ToggleTarget(bool on);
    void started() override;

private:
    engine::Ref<engine::Node> _target;
    engine::Ref<engine::Toggle> _toggle;  // that of its own node, unless it is set
    engine::Ref<engine::Image> _image;
};

// Beside a toggle: colours its picture.
class ColorTintedToggle final : public engine::Component {
    ENGINE_TYPE(ColorTintedToggle, engine::Component)

public:
    void created() override;

private:
    void TintMainGraphic(bool on);

    engine::Color IsOnTrueTintColor{1, 0, 0, 1}, IsOnFalseTintColor{1, 1, 1, 1};
};

// The frame of the console: opens and closes it, runs lines of story script, moves through the levels, and silences
// placements, so that nothing opens by itself.
class DebugConsoleView final : public engine::Component {
    ENGINE_TYPE(DebugConsoleView, engine::Component)

public:
    void ToggleConsole();
    void CloseConsole();
    void RunCommand();
    void PrevLevel();
    void NextLevel();
    void WinLevel();
    void LoseLevel();
    void RestartLevel();

    void enabled() override;
    void update() override;

private:
    void OnGameModeSwitch(GameMode, GameMode) {
        ToggleLevelButtons();
        OpenContentAsAsked();
    }
    void ToggleLevelButtons();
    void BindPlacementSwitches();
    void StartLevel(LevelType type, int index);
    void RefreshInfo();

    engine::Ref<engine::Button> _toggleButton, _runButton, _prevLevel, _nextLevel, _winLevel, _loseLevel,
        _restartLevel;
    engine::Ref<engine::Node> _levelDebugObjects, _levelToggleButton;
    engine::Ref<LevelDebugInfo> _levelInfo;
    engine::Ref<engine::Node> _levelInfoHandler, _levelWordGameMovesHandler;
    engine::Ref<engine::Toggle> _disableAppLoadedPlacements, _disableBackToLobbyPlacements,
        _disableAllPlacements;
    engine::Ref<engine::TextInput> _input;
    engine::Ref<engine::Node> _consoleCanvas;
    std::vector<GameMode> _wordGameModes{GameMode::Word, GameMode::Bonus};
};

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
