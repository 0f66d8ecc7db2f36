/*
 * Answers requests inside the program, without a network where it can. The address picks a
 * registered service first, then a file shipped under "web/", then the next transport if there is
 * one, and what is left gets a 404. Services, files and the 404 share one coroutine, which also
 * plays being offline and hands the body to the request's sink, so callers see the same behaviour
 * as with a real connection.
 */
#include <algorithm>

#include "engine/base/async.h"
#include "engine/base/digest.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/http/transports.h"

namespace engine {
namespace {

std::string contentTypeOf(std::string_view path) {
    constexpr std::pair<std::string_view, std::string_view> types[] = {
        {".json", "application/json"}, {".zip", "application/zip"}, {".png", "image/png"},
        {".jpg", "image/jpeg"},        {".txt", "text/plain"},      {".html", "text/html"},
    };
    for (const auto& [ending, type] : types) {
        if (path.ends_with(ending)) return std::string(type);
    }
    // Endings are compared with their letter case, so "A.PNG" ends up here too.
    return "application/octet-stream";
}

// What a file holds decides on its tag: whoever has the same from elsewhere isn't sent it again.
Task<HttpResponsePtr> answerFile(HttpRequestPtr request, std::string path) {
    std::string body = co_await runOnPool([path] { return files::readAll(path); });
    const std::string tag = "\"" + md5Hex(body) + "\"";
    // Read before the request is moved into the response. The whole header must equal the tag with
    // its quotes; a list of several tags doesn't match and gets the full body.
    const bool isKnown = request->headers.joined("If-None-Match") == tag;
    HttpResponsePtr response =
        isKnown ? makeResponse(std::move(request), 304)
                : makeResponse(std::move(request), 200, std::move(body), contentTypeOf(path));
    response->headers.add("ETag", tag);
    co_return response;
}

// What a network transport does with the body of an answer.
void deliverBody(HttpResponse& response) {
    HttpContent& content = *response.content;
    // The headers stay, so a Content-Length set before still tells how long the body would be.
    if (response.request->method == "HEAD") content.data.clear();
    if (!response.request->sink || !response.isSuccess()) return;
    // The sink gets everything in one piece; its result doesn't matter, as nothing is left to
    // stop.
    if (!content.data.empty()) response.request->sink->write(content.data);
    content.data.clear();
}

Task<HttpResponsePtr> answer(HttpRequestPtr request, LocalTransport::Service service,
                             std::optional<std::string> file, bool isOnline, CancelToken token) {
    // Comes before every outcome, so being offline or cancelled also shows only after the wait.
    // The online state is the one from the time of the send.
    co_await nextFrame();
    token.throwIfCancelled();
    if (!isOnline) {
        const std::string problem = "Cannot connect to destination host: there is no network.";
        // The same pair of kinds that the network transport gives for a failed connection. It's
        // thrown before a service or file is looked at, so these fail offline as well.
        throw Error(ErrorKind::HttpRequest, problem)
            .withInner(Error(ErrorKind::Web, problem, {}, static_cast<int>(WebStatus::ConnectFailure)));
    }
    HttpResponsePtr response;
    if (service) {
        response = co_await withCancellation(service(request, token), token);
    } else if (file) {
        response = co_await answerFile(request, *file);
    } else {
        response = makeResponse(request, 404);
    }
    // A service may answer without content, but the delivery relies on it.
    if (!response->content) response->content.emplace();
    deliverBody(*response);
    co_return response;
}

}  // namespace

void LocalTransport::addService(std::string address, Service service) {
    // Stored in the form that a parsed address has, since send compares it with the text of the
    // request's own.
    services_.push_back({Uri::parse(address).text(), std::move(service)});
}

Task<HttpResponsePtr> LocalTransport::send(HttpRequestPtr request, CancelToken token) {
    if (isDisposed_) throw Error::disposed("LocalTransport");
    if (!request->uri) throw Error::invalidOperation("The request URI is not set.");
    const std::string address = request->uri->text();
    const Entry* found = nullptr;
    for (const Entry& entry : services_) {
        if (address.starts_with(entry.address) && (!found || entry.address.size() > found->address.size())) {
            found = &entry;
        }
    }
    std::optional<std::string> file;
    if (!found) {
        file = Paths::current().findShipped("web/" + request->uri->host + decodeUriPart(request->uri->path));
        // The ending ".invalid" is reserved for names that never exist, so these aren't passed on
        // and get the 404 here.
        const bool mayExist = !request->uri->host.ends_with(".invalid");
        if (!file && next_ && mayExist && isOnline_) {
            return next_->send(std::move(request), std::move(token));
        }
    }
    return answer(std::move(request), found ? found->service : nullptr, std::move(file), isOnline_,
                  std::move(token));
}

void LocalTransport::dispose() {
    isDisposed_ = true;
    if (next_) next_->dispose();
}

HttpResponsePtr makeResponse(HttpRequestPtr request, int status, std::string body, std::string contentType) {
    auto response = std::make_shared<HttpResponse>();
    response->status = status;
    response->reason = httpReason(status);
    response->request = std::move(request);
    response->content.emplace(std::move(body), std::move(contentType));
    // Measured on the stored data, because the parameter was moved from.
    response->content->headers.add("Content-Length", std::to_string(response->content->data.size()));
    return response;
}

}  // namespace engine
