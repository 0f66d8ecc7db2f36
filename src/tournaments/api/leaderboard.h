#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "core/api/message.h"
#include "engine/base/enum.h"
#include "features/api/abstract_feature.h"
#include "features/api/product_records.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Analytics {
class IAnalyticsProvider;
}

// Boards on which the player sees where he stands: in the world, his country or his team, this week, this month or of all
// time.

namespace Kestrova::Leaderboard {

// What counts. The numbers of both enums travel to the service.
ENGINE_ENUM(BoardType, std::uint8_t, Levels = 1, Brilliance = 2)
ENGINE_ENUM(BoardPeriod, std::uint8_t, WorldWeek = 0, WorldAllTime, RegionWeek, RegionAllTime, RegionMonth,
            WorldMonth, TeamWeek, TeamMonth, TeamAllTime)

struct LeaderboardMember {
    std::string Id, Name;
    int Rank = 0;  // from 1 on
    int AvatarIndex = 0;
    int Level = 0, Brilliance = 0;  // won in the board's time
    bool IsPlayer = false;
};

// One board. The screens complete the player's own row in it, which the service may know less well than the game.
struct LeaderboardState {
    std::int64_t Timestamp = 0;  // when the service has last counted, in Unix seconds
    BoardType Type = BoardType::Levels;
    BoardPeriod Period = BoardPeriod::WorldWeek;
    std::vector<LeaderboardMember> Members;

    // From 0 on; -1 without the player.
    int PlayerIndex() const;
    LeaderboardMember* Player();
    // The best first.
    void UpdateRanks();
};
using LeaderboardStatePtr = std::shared_ptr<LeaderboardState>;

struct LeaderboardStateReceivedMessage final : Messaging::Message {
    explicit LeaderboardStateReceivedMessage(LeaderboardStatePtr state)
        : LeaderboardState(std::move(state)) {}
    std::string ToString() const override;

    const LeaderboardStatePtr LeaderboardState;
};

class ILeaderboardService {
public:
    virtual ~ILeaderboardService() = default;
    // A LeaderboardException when there is none to be had. The player is always among the members.
    virtual engine::Task<LeaderboardStatePtr> FetchAsync(BoardType type, BoardPeriod period,
                                                         engine::CancelToken token) = 0;
};

class LeaderboardFeature final : public Features::AbstractFeature<Tillwick::LeaderboardsConfig> {
public:
    // Boards that the service has counted less than so many minutes ago aren't asked for again.
    LeaderboardFeature(Features::FeatureContext& context, ILeaderboardService& service, int refreshMinutes);

    // None when it can't be had. Never an error.
    engine::Task<LeaderboardStatePtr> GetLeaderboardStateAsync(BoardType type, BoardPeriod period,
                                                               engine::CancelToken token);
    void SendIconClicked(const Tracking::FunnelPtr& funnel);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const Tillwick::LeaderboardsConfig>,
                                       engine::CancelToken) override;

private:
    ILeaderboardService& _service;
    const engine::TimeSpan _refreshTime;
    std::vector<engine::Subscription> _teamChanges;
    std::map<std::tuple<std::string, BoardType, BoardPeriod>, LeaderboardStatePtr>
        _boards;  // by whose they are
};

}  // namespace Kestrova::Leaderboard

namespace Kestrova::Tillwick {

// Of the popup `leaderboard_popup`: a board that is at hand already, or which one to show.
struct LeaderboardPopupInData : Presentation::PopupData {
    LeaderboardPopupInData() = default;
    explicit LeaderboardPopupInData(Leaderboard::LeaderboardStatePtr state) : State(std::move(state)) {}
    explicit LeaderboardPopupInData(Leaderboard::BoardPeriod period) : Period(period) {}

    Leaderboard::LeaderboardStatePtr State;
    Leaderboard::BoardPeriod Period = Leaderboard::BoardPeriod::WorldWeek;  // which stands for none
};

class LeaderboardPopupAction final : public Marrowtap::PopupAction {
public:
    LeaderboardPopupAction(LeaderboardPopupInData inData, const Tillwick::Placement* placement,
                           Tracking::FunnelPtr funnel)
        : PopupAction(Marrowtap::PopupID::leaderboard_popup, std::move(inData), placement,
                      std::move(funnel)) {}
    LeaderboardPopupAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(Marrowtap::PopupID::leaderboard_popup, placement, std::move(funnel)) {}
};

}  // namespace Kestrova::Tillwick
