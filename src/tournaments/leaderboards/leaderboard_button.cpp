/*
 * Runs the leaderboard button and opens the board from it. UpdateState decides whether the button
 * is disabled, shown locked with a tooltip, or open, while a tap runs Open, which waits briefly
 * for a board and then passes on to LeaderboardPopupAction or to an error popup. The popup borrows
 * the static methods here for fetching, for the type of board and for the team checks.
 * LeaderboardPlayerVars keeps the start level and the last seen ranks in the player's variables,
 * where both the button and the popup reach them.
 */
#include "tournaments/leaderboards/leaderboard_button.h"

#include "cloud/api/profile_actions.h"
#include "engine/base/format.h"
#include "engine/base/patience.h"
#include "engine/base/type_builder.h"
#include "features/api/app_info.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "rewards/api/level_features.h"
#include "teams/api/teams_feature.h"
#include "ui/api/early_tap.h"
#include "ui/api/localization.h"
#include "ui/popups/popup_messages.h"

namespace Kestrova::Tillwick {

using Leaderboard::BoardPeriod;
using Leaderboard::BoardType;
using Leaderboard::LeaderboardFeature;
using Leaderboard::LeaderboardStatePtr;

namespace LeaderboardPlayerVars {
namespace {

// The number of the period is part of the saved key, so renumbering BoardPeriod would cut players
// off from the ranks they have stored.
std::string KeyOf(BoardType type, BoardPeriod period) {
    return (type == BoardType::Brilliance ? "leaderboard_last_brilliance_rank_" : "leaderboard_last_rank_") +
           std::to_string(static_cast<int>(period));
}

}  // namespace

// While nothing is stored this follows LastLevelWon, so it moves with the player until
// SetStartLevel pins it.
int GetStartLevel() {
    Player& player = AM::Get<Player>();
    return player.Vars().GetInt("leaderboard_start_level", player.LastLevelWon());
}
void SetStartLevel(int level) {
    AM::Get<Player>().Vars().SetInt("leaderboard_start_level", level);
}
// Gives None for a board without a stored rank, which the popup must replace before using it as a
// rank.
int GetLastRank(BoardType type, BoardPeriod period) {
    return AM::Get<Player>().Vars().GetInt(KeyOf(type, period), None);
}
void SetLastRank(BoardType type, BoardPeriod period, int rank) {
    AM::Get<Player>().Vars().SetInt(KeyOf(type, period), rank);
}

}  // namespace LeaderboardPlayerVars

namespace Presentation {

ENGINE_DESCRIBE(LeaderboardButtonController) {}

// A missing feature yields a finished task with a null board, so callers handle it just like a
// failed fetch.
engine::Task<LeaderboardStatePtr> LeaderboardButtonController::GetLeaderboardAsync(
    BoardType type, BoardPeriod period, engine::CancelToken token) {
    auto* feature = AM::Find<LeaderboardFeature>();
    return feature ? feature->GetLeaderboardStateAsync(type, period, std::move(token))
                   : engine::taskOf(LeaderboardStatePtr());
}

BoardType LeaderboardButtonController::GetLeaderboardType() {
    auto* brilliance = AM::Find<IBrilliancePointsFeature>();
    return brilliance && brilliance->CurrentCampaign() ? BoardType::Brilliance : BoardType::Levels;
}

bool LeaderboardButtonController::IsWeekEnable() {
    return IsPlayerIn(GetLeaderboardThisWeekSegments);
}

bool LeaderboardButtonController::AreTeamsThere() {
    const auto* teams = AM::Find<Teams::TeamsFeature>();
    return teams && teams->IsInitializedAndEnabled();
}

// The check of AreTeamsThere comes first, so Get is reached only after Find has found the feature.
bool LeaderboardButtonController::HasTeam() {
    return AreTeamsThere() && AM::Get<Teams::TeamsFeature>().HasTeam();
}

std::string LeaderboardButtonController::ErrorMessage() {
    return Localized("leaderboard_error_message", "Oops! Something went wrong!. Please try again later.");
}

void LeaderboardButtonController::ShowClaimErrorMessage() {
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>())
        popups->ShowMessagePopup(Localized("leaderboard.title", "Leaderboard"), ErrorMessage());
}

void LeaderboardButtonController::created() {
    // Levels are won while the farm is away.
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Open().forget(); });
}

