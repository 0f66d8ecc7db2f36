/*
 * Runs the tutorials that lie over a word level. Each strategy answers NextStep by setting up the
 * shared overlay view and raising parts of the level above its shade, or by calling EndTutorial.
 * Lift notes what it raises in _lifted, and CleanUp stops the waiting routines, lowers those parts
 * and hides the view. The introduction also listens to the selection of letters, and takes its
 * hand away while the player draws. The hand comes by a delayed call, which looks up the word and
 * its tiles only when it is due.
 */
#include "story/tutorials/word_tutorials.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "hud/api/messages.h"
#include "level/word_game.h"
#include "puzzle/api/puzzle_queries.h"
#include "story/tutorials/in_game_characters.h"
#include "ui/api/localization.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;
using Presentation::SelectedLettersMessage;

namespace {

// Above the shade of the overlay, below all popups.
constexpr const char* layer = "GameTooltips";
constexpr int boardOrder = 1, lettersOrder = 10;

}  // namespace

ENGINE_DESCRIBE(HighlightableTutorialObject) {
    FIELD(highlightImage);
    FIELD(effectTime);
}

// The node must be active before the fade in, and stays active until the fade out has ended, or
// the glow would vanish at once. The running fade is killed first, so that two never drive the
// same image.
void HighlightableTutorialObject::SetHighlight(bool isOn) {
    if (isOn) highlightImage->node().setActive(true);
    _fade.kill();
    _fade = glide::fade(*highlightImage, isOn ? 1.0f : 0.0f, effectTime);
    if (!isOn) _fade.onComplete([this] { highlightImage->node().setActive(false); });
}

ENGINE_DESCRIBE(AWordTutorialStrategy) {
    FIELD(_view);
}

TillwickShared::Game::WordGame* AWordTutorialStrategy::Level() const {
    return node().getInParents<TillwickShared::Game::WordGame>();
}

// A part without UISortingChangeble stays where it is, without an error. Letters are lifted anew
// each time the hand comes, so one part can have several entries in _lifted, and Restore then runs
// once for each.
void AWordTutorialStrategy::Lift(engine::Node& part, int order) {
    auto* sorting = part.get<UISortingChangeble>();
    if (!sorting) return;
    sorting->SetLayer(layer, order);
    _lifted.push_back(sorting);
}

// The board is built only after the level has begun.
engine::Routine AWordTutorialStrategy::LiftBoard(const WordPuzzle::WordPuzzleWord* word, bool isHighlighted) {
    // The tutorial may end during this wait, hence the check after it: cells lifted later than
    // Lower would stay above the shade. The word is kept as a plain pointer meanwhile, so it has
    // to outlive the wait.
    co_await engine::waitUntil([this] { return Level()->Board().IsReadyToUse(); });
    if (!IsTutorialActive()) co_return;
    if (word) {
        for (const auto* cell : word->Cells())
            LiftCell(Level()->Board().GetWordBoardCell(*cell).node(), isHighlighted);
    } else {
        for (const auto* cell : Level()->Board().GetWordBoardCells()) LiftCell(cell->node(), isHighlighted);
    }
}

void AWordTutorialStrategy::LiftCell(engine::Node& cell, bool isHighlighted) {
    Lift(cell, boardOrder);
    auto* glow = isHighlighted ? cell.get<HighlightableTutorialObject>() : nullptr;
    if (glow) glow->SetHighlight(true);
}

// The list is emptied before the walk, so a second call finds nothing to do. Parts destroyed in
// the meantime are skipped. The glow is turned off on whatever has one, lit or not.
void AWordTutorialStrategy::Lower() {
    for (const auto& part : std::exchange(_lifted, {})) {
        if (!part) continue;
        part->Restore();
        if (auto* glow = part->node().get<HighlightableTutorialObject>()) glow->SetHighlight(false);
    }
}

void AWordTutorialStrategy::ShowText(const std::string& key) {
    _view->SetTutorialTextInfo(Localization::Localized(key, ""));
    _view->PlayTextAppearAnimation();
}

void AWordTutorialStrategy::PointAt(engine::Node& part, const std::string& key) {
    _view->Show();
    _view->SetShade(View::Shade::Full);
    Lift(part, boardOrder);
    _view->ShowHand({&part});
    ShowText(key);
}

