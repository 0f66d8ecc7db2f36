/*
 * Sends requests through curl's multi interface, with one worker thread that drives all transfers.
 * A send wraps the request in a shared transfer and puts it on a list; the worker takes it over,
 * sets up a curl handle and lets the callbacks collect headers and body, until the result
 * completes the task that the caller awaits. Cancelling takes the same way through a second list,
 * so running handles are touched by the worker alone. The mutex guards both lists and the setting
 * of the stop flag; whoever adds to a list must also wake the worker.
 */
#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <mutex>
#include <thread>
#include <unordered_map>

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/http/transports.h"

namespace engine {
namespace {

// One request on its way. The worker alone touches it from `start` on, until it ends the task.
struct Transfer {
    HttpRequestPtr request;
    CancelToken token;
    CompletionSource<HttpResponsePtr> done;

    HttpResponsePtr response = std::make_shared<HttpResponse>();
    std::string body;
    std::uint64_t received = 0;
    // Both flags explain a write error that onBody caused itself: the first makes it a failure,
    // the second a success.
    bool isTooLarge = false, isEndedBySink = false;

    CURL* handle = nullptr;
    curl_slist* headers = nullptr;
    // Curl writes here while the handle lives, so it has to stay in the transfer.
    char error[CURL_ERROR_SIZE] = {};

    ~Transfer() {
        // The handle goes before the header list it refers to. It must have left the multi handle
        // by then, which forget and the end of work see to.
        if (handle) curl_easy_cleanup(handle);
        curl_slist_free_all(headers);
    }
    // Depends on the status line, which comes before the body. The text of a 404 is therefore
    // collected as data even when there is a sink.
    bool usesSink() const { return request->sink && response->isSuccess(); }
};
using TransferPtr = std::shared_ptr<Transfer>;

bool isContentHeader(std::string_view name) {
    // Allow, Expires and Last-Modified speak of the content too, though their names don't begin
    // that way.
    const std::string lower = toLowerInvariant(name);
    return lower.starts_with("content-") || lower == "allow" || lower == "expires" ||
           lower == "last-modified";
}

// Called by curl for each header line. Any result but the full length would make it give up the
// transfer.
std::size_t onHeader(char* data, std::size_t, std::size_t length, void* user) {
    Transfer& transfer = *static_cast<Transfer*>(user);
    HttpResponse& response = *transfer.response;
    const std::string_view line = trim({data, length});
    if (line.starts_with("HTTP/")) {  // the answer after a redirect or "100 Continue" replaces the one before
        response.headers = {};
        response.content.emplace();
        transfer.body.clear();
        const std::size_t space = line.find(' ');
        // "HTTP/1.1 200 OK" gives "1.1", 200 and "OK". "HTTP/2 200" has neither a minor version
        // nor a reason, so it becomes "2.0" and the reason comes from the status table.
        response.version = line.substr(5, space == line.npos ? line.npos : space - 5);
        if (response.version.find('.') == std::string::npos) response.version += ".0";
        const std::string_view rest = space == line.npos ? std::string_view() : line.substr(space + 1);
        response.status = std::atoi(std::string(rest.substr(0, 3)).c_str());
        response.reason = rest.size() > 4 ? std::string(rest.substr(4)) : httpReason(response.status);
        return length;
    }
    const std::size_t colon = line.find(':');
    // The blank line that ends the headers has no colon and leaves here.
    if (colon == line.npos || !response.content) return length;
    const std::string name(trim(line.substr(0, colon)));
    // An exception must not pass through curl's C code, so a header that the list refuses is
    // dropped and the transfer goes on.
    try {
        (isContentHeader(name) ? response.content->headers : response.headers)
            .add(name, std::string(trim(line.substr(colon + 1))));
    } catch (const Error&) {
        logWarning("Failed to add response header: " + name);
    }
    return length;
}

std::size_t onBody(char* data, std::size_t, std::size_t length, void* user);

}  // namespace

class NetworkTransport final : public HttpHandler, public std::enable_shared_from_this<NetworkTransport> {
public:
    explicit NetworkTransport(const NetworkLimits& limits) : limits_(limits) {
        // A static, so the library is set up once for the process, however many transports there
        // are.
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        multi_ = ready == CURLE_OK ? curl_multi_init() : nullptr;
        if (!multi_) throw Error("The HTTP library can't be started.");
        // Requests beyond this number for one host wait inside curl until a connection is free.
        curl_multi_setopt(multi_, CURLMOPT_MAX_HOST_CONNECTIONS,
                          static_cast<long>(limits.connectionsPerHost));
        // Started last, when everything that the worker uses is ready.
        worker_ = std::thread([this] { work(); });
    }

