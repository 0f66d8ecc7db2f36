/*
 * Plays the opening shows of the fireworks, wand and woodpecker buttons. Each button subscribes to
 * its booster in created(), after the base class has set itself up, and the subscriptions end with
 * the button's life. When a booster starts, it passes a callback that opens the letters; the
 * button moves its animation to its own place and sees to it that the callback gets through. The
 * fireworks time it by frame marks, while the wand hands it on to the flight of its stars.
 */
#include "hud/boosters/ui_hint_kinds.h"

#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "hud/boosters/creature_hints.h"
#include "hud/boosters/hint_controller.h"
#include "level/word_game.h"

namespace Kestrova::TillwickShared::UI {

namespace glide = engine::glide;
using Tillwick::AM;
using Tillwick::CurrentLevel;

// Fireworks ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(UIFireworksHint) {
    FIELD(preGameHint);
    FIELD(_fireworksAnimation);
    FIELD(_burst);
    FIELD(_sparkPrefab);
    FIELD(_checkSide);
    FIELD(_speed);
}

void UIFireworksHint::created() {
    UIHint::created();
    const auto launch = [this](const FireworksHint::RevealCallback& reveal) { Launch(reveal); };
    // A booster of another kind leaves this button with the pre-game fireworks alone. Both sources
    // run the same show.
    if (auto* fireworks = dynamic_cast<FireworksHint*>(Hint()))
        fireworks->AnimStartEvent.subscribe(life(), launch);
    preGameHint->AnimStartEvent.subscribe(life(), launch);
    // Replaces whatever speed the field was given, so both kinds of fireworks play at the pace of
    // the pre-game booster.
    _speed = preGameHint->Speed();
}

void UIFireworksHint::Launch(const std::function<void()>& reveal) {
    // Marks of the timeline, in frames.
    constexpr float burst = 35, end = 100;
    engine::Node& show = _fireworksAnimation->node();
    // A negative x scale mirrors the show for a button on the right half of the screen.
    const float side = _checkSide && IsOnTheRight() ? -1 : 1;
    show.setLocalScale({side, 1, 1});
    show.setPosition(node().position());
    show.setActive(true);
    _fireworksAnimation->rebuild();
    _fireworksAnimation->play(_speed);
    // Seconds that one frame lasts. At 50 frames per second and speed 2 it is 0.01, so the burst
    // comes after 0.35 seconds and the end after 1 second.
    const float frame = 1 / (_fireworksAnimation->frameRate() * _speed);
    // The side stays a factor here, or the growing rocket would turn back to its unmirrored form.
    glide::scale(show, {1.1f * side, 1.1f, 1.1f}, burst * frame);
    constexpr float flight = 0.3f;
    // Sparks leave one flight ahead of the burst, to land as the letters open: with a burst at
    // 0.35 seconds they start at 0.05. An earlier burst than 0.3 seconds would give a negative
    // delay, hence the floor of zero. The duration in FlySparks() has to match `flight`.
    glide::call(*this, std::max(0.0f, burst * frame - flight), [this] { FlySparks(); });
    // The letters come even when the button goes meanwhile.
    glide::call(burst * frame, reveal);
    glide::call(*this, end * frame, [this] { _fireworksAnimation->node().setActive(false); });
}

void UIFireworksHint::FlySparks() {
    const Game::WordGame* level = Tillwick::CurrentLevel();
    if (!level || !level->Game()) return;
    MagicWandHint::Cells cells;
    for (Crossloom::WordBoardCell* cell : level->Board().GetWordBoardCells()) {
        if (cell->CurrentState() == Crossloom::WordBoardCell::State::HintLetterTarget)
            cells.emplace_back(cell);
    }
    _sparks.clear();
    // Nothing is left to do on arrival, because Launch() has scheduled the reveal on its own.
    FlyStarsToCells(
        *_sparkPrefab, [this] { return _burst->position(); }, cells, 0.3f, engine::Ease::OutQuad,
        engine::Ease::OutSine, _sparks, [] {});
}

// Magic wand --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(UIMagicWandHint) {
    FIELD(_animationPrefab);
    OPTIONAL(_restart);
    OPTIONAL(moveToWheelEffect);
    OPTIONAL(magicEffect);
    OPTIONAL(moveToHolderEffect);
    FIELD(_starPrefab);
    FIELD(_starsAnchors);
    FIELD(_xStarEase);
    FIELD(_yStarEase);
    FIELD(_starFlyDuration);
    FIELD(_wandFlyDuration);
}

void UIMagicWandHint::created() {
    UIHint::created();
    if (_restart) _restart->Play();
    auto* wand = dynamic_cast<MagicWandHint*>(Hint());
    if (!wand) return;
    wand->AnimStartEvent.subscribe(
        life(), [this](const MagicWandHint::RevealCallback& reveal, const MagicWandHint::Cells& cells) {
            Wave(reveal, cells);
        });
}

void UIMagicWandHint::Wave(const std::function<void()>& reveal, const MagicWandHint::Cells& cells) {
    _animationPrefab->node().setPosition(node().position());
    // The wand is mirrored on the left half, the other way round from the rocket.
    _animationPrefab->node().setLocalScale({IsOnTheRight() ? 1.0f : -1.0f, 1, 1});
    _animationPrefab->Play();
    // The call isn't bound to the button, and the lambda holds its own copies of the callback and
    // cells. If the button is gone when the wand arrives, the letters open at once without stars.
    _animWait = glide::call(_wandFlyDuration, [self = engine::Ref(this), reveal, cells] {
        if (!self) return reveal();
        const auto from = [self] {
            const auto& anchors = self->_starsAnchors;
            if (anchors.empty()) return self->node().position();
            const int choice = engine::Random::common().range(0, static_cast<int>(anchors.size()));
            return anchors[static_cast<std::size_t>(choice)]->position();
        };
        self->stars.clear();
        FlyStarsToCells(*self->_starPrefab, from, cells, self->_starFlyDuration, self->_xStarEase,
                        self->_yStarEase, self->stars, reveal);
    });
}

void UIMagicWandHint::OnHintUsed(SkuId sku) {
    UIHint::OnHintUsed(sku);
    if (sku != SkuId::MagicWand) return;
    if (_hideEffect) _hideEffect->Play();
    const Game::WordGame* level = Tillwick::CurrentLevel();
    if (auto* hub = level ? level->Find<Crossloom::HintController>() : nullptr)
        hub->EndPlayerSelectingMagicWandHint(false);
}

void UIMagicWandHint::OnHintCanceled() {
    // The waiting call is killed first, so no new stars can start after the flying ones are
    // destroyed. Some stars may be gone already, so each reference is tested.
    UIHint::OnHintCanceled();
    KillAndClear();
    _animationPrefab->Interrupting();
    for (const auto& star : stars) {
        if (star) star->destroy();
    }
    stars.clear();
}

void UIMagicWandHint::KillAndClear() {
    UIHint::KillAndClear();
    _animWait.kill();
    if (auto* wand = dynamic_cast<MagicWandHint*>(Hint())) wand->KillAndClear();
}

// Woodpecker --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(UIPeckerHint) {
    FIELD(_peckerObjectParent);
}

void UIPeckerHint::created() {
    UIHint::created();
    if (auto* pecker = dynamic_cast<WoodpeckerHint*>(Hint())) pecker->InitHint(_peckerObjectParent.get());
}

}  // namespace Kestrova::TillwickShared::UI
