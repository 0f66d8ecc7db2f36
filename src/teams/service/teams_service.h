#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "cloud/api/cloud.h"
#include "data/api/http_client.h"
#include "data/api/url_resolver.h"
#include "engine/base/object.h"
#include "host/api/service_request.h"
#include "teams/api/team.h"

namespace Kestrova::Teams {

// The game's server for teams. Refusals are the errors of team_errors.h.
class ITeamsService {
public:
    virtual ~ITeamsService() = default;
    virtual engine::Task<TeamsStateDto> CreateAsync(std::string teamName, std::string teamDescription,
                                                    bool privateTeam, int requiredLevel, TeamIcon icon,
                                                    engine::CancelToken token) = 0;
    virtual engine::Task<TeamsStateDto> JoinAsync(std::string teamId, engine::CancelToken token) = 0;
    virtual engine::Task<void> LeaveAsync(std::string teamId, engine::CancelToken token) = 0;
    virtual engine::Task<TeamsStateDto> FetchStateAsync(engine::CancelToken token) = 0;
    virtual engine::Task<TeamDto> GetAsync(std::string teamId, engine::CancelToken token) = 0;
    virtual engine::Task<std::vector<TeamJoinRequestDto>> GetJoinRequestsAsync(engine::CancelToken token) = 0;
    virtual engine::Task<std::vector<TeamDto>> SearchAsync(std::string teamName,
                                                           engine::CancelToken token) = 0;
    virtual engine::Task<std::vector<TeamDto>> SuggestAsync(engine::CancelToken token) = 0;
    virtual engine::Task<TeamDto> UpdateAsync(std::string teamId, std::string teamDescription,
                                              bool privateTeam, int requiredLevel,
                                              engine::CancelToken token) = 0;
    virtual engine::Task<void> ApproveJoinRequestAsync(std::string teamId, int joinRequestId, bool approve,
                                                       engine::CancelToken token) = 0;
    virtual engine::Task<void> CancelJoinRequestAsync(std::string teamId, int joinRequestId,
                                                      engine::CancelToken token) = 0;
    virtual engine::Task<void> KickMemberAsync(std::string teamId, std::string playerId,
                                               engine::CancelToken token) = 0;
    virtual engine::Task<TeamHelpRequestDto> RequestHelpAsync(std::string teamId,
                                                              engine::CancelToken token) = 0;
    // Here and below, the server does what it is asked by the same id only once, and answers the same again.
    virtual engine::Task<TeamHelpRequestDto> HelpAsync(std::string teamId, std::string helpRequestId,
                                                       std::string id, engine::CancelToken token) = 0;
    virtual engine::Task<TeamHelpRequestDto> CollectHelpRewardAsync(std::string teamId,
                                                                    std::string helpRequestId, std::string id,
                                                                    engine::CancelToken token) = 0;
    virtual engine::Task<std::vector<TeamMessageDto>> SendMessageAsync(std::string message,
                                                                       engine::CancelToken token) = 0;
    virtual engine::Task<std::vector<TeamMessageDto>> GetMessageHistoryAsync(std::string lastMessageId,
                                                                             engine::CancelToken token) = 0;
    virtual engine::Task<TeamGiftDto> CreateGiftForTeammatesAsync(SkuBundle reward, std::string bundleName,
                                                                  std::int64_t expirationTime,
                                                                  TeamGiftPurchaseInfo purchaseInfo,
                                                                  std::string id,
                                                                  engine::CancelToken token) = 0;
    virtual engine::Task<TeamGiftDto> ClaimTeammateRewardAsync(std::string giftId, std::string id,
                                                               engine::CancelToken token) = 0;
};

class RestTeamsService final : public engine::Object, public ITeamsService {
public:
    RestTeamsService(IServiceProvider& services, const IUrlResolver& serviceUrlResolver);
    ~RestTeamsService() override { _http->dispose(); }

