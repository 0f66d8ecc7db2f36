#include "platform/world/tournaments_service.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "engine/base/async.h"
#include "engine/base/digest.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "platform/world/people.h"
#include "platform/world/recurring.h"

namespace platform {
namespace {

using engine::DateTime;
using engine::Json;
using engine::TimeSpan;

constexpr int rivalCount = 29;
constexpr int mostTrophiesAtOnce = 1000;

// The parameters of an address.
std::string parameter(const engine::HttpRequest& request, std::string_view name) {
    for (const std::string_view part : engine::split(request.uri->query, '&')) {
        if (part.starts_with(name) && part.substr(name.size()).starts_with('='))
            return engine::decodeUriPart(part.substr(name.size() + 1));
    }
    return {};
}

// The campaigns of the section around the moment.
std::vector<Json> campaignsAt(const std::string& section, DateTime now) {
    const auto events = engine::Paths::current().findShipped("world/events.json");
    if (!events) return {};
    const Json all = Json::parse(engine::files::readAll(*events));
    return Recurring::dated(all[std::string_view(section)], now)["c"].elements();
}

Json refusal(const std::string& code) {
    Json answer = Json::object();
    answer.set("result", 2);
    answer.set("msg", code);
    return answer;
}

// What is remembered of each player, with his last tournaments:
//
//     {"name": "Robin", "avatar": 3, "pace": 31.5, "entries": {"713.1f3a": {
//         "tid": "713.1f3a", "id": 713, "from": 1790000000, "et": 1790300000, "score": 42, "changed": 1790200000, "rc": true}}}
//
// `pace` is the number of trophies that he wins in a day.
class Journal {
public:
    explicit Journal(std::string file) : file_(std::move(file)) {
        const auto text = engine::files::tryReadAll(file_);
        if (auto read = text ? Json::tryParse(*text) : std::nullopt; read && read->isObject())
            players_ = std::move(*read);
    }
    Json& of(const std::string& player) { return players_.member(player); }
    void write() const { engine::files::replace(file_, players_.write()); }

private:
    std::string file_;
    Json players_ = Json::object();
};

struct Row {
    std::string id, name;
    int avatar = 0, score = 0;
    std::int64_t changed = 0;
    bool isCollected = false;
};

// The rival on this place of the field, counted from the strongest.
Row rivalAt(int place, const Json& entry, double pace, DateTime now) {
    const std::uint64_t first = engine::stableHash(entry["tid"].text());
    const Person person{(first + static_cast<std::uint64_t>(place) * 337) % 10000};
    const DateTime from = DateTime::fromUnixSeconds(entry["from"].integer());
    const double strength = std::pow(1 - static_cast<double>(place) / rivalCount, 1.6);
    const double trophiesPerDay =
        pace * (0.1 + 1.25 * strength) * (0.85 + 0.3 * person.choose(entry["tid"].text(), 1000) / 1000.0);
    // A level is finished or it isn't.
    const int trophiesPerLevel = 5 + static_cast<int>(person.choose("words", 5));
    const double levelsPerDay = trophiesPerDay / trophiesPerLevel;
    const auto levelsAt = [&](DateTime time) { return std::floor(person.daysPlayed(time) * levelsPerDay); };
    const int levels = static_cast<int>(levelsAt(now) - levelsAt(from));
    return {person.id(), person.name(), person.avatar(), levels * trophiesPerLevel, now.toUnixSeconds()};
}

std::vector<Row> ladderOf(const std::string& id, const Json& player, const Json& entry, DateTime now) {
    now = std::min(now, DateTime::fromUnixSeconds(entry["et"].integer()));
    std::vector<Row> ladder;
    // Of two with the same score, the player stands in front.
    ladder.push_back({id, player["name"].text(), static_cast<int>(player["avatar"].integer(-1)),
                      static_cast<int>(entry["score"].integer()), entry["changed"].integer(),
                      entry["rc"].flag()});
    for (int place = 0; place < rivalCount; ++place)
        ladder.push_back(rivalAt(place, entry, entry["pace"].number(30), now));
    std::ranges::stable_sort(ladder, std::greater(), &Row::score);
    return ladder;
}

Json rewardOf(const Json& campaign, int rank) {
    for (const Json& tier : campaign["r"].elements()) {
        if (rank <= tier["rmax"].integer()) return tier["rb"];
    }
    return Json();
}

class SoloTournaments {
public:
    SoloTournaments(std::string folder, std::function<std::string()> scoreKey)
        : file_(engine::files::join(folder, "tournaments.json")), scoreKey_(std::move(scoreKey)) {}

