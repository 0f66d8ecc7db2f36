#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/cancel.h"
#include "engine/base/object.h"
#include "engine/base/task.h"
#include "engine/http/uri.h"

// Requests, responses and the chain that they pass: a client on top, stages that pass on, a transport at the
// end.
//
//     HttpClient client(transport);
//     auto request = std::make_shared<HttpRequest>("GET", "https://example.org/list.json");
//     HttpResponsePtr response = co_await client.send(request, token);
//
// Any status is a response, 404 and 500 too. What never got a complete response is an error:
//   - of the kind Cancelled, with the token, when it was cancelled; with an inner error of the kind Timeout when
//     the time was over;
//   - of the kind HttpRequest otherwise. Its inner error says why: Web with the code `WebStatus::ConnectFailure`
//     when the server couldn't be reached, Socket or IO when the connection broke, InvalidData when the answer was
//     too large.

namespace engine {

class HttpHeaders {
public:
    using Item = std::pair<std::string, std::string>;

    // Names in any letter case; a name can stand several times. Line breaks can't be part of a value: an
    // error.
    void add(std::string name, std::string value);
    void set(std::string name, std::string value);
    bool remove(std::string_view name);
    bool has(std::string_view name) const { return find(name) != nullptr; }
    const std::string* find(std::string_view name) const;  // the first value
    std::vector<std::string> all(std::string_view name) const;
    // All values of a name; empty when there is none.
    std::string joined(std::string_view name, std::string_view separator = ",") const;
    const std::vector<Item>& items() const { return items_; }
    bool empty() const { return items_.empty(); }

private:
    std::vector<Item> items_;
};

// A body with the headers that speak of it (Content-Type, Content-Length ...).
struct HttpContent {
    std::string data;
    HttpHeaders headers;

    HttpContent() = default;
    explicit HttpContent(std::string body, std::string contentType = {});
    // Without parameters such as the character set; empty when there is none.
    std::string mediaType() const;
};

// Takes a body while it arrives, on a thread of the transport.
class HttpSink {
public:
    virtual ~HttpSink() = default;
    // False ends the transfer; the response is then answered as far as it came.
    virtual bool write(std::string_view piece) = 0;
};

struct HttpRequest {
    HttpRequest(std::string method_, Uri uri_) : method(std::move(method_)), uri(std::move(uri_)) {}
    HttpRequest(std::string method_, std::string_view address)
        : HttpRequest(std::move(method_), Uri::parse(address)) {}
    virtual ~HttpRequest() = default;

    std::string method;
    std::optional<Uri> uri;
    std::string version = "1.1";
    HttpHeaders headers;
    std::optional<HttpContent> content;
    // Gets the body of a successful answer (200 to 299); the response then has no data of its own.
    std::shared_ptr<HttpSink> sink;
};
using HttpRequestPtr = std::shared_ptr<HttpRequest>;

struct HttpResponse {
    int status = 0;
    std::string reason;
    std::string version = "1.1";
    HttpHeaders headers;
    std::optional<HttpContent> content;
    HttpRequestPtr request;

    bool isSuccess() const { return status >= 200 && status <= 299; }
    // An error of the kind HttpRequest with the status as its code.
    void throwIfFailed() const;
};
using HttpResponsePtr = std::shared_ptr<HttpResponse>;

// "NotFound" for 404; the number when the status has no name.
std::string httpStatusName(int status);
// The text that stands behind the number in an answer: "Not Found".
std::string httpReason(int status);

enum class WebStatus {
    ConnectFailure = 2,
    ReceiveFailure = 3,
    SendFailure = 4,
    RequestCanceled = 6,
    Timeout = 14
};

// Sends requests on the main thread. `dispose` ends its use: running sends are cancelled, later ones are
// errors.
class HttpHandler : public Object {
public:
    virtual Task<HttpResponsePtr> send(HttpRequestPtr request, CancelToken token) = 0;
    virtual void dispose() {}
};

// A stage: does something before or after, and passes on to the handler inside.
class DelegatingHandler : public HttpHandler {
public:
    // An error when there is none.
    explicit DelegatingHandler(std::shared_ptr<HttpHandler> inner);
    Task<HttpResponsePtr> send(HttpRequestPtr request, CancelToken token) override;
    void dispose() override { inner_->dispose(); }

protected:
    const std::shared_ptr<HttpHandler>& inner() const { return inner_; }

private:
    std::shared_ptr<HttpHandler> inner_;
};

class HttpClient : public Object {
public:
    explicit HttpClient(std::shared_ptr<HttpHandler> handler);

    // Relative addresses are resolved against it.
    std::optional<Uri> baseAddress;
    // Of a whole call, time in queues included. 0 or less: none.
    TimeSpan timeout = TimeSpan::fromSeconds(100);

    Task<HttpResponsePtr> send(HttpRequestPtr request, CancelToken token = {});
    void dispose();

private:
    std::shared_ptr<HttpHandler> handler_;
    CancelSource ending_;
    bool isDisposed_ = false;
};

}  // namespace engine
