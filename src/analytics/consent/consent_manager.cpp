/*
 * Takes the consent platform through an update and, where needed, a form. `_state` goes from
 * NotStarted over Updating to Initialized or Failed, and Disposed ends it from anywhere. After
 * each step the status is read from the platform and given to Accept, which keeps it and completes
 * `_outcome` once it is settled. The first result set on `_outcome` stays, so the order of these
 * calls decides what waiters see. Failed steps go through Fail, whose errors the startup step at
 * the end catches so that the start goes on.
 */
#include "analytics/consent/consent_manager.h"

#include <utility>

#include "core/api/activity.h"
#include "engine/base/async.h"
#include "engine/base/scope.h"
#include "host/api/hosting.h"
#include "host/api/service_alias.h"
#include "platform/services.h"

namespace Kestrova::Consent {

using Diagnostics::ActivityStatus;
using engine::CancelToken;
using engine::Error;
using engine::ErrorKind;
using engine::Task;
using Logging::Log;
using Logging::LogLevel;

namespace {

// The platform's codes.
ENGINE_ENUM(UmpConsentFormErrors, std::int32_t, Unknown = 0, InternalError = 1, InternetError = 2,
            InvalidOperation = 3, TimeOut = 4)

constexpr const char* exceptionName = "ConsentException";

std::shared_ptr<Diagnostics::Activity> StartActivity(const char* name) {
    return Diagnostics::ActivitySource("Kestrova.Consent").StartActivity(name);
}

void SetStatus(const std::shared_ptr<Diagnostics::Activity>& activity, const Error& error) {
    // There may be no activity, so it is checked here and in Accept.
    if (activity) activity->SetStatus(ActivityStatus::Error, error.message());
}

// Holds a flag for its life.
struct FlagLock {
    explicit FlagLock(bool& flag) : flag(flag) { flag = true; }
    FlagLock(const FlagLock&) = delete;
    // Clears the flag on an exception as well. A copy would clear it too early, hence the deleted
    // constructor.
    ~FlagLock() { flag = false; }
    bool& flag;
};

}  // namespace

ConsentManager::ConsentManager(Logging::ILoggerFactory& loggerFactory, platform::IConsentPlatform& platform,
                               bool tagForUnderAgeOfConsent)
    : _logger(loggerFactory.CreateLogger("ConsentManager")),
      _platform(platform),
      _tagForUnderAgeOfConsent(tagForUnderAgeOfConsent) {}

Task<TcStatus> ConsentManager::RequestConsentAsync(TrackingAuthorizationModes attMode, CancelToken token) {
    // Whatever happens, nobody waits any longer; what has been settled stays.
    engine::Scope scope;
    // The closure has its own `_outcome` and doesn't go through `this`. Its false counts when the
    // steps end normally but the status is still not settled, or when the form is cancelled.
    scope.onEnd([outcome = _outcome] { outcome.trySetResult(false); });
    Consent::TcStatus status = co_await RequestConsentInfoUpdateAsync(token);
    // The form step is left out here because, with consent not settled, it fails when no form is
    // available.
    if (status.ConsentFormStatus == ConsentFormStatus::Unavailable) {
        Log(*_logger, LogLevel::Information, {1391683707, "ConsentFormNotAvailable"}, {},
            "TCF consent form is not available, probably personalized ads are disabled.");
    } else {
        status = co_await ShowConsentFormIfRequiredAsync(token);
    }
    // Must follow the form: RequestIfTrackingConsented goes by the newest status, which the form
    // may have changed.
    if (attMode == TrackingAuthorizationModes::Request ||
        (attMode == TrackingAuthorizationModes::RequestIfTrackingConsented &&
         status.CanRequestPersonalizedAds())) {
        RequestTrackingAuthorizationIfRequired();
    }
    co_return status;
}

Task<TcStatus> ConsentManager::RequestConsentInfoUpdateAsync(CancelToken token) {
    ThrowIfDisposed();
    // A failed or cancelled update can't be repeated either, since the state never returns to
    // NotStarted.
    if (_state != State::NotStarted) {
        throw Error::invalidOperation("RequestConsentInfoUpdate can only be called once per session.");
    }
    // Set before the first wait, so a second call made meanwhile is refused.
    _state = State::Updating;
    const ActivityPtr activity = StartActivity("RequestConsentInfoUpdate");
    Log(*_logger, LogLevel::Information, {1740381559, "RequestConsentInfoUpdate"}, {},
        "Requesting consent info update");
    try {
        token.throwIfCancelled();
        co_await engine::withCancellation(_platform.requestInfo(_tagForUnderAgeOfConsent), token);
    } catch (...) {
        const Error error = Error::current();
        // Both are needed: a cancellation that doesn't come from our token is treated like any
        // other failure of the platform.
        if (token.isCancelled() && error.isCancelled()) {
            SetStatus(activity, error);
            // Dispose may have run during the wait, and Disposed must not be overwritten.
            if (_state == State::Updating) _state = State::Failed;
            // Comes before the error leaves, so waiters see a cancellation and not the false that
            // RequestConsentAsync sets at its end.
            _outcome.trySetCancelled(token);
            throw;
        }
        // Doesn't end the step: the failure is logged, and the remembered status is read below.
        LogFailure({962970472, "RequestConsentInfoUpdateFailed"},
                   "Requesting consent info update failed: {Reason}", ReportError(error));
    }
    // Fresh, or what the platform remembers.
    try {
        const Consent::TcStatus status = ReadStatus();
        // Disposed during the wait: the caller still gets the status, but it is neither kept nor
        // used to settle `_outcome`.
        if (_state != State::Updating) co_return status;
        _state = State::Initialized;
        co_return Accept(status, activity);
    } catch (...) {
        SetStatus(activity, Error::current());
        if (_state == State::Updating) _state = State::Failed;
        throw Fail("RequestConsentInfoUpdate", Error::current());
    }
}

Task<TcStatus> ConsentManager::ShowConsentFormIfRequiredAsync(CancelToken token) {
    ThrowIfDisposed();
    if (_state != State::Initialized) throw Error::invalidOperation("ConsentManager is not initialized.");
    // Nothing is left to ask, so no form is shown and no activity is started.
    if (_tcStatus.IsSettled()) co_return _tcStatus;
    token.throwIfCancelled();
    // The state stays Initialized while the form is open, so only this flag stops a second call in
    // that time.
    if (_busy) throw Error::invalidOperation("ConsentManager is busy.");
    const FlagLock lock(_busy);
    const ActivityPtr activity = StartActivity("ShowConsentFormIfRequired");
    Log(*_logger, LogLevel::Information, {542953040, "ShowConsentForm"}, {}, "Showing TCF consent form");
    std::optional<Error> failure;
    try {
        // Thrown inside the outer try, so that a missing form is logged and reported like a form
        // that failed.
        if (!_platform.cachedInfo().isFormAvailable) {
            throw Error::invalidOperation("Consent form is not available.");
        }
        try {
            co_await engine::withCancellation(_platform.showFormIfRequired(), token);
        } catch (...) {
            // A cancellation passes unchanged; other errors get the kind that belongs to their
            // code, which LogFailure later goes by.
            if (Error::current().isCancelled()) throw;
            throw ReportError(Error::current());
        }
        co_return Accept(ReadStatus(), activity);
    } catch (...) {
        failure = Error::current();
    }
    // Cancelling is not logged as a failure and, unlike in the update step, leaves `_outcome`
    // open. Within RequestConsentAsync it then ends as false.
    if (failure->isCancelled()) throw *failure;
    SetStatus(activity, *failure);
    LogFailure({1318442011, "ShowConsentFormFailed"}, "Showing TCF consent form failed: {Reason}", *failure);
    throw Fail("ShowConsentFormIfRequired", *failure);
}

TrackingAuthorizationStatus ConsentManager::RequestTrackingAuthorizationIfRequired() {
    ThrowIfDisposed();
    const auto status = TrackingAuthorizationStatus::NotRequired;
    Log(*_logger, LogLevel::Information, {1680053449, "TrackingAuthorizationStatus"}, {},
        "ATT status is {TrackingAuthorizationStatus}", engine::enumName(status));
    return status;
}

// Reads only what the platform has stored and sends no request, so it also works after a failed
// update.
TcStatus ConsentManager::ReadStatus() const {
    const platform::IConsentPlatform::Info info = _platform.cachedInfo();
    Consent::TcStatus status;
    // The casts rely on both enums having the same numbers. Renumbering one of them would change
    // the meaning without an error.
    status.ConsentStatus = static_cast<ConsentStatus>(info.status);
    status.PrivacyOptionsStatus = static_cast<PrivacyOptionsRequirementStatus>(info.privacyOptions);
    status.ConsentFormStatus =
        info.isFormAvailable ? ConsentFormStatus::Available : ConsentFormStatus::Unavailable;
    status.CanRequestAds = info.canRequestAds;
    status.PurposeConsents = TcBinaryString(_platform.storedText("IABTCF_PurposeConsents"));
    status.PurposeLegitimateInterests =
        TcBinaryString(_platform.storedText("IABTCF_PurposeLegitimateInterests"));
    status.TcString = _platform.storedText("IABTCF_TCString");
    return status;
}

TcStatus ConsentManager::Accept(Consent::TcStatus status, const ActivityPtr& activity) {
    // Stored first, because LogStatus and the check below read the member.
    _tcStatus = std::move(status);
    if (activity) activity->SetStatus(ActivityStatus::Ok, engine::enumName(_tcStatus.ConsentStatus));
    LogStatus();
    // A status that isn't settled leaves `_outcome` open, so the form step can still complete it
    // with true.
    if (_tcStatus.IsSettled()) _outcome.trySetResult(true);
    return _tcStatus;
}

void ConsentManager::LogStatus() {
    Log(*_logger, LogLevel::Information, {504109753, "ShowConsentFormCompleted"}, {},
        "TCF consent status:\n\tConsentStatus={ConsentStatus}\n\tPrivacyOptionsStatus={PrivacyOptionsStatus}"
        "\n\tConsentFormStatus={ConsentFormStatus}\n\tCanRequestAds={CanRequestAds}"
        "\n\tAdServingMode={AdServingMode}",
        engine::enumName(_tcStatus.ConsentStatus), engine::enumName(_tcStatus.PrivacyOptionsStatus),
        engine::enumName(_tcStatus.ConsentFormStatus), _tcStatus.CanRequestAds,
        engine::enumName(_tcStatus.AdServingMode()));
    Log(*_logger, LogLevel::Debug, {90940002, "TcStatus"}, {},
        "TCF state:\n\tTcString={TcString}\n\tPurposeConsents={PurposeConsents}"
        "\n\tPurposeLegitimateInterests={PurposeLegitimateInterests}",
        _tcStatus.TcString, _tcStatus.PurposeConsents.ToString(),
        _tcStatus.PurposeLegitimateInterests.ToString());
    // Called for its log line, so each accepted status is followed by the tracking status.
    RequestTrackingAuthorizationIfRequired();
}

// Code 4 becomes Timeout, 2 becomes IO, and the rest InvalidOperation. The number stays on the new
// error, so the platform's code isn't lost.
Error ConsentManager::ReportError(const Error& failure) {
    const auto code = static_cast<UmpConsentFormErrors>(failure.code());
    constexpr Logging::EventId event = {1536120845, "ReportError"};
    const std::string name = engine::enumName(code);
    // Without a message the name of the code takes its place.
    if (failure.message().empty()) {
        Log(*_logger, LogLevel::Warning, event, {}, "{ErrorMessage} ({ErrorCode})", name, failure.code());
    } else {
        Log(*_logger, LogLevel::Warning, event, {}, "{ErrorMessage} ({ErrorId}|{ErrorCode})",
            failure.message(), name, failure.code());
    }
    const ErrorKind kind = code == UmpConsentFormErrors::TimeOut         ? ErrorKind::Timeout
                           : code == UmpConsentFormErrors::InternetError ? ErrorKind::IO
                                                                         : ErrorKind::InvalidOperation;
    return Error(kind, failure.message(), {}, failure.code());
}

void ConsentManager::LogFailure(Logging::EventId event, const char* messageTemplate, const Error& error) {
    // A bad connection is nothing to look into.
    if (error.kind() == ErrorKind::Timeout || error.kind() == ErrorKind::IO) {
        Log(*_logger, LogLevel::Warning, event, {}, messageTemplate, error.message());
    } else {
        // Here the error itself is logged along with its message; the warning above has the
        // message alone.
        Log(*_logger, LogLevel::Error, event, error, messageTemplate, error.message());
    }
}

Error ConsentManager::Fail(const char* step, const Error& error) {
    // The type name is what ConsentInitializer recognizes, and the cause is kept inside. A missing
    // form reads "ShowConsentFormIfRequired failed: Consent form is not available."
    const Error failure =
        Error(std::string(step) + " failed: " + error.message()).withTypeName(exceptionName).withInner(error);
    // Waiters get the error before the caller throws it. Once a result has been set, this changes
    // nothing.
    _outcome.trySetError(failure);
    return failure;
}

void ConsentManager::ThrowIfDisposed() const {
    if (_state == State::Disposed) throw Error::disposed("ConsentManager");
}

void ConsentManager::Dispose() {
    // The exchange makes a second call do nothing and closes the steps to new calls at once.
    if (std::exchange(_state, State::Disposed) == State::Disposed) return;
    _outcome.trySetError(Error::disposed("ConsentManager"));
}

namespace {

class ConsentInitializer final : public Hosting::StartupInitializer {
public:
    ConsentInitializer(ConsentManager& consentManager, TrackingAuthorizationModes attMode)
        : StartupInitializer("RequestConsent"), _consentManager(consentManager), _attMode(attMode) {}

