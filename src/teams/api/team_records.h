#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/type_info.h"
#include "player/api/sku_bundle.h"

// Teams as the service tells of them. Times are Unix seconds, 0 or less for none; spans are seconds.

namespace Kestrova::Teams {

ENGINE_ENUM(TeamMemberRoles, std::int32_t, Default = 0, Admin)
ENGINE_ENUM(TeamMessageType, std::int32_t, Message = 0, UserJoined, UserLeft, UserKicked, UserPromoted)
ENGINE_ENUM(TeamHelpRequestStatus, std::int32_t, Default = 0, Collected)
ENGINE_ENUM(TeamGiftStatus, std::int32_t, Open = 0, Closed)
ENGINE_ENUM(TeamGiftType, std::int32_t, HelpRequest = 0, Gift)

struct TeamMemberDto {
    ENGINE_RECORD(TeamMemberDto)
    std::string uid, n;
    std::int32_t l = 0, bp = 0, ha = 0;  // level, brilliance points, how often he has helped
    TeamMemberRoles r = TeamMemberRoles::Default;
    std::int32_t a = 0;  // avatar
    bool o = false;      // online
};

struct TeamHelpRequestDto {
    ENGINE_RECORD(TeamHelpRequestDto)
    std::string id, uid;                   // of the member who has asked
    std::int64_t ct = 0, crt = 0, rt = 0;  // created, collected, refreshed
    TeamHelpRequestStatus s = TeamHelpRequestStatus::Default;
    std::int32_t p = 0, pmax = 0;  // helped so often, and needed
    SkuBundle r, cr;               // for whom who has asked, and for each helper
    bool he = false;               // the player may help
    std::int32_t cd = 0, rc = 0;   // until the next request, since this one and since its reward
};

struct TeamGiftDto {
    ENGINE_RECORD(TeamGiftDto)
    std::string id, owner;
    std::int64_t expirationTime = 0, createdAt = 0, updatedAt = 0;
    TeamGiftStatus status = TeamGiftStatus::Open;
    std::string ownerName;
    SkuBundle bundle;
    std::string bundleName, teamId;
    bool isCollected = false;
    TeamGiftType type = TeamGiftType::HelpRequest;
    std::string page_type, funnel_id;  // of the purchase that has paid for it
    std::int32_t option_id = 0;
};

struct TeamJoinRequestDto {
    ENGINE_RECORD(TeamJoinRequestDto)
    std::int32_t id = 0;
    std::string uid, tid, n;
    std::int32_t icon = 0;
};

struct TeamMessageDto {
    ENGINE_RECORD(TeamMessageDto)
    std::string id;
    TeamMessageType type = TeamMessageType::Message;
    std::string text;
    std::int64_t ts = 0;
    std::string owner, ownerName;
    std::string localizationKey;  // of messages that no member has written
};

struct TeamDto {
    ENGINE_RECORD(TeamDto)
    std::string id, n, d;
    std::int32_t cap = 0, mc = 0;  // most members, and present ones
    bool p = false;                // private: an admin lets players in
    std::int32_t l = 0, a = 0;     // level that it takes, and how active it is
    std::int32_t icon = 0;
    std::string iconBg;
    std::optional<std::vector<TeamMemberDto>> m;
    SkuBundle hs;  // what a request for help pays
    std::optional<std::vector<TeamHelpRequestDto>> hr;
    std::optional<std::vector<TeamGiftDto>> gifts;
};

// The player's teams state: his team, if he has one, and the requests to join that concern him.
struct TeamsStateDto {
    TeamDto team;
    std::string uid;  // the player among the members
    std::vector<TeamJoinRequestDto> jr;
};

}  // namespace Kestrova::Teams
