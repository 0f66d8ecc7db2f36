/*
 * Plays a single puzzle: it keeps the rows of letters, scores them against the word in the right
 * language, takes hammers and coins for help, and turns the play into a saved record and back.
 * InitCurrentLevel starts the play, GetAttemptData hands out the row to fill, UpdateAttempt sets
 * its flags, and CheckWordleAttempt and SetAttemptValid score and close it. The last validated
 * index separates closed rows from the open one, during play as well as after loading. Changes
 * made by the player are saved through the owning feature, which also decides when a play is
 * finished.
 */
#include "wordguess/api/wordle_item.h"

#include <algorithm>

#include "core/api/utilities.h"
#include "engine/base/culture.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "player/api/player2.h"
#include "wordguess/puzzle/wordle_feature.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

ENGINE_DESCRIBE(WordleDto) {
    FIELD(idur);
    FIELD(idel);
    FIELD(set);
    FIELD(a);
    FIELD(mh);
    FIELD(tomp);
    FIELD(r);
}
ENGINE_DESCRIBE(WordleItemState) {
    FIELD(id);
    FIELD(lc);
    FIELD(lwatt);
    FIELD(wst);
    FIELD(lva);
    FIELD(lit);
    FIELD(lkr);
    FIELD(lhu);
    FIELD(nom);
    FIELD(s);
    FIELD(c);
}

namespace {

constexpr const char* defaultLanguage = "en";

std::u16string InOneCase(const std::u16string& word) {
    return engine::toUtf16(engine::toUpperInvariant(engine::toUtf8(word)));
}

}  // namespace

bool WritesRightToLeft(const std::string& languageCode) {
    try {
        return engine::Culture::get(languageCode).isRightToLeft();
    } catch (const engine::Error&) {
        // A language code the culture data doesn't know is treated as written from left to right.
        return false;
    }
}

bool WordleAttemptData::CheckWordleAttemptComplete() const {
    // A row without cells counts as complete too, since none_of is true for no elements.
    return std::ranges::none_of(WordleChars, &WordleCharData::IsEmpty);
}

bool WordleAttemptData::TryAddKey(char16_t symbol) {
    // The first gap is filled, wherever it is: if the hammer has revealed cell 0 and the rest is
    // empty, the next letter goes to cell 1. A full row takes nothing and returns false.
    const auto cell = std::ranges::find_if(WordleChars, &WordleCharData::IsEmpty);
    if (cell == WordleChars.end()) return false;
    *cell = {symbol, WordleCharState::OnProcessState, false};
    return true;
}

bool WordleAttemptData::TryRemoveKey() {
    // The search runs from the end and passes over revealed letters, which are locked. With typed
    // letters in cells 0 and 1 and a revealed one in 2, cell 1 is emptied.
    const auto cell = std::find_if(WordleChars.rbegin(), WordleChars.rend(), [](const WordleCharData& each) {
        return !each.IsEmpty() && !each.IsLocked;
    });
    if (cell == WordleChars.rend()) return false;
    *cell = {};
    return true;
}

std::u16string WordleAttemptData::GetWord() const {
    std::u16string word;
    // Empty cells add their symbol as well, so the position in the text equals the cell index.
    // RestoreState relies on this.
    for (const WordleCharData& cell : WordleChars) word += cell.Symbol;
    return word;
}

WordleItem::WordleItem(const WordleDto& config, Player2& player, WordleFeature& feature)
    : FeatureCampaign(feature, config),
      InterstitialDuration(TimeSpan::fromSeconds(static_cast<double>(config.idur))),
      InterstitialDelay(TimeSpan::fromSeconds(static_cast<double>(config.idel))),
      Attempts(config.a),
      MaxHammers(config.mh),
      TryOnceMorePrice(config.tomp),
      Reward(config.r),
      _player(player),
      _feature(feature) {
    // The list alternates language and word: "en", "APPLE", "de", "APFEL" gives two entries. A
    // language left without a word at the end is ignored, and a repeated language takes the later
    // word.
    for (std::size_t i = 0; i + 1 < config.set.size(); i += 2)
        _words[config.set[i]] = engine::toUtf16(config.set[i + 1]);
}

void WordleItem::Save() {
    _feature.SaveWordleItemChanges(*this);
}

bool WordleItem::IsStarted() const {
    return StartTime() < engine::utcNow();
}

bool WordleItem::IsEnded() const {
    return EndTime() < engine::utcNow();
}

TimeSpan WordleItem::TimeBeforeStart() const {
    // After the start this is zero and not negative.
    return std::max(StartTime() - engine::utcNow(), TimeSpan());
}

bool WordleItem::CanUseHammer() const {
    // The lower of the two limits holds: a word of 5 letters with 3 hammers allows 3 in the whole
    // play, across its rows.
    return _usedHammersCount < static_cast<int>(Word().size()) && _usedHammersCount < MaxHammers;
}

