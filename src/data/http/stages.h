#pragma once

#include <memory>
#include <string>

#include "core/api/async_action_queue.h"
#include "core/api/logging.h"
#include "data/api/http_factory.h"

// The stages that the client factory puts before the shared handler.

namespace Kestrova::Http {

// An address as logs may show it: without the values of its tokens.
std::string LoggableUri(const engine::Uri& uri);

// The outermost stage of each client. Disposing it leaves everything below alone.
class HttpMessageHandlerProxy final : public engine::DelegatingHandler {
public:
    HttpMessageHandlerProxy(std::shared_ptr<engine::HttpHandler> inner,
                            std::optional<std::string> protocolVersion)
        : DelegatingHandler(std::move(inner)), _protocolVersion(std::move(protocolVersion)) {}
    engine::Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request,
                                               engine::CancelToken token) override {
        if (_protocolVersion) request->version = *_protocolVersion;
        return DelegatingHandler::send(std::move(request), std::move(token));
    }
    void dispose() override {}

private:
    std::optional<std::string> _protocolVersion;
};

// Sends each request through the application's queue for its priority.
class HttpRequestQueueHandler final : public engine::DelegatingHandler {
public:
    using DelegatingHandler::DelegatingHandler;
    engine::Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request,
                                               engine::CancelToken token) override;
};

// The priority of the requests that an action sends.
HttpRequestPriority ToHttpRequestPriority(Actions::AsyncActionPriority priority);

// Writes a line for each request and its end, with headers and readable bodies as the flags say.
class HttpLoggerHandler final : public engine::DelegatingHandler {
public:
    HttpLoggerHandler(std::shared_ptr<Logging::ILogger> logger, std::shared_ptr<engine::HttpHandler> inner,
                      HttpTraceFlags traceFlags)
        : DelegatingHandler(std::move(inner)), _logger(std::move(logger)), _traceFlags(traceFlags) {}
    engine::Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request,
                                               engine::CancelToken token) override;

private:
    std::shared_ptr<Logging::ILogger> _logger;
    HttpTraceFlags _traceFlags;
    int _requestCounter = 0;
};

// Cancels an exchange that takes longer than its time.
class HttpTimeoutHandler final : public engine::DelegatingHandler {
public:
    HttpTimeoutHandler(std::shared_ptr<engine::HttpHandler> inner, engine::TimeSpan timeout)
        : DelegatingHandler(std::move(inner)), _timeout(timeout) {}
    engine::Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request,
                                               engine::CancelToken token) override;

private:
    engine::TimeSpan _timeout;
};

}  // namespace Kestrova::Http
