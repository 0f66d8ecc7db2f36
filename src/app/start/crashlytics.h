#pragma once

#include <deque>
#include <mutex>
#include <variant>

#include "core/api/crash_reporter.h"
#include "core/logging/logger_factory.h"
#include "engine/base/cancel.h"
#include "engine/base/task.h"

namespace platform {
class ICloud;
}

namespace Kestrova::Support::Crashlytics {

// Keeps what comes before the cloud SDK is ready, at most 500 entries, and hands it on in its order. When the SDK
// can't be used, everything stays here.
class CrashlyticsApi final : public engine::Object,
                             public ICrashlyticsApi,
                             public IDisposable,
                             public std::enable_shared_from_this<CrashlyticsApi> {
public:
    static constexpr std::size_t Capacity = 500;

    static std::shared_ptr<CrashlyticsApi> Build();

    void Log(std::string message) override;
    void LogException(const engine::Error& error) override;
    void Dispose() override { _disposeCts.cancel(); }

private:
    using Entry = std::variant<std::string, engine::Error>;

    CrashlyticsApi() = default;
    static engine::Task<void> Initialize(std::weak_ptr<CrashlyticsApi> api, engine::CancelToken token);
    void Send(const Entry& entry);
    void Add(Entry entry);

    engine::CancelSource _disposeCts;
    std::mutex _lock;
    platform::ICloud* _cloud = nullptr;  // once it is ready
    std::deque<Entry> _entriesCache;
};

// Sends errors that are logged with their error object, each behind its line.
std::shared_ptr<Logging::ILoggerTarget> MakeCrashlyticsTarget(std::shared_ptr<ICrashlyticsApi> crashlytics);

}  // namespace Kestrova::Support::Crashlytics
