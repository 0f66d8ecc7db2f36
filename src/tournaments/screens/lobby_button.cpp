/*
 * Shows a tournament's rank on the lobby button and animates it from an old place to a new one. An
 * award runs as a chain: the old rank is written, the won score flies in, the rank bounces on
 * landing, the flown item shrinks away, and then the count begins. A flag in the rank marks a
 * running count, and plain rank updates are dropped while it is set, so they can't overwrite the
 * number. The controller redraws the button when a tournament starts and begins the pause after a
 * collected reward.
 */
#include "tournaments/screens/lobby_button.h"

#include <algorithm>
#include <cmath>

#include "core/api/messenger.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "features/api/game_manager.h"
#include "player/api/player.h"
#include "story/api/tutorials.h"
#include "tournaments/api/tournament_views.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Marrowtap::PopupID;

// The rank ----------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TournamentLobbyButtonRank) {
    FIELD(_animationDuration);
    FIELD(_minArrowAnimationTime);
    FIELD(_maxAnimationDuration);
    FIELD(_arrowAnimationDuration);
    FIELD(_punchMagnitude);
    FIELD(_punchDuration);
    FIELD(_canvas);
    FIELD(_rankText);
    FIELD(_arrows);
}

void TournamentLobbyButtonRank::UpdateRankInstantly(int rank) {
    _rankText->setText(std::to_string(rank));
}

// Equal ranks leave at once, so EndedRank is not raised for them. A larger number is a worse
// place: 5 to 8 counts in red, 8 to 5 in green.
void TournamentLobbyButtonRank::UpdateRankAnimated(int currentRank, int newRank) {
    if (currentRank == newRank) return;
    const bool isWorse = newRank > currentRank;
    const engine::Color color = isWorse ? engine::Color{1, 0, 0, 1} : engine::Color{0, 1, 0, 1};
    _arrowTimers.clear();
    for (const auto& arrow : _arrows) {
        // The list grows with each push, so at 0.2 seconds the timers start at 0, -0.2, -0.4 and
        // so on, and the arrows light up one after another. An empty slot gets a timer too, which
        // keeps both lists in step for update().
        _arrowTimers.push_back(-static_cast<float>(_arrowTimers.size()) * _arrowAnimationDuration);
        if (arrow) arrow->setColor({color.r, color.g, color.b, 0});
    }
    // Turning the group upside down lets one set of arrows serve both directions.
    _canvas->node().setLocalScale({1, isWorse ? 1.0f : -1.0f, 1});
    glide::fade(*_canvas, 1, 0.33f);
    _rankIsChanging = true;
    _rankText->setColor(color);
    // At 0.4 seconds for each rank, one rank would take 0.4 and is raised to 1.2, five take 2, and
    // twenty would take 8 and are cut to 5.
    const float seconds = std::clamp(_animationDuration * static_cast<float>(std::abs(newRank - currentRank)),
                                     _minArrowAnimationTime, _maxAnimationDuration);
    glide::value<int>(
        *this, [currentRank] { return currentRank; }, [this](int rank) { UpdateRankInstantly(rank); },
        newRank, seconds)
        .ease(engine::Ease::Linear)
        .onComplete([this] {
            glide::tint(*_rankText, {1, 1, 1, 1}, 0.66f);
            glide::fade(*_canvas, 0, 0.66f);
            // Also while the button lies folded away.
            glide::call(*this, 0.66f, [this] {
                // The arrows go on pulsing while they fade. The flag falls before the event, so
                // listeners already find RankIsChanging() false.
                _rankIsChanging = false;
                EndedRank.raise();
            });
        });
}

void TournamentLobbyButtonRank::update() {
    if (!_rankIsChanging) return;
    const float elapsed = engine::Session::current().clock().deltaTime(), rise = _arrowAnimationDuration;
    for (std::size_t i = 0; i < _arrowTimers.size(); ++i) {
        float& timer = _arrowTimers[i];
        timer += elapsed;
        // One round lasts three times the rise. At 0.2 seconds an arrow is dark from -0.2 to 0,
        // full at 0.2 and dark again at 0.4; at 0.3 its alpha is 2 - 1.5 = 0.5.
        if (timer >= 2 * rise) timer = -rise;
        const float alpha = timer < 0 ? 0 : timer < rise ? timer / rise : 2 - timer / rise;
        if (_arrows[i]) _arrows[i]->setAlpha(alpha);
    }
}

void TournamentLobbyButtonRank::BounceEffect() {
    glide::punchScale(node(), {1.2f * _punchMagnitude, _punchMagnitude, _punchMagnitude}, _punchDuration, 10,
                      1);
}

// The button --------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TournamentLobbyButtonView) {
    FIELD(_mainIcon);
    FIELD(_rank);
    FIELD(_flyFX);
    FIELD(_flyItem);
    FIELD(_flyText);
}

void TournamentLobbyButtonView::SetRankText(int rank) {
    // A refused rank is not kept, so a later call has to bring it again.
    if (!_rank->RankIsChanging()) _rank->UpdateRankInstantly(rank);
}

void TournamentLobbyButtonView::UpdateRankAnimated(int oldRank, int newRank, int addedScore) {
    _rank->UpdateRankInstantly(oldRank);
    _flyText->setText("+" + std::to_string(addedScore));
    _flyItem->setActive(true);
    _flyFX->Play();
    // The reference is tested in each callback, because the button may be gone before the flight
    // or the shrinking ends.
    const auto land = [self = engine::Ref(this), oldRank, newRank] {
        if (!self) return;
        self->_rank->BounceEffect();
        glide::scale(*self->_flyItem, 0, 0.2f).onComplete([self, oldRank, newRank] {
            if (!self) return;
            self->_flyItem->setActive(false);
            // The tween left the scale at 0; without this the next flight would show nothing.
            self->_flyItem->setLocalScale({1, 1, 1});
            self->_rank->UpdateRankAnimated(oldRank, newRank);
        });
    };
    _flyFX->OnCompleteAction().Add(land, "land");
}

void TournamentLobbyButtonView::SetMainIcon(const std::string& url) {
    if (!url.empty()) _mainIcon->SetImageUrl(url);
}

ENGINE_DESCRIBE(TournamentsInVistasController) {}

void TournamentsInVistasController::OnViewLoaded() {
    AM::Register<TournamentsInVistasController>(*this);
    // The base binds the press of the button, so a tap would do nothing without this call.
    TrophyButtonController::OnViewLoaded();
    auto& messenger = Messaging::Messenger::Default();
    life().add(
        messenger.Register<Tournaments::TournamentStartedMessage>([this](const auto&) { UpdateView(); }));
    life().add(messenger.Register<Tournaments::TournamentRewardCollectedMessage>(
        [this](const auto&) { HoldCompletedTournament(); }));
}

ActionPtr TournamentsInVistasController::CreateStandings(const TournamentPtr& tournament,
                                                         const Tracking::FunnelPtr& funnel) {
    return TournamentsPopupAction::Standings(tournament, nullptr, funnel);
}

}  // namespace Kestrova::Tillwick::Presentation
