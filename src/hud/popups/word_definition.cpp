/*
 * Lets the player leaf through word meanings and decides when the button for them is there. The
 * button controller looks for revealed words when words are completed and at regular intervals,
 * and on a click it collects their definitions and opens the popup. In the popup, buttons and
 * swipes both end in Turn, which moves the dot at once and changes the text after a short delay
 * through Show. Show is the place where the current index changes, so the index lags behind the
 * dot during a turn.
 */
#include "hud/popups/word_definition.h"

#include <algorithm>
#include <cmath>

#include "core/api/messenger.h"
#include "engine/base/clock.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(HorizontalSwipeDetector) {}

void HorizontalSwipeDetector::dragEnded(const engine::PointerEvent& event) {
    // From (100, 50) to (130, 40) the way is (30, -10): 30 is more than 10 and positive, so it is
    // a swipe to the right. A tie, or no movement, raises nothing.
    const engine::Vec2 way = event.position - _pressed;
    if (std::abs(way.x) <= std::abs(way.y)) return;
    (way.x > 0 ? SwipedRight : SwipedLeft).raise();
}

// The popup ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WordDefinitionPopup) {
    FIELD(_headerText);
    FIELD(_definitionText);
    FIELD(_nextButton);
    FIELD(_prevButton);
    FIELD(_swipeDetector);
    FIELD(_scrollDot);
    FIELD(_dot_0);
    FIELD(_dot_1);
    FIELD(_dot_2);
    OPTIONAL(_mainAnimator);
}

void WordDefinitionPopup::created() {
    GenericPopup::created();
    _nextButton->onClick.subscribe(life(), [this] { Turn(1); });
    _prevButton->onClick.subscribe(life(), [this] { Turn(-1); });
    // A finger going left pulls the next page in, so the directions are opposite to the signs.
    _swipeDetector->SwipedLeft.subscribe(life(), [this] { Turn(1); });
    _swipeDetector->SwipedRight.subscribe(life(), [this] { Turn(-1); });
}

void WordDefinitionPopup::OnShowing(const WordDefinitionPopupInData* data,
                                    engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    SetDefinitions(data ? data->Definitions : decltype(_definitions)());
}

void WordDefinitionPopup::SetDefinitions(std::vector<std::pair<std::string, std::string>> definitions) {
    // A page change still waiting belongs to the old list and would move the new one away from its
    // first page.
    _turning.kill();
    _definitions = std::move(definitions);
    SetupDots();
    // Hidden first, so an empty list leaves no arrows; otherwise Show(0) brings back those that
    // are needed.
    for (const auto& button : {_nextButton, _prevButton}) {
        if (button) button->node().setActive(false);
    }
    if (_definitions.empty()) return;
    WordDefinitions shown;
    for (const auto& [word, meaning] : _definitions) shown.push_back({word, meaning});
    // Sent once for each list that is not empty, also when a new one replaces the old while the
    // popup is open.
    Messaging::Messenger::Send(WordDefinitionShowedMessage(std::move(shown)));
    Show(0);
}

void WordDefinitionPopup::Show(int index) {
    const int count = static_cast<int>(_definitions.size());
    if (index < 0 || index >= count) return;
    const auto& [word, meaning] = _definitions[static_cast<std::size_t>(index)];
    _headerText->setText(word);
    _definitionText->setText(meaning);
    // At the ends one arrow goes: with three pages, index 0 has only the next one and index 2 only
    // the previous one. A single page has neither.
    _prevButton->node().setActive(index > 0);
    _nextButton->node().setActive(index < count - 1);
    _currentIndex = index;
}

