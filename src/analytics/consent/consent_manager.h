#pragma once

#include <memory>
#include <string>

#include "analytics/api/consent.h"
#include "core/api/disposable.h"
#include "core/api/logging.h"
#include "engine/base/cancel.h"
#include "engine/base/error.h"
#include "engine/base/object.h"

namespace Kestrova::Diagnostics {
class Activity;
}
namespace platform {
class IConsentPlatform;
}

namespace Kestrova::Consent {

// Finds out what the player allows: asks the consent platform for its latest information, lets it show its
// form when one is required, and keeps the result. Without a network, what the platform remembers counts. All
// of this happens once in a run. Failures of a step are errors named "ConsentException".
class ConsentManager final : public engine::Object, public IConsentInfo, public IDisposable {
public:
    ConsentManager(Logging::ILoggerFactory& loggerFactory, platform::IConsentPlatform& platform,
                   bool tagForUnderAgeOfConsent);

    // The whole way. Afterwards `ConsentTask` has ended.
    engine::Task<Consent::TcStatus> RequestConsentAsync(TrackingAuthorizationModes attMode,
                                                        engine::CancelToken token);

    // Its steps. The first can be taken once only, and comes before the second.
    engine::Task<Consent::TcStatus> RequestConsentInfoUpdateAsync(engine::CancelToken token);
    engine::Task<Consent::TcStatus> ShowConsentFormIfRequiredAsync(engine::CancelToken token);
    // This platform has no such authorization, so nobody is asked.
    TrackingAuthorizationStatus RequestTrackingAuthorizationIfRequired();

    const Consent::TcStatus& TcStatus() const override { return _tcStatus; }
    engine::Task<bool> ConsentTask() const override { return _outcome.task(); }
    void Dispose() override;

private:
    enum class State { NotStarted, Updating, Initialized, Failed, Disposed };
    using ActivityPtr = std::shared_ptr<Diagnostics::Activity>;

    Consent::TcStatus ReadStatus() const;
    Consent::TcStatus Accept(Consent::TcStatus status, const ActivityPtr& activity);
    void LogStatus();
    // Reports what the platform said, and gives the error that its code stands for.
    engine::Error ReportError(const engine::Error& failure);
    void LogFailure(Logging::EventId event, const char* messageTemplate, const engine::Error& error);
    // Ends the wait for consent with the error of the step.
    engine::Error Fail(const char* step, const engine::Error& error);
    void ThrowIfDisposed() const;

    std::unique_ptr<Logging::ILogger> _logger;
    platform::IConsentPlatform& _platform;
    const bool _tagForUnderAgeOfConsent;
    engine::CompletionSource<bool> _outcome;
    Consent::TcStatus _tcStatus;
    State _state = State::NotStarted;
    bool _busy = false;
};

}  // namespace Kestrova::Consent
