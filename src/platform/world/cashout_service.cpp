/*
 * Answers each request with the contents of cashout.json, or with status "NO" while there is no
 * such file. The file is read afresh each time, so an edit shows at the next request.
 */
#include "platform/world/cashout_service.h"

#include "engine/base/async.h"
#include "engine/files/files.h"

namespace platform {

engine::LocalTransport::Service makeCashoutService(const std::string& folder) {
    return [file = engine::files::join(folder, "cashout.json")](engine::HttpRequestPtr request,
                                                                engine::CancelToken) {
        const std::string answer =
            engine::files::exists(file) ? engine::files::readAll(file) : R"({"status": "NO"})";
        return engine::taskOf(engine::makeResponse(std::move(request), 200, answer));
    };
}

}  // namespace platform
