#include "analytics/api/analytics.h"
#include "engine/base/async.h"
#include "engine/base/compress.h"
#include "engine/files/files.h"

namespace Kestrova::Tillwick {
namespace {

engine::Task<engine::HttpResponsePtr> Receive(engine::HttpRequestPtr request,
                                              std::shared_ptr<std::optional<engine::File>> received,
                                              std::string path) {
    constexpr std::size_t longestBatch = 16 << 20;
    co_await engine::runOnPool([request, received, path] {
        const std::string lines = engine::gunzip(request->content->data, longestBatch) + "\n";
        if (!*received) received->emplace(path, engine::File::Mode::Create);
        (*received)->write(lines);
    });
    co_return engine::makeResponse(request, 200);
}

}  // namespace

engine::LocalTransport::Service MakeLocalAnalyticsBackEnd(std::string file) {
    // Batches come one at a time.
    const auto received = std::make_shared<std::optional<engine::File>>();
    return [received, file = std::move(file)](engine::HttpRequestPtr request, engine::CancelToken) {
        return Receive(std::move(request), received, file);
    };
}

}  // namespace Kestrova::Tillwick
