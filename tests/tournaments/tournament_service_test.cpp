/*
 * Gives the team tournament service made-up answers through a fake transport and checks both
 * directions: the address it builds for a score, and what it makes of each reply. The fixture's
 * update() boils an outcome down to a short text, so that a case is just an answer and the text
 * expected for it.
 */
#include "tournaments/service/tournament_service.h"
#include "data/support.h"
#include "player/api/player2.h"

namespace Kestrova::Tournaments {
namespace {

struct TournamentService : Testing::SessionTest {
    TournamentService() { player.Initialize(nullptr); }

    // What the team's tournament becomes, or why there is none.
    std::string update(const std::string& answer) {
        // Must be set before the call, since the transport reads it when the request arrives.
        text = answer;
        const auto ended = Finish(service.UpdateProgressAsync("7.a", 12, {}));
        if (!ended.isOk()) {
            const engine::Error error = ended.error();
            return error.message() +
                   (TournamentException::Has(error, TournamentException::ShouldRetry) ? ", again" : "");
        }
        const auto record = ended.result();
        // The team and its score, such as "5 40"; "none" is a success without a tournament.
        return record ? record->mtid + " " + std::to_string(record->teams.at(0).s) : "none";
    }

    Player2 player{"device-1", "1.0"};
    std::string text;
    const std::shared_ptr<Testing::FakeTransport> transport =
        std::make_shared<Testing::FakeTransport>([this](engine::HttpRequestPtr request, engine::CancelToken) {
            return engine::taskOf(engine::makeResponse(request, 200, text));
        });
    // The order of the members matters: the factory takes the transport, and the service takes the
    // factory and the player.
    Http::HttpClientFactory factory{log, transport, true, {}};
    TeamsTournamentsRestService service{log, factory, player, {{"1.4.2", "Android"}, "https://h/api", "KEY"}};
};

// Has no outer braces, so that a test can put a "result" or "msg" in front of it.
constexpr const char* standings =
    R"("enc_uid": "u1", "teamId": "5", "tournament": {"id": 3, "tid": "7.a", "st": 10, "et": 20, "s": 1,
       "teams": [{"teamId": "5", "name": "Owls", "score": 40}], "contributors": []})";

TEST_F(TournamentService, AsksForATeamAndSignsItsScore) {
    EXPECT_EQ(update(std::string("{") + standings + "}"), "5 40");
    update("{}");
    const auto addressOf = [&](std::size_t i) { return transport->requests.at(i)->uri->text(); };
    // The second request, as the first came from the line above. The address repeats the values of
    // the fixture: version, platform, tournament and score.
    EXPECT_EQ(addressOf(1),
              "https://h/api/tournaments/"
              "update_score?v=1.4.2&p=Android&tournamentType=teams&batchId=7.a&score=12&level=0"
              "&blob=106f1d3c703510864f5df9ef74846379");
}

TEST_F(TournamentService, KnowsWhatARefusalMeans) {
    // An ended tournament still gives its standings, and a player who doesn't belong gets none
    // without an error. "BUSY", an unreadable page and an answer about "8.b" instead of "7.a" may
    // be tried again; a tournament that hasn't started or lacks its contributors may not.
    const std::string whole = standings;
    const struct {
        std::string answer, outcome;
    } cases[] = {
        {"{\"result\": 1, " + whole + "}", "5 40"},
        {"{\"result\": 2, \"msg\": \"TOURNAMENT_ENDED\", " + whole + "}", "5 40"},
        {"{\"result\": 2, \"msg\": \"TOURNAMENT_USER_NOT_BELONG\"}", "none"},
        {"{\"result\": 2, \"msg\": \"TOURNAMENT_NOT_STARTED\"}", "TOURNAMENT_NOT_STARTED"},
        {"{\"result\": 2, \"msg\": \"BUSY\"}", "BUSY, again"},
        {"{\"result\": 1, \"tournament\": {\"tid\": \"7.a\", \"teams\": []}}", "Failed to parse response"},
        {"<html>", "Failed to update tournament progress, again"},
        {"null", "Request result in empty"},
        {"{\"tournament\": {\"tid\": \"8.b\", \"teams\": [], \"contributors\": []}}",
         "The answer is about another tournament, again"},
    };
    for (const auto& [answer, outcome] : cases) EXPECT_EQ(update(answer), outcome) << answer;
}

}  // namespace
}  // namespace Kestrova::Tournaments
