/*
 * Plays three animal boosters over the word board. For ants and woodpecker the model moves first;
 * a move that revealed cells is charged unless it is free or unlimited, and the animation then
 * uncovers the same cells in the view. Once the move is made, their delayed steps compare the
 * level's current game with the one they started in, since the player may have left by then.
 * Beetles get their targets from the caller and uncover the cells they land on.
 */
#include "hud/boosters/creature_hints.h"

#include "engine/anim/timeline_player.h"
#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "hud/boosters/ant_behaviour.h"
#include "hud/boosters/beetle_view.h"
#include "hud/boosters/hint_controller.h"
#include "hud/boosters/pre_game_holder.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/boosters.h"
#include "puzzle/api/product_triggers.h"
#include "ui/api/audio.h"

using Kestrova::SkuId;
using Kestrova::Logging::Log;
using Kestrova::Logging::LogLevel;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::BeetleTargetWordData;
using Kestrova::Tillwick::IsInLevel;
using Kestrova::Tillwick::PreGameBoostersDataHolderComponent;
using Kestrova::WordPuzzle::WordPuzzleCell;
using Kestrova::WordPuzzle::WordPuzzleGameStatus;
using Kestrova::WordPuzzle::WordPuzzleMoveResultStatus;
using Sound::AudioIndex;
namespace glide = engine::glide;

// Ants --------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(AntHint) {
    FIELD(antPrefab);
}

// Builds a new pool under the given parent at each call. With no prefab the pool stays null, and
// Run marks and reveals the cells without ants.
void AntHint::InitHint(engine::Node& parent, SpawnBounds bounds) {
    _antParent = &parent;
    antsPool = antPrefab ? std::make_unique<Crossloom::ObjectPool>(*antPrefab, 0, parent) : nullptr;
    _spawn = bounds;
}

void AntHint::Use(HintOptions) {
    WordGame* level = Level();
    if (!level || !level->Game()) return;
    Kestrova::Logging::Info(Logger(), "Use");
    constexpr float startDelay = 1;
    glide::call(*level, startDelay, [this] { Run(); });
}

void AntHint::Run() {
    Kestrova::Logging::Info(Logger(), "Start");
    WordGame* level = Level();
    // The player has left the level meanwhile.
    if (!IsInLevel() || !level || !level->Game()) return End();
    // The model reveals the cells before an ant is seen; what follows makes the board catch up
    // with it.
    const MoveResult result = level->PlayMove([&] { return PlayAnt(*level->Game()); });
    Log(Logger(), LogLevel::Trace, {}, "Model result: {Result}", result.ToString());
    if (result.Status != WordPuzzleMoveResultStatus::CellsRevealed) {
        // End comes before the throw, so that those who wait for the ants hear of their end even
        // when the move was refused.
        End();
        if (result.Status != WordPuzzleMoveResultStatus::None) ThrowIfRefused(result, "PlayAnt");
        return;
    }
    if (!IsUnlimited(SkuId::AntUnlimited)) {
        Charge();
        RefreshCoins();
    }
    NotifyHintUsed();
    constexpr float duration = 2;
    if (_antParent) _antParent->setActive(true);
    for (const WordPuzzleCell* cell : result.CellsRevealed) {
        Crossloom::WordBoardCell& view = level->Board().GetWordBoardCell(*cell);
        view.MarkState(Crossloom::WordBoardCell::State::HintWordTarget);
        if (!antsPool) continue;
        auto* ant = antsPool->GetObject().get<Kestrova::Tillwick::AntBehaviourComponent>();
        const engine::Vec3 home = GetSpawnPoint();
        // The time shrinks with the speed: 2 / Speed() gives 2 at speed 1 and 1 at speed 2.
        if (ant) ant->SetAntToHisDestiny(home, view.node(), home, duration / Speed(), cell->LetterStr());
    }
    Sound::Play(AudioIndex::prebooster_ants);
    // The letters come 1 second after the ants are sent, whatever Speed() is. The result points to
    // cells of this game, so it is shown only while the level still plays that game. End runs in
    // either case.
    glide::call(*level, 1, [this, result, game = level->Game()] {
        if (Level() && Level()->Game() == game) ShowLetters(result);
        End();
    });
}

// Needs the level and game that gave the result; Run checks them. Letters start 0.05 seconds
// apart, so three cells start at 0, 0.05 and 0.1.
void AntHint::ShowLetters(const MoveResult& result) {
    float delay = 0;
    for (const WordPuzzleCell* cell : result.CellsRevealed) {
        Level()->Board().ShowLetterForHint(*cell, delay, {.found = true});
        delay += 0.05f;
    }
    if (result.GameStatus == WordPuzzleGameStatus::Completed) CompleteLevelAfter(3, 0);
}

