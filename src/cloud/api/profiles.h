#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "core/api/funnel.h"
#include "engine/base/datetime.h"
#include "engine/base/task.h"

// What players may know of each other.

namespace Kestrova::Tillwick {

// The public record in the cloud, written by the game's servers. Times are Unix seconds; 0 or less for none.
struct UserProfileDto {
    std::string user_name, team_name;
    std::int32_t level = 0, user_icon = 0, active_days = 0;
    std::int64_t install_ts = 0, last_update = 0, team_joined_ts = 0;
    std::int32_t farms_completed = 0, bonus_words_found = 0, collections_completed = 0,
                 challenges_completed = 0;
    float avg_genius_points = 0, world_avg_genius_points = 0, avg_shovels_collected = 0;
    std::int32_t best_tournament_score = 0, first_place_wins = 0;
    std::int32_t team_best_score = 0, team_tournament_first_place_wins = 0, team_helps_made = 0,
                 team_helps_received = 0;
};

struct UserProfilePersonalData {
    std::string Name, TeamName;
    std::int32_t Level = 0, Avatar = 0, ActiveDays = 0;
    std::optional<engine::DateTime> FirstInstall, LastUpdate;
};
struct UserProfileGeneralData {
    std::int32_t FarmsCompleted = 0, BonusWordsFound = 0, CollectionsCompleted = 0, ChallengesCompleted = 0;
    float AverageUserGeniusPoints = 0, AverageWorldGeniusPoints = 0, AverageShovelsCollected = 0;
};
struct UserProfileTournamentData {
    std::int32_t BestScore = 0, FirstPlaceCount = 0;
};
struct UserProfileTeamData {
    std::optional<engine::DateTime> FirstJoined;
    std::int32_t BestScore = 0, FirstPlaceWins = 0, HelpsMade = 0, HelpsReceived = 0;
};

struct UserProfileData {
    std::string UserId;
    UserProfilePersonalData Personal;
    UserProfileGeneralData General;
    UserProfileTournamentData Tournament;
    UserProfileTeamData Team;
};
using UserProfilePtr = std::shared_ptr<UserProfileData>;

class IUserProfiles {
public:
    virtual ~IUserProfiles() = default;
    // Profiles come with a certain level: until then nobody is shown.
    virtual bool IsInitializedAndEnabled() const = 0;
    virtual Tracking::FunnelPtr CreateFunnel(std::optional<std::string> source, std::string trigger) = 0;
    // By a user's id, or by the one that servers show to others. None when nobody is known by it; never an error.
    virtual engine::Task<UserProfilePtr> GetUserProfileAsync(std::string id, engine::CancelToken token) = 0;
    // The player's own, as this device knows it.
    virtual UserProfilePtr GetMyProfile() = 0;
    // Empty for an id that isn't genuine.
    virtual std::string DecodeId(const std::string& publicId) const = 0;
    virtual bool IsUserBot(const std::string& id) const = 0;
    // Keeps one that is there already.
    virtual void AddBotToCache(const std::string& id, UserProfilePtr profile) = 0;
};

// Of the popup `user_profile_popup`. Without an id it is the player's own card.
struct UserProfilePopupInData {
    std::string UserId;
};
// Goes in and comes out of the popup `profile_create_popup`.
struct ProfileCreatorPopupInOutData {
    bool ScheduleTeamPopupNext = false;
    bool FromUserProfile = false;
};

}  // namespace Kestrova::Tillwick
