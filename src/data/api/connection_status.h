#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/http/http.h"

namespace Kestrova::Http {

ENGINE_ENUM(HttpConnectionStatus, std::int32_t,
            Unknown = 0,       // nothing learned yet
            Available = 1,     // a server answered
            NotAvailable = 2,  // there is a network, but the servers don't answer
            NoNetwork = 3)

class IHttpConnectionStatusProvider {
public:
    virtual ~IHttpConnectionStatusProvider() = default;
    virtual HttpConnectionStatus ConnectionStatus() const = 0;
    bool IsConnectionAvailable() const { return ConnectionStatus() == HttpConnectionStatus::Available; }
};

// Learns whether the servers can be reached: from every request that is answered, and from pings while
// nothing else is sent. Between `Stop` and `Start` the last status stands still.
class HttpConnectionStatusHandler final : public engine::DelegatingHandler,
                                          public IHttpConnectionStatusProvider,
                                          public std::enable_shared_from_this<HttpConnectionStatusHandler> {
public:
    static constexpr int DefaultPingTimeoutMs = 5000, DefaultPingIntervalMs = 10000;

    // `hasNetwork` asks the device whether there is any network at all.
    HttpConnectionStatusHandler(std::shared_ptr<engine::HttpHandler> inner, std::function<bool()> hasNetwork);

    HttpConnectionStatus ConnectionStatus() const override { return _connectionStatus; }
    // Used from the next `Start` on, which does nothing without any.
    void SetPingUris(std::vector<engine::Uri> uris);
    void Start();
    void Stop();
    engine::Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request,
                                               engine::CancelToken token) override;
    void dispose() override;

    engine::Event<> ConnectionStatusChanged;

    // The wait after a number of failed rounds of pings.
    static int GetRetryDelay(int attempt, int intervalMs);

private:
    using Self = std::shared_ptr<HttpConnectionStatusHandler>;
    static engine::Task<engine::HttpResponsePtr> SendCore(Self self,
                                                          engine::Task<engine::HttpResponsePtr> sending);
    static engine::Task<void> PingLoop(Self self, std::vector<engine::Uri> uris, engine::CancelToken token);
    static engine::Task<bool> PingAsync(Self self, engine::Uri uri, engine::CancelToken token);
    void SetStatus(HttpConnectionStatus status);
    void ThrowIfDisposed() const;

    std::function<bool()> _hasNetwork;
    std::vector<engine::Uri> _pingUris;
    std::unique_ptr<engine::CancelSource> _pingCts;
    bool _paused = true, _disposed = false;
    std::int32_t _connectionStatusUpdateTs;
    HttpConnectionStatus _connectionStatus = HttpConnectionStatus::Unknown;
};

}  // namespace Kestrova::Http
