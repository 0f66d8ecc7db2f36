/*
 * Runs a formed word through the puzzle model and turns the model's answer into what the player
 * sees and hears. A word passes the guards in PlayWord and goes to `_game` by way of PlayMove; the
 * status of the result then picks the branch. Revealed letters and wrong words can both end the
 * level, and a fully revealed grid is what tells winning from failing. Effects that come later go
 * through InThisLevel, and some of them read the board again when they run. The booster half
 * charges the inventory, reports the use and can raise the move limit.
 */
#include <algorithm>

#include "analytics/api/milestone_events.h"
#include "analytics/api/singular.h"
#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "player/api/sku_costs.h"
#include "puzzle/api/level_messages.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/puzzle_queries.h"
#include "puzzle/api/word_game.h"
#include "story/api/tutorials.h"
#include "ui/api/audio.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

// What happens with a word that the player has formed, and with a booster that he has used.

namespace Kestrova::TillwickShared::Game {

using Logging::Log;
using Logging::LogLevel;
using Sound::AudioIndex;
using Tillwick::AM;
using Tillwick::Event;
using Tillwick::GetConfig;
using Tillwick::GetConfigId;
using WordPuzzle::WordPuzzleCell;
using WordPuzzle::WordPuzzleGameStatus;
using WordPuzzle::WordPuzzleMoveResult;
using WordPuzzle::WordPuzzleMoveResultStatus;
using WordPuzzle::WordPuzzleWord;
namespace Presentation = Tillwick::Presentation;

void WordGame::OnWordSelectedEvent(const std::string& word) {
    // While the board is being laid out there is nothing yet that could show a word, and after the last one no more.
    if (IsLevelInProgress()) return PlayWord(word);
    selectedLetters->SetAlreadyFound(false);
}

// The length of the history decides whether a move has been made. With 3 entries before the call
// and 4 after it, the move stands although something threw, so the exception is logged and the
// fourth entry's result is returned as usual. With still 3, nothing was played and the exception
// goes on to the caller.
WordPuzzleMoveResult WordGame::PlayMove(const std::function<WordPuzzleMoveResult()>& move) {
    const std::size_t moves = _game->History().size();
    try {
        return move();
    } catch (...) {
        const engine::Error error = engine::Error::current();
        if (_game->History().size() == moves) throw;
        Logging::UnhandledException(Logger(), error, "PlayMove");
        return _game->History().back()->Result();
    }
}

void WordGame::PlayWord(const std::string& word) {
    Log(Logger(), LogLevel::Information, {}, "PlayWord with word \"{Word}\"", word);
    if (word.empty() || !_game || _game->IsCompleted()) return;
    // Only words of the puzzle are held back by the tutorial; extra and wrong words go on to the
    // model, which sorts them out.
    if (_game->Words().Find(word) && !IsWordTutorialPassed(word)) {
        Logging::Warning(Logger(), "The level tutorial is not passed. Exiting.");
        return;
    }
    const WordPuzzleMoveResult result = PlayMove([&] { return _game->PlayWord(word); });
    Log(Logger(), LogLevel::Trace, {}, "Model result: {Result}", result.ToString());

    switch (result.Status) {
        case WordPuzzleMoveResultStatus::InvalidInput:
            selectedLetters->SetAlreadyFound(false);
            Sound::Play(AudioIndex::word_already_found);
            break;
        case WordPuzzleMoveResultStatus::CellsRevealed:
            OnCellsRevealed(result);
            break;
        case WordPuzzleMoveResultStatus::WordAlreadyFound:
            ShowAlreadyFound();
            wordBoardGrid->ShakeWord(*result.Word);
            break;
        case WordPuzzleMoveResultStatus::ExtraWordFound:
            OnExtraWordFound();
            selectedLetters->SetExtraWord(result.ExtraWord->Length(), false);
            Sound::Play(AudioIndex::word_extra);
            wordBoardGrid->ShuffleCollectableItems();
            // An extra word breaks a row of wrong ones just as a board word does; repeated and
            // invalid words leave the counter as it is.
            _wrongWordCounter = 0;
            break;
        case WordPuzzleMoveResultStatus::ExtraWordAlreadyFound:
            ShowAlreadyFound();
            break;
        case WordPuzzleMoveResultStatus::WrongWord:
            OnWrongWord(word, result);
            break;
        default:
            // A word of which boosters have shown every letter: it is found, without anything new to show.
            if (!result.Word) {
                // Without a word, OnCellsRevealed would have nothing to work with, since it
                // dereferences result.Word.
                throw engine::Error::invalidOperation("Unexpected status after the PlayWord was retrieved. " +
                                                      engine::enumName(result.Status));
            }
            OnCellsRevealed(result);
    }
}

void WordGame::ShowAlreadyFound() {
    selectedLetters->SetAlreadyFound(false);
    Sound::Play(AudioIndex::word_already_found);
    ShowWordHint();
}

// Needs result.Word to be set, but CellsRevealed may be empty: then the loop shows nothing and the
// rest runs as usual. A completed board ends here in one of two ways, by CompleteLevel when the
// grid is revealed or by RunLevelFailed when letters are still hidden.
void WordGame::OnCellsRevealed(const WordPuzzleMoveResult& result) {
    float delay = 0;
    for (const WordPuzzleCell* cell : result.CellsRevealed) {
        wordBoardGrid->ShowLetterForHint(*cell, delay, {.found = true});
        // The letters appear one after another: three cells start at 0, 0.05 and 0.1.
        delay += 0.05f;
    }
    InThisLevel(0.5f, [] {
        if (auto* guide = AM::Scene<Tillwick::IInGameTutorialController>()) guide->TutorialEventTriggered();
    });
    HighlightLastWordOnBoard();

    const bool isCompleted = result.GameStatus == WordPuzzleGameStatus::Completed;
    const bool isWon = isCompleted && _game->Grid().IsRevealed();
    if (isCompleted) {
        wordBoardGrid->SendBoardCompletedMessage();
        // Cleared at once and not together with the delayed CompleteLevel, so that a waiting
        // callback which tests it, such as the dictionary tutorial's, sees the end in the
        // meantime.
        gameInProgress = false;
        if (isWon) InThisLevel(1.5f, [this] { CompleteLevel({.PopupDelay = 1.5f}); });
    }
    // Asked on each find in this level, after gameInProgress is settled; the tutorial itself sorts
    // out waits that overlap.
    if (GetConfigId(*_game) == 2) StartDictionaryTutorial();

    ShowCorrectWord(*result.Word);
    UpdateRemainingMovesUI();
    if (auto* characters = AM::Scene<Tillwick::IInGameCharacters>()) characters->ValidWordEntered();
    Sound::Play(AudioIndex::word_correct, 1);
    wordBoardGrid->ShuffleCollectableItems();
    _wrongWordCounter = 0;
    Praise(*result.Word);
    if (isCompleted && !isWon) RunLevelFailed();
}

// A word whose culture name contains "zh", such as zh-CN, and whose WordAlt isn't empty goes to
// the board as a whole, aimed at the word's center. Any other word, a Chinese one without WordAlt
// included, sends each letter to its own cell.
void WordGame::ShowCorrectWord(const WordPuzzleWord& word) {
    const bool isChinese = engine::containsIgnoreCase(word.Culture().name(), "zh");
    if (isChinese && !word.WordAlt().empty()) {
        selectedLetters->SetCorrectChinese(word.WordAlt(), wordBoardGrid->GetWordCenter(word));
        return;
    }
    selectedLetters->SetCorrect();
    std::vector<engine::Node*> targets;
    for (const WordPuzzleCell* cell : word.Cells()) {
        const engine::Text* letter = wordBoardGrid->GetWordBoardCell(*cell).LetterText();
        // A cell without a letter text still adds a null, so that the n-th target keeps belonging
        // to the n-th letter.
        targets.push_back(letter ? &letter->node() : nullptr);
    }
    selectedLetters->SetCorrectCaracterTargets(targets);
    selectedLetters->PlayCorrectCharactersToBoard();
}

// Stays quiet while a brilliance campaign runs, without the excellent-word feature, and for
// lengths that get no congratulation.
void WordGame::Praise(const WordPuzzleWord& word) {
    auto* brilliance = AM::Find<Tillwick::IBrilliancePointsFeature>();
    auto* feature = AM::Find<Tillwick::IExcellentWordFeature>();
    if (!feature || (brilliance && brilliance->CurrentCampaign())) return;
    const auto praise = feature->TryGetCongratulation(word.Length());
    if (!praise) return;
    _excellentWordView->SetEnabled(true);
    _excellentWordView->OnShowing(static_cast<int>(*praise));
}

void WordGame::OnWrongWord(const std::string& word, const WordPuzzleMoveResult& result) {
    selectedLetters->SetWrong();
    wordBoardGrid->ShuffleCollectableItems();
    if (auto* characters = AM::Scene<Tillwick::IInGameCharacters>()) characters->NonValidWordEntered();
    // A wrong word that leaves one turn or fewer is not counted and does not invoke the placement.
    // While more remain, the placement gets the length of the row: 1 for the first wrong word, 2
    // for the next, until a found or extra word sets the counter back to 0.
    if (_game->TurnsLeft() > 1) {
        ++_wrongWordCounter;
        if (auto* placements = AM::Find<Tillwick::PlacementCollection>()) {
            placements->Invoke("WrongWord", Tillwick::PlacementArgs(_wrongWordCounter));
        }
    }
    Event("wrong_word")
        .AddParameter("level_config_id", GetConfigId(*_game))
        .AddParameter("level_id", _game->Level().LevelId())
        .AddParameter("level_df", GetConfig(*_game).Difficulty())
        .AddParameter("remaining_moves", _game->TurnsLeft())
        .AddParameter("remaining_words", Tillwick::GetRemainingWordsAsString(*_game))
        .AddParameter("word", word)
        .AddParameter("game_funnel_id", _game->Id())
        .Send();
    Sound::Play(AudioIndex::word_invalid);
    Messaging::Messenger::Send(Tillwick::WrongWordMessage(word));
    ShowWordHint();
    UpdateRemainingMovesUI();
    // The wrong word may have used up the last turn, so the end of the game is checked here too,
    // after the display shows the new number of moves.
    if (result.GameStatus == WordPuzzleGameStatus::Completed && IsLevelFailed()) RunLevelFailed();
}

// Helps beginners: the letters of a word that is still to be found flash up.
void WordGame::ShowWordHint() {
    // Config ids up to 5 get the hint, 6 and above do not.
    constexpr int firstLevelWithout = 6;
    if (GetConfigId(*_game) >= firstLevelWithout) return;
    const auto hidden = _game->Words().GetUnrevealedWords();
    if (hidden.empty()) {
        Logging::Trace(Logger(), "Trying to show hint animations, but all words are found on the board");
    } else {
        wordBoardGrid->HighlightAnyNotFoundWord(*hidden.front());
    }
}

// Points the player to the end of the board. The unrevealed words are read when the callback runs,
// so moves made during the delay count. A single word left is highlighted as it is; with three or
// more, nothing happens.
void WordGame::HighlightLastWordOnBoard() {
    if (!_game) return;
    InThisLevel(1, [this] {
        const auto words = _game->Words().GetUnrevealedWords();
        if (words.size() == 1) wordBoardGrid->HighlightWord(*words.front());
        if (words.size() != 2) return;

        // When two words lack the same single cell, it is their crossing, and highlighting one of
        // them is enough.
        const auto cells = _game->Grid().GetUnrevealedCells();
        if (cells.size() == 1) {
            if (Tillwick::IsCross(*cells.front())) wordBoardGrid->HighlightWord(*words.front());
            return;
        }
        // With more cells hidden, a word may lack just its crossing letter, which the other word
        // would fill in. If one word lacks only that letter and the other lacks 3, both are
        // highlighted, starting from the shared cell.
        for (const WordPuzzleWord* word : words) {
            const auto left = word->GetUnrevealedCells();
            if (left.size() != 1 || !Tillwick::IsCross(*left.front())) continue;
            wordBoardGrid->HighlightWord(*left.front()->VerticalWord());
            wordBoardGrid->HighlightWord(*left.front()->HorizontalWord());
        }
    });
}

// The first unrevealed word, or nullopt without a game and on a board where every word is
// revealed.
std::optional<std::string> WordGame::GetNextWord() const {
    if (!_game) return std::nullopt;
    const auto words = _game->Words().GetUnrevealedWords();
    return words.empty() ? std::nullopt : std::optional(words.front()->WordStr());
}

// Asks for the words already found too. Unlike GetNextWord, it needs a game to be there.
void WordGame::GetWordDefinitions(std::function<void()> completed) {
    std::vector<std::string> words;
    for (const auto& word : _game->Words().All()) words.push_back(word->WordStr());
    AGame::GetWordDefinitions(std::move(words), std::move(completed));
}

// Passes every word when no daily chase is active, and also when there is no game manager to ask.
bool WordGame::IsWordTutorialPassed(const std::string& word) const {
    const auto* manager = AM::Find<Tillwick::IGameManager>();
    const bool isDailyChase = manager && manager->IsDailyChaseActive();
    return !isDailyChase || _dailyChaseController->IsWordTutorialPassed(word);
}

void WordGame::OnExtraWordFound() {
    // The game's total is shown, not a step up by one, so calling this twice for one word shows
    // the same number.
    if (setExtraWordsText && extraWords)
        extraWords->SetNumExtraWordsFound(Tillwick::GetCountOfExtraWords(*_game));
}

// Boosters and moves --------------------------------------------------------------------------------------------------

void WordGame::ChargePlayerUnsafe(SkuId sku) {
    if (auto* placements = AM::Find<Tillwick::PlacementCollection>()) placements->Invoke("BoosterUsed");
    HighlightLastWordOnBoard();

    auto& player = AM::Get<Tillwick::Player>();
    PlayerInventory& inventory = player.UserInventory();
    const SkuTransactionContext reason{"UsageInGame", "HintUsed"};
    const auto* boosters = AM::Find<Tillwick::IInGameBoostersFeature>();
    const auto booster = boosters ? boosters->TryGetActiveBooster(sku) : std::nullopt;
    // The player's own stock goes first: one piece if he has any, and coins only when he has none
    // and the booster is of the instant-buy kind.
    if (inventory.Contains(sku)) {
        inventory.Consume({sku, 1}, reason);
    } else if (booster && booster->IsInstantBuyBooster()) {
        inventory.Consume({SkuId::Coins, booster->buyPrice}, reason);
    }

    player.Core().SetBoostersUsed(1);
    // Read back after the update, so that both reports below carry the same number.
    const int used = player.Core().UsedBoosters();
    using Analytics::Events::BoosterUsedEvent::SendBoosterUsed;
    using Analytics::Events::BoosterUsedEvent::SendSpecificBoosterAmountUsed;
    if (auto* analytics = AM::Find<Analytics::IAnalyticsProvider>())
        SendBoosterUsed(*analytics, std::string(engine::enumName(sku)), used);
    if (auto* attribution = AM::Find<Analytics::Singular::SingularAnalyticsProvider>())
        SendSpecificBoosterAmountUsed(*attribution, used);
    if (sku != SkuId::Beetle) Messaging::Messenger::Send(Tillwick::BoosterUsedMessage(sku));
}

std::int64_t WordGame::CalcHintCost(SkuId sku) const {
    return AM::Get<ISkuCostProvider>().GetCost({sku, 1});
}

void WordGame::AddMoves(int amount) {
    if (_game->MaxTurns() == 0) return;  // there is no limit that could be raised
    // TurnsLeft can be below zero, and that debt is added on top so that the player gets the whole
    // amount. With -2 left and 5 granted, the limit rises by 7 and 5 turns remain; with 3 left it
    // rises by 5, to 8 turns.
    _game->Master().IncreaseMaxTurns(amount - std::min(_game->TurnsLeft(), 0));
    // The higher limit may have reopened a completed game, so the flag is taken from the game and
    // not simply set.
    gameInProgress = !_game->IsCompleted();
    UpdateRemainingMovesUI();
}

void WordGame::UpdateRemainingMovesUI() {
    // A debt of turns is kept from the player: -2 shows as 0.
    _movesController->SetMovesText(std::max(_game->TurnsLeft(), 0));
}

bool WordGame::IsLevelFailed() const {
    return _game && _game->IsCompleted() && !_game->Grid().IsRevealed();
}

void WordGame::CheckLevelFailed() {
    if (IsLevelFailed()) RunLevelFailed();
}

void WordGame::RunLevelFailed() {
    InThisLevel(delayToFailScreen, [this] {
        // IsOutOfMoves is asked when the delay is over, so the popup depends on the state at that
        // time and not on the one at the moment of failing.
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>(); popups && IsOutOfMoves()) {
            popups->Show(PopupID::out_of_moves, {},
                         {"out_of_moves", false, "WordGame::CheckLevelFailed", ""});
        }
    });
}

}  // namespace Kestrova::TillwickShared::Game
