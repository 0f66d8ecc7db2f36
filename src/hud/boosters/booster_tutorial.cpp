/*
 * Runs a short lesson on one booster, with a controller for the flow and a view for the picture.
 * The controller makes sure the player owns the booster, listens to the view and lets it show a
 * bubble beside the button. A tap on the tip comes back as FirstTutorialStepPassed and really uses
 * the booster; a tap beside it comes back as Left and ends the lesson. The hammer and the magic
 * wand then get a second step, with a finger on a cell or a letter. The ways out meet in Finish,
 * which acts once per lesson and lets the view fade away.
 */
#include "hud/boosters/booster_tutorial.h"

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "hud/boosters/hint_controller.h"
#include "hud/boosters/magic_wand_hint.h"
#include "hud/boosters/ui_hint.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "ui/api/localization.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;
using Presentation::UISafeTool::SetSceneNodeActive;
using TillwickShared::UI::UIHint;

namespace {

// The fade in and the fade out both take this long, and the tip accepts no tap until the fade in
// is over.
constexpr float fadeTime = 0.66f;

}  // namespace

// The view ----------------------------------------------------------------------------------------------------------

namespace Presentation {

ENGINE_DESCRIBE(BoostersTutorialView) {
    FIELD(_tipRoot);
    FIELD(_tipMover);
    FIELD(_centralTip);
    FIELD(_indicatorLeft);
    FIELD(_indicatorRight);
    FIELD(_descriptionText);
    FIELD(_descriptionTextCentral);
    FIELD(_hideButton);
    FIELD(_leaveButton);
    FIELD(_fingerIndicator);
    FIELD(_mainCanvasGroup);
    FIELD(_tipOnTheLeft);
    FIELD(_tipOnTheRight);
    FIELD(_shade);
    FIELD(_shadeAroundWheel);
    FIELD(_tipBelowBoard);
    FIELD(_tipAboveWheel);
}

// Taps only leave here as events; what they mean is up to whoever subscribes. The button over the
// tip stays off until ShowBoosterTutorial turns it on.
void BoostersTutorialView::created() {
    _hideButton->onClick.subscribe(life(), [this] { FirstTutorialStepPassed.raise(); });
    _hideButton->node().setActive(false);
    _leaveButton->onClick.subscribe(life(), [this] { Left.raise(); });
}

// What they point at moves when a phone is turned.
void BoostersTutorialView::update() {
    // Both targets may be null, and then the tip or the finger stays where it was. The two steps
    // also call this directly, so that nothing is seen at an old place before the next frame.
    if (_taughtButton) _tipRoot->setPosition(_taughtButton->position());
    if (_pointedOut) _fingerIndicator->setPosition(_pointedOut->position());
}

// Builds the sentence in two lookups: first the booster's name, then a sentence with {0}, where
// the name goes in large and coloured. For the bomb the name's key is
// word_game_boosters_tutorial.bomb.description_name, and the sentence is description1.
std::string BoostersTutorialView::GetTutorialLocalizationText(SkuId sku) {
    struct Name {
        SkuId sku;
        const char *key, *text;
    };
    // A booster that is to be taught needs a row here, or the bubble shows the error text at the
    // end of the method.
    static constexpr Name names[] = {{SkuId::Hammer, "hammer", "Hammer"},
                                     {SkuId::Fireworks, "fireworks", "Fireworks"},
                                     {SkuId::MagicWand, "magic_wand", "Magic Wand"},
                                     {SkuId::InGamePecker, "pecker", "Woodpecker"},
                                     {SkuId::Bomb, "bomb", "Bomb"}};
    for (const Name& name : names) {
        if (name.sku != sku) continue;
        const std::string text = Localized(
            std::string("word_game_boosters_tutorial.") + name.key + ".description_name", name.text);
        // The hammer has a sentence key of its own, though both keys come with the same English
        // text.
        const char* format = sku == SkuId::Hammer ? "word_game_boosters_tutorial.description"
                                                  : "word_game_boosters_tutorial.description1";
        return engine::formatShown(Localized(format, "If you get stuck, try tapping the {0} button"),
                                   {"<color=#C2452D><size=150%><b>" + text + "</b></size></color>"});
    }
    return "ERROR: BOOSTERS_DESCRIPTION_STRING_NOT_EXIST";
}

// Sets up the first step from scratch, whatever an earlier lesson left on: bubble on, central tip
// and finger off, full shade. The hint's node is kept as _taughtButton, so that update can follow
// it.
void BoostersTutorialView::ShowBoosterTutorial(UIHint& hint) {
    _isTutorialActive = true;
    node().setActive(true);
    _tipRoot->setActive(true);
    _taughtButton = &hint.node();
    _pointedOut = nullptr;
    update();
    SetSceneNodeActive(_centralTip, false);
    SetSceneNodeActive(_fingerIndicator, false);
    ShadeWheel(true);
    _currentHintCanvas = hint.node().get<engine::Canvas>();
    _descriptionText->setText(GetTutorialLocalizationText(hint.HintType()));
    // The bubble opens towards the middle of the screen. On a screen 1080 wide, a button at x 700
    // is beyond 540 and counts as right, so the tip takes _tipOnTheRight, by default 600 to the
    // left. A button at exactly 540 counts as left.
    const bool isRight = engine::Canvas::toScreen(hint.node(), {}).x > engine::Screen::current().size().x / 2;
    _tipMover->setLocalPosition(isRight ? _tipOnTheRight : _tipOnTheLeft);
    SetSceneNodeActive(_indicatorLeft, !isRight);
    SetSceneNodeActive(_indicatorRight, isRight);

    // Lifts the taught button into the layer of the popups, so that it stands out from the shade.
    // The canvas is remembered for Resort, which must take this back; a hint without a canvas is
    // simply not lifted.
    if (_currentHintCanvas) {
        _currentHintCanvas->setOverridesSorting(true);
        _currentHintCanvas->setSortingLayer("Popups");
        _currentHintCanvas->setSortingOrder(1);
    }
    // Over the tip and the booster itself: a tap on either of them leads on.
    _hideButton->node().setActive(true);
    _hideButton->setInteractable(false);
    _leaveButton->setInteractable(true);
    _mainCanvasGroup->setAlpha(0);
    // A fade out that still runs must be stopped first, because its end would switch this node off
    // under the new lesson. Only the end of the fade in makes the tip tappable, while a tap beside
    // it counts at once.
    _fade.kill();
    _fade = glide::fade(*_mainCanvasGroup, 1, fadeTime);
    _fade.onComplete([this] { _hideButton->setInteractable(true); });
}

// Swaps the bubble for the central tip and the finger. A target on the wheel leaves the wheel
// unshaded and puts the tip above it; a target on the board brings the full shade and puts the tip
// below the board.
void BoostersTutorialView::EnableSecondStep(const engine::Node& target, const std::string& text,
                                            bool isOnWheel) {
    Resort();
    SetSceneNodeActive(_tipRoot, false);
    SetSceneNodeActive(_centralTip, true);
    ShadeWheel(!isOnWheel);
    _centralTip->rectangle()->setAnchoredPosition({0, isOnWheel ? _tipAboveWheel : _tipBelowBoard});
    _descriptionTextCentral->setText(text);
    // The player must reach the level now. The booster is in his hand and wants its place.
    _hideButton->node().setActive(false);
    // With this button off, Left can't be raised any more, so from here the lesson ends by the use
    // of the booster or by a call of Finish.
    _leaveButton->setInteractable(false);
    _pointedOut = &target;
    update();
    _fingerIndicator->setActive(true);
}

// Keeps exactly one of the two shades on: the full one, or the one that leaves the wheel free.
void BoostersTutorialView::ShadeWheel(bool isShaded) {
    _shade->setActive(isShaded);
    _shadeAroundWheel->setActive(!isShaded);
}

// Ends the lift of the taught button. It forgets the canvas, so a second call, as from Hide after
// the second step, does nothing.
void BoostersTutorialView::Resort() {
    if (_currentHintCanvas) _currentHintCanvas->setOverridesSorting(false);
    _currentHintCanvas = nullptr;
}

// The finger and the tip's button go at once, but the tips stay on while they fade.
// IsTutorialActive therefore answers true until the fade has ended.
void BoostersTutorialView::Hide() {
    SetSceneNodeActive(_fingerIndicator, false);
    _hideButton->node().setActive(false);
    const auto finish = [this] {
        Resort();
        SetSceneNodeActive(_tipRoot, false);
        SetSceneNodeActive(_centralTip, false);
        _isTutorialActive = false;
        node().setActive(false);
    };
    _fade.kill();
    _fade = glide::fade(*_mainCanvasGroup, 0, fadeTime);
    _fade.onComplete(finish);
}

}  // namespace Presentation

