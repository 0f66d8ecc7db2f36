/*
 * Draws the smaller parts of the screen around a tournament: a countdown, a loading popup, a
 * tutorial and a scale that fits a child into its parent. They don't depend on each other. The
 * countdown shows nothing new before Init; after that, update redraws it whenever _nextTime has
 * come, and a change of language does so too. The loading popup is driven by SetVisible, and its
 * update moves dots and rotator only while _loading is set.
 */
#include "tournaments/api/tournament_views.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/localization_feature.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using engine::TimeSpan;

ENGINE_DESCRIBE(TeamsTournamentTimerController) {
    OPTIONAL(_timerPanel);
    FIELD(_timerText);
}
ENGINE_DESCRIBE(TournamentsLoadingPopup) {
    FIELD(_loadingText);
    FIELD(_canvas);
    FIELD(_rotator);
}
ENGINE_DESCRIBE(TournamentsLobbyTutorial) {
    FIELD(_tutorialButton);
    FIELD(_timerButtonText);
    FIELD(_userRank);
}
ENGINE_DESCRIBE(ScaleDependsCoefficient) {
    FIELD(_parent);
    FIELD(_child);
}

// The time that is left --------------------------------------------------------------------------------------------------

void TeamsTournamentTimerController::Init(std::shared_ptr<const Tournaments::TrophyTournament> tournament) {
    _tournament = std::move(tournament);
    UpdateTimer();
}

void TeamsTournamentTimerController::enabled() {
    if (auto* language = AM::Find<LocalizationFeature>())
        language->Changed.subscribe(whileEnabled(), [this] { UpdateTimer(); });
}

void TeamsTournamentTimerController::update() {
    if (_tournament && engine::Session::current().clock().time() >= _nextTime) UpdateTimer();
}

// The redraws become more frequent towards the end: with 26 hours left the next one comes after
// 3600 seconds, with 90 minutes left after 60, and below an hour after one. They go on when the
// time is up, so a changed end or status still shows.
void TeamsTournamentTimerController::UpdateTimer() {
    if (!_tournament) return;
    const TimeSpan left = _tournament->TimeLeft();
    const int interval = left >= TimeSpan::fromDays(1) ? 3600 : left >= TimeSpan::fromHours(1) ? 60 : 1;
    _nextTime = engine::Session::current().clock().time() + interval;
    SetTimerVisible(true);
    // In overtime a tournament is active with no time left; it then gets the text for the end,
    // too.
    if (_tournament->IsActive() && left > TimeSpan()) {
        SetTimerText(AppTools::GetLocalizedTimerString(left));
    } else if (dynamic_cast<const Tournaments::Tournament*>(_tournament.get())) {
        SetLocalizedTextId(_timerText.get(), "leaderboard_popup.tab.time_out", "Time Out");
    } else {
        SetLocalizedTextId(_timerText.get(), "teams_tournaments.lobby_finished", "Finished");
    }
}

void TeamsTournamentTimerController::SetTimerVisible(bool visible) {
    if (_timerPanel) _timerPanel->setActive(visible);
}

void TeamsTournamentTimerController::SetTimerText(const std::string& text) {
    SetLocalizedText(_timerText.get(), text);
}

// Loading ----------------------------------------------------------------------------------------------------------------

void TournamentsLoadingPopup::Reset() {
    _dotTimer = 0.5f;
    _dotCount = 0;
    _canvas->setAlpha(0);
}

// The former fade is killed first, or its completion could switch off a popup that has just been
// shown again. While it fades out, _loading stays set, so the dots keep moving until hide runs.
void TournamentsLoadingPopup::SetVisible(bool visible) {
    _fading.kill();
    if (visible) {
        Reset();
        node().setActive(true);
        _loading = true;
        _fading = glide::fade(*_canvas, 1, 0.2f);
        return;
    }
    const auto hide = [this] {
        Reset();
        _loading = false;
        node().setActive(false);
    };
    // An inactive popup has nothing to fade and is reset at once.
    if (!node().isActive()) return hide();
    _fading = glide::fade(*_canvas, 0, 0.2f).boundTo(*this).onComplete(hide);
}

void TournamentsLoadingPopup::update() {
    if (!_loading) return;
    const float elapsed = engine::Session::current().clock().deltaTime();
    _dotTimer -= elapsed;
    if (_dotTimer <= 0) {
        _dotTimer = 0.5f;
        // Goes from 0 to 4 dots; after 4 the remainder leads back to 0.
        _dotCount = (_dotCount + 1) % 5;
        SetLocalizedText(_loadingText.get(), Localized("loading.wait", "Loading") +
                                                 std::string(static_cast<std::size_t>(_dotCount), '.'));
    }
    _rotator->rotate({0, 0, -100 * elapsed});
}

// The first tournament ---------------------------------------------------------------------------------------------------

void TournamentsLobbyTutorial::created() {
    GenericPopup::created();
    _tutorialButton->onClick.subscribe(life(), [this] { TutorialButtonClick(); });
}

// The tutorial counts as watched once it is showing, whether or not the button is ever pressed.
// The time is written once here and doesn't run on.
void TournamentsLobbyTutorial::OnShowing(const TournamentsLobbyTutorialInData* data,
                                         engine::Completion<> completionAware) {
    if (auto* player = AM::Find<Player>()) player->SetTutorialWatched("tournaments_lobby_tutorial", true);
    if (data) {
        _userRank->setText(std::to_string(data->CurrentRank));
        if (data->Tournament)
            SetLocalizedText(_timerButtonText.get(),
                             AppTools::GetLocalizedTimerString(data->Tournament->TimeLeft()));
    }
    GenericPopup::OnShowing(data, std::move(completionAware));
}

void TournamentsLobbyTutorial::TutorialButtonClick() {
    // Copied before Hide, which may let go of the data, and called only after the popup was told
    // to close.
    const auto closed = Data() ? Data()->TutorialClosed : nullptr;
    Hide(true);
    if (closed) closed();
}

// Room -------------------------------------------------------------------------------------------------------------------

float ScaleDependsCoefficient::GetCoefficient() const {
    // Avoids a division by zero. Otherwise the child is only ever shrunk: a parent of 300 and a
    // child of 400 give 0.75, while 500 and 400 give 1.
    if (_child->height() <= 0) return 1;
    return std::min(1.0f, _parent->height() / _child->height());
}

void ScaleDependsCoefficient::rectangleChanged() {
    _child->node().setLocalScale(engine::Vec3{1, 1, 1} * GetCoefficient());
}

}  // namespace Kestrova::Tillwick::Presentation
