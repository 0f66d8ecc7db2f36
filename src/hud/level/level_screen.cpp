/*
 * Runs what surrounds the board on the level's screen. The coin count follows both the inventory
 * and the rewards still on their way, and runs from the number on show to the new one. HideHUD and
 * ShowHUD belong together: they share a flag that lets only the first of several hides through
 * until the frame is shown again. UIController picks the background and the caption from the game
 * manager's state, and starts the next level unless a lives manager forbids it.
 */
#include "hud/level/level_screen.h"

#include <cmath>

#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "seasonal/api/level_features.h"
#include "ui/api/give_reward.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "ui/toolkit/sorting.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(WordGameCoinsCounter) {
    FIELD(_text);
}

// The number depends on the balance and on the rewards under way, so a change in either must reach
// it. The first text is set without counting, as nothing has changed before the player's eyes yet.
void WordGameCoinsCounter::enabled() {
    auto& inventory = AM::Get<Player>().UserInventory();
    inventory.Changed.subscribe(whileEnabled(), [this] { UpdateCoinsText(true); });
    RewardOnItsWay::Changed().subscribe(whileEnabled(), [this](SkuId) { UpdateCoinsText(true); });
    UpdateCoinsText(false);
}

// Keeps the value unrounded, so that a later count starts exactly where this one stood; only the
// text is rounded.
void WordGameCoinsCounter::Show(double coins) {
    _shown = coins;
    _text->setText(engine::formatShown("{0:N0}", {std::llround(coins)}));
}

// Coins still on their way are held back: a balance of 250 with 40 under way shows 210, and 250
// once those have arrived. While paused nothing is read or drawn, and ending the pause doesn't
// refresh by itself; the next change or call does.
void WordGameCoinsCounter::UpdateCoinsText(bool animate) {
    if (_isPaused) return;
    const auto coins = static_cast<double>(AM::Get<Player>().Coins() - RewardOnItsWay::Amount(SkuId::Coins));
    // A running count has to stop even when the target is already on show, or it would go on
    // writing its values over the new one. The next count starts from _shown, so an interrupted
    // one continues without a jump.
    _count.kill();
    if (!animate || coins == _shown) return Show(coins);
    constexpr float seconds = 0.6f;
    _count = glide::value<double>(
        *this, [this] { return _shown; }, [this](double value) { Show(value); }, coins, seconds);
}

ENGINE_DESCRIBE(UIGameplayHUD) {
    FIELD(animator);
    FIELD(_getHelpButton);
    FIELD(_celebrationRoot);
    FIELD(_celebrationEffectsRoot);
    FIELD(_gameScreenCanvasGroup);
    FIELD(_fireworks);
    FIELD(_featureDropdown);
}

namespace {

constexpr float fadeTime = 0.2f;

}  // namespace

void UIGameplayHUD::started() {
    // The button is set from the player's next level first, as there may be no current level to
    // subscribe to. After that, the number of the level that starts decides.
    ShowHelpFrom(AM::Get<Player>().NextLevelIndex());
    auto* level = CurrentLevel();
    if (level) level->LevelStarted.subscribe(life(), [this](int number) { ShowHelpFrom(number); });
}

void UIGameplayHUD::ShowHelpFrom(int level) {
    _getHelpButton->node().setActive(level >= firstLevelWithHelp);
}

UIGameplayHUD::GameplayHUDState UIGameplayHUD::HUDState() const {
    if (animator->getBool("hide")) return GameplayHUDState::Hide;
    return animator->getBool("moves") ? GameplayHUDState::Moves : GameplayHUDState::Normal;
}

void UIGameplayHUD::ShowHUD() {
    _isHidden = false;
    _featureDropdown->EnableDropdown(true);
    // FadeScreen may have left the group at zero, and nothing else here brings it back.
    _gameScreenCanvasGroup->setAlpha(1);
    for (const char* flag : {"hide", "hideLarge", "moves"}) animator->setBool(flag, false);
    for (const auto& layer : {_celebrationRoot, _celebrationEffectsRoot}) {
        if (layer) layer->setActive(false);
    }
}

