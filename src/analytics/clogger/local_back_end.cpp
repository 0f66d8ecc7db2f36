/*
 * Plays the analytics back end within the process. One service unpacks the batches it is sent into
 * a file, the other reads a file of events and answers with the time they span. They share no
 * state in memory and meet only when both are given the same path. The work on files runs on the
 * pool.
 */
#include "analytics/api/analytics.h"
#include "engine/base/async.h"
#include "engine/base/compress.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/files/files.h"

namespace Kestrova::Tillwick {
namespace {

engine::Task<engine::HttpResponsePtr> Receive(engine::HttpRequestPtr request,
                                              std::shared_ptr<std::optional<engine::File>> received,
                                              std::string path) {
    constexpr std::size_t longestBatch = 16 << 20;
    constexpr std::int64_t fullSize = 8 << 20;  // some weeks
    co_await engine::runOnPool([request, received, path] {
        // Batches don't end with a line break, so without this one the last event would run into
        // the first of the next batch.
        const std::string lines = engine::gunzip(request->content->data, longestBatch) + "\n";
        // The size is checked before the write, so the file can pass 8 MiB by one batch before it
        // is begun anew.
        if (!*received || (*received)->size() >= fullSize)
            received->emplace(path, engine::File::Mode::Create);
        (*received)->write(lines);
    });
    co_return engine::makeResponse(request, 200);
}

std::int64_t SecondsIn(const std::string& lines) {
    // Zero means no time yet. Times 100, 160 and 400 give 300; a single event gives 0. Lines that
    // don't parse or have no "ts" are passed over.
    std::int64_t first = 0, last = 0;
    for (const std::string_view line : engine::split(lines, '\n')) {
        const std::optional<engine::Json> event = engine::Json::tryParse(line);
        if (!event || !event->has("ts")) continue;
        last = (*event)["ts"].integer();
        if (first == 0) first = last;
    }
    return last - first;
}

engine::Task<engine::HttpResponsePtr> TellHabits(engine::HttpRequestPtr request, std::string path) {
    // A file that can't be read counts as empty, which gives 0 seconds and an empty list of
    // properties.
    const std::int64_t seconds = co_await engine::runOnPool(
        [path] { return SecondsIn(engine::files::tryReadAll(path).value_or("")); });
    const std::string habit = R"({"n": "session_time", "v": ")" + std::to_string(seconds) + R"("})";
    co_return engine::makeResponse(request, 200, R"({"properties": [)" + (seconds > 0 ? habit : "") + "]}");
}

}  // namespace

engine::LocalTransport::Service MakeLocalAnalyticsBackEnd(std::string file) {
    // Batches come one at a time.
    const auto received = std::make_shared<std::optional<engine::File>>();
    return [received, file = std::move(file)](engine::HttpRequestPtr request, engine::CancelToken) {
        return Receive(std::move(request), received, file);
    };
}

engine::LocalTransport::Service MakeLocalHabits(std::string file) {
    return [file = std::move(file)](engine::HttpRequestPtr request, engine::CancelToken) {
        return TellHabits(std::move(request), file);
    };
}

}  // namespace Kestrova::Tillwick
