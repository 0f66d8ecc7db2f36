/*
 * Runs the HTTP client against a small test server, then the local transport, and ends with the
 * address rules. The network tests share a fixture whose finish() runs frames in real time until a
 * task has ended and returns the seconds it took; the tests compare these with the limits below. A
 * failed request ends its task with an error, while a status such as 404 is an ordinary result.
 * The name lookup is replaced for the whole program, so that one host name can hang without any
 * outside server.
 */
#include "engine/http/http.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <chrono>
#include <thread>

#include "engine/base/async.h"
#include "engine/http/transports.h"
#include "support/http_server.h"
#include "support/temporary_folder.h"

// On a busy machine things take their time. Whoever waits for what never comes takes much longer, though.
constexpr double soon = 4, never = 15;

// The system's name lookup, with one name whose server says nothing for a while.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
    // The name may be null when a caller asks for a service alone, and a string_view must not be
    // made from null.
    if (name && std::string_view(name) == "silent.example") {
        // Blocks the calling thread for 15 seconds. A request that waited for it could not end
        // within the 4 seconds that the tests allow.
        std::this_thread::sleep_for(std::chrono::duration<double>(never));
        return EAI_AGAIN;
    }
    // RTLD_NEXT finds the definition that comes after this one. A plain call of getaddrinfo would
    // end up here again, without end. The static is set once, even when several threads look up
    // names together.
    static const auto lookUp = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return lookUp(name, service, hints, found);
}

namespace engine {
namespace {

class Network : public ::testing::Test {
protected:
    // Timeouts are measured on the session's clock, so it has to follow the system's time here.
    Network() { session.clock().setSources(Clock::systemSources()); }

    // Frames in real time, until the task has ended.
    template <class T>
    double finish(const Task<T>& task) {
        const auto start = std::chrono::steady_clock::now();
        const auto seconds = [&] {
            return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        };
        // The 20 seconds lie above the longest wait in use, so a task that ends late is still
        // measured, and one that never ends fails the test instead of hanging it.
        while (!task.isDone() && seconds() < 20) {
            // Waiting for work avoids a busy loop. The clock moves before the pump, so that the
            // frame sees the present time.
            session.queue().waitForWork(2);
            session.clock().advance();
            session.pump();
        }
        EXPECT_TRUE(task.isDone());
        return seconds();
    }
    HttpResponsePtr get(HttpClient& client, const std::string& address) {
        const auto task = client.send(std::make_shared<HttpRequest>("GET", address));
        finish(task);
        return task.result();
    }

