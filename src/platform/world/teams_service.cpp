/*
 * Plays the teams of the game for one player at a time. Teams of the world, their members, pleas
 * for help, chat and gifts are computed anew from numbers and the clock, while teams.json keeps
 * only what players themselves did. Each request makes a Visit, which loads the file, lets overdue
 * things happen, carries out one path in answer() and writes the file back. A Refusal breaks this
 * off before the writing and becomes an answer with its code. Computed things must therefore come
 * out the same each time, or ids and past messages would no longer match.
 */
#include "platform/world/teams_service.h"

#include <algorithm>
#include <array>

#include "engine/base/async.h"
#include "engine/base/digest.h"
#include "engine/base/json.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/files/files.h"

namespace platform {
namespace {

using engine::DateTime;
using engine::HttpRequest;
using engine::Json;

// Each team of the world has a block of `capacity` numbers for its members, and its size must stay
// within it. A founded team holds the player and up to 39 others.
constexpr int teamsOfTheWorld = 300, capacity = 40;
// Team 3 begins at 100'000 + 3 * 40 = 100'120. teamNameOf() goes the same way back.
constexpr std::uint64_t firstMember = 100'000;  // of the first team; the others follow
constexpr std::int64_t minute = 60, hour = 3600, day = 24 * hour;
constexpr int piecesOfHelp = 5;
constexpr std::int64_t helpCooldown = 4 * hour;
constexpr std::size_t messagesOfAPage = 30;
// guest() cuts this off by its length to get the founder, so ids of founded teams must begin with
// it.
constexpr std::string_view ownTeamPrefix = "own_";

constexpr std::array firstWords = {"Golden", "Happy",  "Lucky",  "Sunny",  "Merry", "Wild",
                                   "Green",  "Little", "Brave",  "Clever", "Early", "Jolly",
                                   "Quiet",  "Royal",  "Silver", "Sweet",  "Windy", "Wise"};
constexpr std::array secondWords = {"Hens",    "Barn",    "Meadow",  "Foxes",    "Pumpkins", "Owls",
                                    "Ponies",  "Farmers", "Letters", "Puzzlers", "Orchard",  "Ducks",
                                    "Wordies", "Harvest", "Sheep",   "Valley"};
constexpr std::array descriptions = {"Friendly people who play each day. Everybody is welcome!",
                                     "We help each other, whatever comes.",
                                     "Words, coffee and a farm. That's us.",
                                     "Please help when somebody asks, and have fun!",
                                     "Early birds and night owls from all over the world.",
                                     "No pressure here: play when you like."};
constexpr std::array remarks = {"Good morning everybody!",
                                "Hello from the farm :)",
                                "Thanks for the help!",
                                "What a hard level today...",
                                "Who has finished the barn already?",
                                "I needed three hammers for the last one",
                                "Have a nice day!",
                                "Level done, finally!",
                                "Hola a todos",
                                "Guten Abend zusammen",
                                "The new pony is so cute",
                                "Good night, see you tomorrow",
                                "Anybody up for the tournament?",
                                "I love the orchard",
                                "Bonus words are the best",
                                "Sorry, was busy this week",
                                "Great team!",
                                "My star is nearly full",
                                "Coffee and words, perfect",
                                "Can somebody help me, please?",
                                "One letter missing, and I can't see it",
                                "Found the last word while brushing my teeth",
                                "My husband says I talk in anagrams now",
                                "The word of the day was mean",
                                "Got it on the last row, phew",
                                "Which color did you take for the gate?",
                                "I painted the boat with flowers",
                                "The bees were quick today",
                                "Still two bees to go",
                                "Rainy here. Perfect for a few levels",
                                "On the train, and no seat. But a new level!",
                                "My granddaughter found the long one",
                                "Has anybody got the big wheel running?",
                                "The woodpecker saved me again",
                                "Never thought I'd get past that one",
                                "Pipkin makes me laugh every time",
                                "Who names a duckling Kiwi? I do",
                                "Just one more level, I said. An hour ago",
                                "Lunch break!",
                                "Back from vacation, what did I miss?",
                                "I keep saving my wands and never use them",
                                "Finally smashed the piggy bank",
                                "Only one card missing in my album",
                                "Does anybody else read the stories twice?",
                                "The cat walked over the screen and won",
                                "Hope you're all well",
                                "Long day. Words help",
                                "Thank you for the hammers, you're the best",
                                "Short on shovels today",
                                "That word exists?? Learned something",
                                "Good luck in the cup, everyone",
                                "We can still make the top five",
                                "So close to the next place"};
constexpr std::array welcomes = {"Hi!",
                                 "Hello {0}!",
                                 "Welcome {0} :)",
                                 "Good to see you, {0}",
                                 "Nice, a new face. Hi {0}!",
                                 "Have fun with us!",
                                 "Welcome! Just ask when you need help"};
constexpr std::array answers = {":)",
                                "So true",
                                "Same here",
                                "Ha, yes!",
                                "Good luck, {0}!",
                                "I know what you mean",
                                "Haha",
                                "You can do it, {0}!",
                                "Right?",
                                "Oh, me too",
                                "Well said"};

// Goes through all of them before one comes again: people don't repeat what was just said.
template <std::size_t Count>
std::string nextOf(const std::array<const char*, Count>& lines, std::uint64_t turn) {
    // Since 5 is prime and doesn't divide the count, steps of 5 reach every line before the first
    // returns. With seven lines the turns 0 to 6 give 0, 5, 3, 1, 6, 4, 2.
    constexpr std::uint64_t stride = 5;
    static_assert(Count % stride != 0);
    return lines[turn * stride % Count];
}

// Thrown anywhere in a Visit when a request can't be met. The code goes to the game as "msg", and
// nothing of the request is stored.
struct Refusal {
    const char* code;
};

std::int64_t now() {
    return engine::utcNow().toUnixSeconds();
}
DateTime timeOf(std::int64_t seconds) {
    return DateTime::fromUnixSeconds(seconds);
}
Json bundleOf(std::initializer_list<std::int64_t> skus) {
    Json numbers = Json::array();
    for (const std::int64_t number : skus) numbers.add(number);
    return Json::object().set("skus", std::move(numbers));
}
// daysPlayed() stands still at night, so a difference within the last minute means that he is up.
bool isAwake(const Person& person, std::int64_t time) {
    const DateTime at = timeOf(time);
    return person.daysPlayed(at) != person.daysPlayed(at - engine::TimeSpan::fromMinutes(1));
}

// One question to the service, with all that it knows of who asks. What he changes is kept.
class Visit {
public:
    // The three calls at the end bring the record up to the present, before anything is asked of
    // it. Times from the future are corrected first, because the others measure waits by them. An
    // absent or unreadable file leaves an empty object, and a new player an empty record.
    Visit(const std::string& folder, std::string user)
        : file_(engine::files::join(folder, "teams.json")), user_(std::move(user)), now_(now()) {
        if (const auto text = engine::files::tryReadAll(file_)) {
            if (auto known = Json::tryParse(*text); known && known->isObject()) all_ = std::move(*known);
        }
        me_ = all_[std::string_view(user_)];
        if (!me_.isObject()) me_ = Json::object();
        forgetFuture();
        throwOut();
        letIn();
    }