// The flow ----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BoostersTutorialController) {
    FIELD(_tutorialView);
}

void BoostersTutorialController::ShowBoosterTutorial(UIHint& hint) {
    auto& inventory = AM::Get<Player>().UserInventory();
    // The tip uses the booster for real, so there must be at least one to spend.
    if (inventory.GetSkuAmount(hint.HintType()) < 1) {
        const auto funnel = std::make_shared<Tracking::Funnel>();
        funnel->Source = "BoostersTutorialController";
        funnel->Trigger = "Tutorial";
        funnel->Type = "InGameBoosters";
        inventory.Add({hint.HintType(), 1}, {"BoostersTutorialController", "InGameBoosters", funnel});
    }
    _firstStep = _tutorialView->FirstTutorialStepPassed.subscribe([this] { OnFirstTutorialHide(); });
    _left = _tutorialView->Left.subscribe([this] { Finish(); });
    if (auto* level = CurrentLevel()) {
        if (auto* hub = level->Find<Crossloom::HintController>()) {
            // Only the use of the taught booster ends the lesson; another one used meanwhile
            // doesn't count.
            _hintUsed = hub->HintUsed.subscribe([this](SkuId sku, bool) {
                if (_hint && sku == _hint->HintType()) Finish();
            });
        }
    }
    _hint = &hint;
    _isTutorialActive = true;
    if (!_tutorialView->IsTutorialActive()) _tutorialView->ShowBoosterTutorial(hint);
}

