#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/api/disposable.h"
#include "data/api/http_client.h"
#include "engine/base/object.h"

namespace Kestrova::Logging {
class ILoggerFactory;
}

namespace Kestrova::Http {

enum class HttpTraceFlags : std::int32_t {
    NoTracing = 0,
    TraceRequestHeaders = 16,
    TraceRequestContent = 32,
    TraceRequest = 48,
    TraceResponseHeaders = 256,
    TraceResponseContent = 512,
    TraceResponse = 768,
};
constexpr HttpTraceFlags operator|(HttpTraceFlags a, HttpTraceFlags b) {
    return static_cast<HttpTraceFlags>(static_cast<int>(a) | static_cast<int>(b));
}

struct HttpClientOptions {
    HttpTraceFlags TraceFlags = HttpTraceFlags::NoTracing;  // with any, each exchange is logged
    std::optional<engine::Uri> BaseAddress;
    std::optional<std::string> ProtocolVersion;      // overwrites that of each request
    std::optional<engine::TimeSpan> SendTimeout;     // of a whole call, waiting in the queue included
    std::optional<engine::TimeSpan> RequestTimeout;  // of the exchange alone
    bool UseRequestQueue = false;                    // requests wait in the application's queues, by priority
};

class HttpClientProxy final : public engine::HttpClient {
public:
    HttpClientProxy(std::string name, std::shared_ptr<engine::HttpHandler> handler)
        : HttpClient(std::move(handler)), Name(std::move(name)) {}
    const std::string Name;
};

// Builds each client's own stages on one shared handler, which is the transport with what all clients need
// around it. Disposing a client never touches the others.
class HttpClientFactory final : public engine::Object, public IHttpClientFactory, public IDisposable {
public:
    HttpClientFactory(Logging::ILoggerFactory& loggerFactory,
                      std::shared_ptr<engine::HttpHandler> messageHandler, bool disposeHandler,
                      HttpClientOptions options);

    std::shared_ptr<engine::HttpClient> CreateClient(const std::string& name) override;
    // The shared handler for use under further stages; disposing it does nothing.
    std::shared_ptr<engine::HttpHandler> MessageHandler();
    // A factory with the same options over another handler, which it doesn't own.
    std::shared_ptr<HttpClientFactory> WithMessageHandler(
        std::shared_ptr<engine::HttpHandler> messageHandler) const;
    void Dispose() override;

private:
    std::shared_ptr<engine::HttpHandler> CreateHandler(const std::string& name) const;
    void ThrowIfDisposed() const;

    Logging::ILoggerFactory& _loggerFactory;
    std::shared_ptr<engine::HttpHandler> _messageHandler, _nonDisposableMessageHandler;
    bool _disposeHandler, _disposed = false;
    HttpClientOptions _options;
};

// What the application's hooks may choose about its HTTP.
class IHttpClientFactoryBuilder {
public:
    virtual ~IHttpClientFactoryBuilder() = default;
    virtual void UseMessageHandler(std::shared_ptr<engine::HttpHandler> messageHandler) = 0;
    virtual void UseRequestQueue(bool use) = 0;
};

class HttpClientFactoryBuilder final : public IHttpClientFactoryBuilder {
public:
    explicit HttpClientFactoryBuilder(Logging::ILoggerFactory& loggerFactory)
        : _loggerFactory(loggerFactory) {}
    void UseMessageHandler(std::shared_ptr<engine::HttpHandler> messageHandler) override;
    void UseRequestQueue(bool use) override { Options.UseRequestQueue = use; }
    // Over the network when no handler was chosen.
    std::shared_ptr<HttpClientFactory> Build();

    HttpClientOptions Options;

private:
    Logging::ILoggerFactory& _loggerFactory;
    std::shared_ptr<engine::HttpHandler> _messageHandler;
};

// Adds the user's token to each request, as a parameter of the address or as a header. A failure to get one
// is an error of the kind HttpRequest, and nothing is sent.
class HttpAuthorizationHandler final : public engine::DelegatingHandler {
public:
    HttpAuthorizationHandler(std::shared_ptr<engine::HttpHandler> inner, IAuthTokenProvider& tokenProvider)
        : DelegatingHandler(std::move(inner)), _tokenProvider(tokenProvider) {}
    void SetQueryParameterName(std::string name);
    void SetSendWithQuery(bool on) { _sendWithQuery = on; }
    engine::Task<engine::HttpResponsePtr> send(engine::HttpRequestPtr request,
                                               engine::CancelToken token) override;

private:
    IAuthTokenProvider& _tokenProvider;
    std::string _parameterName = "access_token";
    bool _sendWithQuery = false;
};

// The transport of the factory under the key "EWR": answers that aren't a success come without their body.
std::shared_ptr<engine::HttpHandler> MakeEngineWebRequestHandler(
    std::shared_ptr<engine::HttpHandler> transport);

}  // namespace Kestrova::Http