// The badge lasts for a number of levels counted from the start level. With a start of 40 and a
// count of 5 it shows up to level 45 and is gone at 46.
bool LeaderboardButtonController::NeedToShowNewBadge() {
    const int count = GetLeaderboardsNewBadgeLevelCount(AM::Get<IConfiguration>());
    const int start = LeaderboardPlayerVars::GetStartLevel(), last = AM::Get<Player>().LastLevelWon();
    // Without a stored start level the default equals the last level won, so the two match here
    // and the write fixes the value. Without it the start would move along with each level won and
    // the badge would never end.
    if (start == last) LeaderboardPlayerVars::SetStartLevel(start);
    return start + count >= last;
}

void LeaderboardButtonController::UpdateState() {
    FeatureButtonView& view = *View();
    // With an unlock level of 20 and an initialized feature, a locked button appears once level 19
    // is won, because 19 + 1 reaches 20. Before that it is disabled, unless the feature is already
    // enabled.
    const int unlockLevel = GetLeaderboardsUnlockLevel(AM::Get<IConfiguration>());
    const bool isOpen = IsFeatureEnabled();
    // It announces itself shortly before.
    view.SetEnabled(isOpen || (Feature() && Feature()->IsInitialized() &&
                               AM::Get<Player>().LastLevelWon() + 1 >= unlockLevel));
    view.SetLocked(!isOpen);
    view.SetNewBadgeActive(isOpen && NeedToShowNewBadge());
    if (isOpen) return;
    view.SetTooltipLocalized(false);
    view.SetTooltipText(engine::formatShown(
        Localized("leaderboard.lobby_locked_tooltip.description", "Unlocks after level {0}"), {unlockLevel}));
}

engine::Task<void> LeaderboardButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || !IsFeatureEnabled() || IsTapEarly(*this, [this] { Open().forget(); })) co_return;
    const engine::CancelToken life = lifeToken();
    const auto funnel = AppTools::CreateIconClicked(AM::Get<IAppInfo>().GameModeId(), Feature()->Tag());
    Feature()->SendIconClicked(funnel);
    // The request gets an empty token, so ending the wait after a second doesn't cancel it.
    const auto asking = GetLeaderboardAsync(GetLeaderboardType(), BoardPeriod::WorldAllTime, {});
    // Whoever waits for long does so in the window, which says that it's loading.
    co_await engine::waitAtMost(engine::TimeSpan::fromSeconds(1), asking, life);
    // He may have opened something else, or have tapped twice.
    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    if (placements->IsBusy() || popups.HasActivePopups()) co_return;
    // The result is read only from a finished task. A null board therefore means either that the
    // answer is still on its way or that the fetch has failed, and isDone tells the two apart
    // below.
    const LeaderboardStatePtr board = asking.isDone() ? asking.result() : nullptr;
    if (board || !asking.isDone()) {
        // Others will see the player's picture and name: he chooses them first.
        if (!ProfileCreateAction::WasPopupShown()) ProfileCreateAction::ShowAvatarSelectionPopup(funnel);
        // A null board is fine here: the popup finds no State in its data and fetches the board
        // itself.
        placements->Invoke(
            std::make_shared<LeaderboardPopupAction>(LeaderboardPopupInData(board), nullptr, funnel));
    } else if (HasInternet()) {
        // The fetch ended without a board although there is a connection, so the general message
        // is shown rather than the one about the internet.
        ShowClaimErrorMessage();
    } else {
        popups.ShowNoInternetPopup();
    }
}

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