    ~NetworkTransport() override {
        // Joins the worker first; the multi handle can't be cleaned up while a thread still uses
        // it.
        NetworkTransport::dispose();
        curl_multi_cleanup(multi_);
    }

    Task<HttpResponsePtr> send(HttpRequestPtr request, CancelToken token) override {
        if (isStopping_) throw Error::disposed("NetworkTransport");
        if (!request->uri || (request->uri->scheme != "http" && request->uri->scheme != "https")) {
            throw Error(ErrorKind::NotSupported, "Only 'http' and 'https' schemes are allowed.");
        }
        // The weak pointer requires that a shared pointer owns the transport, as
        // makeNetworkTransport arranges.
        return run(weak_from_this(), std::move(request), std::move(token));
    }

    void dispose() override {
        {
            std::lock_guard lock(mutex_);
            isStopping_ = true;
        }
        curl_multi_wakeup(multi_);
        if (worker_.joinable()) worker_.join();
    }

    const NetworkLimits& limits() const { return limits_; }

private:
    // The waiting operation doesn't keep the transport alive; its end ends the transfer.
    static Task<HttpResponsePtr> run(std::weak_ptr<NetworkTransport> weak, HttpRequestPtr request,
                                     CancelToken token) {
        token.throwIfCancelled();
        const auto transfer = std::make_shared<Transfer>();
        transfer->request = std::move(request);
        transfer->token = token;
        if (const auto transport = weak.lock()) transport->hand(transport->arriving_, transfer);
        // Registered after the hand-over, so a transfer can't be on the leaving list before it was
        // on the arriving one. The worker starts arrivals before it looks at the leaving, so even
        // a very early cancel finds its transfer running.
        const CancelRegistration registration = token.onCancel([weak, transfer] {
            if (const auto transport = weak.lock()) transport->hand(transport->leaving_, transfer);
        });
        co_return co_await transfer->done.task();
    }

    void hand(std::vector<TransferPtr>& list, const TransferPtr& transfer) {
        {
            std::lock_guard lock(mutex_);
            // Checked under the lock in which dispose sets the flag: a transfer either reaches a
            // list that the worker still empties, or is cancelled below.
            if (!isStopping_) {
                list.push_back(transfer);
                // Ends the worker's poll; without it the transfer could lie there for up to a
                // second. This call is one that curl allows from other threads.
                curl_multi_wakeup(multi_);
                return;
            }
        }
        // Outside the lock, so that nothing set off by the completion runs while the mutex is
        // held.
        transfer->done.trySetCancelled(transfer->token);
    }

    void work() {
        while (true) {
            std::vector<TransferPtr> arriving, leaving;
            {
                std::lock_guard lock(mutex_);
                if (isStopping_) break;
                // Swapped out, so the lock is held only briefly and not while curl works.
                arriving.swap(arriving_);
                leaving.swap(leaving_);
            }
            for (const TransferPtr& transfer : arriving) start(transfer);
            for (const TransferPtr& transfer : leaving) {
                // A transfer that finished before its cancel was seen is no longer running and
                // keeps its result.
                if (forget(*transfer)) transfer->done.trySetCancelled(transfer->token);
            }
            int running = 0;
            curl_multi_perform(multi_, &running);
            int left = 0;
            while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
                if (message->msg != CURLMSG_DONE) continue;
                // Copied before forget, because the message doesn't outlive the removal of its
                // handle.
                const CURLcode result = message->data.result;
                // A pointer of its own, since forget erases the one in the map.
                const TransferPtr transfer = running_.at(message->easy_handle);
                forget(*transfer);
                finish(*transfer, result);
            }
            curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
        }
        // From here on nothing is handed over any more.
        for (const auto& [handle, transfer] : running_) {
            // Each handle has to leave the multi handle before the clearing below can destroy its
            // transfer.
            curl_multi_remove_handle(multi_, handle);
            transfer->done.trySetCancelled(transfer->token);
        }
        running_.clear();
        for (const TransferPtr& transfer : arriving_) transfer->done.trySetCancelled(transfer->token);
        arriving_.clear();
        // These need no cancelling of their own: each was among the running or arriving ones, or
        // had finished already.
        leaving_.clear();
    }

