/*
 * Decides which tournament windows the player meets when he comes back to the lobby or when a
 * tournament message arrives. AddTournamentHooks connects placements and messages with actions,
 * and several of these look again when they run, since a level may have begun in between. What the
 * player has seen is kept in TrophyNews for the session: the listeners read it to choose a window,
 * and showing or closing a window writes to it. The window for a collected reward goes through
 * TournamentResults, which keeps it back during a level.
 */
#include "tournaments/screens/tournament_actions.h"

#include "ads/api/no_ads.h"
#include "engine/base/async.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "story/api/tutorials.h"
#include "tournaments/api/tournament_views.h"
#include "tournaments/screens/level_reward_popup.h"
#include "tournaments/screens/lobby_button.h"
#include "tournaments/screens/reward_popup.h"
#include "tournaments/screens/trophy_hooks.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

using Marrowtap::PopupID;

// Asks for both states at the moment of the call and keeps nothing. That is why NewsAction asks
// again after its wait, although the hook has asked before.
bool IsFreeForNews() {
    return !IsInLevel() && !IsStoryTold();
}

engine::Task<void> NewsAction::InvokeAsync(engine::CancelToken token) {
    // One window often leads to the next.
    for (int calm = 0; calm < 10; ++calm) {
        // The wait comes before the look, so even the first look is 100 ms after the start.
        co_await engine::delay(engine::TimeSpan::fromMilliseconds(100), token);
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        // The loop's `++calm` turns -1 into 0, so the count starts afresh: ten looks in a row must
        // find no window, about a second of quiet (10 x 100 ms). A window seen on the eighth look
        // wipes out the seven before it. A missing manager counts as quiet.
        if (popups && popups->HasActivePopups()) calm = -1;
    }
    // The wait has no upper limit, so a level may have begun or the reason may be gone by now. In
    // that case the window is dropped and not kept for later.
    if (IsFreeForNews() && _isNews()) ScheduleNextAction(_window);
}

// The largest int there is, so another entry can at best equal it.
constexpr int beforeAllOthers = std::numeric_limits<int>::max();

// The listener uses `this`, so it is registered under `_life`, a member of the same object.
TournamentResults::TournamentResults(PlacementCollection& placements) : _placements(placements) {
    placements["BackToLobby"].AddListener(_life, [this](IUiActionQueue& queue, PlacementArgs&) {
        // The exchange empties `_waiting` before the loop begins. Each window is queued once, and
        // an Open during the loop would add to the new vector and not to the one being walked.
        for (ActionPtr& window : std::exchange(_waiting, {})) queue.Add(std::move(window), beforeAllOthers);
    });
}

// A level alone makes the window wait; unlike IsFreeForNews, this doesn't ask about a story.
void TournamentResults::Open(ActionPtr window) {
    if (IsInLevel()) {
        _waiting.push_back(std::move(window));
    } else {
        _placements.Invoke(std::move(window), beforeAllOthers);
    }
}

// The ranks are fixed when the action is made, not when the window opens. With 9 seen last and 5
// now, the window gets 9 and 5; closing it stores the rank of that moment, from which the next one
// starts.
std::shared_ptr<TournamentsPopupAction> TournamentsPopupAction::Standings(
    TournamentPtr tournament, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel) {
    TournamentsPopupInData data;
    data.PreviousRank = TournamentNews::Current().LastSeenPopupRank;
    // Must stay ahead of the next line: after the move `tournament` is null.
    data.CurrentRank = tournament->Rank();
    data.Tournament = std::move(tournament);
    return std::make_shared<TournamentsPopupAction>(PopupID::tournaments_main_popup, std::move(data),
                                                    placement, std::move(funnel));
}

std::shared_ptr<TournamentsPopupAction> TournamentsPopupAction::Create(TournamentsFeature* feature,
                                                                       const Tillwick::Placement* placement,
                                                                       Tracking::FunnelPtr funnel) {
    const TournamentPtr tournament = feature ? feature->TryGetTournament() : nullptr;
    if (!tournament || !tournament->Player()) return nullptr;
    const auto* noAds = AM::Find<INoAdsStatus>();
    // A pause doesn't count for a player whose no-ads status is active. Without a status object he
    // is treated as having none.
    if (feature->IsPaused() && !(noAds && noAds->IsNoAdsActive())) return nullptr;
    return Standings(tournament, placement, std::move(funnel));
}

engine::Task<void> TournamentsPopupAction::InvokeAsync(engine::CancelToken token) {
    if (_id == PopupID::tournaments_tutorial_popup || _id == PopupID::tournaments_intro_popup) {
        // It comes another time when the player plays, or has opened something himself.
        const auto* popups = AM::Find<Marrowtap::IPopupManager>();
        if (IsInLevel() || (popups && popups->HasActivePopups())) return engine::doneTask();
        // Set after the checks above, so an invitation that was turned away leaves it false and
        // AddInvitation offers the intro again. The tutorial depends on its watched mark instead.
        TournamentNews::Current().IsInvited = true;
    }
    return PopupAction::InvokeAsync(std::move(token));
}

void TournamentsPopupAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    PopupAction::OnPopupClosed(cancelled, outData);
    if (_id != PopupID::tournaments_main_popup) return;
    const auto* feature = AM::Find<TournamentsFeature>();
    // Fetched anew, as the rank may have changed while the window was open. If there is no
    // tournament now, or the player isn't in it, the old value stays.
    const TournamentPtr tournament = feature ? feature->TryGetTournament() : nullptr;
    if (tournament && tournament->Player()) TournamentNews::Current().LastSeenPopupRank = tournament->Rank();
}

