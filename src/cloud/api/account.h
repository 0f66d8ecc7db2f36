#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/base/event.h"
#include "engine/base/task.h"
#include "host/api/event_args.h"
#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Configuration {
class IConfiguration;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// Links that open the game.
class IDeeplinkApi {
public:
    virtual ~IDeeplinkApi() = default;
    engine::Event<const DeeplinkReceivedEventArgs&> DeeplinkReceived;
    virtual const DeeplinkReceivedEventArgs* GetLastDeeplink() const = 0;
    virtual void Reset() = 0;
};

// "{uid}" in a text becomes the player's id. Also ends when the player shares nothing.
class IShareApi {
public:
    virtual ~IShareApi() = default;
    virtual engine::Task<void> ShareEmailAsync(std::string address, std::string subject, std::string text,
                                               engine::CancelToken token) = 0;
    // `picture` is the path of a PNG file, or empty.
    virtual engine::Task<void> ShareAsync(std::string subject, std::string text, std::string picture,
                                          engine::CancelToken token) = 0;
};

class IUserAccountApi {
public:
    virtual ~IUserAccountApi() = default;
    // Asks to delete all that is kept of the player outside of this device, which is done when he has confirmed it. The
    // server's answer, "ok" when it has heard; none when it couldn't be reached or refused.
    virtual engine::Task<std::optional<std::string>> DeleteAsync(bool isConfirmed,
                                                                 engine::CancelToken token) = 0;
    // After that: forgets the player here, too, and begins the game anew.
    virtual void BeginAnew() = 0;
};

// What the screens with sign-in buttons have in common.
class UiLoginCommon {
public:
    struct ButtonStates {
        bool Facebook = false, Apple = false, Google = false;
    };
    // Which buttons to show now. Ask again after each sign-in.
    ButtonStates GetLoginButtonStates() const;
    // Of the player, as soon as he has been paid for signing in.
    static constexpr const char* RewardedVariable = "rewarded_login";
    // In coins; 0 once it was paid.
    static int RewardForFirstLogin();
    // Tells the player when it fails. `onFinally` is called once, however it ends.
    void OnAppleLogin(std::function<void()> onFinally) const;
    void OnGoogleLogin(std::function<void()> onFinally) const;
};

void AddCloud(IServiceCollection& services, const Configuration::IConfiguration& configuration);
void AddCloudRecords(Data::RecordCatalog& catalog);
void registerCloudTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
