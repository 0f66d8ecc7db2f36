/*
 * Answers tournament requests, for single players and for teams, from a journal file in the
 * folder. Tournaments::answer() takes the steps that both kinds share: it names the player, reads
 * the journal, carries out the action and writes the journal back unless the request was refused.
 * Rivals aren't stored: their scores are computed anew for an answer from the tournament's id, the
 * pace kept in its entry, and the time. The two subclasses decide against whom one plays and how
 * the ladder looks, while both use the same file and the same pace of a player.
 */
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
#include "platform/world/teams_service.h"

namespace platform {
namespace {

using engine::DateTime;
using engine::Json;
using engine::TimeSpan;

// With the player's own row a ladder has 30 rows; with his own team it has up to 20.
constexpr int rivalCount = 29, rivalTeamCount = 19;
// Bounds a single report, not the sum of a tournament.
constexpr int mostTrophiesAtOnce = 1000;

// The campaigns of the section around the moment.
std::vector<Json> campaignsAt(const std::string& section, DateTime now) {
    // Without the shipped file there are no campaigns, and join() then refuses as if none were
    // running.
    const auto events = engine::Paths::current().findShipped("world/events.json");
    if (!events) return {};
    const Json all = Json::parse(engine::files::readAll(*events));
    return Recurring::dated(all[std::string_view(section)], now)["c"].elements();
}

// The result 2 is also what keeps answer() from writing the journal, so a refused request leaves
// the file as it was.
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
    // A file that is missing, can't be parsed or holds no object counts as an empty journal.
    explicit Journal(std::string file) : file_(std::move(file)) {
        const auto text = engine::files::tryReadAll(file_);
        if (auto read = text ? Json::tryParse(*text) : std::nullopt; read && read->isObject())
            players_ = std::move(*read);
    }
    // The reference points into the journal, so changes made through it reach the file with the
    // next write().
    Json& of(const std::string& player) { return players_.member(player); }
    // Replaces the whole file with all players, which is why a journal is read and written within
    // one request.
    void write() const { engine::files::replace(file_, players_.write()); }

private:
    std::string file_;
    Json players_ = Json::object();
};

// One line of a ladder, for a person or for a team. For a team, `avatar` carries the icon.
struct Row {
    std::string id, name;
    int avatar = 0, score = 0;
    std::int64_t changed = 0;
    bool isCollected = false;
};

// The rival on this place of the field, counted from the strongest.
Row rivalAt(int place, const Json& entry, double pace, DateTime now) {
    // The hash of the tournament's id picks the field, so each request for the same tournament
    // meets the same rivals without their being stored.
    const std::uint64_t first = engine::stableHash(entry["tid"].text());
    // 337 and 10000 have no common divisor, so the 29 places give 29 different people. If the hash
    // ends in 9900, the first three are 9900, 237 and 574.
    const Person person{(first + static_cast<std::uint64_t>(place) * 337) % 10000};
    const DateTime from = DateTime::fromUnixSeconds(entry["from"].integer());
    // Falls from 1 for place 0 over about 0.35 for place 14 to nearly 0 for the last, so there are
    // few strong rivals and many weak ones.
    const double strength = std::pow(1 - static_cast<double>(place) / rivalCount, 1.6);
    // Before the personal factor, a pace of 30 gives the strongest 40.5 trophies a day and the
    // last about 3.2. Places 0 to 5 are then faster than the player's own pace.
    const double trophiesPerDay =
        pace * (0.1 + 1.25 * strength) * (0.85 + 0.3 * person.choose(entry["tid"].text(), 1000) / 1000.0);
    // A level is finished or it isn't.
    const int trophiesPerLevel = 5 + static_cast<int>(person.choose("words", 5));
    const double levelsPerDay = trophiesPerDay / trophiesPerLevel;
    // Rounding each total down before subtracting keeps the score in whole levels. At 6 levels a
    // day, 10.1 days played make 60 levels and 10.4 make 62: two levels won, or 14 trophies at 7
    // each.
    const auto levelsAt = [&](DateTime time) { return std::floor(person.daysPlayed(time) * levelsPerDay); };
    const int levels = static_cast<int>(levelsAt(now) - levelsAt(from));
    return {person.id(), person.name(), person.avatar(), levels * trophiesPerLevel, now.toUnixSeconds()};
}

// Puts the player first and the rivals behind him by place, then sorts by score.
std::vector<Row> ladderOf(const std::string& id, const Json& player, const Json& entry, DateTime now) {
    std::vector<Row> ladder;
    // Of two with the same score, the player stands in front.
    ladder.push_back({id, player["name"].text(), static_cast<int>(player["avatar"].integer(-1)),
                      static_cast<int>(entry["score"].integer()), entry["changed"].integer(),
                      entry["rc"].flag()});
    // Takes the pace from the entry, not from the player: collect() changes the player's, and the
    // rivals of a tournament already joined must not change with it.
    for (int place = 0; place < rivalCount; ++place)
        ladder.push_back(rivalAt(place, entry, entry["pace"].number(30), now));
    // Has to be a stable sort, since the order of equal scores comes from the order in which the
    // rows were added.
    std::ranges::stable_sort(ladder, std::greater(), &Row::score);
    return ladder;
}

// The first tier whose `rmax` reaches the rank wins, so tiers must be listed from the best rank
// down. With `rmax` 1, 3 and 10, rank 2 gets the second tier.
Json rewardOf(const Json& campaign, int rank) {
    for (const Json& tier : campaign["r"].elements()) {
        if (rank <= tier["rmax"].integer()) return tier["rb"];
    }
    // Ranks behind the last tier get null, which callers leave out of the answer.
    return Json();
}

// What both kinds have in common. A player has one entry for each tournament that he is in.
class Tournaments {
public:
    Tournaments(std::string folder, std::string section, const char* entries,
                std::function<std::string()> scoreKey)
        : folder_(std::move(folder)),
          section_(std::move(section)),
          entries_(entries),
          scoreKey_(std::move(scoreKey)) {}
    virtual ~Tournaments() = default;