void BoostersTutorialController::OnFirstTutorialHide() {
    // Dropped before anything else, so that a second tap on the tip can't use a second booster.
    _firstStep = {};
    if (!_hint || !_hint->Hint()) return Finish();
    const SkuId sku = _hint->HintType();
    _hint->Hint()->Use();
    if (sku == SkuId::Hammer) {
        PointAtCell();
    } else if (sku == SkuId::MagicWand) {
        // The remaining boosters have no second step. Their lesson ends through HintUsed, or here
        // if it still runs and the last one is already gone from the inventory.
        PointAtLetter();
    } else if (_isTutorialActive && AM::Get<Player>().UserInventory().GetSkuAmount(sku) < 1) {
        Finish();
    }
}

// Lifts the cells of the board above the shade and points at the first one that is still
// unrevealed.
void BoostersTutorialController::PointAtCell() {
    const auto* level = CurrentLevel();
    if (!level || !level->Game()) return;
    const auto cells = level->Game()->Grid().GetUnrevealedCells();
    if (cells.empty()) return;
    auto* sorting = AM::Scene<SortingController>();
    // Every cell is lifted, not just the one pointed at. Order 2 lies above the 1 that the taught
    // button had.
    for (const Crossloom::WordBoardCell* cell : level->Board().GetWordBoardCells()) {
        const auto* lifted = cell->node().get<UISortingChangeble>();
        if (sorting && lifted) {
            sorting->SetLayer("Popups", 2, lifted->DynamicObjectName());
        } else {
            engine::logError("UISortingChangeble not setted, cannot get it name for tutorial");
        }
    }
    _tutorialView->EnableSecondStep(level->Board().GetWordBoardCell(*cells.front()).node(),
                                    Localized("word_game_boosters_tutorial.second", "Tap to reveal a letter"),
                                    false);
}

// Points at the first letter that the wand could reveal. The check for an empty list must come
// before front(), and with nothing to reveal the lesson ends.
void BoostersTutorialController::PointAtLetter() {
    const auto* level = CurrentLevel();
    const auto letters = MagicWandHint::LettersToReveal();
    if (!level || letters.empty()) return Finish();
    // Over the shade, but below a window that opens. The wand puts them back.
    for (const auto* letter : level->Wheel().LetterUIs()) {
        if (auto* sorting = letter->node().get<UISortingChangeble>()) sorting->SetLayer("Popups", 2);
    }
    _tutorialView->EnableSecondStep(
        letters.front()->node(),
        Localized("word_game_boosters_tutorial.second_letter", "Now tap a letter to reveal it on the board"),
        true);
}

void BoostersTutorialController::Finish() {
    // Several events lead here, and a tap beside the tip can still arrive during the fade out. The
    // exchange lets only the first through, so Ended is raised once per lesson.
    if (!std::exchange(_isTutorialActive, false)) return;
    // A lesson that was left by a tap beside the tip counts as watched too.
    if (_hint) AM::Get<Player>().SetTutorialWatched(engine::enumName(_hint->HintType()), true);
    _tutorialView->Hide();
    _hintUsed = {};
    Ended.raise();
}

}  // namespace Kestrova::Tillwick
