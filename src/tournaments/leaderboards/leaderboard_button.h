#pragma once

#include <limits>

#include "tournaments/api/leaderboard.h"
#include "ui/api/feature_button.h"

namespace Kestrova::Tillwick {

// What is remembered of the boards among the player's variables.
namespace LeaderboardPlayerVars {
inline constexpr int None = std::numeric_limits<int>::min();
// The last level won when the player first met the button.
int GetStartLevel();
void SetStartLevel(int level);
// The rank that he has last seen on a board.
int GetLastRank(Leaderboard::BoardType type, Leaderboard::BoardPeriod period);
void SetLastRank(Leaderboard::BoardType type, Leaderboard::BoardPeriod period, int rank);
}  // namespace LeaderboardPlayerVars

namespace Presentation {

// The boards on the farm. A tap fetches the first one and opens it.
class LeaderboardButtonController final
    : public FeatureController<Leaderboard::LeaderboardFeature, FeatureButtonView> {
    ENGINE_TYPE(LeaderboardButtonController, engine::Component)

public:
    // None, and a line in the log, when it fails.
    static engine::Task<Leaderboard::LeaderboardStatePtr> GetLeaderboardAsync(Leaderboard::BoardType type,
                                                                              Leaderboard::BoardPeriod period,
                                                                              engine::CancelToken token);
    static Leaderboard::BoardType GetLeaderboardType();
    static bool IsWeekEnable();
    static bool AreTeamsThere();
    static bool HasTeam();
    static std::string ErrorMessage();
    static void ShowClaimErrorMessage();

    void created() override;

protected:
    void UpdateState() override;

private:
    static bool NeedToShowNewBadge();
    engine::Task<void> Open();
};

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