    // Handles one request from start to end without suspending. The members set here and in meet()
    // belong to this request and are overwritten by the next.
    Json answer(const engine::HttpRequest& request) {
        const std::string token = parameterOf(request, "token");
        if (token.empty()) return refusal("USER_NOT_FOUND");
        // Others mustn't learn by which name the player signs in.
        id_ = engine::md5Hex(token).substr(0, 16);
        // Must come before group(), team() and belongsTo() are asked, since the team kind answers
        // them from what it looks up here.
        meet(userOf(request));
        const std::string_view path = request.uri->path;
        const std::string_view action = path.substr(path.rfind('/') + 1);
        // Read afresh for each request, because the solo and the team service share this file and
        // each must see what the other has written.
        Journal journal(engine::files::join(folder_, "tournaments.json"));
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
            const std::string id = parameterOf(request, "batchId");
            // Checked before member() is called, which also serves to make entries that don't
            // exist yet: an unknown id must not leave an empty one behind.
            if (!player[entries_].has(id)) return refusal("TOURNAMENT_NOT_FOUND");
            Json& entry = player.member(entries_).member(id);
            if (!belongsTo(entry)) return refusal("TOURNAMENT_USER_NOT_BELONG");
            if (action == "update_score") {
                answer = addScore(player, entry, request, now);
            } else if (action == "collect") {
                answer = collect(player, entry, now);
            } else if (action == "tournament") {
                // Returns at once, as looking at the standings changes nothing that would need
                // writing.
                return standings(player, entry, now);
            } else {
                return refusal("ACTION_UNKNOWN");
            }
        }
        // Refusals carry 2, and so does a score that comes after the end; whatever changed in
        // memory is dropped with them.
        if (answer["result"].integer() < 2) journal.write();
        return answer;
    }

protected:
    // Called once for each request, before the journal is read, with the user that the request
    // names.
    virtual void meet(const std::string&) {}
    // With whom he competes; empty when he can't.
    virtual std::string group() const = 0;
    // Also to tell with whom he has played, when that may change.
    virtual std::string team() const { return {}; }
    virtual bool belongsTo(const Json&) const { return true; }
    // The second from which the rivals' play counts. It's stored as `from` in the entry when the
    // player joins.
    virtual std::int64_t firstMoment(const Json& campaign, DateTime now) const = 0;
    // Sets the ladder, and whatever else there is to tell.
    virtual void describe(Json& answer, Json& tournament, const Json& player, const Json& entry,
                          DateTime now) const = 0;