    // True only for the call that takes the transfer out, which then has the duty to complete its
    // task. A transfer whose handle couldn't be made was never in the map and gives false.
    bool forget(Transfer& transfer) {
        const auto found = running_.find(transfer.handle);
        if (found == running_.end()) return false;
        curl_multi_remove_handle(multi_, transfer.handle);
        running_.erase(found);
        return true;
    }

    void start(const TransferPtr& transfer) {
        const HttpRequest& request = *transfer->request;
        CURL* handle = transfer->handle = curl_easy_init();
        if (!handle) {
            transfer->done.trySetError(Error(ErrorKind::HttpRequest, "The request can't be started."));
            return;
        }
        // The options are passed through a C variadic call, which converts nothing: numbers must
        // be given as long, hence 1L. Curl copies the strings, so the temporary address text is
        // fine, but not the body.
        const auto set = [handle](CURLoption option, auto value) { curl_easy_setopt(handle, option, value); };
        set(CURLOPT_URL, request.uri->text().c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, request.uri->scheme == "https" ? "https" : "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, static_cast<long>(limits_.redirects));
        set(CURLOPT_NOPROXY, "localhost,127.0.0.1,::1");
        set(CURLOPT_NOSIGNAL, 1L);
        // Giving up a request doesn't wait for a name server that says nothing.
        set(CURLOPT_QUICK_EXIT, 1L);
        set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(limits_.connect.totalMilliseconds()));
        set(CURLOPT_ACCEPT_ENCODING, "gzip");
        set(CURLOPT_ERRORBUFFER, transfer->error);
        set(CURLOPT_HEADERFUNCTION, &onHeader);
        set(CURLOPT_HEADERDATA, transfer.get());
        set(CURLOPT_WRITEFUNCTION, &onBody);
        set(CURLOPT_WRITEDATA, transfer.get());
        set(CURLOPT_PRIVATE, &limits_);

        // Curl reads the body in place, so the request's data must not change while the transfer
        // runs; the transfer keeps the request alive. The size is set on its own because the data
        // may contain null bytes. Setting the body also turns the method into POST.
        if (request.content) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.content->data.size()));
            set(CURLOPT_POSTFIELDS, request.content->data.data());
        }
        // Only a method that differs from curl's own choice is named. That choice is POST with a
        // body and GET without, so PUT with a body, GET with a body and DELETE without one are all
        // set by name. An empty POST needs its size of 0, or curl would try to read a body from
        // elsewhere.
        if (request.method == "HEAD") {
            set(CURLOPT_NOBODY, 1L);
        } else if (request.method == "POST" && !request.content) {
            set(CURLOPT_POSTFIELDSIZE, 0L);
            set(CURLOPT_POST, 1L);
        } else if (request.method != (request.content ? "POST" : "GET")) {
            set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
        }
        set(CURLOPT_HTTP_VERSION, request.version == "1.0"   ? static_cast<long>(CURL_HTTP_VERSION_1_0)
                                  : request.version == "2.0" ? static_cast<long>(CURL_HTTP_VERSION_2TLS)
                                                             : static_cast<long>(CURL_HTTP_VERSION_1_1));
        // Nothing that wasn't asked for: curl would name itself and a type for the body.
        addHeader(*transfer, "Expect:");
        // A name with a colon and nothing behind it makes curl leave out the header it would add
        // by itself.
        if (!request.content || !request.content->headers.has("Content-Type"))
            addHeader(*transfer, "Content-Type:");
        if (request.content) addHeaders(*transfer, request.content->headers);
        addHeaders(*transfer, request.headers);
        set(CURLOPT_HTTPHEADER, transfer->headers);

        transfer->response->request = transfer->request;
        // In the map before curl knows the handle, since the worker looks up each finished handle
        // there and relies on finding it.
        running_.emplace(handle, transfer);
        curl_multi_add_handle(multi_, handle);
    }

    static void addHeader(Transfer& transfer, const std::string& line) {
        // The line is copied, and the result is the head of the list, so it has to be stored each
        // time.
        transfer.headers = curl_slist_append(transfer.headers, line.c_str());
    }
    // One line for each name, its values joined.
    static void addHeaders(Transfer& transfer, const HttpHeaders& headers) {
        std::vector<std::string> written;
        for (const auto& [name, value] : headers.items()) {
            // Two Accept headers "a" and "b" give the line "Accept: a,b" at both turns, and the
            // second is skipped.
            const std::string joined = headers.joined(name);
            // For curl a semicolon after the name means a header with an empty value; a colon
            // alone would remove it.
            std::string line = name + (joined.empty() ? ";" : ": " + joined);
            if (std::find(written.begin(), written.end(), line) != written.end()) continue;
            addHeader(transfer, line);
            written.push_back(std::move(line));
        }
    }

    static void finish(Transfer& transfer, CURLcode result) {
        HttpResponse& response = *transfer.response;
        // A sink that has had enough makes curl report a write error, yet the caller gets a normal
        // response.
        if (result == CURLE_OK || transfer.isEndedBySink) {
            HttpHeaders& headers = response.content->headers;
            // The library has unpacked the body already.
            if (headers.joined("Content-Encoding") == "gzip") {
                // The length counted the packed bytes and no longer fits the data.
                headers.remove("Content-Encoding");
                headers.remove("Content-Length");
            }
            // Empty when a sink took the body, since onBody then collects nothing.
            response.content->data = std::move(transfer.body);
            transfer.done.trySetResult(std::move(transfer.response));
            return;
        }
        // The buffer holds the more exact text, but curl doesn't fill it for every failure.
        const std::string problem = transfer.error[0] ? transfer.error : curl_easy_strerror(result);
        Error error(ErrorKind::HttpRequest, problem);
        // The inner error tells callers where it broke: before a connection stood, on the open
        // connection, or in the middle of an answer.
        switch (result) {
            case CURLE_COULDNT_RESOLVE_HOST:
            case CURLE_COULDNT_RESOLVE_PROXY:
            case CURLE_COULDNT_CONNECT:
            case CURLE_OPERATION_TIMEDOUT:  // only connecting has a time of its own
            case CURLE_SSL_CONNECT_ERROR:
            case CURLE_PEER_FAILED_VERIFICATION:
                error.withInner(
                    Error(ErrorKind::Web, problem, {}, static_cast<int>(WebStatus::ConnectFailure)));
                break;
            case CURLE_WRITE_ERROR:
                // Without the flag, curl's own text stays and there is no inner error.
                if (!transfer.isTooLarge) break;
                error = Error(ErrorKind::HttpRequest, "The response is too large.")
                            .withInner(Error(ErrorKind::InvalidData, "The response is larger than allowed."));
                break;
            case CURLE_GOT_NOTHING:
            case CURLE_RECV_ERROR:
            case CURLE_SEND_ERROR:
                error.withInner(Error(ErrorKind::Socket, problem));
                break;
            case CURLE_PARTIAL_FILE:
            case CURLE_HTTP2:
            case CURLE_HTTP2_STREAM:
                error.withInner(Error(ErrorKind::IO, problem));
                break;
            default:
                break;
        }
        transfer.done.trySetError(std::move(error));
    }

    const NetworkLimits limits_;
    CURLM* multi_ = nullptr;
    std::mutex mutex_;
    // Atomic because send reads it without the lock.
    std::atomic<bool> isStopping_ = false;
    std::vector<TransferPtr> arriving_, leaving_;
    std::unordered_map<CURL*, TransferPtr> running_;  // the worker's own
    std::thread worker_;
};

