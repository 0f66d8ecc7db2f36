/*
 * Fetches boards and level win rates over HTTP and turns the answers into values for the game.
 * Both services build an address, send a GET request and pass the result code through
 * ThrowUnlessSuccessful, so a refusal by the service is logged and reaches the caller as an
 * exception. FetchAsync then builds a LeaderboardState with exactly one row marked as the
 * player's, but leaves the ranks to UpdateRanks.
 */
#include "tournaments/leaderboards/leaderboard_services.h"

#include "engine/base/type_builder.h"

namespace Kestrova::Leaderboard {
namespace {

struct LeaderboardMemberResponse {
    ENGINE_RECORD(LeaderboardMemberResponse)
    std::string uid, n;
    std::int32_t i = 0, l = 0, gp = 0;  // avatar, level, brilliance points
};
struct LeaderboardRequestResponse {
    ENGINE_RECORD(LeaderboardRequestResponse)
    std::int64_t leaderboard_updated_ts = 0;
    // Starts at 0, so an answer that brings no result counts as a failure.
    std::int32_t result = 0;
    std::string msg;
    // Optional in order to tell a missing list from an empty one. The first is an error, while the
    // second gives a board with only the player on it.
    std::optional<std::vector<LeaderboardMemberResponse>> leaderboard;
};
ENGINE_DESCRIBE(LeaderboardMemberResponse) {
    FIELD(uid);
    FIELD(n);
    FIELD(i);
    FIELD(l);
    FIELD(gp);
}
ENGINE_DESCRIBE(LeaderboardRequestResponse) {
    FIELD(leaderboard_updated_ts);
    FIELD(result);
    FIELD(msg);
    FIELD(leaderboard);
}

engine::Error LeaderboardException(std::string message) {
    return engine::Error(engine::ErrorKind::InvalidOperation, std::move(message))
        .withTypeName("LeaderboardException");
}

// 1 means success, for boards and win rates alike.
void ThrowUnlessSuccessful(Logging::ILogger& logger, const char* methodName, int result,
                           const std::string& message) {
    // Other codes are logged with the name of the calling method, and the service's own message
    // becomes the text of the exception.
    if (result == 1) return;
    Logging::Log(logger, Logging::LogLevel::Error, {}, "{MethodName} failed: {Response} ({ResponseCode})",
                 methodName, message, result);
    throw LeaderboardException(message);
}

bool IsRegional(BoardPeriod period) {
    return period == BoardPeriod::RegionWeek || period == BoardPeriod::RegionMonth ||
           period == BoardPeriod::RegionAllTime;
}

}  // namespace

LeaderboardRestService::LeaderboardRestService(IServiceProvider& services, std::string serviceUrl)
    : _player(services.Get<IPlayer>()),
      _caller(Http::ServiceCaller::Of(services)),
      _serviceUrl(Http::CompleteServiceUrl(std::move(serviceUrl), "leaderboard/list/")),
      _logger(services.Get<Logging::ILoggerFactory>().CreateLogger("Leaderboard")),
      _http(services.Get<Http::IHttpClientFactory>("Authorized").CreateClient("Leaderboard")) {
    // Boards may take up to 30 seconds, while the win rate below gets only 5.
    _http->timeout = engine::TimeSpan::fromSeconds(30);
}

engine::Task<LeaderboardStatePtr> LeaderboardRestService::FetchAsync(BoardType type, BoardPeriod period,
                                                                     engine::CancelToken token) {
    Http::ServiceAddress address(_serviceUrl, _caller);
    // The period travels as its number, so the values of BoardPeriod are part of the agreement
    // with the service and can't be renumbered freely.
    address.Add("leaderboardType", static_cast<int>(period))
        .Add("leaderboardPoints", type == BoardType::Brilliance ? "genius_points" : "levels_per_period");
    // The country is sent only for regional periods, where it says which region is meant.
    if (IsRegional(period)) address.Add("countryCode", _player.Country());
    address.Add("level", _player.Level());
    LeaderboardRequestResponse answer;
    try {
        answer = co_await Http::SendAsync<LeaderboardRequestResponse>(
            *_http, Http::MakeServiceRequest("GET", address, Http::HttpRequestPriority::Foreground), token);
    } catch (const engine::Error& error) {
        // Only HTTP failures are wrapped, with the cause kept inside. Errors of other kinds go on
        // to the caller unchanged.
        if (error.kind() != engine::ErrorKind::HttpRequest) throw;
        throw LeaderboardException("Failed to fetch leaderboard state").withInner(error);
    }
    // Checked before the list, so that a refusal carries the service's message instead of the one
    // about parsing.
    ThrowUnlessSuccessful(*_logger, "FetchAsync", answer.result, answer.msg);
    if (!answer.leaderboard) throw LeaderboardException("Failed to parse response");

    auto board = std::make_shared<LeaderboardState>();
    board->Timestamp = answer.leaderboard_updated_ts;
    board->Type = type;
    board->Period = period;
    LeaderboardMember* player = nullptr;
    // The pointer to the player's row must survive the emplace_back calls, which would leave it
    // dangling if the vector grew. The extra place is for the row added when the player is
    // missing: 50 rows need room for 51.
    board->Members.reserve(answer.leaderboard->size() + 1);
    for (LeaderboardMemberResponse& row : *answer.leaderboard) {
        LeaderboardMember& member = board->Members.emplace_back();
        // The id has to be compared before the next line moves it out of the row. If it occurred
        // twice, the last row would be the one marked.
        if (row.uid == _player.UserId()) player = &member;
        member.Id = std::move(row.uid);
        member.Name = std::move(row.n);
        member.AvatarIndex = row.i;
        member.Level = row.l;
        member.Brilliance = row.gp;
    }
    // A player who isn't on the list gets a row of his own at the end, so PlayerIndex finds him on
    // every board from here. AddBoard later fills in his name, avatar, level and points.
    if (!player) player = &board->Members.emplace_back();
    player->IsPlayer = true;
    co_return board;
}

}  // namespace Kestrova::Leaderboard