    const std::string& id() const { return id_; }
    const std::string& folder() const { return folder_; }

private:
    // Returns the standings of the entry that the player has in the running campaign, or makes
    // one. Joining twice is harmless: the second answer merely lacks USER_ADDED.
    Json join(Json& player, DateTime now) {
        if (group().empty()) return refusal("TOURNAMENT_NOT_FOUND");
        const std::vector<Json> campaigns = campaignsAt(section_, now);
        const std::int64_t seconds = now.toUnixSeconds();
        // The start belongs to the campaign and the end doesn't, which matches addScore() and
        // collect(): at `et` itself scores are closed and prizes open.
        const auto running = std::ranges::find_if(campaigns, [&](const Json& campaign) {
            return campaign["st"].integer() <= seconds && seconds < campaign["et"].integer();
        });
        if (running == campaigns.end()) return refusal("TOURNAMENT_NOT_FOUND");
        // Compares campaigns, not `tid`. An entry made with another team is passed over while the
        // campaign runs, so the player can join again with his present team.
        for (const auto& [known, entry] : player[entries_].members()) {
            if (entry["id"].integer() != (*running)["id"].integer() || !belongsTo(entry)) continue;
            // Each tournament is played once.
            if (entry["rc"].flag()) return refusal("TOURNAMENT_NOT_FOUND");
            return standings(player, entry, now);
        }
        // Campaign 713 and group 1f3a make "713.1f3a". The rivals are drawn from this id, so
        // players of one group meet the same field.
        const std::string id = std::to_string((*running)["id"].integer()) + "." + group();
        Json entry = Json::object();
        entry.set("tid", id);
        entry.set("id", (*running)["id"]);
        entry.set("st", (*running)["st"]);
        entry.set("et", (*running)["et"]);
        entry.set("from", firstMoment(*running, now));
        // Frozen here for the whole tournament; a player who has collected nothing yet starts with
        // 30.
        entry.set("pace", player["pace"].number(30));
        // The prizes are copied because rewardOf() reads them from the entry, also when the
        // campaign is no longer among the current ones.
        entry.set("r", (*running)["r"]);
        // Lets teamIn() find the team again after the end, when the player may have left it.
        if (!team().empty()) entry.set("team", team());
        Json& entries = player.member(entries_);
        // Keeps five entries at most of each kind. The name is copied first, as the original goes
        // away with the entry that is removed.
        if (entries.size() >= 5) entries.remove(std::string(entries.members().front().first));
        entries.set(id, entry);
        Json answer = standings(player, entry, now);
        answer.set("msg", "USER_ADDED");
        return answer;
    }

    // Adds one report to the sum: `score` is what was won since the last report, not the total.
    Json addScore(Json& player, Json& entry, const engine::HttpRequest& request, DateTime now) {
        // A late report still gets the standings to show, but the result 2 marks it as not
        // counted.
        if (now.toUnixSeconds() >= entry["et"].integer()) {
            Json answer = standings(player, entry, now);
            answer.set("result", 2);
            answer.set("msg", "TOURNAMENT_ENDED");
            return answer;
        }
        // A number that can't be read counts as 0, which adds nothing but still moves `changed`.
        const int score = engine::parseInt(parameterOf(request, "score")).value_or(0);
        // For level 12 of tournament 713.1f3a this is "_713.1f3a_12" followed by the key. The
        // digest is taken of it with or without the player's id in front.
        const std::string signedPart =
            "_" + entry["tid"].text() + "_" + parameterOf(request, "level") + scoreKey_();
        const std::string digest = parameterOf(request, "blob");
        // The first score of a run may come before the game has heard how it's called here.
        const bool isGenuine =
            digest == engine::md5Hex(id_ + signedPart) || digest == engine::md5Hex(signedPart);
        if (score < 0 || score > mostTrophiesAtOnce || !isGenuine) return refusal("INVALID_SCORE");
        entry.set("score", entry["score"].integer() + score);
        entry.set("changed", now.toUnixSeconds());
        return standings(player, entry, now);
    }

    // Works once for each entry and not before its end. The prize itself isn't booked here: the
    // answer shows it in the standings, and `rc` remembers that it was taken.
    Json collect(Json& player, Json& entry, DateTime now) {
        if (now.toUnixSeconds() < entry["et"].integer()) return refusal("TOURNAMENT_NOT_ENDED");
        if (entry["rc"].flag()) return refusal("TOURNAMENT_REWARD_ALREADY_COLLECTED");
        entry.set("rc", true);
        // The next rivals are as good as he has been lately.
        const double days = static_cast<double>(entry["et"].integer() - entry["from"].integer()) / 86400;
        // At least half a day is assumed, so that a very short tournament doesn't make a huge
        // pace.
        const double pace = static_cast<double>(entry["score"].integer()) / std::max(days, 0.5);
        // Averages old and new, so one unusual tournament moves the pace halfway. 180 trophies in
        // three days are 60 a day; with 30 before, the next pace is 45.
        player.set("pace", std::clamp((player["pace"].number(30) + pace) / 2, 15.0, 2000.0));
        return standings(player, entry, now);
    }

