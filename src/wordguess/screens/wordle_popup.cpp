/*
 * Draws the word puzzle and turns presses into events, without deciding anything about the play.
 * On showing, the popup clears its view and raises Opened, upon which the controller builds the
 * board and keyboard and then feeds it attempts, hammer counts and texts. Cells lie row by row in
 * one vector, so ShowLevel has to run before an attempt can be drawn, and ShowKeyboard before keys
 * can take a letter's state. What the player did gathers in _outData, which Leave hands over when
 * the popup hides.
 */
#include "wordguess/screens/wordle_popup.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(WordlePopup) {
    FIELD(_cellPrototype);
    FIELD(_keyPrototype);
    FIELD(_cellsAnchor);
    FIELD(_keysAnchor);
    FIELD(_chestPanel);
    FIELD(_submit);
    FIELD(_validate);
    FIELD(_notWord);
    FIELD(_backspace);
    FIELD(_claim);
    FIELD(_info);
    FIELD(_hammerUse);
    FIELD(_hammerBuy);
    FIELD(_calendar);
    FIELD(_chest);
    FIELD(_tryOnceMore);
    FIELD(_coinsOnceMore);
    FIELD(_rvOnceMore);
    FIELD(_hammersHeld);
    FIELD(_hammersLeft);
    FIELD(_coins);
    FIELD(_price);
    FIELD(_timerText);
    FIELD(_durationText);
    FIELD(_selectionBackground);
    FIELD(_board);
    FIELD(_timerView);
    FIELD(_durationView);
    FIELD(_rewardView);
    FIELD(_onceMorePanel);
    FIELD(_prizeTooltip);
    FIELD(_rewardItem);
}

// Wires the buttons once for the popup's lifetime. A button missing from the list of plain passes
// is skipped, while _chest and _tryOnceMore must be linked, as they are used without a check.
void WordlePopup::created() {
    GenericPopup::created();
    const auto pass = [this](const engine::Ref<engine::Button>& button, engine::Event<>& event) {
        if (button) button->onClick.subscribe(life(), [&event] { event.raise(); });
    };
    pass(_validate, ValidatePressed);
    // Both buttons raise the same event. The controller looks at the attempt itself to see whether
    // to submit the word or to empty the row.
    pass(_notWord, ValidatePressed);
    pass(_backspace, BackspacePressed);
    pass(_claim, ClaimPressed);
    pass(_info, InfoPressed);
    pass(_hammerUse, HammerUsePressed);
    pass(_hammerBuy, HammerBuyPressed);
    pass(_calendar, CalendarPressed);
    pass(_coinsOnceMore, CoinsOnceMorePressed);
    pass(_rvOnceMore, RvOnceMorePressed);
    _chest->onClick.subscribe(life(), [this] { _prizeTooltip->ShowTooltip(true, true); });
    // Handled here without the controller: the button gives way to the panel that offers the extra
    // row for coins or a video.
    _tryOnceMore->onClick.subscribe(life(), [this] {
        ShowTryOnceMore(false);
        SetOnceMorePanelActive(true);
    });
    // Read before anything moves the chest. MoveChest and ResetView both measure from this height,
    // so taking it later would shift the chest for good.
    _chestPlace = _chestPanel->anchoredPosition().y;
}

// The order matters: the last showing's result and board are cleared before Opened is raised,
// because the controller fills the view inside that event and a later reset would wipe it.
void WordlePopup::OnShowing(const WordlePopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _outData = {};
    ResetView();
    Opened.raise();
}

void WordlePopup::OnHiding() {
    GenericPopup::OnHiding();
    Left.raise();
}

// Goes through Leave, so closing by the button also delivers _outData.
void WordlePopup::OnHideButton() {
    Leave();
}

// Brings the view back to an empty popup. It also runs in the middle of a showing, when the
// controller moves on to another word, and therefore leaves _outData alone: a word played before
// still counts as played.
void WordlePopup::ResetView() {
    for (const auto& cell : _cells) {
        if (cell) cell->node().destroy();
    }
    // Once the vector is empty, CellAt returns null for every place, so an attempt drawn before
    // the next ShowLevel touches no destroyed cell.
    _cells.clear();
    for (engine::Node* line : _keysAnchor->node().children()) line->destroy();
    _keys.clear();
    _rewardView->setActive(false);
    _selectionBackground->setActive(false);
    _board->setActive(false);
    SetTimerText("");
    SetDurationText("");
    ShowTryOnceMore(false);
    SetOnceMorePanelActive(false);
    SetCloseButtonActive(true);
    // Only this puts the chest back up, since MoveChest goes downwards only.
    _chestPanel->setAnchoredPosition({_chestPanel->anchoredPosition().x, _chestPlace});
}

