/*
 * Declares two services that reach the game's server over HTTP, one for boards and one for the win
 * rate of a level. Each implements an interface and is built from the service provider and an
 * address. They share no state: each has its own caller, logger and handle to an HTTP client.
 */
#pragma once

#include <memory>
#include <string>

#include "core/api/logging.h"
#include "host/api/service_request.h"
#include "tournaments/api/leaderboard.h"
#include "tournaments/leaderboards/level_win_rate.h"

namespace Kestrova::Leaderboard {

// Asks the game's server for boards.
class LeaderboardRestService final : public engine::Object, public ILeaderboardService {
public:
    LeaderboardRestService(IServiceProvider& services, std::string serviceUrl);
    engine::Task<LeaderboardStatePtr> FetchAsync(BoardType type, BoardPeriod period,
                                                 engine::CancelToken token) override;

private:
    IPlayer& _player;
    const Http::ServiceCaller _caller;
    const std::string _serviceUrl;
    std::unique_ptr<Logging::ILogger> _logger;
    std::shared_ptr<engine::HttpClient> _http;
};

}  // namespace Kestrova::Leaderboard

namespace Kestrova::LevelWinRate {

// Unlike the board service it has no member for the address or the player: the address is only a
// constructor argument, and level and language come with the call.
class LevelWinRateRestService final : public engine::Object, public ILevelWinRateService {
public:
    LevelWinRateRestService(IServiceProvider& services, const std::string& serviceUrl);
    engine::Task<float> GetLevelWinRateAsync(int level, std::string language,
                                             engine::CancelToken token) override;

private:
    const Http::ServiceCaller _caller;
    std::unique_ptr<Logging::ILogger> _logger;
    std::shared_ptr<engine::HttpClient> _http;
};

}  // namespace Kestrova::LevelWinRate