    // Members are destroyed from last to first: the client goes before its transport, and the
    // session goes last.
    Session session;
    HttpServer server;
    // The two limits differ so that 2,000,000 bytes are too many for a body kept in memory
    // (1,048,576) but not for one that goes to a sink (4,194,304).
    std::shared_ptr<HttpHandler> transport =
        makeNetworkTransport({.bodyBytes = 1 << 20, .downloadBytes = 4 << 20});
    HttpClient client{transport};
};

TEST_F(Network, SendsWhatWasAskedAndAnswersWithAnyStatus) {
    // The space has to leave as %20, since a bare one would end the address in the request line.
    auto request = std::make_shared<HttpRequest>("PATCH", server.address("/echo?a b"));
    request->headers.add("X-Two", "1");
    // Header names are equal whatever their case, so both values are expected in one line, under
    // the first spelling.
    request->headers.add("x-two", "2");
    request->content = HttpContent("{\"k\":1}", "application/json");
    const auto sent = client.send(request);
    finish(sent);
    const HttpResponse& response = *sent.result();
    EXPECT_EQ(response.content->mediaType(), "text/plain");
    const std::string& body = response.content->data;
    for (const char* part :
         {"PATCH /echo?a%20b HTTP/1.1\r\n", "\r\nX-Two: 1,2\r\n", "\r\nContent-Length: 7\r\n",
          "\r\nContent-Type: application/json\r\n", "\r\n\r\n{\"k\":1}"}) {
        EXPECT_NE(body.find(part), std::string::npos) << part << "\nin\n" << body;
    }
    // Three redirects are followed without the caller noticing; the failure table below has one
    // with fifty, which is too many.
    EXPECT_EQ(get(client, server.address("/redirect/3"))->status, 200);

    const HttpResponsePtr missing = get(client, server.address("/status/404"));
    EXPECT_EQ(missing->status, 404);
    EXPECT_EQ(missing->content->data, "{}");
    // A 404 becomes an error at the caller's wish, through this call.
    EXPECT_THROW(missing->throwIfFailed(), Error);
}

TEST_F(Network, EachFailureHasItsOwnErrorInItsOwnTime) {
    // kind is the error that the caller gets, inner the reason inside it. A timeout shows as a
    // cancellation with Timeout inside, which tells it from a cancellation by the caller.
    const struct {
        std::string address;
        ErrorKind kind, inner;
        double timeout = never;
    } cases[] = {
        {server.address("/slow/15000"), ErrorKind::Cancelled, ErrorKind::Timeout, 0.5},
        {server.address("/cut"), ErrorKind::HttpRequest, ErrorKind::IO},
        {server.address("/silent"), ErrorKind::HttpRequest, ErrorKind::Socket},
        {server.address("/redirect/50"), ErrorKind::HttpRequest, ErrorKind::General},
        {server.address("/bytes/2000000"), ErrorKind::HttpRequest, ErrorKind::InvalidData},
        {server.address("/endless"), ErrorKind::HttpRequest, ErrorKind::InvalidData},
        {"http://127.0.0.1:1/", ErrorKind::HttpRequest, ErrorKind::Web},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.address);
        // Set before each send, as one case has a short timeout of its own and the next ones need
        // the long one back.
        client.timeout = TimeSpan::fromSeconds(expected.timeout);
        const auto task = client.send(std::make_shared<HttpRequest>("GET", expected.address));
        EXPECT_LT(finish(task), soon);
        ASSERT_FALSE(task.isOk());
        EXPECT_EQ(task.error().kind(), expected.kind);
        const auto& inner = task.error().inner();
        // An error with nothing inside counts as General, so front() isn't called on an empty
        // list.
        EXPECT_EQ(inner.empty() ? ErrorKind::General : inner.front().kind(), expected.inner)
            << task.error().text();
    }
    // The transport speaks HTTP alone; an address of another scheme has to end in an error and not
    // in a file's content.
    EXPECT_THROW(client.send(std::make_shared<HttpRequest>("GET", "file:///etc/passwd")).result(), Error);
}

TEST_F(Network, EndsAtOnceWhenCancelledOrDisposed) {
    const CancelSource source;
    const auto cancelled =
        client.send(std::make_shared<HttpRequest>("GET", server.address("/slow/15000")), source.token());
    const auto other = client.send(std::make_shared<HttpRequest>("GET", server.address("/slow/15000")));
    // One pump between sending and cancelling, so that the cancellation meets requests that have
    // been sent.
    session.pump();
    source.cancel();
    EXPECT_LT(finish(cancelled), soon);
    // The token can tell whether an error stems from it, so a caller can tell its own cancellation
    // from others.
    EXPECT_TRUE(source.token().caused(cancelled.error()));
    client.dispose();
    // The second request has no token of its own; disposing of the client is what ends it.
    EXPECT_LT(finish(other), soon);
    EXPECT_TRUE(other.isCancelled());
    // After dispose() the error must leave this statement itself, with no frame pumped in between.
    EXPECT_THROW(client.send(std::make_shared<HttpRequest>("GET", server.address("/"))).forget(), Error);
}

TEST_F(Network, ANameServerThatSaysNothingHoldsUpNobodyElse) {
    // The timeout has to end the task although the thread in the lookup can't be interrupted and
    // sleeps on.
    client.timeout = TimeSpan::fromSeconds(0.3);
    const auto lost = client.send(std::make_shared<HttpRequest>("GET", "http://silent.example/"));
    EXPECT_LT(finish(lost), soon);
    client.timeout = TimeSpan::fromSeconds(never);
    // The first lookup is still asleep at this point, so an answer shows that other requests don't
    // queue behind it.
    EXPECT_EQ(get(client, server.address("/echo"))->status, 200);
    const auto last = client.send(std::make_shared<HttpRequest>("GET", "http://silent.example/"));
    // Gives the lookup time to begin, so that dispose() meets one that is under way. It must
    // return without waiting for it.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    const auto start = std::chrono::steady_clock::now();
    client.dispose();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::duration<double>(soon));
}

