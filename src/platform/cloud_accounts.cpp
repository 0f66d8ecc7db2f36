/*
 * Answers the requests for credentials and for account deletion from files in one folder, which
 * are read anew for each request. A device proves itself by a secret, of which only the SHA-256 is
 * kept, in a file of its own. If a request for credentials also names an account, the guest's
 * gifts, tournament and leaderboard records and team go over to it, in that order. Deletion takes
 * a user's ids out of the same JSON files, and those of his device if its secret is right.
 */
#include "platform/cloud_accounts.h"

#include <cstdlib>
#include <functional>

#include "engine/base/async.h"
#include "engine/base/digest.h"
#include "engine/base/encode.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "platform/world/people.h"
#include "platform/world/teams_service.h"

namespace platform {

std::string cloudFolder(const std::string& own) {
    const char* shared = std::getenv("TILLWICK_CLOUD");
    // A variable that is set but empty counts as not set.
    const std::string folder = shared && *shared ? shared : own;
    engine::guarded("Cloud folder", [&] { engine::files::makeFolder(folder); });
    return folder;
}

namespace {

// Of a form: "a=1&b=2".
std::string valueOf(const std::string& form, std::string_view name) {
    // The equals sign must follow the name at once, so "device" doesn't find "device2=x". The
    // first match counts, and a missing name gives an empty text.
    for (const std::string_view part : engine::split(form, '&')) {
        if (part.starts_with(name) && part.substr(name.size()).starts_with('='))
            return engine::decodeUriPart(part.substr(name.size() + 1));
    }
    return {};
}

// The tournaments know players by this.
std::string tournamentsIdOf(const std::string& user) {
    // The first 16 of the 32 hex digits. Records already kept are found only as long as this way
    // of making the id stays the same.
    return engine::md5Hex("desktop." + user).substr(0, 16);
}

// The device's id becomes part of a path, so callers first check it with isPlainName.
std::string secretFile(const std::string& folder, const std::string& device) {
    return engine::files::join(folder, "device-" + device + ".secret");
}

// What one of the services keeps of all its users.
class Records {
public:
    Records(const std::string& folder, const char* file)
        : file_(engine::files::join(folder, file)),
          all_(engine::Json::tryParse(engine::files::tryReadAll(file_).value_or(""))
                   .value_or(engine::Json::object())) {}
    const engine::Json& operator[](const std::string& user) const { return all_[std::string_view(user)]; }

