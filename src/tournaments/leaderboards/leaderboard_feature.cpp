/*
 * Holds the logic of a board's rows and the feature that hands boards out.
 * GetLeaderboardStateAsync answers from _boards while the stored board is recent, and otherwise
 * asks the service and stores what comes back. Callers get the shared board itself, so what the
 * popup writes into it is seen in the store too.
 */
#include "tournaments/api/leaderboard.h"

#include <algorithm>
#include <functional>

#include "analytics/api/analytics.h"
#include "core/api/utilities.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "features/api/analytics_extensions.h"
#include "teams/api/team_messages.h"

namespace Kestrova::Leaderboard {

using engine::DateTime;

int LeaderboardState::PlayerIndex() const {
    const auto player = std::ranges::find(Members, true, &LeaderboardMember::IsPlayer);
    return player == Members.end() ? -1 : static_cast<int>(player - Members.begin());
}

// The pointer names a slot of Members, not a person. After UpdateRanks the same slot may hold
// someone else, so changes to the row must be finished before sorting, as AddBoard does.
LeaderboardMember* LeaderboardState::Player() {
    const int index = PlayerIndex();
    return index < 0 ? nullptr : &Members[static_cast<std::size_t>(index)];
}

// Sorts from the highest score down, and equal scores keep their order but still get different
// ranks. Scores of 50, 70 and 70 become 70, 70, 50 with ranks 1, 2, 3.
void LeaderboardState::UpdateRanks() {
    std::ranges::stable_sort(
        Members, std::greater(),
        Type == BoardType::Brilliance ? &LeaderboardMember::Brilliance : &LeaderboardMember::Level);
    for (std::size_t i = 0; i < Members.size(); ++i) Members[i].Rank = static_cast<int>(i) + 1;
}

std::string LeaderboardStateReceivedMessage::ToString() const {
    const std::string period =
        LeaderboardState ? std::to_string(static_cast<int>(LeaderboardState->Period)) : "";
    return engine::format("{0}(LeaderboardState Period = {1})", {ClassName(), period});
}

LeaderboardFeature::LeaderboardFeature(Features::FeatureContext& context, ILeaderboardService& service,
                                       int refreshMinutes)
    : AbstractFeature(context, {.Tag = "Leaderboard", .ContentKey = "Leaderboard"}, -1),
      _service(service),
      _refreshTime(engine::TimeSpan::fromMinutes(refreshMinutes)) {
    // Empties the slots instead of erasing them, because a fetch that is still waiting holds a
    // reference into _boards.
    const auto forget = [this](const auto&) {
        for (auto& [whose, board] : _boards) board.reset();
    };
    _teamChanges.push_back(Messenger().Register<Teams::TeamJoinedMessage>(forget));
    _teamChanges.push_back(Messenger().Register<Teams::TeamMemberLeftMessage>(forget));
}

engine::Task<void> LeaderboardFeature::InitializeAsync(std::shared_ptr<const Tillwick::LeaderboardsConfig>,
                                                       engine::CancelToken) {
    return engine::doneTask();
}

engine::Task<LeaderboardStatePtr> LeaderboardFeature::GetLeaderboardStateAsync(BoardType type,
                                                                               BoardPeriod period,
                                                                               engine::CancelToken token) {
    // Stays where it is, whatever is added.
    LeaderboardStatePtr& known = _boards[{Context().Player.UserId(), type, period}];
    // An empty slot is either new or was cleared by a team change, and both lead to a fetch.
    if (known) {
        const DateTime counted = DateTimeUtility::FromUnixTimestamp(known->Timestamp, DateTime::min());
        // Age is counted from the service's timestamp, not from the moment of the fetch. With a
        // refresh time of 10 minutes, a board stamped 12:00 and fetched at 12:08 is reused only
        // until 12:10.
        if (engine::utcNow() - counted < _refreshTime) co_return known;
    }
    try {
        LeaderboardStatePtr board = co_await _service.FetchAsync(type, period, std::move(token));
        // A null answer doesn't replace the stored board, and neither does an exception, though
        // the caller gets null in both cases.
        if (board) known = board;
        co_return board;
    } catch (...) {
        // The service has logged what was wrong with the answer, and whoever asks tells the player.
        co_return nullptr;
    }
}

void LeaderboardFeature::SendIconClicked(const Tracking::FunnelPtr& funnel) {
    auto event =
        GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "icon_clicked");
    Tillwick::AddGameFunnel(event, &Context().AppInfo).AddFunnel(funnel).Send();
}

}  // namespace Kestrova::Leaderboard
