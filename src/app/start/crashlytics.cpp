/*
 * Passes log lines and errors on to the platform's crash reporter. Build starts a wait for
 * Firebase, and until that ends Add only queues. Initialize then sets _cloud and sends the queue
 * under the lock that Add also takes, so no new entry can overtake an older one. The logger target
 * at the end feeds the reporter from the log.
 */
#include "app/start/crashlytics.h"

#include "engine/base/async.h"
#include "host/api/firebase.h"
#include "platform/services.h"

namespace Kestrova::Support::Crashlytics {

using engine::Error;

std::shared_ptr<CrashlyticsApi> CrashlyticsApi::Build() {
    std::shared_ptr<CrashlyticsApi> api(new CrashlyticsApi());
    Initialize(api, api->_disposeCts.token()).forget();
    return api;
}

// Holds the object weakly, so the wait doesn't keep it alive. A wait that fails or is cancelled
// leaves _cloud null, and Add goes on queuing.
engine::Task<void> CrashlyticsApi::Initialize(std::weak_ptr<CrashlyticsApi> api, engine::CancelToken token) {
    try {
        co_await Firebase::FirebaseInitializer::WaitInitializedAsync(token);
    } catch (...) {
        co_return;
    }
    const auto ready = api.lock();
    if (!ready) co_return;
    std::lock_guard lock(ready->_lock);
    ready->_cloud = platform::Services::current().cloud.get();
    for (const Entry& entry : std::exchange(ready->_entriesCache, {})) ready->Send(entry);
}

void CrashlyticsApi::Send(const Entry& entry) {
    try {
        if (const auto* message = std::get_if<std::string>(&entry)) {
            _cloud->logCrashLine(*message);
        } else {
            _cloud->logCrashError(std::get<Error>(entry));
        }
    } catch (...) {
        // A reporter that fails can't report it, and whoever reports goes on.
    }
}

void CrashlyticsApi::Add(Entry entry) {
    std::lock_guard lock(_lock);
    if (_cloud) return Send(entry);
    // The oldest entry makes room: with 500 waiting, the next one pushes out the first.
    if (_entriesCache.size() >= Capacity) _entriesCache.pop_front();
    _entriesCache.push_back(std::move(entry));
}

void CrashlyticsApi::Log(std::string message) {
    Add(std::move(message));
}
void CrashlyticsApi::LogException(const Error& error) {
    Add(error);
}

std::shared_ptr<Logging::ILoggerTarget> MakeCrashlyticsTarget(std::shared_ptr<ICrashlyticsApi> crashlytics) {
    struct Target final : Logging::ILoggerTarget {
        explicit Target(std::shared_ptr<ICrashlyticsApi> api) : crashlytics(std::move(api)) {}
        bool IsEnabled(Logging::LogLevel level) const override {
            return level == Logging::LogLevel::Error || level == Logging::LogLevel::Critical;
        }
        void Log(const Logging::LoggerMessagePtr& message) override {
            // A message without an error object is dropped, even a Critical one.
            if (disposed || !IsEnabled(message->Level) || !message->Error) return;
            try {
                // Category "App" and text "Failed" give "[App] Failed"; without a category it is
                // "Failed". When both are empty no line goes out, but the error still does.
                std::string line = message->Category.empty() ? "" : "[" + message->Category + "]";
                if (!message->Text.empty()) line += (line.empty() ? "" : " ") + message->Text;
                if (!line.empty()) crashlytics->Log(std::move(line));
                crashlytics->LogException(*message->Error);
            } catch (...) {
                // What the reporter can't take stands in the other targets.
            }
        }
        void Dispose() override { disposed = true; }
        const std::shared_ptr<ICrashlyticsApi> crashlytics;
        std::atomic<bool> disposed = false;
    };
    return std::make_shared<Target>(std::move(crashlytics));
}

}  // namespace Kestrova::Support::Crashlytics
