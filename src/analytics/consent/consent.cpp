/*
 * Registers one object both as the consent service and as a step of the start. The step asks the
 * platform, lets it show its form, and then settles the task that users of the service wait for.
 */
#include "analytics/api/consent.h"

#include "host/api/hosting.h"
#include "platform/services.h"

namespace Kestrova::Consent {
namespace {

// Asks the platform, and shows its form when one is required.
class ConsentRequest final : public engine::Object, public IConsentInfo {
public:
    explicit ConsentRequest(bool tagForUnderAgeOfConsent) : _underAge(tagForUnderAgeOfConsent) {}

    engine::Task<bool> ConsentTask() const override { return _outcome.task(); }

    engine::Task<void> RequestAsync() {
        using Status = platform::IConsentPlatform::Status;
        platform::IConsentPlatform& consent = *platform::Services::current().consent;
        try {
            co_await consent.requestInfo(_underAge);
            co_await consent.showFormIfRequired();
        } catch (...) {
            // Settled before the error goes on, so that those waiting on ConsentTask get a no and
            // don't wait for ever.
            _outcome.trySetResult(false);
            throw;
        }
        // Read only after the form, which can change it. Any status but these two counts as a no.
        const Status status = consent.cachedInfo().status;
        _outcome.trySetResult(status == Status::NotRequired || status == Status::Obtained);
    }

private:
    bool _underAge;
    engine::CompletionSource<bool> _outcome;
};

}  // namespace

void AddConsent(IServiceCollection& services, bool tagForUnderAgeOfConsent, TrackingAuthorizationModes) {
    const auto request = std::make_shared<ConsentRequest>(tagForUnderAgeOfConsent);
    services.AddSingleton<IConsentInfo>(request);
    Hosting::AddStartupInitializer(
        services, [request](IServiceProvider&, engine::CancelToken) { return request->RequestAsync(); },
        "RequestConsent");
}

}  // namespace Kestrova::Consent