    // Builds the answer that the successful actions on a tournament share. The time given to
    // describe() is held between `from` and `et`, so rivals win nothing more after the end. This
    // needs `from` to be no later than `et`, which join() ensures by accepting running campaigns
    // only.
    Json standings(const Json& player, const Json& entry, DateTime now) const {
        Json tournament = Json::object(), answer = Json::object();
        for (const char* name : {"id", "tid", "st", "et"}) tournament.set(name, entry[name]);
        // 1 while the tournament runs, 2 from its end on.
        tournament.set("s", now.toUnixSeconds() < entry["et"].integer() ? 1 : 2);
        // Also when he joined while his clock was ahead, nobody has less than nothing.
        describe(answer, tournament, player, entry,
                 std::clamp(now, DateTime::fromUnixSeconds(entry["from"].integer()),
                            DateTime::fromUnixSeconds(entry["et"].integer())));
        answer.set("result", 1);
        // Tells the game the id that addScore() expects in front of the signed part.
        answer.set("enc_uid", id_);
        answer.set("tournament", std::move(tournament));
        return answer;
    }

    const std::string folder_, section_;
    // Just the pointer is kept, so it must outlive the object; both subclasses pass literals.
    const char* const entries_;
    std::function<std::string()> scoreKey_;
    // The player of the current request, as answer() derives it from the token.
    std::string id_;
};

// One player against 29 people of the world. Real players of the same group share the rivals but
// don't appear in each other's ladders.
class SoloTournaments final : public Tournaments {
public:
    SoloTournaments(std::string folder, std::function<std::string()> scoreKey)
        : Tournaments(std::move(folder), "tournaments.json", "entries", std::move(scoreKey)) {}

private:
    // Four hexadecimal digits of the id, so there are at most 65536 groups for a campaign.
    std::string group() const override { return id().substr(0, 4); }
    // Others have begun within the last day: a few words shortly before the end win nothing.
    std::int64_t firstMoment(const Json& campaign, DateTime now) const override {
        // Never before the campaign's start. Who joins three days after it meets rivals with one
        // day of play; who joins two hours after it meets rivals with two hours.
        return std::max(campaign["st"].integer(), now.toUnixSeconds() - 24 * 3600);
    }
    void describe(Json&, Json& tournament, const Json& player, const Json& entry,
                  DateTime now) const override {
        Json users = Json::array();
        for (const Row& row : ladderOf(id(), player, entry, now)) {
            // Counted from the rows already added, so equal scores still get different ranks.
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
    }
};

// Teams against teams. The player's mates play whether he does or not; the rivals are about as good as they and he together.
class TeamTournaments final : public Tournaments {
public:
    TeamTournaments(std::string folder, std::function<std::string()> scoreKey)
        : Tournaments(std::move(folder), "teams_tournaments.json", "teamEntries", std::move(scoreKey)) {}

private:
    // Looks the team up anew for each request, so joining or leaving one counts at once. The
    // user's own id is kept too, as teamOf() needs it and not the digest in id().
    void meet(const std::string& user) override {
        user_ = user;
        team_ = teamOf(folder(), user);
    }
    // Empty without a team, which makes join() refuse.
    std::string group() const override {
        return team_ ? engine::md5Hex(team_->id).substr(0, 8) : std::string();
    }
    std::string team() const override { return team_ ? team_->id : std::string(); }
    // describe() takes the value of teamIn() unasked, so an entry must pass here first, or have
    // just been made for the present team.
    bool belongsTo(const Json& entry) const override { return teamIn(entry).has_value(); }
    // What is over stays his, also when he has another team since, or none.
    std::optional<TeamCard> teamIn(const Json& entry) const {
        // The group is the end of `tid`, so this tells whether the entry was made with the team
        // that he has now.
        if (team_ && entry["tid"].text().ends_with("." + group())) return team_;
        const bool isOver = engine::utcNow().toUnixSeconds() >= entry["et"].integer();
        return isOver && entry.has("team") ? teamOf(folder(), user_, entry["team"].text()) : std::nullopt;
    }
    std::int64_t firstMoment(const Json& campaign, DateTime) const override {
        // Counts from the start for everybody, so what the mates won before the player joined is
        // in the team's score.
        return campaign["st"].integer();
    }

    static int trophiesOf(const Person& person, DateTime from, DateTime to) {
        return person.levelsWon(from, to) * (5 + static_cast<int>(person.choose("words", 5)));
    }

