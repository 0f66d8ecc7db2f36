#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/http/http.h"

namespace engine {

struct NetworkLimits {
    TimeSpan connect = TimeSpan::fromSeconds(15);
    int redirects = 10;                        // never from https to http
    std::uint64_t bodyBytes = 64 << 20;        // of answers that are kept in memory
    std::uint64_t downloadBytes = 1ull << 30;  // of answers that go to a sink
    int connectionsPerHost = 6;
};

// Goes out to the network, http and https only. One worker thread runs all transfers.
std::shared_ptr<HttpHandler> makeNetworkTransport(const NetworkLimits& limits = {});

// Answers without a network: files by address from the shipped folder "web/" ("web/example.org/list.json"),
// and the services that run inside the program. All else goes to the next transport; without one, and for hosts
// below ".invalid", which no network knows, the answer is "not found", at once. Answers never come inside the
// sending call.
class LocalTransport : public HttpHandler {
public:
    // Called on the main thread with requests whose address begins so. It may take its time.
    using Service = std::function<Task<HttpResponsePtr>(HttpRequestPtr request, CancelToken token)>;

    explicit LocalTransport(std::shared_ptr<HttpHandler> next = nullptr) : next_(std::move(next)) {}
    // `address` is absolute, such as "https://services.example.org/teams/". The longest match answers.
    void addService(std::string address, Service service);
    // While offline every send fails like one without a network.
    void setOnline(bool online) { isOnline_ = online; }
    bool isOnline() const { return isOnline_; }

    Task<HttpResponsePtr> send(HttpRequestPtr request, CancelToken token) override;
    void dispose() override;

private:
    struct Entry {
        std::string address;
        Service service;
    };
    std::shared_ptr<HttpHandler> next_;
    std::vector<Entry> services_;
    bool isOnline_ = true, isDisposed_ = false;
};

// An answer of a service inside the program.
HttpResponsePtr makeResponse(HttpRequestPtr request, int status, std::string body = {},
                             std::string contentType = "application/json");

}  // namespace engine