    Task<void> InitializeAsync(Hosting::StartupContext context, CancelToken token) override {
        try {
            co_await _consentManager.RequestConsentAsync(_attMode, token);
        } catch (const Error& error) {
            // The game starts without consent, too.
            if (error.typeName() != exceptionName) throw;
            // The step counts as done, so the activity is where the failure still shows.
            SetStatus(context.Activity, error);
        }
    }

private:
    ConsentManager& _consentManager;
    TrackingAuthorizationModes _attMode;
};

}  // namespace

void AddConsent(IServiceCollection& services, bool tagForUnderAgeOfConsent,
                TrackingAuthorizationModes attMode) {
    services.AddSingleton<ConsentManager>([tagForUnderAgeOfConsent](IServiceProvider& provider) {
        // The platform is looked up when the manager is made, not when it is registered.
        return std::make_unique<ConsentManager>(provider.Get<Logging::ILoggerFactory>(),
                                                *platform::Services::current().consent,
                                                tagForUnderAgeOfConsent);
    });
    // Those who wait on IConsentInfo must get the very manager that the startup step drives, or
    // their task would never end.
    AddAlias<IConsentInfo, ConsentManager>(services);
    Hosting::AddStartupInitializer(services, [attMode](IServiceProvider& provider) {
        return std::make_unique<ConsentInitializer>(provider.Get<ConsentManager>(), attMode);
    });
}

}  // namespace Kestrova::Consent
