/*
 * Keeps the player's standing in a tournament, together with trophies that the service hasn't
 * confirmed yet. Score comes in through Give or AddScore, goes into the local ladder at once and
 * into _unsent, and then the owner is told, so that it can save and send. Answers of the service
 * come back through Read and saves through Restore; both use TakeOver and then settle what is
 * still unsent. Update tells the owner of the end. ToState and the constructor from a state have
 * to stay each other's counterpart.
 */
#include "tournaments/api/tournament.h"

#include <algorithm>

#include "core/api/logging.h"
#include "core/api/utilities.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "host/api/network.h"
#include "tournaments/tournaments_campaign.h"

namespace Kestrova::Tournaments {

using engine::DateTime;

ENGINE_DESCRIBE(TournamentMemberDto) {
    FIELD(uid);
    FIELD(s);
    FIELD(n);
    FIELD(a);
    FIELD(r);
    FIELD(lsu);
    FIELD(rb);
}
ENGINE_DESCRIBE(TournamentDto) {
    FIELD(id);
    FIELD(tid);
    FIELD(st);
    FIELD(et);
    FIELD(s);
    FIELD(uid);
    FIELD(rc);
    FIELD(users);
}
ENGINE_DESCRIBE(TournamentState) {
    FIELD(lss);
}

bool ITrophyTournaments::IsReachable() const {
    return CountsOffline() || Tillwick::HasInternet();
}

// Stricter than Give: while the tournaments are held up, for instance because the last score
// couldn't be sent, none is opened, yet trophies that are given directly may still count.
std::shared_ptr<TrophyTournament> ITrophyTournaments::Open() const {
    auto tournament = Current();
    return tournament && tournament->IsActive() && !IsHeldUp() && IsReachable() ? tournament : nullptr;
}

void ITrophyTournaments::Give(int trophies, const Tracking::FunnelPtr& funnel) const {
    const auto tournament = Current();
    if (tournament && tournament->IsActive() && IsReachable()) tournament->AddScore({}, trophies, funnel);
}

// What both kinds have in common

int TrophyTournament::CampaignId() const {
    return _campaign ? _campaign->Id() : 0;
}

engine::TimeSpan TrophyTournament::TimeLeft() const {
    return std::max(_endTime - engine::utcNow(), engine::TimeSpan::zero());
}

bool TrophyTournament::IsActive() const {
    const DateTime now = engine::utcNow();
    return _status == TournamentStatus::Running && _startTime < now && !IsExpired();
}

bool TrophyTournament::IsExpired() const {
    return _status == TournamentStatus::Finished || (engine::utcNow() >= _endTime && !IsOvertime());
}

// The end has passed, but a recent answer still said Running. With an end at 12:00 and such an
// answer at 12:03, the tournament stays active until 12:08, unless another answer comes before.
bool TrophyTournament::IsOvertime() const {
    return _status == TournamentStatus::Running && _lastRead >= _endTime &&
           _lastRead.ago() < engine::TimeSpan::fromMinutes(5);
}

std::optional<int> TrophyTournament::TryGetInapp() const {
    if (_status != TournamentStatus::Finished || !_campaign || !_own) return std::nullopt;
    return _campaign->TryGetInapp(_own->Rank);
}

Features::FeatureTransactionManager& TrophyTournament::Transactions() {
    if (!_transactions) {
        if (!_owner) throw engine::Error::invalidOperation("The player has left this tournament.");
        _transactions =
            std::make_unique<Features::FeatureTransactionManager>(_owner->TournamentLogger(), *this);
    }
    return *_transactions;
}

std::string TrophyTournament::ToString() const {
    return engine::format("{{Id={0}, State={1}, TimeLeft={2}, RewardCollected={3}}}",
                          {_id, engine::enumName(_status), TimeLeft(), _isRewardCollected});
}

// An example: _contribution is 42, _unsent and _uncertain are 8, and the answer says 47. Five have
// arrived, so _unsent becomes 3, and the 47 in the new ladder is raised to 50 again. The clamp
// never takes off more than was in doubt, nor adds anything when the service reports less.
void TrophyTournament::Read(Record record) {
    TakeOver(record);
    _lastRead = engine::utcNow();
    // Looks at the status, the end and the read time set just above, so it has to follow them.
    // Update may then ask once more.
    if (IsOvertime()) _isExpiryTold = false;
    const TournamentMember* own = OwnInLadder();
    if (!own) return;
    // What has come on top of the player's last known trophies are those whose answer got lost.
    _unsent -= std::clamp(record.contribution - _contribution, 0, _uncertain);
    _uncertain = 0;
    _contribution = record.contribution;
    _confirmed = own->Score;
    _own = *own;
    // Also after the end: he has won them in time, whatever has kept the service from hearing of them.
    if (_unsent > 0) AddToOwn(_unsent);
}

// The saved score includes unsent trophies: 50 with 42 confirmed makes _unsent and _uncertain 8,
// and the next Read finds out how many of them arrived. _lastRead stays as it is, since a save is
// no answer of the service.
void TrophyTournament::Restore(Record record, int confirmedScore) {
    TakeOver(record);
    const TournamentMember* own = OwnInLadder();
    if (!own) return;
    _own = *own;
    _confirmed = std::min(confirmedScore, own->Score);
    _contribution = record.contribution;
    // Nobody knows whether a request was on its way when the game ended.
    _unsent = _uncertain = own->Score - _confirmed;
}

void TrophyTournament::TakeOver(Record& record) {
    _ownId = std::move(record.ownId);
    _startTime = DateTimeUtility::FromUnixTimestamp(record.st, DateTime::min());
    _endTime = DateTimeUtility::FromUnixTimestamp(record.et, DateTime::max());
    _status = record.s;
    _ladder = std::move(record.ladder);
    // Otherwise an empty _ownId would match a member without an id in OwnInLadder.
    std::erase_if(_ladder, [](const TournamentMember& member) { return member.Id.empty(); });
}

TournamentMember* TrophyTournament::OwnInLadder() {
    const auto own = std::ranges::find(_ladder, _ownId, &TournamentMember::Id);
    return own == _ladder.end() ? nullptr : &*own;
}

// Needs _own to be set. With 50, 45 and 40 in the ladder, 7 more for the last make it 50, 47, 45:
// he gets rank 2 and the reward of the second place. The sort is stable, so on a tie he stays
// behind those who stood before him.
void TrophyTournament::AddToOwn(int count) {
    _own->Score += count;
    TournamentMember* own = OwnInLadder();
    if (!own) return;
    own->Score = _own->Score;
    // Rewards and ranks belong to the places, not to who stands there.
    std::vector<SkuBundle> rewards;
    for (const TournamentMember& member : _ladder) rewards.push_back(member.Reward);
    std::ranges::stable_sort(_ladder, std::greater(), &TournamentMember::Score);
    for (std::size_t i = 0; i < _ladder.size(); ++i) {
        _ladder[i].Rank = static_cast<int>(i) + 1;
        _ladder[i].Reward = rewards[i];
    }
    // Sorting has moved the members, so the pointer from above may show somebody else now.
    _own = *OwnInLadder();
}

// Has to come before the answer to the same request is read: Read settles what is uncertain by
// itself, and in the other order the count would be subtracted twice. A refused count stays in
// _unsent for another attempt.
void TrophyTournament::EndSending(int count, bool isTaken) {
    _uncertain = 0;
    if (!isTaken) return;
    _unsent -= count;
    _confirmed += count;
}

// The owner is checked first, since even the warnings need its logger. A refusal by the owner
// itself is not logged here.
bool TrophyTournament::TakesScore(const char* methodName) const {
    // Left during a level: the next tournament is another one.
    if (!_owner) return false;
    Logging::ILogger& logger = _owner->TournamentLogger();
    if (!IsActive()) {
        Logging::Log(logger, Logging::LogLevel::Warning, {},
                     "{MethodName} called on a not active tournament: ({TournamentId}) ({Status})",
                     methodName, _id, engine::enumName(_status));
        return false;
    }
    if (!_own) {
        Logging::Log(logger, Logging::LogLevel::Warning, {},
                     "{MethodName} called without an own place in the ladder", methodName);
        return false;
    }
    return !_owner->RefusesScore();
}

// Without a tag the trophies count at once. With one they only wait in the transaction, and
// neither the score nor _unsent changes before OnTransactionCommit; if nobody has called
// Transactions() yet, they are dropped.
void TrophyTournament::AddScore(const std::string& tag, int count, const Tracking::FunnelPtr& funnel) {
    if (!TakesScore("AddScore")) return;
    if (count < 1) {
        Logging::Warning(_owner->TournamentLogger(), "AddScore called with non-positive count");
        return;
    }
    if (tag.empty()) {
        _unsent += count;
        AddToOwn(count);
    } else if (!_transactions || !_transactions->TryAddItems(tag, count)) {
        return;
    }
    Logging::Log(_owner->TournamentLogger(), Logging::LogLevel::Trace, {},
                 "Tournament {TournamentId} progress changed (+{ProgressDelta})", _id, count);
    _owner->InvokeTournamentProgressChanged(*this, tag.empty() ? count : 0, tag.empty() ? 0 : count, funnel);
}

// Turns pending trophies into score, hence the same number with both signs. If the tournament has
// ended in the meantime, TakesScore turns them away.
void TrophyTournament::OnTransactionCommit(const std::string&, std::int32_t items,
                                           const Tracking::FunnelPtr& funnel) {
    if (!TakesScore("OnTransactionCommit") || items < 1) return;
    _unsent += items;
    AddToOwn(items);
    _owner->InvokeTournamentProgressChanged(*this, items, -items, funnel);
}

void TrophyTournament::OnTransactionRollback(const std::string&, std::int32_t items,
                                             const Tracking::FunnelPtr& funnel) {
    if (!TakesScore("OnTransactionRollback") || items < 1) return;
    _owner->InvokeTournamentProgressChanged(*this, 0, -items, funnel);
}

// In overtime this waits for a minute after the last answer. The flag is set before the owner is
// told, because the refresh that follows may clear it through Read when the service still says
// Running; then the next minute begins.
void TrophyTournament::Update() {
    if (!_owner || _isExpiryTold || _isRewardCollected || engine::utcNow() < _endTime) return;
    if (IsOvertime() && _lastRead.ago() < engine::TimeSpan::fromMinutes(1)) return;
    _isExpiryTold = true;
    _owner->InvokeTournamentExpired(*this);
}

// Players against each other

Tournament::Tournament(ITournamentOwner& owner, const TournamentDto& record,
                       const TournamentsCampaign* campaign)
    : TrophyTournament(owner, campaign) {
    SetId(record.tid);
    FromDto(record);
}

Tournament::Tournament(ITournamentOwner& owner, const TournamentState& state,
                       const TournamentsCampaign* campaign)
    : TrophyTournament(owner, campaign), _playerId(state.uid) {
    SetId(state.tid);
    Record record = RecordOf(state);
    // RecordOf has taken the player's own score, which in a save includes unsent trophies. The
    // contribution must be the confirmed part only.
    record.contribution = state.lss;
    Restore(std::move(record), state.lss);
}

TrophyTournament::Record Tournament::RecordOf(const TournamentDto& record) {
    Record common{record.st, record.et, record.s, record.uid};
    for (const TournamentMemberDto& user : record.users) {
        // Filled by position, in an order that differs from that of the described fields; two
        // swapped numbers might still compile.
        common.ladder.push_back({user.uid, user.n, user.a, user.r, user.s, user.lsu, user.rb});
        if (user.uid == record.uid) common.contribution = user.s;
    }
    return common;
}

void Tournament::FromDto(const TournamentDto& record) {
    _playerId = record.uid;
    Read(RecordOf(record));
}

TournamentState Tournament::ToState() const {
    TournamentState state;
    state.id = CampaignId();
    state.tid = Id();
    state.st = DateTimeUtility::ToUnixTimestamp(StartTime());
    state.et = DateTimeUtility::ToUnixTimestamp(EndTime());
    state.s = Status();
    state.uid = _playerId;
    state.rc = IsRewardCollected();
    for (const TournamentMember& member : Members()) {
        TournamentMemberDto user;
        user.uid = member.Id;
        user.s = member.Score;
        user.n = member.Name;
        user.a = member.AvatarIndex;
        user.r = member.Rank;
        user.lsu = member.LastScoreUpdate;
        user.rb = member.Reward;
        state.users.push_back(std::move(user));
    }
    state.lss = ConfirmedScore();
    return state;
}

}  // namespace Kestrova::Tournaments