namespace {

// A result of 0 for a piece that isn't empty makes curl end the transfer with a write error, which
// finish then interprets by the flags set here.
std::size_t onBody(char* data, std::size_t, std::size_t length, void* user) {
    Transfer& transfer = *static_cast<Transfer*>(user);
    const NetworkLimits* limits = nullptr;
    // Points to the transport's own limits, which outlast every callback because the worker is
    // joined before they go.
    curl_easy_getinfo(transfer.handle, CURLINFO_PRIVATE, &limits);
    // Curl has unpacked gzip before this call, so the limits count unpacked bytes.
    transfer.received += length;
    // Checked before the piece is stored: with a limit of 100 and 90 received, a piece of 20 makes
    // 110 and is refused whole.
    if (transfer.received > (transfer.usesSink() ? limits->downloadBytes : limits->bodyBytes)) {
        transfer.isTooLarge = true;
        return 0;
    }
    if (!transfer.usesSink()) {
        transfer.body.append(data, length);
        return length;
    }
    // Starts as false, so only a write that returned true lets the transfer go on.
    bool goesOn = false;
    guarded("HTTP sink", [&] { goesOn = transfer.request->sink->write({data, length}); });
    transfer.isEndedBySink = !goesOn;
    return goesOn ? length : 0;
}

}  // namespace

std::shared_ptr<HttpHandler> makeNetworkTransport(const NetworkLimits& limits) {
    return std::make_shared<NetworkTransport>(limits);
}

}  // namespace engine
