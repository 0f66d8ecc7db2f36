#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/api/funnel.h"
#include "core/api/primitives.h"
#include "engine/base/datetime.h"
#include "engine/base/task.h"
#include "teams/api/team_records.h"

namespace Kestrova {
class IPlayer;
}

// A team with its people, and what they ask of each other. The player's own team is filled anew from each answer of the
// service; members and requests stay the same objects, so that screens can hold on to them. Each of them keeps the whole team
// alive, also when the player has long left it.
//
// Operations are asked of the service by the feature. They fail with the errors of team_errors.h.

namespace Kestrova::Teams {

class Team;
class TeamsFeature;
class TeamMember;
class TeamHelpRequest;
class TeamMessage;
using TeamPtr = std::shared_ptr<Team>;
using TeamMemberPtr = std::shared_ptr<TeamMember>;
using TeamHelpRequestPtr = std::shared_ptr<TeamHelpRequest>;
using Primitives::IntProgress;
using TeamMessagePtr = std::shared_ptr<TeamMessage>;

// A logo and the colour behind it, both as numbers of TeamIconsScriptableObject.
struct TeamIcon {
    int IconId = 0;
    std::string BackgroundColor;
    bool operator==(const TeamIcon&) const = default;
};

class TeamMember {
public:
    TeamMember(Team& team, std::string id) : _team(team), _id(std::move(id)) {}
    TeamMember(const TeamMember&) = delete;

    const std::string& Id() const { return _id; }
    bool IsPlayer() const;
    // The player's are those of his profile.
    std::string Name() const;
    int Level() const;
    int AvatarIndex() const;
    int BrilliancePoints() const { return _brilliancePoints; }
    int HelpAmount() const { return _helpAmount; }
    bool IsOnline() const { return _isOnline; }
    bool IsAdmin() const { return _role == TeamMemberRoles::Admin; }
    // The latest one, also when it has ended.
    TeamHelpRequestPtr HelpRequest() const;

    engine::Task<void> KickAsync(engine::CancelToken token);
    // The player leaves, whoever is asked.
    engine::Task<void> LeaveAsync(engine::CancelToken token);

private:
    friend class Team;
    friend class TeamsFeature;
    friend class TeamsCheats;
    void FromDto(const TeamMemberDto& record);

    Team& _team;
    const std::string _id;
    std::string _name;
    int _level = 0, _avatarIndex = 0, _brilliancePoints = 0, _helpAmount = 0;
    bool _isOnline = false;
    TeamMemberRoles _role = TeamMemberRoles::Default;
    TeamHelpRequest* _helpRequest = nullptr;
};

class TeamHelpRequest {
public:
    TeamHelpRequest(Team& team, TeamMember& owner, std::string id)
        : _team(team), _owner(owner), _id(std::move(id)) {}
    TeamHelpRequest(const TeamHelpRequest&) = delete;

    const std::string& Id() const { return _id; }
    TeamPtr Team() const;
    TeamMemberPtr Owner() const;
    engine::DateTime RefreshTime() const { return _refreshTime; }
    engine::TimeSpan TimeSinceUpdate() const;
    const SkuBundle& Reward() const { return _reward; }
    const SkuBundle& HelpBonus() const { return _helpBonus; }  // for each helper
    IntProgress Progress() const { return _progress; }
    // How long the owner has to wait until he may ask again; zero when he may.
    engine::TimeSpan Cooldown() const;
    bool CanHelp() const;
    bool CanCollectReward() const;

    // Both give what was paid, and are refused when the player can't do that.
    engine::Task<SkuBundle> HelpAsync(Tracking::FunnelPtr funnel, engine::CancelToken token);
    engine::Task<SkuBundle> CollectRewardAsync(Tracking::FunnelPtr funnel, engine::CancelToken token);

private:
    friend class Kestrova::Teams::Team;
    friend class TeamsFeature;
    friend class TeamsCheats;
    // Whether it is another one than before.
    bool FromDto(const TeamHelpRequestDto& record);

    Kestrova::Teams::Team& _team;
    TeamMember& _owner;
    const std::string _id;
    TeamHelpRequestStatus _status = TeamHelpRequestStatus::Default;
    engine::DateTime _createTime, _collectTime, _refreshTime;
    engine::TimeSpan _cooldown, _collectCooldown;
    SkuBundle _reward, _helpBonus;
    IntProgress _progress;
    bool _canHelp = false;
};

class TeamMessage {
public:
    TeamMessage(Team& team, std::string id) : _team(team), _id(std::move(id)) {}
    TeamMessage(const TeamMessage&) = delete;

    const std::string& Id() const { return _id; }
    TeamMessageType Type() const { return _type; }
    const std::string& Text() const { return _text; }
    const std::string& OwnerName() const { return _ownerName; }
    const std::string& LocalizationKey() const { return _localizationKey; }
    bool IsPlayerMessage() const;
    engine::TimeSpan TimeSinceUpdate() const;
    // None when he isn't a member any more.
    TeamMemberPtr TryGetMessageOwnerMember() const;

private:
    friend class Team;
    void FromDto(const TeamMessageDto& record);

    Team& _team;
    const std::string _id;
    TeamMessageType _type = TeamMessageType::Message;
    std::string _text, _owner, _ownerName, _localizationKey;
    engine::DateTime _createTime;
};

// Bought by a member: each of the others may claim it once.
struct TeamGift {
    explicit TeamGift(const TeamGiftDto& record);

