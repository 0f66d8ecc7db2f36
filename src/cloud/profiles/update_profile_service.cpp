#include "cloud/profiles/update_profile_service.h"

#include "core/api/messenger.h"
#include "data/api/http_factory.h"
#include "engine/base/guid.h"
#include "engine/base/json.h"
#include "engine/base/session.h"
#include "host/api/messages.h"
#include "host/api/network.h"
#include "platform/services.h"

namespace Kestrova::Tillwick {

UpdateProfileService::UpdateProfileService(Logging::ILoggerFactory& loggers, Http::IHttpClientFactory& http,
                                           PlayerLoop::IUpdateProvider& updates,
                                           const std::string& serviceUrl)
    : _logger(loggers.CreateLogger("UserProfile")), _http(http.CreateClient("UserProfile")) {
    _http->baseAddress = engine::Uri::parse(serviceUrl.ends_with('/') ? serviceUrl : serviceUrl + "/");
    _http->timeout = engine::TimeSpan::fromSeconds(5);
    auto& messenger = Messaging::Messenger::Default();
    _subscriptions.push_back(
        messenger.Register<UsernameChangedMessage>([this](const UsernameChangedMessage& message) {
            if (!message.Username.empty()) _username = message.Username;
        }));
    _subscriptions.push_back(messenger.Register<AvatarChangedMessage>(
        [this](const AvatarChangedMessage& message) { _avatarIndex = message.AvatarIndex; }));
    _subscriptions.push_back(updates.Subscribe([this] { Update(); }));
}

void UpdateProfileService::Update() {
    constexpr double secondsBetween = 10;
    if (_busy || (!_username && !_avatarIndex)) return;
    if (!HasInternet()) return;
    if (engine::Session::current().clock().realtime() - _lastUpdateTime < secondsBetween) return;
    Upload().forget();
}

engine::Task<void> UpdateProfileService::Upload() {
    _busy = true;
    _lastUpdateTime = engine::Session::current().clock().realtime();
    const auto username = _username;
    const auto avatarIndex = _avatarIndex;
    const platform::DeviceFacts& device = platform::Services::current().device;
    engine::Json profile = engine::Json::object();
    if (avatarIndex) profile.set("avatar", *avatarIndex);
    if (username) profile.set("name", *username);
    try {
        const auto request = std::make_shared<engine::HttpRequest>(
            "POST", "tournaments/update-profile?v=" + engine::encodeFormValue(device.version) +
                        "&p=" + engine::encodeFormValue(device.platformName));
        request->headers.set("xquid", engine::Guid::random().text());
        request->content = engine::HttpContent(profile.write(), "application/json");
        const auto response = co_await _http->send(request, {});
        if (response->status >= 200 && response->status < 300) {
            // What has changed meanwhile goes out next.
            if (_username == username) _username.reset();
            if (_avatarIndex == avatarIndex) _avatarIndex.reset();
        } else {
            Logging::Log(*_logger, Logging::LogLevel::Error, {},
                         "Unable to send an update name and avatar request. Status code: {StatusCode}",
                         response->status);
        }
    } catch (...) {
        Logging::Log(*_logger, Logging::LogLevel::Error, {},
                     "Unable to send an update name and avatar request: {Error}",
                     engine::Error::current().message());
    }
    _busy = false;
}

}  // namespace Kestrova::Tillwick
