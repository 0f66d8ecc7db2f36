/*
 * Holds what requests and responses share: the status table, the header list, the body with its
 * media type, and the client on top of a handler chain. A call to the client checks the request,
 * makes its address absolute and goes into a coroutine that joins the caller's token, the time
 * limit and the client's own end into one token for the handler. When that token fires, the same
 * coroutine works out which of the three it was and shapes the error accordingly.
 */
#include "engine/http/http.h"

#include <algorithm>

#include "engine/base/text.h"

namespace engine {
namespace {

struct Status {
    int number;
    std::string_view name, reason;
};

constexpr Status statuses[] = {
    {100, "Continue", "Continue"},
    {101, "SwitchingProtocols", "Switching Protocols"},
    {200, "OK", "OK"},
    {201, "Created", "Created"},
    {202, "Accepted", "Accepted"},
    {203, "NonAuthoritativeInformation", "Non-Authoritative Information"},
    {204, "NoContent", "No Content"},
    {205, "ResetContent", "Reset Content"},
    {206, "PartialContent", "Partial Content"},
    {300, "MultipleChoices", "Multiple Choices"},
    {301, "MovedPermanently", "Moved Permanently"},
    {302, "Found", "Found"},
    {303, "SeeOther", "See Other"},
    {304, "NotModified", "Not Modified"},
    {305, "UseProxy", "Use Proxy"},
    {307, "TemporaryRedirect", "Temporary Redirect"},
    {308, "PermanentRedirect", "Permanent Redirect"},
    {400, "BadRequest", "Bad Request"},
    {401, "Unauthorized", "Unauthorized"},
    {402, "PaymentRequired", "Payment Required"},
    {403, "Forbidden", "Forbidden"},
    {404, "NotFound", "Not Found"},
    {405, "MethodNotAllowed", "Method Not Allowed"},
    {406, "NotAcceptable", "Not Acceptable"},
    {407, "ProxyAuthenticationRequired", "Proxy Authentication Required"},
    {408, "RequestTimeout", "Request Timeout"},
    {409, "Conflict", "Conflict"},
    {410, "Gone", "Gone"},
    {411, "LengthRequired", "Length Required"},
    {412, "PreconditionFailed", "Precondition Failed"},
    {413, "RequestEntityTooLarge", "Request Entity Too Large"},
    {414, "RequestUriTooLong", "Request-URI Too Long"},
    {415, "UnsupportedMediaType", "Unsupported Media Type"},
    {416, "RequestedRangeNotSatisfiable", "Requested Range Not Satisfiable"},
    {417, "ExpectationFailed", "Expectation Failed"},
    {422, "UnprocessableEntity", "Unprocessable Entity"},
    {426, "UpgradeRequired", "Upgrade Required"},
    {429, "TooManyRequests", "Too Many Requests"},
    {500, "InternalServerError", "Internal Server Error"},
    {501, "NotImplemented", "Not Implemented"},
    {502, "BadGateway", "Bad Gateway"},
    {503, "ServiceUnavailable", "Service Unavailable"},
    {504, "GatewayTimeout", "Gateway Timeout"},
    {505, "HttpVersionNotSupported", "Http Version Not Supported"},
};

// Null for a number outside the table: 418 then gets the name "418" and an empty reason.
const Status* findStatus(int number) {
    const auto found = std::find_if(std::begin(statuses), std::end(statuses),
                                    [&](const Status& status) { return status.number == number; });
    return found == std::end(statuses) ? nullptr : found;
}

// Takes its arguments by value because the coroutine can run on after the call that made it; the
// handler stays alive until it ends.
Task<HttpResponsePtr> sendWithin(std::shared_ptr<HttpHandler> handler, HttpRequestPtr request,
                                 CancelToken token, CancelToken ending, TimeSpan timeout) {
    const CancelSource time;
    // With a timeout of 0 or less this source never fires, and only the other two can cancel.
    if (timeout > TimeSpan::zero()) time.cancelAfter(timeout);
    const CancelSource any = CancelSource::linked({token, ending, time.token()});
    try {
        co_return co_await handler->send(std::move(request), any.token());
    } catch (...) {
        const Error error = Error::current();
        // The caller's token comes first: once it's cancelled, its error replaces whatever the
        // handler threw, even a broken connection or a timeout at the same moment. A failure that
        // isn't a cancellation passes through unchanged.
        if (!error.isCancelled() || token.isCancelled()) throw token.isCancelled() ? token.error() : error;
        // Time that ran out still looks like a cancellation from outside; the inner Timeout is
        // what tells it apart. What remains after this line is a cancellation from elsewhere, such
        // as the client's dispose.
        if (time.isCancelled()) throw time.token().error().withInner(Error(ErrorKind::Timeout));
        throw error;
    }
}

}  // namespace

void HttpHeaders::add(std::string name, std::string value) {
    // Bytes from 128 up are refused whether char is signed or not: they are either negative and
    // fail the first comparison, or fail the second.
    const bool isName = !name.empty() && std::all_of(name.begin(), name.end(), [](char c) {
        return c > ' ' && c < 127 &&
               std::string_view("\"(),/:;<=>?@[\\]{}").find(c) == std::string_view::npos;
    });
    if (!isName) throw Error::argument("name", "Not a name for a header: " + name);
    // The length is given because the null character in the literal would otherwise end the set
    // after "\r\n".
    if (value.find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos) {
        throw Error::argument("value", "A header can't have a line break in its value.");
    }
    items_.emplace_back(std::move(name), std::move(value));
}

void HttpHeaders::set(std::string name, std::string value) {
    remove(name);
    add(std::move(name), std::move(value));
}

bool HttpHeaders::remove(std::string_view name) {
    return std::erase_if(items_, [&](const Item& item) { return equalsIgnoreCase(item.first, name); }) > 0;
}

// The pointer leads into the list, so it holds only until headers are added or removed.
const std::string* HttpHeaders::find(std::string_view name) const {
    for (const Item& item : items_) {
        if (equalsIgnoreCase(item.first, name)) return &item.second;
    }
    return nullptr;
}

std::vector<std::string> HttpHeaders::all(std::string_view name) const {
    std::vector<std::string> values;
    for (const Item& item : items_) {
        if (equalsIgnoreCase(item.first, name)) values.push_back(item.second);
    }
    return values;
}

std::string HttpHeaders::joined(std::string_view name, std::string_view separator) const {
    std::string text;
    // A flag rather than a look at the text, so that an empty first value keeps its separator: ""
    // and "b" give ",b".
    bool isFirst = true;
    for (const std::string& value : all(name)) {
        if (!std::exchange(isFirst, false)) text += separator;
        text += value;
    }
    return text;
}

HttpContent::HttpContent(std::string body, std::string contentType) : data(std::move(body)) {
    if (!contentType.empty()) headers.add("Content-Type", std::move(contentType));
}

std::string HttpContent::mediaType() const {
    const std::string* type = headers.find("Content-Type");
    if (!type) return {};
    // Without a semicolon the whole value is taken. "text/html ; charset=utf-8" is cut to
    // "text/html " and then loses the space at its end.
    std::string media = type->substr(0, type->find(';'));
    while (media.ends_with(' ')) media.pop_back();
    return media;
}

void HttpResponse::throwIfFailed() const {
    if (isSuccess()) return;
    throw Error(
        ErrorKind::HttpRequest,
        "Response status code does not indicate success: " + std::to_string(status) + " (" + reason + ").",
        {}, status);
}

std::string httpStatusName(int status) {
    const Status* known = findStatus(status);
    return known ? std::string(known->name) : std::to_string(status);
}

std::string httpReason(int status) {
    const Status* known = findStatus(status);
    return known ? std::string(known->reason) : std::string();
}

DelegatingHandler::DelegatingHandler(std::shared_ptr<HttpHandler> inner) : inner_(std::move(inner)) {
    // Checks the member, since the parameter has been moved from by now. The other methods use it
    // without a check.
    if (!inner_) throw Error::argumentNull("innerHandler");
}

Task<HttpResponsePtr> DelegatingHandler::send(HttpRequestPtr request, CancelToken token) {
    return inner_->send(std::move(request), std::move(token));
}

HttpClient::HttpClient(std::shared_ptr<HttpHandler> handler) : handler_(std::move(handler)) {
    if (!handler_) throw Error::argumentNull("handler");
}

// Not a coroutine itself, so a wrong use throws at the call and not at the await.
Task<HttpResponsePtr> HttpClient::send(HttpRequestPtr request, CancelToken token) {
    if (isDisposed_) throw Error::disposed("HttpClient");
    if (!request) throw Error::argumentNull("request");
    if (!request->uri || !request->uri->isAbsolute()) {
        if (!baseAddress) {
            throw Error::invalidOperation(
                "An invalid request URI was provided. Either the request URI must be an absolute URI or "
                "BaseAddress must "
                "be set.");
        }
        // Changes the caller's request: afterwards it holds the absolute address, and sending it
        // again no longer looks at the base. A request without an address goes to the base itself.
        request->uri = request->uri ? baseAddress->resolve(*request->uri) : *baseAddress;
    }
    // The timeout is copied here; a later change counts for later calls only.
    return sendWithin(handler_, std::move(request), std::move(token), ending_.token(), timeout);
}

void HttpClient::dispose() {
    // A second call does nothing. The flag stands before the cancelling, so code that this sets
    // off can't begin another send.
    if (std::exchange(isDisposed_, true)) return;
    ending_.cancel();
    handler_->dispose();
}

}  // namespace engine
