#include "core/api/logging.h"
#include "data/api/http_factory.h"
#include "data/http/stages.h"
#include "engine/http/transports.h"

namespace Kestrova::Http {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::ErrorKind;
using engine::HttpHandler;
using engine::HttpRequestPtr;
using engine::HttpResponsePtr;
using engine::Task;

// Lets a shared handler stand under another one that doesn't own it.
class NopDisposeHandler final : public engine::DelegatingHandler {
public:
    using DelegatingHandler::DelegatingHandler;
    void dispose() override {}
};

Task<HttpResponsePtr> SendAuthorized(std::shared_ptr<HttpHandler> inner, IAuthTokenProvider& provider,
                                     HttpRequestPtr request, std::string queryName, CancelToken token) {
    std::string userToken;
    try {
        userToken = co_await provider.GetTokenAsync(false, token);
    } catch (const Error& error) {
        if (error.isCancelled()) throw;
        throw Error(ErrorKind::HttpRequest, "Failed to get the token.").withInner(error);
    }
    // The caller's request stays as it is, so that the token is seen nowhere but on its way.
    const auto authorized = std::make_shared<engine::HttpRequest>(*request);
    if (queryName.empty()) {
        authorized->headers.set("Authorization", "Bearer " + userToken);
    } else {
        if (!request->uri) throw Error::invalidOperation("The request URI is not set.");
        engine::Uri& uri = *authorized->uri;
        uri.query += (uri.query.empty() ? "" : "&") + queryName + "=" + userToken;
        uri.hasQuery = true;
    }
    const HttpResponsePtr response = co_await inner->send(authorized, token);
    response->request = request;
    co_return response;
}

class EngineWebRequestHttpMessageHandler final : public engine::DelegatingHandler {
public:
    using DelegatingHandler::DelegatingHandler;
    Task<HttpResponsePtr> send(HttpRequestPtr request, CancelToken token) override {
        return WithoutErrorBody(DelegatingHandler::send(std::move(request), std::move(token)));
    }

private:
    static Task<HttpResponsePtr> WithoutErrorBody(Task<HttpResponsePtr> sending) {
        const HttpResponsePtr response = co_await sending;
        if (!response->isSuccess() && response->content) response->content->data.clear();
        co_return response;
    }
};

}  // namespace

HttpClientFactory::HttpClientFactory(Logging::ILoggerFactory& loggerFactory,
                                     std::shared_ptr<HttpHandler> messageHandler, bool disposeHandler,
                                     HttpClientOptions options)
    : _loggerFactory(loggerFactory),
      _messageHandler(std::move(messageHandler)),
      _disposeHandler(disposeHandler),
      _options(std::move(options)) {
    if (!_messageHandler) throw Error::argumentNull("messageHandler");
}

std::shared_ptr<engine::HttpClient> HttpClientFactory::CreateClient(const std::string& name) {
    ThrowIfDisposed();
    auto client = std::make_shared<HttpClientProxy>(name, CreateHandler(name));
    if (_options.SendTimeout) client->timeout = *_options.SendTimeout;
    if (_options.BaseAddress) client->baseAddress = _options.BaseAddress;
    return client;
}

std::shared_ptr<HttpHandler> HttpClientFactory::CreateHandler(const std::string& name) const {
    std::shared_ptr<HttpHandler> handler = _messageHandler;
    if (_options.RequestTimeout && *_options.RequestTimeout > engine::TimeSpan::zero()) {
        handler = std::make_shared<HttpTimeoutHandler>(std::move(handler), *_options.RequestTimeout);
    }
    if (_options.TraceFlags != HttpTraceFlags::NoTracing) {
        handler = std::make_shared<HttpLoggerHandler>(_loggerFactory.CreateLogger(name), std::move(handler),
                                                      _options.TraceFlags);
    }
    if (_options.UseRequestQueue) handler = std::make_shared<HttpRequestQueueHandler>(std::move(handler));
    return std::make_shared<HttpMessageHandlerProxy>(std::move(handler), _options.ProtocolVersion);
}

std::shared_ptr<HttpHandler> HttpClientFactory::MessageHandler() {
    if (!_nonDisposableMessageHandler) {
        _nonDisposableMessageHandler = std::make_shared<NopDisposeHandler>(_messageHandler);
    }
    return _nonDisposableMessageHandler;
}

std::shared_ptr<HttpClientFactory> HttpClientFactory::WithMessageHandler(
    std::shared_ptr<HttpHandler> messageHandler) const {
    if (!messageHandler) throw Error::argumentNull("messageHandler");
    ThrowIfDisposed();
    return std::make_shared<HttpClientFactory>(_loggerFactory, std::move(messageHandler), false, _options);
}

void HttpClientFactory::Dispose() {
    if (_disposeHandler && !_disposed) _messageHandler->dispose();
    _disposed = true;
}

void HttpClientFactory::ThrowIfDisposed() const {
    if (_disposed) throw Error::disposed("HttpClientFactory");
}

void HttpClientFactoryBuilder::UseMessageHandler(std::shared_ptr<HttpHandler> messageHandler) {
    if (!messageHandler) throw Error::argumentNull("messageHandler");
    _messageHandler = std::move(messageHandler);
}

std::shared_ptr<HttpClientFactory> HttpClientFactoryBuilder::Build() {
    if (!_messageHandler) _messageHandler = engine::makeNetworkTransport();
    return std::make_shared<HttpClientFactory>(_loggerFactory, _messageHandler, true, Options);
}

void HttpAuthorizationHandler::SetQueryParameterName(std::string name) {
    if (name.empty()) throw Error::argument("QueryParameterName");
    _parameterName = std::move(name);
}

Task<HttpResponsePtr> HttpAuthorizationHandler::send(HttpRequestPtr request, CancelToken token) {
    return SendAuthorized(inner(), _tokenProvider, std::move(request),
                          _sendWithQuery ? _parameterName : std::string(), token);
}

std::shared_ptr<HttpHandler> MakeEngineWebRequestHandler(std::shared_ptr<HttpHandler> transport) {
    return std::make_shared<EngineWebRequestHttpMessageHandler>(std::move(transport));
}

}  // namespace Kestrova::Http
