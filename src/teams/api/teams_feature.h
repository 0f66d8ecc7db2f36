#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/api/messenger.h"
#include "features/api/abstract_feature.h"
#include "teams/api/team.h"
#include "teams/api/team_errors.h"

namespace Kestrova::Analytics {
class IAnalyticsProvider;
}

namespace Kestrova::Teams {

class ITeamsService;

struct TeamsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(TeamsConfig, Features::FeatureConfig)
};

ENGINE_ENUM(PlayerKickedState, std::int32_t, NotKicked = 0, Kicked, KickedNotified)

// A gift that the player has paid for, until the service has confirmed it.
struct UnsentTeamGift {
    ENGINE_RECORD(UnsentTeamGift)
    std::string id;  // by which the service knows one that was sent before
    SkuBundle b;
    std::string n;
    std::int64_t et = 0;  // its end, in Unix seconds
    std::string pt, f;    // payment page and funnel of the purchase
    std::int32_t o = 0;
};
// What the service owes the player for something that he has done, until it has answered.
struct AwaitedTeamReward {
    ENGINE_RECORD(AwaitedTeamReward)
    std::string id;       // by which the service knows a question that is repeated
    std::string w, t, s;  // "help", "collect" or "gift", the team, and the request for help or the gift
};
struct TeamsState {
    ENGINE_RECORD(TeamsState)
    PlayerKickedState ks = PlayerKickedState::NotKicked;
    std::vector<UnsentTeamGift> ug;
    std::vector<AwaitedTeamReward> ar;
};

// What analytics hears of teams.
class TeamsAnalytics final {
public:
    TeamsAnalytics(Analytics::IAnalyticsProvider* provider, IPlayer& player)
        : _provider(provider), _player(player) {}

    void SendIconClicked(const std::string& source) const;
    void SendHelpRequested(const TeamHelpRequest& request) const;
    void SendHelpSent(const TeamHelpRequest& request) const;
    void SendHelpRequestCollected(const TeamHelpRequest& request, const Tracking::FunnelPtr& funnel) const;
    void SendTeamInfoChanged(const Team& team, const std::string& infoType, const std::string& before,
                             const std::string& after) const;
    void SendTeamGiftClaimed(const TeamGift& gift) const;

private:
    Analytics::IAnalyticsProvider* _provider;
    IPlayer& _player;
};

// The player's team, and all that can be done with teams. It asks the service when it comes into force and when somebody
// wants to know; screens that show a team ask again and again. When the service says that the team has gone, or that it has
// thrown the player out, he has no team any more, whatever the question was.
class TeamsFeature final : public Features::AbstractFeature<TeamsConfig, TeamsState> {
public:
    TeamsFeature(Features::FeatureContext& context, ITeamsService& service,
                 Analytics::IAnalyticsProvider* analytics);

    bool HasTeam() const { return _team != nullptr; }
    TeamPtr TryGetTeam() const { return _team; }  // none without one
    // Those of the player to other teams, or of others to his.
    const std::vector<TeamJoinRequestPtr>& JoinRequests() const { return _joinRequests; }
    const TeamsAnalytics& AnalyticsProvider() const { return _analytics; }

    // A notice is due.
    bool WasPlayerKickedFromTeam() const { return !_team && _kicked == PlayerKickedState::Kicked; }
    void DismissKickedFromTeamState();

    // Only for players without a team.
    engine::Task<TeamPtr> CreateTeamAsync(std::string teamName, std::string teamDescription, bool privateTeam,
                                          int teamLevel, TeamIcon icon, engine::CancelToken token);
    // A private team gets a request instead, and the player stays without one.
    engine::Task<void> JoinAsync(std::string teamId, engine::CancelToken token);
    engine::Task<std::vector<TeamPtr>> SuggestTeamsAsync(engine::CancelToken token);
    engine::Task<std::vector<TeamPtr>> SearchTeamsAsync(std::string teamName, engine::CancelToken token);
    engine::Task<void> FetchJoinRequestsAsync(engine::CancelToken token);
    engine::Task<void> FetchStateAsync(engine::CancelToken token);
    // Asks for the player's team anew, and for nothing while the feature is off.
    void Refresh();
    // For the teammates, paid already. It waits for a team and for a connection, also over a restart, and goes out once. It
    // lasts a day at least.
    void GiveToTeammates(SkuBundle gift, std::string name, std::int64_t expirationTime,
                         TeamGiftPurchaseInfo purchaseInfo);
    // What the player has got.
    engine::Task<SkuBundle> ClaimTeamGiftAsync(TeamGiftPtr gift, Tracking::FunnelPtr funnel,
                                               engine::CancelToken token);

protected:
    using AbstractFeature::FetchStateAsync;  // its own state
    engine::Task<void> InitializeAsync(std::shared_ptr<const TeamsConfig>, engine::CancelToken) override;
    engine::Task<void> FetchAsync(std::optional<TeamsState> state, engine::CancelToken token) override;
    std::optional<TeamsState> GetSerializableState() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    friend class Team;
    friend class TeamMember;
    friend class TeamHelpRequest;
    friend class TeamJoinRequest;

