#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/past_time.h"
#include "features/api/feature_transactions.h"
#include "tournaments/api/tournament_records.h"

// Tournaments as the player sees them: for a few days players, or teams, compete for trophies, which each word found in a
// level earns.

namespace Kestrova::Tournaments {

class TournamentsCampaign;
class TrophyTournament;

// A place of the ladder, with who stands on it: a player or a team.
struct TournamentMember {
    std::string Id, Name;
    int AvatarIndex = 0, Rank = 0, Score = 0;
    std::int64_t LastScoreUpdate = 0;
    SkuBundle Reward;
};
using TournamentTeam = TournamentMember;

// The feature that holds a tournament.
class ITournamentOwner {
public:
    virtual ~ITournamentOwner() = default;
    virtual Logging::ILogger& TournamentLogger() = 0;
    virtual bool RefusesScore() const = 0;
    // `scoreAdded` counts from now on; `pendingAdded` is the change of what an unfinished level holds.
    virtual void InvokeTournamentProgressChanged(TrophyTournament& tournament, int scoreAdded,
                                                 int pendingAdded, const Tracking::FunnelPtr& funnel) = 0;
    virtual void InvokeTournamentExpired(TrophyTournament& tournament) = 0;
};

// The features that hold tournaments, for whoever earns trophies: ask for all of them.
//
//     for (ITrophyTournaments* tournaments : services.GetAll<ITrophyTournaments>()) {
//         tournaments->Give(5, funnel);
//     }
class ITrophyTournaments {
public:
    virtual ~ITrophyTournaments() = default;
    // None while there is none, or while the feature is off.
    virtual std::shared_ptr<TrophyTournament> Current() const = 0;
    // The device is offline, or the last score couldn't be sent: trophies don't count now.
    virtual bool IsHeldUp() const = 0;
    // Without a connection, too: they are told later.
    virtual bool CountsOffline() const { return true; }
    // The tournament for which words earn trophies now.
    std::shared_ptr<TrophyTournament> Open() const;
    // For what was promised: it counts also when the last score couldn't be sent.
    void Give(int trophies, const Tracking::FunnelPtr& funnel) const;
    bool IsReachable() const;
    // For each word that is found.
    virtual int TrophiesPerWord() const = 0;
    // The player's variable that counts the levels whose trophies have counted.
    virtual const char* LevelCountVariable() const = 0;
    virtual const char* Name() const = 0;  // for logs
};

// What both kinds of tournaments have in common. The score that is shown consists of what the service has confirmed and
// of what it hasn't heard of yet, so nothing is lost or sent twice when an answer gets lost. Holders share it: it may
// outlive its time, and then takes no more score.
class TrophyTournament : public Features::IFeatureTransactionCallbacks {
public:
    TrophyTournament(ITournamentOwner& owner, const TournamentsCampaign* campaign)
        : _owner(&owner), _campaign(campaign) {}
    TrophyTournament(const TrophyTournament&) = delete;

    const std::string& Id() const { return _id; }
    int CampaignId() const;
    // None when the configuration doesn't know it.
    const TournamentsCampaign* Campaign() const { return _campaign; }
    engine::DateTime StartTime() const { return _startTime; }
    engine::DateTime EndTime() const { return _endTime; }  // DateTime::max() for none
    engine::TimeSpan TimeLeft() const;
    TournamentStatus Status() const { return _status; }
    bool IsActive() const;
    bool IsExpired() const;
    bool IsRewardCollected() const { return _isRewardCollected; }
    bool CanCollectReward() const { return IsExpired() && !_isRewardCollected; }

    // The first place first.
    const std::vector<TournamentMember>& Ladder() const { return _ladder; }
    // The player, or his team. None when the ladder has never had him.
    const TournamentMember* Own() const { return _own ? &*_own : nullptr; }
    int Rank() const { return _own ? _own->Rank : 0; }
    int Score() const { return _own ? _own->Score : 0; }
    const SkuBundle& Reward() const { return _own ? _own->Reward : SkuBundle::Empty(); }
    // The message that follows the reward of the final rank.
    std::optional<int> TryGetInapp() const;

    // With the tag of an open transaction it waits there until that is committed.
    void AddScore(const std::string& tag, int count, const Tracking::FunnelPtr& funnel);
    Features::FeatureTransactionManager& Transactions();
    std::string ToString() const;