// The board ---------------------------------------------------------------------------------------------------------

void WordlePopup::ShowLevel(const WordleLevelData& level) {
    // Both values are divisors below, so an empty word or no attempts would give no usable cell
    // size.
    if (level.word.empty() || level.attemptsCount <= 0) {
        engine::logError("Can't show level! Check levelData!");
        return;
    }
    _wordLength = static_cast<int>(level.word.size());
    _prizeTooltip->SetSkuBundle(level.reward);
    _board->setActive(true);
    // As large as the room allows, and never wider than high.
    const engine::Vec2 room{_cellsAnchor->width(), _cellsAnchor->height()};
    // With a room of 600 by 600, six attempts and five letters, a row is 100 high and a column
    // min(120, 100) = 100 wide. Cells measure 92 by 92, which leaves a gap of 8, their centres lie
    // at x = -200 to 200, and the rows at y = -50 down to -550.
    const float height = room.y / static_cast<float>(level.attemptsCount);
    const float width = std::min(room.x / static_cast<float>(_wordLength), height);
    // Kept for MoveChest, which steps the chest down by one row for each attempt.
    _rowHeight = height;
    for (int row = 0; row < level.attemptsCount; ++row) {
        for (int i = 0; i < _wordLength; ++i) {
            auto& cell = engine::instantiate(*_cellPrototype, &_cellsAnchor->node());
            engine::RectTransform& place = *cell.node().rectangle();
            // Anchored to the middle of the top edge, so x counts from the centre and y is
            // negative downwards.
            place.setAnchors({0.5f, 1}, {0.5f, 1});
            place.setSizeDelta({width - 8, height - 8});
            place.setAnchoredPosition(
                {(static_cast<float>(i) - static_cast<float>(_wordLength - 1) / 2) * width,
                 -(static_cast<float>(row) + 0.5f) * height});
            cell.node().setActive(true);
            cell.Init(row, i, [this](int index) { CellSelected.raise(index); });
            cell.Reset();
            cell.SetNormalView();
            // The order of adding is what CellAt relies on: all letters of row 0, then those of
            // row 1, and so on.
            _cells.emplace_back(&cell);
        }
    }
    _outData.IsWordlePlayed = true;
}

// Lays out one button per UTF-16 unit of each line, with every line centred on its own. Missing
// data or an empty line is logged and leaves the keyboard as it was.
void WordlePopup::ShowKeyboard(const WordleKeyboardData* keyboard) {
    if (!keyboard || keyboard->keyLines.empty() ||
        std::ranges::any_of(keyboard->keyLines, &std::string::empty)) {
        engine::logError("Can't show keyboard! Check keyboardData!");
        return;
    }
    const engine::Vec2 room{_keysAnchor->width(), _keysAnchor->height()};
    std::size_t longest = 0;
    for (const std::string& line : keyboard->keyLines) longest = std::max(longest, engine::countUtf16(line));
    // The longest line sets the width for all, capped at 96 so that short alphabets don't get huge
    // keys. In a room of 1000 with ten keys at most, 100 is cut to 96, and a line of nine keys
    // then runs from x = -384 to 384.
    const float width = std::min(room.x / static_cast<float>(longest), 96.f);
    const float height = room.y / static_cast<float>(keyboard->keyLines.size());
    for (std::size_t row = 0; row < keyboard->keyLines.size(); ++row) {
        const std::u16string symbols = engine::toUtf16(keyboard->keyLines[row]);
        for (std::size_t i = 0; i < symbols.size(); ++i) {
            auto& key = engine::instantiate(*_keyPrototype, &_keysAnchor->node());
            key.node().setName("Key" + engine::toUtf8(std::u16string_view(&symbols[i], 1)));
            engine::RectTransform& place = *key.node().rectangle();
            place.setAnchors({0.5f, 1}, {0.5f, 1});
            place.setSizeDelta({width - 7, height - 8});
            place.setAnchoredPosition(
                {(static_cast<float>(i) - static_cast<float>(symbols.size() - 1) / 2) * width,
                 -(static_cast<float>(row) + 0.5f) * height});
            key.node().setActive(true);
            key.Init(static_cast<int>(i), [this](char16_t symbol) { KeyPressed.raise(symbol); });
            // Gives the key its symbol as well as its first look; UpdateKeyView later finds the
            // key by that symbol.
            key.SetState(WordleCharState::InitialState, symbols[i]);
            _keys.emplace_back(&key);
        }
    }
}

