#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/api/analytics_event.h"
#include "core/api/disposable.h"
#include "data/api/configuration.h"
#include "engine/base/event.h"
#include "engine/base/object.h"

namespace Kestrova {
class Player2;
namespace Messaging {
class IMessenger;
}
namespace Analytics::CLogger {
class CLoggerAnalytics;
}
}  // namespace Kestrova

namespace Kestrova::Tillwick {

class IAnalyticsInfo;

// The game's one road for analytics: whatever is reported comes here and goes on to the game's own back end,
// to the cloud and to the attribution service. Beside that it keeps the player's properties up to date, and
// sends some milestones that nobody else sees, such as levels and farm tasks ended together.
class KSEventManager final : public engine::Object, public Analytics::IAnalyticsProvider, public Disposable {
public:
    struct Providers {
        std::unique_ptr<Analytics::CLogger::CLoggerAnalytics> BackEnd;
        Analytics::IAnalyticsProvider* Cloud = nullptr;  // may be missing
        Analytics::IAnalyticsProvider& Attribution;
    };
    KSEventManager(Player2& player, const IAnalyticsInfo& analyticsInfo, const IConfiguration& configuration,
                   Messaging::IMessenger& messenger, Providers providers);
    ~KSEventManager() override;

    // Whatever goes wrong is logged. Nothing happens after disposal.
    void LogEvent(const Analytics::AnalyticsEvent& event) override;
    void SetUserProperty(const std::string& name, const Analytics::UserPropertyValue& value) override;
    // Sends the properties that have changed. Changes of the player's record do so by themselves.
    void UpdatePlayerData();

    struct SignIn {
        std::string UserId;  // empty when it has failed
        std::string ProviderName;
        std::optional<std::string> Error;
    };
    // To be called when the player has signed in to the cloud, or couldn't.
    void OnSignInCompleted(const SignIn& result);

    static std::vector<std::string> FarmEventNames();
    static std::vector<std::string> LevelAndTaskEndedEventNames();

protected:
    void OnDispose() override;

private:
    using Value = Analytics::AnalyticsEventParameter::Value;

    void Listen(Messaging::IMessenger& messenger);
    void SetUserId(const std::string& userId);
    // True when the value differs from the last one.
    bool HasChanged(const std::string& name, const Value& value);
    void Report(const std::string& name, const Value& value);
    void SendLevelAndTaskEnded(int levels, int tasks);

    Player2& _player;
    const IAnalyticsInfo& _analyticsInfo;
    const IConfiguration& _configuration;
    Providers _providers;
    std::map<std::string, Value> _reported;
    int _levelCompletedInSessionCount = 0;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick
