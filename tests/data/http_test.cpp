/*
 * Checks the path of a request through the HTTP stages: priority header, queue, logging, time-out,
 * authorization, download to a file and reading of records, and the handler that watches the
 * connection. Fake transports stand at the end of the path and either answer at once or hold
 * requests back until a test completes them. What they recorded shows what would have gone over
 * the wire, as opposed to what the caller or the log gets to see. Time moves by session steps, so
 * steps decide when queues, time-outs and pings act.
 */
#include "core/actions/async_action_queue.h"
#include "data/api/connection_status.h"
#include "data/support.h"

namespace Kestrova::Http {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::ErrorKind;
using engine::HttpRequestPtr;
using engine::HttpResponsePtr;
using engine::Task;
using ::testing::ElementsAre;
using Testing::ErrorOf;
using Testing::FakeTransport;
using ::testing::HasSubstr;
namespace files = engine::files;

class Http : public Testing::SessionTest {
protected:
    // A transport whose requests wait until the test ends them.
    std::shared_ptr<FakeTransport> Held() {
        return std::make_shared<FakeTransport>([this](HttpRequestPtr, CancelToken token) {
            held.emplace_back();
            // The held task also ends when its token is cancelled; without this the time-out test
            // would wait on an answer that does not come.
            return engine::withCancellation(held.back().task(), token);
        });
    }
    static std::shared_ptr<FakeTransport> Answering(int status, std::string body = "{}",
                                                    std::string etag = {}) {
        // The captures are copies because the transport keeps the function after Answering has
        // returned.
        return std::make_shared<FakeTransport>([=](HttpRequestPtr request, CancelToken) {
            HttpResponsePtr response = engine::makeResponse(request, status, body);
            if (!etag.empty()) response->headers.add("ETag", etag);
            // A download reads its body from the sink, so the body is written there too, but not
            // for a status that is no success.
            if (request->sink && response->isSuccess()) request->sink->write(body);
            return engine::taskOf(response);
        });
    }
    static HttpRequestPtr Get(const std::string& address, std::optional<HttpRequestPriority> priority = {}) {
        auto request = std::make_shared<engine::HttpRequest>("GET", address);
        // Without a priority no header is set, and GetPriority then falls back to Normal.
        if (priority) SetPriority(*request, *priority);
        return request;
    }

