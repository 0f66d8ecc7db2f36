/*
 * Plays the letter-revealing boosters on the current level. A booster makes its move through the
 * level's PlayMove first, then reads the result: only when cells were revealed does it show the
 * letters on the board and announce its use. A move that completes the game also sends the board's
 * message and schedules the end of the level. The hammer splits this in two, since Use merely
 * starts the selection and the tap on a cell makes the move. The fireworks put the showing into a
 * callback, which listeners may run later.
 */
#include "hud/boosters/reveal_hints.h"

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "hud/boosters/hint_controller.h"
#include "level/word_game.h"
#include "puzzle/api/boosters.h"
#include "puzzle/api/product_triggers.h"
#include "ui/api/audio.h"

using Kestrova::Logging::Log;
using Kestrova::Logging::LogLevel;
using Kestrova::Tillwick::IsInLevel;
using Kestrova::WordPuzzle::WordPuzzleCell;
using Kestrova::WordPuzzle::WordPuzzleGameStatus;
using Kestrova::WordPuzzle::WordPuzzleMoveResultStatus;
using Sound::AudioIndex;
namespace glide = engine::glide;

// Hammer ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(HammerHint) {}

// Dropping the old subscription first means that a second Init can't handle one tap twice, and
// that none is left over when there is no hub.
void HammerHint::Init() {
    _cellClicked = {};
    if (auto* hub = Hub()) {
        _cellClicked =
            hub->WordGridCellLicked.subscribe([this](int row, int column) { OnCellClicked(row, column); });
    }
}

// Both delayed calls must die here: _endTween captures this and would otherwise still run End
// afterwards.
void HammerHint::DeInit() {
    _completeLevelTween.kill();
    _endTween.kill();
    _completeLevelTween = _endTween = {};
}

void HammerHint::Use(HintOptions options) {
    if (!IsAbleToUse()) return;
    SetIsAbleToUse(false);
    if (auto* hub = Hub()) hub->TogglePlayerSelectingHint(options);
}

// The hub reports taps whether or not the hammer is in use, so those outside its selection are
// ignored.
void HammerHint::OnCellClicked(int row, int column) {
    auto* hub = Hub();
    WordGame* level = Level();
    if (!hub || !hub->PlayerSelectingHammerHint() || !level || !level->Game()) return;
    const auto game = level->Game();
    // The event gives the row first, but the grid wants the column first: a tap on row 2, column 5
    // asks for GetCellAt(5, 2) and is logged as x = 5, y = 2.
    WordPuzzleCell* cell = game->Grid().GetCellAt(column, row);
    // A wrong tap costs nothing and leaves the selection on, so the player can tap another cell.
    if (!cell || !cell->IsUnrevealed()) {
        Log(Logger(), LogLevel::Information, {}, "Cell (x = {X}, y = {Y}) is already revealed.", column, row);
        return;
    }
    Log(Logger(), LogLevel::Information, {}, "Use on x = {X}, y = {Y}", column, row);
    const MoveResult result = level->PlayMove([&] { return PlayHammer(*game, *cell); });
    // Selection and booster are ended before ThrowIfRefused, because an exception from it would
    // skip whatever came after.
    if (result.Status != WordPuzzleMoveResultStatus::CellsRevealed) {
        hub->EndPlayerSelectingHint(true);
        End();
        ThrowIfRefused(result, "PlayHammer");
    }
    Charge();
    hub->EndPlayerSelectedHint();
    Sound::Play(AudioIndex::booster_hammer);
    level->Board().ShowLetterForHint(*cell, 0, {.isTargetLetter = true});
    NotifyHintUsed();
    if (result.GameStatus == WordPuzzleGameStatus::Completed) {
        level->Board().SendBoardCompletedMessage();
        // Kept in a field, unlike a plain call, so that DeInit can still stop it.
        _completeLevelTween = CompleteLevelAfter(1.125f, 0);
    }
    _endTween = glide::call(1.5f, [this] { End(); });
}

void HammerHint::End() {
    CharactersCheer();
    NotifyHintEnded();
}

// Bomb --------------------------------------------------------------------------------------------------------------

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(BombHint) {}