    engine::Task<void> CheckHasNoTeam(engine::CancelToken token);
    // For the team's own parts, which have checked that they may.
    engine::Task<void> FetchTeamAsync(TeamPtr team, engine::CancelToken token);
    engine::Task<void> KickMemberAsync(TeamPtr team, TeamMemberPtr member, engine::CancelToken token);
    engine::Task<void> LeaveAsync(TeamPtr team, engine::CancelToken token);
    engine::Task<void> AnswerJoinRequestAsync(int requestId, std::string teamId, bool accept,
                                              engine::CancelToken token);
    engine::Task<void> CancelJoinRequestAsync(int requestId, std::string teamId, engine::CancelToken token);
    engine::Task<void> UpdateMetadataAsync(TeamPtr team, std::string description, bool isPrivate,
                                           int minLevel, engine::CancelToken token);
    engine::Task<TeamHelpRequestPtr> RequestHelpAsync(TeamPtr team, engine::CancelToken token);
    engine::Task<SkuBundle> HelpAsync(TeamHelpRequestPtr request, Tracking::FunnelPtr funnel,
                                      engine::CancelToken token);
    engine::Task<SkuBundle> CollectHelpRewardAsync(TeamHelpRequestPtr request, Tracking::FunnelPtr funnel,
                                                   engine::CancelToken token);
    engine::Task<void> SendMessageAsync(TeamPtr team, std::string text, engine::CancelToken token);
    engine::Task<void> GetMessagesHistoryAsync(TeamPtr team, std::string lastMessageId,
                                               engine::CancelToken token);
    engine::Task<void> CreateTeamGiftAsync(TeamPtr team, SkuBundle gift, std::string bundleName,
                                           std::int64_t expirationTime, TeamGiftPurchaseInfo purchaseInfo,
                                           std::string id, engine::CancelToken token);
    // Gifts that weren't sent, and rewards that weren't paid.
    engine::Task<void> FinishWhatWaits();
    struct Earned {
        std::optional<TeamHelpRequestDto> Help;
        SkuBundle Reward;
    };
    // Asks by the same id until there is an answer, also after a restart, and pays once what it says.
    engine::Task<Earned> EarnAsync(std::string what, TeamPtr team, std::string subject,
                                   Tracking::FunnelPtr funnel, engine::CancelToken token);
    engine::Task<Earned> AskForReward(AwaitedTeamReward awaited, engine::CancelToken token);
    void Pay(const AwaitedTeamReward& awaited, const SkuBundle& reward, const Tracking::FunnelPtr& funnel);
    IPlayer& PlayerInfo() const { return Player(); }

    // Gives the service's answer, and takes notice when it says that the team is lost.
    template <class T>
    engine::Task<T> Watched(TeamPtr team, engine::Task<T> answer);
    void LoseTeam(bool isBlacklisted);
    void UpdateState(const TeamsStateDto& state);
    void SyncJoinRequests(const std::vector<TeamJoinRequestDto>& records, std::string memberId,
                          std::string teamId);
    std::vector<TeamPtr> MakeTeams(const std::vector<TeamDto>& records);
    void SetPlayerKickedState(PlayerKickedState state);
    void ForgetJoinRequest(int requestId);
    template <class TMessage, class... Args>
    void Announce(Args&&... args) {
        Messenger().Send(TMessage(std::forward<Args>(args)...));
    }

    ITeamsService& _service;
    const TeamsAnalytics _analytics;
    TeamPtr _team;
    bool _isTeamKnown = false;  // or that there is none
    std::vector<TeamJoinRequestPtr> _joinRequests;
    PlayerKickedState _kicked = PlayerKickedState::NotKicked;
    std::vector<UnsentTeamGift> _unsentGifts;
    std::vector<AwaitedTeamReward> _awaitedRewards;
    bool _isFinishing = false;
    int _updatesOfWaiting = 0;
};

}  // namespace Kestrova::Teams