namespace Kestrova::LevelWinRate {
namespace {

struct LevelWinRateRequestResponse {
    ENGINE_RECORD(LevelWinRateRequestResponse)
    std::int32_t result = 0;
    std::string msg;
    float winRate = 0;
};
ENGINE_DESCRIBE(LevelWinRateRequestResponse) {
    FIELD(result);
    FIELD(msg);
    FIELD(winRate);
}

}  // namespace

LevelWinRateRestService::LevelWinRateRestService(IServiceProvider& services, const std::string& serviceUrl)
    : _caller(Http::ServiceCaller::Of(services)),
      _logger(services.Get<Logging::ILoggerFactory>().CreateLogger("LevelWinRate")),
      _http(services.Get<Http::IHttpClientFactory>("Authorized").CreateClient("LevelWinRate")) {
    _http->timeout = engine::TimeSpan::fromSeconds(5);
    // The address in GetLevelWinRateAsync is relative and is completed from this one, unlike the
    // full address that FetchAsync uses.
    _http->baseAddress = engine::Uri::parse(serviceUrl);
}

// HTTP errors aren't wrapped here as they are in FetchAsync, so callers must expect them as they
// come.
engine::Task<float> LevelWinRateRestService::GetLevelWinRateAsync(int level, std::string language,
                                                                  engine::CancelToken token) {
    Http::ServiceAddress address("leaderboard/level-winrate", _caller);
    address.Add("l", level);
    // Without a language the parameter is left out altogether rather than sent empty.
    if (!language.empty()) address.Add("lang", language);
    const auto answer = co_await Http::SendAsync<LevelWinRateRequestResponse>(
        *_http, Http::MakeServiceRequest("GET", address, Http::HttpRequestPriority::Foreground), token);
    // The helper sits in an unnamed namespace, so it can be used here only because both services
    // share one source file.
    Leaderboard::ThrowUnlessSuccessful(*_logger, "GetLevelWinRateAsync", answer.result, answer.msg);
    co_return answer.winRate;
}

}  // namespace Kestrova::LevelWinRate