    engine::Task<TeamsStateDto> CreateAsync(std::string teamName, std::string teamDescription,
                                            bool privateTeam, int requiredLevel, TeamIcon icon,
                                            engine::CancelToken token) override;
    engine::Task<TeamsStateDto> JoinAsync(std::string teamId, engine::CancelToken token) override;
    engine::Task<void> LeaveAsync(std::string teamId, engine::CancelToken token) override;
    engine::Task<TeamsStateDto> FetchStateAsync(engine::CancelToken token) override;
    engine::Task<TeamDto> GetAsync(std::string teamId, engine::CancelToken token) override;
    engine::Task<std::vector<TeamJoinRequestDto>> GetJoinRequestsAsync(engine::CancelToken token) override;
    engine::Task<std::vector<TeamDto>> SearchAsync(std::string teamName, engine::CancelToken token) override;
    engine::Task<std::vector<TeamDto>> SuggestAsync(engine::CancelToken token) override;
    engine::Task<TeamDto> UpdateAsync(std::string teamId, std::string teamDescription, bool privateTeam,
                                      int requiredLevel, engine::CancelToken token) override;
    engine::Task<void> ApproveJoinRequestAsync(std::string teamId, int joinRequestId, bool approve,
                                               engine::CancelToken token) override;
    engine::Task<void> CancelJoinRequestAsync(std::string teamId, int joinRequestId,
                                              engine::CancelToken token) override;
    engine::Task<void> KickMemberAsync(std::string teamId, std::string playerId,
                                       engine::CancelToken token) override;
    engine::Task<TeamHelpRequestDto> RequestHelpAsync(std::string teamId, engine::CancelToken token) override;
    engine::Task<TeamHelpRequestDto> HelpAsync(std::string teamId, std::string helpRequestId, std::string id,
                                               engine::CancelToken token) override;
    engine::Task<TeamHelpRequestDto> CollectHelpRewardAsync(std::string teamId, std::string helpRequestId,
                                                            std::string id,
                                                            engine::CancelToken token) override;
    engine::Task<std::vector<TeamMessageDto>> SendMessageAsync(std::string message,
                                                               engine::CancelToken token) override;
    engine::Task<std::vector<TeamMessageDto>> GetMessageHistoryAsync(std::string lastMessageId,
                                                                     engine::CancelToken token) override;
    engine::Task<TeamGiftDto> CreateGiftForTeammatesAsync(SkuBundle reward, std::string bundleName,
                                                          std::int64_t expirationTime,
                                                          TeamGiftPurchaseInfo purchaseInfo, std::string id,
                                                          engine::CancelToken token) override;
    engine::Task<TeamGiftDto> ClaimTeammateRewardAsync(std::string giftId, std::string id,
                                                       engine::CancelToken token) override;

    // For testers; only their console calls these.
    engine::Task<TeamHelpRequestDto> CreateHelpRequestAsync(std::string teamId, std::string memberId,
                                                            engine::CancelToken token);
    engine::Task<TeamHelpRequestDto> CompleteHelpRequestAsync(std::string teamId, std::string helpRequestId,
                                                              engine::CancelToken token);
    engine::Task<void> DeleteAsync(std::string teamId, engine::CancelToken token);
    engine::Task<void> RemoveUserFromBlacklistAsync(std::string teamId, std::string userId,
                                                    engine::CancelToken token);
    engine::Task<TeamDto> AddMembersAsync(std::string teamId, int amount, engine::CancelToken token);

private:
    struct Question {
        std::string path, tag;
        std::optional<engine::Json> body = {};
        std::vector<std::pair<std::string, std::string>> parameters = {};
        Http::HttpRequestPriority priority = Http::HttpRequestPriority::Foreground;
        std::string method = {};  // else a POST with a body and a GET without
        std::string id = {};      // repeated questions have that of the first one
    };
    struct Answer;
    // The whole answer, or what the service has refused it with.
    engine::Task<Answer> Ask(Question question, engine::CancelToken token);
    engine::Task<TeamsStateDto> AskForState(Question question, engine::CancelToken token);
    engine::Task<void> Tell(Question question, engine::CancelToken token);
    engine::Task<TeamHelpRequestDto> AskForHelp(Question question, engine::CancelToken token);
    engine::Task<std::vector<TeamDto>> AskForTeams(Question question, engine::CancelToken token);
    engine::Task<TeamGiftDto> AskForGift(Question question, engine::CancelToken token);

    IPlayer& _player;
    Http::IAuthTokenProvider &_tokenProvider, &_serverTokenProvider;
    const IUrlResolver& _serviceUrlResolver;
    const Http::ServiceCaller _caller;
    std::shared_ptr<engine::HttpClient> _http;
    std::string _messagesHistoryHash;  // of the last page that came
};

}  // namespace Kestrova::Teams
