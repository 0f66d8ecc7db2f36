/*
 * Uncovers the cells of a letter that the player taps on the wheel or, for the pre-game wand, of
 * one picked at random. A tap leads to PlayOn, which plays the move in the model, charges for it
 * if need be and hands a reveal callback to the listeners of AnimStartEvent. The pre-game wand
 * listens itself, sends stars to the cells and calls back when they land; with no listener the
 * cells are shown at once. End comes a second after the reveal.
 */
#include "hud/boosters/magic_wand_hint.h"

#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "hud/boosters/hint_controller.h"
#include "hud/boosters/ui_hint_kinds.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/boosters.h"
#include "puzzle/api/product_triggers.h"
#include "ui/api/audio.h"

using Kestrova::SkuId;
using Kestrova::Logging::Log;
using Kestrova::Logging::LogLevel;
using Kestrova::Tillwick::IsInLevel;
using Kestrova::Tillwick::Presentation::LetterUI;
using Kestrova::WordPuzzle::WordPuzzleCell;
using Kestrova::WordPuzzle::WordPuzzleGameStatus;
using Kestrova::WordPuzzle::WordPuzzleMoveResultStatus;
namespace glide = engine::glide;

namespace {

void PlayMagicSound() {
    Sound::Play(Sound::AudioIndex::daily_bonus_remaining);
}

}  // namespace

ENGINE_DESCRIBE(MagicWandHint) {}

void MagicWandHint::Use(HintOptions options) {
    if (!IsAbleToUse()) return;
    SetIsAbleToUse(false);
    if (!Level()) return;
    WaitForLetter();
    if (auto* hub = Hub()) hub->TogglePlayerSelectingMagicWandHint(options);
}

// Lists the wheel letters that still have hidden cells on the board. The lookup can throw for a
// letter, which is then left out as if it had none.
std::vector<LetterUI*> MagicWandHint::LettersToReveal() {
    const WordGame* level = Level();
    if (!level || !level->Game()) return {};
    std::vector<LetterUI*> letters;
    for (LetterUI* letter : level->Wheel().LetterUIs()) {
        try {
            if (!GetUnrevealedCellsWithSubstring(*level->Game(), letter->Text()).empty())
                letters.push_back(letter);
        } catch (const engine::Error&) {
            // It stands in no word.
        }
    }
    return letters;
}

void MagicWandHint::WaitForLetter() {
    // A second set of subscriptions would play one tap twice.
    if (!_letters.empty()) return;
    for (LetterUI* letter : Level()->Wheel().LetterUIs()) {
        _letters.push_back(letter->LetterClicked.subscribe([this](LetterUI& clicked) {
            // The subscriptions go first, so that one tap starts one move and PlayOn can wait anew
            // if the letter revealed nothing.
            StopWaiting();
            PlayOn(clicked);
        }));
    }
}

BoosterAvailability MagicWandHint::GetBoosterAvailability() const {
    if (_isPreGameBooster && IsUnlimited(SkuId::PreGameMagicWandUnlimited))
        return BoosterAvailability::NoChargeRequired;
    return CanStart({}) ? BoosterAvailability::ChargeRequired : BoosterAvailability::Unavailable;
}

void MagicWandHint::CancelSelection() {
    if (auto* hub = Hub()) {
        // Each call does nothing unless its own choice is on, so both can be made without asking
        // which it is.
        hub->EndPlayerSelectingHint(true);
        hub->EndPlayerSelectingMagicWandHint(true);
    }
}