// Picks a side first, where 0 is left, 2 is the top and anything else is right, then a random
// point along it. No ant comes from below.
engine::Vec3 AntHint::GetSpawnPoint() const {
    engine::Random& random = engine::Random::common();
    const int side = random.range(0, 3);
    if (side == 2) return {random.range(_spawn.left, _spawn.right), _spawn.top, 0};
    return {side == 0 ? _spawn.left : _spawn.right, random.range(_spawn.bottom, _spawn.top), 0};
}

void AntHint::End() {
    // Those that are still on their way home go there unseen; the next level has ants of its own.
    glide::call(1.2f, [parent = _antParent] {
        // In a full run this comes 2.2 seconds after the ants were sent, 1 until End and 1.2 more,
        // which outlasts the 2 seconds they get at speed 1.
        if (parent) parent->setActive(false);
    });
    NotifyHintEnded();
}

// Woodpecker --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WoodpeckerHint) {
    FIELD(startDelay);
    FIELD(woodpackerPrefab);
    FIELD(_isPreGameBooster);
}

// Tells Play whether to charge. The unlimited pecker counts only for the bird that was chosen
// before the level; otherwise CanStart decides.
BoosterAvailability WoodpeckerHint::GetBoosterAvailability(HintOptions options) const {
    if (options.IsFree || (_isPreGameBooster && IsUnlimited(SkuId::PeckerUnlimited))) {
        return BoosterAvailability::NoChargeRequired;
    }
    return CanStart({}) ? BoosterAvailability::ChargeRequired : BoosterAvailability::Unavailable;
}

void WoodpeckerHint::Use(HintOptions options) {
    Kestrova::Logging::Info(Logger(), "Use");
    // The delay before a pre-game bird is kept in _currentAnimation too, so a second Use is turned
    // away during that wait as well as during the pecking.
    if (_currentAnimation.isActive()) {
        Kestrova::Logging::Warning(Logger(), "Current pecker object is alive. Exiting.");
        return;
    }
    if (_isPreGameBooster) {
        _currentAnimation = glide::call(1, [this, options] { Play(options); });
    } else {
        Play(options);
    }
}

void WoodpeckerHint::Play(HintOptions options) {
    const BoosterAvailability availability = GetBoosterAvailability(options);
    WordGame* level = Level();
    if (availability == BoosterAvailability::Unavailable || !IsInLevel() || !level || !level->Game()) {
        Kestrova::Logging::Warning(Logger(), "Booster is unavailable. Exiting.");
        // Somebody waits for the end of each booster that was chosen before the level.
        if (_isPreGameBooster) End();
        return;
    }
    Kestrova::WordPuzzle::WordPuzzleTriggerPtr trigger;
    if (_isPreGameBooster) {
        trigger = std::make_shared<Kestrova::Tillwick::WordPuzzlePreGameWoodpeckerTrigger>();
    } else {
        trigger = std::make_shared<Kestrova::Tillwick::WordPuzzleInGameWoodpeckerTrigger>();
    }
    const MoveResult result = level->PlayMove([&] { return PlayWoodpecker(*level->Game(), trigger); });
    Log(Logger(), LogLevel::Trace, {}, "Model result: {Result}", result.ToString());
    if (result.Status != WordPuzzleMoveResultStatus::CellsRevealed) {
        End();
        if (result.Status != WordPuzzleMoveResultStatus::None) ThrowIfRefused(result, "PlayWoodpecker");
        return;
    }
    if (availability == BoosterAvailability::ChargeRequired) Charge();
    NotifyHintUsed();
    if (!_isPreGameBooster) SetIsAbleToUse(false);

    // One sequence serves all cells: Peck appends its steps at the end, so the cells are pecked
    // one after another. The closing step completes the level if this move solved it, and calls
    // End.
    engine::Sequence all = glide::sequence();
    for (const WordPuzzleCell* cell : result.CellsRevealed) Peck(all, *cell);
    all.append([this, isFull = result.GameStatus == WordPuzzleGameStatus::Completed, game = level->Game()] {
        if (isFull && Level() && Level()->Game() == game) {
            Level()->Board().SendBoardCompletedMessage();
            CompleteLevelAfter(1, 1.5f);
        }
        End();
    });
    _currentAnimation = all;
}

