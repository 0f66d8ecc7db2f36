/*
 * Keeps a team with its members, help requests, messages and gifts, and fills them from the
 * records the service sends. Members, requests and messages are owned by the _every lists, from
 * which nothing is erased here, while _members, _helpRequests and _messages point to those that
 * count at present. That way an object somebody still holds stays valid after it has left the
 * team. Actions check what can be checked locally and then go to the TeamsFeature, which asks the
 * service and writes the answer back into these objects. Handing out the team uses
 * shared_from_this, so it must already be owned by a shared pointer.
 */
#include "teams/api/team.h"

#include <algorithm>
#include <limits>

#include "core/api/utilities.h"
#include "engine/base/async.h"
#include "engine/base/past_time.h"
#include "player/api/player_interfaces.h"
#include "teams/api/team_messages.h"
#include "teams/api/teams_feature.h"

namespace Kestrova::Teams {

using engine::CancelToken;
using engine::DateTime;
using engine::Task;
using engine::TimeSpan;

namespace {

DateTime TimeOf(std::int64_t seconds) {
    return DateTimeUtility::FromUnixTimestamp(seconds, DateTime::min());
}

// The pointer stays good when the list grows, because the vector moves only the owning pointers
// and not the parts. An unknown id gives null.
template <class T>
T* FindPart(const std::vector<std::unique_ptr<T>>& parts, const std::string& id) {
    const auto found = std::ranges::find_if(parts, [&](const auto& part) { return part->Id() == id; });
    return found == parts.end() ? nullptr : found->get();
}

}  // namespace

// Members ---------------------------------------------------------------------------------------------------------------

void TeamMember::FromDto(const TeamMemberDto& record) {
    _name = record.n;
    _level = record.l;
    _brilliancePoints = record.bp;
    _helpAmount = record.ha;
    _role = record.r;
    _avatarIndex = record.a;
    _isOnline = record.o;
}

// Compares objects, not ids. A team filled without a player id has no _player, so none of its
// members counts as the player there.
bool TeamMember::IsPlayer() const {
    return _team._player == this;
}
// For the player himself the name, level and picture come live from PlayerInfo, so a change shows
// at once and not only with the next record.
std::string TeamMember::Name() const {
    return IsPlayer() ? _team._feature.PlayerInfo().Name() : _name;
}
int TeamMember::Level() const {
    return IsPlayer() ? _team._feature.PlayerInfo().Level() : _level;
}
int TeamMember::AvatarIndex() const {
    return IsPlayer() ? _team._feature.PlayerInfo().AvatarIndex() : _avatarIndex;
}
TeamHelpRequestPtr TeamMember::HelpRequest() const {
    return _team.Part(_helpRequest);
}
Task<void> TeamMember::KickAsync(CancelToken token) {
    return _team._feature.KickMemberAsync(_team.shared_from_this(), _team.Part(this), std::move(token));
}
Task<void> TeamMember::LeaveAsync(CancelToken token) {
    return _team._feature.LeaveAsync(_team.shared_from_this(), std::move(token));
}

// Requests for help -----------------------------------------------------------------------------------------------------

bool TeamHelpRequest::FromDto(const TeamHelpRequestDto& record) {
    const DateTime created = TimeOf(record.ct);
    // The exchange stores the new time and compares it with the old one. A record with ct 100
    // after one with 100 is the same request; one with 250 is a new one, and FillHelpRequest
    // announces it.
    const bool isNew = created != std::exchange(_createTime, created);
    _status = record.s;
    _collectTime = TimeOf(record.crt);
    _refreshTime = TimeOf(record.rt);
    _cooldown = TimeSpan::fromSeconds(record.cd);
    _collectCooldown = TimeSpan::fromSeconds(record.rc);
    // The reward (r) goes to the owner who collects, the bonus (cr) to the one who helps.
    _reward = record.r;
    _helpBonus = record.cr;
    _progress = {record.p, record.pmax};
    _canHelp = record.he;
    return isNew;
}

TeamPtr TeamHelpRequest::Team() const {
    return _team.shared_from_this();
}
TeamMemberPtr TeamHelpRequest::Owner() const {
    return _team.Part(&_owner);
}
TimeSpan TeamHelpRequest::TimeSinceUpdate() const {
    return engine::PastTime(_refreshTime).ago();
}
TimeSpan TeamHelpRequest::Cooldown() const {
    const bool isCollected = _status == TeamHelpRequestStatus::Collected;
    // After collecting, the wait runs from the collect time, before that from the refresh time.
    // With a cooldown of 3600 s and a refresh 600 s ago, 3000 s are left; after 4000 s the result
    // would be -400 s and is raised to zero, which CanRequestHelp compares with exactly.
    const TimeSpan left = isCollected ? _collectCooldown - engine::PastTime(_collectTime).ago()
                                      : _cooldown - engine::PastTime(_refreshTime).ago();
    return std::max(left, TimeSpan::zero());
}
bool TeamHelpRequest::CanHelp() const {
    return _status == TeamHelpRequestStatus::Default && !_owner.IsPlayer() && _canHelp;
}
// The progress isn't looked at here; CanRequestHelp adds that test itself.
bool TeamHelpRequest::CanCollectReward() const {
    return _status == TeamHelpRequestStatus::Default && _owner.IsPlayer();
}
Task<SkuBundle> TeamHelpRequest::HelpAsync(Tracking::FunnelPtr funnel, CancelToken token) {
    // This is no coroutine, so the error reaches the caller at the call and not when the task is
    // awaited. CollectRewardAsync does the same.
    if (!CanHelp()) throw engine::Error::invalidOperation("The player can't help with this request.");
    return _team._feature.HelpAsync(_team.Part(this), std::move(funnel), std::move(token));
}
Task<SkuBundle> TeamHelpRequest::CollectRewardAsync(Tracking::FunnelPtr funnel, CancelToken token) {
    if (!CanCollectReward())
        throw engine::Error::invalidOperation("The player can't collect the reward of this request.");
    return _team._feature.CollectHelpRewardAsync(_team.Part(this), std::move(funnel), std::move(token));
}

// Messages, gifts, requests to join -------------------------------------------------------------------------------------

void TeamMessage::FromDto(const TeamMessageDto& record) {
    _type = record.type;
    _text = record.text;
    _createTime = TimeOf(record.ts);
    _owner = record.owner;
    _ownerName = record.ownerName;
    _localizationKey = record.localizationKey;
}
bool TeamMessage::IsPlayerMessage() const {
    // Other types of message may carry the player's id as owner as well, so the type is tested
    // too.
    return _team._player && _team._player->Id() == _owner && _type == TeamMessageType::Message;
}
TimeSpan TeamMessage::TimeSinceUpdate() const {
    return engine::utcNow() - _createTime;
}
TeamMemberPtr TeamMessage::TryGetMessageOwnerMember() const {
    // Only present members are searched, so a sender who has left isn't found; _ownerName still
    // holds his name from the record.
    return _team.Part(_team.FindMember(_owner));
}

TeamGift::TeamGift(const TeamGiftDto& record)
    : Id(record.id),
      OwnerId(record.owner),
      OwnerName(record.ownerName),
      TeamId(record.teamId),
      ExpirationTime(TimeOf(record.expirationTime)),
      CreateTime(TimeOf(record.createdAt)),
      LastUpdateTime(TimeOf(record.updatedAt)),
      Status(record.status),
      Gift(record.bundle),
      GiftName(record.bundleName),
      IsCollected(record.isCollected),
      Type(record.type),
      PaymentPageType(record.page_type),
      FunnelId(record.funnel_id),
      OptionId(record.option_id) {}

Task<void> TeamJoinRequest::AcceptAsync(CancelToken token) {
    // Only ids are passed on, as the request holds no team object. Accepting and declining are the
    // same question with a different flag, and the feature drops the request from its list once
    // the service has answered.
    return _feature.AnswerJoinRequestAsync(_id, _teamId, true, std::move(token));
}
Task<void> TeamJoinRequest::DeclineAsync(CancelToken token) {
    return _feature.AnswerJoinRequestAsync(_id, _teamId, false, std::move(token));
}
Task<void> TeamJoinRequest::CancelAsync(CancelToken token) {
    return _feature.CancelJoinRequestAsync(_id, _teamId, std::move(token));
}

// The team --------------------------------------------------------------------------------------------------------------

TeamMember* Team::FindMember(const std::string& id) const {
    const auto found =
        std::ranges::find_if(_members, [&](const TeamMember* member) { return member->Id() == id; });
    return found == _members.end() ? nullptr : *found;
}

// The order matters: members first, then the player among them, then the announcements, then the
// help requests, which need their owners. Lists the record leaves out (m, hr, gifts) stay as they
// were.
void Team::FromDto(const TeamDto& record, const std::string& playerId) {
    _name = record.n;
    _description = record.d;
    _capacity = record.cap;
    // Taken from the record and not from the length of _members, which can be empty while the
    // record brings no list.
    _membersCount = record.mc;
    _isPrivate = record.p;
    _minLevel = record.l;
    _activityLevel = record.a;
    _icon = {record.icon, record.iconBg};
    _helpRequestReward = record.hs;
    std::vector<TeamMember*> joined;
    if (record.m) {
        std::vector<TeamMember*> members;
        for (const TeamMemberDto& each : *record.m) {
            if (each.uid.empty()) continue;
            // Looks among the present members, so somebody who left and came back gets a new
            // object and is announced again.
            TeamMember* member = FindMember(each.uid);
            if (!member) {
                member = _everyMember.emplace_back(std::make_unique<TeamMember>(*this, each.uid)).get();
                joined.push_back(member);
            }
            member->FromDto(each);
            if (std::ranges::find(members, member) == members.end()) members.push_back(member);
        }
        // Replaces the whole list: whoever the record doesn't name is no longer a member, though
        // his object lives on in _everyMember.
        _members = std::move(members);
    }
    // An empty or unfamiliar id leaves _player as it is. Records that come without a player id,
    // such as the answer to a change of metadata, rely on this.
    if (TeamMember* player = playerId.empty() ? nullptr : FindMember(playerId)) _player = player;
    // Announced only now, so that listeners find the full list and IsPlayer already answers
    // correctly.
    for (TeamMember* member : joined)
        _feature.Announce<TeamMemberJoinedMessage>(shared_from_this(), Part(member));
    if (record.hr) {
        std::vector<TeamHelpRequest*> requests;
        for (const TeamHelpRequestDto& each : *record.hr) {
            TeamMember* owner = each.id.empty() ? nullptr : FindMember(each.uid);
            // A request without an id, or whose owner isn't a present member, is passed over.
            if (owner) requests.push_back(&FillHelpRequest(*owner, each));
        }
        _helpRequests = std::move(requests);
    }
    if (record.gifts) {
        _gifts.clear();
        for (const TeamGiftDto& each : *record.gifts) {
            if (each.teamId == _id && !each.id.empty()) _gifts.push_back(std::make_shared<TeamGift>(each));
        }
    }
    // The sum of the levels, for instance 40 + 25 + 100 = 165. It is added up in 64 bits and then
    // clamped, so that it can't overflow an int.
    std::int64_t score = 0;
    for (const TeamMember* member : _members) score += member->Level();
    _score = static_cast<int>(std::clamp<std::int64_t>(score, 0, std::numeric_limits<int>::max()));
}

TeamHelpRequest& Team::FillHelpRequest(TeamMember& owner, const TeamHelpRequestDto& record) {
    TeamHelpRequest* request = FindPart(_everyHelpRequest, record.id);
    // The owner of a request is fixed when it is made, so the same id under another owner needs an
    // object of its own.
    if (!request || &request->_owner != &owner) {
        request =
            _everyHelpRequest.emplace_back(std::make_unique<TeamHelpRequest>(*this, owner, record.id)).get();
    }
    // This link outlasts RemoveHelpRequest: the collected request leaves the list, but
    // CanRequestHelp still reads its cooldown from here.
    owner._helpRequest = request;
    if (request->FromDto(record))
        _feature.Announce<TeamHelpRequestedMessage>(shared_from_this(), Part(request));
    return *request;
}

TeamHelpRequestPtr Team::AddHelpRequest(const TeamHelpRequestDto& record) {
    TeamMember* owner = FindMember(record.uid);
    if (!owner) throw TeamsException("The team " + _id + " doesn't have member " + record.uid);
    TeamHelpRequest& request = FillHelpRequest(*owner, record);
    // The service may name a request that is already listed; it has been refilled above and must
    // not appear twice.
    if (std::ranges::find(_helpRequests, &request) == _helpRequests.end()) _helpRequests.push_back(&request);
    return Part(&request);
}

// A known message is refilled in place and keeps its position; a new one goes to the end, in the
// order of the records. Overlapping answers therefore don't double anything.
void Team::UpdateMessages(const std::vector<TeamMessageDto>& records) {
    for (const TeamMessageDto& record : records) {
        if (record.id.empty()) continue;
        TeamMessage* message = FindPart(_everyMessage, record.id);
        if (!message) {
            message = _everyMessage.emplace_back(std::make_unique<TeamMessage>(*this, record.id)).get();
            _messages.push_back(message);
        }
        message->FromDto(record);
    }
}

void Team::RemoveMember(const TeamMember& member) {
    std::erase(_members, &member);
}
void Team::RemoveHelpRequest(const TeamHelpRequest& request) {
    std::erase(_helpRequests, &request);
}
void Team::SetGiftCollected(const std::string& id) {
    const auto gift = std::ranges::find(_gifts, id, [](const TeamGiftPtr& each) { return each->Id; });
    if (gift == _gifts.end()) return;
    // A changed copy takes the place of the old gift. Whoever still holds the old pointer goes on
    // seeing the gift as it was.
    const auto collected = std::make_shared<TeamGift>(**gift);
    collected->IsCollected = true;
    *gift = collected;
}

bool Team::CanRequestHelp() const {
    if (!_player) return false;
    const TeamHelpRequest* last = _player->_helpRequest;
    if (!last) return true;
    // The next one would take the place of what the team has collected.
    const IntProgress progress = last->Progress();
    // With 5 of 5 pieces and the reward not collected the answer is no, even when the cooldown is
    // over. With 3 of 5 only the cooldown decides.
    const bool isOwed = last->CanCollectReward() && progress.Value >= progress.MaxValue;
    return !isOwed && last->Cooldown() == TimeSpan::zero();
}

void Team::CheckIsCurrent() const {
    // Compares objects: a search result with the same id is not the current team.
    if (_feature.TryGetTeam().get() != this)
        throw TeamsException("The team " + _id + " is not a current player team.");
}

// Works for a team that isn't the player's own too, so there is no CheckIsCurrent; FetchTeamAsync
// tells the two cases apart.
Task<void> Team::FetchStateAsync(CancelToken token) {
    return _feature.FetchTeamAsync(shared_from_this(), std::move(token));
}
Task<void> Team::SendMessageAsync(std::string text, CancelToken token) {
    CheckIsCurrent();
    return _feature.SendMessageAsync(shared_from_this(), std::move(text), std::move(token));
}
Task<void> Team::GetMessagesHistoryAsync(std::string lastMessageId, CancelToken token) {
    CheckIsCurrent();
    return _feature.GetMessagesHistoryAsync(shared_from_this(), std::move(lastMessageId), std::move(token));
}
Task<TeamHelpRequestPtr> Team::RequestHelpAsync(CancelToken token) {
    CheckIsCurrent();
    return _feature.RequestHelpAsync(shared_from_this(), std::move(token));
}
Task<void> Team::UpdateMetadataAsync(std::string description, bool isPrivate, int minLevel,
                                     CancelToken token) {
    if (_feature.TryGetTeam().get() != this) throw TeamsException("Team instance is not a current team.");
    return _feature.UpdateMetadataAsync(shared_from_this(), std::move(description), isPrivate, minLevel,
                                        std::move(token));
}
Task<void> Team::CreateGiftForTeammatesAsync(SkuBundle gift, std::string bundleName,
                                             std::int64_t expirationTime, TeamGiftPurchaseInfo purchaseInfo,
                                             std::string id, CancelToken token) {
    CheckIsCurrent();
    return _feature.CreateTeamGiftAsync(shared_from_this(), std::move(gift), std::move(bundleName),
                                        expirationTime, std::move(purchaseInfo), std::move(id),
                                        std::move(token));
}

std::string Team::ToString() const {
    // Counts the members at hand, which may differ from _membersCount.
    return "{" + _name + " (" + _id + "), " + std::to_string(_members.size()) + " members}";
}

}  // namespace Kestrova::Teams