    // The record comes by value: a reference to the entry of `from` would not outlast its removal.
    void move(const std::string& from, const std::string& to, engine::Json record) {
        all_.remove(from);
        all_.set(to, std::move(record));
        engine::files::replace(file_, all_.write());
    }
    // Only what the other one has none of; `exception` stays.
    void moveMissing(const std::string& from, const std::string& to, std::string_view exception = {}) {
        // Both start as separate values, so that all_ stays unchanged until the two results are
        // complete.
        engine::Json left = engine::Json::object(), own = (*this)[to];
        for (const auto& [name, value] : (*this)[from].members()) {
            const engine::Json& known = own[std::string_view(name)];
            // An empty object counts as missing too. If the guest has a=1 and b=2 and the account
            // a=5 and b={}, the account ends with a=5 and b=2, and a=1 stays with the guest.
            const bool isMissing = known.isNull() || (known.isObject() && known.size() == 0);
            (isMissing && name != exception ? own : left).set(name, value);
        }
        // Nothing has moved, so the file needn't be written.
        if (own == (*this)[to]) return;
        all_.set(from, std::move(left));
        all_.set(to, std::move(own));
        engine::files::replace(file_, all_.write());
    }

private:
    std::string file_;
    engine::Json all_;
};

// All that the cloud keeps, but what was paid for.
void changeRecords(const std::string& folder, const std::function<void(engine::Json&)>& change) {
    for (const auto& entry : engine::files::list(folder)) {
        if (!entry.name.ends_with(".json") || entry.name == "purchases.json") continue;
        const auto root = engine::Json::tryParse(engine::files::readAll(entry.path));
        if (!root || !root->isObject()) continue;
        // The change works on a copy, so that only files in which something differs are written.
        engine::Json changed = *root;
        change(changed);
        if (changed != *root) engine::files::replace(entry.path, changed.write());
    }
}

// The friends whom he has invited bring them.
void handOverGifts(const std::string& folder, const std::string& guest, const std::string& account) {
    changeRecords(folder, [&](engine::Json& root) {
        // Asked before member is used, so that files without gifts for this guest stay as they
        // are.
        if (!root["gifts"].has(guest)) return;
        engine::Json& gifts = root.member("gifts");
        // Copied, because the next line removes the original.
        const engine::Json brought = gifts[guest];
        gifts.remove(guest);
        engine::Json& own = gifts.member(account);
        // Where both have a gift of the same id, the account's entry stays, even if it is null:
        // otherwise a gift already collected could be collected again.
        for (const auto& [id, gift] : brought.members()) {
            // One that was collected has left its name.
            if (!gift.isNull() && !own.has(id)) own.set(id, gift);
        }
    });
}

// What the services keep of a guest, each under its own name for him, goes to an account that has no such thing. The team
// comes last: when this is cut short and done again, its cup still goes with it.
void handOver(const std::string& folder, const std::string& guest, const std::string& account) {
    handOverGifts(folder, guest, account);
    Records teams(folder, "teams.json");
    const engine::Json &team = teams[guest], &own = teams[account];
    // The team moves if the account has no record at all, or if it has no team while the guest has
    // a team or a wish for one. An account with a team keeps it.
    const bool takesTeam = own.isNull() || (!own.has("team") && (team.has("team") || team.has("wish")));
    // The team entries go over only together with the team; otherwise they stay with the guest.
    Records(folder, "tournaments.json")
        .moveMissing(tournamentsIdOf(guest), tournamentsIdOf(account), takesTeam ? "" : "teamEntries");
    Records(folder, "leaderboards.json").moveMissing(guest, account);
    if (!takesTeam || team.isNull()) return;
    // A copy to work on, since `team` points into the records that move changes.
    engine::Json record = team;
    renameMember(record, guest, account);
    // The team that he has founded there stays his.
    for (const char* part : {"own", "removed", "answered"}) {
        // These three parts come from the account's record only if the guest's has no "own"; if it
        // has, the guest's parts stand.
        if (!team.has("own") && own.has(part)) record.set(part, own[part]);
    }
    teams.move(guest, account, std::move(record));
}

// The id is checked before it becomes a file name. A device without a secret file is not known,
// and the file holds the digest in hex, so the secret is hashed before comparing.
bool isDevice(const std::string& folder, const std::string& id, const std::string& secret) {
    if (!engine::files::isPlainName(id) || secret.empty()) return false;
    const auto known = engine::files::tryReadAll(secretFile(folder, id));
    return known && engine::equalsInConstantTime(*known, engine::toHex(engine::sha256(secret)));
}

}  // namespace

// A secret that the caller knows wins and replaces a different one in the file. Without it the
// kept one is used, and only when both are missing is a new one made.
std::string deviceSecret(const std::string& known) {
    const std::string file =
        engine::files::join(engine::Paths::current().persistent, "Services/device-secret");
    const std::string kept = engine::files::tryReadAll(file).value_or("");
    if (known.empty() && !kept.empty()) return kept;
    const std::string secret = known.empty() ? engine::newId32() : known;
    if (secret != kept) engine::guarded("Device secret", [&] { engine::files::replace(file, secret); });
    return secret;
}

engine::LocalTransport::Service makeCredentialService(std::string folder) {
    return [folder](engine::HttpRequestPtr request,
                    engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
        // A request without content is read as empty text, leaves id and secret empty and ends
        // with 400.
        const auto asked = engine::Json::tryParse(request->content ? request->content->data : "");
        const std::string id = asked ? (*asked)["uid"].text() : "",
                          secret = asked ? (*asked)["secret"].text() : "";
        if (!engine::files::isPlainName(id) || secret.empty())
            return engine::taskOf(engine::makeResponse(request, 400));
        const std::string file = secretFile(folder, id);
        // The first request for an id settles its secret; later ones must bring the same or get
        // 403.
        if (!engine::files::exists(file)) {
            engine::files::replace(file, engine::toHex(engine::sha256(secret)));
        } else if (!isDevice(folder, id, secret)) {
            return engine::taskOf(engine::makeResponse(request, 403));
        }
        const std::string account = (*asked)["account"].text();
        constexpr std::string_view accountPrefix = "desktop.";
        // Comes after the check of the secret, so that only the device itself can give its records
        // away. "desktop.42", the form that idToken returns, hands them to "42"; an account
        // without the prefix changes nothing.
        if (account.starts_with(accountPrefix)) handOver(folder, id, account.substr(accountPrefix.size()));
        engine::Json answer = engine::Json::object();
        answer.set("token", id);
        answer.set("serverToken", "desktop." + id);
        return engine::taskOf(engine::makeResponse(request, 200, answer.write()));
    };
}

engine::LocalTransport::Service makeAccountDeletionService(std::string folder) {
    return [folder](engine::HttpRequestPtr request,
                    engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
        const std::string user = userOf(*request);
        if (request->method != "POST" || user.empty())
            return engine::taskOf(engine::makeResponse(request, 403));
        const std::string form = request->content ? request->content->data : "";
        // He may still think better of it.
        if (valueOf(form, "confirmed") != "1")
            return engine::taskOf(engine::makeResponse(request, 200, "ok", "text/plain"));
        std::vector<std::string> ids{user};
        // The device's records go too, but only if the form brings its right secret; otherwise the
        // deletion goes on with the user alone.
        if (const std::string device = valueOf(form, "device");
            isDevice(folder, device, valueOf(form, "secret")))
            ids.push_back(device);
        // The loop runs over a copy, because ids grows inside it: appending could invalidate the
        // iterators, and the added tournament ids would be hashed once more.
        for (const std::string& id : std::vector(ids)) {
            if (engine::files::isPlainName(id)) engine::files::remove(secretFile(folder, id));
            ids.push_back(tournamentsIdOf(id));
        }
        changeRecords(folder, [&](engine::Json& root) {
            for (const std::string& id : ids) {
                // Some files keep users at the top, others under "users" or "gifts", so each id is
                // taken out of all three places.
                root.remove(id);
                for (const char* branch : {"users", "gifts"}) {
                    if (root.has(branch)) root.member(branch).remove(id);
                }
            }
        });
        return engine::taskOf(engine::makeResponse(request, 200, "ok", "text/plain"));
    };
}

}  // namespace platform