TEST_F(Network, GivesTheBodyOfASuccessToItsSink) {
    struct Counter : HttpSink {
        // The result says whether to go on. The piece is counted first, so with a limit of 100,000
        // the piece that reaches this count is still included and then ends the transfer.
        bool write(std::string_view piece) override { return (count += piece.size()) < limit; }
        std::size_t count = 0, limit = SIZE_MAX;
    };
    const auto fetch = [&](const std::string& path, std::size_t limit) {
        auto request = std::make_shared<HttpRequest>("GET", server.address(path));
        const auto sink = std::make_shared<Counter>();
        sink->limit = limit;
        request->sink = sink;
        const auto task = client.send(request);
        finish(task);
        return std::pair(task.result(), sink->count);
    };
    EXPECT_EQ(fetch("/bytes/2000000", SIZE_MAX).second, 2'000'000u) << "more than is kept in memory";
    // A sink that has had enough is no failure: the task still ends with the response and its
    // status.
    EXPECT_EQ(fetch("/endless", 100'000).first->status, 200);
    // The body of a failed answer stays in the response, so that an error text doesn't end up in,
    // say, a half-written download.
    const auto [failed, count] = fetch("/status/500", SIZE_MAX);
    EXPECT_EQ(count, 0u);
    EXPECT_EQ(failed->content->data, "{}");
}

TEST(LocalTransport, AnswersFromShippedFilesAndServicesAndNothingElse) {
    const TemporaryFolder folder;
    Session session;
    folder.useForSession();
    files::makeFolder(folder / "shipped/web/cdn.test/a b");
    // A shipped file lies under web, then the host, then the decoded path, hence the real space in
    // the folder's name.
    files::writeAll(folder / "shipped/web/cdn.test/a b/list.json", "[1]");
    const auto transport = std::make_shared<LocalTransport>();
    // The service answers for everything below its address, so /teams/list reaches it too, and it
    // returns the query as its body.
    transport->addService("https://api.test/teams", [](HttpRequestPtr request, CancelToken) {
        return taskOf(makeResponse(request, 200, request->uri->query));
    });
    const auto fetch = [&](const std::string& address, const std::string& tag = {}) {
        auto request = std::make_shared<HttpRequest>("GET", address);
        if (!tag.empty()) request->headers.add("If-None-Match", tag);
        const auto task = transport->send(request, {});
        // Even an answer that is known at once arrives in a later frame, so callers can rely on
        // one order of events.
        EXPECT_FALSE(task.isDone()) << "never inside the call";
        session.runUntil([&] { return task.isDone(); });
        return task;
    };
    // The query plays no part in finding the file.
    const HttpResponsePtr file = fetch("https://cdn.test/a%20b/list.json?v=2").result();
    EXPECT_EQ(file->content->data, "[1]");
    // Sending the file's own tag back means that the caller has this content already, so 304 is
    // the answer.
    EXPECT_EQ(fetch("https://cdn.test/a%20b/list.json", *file->headers.find("etag")).result()->status, 304);
    EXPECT_EQ(fetch("https://api.test/teams/list?q=1").result()->content->data, "q=1");
    // Decoded, this path is ../../secret, which would climb out of the host's folder.
    EXPECT_EQ(fetch("https://cdn.test/%2e%2e/%2e%2e/secret").result()->status, 404);
    EXPECT_EQ(fetch("https://elsewhere.test/").result()->status, 404);
    transport->setOnline(false);
    // Being offline is an error like that of a failed connection, not a status, and it holds for
    // services as well.
    EXPECT_EQ(fetch("https://api.test/teams/list").error().innermost().code(),
              static_cast<int>(WebStatus::ConnectFailure));
}

TEST(LocalTransport, HandsOnWhatMayBeElsewhere) {
    const TemporaryFolder folder;
    Session session;
    folder.useForSession();
    const auto elsewhere = std::make_shared<LocalTransport>();
    // The second transport would answer both addresses with 200, so a 404 can stem from the first
    // one alone.
    for (const char* address : {"https://elsewhere.test/", "https://elsewhere.invalid/"}) {
        elsewhere->addService(
            address, [](HttpRequestPtr request, CancelToken) { return taskOf(makeResponse(request, 200)); });
    }
    LocalTransport transport(elsewhere);
    const auto statusOf = [&](const char* address) {
        const auto task = transport.send(std::make_shared<HttpRequest>("GET", address), {});
        session.runUntil([&] { return task.isDone(); });
        return task.result()->status;
    };
    EXPECT_EQ(statusOf("https://elsewhere.test/"), 200);
    // Names under .invalid are reserved and exist nowhere, so they are answered here and not
    // handed on.
    EXPECT_EQ(statusOf("https://elsewhere.invalid/"), 404);
}

TEST(Uri, ResolvesAndEncodesByTheRules) {
    const struct {
        const char *base, *relative, *result;
    } cases[] = {
        {"https://H.org/a/b", "c", "https://h.org/a/c"},
        {"https://h.org/a/b/", "c?x=1#f", "https://h.org/a/b/c?x=1#f"},
        {"https://h.org/a/b/", "/c", "https://h.org/c"},
        {"https://h.org:443/a", "../../c/./d", "https://h.org/c/d"},
        {"http://user:pw@h.org:8080", "", "http://h.org:8080/"},
        {"https://h.org/a?x", "?y=\xC3\xA9 %41%", "https://h.org/a?y=%C3%A9%20%41%25"},
        {"https://h.org/", "//other.org/z", "https://other.org/z"},
        {"https://h.org/", "http://[::1]:81/", "http://[::1]:81/"},
    };
    // In the fourth case the surplus ".." steps stop at the root, and port 443 is dropped as the
    // usual one for https. In the sixth, %41 becomes a plain A, while the lone percent sign
    // becomes %25.
    for (const auto& test : cases) {
        EXPECT_EQ(Uri::parse(test.base).resolve(Uri::parse(test.relative)).text(), test.result);
    }
    // Refused are a missing host, a port above 65535, a space in the host and an empty host before
    // a path.
    for (const char* text : {"http://", "http://h:99999/", "http://a b/", "https:///x"}) {
        EXPECT_FALSE(Uri::tryParse(text)) << text;
    }
    EXPECT_EQ(decodeUriPart(encodeUriPart("a/b c&\xC3\xA9~")), "a/b c&\xC3\xA9~");
    // In forms a space is written as a plus, so a real plus has to be encoded.
    EXPECT_EQ(encodeFormValue("a b+c"), "a+b%2Bc");
}

}  // namespace
}  // namespace engine
