/*
 * Keeps track of the two choices a player can be in the middle of, a cell for the hammer or a
 * letter for the magic wand, and lets one begin only while the other is off. Boosters report their
 * use and end here, and events carry that on to listeners. Besides this, a routine makes a
 * booster's button wave after a quiet spell, and a tap on a found word leads to its definition,
 * whose source depends on the level and the language.
 */
#include "hud/boosters/hint_controller.h"

#include <vector>

#include "core/api/analytics_event.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/scene/links.h"
#include "features/api/current_level.h"
#include "features/api/segments.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "hud/api/word_definition.h"
#include "hud/boosters/a_hint.h"
#include "hud/boosters/ui_hint_layout.h"
#include "hud/popups/word_definition.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "rewards/api/level_features.h"
#include "story/api/tutorials.h"
#include "ui/api/message_popup.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "ui/toolkit/sorting.h"

namespace Crossloom {

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::Event;
using Kestrova::Tillwick::IsInLevel;
using Kestrova::Tillwick::UISortingChangeble;
using Kestrova::Tillwick::Presentation::LetterWheel;
using Kestrova::WordPuzzle::WordPuzzleWord;

ENGINE_DESCRIBE(HintController) {
    FIELD(WordGame);
    FIELD(_hintLayout);
    FIELD(_timerToShowHint);
    FIELD_AS(_tntDelay, "TNTDelay");
}
ENGINE_DESCRIBE(ExtraWords) {
    FIELD(extraWordsText);
}

namespace {

void HideTooltip() {
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>();
        popups && popups->HasActivePopup(Marrowtap::PopupID::booster_tooltip)) {
        popups->HidePopupByID(Marrowtap::PopupID::booster_tooltip, true);
    }
}

// What a player uses inside a level, and not before it.
bool IsInLevelBooster(Kestrova::SkuId sku) {
    return IsBooster(sku) && !IsPreGameBooster(sku) && sku != Kestrova::SkuId::RevealLevel;
}

}  // namespace

// The board may still call this after the component is gone, so the callback holds a Ref and tests
// it.
void HintController::created() {
    // Cells take it over when they are made.
    WordGame->Board().OnWordBoardCellClicked = [self = engine::Ref(this)](int row, int column) {
        if (self) self->OnWordGridCellClicked(row, column);
    };
}

void HintController::enabled() {
    startRoutine(WaveWhileIdle());
}

Kestrova::TillwickShared::UI::UIHintLayout* HintController::HintLayout() const {
    return dynamic_cast<Kestrova::TillwickShared::UI::UIHintLayout*>(_hintLayout.get());
}

// Beginnings and ends -----------------------------------------------------------------------------------------------

void HintController::NotifyHintUsed(SkuId sku, bool unlockHints) {
    HideTooltip();
    HintUsed.raise(sku, unlockHints);
    // The wand has been used, not called off, so its choice ends with false and raises no
    // HintCanceled. When NotifyHintEnded does the same later, it finds the flag down and changes
    // nothing.
    if (sku == SkuId::MagicWand) EndPlayerSelectingMagicWandHint(false);
    // Boosters from before the level don't set off this check.
    if (!IsPreGameBooster(sku)) delayedCall(2, [this] { CheckOutOfBoosters(); });
    Event("hint_used")
        .AddParameter("sku_id", std::string(engine::enumName(sku)))
        .AddParameter("game_mode", "")
        .Send();
}

void HintController::NotifyHintEnded(SkuId sku) {
    if (sku == SkuId::MagicWand) EndPlayerSelectingMagicWandHint(false);
    HintEnded.raise(sku);
}

// Stops at the first in-level booster that the player still has, and does nothing once the game is
// completed. Otherwise it invokes the placement for a player who has run out.
void HintController::CheckOutOfBoosters() {
    if (WordGame->Game() && WordGame->Game()->IsCompleted()) return;
    for (const Kestrova::SkuItem item : AM::Get<Kestrova::Tillwick::Player>().UserInventory().SkuItems()) {
        if (IsInLevelBooster(item.Sku)) return;
    }
    auto* placements = AM::Find<Kestrova::Tillwick::PlacementCollection>();
    if (placements) placements->InvokeImmediate("OutOfBoostersExceptHose");
}

// Choosing ----------------------------------------------------------------------------------------------------------

void HintController::TogglePlayerSelectingHint(HintOptions options) {
    // Hammer and wand shut each other out: while one waits for its target, the other's toggle does
    // nothing.
    if (!WordGame->Game() || _playerSelectingMagicWandHint) return;
    if (_playerSelectingHammerHint) {
        EndPlayerSelectingHint(true);
    } else {
        _playerSelectingHammerHint = AHint::CanStart(SkuId::Hammer, options);
    }
}