void WordDefinitionPopup::Turn(int by) {
    const int next = _currentIndex + by;
    // Turns during a running turn are dropped, not queued, since _currentIndex is still the old
    // page until the delayed Show. With an empty list no index passes this check.
    if (next < 0 || next >= static_cast<int>(_definitions.size()) || _turning.isActive()) return;
    // More than three pages: the middle dot stands for all between the first steps and the last ones.
    _dot = std::clamp(_dot + by, 0, 2);
    PlaceDot();
    if (_mainAnimator) _mainAnimator->play(by > 0 ? "next" : "prev");
    constexpr float seconds = 0.2f;
    // The text changes 0.2 seconds after the animation has started, not at its beginning.
    _turning = glide::call(*this, seconds, [this, next] { Show(next); });
}

void WordDefinitionPopup::SetupDots() {
    _dot = 0;
    const std::size_t pages = _definitions.size();
    // The number is the count of pages from which a node is visible. One page shows no dots at
    // all, two pages show _dot_0, _dot_1 and the marker, and three add _dot_2.
    const std::pair<engine::Ref<engine::Node>, std::size_t> dots[] = {
        {_dot_0, 2}, {_dot_1, 2}, {_dot_2, 3}, {_scrollDot, 2}};
    for (const auto& [dot, from] : dots) {
        if (dot) dot->setActive(pages >= from);
    }
    PlaceDot();
}

void WordDefinitionPopup::PlaceDot() {
    const auto& dot = _dot == 0 ? _dot_0 : _dot == 1 ? _dot_1 : _dot_2;
    if (!dot) return;
    constexpr float seconds = 0.33f;
    // Takes over the local x of the dot, so the marker and the dots have to share one coordinate
    // space.
    glide::moveLocalX(*_scrollDot, dot->localPosition().x, seconds);
}

// The button --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WordDefinitionButtonController) {
    FIELD(_button);
}

namespace {

// Null without a manager, during a daily chase, or when the manager has no game, so callers must
// check the result.
TillwickShared::Game::WordGame* PlainLevel() {
    const auto* manager = AM::Find<IGameManager>();
    return manager && !manager->IsDailyChaseActive() ? manager->WordGame() : nullptr;
}

}  // namespace

void WordDefinitionButtonController::created() {
    Messaging::Messenger::Default().Register<WordsCompletedInRowMessage>(*this);
    _button->onClick.subscribe(life(), [this] { Open(); });
}

void WordDefinitionButtonController::Receive(const WordsCompletedInRowMessage&) {
    UpdateVisibility();
}

void WordDefinitionButtonController::update() {
    // Starts at 0, so the first update already checks. Each check sets the timer back to 1, also
    // one caused by a message, which puts off the next regular one.
    _updateTimer -= engine::Session::current().clock().deltaTime();
    if (_updateTimer <= 0) UpdateVisibility();
}

void WordDefinitionButtonController::UpdateVisibility() {
    _updateTimer = 1;
    const auto* level = PlainLevel();
    // This must come before the search below: it proves that the level exists, and the search is
    // skipped when it is false.
    const bool isPlayed = level && level->IsLevelInProgress() && level->HasWordDefinitions();
    // Also one that was found before the player left the level and came back.
    const bool hasFoundWord =
        isPlayed && std::ranges::any_of(level->Game()->Words().All(),
                                        [](const auto& word) { return word->IsRevealed(); });
    _button->node().setActive(hasFoundWord && AM::Get<Player>().Core().Language() == "en");
}

void WordDefinitionButtonController::Open() {
    const auto* level = PlainLevel();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // Checked again, because the level can have changed since the button was last updated.
    if (!popups || !level || !level->Game() || !level->HasWordDefinitions()) return;
    WordDefinitionPopupInData inData;
    for (const auto& word : level->Game()->Words().All()) {
        // Revealed words without a definition are left out, so the list can be shorter than the
        // found words, or empty; the popup accepts an empty one.
        const auto* definition = word->IsRevealed() ? level->TryGetWordDefinition(word->WordStr()) : nullptr;
        if (definition) inData.Definitions.emplace_back(definition->w, definition->def);
    }
    popups->Show(Marrowtap::PopupID::word_definition, std::move(inData),
                 {"word_definition", false, "WordDefinitionButton", ""});
}

}  // namespace Kestrova::Tillwick::Presentation
