/*
 * Talks to the tournaments service over HTTP, for tournaments of players and of teams. The shared
 * client builds a request from one of four Action descriptions, sends it, sorts failures into
 * TournamentException flags and hands back JSON. The service class of either kind then checks the
 * shape of that JSON and turns it into a record. The player id found in an answer is remembered
 * and goes into the digest of later score requests. When the service doesn't know the tournament,
 * the result is an empty Answer and not an exception.
 */
#include "tournaments/service/tournament_service.h"

#include <algorithm>
#include <numeric>

#include "engine/base/async.h"
#include "engine/base/record.h"

namespace Kestrova::Tournaments {

using engine::CancelToken;
using engine::Json;
using engine::Task;

TournamentException::TournamentException(std::string message, int flags)
    : Error(engine::ErrorKind::General, std::move(message), {}, flags) {
    // `Is` compares this very text, so the two must change together. It recognises the error by
    // its name even where it is held as a plain engine::Error.
    withTypeName("TournamentException");
}

bool TournamentException::Is(const engine::Error& error) {
    return error.typeName() == "TournamentException";
}

// Both kinds

struct TournamentsClient::Action {
    const char* Name;
    std::string Path;
    Http::HttpRequestPriority Priority;
    const char* Failure;
    // The first set is for a missing connection, the second for whatever else goes wrong while
    // sending or parsing.
    int ConnectionFlags, RequestFlags;  // of failures on the way
};

// MakeRequest and Ask recognise an action by its address, not by its fields. Pass these four
// objects themselves: a copy of `Join` or `AddScore` would be handled as an ordinary action.
const TournamentsClient::Action TournamentsClient::Join{"JoinAsync",
                                                        "add_user",
                                                        Http::HttpRequestPriority::Normal,
                                                        "Failed to join a tournament",
                                                        TournamentException::HttpError,
                                                        TournamentException::HttpError};
const TournamentsClient::Action TournamentsClient::Fetch{"FetchAsync",
                                                         "tournament",
                                                         Http::HttpRequestPriority::Normal,
                                                         "Failed to fetch tournament state",
                                                         TournamentException::HttpError,
                                                         TournamentException::HttpError};
// The one action that asks for a retry after any failure on the way, with or without a connection.
const TournamentsClient::Action TournamentsClient::AddScore{
    "UpdateProgressAsync",
    "update_score",
    Http::HttpRequestPriority::Normal,
    "Failed to update tournament progress",
    TournamentException::ShouldRetry | TournamentException::NoInternet | TournamentException::HttpError,
    TournamentException::ShouldRetry | TournamentException::HttpError};
// Runs at foreground priority, unlike the other three. `NoInternet` lets the caller tell a lost
// connection from other failures, which Join and Fetch don't distinguish.
const TournamentsClient::Action TournamentsClient::Collect{
    "CollectRewardAsync",
    "collect",
    Http::HttpRequestPriority::Foreground,
    "Failed to collect reward",
    TournamentException::NoInternet | TournamentException::HttpError,
    TournamentException::HttpError};

TournamentsClient::TournamentsClient(std::string name, Logging::ILoggerFactory& loggers,
                                     Http::IHttpClientFactory& http, IPlayer& player, Options options)
    : _logger(loggers.CreateLogger(name)),
      _http(http.CreateClient(name)),
      _player(player),
      _options(std::move(options)) {
    if (_options.ServiceUrl.empty()) throw engine::Error::argumentNull("ServiceUrl");
    // The slash at the end matters when a relative path is resolved against this address: without
    // it the last segment would be replaced and not extended.
    _http->baseAddress = engine::Uri::parse(Http::CompleteServiceUrl(_options.ServiceUrl, "tournaments/"));
    _http->timeout = engine::TimeSpan::fromSeconds(30);
}

// The subclass's AddFirst and AddLast enclose the parameters of the action. A team's score request
// adds `tournamentType`, `batchId`, `score`, `level` and `blob` in this order. `id` is ignored for
// Join, and `score` for all but AddScore.
engine::HttpRequestPtr TournamentsClient::MakeRequest(const Action& action, const std::string& id,
                                                      int score) const {
    Http::ServiceAddress address = AddressOf(action.Path);
    AddFirst(address);
    if (&action == &Join) {
        address.Add("level", _player.Level());
    } else {
        address.Add("batchId", id);
    }
    if (&action == &AddScore) {
        address.Add("score", score);
        address.Add("level", _player.Level());
        // Uses the player id that Ask kept from an earlier answer, and the same level that is sent
        // beside it. The two levels must agree, so they are read in one go with no wait between.
        address.Add("blob", Http::ScoreDigest(_playerId, id, _player.Level(), _options.ScoreKey));
    }
    AddLast(address);
    return Http::MakeServiceRequest("GET", address, action.Priority);
}

Task<Json> TournamentsClient::Ask(const Action& action, std::string id, int score, CancelToken token) {
    Json answer;
    try {
        // Parsing is inside the try too, so text that can't be parsed is reported as a failed
        // request.
        answer = Json::parse(co_await Http::SendForTextAsync(*_http, MakeRequest(action, id, score), token));
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // Cancelling isn't a failure of the service, so it passes through unchanged and gets no
        // flags.
        if (error.isCancelled()) throw;
        const bool isOffline = Http::IsConnectionError(error);
        // For AddScore a lost connection gives `ShouldRetry`, `NoInternet` and `HttpError`; an
        // error status gives the same without `NoInternet`.
        TournamentException failure(action.Failure, isOffline ? action.ConnectionFlags : action.RequestFlags);
        failure.withInner(error);
        throw failure;
    }
    if (!answer.isObject()) {
        Logging::Log(*_logger, Logging::LogLevel::Error, {}, "{MethodName} failed: result is NULL",
                     action.Name);
        throw TournamentException("Request result in empty");
    }
    const std::string message = answer["msg"].text();
    const std::int64_t result = answer["result"].integer();
    // Score that comes too late is answered with the final standings.
    const bool isOver = &action == &AddScore && message == "TOURNAMENT_ENDED";
    // Results up to 1 count as success. A 2 with TOURNAMENT_ENDED is let through for AddScore and
    // read like any other answer, while for Fetch the same reply is a refusal.
    if (result > 1 && !isOver) {
        Logging::Log(*_logger, Logging::LogLevel::Information, {},
                     "{MethodName} failed: {Response} ({ResponseCode})", action.Name, message, result);
        const Http::ServiceRefusal refusal = Http::RefusalOf(message);
        // The null value is what both services test for before they return an empty Answer.
        if (refusal == Http::ServiceRefusal::NotFound) co_return Json();
        // A final refusal carries no flags, so nobody is told to repeat it; the remaining refusals
        // ask for a retry. `HttpError` is left out because the service did answer.
        throw TournamentException(message, refusal == Http::ServiceRefusal::Final
                                               ? TournamentException::None
                                               : TournamentException::ShouldRetry);
    }
    // An answer without an id leaves the known one in place. Refusals never get this far, so they
    // don't change it either.
    if (const std::string playerId = answer["enc_uid"].text(); !playerId.empty()) _playerId = playerId;
    co_return answer;
}

// Who joins has no id yet.
void TournamentsClient::CheckIsAbout(const std::string& id, const Json& tournament) {
    // With an empty id any tournament is accepted. Otherwise `tid` must match, or the standings of
    // one tournament would be stored as those of another.
    if (id.empty() || tournament["tid"].text() == id) return;
    // What was asked may have been done all the same.
    throw TournamentException("The answer is about another tournament",
                              TournamentException::ShouldRetry | TournamentException::HttpError);
}

// Players

RestTournamentService::RestTournamentService(Logging::ILoggerFactory& loggers, Http::IHttpClientFactory& http,
                                             IPlayer& player, Segments::ISegmentQueryable& segments,
                                             std::string nameless, Options options)
    : TournamentsClient("Tournaments", loggers, http, player, std::move(options)),
      _segments(segments),
      _nameless(std::move(nameless)) {}

void RestTournamentService::AddLast(Http::ServiceAddress& address) const {
    std::vector<std::int32_t> ids;
    // Read again for each request, so a change of segments shows in the next one.
    for (const auto& segment : _segments.Query()->Members()) ids.push_back(segment->Id());
    address.AddList("s", ids);
}

Task<RestTournamentService::Answer> RestTournamentService::Ask(const Action& action, std::string id,
                                                               int score, CancelToken token) {
    const Json answer = co_await TournamentsClient::Ask(action, id, score, std::move(token));
    if (answer.isNull()) co_return Answer();
    const Json& tournament = answer["tournament"];
    // Checked before the conversion and the loops below, which rely on `users` being a list.
    if (!tournament["users"].isArray()) throw TournamentException("Failed to parse response");
    CheckIsAbout(id, tournament);
    const auto record = std::make_shared<TournamentDto>(engine::fromJson<TournamentDto>(tournament));
    // Taken from this answer and not from the remembered id. If it is missing, no member counts as
    // the player, and the loop below leaves `rc` false.
    record->uid = answer["enc_uid"].text();
    record->rc = false;
    for (const Json& user : tournament["users"].elements()) {
        if (!record->uid.empty() && user["uid"].text() == record->uid) record->rc = user["rc"].flag();
    }
    // Has to follow the setting of `uid`, by which it finds the player among the members.
    CheckProfiles(*record);
    co_return Answer(record);
}

void RestTournamentService::CheckProfiles(TournamentDto& record) {
    constexpr int avatarCount = 24;
    bool isOutdated = false;
    for (TournamentMemberDto& member : record.users) {
        // A copy of what the service sent, for the comparison after the fields are overwritten.
        const TournamentMemberDto sent = member;
        const bool isPlayer = !record.uid.empty() && member.uid == record.uid;
        if (isPlayer) {
            member.n = Player().Name();
            member.a = Player().AvatarIndex();
            // Compared before the substitutes below are filled in. A player without a name whom
            // the service also knows without one is therefore not outdated, though he gets a
            // made-up name in the record.
            isOutdated = member.n != sent.n || member.a != sent.a;
        }
        // Always the same ones for a player who has none.
        const std::u16string id = engine::toUtf16(member.uid);
        // Adds up the UTF-16 units of the id. "ab7" gives 97 + 98 + 55 = 250, so "{0}" in the name
        // becomes 250 and the picture is 250 % 24 = 10. Ids with the same characters in another
        // order get the same result.
        const int idSum = std::accumulate(id.begin(), id.end(), 0);
        const bool isNameless = member.n.empty();
        if (isNameless) member.n = engine::replaceAll(_nameless, "{0}", std::to_string(idSum));
        // Valid pictures are 0 to 23. A member with a name and picture 30 keeps his name and gets
        // a new picture; one without a name gets a new picture even if his own was valid.
        if (isNameless || member.a < 0 || member.a >= avatarCount) member.a = idSum % avatarCount;
    }
    // On the side: the answer counts, whatever becomes of this.
    if (isOutdated) UpdateProfile().forget();
}

// Nobody awaits this, so a failure to send ends as a warning in the log. The logger is used after
// the wait, so the service object must still exist then.
Task<void> RestTournamentService::UpdateProfile() {
    // Built here and not by MakeRequest, because this request concerns no particular tournament:
    // it has no `batchId`, and the name and picture travel in the body.
    Http::ServiceAddress address = AddressOf("update-profile");
    AddLast(address);
    const auto request = Http::MakeServiceRequest("POST", address, Http::HttpRequestPriority::Normal);
    Json profile = Json::object();
    profile.set("name", Player().Name());
    profile.set("avatar", Player().AvatarIndex());
    request->content.emplace(profile.write(), "application/json");
    const engine::CancelSource limit;
    // Shorter than the client's general 30 seconds. `limit` lives in the coroutine's frame, so it
    // is there until the sending ends.
    limit.cancelAfter(engine::TimeSpan::fromSeconds(5));
    try {
        const auto response = co_await HttpClient().send(request, limit.token());
        // Turns an error status into an exception, so that it reaches the log as well.
        response->throwIfFailed();
    } catch (...) {
        Logging::Warning(Logger(), "Unable to update player profile. " + engine::Error::current().message());
    }
}

// Teams

TeamsTournamentsRestService::TeamsTournamentsRestService(Logging::ILoggerFactory& loggers,
                                                         Http::IHttpClientFactory& http, IPlayer& player,
                                                         Options options)
    : TournamentsClient("TeamsTournaments", loggers, http, player, std::move(options)) {}

// The paths are shared with the tournaments of players; this parameter tells the service which
// kind is meant.
void TeamsTournamentsRestService::AddFirst(Http::ServiceAddress& address) const {
    address.Add("tournamentType", "teams");
}

Task<TeamsTournamentsRestService::Answer> TeamsTournamentsRestService::Ask(const Action& action,
                                                                           std::string id, int score,
                                                                           CancelToken token) {
    const Json answer = co_await TournamentsClient::Ask(action, id, score, std::move(token));
    if (answer.isNull()) co_return Answer();
    const Json& tournament = answer["tournament"];
    // Both lists must be there, but either may be empty.
    if (!tournament["teams"].isArray() || !tournament["contributors"].isArray())
        throw TournamentException("Failed to parse response");
    CheckIsAbout(id, tournament);
    // Cuts the value down to 32 bits. `st` and `et` are assigned without it.
    const auto number = [](const Json& value) { return static_cast<std::int32_t>(value.integer()); };
    // Filled by hand because the service uses other names here: `icon` goes to `ai`, `rating` to
    // `r`. A new field needs its own line below, unlike for players, where fromJson reads the
    // tournament.
    const auto record = std::make_shared<TeamsTournaments::TeamTournamentDto>();
    record->cid = number(tournament["id"]);
    record->tid = tournament["tid"].text();
    record->st = tournament["st"].integer();
    record->et = tournament["et"].integer();
    record->s = static_cast<TournamentStatus>(tournament["s"].integer());
    // The base class has already stored an id that came with this answer. It must be set before
    // the loop over the contributors, which compares with it.
    record->uid = PlayerId();
    record->mtid = answer["teamId"].text();
    // True for this one message, so a later fetch of the same tournament, answered with another
    // message, gives false.
    record->itn = answer["msg"].text() == "USER_ADDED";
    for (const Json& team : tournament["teams"].elements()) {
        TeamsTournaments::TeamTournamentTeamDto& row = record->teams.emplace_back();
        row.tid = team["teamId"].text();
        row.n = team["name"].text();
        row.ai = number(team["icon"]);
        row.r = number(team["rating"]);
        row.s = number(team["score"]);
        // A team without such an object keeps the bundle as it was constructed.
        if (team["rb"].isObject()) row.rb = engine::fromJson<SkuBundle>(team["rb"]);
    }
    for (const Json& mate : tournament["contributors"].elements()) {
        TeamsTournaments::TeamTournamentTeammateDto& row = record->teammates.emplace_back();
        row.uid = mate["uid"].text();
        row.n = mate["name"].text();
        row.ai = number(mate["icon"]);
        row.r = number(mate["rating"]);
        row.s = number(mate["score"]);
        row.rc = mate["rewardCollected"].flag();
        // Lifts the player's own mark to the record. If he isn't among the contributors, `rc`
        // keeps its initial value.
        if (row.uid == record->uid) record->rc = row.rc;
    }
    co_return Answer(record);
}

}  // namespace Kestrova::Tournaments