// The flag is cleared and its old value tested in one go, so HintCanceled is raised once for a
// choice that was on, and not at all when there was none.
void HintController::EndPlayerSelectingHint(bool canceled) {
    if (!std::exchange(_playerSelectingHammerHint, false) || !canceled) return;
    HideTooltip();
    HintCanceled.raise();
}

void HintController::TogglePlayerSelectingMagicWandHint(HintOptions options) {
    if (!WordGame->Game() || _playerSelectingHammerHint) return;
    if (_playerSelectingMagicWandHint) {
        EndPlayerSelectingMagicWandHint(true);
        return;
    }
    _playerSelectingMagicWandHint = AHint::CanStart(SkuId::MagicWand, options);
    if (!_playerSelectingMagicWandHint || !IsInLevel()) return;
    WordGame->Wheel().SetState(LetterWheel::State::TrackClick);
    const auto* tutorials = AM::Scene<Kestrova::Tillwick::IInGameTutorialController>();
    // During a tutorial the letters go to its layer. Otherwise they go to the tooltip's at order
    // -2, and SetWheelLettersOverToolTip can raise them to 2 there.
    if (tutorials && tutorials->IsTutorialActive()) {
        LiftWheelLetters("Tutorial", 1);
    } else {
        LiftWheelLetters("GameTooltips", -2);
    }
}

// Undoes what the toggle did to the wheel, whether the wand was used or called off; the tooltip
// and HintCanceled follow only in the second case. With no choice on, it returns before touching
// the wheel.
void HintController::EndPlayerSelectingMagicWandHint(bool canceled) {
    if (!std::exchange(_playerSelectingMagicWandHint, false)) return;
    WordGame->Wheel().SetState(LetterWheel::State::Idle);
    for (const auto* letter : WordGame->Wheel().LetterUIs()) {
        if (auto* sorting = letter->node().get<UISortingChangeble>()) sorting->Restore();
    }
    if (!canceled) return;
    HideTooltip();
    HintCanceled.raise();
}

// Ends either choice without a cancel: the hammer's flag is cleared directly and the wand is ended
// with false, so HintCanceled stays silent.
void HintController::EndPlayerSelectedHint() {
    if (auto* coins = WordGame->Find<Kestrova::Tillwick::Presentation::IWordGameCoinsCounter>()) {
        coins->UpdateCoinsText(true);
    }
    _playerSelectingHammerHint = false;
    EndPlayerSelectingMagicWandHint(false);
}

void HintController::LiftWheelLetters(const std::string& layer, int order) {
    for (const auto* letter : WordGame->Wheel().LetterUIs()) {
        if (auto* sorting = letter->node().get<UISortingChangeble>()) sorting->SetLayer(layer, order);
    }
}

void HintController::SetWheelLettersOverToolTip() {
    if (IsInLevel()) LiftWheelLetters("GameTooltips", 2);
}

// Waving ------------------------------------------------------------------------------------------------------------

engine::Routine HintController::WaveWhileIdle() {
    const engine::Clock& clock = engine::Session::current().clock();
    double idle = 0;
    for (;;) {
        while (idle < _timerToShowHint) {
            co_await engine::waitFrame();
            idle = engine::Input::current().touches().empty() ? idle + clock.deltaTime() : 0;
        }
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        // While a popup is up the count stays full, so the wave comes on the first frame without
        // one.
        if (popups && popups->HasActivePopups()) {
            co_await engine::waitFrame();
            continue;
        }
        HighlightRandomHint();
        // This wait comes first and the quiet spell is then counted anew, so with the default of
        // 12 seconds two waves are at least 24 seconds apart.
        co_await engine::waitSeconds(_timerToShowHint);
        idle = 0;
    }
}

// Draws among the in-level boosters that the player has and the layout doesn't lock. The draw is
// an index, so three boosters give 0, 1 or 2; with none, no button moves.
void HintController::HighlightRandomHint() {
    auto* layout = HintLayout();
    if (!layout) return;
    std::vector<SkuId> boosters;
    for (const Kestrova::SkuItem item : AM::Get<Kestrova::Tillwick::Player>().UserInventory().SkuItems()) {
        if (IsInLevelBooster(item.Sku) && !layout->IsLockedSku(item.Sku)) boosters.push_back(item.Sku);
    }
    if (boosters.empty()) return;
    const int choice = engine::Random::common().range(0, static_cast<int>(boosters.size()));
    layout->PlayBoosterAccentAnimation(boosters[static_cast<std::size_t>(choice)]);
}

