#include "hud/level/level_screen.h"

#include <cmath>

#include "app/api/am.h"
#include "app/api/game_manager.h"
#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "player/api/player.h"
#include "ui/api/localization.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(WordGameCoinsCounter) {
    FIELD(_text);
}

void WordGameCoinsCounter::enabled() {
    auto& inventory = AM::Get<Player>().UserInventory();
    inventory.Changed.subscribe(whileEnabled(), [this] { UpdateCoinsText(true); });
    UpdateCoinsText(false);
}

void WordGameCoinsCounter::Show(double coins) {
    _shown = coins;
    if (_text) _text->setText(engine::formatShown("{0:N0}", {std::llround(coins)}));
}

void WordGameCoinsCounter::UpdateCoinsText(bool animate) {
    if (_isPaused) return;
    const auto coins = static_cast<double>(AM::Get<Player>().Coins());
    _count.kill();
    if (!animate || coins == _shown) return Show(coins);
    constexpr float seconds = 0.6f;
    _count = glide::value<double>(
        *this, [this] { return _shown; }, [this](double value) { Show(value); }, coins, seconds);
}

ENGINE_DESCRIBE(UIGameplayHUD) {
    FIELD(_hiddenShift);
}

void UIGameplayHUD::created() {
    _shownAt = node().rectangle()->anchoredPosition().y;
}

void UIGameplayHUD::Move(bool in) {
    _move.kill();
    constexpr float seconds = 0.35f;
    _move = glide::moveAnchoredY(*node().rectangle(), in ? _shownAt : _shownAt + _hiddenShift, seconds);
    _move.ease(in ? engine::Ease::OutBack : engine::Ease::InQuad, 1);
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Crossloom {

using Kestrova::Tillwick::AM;

ENGINE_DESCRIBE(UIController) {
    FIELD(_background);
    FIELD(_levelCaption);
}

void UIController::SetBackground(engine::AssetPtr<engine::Sprite> sprite) {
    if (sprite && _background) _background->setSprite(std::move(sprite));
}

void UIController::SetWordGameBackground() {
    if (const auto* manager = AM::Find<Kestrova::Tillwick::IGameManager>())
        SetBackground(manager->WordGameBackground());
}

void UIController::SetSagaBackground() {
    if (const auto* manager = AM::Find<Kestrova::Tillwick::IGameManager>())
        SetBackground(manager->SagaBackground());
}

void UIController::OnNewLevelStarted() {
    if (!_levelCaption) return;
    const int level = AM::Get<Kestrova::Tillwick::Player>().NextLevelIndex();
    _levelCaption->setText(engine::formatShown(Kestrova::Localized("level.caption", "Level {0}"), {level}));
}

}  // namespace Crossloom