    // For the feature that holds it.
    void Update();
    void SetRewardCollected() { _isRewardCollected = true; }
    void Leave() { _owner = nullptr; }
    int UnsentScore() const { return _unsent; }
    // After the end the service takes no more.
    bool HasToSend() const { return _unsent > 0 && _status != TournamentStatus::Finished; }
    // Whether the service may have got some of it already: ask before sending again.
    bool IsUncertain() const { return _uncertain > 0; }
    int BeginSending() { return _uncertain = _unsent; }
    // The service has taken it, or has refused it.
    void EndSending(int count, bool isTaken);

protected:
    struct Record {
        std::int64_t st = 0, et = 0;
        TournamentStatus s = TournamentStatus::Undefined;
        std::string ownId;
        std::vector<TournamentMember> ladder;
        int contribution = 0;  // of the player alone, as the service knows it
    };
    void SetId(std::string id) { _id = std::move(id); }
    void Read(Record record);
    // What was saved, with the own score that was shown then.
    void Restore(Record record, int confirmedScore);
    int ConfirmedScore() const { return _confirmed; }

private:
    void OnTransactionStart(const std::string&, const Tracking::FunnelPtr&) override {}
    void OnTransactionCommit(const std::string& tag, std::int32_t items,
                             const Tracking::FunnelPtr& funnel) override;
    void OnTransactionRollback(const std::string& tag, std::int32_t items,
                               const Tracking::FunnelPtr& funnel) override;
    // The device's clock is ahead: the service has just said that there is time left.
    bool IsOvertime() const;
    bool TakesScore(const char* methodName) const;
    void TakeOver(Record& record);
    TournamentMember* OwnInLadder();
    void AddToOwn(int count);

    ITournamentOwner* _owner;
    const TournamentsCampaign* _campaign;
    std::string _id, _ownId;
    engine::DateTime _startTime, _endTime = engine::DateTime::max();
    engine::PastTime _lastRead;
    TournamentStatus _status = TournamentStatus::Undefined;
    std::vector<TournamentMember> _ladder;
    std::optional<TournamentMember> _own;
    int _confirmed = 0, _contribution = 0, _unsent = 0, _uncertain = 0;
    bool _isRewardCollected = false, _isExpiryTold = false;
    std::unique_ptr<Features::FeatureTransactionManager> _transactions;
};

// Players against each other.
class Tournament final : public TrophyTournament {
public:
    Tournament(ITournamentOwner& owner, const TournamentDto& record, const TournamentsCampaign* campaign);
    Tournament(ITournamentOwner& owner, const TournamentState& state, const TournamentsCampaign* campaign);

    const std::vector<TournamentMember>& Members() const { return Ladder(); }
    const TournamentMember* Player() const { return Own(); }

    void FromDto(const TournamentDto& record);
    TournamentState ToState() const;

private:
    static Record RecordOf(const TournamentDto& record);

    std::string _playerId;
};
using TournamentPtr = std::shared_ptr<Tournament>;

}  // namespace Kestrova::Tournaments

namespace Kestrova::TeamsTournaments {

using Tournaments::TournamentsCampaign, Tournaments::TournamentTeam;

struct TournamentTeammate {
    std::string Id, Name;
    int AvatarIndex = 0, Rank = 0, Score = 0;  // what he has won for the team
    bool IsRewardCollected = false;
};

// Teams against each other. The players' trophies count for their teams.
class TeamTournament final : public Tournaments::TrophyTournament {
public:
    TeamTournament(Tournaments::ITournamentOwner& owner, const TeamTournamentDto& record,
                   const TournamentsCampaign* campaign);
    TeamTournament(Tournaments::ITournamentOwner& owner, const TeamTournamentState& state,
                   const TournamentsCampaign* campaign);

    const std::vector<TournamentTeam>& Teams() const { return Ladder(); }
    const TournamentTeam* MyTeam() const { return Own(); }
    const std::vector<TournamentTeammate>& Teammates() const { return _teammates; }
    const TournamentTeammate* Player() const { return _player ? &*_player : nullptr; }
    // Who has won nothing for his team has no share in its prize. Trophies that the service hasn't heard of count, too.
    bool HasContributed() const { return _player && _player->Score + UnsentScore() > 0; }

    void FromDto(const TeamTournamentDto& record);
    TeamTournamentState ToState() const;

private:
    static Record RecordOf(const TeamTournamentDto& record);
    void ReadTeammates(const TeamTournamentDto& record);

    std::string _playerId, _teamId;
    std::vector<TournamentTeammate> _teammates;
    std::optional<TournamentTeammate> _player;
};
using TeamTournamentPtr = std::shared_ptr<TeamTournament>;

}  // namespace Kestrova::TeamsTournaments