// Language ----------------------------------------------------------------------------------------------------------

std::string WordleItem::GetLangCode() const {
    // A language fixed by the first letter holds for the rest of the play even if the player
    // switches to another. Once the puzzle is guessed, the player's own language is used again.
    if (!_languageCode.empty() && !IsGuessed()) return _languageCode;
    const std::string& language = _player.Language();
    return engine::equalsIgnoreCase(language, "zh-Latn-pinyin") ? "zh" : language;
}

std::string WordleItem::LanguageCode() const {
    const std::string language = GetLangCode();
    // Without a word in that language the puzzle is played in the default one.
    return _words.contains(language) ? language : defaultLanguage;
}

bool WordleItem::IsRightToLeft() const {
    return WritesRightToLeft(LanguageCode());
}

std::u16string WordleItem::Word() const {
    const auto word = _words.find(LanguageCode());
    // Empty if even the default language has no word.
    return word == _words.end() ? std::u16string() : word->second;
}

// Rows --------------------------------------------------------------------------------------------------------------

void WordleItem::InitCurrentLevel() {
    // A play that is under way is left as it is, so opening the puzzle again neither moves its
    // start nor counts another try.
    if (_playStartTime != DateTime::min()) return;
    _playStartTime = _lastInterShowTime = engine::utcNow();
    _extraAttemptUsed = false;
    for (const WordleAttemptPtr& attempt : _currentAttempts) {
        // Rows that are there already are scored anew before the play goes on.
        CheckWordleAttempt(*attempt);
        UpdateAttempt(*attempt);
    }
    // One more for each start, not for each opening. ClearState resets the start time, so a replay
    // after it is counted.
    ++_completeTriesCount;
    Save();
}

WordleAttemptPtr WordleItem::GetAttemptData() {
    // A row stays open until it is both full and validated; a full row that hasn't been accepted
    // is handed out again.
    const bool isOpen =
        !_currentAttempts.empty() &&
        !(_currentAttempts.back()->CheckWordleAttemptComplete() && _currentAttempts.back()->IsValidated);
    if (isOpen) {
        SetRevealedChars(*_currentAttempts.back());
    } else {
        // The new index is the number of rows so far: after rows 0 to 2 comes 3.
        _currentAttempts.push_back(
            std::make_shared<WordleAttemptData>(static_cast<int>(_currentAttempts.size()), Word().size()));
        // Revealed letters belong to one row and aren't carried into the next, whereas the number
        // of used hammers goes on.
        _lastKeysRevealed.clear();
    }
    Save();
    return _currentAttempts.back();
}

WordleAttemptPtr WordleItem::ResetCurrentAttempt() {
    if (_currentAttempts.empty()) return GetAttemptData();
    WordleAttemptPtr& last = _currentAttempts.back();
    // The row is replaced by a new object with the same index, so a pointer fetched before no
    // longer belongs to the play.
    last = std::make_shared<WordleAttemptData>(last->AttemptIndex, Word().size());
    // Letters that cost a hammer survive the reset.
    SetRevealedChars(*last);
    Save();
    return _currentAttempts.back();
}

void WordleItem::SetRevealedChars(WordleAttemptData& attempt) const {
    const std::u16string word = Word();
    for (const int revealed : _lastKeysRevealed) {
        const auto index = static_cast<std::size_t>(revealed);
        // The word may be shorter than the saved index expects, for example in another language,
        // so both lengths are checked. A negative index becomes huge in the cast and fails as
        // well.
        if (index < attempt.WordleChars.size() && index < word.size())
            attempt.WordleChars[index] = {word[index], WordleCharState::ExistInThisPlace, true};
    }
}

void WordleItem::CheckWordleAttempt(WordleAttemptData& attempt) const {
    const std::u16string word = Word(), wordInOneCase = InOneCase(word);
    std::vector<WordleCharData>& cells = attempt.WordleChars;
    // The loops below use one index for the row and for the upper-case word, so a row longer than
    // the word, or a word whose length changes with the case, is left unscored.
    if (word.size() < cells.size() || wordInOneCase.size() != word.size()) return;
    // Marks of an earlier scoring are wiped first, as the loops below only raise cells from this
    // state.
    for (WordleCharData& cell : cells) cell.State = WordleCharState::NonExist;

    std::u16string scored;
    for (const WordleCharData& first : cells) {
        const char16_t letter = first.Symbol;
        // Each symbol is handled once for the whole row; a second round would start again with the
        // full count.
        if (scored.find(letter) != std::u16string::npos) continue;
        scored += letter;
        const char16_t inOneCase = InOneCase(std::u16string(1, letter)).front();
        // This is how many marks the letter may get. For the word CRANE and the row EERIE there is
        // one E: the last cell takes it as an exact hit, and the first two stay NonExist.
        auto left = std::ranges::count(wordInOneCase, inOneCase);
        // Exact hits come first, so a misplaced letter further left can't use up the count that
        // they need.
        for (std::size_t i = 0; i < cells.size(); ++i) {
            if (wordInOneCase[i] != inOneCase || cells[i].Symbol != letter) continue;
            cells[i].State = WordleCharState::ExistInThisPlace;
            --left;
        }
        for (WordleCharData& cell : cells) {
            // Letters beyond the number in the word keep NonExist; the remaining ones are marked
            // from the left.
            if (left <= 0) break;
            if (cell.Symbol != letter || cell.State == WordleCharState::ExistInThisPlace) continue;
            cell.State = WordleCharState::ExistNotInThisPlace;
            --left;
        }
    }
}