void BombHint::Use(HintOptions options) {
    Logging::Info(Logger(), "Use");
    WordGame* level = Level();
    // All conditions come before SetIsAbleToUse(false), so a start that is turned down leaves the
    // booster as it was.
    if (!IsAbleToUse() || !CanStart(options) || !IsInLevel() || !level || !level->Game()) return;
    SetIsAbleToUse(false);

    const MoveResult result = level->PlayMove([&] { return PlayBomb(*level->Game()); });
    if (result.Status != WordPuzzleMoveResultStatus::CellsRevealed) {
        End();
        ThrowIfRefused(result, "PlayBomb");
    }
    Sound::Play(AudioIndex::booster_dynamite);
    Charge();
    RefreshCoins();
    const auto* hub = Hub();
    // The letters appear one after another, in the order of the result. With a TNTDelay of 0.1,
    // three cells get 0, 0.1 and 0.2; without a hub all get 0.
    float delay = 0;
    for (const WordPuzzleCell* cell : result.CellsRevealed) {
        level->Board().ShowLetterForHint(*cell, delay, {.isWord = true});
        delay += hub ? hub->TNTDelay() : 0;
    }
    NotifyHintUsed();
    if (result.GameStatus == WordPuzzleGameStatus::Completed) {
        level->Board().SendBoardCompletedMessage();
        CompleteLevelAfter(3, 0);
    }
    glide::call(2, [this] { End(); });
}

void BombHint::End() {
    CharactersCheer();
    NotifyHintEnded();
}

}  // namespace Kestrova::Tillwick

// Fireworks ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(FireworksHint) {}
ENGINE_DESCRIBE(PreGameFireworksHint) {}

void FireworksHint::Use(HintOptions options) {
    Kestrova::Logging::Info(Logger(), "Use");
    WordGame* level = Level();
    // The one chosen before the level skips this check, as it isn't started from a button that
    // could be disabled.
    if (!_isPreGameBooster && !IsAbleToUse()) return;
    if (!IsInLevel() || !level || !level->Game()) {
        // The player has left the level meanwhile.
        if (_isPreGameBooster) End();
        return;
    }
    // Being free skips both CanStart and Charge. The unlimited SKU counts only for the pre-game
    // kind; in the level itself only options.IsFree does.
    const bool isFree =
        options.IsFree || (_isPreGameBooster && IsUnlimited(Kestrova::SkuId::PreGameFireworksUnlimited));
    if (!isFree && !CanStart(options)) {
        // Somebody waits for the end of each booster that was chosen before the level.
        if (_isPreGameBooster) End();
        return;
    }
    if (!_isPreGameBooster) SetIsAbleToUse(false);

    Kestrova::WordPuzzle::WordPuzzleTriggerPtr trigger;
    if (_isPreGameBooster) {
        trigger = std::make_shared<Kestrova::Tillwick::WordPuzzlePreGameFireworksTrigger>();
    } else {
        trigger = std::make_shared<Kestrova::Tillwick::WordPuzzleInGameFireworksTrigger>();
    }
    const MoveResult result = level->PlayMove([&] { return PlayFireworks(*level->Game(), trigger); });
    if (result.Status != WordPuzzleMoveResultStatus::CellsRevealed) {
        End();
        ThrowIfRefused(result, "PlayFireworks");
    }
    if (!isFree) Charge();
    // The cells are marked right after the move, because their letters may have to wait until a
    // listener calls back.
    for (const WordPuzzleCell* cell : result.CellsRevealed) {
        level->Board().GetWordBoardCell(*cell).MarkState(Crossloom::WordBoardCell::State::HintLetterTarget);
    }
    // Copies of the callback share one isDone, so whichever runs first sets it and the others
    // return. The game of this move is captured to compare with the one running then; End follows
    // even if they differ.
    const RevealCallback reveal = [this, result, game = level->Game(),
                                   isDone = std::make_shared<bool>(false)] {
        // In another level there is nothing to show any more.
        if (std::exchange(*isDone, true)) return;
        const WordGame* current = Level();
        if (current && current->Game() == game) Reveal(result);
        End();
    };
    if (AnimStartEvent.hasListeners()) {
        AnimStartEvent.raise(reveal);
    } else {
        reveal();
    }
    Sound::Play(AudioIndex::booster_fireworks);
    NotifyHintUsed();
}

// Takes the level for granted: the callback in Use calls it only after checking that the same game
// still runs.
void FireworksHint::Reveal(const MoveResult& result) {
    Kestrova::Logging::Info(Logger(), "Anim started callback");
    auto& board = Level()->Board();
    for (const WordPuzzleCell* cell : result.CellsRevealed)
        board.ShowLetterForHint(*cell, 0, {.found = true});
    if (result.GameStatus == WordPuzzleGameStatus::Completed) {
        board.SendBoardCompletedMessage();
        CompleteLevelAfter(1.125f, 1.125f);
    }
}

// The listeners stay: the button of the level's own fireworks shows these too.
void PreGameFireworksHint::Init() {
    SetIsAbleToUse(true);
    _isPreGameBooster = true;
}

void PreGameFireworksHint::Use(HintOptions) {
    // The options given here are dropped. The delayed call uses default ones, so only the
    // unlimited SKU can make it free.
    WordGame* level = Level();
    if (!level || !level->Game()) return;
    glide::call(*level, 1, [this] { FireworksHint::Use(); });
}
