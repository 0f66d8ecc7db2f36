/*
 * Converts a team tournament between its record, the live object and the saved state. Both
 * constructors and FromDto go through RecordOf for the part shared with other trophy tournaments,
 * then through ReadTeammates for the team's own list. ToState goes the other way, so a field that
 * those two read must also be written there, or it is lost on restoring.
 */
#include "core/api/utilities.h"
#include "engine/base/type_builder.h"
#include "tournaments/api/tournament.h"

namespace Kestrova::TeamsTournaments {

ENGINE_DESCRIBE(TeamTournamentTeamDto) {
    FIELD(tid);
    FIELD(n);
    FIELD(ai);
    FIELD(r);
    FIELD(s);
    FIELD(rb);
}
ENGINE_DESCRIBE(TeamTournamentTeammateDto) {
    FIELD(uid);
    FIELD(n);
    FIELD(ai);
    FIELD(r);
    FIELD(s);
    FIELD(rc);
}
ENGINE_DESCRIBE(TeamTournamentDto) {
    FIELD(cid);
    FIELD(tid);
    FIELD(st);
    FIELD(et);
    FIELD(s);
    FIELD(itn);
    FIELD(uid);
    FIELD(mtid);
    FIELD(rc);
    FIELD(teams);
    FIELD(teammates);
}
// Only lss is listed, as the state also passes for a TeamTournamentDto and has its fields from
// there.
ENGINE_DESCRIBE(TeamTournamentState) {
    FIELD(lss);
}

TeamTournament::TeamTournament(Tournaments::ITournamentOwner& owner, const TeamTournamentDto& record,
                               const TournamentsCampaign* campaign)
    : TrophyTournament(owner, campaign) {
    // The common record carries no id, so it is set here; FromDto leaves it as it is.
    SetId(record.tid);
    FromDto(record);
}

TeamTournament::TeamTournament(Tournaments::ITournamentOwner& owner, const TeamTournamentState& state,
                               const TournamentsCampaign* campaign)
    : TrophyTournament(owner, campaign) {
    SetId(state.tid);
    // Unlike a fresh record, a saved one also brings back the confirmed score that ToState put
    // into lss.
    Restore(RecordOf(state), state.lss);
    ReadTeammates(state);
}

Tournaments::TrophyTournament::Record TeamTournament::RecordOf(const TeamTournamentDto& record) {
    Record common{record.st, record.et, record.s, record.mtid};
    for (const TeamTournamentTeamDto& team : record.teams)
        common.ladder.push_back({team.tid, team.n, team.ai, team.r, team.s, 0, team.rb});
    for (const TeamTournamentTeammateDto& mate : record.teammates) {
        // The player's own share is looked up by uid: with uid "b" and teammates "a" at 30 and "b"
        // at 12, the contribution is 12.
        if (mate.uid == record.uid) common.contribution = mate.s;
    }
    return common;
}

void TeamTournament::FromDto(const TeamTournamentDto& record) {
    Read(RecordOf(record));
    ReadTeammates(record);
}

void TeamTournament::ReadTeammates(const TeamTournamentDto& record) {
    _playerId = record.uid;
    _teamId = record.mtid;
    // The new list replaces the old one; without this, each update would append the same teammates
    // again.
    _teammates.clear();
    for (const TeamTournamentTeammateDto& mate : record.teammates) {
        // Entries without a uid are dropped, so an empty _playerId can't match one of them.
        if (mate.uid.empty()) continue;
        _teammates.push_back({mate.uid, mate.n, mate.ai, mate.r, mate.s, mate.rc});
        // Stores a copy, which stays valid when the vector grows and moves its elements.
        if (mate.uid == _playerId) _player = _teammates.back();
    }
}

// The contribution isn't saved by itself: RecordOf works it out again from uid and the teammates.
TeamTournamentState TeamTournament::ToState() const {
    TeamTournamentState state;
    state.cid = CampaignId();
    state.tid = Id();
    state.st = DateTimeUtility::ToUnixTimestamp(StartTime());
    state.et = DateTimeUtility::ToUnixTimestamp(EndTime());
    state.s = Status();
    state.uid = _playerId;
    state.mtid = _teamId;
    state.rc = IsRewardCollected();
    for (const TournamentTeam& row : Teams()) {
        TeamTournamentTeamDto team;
        team.tid = row.Id;
        team.n = row.Name;
        team.ai = row.AvatarIndex;
        team.r = row.Rank;
        team.s = row.Score;
        team.rb = row.Reward;
        state.teams.push_back(std::move(team));
    }
    for (const TournamentTeammate& row : Teammates()) {
        TeamTournamentTeammateDto mate;
        mate.uid = row.Id;
        mate.n = row.Name;
        mate.ai = row.AvatarIndex;
        mate.r = row.Rank;
        mate.s = row.Score;
        mate.rc = row.IsRewardCollected;
        state.teammates.push_back(std::move(mate));
    }
    state.lss = ConfirmedScore();
    return state;
}

}  // namespace Kestrova::TeamsTournaments