    // Adds up the player's team, measures the rival teams against what that team can be expected
    // to win, and lists both the teams and the player's mates.
    void describe(Json& answer, Json& tournament, const Json& player, const Json& entry,
                  DateTime now) const override {
        const DateTime from = DateTime::fromUnixSeconds(entry["from"].integer()),
                       end = DateTime::fromUnixSeconds(entry["et"].integer());
        const TeamCard team = *teamIn(entry);
        // The player stands in front of those with the same score, as does his team.
        std::vector<Row> mates = {{id(), player["name"].text(),
                                   static_cast<int>(player["avatar"].integer(-1)),
                                   static_cast<int>(entry["score"].integer()), 0, entry["rc"].flag()}};
        // What the team should have by the end: his pace over all days, 210 for 30 a day in a
        // week, plus what each mate wins up to then.
        double expected = entry["pace"].number(30) * (end - from).totalDays();
        // Read while the player is still in front; after the sorting below, the first row may be
        // somebody else's.
        int score = mates.front().score;
        for (const Person& person : team.members) {
            mates.push_back({person.id(), person.name(), person.avatar(), trophiesOf(person, from, now)});
            score += mates.back().score;
            expected += trophiesOf(person, from, end);
        }
        std::ranges::stable_sort(mates, std::greater(), &Row::score);
        std::vector<Row> teams = {{team.id, team.name, team.icon, score}};
        const auto first = static_cast<int>(engine::stableHash(entry["tid"].text()) % 1000);
        // In some weeks the others play more than in others, so that the team isn't always on the same place.
        const double luck =
            static_cast<double>(engine::stableHash(entry["tid"].text() + "luck") % 1000) / 1000;
        for (int place = 0; place < rivalTeamCount; ++place) {
            const TeamCard rival = worldTeam(first + place * 13);
            // The player's own team can turn up among the drawn ones. It's left out rather than
            // listed twice, and the field is then one shorter.
            if (rival.id == team.id) continue;
            // With luck 0 the rivals reach from 0.95 down to 0.35 of the expected score, with luck
            // 0.5 from 1.25 down to 0.65.
            const double strength = 0.95 + 0.6 * luck - 0.6 * place / (rivalTeamCount - 1);
            const Person& captain = rival.members.front();
            // The part of the captain's play that is done by now, so a rival team grows in his
            // rhythm from 0 towards its final score. The lower bound avoids dividing by zero when
            // he hardly plays.
            const double share = (captain.daysPlayed(now) - captain.daysPlayed(from)) /
                                 std::max(captain.daysPlayed(end) - captain.daysPlayed(from), 0.1);
            // Rounded down to a multiple of 6: an expected 1000 at strength 1.25 and half of the
            // time gives 625, shown as 624.
            teams.push_back(
                {rival.id, rival.name, rival.icon, static_cast<int>(expected * strength * share / 6) * 6});
        }
        std::ranges::stable_sort(teams, std::greater(), &Row::score);

        // Both lists have the same shape but for the name of the id and what `finish` adds to a
        // row.
        const auto list = [](const std::vector<Row>& rows, const char* idName, const auto& finish) {
            Json all = Json::array();
            for (const Row& row : rows) {
                Json one = Json::object();
                const int rank = static_cast<int>(all.size()) + 1;
                one.set(idName, row.id).set("name", row.name).set("icon", row.avatar);
                one.set("rating", rank).set("score", row.score);
                finish(one, row, rank);
                all.add(std::move(one));
            }
            return all;
        };
        tournament.set("teams", list(teams, "teamId", [&](Json& team, const Row& row, int rank) {
                           const Json reward = row.score > 0 ? rewardOf(entry, rank) : Json();
                           if (!reward.isNull()) team.set("rb", reward);
                       }));
        // Mates keep the default false; the player's own row alone can say true.
        tournament.set("contributors", list(mates, "uid", [](Json& mate, const Row& row, int) {
                           mate.set("rewardCollected", row.isCollected);
                       }));
        answer.set("teamId", team.id);
    }

    // Both are set by meet() and hold for the current request.
    std::string user_;
    std::optional<TeamCard> team_;
};

}  // namespace

engine::LocalTransport::Service makeTournamentsService(std::string folder,
                                                       std::function<std::string()> scoreKey) {
    // Shared pointers, because the returned function may be copied and its copies must use the
    // same two objects. The folder and the key are copied here and moved in the next line, so the
    // order matters.
    const auto solo = std::make_shared<SoloTournaments>(folder, scoreKey);
    const auto teams = std::make_shared<TeamTournaments>(std::move(folder), std::move(scoreKey));
    return [solo, teams](engine::HttpRequestPtr request,
                         engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
        // Any other type, or none, counts as solo.
        const Json answer = parameterOf(*request, "tournamentType") == "teams" ? teams->answer(*request)
                                                                               : solo->answer(*request);
        // Refusals go out with status 200 as well; the game has to look at `result`.
        return engine::taskOf(engine::makeResponse(request, 200, answer.write()));
    };
}

}  // namespace platform
