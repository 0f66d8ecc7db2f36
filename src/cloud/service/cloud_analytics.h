#pragma once

#include <deque>
#include <set>
#include <string>

#include "analytics/api/analytics_info.h"
#include "cloud/api/cloud.h"
#include "core/api/analytics_event.h"
#include "data/api/configuration.h"
#include "engine/base/json.h"
#include "engine/base/object.h"
#include "features/api/app_info.h"
#include "host/api/service_provider.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

// The cloud's share of the analytics. Each event carries the player's state as well, packed and cut into pieces, since the
// cloud takes only short texts. Events wait until the cloud can be used.
class CloudAnalytics final : public engine::Object, public Analytics::IAnalyticsProvider {
public:
    explicit CloudAnalytics(IServiceProvider& services);

    void LogEvent(const Analytics::AnalyticsEvent& event) override;
    void SetUserProperty(const std::string& name, const Analytics::UserPropertyValue& value) override;

    // The cloud can be used now, or never.
    void Start(bool isUsable);
    void NoteSignIn(const SignInCompletedEventArgs& result);

    // What goes out for an event: names with texts, whole numbers and fractions.
    std::vector<std::pair<std::string, engine::Json>> ParametersOf(
        const Analytics::AnalyticsEvent& event) const;

private:
    engine::Json ContextOf(const std::string& eventName, const std::string& eventId) const;
    void TellOfConsent() const;

    IServiceProvider& _services;
    Player2& _player;
    const IAppInfo& _appInfo;
    const IAnalyticsInfo& _info;
    std::set<std::string, std::less<>> _unsent;
    std::deque<Analytics::AnalyticsEvent> _waiting;
    std::string _fireId;
    enum class State { Waiting, Usable, Failed } _state = State::Waiting;
};

}  // namespace Kestrova::Tillwick
