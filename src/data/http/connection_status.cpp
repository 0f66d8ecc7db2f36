#include "data/api/connection_status.h"

#include <algorithm>

#include "engine/base/async.h"

namespace Kestrova::Http {
namespace {

using engine::CancelSource;
using engine::CancelToken;
using engine::Error;
using engine::HttpRequestPtr;
using engine::HttpResponsePtr;
using engine::Task;

std::int32_t Now() {
    return engine::Session::current().clock().tick();
}

std::int32_t Since(std::int32_t tick) {
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(Now()) - static_cast<std::uint32_t>(tick));
}

}  // namespace

HttpConnectionStatusHandler::HttpConnectionStatusHandler(std::shared_ptr<engine::HttpHandler> inner,
                                                         std::function<bool()> hasNetwork)
    : DelegatingHandler(std::move(inner)),
      _hasNetwork(std::move(hasNetwork)),
      _connectionStatusUpdateTs(Now()) {}

void HttpConnectionStatusHandler::SetPingUris(std::vector<engine::Uri> uris) {
    ThrowIfDisposed();
    _pingUris = std::move(uris);
}

void HttpConnectionStatusHandler::Start() {
    if (_pingUris.empty()) return;
    ThrowIfDisposed();
    if (!std::exchange(_paused, false)) return;
    _pingCts = std::make_unique<CancelSource>();
    PingLoop(shared_from_this(), _pingUris, _pingCts->token()).forget();
}

void HttpConnectionStatusHandler::Stop() {
    ThrowIfDisposed();
    if (std::exchange(_paused, true)) return;
    if (const auto loop = std::exchange(_pingCts, nullptr)) loop->cancel();
}

Task<HttpResponsePtr> HttpConnectionStatusHandler::send(HttpRequestPtr request, CancelToken token) {
    return SendCore(shared_from_this(), DelegatingHandler::send(std::move(request), std::move(token)));
}

Task<HttpResponsePtr> HttpConnectionStatusHandler::SendCore(Self self, Task<HttpResponsePtr> sending) {
    const HttpResponsePtr response = co_await sending;
    self->SetStatus(HttpConnectionStatus::Available);
    co_return response;
}

void HttpConnectionStatusHandler::dispose() {
    if (std::exchange(_disposed, true)) return;
    if (const auto loop = std::exchange(_pingCts, nullptr)) loop->cancel();
    DelegatingHandler::dispose();
}

int HttpConnectionStatusHandler::GetRetryDelay(int attempt, int intervalMs) {
    if (attempt < 1) return intervalMs;
    return static_cast<int>(std::min<std::int64_t>(std::int64_t{attempt} * intervalMs, 60000));
}

Task<bool> HttpConnectionStatusHandler::PingAsync(Self self, engine::Uri uri, CancelToken token) {
    const CancelSource time = CancelSource::linked({token});
    time.cancelAfter(engine::TimeSpan::fromMilliseconds(DefaultPingTimeoutMs));
    try {
        const auto request = std::make_shared<engine::HttpRequest>("HEAD", std::move(uri));
        const HttpResponsePtr response = co_await self->inner()->send(request, time.token());
        co_return response->isSuccess();
    } catch (const Error&) {
        co_return false;
    }
}

Task<void> HttpConnectionStatusHandler::PingLoop(Self self, std::vector<engine::Uri> uris,
                                                 CancelToken token) {
    const auto wait = [token](int milliseconds) {
        return engine::delay(engine::TimeSpan::fromMilliseconds(milliseconds), token);
    };
    constexpr int interval = DefaultPingIntervalMs;
    int attempt = 0, pause = 0;
    std::size_t lastUriIndex = 0;
    if (!self->_hasNetwork()) self->SetStatus(HttpConnectionStatus::NoNetwork);
    while (!token.isCancelled()) {
        bool isAnswered = false, hasNetwork = true;
        try {
            co_await wait(pause);
            // Every answered request puts the next ping off.
            for (int left = 0; (left = interval - Since(self->_connectionStatusUpdateTs)) > 0;)
                co_await wait(left);
            hasNetwork = self->_hasNetwork();
            for (std::size_t i = 0; hasNetwork && !isAnswered && i < uris.size(); ++i) {
                const std::size_t index = (lastUriIndex + i) % uris.size();
                isAnswered = co_await PingAsync(self, uris[index], token);
                if (isAnswered) lastUriIndex = index;
            }
        } catch (...) {
            isAnswered = false;
        }
        if (token.isCancelled()) break;
        if (!isAnswered && hasNetwork) lastUriIndex = 0;
        self->SetStatus(isAnswered ? HttpConnectionStatus::Available : HttpConnectionStatus::NotAvailable);
        attempt = isAnswered ? 0 : attempt + 1;
        pause = GetRetryDelay(attempt, interval);
    }
}

void HttpConnectionStatusHandler::SetStatus(HttpConnectionStatus status) {
    if (_disposed || _paused) return;
    if (status == HttpConnectionStatus::NotAvailable && !_hasNetwork())
        status = HttpConnectionStatus::NoNetwork;
    _connectionStatusUpdateTs = Now();
    if (std::exchange(_connectionStatus, status) != status) ConnectionStatusChanged.raise();
}

void HttpConnectionStatusHandler::ThrowIfDisposed() const {
    if (_disposed) throw Error::disposed("HttpConnectionStatusHandler");
}

}  // namespace Kestrova::Http
