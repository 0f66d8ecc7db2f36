#pragma once

#include <string>
#include <vector>

#include "core/api/messenger.h"
#include "effects/base_effect.h"
#include "engine/anim/animator.h"
#include "engine/base/completion.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_group.h"
#include "host/api/messages.h"
#include "hud/api/level_screen.h"
#include "player/api/player_inventory.h"

namespace Kestrova::Vistas {

// What lies over the farm. It leaves while something happens there, gives way to the choice of a look, and comes back
// when the player can move the camera again.
class UIVistasHUD final : public engine::Component {
    ENGINE_TYPE(UIVistasHUD, engine::Component)

public:
    bool IsShown() const { return _isHudShown; }
    void ShowHUD();
    void HideHUD();
    // Everything leaves but what belongs to choosing.
    void ShowChoicesHud();
    void ShowBottom();
    void HideBottom();
    void HideSequence();
    // Fades the panels that offer tasks.
    void SetTaskTabLobbyIconsState(bool show);

    void created() override;
    void enabled() override;

private:
    void Announce(bool isVisible) const;
    void SetHidden(bool isHidden);
    void OnPlayerChangedCamera();

    engine::Ref<engine::Animator> animator;
    engine::Ref<Tillwick::BaseEffect> _hideLobbyButtonsEffect, _showLobbyButtonsEffect, _HUDChoices;
    engine::Ref<Tillwick::BaseEffect> _onEnableShow, _hideShowSequence;
    std::vector<engine::Ref<engine::CanvasGroup>> _taskTabHidePanelsGroup;
    bool _isHudShown = true, _isChoicesHudShown = false, _isHudBottomShown = true;
    engine::RoutineHandle _delayedShow;
    engine::Subscription _locationEnded;
};

// How much the player has of an item, without what is still flying here; it counts up and down.
class InventoryCounter final : public engine::Component {
    ENGINE_TYPE(InventoryCounter, engine::Component)

public:
    void enabled() override;

private:
    std::int64_t Arrived() const;
    void SetText(std::int64_t amount);
    void Count();

    SkuId _sku = SkuId::Coins;
    engine::Ref<engine::Text> _text;
    std::int64_t _shown = 0;
    engine::Tween _count;
};

// The curtain over farm and buttons, behind which the story changes the scene. It can bear a text.
class VistasUIController final : public engine::Component {
    ENGINE_TYPE(VistasUIController, engine::Component)

public:
    // Closes it. Seconds, as below.
    void FadeOut(float duration);
    // Opens it.
    void FadeIn(float duration, engine::Completion<> completion = {});
    void SetFadeText(const std::string& text);
    // Takes it away at once, with its text.
    void DisableOpeningScreen();

    void created() override;

private:
    engine::Tween& Fade(float alpha, float duration);

    engine::Ref<engine::CanvasGroup> openingImageCanvas;
    engine::Ref<engine::Text> openingImageText;
    engine::Tween _fade;
};

// Starts the next level, and says which one it is and whether it is a hard one.
class PlayButtonUI final : public engine::Component {
    ENGINE_TYPE(PlayButtonUI, engine::Component)

public:
    void UpdateNextLevelNumber();
    void RefreshDifficultyIndicator();
    // After a level whose end was skipped: counts up, with a small animation. False when there is nothing to count.
    bool TryShowSwitchLevelAnimation();

    void started() override;
    void enabled() override { TryShowSwitchLevelAnimation(); }
    void update() override;
    void disabled() override { _pendingLevelUpAnimation = false; }

private:
    static engine::Task<void> UpdateDifficulty(engine::Ref<PlayButtonUI> self, int level,
                                               engine::CancelToken token);
    void ShowDifficulty(Tillwick::Presentation::WordGameLevelDifficultyStates difficulty);
    void ShowLevel(int level);

    engine::Ref<engine::Text> _levelCounterText, _levelTypeText;
    engine::Ref<engine::Image> _levelTypeBadge;
    // For each kind of level: the button's face, what it stands on, and the number's outline.
    engine::AssetPtr<engine::Sprite> _normalButton, _hardButton, _extremeButton;
    engine::AssetPtr<engine::Sprite> _normalBase, _hardBase, _extremeBase;
    engine::AssetPtr<engine::Material> _normalMaterial, _counterHardMaterial, _hardExtremeMaterial;
    engine::Ref<engine::Image> _buttonImage, _baseImage;
    engine::Ref<engine::Animator> _buttonAnimator;
    bool _pendingLevelUpAnimation = false;
    float _updateNumberTimer = 0;
    std::optional<engine::CancelSource> _difficulty;
    std::vector<engine::Subscription> _messages;
};

}  // namespace Kestrova::Vistas
