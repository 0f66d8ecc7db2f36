/*
 * Sends support reports through the real log service to a server in memory and checks the parts,
 * headers and log lines that result. The fixture's Send builds the service from whatever has been
 * registered so far, runs the session until the report is done, then unpacks the recorded request.
 * The test first sends with few services and then adds the rest, so it sees both the fallback
 * texts and the real values. The fakes are shared between the rounds, and changing their state
 * steers the next report.
 */
#include "contact/api/customer_support.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/key_value.h"
#include "core/api/log_files.h"
#include "data/api/configuration.h"
#include "data/api/http_client.h"
#include "engine/base/async.h"
#include "engine/base/compress.h"
#include "engine/base/text.h"
#include "engine/http/transports.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/service_provider.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "support/log_recorder.h"
#include "support/temporary_folder.h"

namespace Kestrova::Support::Logs {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// The request is recorded before the failure is thrown, so a report that never got an answer can
// still be inspected. Otherwise the answer is a 500, which the service has to survive as well.
struct Server final : engine::HttpHandler {
    Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request, CancelToken) override {
        requests.push_back(request);
        if (isDown) throw Error(engine::ErrorKind::HttpRequest, "no network");
        return engine::taskOf(engine::makeResponse(request, 500, "full"));
    }
    std::vector<engine::HttpRequestPtr> requests;
    bool isDown = false;
};

// The client's name is ignored and every client leads to the same server, so the test finds the
// requests in one place.
struct Clients final : engine::Object, Http::IHttpClientFactory {
    std::shared_ptr<engine::HttpClient> CreateClient(const std::string&) override {
        return std::make_shared<engine::HttpClient>(server);
    }
    std::shared_ptr<Server> server = std::make_shared<Server>();
};

// The token stays pending until the test completes the source, which lets a test play a sign-in
// that never answers.
struct Tokens final : engine::Object, Http::IAuthTokenProvider {
    Task<std::string> GetTokenAsync(bool, CancelToken) override { return answer.task(); }
    engine::CompletionSource<std::string> answer;
};

// Echoes the number of bytes asked for, which makes the size limit visible in the sent part. Index
// 1 fails, to show that one unreadable log doesn't stop the report.
struct LogFiles final : engine::Object, Logging::ILoggerDataAccess {
    std::string GetData(int index, std::int64_t lastBytes) const override {
        if (index == 1) throw Error("gone");
        return "last " + std::to_string(lastBytes) + " bytes";
    }
};

struct Configuration final : engine::Object, IConfiguration {
    std::optional<std::string> TryGetValue(std::string_view key) const override {
        return values.TryGetValue(key);
    }
    KeyValue::DictionaryKeyValueStorage values;
};

struct CustomerSupportTest : testing::Test {
    CustomerSupportTest() {
        folder.useForSession();
        platform::Services::current().device.model = "Bench";
        // The zero in the middle is there on purpose: the report is expected to give the version
        // as 1.2.3.
        platform::Services::current().device.version = "1.02.3";
    }
    // The session ends while the fakes and the player still exist, because members are destroyed
    // only after this body.
    ~CustomerSupportTest() override { session.end(); }

    // Sends a report and gives the names and texts of the parts that arrive.
    std::vector<std::string> Send(std::function<void()> meanwhile = {}) {
        log.lines.clear();
        clients.server->requests.clear();
        // A new provider is built for each report, so services registered between two calls are
        // found.
        DependencyInjection::ServiceProvider provider(services);
        const auto service =
            MakeCustomerSupportLogsService(provider, std::make_unique<CustomerSupportLogServiceValues>(
                                                         provider, [] { return "http://game/services/"; }));
        const Task<void> sending = service->SendReportAsync(CustomerSupportCategory::Bug, "T-7", {});
        // Runs while the report may still be waiting, before the session is driven to its end.
        if (meanwhile) meanwhile();
        EXPECT_TRUE(session.runUntil([&] { return sending.isDone(); }));
        EXPECT_TRUE(sending.isOk());
        std::vector<std::string> parts;
        if (clients.server->requests.empty()) return parts;
        const engine::HttpContent& content = *clients.server->requests[0]->content;
        EXPECT_EQ(content.headers.joined("Content-Encoding"), "gzip");
        std::string body = engine::gunzip(content.data, 1 << 20);
        // Takes one part per round: the name follows the six characters of name=", the text lies
        // between the blank line and the next boundary. A part named ticketId with the text T-7
        // becomes ticketId=T-7. Erasing up to end + 2 keeps the next boundary's dashes, and after
        // the last part no blank line is left, which ends the loop.
        while (true) {
            const std::size_t name = body.find("name=\""), text = body.find("\r\n\r\n");
            if (text == body.npos) return parts;
            const std::size_t end = body.find("\r\n--", text);
            parts.push_back(body.substr(name + 6, body.find('"', name + 6) - name - 6) + "=" +
                            body.substr(text + 4, end - text - 4));
            body.erase(0, end + 2);
        }
    }

    TemporaryFolder folder;
    engine::Session session;
    Testing::LogRecorder log;
    Clients clients;
    Player2 player{"", "1.0"};
    Hosting::SynchronizedServiceCollection services;
};

TEST_F(CustomerSupportTest, SendsTheLogsAndWhoItIs) {
    services.AddSingleton<Logging::ILoggerFactory>(log);
    services.AddSingleton<Http::IHttpClientFactory>(clients);
    services.AddSingleton<IPlayer>(player);
    EXPECT_THAT(Send(),
                ElementsAre("ticketType=Bug", "ticketId=T-7", "deviceType=Android", "appVersion=1.2.3",
                            HasSubstr("\"DeviceModel\":\"Bench\""), "currentLog=n/a", "prevLog=n/a"));
    EXPECT_EQ(clients.server->requests[0]->uri->text(), "http://game/services/clogger/log/debugger/");
    EXPECT_FALSE(clients.server->requests[0]->content->headers.has("token"));
    // A 500 is still logged as sent, with its code and text, and isn't treated as a failed
    // request.
    EXPECT_THAT(
        log.lines,
        Contains("ContactSupport: Support request Bug with id T-7 is sent. Response code: 500, full"));

    LogFiles files;
    Tokens tokens;
    Configuration configuration;
    services.AddSingleton<Logging::ILoggerDataAccess>(files);
    services.AddSingleton<Http::IAuthTokenProvider>(tokens);
    services.AddSingleton<IConfiguration>(configuration);
    tokens.answer.trySetResult("secret");
    // Without a configured size the service asks for 524288 bytes, which is 512 * 1024.
    EXPECT_THAT(Send(), testing::AllOf(Contains("currentLog=last 524288 bytes"),
                                       Contains(testing::StartsWith("prevLog=An exception occurred"))));
    EXPECT_EQ(clients.server->requests[0]->content->headers.joined("token"), "secret");
    EXPECT_THAT(log.lines, testing::Not(Contains(HasSubstr("secret"))));

    // A size of zero turns the current log off instead of sending an empty one.
    configuration.values.SetInt("logs_debugger_service_curr_logs_size", 0);
    clients.server->isDown = true;
    // A new source replaces the completed one, so the token is pending again.
    tokens.answer = {};
    EXPECT_THAT(Send([&] { session.step(5); }), Contains("currentLog=disabled"))
        << "doesn't wait for a token";
    EXPECT_THAT(log.lines, Contains("!ContactSupport: CS request failed Bug with id T-7"));
}

}  // namespace
}  // namespace Kestrova::Support::Logs
