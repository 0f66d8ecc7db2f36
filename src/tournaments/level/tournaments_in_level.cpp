/*
 * Keeps the trophy counter of the running level and lets the trophies of each found word fly to
 * it. The controller hears of level starts and found words through messages and reads the numbers
 * from the level's tournaments plugin. A start sets the counter at once; a word sends off a
 * flight, and only its landing makes the counter run up to the new total.
 */
#include "tournaments/level/tournaments_in_level.h"

#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "level/word_game.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Plugin = WordPuzzleTournamentsPlugin;

ENGINE_DESCRIBE(TournamentsInLevelView) {
    FIELD(_counterContainer);
    FIELD(_flight);
    FIELD(_landing);
    FIELD(_countText);
    FIELD(_offlineView);
    FIELD(_animationDuration);
    FIELD(_normalTextColor);
}
ENGINE_DESCRIBE(TournamentsInLevelController) {
    OPTIONAL(_view);
}

void TournamentsInLevelView::SetCount(int count) {
    // A count still running would write its next step over this number.
    _counting.kill();
    _count = count;
    _countText->setText(std::to_string(count));
}

void TournamentsInLevelView::SetOffline(bool offline) {
    _offlineView->SetOffline(offline);
}

void TournamentsInLevelView::SetActive(bool active) {
    _counterContainer->setActive(active);
}

void TournamentsInLevelView::SetCountAnimated(int count, int added) {
    MoveByArcEffect& flight = FreeFlight();
    if (auto* number = flight.node().getInChildren<engine::Text>(true))
        number->setText("+" + std::to_string(added));
    flight.Play();
    flight.node().setActive(true);
    // The total travels with the flight, so the counter keeps its old number until the landing.
    // The view may be destroyed in the meantime, hence the Ref and the test.
    flight.OnCompleteAction() = [self = engine::Ref(this), count] {
        if (!self) return;
        self->_landing->Play();
        self->CountTo(count);
    };
}

MoveByArcEffect& TournamentsInLevelView::FreeFlight() {
    // An inactive node marks a flight as free. If all are under way, another copy of _flight is
    // made and kept, so the list grows only as far as flights overlap.
    for (const auto& flight : _flights) {
        if (!flight->node().isSelfActive()) return *flight;
    }
    engine::Node& copy = engine::instantiate(_flight->node(), _flight->node().parent());
    return *_flights.emplace_back(copy.get<MoveByArcEffect>());
}

void TournamentsInLevelView::CountTo(int count) {
    _counting.kill();
    _countText->setColor({0, 1, 0, 1});
    // Each step stores the shown number in _count, where the next count starts. If a landing for
    // 12 interrupts a count to 9 that shows 7, it goes on from 7 to 12 without a jump.
    _counting = glide::value<int>(
                    *this, [this] { return _count; },
                    [this](int shown) {
                        _count = shown;
                        _countText->setText(std::to_string(shown));
                    },
                    count, _animationDuration)
                    .ease(engine::Ease::Linear)
                    .onComplete([this] { glide::tint(*_countText, _normalTextColor, _animationDuration); });
}

namespace {

Plugin* RunningPlugin() {
    // Null when there is no level, when it has no game yet or when the game runs without this
    // plugin; the callers test for it.
    const auto* level = CurrentLevel();
    return level && level->Game() ? level->Game()->Plugins().Find<Plugin>() : nullptr;
}

}  // namespace

void TournamentsInLevelController::enabled() {
    auto& messenger = Messaging::Messenger::Default();
    whileEnabled().add(messenger.Register<LevelStartedMessage>([this](const auto&) { OnLevelStarted(); }));
    whileEnabled().add(messenger.Register<WordCompleteMessage>(
        [this](const WordCompleteMessage& message) { OnWordFound(message.Word); }));
}

void TournamentsInLevelController::OnLevelStarted() {
    Plugin* plugin = RunningPlugin();
    if (!View()) return;
    bool isShown = false;
    for (const Plugin::Kind kind : {Plugin::Kind::Regular, Plugin::Kind::Teams}) {
        const auto state = plugin ? plugin->TryGetInitialState(kind) : std::nullopt;
        if (!state) continue;
        View()->SetCount(state->Trophies);
        View()->SetOffline(state->IsPaused);
        isShown = true;
    }
    // Without a plugin, or with no state for either kind, the counter is hidden, so nothing
    // remains from an earlier level.
    View()->SetActive(isShown);
}

void TournamentsInLevelController::OnWordFound(const std::string& word) {
    Plugin* plugin = RunningPlugin();
    if (!View() || !plugin) return;
    // Both rewards are taken out even though one is shown, so that neither stays behind in the
    // plugin. The regular one goes first when both exist.
    const auto regular = plugin->TryPopReward(Plugin::Kind::Regular, word);
    const auto teams = plugin->TryPopReward(Plugin::Kind::Teams, word);
    if (const auto& reward = regular ? regular : teams)
        View()->SetCountAnimated(reward->TotalCount, reward->Trophies);
}

}  // namespace Kestrova::Tillwick::Presentation
