#include "platform/cloud_accounts.h"

#include <cstdlib>

#include "engine/base/async.h"
#include "engine/base/digest.h"
#include "engine/base/encode.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/files/files.h"

namespace platform {

std::string cloudFolder(const std::string& own) {
    const char* shared = std::getenv("TILLWICK_CLOUD");
    const std::string folder = shared && *shared ? shared : own;
    engine::guarded("Cloud folder", [&] { engine::files::makeFolder(folder); });
    return folder;
}

engine::LocalTransport::Service makeCredentialService(std::string folder) {
    return [folder](engine::HttpRequestPtr request, engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
        const auto asked = engine::Json::tryParse(request->content ? request->content->data : "");
        const std::string id = asked ? (*asked)["uid"].text() : "", secret = asked ? (*asked)["secret"].text() : "";
        if (!engine::files::isPlainName(id) || secret.empty()) return engine::taskOf(engine::makeResponse(request, 400));
        const std::string file = engine::files::join(folder, "device-" + id + ".secret");
        const std::string print = engine::toHex(engine::sha256(secret));
        const auto known = engine::files::tryReadAll(file);
        if (known && !engine::equalsInConstantTime(*known, print)) {
            return engine::taskOf(engine::makeResponse(request, 403));
        }
        if (!known) engine::files::replace(file, print);
        engine::Json answer = engine::Json::object();
        answer.set("token", id);
        answer.set("serverToken", "desktop." + id);
        return engine::taskOf(engine::makeResponse(request, 200, answer.write()));
    };
}

engine::LocalTransport::Service makeAccountDeletionService(std::string folder) {
    return [folder](engine::HttpRequestPtr request, engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
        std::string user;
        for (const std::string_view part : engine::split(request->uri->query, '&')) {
            if (part.starts_with("token=desktop.")) user = engine::decodeUriPart(part.substr(14));
        }
        if (request->method != "POST" || user.empty()) return engine::taskOf(engine::makeResponse(request, 403));
        for (const auto& entry : engine::files::list(folder)) {
            if (!entry.name.starts_with("https___") || !entry.name.ends_with(".json")) continue;
            auto root = engine::Json::tryParse(engine::files::readAll(entry.path));
            if (!root || !root->isObject()) continue;
            for (const char* branch : {"users", "gifts"}) {
                if (root->has(branch)) root->member(branch).remove(user);
            }
            engine::files::replace(entry.path, root->write());
        }
        if (engine::files::isPlainName(user))
            engine::files::remove(engine::files::join(folder, "device-" + user + ".secret"));
        return engine::taskOf(engine::makeResponse(request, 200, "ok", "text/plain"));
    };
}

}  // namespace platform