    // Carries out the one method that the path after "/teams/" names and stores the record only at
    // the very end. If a Refusal is thrown on the way, the steps of the constructor aren't stored
    // either, and the next visit repeats them.
    Json answer(const HttpRequest& request) {
        const std::string path = request.uri->path.substr(request.uri->path.find("/teams/") + 7);
        const Json body = request.content ? Json::tryParse(request.content->data).value_or(Json()) : Json();
        // What pays somebody is done once, and answered again when the answer has got lost.
        const std::string* id = request.headers.find("xguid");
        const bool pays = path == "help/update" || path == "help/collect" || path == "gift/collect";
        // The lookup goes by the id of the request. A request that was refused has left no answer,
        // so its repeat is tried anew.
        if (pays && id && me_["answers"].has(*id)) return me_["answers"][std::string_view(*id)];
        Json answer = Json::object();
        answer.set("result", 1).set("enc_uid", user_);
        if (path == "current-team") {
            // He is told so until he enters a team again, which clears the ban.
            if (me_.has("banned")) throw Refusal{"USER_IS_BLACK_LISTED"};
            setTeam(answer);
        } else if (path == "create") {
            create(body);
            setTeam(answer);
        } else if (path == "join") {
            join(body["teamId"].text(), body);
            setTeam(answer);
        } else if (path == "leave") {
            leave();
        } else if (path == "team") {
            answer.set("team", recordOf(existing(parameterOf(request, "teamId")), true));
        } else if (path == "suggest") {
            answer.set("teams", suggestions(engine::parseInt(parameterOf(request, "l")).value_or(0)));
        } else if (path == "search") {
            answer.set("teams", found(parameterOf(request, "name")));
        } else if (path == "applications") {
            answer.set("applications", applications());
        } else if (path == "update-team-data") {
            update(body);
            setTeam(answer);
        } else if (path == "process_application") {
            // A refusal is kept as 0. joinedAt() reads this as not in the team, while
            // applications() sees that an answer exists and doesn't list the person again.
            me_.member("answered")
                .set(std::to_string(body["applicationId"].integer()), body["isApproved"].flag() ? now_ : 0);
        } else if (path == "cancel_application") {
            me_.remove("wish");
        } else if (path == "remove_user") {
            remove(body["playerId"].text());
        } else if (path == "help") {
            askForHelp();
            answer.set("help", ownHelp());
        } else if (path == "help/update") {
            answer.set("help", help(body["helpId"].text()));
        } else if (path == "help/collect") {
            answer.set("help", collectHelp(body["helpId"].text()));
        } else if (path == "update_chat") {
            answer.set("messages", write(body["message"].text()));
        } else if (path == "get_chat") {
            answer.set("messages", page(parameterOf(request, "lastMessageId")))
                .set("hash", std::to_string(now_));
        } else if (path == "gift/create") {
            // Without an id in the header the time names the gift. Repeats are recognized in
            // give(), so this path isn't among those whose answers are kept.
            answer.set("gifts", give(body, id ? *id : std::to_string(now_)));
        } else if (path == "gift/collect") {
            answer.set("gifts", claim(body["giftId"].text()));
        } else if (!assistTester(path, request, body, answer)) {
            throw Refusal{"UNKNOWN_REQUEST"};
        }
        if (pays && id) {
            // Keeps the record from growing without end: when more than 50 answers stand there,
            // all go before the new one is added. A repeat from before that is then carried out
            // like a new request.
            if (me_["answers"].size() > 50) me_.remove("answers");
            me_.member("answers").set(*id, answer);
        }
        // The file holds the records of all users; those of the others are written back as they
        // were read.
        all_.set(user_, me_);
        engine::files::replace(file_, all_.write());
        return answer;
    }

    static TeamCard cardOf(int number) {
        return {std::to_string(number), nameOf(number), iconOf(number), peopleOf(number)};
    }
    // Of the player's team, or of one in which he has been.
    std::optional<TeamCard> card(std::string id = {}) const {
        // An empty id means the team he is in; without one there is no card.
        if (id.empty()) id = team();
        if (id.empty()) return std::nullopt;
        TeamCard card = isOwn(id) ? TeamCard{id, me_["own"]["name"].text(),
                                             static_cast<int>(me_["own"]["icon"].integer())}
                                  : cardOf(numberOf(id));
        card.members = membersOf(id);
        return card;
    }