// Taps on the board -------------------------------------------------------------------------------------------------

void HintController::OnWordGridCellClicked(int row, int column) {
    if (!WordGame->Game()) return;
    // While a booster waits for its target, the tap shows no definition. Listeners are told of the
    // tap in either case.
    if (!IfHintUsing() && WordGame->HasRemainingWords()) ShowDefinition(row, column);
    WordGridCellLicked.raise(row, column);
}

void HintController::ShowDefinition(int row, int column) {
    // The grid takes the column first, the other way round from this method.
    const auto* cell = WordGame->Game()->Grid().GetCellAt(column, row);
    if (!cell || !cell->IsRevealed()) return;
    const WordPuzzleWord* word = nullptr;
    // Where two words cross, the horizontal one wins if both are revealed. A revealed cell whose
    // words are both still unfinished shows nothing.
    for (const WordPuzzleWord* candidate : {cell->HorizontalWord(), cell->VerticalWord()}) {
        if (!word && candidate && candidate->IsRevealed()) word = candidate;
    }
    if (!word) return;
    // A level with definitions of its own is the sole source: a word missing from them opens
    // nothing, and the language isn't asked.
    if (WordGame->HasWordDefinitions()) {
        if (const auto* definition = WordGame->TryGetWordDefinition(word->WordStr()))
            SetupDefinitionPopup(*definition);
        return;
    }

    const std::string language = AM::Get<Kestrova::Tillwick::Player>().Core().Language();
    if (engine::containsIgnoreCase(language, "zh")) {
        // Three parts are needed, as in a|b|c: a becomes the header, b the alternative and c the
        // text. With fewer, nothing is shown.
        const auto parts = engine::split(word->Template().WordDefinition(), '|');
        if (parts.size() > 2) {
            ShowDefinitionPopupChinese(std::string(parts[0]), std::string(parts[2]), std::string(parts[1]));
        }
    } else if (language != "en") {
        // There are no meanings.
    } else if (Kestrova::Tillwick::HasInternet()) {
        // The popup opens empty at once and is filled when the answer arrives. If the player has
        // closed it by then, the answer doesn't open it again.
        SetupDefinitionPopup("", "");
        WordGame->GetWordDefinitions([self = engine::Ref(this), text = word->WordStr()] {
            if (!self) return;
            const auto* popups = AM::Find<Marrowtap::IPopupManager>();
            const bool isWaited = popups && popups->HasActivePopup(Marrowtap::PopupID::word_definition);
            const auto* definition = self->WordGame->TryGetWordDefinition(text);
            if (isWaited && definition) self->SetupDefinitionPopup(*definition);
        });
    } else {
        SetupDefinitionPopup(word->Culture().toUpper(word->WordStr()), "No internet connection! Try later.");
    }
}

void HintController::SetupDefinitionPopup(const WordDefinitionDto& definition) {
    SetupDefinitionPopup(engine::Culture::invariant().toUpper(definition.w), definition.def);
}

void HintController::SetupDefinitionPopup(const std::string& header, const std::string& text) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups) return;
    using Kestrova::Tillwick::Presentation::WordDefinitionPopup;
    auto* open =
        dynamic_cast<WordDefinitionPopup*>(popups->GetPopupByIdIfLoaded(Marrowtap::PopupID::word_definition));
    // A popup that is already showing gets its new text in place; this is how a late answer fills
    // the empty one.
    if (open && open->IsShowing()) return open->SetDefinitions({{header, text}});
    popups->Show(Marrowtap::PopupID::word_definition,
                 Kestrova::Tillwick::Presentation::WordDefinitionPopupInData{{{header, text}}},
                 {"word_definition", false, "SetupDefinition::DefinitionPopup", ""});
}

void HintController::ShowDefinitionPopupChinese(const std::string& header, const std::string& text,
                                                const std::string& alternative) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    auto* segments = AM::Find<Kestrova::Segments::ISegmentQueryable>();
    // Anyone outside the segment gets no popup at all.
    if (!popups || !segments || !segments->Query()->Contains(WORD_DEFINITION_SEGMENT)) return;
    popups->Show(Marrowtap::PopupID::word_definition_cn,
                 Kestrova::MessagePopupInData{text, header, "Ok", 0, {}, alternative},
                 {"word_definition_cn", false, "SetupDefinition::DefinitionPopup", ""});
}

}  // namespace Crossloom