// Routines stop first: a LiftBoard that still waits for the board could otherwise lift cells after
// Lower has run.
void AWordTutorialStrategy::CleanUp() {
    stopAllRoutines();
    Lower();
    _view->Hide();
}

// The introduction --------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WordGameIntroTutorialStrategy) {
    FIELD(startDelay);
}

void WordGameIntroTutorialStrategy::StartTutorial() {
    const auto* level = Level();
    // Without a game there is nothing to teach, and CleanUp has put the game's id into _taughtIn,
    // so the same game isn't taught twice in a row.
    if (!level || !level->Game() || level->Game()->Id() == _taughtIn) return;
    _selection = Messaging::Messenger::Default().Register<SelectedLettersMessage>(
        [this](const SelectedLettersMessage& message) {
            if (!_view->IsShown()) return;
            if (message.IsShown) {
                // Out of the way while he draws.
                _view->ChangeTextBlockStatus(false);
                _view->HideHand();
                // A hand that is still due would otherwise appear in the middle of the player's
                // own line.
                _showHandTween.kill();
            } else {
                _view->PlayTextAppearAnimation();
                // Does nothing while _word is empty, so no hand returns in the last step.
                ShowHandAfter(1.5f);
            }
        });
    AWordTutorialStrategy::StartTutorial();
}

// Steps 0 and 1 each name a word, step 2 names none, and a later one ends the tutorial. It also
// ends as soon as no word is left: with two words, both found, step 2 closes it without its text.
void WordGameIntroTutorialStrategy::NextStep(int step) {
    const auto& words = Level()->Game()->Words();
    if (words.GetUnrevealedWords().empty() || step > 2) return EndTutorial();
    if (step == 0) {
        _view->Show();
        _view->SetShade(View::Shade::AroundWheel);
        _view->TurnOnActionBlocker(true);
        _view->BlockBoard(true);
        startRoutine(LiftBoard(nullptr));
        Lift(Level()->Strip().node(), lettersOrder);
        if (const auto* onlooker = Level()->Find<InGameCharacterSelectorComponent>()) {
            Lift(onlooker->node(), boardOrder);
        }
        Introduce("InGameTutorial.FirstStep", "Swipe the word", startDelay);
    } else if (step == 1) {
        // The shade, the blockers and the lifted parts of step 0 still stand; just the text and
        // the word change, and the hand comes without a delay.
        Introduce("InGameTutorial.SecondStep", "Great! Now try", 0);
    } else {
        // This one he finds by himself.
        _word.clear();
        _showHandTween.kill();
        _view->HideHand();
        _view->BlockBoard(false);
        _view->SetTutorialTextInfo(
            Localization::Localized("InGameTutorial.ThirdStep", "Can you find the last word?"));
    }
    _view->PlayTextAppearAnimation();
}

// Takes the first unrevealed word, so callers must have made sure that there is one. For "cat" the
// text ends in a coloured CAT. The word is kept as text, to be looked up again when the hand is
// due.
void WordGameIntroTutorialStrategy::Introduce(const char* key, const char* text, float handDelay) {
    const auto& word = *Level()->Game()->Words().GetUnrevealedWords().front();
    _view->SetTutorialTextInfo(Localization::Localized(key, text) + " <color=#D9534F>" +
                               engine::toUpperInvariant(word.WordStr()) + "</color>");
    _view->HideHand();
    _word = word.WordStr();
    ShowHandAfter(handDelay);
}

void WordGameIntroTutorialStrategy::ShowHandAfter(float seconds) {
    _showHandTween.kill();
    if (_word.empty()) return;
    _showHandTween = glide::call(*this, seconds, [this] {
        // By now the level may be gone or the word found, and then no hand is shown.
        const auto* word = Level() && Level()->Game() ? Level()->Game()->Words().Find(_word) : nullptr;
        if (!word || word->IsRevealed()) return;
        const auto letters = FindWordOnWheel(*word);
        // Above the line that the hand draws.
        for (engine::Node* letter : letters) Lift(*letter, lettersOrder);
        _view->ShowHand(letters);
    });
}