// Adds one cell's steps to the sequence. The bird is made here, while the sequence is being built,
// and is put on its cell when its step comes. Without a prefab or parent the letter is still
// uncovered, with no bird.
void WoodpeckerHint::Peck(engine::Sequence& sequence, const WordPuzzleCell& cell) {
    engine::Ref<engine::Node> bird;
    float frame = 1 / 60.0f;
    if (woodpackerPrefab && _peckerObjectParent) {
        _peckerObjectParent->setActive(true);
        bird = &engine::instantiate(*woodpackerPrefab, _peckerObjectParent.get());
        bird->setActive(true);
        if (auto* timeline = bird->getInChildren<engine::TimelinePlayer>(true)) {
            timeline->rebuild();
            timeline->play(Speed());
            // The waits below are counted in frames of the animation: at 60 a second the letter
            // appears after 30 frames, 0.5 seconds, and the bird goes 56 frames later, about 0.93
            // seconds.
            frame = 1 / timeline->frameRate();
        }
    }
    // The cell belongs to the game, which the calls keep.
    const auto view = [game = Level()->Game(), &cell]() -> Crossloom::WordBoardCell* {
        // Looked up afresh on each call, because the level may change during the waits. Null tells
        // the steps below to leave the board alone.
        const WordGame* level = Level();
        return level && level->Game() == game ? &level->Board().GetWordBoardCell(cell) : nullptr;
    };
    sequence.appendWait(startDelay);
    sequence.append([bird, view] {
        Crossloom::WordBoardCell* target = view();
        if (!target || !bird) return;
        SynchronizeTransforms(*bird, target->node());
        Sound::Play(AudioIndex::prebooster_woodpecker);
        if (auto* chips = bird->getInChildren<engine::ParticleSystem>(true)) chips->play();
        target->MarkState(Crossloom::WordBoardCell::State::HintLetterTarget);
    });
    sequence.appendWait(30 * frame);
    sequence.append([view, &cell] {
        if (view()) Level()->Board().ShowLetterForHint(cell, 0, {.found = true});
    });
    sequence.appendWait(56 * frame);
    sequence.append([bird] {
        if (bird) bird->destroy();
    });
}

// Sizes the bird by the width of the cell's parent: 150 gives a scale of 1.5. In the right half of
// the screen the x scale turns negative, which mirrors the bird; on a screen 1080 wide that holds
// for a cell at 700, but not for one at 540.
void WoodpeckerHint::SynchronizeTransforms(engine::Node& bird, const engine::Node& cell) {
    const engine::RectTransform* place = cell.parent() ? cell.parent()->rectangle() : nullptr;
    if (!bird.rectangle() || !place) return;
    bird.setPosition(cell.position());
    const float scale = place->width() / 100;
    const bool isOnTheRight = engine::Canvas::toScreen(cell, {}).x > engine::Screen::current().size().x / 2;
    bird.setLocalScale({isOnTheRight ? -scale : scale, scale, scale});
}

// Closes a failed run as well as a full one, so the sequence may not have begun yet. Clearing
// _currentAnimation lets the next Use through.
void WoodpeckerHint::End() {
    CharactersCheer();
    _currentAnimation.kill();
    _currentAnimation = {};
    if (_peckerObjectParent) _peckerObjectParent->setActive(false);
    NotifyHintEnded();
}

// Beetles -----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BeetleHint) {
    FIELD(beetlePrefab);
}

void BeetleHint::Use(HintOptions) {
    throw engine::Error(engine::ErrorKind::NotImplemented);
}

void BeetleHint::PlayBeetleAnimation(std::vector<BeetleTargetWordData> targets, int previousSkuAmount,
                                     std::function<void()> finished) {
    const auto* holder = AM::Scene<PreGameBoostersDataHolderComponent>();
    engine::Node* parent = holder ? holder->Beetle() : nullptr;
    // An empty list has to stop here, since the count below goes down only when a beetle lands and
    // would never reach zero.
    if (!parent || !beetlePrefab || targets.empty()) return End();
    NotifyHintUsed();
    parent->setActive(true);
    if (!_beetleFlyView) {
        engine::Node& view = engine::instantiate(*beetlePrefab, parent);
        view.setActive(true);
        _beetleFlyView = view.get<Kestrova::Tillwick::Presentation::InGameBoosterBeeFlyView>();
        if (!_beetleFlyView) return End();
    }
    _beetleFlyView->CreateBeetles(targets, previousSkuAmount);
    // Shared, because copies of the callback must count down the same number. With three targets
    // the landings leave 2, 1 and 0, and the last one ends the hint.
    const auto left = std::make_shared<std::size_t>(targets.size());
    _beetleFlyView->FlyBeetles(
        Speed(), [this, left, finished = std::move(finished)](Crossloom::WordBoardCell& landedOn) {
            const WordGame* level = Level();
            // A landing without a level uncovers nothing, but it still counts below, so that the
            // hint can end.
            if (Hub() && level && level->Game()) {
                Sound::Play(AudioIndex::booster_hammer);
                if (const auto* cell = level->Game()->Grid().GetCellAt(landedOn.Col, landedOn.Row)) {
                    level->Board().ShowLetterForHint(*cell, 0, {.found = true});
                }
            }
            if (--*left > 0) return;
            End();
            if (finished) finished();
        });
}
