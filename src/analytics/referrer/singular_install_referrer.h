#pragma once

#include <functional>
#include <optional>
#include <string>

#include "analytics/api/install_referrer.h"
#include "analytics/signal.h"
#include "core/api/disposable.h"
#include "core/api/key_value.h"
#include "engine/base/object.h"
#include "platform/attribution.h"

namespace Kestrova::InstallReferrer::Singular {

// Learns from the attribution service where the install came from. The answer may take long and comes to a
// new install only, so it is kept twice: on the device, and for each of the player's devices in his record,
// which he takes along.
class SingularInstallReferrerInfoProvider final : public engine::Object, public Disposable {
public:
    using Listener = std::function<void(const InstallReferrerInfo&)>;

    // `attributionReceived` is called each time that the service tells the origin.
    SingularInstallReferrerInfoProvider(platform::IAttribution& attribution,
                                        KeyValue::IKeyValueStorage& playerVariables,
                                        KeyValue::IKeyValueStorage& settings, std::string deviceId,
                                        Listener attributionReceived);
    ~SingularInstallReferrerInfoProvider() override { Dispose(); }

    // Once. Ends when the origin is known and stands in the settings.
    engine::Task<void> InitializeAsync();

protected:
    void OnDispose() override;

private:
    engine::Task<InstallReferrerInfo> FetchAsync();
    std::optional<InstallReferrerInfo> LoadFromPlayer() const;
    void OnAttribution(const platform::IAttribution::Attributes& values);
    void Keep(const InstallReferrerInfo& info);

    platform::IAttribution& _attribution;
    KeyValue::IKeyValueStorage& _playerVariables;
    KeyValue::IKeyValueStorage& _settings;
    const std::string _deviceId;
    const Listener _attributionReceived;
    std::optional<InstallReferrerInfo> _received;
    Analytics::Signal _attributionCame;
    engine::CancelSource _stop;
    bool _initializeCalled = false;
};

}  // namespace Kestrova::InstallReferrer::Singular
