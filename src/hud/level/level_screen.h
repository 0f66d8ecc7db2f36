#pragma once

#include "engine/anim/animator.h"
#include "engine/base/event.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "hud/api/level_screen.h"
#include "ui/toolkit/fireworks_system_fx.h"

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

// The frame of the level's screen. It makes way when the level is won, and comes back with the next one; how, the flags
// of its animator decide: "hide", "hideLarge" for players with the large celebration, and "moves".
class UIGameplayHUD final : public engine::Component, public IUIGameplayHUD {
    ENGINE_TYPE(UIGameplayHUD, engine::Component)

public:
    ENGINE_MEMBER_ENUM(GameplayHUDState, int, Normal, Hide, Moves)

    GameplayHUDState HUDState() const;
    void ShowHUD() override;
    void HideHUD() override;
    void HideRight();
    void SkipMoves() override;
    // The player doesn't want to see the celebration.
    void HideHudForCelebrationSkip();

    void started() override;

private:
    void ShowHelpFrom(int level);
    void FadeScreen();

    static constexpr int firstLevelWithHelp = 15;

    bool _isHidden = false;
    engine::Ref<engine::Animator> animator;
    engine::Ref<engine::Button> _getHelpButton;
    engine::Ref<engine::Node> _celebrationRoot, _celebrationEffectsRoot;
    engine::Ref<engine::CanvasGroup> _gameScreenCanvasGroup;
    engine::Ref<FireworksSystemFX> _fireworks;
    engine::Ref<IFeatureDropdown> _featureDropdown;
};

// Tells what the number of moves means.
class MovesButtonUI final : public engine::Component {
    ENGINE_TYPE(MovesButtonUI, engine::Component)

public:
    void enabled() override;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Crossloom {

class UIController final : public engine::Component, public IUIController {
    ENGINE_TYPE(UIController, engine::Component)

public:
    void SetWordGameBackground() override;
    void SetSagaBackground() override;
    void OnNewLevelStarted() override;
    bool OnMainScreenPlayClicked() override;
    void BackWithConfirmation() override;

private:
    void SetBackground(engine::AssetPtr<engine::Sprite> sprite);

    engine::Ref<engine::Image> _background;
    engine::Ref<engine::Text> _levelCaption;
};

}  // namespace Crossloom