bool WordleItem::CheckWordCorrect(const WordleAttemptData& attempt) {
    const std::u16string word = Word();
    // A row of another length can't be right, and it doesn't fix the language either.
    if (word.size() != attempt.WordleChars.size()) return false;
    for (std::size_t i = 0; i < word.size(); ++i) {
        const WordleCharData& cell = attempt.WordleChars[i];
        // From the first letter on, the play stays in its language.
        if (!cell.IsEmpty() && _languageCode.empty()) _languageCode = LanguageCode();
        if (cell.Symbol != word[i]) return false;
    }
    return true;
}

void WordleItem::UpdateAttempt(WordleAttemptData& attempt) {
    // The order matters: the word check reads IsWordComplete from the row. The last step may fix
    // the language, but to the one Word() has just used, so both checks refer to the same word.
    attempt.IsWordComplete = attempt.CheckWordleAttemptComplete();
    attempt.IsWord = _feature.CheckWordleAttemptIsValidWord(attempt, Word());
    attempt.IsWordCorrect = CheckWordCorrect(attempt);
}

bool WordleItem::TryRevealChar(WordleAttemptData& attempt, int cellIndex) {
    const std::u16string word = Word();
    const int cells = static_cast<int>(attempt.WordleChars.size());
    const int revealed = static_cast<int>(_lastKeysRevealed.size());
    // The cell is counted from the left of the screen, the letters from the start of the word.
    // Written from right to left, cell 0 of 5 is letter 4.
    const int index = IsRightToLeft() ? cells - 1 - cellIndex : cellIndex;
    if (attempt.CheckWordleAttemptComplete() || revealed >= MaxHammers ||
        revealed >= static_cast<int>(word.size()) || index < 0 ||
        index >= std::min(cells, static_cast<int>(word.size())))
        return false;
    WordleCharData& cell = attempt.WordleChars[static_cast<std::size_t>(index)];
    // The hammer is taken last, after all other conditions, so a refused reveal costs nothing.
    if (cell.IsLocked || !_player.Inventory().Consume({SkuId::Hammer, 1}, {"Wordle", "Wordle"})) return false;
    cell = {word[static_cast<std::size_t>(index)], WordleCharState::ExistInThisPlace, true};
    // The position in the word is stored, not the cell on the screen, so SetRevealedChars needn't
    // know the direction of writing.
    _lastKeysRevealed.push_back(index);
    ++_usedHammersCount;
    Save();
    return true;
}

bool WordleItem::PurchaseTryOnceMore(const Tracking::FunnelPtr& funnel) {
    const SkuItem price{SkuId::Coins, TryOnceMorePrice};
    // The right to another try is checked before the coins are taken, and without enough coins the
    // play stays lost.
    if (!CanUseOnceMore() || !_player.Inventory().Consume(price, {"WordleTryOnceMore", "wordle", funnel}))
        return false;
    TryOnceMore();
    return true;
}

void WordleItem::TryOnceMore() {
    _extraAttemptUsed = true;
    // Back in this state, the puzzle can be current again for the feature.
    _playState = WordlePlayState::InitialState;
    if (!_currentAttempts.empty()) {
        // The oldest row makes room for a new one: with 6 rows and a last validated index of 5,
        // there are 5 rows and the index is 4. Row numbers and index must move together, or closed
        // and open rows would be mixed up after loading.
        _currentAttempts.erase(_currentAttempts.begin());
        --_lastValidatedAttempt;
        for (std::size_t i = 0; i < _currentAttempts.size(); ++i)
            _currentAttempts[i]->AttemptIndex = static_cast<int>(i);
        // Listeners get the rows from a copy, because one of them may change the list during the
        // loop.
        const std::vector<WordleAttemptPtr> moved = _currentAttempts;
        for (const WordleAttemptPtr& attempt : moved) AttemptChanged.raise(attempt);
    }
    Save();
}