// Turns row and column into a place in _cells: with five letters, row 1 and column 2 give 7. A
// place past the end gives null, and so does a negative one, which becomes a huge number when
// converted. A column beyond the word would land in the next row, so callers keep it below
// _wordLength.
Wordle::WordleWordCellView* WordlePopup::CellAt(int attemptIndex, int index) const {
    const auto place = static_cast<std::size_t>(attemptIndex * _wordLength + index);
    return place < _cells.size() ? _cells[place].get() : nullptr;
}

// A letter that has no key on this keyboard is passed over.
void WordlePopup::UpdateKeyView(const WordleCharData& cell) {
    const auto key =
        std::ranges::find_if(_keys, [&](const auto& each) { return each && each->Symbol() == cell.Symbol; });
    if (key != _keys.end()) (*key)->SetState(cell.State, cell.Symbol);
}

// Draws one row from the attempt's letters, which are stored in reading order, and takes the chest
// down to it. Whichever is shorter, the word or the attempt, ends the loop.
void WordlePopup::UpdateAttemptView(const WordleAttemptData& attempt, const std::string& languageCode,
                                    bool turnsOver) {
    constexpr float secondsBetweenLetters = 0.2f;
    const bool isRightToLeft = WritesRightToLeft(languageCode);
    for (int i = 0; i < _wordLength && i < static_cast<int>(attempt.WordleChars.size()); ++i) {
        // In a right-to-left language the first letter belongs in the rightmost cell: with five
        // letters, letter 0 goes to column 4 and letter 4 to column 0.
        Wordle::WordleWordCellView* view =
            CellAt(attempt.AttemptIndex, isRightToLeft ? _wordLength - 1 - i : i);
        if (!view) continue;
        const WordleCharData& cell = attempt.WordleChars[static_cast<std::size_t>(i)];
        if (cell.IsEmpty()) {
            view->Reset();
        } else if (turnsOver) {
            view->SetState(cell.State, cell.Symbol, false);
            // The delays follow reading order, 0 to 0.8 seconds for five letters. The key changes
            // only in the callback, so the keyboard doesn't give away a letter ahead of its cell.
            // The letter is captured by value, as the attempt may have changed by then.
            view->TurnOver(secondsBetweenLetters * static_cast<float>(i),
                           [this, cell] { UpdateKeyView(cell); });
        } else {
            view->SetState(cell.State, cell.Symbol, true);
            UpdateKeyView(cell);
        }
    }
    MoveChest(attempt.AttemptIndex);
}

// Shows one of three states: a grey button for an unfinished row or no attempt at all, an active
// one for a full row with a known word, and the shaking other button for a full row without one.
void WordlePopup::UpdateValidationView(const WordleAttemptData* attempt) {
    const bool isComplete = attempt && attempt->IsWordComplete;
    const bool isWrong = isComplete && !attempt->IsWord;
    // Grey until the row is full. When its word doesn't exist, the other button empties the row.
    _validate->setInteractable(isComplete);
    _validate->node().setActive(!isWrong);
    _notWord->node().setActive(isWrong);
    if (isWrong) glide::punchPosition(_notWord->node(), {14, 0, 0}, 0.35f, 8);
}

// Moves the chest only if it is still above its target. From a start of 300 with rows 100 high,
// attempt 2 takes it to 100, and redrawing attempt 0 afterwards asks for 300 and changes nothing.
void WordlePopup::MoveChest(int attemptIndex) {
    const float place = _chestPlace - _rowHeight * static_cast<float>(attemptIndex);
    if (_chestPanel->anchoredPosition().y > place) glide::moveAnchoredY(*_chestPanel, place, 0.3f);
}

void WordlePopup::SetPlaying(bool isOn) {
    _submit->setActive(isOn);
    _backspace->node().setActive(isOn);
}