std::vector<engine::Node*> WordGameIntroTutorialStrategy::FindWordOnWheel(
    const WordPuzzle::WordPuzzleWord& word) const {
    std::vector<engine::Node*> letters;
    const std::string text = word.WordStr();
    for (std::size_t place = 0; place < text.size();) {
        std::string letter;
        engine::appendCharacter(letter, engine::nextCharacter(text, place));
        std::size_t afterPair = place;
        std::string pair = letter;
        if (place < text.size()) engine::appendCharacter(pair, engine::nextCharacter(text, afterPair));
        for (const auto* tile : Level()->Wheel().LetterUIs()) {
            // Each tile serves once, so the two O's of "noon" need two tiles.
            if (std::ranges::find(letters, &tile->node()) != letters.end()) continue;
            // At the last character pair equals letter, and only a single match remains possible.
            const bool holdsBoth = pair != letter && engine::equalsIgnoreCase(tile->Text(), pair);
            if (!holdsBoth && !engine::equalsIgnoreCase(tile->Text(), letter)) continue;
            letters.push_back(&tile->node());
            if (holdsBoth) place = afterPair;
            break;
        }
    }
    return letters;
}

// The delayed call goes first, or it could lift letters and show the hand after the base has put
// everything back.
void WordGameIntroTutorialStrategy::CleanUp() {
    _showHandTween.kill();
    _selection = {};
    if (const auto* level = Level(); level && level->Game()) _taughtIn = level->Game()->Id();
    AWordTutorialStrategy::CleanUp();
}

// The saga ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(SagaWordTutorialStrategy) {}

// Has a single step: the next call ends it. Selection, the hand's return and CleanUp are inherited
// from the introduction, but neither the strip nor the onlooker is lifted.
void SagaWordTutorialStrategy::NextStep(int step) {
    if (step > 0 || Level()->Game()->Words().GetUnrevealedWords().empty()) return EndTutorial();
    _view->Show();
    _view->SetShade(View::Shade::AroundWheel);
    _view->TurnOnActionBlocker(true);
    _view->BlockBoard(true);
    startRoutine(LiftBoard(nullptr));
    Introduce("SagaWordTutorial.FirstStep", "Swipe the word", StartDelay());
    _view->PlayTextAppearAnimation();
}

// Words apart -------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(IslandWordTutorialStrategy) {}

void IslandWordTutorialStrategy::NextStep(int step) {
    if (step > 0) return EndTutorial();
    _view->Show();
    _view->SetShade(View::Shade::Full);
    _view->SetTutorialTextInfo(
        Localization::Localized("InGameTutorial.IslandWord", "Some puzzles have a challenge word to find!"));
    _view->TurnOnScreenTriggerButton(true);
    _view->PlayTextAppearAnimation();
    // Just the first word that IsIsland accepts is lifted; further ones stay under the shade.
    for (const auto& word : Level()->Game()->Words().All()) {
        if (!IsIsland(*word)) continue;
        startRoutine(LiftBoard(word.get()));
        break;
    }
}

// What words mean ---------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(DictionaryTutorialStrategy) {}

void DictionaryTutorialStrategy::NextStep(int step) {
    const auto* level = Level();
    const auto* word = level && level->Game() ? level->Game()->Words().TryGetRandomRevealedWord() : nullptr;
    // A word is found only if level and game exist, so the order of these tests keeps the last one
    // from reaching through a null level.
    if (step > 0 || !word || level->Game()->IsCompleted()) return EndTutorial();
    _view->Show();
    _view->SetShade(View::Shade::Full);
    _view->SetTutorialTextInfo(
        Localization::Localized("InGameTutorial.Dictionary", "Tap a word to learn what it means"));
    _view->TurnOnScreenTriggerButton(true);
    _view->PlayTextAppearAnimation();
    startRoutine(LiftBoard(word, true));
    // The word itself can be tapped, too.
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        // Whichever popup opens counts as the action, as its id isn't looked at.
        _popupOpened = popups->PopUpShowEvent.subscribe([this](Marrowtap::PopupID) { TutorialActionDone(); });
    }
}

void DictionaryTutorialStrategy::CleanUp() {
    // Otherwise popups opened after the tutorial would still report its action as done.
    _popupOpened = {};
    AWordTutorialStrategy::CleanUp();
}

}  // namespace Kestrova::Tillwick