void WordleItem::SetAttemptValid(WordleAttemptData& attempt) {
    attempt.IsValidated = true;
    // RestoreState takes all rows up to this index as submitted.
    _lastValidatedAttempt = attempt.AttemptIndex;
    Save();
}

void WordleItem::SetInterstitialShown() {
    _lastInterShowTime = engine::utcNow();
    Save();
}

// Nothing is saved here: CompleteWordleLevel does so itself afterwards, and the feature also calls
// this while loading.
void WordleItem::SetWordleFinished(bool isWin) {
    _playState = isWin ? WordlePlayState::GuessedState : WordlePlayState::LostState;
}

int WordleItem::GetLastAttemptStates(WordleCharState state) const {
    if (_currentAttempts.empty()) return 0;
    return static_cast<int>(
        std::ranges::count(_currentAttempts.back()->WordleChars, state, &WordleCharData::State));
}

// Saving ------------------------------------------------------------------------------------------------------------

void WordleItem::ClearState() {
    _currentAttempts.clear();
    // -1 means that no row has been submitted; 0 would already be the first one.
    _lastValidatedAttempt = -1;
    _lastKeysRevealed.clear();
    _usedHammersCount = 0;
    _extraAttemptUsed = false;
    _playState = WordlePlayState::InitialState;
    _playStartTime = DateTime::min();
    _languageCode.clear();
}

std::optional<WordleItemState> WordleItem::GetState() const {
    // An ended puzzle is still worth saving while it is being replayed, that is, started and
    // without a result.
    const bool isPlaying = _playStartTime != DateTime::min() && _playState == WordlePlayState::InitialState;
    if (!IsActive() && !isPlaying) return {};
    WordleItemState state;
    state.id = Id();
    state.lc = _languageCode;
    // Just the letters are saved. Colours and flags are worked out again by RestoreState.
    for (const WordleAttemptPtr& attempt : _currentAttempts)
        state.lwatt.push_back(engine::toUtf8(attempt->GetWord()));
    state.wst = DateTimeUtility::ToUnixTimestamp(_playStartTime);
    state.lva = _lastValidatedAttempt;
    state.lit = DateTimeUtility::ToUnixTimestamp(_lastInterShowTime);
    state.lkr = _lastKeysRevealed;
    state.lhu = _usedHammersCount;
    state.nom = _extraAttemptUsed;
    // The number is read back by RestoreState, so the order of the enum's values is part of the
    // saved form.
    state.s = static_cast<int>(_playState);
    state.c = _wordleCost;
    return state;
}

void WordleItem::RestoreState(const WordleItemState& state) {
    _playStartTime = DateTimeUtility::FromUnixTimestamp(state.wst, DateTime::min());
    _lastInterShowTime = DateTimeUtility::FromUnixTimestamp(state.lit, DateTime::min());
    _lastValidatedAttempt = state.lva;
    _lastKeysRevealed = state.lkr;
    _usedHammersCount = state.lhu;
    _extraAttemptUsed = state.nom;
    // Numbers other than 1 and 2 are read as a play without a result.
    _playState = state.s == 1   ? WordlePlayState::GuessedState
                 : state.s == 2 ? WordlePlayState::LostState
                                : WordlePlayState::InitialState;
    _wordleCost = state.c;
    // The language must be in place before the rows are scored below, since Word() depends on it.
    _languageCode = state.lc;

    _currentAttempts.clear();
    for (const std::string& text : state.lwatt) {
        const std::u16string letters = engine::toUtf16(text);
        // The length comes from the saved text and not from the present word, so each letter finds
        // its cell.
        auto attempt =
            std::make_shared<WordleAttemptData>(static_cast<int>(_currentAttempts.size()), letters.size());
        for (std::size_t i = 0; i < letters.size(); ++i) attempt->WordleChars[i].Symbol = letters[i];
        _currentAttempts.push_back(std::move(attempt));
    }
    // A second loop is needed because back() is the last row only when all rows have been added.
    for (const WordleAttemptPtr& attempt : _currentAttempts) {
        // With -1 no row counts as submitted; with 2 these are rows 0 to 2.
        const bool isSubmitted = attempt->AttemptIndex <= _lastValidatedAttempt;
        // What the hammer has revealed belongs to the last row.
        if (attempt == _currentAttempts.back() && !isSubmitted) SetRevealedChars(*attempt);
        if (isSubmitted) {
            CheckWordleAttempt(*attempt);
            attempt->IsValidated = true;
        } else {
            for (WordleCharData& cell : attempt->WordleChars) {
                // Revealed letters keep their mark as right, and empty cells stay untouched.
                if (!cell.IsLocked && !cell.IsEmpty()) cell.State = WordleCharState::OnProcessState;
            }
        }
        // The flags come last because revealed letters can complete the row.
        UpdateAttempt(*attempt);
    }
}

}  // namespace Kestrova::Tillwick