engine::Task<void> TournamentsAction::InvokeAsync(engine::CancelToken token) {
    auto* button = AM::Scene<TournamentsInVistasController>();
    // Returns before anything in TrophyNews is touched, so the unseen score is still there for a
    // later flight.
    if (IsInLevel() || !button) return engine::doneTask();
    return button->StartAwardingTrophiesAsync(std::move(token));
}

namespace {

// To a new tournament; the first one is explained. It opens when the player comes home, or waits for the next time: a moment
// later he would be about to play on.
void AddInvitation(IUiActionQueue& queue, PlacementArgs& args, const TournamentPtr& tournament) {
    if (!AM::Get<Player>().DidUserWatchTutorial("tournaments_lobby_tutorial")) {
        // The button is looked up when the callback runs. A pointer taken now could belong to a
        // scene that is gone by then.
        TournamentsLobbyTutorialInData data(tournament, tournament->Rank(), [] {
            if (auto* button = AM::Scene<TournamentsInVistasController>()) button->OpenTournament();
        });
        queue.Add(std::make_shared<TournamentsPopupAction>(PopupID::tournaments_tutorial_popup,
                                                           std::move(data), args.Placement(), args.Funnel()),
                  std::numeric_limits<int>::min());
        // One invitation at a time: without this the intro could be queued behind the tutorial.
        return;
    }
    const TournamentNews& news = TournamentNews::Current();
    // Begin sets `IsNew` and clears `IsInvited` together, which makes the intro possible again for
    // the next tournament.
    if (!news.IsNew || news.IsInvited) return;
    TournamentsPopupInData data;
    data.Tournament = tournament;
    queue.Add(std::make_shared<TournamentsPopupAction>(PopupID::tournaments_intro_popup, std::move(data),
                                                       args.Placement(), args.Funnel()));
}

// Used at compile time by AddTrophyHooks, which needs all these names; a kind that lacks one
// doesn't compile.
struct PlayersTournament {
    using Feature = TournamentsFeature;
    using Tournament = Tournaments::Tournament;
    using Flight = TournamentsAction;
    using Started = Tournaments::TournamentStartedMessage;
    using ProgressChanged = Tournaments::TournamentProgressChangedMessage;
    using Expired = Tournaments::TournamentExpiredMessage;
    // The key of a player variable that is set to "true" when a tournament starts. Whoever reads
    // the mark must use the same key.
    static constexpr const char* NewMark = "is_new_tournament";
    static ActionPtr Standings(TournamentPtr tournament, Tracking::FunnelPtr funnel) {
        return TournamentsPopupAction::Standings(std::move(tournament), nullptr, std::move(funnel));
    }
};

}  // namespace

// Listeners keep references to `placements` and `feature`, so both must live as long as the
// listeners do. The returned subscriptions cover the messages, not the placement listeners.
std::vector<engine::Subscription> AddTournamentHooks(PlacementCollection& placements,
                                                     TournamentsFeature& feature) {
    placements["BackToLobby"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        const TournamentPtr tournament = feature.TryGetTournament();
        if (!tournament || !tournament->IsActive()) return;
        const TournamentNews& news = TournamentNews::Current();
        // A better place is worth more than a number that flies by.
        if (news.UnseenScore > 0 && news.LastSeenLobbyRank > tournament->Rank()) {
            // A smaller rank is better. Last seen 8, now 5 and 12 points unseen gives a window
            // with 8, 5 and 12; staying at 8 or falling to 10 gives none. A last seen rank of 0 is
            // never larger than a real place, so it gives none either.
            TournamentsLevelRewardInData data;
            data.PreviousRank = news.LastSeenLobbyRank;
            data.CurrentRank = tournament->Rank();
            data.Score = news.UnseenScore;
            queue.Add(std::make_shared<TournamentsPopupAction>(PopupID::tournaments_in_level_reward_popup,
                                                               std::move(data), args.Placement(),
                                                               args.Funnel()));
        }
        if (!feature.IsHeldUp()) AddInvitation(queue, args, tournament);
    });
    std::vector<engine::Subscription> hooks = AddTrophyHooks<PlayersTournament>(placements, feature);
    // The handler's capture owns the TournamentResults, so the waiting windows last as long as the
    // handler does.
    hooks.push_back(Messaging::Messenger::Default().Register<Tournaments::TournamentRewardCollectedMessage>(
        [results = std::make_shared<TournamentResults>(placements)](
            const Tournaments::TournamentRewardCollectedMessage& message) {
            // Comes before the check for an empty reward, so the button keeps the ended tournament
            // for its moment even when there is nothing to show.
            TournamentNews::Current().Complete(message.Tournament);
            if (message.Reward.IsEmpty()) return;
            // Also when the answer came so late that nobody waits for it any more.
            TournamentRewardPopupInData data;
            data.Reward = message.Reward;
            // The place itself serves as the id: second place gives 2.
            data.GiftSkinId = message.Tournament->Rank();
            data.InappId = message.Tournament->TryGetInapp().value_or(0);
            data.OnItsWay = std::make_shared<RewardOnItsWay>(message.Reward);
            results->Open(std::make_shared<TournamentsPopupAction>(
                PopupID::tournaments_reward_popup, std::move(data), nullptr, message.Funnel()));
        }));
    return hooks;
}

}  // namespace Kestrova::Tillwick::Presentation