void MagicWandHint::PlayOn(LetterUI& letter) {
    Log(Logger(), LogLevel::Information, {}, "{Move} on {Letter}", "PlayMagicWand", letter.Text());
    WordGame* level = Level();
    if (!IsInLevel() || !level || !level->Game()) {
        Kestrova::Logging::Warning(Logger(), "There is no word level. Do nothing.");
        if (_isPreGameBooster) End();
        return;
    }
    const BoosterAvailability availability = GetBoosterAvailability();
    if (availability == BoosterAvailability::Unavailable) {
        Kestrova::Logging::Info(Logger(), "The booster is unavailable. Exiting.");
        CancelSelection();
        if (_isPreGameBooster) End();
        return;
    }
    Kestrova::WordPuzzle::WordPuzzleTriggerPtr trigger;
    if (_isPreGameBooster) {
        trigger = std::make_shared<Kestrova::Tillwick::WordPuzzlePreGameMagicWandTrigger>();
    } else {
        trigger = std::make_shared<Kestrova::Tillwick::WordPuzzleInGameMagicWandTrigger>();
    }
    const MoveResult result =
        level->PlayMove([&] { return PlayMagicWand(*level->Game(), letter.Text(), trigger); });
    Log(Logger(), LogLevel::Trace, {}, "Model result: {Result}", result.ToString());
    // A tap that reveals nothing costs nothing: the hub's choice stays open and the next letter is
    // awaited. The pre-game wand picks its letter itself, so it doesn't wait for a tap.
    if (result.Status == WordPuzzleMoveResultStatus::None && !_isPreGameBooster) {
        Kestrova::Logging::Info(Logger(), "Nothing was revealed. Waiting for next letter.");
        WaitForLetter();
        return;
    }
    if (result.Status != WordPuzzleMoveResultStatus::CellsRevealed) {
        CancelSelection();
        if (_isPreGameBooster) End();
        ThrowIfRefused(result, "PlayMagicWand");
    }
    if (availability == BoosterAvailability::ChargeRequired) Charge();
    NotifyHintUsed();
    PlayMagicSound();

    Cells cells;
    for (const WordPuzzleCell* cell : result.CellsRevealed) {
        auto& view = level->Board().GetWordBoardCell(*cell);
        view.MarkState(Crossloom::WordBoardCell::State::HintLetterTarget);
        cells.emplace_back(&view);
    }
    // Whoever animates decides when to call this. The flag is shared by all copies of the
    // callback, so the letters are shown and End is timed once, however often it is called.
    const RevealCallback reveal = [this, result, game = level->Game(),
                                   isDone = std::make_shared<bool>(false)] {
        if (std::exchange(*isDone, true)) return;
        // In another level there is nothing to show any more.
        const WordGame* current = Level();
        if (current && current->Game() == game) Reveal(result);
        _endDelay = glide::call(1, [this] { End(); });
    };
    if (AnimStartEvent.hasListeners()) {
        AnimStartEvent.raise(reveal, cells);
    } else {
        reveal();
    }
}

// Needs the game that gave the result to be on the board, which the callback in PlayOn checks.
// Letters start 0.05 seconds apart, so the third starts at 0.1. The completion is kept in
// _completeDelay so that KillAndClear can stop it.
void MagicWandHint::Reveal(const MoveResult& result) {
    auto& board = Level()->Board();
    float delay = 0;
    for (const WordPuzzleCell* cell : result.CellsRevealed) {
        board.ShowLetterForHint(*cell, delay, {.found = true});
        delay += 0.05f;
    }
    if (result.GameStatus == WordPuzzleGameStatus::Completed) {
        board.SendBoardCompletedMessage();
        _completeDelay = CompleteLevelAfter(1.5f, 1.5f);
    }
}

void MagicWandHint::End() {
    StopWaiting();
    NotifyHintEnded();
}

// Stops the pending completion, the pending End and the wait for a tap, without reporting an end
// itself.
void MagicWandHint::KillAndClear() {
    _completeDelay.kill();
    _endDelay.kill();
    StopWaiting();
}

// At the start of a level ---------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(PreGameMagicWandHint) {
    FIELD(moveToWheelDelay);
    FIELD(magicDelay);
    FIELD(moveToHolderDelay);
    FIELD(rotateWheelDelay);
    FIELD(_starFlyDuration);
    FIELD(_starFlyDelay);
    FIELD(_starPrefab);
    FIELD(_xStarEase);
    FIELD(_yStarEase);
}

// Borrows the effects of the wand's button in the level. Later steps test each effect before
// playing it, so the magic can go on without one.
void PreGameMagicWandHint::InitHint() {
    SetIsAbleToUse(true);
    _isPreGameBooster = true;
    const WordGame* level = Level();
    const auto* button = level ? level->Find<Kestrova::TillwickShared::UI::UIMagicWandHint>() : nullptr;
    if (!button) return;
    _moveToWheelEffect = button->MoveToWheelEffect();
    _magicEffect = button->MagicEffect();
    _moveToHolderEffect = button->MoveToHolderEffect();
    if (_moveToWheelEffect) _moveToWheelEffect->SetDelay(moveToWheelDelay);
    if (_magicEffect) _magicEffect->SetDelay(magicDelay);
    if (_moveToHolderEffect) _moveToHolderEffect->SetDelay(moveToHolderDelay);
}

