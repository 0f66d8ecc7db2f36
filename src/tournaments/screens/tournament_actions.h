#pragma once

#include <vector>

#include "engine/base/scope.h"
#include "engine/base/session.h"
#include "host/api/placement_collection.h"
#include "tournaments/solo/tournaments_feature.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_data.h"

// How the player meets his tournament: what the way back to the farm, a finished task and the end of the tournament show.

namespace Kestrova::Tillwick::Presentation {

using Tournaments::TournamentPtr;
using Tournaments::TournamentsFeature;

struct TournamentsPopupInData : PopupData {
    TournamentPtr Tournament;
    int PreviousRank = 0;  // that the player saw last; 0 for none
    int CurrentRank = 0;
};

// What has happened in his tournament, or in that of his team, since the player looked.
template <class TTournament>
class TrophyNews final {
public:
    static TrophyNews& Current() { return engine::Session::current().get<TrophyNews>(); }

    int UnseenScore = 0;
    int LastSeenLobbyRank = 0, LastSeenPopupRank = 0;
    bool IsNew = false;      // he hasn't opened it yet
    bool IsInvited = false;  // but has been told of it

    // It has just ended for him, and stays on the button for a moment.
    void Complete(std::shared_ptr<TTournament> tournament) {
        _completed = std::move(tournament);
        _completedUntil = engine::utcNow() + engine::TimeSpan::fromSeconds(Moment);
    }
    std::shared_ptr<TTournament> Completed() const {
        return engine::utcNow() < _completedUntil ? _completed : nullptr;
    }
    static constexpr float Moment = 3;

    void Begin(const TTournament& tournament) {
        *this = {};
        IsNew = true;
        SetScoreSeen(tournament);
    }
    void SetScoreSeen(const TTournament& tournament) {
        UnseenScore = 0;
        LastSeenLobbyRank = tournament.Rank();
    }

private:
    std::shared_ptr<TTournament> _completed;
    engine::DateTime _completedUntil;
};
using TournamentNews = TrophyNews<Tournaments::Tournament>;

// A level and a story are left in peace; the news waits for the way home.
bool IsFreeForNews();

// Opens a window about which nobody has asked, once the player has closed his own, unless it is no news any more.
class NewsAction final : public PlacementAction {
public:
    NewsAction(ActionPtr window, std::function<bool()> isNews, Tracking::FunnelPtr funnel)
        : PlacementAction(nullptr, std::move(funnel)),
          _window(std::move(window)),
          _isNews(std::move(isNews)) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    const ActionPtr _window;
    const std::function<bool()> _isNews;
};

// Opens what the end of a tournament has brought. The service may have answered late: then a story is told to its end first,
// and who plays a level sees it when he comes home.
class TournamentResults final {
public:
    explicit TournamentResults(PlacementCollection& placements);
    void Open(ActionPtr window);

private:
    PlacementCollection& _placements;
    std::vector<ActionPtr> _waiting;
    engine::Scope _life;
};

// One of the tournament's windows. The main one remembers the rank that was seen there.
class TournamentsPopupAction final : public Marrowtap::PopupAction {
public:
    template <class TInData>
    TournamentsPopupAction(Marrowtap::PopupID id, TInData data, const Tillwick::Placement* placement,
                           Tracking::FunnelPtr funnel)
        : PopupAction(id, std::move(data), placement, std::move(funnel)), _id(id) {}
    // The standings of the current tournament. None without one, or while it is held up.
    static std::shared_ptr<TournamentsPopupAction> Create(TournamentsFeature* feature,
                                                          const Tillwick::Placement* placement,
                                                          Tracking::FunnelPtr funnel);
    static std::shared_ptr<TournamentsPopupAction> Standings(TournamentPtr tournament,
                                                             const Tillwick::Placement* placement,
                                                             Tracking::FunnelPtr funnel);
    // An invitation is no use in a level.
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    const Marrowtap::PopupID _id;
};

// Trophies that were won since the farm was left fly to the tournament's button.
class TournamentsAction final : public PlacementAction {
public:
    using PlacementAction::PlacementAction;
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

std::vector<engine::Subscription> AddTournamentHooks(PlacementCollection& placements,
                                                     TournamentsFeature& feature);

}  // namespace Kestrova::Tillwick::Presentation
