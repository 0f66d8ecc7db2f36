/*
 * Drives the controls that lie over the farm: the buttons as a whole, the curtain, the play button
 * and the item counters. The components don't call one another; they react to messages, inventory
 * events and their own timers. The HUD keeps flags for what is on screen, so that repeated calls
 * don't replay its effects, and it announces changes of visibility by message. The play button
 * holds back its new number and look while a level-up animation is pending. A counter shows what
 * the player owns less what has yet to arrive, and counts towards it.
 */
#include "vistas/ui/vistas_hud.h"

#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "hud/api/level_screen.h"
#include "hud/api/messages.h"
#include "player/api/player.h"
#include "player/api/player_messages.h"
#include "puzzle/api/level_rules.h"
#include "ui/api/farm_reward.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/api/reward_flights.h"
#include "vistas/camera/pinch_zoom.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/change_choice_controller.h"

namespace Kestrova::Vistas {

using Messaging::Messenger;
using Tillwick::AM;
using Tillwick::Player;

ENGINE_DESCRIBE(UIVistasHUD) {
    OPTIONAL(animator);
    OPTIONAL(_hideLobbyButtonsEffect);
    OPTIONAL(_showLobbyButtonsEffect);
    OPTIONAL(_HUDChoices);
    OPTIONAL(_onEnableShow);
    OPTIONAL(_hideShowSequence);
    FIELD(_taskTabHidePanelsGroup);
}

void UIVistasHUD::created() {
    AM::Register<UIVistasHUD>(*this);
    if (!animator) animator = node().get<engine::Animator>();
    // Kept in a member and not tied to whileEnabled, so the panels are also brought back when the
    // sequence ends while the HUD is switched off.
    _locationEnded = Messenger::Default().Register<Tillwick::VistasLocationCompleteSequenceEndedMessage>(
        [this](const auto&) { SetTaskTabLobbyIconsState(true); });
}

void UIVistasHUD::enabled() {
    if (_onEnableShow) _onEnableShow->Play();
    // It may have left for a story, and been called back while the player was in a level.
    if (animator && _isHudShown) animator->play("in");
    if (auto* camera = AM::Scene<PinchZoom>()) {
        camera->PlayerChangedCamera.subscribe(whileEnabled(), [this] { OnPlayerChangedCamera(); });
    }
}

void UIVistasHUD::Announce(bool isVisible) const {
    Messenger::Send(Tillwick::LobbyUIVisibilityChangedMessage(isVisible));
}

void UIVistasHUD::SetHidden(bool isHidden) {
    if (animator) animator->setBool("hide", isHidden);
    const auto& before = isHidden ? _showLobbyButtonsEffect : _hideLobbyButtonsEffect;
    const auto& now = isHidden ? _hideLobbyButtonsEffect : _showLobbyButtonsEffect;
    // The opposite effect is stopped first. If a hide follows quickly on a show, both would
    // otherwise work on the buttons at once.
    if (before) before->Interrupting();
    if (now) now->Play();
    Announce(!isHidden);
}

void UIVistasHUD::ShowHUD() {
    // The whole HUD counts as shown only when both flags are set. At the start the second one is
    // false, so the first call runs in full. After ShowChoicesHud with an animator it is the first
    // one that is false, and the call brings the rest back.
    if (_isHudShown && _isChoicesHudShown) return;
    _isHudShown = _isChoicesHudShown = true;
    ShowBottom();
    SetHidden(false);
}

void UIVistasHUD::HideHUD() {
    if (!_isHudShown && !_isChoicesHudShown) return;
    _isHudShown = _isChoicesHudShown = false;
    SetHidden(true);
}

// Sets the same animator flag as SetHidden, but leaves the two lobby button effects alone.
void UIVistasHUD::ShowChoicesHud() {
    if (_isChoicesHudShown && !_isHudShown) return;
    _isChoicesHudShown = true;
    if (animator) {
        _isHudShown = false;
        animator->setBool("hide", true);
        Announce(false);
    }
    if (_HUDChoices) _HUDChoices->Play(true);
}

void UIVistasHUD::ShowBottom() {
    if (_isHudBottomShown) return;
    _isHudBottomShown = true;
    if (_HUDChoices) _HUDChoices->Play(false);
}

// Plays the same effect as ShowBottom, the other way round. The flag keeps a second call from
// playing it again.
void UIVistasHUD::HideBottom() {
    if (!_isHudBottomShown) return;
    _isHudBottomShown = false;
    if (_HUDChoices) _HUDChoices->Play(true);
}

void UIVistasHUD::HideSequence() {
    if (_hideShowSequence) _hideShowSequence->Play();
}

void UIVistasHUD::SetTaskTabLobbyIconsState(bool show) {
    // With no panels there is nothing to change, and no visibility is announced.
    if (_taskTabHidePanelsGroup.empty()) return;
    constexpr float seconds = 0.4f, untilShown = 0.33f;
    for (const auto& panel : _taskTabHidePanelsGroup) {
        if (!panel) continue;
        // Hiding starts at once and takes 0.4 seconds; showing waits 0.33 first and is complete
        // after 0.73. Touches are switched right away in both cases, so a panel that is fading out
        // can't be tapped any more.
        engine::glide::fade(*panel, show ? 1 : 0, seconds).delay(show ? untilShown : 0);
        panel->setInteractable(show);
        panel->setBlocksTouches(show);
    }
    Announce(show);
}

void UIVistasHUD::OnPlayerChangedCamera() {
    if (!IsPlayerIn(Tillwick::GetHideLobbyUiOnCameraMoveSegments)) return;
    HideHUD();
    // Each move starts the wait anew. With moves at 0, 0.3 and 0.6 seconds, the HUD is due back at
    // 1.1.
    stopRoutine(_delayedShow);
    constexpr double untilCameraRests = 0.5;
    _delayedShow = delayedCall(untilCameraRests, [this] {
        const auto* camera = AM::Scene<PinchZoom>();
        // If pinching is off by then, the HUD stays hidden until something else calls ShowHUD.
        if (camera && camera->IsPinchOn()) ShowHUD();
    });
}

// The curtain

ENGINE_DESCRIBE(VistasUIController) {
    FIELD(openingImageCanvas);
    FIELD(openingImageText);
}

void VistasUIController::created() {
    AM::Register<VistasUIController>(*this);
}

// Expects an alpha of 0 or 1. A curtain that was switched off starts from the opposite end, so
// closing to 1 begins at 0. One that is still active goes on from its present alpha, so turning
// round halfway makes no jump. The tween is unscaled and keeps its pace when game time is slowed
// or stopped.
engine::Tween& VistasUIController::Fade(float alpha, float duration) {
    _fade.kill();
    if (!openingImageCanvas->node().isActive()) openingImageCanvas->setAlpha(1 - alpha);
    openingImageCanvas->node().setActive(true);
    return _fade = engine::glide::fade(*openingImageCanvas, alpha, duration).unscaled();
}

void VistasUIController::FadeOut(float duration) {
    Fade(1, duration);
}

void VistasUIController::FadeIn(float duration, engine::Completion<> completion) {
    Fade(0, duration).onComplete([this, completion]() mutable {
        // Switched off before the completion runs, so that the completion may close the curtain
        // again without having it taken away afterwards.
        openingImageCanvas->node().setActive(false);
        completion();
    });
}

void VistasUIController::SetFadeText(const std::string& text) {
    openingImageText->setText(text);
}

void VistasUIController::DisableOpeningScreen() {
    // A fade still under way would go on changing the alpha and could run its completion later.
    // Unlike FadeIn, this also clears the text.
    _fade.kill();
    openingImageCanvas->node().setActive(false);
    SetFadeText("");
}

// The play button

ENGINE_DESCRIBE(PlayButtonUI) {
    FIELD(_levelCounterText);
    FIELD(_levelTypeText);
    FIELD(_normalButton);
    FIELD(_hardButton);
    FIELD(_extremeButton);
    FIELD(_levelTypeBadge);
    FIELD(_normalBase);
    FIELD(_hardBase);
    FIELD(_extremeBase);
    FIELD(_normalMaterial);
    FIELD(_counterHardMaterial);
    FIELD(_hardExtremeMaterial);
    FIELD(_buttonImage);
    FIELD(_baseImage);
    FIELD(_buttonAnimator);
}

void PlayButtonUI::started() {
    AM::Register<PlayButtonUI>(*this);
    if (auto* button = node().get<engine::Button>()) {
        button->onClick.subscribe(life(), [] {
            const auto* choices = AM::Scene<ChangeChoiceController>();
            // Taps do nothing while the choice controller reports its blocker as active.
            if (choices && choices->RechoicesBlokerActive()) return;
            if (auto* farms = AM::Scene<VistasSwitchController>()) farms->PlayGame();
        });
    }
    const auto refresh = [this](const auto&) { RefreshDifficultyIndicator(); };
    auto& messenger = Messenger::Default();
    _messages.push_back(messenger.Register<Tillwick::LoginMessage>(refresh));
    _messages.push_back(messenger.Register<Tillwick::LanguageChangedMessage>([this](const auto&) {
        UpdateNextLevelNumber();
        RefreshDifficultyIndicator();
    }));
    _messages.push_back(messenger.Register<PlayerLevelChangedMessage>(refresh));
    _messages.push_back(messenger.Register<Tillwick::LevelCompletedPopupSkippedMessage>([this](const auto&) {
        // Shows the level just won and holds it there. While the flag is set, neither the timer
        // nor a message replaces the number, so the animation has something to count up from.
        ShowLevel(AM::Get<Player>().LastLevelWon());
        _pendingLevelUpAnimation = true;
    }));
    UpdateNextLevelNumber();
    RefreshDifficultyIndicator();
}

// The message about a changed player level refreshes only the difficulty; the number itself
// follows from here, within about a second.
void PlayButtonUI::update() {
    constexpr float interval = 1;
    _updateNumberTimer += engine::Session::current().clock().deltaTime();
    if (_updateNumberTimer <= interval) return;
    _updateNumberTimer = 0;
    UpdateNextLevelNumber();
}

void PlayButtonUI::UpdateNextLevelNumber() {
    const auto* player = AM::Find<Player>();
    if (!_pendingLevelUpAnimation && player) ShowLevel(player->NextLevelIndex());
}

void PlayButtonUI::ShowLevel(int level) {
    SetLocalizedText(_levelCounterText.get(),
                     engine::formatShown(Localized("play_level.level", "Level {0}"), {level}));
}

void PlayButtonUI::RefreshDifficultyIndicator() {
    const auto* player = AM::Find<Player>();
    if (_pendingLevelUpAnimation || !player) return;
    // Answers can come out of order. If level 6 is asked for while the answer for 5 is still
    // awaited, the one for 5 finds its token cancelled and is dropped.
    if (_difficulty) _difficulty->cancel();
    _difficulty.emplace();
    UpdateDifficulty(this, player->NextLevelIndex(), _difficulty->token()).forget();
}

engine::Task<void> PlayButtonUI::UpdateDifficulty(engine::Ref<PlayButtonUI> self, int level,
                                                  engine::CancelToken token) {
    auto* levels = AM::Find<Tillwick::Presentation::IWordGameLevelController>();
    if (!levels) co_return;
    const auto difficulty = co_await levels->GetLevelDifficultyAsync(level);
    // The button may have been destroyed during the wait, so the reference is checked before the
    // token's answer is used.
    if (self && !token.isCancelled()) self->ShowDifficulty(difficulty);
}

void PlayButtonUI::ShowDifficulty(Tillwick::Presentation::WordGameLevelDifficultyStates difficulty) {
    using enum Tillwick::Presentation::WordGameLevelDifficultyStates;
    const auto choose = [difficulty](const auto& normal, const auto& hard, const auto& extreme) {
        // Whatever is neither Normal nor Hard gets the extreme look.
        return difficulty == Normal ? normal : difficulty == Hard ? hard : extreme;
    };
    difficulty == Hard ? SetLocalizedTextId(_levelTypeText.get(), "play_level.hard.level", "Hard")
                       : SetLocalizedTextId(_levelTypeText.get(), "play_level.tough.level", "Tough");
    const auto face = choose(_normalButton, _hardButton, _extremeButton);
    const auto base = choose(_normalBase, _hardBase, _extremeBase);
    const auto letters = choose(_normalMaterial, _counterHardMaterial, _hardExtremeMaterial);
    _levelTypeBadge->node().setActive(difficulty != Normal);
    _levelTypeBadge->setSprite(face);
    _levelTypeText->setMaterial(letters);
    // Where no asset is set, the button, its base and the number keep what they have.
    if (face) _buttonImage->setSprite(face);
    if (base) _baseImage->setSprite(base);
    if (letters) _levelCounterText->setMaterial(letters);
}

bool PlayButtonUI::TryShowSwitchLevelAnimation() {
    if (!_pendingLevelUpAnimation) return false;
    _buttonAnimator->play("LevelSwitch");
    constexpr double untilTheNumberTurns = 0.25;
    delayedCall(untilTheNumberTurns, [this] {
        // The flag stays set until this moment, so the old number stands during the first quarter
        // second. It must be cleared before the two calls below, which do nothing while it is set.
        _pendingLevelUpAnimation = false;
        UpdateNextLevelNumber();
        RefreshDifficultyIndicator();
        engine::glide::punchScale(_levelCounterText->node(), {0.2f, 0.2f, 0}, 0.4f, 4);
    });
    return true;
}

// Counters

ENGINE_DESCRIBE(InventoryCounter) {
    FIELD(_sku);
    FIELD(_text);
}

std::int64_t InventoryCounter::Arrived() const {
    auto* player = AM::Find<Player>();
    if (!player) return 0;
    // The inventory already holds rewards that the player hasn't seen arrive. With 500 owned, 50
    // on their way and 20 awaited from the farm, the counter shows 430.
    return player->UserInventory()[_sku] - Tillwick::RewardOnItsWay::Amount(_sku) -
           Tillwick::FarmReward::Awaited(_sku);
}

void InventoryCounter::SetText(std::int64_t amount) {
    _shown = amount;
    _text->setText(engine::formatShown("{0:n0}", {amount}));
}

void InventoryCounter::enabled() {
    auto* player = AM::Find<Player>();
    if (!player) return;
    _count.kill();
    // Set without counting, since changes made while the counter was switched off were not
    // followed.
    SetText(Arrived());
    player->UserInventory().ItemChanged.subscribe(whileEnabled(),
                                                  [this](const SkuItemChangedEventArgs& change) {
                                                      if (change.Sku == _sku) Count();
                                                  });
    // Thousands are parted in another way.
    whileEnabled().add(Messenger::Default().Register<Tillwick::LanguageChangedMessage>(
        [this](const auto&) { SetText(_shown); }));
    // When part of the amount is held back, the number drops at once; when it lands, the number
    // counts up. With 150 owned and 50 just held back, 100 is shown straight away, and the landing
    // counts from 100 to 150.
    for (auto* changed : {&Tillwick::RewardOnItsWay::Changed(), &Tillwick::FarmReward::Changed()}) {
        changed->subscribe(whileEnabled(), [this](SkuId sku) {
            if (sku != _sku) return;
            // What is held back was never seen there.
            if (Arrived() >= _shown) return Count();
            _count.kill();
            SetText(Arrived());
        });
    }
}

// Starts from the number on display, which SetText records at every step, so a change in the
// middle of a count goes on without a jump. The target is fixed when the count begins; the old
// tween has to be killed, or it would keep pulling towards an outdated amount.
void InventoryCounter::Count() {
    _count.kill();
    constexpr float seconds = 0.5f;
    _count = engine::glide::value<std::int64_t>(
        *this, [this] { return _shown; }, [this](std::int64_t value) { SetText(value); }, Arrived(), seconds);
}

}  // namespace Kestrova::Vistas