LetterUI* PreGameMagicWandHint::PickLetter() {
    const std::vector<LetterUI*> letters = LettersToReveal();
    if (letters.empty()) return nullptr;
    return letters[static_cast<std::size_t>(
        engine::Random::common().range(0, static_cast<int>(letters.size())))];
}

void PreGameMagicWandHint::Use(HintOptions) {
    WordGame* level = Level();
    if (!level || !level->Game()) return;
    // Picks just to see whether there is a letter to reveal. SendStars picks anew when the stars
    // leave, and the two may differ.
    if (!PickLetter()) return End();
    if (!_moveToWheelEffect) return DoMagic();
    _moveToWheelEffect->Play();
    // The wait equals the delay that InitHint gave the effect, so with a value of 0.5 both the
    // effect and DoMagic are due at 0.5 seconds.
    glide::call(*level, moveToWheelDelay, [this] { DoMagic(); });
}

void PreGameMagicWandHint::DoMagic() {
    WordGame* level = Level();
    if (!level) return;
    if (_magicEffect) _magicEffect->Play();
    level->Wheel().RotateLetterWheel(-1800, 2, rotateWheelDelay, {});
    glide::call(*level, _starFlyDelay, [this] { SendStars(); });
}

void PreGameMagicWandHint::SendStars() {
    LetterUI* letter = PickLetter();
    if (!letter) return End();
    glide::call(*Level(), 1, [this] {
        if (_moveToHolderEffect) _moveToHolderEffect->Play();
    });
    // Has to be in place before PlayOn, which would otherwise find no listener and show the cells
    // without stars. A local is enough, because PlayOn raises the event before it returns.
    const engine::Subscription flight = AnimStartEvent.subscribe(
        [this, from = engine::Ref(letter)](const RevealCallback& reveal, const Cells& cells) {
            FlyStars(reveal, cells, from);
        });
    PlayOn(*letter);
}

void PreGameMagicWandHint::FlyStars(const RevealCallback& reveal, const Cells& cells,
                                    const engine::Ref<LetterUI>& letter) {
    PlayMagicSound();
    // With no star to send or no letter to send it from, the cells are shown straight away, so
    // that the wand still comes to its end.
    if (!_starPrefab || !letter) return reveal();
    auto stars = std::make_shared<std::vector<engine::Ref<engine::Node>>>();
    // The start is read once here, so all stars leave from the same point. The callback is copied,
    // as the stars land after this method has returned.
    FlyStarsToCells(
        *_starPrefab, [place = letter->node().position()] { return place; }, cells, _starFlyDuration,
        _xStarEase, _yStarEase, *stars, [reveal, stars] { reveal(); });
}

// Sends one star to each cell that still exists, then calls arrived and removes the stars. They
// are also added to the caller's list, through which it can reach them in flight. Different eases
// for x and y bend the path; equal ones make it straight.
void FlyStarsToCells(engine::Node& starTemplate, const std::function<engine::Vec3()>& from,
                     const MagicWandHint::Cells& cells, float seconds, engine::Ease xEase, engine::Ease yEase,
                     std::vector<engine::Ref<engine::Node>>& stars, std::function<void()> arrived) {
    engine::Tween last;
    for (const auto& cell : cells) {
        if (!cell) continue;
        // Above the board, wherever the cell stands in it.
        engine::Node& star =
            engine::instantiate(starTemplate, &engine::Canvas::of(cell->node())->root().node());
        star.setActive(true);
        star.setPosition(from());
        stars.emplace_back(&star);
        const engine::Vec3 to = cell->node().position();
        glide::moveX(star, to.x, seconds).ease(xEase);
        // All flights take the same time, so the last one begun stands for the others.
        last = glide::moveY(star, to.y, seconds).ease(yEase);
    }
    // Captured after the loop, so the copied list holds all the stars and doesn't depend on the
    // caller's reference. The stars go only after arrived has run.
    const auto finish = [stars, arrived = std::move(arrived)] {
        arrived();
        for (const auto& star : stars) {
            if (star) star->destroy();
        }
    };
    if (last) {
        last.onComplete(finish);
    } else {
        // No star was sent, so there is no flight to wait for, but arrived still has to be called.
        finish();
    }
}