    Json answer(const engine::HttpRequest& request) {
        const std::string token = parameter(request, "token");
        if (token.empty()) return refusal("USER_NOT_FOUND");
        // Others mustn't learn by which name the player signs in.
        id_ = engine::md5Hex(token).substr(0, 16);
        const std::string_view path = request.uri->path;
        const std::string_view action = path.substr(path.rfind('/') + 1);
        Journal journal(file_);
        Json& player = journal.of(id_);
        const DateTime now = engine::utcNow();
        Json answer;
        if (action == "update-profile") {
            const auto profile = Json::tryParse(request.content ? request.content->data : "");
            if (!profile) return refusal("PROFILE_INVALID");
            player.set("name", (*profile)["name"].text());
            player.set("avatar", (*profile)["avatar"].integer());
            answer = Json::object();
            answer.set("result", 1);
        } else if (action == "add_user") {
            answer = join(player, now);
        } else {
            const std::string id = parameter(request, "batchId");
            if (!player["entries"].has(id)) return refusal("TOURNAMENT_NOT_FOUND");
            Json& entry = player.member("entries").member(id);
            if (action == "update_score") {
                answer = addScore(player, entry, request, now);
            } else if (action == "collect") {
                answer = collect(player, entry, now);
            } else if (action == "tournament") {
                return standings(player, entry, now);
            } else {
                return refusal("ACTION_UNKNOWN");
            }
        }
        if (answer["result"].integer() < 2) journal.write();
        return answer;
    }

private:
    Json join(Json& player, DateTime now) {
        const std::vector<Json> campaigns = campaignsAt("tournaments.json", now);
        const std::int64_t seconds = now.toUnixSeconds();
        const auto running = std::ranges::find_if(campaigns, [&](const Json& campaign) {
            return campaign["st"].integer() <= seconds && seconds < campaign["et"].integer();
        });
        if (running == campaigns.end()) return refusal("TOURNAMENT_NOT_FOUND");
        const std::string id = std::to_string((*running)["id"].integer()) + "." + id_.substr(0, 4);
        if (const Json* entry = player["entries"].find(id)) {
            // Each tournament is played once.
            if ((*entry)["rc"].flag()) return refusal("TOURNAMENT_NOT_FOUND");
            return standings(player, *entry, now);
        }
        Json entry = Json::object();
        entry.set("tid", id);
        entry.set("id", (*running)["id"]);
        entry.set("st", (*running)["st"]);
        entry.set("et", (*running)["et"]);
        // With others who have just begun, too.
        entry.set("from", std::max((*running)["st"].integer(), seconds - 2 * 3600));
        entry.set("pace", player["pace"].number(30));
        entry.set("r", (*running)["r"]);
        Json& entries = player.member("entries");
        if (entries.size() >= 5) entries.remove(std::string(entries.members().front().first));
        entries.set(id, entry);
        return standings(player, entry, now);
    }

    Json addScore(Json& player, Json& entry, const engine::HttpRequest& request, DateTime now) {
        if (now.toUnixSeconds() >= entry["et"].integer()) {
            Json answer = standings(player, entry, now);
            answer.set("result", 2);
            answer.set("msg", "TOURNAMENT_ENDED");
            return answer;
        }
        const int score = engine::parseInt(parameter(request, "score")).value_or(0);
        const std::string signedPart =
            "_" + entry["tid"].text() + "_" + parameter(request, "level") + scoreKey_();
        const std::string digest = parameter(request, "blob");
        // The first score of a run may come before the game has heard how it's called here.
        const bool isGenuine =
            digest == engine::md5Hex(id_ + signedPart) || digest == engine::md5Hex(signedPart);
        if (score < 0 || score > mostTrophiesAtOnce || !isGenuine) return refusal("INVALID_SCORE");
        entry.set("score", entry["score"].integer() + score);
        entry.set("changed", now.toUnixSeconds());
        return standings(player, entry, now);
    }

    Json collect(Json& player, Json& entry, DateTime now) {
        if (now.toUnixSeconds() < entry["et"].integer()) return refusal("TOURNAMENT_NOT_ENDED");
        if (entry["rc"].flag()) return refusal("TOURNAMENT_REWARD_ALREADY_COLLECTED");
        entry.set("rc", true);
        // The next rivals are as good as he has been lately.
        const double days = static_cast<double>(entry["et"].integer() - entry["from"].integer()) / 86400;
        const double pace = static_cast<double>(entry["score"].integer()) / std::max(days, 0.5);
        player.set("pace", std::clamp((player["pace"].number(30) + pace) / 2, 15.0, 2000.0));
        return standings(player, entry, now);
    }

    Json standings(const Json& player, const Json& entry, DateTime now) const {
        Json tournament = Json::object();
        for (const char* name : {"id", "tid", "st", "et"}) tournament.set(name, entry[name]);
        tournament.set("s", now.toUnixSeconds() < entry["et"].integer() ? 1 : 2);
        Json users = Json::array();
        for (const Row& row : ladderOf(id_, player, entry, now)) {
            const int rank = static_cast<int>(users.size()) + 1;
            Json user = Json::object();
            user.set("uid", row.id);
            user.set("rc", row.isCollected);
            user.set("s", row.score);
            user.set("n", row.name);
            user.set("a", row.avatar);
            user.set("r", rank);
            user.set("lsu", row.changed);
            // Who has won nothing has no prize, however few others there are.
            const Json reward = row.score > 0 ? rewardOf(entry, rank) : Json();
            if (!reward.isNull()) user.set("rb", reward);
            users.add(std::move(user));
        }
        tournament.set("users", std::move(users));
        Json answer = Json::object();
        answer.set("result", 1);
        answer.set("enc_uid", id_);
        answer.set("tournament", std::move(tournament));
        return answer;
    }

    std::string file_, id_;
    std::function<std::string()> scoreKey_;
};

}  // namespace

engine::LocalTransport::Service makeTournamentsService(std::string folder,
                                                       std::function<std::string()> scoreKey) {
    const auto solo = std::make_shared<SoloTournaments>(std::move(folder), std::move(scoreKey));
    return
        [solo](engine::HttpRequestPtr request, engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
            return engine::taskOf(engine::makeResponse(request, 200, solo->answer(*request).write()));
        };
}

}  // namespace platform
