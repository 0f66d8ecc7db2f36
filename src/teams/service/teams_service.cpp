#include "teams/service/teams_service.h"

#include "engine/base/async.h"
#include "engine/base/record.h"
#include "engine/base/type_builder.h"
#include "player/api/player_interfaces.h"
#include "teams/api/team_errors.h"

namespace Kestrova::Teams {

using engine::CancelToken;
using engine::Json;
using engine::Task;
using Http::HttpRequestPriority;

namespace {

constexpr engine::TimeSpan timeLimit(30 * engine::TimeSpan::ticksPerSecond);

Json JsonOf(const SkuBundle& bundle) {
    return engine::toJsonTree(bundle);
}

}  // namespace

// All that any of the answers holds.
struct RestTeamsService::Answer {
    ENGINE_RECORD(Answer)
    std::int32_t result = 0;  // 1 is success
    std::string msg, enc_uid;
    std::vector<TeamJoinRequestDto> applications;
    std::optional<TeamDto> team;
    std::optional<std::vector<TeamDto>> teams;
    std::optional<TeamHelpRequestDto> help;
    std::optional<TeamGiftDto> gifts;
    std::vector<TeamMessageDto> messages;
    std::string hash;
};
ENGINE_DESCRIBE(RestTeamsService::Answer) {
    FIELD(result);
    FIELD(msg);
    FIELD(enc_uid);
    FIELD(applications);
    FIELD(team);
    FIELD(teams);
    FIELD(help);
    FIELD(gifts);
    FIELD(messages);
    FIELD(hash);
}

RestTeamsService::RestTeamsService(IServiceProvider& services, const IUrlResolver& serviceUrlResolver)
    : _player(services.Get<IPlayer>()),
      _tokenProvider(services.Get<Http::IAuthTokenProvider>()),
      _serverTokenProvider(services.Get<Tillwick::IFirebaseApi>().KsTokenProvider()),
      _serviceUrlResolver(serviceUrlResolver),
      _caller(Http::ServiceCaller::Of(services)),
      _http(services.Get<Http::IHttpClientFactory>().CreateClient("Teams")) {
    _http->timeout = timeLimit;
}

Task<RestTeamsService::Answer> RestTeamsService::Ask(Question question, CancelToken token) {
    // Without a connection nobody signs in, and the tokens wait for that.
    const engine::CancelSource limited = engine::CancelSource::linked({token});
    limited.cancelAfter(timeLimit);
    const std::string user = co_await _tokenProvider.GetTokenAsync(false, limited.token());
    const std::string server = co_await _serverTokenProvider.GetTokenAsync(false, limited.token());

    Http::ServiceAddress address(_serviceUrlResolver.Resolve(question.path), _caller);
    address.Add("l", _player.Level());
    for (const auto& [name, value] : question.parameters) address.Add(name, value);
    const std::string method = !question.method.empty() ? question.method : question.body ? "POST" : "GET";
    const auto request = Http::MakeServiceRequest(method, address, question.priority);
    if (!question.id.empty()) request->headers.set("xguid", question.id);
    if (!user.empty()) request->headers.set("token", user);
    if (!server.empty()) request->headers.set("serverToken", server);
    if (question.body) request->content = engine::HttpContent(question.body->write(), "application/json");
    Answer answer;
    try {
        answer = co_await Http::SendAsync<Answer>(*_http, request, limited.token());
    } catch (const engine::Error& error) {
        if (error.kind() != engine::ErrorKind::HttpRequest && error.kind() != engine::ErrorKind::Format)
            throw;
        throw TeamsException(question.tag + " failed").withInner(error);
    }
    if (answer.result != 1) throw TeamsRefusal(answer.msg);
    co_return answer;
}

Task<void> RestTeamsService::Tell(Question question, CancelToken token) {
    co_await Ask(std::move(question), std::move(token));
}

Task<TeamsStateDto> RestTeamsService::AskForState(Question question, CancelToken token) {
    Answer answer = co_await Ask(std::move(question), std::move(token));
    if (!answer.team) throw TeamsException("Team data is NULL");
    co_return TeamsStateDto{std::move(*answer.team), std::move(answer.enc_uid),
                            std::move(answer.applications)};
}

Task<std::vector<TeamDto>> RestTeamsService::AskForTeams(Question question, CancelToken token) {
    Answer answer = co_await Ask(std::move(question), std::move(token));
    if (!answer.teams) throw TeamsException("Team data is NULL");
    co_return std::move(*answer.teams);
}

Task<TeamHelpRequestDto> RestTeamsService::AskForHelp(Question question, CancelToken token) {
    Answer answer = co_await Ask(std::move(question), std::move(token));
    if (!answer.help) throw TeamsException("Help request data is NULL");
    co_return std::move(*answer.help);
}

Task<TeamGiftDto> RestTeamsService::AskForGift(Question question, CancelToken token) {
    Answer answer = co_await Ask(std::move(question), std::move(token));
    if (!answer.gifts) throw TeamsException("Gift data is NULL");
    co_return std::move(*answer.gifts);
}

// Teams -----------------------------------------------------------------------------------------------------------------

Task<TeamsStateDto> RestTeamsService::CreateAsync(std::string teamName, std::string teamDescription,
                                                  bool privateTeam, int requiredLevel, TeamIcon icon,
                                                  CancelToken token) {
    Json body = Json::object();
    body.set("name", teamName).set("description", teamDescription).set("isPrivate", privateTeam);
    body.set("requiredLevel", requiredLevel)
        .set("icon", icon.IconId)
        .set("iconBackground", icon.BackgroundColor);
    body.set("dgroup", _player.DiffGroup())
        .set("userName", _player.Name())
        .set("userIcon", _player.AvatarIndex());
    return AskForState({"/teams/create", "CreateAsync", std::move(body)}, std::move(token));
}

Task<TeamsStateDto> RestTeamsService::JoinAsync(std::string teamId, CancelToken token) {
    Json body = Json::object();
    body.set("teamId", teamId).set("name", _player.Name()).set("icon", _player.AvatarIndex());
    return AskForState({"/teams/join", "JoinAsync", std::move(body)}, std::move(token));
}

Task<void> RestTeamsService::LeaveAsync(std::string teamId, CancelToken token) {
    return Tell({"/teams/leave", "LeaveAsync", Json::object().set("teamId", teamId)}, std::move(token));
}

Task<TeamsStateDto> RestTeamsService::FetchStateAsync(CancelToken token) {
    return AskForState(
        {.path = "/teams/current-team", .tag = "FetchStateAsync", .priority = HttpRequestPriority::Normal},
        std::move(token));
}

Task<TeamDto> RestTeamsService::GetAsync(std::string teamId, CancelToken token) {
    co_return (co_await AskForState({.path = "/teams/team",
                                     .tag = "GetAsync",
                                     .parameters = {{"teamId", teamId}},
                                     .priority = HttpRequestPriority::Normal},
                                    std::move(token)))
        .team;
}

Task<std::vector<TeamDto>> RestTeamsService::SearchAsync(std::string teamName, CancelToken token) {
    return AskForTeams({.path = "/teams/search", .tag = "SearchAsync", .parameters = {{"name", teamName}}},
                       std::move(token));
}

Task<std::vector<TeamDto>> RestTeamsService::SuggestAsync(CancelToken token) {
    return AskForTeams({"/teams/suggest", "SuggestAsync"}, std::move(token));
}

Task<TeamDto> RestTeamsService::UpdateAsync(std::string teamId, std::string teamDescription, bool privateTeam,
                                            int requiredLevel, CancelToken token) {
    Json body = Json::object();
    body.set("teamId", teamId).set("description", teamDescription).set("isPrivate", privateTeam);
    body.set("requiredLevel", requiredLevel);
    Question question{"/teams/update-team-data", "UpdateAsync", std::move(body)};
    question.method = "PATCH";
    co_return (co_await AskForState(std::move(question), std::move(token))).team;
}

// Who may join ----------------------------------------------------------------------------------------------------------

Task<std::vector<TeamJoinRequestDto>> RestTeamsService::GetJoinRequestsAsync(CancelToken token) {
    Answer answer = co_await Ask({.path = "/teams/applications",
                                  .tag = "GetJoinRequestsAsync",
                                  .priority = HttpRequestPriority::Normal},
                                 std::move(token));
    co_return std::move(answer.applications);
}

Task<void> RestTeamsService::ApproveJoinRequestAsync(std::string teamId, int joinRequestId, bool approve,
                                                     CancelToken token) {
    Json body = Json::object();
    body.set("teamId", teamId).set("applicationId", joinRequestId).set("isApproved", approve);
    return Tell({"/teams/process_application", "ApproveJoinRequestAsync", std::move(body)}, std::move(token));
}

Task<void> RestTeamsService::CancelJoinRequestAsync(std::string teamId, int joinRequestId,
                                                    CancelToken token) {
    return Tell({"/teams/cancel_application", "CancelJoinRequestAsync",
                 Json::object().set("teamId", teamId).set("applicationId", joinRequestId)},
                std::move(token));
}

Task<void> RestTeamsService::KickMemberAsync(std::string teamId, std::string playerId, CancelToken token) {
    return Tell({"/teams/remove_user", "KickMemberAsync",
                 Json::object().set("teamId", teamId).set("playerId", playerId)},
                std::move(token));
}

// Help ------------------------------------------------------------------------------------------------------------------

Task<TeamHelpRequestDto> RestTeamsService::RequestHelpAsync(std::string teamId, CancelToken token) {
    TeamHelpRequestDto help = co_await AskForHelp(
        {"/teams/help", "RequestHelpAsync", Json::object().set("teamId", teamId)}, std::move(token));
    if (help.id.empty()) throw TeamsException("Invalid help request identifier");
    if (help.uid.empty()) throw TeamsException("Invalid member identifier");
    co_return help;
}

Task<TeamHelpRequestDto> RestTeamsService::HelpAsync(std::string teamId, std::string helpRequestId,
                                                     std::string id, CancelToken token) {
    Question question{"/teams/help/update", "HelpAsync",
                      Json::object().set("teamId", teamId).set("helpId", helpRequestId)};
    question.id = std::move(id);
    return AskForHelp(std::move(question), std::move(token));
}

Task<TeamHelpRequestDto> RestTeamsService::CollectHelpRewardAsync(std::string teamId,
                                                                  std::string helpRequestId, std::string id,
                                                                  CancelToken token) {
    Question question{"/teams/help/collect", "CollectHelpRewardAsync",
                      Json::object().set("teamId", teamId).set("helpId", helpRequestId)};
    question.id = std::move(id);
    return AskForHelp(std::move(question), std::move(token));
}

// Chat ------------------------------------------------------------------------------------------------------------------

Task<std::vector<TeamMessageDto>> RestTeamsService::SendMessageAsync(std::string message, CancelToken token) {
    Answer answer = co_await Ask(
        {"/teams/update_chat", "SendMessageAsync", Json::object().set("message", message)}, std::move(token));
    co_return std::move(answer.messages);
}

Task<std::vector<TeamMessageDto>> RestTeamsService::GetMessageHistoryAsync(std::string lastMessageId,
                                                                           CancelToken token) {
    Answer answer =
        co_await Ask({.path = "/teams/get_chat",
                      .tag = "GetMessageHistoryAsync",
                      .parameters = {{"hash", _messagesHistoryHash}, {"lastMessageId", lastMessageId}},
                      .priority = HttpRequestPriority::Normal},
                     std::move(token));
    _messagesHistoryHash = answer.hash;
    co_return std::move(answer.messages);
}

// Gifts -----------------------------------------------------------------------------------------------------------------

Task<TeamGiftDto> RestTeamsService::CreateGiftForTeammatesAsync(SkuBundle reward, std::string bundleName,
                                                                std::int64_t expirationTime,
                                                                TeamGiftPurchaseInfo purchaseInfo,
                                                                std::string id, CancelToken token) {
    Json body = Json::object();
    body.set("bundle", JsonOf(reward)).set("bundleName", bundleName).set("expirationTime", expirationTime);
    body.set("page_type", purchaseInfo.PaymentPageType).set("funnel_id", purchaseInfo.FunnelId);
    body.set("option_id", purchaseInfo.OptionId);
    Question question{"/teams/gift/create", "CreateGiftForTeammatesAsync", std::move(body)};
    question.id = std::move(id);
    return AskForGift(std::move(question), std::move(token));
}

Task<TeamGiftDto> RestTeamsService::ClaimTeammateRewardAsync(std::string giftId, std::string id,
                                                             CancelToken token) {
    Question question{"/teams/gift/collect", "ClaimTeammateRewardAsync",
                      Json::object().set("giftId", giftId)};
    question.id = std::move(id);
    return AskForGift(std::move(question), std::move(token));
}

}  // namespace Kestrova::Teams
