#include "platform/cloud_accounts.h"

#include <cstdlib>

#include "engine/base/async.h"
#include "engine/base/digest.h"
#include "engine/base/encode.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "platform/world/people.h"

namespace platform {

std::string cloudFolder(const std::string& own) {
    const char* shared = std::getenv("TILLWICK_CLOUD");
    const std::string folder = shared && *shared ? shared : own;
    engine::guarded("Cloud folder", [&] { engine::files::makeFolder(folder); });
    return folder;
}

namespace {

// Of a form: "a=1&b=2".
std::string valueOf(const std::string& form, std::string_view name) {
    for (const std::string_view part : engine::split(form, '&')) {
        if (part.starts_with(name) && part.substr(name.size()).starts_with('='))
            return engine::decodeUriPart(part.substr(name.size() + 1));
    }
    return {};
}

std::string secretFile(const std::string& folder, const std::string& device) {
    return engine::files::join(folder, "device-" + device + ".secret");
}

bool isDevice(const std::string& folder, const std::string& id, const std::string& secret) {
    if (!engine::files::isPlainName(id) || secret.empty()) return false;
    const auto known = engine::files::tryReadAll(secretFile(folder, id));
    return known && engine::equalsInConstantTime(*known, engine::toHex(engine::sha256(secret)));
}

}  // namespace

engine::LocalTransport::Service makeCredentialService(std::string folder) {
    return [folder](engine::HttpRequestPtr request,
                    engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
        const auto asked = engine::Json::tryParse(request->content ? request->content->data : "");
        const std::string id = asked ? (*asked)["uid"].text() : "",
                          secret = asked ? (*asked)["secret"].text() : "";
        if (!engine::files::isPlainName(id) || secret.empty())
            return engine::taskOf(engine::makeResponse(request, 400));
        const std::string file = secretFile(folder, id);
        if (!engine::files::exists(file)) {
            engine::files::replace(file, engine::toHex(engine::sha256(secret)));
        } else if (!isDevice(folder, id, secret)) {
            return engine::taskOf(engine::makeResponse(request, 403));
        }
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
        std::vector<std::string> ids{user};
        const std::string form = request->content ? request->content->data : "";
        if (const std::string device = valueOf(form, "device");
            isDevice(folder, device, valueOf(form, "secret")))
            ids.push_back(device);
        for (const std::string& id : std::vector(ids)) {
            if (engine::files::isPlainName(id)) engine::files::remove(secretFile(folder, id));
            // The tournaments know players by this.
            ids.push_back(engine::md5Hex("desktop." + id).substr(0, 16));
        }
        for (const auto& entry : engine::files::list(folder)) {
            if (!entry.name.ends_with(".json") || entry.name == "purchases.json") continue;
            auto root = engine::Json::tryParse(engine::files::readAll(entry.path));
            if (!root || !root->isObject()) continue;
            for (const std::string& id : ids) {
                root->remove(id);
                for (const char* branch : {"users", "gifts"}) {
                    if (root->has(branch)) root->member(branch).remove(id);
                }
            }
            engine::files::replace(entry.path, root->write());
        }
        return engine::taskOf(engine::makeResponse(request, 200, "ok", "text/plain"));
    };
}

}  // namespace platform
