/*
 * Shows for a moment after the start of a level what share of players has solved it.
 * LevelStartedMessage starts ShowWinRate, which awaits the rate and then chains two delayed calls,
 * one that shows the view and one that hides it. A completed board, an active popup or disabling
 * the controller hides it sooner.
 */
#include "tournaments/leaderboards/win_rate_view.h"

#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "puzzle/api/level_messages.h"
#include "ui/api/localized_text.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(SolvedOddsPopup) {
    FIELD(_mainRect);
    FIELD(_solvedText);
}
ENGINE_DESCRIBE(LevelWinRateController) {
    OPTIONAL(_view);
}

void SolvedOddsPopup::Show(float percent) {
    // The number is turned into text first, so that the localized sentence needs no more than a
    // plain {0}.
    SetLocalizedText(_solvedText.get(), engine::formatShown(Localized("wordgame.odds_completed.description",
                                                                      "Solved by {0}% of players"),
                                                            {engine::formatShown("{0:0.##}", {percent})}));
    // A shrinking begun by Hide may still run; it would work against the growing and could switch
    // the panel off at its end.
    glide::killAll(*_mainRect);
    _mainRect->setLocalScale({0, 0, 1});
    _mainRect->setActive(true);
    glide::scale(*_mainRect, 1, 0.4f).ease(engine::Ease::OutBack);
}

void SolvedOddsPopup::Hide() {
    if (!_mainRect->isActive()) return;
    glide::killAll(*_mainRect);
    // The panel is captured as a Ref and tested, since it may be gone before the tween ends.
    glide::scale(*_mainRect, 0, 0.3f).onComplete([panel = _mainRect] {
        if (panel) panel->setActive(false);
    });
}

void LevelWinRateController::enabled() {
    FeatureController::enabled();
    auto& messenger = Messaging::Messenger::Default();
    whileEnabled().add(messenger.Register<LevelStartedMessage>([this](const auto&) {
        const auto* campaign = Feature() ? Feature()->TryGetCampaign() : nullptr;
        const auto* manager = AM::Find<IGameManager>();
        // It is known for the game's main levels.
        if (campaign && !(manager && manager->IsSagaActive()))
            ShowWinRate(campaign->Delay, campaign->Showtime).forget();
    }));
    whileEnabled().add(messenger.Register<BoardCompletedMessage>([this](const auto&) {
        ++_levels;
        // Stops the delayed call that is waiting, be it to show or to hide.
        stopRoutine(_pending);
        HideView();
    }));
}

void LevelWinRateController::disabled() {
    HideView();
}

void LevelWinRateController::lateUpdate() {
    // The manager is looked up only while the rate is shown, which spares the search on other
    // frames.
    const auto* popups = _isShown ? AM::Find<Marrowtap::IPopupManager>() : nullptr;
    if (popups && popups->HasActivePopups()) HideView();
}

engine::Task<void> LevelWinRateController::ShowWinRate(int delay, int showTime) {
    const engine::CancelToken token = whileEnabled().token();
    // Marks this level. If _levels goes from 4 to 5 here and the board is completed during the
    // wait, it becomes 6, and 5 != 6 drops the late answer.
    const int level = ++_levels;
    // Unknown is the lowest float, so the test for rate <= 0 below catches a failed request too.
    const float rate = co_await Feature()->GetLevelWinRateAsync(token);
    // The level may be over already.
    if (token.isCancelled() || level != _levels || rate <= 0) co_return;
    stopRoutine(_pending);
    _pending = delayedCall(delay, [this, rate, showTime] {
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        if (!View() || !popups || popups->HasActivePopups()) return;
        View()->Show(rate);
        _isShown = true;
        _pending = delayedCall(showTime, [this] { HideView(); });
    });
}

void LevelWinRateController::HideView() {
    _isShown = false;
    if (View()) View()->Hide();
}

}  // namespace Kestrova::Tillwick::Presentation