    // The player himself isn't among them.
    std::vector<Person> teammates() const {
        return team().empty() ? std::vector<Person>() : membersOf(team());
    }

private:
    // Teams -------------------------------------------------------------------------------------------------------------

    std::string team() const { return me_["team"].text(); }
    // An id is stored only after renameMember() has run. Otherwise it follows from the user.
    std::string ownTeam() const {
        const std::string id = me_["own"]["id"].text();
        return id.empty() ? std::string(ownTeamPrefix) + user_ : id;
    }
    bool isOwn(const std::string& id) const { return id == ownTeam(); }
    static int numberOf(const std::string& id) { return engine::parseInt(id).value_or(-1); }
    // A team draws its traits from a Person of its own. Numbers from a billion on stay clear of
    // members, below 112'000, and of guests, below 10'500'000, so no team shares the answers of
    // somebody in it.
    static Person soulOf(int number) { return {1'000'000'000ull + static_cast<std::uint64_t>(number)}; }
    // One team in five.
    static bool isPrivate(int number) { return soulOf(number).choose("private", 5) == 0; }
    static int levelFor(int number) {
        constexpr std::array levels = {0, 0, 0, 0, 50, 50, 100, 150, 300, 500};
        // Four entries of ten are 0, so about as many teams take anybody.
        return levels[soulOf(number).choose("level", levels.size())];
    }
    static std::string nameOf(int number) {
        const Person soul = soulOf(number);
        return std::string(firstWords[soul.choose("first", firstWords.size())]) + " " +
               secondWords[soul.choose("second", secondWords.size())];
    }

    static int iconOf(int number) { return static_cast<int>(soulOf(number).choose("icon", 20)); }
    static std::vector<Person> peopleOf(int number) {
        // From 12 to 37 people, fewer than the 40 numbers of the block, so that teams never share
        // a member.
        std::vector<Person> people(12 + soulOf(number).choose("size", 26));
        for (std::size_t i = 0; i < people.size(); ++i)
            people[i] = {firstMember + static_cast<std::uint64_t>(number) * capacity + i};
        return people;
    }

    // Lets through the numbers 0 to 299 and the player's own team as long as its data is there. It
    // returns the id so that it can wrap an argument.
    std::string existing(const std::string& id) const {
        const int number = numberOf(id);
        if ((number < 0 || number >= teamsOfTheWorld) && !(isOwn(id) && me_.has("own")))
            throw Refusal{"TEAM_NOT_FOUND"};
        return id;
    }
    // The team he is in. Methods that need a team call it for its refusal alone, too.
    std::string mine() const {
        if (team().empty()) throw Refusal{me_.has("banned") ? "USER_IS_BLACK_LISTED" : "TEAM_NOT_FOUND"};
        return team();
    }

    // Whoever has founded a team gets company little by little; in a private one they ask first.
    std::vector<Person> membersOf(const std::string& id) const { return membersOf(id, now_); }
    // Who was in the team at a given time, without the player. Chat and gifts ask about the past,
    // so a removal counts only from its moment on: somebody removed at 1000 is still found for
    // 900, but not for 1000.
    std::vector<Person> membersOf(const std::string& id, std::int64_t time) const {
        std::vector<Person> members;
        const auto add = [&](const Person& person) {
            const Json& removed = me_["removed"];
            if (!removed.has(person.id()) || removed[person.id()].integer() > time) members.push_back(person);
        };
        if (!isOwn(id)) {
            std::ranges::for_each(peopleOf(numberOf(id)), add);
            return members;
        }
        // One place of the capacity is the founder's, which leaves the guests 0 to 38.
        for (int i = 0; i < capacity - 1; ++i) {
            const std::int64_t joined = joinedAt(i);
            if (joined > 0 && joined <= time) add(guest(i));
        }
        return members;
    }
    // One of those who were in the player's team then: what he did stays his, whoever comes and goes later.
    std::optional<Person> somebodyAt(std::int64_t time, const Person& chance) const {
        // The choice depends on the members of that moment alone, so an old message keeps its
        // author when others join later.
        const std::vector<Person> members = membersOf(team(), time);
        if (members.empty()) return std::nullopt;
        return members[chance.choose("who", static_cast<std::uint32_t>(members.size()))];
    }
    // 0: not yet.
    std::int64_t joinedAt(int i) const {
        // Whoever must ask is in from the time of the approval, everybody else from his arrival.
        // Answers are kept under i + 1, the id of the application.
        return wantsToAsk(i) ? me_["answered"][std::to_string(i + 1)].integer() : arrivalOf(i);
    }
    Person guest(int i) const {
        // The founder's part of the id is used instead of the user's present name, so the guests
        // stay the same people after a renaming.
        const std::string founder = ownTeam().substr(ownTeamPrefix.size());
        // Each founder gets one of 100'000 blocks of 100 numbers, of which the guests use 39.
        return {500'000 + engine::stableHash(founder) % 100'000 * 100 + static_cast<std::uint64_t>(i)};
    }
    std::int64_t arrivalOf(int i) const {
        // The gaps grow with the square: the first comes after 7 minutes, the second after 28, the
        // third after 63 and the last, the 39th, after 1521 * 7 minutes, a good seven days.
        return me_["own"]["founded"].integer() + (i + 1) * (i + 1) * 7 * minute;
    }
    // Those who came while the team was open are in.
    bool wantsToAsk(int i) const {
        // Only arrivals from the closing on must ask. Once the team is open again nobody has to,
        // and those whose time has passed are members at once.
        return me_["own"]["private"].flag() && arrivalOf(i) >= me_["own"]["closed"].integer();
    }

    Json memberOf(const Person& person, bool isAdmin) const {
        Json member = Json::object();
        const int level = std::max(1, person.level(timeOf(now_)));
        member.set("uid", person.id()).set("n", person.name()).set("l", level).set("bp", brillianceOf(level));
        // The same question and bound as in the public profile, so both show the same number of
        // helps.
        member.set("ha", static_cast<int>(person.choose("helpful", 400))).set("r", isAdmin ? 1 : 0);
        member.set("a", person.avatar());
        // Online needs two things: he is awake, and one in three draws hits. Adding the hour to
        // his number makes a new draw each hour and keeps it steady within one.
        member.set("o", isAwake(person, now_) &&
                            Person{person.number + static_cast<std::uint64_t>(now_ / hour)}.choose("online",
                                                                                                   3) == 0);
        return member;
    }

    // Describes a team as the game expects it. The short form serves suggestions and searches. The
    // whole one adds the members and, for the team the player is in, the open pleas and gifts. He
    // isn't part of membersOf(), so he is counted and listed separately.
    Json recordOf(const std::string& id, bool isWhole) const {
        const int number = numberOf(id);
        const std::vector<Person> members = membersOf(id);
        const bool isMine = team() == id;
        const int count = static_cast<int>(members.size()) + (isMine ? 1 : 0);
        Json record = Json::object();
        record.set("id", id).set("cap", capacity).set("mc", count);
        // Depends on who founded the team and not on who is in it: a founder who has left still
        // finds his data here.
        if (isOwn(id)) {
            const Json& own = me_["own"];
            record.set("n", own["name"])
                .set("d", own["description"])
                .set("p", own["private"])
                .set("l", own["level"]);
            record.set("icon", own["icon"])
                .set("iconBg", own["iconBg"])
                .set("a", count > 8   ? 2
                          : count > 2 ? 1
                                      : 0);
        } else {
            const Person soul = soulOf(number);
            record.set("n", nameOf(number))
                .set("d", descriptions[soul.choose("description", descriptions.size())]);
            record.set("p", isPrivate(number))
                .set("l", levelFor(number))
                .set("a", static_cast<int>(soul.choose("active", 3)));
            record.set("icon", iconOf(number)).set("iconBg", std::to_string(soul.choose("color", 8)));
        }
        record.set("hs", bundleOf({6, 1}));
        if (!isWhole) return record;
        Json people = Json::array();
        if (isMine) {
            Json player = Json::object();
            player.set("uid", user_).set("n", me_["name"]).set("ha", me_["helps"].integer()).set("o", true);
            player.set("r", isOwn(id) ? 1 : 0);
            people.add(std::move(player));
        }
        for (std::size_t i = 0; i < members.size(); ++i)
            people.add(memberOf(members[i], !isOwn(id) && i == 0));
        record.set("m", std::move(people));
        if (isMine) record.set("hr", helpRequests()).set("gifts", gifts());
        return record;
    }

    // Without a team the record is empty.
    void setTeam(Json& answer) const {
        answer.set("team", team().empty() ? Json::object() : recordOf(team(), true));
        answer.set("applications", applications());
    }

    // Founding replaces a team founded before, together with its removals and answers. enter()
    // must come last, since it needs the new data to be in place.
    void create(const Json& body) {
        const std::string name = body["name"].text();
        if (engine::trim(name).empty() || engine::countCharacters(name) > 30)
            throw Refusal{"TEAM_NAME_INVALID"};
        checkDescription(body);
        leave();
        Json own = Json::object();
        own.set("name", name)
            .set("description", body["description"])
            .set("private", body["isPrivate"].flag());
        own.set("level", body["requiredLevel"])
            .set("icon", body["icon"])
            .set("iconBg", body["iconBackground"]);
        // With both times equal, a team that is private from the start makes every guest ask, as
        // the first arrives only 7 minutes later.
        own.set("founded", now_).set("closed", now_);
        me_.set("own", std::move(own)).set("removed", Json::object()).set("answered", Json::object());
        enter(ownTeam(), body["userName"].text());
    }

    void update(const Json& body) {
        if (!isOwn(mine())) throw Refusal{"NOT_AN_ADMIN"};
        checkDescription(body);
        Json& own = me_.member("own");
        const bool isPrivate = body["isPrivate"].flag();
        // Set only on the change from open to private. Moving it at each update would turn guests
        // who are still waiting into members, as their arrival would then lie before the closing.
        if (isPrivate && !own["private"].flag()) own.set("closed", now_);
        own.set("description", body["description"])
            .set("private", isPrivate)
            .set("level", body["requiredLevel"]);
    }

    static void checkDescription(const Json& body) {
        if (engine::countCharacters(body["description"].text()) > 200)
            throw Refusal{"TEAM_DESCRIPTION_INVALID"};
    }

    // Enters open teams and the founder's own at once. For a private one it only notes a wish,
    // which letIn() grants on a visit at least three minutes later; until then he stays in his
    // present team.
    void join(const std::string& id, const Json& body) {
        if (existing(id) == me_["banned"].text()) throw Refusal{"USER_IS_BLACK_LISTED"};
        if (static_cast<int>(membersOf(id).size()) >= capacity) throw Refusal{"TEAM_IS_FULL"};
        if (isOwn(id) || !isPrivate(numberOf(id))) {
            leave();
            return enter(id, body["name"].text());
        }
        // Each request has a number of its own.
        const std::int64_t number = std::max<std::int64_t>(me_["wishes"].integer(), 1'000'000) + 1;
        me_.set("wishes", number);
        me_.set("wish",
                Json::object().set("id", number).set("team", id).set("at", now_).set("name", body["name"]));
    }

    // Begins a membership: an open wish and a ban end, and the stored chat starts again with the
    // line about his joining. Callers that come from another team call leave() first.
    void enter(const std::string& id, const std::string& name) {
        me_.set("team", id).set("since", now_).set("name", name);
        me_.remove("wish");
        me_.remove("banned");
        me_.set("written", Json::array());
        // A line without an owner; chat() lets somebody welcome him after it.
        me_.member("written").add(line(now_, "", name, 1, "teams.event.joined_the_team"));
    }

    // Ends a membership but keeps the data of a founded team, so that the founder can return to
    // it.
    void leave() {
        me_.remove("team");
        // Nothing is left to collect, but the wait for the next help is his own.
        if (me_.has("help")) {
            Json& help = me_.member("help");
            // Marks the plea as finished without a new wait. One asked at 10:00 and never
            // collected counts as collected at 10:00, and the next is possible from 14:00.
            help.set("collected", std::max(help["asked"].integer(), help["collected"].integer()));
        }
        // What he was to decide about went with his team.
        if (!me_.has("own")) me_.remove("removed");
    }

    // Only a member leaves a line in the chat. The time of the removal is kept, so what he said
    // before stays his.
    void remove(const std::string& id) {
        for (const Person& person : membersOf(mine())) {
            if (person.id() == id)
                me_.member("written").add(line(now_, "", person.name(), 1, "teams.event.user_kicked"));
        }
        me_.member("removed").set(id, now_);
    }

    // What was done while the clock was ahead counts as done now, or its waits would last until then.
    void forgetFuture() {
        // The stored times from which waits and arrivals are measured. A new one of this kind
        // belongs here, too.
        constexpr std::pair<const char*, const char*> times[] = {
            {"help", "asked"}, {"help", "collected"}, {"wish", "at"}, {"own", "founded"}, {"own", "closed"}};
        for (const auto& [deed, time] : times) {
            if (me_[deed][time].integer() > now_) me_.member(deed).set(time, now_);
        }
    }

    // Teams need people who play.
    void throwOut() {
        const std::int64_t last = me_["seen"].integer();
        me_.set("seen", now_);
        // Nobody is thrown out on the first visit, before 30 days of absence, without a team or
        // from a team he has founded.
        if (last == 0 || now_ - last < 30 * day || team().empty() || isOwn(team())) return;
        // Has to come before leave(), after which the id is gone.
        me_.set("banned", team());
        leave();
    }

    // Private teams take their time to decide.
    void letIn() {
        // A copy, since enter() removes the wish from the record while its team and name are still
        // in use.
        const Json wish = me_["wish"];
        if (!wish.isObject() || now_ - wish["at"].integer() < 3 * minute) return;
        leave();
        enter(wish["team"].text(), wish["name"].text());
    }

    // Lists the player's own wish and, for a team he has founded and is in, the guests who wait
    // for his answer.
    Json applications() const {
        Json list = Json::array();
        if (me_["wish"].isObject()) {
            list.add(Json::object()
                         .set("id", me_["wish"]["id"])
                         .set("uid", user_)
                         .set("tid", me_["wish"]["team"])
                         .set("n", me_["name"]));
        }
        if (!isOwn(team())) return list;
        // Arrivals grow with the index, so the first one still to come ends the loop.
        for (int i = 0; i < capacity - 1 && arrivalOf(i) <= now_; ++i) {
            if (!wantsToAsk(i) || me_["answered"].has(std::to_string(i + 1))) continue;
            const Person person = guest(i);
            list.add(Json::object()
                         .set("id", i + 1)
                         .set("uid", person.id())
                         .set("tid", team())
                         .set("n", person.name())
                         .set("icon", person.avatar()));
        }
        return list;
    }

    // Those that would take him, others each day.
    Json suggestions(int level) const {
        Json list = Json::array();
        std::vector<std::pair<std::uint32_t, int>> order;
        // The text changes with the player and at midnight UTC, and so does the draw of each team.
        // Within a day the order stays as it is.
        const std::string today = user_ + std::to_string(now_ / day);
        for (int number = 0; number < teamsOfTheWorld; ++number) {
            const std::string id = std::to_string(number);
            if (levelFor(number) <= level && id != team() && id != me_["banned"].text())
                order.emplace_back(soulOf(number).choose(today, 1u << 30), number);
        }
        // Sorted by the draw, with the number of the team behind it to settle equal ones; the
        // first 20 are shown.
        std::ranges::sort(order);
        for (std::size_t i = 0; i < std::min<std::size_t>(order.size(), 20); ++i)
            list.add(recordOf(std::to_string(order[i].second), false));
        return list;
    }

    // Puts the founded team first, if he is in no team and its name matches. The teams of the
    // world follow in the order of their numbers until the list holds 50.
    Json found(const std::string& name) const {
        Json list = Json::array();
        if (me_.has("own") && team().empty() && engine::containsIgnoreCase(me_["own"]["name"].text(), name))
            list.add(recordOf(ownTeam(), false));
        for (int number = 0; number < teamsOfTheWorld && list.size() < 50; ++number) {
            if (engine::containsIgnoreCase(nameOf(number), name))
                list.add(recordOf(std::to_string(number), false));
        }
        return list;
    }

    // Help --------------------------------------------------------------------------------------------------------------

    static Json helpRecord(const std::string& id, const std::string& user, std::int64_t asked, int progress,
                           bool canHelp) {
        Json help = Json::object();
        help.set("id", id).set("uid", user).set("ct", asked).set("rt", asked).set("s", 0).set("p", progress);
        help.set("pmax", piecesOfHelp)
            .set("r", bundleOf({6, 1}))
            .set("cr", bundleOf({1, 2}))
            .set("he", canHelp);
        help.set("cd", helpCooldown).set("rc", helpCooldown);
        return help;
    }

    // Some ask in each third of a day, and get a hand each half an hour.
    Json memberHelp(const Person& person, std::int64_t slot) const {
        // The slot is part of the number, so each third of a day is a new draw, and one in four
        // people asks.
        const Person mood{person.number * 7919 + static_cast<std::uint64_t>(slot)};
        const std::int64_t plea = me_["pleas"][person.id()].integer();  // which a tester has wanted
        if (plea == 0 && mood.choose("asks for help", 4) != 0) return {};
        // At the latest just before the seventh hour ends, which leaves an hour of the slot in
        // which the plea can be seen.
        const std::int64_t asked = plea > 0 ? plea : slot * 8 * hour + mood.choose("when", 7 * hour);
        if (asked > now_ || (plea == 0 && !isAwake(person, asked))) return {};
        const std::string id = "h" + std::to_string(person.number) + "_" + std::to_string(slot);
        const bool hasHelped = me_["helped"].has(id);
        // One piece comes each 30 minutes, and the player's own is added: after 70 minutes there
        // are 2, with his 3. After 150 minutes it is full without him.
        const auto helpers = static_cast<int>((now_ - asked) / (30 * minute)) + (hasHelped ? 1 : 0);
        return helpRecord(id, person.id(), asked, std::min(helpers, piecesOfHelp),
                          !hasHelped && helpers < piecesOfHelp);
    }

    // The player's plea as it stands now. Its progress follows from the time since he asked, and
    // once collected it stays full.
    Json ownHelp() const {
        const Json& own = me_["help"];
        const std::int64_t asked = own["asked"].integer(), collected = own["collected"].integer();
        // The larger the team, the sooner they are there.
        const int pace = membersOf(team()).size() > 5 ? 6 : 20;
        const auto helpers = static_cast<int>((now_ - asked) / (pace * minute));
        const int progress =
            collected > 0 ? piecesOfHelp
            : membersOf(team()).empty()
                ? 0
                : std::clamp(helpers, static_cast<int>(own["helpers"].integer()), piecesOfHelp);
        // The time in the id tells this plea from earlier ones, so collecting with an old id finds
        // nothing.
        Json help = helpRecord("own" + std::to_string(asked), user_, asked, progress, false);
        return help.set("s", collected > 0 ? 1 : 0).set("crt", collected);
    }

    Json helpRequests() const {
        Json list = Json::array();
        // The game has to know when the next one is due.
        const std::int64_t collected = me_["help"]["collected"].integer();
        // A collected plea stays in the list until four hours after the collecting.
        if (me_.has("help") && (collected == 0 || now_ - collected < helpCooldown)) list.add(ownHelp());
        for (const Person& person : membersOf(team())) {
            Json help = memberHelp(person, now_ / (8 * hour));
            // Full ones drop out, as there is nothing left to give.
            if (help.isObject() && help["p"].integer() < piecesOfHelp) list.add(std::move(help));
        }
        return list;
    }

    void askForHelp() {
        mine();
        const Json& last = me_["help"];
        if (last.isObject() &&
            now_ - std::max(last["asked"].integer(), last["collected"].integer()) < helpCooldown)
            throw Refusal{"HELP_COOLDOWN"};
        // A full plea must be collected before a new one replaces it. One that got no help, as in
        // a team without others, may be replaced after the wait.
        if (last.isObject() && last["collected"].integer() == 0 && ownHelp()["p"].integer() >= piecesOfHelp)
            throw Refusal{"HELP_NOT_COLLECTED"};
        me_.set("help", Json::object().set("asked", now_).set("collected", 0));
    }

    // Looks for the plea among those of the present slot; an id from an earlier third of a day is
    // no longer found.
    Json help(const std::string& id) {
        for (const Person& person : membersOf(mine())) {
            Json request = memberHelp(person, now_ / (8 * hour));
            if (!request.isObject() || request["id"].text() != id) continue;
            if (!request["he"].flag()) throw Refusal{"HELP_NOT_POSSIBLE"};
            // Noted before the plea is computed again, so that the answer already counts the
            // player's piece and forbids a second one.
            me_.member("helped").set(id, now_);
            me_.set("helps", me_["helps"].integer() + 1);
            return memberHelp(person, now_ / (8 * hour));
        }
        throw Refusal{"HELP_NOT_FOUND"};
    }

    Json collectHelp(const std::string& id) {
        const Json own = ownHelp();
        if (!me_.has("help") || own["id"].text() != id) throw Refusal{"HELP_NOT_FOUND"};
        if (own["p"].integer() < piecesOfHelp || own["s"].integer() == 1) throw Refusal{"HELP_NOT_COMPLETE"};
        // Besides closing the plea this starts the wait for the next.
        me_.member("help").set("collected", now_);
        return ownHelp();
    }

    // Chat --------------------------------------------------------------------------------------------------------------

    static Json line(std::int64_t time, const std::string& owner, const std::string& name, int type,
                     const std::string& text) {
        Json message = Json::object();
        // Built from the content alone, so a message computed anew gets the id it had before.
        // page() depends on this when the game names the last message it has.
        message.set("id", std::to_string(time) + "_" + engine::md5Hex(owner + name + text).substr(0, 6));
        message.set("type", type).set("ts", time).set("owner", owner).set("ownerName", name);
        // Something said has its words as the text. An event has the name there and its kind in
        // "localizationKey", by which chat() tells the two apart.
        return type == 0 ? message.set("text", text) : message.set("text", name).set("localizationKey", text);
    }

    // The older ones first.
    std::vector<Json> chat() const {
        std::vector<Json> messages;
        const std::uint64_t first = engine::stableHash(team());
        // What was said before nobody scrolls up to.
        const std::int64_t month = now_ - 30 * day;
        // In a founded team nobody speaks before its founding. mine() refuses whoever has no team.
        const std::int64_t begin = isOwn(mine()) ? std::max(month, me_["own"]["founded"].integer()) : month;
        for (std::int64_t slot = begin / hour; slot <= now_ / hour; ++slot) {
            // One draw for each team and hour. One hour in five has a remark, if its author is
            // awake then.
            const Person chance{static_cast<std::uint64_t>(slot) * 1009 + engine::stableHash(team())};
            if (chance.choose("somebody writes", 5) != 0) continue;
            const std::int64_t time = slot * hour + chance.choose("when", hour);
            // The first and last hour are covered only in part.
            if (time < begin || time > now_) continue;
            if (const auto author = somebodyAt(time, chance); author && isAwake(*author, time))
                messages.push_back(line(time, author->id(), author->name(), 0,
                                        nextOf(remarks, first + static_cast<std::uint64_t>(slot))));
        }
        const std::string name = me_["name"].text();
        std::uint64_t turn = first;
        for (const Json& own : me_["written"].elements()) {
            // Counted before older lines are skipped. Otherwise the answers to later ones would
            // change when a line passes out of the month.
            ++turn;
            if (own["ts"].integer() < month) continue;
            messages.push_back(own);
            // Often somebody answers a little later.
            const std::int64_t time = own["ts"].integer();
            const Person chance{static_cast<std::uint64_t>(time) * 31 + 7};
            // Between 30 and 149 seconds later. Until then the answer isn't shown, and one line in
            // three gets none, like every removal.
            const std::int64_t answered = time + 30 + chance.choose("when", 120);
            const std::string event = own["localizationKey"].text();
            if (event == "teams.event.user_kicked" || answered > now_ || chance.choose("answers", 3) == 0)
                continue;
            // Events reaching this point are about joining and get a welcome, the player's own
            // words an answer.
            const std::string answer = event.empty() ? nextOf(answers, turn) : nextOf(welcomes, turn);
            if (const auto author = somebodyAt(answered, chance))
                messages.push_back(
                    line(answered, author->id(), author->name(), 0, engine::replaceAll(answer, "{0}", name)));
        }
        for (int i = 0; isOwn(team()) && i < capacity - 1 && arrivalOf(i) <= now_; ++i) {
            const Person person = guest(i);
            // Guests who still wait or were refused have no time of joining and thus no line.
            // Those removed later keep theirs.
            if (const std::int64_t joined = joinedAt(i); joined > 0)
                messages.push_back(
                    line(joined, person.id(), person.name(), 1, "teams.event.joined_the_team"));
        }
        // Stable, so that messages of the same second don't change places between two requests.
        std::ranges::stable_sort(messages, {}, [](const Json& message) { return message["ts"].integer(); });
        return messages;
    }

    // Gives up to 30 messages just before the named one, in the order of time. With 100 messages
    // and the 71st named these are the 41st to the 70th. An empty or unknown id gives the latest.
    Json page(const std::string& before) const {
        const std::vector<Json> all = chat();
        auto end = all.end();
        if (!before.empty())
            end = std::ranges::find_if(all,
                                       [&](const Json& message) { return message["id"].text() == before; });
        const auto count = std::min<std::ptrdiff_t>(end - all.begin(), messagesOfAPage);
        Json messages = Json::array();
        for (auto message = end - count; message != end; ++message) messages.add(*message);
        return messages;
    }

    Json write(const std::string& text) {
        mine();
        // Blank texts and those beyond 500 characters are refused.
        if (engine::trim(text).empty() || engine::countCharacters(text) > 500) throw Refusal{"MSG_NOT_VALID"};
        me_.member("written").add(line(now_, user_, me_["name"].text(), 0, text));
        // An answer to the new line can't be in this page yet; a later request for the chat will
        // bring it.
        return page("");
    }

    // Gifts -------------------------------------------------------------------------------------------------------------

    Json gifts() const {
        Json list = Json::array();
        // Each three days or so somebody shares what he has bought.
        for (std::int64_t slot = now_ / (3 * day) - 1; slot <= now_ / (3 * day); ++slot) {
            const Person chance{static_cast<std::uint64_t>(slot) * 977 + engine::stableHash(team())};
            const std::int64_t time = slot * 3 * day + chance.choose("when", 3 * day);
            // Half of the slots have no gift. One that has lasts two days from its time.
            if (chance.choose("buys a gift", 2) == 0 || time > now_ || time < now_ - 2 * day) continue;
            // A newcomer sees gifts from up to a day before he joined, but no older ones.
            if (time < me_["since"].integer() - day) continue;
            const auto owner = somebodyAt(time, chance);
            if (!owner) continue;
            const std::string id = "gift" + std::to_string(slot);
            Json gift = Json::object();
            gift.set("id", id)
                .set("owner", owner->id())
                .set("ownerName", owner->name())
                .set("teamId", team());
            gift.set("createdAt", time)
                .set("updatedAt", time)
                .set("expirationTime", time + 2 * day)
                .set("type", 1);
            gift.set("bundle", bundleOf({1, 15, 17, 1})).set("bundleName", "for_sale.harvest_festival");
            gift.set("page_type", chance.choose("with the pass", 3) == 0 ? "Pass" : "3PO");
            gift.set("isCollected", me_["claimed"].has(id));
            list.add(std::move(gift));
        }
        for (const auto& [id, gift] : me_["given"].members()) {
            // A gift belongs to the team in which it was given and isn't listed after a change to
            // another.
            if (gift["teamId"].text() == team() && gift["expirationTime"].integer() > now_) list.add(gift);
        }
        return list;
    }

    // The same id is the same gift.
    Json give(const Json& body, const std::string& id) {
        mine();
        if (me_["given"].has(id)) return me_["given"][std::string_view(id)];
        Json gift = Json::object();
        gift.set("id", id).set("owner", user_).set("ownerName", me_["name"]).set("teamId", team());
        gift.set("createdAt", now_)
            .set("updatedAt", now_)
            .set("expirationTime", body["expirationTime"])
            .set("type", 1);
        gift.set("bundle", body["bundle"])
            .set("bundleName", body["bundleName"])
            .set("page_type", body["page_type"]);
        gift.set("funnel_id", body["funnel_id"])
            .set("option_id", body["option_id"])
            .set("isCollected", false);
        me_.member("given").set(id, gift);
        return gift;
    }

    Json claim(const std::string& id) {
        mine();
        // Searching the current list leaves out expired gifts and those of other teams without
        // further checks.
        const Json list = gifts();
        for (const Json& gift : list.elements()) {
            if (gift["id"].text() != id) continue;
            // The player can't collect what he himself has given.
            if (gift["isCollected"].flag() || gift["owner"].text() == user_)
                throw Refusal{"GIFT_ALREADY_COLLECTED"};
            // gifts() reads this note and shows the gift as collected from now on.
            me_.member("claimed").set(id, now_);
            // A copy, since the list is constant. The gift itself isn't changed in the file.
            Json claimed = gift;
            return claimed.set("isCollected", true);
        }
        throw Refusal{"GIFT_NOT_FOUND"};
    }

    // For testers -------------------------------------------------------------------------------------------------------

    bool assistTester(const std::string& path, const HttpRequest& request, const Json& body, Json& answer) {
        const std::string user = body["userId"].text(), helpId = body["helpId"].text();
        if (path == "cheats/create-help-for-another-user") {
            if (user == user_) {
                askForHelp();
                answer.set("help", ownHelp());
            } else {
                // memberHelp() takes this time as that of the plea and skips both the draw and the
                // question whether he is awake.
                me_.member("pleas").set(user, now_);
                for (const Person& person : membersOf(mine())) {
                    if (person.id() == user) answer.set("help", memberHelp(person, now_ / (8 * hour)));
                }
            }
        } else if (path == "cheats/finish-help") {
            // As if it had been asked for long ago.
            me_.member("help").set("helpers", piecesOfHelp);
            answer.set("help", ownHelp());
        } else if (path == "cheats/remove-from-blacklist") {
            // Without the note of the removal the person is a member again, as if he had never
            // been away.
            me_.member("removed").remove(user);
        } else if (path == "cheats/add-members") {
            if (!isOwn(mine())) throw Refusal{"NOT_AN_ADMIN"};
            int count = 0;
            while (arrivalOf(count) <= now_) ++count;
            // `count` is the number of guests whose time has come. The sum can't go beyond the 39
            // places.
            const std::int64_t last = std::min<std::int64_t>(count + body["amount"].integer(), capacity - 1);
            // Moves the founding back so that the last of them arrives right now. With 2 present
            // and 3 wanted `last` is 5, the founding lies 25 * 7 = 175 minutes back, and
            // arrivalOf(4) is this moment.
            me_.member("own").set("founded", now_ - last * last * 7 * minute);
            // Approves them all as well, since in a private team they would otherwise wait for an
            // answer.
            for (std::int64_t i = 1; i <= last; ++i) me_.member("answered").set(std::to_string(i), now_);
            setTeam(answer);
        } else if (path == "remove") {
            if (parameterOf(request, "teamId") != ownTeam()) throw Refusal{"TEAM_NOT_FOUND"};
            // The founded team is dissolved only after he has left it, because leave() keeps the
            // removals while "own" is there.
            leave();
            me_.remove("own");
        } else {
            return false;
        }
        return true;
    }

    const std::string file_, user_;
    // Read once, so that all computations of a visit agree about what has already happened.
    const std::int64_t now_;
    // `me_` is a working copy of the player's entry in `all_`. Changes to it reach the file only
    // through the end of answer().
    Json all_ = Json::object(), me_;
};

}  // namespace

engine::LocalTransport::Service makeTeamsService(std::string folder) {
    // Each request reads the file anew in a Visit of its own. No user means 401; a refusal is
    // still a 200, with the result 0 and its code.
    return [folder = std::move(folder)](engine::HttpRequestPtr request,
                                        engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
        const std::string user = userOf(*request);
        if (user.empty()) return engine::taskOf(engine::makeResponse(request, 401));
        Json answer;
        try {
            answer = Visit(folder, user).answer(*request);
        } catch (const Refusal& refusal) {
            answer = Json::object().set("result", 0).set("msg", refusal.code);
        }
        return engine::taskOf(engine::makeResponse(request, 200, answer.write()));
    };
}

void renameMember(Json& record, const std::string& from, const std::string& to) {
    // Fixes the id that so far followed from the old name, so the team and its guests survive the
    // renaming. An id stored earlier is kept, which makes later renamings harmless to it.
    if (record.has("own") && !record["own"].has("id"))
        record.member("own").set("id", std::string(ownTeamPrefix) + from);
    Json written = Json::array();
    for (Json message : record["written"].elements()) {
        // Lines about events have no owner and stay as they are.
        if (message["owner"].text() == from) message.set("owner", to);
        written.add(std::move(message));
    }
    record.set("written", std::move(written));
    for (const auto& [id, gift] : Json(record["given"]).members()) {
        if (gift["owner"].text() == from) record.member("given").member(id).set("owner", to);
    }
}

std::vector<Person> teammatesOf(const std::string& folder, const std::string& user, DateTime) {
    // Nothing is written here: what the constructor changes, such as a wish it grants, holds for
    // this answer only.
    return Visit(folder, user).teammates();
}

std::optional<TeamCard> teamOf(const std::string& folder, const std::string& user, const std::string& id) {
    return Visit(folder, user).card(id);
}

std::string teamNameOf(const Person& person) {
    // For smaller numbers the subtraction wraps around, so the next line tests the number itself
    // first.
    const std::uint64_t place = person.number - firstMember;
    if (person.number < firstMember || place >= teamsOfTheWorld * capacity) return {};
    const TeamCard team = worldTeam(static_cast<int>(place / capacity));
    const auto isHe = [&](const Person& member) { return member.number == person.number; };
    // Not every number of a block is in use. 100'125 is place 125, the sixth of team 3, which has
    // at least 12 members; 100'158 would be its 39th, whom no team has, and gives an empty name.
    return std::ranges::any_of(team.members, isHe) ? team.name : "";
}

TeamCard worldTeam(int number) {
    // Larger numbers start over, so 301 gives team 1.
    return Visit::cardOf(number % teamsOfTheWorld);
}

}  // namespace platform