    std::vector<engine::CompletionSource<HttpResponsePtr>> held;
};

TEST_F(Http, PriorityTravelsInItsHeader) {
    using P = HttpRequestPriority;
    for (const P priority : {P::Normal, P::Background, P::Foreground, P::Realtime}) {
        EXPECT_EQ(TryGetPriority(*Get("http://h/", priority)), priority);
    }
    // Parameters after the urgency, as in "u=4, i", are passed over. A number out of range, an
    // empty one or a missing u gives no priority at all, which TryGetPriority reports and
    // GetPriority turns into Normal.
    const std::pair<const char*, std::optional<P>> cases[] = {{"u=1", P::Foreground},
                                                              {"u=4, i", P::Normal},
                                                              {"u=7", P::Background},
                                                              {"u=9", {}},
                                                              {"u=", {}},
                                                              {"i", {}}};
    for (const auto& [value, expected] : cases) {
        const auto request = Get("http://h/");
        request->headers.add("Priority", value);
        EXPECT_EQ(TryGetPriority(*request), expected) << value;
        EXPECT_EQ(GetPriority(*request), expected.value_or(P::Normal)) << value;
    }
}

TEST_F(Http, RequestsWaitInTheQueueOfTheirPriority) {
    Actions::AsyncActionQueue background(log, "BackgroundQueue"), foreground(log, "ForegroundQueue");
    background.Start();
    foreground.Start();
    auto& queues = Actions::AsyncActionQueues::Current();
    // The shared set of queues now points at two local objects, so it has to be cleared at the end
    // of the test, before they go out of scope.
    queues.Background = &background;
    queues.Foreground = &foreground;
    log.level = Logging::LogLevel::Trace;
    HttpClientFactory factory(log, Held(), true, {.UseRequestQueue = true});
    const auto client = factory.CreateClient("Teams");

    // Neither request names a priority, so both count as Normal and share a queue: the second
    // waits until the first is answered. The Foreground request after them has another queue and
    // is sent although the second still waits.
    const auto first = client->send(Get("https://h/1?token=secret&v=2"));
    const auto second = client->send(Get("https://h/2"));
    session.step();
    EXPECT_EQ(held.size(), 1u) << "one at a time";
    (void)client->send(Get("https://h/3", HttpRequestPriority::Foreground));
    session.step();
    EXPECT_EQ(held.size(), 2u);
    (void)client->send(Get("https://h/4", HttpRequestPriority::Realtime));
    (void)client->send(Get("https://h/5", HttpRequestPriority::Background));
    EXPECT_EQ(held.size(), 4u) << "without a queue of its own a request is sent at once";
    // The answer frees the place in the queue, and the second request becomes the fifth to reach
    // the transport.
    held[0].trySetResult(engine::makeResponse(nullptr, 200));
    EXPECT_EQ(Result(first)->status, 200);
    EXPECT_EQ(held.size(), 5u);
    EXPECT_THAT(log.lines, ::testing::Contains(HasSubstr("GET https://h/1?token=...&v=2")));
    EXPECT_THAT(log.lines, ::testing::Not(::testing::Contains(HasSubstr("secret"))));

    std::vector<Task<HttpResponsePtr>> waiting;
    // The second request is still under way, so these pile up behind it. The last of the 201 is
    // refused at once while the first goes on waiting: an overflow turns away the newcomer, not
    // what is already in line.
    for (int i = 0; i < 201; ++i) waiting.push_back(client->send(Get("https://h/w")));
    EXPECT_EQ(ErrorOf([&] { waiting.back().result(); }), "HttpRequestException: Request queue overflow.");
    EXPECT_FALSE(waiting.front().isDone());
    queues = {};
}

TEST_F(Http, AFactoryPutsItsStagesBeforeTheSharedHandler) {
    const auto transport = Answering(200, "{\"k\":1}");
    auto factory = std::make_shared<HttpClientFactory>(
        log, transport, true,
        HttpClientOptions{.TraceFlags = HttpTraceFlags::TraceResponse | HttpTraceFlags::TraceRequestHeaders,
                          .BaseAddress = engine::Uri::parse("https://h/api/"),
                          .ProtocolVersion = "2.0"});
    const auto client = factory->CreateClient("One"), other = factory->CreateClient("Two");
    log.level = Logging::LogLevel::Debug;
    EXPECT_EQ(Result(GetStringAsync(*client, engine::Uri::parse("list?token=x"))), "{\"k\":1}");
    EXPECT_EQ(transport->requests[0]->version, "2.0");
    EXPECT_THAT(
        log.take(),
        ElementsAre("One: GET (1) https://h/api/list?token=... HTTP/2.0", "One: GET (1) request headers: ",
                    "One: GET (1) completed: HTTP/2.0 200 OK (application/json, 7)",
                    "One: GET (1) response headers: Content-Type: application/json; Content-Length: 7; ",
                    "One: GET (1) response content: {\"k\":1}"));

    // An absolute address takes no part of the base. The number in the log goes on to 2 because
    // the same client sends it, and a header called token is masked like the query parameter.
    const auto signedIn = Get("https://h/2");
    signedIn->headers.add("token", "secret");
    Result(client->send(signedIn));
    EXPECT_THAT(log.take(), ::testing::Contains("One: GET (2) request headers: token: ...; "));

    // Disposing a client leaves the shared handler working for the other one. A factory made over
    // an existing handler does not own it either, so the count of disposals stays at 0 until the
    // first factory goes, and its second Dispose adds nothing.
    client->dispose();
    Result(GetStringAsync(*other, engine::Uri::parse("x")));
    const auto shared = factory->WithMessageHandler(factory->MessageHandler());
    shared->Dispose();
    EXPECT_EQ(transport->disposals, 0);
    factory->Dispose();
    factory->Dispose();
    EXPECT_EQ(transport->disposals, 1);
    EXPECT_THAT(ErrorOf([&] { factory->CreateClient("x"); }), HasSubstr("HttpClientFactory"));
}

TEST_F(Http, TheRequestTimeOutCancelsTheExchange) {
    HttpClientFactory factory(log, Held(), true, {.RequestTimeout = engine::TimeSpan::fromSeconds(5)});
    const auto task = factory.CreateClient("x")->send(Get("https://h/"));
    // Four seconds are within the limit of five, and 1.1 more pass it. The extra step gives the
    // cancellation time to travel back to the caller's task.
    session.step(4);
    EXPECT_FALSE(task.isDone());
    session.step(1.1);
    session.step();
    EXPECT_TRUE(task.isCancelled());
}

TEST_F(Http, TheUsersTokenIsSeenOnlyOnItsWay) {
    struct Tokens : IAuthTokenProvider {
        Task<std::string> GetTokenAsync(bool, CancelToken) override {
            return failure ? Task<std::string>::fromError(*failure) : engine::taskOf(std::string("secret"));
        }
        std::optional<Error> failure;
    } tokens;
    // A 401 is handed back as it is, without another try, so each send below adds one recorded
    // request and the indices 0, 1 and 2 match the sends.
    const auto transport = Answering(401);
    HttpAuthorizationHandler handler(transport, tokens);
    Result(handler.send(Get("https://h/a"), {}));
    EXPECT_EQ(*transport->requests[0]->headers.find("Authorization"), "Bearer secret");

    handler.SetSendWithQuery(true);
    handler.SetQueryParameterName("token");
    const auto request = Get("https://h/a?v=1");
    // The transport gets the token in the address, while the request reachable from the response
    // keeps the plain query, so code that logs or reuses it does not see the token. An existing
    // query is joined with &; an empty one gets no separator.
    const HttpResponsePtr response = Result(handler.send(request, {}));
    EXPECT_EQ(response->status, 401);
    EXPECT_EQ(transport->requests[1]->uri->query, "v=1&token=secret");
    EXPECT_EQ(response->request->uri->query, "v=1");
    Result(handler.send(Get("https://h/a"), {}));
    EXPECT_EQ(transport->requests[2]->uri->query, "token=secret");

    // A token that cannot be had is reported as a failed request, but a cancellation stays a
    // cancellation. In both cases nothing is sent, so the count remains 3.
    tokens.failure = Error::invalidOperation("signed out");
    EXPECT_EQ(ErrorOf([&] { Result(handler.send(request, {})); }),
              "HttpRequestException: Failed to get the token.");
    tokens.failure = Error::cancelled();
    EXPECT_TRUE(Finish(handler.send(request, {})).isCancelled());
    EXPECT_EQ(transport->requests.size(), 3u);
    EXPECT_THROW(handler.SetQueryParameterName(""), Error);
}

TEST_F(Http, DownloadsEndWithAResultAndLeaveNoPart) {
    const auto download = [&](std::shared_ptr<FakeTransport> transport, const std::string& target,
                              std::optional<std::string> etag = {}) {
        engine::HttpClient client(transport);
        return Result(GetFileAsync(client, engine::Uri::parse("https://h/f"), target, etag, std::nullopt));
    };
    // The weak mark and the quotes are taken off the tag: W/"abc" is kept as abc. When it is sent
    // back in the next request it gets its quotes again.
    const FileDownloadResult good = download(Answering(200, "body", "W/\"abc\""), folder / "new");
    EXPECT_EQ(good.ETag, "abc");
    EXPECT_EQ(files::readAll(good.EnsureFileAndSuccessStatusCode()), "body");
    // An empty body still makes a file, of size 0, instead of counting as no result.
    EXPECT_EQ(files::size(*download(Answering(200, ""), folder / "new").File), 0);

    const auto unchanged = Answering(304);
    const FileDownloadResult same = download(unchanged, folder / "same", "abc");
    EXPECT_EQ(*unchanged->requests[0]->headers.find("if-none-match"), "\"abc\"");
    // An unchanged answer is no error in itself: the result comes back without a file, and the
    // exception appears once the caller insists on one.
    EXPECT_FALSE(same.File);
    EXPECT_EQ(ErrorOf([&] { same.EnsureFileAndSuccessStatusCode(); }),
              "HttpRequestException: Download request failed with status code NotModified.");

    // A target that cannot be written also ends in a result that holds the error, unlike the
    // broken connection below, which throws from the download itself.
    const FileDownloadResult unwritten = download(Answering(200), "/proc/none");
    EXPECT_THAT(ErrorOf([&] { unwritten.EnsureFileAndSuccessStatusCode(); }),
                HasSubstr("Could not make the folder"));

    const auto cut = std::make_shared<FakeTransport>([](HttpRequestPtr request, CancelToken) {
        request->sink->write("part");
        return Task<HttpResponsePtr>::fromError(Error(ErrorKind::HttpRequest, "cut"));
    });
    EXPECT_THROW(download(cut, folder / "cut"), Error);
    // The recorded request still holds the sink it was writing to, so it is let go before the
    // folder is searched for remains.
    cut->requests.clear();
    EXPECT_TRUE(files::list(folder / "cut").empty());
}

TEST_F(Http, ReadsRecordsFromAnswers) {
    engine::HttpClient client(Answering(200, "[1,2]"));
    const auto address = engine::Uri::parse("https://h/");
    EXPECT_THAT(Result(GetAsync<std::vector<int>>(client, address, HttpRequestPriority::Normal)),
                ElementsAre(1, 2));
    EXPECT_THAT(ErrorOf([&] { Result(SendAsync<int>(client, Get("https://h/"), {}, "text/xml")); }),
                HasSubstr("An error occurred while deserializing response content."));
    engine::HttpClient failing(Answering(503));
    EXPECT_THAT(ErrorOf([&] { Result(GetStringAsync(failing, address)); }),
                HasSubstr("503 (Service Unavailable)"));
    // The outer errors are alike, so the code of the inner Web error decides: 2 counts as a
    // connection error and 14 does not.
    EXPECT_TRUE(
        IsConnectionError(Error(ErrorKind::HttpRequest, "x").withInner(Error(ErrorKind::Web, "x", {}, 2))));
    EXPECT_FALSE(
        IsConnectionError(Error(ErrorKind::HttpRequest, "x").withInner(Error(ErrorKind::Web, "x", {}, 14))));
}

// Two servers to ping, of which the test says who answers.
class ConnectionStatus : public Http {
protected:
    ConnectionStatus() {
        handler->SetPingUris({engine::Uri::parse("https://one/"), engine::Uri::parse("https://two/")});
        subscription = handler->ConnectionStatusChanged.subscribe(
            [this] { changes += engine::enumName(handler->ConnectionStatus()) + " "; });
    }
    // Who was pinged in each second.
    std::string Pass(int seconds) {
        std::string pings;
        for (int i = 0; i < seconds * 10; ++i) {
            // Clearing before every step of a tenth of a second makes sure a request is counted
            // once and under the right second. The running second carries over between calls, so a
            // Pass(100) after a Pass(25) starts at 25.
            transport->requests.clear();
            session.step(0.1);
            for (const HttpRequestPtr& request : transport->requests) {
                pings += std::to_string(second + i / 10) + request->uri->host + " ";
            }
        }
        second += seconds;
        return pings;
    }

