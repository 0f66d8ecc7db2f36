#pragma once

#include <memory>
#include <string>

#include "core/api/disposable.h"
#include "core/api/logging.h"
#include "engine/base/json.h"
#include "engine/base/object.h"
#include "engine/base/task.h"
#include "features/api/segments.h"
#include "host/api/service_request.h"
#include "player/api/player_interfaces.h"
#include "tournaments/api/tournament_records.h"

namespace Kestrova::Tournaments {

// The service has refused, or its answer is worth nothing.
class TournamentException final : public engine::Error {
public:
    enum Flags { None = 0, ShouldRetry = 1, NoInternet = 2, HttpError = 4 };
    explicit TournamentException(std::string message, int flags = None);

    // These also know an error that has lost its type on the way.
    static bool Is(const engine::Error& error);
    static bool Has(const engine::Error& error, Flags flag) {
        return Is(error) && (error.code() & flag) != 0;
    }
};

// The service that matches players, or teams, and keeps their scores. Each operation gives the tournament as it is then;
// none when the service doesn't know it, or doesn't have one. Failures are TournamentExceptions.
template <class TDto>
class ITournamentServiceOf {
public:
    using Answer = std::shared_ptr<const TDto>;
    virtual ~ITournamentServiceOf() = default;
    // Enters the player into the running tournament.
    virtual engine::Task<Answer> JoinAsync(engine::CancelToken token) = 0;
    virtual engine::Task<Answer> FetchAsync(std::string id, engine::CancelToken token) = 0;
    virtual engine::Task<Answer> UpdateProgressAsync(std::string id, int scoreAdded,
                                                     engine::CancelToken token) = 0;
    // Marks the reward as handed out. Who has it already is refused.
    virtual engine::Task<Answer> CollectRewardAsync(std::string id, engine::CancelToken token) = 0;
};
using ITournamentService = ITournamentServiceOf<TournamentDto>;
using ITeamsTournamentService = ITournamentServiceOf<TeamsTournaments::TeamTournamentDto>;

inline constexpr std::string_view AlreadyCollected = "TOURNAMENT_REWARD_ALREADY_COLLECTED",
                                  NotEnded = "TOURNAMENT_NOT_ENDED";

// The requests of both kinds, and what their answers say.
class TournamentsClient : public engine::Object, public IDisposable {
public:
    struct Options {
        Http::ServiceCaller Caller;
        std::string ServiceUrl;  // of all services, or of this one
        std::string ScoreKey;    // see ScoreDigest
    };
    void Dispose() override { _http->dispose(); }

protected:
    struct Action;
    static const Action Join, Fetch, AddScore, Collect;

    TournamentsClient(std::string name, Logging::ILoggerFactory& loggers, Http::IHttpClientFactory& http,
                      IPlayer& player, Options options);
    // The whole answer; null when the service doesn't know the tournament.
    engine::Task<engine::Json> Ask(const Action& action, std::string id, int score,
                                   engine::CancelToken token);
    static void CheckIsAbout(const std::string& id, const engine::Json& tournament);
    // What each address of this kind has beside the caller, before and after the action's own parameters.
    virtual void AddFirst(Http::ServiceAddress& address) const {}
    virtual void AddLast(Http::ServiceAddress& address) const {}

    Logging::ILogger& Logger() { return *_logger; }
    engine::HttpClient& HttpClient() { return *_http; }
    Http::ServiceAddress AddressOf(std::string path) const { return {std::move(path), _options.Caller}; }
    IPlayer& Player() const { return _player; }
    // The player as the service knows him; empty before its first answer.
    const std::string& PlayerId() const { return _playerId; }

private:
    engine::HttpRequestPtr MakeRequest(const Action& action, const std::string& id, int score) const;

    std::unique_ptr<Logging::ILogger> _logger;
    std::shared_ptr<engine::HttpClient> _http;
    IPlayer& _player;
    const Options _options;
    std::string _playerId;
};

class RestTournamentService final : public TournamentsClient, public ITournamentService {
public:
    // `nameless` is shown for players without a name; "{0}" in it becomes a number.
    RestTournamentService(Logging::ILoggerFactory& loggers, Http::IHttpClientFactory& http, IPlayer& player,
                          Segments::ISegmentQueryable& segments, std::string nameless, Options options);

    engine::Task<Answer> JoinAsync(engine::CancelToken token) override { return Ask(Join, {}, 0, token); }
    engine::Task<Answer> FetchAsync(std::string id, engine::CancelToken token) override {
        return Ask(Fetch, id, 0, token);
    }
    engine::Task<Answer> UpdateProgressAsync(std::string id, int scoreAdded,
                                             engine::CancelToken token) override {
        return Ask(AddScore, id, scoreAdded, token);
    }
    engine::Task<Answer> CollectRewardAsync(std::string id, engine::CancelToken token) override {
        return Ask(Collect, id, 0, token);
    }

private:
    engine::Task<Answer> Ask(const Action& action, std::string id, int score, engine::CancelToken token);
    void AddLast(Http::ServiceAddress& address) const override;
    void CheckProfiles(TournamentDto& record);
    engine::Task<void> UpdateProfile();

    Segments::ISegmentQueryable& _segments;
    const std::string _nameless;
};

class TeamsTournamentsRestService final : public TournamentsClient, public ITeamsTournamentService {
public:
    TeamsTournamentsRestService(Logging::ILoggerFactory& loggers, Http::IHttpClientFactory& http,
                                IPlayer& player, Options options);

    engine::Task<Answer> JoinAsync(engine::CancelToken token) override { return Ask(Join, {}, 0, token); }
    engine::Task<Answer> FetchAsync(std::string id, engine::CancelToken token) override {
        return Ask(Fetch, id, 0, token);
    }
    engine::Task<Answer> UpdateProgressAsync(std::string id, int scoreAdded,
                                             engine::CancelToken token) override {
        return Ask(AddScore, id, scoreAdded, token);
    }
    engine::Task<Answer> CollectRewardAsync(std::string id, engine::CancelToken token) override {
        return Ask(Collect, id, 0, token);
    }

private:
    engine::Task<Answer> Ask(const Action& action, std::string id, int score, engine::CancelToken token);
    void AddFirst(Http::ServiceAddress& address) const override;
};

}  // namespace Kestrova::Tournaments