// The hammer --------------------------------------------------------------------------------------------------------

void WordlePopup::RevealSymbol(const WordleAttemptData& attempt, int cellIndex, const WordleCharData& cell) {
    Wordle::WordleWordCellView* view = CellAt(attempt.AttemptIndex, cellIndex);
    if (!view) return;
    view->SetState(cell.State, cell.Symbol, false);
    view->ShowHammerAnimation();
    UpdateKeyView(cell);
}

// Switches between playing and choosing a cell for the hammer. While choosing, the submit and
// backspace buttons and the chest are hidden, and only cells in the attempt's own row are marked
// selectable.
void WordlePopup::SetAttemptCellsSelectable(const WordleAttemptData& attempt, bool isSelectable) {
    SetPlaying(!isSelectable);
    _chestPanel->node().setActive(!isSelectable);
    _selectionBackground->setActive(isSelectable);
    for (const auto& cell : _cells) {
        if (!isSelectable) {
            cell->SetNormalView();
        } else {
            cell->SetSelectableView(cell->AttemptIndex() == attempt.AttemptIndex);
        }
    }
}

// Buying is offered only when none are held and this word still allows a use. This sets the use
// button from the stock alone, so SetHammerInteractable has to follow to add the state of the
// play.
void WordlePopup::UpdateHammer(std::int64_t held, int usesLeft, int maximum) {
    _hammersHeld->setText(std::to_string(held));
    _hammersLeft->setText(std::to_string(usesLeft) + "/" + std::to_string(maximum));
    _hammerBuy->node().setActive(held <= 0 && usesLeft > 0);
    _hammersHeld->node().parent()->setActive(held > 0);
    _hammerUse->setInteractable(held > 0);
}

void WordlePopup::SetHammerInteractable(bool isOn) {
    // Can only narrow what UpdateHammer decided: with no hammers held, passing true leaves the use
    // button off but turns the buy button on.
    _hammerUse->setInteractable(isOn && _hammerUse->interactable());
    _hammerBuy->setInteractable(isOn);
}

// Around the board --------------------------------------------------------------------------------------------------

void WordlePopup::UpdateCoins(std::int64_t coins) {
    _coins->setText(std::to_string(coins));
}

void WordlePopup::UpdatePrice(int coins) {
    _price->setText(std::to_string(coins));
}

void WordlePopup::SetTimerText(const std::string& text) {
    _timerView->setActive(!text.empty());
    SetLocalizedText(_timerText.get(), text);
}

void WordlePopup::SetDurationText(const std::string& text) {
    _durationView->setActive(!text.empty());
    SetLocalizedText(_durationText.get(), text);
}

// Replaces the board with the prize. Only the first item of the bundle is displayed, growing from
// 0.7 to full size with a slight overshoot.
void WordlePopup::ShowRewardView(const SkuBundle& reward) {
    SetDurationText("");
    _board->setActive(false);
    _rewardView->setActive(true);
    const SkuItem first = reward.FirstOrDefault();
    _rewardItem->SetFromSkuAssets(first.Sku, static_cast<int>(first.Amount));
    _rewardView->setLocalScale({0.7f, 0.7f, 1});
    glide::scale(*_rewardView, 1, 0.4f).ease(engine::Ease::OutBack);
}

void WordlePopup::ShowTryOnceMore(bool isOn) {
    _tryOnceMore->node().setActive(isOn);
}

void WordlePopup::SetOnceMorePanelActive(bool isOn) {
    _onceMorePanel->setActive(isOn);
}

// Both ways of paying are locked together, so a second one can't start while the first is still
// under way.
void WordlePopup::SetInteractableOnceMoreButtons(bool isOn) {
    _coinsOnceMore->setInteractable(isOn);
    _rvOnceMore->setInteractable(isOn);
}

void WordlePopup::SetVideoOffered(bool isOn) {
    _rvOnceMore->node().setActive(isOn);
}

void WordlePopup::SetCloseButtonActive(bool isOn) {
    // The close button belongs to the base popup and may be absent.
    if (_closeButton) _closeButton->node().setActive(isOn);
}

void WordlePopup::SetCalendarButtonVisibility(bool isOn) {
    _calendar->node().setActive(isOn);
}

}  // namespace Kestrova::Tillwick