    std::string answering;
    bool hasNetwork = true;
    std::shared_ptr<FakeTransport> transport =
        std::make_shared<FakeTransport>([this](HttpRequestPtr request, CancelToken) {
            return request->uri->host == answering
                       ? engine::taskOf(engine::makeResponse(request, 204))
                       : Task<HttpResponsePtr>::fromError(Error(ErrorKind::HttpRequest));
        });
    // The handler is built from the transport, so it must stay declared after it.
    std::shared_ptr<HttpConnectionStatusHandler> handler =
        std::make_shared<HttpConnectionStatusHandler>(transport, [this] { return hasNetwork; });
    engine::Subscription subscription;
    std::string changes;
    int second = 0;
};

TEST_F(ConnectionStatus, PingsInTurnAndWaitsLongerAfterEachFailure) {
    handler->Start();
    handler->Start();
    answering = "two";
    // At 10 the first server fails and the second is tried at once. It answers, so the next round
    // at 20 begins with it.
    EXPECT_EQ(Pass(25), "10one 10two 20two ");
    answering = "";
    // When both fail, the wait grows by ten seconds per round: 10 from 30 to 40, then 20 to 60,
    // then 30 to 90. The next round would come at 130, past the 125 seconds run so far.
    EXPECT_EQ(Pass(100), "30two 30one 40one 40two 60one 60two 90one 90two ");
    EXPECT_EQ(changes, "Available NotAvailable ");
    hasNetwork = false;
    // The round due at 130 falls into these ten seconds, but without a network no server is
    // pinged.
    EXPECT_EQ(Pass(10), "");
    EXPECT_EQ(changes, "Available NotAvailable NoNetwork ");
    // The delay is capped at 60000, even for a count whose product with 10000 does not fit into 32
    // bits.
    EXPECT_EQ(HttpConnectionStatusHandler::GetRetryDelay(1 << 30, 10000), 60000);
    handler->dispose();
}

TEST_F(ConnectionStatus, AnsweredRequestsCountWhileItRuns) {
    const auto send = [&](const std::string& host) {
        Finish(handler->send(Get("https://" + host + "/"), {})).isOk();
    };
    answering = "api";
    send("api");
    EXPECT_EQ(handler->ConnectionStatus(), HttpConnectionStatus::Unknown) << "not started";
    handler->Start();
    // The first ping is due after ten seconds. The answer at 5 moves it on, so the nine seconds up
    // to 14 pass without one.
    Pass(5);
    send("api");
    EXPECT_TRUE(handler->IsConnectionAvailable());
    EXPECT_EQ(Pass(9), "") << "the answer put the ping off";
    send("down");
    EXPECT_TRUE(handler->IsConnectionAvailable()) << "one failed request says nothing";
    // Stopping ends the pings but keeps the last known status.
    handler->Stop();
    EXPECT_EQ(Pass(60), "");
    EXPECT_TRUE(handler->IsConnectionAvailable());
    handler->dispose();
    EXPECT_EQ(transport->disposals, 1);
    EXPECT_THROW(handler->Start(), Error);
}

}  // namespace
}  // namespace Kestrova::Http
