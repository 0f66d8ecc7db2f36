#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/field_types.h"
#include "engine/base/type_info.h"
#include "player/api/sku_bundle.h"

// Tournaments as the services tell of them and as the player's save keeps them. Times are Unix seconds; 0 or less stands
// for none.

namespace Kestrova::Tournaments {

ENGINE_ENUM(TournamentStatus, std::int32_t, Undefined = 0, Running, Finished)

struct TournamentMemberDto {
    ENGINE_RECORD(TournamentMemberDto)
    std::string uid;
    std::int32_t s = 0;  // score
    std::string n;
    std::int32_t a = 0;    // avatar
    std::int32_t r = 0;    // rank
    std::int64_t lsu = 0;  // when the score has last changed
    SkuBundle rb;          // what this place pays
};

// A bucket: some players of a running tournament who compete with each other.
struct TournamentDto {
    ENGINE_RECORD(TournamentDto)
    std::int32_t id = 0;  // of the campaign
    std::string tid;
    std::int64_t st = 0, et = 0;
    TournamentStatus s = TournamentStatus::Undefined;
    std::string uid;  // the player's id among the members
    bool rc = false;  // his reward is collected
    std::vector<TournamentMemberDto> users;
};

struct TournamentState : TournamentDto {
    ENGINE_RECORD_OF(TournamentState, TournamentDto)
    std::int32_t lss = 0;  // the player's score that the service has last confirmed
};

}  // namespace Kestrova::Tournaments

namespace Kestrova::TeamsTournaments {

using Tournaments::TournamentStatus;

struct TeamTournamentTeamDto {
    ENGINE_RECORD(TeamTournamentTeamDto)
    std::string tid, n;
    std::int32_t ai = 0, r = 0, s = 0;  // icon, rank, score
    SkuBundle rb;
};
struct TeamTournamentTeammateDto {
    ENGINE_RECORD(TeamTournamentTeammateDto)
    std::string uid, n;
    std::int32_t ai = 0, r = 0, s = 0;
    bool rc = false;
};

struct TeamTournamentDto {
    ENGINE_RECORD(TeamTournamentDto)
    std::int32_t cid = 0;
    std::string tid;
    std::int64_t st = 0, et = 0;
    TournamentStatus s = TournamentStatus::Undefined;
    bool itn = false;       // the player has just been added
    std::string uid, mtid;  // the player and his team
    bool rc = false;
    std::vector<TeamTournamentTeamDto> teams;
    std::vector<TeamTournamentTeammateDto> teammates;
};

struct TeamTournamentState : TeamTournamentDto {
    ENGINE_RECORD_OF(TeamTournamentState, TeamTournamentDto)
    std::int32_t lss = 0;  // the team's score that the service has last confirmed
};

}  // namespace Kestrova::TeamsTournaments
