#pragma once

#include "engine/base/event.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "hud/api/level_screen.h"

// What the level's screen shows around its board.

namespace Kestrova::Tillwick::Presentation {

// The player's coins. While a level is settled it waits with the new balance, so that the player sees it grow afterwards.
class WordGameCoinsCounter final : public engine::Component, public IWordGameCoinsCounter {
    ENGINE_TYPE(WordGameCoinsCounter, engine::Component)

public:
    void enabled() override;
    void PauseUpdate(bool pause) override { _isPaused = pause; }
    void UpdateCoinsText(bool animate) override;

private:
    void Show(double coins);

    engine::Ref<engine::Text> _text;
    bool _isPaused = false;
    double _shown = 0;
    engine::Tween _count;
};

// The panels above and below the board come in and leave together.
class UIGameplayHUD final : public engine::Component, public IUIGameplayHUD {
    ENGINE_TYPE(UIGameplayHUD, engine::Component)

public:
    void created() override;
    void ShowHUD() override { Move(true); }
    void HideHUD() override { Move(false); }
    void SkipMoves() override {}

private:
    void Move(bool in);

    float _hiddenShift = 260;  // upwards
    float _shownAt = 0;
    engine::Tween _move;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Crossloom {

class UIController final : public engine::Component, public IUIController {
    ENGINE_TYPE(UIController, engine::Component)

public:
    void SetWordGameBackground() override;
    void SetSagaBackground() override;
    void OnNewLevelStarted() override;

private:
    void SetBackground(engine::AssetPtr<engine::Sprite> sprite);

    engine::Ref<engine::Image> _background;
    engine::Ref<engine::Text> _levelCaption;
};

}  // namespace Crossloom
