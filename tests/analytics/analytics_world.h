/*
 * Builds the surroundings in which the game's own analytics can run without a device or a server.
 * AnalyticsWorld owns a player, a clock that the tests move, a folder for the batches and a
 * BackEnd that stands in for the HTTP side. Events go from the analytics into files, from there as
 * compressed requests to BackEnd::send, which unpacks them and keeps what the tests compare. Time
 * passes only through the session, so after each action a test has to let the work settle.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "analytics/api/analytics_app_info.h"
#include "analytics/clogger/clogger_analytics.h"
#include "core/api/key_value.h"
#include "data/api/http_client.h"
#include "engine/base/async.h"
#include "engine/base/compress.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/http/transports.h"
#include "player/api/player2.h"
#include "support/log_recorder.h"
#include "support/temporary_folder.h"

namespace Kestrova::Testing {

using engine::Task;
using engine::TimeSpan;

struct TestBuild final : App::IApplicationBuildInfo {
    int Major() const override { return 2; }
    int Minor() const override { return 3; }
    int Patch() const override { return 4; }
    const std::string& MajorMinorPatch() const override { return version; }
    // The events are expected to carry 231 for this, not the full number.
    int VersionCode() const override { return 2319; }
    bool IsRelease() const override { return isRelease; }
    std::string version = "2.3.4";
    bool isRelease = true;
};
struct TestRun final : App::SessionInfo::IApplicationSessionInfo {
    const std::string& SessionId() const override { return id; }
    int SessionIndex() const override { return 0; }
    TimeSpan SessionTimer() const override { return {}; }
    std::string id = "run-1";
};
struct TestConfiguration final : IConfiguration {
    std::optional<std::string> TryGetValue(std::string_view key) const override {
        return values.TryGetValue(key);
    }
    KeyValue::DictionaryKeyValueStorage values;
};

// Keeps the names of the events that it is sent, a text for each request.
struct BackEnd final : engine::HttpHandler, Http::IHttpClientFactory {
    std::shared_ptr<engine::HttpClient> CreateClient(const std::string&) override {
        // The pointer has no owner, so the client doesn't delete this object, which belongs to
        // AnalyticsWorld. It must not be used after that world is gone.
        return std::make_shared<engine::HttpClient>(
            std::shared_ptr<HttpHandler>(std::shared_ptr<void>(), this));
    }
    Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request, engine::CancelToken) override {
        // Answers one frame later, so the sender really has to wait, as it would for a real
        // connection.
        co_await engine::nextFrame();
        // Counted before the connection can fail, so attempts made while offline are included.
        ++attempts;
        if (isOffline) throw engine::Error(engine::ErrorKind::HttpRequest, "Could not resolve the host");
        address = request->uri->text();
        type = request->content->mediaType() + " " + request->content->headers.joined("Content-Encoding");
        std::string names;
        // Holds only one request at a time. A refused request replaces the lines too, although its
        // names don't enter batches.
        lines.clear();
        const std::string body = engine::gunzip(request->content->data, 1 << 20);
        for (const std::string_view line : engine::split(body, '\n')) {
            lines.push_back(engine::Json::parse(line));
            // Each name is followed by a space, so a batch of two events reads "buy last " with a
            // space at its end.
            names += lines.back().find("e")->text() + " ";
        }
        // Compares the beginning of the whole batch: "buy bad" refuses "buy bad " but accepts "buy
        // ". The default "-" matches none of the events in the tests.
        if (names.starts_with(refused)) co_return engine::makeResponse(request, 400, "no");
        batches.push_back(names);
        co_return engine::makeResponse(request, 200);
    }

    bool isOffline = false;
    std::string refused = "-", address, type;
    int attempts = 0;
    std::vector<std::string> batches;
    std::vector<engine::Json> lines;  // of the last request
};

// A player, a device and a back end for the game's own analytics.
struct AnalyticsWorld {
    AnalyticsWorld() {
        folder.useForSession();
        engine::files::makeFolder(batches);
        // Switched off so that the statistics event doesn't turn up among the batches that tests
        // count; one test turns it on again.
        configuration.values.SetValue("cl_stats_event", "false");
        // Noon on this day is 1777896000 in Unix seconds, the number that the expected events
        // contain.
        session.clock().setUtcNow({2026, 5, 4, 12});
        PlayerDto record;
        record.uid = "u 1";
        // The path characters are meant to stay out of the names of files: the event carries this
        // id unchanged, while the file is expected to end in "__o1.jsonl".
        record.ouid = "../../o1";
        record.dgroup = "B";
        record.lc = "en";
        record.l = 12;
        record.tsi = engine::DateTime(2026, 1, 1);
        // Pairs of item and amount. 999 is no item that the events name, so of these two only
        // Coins with 250 is expected in them.
        record.inventory = {static_cast<int>(SkuId::Coins), 250, 999, 5};
        player.Initialize(&record);
    }
    std::unique_ptr<Analytics::CLogger::CLoggerAnalytics> MakeBackEnd() {
        return std::make_unique<Analytics::CLogger::CLoggerAnalytics>(
            player, appInfo, configuration, log, backEnd,
            Analytics::CLogger::CLoggerAnalyticsOptions{
                {.ConversionEvents = {"buy"}}, folder.path(), engine::Uri::parse("https://services.test/")});
    }
    // Files are written on worker threads, one step after the other.
    void Settle() {
        for (int i = 0; i < 20; ++i) session.step(0.001);
    }

    // Members are built in this order: batches is made from folder, and appInfo from build and
    // run, so these must stay in front.
    TemporaryFolder folder;
    const std::string batches = folder / "AnalyticsV2";
    engine::Session session;
    TestBuild build;
    TestRun run;
    TestConfiguration configuration;
    Testing::LogRecorder log;
    BackEnd backEnd;
    Player2 player{"device", "2.3.4"};
    Analytics::CLogger::AnalyticsAppInfo appInfo{build, run};
};

}  // namespace Kestrova::Testing