    std::string Id, OwnerId, OwnerName, TeamId;
    engine::DateTime ExpirationTime, CreateTime, LastUpdateTime;
    TeamGiftStatus Status;
    SkuBundle Gift;
    std::string GiftName;
    bool IsCollected;
    TeamGiftType Type;
    std::string PaymentPageType, FunnelId;
    int OptionId;
};
using TeamGiftPtr = std::shared_ptr<const TeamGift>;

// The purchase that pays for a gift.
struct TeamGiftPurchaseInfo {
    std::string PaymentPageType;
    int OptionId = 0;
    std::string FunnelId;
};

// Somebody wants to join the player's team, or the player another one.
class TeamJoinRequest {
public:
    TeamJoinRequest(TeamsFeature& feature, int id, std::string memberId, std::string teamId)
        : _feature(feature), _id(id), _memberId(std::move(memberId)), _teamId(std::move(teamId)) {}

    int Id() const { return _id; }
    const std::string& TeamId() const { return _teamId; }
    std::string MemberName;
    int MemberIconId = 0;

    engine::Task<void> AcceptAsync(engine::CancelToken token);
    engine::Task<void> DeclineAsync(engine::CancelToken token);
    // The player has changed his mind.
    engine::Task<void> CancelAsync(engine::CancelToken token);

private:
    TeamsFeature& _feature;
    const int _id;
    const std::string _memberId, _teamId;
};
using TeamJoinRequestPtr = std::shared_ptr<TeamJoinRequest>;

class Team final : public std::enable_shared_from_this<Team> {
public:
    Team(TeamsFeature& feature, std::string id) : _feature(feature), _id(std::move(id)) {}
    Team(const Team&) = delete;

    const std::string& Id() const { return _id; }
    const std::string& Name() const { return _name; }
    const std::string& Description() const { return _description; }
    int Capacity() const { return _capacity; }
    int MembersCount() const { return _membersCount; }
    bool IsPrivate() const { return _isPrivate; }
    int MinLevel() const { return _minLevel; }
    int ActivityLevel() const { return _activityLevel; }  // 0 low, 1 middle, 2 high
    const TeamIcon& Icon() const { return _icon; }
    int Score() const { return _score; }
    // The player among the members; none in teams of others.
    TeamMemberPtr Player() const { return Part(_player); }

    // In the order in which they came.
    std::vector<TeamMemberPtr> Members() const { return Parts(_members); }
    std::vector<TeamHelpRequestPtr> HelpRequests() const { return Parts(_helpRequests); }
    std::vector<TeamMessagePtr> Messages() const { return Parts(_messages); }
    const std::vector<TeamGiftPtr>& Gifts() const { return _gifts; }

    // What a request for help pays here.
    const SkuBundle& HelpRequestReward() const { return _helpRequestReward; }
    bool CanRequestHelp() const;

    engine::Task<void> FetchStateAsync(engine::CancelToken token);
    // These are for the player's own team.
    engine::Task<void> SendMessageAsync(std::string text, engine::CancelToken token);
    // The page before the message; the newest one when the id is empty.
    engine::Task<void> GetMessagesHistoryAsync(std::string lastMessageId, engine::CancelToken token);
    engine::Task<TeamHelpRequestPtr> RequestHelpAsync(engine::CancelToken token);
    engine::Task<void> UpdateMetadataAsync(std::string description, bool isPrivate, int minLevel,
                                           engine::CancelToken token);
    // `expirationTime` in Unix seconds. `id` tells a gift that is sent again from a new one.
    engine::Task<void> CreateGiftForTeammatesAsync(SkuBundle gift, std::string bundleName,
                                                   std::int64_t expirationTime,
                                                   TeamGiftPurchaseInfo purchaseInfo, std::string id,
                                                   engine::CancelToken token);

    std::string ToString() const;

private:
    friend class TeamMember;
    friend class TeamHelpRequest;
    friend class TeamMessage;
    friend class TeamsFeature;
    friend class TeamsCheats;

    // With the player's id among the members, when the service has said it.
    void FromDto(const TeamDto& record, const std::string& playerId = {});
    TeamHelpRequestPtr AddHelpRequest(const TeamHelpRequestDto& record);
    void UpdateMessages(const std::vector<TeamMessageDto>& records);
    void RemoveMember(const TeamMember& member);
    void RemoveHelpRequest(const TeamHelpRequest& request);
    // Until the service tells of it.
    void SetGiftCollected(const std::string& id);
    void CheckIsCurrent() const;

    TeamMember* FindMember(const std::string& id) const;
    TeamHelpRequest& FillHelpRequest(TeamMember& owner, const TeamHelpRequestDto& record);
    template <class T>
    std::shared_ptr<T> Part(T* part) const {
        return part ? std::shared_ptr<T>(std::const_pointer_cast<Team>(shared_from_this()), part) : nullptr;
    }
    template <class T>
    std::vector<std::shared_ptr<T>> Parts(const std::vector<T*>& parts) const {
        std::vector<std::shared_ptr<T>> shared;
        shared.reserve(parts.size());
        for (T* part : parts) shared.push_back(Part(part));
        return shared;
    }

    TeamsFeature& _feature;
    const std::string _id;
    std::string _name, _description;
    int _capacity = 0, _membersCount = 0, _minLevel = 0, _activityLevel = 0, _score = 0;
    bool _isPrivate = false;
    TeamIcon _icon;
    SkuBundle _helpRequestReward;
    // All that there ever were: screens may hold those that have gone.
    std::vector<std::unique_ptr<TeamMember>> _everyMember;
    std::vector<std::unique_ptr<TeamHelpRequest>> _everyHelpRequest;
    std::vector<std::unique_ptr<TeamMessage>> _everyMessage;
    std::vector<TeamMember*> _members;
    std::vector<TeamHelpRequest*> _helpRequests;
    std::vector<TeamMessage*> _messages;
    std::vector<TeamGiftPtr> _gifts;
    TeamMember* _player = nullptr;
};

}  // namespace Kestrova::Teams