void UIGameplayHUD::HideHUD() {
    // A won level asks more than once, and the player may have left his segments in between.
    if (std::exchange(_isHidden, true)) return;
    _featureDropdown->EnableDropdown(false);
    // A player in both segments gets the short celebration's fade together with the large flag. A
    // player in neither gets no celebration layers, just the plain "hide" flag.
    const bool isFull = IsPlayerIn(EndLevelCelebrationSegments);
    const bool isShort = IsPlayerIn(EndLevelShortCelebrationSegments);
    for (const auto& layer : {_celebrationRoot, _celebrationEffectsRoot}) {
        if (layer) layer->setActive(isFull || isShort);
    }
    if (isShort) FadeScreen();
    animator->setBool(isFull ? "hideLarge" : "hide", true);
}

void UIGameplayHUD::FadeScreen() {
    glide::fade(*_gameScreenCanvasGroup, 0, fadeTime);
}

void UIGameplayHUD::HideHudForCelebrationSkip() {
    FadeScreen();
    _fireworks->StopAll();
}

void UIGameplayHUD::HideRight() {
    animator->setBool("moves", false);
}

void UIGameplayHUD::SkipMoves() {
    // At its end.
    if (animator->hasState("Hide_Moves")) animator->play("Hide_Moves", 0, 6.2f);
}

ENGINE_DESCRIBE(MovesButtonUI) {}

void MovesButtonUI::enabled() {
    if (auto* sorting = node().get<Tillwick::UISortingChangeble>()) sorting->Restore();
    auto* button = node().get<engine::Button>();
    if (!button) return;
    button->onClick.subscribe(whileEnabled(), [] {
        auto* popups = AM::Find<Marrowtap::IPopupManager>();
        if (popups)
            popups->Show(PopupID::moves_intro, {},
                         {"moves_intro", false, "MovesButtonClick", "icon_clicked"});
    });
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Crossloom {

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::CurrentLevel;

ENGINE_DESCRIBE(UIController) {
    FIELD(_background);
    FIELD(_levelCaption);
}

void UIController::SetBackground(engine::AssetPtr<engine::Sprite> sprite) {
    // Without a sprite the last background stays.
    if (sprite) _background->setSprite(std::move(sprite));
}

void UIController::SetWordGameBackground() {
    if (const auto* manager = AM::Find<Kestrova::Tillwick::IGameManager>())
        SetBackground(manager->WordGameBackground());
}

void UIController::SetSagaBackground() {
    if (const auto* manager = AM::Find<Kestrova::Tillwick::IGameManager>())
        SetBackground(manager->SagaBackground());
}

// The saga's selected level counts only while a saga is active and its feature can be found;
// otherwise the caption shows the player's next level.
void UIController::OnNewLevelStarted() {
    const auto* manager = AM::Find<Kestrova::Tillwick::IGameManager>();
    const auto* saga = AM::Find<Kestrova::Tillwick::ISagaFeature>();
    const int level = manager && manager->IsSagaActive() && saga
                          ? saga->SelectedLevel()
                          : AM::Get<Kestrova::Tillwick::Player>().NextLevelIndex();
    _levelCaption->setText(engine::formatShown(Kestrova::Localized("level.caption", "Level {0}"), {level}));
}

// False means that the lives manager refused, and the popup about it is opened if there is a popup
// manager. True means only that the start has been asked for: it runs on by itself, so the level
// may not be on show yet. Without a lives manager the check is passed over.
bool UIController::OnMainScreenPlayClicked() {
    using namespace Kestrova::Tillwick;
    const auto* lives = AM::Find<Presentation::ILivesManagerLogic>();
    if (lives && !lives->canPlay()) {
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
            popups->Show(Marrowtap::PopupID::out_of_lives,
                         Presentation::OutOfLivesPopupInData{Presentation::ScreenSource::Lobby},
                         {.Name = "out_of_lives", .TriggerPlace = "MainScreenPlayButton"});
        }
        return false;
    }
    const auto& manager = AM::Get<IGameManager>();
    const bool isChase = manager.IsDailyChaseActive();
    manager.WordGame()
        ->StartLevelAsync(isChase ? LevelType::DailyChase : LevelType::Main,
                          AM::Get<Player>().NextLevelIndex(), true, false)
        .forget();
    return true;
}

void UIController::BackWithConfirmation() {
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>())
        popups->Show(Marrowtap::PopupID::quit_level, {},
                     {"quit_level", false, "UIController::BackWithConfirmation", ""});
}

}  // namespace Crossloom
